// The popup menu of the prompt box: paths, histories and the favourite replace patterns.

#include "base/paths.h"
#include "base/text.h"
#include "document/file_questions.h"
#include "outline/completion.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/panels.h"
#include "settings/prompt_box.h"

namespace {

// --- Paths

struct Path {
  std::string_view variant;
  std::string (*value)();
  bool isFolder = false;  // the caret stays in front of the closing quote, for what is in it
  bool isQuoted = true;
};

std::string ChosenFile() {
  FileDialog dialog{.title = Say("ﾌｧｲﾙを選択", "Select file"),
                    .folder = std::string(FolderOf(MainDocument().fileName)),
                    .filter = Say("全てのﾌｧｲﾙ (*.*)|*.*", "all (*.*)|*.*")};
  return AskOpenFile(dialog);
}

const Path kPaths[] = {
    {"chosen-file", ChosenFile},
    {"chosen-folder", SelectFolder, true},
    {"file", [] { return MainDocument().fileName; }},
    {"folder", [] { return std::string(FolderOf(MainDocument().fileName)); }, true},
    {"text-file", GetActiveDocumentFileName},
    {"text-folder", [] { return std::string(FolderOf(GetActiveDocumentFileName())); }, true},
    {"templates", TemplatesFolder, true},
    {"page", [] { return LastPage().url; }, false, false},
};

void InsertPathIntoPrompt(Command& command) {
  const auto* row = RowOf(kPaths, command);
  PromptBox* box = PromptBox::Current();
  const std::string path = row && box ? row->value() : std::string();
  if (path.empty()) return;
  box->Insert(row->isQuoted ? "\"" + path + "\"" : path, row->isFolder ? 1 : 0);
}
const CommandEntry insertPathIntoPrompt{"InsertPathIntoPrompt", InsertPathIntoPrompt};

// --- Fields and histories

void StepPromptHistory(Command& command) {
  PromptBox* box = PromptBox::Current();
  if (!box) return;
  const int step = command.variant.starts_with("newer") ? -1 : 1;
  box->Step(box->Focused(), step);
  if (command.variant.ends_with("both") && box->HasTwoFields()) box->Step(box->Other(), step);
}
const CommandEntry stepPromptHistory{"StepPromptHistory", StepPromptHistory};

void EditPromptField(Command& command) {
  PromptBox* box = PromptBox::Current();
  if (!box) return;
  ComboBox& field = box->Focused();
  const std::string& what = command.variant;
  if (what == "history") {
    if (!field.Items().empty()) field.SetListOpen(!field.IsListOpen());
  } else if (what == "other") {
    if (box->HasTwoFields()) box->Other().Focus();
  } else if (what == "swap") {
    if (!box->HasTwoFields()) return;
    const std::string text = box->Field(0).Text();
    box->Field(0).SetText(box->Field(1).Text());
    box->Field(1).SetText(text);
    box->Other().Focus();
  } else if (what == "complete") {
    const Document& main = MainDocument();
    const std::string text = field.Text();
    if (!box->HasTwoFields() || &field != &box->Field(1)) return;
    const Completion completion =
        CompleteLastWordInText({.language = main.language, .line = text, .node = main.tree.Selected()});
    if (completion.found) field.SetText(completion.text);
  } else if (what == "all") {
    field.Select(0, field.Text().size());
  } else {
    constexpr std::pair<std::string_view, BoxKey> keys[] = {
        {"forward", BoxKey::Forward}, {"back", BoxKey::Back},     {"start", BoxKey::Start},
        {"end", BoxKey::End},         {"delete", BoxKey::Delete}, {"kill", BoxKey::DeleteToEnd}};
    for (const auto& [name, key] : keys) {
      if (what == name) field.Press(key);
    }
  }
  box->FieldsChanged();
}
const CommandEntry editPromptField{"EditPromptField", EditPromptField};

// --- Favourite replace patterns

void UseFavouriteReplacement(Command& command) {
  PromptBox* box = PromptBox::Current();
  const size_t index = static_cast<size_t>(command.index) - 1;
  if (!box || !box->HasTwoFields() || index >= Lists.replaces.entries.size()) return;
  box->editedFavourite = 0;
  if (command.ctrl && !command.shift) return Lists.replaces.Remove(index);
  const StoredEntry entry = Lists.replaces.entries[index];
  box->Field(0).SetText(entry.key);
  box->Field(1).SetText(entry.second);
  if (command.shift) box->editedFavourite = command.index;
  box->FieldsChanged();
}
const CommandEntry useFavouriteReplacement{"UseFavouriteReplacement", UseFavouriteReplacement};

// What the selected nodes say of their kind, to be put into others: "%%" becomes "// int %%".
void AddFavouriteReplacements(Command& command) {
  PromptBox* box = PromptBox::Current();
  const Node* selected = FocusedDocument().tree.Selected();
  const auto add = [](const std::string& kind) { AddReplacePattern("%%", "// " + kind + " %%"); };
  if (command.variant == "types") {
    const Node* end = selected->NextOutside();
    for (const Node* node = selected; node != end; node = node->Next()) {
      const std::string head = GetNodeHeadText(node);
      if (!node->rec.name.starts_with('_') && !head.empty() && !GetNodeBodyText(node).empty()) add(head);
    }
  } else if (command.variant == "names") {
    for (const Node* node = selected->FirstChild(); node; node = node->NextSibling()) {
      if (!node->rec.name.starts_with('_')) add(node->rec.name);
    }
  } else if (box && box->HasTwoFields()) {
    const std::string from = box->Field(0).Text(), to = box->Field(1).Text();
    AddReplacePattern(from, to);
    Lists.strToSearchs.SetCurrent(from);
    Lists.strToReplaces.SetCurrent(to);
  }
}
const CommandEntry addFavouriteReplacements{"AddFavouriteReplacements", AddFavouriteReplacements};

void SortFavouriteReplacements(Command& command) {
  Lists.replaces.Sort(command.variant == "date" ? SortBy::Date : SortBy::Key);
}
const CommandEntry sortFavouriteReplacements{"SortFavouriteReplacements", SortFavouriteReplacements};

// "%% -> // int %% >> favorite replace pattern", in parentheses when it is one already.
std::string CaptionOfPair(const std::string& from, const std::string& to, std::string_view letter) {
  const std::string pair = ForMenu(ReplaceAll(from + " -> " + to, "\t", " "), 60);
  return (Lists.replaces.Find(from, to) ? "(" + pair + ")" : pair) +
         Say(" >> お気に入りの置換ﾊﾟﾀｰﾝ", " >> favorite replace pattern") + std::string(letter);
}

void RuleTwoFields(PromptBox& box) {
  CaptionItem("TSetAuthorBox.ToReplaceList", CaptionOfPair(box.Field(0).Text(), box.Field(1).Text(), "(&A)"));
  const Node* selected = FocusedDocument().tree.Selected();
  const std::string head = GetNodeHeadText(selected);
  ShowItem("TSetAuthorBox.NamesToReplaceList", selected->HasChildren());
  ShowItem("TSetAuthorBox.TypesToReplaceList", selected->HasChildren() || !head.empty());
  if (!selected->HasChildren()) {
    CaptionItem("TSetAuthorBox.TypesToReplaceList", CaptionOfPair("%%", "// " + head + " %%", ""));
  }
  const bool inSecond = &box.Focused() == &box.Field(1);
  CaptionItem("TSetAuthorBox.DropDownSelections",
              inSecond ? Say("置換先ﾊﾟﾀｰﾝの履歴を表示(&O)", "Drop down replace to pattern(&O)")
                       : Say("検索ﾊﾟﾀｰﾝの履歴を表示(&O)", "Drop down search pattern(&O)"));
}

void PopupRules(const MenuItem&) {
  PromptBox* box = PromptBox::Current();
  const bool two = box && box->HasTwoFields();
  for (const char* item : {"SwapReplStr", "ToNextText", "ReplaceList1", "ExtendedReplaceList", "Lists",
                           "PrevReplPatterns", "NextReplPatterns"}) {
    ShowItem("TSetAuthorBox." + std::string(item), two);
  }
  const TabPage* slot = ActiveTextPage();
  const bool hasFile = slot && !slot->treeName && slot->content != std::string_view("Memo4") &&
                       !slot->fileName.empty() && !IsNewFileName(slot->fileName);
  ShowItem("TSetAuthorBox.InsertTextFile", hasFile);
  ShowItem("TSetAuthorBox.InsertTextDir", hasFile);
  if (box && box->IsNumber()) {
    for (const char* item : {"Insert", "FilterEdit", "Replaces2Edit"}) {
      ShowItem("TSetAuthorBox." + std::string(item), false);
    }
  }
  if (two) RuleTwoFields(*box);
}
const MenuRuleEntry popupRules{"TSetAuthorBox", PopupRules};

}  // namespace
