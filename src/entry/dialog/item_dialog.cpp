#include "entry/dialog/item_dialog.h"

#include <algorithm>
#include <utility>

#include "base/language_facts.h"
#include "base/line_marks.h"
#include "base/text.h"
#include "entry/parts/converted_parts.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/written_rows.h"
#include "entry/words/scan.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/sign_captions.h"
#include "outline/source_scan.h"
#include "outline/title.h"
#include "outline/title_marks.h"
#include "platform/messages.h"
#include "settings/key_assignment.h"
#include "settings/option.h"
#include "settings/settings.h"

namespace {

constexpr int kWidth = 536, kHeight = 162, kTallHeight = 230;

template <class Key>
struct WordsFor {
  Key key;
  std::string_view japanese, english;
};
constexpr WordsFor<RenameScope> kScopes[] = {
    {RenameScope::All, "全ての場所", "in the outline"},
    {RenameScope::Class, "ｸﾗｽ内", "in the class"},
    {RenameScope::ClassOnly, "そのｸﾗｽ内だけ", "in the class itself"},
    {RenameScope::Function, "関数内", "in the function"},
    {RenameScope::Following, "以降", "in the following nodes"},
    {RenameScope::Previous, "以前", "in the nodes before"},
};
// What else the name that is typed will change; empty when it is this node alone.
std::string CaptionOfScope(RenameScope scope, const Node* node) {
  const auto* row = std::ranges::find(kScopes, scope, &WordsFor<RenameScope>::key);
  if (row == std::end(kScopes) || !node || ChangesStatement(node, "")) return {};
  std::string name = node->rec.name;
  if (TextWidth(name) > 30) name = std::string(CutToWidth(name, 30)) + "...";
  return Say(std::string(row->japanese) + "の \"" + name + "\" が この名前になります",
             "Every \"" + name + "\" " + std::string(row->english) + " gets this name");
}

// "%" is a trunk or a leaf.
constexpr WordsFor<EntryMode> kCaptions[] = {
    {EntryMode::Add, "%の追加", "Add %"},
    {EntryMode::AddChild, "子%の追加", "Add child %"},
    {EntryMode::Insert, "%の挿入", "Insert %"},
    {EntryMode::AddParent, "親の追加", "Add parent"},
    {EntryMode::AddParentOfFollowing, "以降の親の追加", "Add parent of following"},
    {EntryMode::Edit, "編集", "Edit"},
};

// The kinds of a trunk, in the order of their buttons.
constexpr TNodeKind kTrunks[] = {nkClass, nkFunc, nkVirtual};
int NumberOf(TNodeKind trunk) { return int(std::ranges::find(kTrunks, trunk) - kTrunks); }

// The box of each sign, in the order of their bits.
constexpr std::string_view kSignBoxes[kSignCount] = {"Sync2",      "Private2", "Protected2", "Final",  "Static2",
                                                     "Argument",   "Throws",   "Transient",  "Native", "Constant",
                                                     "Interface1", "Template", "Public2"};

// That of its item in the popup menu.
std::string KeyOfSign(int bit) {
  for (const MenuItem* item : FindItem("TItemSetDlg.ChangeNodeAttr")->children) {
    if (item->command == "TItemSetDlg.ToggleEntrySign" && item->variant == std::to_string(bit)) return item->key;
  }
  return {};
}

// "init(&Y) " with the key Ctrl+I: "init (&I)". "&static " marks its letter itself.
// Without a key the first letter that is still free is marked.
std::string BoxCaption(std::string_view caption, std::string_view key, std::string& letters) {
  std::string text(Trim(WithoutLetter(caption)));
  if (key.starts_with("Ctrl+") && key.size() == 6) return text.append(" (&").append(key.substr(5)).append(")");
  for (size_t at = 0; at < text.size(); ++at) {
    const std::string letter = UpperCase(text.substr(at, 1));
    if (letter < "A" || letter > "Z" || Contains(letters, letter)) continue;
    letters += letter;
    return text.insert(at, "&");
  }
  return text;
}

// What the history keeps of a confirmed text: "new Point" as "Point", an assignment as the data that it gives a value.
HistoryEntry EntryToKeep(std::string_view text, EntryState state, int language) {
  constexpr size_t kWidest = 255;
  if (TextWidth(text) > kWidest) return {};
  const TextPair words = SplitAt(text, " ");
  if (!IsPascalLanguage(language) && EqualsNoCase(words.before, "new") && scan::IsIdentifier(TrimLeft(words.after)))
    text = TrimLeft(words.after);
  AdjustKindForAssignment(text, state, language);
  return {std::string(text), state};
}

}  // namespace

