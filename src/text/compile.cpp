// Compiling and running what an outline or a panel holds. Which tool does it, and what it is told, follows from the
// language.
#include "text/compile.h"

#include <algorithm>

#include "base/command_text.h"
#include "base/language_facts.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "document/file_questions.h"
#include "document/generate/generate_command.h"
#include "document/lists/recent_documents.h"
#include "outline/file_names.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/placeholders.h"
#include "outline/setting_nodes.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/toolkit.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/prompts.h"
#include "settings/settings.h"
#include "settings/tool_paths.h"
#include "srcgen/generator.h"
#include "text/filters.h"
#include "text/panel_edit.h"
#include "text/run_program.h"

namespace {

enum class Act { Compile, Run, Console, Help };
enum class Texts { None, Panel, PanelToOther, Clipboard, Source, Node };  // what the program reads, and where it goes
enum class Use { Once, Remembered, Again };                               // again: with the arguments of the last time
struct CompileItem {
  std::string_view variant;
  Act act = Act::Compile;
  bool ofPanel = false;  // the file of the panel, not of the document
  bool asks = false;     // for the arguments
  Texts texts = Texts::None;
  Use use = Use::Once;
};
constexpr CompileItem kItems[] = {
    {""},
    {"panel", Act::Compile, true},
    {"console", Act::Console},
    {"help", Act::Help},
    {"run", Act::Run},
    {"run-asking", Act::Run, false, true},
    {"run-panel-asking", Act::Run, true, true},
    {"filter", Act::Run, false, false, Texts::Panel},
    {"filter-again", Act::Run, false, false, Texts::Panel, Use::Again},
    {"remembered-filter", Act::Run, false, false, Texts::Panel, Use::Remembered},
    {"filter-to-other-panel", Act::Run, false, false, Texts::PanelToOther},
    {"panel-filters-panel", Act::Run, true, false, Texts::Panel},
    {"panel-filters-source", Act::Run, true, false, Texts::Source},
    {"panel-filters-node-text", Act::Run, true, false, Texts::Node},
    {"panel-filters-clipboard", Act::Run, true, false, Texts::Clipboard},
};

struct Source {
  std::string file;
  int language = kNone;
  std::string page = "SrcPanel";  // that shows it
};

// --- What is compiled

// "_args2compile () // util.c"
bool IsCompiledWithDocument(const std::string& file) {
  const Document& main = MainDocument();
  ReadRunSettingNodes(main.tree);
  return std::ranges::any_of(SplitCommand(main.settings.compileArguments),
                             [&](const std::string& each) { return ResolveBeside(main, each) == file; });
}

Source SourceOf(const CompileItem& item) {
  const Document& main = MainDocument();
  const TabPage* slot = ActiveTextPage();
  const bool isPanels = item.ofPanel && slot && slot->memo != TextPanel().memo;
  if (isPanels && !IsCompiledWithDocument(slot->fileName))
    return {slot->fileName, GetMemoLanguage(slot->memo), slot->name};
  if (const Node* part = isPanels ? nullptr : FindSourcePart(main.tree.Selected()).part) {
    const std::string file = ResolveNodeFileName(part);
    const int language = GetFileLanguage(file);
    // "util.inc" in a program in C is no page in PHP. It runs as a part of the program, and so does a header: compiled
    // alone it would leave a copy that compilers take for it ever after.
    const bool isInclude = IsCHeaderLanguage(language) ||
                           (IsPhpLanguage(language) && !IsPhpLanguage(GetPartLanguage(file, main.language)));
    const bool isText = !Languages[language].tool && Languages[main.language].tool;  // "README.txt" beside a program
    if (!isInclude && !isText && !IsCompiledWithDocument(file)) return {file, language};
  }
  if (IsJavaScriptLanguage(main.language)) return {ChangeExtension(main.fileName, ".as"), main.language};
  return {ChangeExtension(main.fileName, Languages[main.language].extension), main.language};
}

// The topmost nodes of the program: those of the part around a node, else of the document.
const Node* ProgramOf(const Node* node) {
  const Node* part = node ? FindPart(node, true).part : nullptr;
  return part ? part : MainDocument().tree.Root();
}

bool NamesInProgram(const Node* program, std::string_view word, bool whole) {
  const auto fits = [&](std::string_view text) { return whole ? TrimLeft(text) == word : Contains(text, word); };
  for (const Node* node = program->FirstChild(); node; node = node->NextSibling()) {
    const bool isCall = (node->rec.signs & nsTrans) && (node->rec.kind == nkFunc || node->rec.kind == nkVirtual);
    if (isCall ? fits(node->rec.name) : node->rec.kind == nkOut && fits(GetNodeHeadText(node))) return true;
  }
  return false;
}

bool ReadsArguments(int language) {
  const Tree& tree = MainDocument().tree;
  if (IsPerlLanguage(language)) return NamesInProgram(ProgramOf(tree.Selected()), "shift", true);
  return IsPythonLanguage(language) && NamesInProgram(ProgramOf(tree.Root()->FirstChild()), "sys.argv", false);
}

// --- The tools

const LanguageTool* ToolOf(int language) {
  const LanguageTool* tool = Languages[language].tool;
  return tool && HasTool(tool->name) ? tool : nullptr;
}

// The setting for C++ serves C# too, but the usual C++ compilers know nothing of it.
std::string CompilerOf(int language, const LanguageTool& tool) {
  constexpr std::string_view kOnlyCpp[] = {"g++", "clang++", "c++", "gcc", "clang", "cc"};
  const bool fits =
      !IsCSharpLanguage(language) || std::ranges::find(kOnlyCpp, FileNameOf(ToolPath(tool.name))) == std::end(kOnlyCpp);
  for (const char* compiler : {"mcs", "csc"}) {
    if (const auto found = fits ? std::nullopt : FindProgram(compiler)) return QuotedArgument(*found);
  }
  return ToolCommand(tool.name);
}

// What the user adds to one run.
struct Wishes {
  bool edits = false;  // what the tool is told, before it is
  bool asksOptions = false;
  std::string options;
};

std::optional<std::string> Edited(const std::string& told, const Wishes& wishes) {
  if (!wishes.edits) return told;
  return PromptForArgument("ｵﾌﾟｼｮﾝ", "Option", "|" + told, true, Lists.optToCompiles);
}

// Nothing when there is no tool, or the user cancelled.
std::optional<std::string> CompilerCommand(const Source& source, const Wishes& wishes) {
  const LanguageTool* tool = ToolOf(source.language);
  if (!tool) return std::nullopt;
  const DocumentSettings& settings = MainDocument().settings;
  std::string options = JoinCommand(wishes.options, tool->runsSource ? settings.runOptions : settings.compileOptions);
  const bool isScript = IsJavaScriptLanguage(source.language);
  if (options.empty() && (isScript || wishes.asksOptions)) options = tool->preset;
  if (isScript) options = JoinCommand(options, "-swf " + QuotedArgument(ChangeExtension(source.file, ".swf")));
  if (IsJavaLanguage(source.language)) {
    options = JoinCommand(JavacPath(JoinCommand(options, settings.compileArguments)), options);
  }
  const auto told = Edited(JoinCommand(options, QuotedArgument(source.file)), wishes);
  return told ? std::optional(JoinCommand(CompilerOf(source.language, *tool), *told)) : std::nullopt;
}

std::string SmartDocCommand(const Source& source) {
  return JoinCommand(ToolCommand("Java") + " -jar " + QuotedArgument(ToolPath("SmartDocJar")),
                     JoinCommand(Settings.smartDocOpt, QuotedArgument(ChangeExtension(source.file, ".sdoc"))));
}

// Compilers here call a program "a.out" or give it no extension. It gets the name by which outlines know it, and
// whatever the user had under the other names is there again.
class ProgramName {
 public:
  explicit ProgramName(const Source& source) : program_(ChangeExtension(source.file, ".exe")) {
    for (const std::string& file :
         {CombinePath(FolderOf(source.file), "a.out"), std::string(WithoutExtension(source.file))}) {
      places_.push_back({file, FileTime(file), FileExists(file) ? TemporaryFile("program", "") : ""});
      if (!places_.back().kept.empty()) CopyWhole(file, places_.back().kept);
    }
  }
  void Give() const {
    for (const Place& place : places_) {
      if (FileTime(place.file) == place.time) continue;
      if (FileExists(place.file) && MayReplace(MainDocument(), program_) &&
          ConfirmWritten(program_, CopyFile(place.file, program_))) {
        DeleteFile(place.file);
        MakeExecutable(program_);
        NoteWritten(MainDocument(), program_);
      }
      if (!place.kept.empty()) CopyWhole(place.kept, place.file);
    }
  }

