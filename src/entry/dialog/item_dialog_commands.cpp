// The popup menu of the node input dialog. Its items also carry the keys that work in the text.
#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "editing/clipboard.h"
#include "entry/dialog/item_dialog_command.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/sign_captions.h"
#include "platform/toolkit.h"
#include "settings/settings.h"

namespace {

size_t NumberOf(const Command& command) { return size_t(ToNumber(command.variant).value_or(0)); }

// --- Kind and signs

constexpr std::pair<std::string_view, TNodeKind> kKinds[] = {
    {"class", nkClass}, {"func", nkFunc}, {"virtual", nkVirtual}, {"in", nkIn}, {"out", nkOut}, {"inout", nkInOut}};

void ChooseNodeKind(ItemDialog& dialog, const Command& command) {
  const auto* kind = std::ranges::find(kKinds, command.variant, &std::pair<std::string_view, TNodeKind>::first);
  if (kind == std::end(kKinds)) return;
  kind->second <= nkInOut ? dialog.MakeLeaf() : dialog.MakeTrunk();
  if (dialog.state.leaf == (kind->second <= nkInOut)) dialog.state.SetKind(kind->second);
  dialog.Show();
}
DIALOG_COMMAND(ChooseNodeKind)

template <auto body>
void Change(ItemDialog& dialog, const Command& command) {
  CallInDialog<body>(dialog, command);
  dialog.Show();
}

const CommandEntry changesOfState[] = {
    {"TItemSetDlg.ShowEntry", InDialog<&ItemDialog::Show>},
    {"TItemSetDlg.MakeEntryTrunk", InDialog<Change<&ItemDialog::MakeTrunk>>},
    {"TItemSetDlg.MakeEntryLeaf", InDialog<Change<&ItemDialog::MakeLeaf>>},
    {"TItemSetDlg.NextEntryKind", InDialog<Change<&ItemDialog::NextKind>>},
    {"TItemSetDlg.ChooseKindByNumber",
     InDialog<Change<[](ItemDialog& dialog, const Command& command) { dialog.ChooseKind(int(NumberOf(command))); }>>},
    {"TItemSetDlg.ToggleCall",
     InDialog<Change<[](ItemDialog& dialog) { dialog.state.isCall = !dialog.state.isCall; }>>},
    {"TItemSetDlg.ToggleEntrySign",
     InDialog<Change<[](ItemDialog& dialog, const Command& command) { dialog.ToggleSign(int(NumberOf(command))); }>>},
    {"TItemSetDlg.ToggleInterface", InDialog<Change<[](ItemDialog& dialog) {
       dialog.state.SetSign(nsInterface, !dialog.state.Has(nsInterface), dialog.request.language);
     }>>},
    {"TItemSetDlg.ClearEntrySigns",
     InDialog<Change<[](ItemDialog& dialog) { dialog.state.ClearSigns(dialog.request.language); }>>},
    {"TItemSetDlg.ToggleCommaSeparates",
     InDialog<Change<[](ItemDialog&) { Entries().commaSeparates = !Entries().commaSeparates; }>>},
    {"TItemSetDlg.ToggleKeyRow", InDialog<Change<[](ItemDialog&) { Settings.showVKey = !Settings.showVKey; }>>},
};

// --- Text

void DeleteCharacter(ItemDialog& dialog, const Command&) {
  if (dialog.IsListOpen()) return;
  const std::string text = dialog.Text();
  const size_t caret = dialog.Caret(), selected = dialog.SelectionLength();
  if (selected) SetClipboardText(text.substr(caret, selected));
  dialog.SetText(std::string(text).erase(caret, selected ? selected : CharLength(text, caret)), caret);
  if (dialog.Text().empty()) dialog.RebuildCompletions("");
}
DIALOG_COMMAND(DeleteCharacter)

void KillFrom(ItemDialog& dialog, size_t start) {
  if (dialog.IsListOpen()) return;
  const std::string text = dialog.Text();
  if (start < text.size()) SetClipboardText(text.substr(start));
  dialog.SetText(text.substr(0, start), start);
  if (start == 0) dialog.RebuildCompletions("");
}

void CopyEntry(ItemDialog& dialog, const Command&) {
  const std::string text = dialog.Text();
  const size_t selected = dialog.SelectionLength();
  SetClipboardText(selected ? text.substr(dialog.Caret(), selected) : text);
}
DIALOG_COMMAND(CopyEntry)

// A copied node loses its kind, which the dialog shows by itself.
std::string WithoutKind(std::string text) {
  constexpr std::string_view kSuffixes[] = {" (inout)", " (out)", " (in)", " () +", " () -", " ()"};
  for (const std::string_view suffix : kSuffixes) {
    const size_t at = text.find(suffix), end = at + suffix.size();
    if (at == std::string::npos) continue;
    const std::string_view rest = std::string_view(text).substr(end);
    if (rest.empty() || rest.starts_with(" //") || rest.starts_with(" %%")) text.erase(at, suffix.size());
    break;
  }
  return text;
}

void PasteEntry(ItemDialog& dialog, const Command&) {
  std::string text = LineToPaste(FocusedDocument());
  while (text.ends_with('\n')) text.pop_back();
  if (text.empty()) return;
  dialog.holdsLines = dialog.holdsLines || Contains(text, "\n");
  text = EncodeLineBreaks(text);
  dialog.ReplaceSelection(dialog.Text().empty() ? WithoutKind(text) : text);
}
DIALOG_COMMAND(PasteEntry)

// "class Point {" loses its first word, "[a, b]" its brackets.
void DeleteHeadWord(ItemDialog& dialog, const Command&) {
  const std::string text(TrimLeft(dialog.Text()));
  const size_t end = text.find_first_of(" {[");
  if (end == std::string::npos) return;
  SetClipboardText(text.substr(0, end + 1));
  std::string_view rest = TrimLeft(std::string_view(text).substr(end + 1));
  while (rest.size() > 1 && (rest[0] == '[' || rest[0] == '{')) rest = TrimLeft(rest.substr(1));
  rest = rest.substr(0, rest.find_first_of("}]"));
  dialog.SetText(rest, 0);
}
DIALOG_COMMAND(DeleteHeadWord)

const CommandEntry stepsInText[] = {
    {"TItemSetDlg.KillToEnd", InDialog<[](ItemDialog& dialog) { KillFrom(dialog, dialog.Caret()); }>},
    {"TItemSetDlg.KillLine", InDialog<[](ItemDialog& dialog) { KillFrom(dialog, 0); }>},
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
    {"TItemSetDlg.StepEntryHistory",
     InDialog<[](ItemDialog& dialog, const Command& command) { dialog.StepHistory(command.variant == "forward"); }>},
    {"TItemSetDlg.StepLine", InDialog<[](ItemDialog& dialog, const Command& command) {
       if (!Entries().watches) dialog.StepCandidate(command.variant == "forward" ? 1 : -1, true);
     }>},
    {"TItemSetDlg.ShowPreviousNode", InDialog<[](ItemDialog& dialog) { dialog.StepNode(false); }>},
    {"TItemSetDlg.ShowNextNode", InDialog<[](ItemDialog& dialog) { dialog.StepNode(true); }>},
};

// While it watches, each new text begins empty.
void ShowCurrentLine(ItemDialog& dialog, const Command&) {
  if (Entries().watches) return dialog.SetText("", 0);
  dialog.StepCandidate(0, true);
}
DIALOG_COMMAND(ShowCurrentLine)
void ToggleWatching(ItemDialog& dialog, const Command&) {
  Entries().watches = !Entries().watches;
  dialog.SetText("", 0);
}
DIALOG_COMMAND(ToggleWatching)

// --- How the entry is read

void ChooseEntryScope(ItemDialog& dialog, const Command& command) {
  RenameScope& scope = Entries().scope;
  const auto chosen = static_cast<RenameScope>(NumberOf(command));
  scope = scope == chosen ? RenameScope::Node : chosen;
  dialog.Show();
}
DIALOG_COMMAND(ChooseEntryScope)

const CommandEntry waysToRead[] = {
    {"TItemSetDlg.ConfirmInScope", InDialog<[](ItemDialog& dialog, const Command& command) {
       Entries().scope = static_cast<RenameScope>(NumberOf(command));
       dialog.Close(Answer::Ok);
     }>},
    {"TItemSetDlg.ToggleRenamesInTexts",
     InDialog<[](ItemDialog&) { Entries().renamesInTexts = !Entries().renamesInTexts; }>},
    // Items whose names and keys are kept for what users have assigned to them.
    {"TItemSetDlg.DoNothing", InDialog<[](ItemDialog&) {}>},
};

// --- How the items read

void ShowDialogItems(const MenuItem&) {
  const ItemDialog* dialog = ItemDialog::Current();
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
  ShowItem("TItemSetDlg.DropDownSelections", !Entries().candidates.empty());
  for (const std::string_view item : {"TItemSetDlg.ItemPrev", "TItemSetDlg.ItemNext2"}) {
    ShowItem(item, !Entries().history.IsEmpty());
  }
  CheckItem("TItemSetDlg.PopEnableSep1", Entries().commaSeparates);
  CheckItem("TItemSetDlg.ReplaceInComment", Entries().renamesInTexts);
  CheckItem("TItemSetDlg.WatchMode", Entries().watches);
  const bool isEdited = dialog->request.mode == EntryMode::Edit;
  for (const MenuItem* item : FindItem("TItemSetDlg.ChangeScope")->children) {
    if (item->command != "TItemSetDlg.ChooseEntryScope") continue;
    CheckItem(item->name, isEdited && ToNumber(item->variant) == static_cast<long>(Entries().scope));
  }
  ShowItem("TItemSetDlg.ChangeScope", isEdited);
  const int language = dialog->request.language;
  ShowItem("TItemSetDlg.Types",
           IsProgrammingLanguage(language) || IsVrmlLanguage(language) || language == kDTD || language == kLSL);
}
const MenuRuleEntry showDialogItems{"TItemSetDlg", ShowDialogItems};

}  // namespace

std::string KeyOfSign(int bit) {
  for (const MenuItem* item : FindItem("TItemSetDlg.ChangeNodeAttr")->children) {
    if (item->command == "TItemSetDlg.ToggleEntrySign" && item->variant == std::to_string(bit)) return item->key;
  }
  return {};
}