ItemDialog::ItemDialog(const EntryRequest& asked)
    : state(asked.state),
      request(asked),
      dialog_("ItemSetDlg", "", kWidth, kHeight),
      leafOrTrunk_("RadioGroup1", {Say("幹 (&M)", "trunk (&M)"), Say("葉 (&L)", "leaf (&L)")}),
      direction_("RadioGroup2", {"in", "out", asked.language == kLisp ? "ref" : "in/out"}),
      trunkKind_("RadioGroup3", {"class", "func", "virtual"}),
      call_("Call", "call/new (&G)"),
      separator_("EnableSep1", ", as sep"),
      scope_("ChangeScope", ""),
      ok_("OkBtn", "&OK"),
      cancel_("CancelBtn", Say("ｷｬﾝｾﾙ(&C)", "&Cancel")) {
  current = this;
  for (const std::string_view name : kSignBoxes) signs_.emplace_back(std::string(name), "");
  std::vector<Control*> controls = {&edit_, &leafOrTrunk_, &direction_, &trunkKind_, &call_};
  for (CheckBox& box : signs_) controls.push_back(&box);
  controls.insert(controls.end(), {&separator_, &scope_, &ok_, &cancel_});
  for (Control* control : controls) SetParent(*control, dialog_.Body());
  Connect();
  dialog_.SetDefault(ok_);
  dialog_.fields = {&edit_};
  dialog_.onClose = [this](Answer answer) {
    const Modifiers keys = HeldKeys();
    closedWithModifier_ = keys.ctrl || keys.shift;
    list_.SetOpen(false);
    const Point place = dialog_.Place();
    Settings.itemSetDlgMoved = true;
    Settings.itemSetDlgLeft = place.x;
    Settings.itemSetDlgTop = place.y;
    return closedWithModifier_ ? Answer::Ok : answer;
  };
  dialog_.onShow = [this] { edit_.Focus(); };
}

// Puts the controls side by side, in as many rows as they need.
void ItemDialog::LayOut() {
  constexpr int kLeft = 8, kGap = 10, kRow = 24, kButton = 90, kButtonHeight = 28;
  int x = kLeft, y = 40;
  const auto beginRow = [&] { x = kLeft, y += kRow; };
  const auto place = [&](Control& control) {
    if (!control.Visible()) return;
    const int width = control.NaturalWidth() + 4;
    if (x + width > kWidth - kLeft) beginRow();
    control.SetBounds({x, y, width, kRow});
    x += width + kGap;
  };
  edit_.SetBounds({kLeft, 8, kWidth - 2 * kLeft, 26});
  scope_.SetBounds({kLeft, y - 4, kWidth - 2 * kLeft, kRow});
  if (scope_.Visible()) beginRow();
  for (Control* control : std::initializer_list<Control*>{&leafOrTrunk_, &direction_, &trunkKind_, &call_})
    place(*control);
  beginRow();
  y += 4;
  for (CheckBox& box : signs_) place(box);
  const int bottom = std::max(Settings.showVKey ? kTallHeight : kHeight, y + kRow + kButtonHeight + 12);
  cancel_.SetBounds({kWidth - kLeft - kButton, bottom - kButtonHeight - 8, kButton, kButtonHeight});
  ok_.SetBounds({kWidth - kLeft - 2 * kButton - 8, bottom - kButtonHeight - 8, kButton, kButtonHeight});
  separator_.SetBounds({kLeft, bottom - kButtonHeight - 6, separator_.NaturalWidth() + 4, kRow});
  dialog_.SetSize(kWidth, bottom);
}