 private:
  struct Place {
    std::string file;
    std::optional<int64_t> time;
    std::string kept;  // a copy of what was there
  };
  std::string program_;
  std::vector<Place> places_;
};

// A compiler that is told nothing but the source runs nothing of it. Options can make it run whatever they name, and so
// can a file that one of them obeys where it finds it. A grammar says itself where its parser goes, and which script
// makes it.
bool MayBuild(const std::string& command, const Source& source) {
  const LanguageTool* tool = ToolOf(source.language);
  const DocumentSettings& settings = MainDocument().settings;
  const std::string options = JoinCommand(settings.compileOptions, settings.compileArguments);
  const bool isPlain = tool && !tool->runsSource && !IsGrammarLanguage(source.language) && Trim(options).empty() &&
                       !FileExists(CombinePath(FolderOf(source.file), "fpc.cfg"));
  const std::string compiler(FileNameOf(SplitCommand(command).front()));
  if (!isPlain && !MayRun(MainDocument(), JoinCommand(compiler, options))) return false;
  const DocumentFile* stranger = StrangerBehind(source.file);
  // The parts of some compilers get the bare name. For them "@game.c" is a list of options, which "game.c" holds.
  const bool isList = IsCOrCppLanguage(source.language) && FileNameOf(source.file).starts_with('@');
  if (stranger && isList && !MayRun(*stranger, compiler)) return false;
  return !stranger || MayFill(*stranger, std::string(FolderOf(source.file)), source.file);
}

RunResult Build(const std::string& command, const Source& source) {
  if (!MayBuild(command, source)) return {};
  std::optional<ProgramName> name;
  if (IsCompiledToProgram(source.language)) name.emplace(source);
  const RunResult result = RunProgram({.command = JoinCommand(command, MainDocument().settings.compileArguments),
                                       .folder = std::string(FolderOf(source.file)),
                                       .page = source.page});
  if (name) name->Give();
  return result;
}

// False when there is nothing to run.
bool BuildMissingProgram(const Source& source, const Wishes& wishes) {
  const bool isJava = IsJavaLanguage(source.language);
  if (FileExists(ChangeExtension(source.file, isJava ? ".class" : ".exe"))) return true;
  if (!ToolOf(source.language)) return isJava;
  // A Pascal program begins in the project, beside which the outline is a unit.
  Source start = source;
  const std::string project = ChangeExtension(source.file, ".dpr");
  if (IsPascalLanguage(source.language) && FileExists(project)) start.file = project;
  const auto command = CompilerCommand(start, {isJava && wishes.edits, wishes.asksOptions, wishes.options});
  if (!command) return false;
  const RunResult result = Build(*command, source);
  // Without a program the compiler's own words say most.
  return !result.HasFailed() && result.errors.empty() && (isJava || FileExists(ChangeExtension(source.file, ".exe")));
}

// --- The texts that a program reads and writes

struct TextPath {
  TabPage* from = nullptr;
  TabPage* to = nullptr;
};

TextPath PathOf(Texts texts, bool resultOnly) {
  TabPage* active = ActiveTextPage();
  if (texts == Texts::Panel) return {active, resultOnly ? nullptr : active};
  if (texts == Texts::PanelToOther) {
    return {active, FindTextPage(active && active->memo == SrcPanel().memo ? "Memo9" : "Memo3")};
  }
  if (texts == Texts::Clipboard) return {nullptr, &EditPanel()};
  if (texts == Texts::Source) return {&SrcPanel(), &Src2Panel()};
  return texts == Texts::Node ? TextPath{&TextPanel(), &EditPanel()} : TextPath();
}

std::string InputOf(const TextPath& path, Texts texts) {
  std::string text = texts == Texts::Clipboard ? ClipboardText() : "";
  if (path.from) text = path.from->memo->SelectedText();
  if (path.from && text.empty()) text = path.from->memo->Text();
  return std::string(TrimRight(text));
}

// What a program makes of a text isn't what its file held: a save asks first.
void ShowOutput(const TextPath& path, const std::string& output) {
  TabPage& slot = *path.to;
  if (slot.memo->ReadOnly()) return;
  BackUpText(slot);
  PutText(slot, output, {.fileName = path.from == &slot ? slot.fileName : ""});
  slot.memo->Select(0);
  ActivatePage(slot.name);
}

// --- Running

std::optional<std::string> AskForArguments() {
  const auto answer = PromptForArgument("ARGV", "ARGV", kInsertionMark, true, Lists.argToExecutes);
  return answer ? std::optional(ExpandInCommand(MainDocument(), *answer).text) : std::nullopt;
}

// A filter that is repeated has its arguments already.
std::optional<std::string> ArgumentsOf(const CompileItem& item, int language, bool shift) {
  const bool isFilter = item.texts == Texts::Panel && !item.ofPanel;
  if (item.use == Use::Again) return LastFilterOfPage().argument;
  const bool reads = ReadsArguments(language) && (item.act == Act::Compile || item.texts != Texts::None);
  const auto arguments = (item.asks || reads) && !shift ? AskForArguments() : std::optional(std::string());
  if (isFilter && arguments) LastFilterOfPage().argument = *arguments;
  return arguments;
}

void RunCommand(const std::string& command, const Source& source, Texts texts, const TextPath& path) {
  const BusyCursor busy;
  const RunResult result = RunProgram({.command = command,
                                       .folder = std::string(FolderOf(source.file)),
                                       .input = InputOf(path, texts),
                                       .script = IsCompiledToProgram(source.language) ? "" : source.file,
                                       .showsOutput = texts == Texts::None || !path.to,
                                       .page = source.page});
  if (path.to && result.IsUsable()) ShowOutput(path, result.output);
}

// The options are the outline's, whatever text they are given with, and so is what the source pages show.
bool MayRunProgram(const CompileItem& item, const std::string& page, const std::string& program) {
  const bool isOutlines = !item.ofPanel || page == SrcPanel().name || page == Src2Panel().name ||
                          !Trim(MainDocument().settings.runOptions).empty();
  return MayRunText(program) && (!isOutlines || MayRun(MainDocument(), FileNameOf(program)));
}

void CompileOrRun(const CompileItem& item, Source source, bool ctrl, bool shift) {
  const Tree& tree = MainDocument().tree;
  ReadRunSettingNodes(tree);
  TheLastRun().language = source.language;
  if (IsTextLanguage(source.language)) source.file = GetHtmlHelpProjectFileName(MainDocument());

  Wishes wishes{.edits = shift, .asksOptions = ctrl, .options = {}};
  if (ctrl) {
    const auto options = AskForText(Say("ｵﾌﾟｼｮﾝ", "Option"), Lists.optToCompiles.Current(), &Lists.optToCompiles);
    if (!options) return;
    Lists.optToCompiles.SetCurrent(*options);
    wishes.options = *options;
  }

  const int language = source.language;
  const bool isProgram = IsCompiledToProgram(language);
  const bool compiles = item.act == Act::Compile || item.act == Act::Help ||
                        ((item.asks || item.texts != Texts::None) && !isProgram && !IsJavaLanguage(language));
  if (compiles && (item.act == Act::Help || IsTextLanguage(language))) return void(CompileHelpBook());
  if (compiles && language == kRuby2)
    return void(MayRunProgram(item, source.page, source.file) && OpenWithDesktop(source.file));
  if (compiles && language == kSmartDoc) return void(Build(SmartDocCommand(source), source));

  // Building the program first turns to the result panel.
  const TextPath path = PathOf(item.texts, item.texts == Texts::Panel && shift);
  const auto arguments = ArgumentsOf(item, language, shift);
  if (!arguments) return;
  std::optional<std::string> command;
  if (item.act == Act::Console) {
    if (!IsWshScriptLanguage(language) || !HasTool("CScript")) return;
    const auto told = Edited(
        JoinCommand(JoinCommand(wishes.options, MainDocument().settings.runOptions), QuotedArgument(source.file)),
        wishes);
    if (told) command = JoinCommand(ToolCommand("CScript"), *told);
  } else if (compiles) {
    command = CompilerCommand(source, wishes);
    if (command && !CompilesWithArguments(language) && !item.asks && item.texts == Texts::None) {
      Build(*command, source);
      if (IsYaccLanguage(language)) AddRecentFile(ChangeExtension(source.file, ".pas"), 0);
      return;
    }
  } else if (isProgram || (IsJavaLanguage(language) && HasTool("Java"))) {
    if (BuildMissingProgram(source, wishes)) command = InterpreterCommand(source.file, language);
  }
  const std::string program = isProgram                  ? ChangeExtension(source.file, ".exe")
                              : IsJavaLanguage(language) ? ChangeExtension(source.file, ".class")
                                                         : source.file;
  if (command && MayRunProgram(item, source.page, program))
    RunCommand(JoinCommand(*command, *arguments), source, item.texts, path);
}

// --- The document as a filter

void FilterWithRules() {
  TabPage* slot = ActiveTextPage();
  const std::string rules = FileOfRules();
  if (!slot || slot->memo->ReadOnly() || rules.empty()) return;
  PanelText panel = TextOf(*slot);
  BackUpText(*slot);
  if (panel.length == 0) panel.start = 0, panel.length = panel.text.size();
  panel.Replace(panel.start, panel.length, ApplyFilterFile(rules, std::string(panel.Selected())));
  ShowIn(*slot->memo, panel);
}

void CompileCommand(Command& command) {
  const Document& main = MainDocument();
  const auto found = std::ranges::find(kItems, command.variant, &CompileItem::variant);
  if (found == std::end(kItems)) return;
  CompileItem item = *found;
  if (item.use == Use::Remembered && ActiveTextPage()) {
    LastFilterOfPage() = {.isTree = true, .command = Say("ﾂﾘｰ1", "tree1"), .argument = {}, .executedArgument = {}};
  }
  if (IsRulesDocument()) return FilterWithRules();
  if (IsTextLanguage(main.language) && ActivePage() == "TextPanel") item = {"help", Act::Help};

  if (item.act == Act::Help && command.ctrl) return void(OpenFor(main, GetHtmlHelpProjectFileName(main)));
  const std::string page = ActivePage();
  if (item.act == Act::Compile && item.ofPanel && (page == "EditPanel" || page == "MemoPanel")) return;
  const Source source = SourceOf(item);
  if (source.file.empty()) return;
  const bool ofDocument = source.file == ChangeExtension(main.fileName, Languages[main.language].extension);
  if (ofDocument && !IsTextLanguage(main.language) && !FileExists(source.file) && !GenerateSource(MainDocument()))
    return;
  CompileOrRun(item, source, command.ctrl, command.shift);
}
const CommandEntry compileCommand{"CompileCommand", CompileCommand};

// The document's source anew, and what becomes of it. What no outline can write, like Pascal, is compiled as it stands.
void GenerateAndCompile(Command&) {
  Document& main = MainDocument();
  const bool isGiven = !GetTreeGenerator(main) && FileExists(GetSrcFileName(main));
  if (isGiven || GenerateSource(main)) RunItem("Compile");
}
const CommandEntry generateAndCompile{"GenerateAndCompile", GenerateAndCompile};

// --- Commands that the user typed

// What an outline says there, or a file that came with one, is not the user's word.
bool MayRunLineOf(const TabPage& slot, const std::string& line) {
  const auto may = [&](const Document& document) { return PaneOf(document).text != &slot || MayRun(document, line); };
  return std::ranges::all_of(Documents, may) && (slot.fileName.empty() || MayRunText(slot.fileName));
}

// The selected text, else the line of the caret. Its output is added to the text.
void RunSelectedCommandLine(Command&) {
  TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const Memo& memo = *slot->memo;
  static const Regex kPrompt("^> ");  // to a shell it would name a file to write
  const std::string line = kPrompt.ReplaceAll(
      memo.SelectionLength() > 0 ? memo.SelectedText() : memo.Line(memo.LineOf(memo.SelectionStart())), "");
  if (Trim(line).empty() || !MayRunLineOf(*slot, line)) return;
  const std::string before = memo.Text();
  const BusyCursor busy;
  const RunResult result = RunProgram({.command = line,
                                       .inShell = true,
                                       .folder = std::string(FolderOf(MainDocument().fileName)),
                                       .showsOutput = slot != &ResultPanel(),
                                       .activatesResult = false});
  // Elsewhere the errors stand in the result panel.
  const std::string said = (slot == &ResultPanel() ? result.errors : "") + result.output;
  if (slot->memo->ReadOnly() || said.empty()) return;
  PanelText panel = TextOf(*slot);
  panel.text = before + "\n\n" + said;
  panel.PlaceCaret(panel.text.size());
  ShowIn(*slot->memo, panel);
}
const CommandEntry runSelectedCommandLine{"RunSelectedCommandLine", RunSelectedCommandLine};

void CompileSavedPanel(Command& command) {
  RunItem("ComPopOverWrite");
  RunItem("ComCompile", command.ctrl, command.shift);
}
const CommandEntry compileSavedPanel{"CompileSavedPanel", CompileSavedPanel};

}  // namespace

