// What belongs to programs beside compiling them: their tests, their documentation, their syntax, their arguments.
#include <algorithm>

#include "base/command_text.h"
#include "base/languages.h"
#include "base/paths.h"
#include "document/generate/generate_command.h"
#include "document/language.h"
#include "document/save.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/toolkit.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/tool_paths.h"
#include "text/run_program.h"

namespace {

// --- Test programs

std::string TestFileOf(const Document& document) {
  const std::string folder(FolderOf(document.fileName)), base = BaseNameOf(document.fileName);
  const std::string extension(Languages[document.language].extension);
  const Node* node = document.tree.Selected();
  if (node->rec.name == "_tprog" && node->HasChildren()) node = node->FirstChild();
  if (IsPartNode(node)) return CombinePath(folder, GetNodeHeadText(node));
  if (IsCOrCppLanguage(document.language)) return CombinePath(folder, base + ".exe");
  const bool isRuby = IsRubyLanguage(document.language);
  return CombinePath(folder, (isRuby ? "test" + base : base + "Test") + extension);
}

void RunTestProgram(Command& command) {
  const Document& document = FocusedDocument();
  const std::string file = TestFileOf(document);
  const bool withKey = command.ctrl || command.shift;
  const int language = document.language;
  if (!FileExists(file)) return;
  const auto with = [&](std::string_view tool, const std::string& what) {
    return HasTool(tool) ? ToolCommand(tool) + " " + QuotedArgument(what) : std::string();
  };
  std::string line;
  if (IsCOrCppLanguage(language)) {
    line = QuoteWhenNeeded(file);
  } else if (IsRubyLanguage(language) || IsPythonLanguage(language)) {
    line = with(IsRubyLanguage(language) ? "Ruby" : "Python", file);
  } else if (IsJavaLanguage(language) && command.variant == "compile") {
    if (HasTool("Javac")) line = JoinCommand(ToolCommand("Javac"), JavacPath("")) + " " + QuotedArgument(file);
  } else if (IsJavaLanguage(language) && HasTool("Java")) {
    line = JoinCommand(ToolCommand("Java"), withKey ? "junit.swingui.TestRunner" : "") + " " +
           QuotedArgument(NoOption(BaseNameOf(file)));
  } else if (IsJavaScriptLanguage(language) && HasTool("ViewerForJavaScript")) {
    if (withKey) SetClipboardText(file);
    StartProgram({ToolPath("ViewerForJavaScript"), withKey ? ToolPath("JSUnitTestRunner") : file});
  }
  if (!line.empty() && MayRun(document, FileNameOf(file)))
    RunProgram({.command = line, .folder = std::string(FolderOf(file)), .page = "SrcPanel"});
}
const CommandEntry runTestProgram{"RunTestProgram", RunTestProgram};

// --- Documentation

// A script's own documentation becomes a page, which is shown when it is there.
void WriteScriptPage(Command&) {
  Document& document = FocusedDocument();
  if (!GenerateSource(document)) return;
  const bool isPerl = IsPerlLanguage(document.language);
  const std::string_view tool = isPerl ? "Perl" : "Ruby";
  const std::string name = isPerl ? "pod2html" : "rd2";
  const std::string beside = CombinePath(FolderOf(ToolPath(tool)), name);
  const std::string program = FileExists(beside) ? beside : FindProgram(name).value_or("");
  const std::string source = ChangeExtension(document.fileName, isPerl ? ".pl" : ".rb");
  const std::string page = ChangeExtension(document.fileName, ".html");
  if (!HasTool(tool) || program.empty() || !FileExists(source) || !MayReplace(document, page)) return;
  if (!MayFill(document, std::string(FolderOf(source)), source)) return;
  const std::string line =
      isPerl ? QuotedArgument(program) + " " + QuotedArgument(source) + " " + QuotedArgument("-outfile=" + page)
             : ToolCommand("Ruby") + " " + QuotedArgument(program) + " " +
                   QuotedArgument(NoOption(FileNameOf(source))) + " -o " + QuotedArgument(BaseNameOf(page));
  const RunResult result = RunProgram({.command = line, .folder = std::string(FolderOf(source)), .page = "SrcPanel"});
  if (result.HasFailed()) return;
  NoteWritten(document, page);
  RunItem("ActivateViewerForJavaScript");
}
const CommandEntry writeScriptPage{"WriteScriptPage", WriteScriptPage};

void GenerateCompileAndView(Command&) {
  RunItem("GenSrcAndActivate");
  RunItem("ActivateViewerForJavaScript");
}
const CommandEntry generateCompileAndView{"GenerateCompileAndView", GenerateCompileAndView};

void ForgetArguments(Command&) { Lists.argToExecutes.SetCurrent(""); }
const CommandEntry forgetArguments{"ForgetArguments", ForgetArguments};

// Off, the source panel follows the selected node again.
void ToggleLinedSource(Command&) {
  SwitchOption(option::DoNotUseLinedSrcDisp, !option::DoNotUseLinedSrcDisp);
  if (option::DoNotUseLinedSrcDisp) {
    ShowText(SrcPanel(), "");
  } else if (FileExists(MainDocument().sourceFile)) {
    ShowGeneratedSource(MainDocument().sourceFile);
  }
}
const CommandEntry toggleLinedSource{"ToggleLinedSource", ToggleLinedSource};

// --- Syntax: whether the program in the panel in front could be compiled, without compiling it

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
  std::string name = slot->fileName.empty() ? "text" : BaseNameOf(slot->fileName);
  if (name.starts_with('@')) name.insert(0, "_");  // to compilers that would be a list of options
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
