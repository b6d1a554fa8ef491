// The small programs that the user keeps among the templates: run from their list, again, or for their output.
#include "base/command_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/new_document.h"
#include "document/open.h"
#include "outline/document.h"
#include "outline/panes.h"
#include "outline/placeholders.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/settings.h"
#include "text/filters.h"
#include "text/panel_edit.h"
#include "text/run_program.h"

namespace {

// The one before it moves up, and can be run again too.
std::string nextLastCaption;

void Remember(const FilterEntry& entry) {
  const std::string label = entry.Label();
  if (label == Settings.lastProgram) return;
  Settings.nextLastProgram = Settings.lastProgram;
  nextLastCaption = Settings.lastArgStr;
  Settings.lastProgram = label;
  Settings.lastArgStr = entry.argumentCaption;
}

void InsertOutput(const std::string& output) {
  TabPage* slot = ActiveTextPage();
  if (!slot || slot->memo->ReadOnly() || output.empty()) return;
  PanelText panel = TextOf(*slot);
  panel.Replace(panel.start, panel.length, output);
  ShowIn(*slot->memo, panel);
}

struct ProgramCall {
  bool asks = false;     // for the argument, also where the entry has none
  bool edits = false;    // opens the outline of the program instead
  bool inserts = false;  // the output, into the panel
};

void RunEntry(FilterEntry entry, const ProgramCall& call) {
  const std::optional<Filter> program = FindFilter(entry.name, TemplatesFolder());
  const std::string outline = CombinePath(TemplatesFolder(), std::string(FileNameOf(entry.name)) + ".pat");
  if (!program || !FileExists(outline)) return SayMissing(entry.name + ".pat");
  if (call.edits) return void(OpenFileIntoTree(MainDocument(), outline));
  if (!AskForArgument(entry, call.asks)) return;
  if (!call.inserts) Remember(entry);
  if (program->program.empty()) return;
  if (!FileExists(program->program)) return SayMissing(std::string(FileNameOf(program->program)));
  const std::string command = InterpreterCommand(program->program, program->language);
  if (command.empty()) return;
  const TabPage* slot = ActiveTextPage();
  const RunResult result = RunProgram({.command = JoinCommand(command, entry.argument),
                                       .folder = TemplatesFolder(),
                                       .input = slot && !call.inserts ? slot->memo->SelectedText() : "",
                                       .script = program->program,
                                       .activatesResult = !call.inserts});
  if (call.inserts && result.IsUsable()) InsertOutput(result.output);
  if (entry.sign == '*' && PaneOf(FocusedDocument()).view) {
    PaneOf(FocusedDocument()).view->Focus();
    RunItem("Open1");
  }
  UpdateWindowTitle();
}

void RunProgramListItem(Command& command) {
  const FilterEntry entry = ParseFilterEntry(command.value);
  if (entry.name.empty()) return;
  const bool edits = command.ctrl && command.shift;
  if (!edits && NamesCurrentFile(command.value) && !CanReplaceDocument(MainDocument())) return;
  RunEntry(entry, {.asks = command.ctrl || command.shift || entry.sign == '!',
                   .edits = edits,
                   .inserts = command.variant == "insert"});
}
const CommandEntry runProgramListItem{"RunProgramListItem", RunProgramListItem};

void RunLastProgram(Command& command) {
  const TextPair variant = SplitAt(command.variant, ",");
  std::string label = Settings.lastProgram, caption = Settings.lastArgStr;
  if (variant.before == "before") label = Settings.nextLastProgram, caption = nextLastCaption;
  if (variant.before == "expanded") label = ExpandInCommand(MainDocument(), Settings.lastProgramWithMacroExpanded).text;
  if (label.empty()) return;
  const bool edits = command.ctrl && command.shift;
  const std::string& file = FocusedDocument().fileName;
  if (!edits && !file.empty() && Contains(label, file) && !CanReplaceDocument(MainDocument())) return;
  RunEntry(ParseFilterLabel(label, caption), {.asks = variant.found, .edits = edits});
}
const CommandEntry runLastProgram{"RunLastProgram", RunLastProgram};

}  // namespace