bool HasHelpCompiler() {
  if (HasTool("HTMLHelpWorkshop")) return true;
  ShowMessageLang("HTML Help ｺﾝﾊﾟｲﾗ(hhc)を設定してください", "Please set HTML Help Compiler(hhc)");
  return false;
}

bool CompileHelpBook() {
  const Document& main = MainDocument();
  if (!HasHelpCompiler()) return false;
  const std::string project = GetHtmlHelpProjectFileName(main), book = ChangeExtension(project, ".chm");
  const std::string command = ToolCommand("HTMLHelpWorkshop") + " " + QuotedArgument(project);
  if (!MayBuild(command, {project, kText}) || !MayReplace(main, book)) return false;
  const auto old = ReadFile(book);
  DeleteFile(book);  // nobody shall take it for the new one
  Build(command, {project, kText});
  // Compilers don't agree on what their status means.
  if (FileSize(book).value_or(0) == 0 || ReadFile(project).value_or("").ends_with("[FILES]\r\n")) {
    DeleteFile(book);
    if (old) WriteFile(book, *old);
    ShowMessageLang("HTML ﾍﾙﾌﾟを作成できませんでした: " + book, "No HTML Help was made: " + book);
    return false;
  }
  NoteWritten(main, book);
  const Node* first = main.tree.Root()->FirstChild();
  RememberHelpBook(book, first ? first->rec.name : BaseNameOf(book));
  return true;
}