void ItemDialog::Connect() {
  const auto click = [this](auto change) {
    return [this, change] {
      if (byCode_) return;
      change();
      Show();
      edit_.Focus();
    };
  };
  leafOrTrunk_.onClick = click([this] { leafOrTrunk_.Chosen() == 1 ? MakeLeaf() : MakeTrunk(); });
  direction_.onClick = click([this] { state.direction = static_cast<TNodeKind>(direction_.Chosen()); });
  trunkKind_.onClick = click([this] { state.trunk = kTrunks[size_t(trunkKind_.Chosen())]; });
  call_.onClick = click([this] { state.isCall = call_.Checked(); });
  separator_.onClick = click([this] { Entries.commaSeparates = separator_.Checked(); });
  for (int bit = 0; bit < kSignCount; ++bit) signs_[size_t(bit)].onClick = click([this, bit] { ToggleSign(bit); });
  leafOrTrunk_.SetHint(Say("幹(処理)/葉(ﾃﾞｰﾀ) の選択", "Select trunk(Proc)/leaf(Data)"));
  direction_.SetHint(Say("入力/出力/入出力 の選択", "Select input/output/inOut"));
  trunkKind_.SetHint(Say("ｸﾗｽ/仮想関数/関数 の選択", "Select class/function/virtual"));

  edit_.onChange = [this] { Changed(); };
  edit_.onKey = [this](const KeyPress& press) { return HandleKey(press); };
  edit_.onContextMenu = dialog_.Body().onContextMenu = [](Point place) { OpenPopup("TItemSetDlg", place); };
  dialog_.Body().onDoubleClick = [this] {
    const Modifiers keys = HeldKeys();
    StepHistory(!keys.ctrl && !keys.shift);
  };
  list_.onClick = [this] { ChooseCandidate(); };
  ok_.onClick = [this] { HandleEnter(); };
  cancel_.onClick = [this] { dialog_.Close(Answer::Cancel); };
  edit_.SetHint(Say("処理/ﾃﾞｰﾀ名を入力", "Set Proc/Data Name"));
}

ItemDialog::~ItemDialog() { current = nullptr; }

int ItemDialog::LineLanguage() const { return request.node ? LanguageOfLine(request.place) : request.language; }

std::optional<EntryAnswer> ItemDialog::Run() {
  Entries.history.BeginSteps();
  goesOn_ = std::exchange(Entries.goesOn, false) && request.mode == EntryMode::Edit;
  const bool usesTree = Settings.inTreeViewMode;
  edit_.SetStyle(Settings.viewFont, Settings.viewFontSize,
                 usesTree ? Settings.treeViewFontColor : Settings.imageViewFontColor,
                 usesTree ? Settings.treeViewBackGroundColor : Settings.imageViewBackGroundColor);
  Show();
  if (Settings.itemSetDlgMoved) dialog_.SetPlace({Settings.itemSetDlgLeft, Settings.itemSetDlgTop});
  SetText(request.text);
  if (request.mode == EntryMode::Edit) PlaceCaretToEdit();
  return dialog_.Run() == Answer::Ok ? Confirm() : std::nullopt;
}

// Whether the text that the conversion showed is entered as the line that it was made of. It isn't where its parts
// write that line; but a parent and an edited row have no place for more than one part, and "{" and "End If" have none.
bool ItemDialog::MeansLineItself(std::string_view text) const {
  const bool isUnchanged = IsTitle(form_) && text == line_.text && state.Kind() == line_.state.Kind();
  if (!isUnchanged || line_.typed.empty() || !request.node) return false;
  const bool takesParts = request.mode < EntryMode::AddParent || line_.entries.empty();
  return !takesParts || line_.typed == "{" || EndsBlock(line_.typed, LineLanguage()) ||
         !WritesInParts(request.place, line_);
}

