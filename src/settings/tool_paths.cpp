#include "settings/tool_paths.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <utility>

#include "base/command_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/ini_file.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "settings/command.h"
#include "settings/menu_model.h"

namespace {

struct FilterRow {
  const char* japanese;
  const char* english;
};
constexpr FilterRow kPrograms = {"実行ﾌｧｲﾙ|*", "program|*"};
constexpr FilterRow kPages = {"htmlﾌｧｲﾙ (*.html)|*.html;*.htm", "html file (*.html)|*.html;*.htm"};
constexpr FilterRow kArchives = {"jar ﾌｧｲﾙ (*.jar)|*.jar", "jar file (*.jar)|*.jar"};

struct ToolRow {
  const char* variant;     // and the name of the setting
  const char* usualPlace;  // of settings that came from another system
  const char* programs;    // on the search path; the first one found is taken
  bool isShown = true;     // in the caption of its item
  const FilterRow* filter = &kPrograms;
};
constexpr const char* kBrowser = R"(C:\Program Files\Internet Explorer\Iexplore.exe)";
constexpr ToolRow kTools[] = {
    {"CC", R"(C:\borland\bcc55\bin\bcc32.exe)", "gcc clang cc"},
    {"CPP", R"(C:\borland\bcc55\bin\bcc32.exe)", "g++ clang++ c++"},
    {"CScript", R"(C:\Windows\system32\cscript.exe)", ""},
    {"Delphi", R"(C:\Program Files\Borland\Delphi6\bin\dcc32.exe)", "fpc", false},
    {"Diff", R"(C:\Program Files\df111\DF.exe)", "meld kdiff3 kompare diffuse xxdiff tkdiff"},
    {"Diff2", R"(C:\Program Files\examdf16\ExamDiff.exe)", "kdiff3 kompare diffuse xxdiff tkdiff meld"},
    {"Editor", R"(C:\Windows\notepad.exe)",
     "gedit gnome-text-editor kate kwrite mousepad xed pluma featherpad leafpad"},
    {"HTMLHelpWorkshop", R"(C:\Program Files\HTML Help Workshop\hhc.exe)", "chmcmd"},
    {"ImageEditor", R"(C:\WINDOWS\KODAKIMG.EXE)", "gimp krita kolourpaint pinta", false},
    {"Java", R"(C:\jdk1.2.1\bin\java.exe)", "java"},
    {"Javac", R"(C:\jdk1.2.1\bin\javac.exe)", "javac"},
    {"JSUnitTestRunner", "", "", false, &kPages},
    {"Lex", R"(C:\Program Files\Glyd_2_0\lex.exe)", "flex lex", false},
    {"MTASC", R"(C:\Program Files\mtasc-1.09\mtasc.exe)", "mtasc"},
    {"Perl", R"(C:\perl\bin\perl.exe)", "perl"},
    {"PHP", R"(C:\php\php.exe)", "php"},
    {"Python", R"(C:\Program Files\Python\python.exe)", "python3 python"},
    {"Ruby", R"(C:\ruby\bin\ruby.exe)", "ruby"},
    {"SmartDocJar", R"(C:\jdk1.2.1\lib\sdoc\SmartDoc.jar)", "", false, &kArchives},
    {"StyleSheetEvalHtml", "", "", false, &kPages},
    {"ViewerForJava", kBrowser, "firefox firefox-esr chromium google-chrome", false},
    {"ViewerForJavaScript", kBrowser, "firefox firefox-esr chromium google-chrome", false},
    {"ViewerForJavaScript2", R"(C:\Program Files\Opera\Opera.exe)", "chromium google-chrome opera"},
    {"ViewerForJavaScript3", R"(C:\Program Files\Netscape\Netscape 6\netscp6.exe)", "firefox firefox-esr"},
    {"ViewerForJavaScript4", R"(C:\Program Files\Netscape\Communicator\Program\netscape.exe)",
     "epiphany falkon konqueror"},
    {"ViewerForJavaScript5", kBrowser, ""},
    {"ViewerForJavaScript6", "", ""},
    {"ViewerForJavaScript7", "", ""},
    {"ViewerForVRML", "", "", false},
    {"WScript", R"(C:\Windows\system32\wscript.exe)", ""},
    {"Yacc", R"(C:\Program Files\Glyd_2_0\yacc.exe)", "bison byacc yacc", false},
};

std::string UsualProgram(const ToolRow& row) {
  if (*row.usualPlace && FileExists(row.usualPlace)) return row.usualPlace;
  for (const std::string& program : Split(row.programs, " ")) {
    if (const auto found = program.empty() ? std::nullopt : FindProgram(program)) return *found;
  }
  return {};
}

// Where none is set, the usual program is looked for when somebody asks: few runs need any.
struct ToolPlace {
  std::string path;
  bool isKnown = false;
};
std::array<ToolPlace, std::size(kTools)> places;

std::string& PathOf(const ToolRow& row) {
  ToolPlace& place = places[static_cast<size_t>(&row - kTools)];
  if (!std::exchange(place.isKnown, true) && place.path.empty()) place.path = UsualProgram(row);
  return place.path;
}

// One folder holds both programs of Java, and a C compiler mostly knows C++ as well.
void SetRelatedTools(std::string_view key, const std::string& chosen) {
  if (chosen.empty()) return;
  const auto beside = [&](std::string_view program) {
    return CombinePath(FolderOf(chosen), std::string(program) + std::string(ExtensionOf(chosen)));
  };
  if (key == "CC" && !HasTool("CPP")) ToolPath("CPP") = chosen;
  if (key == "CPP" && !HasTool("CC")) ToolPath("CC") = chosen;
  if (key == "Java") ToolPath("Javac") = beside("javac");
  if (key == "Javac") ToolPath("Java") = beside("java");
}

void SetToolPath(Command& command) {
  const auto* row = RowOf(kTools, command);
  if (!row) return;
  std::string& path = PathOf(*row);
  if (command.ctrl && command.shift) {
    if (!path.empty()) StartProgram({path});
    return;
  }
  if (command.ctrl) {
    path.clear();
    return;
  }
  const std::string proposed = path.empty() ? UsualProgram(*row) : path;
  const std::string folder(FolderOf(proposed));
  FileDialog dialog{.title = std::string(SplitAt(CaptionWith(*command.item, ""), "(&").before),
                    .folder = folder.empty() && row->filter == &kPrograms ? "/usr/bin" : folder,
                    .name = std::string(FileNameOf(proposed)),
                    .filter = Say(row->filter->japanese, row->filter->english)};
  const std::vector<std::string> chosen = AskOpenFiles(dialog);
  if (!chosen.empty()) {
    path = chosen.front();
    SetRelatedTools(row->variant, path);
  } else if (path.empty()) {
    path = UsualProgram(*row);
  }
}
const CommandEntry setToolPath{"SetToolPath", SetToolPath};

void CaptionToolItems(const MenuItem& menu) {
  for (const MenuItem* item : menu.children) {
    CaptionToolItems(*item);
    const auto* row = RowOf(kTools, item->variant);
    if (!row || !row->isShown) continue;
    const std::string& path = PathOf(*row);
    const bool exists = FileExists(path) || FindProgram(SplitCommand(ToolCommand(row->variant)).front());
    const std::string shown =
        path.empty() ? Say("(未設定)", "(not set)") : "(" + ForMenu(path, 60) + (exists ? "" : " *") + ")";
    std::string caption = CaptionWith(*item, shown);
    if (!path.empty()) caption = ReplaceAll(caption, "(mtasc)", "");
    CaptionItem(item->name, caption);
  }
}
const MenuRuleEntry captionToolItems{"MenuSetTool", CaptionToolItems};

}  // namespace

