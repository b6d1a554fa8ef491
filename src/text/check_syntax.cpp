// Whether the program in the panel in front could be compiled, without compiling it.
#include <algorithm>

#include "base/command_text.h"
#include "base/languages.h"
#include "base/paths.h"
#include "document/save.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/tool_paths.h"
#include "text/run_program.h"

namespace {

struct Checker {
  LanguageSet languages;
  std::string_view tool;
  std::string_view options;  // to read the program only
};
constexpr Checker kCheckers[] = {
    {IsCLanguage, "CC", "-fsyntax-only -iquote . -x c"},
    {IsCppLanguage, "CPP", "-fsyntax-only -iquote . -x c++"},
    {IsPerlLanguage, "Perl", "-c"},
    {IsPhpLanguage, "PHP", "-l"},
    {IsPythonLanguage, "Python", "-I -m py_compile"},
    {IsRubyLanguage, "Ruby", "-c"},
};

void CheckSyntax(Command&) {
  Document& main = MainDocument();
  if (&FocusedDocument() != &main) return;
  const bool ofNode = PaneOf(main).view->HasFocus() && IsTextNode(main.tree.Selected());
  const TabPage* slot = ofNode ? PaneOf(main).text : ActiveTextPage();
  if (!slot) return;
  main.convertedTextFile = slot->fileName;
  const bool isOfDocument = slot == PaneOf(main).text || slot->fileName.empty();
  const int language = isOfDocument ? GetNodeLanguage(main.tree.Selected()) : GetMemoLanguage(slot->memo);
  const auto checker = std::ranges::find_if(kCheckers, [&](const Checker& each) { return each.languages(language); });
  if (checker == std::end(kCheckers) || !HasTool(checker->tool)) {
    ShowText(ResultPanel(), "");
    const std::string name(Languages[language].displayName);
    return ShowMessageLang(name + " の構文をﾁｪｯｸするﾂｰﾙがありません", "There is no tool to check " + name);
  }
  const std::string& file = slot->fileName.empty() ? main.fileName : slot->fileName;
  // Perl runs some of what it checks: blocks for that, and whatever stands behind "use".
  if (IsPerlLanguage(language) && !(isOfDocument ? MayRun(main, FileNameOf(file)) : MayRunText(file))) return;
  // A copy: the panel may hold more than its file.
  const std::string name = slot->fileName.empty() ? "text" : BaseNameOf(slot->fileName);
  const std::string copy = CombinePath(TemporaryFolder(), name + std::string(Languages[language].extension));
  if (!WriteStringToFile(copy, slot->memo->Text())) return;
  TheLastRun().language = language;
  const RunResult result = RunProgram(
      {.command = ToolCommand(checker->tool).append(" ").append(checker->options).append(" ") + QuotedArgument(copy),
       .folder = std::string(FolderOf(file)),
       .script = copy});
  DeleteFile(copy);
  if (!result.HasFailed()) ShowStatus(Say("構文ｴﾗｰはありません", "No syntax errors"));
}
const CommandEntry checkSyntax{"CheckSyntax", CheckSyntax};

}  // namespace
