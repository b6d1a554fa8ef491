// The two scripts of the user that answer a question: "AI_Perl.pl" among the templates, or in another language.
#include "text/ai_scripts.h"

#include "base/command_text.h"
#include "base/regex.h"
#include "base/text.h"
#include "document/open.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/prompts.h"
#include "settings/settings.h"
#include "text/run_program.h"

namespace {

// "2026/03/07(Sat) - review" of the node "Meeting (2)" asks about "3/07 review Meeting".
std::string QuestionOf(const Node* node) {
  static const Regex number(" \\([0-9]+\\)$"), year("^[0-9]+/0*");
  const std::string name = number.ReplaceFirst(node->rec.name, "");
  const std::string body = DecodeLineBreaks(GetNodeBodyText(node));
  const TextPair parts = SplitAt(body, " - ");
  const std::string left = year.ReplaceFirst(SplitAt(parts.before, "(").before, "");
  return left + " " + (parts.after.empty() ? "" : std::string(parts.after) + " ") + name;
}

void ActivateAICommand(Command& command) {
  const TextPair variant = SplitAt(command.variant, ",");
  const std::string name(variant.before);
  if (variant.found) return RunAIScript(name, QuestionOf(FocusedDocument().tree.Selected()));
  if (command.ctrl && command.shift) {
    OpenFileIntoTree(MainDocument(), TemplatePath(name + "_Perl.pat"));
  } else {
    RunAIScript(name, kInsertionMark);
  }
}
const CommandEntry activateAICommand{"ActivateAICommand", ActivateAICommand};

}  // namespace

void RunAIScript(const std::string& name, std::string_view question) {
  const std::optional<UserScript> script = FindUserScript(name);
  if (!script) return ShowStatus(Say("ｽｸﾘﾌﾟﾄがありません: ", "There is no script ") + TemplatePath(name + "_Perl.pl"));
  StoredList& history = Lists.argToExecutesofAI;
  ProposedText proposed = question;
  if (question == kInsertionMark && !history.Current().empty()) proposed = std::string_view(history.Current());
  const auto answer = PromptForArgument("何? of " + name, "What? of " + name, proposed, false, history);
  if (!answer) return;
  Settings.lastProgramWithMacroExpanded = JoinCommand(script->label, *answer);
  const TabPage* slot = ActiveTextPage();
  RunProgram({.command = JoinCommand(script->command, *answer),
              .folder = TemplatesFolder(),
              .input = slot ? slot->memo->SelectedText() : "",
              .script = script->file});
}
