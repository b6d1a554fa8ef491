// The popup menu of the node input dialog. Its items also carry the keys that work in the text.
#include <algorithm>
#include <functional>

#include "base/languages.h"
#include "base/text.h"
#include "base/vocabulary.h"
#include "editing/clipboard.h"
#include "entry/dialog/item_dialog.h"
#include "entry/typed/item_templates.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/sign_captions.h"
#include "outline/title.h"
#include "platform/clock.h"
#include "settings/command.h"
#include "settings/settings.h"

namespace {

// The body takes the dialog, and the command or its variant's number where it needs that.
template <auto body>
void InDialog(Command& command) {
  ItemDialog* const dialog = ItemDialog::current;
  if (!dialog) return;
  if constexpr (std::is_invocable_v<decltype(body), ItemDialog&, const Command&>) {
    std::invoke(body, *dialog, command);
  } else if constexpr (std::is_invocable_v<decltype(body), ItemDialog&, int>) {
    std::invoke(body, *dialog, ToNumber(command.variant).value_or(0));
  } else {
    std::invoke(body, *dialog);
  }
}
// It changes more than the text.
template <auto body>
void ChangeDialog(Command& command) {
  InDialog<body>(command);
  InDialog<&ItemDialog::Show>(command);
}

// --- Kind and signs, and how the entry is read

void ChooseNodeKind(ItemDialog& dialog, int number) {
  const auto kind = static_cast<TNodeKind>(number);
  kind <= nkInOut ? dialog.MakeLeaf() : dialog.MakeTrunk();
  if (dialog.state.leaf == (kind <= nkInOut)) dialog.state.SetKind(kind);
}

const CommandEntry choices[] = {
    {"TItemSetDlg.ChooseNodeKind", ChangeDialog<ChooseNodeKind>},
    {"TItemSetDlg.MakeEntryTrunk", ChangeDialog<&ItemDialog::MakeTrunk>},
    {"TItemSetDlg.MakeEntryLeaf", ChangeDialog<&ItemDialog::MakeLeaf>},
    {"TItemSetDlg.NextEntryKind", ChangeDialog<&ItemDialog::NextKind>},
    {"TItemSetDlg.ChooseKindByNumber", ChangeDialog<&ItemDialog::ChooseKind>},
    {"TItemSetDlg.ToggleCall", ChangeDialog<[](ItemDialog& dialog) { dialog.state.isCall = !dialog.state.isCall; }>},
    {"TItemSetDlg.ToggleEntrySign", ChangeDialog<&ItemDialog::ToggleSign>},
    {"TItemSetDlg.ClearEntrySigns",
     ChangeDialog<[](ItemDialog& dialog) { dialog.state.ClearSigns(dialog.request.language); }>},
    {"TItemSetDlg.ToggleCommaSeparates",
     ChangeDialog<[](ItemDialog&) { Entries.commaSeparates = !Entries.commaSeparates; }>},
    {"TItemSetDlg.ToggleKeyRow", ChangeDialog<[](ItemDialog&) { Settings.showVKey = !Settings.showVKey; }>},
    {"TItemSetDlg.ChooseEntryScope", ChangeDialog<[](ItemDialog& dialog, int scope) {
       const auto chosen = static_cast<RenameScope>(scope);
       Entries.scope = Entries.scope == chosen ? RenameScope::Node : chosen;
       Entries.isScopeOfLeaf = dialog.state.leaf;
     }>},
    {"TItemSetDlg.ConfirmInScope", InDialog<[](ItemDialog& dialog, int scope) {
       Entries.scope = static_cast<RenameScope>(scope);
       Entries.isScopeOfLeaf = dialog.state.leaf;
       if (dialog.IsListOpen()) dialog.ToggleList();
       dialog.HandleEnter();
     }>},
    {"TItemSetDlg.ToggleRenamesInTexts",
     InDialog<[](ItemDialog&) { Entries.renamesInTexts = !Entries.renamesInTexts; }>},
    // Items whose names and keys are kept for what users have assigned to them.
    {"TItemSetDlg.DoNothing", InDialog<[](ItemDialog&) {}>},
};

// --- Text

void CutText(ItemDialog& dialog, size_t start, size_t length) {
  if (dialog.IsListOpen()) return;
  const std::string cut = dialog.Text().substr(start, length);
  if (!cut.empty()) CopyWords(cut);
  dialog.Erase(start, length);
}

// A copied node loses its kind, which the dialog shows by itself.
std::string WithoutKind(std::string text) {
  for (const std::string_view suffix : NodeKindSuffixes) {
    const size_t at = text.find(suffix), end = at + suffix.size();
    if (at == std::string::npos) continue;
    const std::string_view rest = std::string_view(text).substr(end);
    if (rest.empty() || rest.starts_with(" //") || rest.starts_with(" %%")) text.erase(at, suffix.size());
    break;
  }
  return text;
}

void PasteEntry(ItemDialog& dialog) {
  std::string text = LineToPaste();
  if (text.empty()) return;
  dialog.holdsLines = dialog.holdsLines || Contains(text, "\n");
  text = EncodeLineBreaks(text);
  dialog.ReplaceSelection(dialog.Text().empty() ? WithoutKind(text) : text);
  NotePastedLine(dialog.Text());  // a name can come in two pieces
}

// "class Point {" loses its first word, "[a, b]" its brackets.
void DeleteHeadWord(ItemDialog& dialog) {
  const std::string text(TrimLeft(dialog.Text()));
  const size_t end = text.find_first_of(" {[");
  if (end == std::string::npos) return;
  CopyWords(text.substr(0, end + 1));
  std::string_view rest = TrimLeft(std::string_view(text).substr(end + 1));
  while (rest.size() > 1 && (rest[0] == '[' || rest[0] == '{')) rest = TrimLeft(rest.substr(1));
  rest = rest.substr(0, rest.find_first_of("}]"));
  dialog.SetText(rest, 0);
}

const CommandEntry stepsInText[] = {
    {"TItemSetDlg.DeleteCharacter", InDialog<[](ItemDialog& dialog) {
       const size_t caret = dialog.Caret(), selected = dialog.SelectionLength();
       if (selected) return CutText(dialog, caret, selected);
       if (!dialog.IsListOpen()) dialog.Erase(caret, CharLength(dialog.Text(), caret));
     }>},
    {"TItemSetDlg.CopyEntry", InDialog<[](ItemDialog& dialog) {
       const std::string text = dialog.Text();
       const size_t selected = dialog.SelectionLength();
       CopyWords(selected ? text.substr(dialog.Caret(), selected) : text);
     }>},
    {"TItemSetDlg.PasteEntry", InDialog<PasteEntry>},
    {"TItemSetDlg.DeleteHeadWord", InDialog<DeleteHeadWord>},
    {"TItemSetDlg.KillToEnd", InDialog<[](ItemDialog& dialog) { CutText(dialog, dialog.Caret(), std::string::npos); }>},
    {"TItemSetDlg.KillLine", InDialog<[](ItemDialog& dialog) { CutText(dialog, 0, std::string::npos); }>},
    {"TItemSetDlg.InsertTextWord", InDialog<[](ItemDialog& dialog, const Command& command) {
       dialog.ReplaceSelection(command.variant == "_part" ? "_part // " : "_text %% ");
     }>},
    {"TItemSetDlg.SelectEntry", InDialog<[](ItemDialog& dialog) { dialog.Select(0, dialog.Text().size()); }>},
    {"TItemSetDlg.MoveToStart", InDialog<[](ItemDialog& dialog) { dialog.Select(0); }>},
    {"TItemSetDlg.MoveToEnd", InDialog<[](ItemDialog& dialog) { dialog.Select(dialog.Text().size()); }>},
    {"TItemSetDlg.MoveForward", InDialog<[](ItemDialog& dialog) {
       const size_t caret = dialog.Caret() + dialog.SelectionLength();
       dialog.Select(caret + CharLength(dialog.Text(), caret));
     }>},
    {"TItemSetDlg.MoveBackward",
     InDialog<[](ItemDialog& dialog) { dialog.Select(PreviousChar(dialog.Text(), dialog.Caret())); }>},
};

// --- What is offered

const CommandEntry stepsAmongOffers[] = {
    {"TItemSetDlg.CompleteTypedWord", InDialog<&ItemDialog::CompleteByPrefix>},
    {"TItemSetDlg.ToggleCandidates", InDialog<&ItemDialog::ToggleList>},
    {"TItemSetDlg.ConvertEntry", InDialog<&ItemDialog::Convert>},
    {"TItemSetDlg.StepEntryHistory", InDialog<&ItemDialog::StepHistory>},
    {"TItemSetDlg.ShowLine", InDialog<[](ItemDialog& dialog, int by) {
       if (!Entries.watches) return dialog.StepCandidate(by, true);
       if (by == 0) dialog.SetText("", 0);  // while it watches, each new text begins empty
     }>},
    {"TItemSetDlg.ToggleWatching", InDialog<[](ItemDialog& dialog) {
       Entries.watches = !Entries.watches;
       dialog.SetText("", 0);
     }>},
    {"TItemSetDlg.ShowNode", InDialog<&ItemDialog::StepNode>},
};

// --- Templates, types and words of the language

std::string CaptionOf(const Command& command) {
  return command.value.empty() ? command.item->Caption() : command.value;
}

// The first place that waits to be filled in.
size_t PlaceholderIn(std::string_view text) {
  constexpr std::pair<std::string_view, size_t> kMarks[] = {{"\"\"", 1}, {"\".", 1}, {" .", 1},   {"[]", 1},
                                                            {"< ;", 2},  {"..", 2},  {"\"\\", 2}, {" ;", 1}};
  if (text.starts_with('_')) return 0;
  if (const size_t at = text.substr(0, text.find("//")).find("  ="); at != text.npos) return at + 1;
  if (const size_t at = text.find("()"); at != text.npos && Contains(text, "new")) return at + 1;
  for (const auto& [pattern, offset] : kMarks) {
    if (const size_t at = text.find(pattern); at != text.npos) return at + offset;
  }
  const size_t at = std::min(text.find("<>"), text.find("<,"));
  return at == text.npos ? text.size() : at + 1;
}

std::string TextOfTemplate(const std::string& word) {
  if (word == ">>" || word == "<<") return "_part // .txt %% " + word;
  if (word.starts_with('.')) return "_part // " + word;
  if (Contains(word, "Date")) return FormatDate(Now(), "yyyy/m/d");
  if (Contains(word, "Month")) return FormatDate(Now(), "yyyy/m");
  return word;
}

void InsertListedWord(ItemDialog& dialog, const Command& command) {
  dialog.ReplaceSelection(WithoutLetter(CaptionOf(command)));
}

const CommandEntry inserts[] = {
    {"TItemSetDlg.InsertTemplateText", ChangeDialog<[](ItemDialog& dialog, const Command& command) {
       ChooseNodeKind(dialog, nkFunc);
       dialog.SetText(TextOfTemplate(WithoutLetter(command.value)));
     }>},
    {"TItemSetDlg.InsertType", ChangeDialog<[](ItemDialog& dialog, const Command& command) {
       dialog.MakeLeaf();
       dialog.SetText(" // " + WithoutLetter(command.value), 0);
     }>},
    {"TItemSetDlg.InsertListedWord", InDialog<InsertListedWord>},
    {"TItemSetDlg.InsertListedCall", InDialog<[](ItemDialog& dialog, const Command& command) {
       InsertListedWord(dialog, command);
       dialog.Select(PlaceholderIn(dialog.Text()));
     }>},
    {"TItemSetDlg.InsertStream", ChangeDialog<[](ItemDialog& dialog, const Command& command) {
       dialog.ReplaceSelection(CaptionOf(command));
       const std::string text = dialog.Text();
       const size_t mark = text.find("//");
       dialog.Select(mark == text.npos ? text.size() : std::min(mark + 5, text.size()));
       ChooseNodeKind(dialog, nkInOut);
     }>},
    // How a class relates to its owner.
    {"TItemSetDlg.MakeRelationClass", ChangeDialog<[](ItemDialog& dialog, int sign) {
       ChooseNodeKind(dialog, nkClass);
       dialog.state.SetSign(SignAt(sign), true, dialog.request.language);
     }>},
};

std::vector<MenuChoice> Choices(std::span<const std::string_view> words) {
  std::vector<MenuChoice> choices;
  for (const std::string_view word : words)
    choices.push_back({.caption = std::string(word), .value = std::string(word)});
  return choices;
}

int LanguageOfDialog() { return ItemDialog::current ? ItemDialog::current->request.language : 0; }

const MenuListEntry lists[] = {
    {"DialogTemplates", [](const MenuItem&) { return ItemTemplatesOf(LanguageOfDialog()); }},
    {"DialogTypes", [](const MenuItem&) { return Choices(VocabularyOf(LanguageOfDialog()).typeTemplates); }},
    {"DialogTypeNames", [](const MenuItem&) { return Choices(VocabularyOf(LanguageOfDialog()).builtinTypes); }},
};

// --- How the items read

void ShowDialogItems(const MenuItem&) {
  const ItemDialog* dialog = ItemDialog::current;
  if (!dialog) return;
  const EntryState& state = dialog->state;
  bool hasSigns = false;
  for (const MenuItem* item : FindItem("TItemSetDlg.ChangeNodeAttr")->children) {
    if (item->command != "TItemSetDlg.ToggleEntrySign") continue;
    const int bit = ToNumber(item->variant).value_or(0);
    const std::string_view caption =
        GetDialogAttributeCaption(bit, state.Kind(), state.Has(nsInterface), dialog->request.language);
    CheckItem(item->name, state.Has(SignAt(bit)));
    CaptionItem(item->name, std::string(TrimRight(caption)) + (caption.empty() ? "" : " ") +
                                (state.Has(SignAt(bit)) ? "OFF" : "ON"));
    ShowItem(item->name, !caption.empty());
    EnableItem(item->name, !IsDataFlowDocument());
    hasSigns = hasSigns || !caption.empty();
  }
  ShowItem("TItemSetDlg.default1", hasSigns);
  CheckItem("TItemSetDlg.PopCall", state.isCall);
  ShowItem("TItemSetDlg.PopCall", !state.leaf && !IsDataFlowDocument());
  ShowItem("TItemSetDlg.DropDownSelections", dialog->HasCandidates());
  ShowItem("TItemSetDlg.ItemPrev", !Entries.history.IsEmpty());
  ShowItem("TItemSetDlg.ItemNext2", !Entries.history.IsEmpty());
  CheckItem("TItemSetDlg.PopEnableSep1", Entries.commaSeparates);
  CheckItem("TItemSetDlg.ReplaceInComment", Entries.renamesInTexts);
  CheckItem("TItemSetDlg.WatchMode", Entries.watches);
  const bool isEdited = dialog->request.mode == EntryMode::Edit;
  for (const MenuItem* item : FindItem("TItemSetDlg.ChangeScope")->children) {
    if (item->command != "TItemSetDlg.ChooseEntryScope") continue;
    CheckItem(item->name, isEdited && ToNumber(item->variant) == static_cast<long>(Entries.scope));
  }
  ShowItem("TItemSetDlg.ChangeScope", isEdited);
  const int language = dialog->request.language;
  ShowItem("TItemSetDlg.Types",
           IsProgrammingLanguage(language) || IsVrmlLanguage(language) || language == kDTD || language == kLSL);
}
const MenuRuleEntry showDialogItems{"TItemSetDlg", ShowDialogItems};

}  // namespace