std::optional<EntryAnswer> ItemDialog::Confirm() {
  std::string text =
      IsTitle(form_) ? WithMarkApart(std::string(TrimRight(Text())), request.node, LineLanguage()) : Text();
  if (text == proposed_) text = request.text;  // nobody filled it in
  EntryAnswer answer{{.holdsLines = holdsLines}, request.node};
  if (MeansLineItself(text)) {
    text = line_.typed;
    answer.item.keptBody = line_.note;
    form_ = EndsBlock(text, LineLanguage()) ? TypedForm::EndOfBlock : TypedForm::Source;
  }
  Entries.goesOn = goesOn_;
  if (IsTitle(form_) && text.empty()) return std::nullopt;
  answer.form = form_;
  answer.item.text = IsTitle(form_) || !holdsLines ? text : DecodeLineBreaks(text);
  if (form_ == TypedForm::EndOfBlock) {
    if (request.mode < EntryMode::AddParent || request.mode == EntryMode::Edit) return answer;
    return RefuseEndOfBlock(text), std::nullopt;
  }
  std::vector<HistoryEntry> leftOpen;
  if (form_ == TypedForm::Source) {
    answer.item.choice.signs = state.signs & ~line_.state.signs;
  } else {
    EntryState& choice = answer.item.choice = state;
    choice.isConverted = IsShownTitle(text);
    choice.commaSeparates = Entries.commaSeparates;
    choice.closedWithModifier = closedWithModifier_;
    if (choice.isConverted) answer.line = line_.typed;
    leftOpen = LeftOpenBy(text);
    Entries.goesOn = goesOn_ || std::ranges::any_of(leftOpen, &EntryState::IsParameter, &HistoryEntry::state);
  }
  HistoryEntry entry = EntryToKeep(text, state, request.language);
  entry.holdsLines = holdsLines;
  Entries.history.Confirm(entry, leftOpen);
  return answer;
}

// Parameters wait with their types for the nodes that a changed title names. Those of the line's own title are whole.
std::vector<HistoryEntry> ItemDialog::LeftOpenBy(std::string_view title) const {
  std::vector<HistoryEntry> left = line_.entries;
  const bool isWhole = title == line_.text && !line_.typed.empty();
  std::erase_if(left, [&](const HistoryEntry& entry) {
    return entry.state.IsParameter() && (isWhole || entry.text.find_first_of(" :=") == std::string::npos);
  });
  return left;
}

// "main" and "printf" are followed by what they print.
void ItemDialog::PlaceCaretToEdit() {
  const std::string text = Text();
  if (state.leaf || state.trunk == nkClass) return;
  if (text.ends_with("// .pat")) return Select(text.size() - 4);
  const bool isC = IsCLanguage(request.language) && (text == "main" || text == "printf");
  const bool isLisp = request.language == kLisp && (text == "error" || text == "interactive");
  if (!isC && !isLisp) return;
  proposed_ = text + " // \"\"";
  SetText(proposed_, text.size() + 5);
}

// --- Text

void ItemDialog::SetText(std::string_view text, size_t caret, size_t length) {
  byCode_ = true;
  edit_.SetText(text);
  edit_.Select(std::min(caret, text.size()), length);
  byCode_ = false;
}

void ItemDialog::ReplaceSelection(std::string_view text) {
  const size_t start = Caret();
  SetText(Text().replace(start, SelectionLength(), text), start + text.size());
}

void ItemDialog::Erase(size_t start, size_t length) {
  SetText(Text().erase(start, length), start);
  if (Text().empty()) RebuildCompletions("");
}

// --- Kind

// An edited trunk stays one while it has children.
bool ItemDialog::IsFixed() const {
  return request.mode == EntryMode::Edit && request.node && request.node->HasChildren() && !state.leaf;
}

void ItemDialog::MakeTrunk() {
  if (IsFixed()) return;
  if (IsOldBasicLanguage(request.language) && state.leaf && state.hasComment) {
    state.SetSign(nsTrans, true, request.language);
    const std::string typed = Text();
    const TextPair line = SplitAt(typed, " // ");  // behind which the parentheses are those of the call
    if (line.found) SetText(WithText(line.before, scan::UnwrapCondition(Trim(line.after))), Caret());
  }
  if (option::RelationFirst && IsClassLanguage(request.language)) state.SetSign(nsInterface, false, request.language);
  state.leaf = false;
  state.kindLocked = false;
  Entries.scope = RenameScope::Node;
}

