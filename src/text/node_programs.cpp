#include "text/node_programs.h"

#include "base/at_start.h"
#include "base/command_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/higher_folders.h"
#include "outline/file_names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/part_lines.h"
#include "outline/parts.h"
#include "outline/placeholders.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/lists.h"
#include "settings/prompts.h"
#include "settings/tool_paths.h"
#include "srcgen/node_comments.h"
#include "text/filters.h"
#include "text/run_program.h"

namespace {

struct ProgramCall {
  std::string name, arguments;
};

// Nothing when the user did not want to give the arguments.
std::optional<ProgramCall> ReadCall(const Document& document, std::string_view head) {
  const TextPair parts = SplitAt(head, " ");
  if (!parts.found) return ProgramCall{std::string(head), {}};
  const ProposedText given = ExpandInCommand(document, TrimLeft(parts.after), TextBy::Outline);
  const auto arguments = PromptForArgument("ARGV", "ARGV", given, true, Lists.argToExecutes);
  return arguments ? std::optional(ProgramCall{std::string(parts.before), *arguments}) : std::nullopt;
}

// "./Make_Perl" stands beside the outline, "../tools/Make_Perl" in another folder, "Make_Perl" among the templates.
struct ScriptPlace {
  std::string folder, call;
};
ScriptPlace PlaceOfScript(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  const size_t name = head.substr(0, head.find(' ')).find_last_of("/\\") + 1;
  if (name == 0 || !head.starts_with('.')) return {TemplatesFolder(), head};
  return {ResolveBeside(DocumentOf(node), head.substr(0, name)), head.substr(name)};
}

std::optional<Filter> FindProgramOf(const std::string& name, const std::string& folder) {
  if (!IsLanguageSuffixedName(name)) return std::nullopt;
  return FindFilter(name, folder);
}

// A run without a window says what keeps it from running.
bool IsThere(const Filter& filter) {
  const bool isThere = FileExists(filter.File());
  if (!Busy::With(Reason::Batch)) return isThere;
  if (!isThere) LeaveOutFile(filter.File());
  if (isThere && !filter.program.empty() && InterpreterCommand(filter.program, filter.language).empty()) {
    const std::string interpreter(Languages[filter.language].interpreter);
    LeaveOut(interpreter + " ｲﾝﾀﾌﾟﾘﾀが設定されていません", interpreter + " interpreter is not set");
  }
  return isThere;
}

// A text that nothing here can filter stays as it is.
std::string Output(const Document& document, const Filter& filter, const std::string& arguments,
                   const std::string& input) {
  if (!filter.program.empty() && InterpreterCommand(filter.program, filter.language).empty()) {
    return std::string(TrimRight(input));
  }
  return std::string(TrimRight(RunFilter(document, filter, arguments, input).value_or("")));
}

bool IsOfKind(const Node* node, ScriptNodes when) {
  if (when == ScriptNodes::Before) return IsScriptOrPrescriptNode(node);
  return FunctionNamed{when == ScriptNodes::After ? "_postscript" : "_postscript_after_copy"}(node);
}

// What it wrote; empty without a program.
std::string RunNodeProgram(const Node* node) {
  if (Busy::With(Reason::Reading)) return {};
  const Document& document = DocumentOf(node);
  const auto [folder, head] = PlaceOfScript(node);
  if (!IsLanguageSuffixedName(SplitAt(head, " ").before)) return {};
  const auto call = ReadCall(document, head);
  const std::optional<Filter> filter = call ? FindProgramOf(call->name, folder) : std::nullopt;
  if (!filter || !IsThere(*filter) || filter->program.empty()) return {};
  const std::string label = JoinCommand(call->name, call->arguments);
  ShowTitleMessage(label + " 実行中...", "executing " + label);
  const std::string output = RunFilter(document, *filter, call->arguments, "").value_or("");
  UpdateWindowTitle();
  return output;
}

// The text as the node's program turns it, or with what the program wrote in place of a "|". A node that names no
// program puts its head there.
std::string FilterTextThroughNodeProgram(const Node* node, const std::string& whole) {
  if (Busy::With(Reason::Reading) || IsPlainText(node)) return {};
  const Document& document = DocumentOf(node);
  const std::string head = GetNodeHeadText(node);
  const std::string text(TrimRight(whole));
  const TextPair parts = SplitAt(text, kInsertionMark);
  const std::string name(SplitAt(head, " ").before);
  if (name.empty()) return {};
  const auto put = [&](const std::string& middle) {
    return std::string(TrimRight(std::string(parts.before) + middle + std::string(parts.after)));
  };
  if (!IsLanguageSuffixedName(name)) return parts.found ? put(ExpandMacros(document, head, true)) : std::string();

  const auto call = ReadCall(document, head);
  const std::optional<Filter> filter = call ? FindProgramOf(call->name, TemplatesFolder()) : std::nullopt;
  if (!filter || !IsThere(*filter)) return {};
  return parts.found ? put(Output(document, *filter, call->arguments, ""))
                     : Output(document, *filter, call->arguments, text + "\n");
}

// --- Conversions of foreign files

// A script of the user over a file, as the open and save dialogs do for foreign kinds of files.
void RunScriptOnFile(const std::string& file, const std::string& script, const std::string& arguments, int language) {
  Lists.prevEditFiles.Add({.key = file, .stamp = NextMySeq()});
  if (IsBrowsableFileName(file)) {
    Lists.prevURLs.Add({.key = file, .title = std::string(FileNameOf(file)), .stamp = NextMySeq()});
  }
  const std::string interpreter(Languages[language].interpreter);
  if (interpreter.empty()) return;
  if (!HasTool(interpreter)) {
    return ShowMessageLang(interpreter + " ｲﾝﾀﾌﾟﾘﾀが設定されていません", interpreter + " interpreter is not set");
  }
  const std::string quoted = QuotedArgument(file);
  ProposedText told = ExpandInCommand(MainDocument(), arguments);
  if (told.mark) {
    told.text.replace(*told.mark, kInsertionMark.size(), quoted);
  } else {
    told.text = JoinCommand(told.text, quoted);
  }
  const TabPage* slot = ActiveTextPage();
  RunProgram({.command = JoinCommand(InterpreterCommand(script, language), told.text),
              .folder = std::string(FolderOf(script)),
              .input = slot ? slot->memo->SelectedText() : "",
              .script = script});
}

// The scripts that the user listed for this kind of file. False when there is none.
bool Convert(const std::string& file, const std::string& kind, PlugInUse use) {
  const PlugIn plugIn = FindPlugInForFile(kind, use);
  if (plugIn.tool.empty()) return false;
  RunScriptOnFile(file, plugIn.tool, plugIn.arguments, GetLanguageOfExt(ExtensionOf(plugIn.tool), kNone));
  return true;
}

}  // namespace

