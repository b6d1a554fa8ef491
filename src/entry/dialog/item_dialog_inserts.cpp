// What the popup menu of the node input dialog writes into the text: templates, types and words of the language.
#include "base/text.h"
#include "base/vocabulary.h"
#include "entry/dialog/item_dialog_command.h"
#include "entry/typed/template_commands.h"
#include "platform/clock.h"

namespace {

std::string CaptionOf(const Command& command) {
  return command.value.empty() ? command.item->Caption() : command.value;
}

// The first place that waits to be filled in.
size_t PlaceholderIn(std::string_view text) {
  struct Mark {
    std::string_view pattern;
    size_t offset;
  };
  static constexpr Mark kMarks[] = {{"\"\"", 1}, {"\".", 1}, {" .", 1},   {"[]", 1},
                                    {"< ;", 2},  {"..", 2},  {"\"\\", 2}, {" ;", 1}};
  if (text.starts_with('_')) return 0;
  if (const size_t at = text.substr(0, text.find("//")).find("  ="); at != text.npos) return at + 1;
  if (const size_t at = text.find("()"); at != text.npos && Contains(text, "new")) return at + 1;
  for (const Mark& mark : kMarks) {
    if (const size_t at = text.find(mark.pattern); at != text.npos) return at + mark.offset;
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

void InsertTemplateText(ItemDialog& dialog, const Command& command) {
  dialog.MakeTrunk();
  dialog.state.trunk = TrunkKind::Func;
  const std::string text = TextOfTemplate(WithoutLetter(command.value));
  dialog.SetText(text, text.size());
}

void InsertType(ItemDialog& dialog, const Command& command) {
  dialog.MakeLeaf();
  dialog.SetText(" // " + WithoutLetter(command.value), 0);
}

void InsertListedWord(ItemDialog& dialog, const Command& command) {
  std::string word = CaptionOf(command);
  if (const size_t mark = word.find('&'); mark != std::string::npos) word.erase(mark, 1);
  dialog.ReplaceSelection(word);
}

void InsertListedCall(ItemDialog& dialog, const Command& command) {
  InsertListedWord(dialog, command);
  dialog.Select(PlaceholderIn(dialog.Text()));
}

void InsertStream(ItemDialog& dialog, const Command& command) {
  dialog.ReplaceSelection(CaptionOf(command));
  const std::string text = dialog.Text();
  const size_t mark = text.find("//");
  dialog.Select(mark == text.npos ? text.size() : std::min(mark + 5, text.size()));
  dialog.MakeLeaf();
  dialog.state.direction = nkInOut;
}

// How a class relates to its owner.
void MakeRelationClass(ItemDialog& dialog, const Command& command) {
  dialog.MakeTrunk();
  dialog.state.trunk = TrunkKind::Class;
  dialog.state.SetSign(SignAt(ToNumber(command.variant).value_or(0)), true, dialog.request.language);
}

const CommandEntry inserts[] = {
    {"TItemSetDlg.InsertTemplateText", ChangeDialog<InsertTemplateText>},
    {"TItemSetDlg.InsertType", ChangeDialog<InsertType>},
    {"TItemSetDlg.InsertListedWord", InDialog<InsertListedWord>},
    {"TItemSetDlg.InsertListedCall", InDialog<InsertListedCall>},
    {"TItemSetDlg.InsertStream", ChangeDialog<InsertStream>},
    {"TItemSetDlg.MakeRelationClass", ChangeDialog<MakeRelationClass>},
};

template <class Words>
std::vector<MenuChoice> Choices(const Words& words) {
  std::vector<MenuChoice> choices;
  for (const std::string_view word : words) {
    if (word != "-") choices.push_back({.caption = std::string(word), .value = std::string(word)});
  }
  return choices;
}

int LanguageOfDialog() { return ItemDialog::Current() ? ItemDialog::Current()->request.language : 0; }

const MenuListEntry lists[] = {
    {"DialogTemplates", [](const MenuItem&) { return TemplateChoices(LanguageOfDialog()); }},
    {"DialogTypes", [](const MenuItem&) { return Choices(VocabularyOf(LanguageOfDialog()).typeTemplates); }},
    {"DialogTypeNames", [](const MenuItem&) { return Choices(VocabularyOf(LanguageOfDialog()).builtinTypes); }},
};

}  // namespace