void ItemDialog::MakeLeaf() {
  if (IsFixed()) return;
  if (request.mode != EntryMode::Edit) Entries.scope = RenameScope::Node;
  if (option::RelationFirst && IsClassLanguage(request.language)) state.SetSign(nsInterface, true, request.language);
  const bool wasCall = !state.leaf && state.hasComment && IsOldBasicLanguage(request.language);
  state.SetKind(wasCall ? nkIn : nkOut);
  if (!wasCall) return;
  state.SetSign(nsTrans, false, request.language);
  if (!state.Has(nsThrows)) return;
  state.SetSign(nsThrows, false, request.language);
  const std::string typed = Text();
  const TextPair line = SplitAt(typed, " // ");
  if (line.found)
    SetText(WithText(line.before, line.after.empty() ? "" : "(" + std::string(line.after) + ")"), Caret());
}

void ItemDialog::ChooseKind(int number) {
  if (state.kindLocked) return;
  state.SetKind(state.leaf ? static_cast<TNodeKind>(number) : kTrunks[size_t(number)]);
}

void ItemDialog::NextKind() { ChooseKind(((state.leaf ? int(state.direction) : NumberOf(state.trunk)) + 1) % 3); }

void ItemDialog::ToggleSign(int bit) { state.SetSign(SignAt(bit), !state.Has(SignAt(bit)), request.language); }

void ItemDialog::Show() {
  byCode_ = true;
  const auto* caption = std::ranges::find(kCaptions, request.mode, &WordsFor<EntryMode>::key);
  const std::string kind = state.leaf ? Say("葉", "leaf") : Say("幹", "trunk");
  dialog_.SetCaption(ReplaceAll(Say(caption->japanese, caption->english), "%", kind) + request.position);
  if (Entries.isScopeOfLeaf && !state.leaf) Entries.scope = RenameScope::Node;
  const RenameScope scope = request.mode == EntryMode::Edit ? Entries.scope : RenameScope::Node;
  scope_.SetText(CaptionOfScope(scope, request.node));
  scope_.SetVisible(!scope_.Text().empty());
  const bool canChoose = !state.kindLocked && scope == RenameScope::Node;
  const bool isFlow = IsDataFlowDocument();
  if (isFlow && request.mode != EntryMode::Edit) state.trunk = nkFunc;
  leafOrTrunk_.Choose(state.leaf);
  direction_.Choose(state.direction);
  trunkKind_.Choose(NumberOf(state.trunk));
  call_.SetChecked(state.isCall);
  separator_.SetChecked(Entries.commaSeparates);
  direction_.SetVisible(state.leaf);
  trunkKind_.SetVisible(!state.leaf && !isFlow);
  call_.SetVisible(!state.leaf && !isFlow);
  for (RadioGroup* group : {&leafOrTrunk_, &direction_, &trunkKind_}) group->SetEnabled(canChoose);
  std::string letters = "MLGOC";
  for (int bit = 0; bit < kSignCount; ++bit) {
    if (const std::string key = KeyOfSign(bit); key.size() == 6) letters += key.back();
  }
  for (int bit = 0; bit < kSignCount; ++bit) {
    CheckBox& box = signs_[size_t(bit)];
    const std::string_view caption =
        GetDialogAttributeCaption(bit, state.Kind(), state.Has(nsInterface), request.language);
    box.SetText(caption.empty() ? std::string(kSignBoxes[bit]) : BoxCaption(caption, KeyOfSign(bit), letters));
    box.SetVisible(!caption.empty() || state.Has(SignAt(bit)));
    box.SetChecked(state.Has(SignAt(bit)));
  }
  LayOut();
  byCode_ = false;
  if (!Text().empty()) return;
  list_.SetOpen(false);
  list_.SetItems({});  // what it offered is of another kind
  nothingFor_.clear();
}

// --- History

void ItemDialog::StepHistory(bool forward) {
  list_.SetOpen(false);
  const HistoryEntry* entry = Entries.history.Step(forward);
  if (!entry) return;
  state = entry->state;
  holdsLines = entry->holdsLines;
  const bool isPart = Entries.history.IsPartOfLine(*entry);
  line_ = isPart ? ConvertedLine{.text = entry->text, .state = entry->state} : ConvertedLine();
  const MemberAccess access = ExtractMemberAccessObject(entry->text, false, request.language);
  SetText(entry->text, access ? size_t(access.member.data() - entry->text.data()) : 0);
  Show();
}