bool RunScriptNodes(const Tree& tree, ScriptNodes when) {
  std::vector<NodeRef> nodes;
  for (Node* node = tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    if (IsOfKind(node, when)) nodes.emplace_back(node);
  }
  if (nodes.empty()) return false;
  const BusyCursor busy;
  const ScriptsRun run(DocumentOf(tree));
  size_t refused = 0;
  for (const NodeRef& node : nodes) {
    if (!node) continue;
    const auto [folder, call] = PlaceOfScript(node);
    const std::string name(SplitAt(call, " ").before);
    const auto program = FindProgramOf(name, folder);
    if (!program || !FileExists(program->File())) {
      LeaveOut(name + " が存在しません", name + " not exist");
    } else if (!MayRunFilter(DocumentOf(tree), *program)) {
      ++refused;
    } else {
      RunNodeProgram(node);
    }
  }
  RefreshFiles();
  return refused < nodes.size();
}

static const AtStart connected{[] {
  Programs().run = RunNodeProgram;
  Programs().filter = FilterTextThroughNodeProgram;
  Higher().runScripts = [](const Document& document) { return RunScriptNodes(document.tree, ScriptNodes::Before); };
  Higher().runPostscripts = [](const Document& document) { return RunScriptNodes(document.tree, ScriptNodes::After); };
  Higher().runNode = [](Document& document, Node* node) {
    const ScriptsRun run(document);
    const std::string output = RunNodeProgram(node);
    AddText(ResultPanel(), "\n" + output);
    ActivatePage(ResultPanel().name);
  };
  Higher().runOnFile = [](const std::string& program, const std::string& file) {
    const std::optional<Filter> found = FindProgramOf(program, TemplatesFolder());
    if (!found || !FileExists(found->program)) return SayMissing(program);
    RunScriptOnFile(file, found->program, "", found->language);
  };
  Higher().convertFrom = [](Document&, const std::string& file) { return Convert(file, file, PlugInUse::OpensFile); };
  Higher().convertTo = [](Document&, const std::string& outline, const std::string& file) {
    Convert(outline, file, PlugInUse::FiltersDialog);
  };
}};
