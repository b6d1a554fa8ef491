#include "document/indent_units.h"

#include "base/languages.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "outline/node_language.h"
#include "outline/panes.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

// The language that the indentation menu is about: of the selected node, or of the file in an edit panel.
int LanguageToIndent() {
  const std::string page = ActivePage();
  const Control* focused = FocusedControl();
  const bool inTree = focused && focused->Name() == PaneOf(MainDocument()).viewName;
  if (!inTree && (page == "EditPanel" || page == "MemoPanel")) return GetFileLanguage(FindTextPage(page)->fileName);
  return GetNodeLanguage(MainDocument().tree.Selected());
}

void SetIndentUnit(Command& command) {
  const bool isTab = command.value == "tab";
  SetIndentOf(LanguageToIndent(), isTab ? "\t" : Repeat(" ", static_cast<size_t>(std::stoi(command.value))));
}
const CommandEntry setIndentUnit{"SetIndentUnit", SetIndentUnit};

void ResetIndentUnit(Command&) {
  const int language = GetNodeLanguage(MainDocument().tree.Selected());
  SetIndentOf(language, Repeat(" ", static_cast<size_t>(Languages[language].indent)));
}
const CommandEntry resetIndentUnit{"ResetIndentUnit", ResetIndentUnit};

}  // namespace

void SetIndentOf(int language, const std::string& indent) {
  const auto set = [&](const LanguageSet& family) {
    for (int each = 0; each < kLanguageCount; ++each) {
      if (family(each)) Settings.indents[static_cast<size_t>(each)] = indent;
    }
  };
  Settings.indents[static_cast<size_t>(language)] = indent;
  for (const LanguageSet& family : {IsBasicLanguage, IsJavaScriptLanguage, IsPhpLanguage}) {
    if (family(language)) set(family);
  }
}