// "f(a); //  %% why": the note of a title is no source. That of a text or an element is what this says.
static NodeLine SplitNote(const std::string& title, int language) {
  const size_t mark = FindTitleMark(kHeadBodySeparator, title, language);
  const bool isText = !HasSource(language) || IsMarkupLanguage(language) || title.starts_with('_');
  if (isText || mark == title.npos) return {title, {}};
  std::string_view source = TrimRight(std::string_view(title).substr(0, mark));
  if (source.ends_with(" //")) source = TrimRight(source.substr(0, source.size() - 3));
  if (source.empty()) return {title, {}};
  return {std::string(source), title.substr(mark + kHeadBodySeparator.size())};
}

void ItemDialog::Convert() {
  list_.SetOpen(false);
  const std::string typed = Text();
  const bool isConverted = !line_.typed.empty() && TrimRight(typed) == line_.text;
  if (!request.node || Trim(typed).empty() || isConverted) return;
  if (request.language == kNone)
    return ShowMessageLang("一度ソースファイルの種類を指定してセーブしてください",
                           "Please save file with src kind once");
  // Whoever edits a text of several lines sees their marks, others mean the word.
  const bool hasMarks = holdsLines || Contains(request.text, kLineMark);
  const uint32_t chosen = state.signs & kSignsOfWords;
  EntryState before = state;
  before.signs &= ~chosen;
  const NodeLine noted = SplitNote(hasMarks ? typed : KeepLineMarkWords(typed), LineLanguage());
  // "return // a + 1" is no line with a remark, nor is a row of a page: its name is that of an element.
  const bool isShown = request.mode == EntryMode::Edit && typed == request.text;
  const bool isOfPage = isShown && IsMarkupLanguage(LineLanguage());
  if (Contains(noted.title, " // ") && (isOfPage || FormOf(noted.title, LineLanguage()) == TypedForm::Title)) return;
  holdsLines = holdsLines || (hasMarks && Contains(noted.title, kLineMark));
  ConvertedLine line = ConvertAt(request.place, noted.title, before);
  if (Trim(line.text).empty()) return;  // it stays as it was typed
  if (!noted.text.empty()) {
    line.text.append(Contains(line.text, kHeadBodySeparator) ? " " : kHeadBodySeparator).append(noted.text);
    line.note = noted.text;
  }
  if (line.text != typed) Entries.history.Record(EntryToKeep(typed, state, request.language));
  // "int a" of an argument, "Point" of a class: what was chosen before tells what the line can't.
  const bool isPart =
      before.IsParameter() || before.Kind() == nkClass || (before.leaf && IsMarkupLanguage(LineLanguage()));
  if (isPart || !HasSource(LineLanguage())) line.typed.clear();
  state = line.state;
  state.signs |= chosen;
  for (const HistoryEntry& part : line.entries) Entries.history.Record(part);
  SetText(line.text);
  line.text = TrimRight(line.text);
  const bool isSame = line.text == typed && line.entries.empty();
  line_ = isSame ? ConvertedLine() : std::move(line);
  Show();
}

// --- Keys

// What the conversion or the history showed is read back as a title while its name or its text is the same.
bool ItemDialog::IsShownTitle(std::string_view text) const {
  if (line_.text.empty() || text.empty()) return false;
  const NodeLine shown = SplitNodeLine(line_.text), typed = SplitNodeLine(TrimRight(text));
  return typed.title == shown.title || (!shown.text.empty() && typed.text == shown.text);
}

TypedForm ItemDialog::FormAtPlace(const std::string& text) const {
  const bool isUntouched = request.mode == EntryMode::Edit && text == request.text;
  if (!isUntouched && holdsLines && HoldsSource(DecodeLineBreaks(text), LineLanguage())) return TypedForm::Source;
  if (request.mode == EntryMode::Edit) return FormOfRetyped(text, request.node, request.text);
  const bool takesRows = request.mode == EntryMode::AddParent || request.mode == EntryMode::AddParentOfFollowing;
  return FormOfNew(text, request.place, state, takesRows);
}

