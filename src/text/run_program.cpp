#include "text/run_program.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "base/command_text.h"
#include "base/encoding.h"
#include "base/japanese.h"
#include "base/languages.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "document/open.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/navigation.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/tool_messages.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/toolkit.h"
#include "platform/worker.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/prompts.h"
#include "settings/settings.h"
#include "settings/tool_paths.h"
#include "srcgen/generator.h"
#include "text/memo_files.h"

namespace {

// Old scripts are in code page 932, and so are the texts that they look for.
bool ReadsCp932(const std::string& script) {
  const std::string bytes = script.empty() ? std::string() : ReadFile(script).value_or("");
  TextEncoding encoding = TextEncoding::Utf8;
  DecodeText(bytes, &encoding);
  return encoding == TextEncoding::Cp932 && !IsAscii(bytes) && WesternCharset(bytes, UserIsInJapan()).empty();
}

std::string ForProgram(const std::string& text, bool cp932) {
  std::string bytes;
  return cp932 && EncodeCp932(text, bytes) ? bytes : text;
}

// "cut -c" and programs that were ended leave half a letter, which takes none of the others along.
std::optional<std::string> WithHalfLetters(std::string_view utf8) {
  std::string text;
  DecodeAsBrowser(utf8, "utf-8", text);
  const auto strays = static_cast<std::ptrdiff_t>(text.size() - utf8.size()) / 2;  // each became three bytes
  const auto letters = std::ranges::count_if(text, [](char c) { return (c & '\xC0') == '\xC0'; }) - strays;
  const int least = WesternCharset(utf8, UserIsInJapan()).empty() ? 8 : 1;  // the codes of Japanese hold some by chance
  return letters > least * strays ? std::optional(text) : std::nullopt;
}

std::string FromProgram(std::string bytes) {
  std::erase(bytes, '\0');
  const std::string text = IsValidUtf8(bytes) ? bytes : WithHalfLetters(bytes).value_or(TextFromOutside(bytes));
  return ReplaceAll(text, "\r\n", "\n");
}

RunResult RunToItsEnd(const ProgramRun& run) {
  const bool cp932 = ReadsCp932(run.script);
  ProcessRun process{
      .arguments = run.inShell ? std::vector<std::string>{"/bin/sh", "-c", run.command} : SplitCommand(run.command),
      .folder = run.folder,
      .input = {},
      .shouldStop = {}};
  for (std::string& argument : process.arguments) {
    if (!FileExists(argument)) argument = ForProgram(argument, cp932);
  }
  process.input = ForProgram(run.input, cp932);

  // A locale that is not installed is no news to somebody who wants his text filtered.
  setenv("PERL_BADLANG", "0", 0);
  constexpr int kPatience = 1000;
  ProcessResult result;
  WorkerRun::WithAbortBox(
      run.command,
      [&](WorkerRun& worker) {
        process.shouldStop = [&] { return !worker.Go(); };
        result = RunProcess(process);
      },
      kPatience);
  RunResult given{.started = result.started,
                  .stopped = result.stopped,
                  .status = result.status,
                  .output = FromProgram(std::move(result.output)),
                  .errors = FromProgram(std::move(result.errors))};
  if (result.printedTooMuch) {
    const std::string most = std::to_string(kMostOutput >> 20);
    given.errors = Say(most + " MB を超えて出力したので中断しました", "Stopped: it printed more than " + most + " MB");
  }
  if (!given.started && !run.folder.empty() && !FolderExists(run.folder)) {
    given.errors = Say(run.folder + " が見つかりません", run.folder + " is not found");
  } else if (!given.started) {
    const std::string program = process.arguments.empty() ? run.command : process.arguments.front();
    given.errors = Say(program + " を起動できません", program + " can't be started");
  }
  return given;
}

// What the user wrote there gives way to news alone.
bool SparesResult(const ProgramRun& run) { return !run.showsOutput && IsUnsaved(ResultPanel()); }

void ShowResult(const ProgramRun& run, const RunResult& result) {
  constexpr size_t kLongest = 20'000;
  const std::string command = "> " + run.command;
  const std::string everything = command + "\n" + result.errors + "\n" + result.output;
  const std::string log = TemplatePath("Compile.log");

  std::string shown = command;
  if (!run.showsOutput) {
    shown = command + "\n" + result.errors;
  } else if (CountChars(result.errors) + CountChars(result.output) >= kLongest) {
    shown = command + "\n>>>>> too many error/output to " + log;
  } else if (!result.errors.empty() || !result.output.empty()) {
    shown = everything;
  }
  if (!SparesResult(run) || !result.errors.empty()) ShowText(ResultPanel(), shown);

  if (FileExists(log)) CopyFile(log, TemplatePath("Compile.bak"));
  WriteFile(log, TextToFile(everything));
}

// What it says belongs to whoever reads the errors of ours; that it failed is one line.
void TellOfEnd(const ProgramRun& run, const RunResult& result) {
  const bool isFilter = !run.input.empty(), hasFailed = isFilter ? !result.IsUsable() : result.HasFailed();
  std::string said(TrimRight(result.errors));
  if (!said.empty() && (!hasFailed || Contains(said, "\n"))) {
    std::fprintf(stderr, "%s\n", said.c_str());
    said.clear();
  }
  if (said.empty()) said = Say("終了ｺｰﾄﾞ ", "exit code ") + std::to_string(result.status);
  if (hasFailed) LeaveOut(run.command + " が失敗しました: " + said, run.command + " failed: " + said);
}

// --- The two scripts of the user that answer a question: "AI_Perl.pl" among the templates, or in another language.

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

RunResult RunProgram(const ProgramRun& run) {
  TabPage& panel = ResultPanel();
  if (panel.memo) BackUpText(panel);
  if (!SparesResult(run) && !ShowText(panel, "> ")) return {.stopped = true};
  if (!run.quiet) ShowTitleMessage(run.command + " 実行中...", "executing " + run.command);
  TheLastRun().folder = run.folder;
  if (run.activatesResult) {
    TheLastRun().page = run.page.empty() ? ActivePage() : run.page;
    ActivatePage(panel.name);
  }
  RunResult result = RunToItsEnd(run);
  if (run.reading) result.output = run.reading(std::move(result.output));
  ShowResult(run, result);
  if (result.stopped) result.output.clear();  // half a text is none
  if (!result.IsUsable() && !result.errors.empty()) {
    ActivatePage(panel.name);  // it says why
  } else if (result.stopped) {
    ShowStatus(Say("中断しました", "Stopped"));
  } else if (!result.IsUsable()) {
    const std::string status = std::to_string(result.status);
    ShowStatus(Say("終了ｺｰﾄﾞ ", "Ended with exit code ") + status);
  } else if (result.IsUsable() && result.errors.empty() && result.output.empty()) {
    ShowStatus(Say("正常に終了しました", "Ended without errors"));
  } else {
    ShowFileOfPage();  // how the last one ended is no news of this one
  }
  if (Busy::With(Reason::Batch)) TellOfEnd(run, result);
  if (option::PlaySoundOnCompileCompleted) Beep();
  if (!run.quiet) UpdateWindowTitle();
  return result;
}

bool MayRunText(const std::string& file) {
  const DocumentFile* stranger = StrangerBehind(file);
  if (!stranger && IsGenerated(file)) stranger = &MainDocument();
  return !stranger || MayRun(*stranger, FileNameOf(file));
}

bool OpenOutside(const std::string& file) {
  const std::string name = WithoutControls(file);
  const bool may = !IsProgram(file) || IsTrusted({.fileName = file, .origin = file}) ||
                   ShowMessageDlg(Say(name + " はﾌﾟﾛｸﾞﾗﾑです\n実行しますか?", name + " is a program.\nRun it?"),
                                  MessageKind::Question, Buttons::YesNo, true) == Answer::Yes;
  return may && OpenWithDesktop(file);
}

LastRun& TheLastRun() {
  static LastRun run;
  return run;
}

std::optional<MessagePlace> PlaceInMessage(std::string_view messages, size_t caret) {
  const auto line = static_cast<size_t>(std::ranges::count(messages.substr(0, caret), '\n'));
  const int language = TheLastRun().language == kNone ? MainDocument().language : TheLastRun().language;
  std::optional<MessagePlace> place = ParseErrorLine(Lines(messages), line, language);
  const auto isThere = [&] { return FileExists(ResolveFile(TheLastRun().folder, place->file)); };
  while (place && Contains(place->file, " ") && !isThere()) place->file.erase(0, place->file.find(' ') + 1);
  return place;
}

bool GoToOtherFile(const MessagePlace& place, bool toRow) {
  const std::string file = place.file.empty() ? "" : ResolveFile(TheLastRun().folder, place.file);
  const Document& main = MainDocument();
  // What no outline can write, like Pascal, is a text.
  const bool hasOwnRows = FindTopOfSource(main, file)->Parent();  // those of a part or a class
  const bool isOwn = GetTreeGenerator(main) && (hasOwnRows ? toRow : file == GetSrcFileName(main));
  if (isOwn || !FileExists(file)) return false;
  const auto shown = std::ranges::find(TextPages, file, [](const TabPage& page) { return page.fileName; });
  TabPage* const page = shown == TextPages.end() ? OpenFileInMemo(file, EditPanel()) : &shown->get();
  if (!page) return true;
  const TabPage& slot = *page;
  ActivatePage(slot.name);
  slot.memo->Focus();
  const size_t line = std::min(static_cast<size_t>(std::max(1, place.line)), slot.memo->LineCount()) - 1;
  slot.memo->Select(slot.memo->LineStart(line), slot.memo->Line(line).size());
  return true;
}

bool IsCompiledToProgram(int language) { return (IsCOrCppLanguage | IsPascalLanguage)(language); }

std::string JavacPath(std::string_view options) {
  static const Regex kNamesPlace("(^|[ \t])--?(cp|classpath|class-path|processor[a-z-]*)([ \t=]|$)");
  return kNamesPlace.Matches(options) ? "" : "-processorpath \"\"";
}

std::string InterpreterCommand(const std::string& file, int language) {
  if (IsCompiledToProgram(language)) {
    const std::string program = QuoteWhenNeeded(ChangeExtension(file, ".exe"));
    const auto runtime = IsCSharpLanguage(language) ? FindProgram("mono") : std::nullopt;
    return runtime ? QuotedArgument(*runtime) + " " + program : program;
  }
  if (IsJavaLanguage(language)) {
    if (!HasTool("Java")) return {};
    const bool isCompiled = FileExists(ChangeExtension(file, ".class")) || !FileExists(file);
    return ToolCommand("Java") + " " +
           (isCompiled ? QuoteWhenNeeded(NoOption(BaseNameOf(file))) : QuotedArgument(file));
  }
  const std::string_view tool = Languages[language].interpreter;
  return !tool.empty() && HasTool(tool) ? ToolCommand(tool) + " " + QuotedArgument(file) : "";
}

void SayMissing(const std::string& file) { ShowMessageLang(file + " が存在しません", file + " not exist"); }

std::optional<UserScript> FindUserScript(std::string_view name) {
  for (const int language : {kPerl, kPython, kRuby}) {
    const LanguageRow& row = Languages[language];
    UserScript script{.label = std::string(name).append("_").append(row.displayName)};
    script.file = TemplatePath(script.label + std::string(row.extension));
    script.command = InterpreterCommand(script.file, language);
    if (!script.command.empty() && FileExists(script.file)) return script;
  }
  return std::nullopt;
}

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
