// What belongs to programs beside compiling them: their tests, their documentation, their arguments.
#include "base/command_text.h"
#include "base/paths.h"
#include "document/generate/generate_command.h"
#include "document/language.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/toolkit.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/switch_option.h"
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

}  // namespace