// With Ctrl or Shift a text is a title as it stands, "foo(a);". But Shift can still be held from its last sign, which
// some keyboard has behind that key, and a title ends neither in a brace nor as a statement of several words.
TypedForm ItemDialog::FormOfText(const std::string& text) const {
  if (IsShownTitle(text) || !request.node) return TypedForm::Title;
  const TypedForm form = FormAtPlace(text);
  const Modifiers keys = HeldKeys();
  if (!keys.ctrl && !keys.shift) return form;
  const std::string_view line = TrimRight(text), last = line.substr(line.size() - std::min<size_t>(line.size(), 1));
  if (last.empty()) return TypedForm::Title;
  const bool isLeftOver = !keys.ctrl && Contains("!\"#$%&'()=~|`{}+*<>?_^@:", last);
  return isLeftOver || Contains("{}", last) || (last == ";" && Contains(line, " ")) ? form : TypedForm::Title;
}

// "show () %%new": behind a kind, or the name that stood there, the mark of a note needs no blank.
std::string ItemDialog::WithNoteMark(std::string text) const {
  constexpr std::string_view kMark = " %%";
  const size_t mark = FindTitleMark(kMark, text, LineLanguage()), end = mark + kMark.size();
  if (mark == text.npos || end >= text.size() || text[end] == ' ') return text;
  const std::string_view title = std::string_view(text).substr(0, mark);
  const bool isKnown = request.mode == EntryMode::Edit && request.node && title == request.node->rec.name;
  if (isKnown || ParseTitle(title).hadKind) text.insert(end, " ");
  return text;
}

void ItemDialog::HandleEnter() {
  if (list_.IsOpen()) return ChooseCandidate();
  // A completion was taken without the value that it awaits.
  if (const std::string taken(TrimRight(Text())); taken.ends_with(" //") && !ShownCandidate().empty())
    SetText(taken.substr(0, taken.size() - 3), 0);
  const std::string typed = Text(), text = WithNoteMark(typed);
  form_ = FormOfText(text);
  if (text != typed && IsTitle(form_)) SetText(text);
  // An empty line may be one of a text.
  const bool takesNext = IsTitle(form_) && (Trim(text).empty() || (goesOn_ && text == request.text));
  if (takesNext && Entries.history.HasLeftOpen()) return StepHistory(false);
  dialog_.Close(Answer::Ok);
}

bool ItemDialog::HandleKey(const KeyPress& press) {
  const std::string& key = press.key;
  const std::string_view command = CommandFor(KeyScope::Text, key);  // some have no item in the popup menu
  if (key == "Enter" || key == "Ctrl+Enter" || key == "Shift+Enter") return HandleEnter(), true;
  if (key == "Shift+Space") return dialog_.Close(Answer::Ok), true;
  if (key == "Ctrl+Space") return CompleteWord(), true;
  if (key == "Esc" && list_.IsOpen()) return list_.SetOpen(false), true;
  if (key == "Down" || command == "EMoveToNextLine") return StepCandidate(1), true;
  if (key == "Up" || command == "EMoveToPrevLine") return StepCandidate(-1), true;
  if (command == "EInsertSpaceLine") return ToggleList(), true;
  if (key == "Backspace") {
    const size_t end = Caret(), selected = SelectionLength(), start = selected ? end : PreviousChar(Text(), end);
    list_.SetOpen(false);
    return Erase(start, selected ? selected : end - start), true;
  }
  return DispatchPopupKey("TItemSetDlg", key);
}

void ItemDialog::StepNode(bool forward) {
  Node* node = !request.node ? nullptr : forward ? request.node->Next() : request.node->Prev();
  if (request.mode != EntryMode::Edit || !node || !node->Parent()) return;
  node->Owner().Select(node);
  request = RequestToEdit(node);
  state = request.state;
  line_ = {};
  SetText(request.text);
  Show();
}

Node* NextInTurn(Node* next) {
  if (!next) Entries.goesOn = false;
  return Entries.goesOn ? next : nullptr;
}

void RefuseEndOfBlock(const std::string& line) {
  Entries.history.Record({line, {}});
  ShowMessageLang(line + " はﾌﾞﾛｯｸの終わりなのでﾉｰﾄﾞになりません",
                  "This only ends a block and takes the place of no row: " + line);
}
