// A document, or what its nodes name, in other windows and in the user's programs.
#include <algorithm>
#include <cstdlib>

#include "base/command_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/backups.h"
#include "document/file_questions.h"
#include "document/open.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/completion.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/setting_nodes.h"
#include "outline/trust.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "settings/command.h"
#include "settings/copy_origin.h"
#include "settings/option.h"
#include "settings/settings.h"
#include "settings/settings_store.h"
#include "settings/tool_paths.h"

namespace {

std::string DocumentWith(std::string_view extension) { return ChangeExtension(MainDocument().fileName, extension); }
std::string DocumentFolder() { return std::string(FolderOf(MainDocument().fileName)); }

// Other windows of this program.

void OpenInOtherWindow(Command&) {
  FileDialog dialog{
      .title = Say("新画面に開く", "Open in new window"), .folder = DocumentFolder(), .filter = OutlineFilter()};
  const std::string file = AskOpenFile(dialog);
  const std::string_view extension = ExtensionOf(file);
  if (extension == ".pat" || extension == ".dfl") OpenInOtherCopy({"/C", file});
}

// What is not saved yet, in a file of its own. That goes with this run, so it is nothing to save into.
std::string UnnamedCopyOf(const Document& document) {
  const std::string file = CombinePath(TemporaryFile("window", ""), FileNameOf(NewFileNameFor(document)));
  if (!SaveTreeToFile(document, file)) return {};
  NoteOrigin(file, ReadFile(file).value_or(""), OriginOf(document));
  PassTrust(document, file);
  return file;
}

// The tree as it stands here.
void ShowInOtherWindow(Command&) {
  CommitEdits();
  const Document& main = MainDocument();
  const bool isSaved = FileExists(main.fileName) && !main.Modified();
  const std::string file = isSaved ? main.fileName : UnnamedCopyOf(main);
  if (!file.empty()) OpenInOtherCopy({"/C", file});
}

void OpenEmptyWindow(Command&) { OpenInOtherCopy({"/C"}); }

void EditOutlineOfPage(Command&) {
  const std::string file = DocumentWith(".pat");
  if (FileExists(file)) OpenInOtherCopy({"/C", file});
}

void OpenCompletionsFile(Command&) {
  const std::string file = GetCompletionsFileName(GetNodeLanguage(MainDocument().tree.Selected()));
  if (FileExists(file)) OpenFileIntoTree(FocusedDocument(), file);
}

// Programs of the system and the user.

void OpenNamedFile(Command&) {
  const Document& document = FocusedDocument();
  const std::string name = GetNodeBodyText(document.tree.Selected());
  const std::string file = name.empty() ? name : ResolveBeside(document, name);
  if (!file.empty() && FileExists(file)) OpenFor(document, file);
}

void OpenTerminal(Command&) {
  const char* chosen = std::getenv("TERMINAL");
  for (const std::string_view name :
       {std::string_view(chosen ? chosen : ""), std::string_view("x-terminal-emulator"), std::string_view("konsole"),
        std::string_view("gnome-terminal"), std::string_view("xfce4-terminal"), std::string_view("xterm")}) {
    const auto program = name.empty() ? std::nullopt : FindProgram(name);
    if (program) {
      StartProgram({*program}, DocumentFolder());
      return;
    }
  }
  ShowMessageLang("端末ﾌﾟﾛｸﾞﾗﾑが見つかりません", "No terminal program is found");
}

void KeepLastFilter(Command&) {
  Settings.favoriteFilter = Settings.lastFilter;
  Settings.favoriteFilterArg = Settings.lastFilterArg;
}

void WriteJavaDoc(Command&) {
  const std::string source = DocumentWith(".java");
  if (!HasTool("Java") || !FileExists(source)) return;
  ReadSetting(MainDocument().tree, "_opt2doc");
  const std::string& options = MainDocument().settings.docOptions;
  if (!Trim(options).empty() && !MayRun(MainDocument(), "javadoc " + options)) return;  // they can name programs
  std::vector<std::string> arguments = {CombinePath(FolderOf(ToolPath("Java")), "javadoc")};
  const bool isPlain = Trim(options).empty() && option::PresetDefaultCompileOptionOfJavaDoc;
  for (const std::string& word : Split(isPlain ? "-author -version" : options, " ")) {
    if (!word.empty()) arguments.push_back(word);
  }
  // It writes an "index.html" and more, which must not meet the user's own.
  if (std::ranges::find(arguments, "-d") == arguments.end()) {
    const std::string folder = JavaDocFolder(MainDocument().fileName);
    if (!MayWrite(MainDocument(), folder) || !MayFill(MainDocument(), folder)) return;
    MakeFolders(folder);
    arguments.insert(arguments.end(), {"-d", NoOption(FileNameOf(folder))});
  }
  arguments.push_back(NoOption(FileNameOf(source)));
  StartProgram(arguments, DocumentFolder());
}

// Pictures in the image editor, worlds and addresses in the viewer.
void EditNamedItem(Command&) {
  const Node* node = MainDocument().tree.Selected();
  const std::string head = GetNodeHeadText(node), body = GetNodeBodyText(node);
  const std::string extension = LowerCase(ExtensionOf(head));
  const auto isOneOf = [&](std::initializer_list<std::string_view> extensions) {
    return std::ranges::find(extensions, extension) != extensions.end();
  };
  const auto start = [](std::string_view tool, const std::string& what) {
    if (HasTool(tool)) StartTool(tool, what);
  };
  const bool isPicture = isOneOf({".bmp", ".jpeg", ".jpg", ".gif", ".png", ".mov"});
  if (isPicture || isOneOf({".wrl", ".wrz"})) {
    const std::string file = ResolveFile(DocumentFolder(), head);
    if (FileExists(file)) start(isPicture ? "ImageEditor" : "ViewerForJavaScript", file);
  } else if (IsUrl(head) || IsUrl(body)) {
    start("ViewerForJavaScript", IsUrl(head) ? head : body);
  }
}

// The command-line companion, installed beside the program.
std::string Companion() { return CombinePath(FolderOf(ProgramPath()), "qzc"); }

void RunCompanion(Command&) {
  if (FileExists(Companion())) StartProgram({Companion(), MainDocument().fileName}, DocumentFolder());
}

void SearchWithCompanion(Command&) {
  const Document& document = FocusedDocument();
  const std::string& name = document.tree.Selected()->rec.name;
  if (!FileExists(Companion())) return;
  std::vector<std::string> arguments = {Companion(), document.fileName};
  if (!name.empty()) arguments.insert(arguments.end(), {"S", name});
  StartProgram(arguments, std::string(FolderOf(document.fileName)));
}

const CommandEntry commands[] = {
    {"OpenInOtherWindow", OpenInOtherWindow},
    {"ShowInOtherWindow", ShowInOtherWindow},
    {"OpenEmptyWindow", OpenEmptyWindow},
    {"EditOutlineOfPage", EditOutlineOfPage},
    {"OpenCompletionsFile", OpenCompletionsFile},
    {"OpenNamedFile", OpenNamedFile},
    {"OpenTerminal", OpenTerminal},
    {"KeepLastFilter", KeepLastFilter},
    {"WriteJavaDoc", WriteJavaDoc},
    {"EditNamedItem", EditNamedItem},
    {"RunCompanion", RunCompanion},
    {"SearchWithCompanion", SearchWithCompanion},
};

}  // namespace