std::string& ToolPath(std::string_view tool) {
  const auto row = std::ranges::find_if(kTools, [&](const ToolRow& each) { return tool == each.variant; });
  assert(row != std::end(kTools));
  return PathOf(*row);
}

std::string ToolCommand(std::string_view tool) {
  const std::string& path = ToolPath(tool);
  const std::vector<std::string> words = SplitCommand(path);
  const bool hasOptions = !FindProgram(path) && words.size() > 1 && FindProgram(words.front());
  return hasOptions ? path : QuotedArgument(path);
}

bool StartTool(std::string_view tool, const std::string& file) {
  std::vector<std::string> arguments = SplitCommand(ToolCommand(tool));
  arguments.push_back(file);
  return StartProgram(arguments);
}

void LoadToolPaths(const IniFile& file) {
  for (size_t i = 0; i < places.size(); ++i) places[i] = {TextFromStored(file.ReadText(kTools[i].variant))};
}

Values ToolPathsToStore() {
  Values values;
  for (const ToolRow& row : kTools) {
    // Only this one can be cleared in the file.
    if (!PathOf(row).empty() || row.variant == std::string_view("JSUnitTestRunner")) {
      values.emplace_back(row.variant, StoredText(PathOf(row)));
    }
  }
  return values;
}

std::string JavaDocFolder(std::string_view document) { return ChangeExtension(document, "_javadoc"); }
