#include "settings/tool_paths.h"

#include <algorithm>
#include <array>
#include <cassert>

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
  const char* key;
  const char* item;
  const char* usualPlace;  // of settings that came from another system
  const char* programs;    // on the search path; the first one found is taken
  const char* japanese;    // the item's caption, with its letter; null keeps the one of the menu
  const char* english;
  char letter;
  const FilterRow* filter = &kPrograms;
};
constexpr const char* kBrowser = R"(C:\Program Files\Internet Explorer\Iexplore.exe)";
constexpr ToolRow kTools[] = {
    {"CC", "MenuSetCC", R"(C:\borland\bcc55\bin\bcc32.exe)", "gcc clang cc", "C ｺﾝﾊﾟｲﾗ(bcc32)", "C compiler(bcc32)",
     'C'},
    {"CPP", "MenuSetCPP", R"(C:\borland\bcc55\bin\bcc32.exe)", "g++ clang++ c++", "C++ ｺﾝﾊﾟｲﾗ(bcc32)",
     "C++ compiler(bcc32)", 'C'},
    {"CScript", "MenuSetCScript", R"(C:\Windows\system32\cscript.exe)", "", "WSH ｲﾝﾀﾌﾟﾘﾀ(cscript)",
     "WSH interpreter(cscript)", 'W'},
    {"Delphi", "MenuSetDelphi", R"(C:\Program Files\Borland\Delphi6\bin\dcc32.exe)", "fpc", nullptr, nullptr, 0},
    {"Diff", "MenuSetDiff", R"(C:\Program Files\df111\DF.exe)", "meld kdiff3 kompare diffuse xxdiff tkdiff",
     "差分表示用ﾂｰﾙ(DF)", "Diff tool(DF)", 'D'},
    {"Diff2", "MenuSetDiff2", R"(C:\Program Files\examdf16\ExamDiff.exe)", "kdiff3 kompare diffuse xxdiff tkdiff meld",
     "差分表示用ﾂｰﾙ2(ExamDiff)", "Diff tool2(ExamDiff)", 'D'},
    {"Editor", "MenuSetEditor", R"(C:\Windows\notepad.exe)",
     "gedit gnome-text-editor kate kwrite mousepad xed pluma featherpad leafpad", "ｴﾃﾞｨﾀ", "Editor", 'E'},
    {"HTMLHelpWorkshop", "MenuSetHTMLHelpWorkshop", R"(C:\Program Files\HTML Help Workshop\hhc.exe)", "chmcmd",
     "HTML Help ｺﾝﾊﾟｲﾗ(hhc)", "HTML Help compiler(hhc)", 'H'},
    {"ImageEditor", "MenuSetImageEditor", R"(C:\WINDOWS\KODAKIMG.EXE)", "gimp krita kolourpaint pinta", nullptr,
     nullptr, 0},
    {"Java", "MenuSetJava", R"(C:\jdk1.2.1\bin\java.exe)", "java", "Java ｲﾝﾀﾌﾟﾘﾀ(java)", "Java interpreter(java)", 'J'},
    {"Javac", "MenuSetJavac", R"(C:\jdk1.2.1\bin\javac.exe)", "javac", "Java ｺﾝﾊﾟｲﾗ(javac)", "Java compiler(javac)",
     'J'},
    {"JSUnitTestRunner", "MenuSetJSUnitTestRunner", "", "", nullptr, nullptr, 0, &kPages},
    {"Lex", "MenuSetLex", R"(C:\Program Files\Glyd_2_0\lex.exe)", "flex lex", nullptr, nullptr, 0},
    {"MTASC", "MenuSetMTASC", R"(C:\Program Files\mtasc-1.09\mtasc.exe)", "mtasc", "MTASC", "MTASC", 'M'},
    {"Perl", "MenuSetPerl", R"(C:\perl\bin\perl.exe)", "perl", "Perl ｲﾝﾀﾌﾟﾘﾀ(perl)", "Perl interpreter(perl)", 'P'},
    {"PHP", "MenuSetPHP", R"(C:\php\php.exe)", "php", "PHP ｲﾝﾀﾌﾟﾘﾀ(php)", "PHP interpreter(php)", 'P'},
    {"Python", "MenuSetPython", R"(C:\Program Files\Python\python.exe)", "python3 python", "Python ｲﾝﾀﾌﾟﾘﾀ(Python)",
     "Python interpreter(python)", 'P'},
    {"Ruby", "MenuSetRuby", R"(C:\ruby\bin\ruby.exe)", "ruby", "Ruby ｲﾝﾀﾌﾟﾘﾀ(ruby)", "Ruby interpreter(ruby)", 'R'},
    {"SmartDocJar", "MenuSetSmartDocJar", R"(C:\jdk1.2.1\lib\sdoc\SmartDoc.jar)", "", nullptr, nullptr, 0, &kArchives},
    {"StyleSheetEvalHtml", "MenuSetStyleSheetEvalHtml", "", "", nullptr, nullptr, 0, &kPages},
    {"ViewerForJavaScript", "MenuSetViewerForJavaScript", kBrowser, "firefox firefox-esr chromium google-chrome",
     nullptr, nullptr, 0},
    {"ViewerForJavaScript2", "MenuSetViewerForJavaScript2", R"(C:\Program Files\Opera\Opera.exe)",
     "chromium google-chrome opera", "ﾌﾞﾗｳｻﾞ1", "browser1", '1'},
    {"ViewerForJavaScript3", "MenuSetViewerForJavaScript3", R"(C:\Program Files\Netscape\Netscape 6\netscp6.exe)",
     "firefox firefox-esr", "ﾌﾞﾗｳｻﾞ2", "browser2", '2'},
    {"ViewerForJavaScript4", "MenuSetViewerForJavaScript4",
     R"(C:\Program Files\Netscape\Communicator\Program\netscape.exe)", "epiphany falkon konqueror", "ﾌﾞﾗｳｻﾞ3",
     "browser3", '3'},
    {"ViewerForJavaScript5", "MenuSetViewerForJavaScript5", kBrowser, "", "ﾌﾞﾗｳｻﾞ4", "browser4", '4'},
    {"ViewerForJavaScript6", "MenuSetViewerForJavaScript6", "", "", "ﾌﾞﾗｳｻﾞ5", "browser5", '5'},
    {"ViewerForJavaScript7", "MenuSetViewerForJavaScript7", "", "", "ﾌﾞﾗｳｻﾞ6", "browser6", '6'},
    {"ViewerForVRML", "", "", "", nullptr, nullptr, 0},
    {"WScript", "MenuSetWScript", R"(C:\Windows\system32\wscript.exe)", "", "WSH ｲﾝﾀﾌﾟﾘﾀ(wscript)",
     "WSH interpreter(wscript)", 'W'},
    {"Yacc", "MenuSetYacc", R"(C:\Program Files\Glyd_2_0\yacc.exe)", "bison byacc yacc", nullptr, nullptr, 0},
};
std::array<std::string, std::size(kTools)> paths;

std::string& PathOf(const ToolRow& row) { return paths[static_cast<size_t>(&row - kTools)]; }

std::string UsualProgram(const ToolRow& row) {
  if (*row.usualPlace && FileExists(row.usualPlace)) return row.usualPlace;
  for (const std::string& program : Split(row.programs, " ")) {
    if (const auto found = program.empty() ? std::nullopt : FindProgram(program)) return *found;
  }
  return {};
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
  FileDialog dialog{.title = command.item ? command.item->Caption() : row->key,
                    .folder = std::string(FolderOf(proposed)),
                    .name = std::string(FileNameOf(proposed)),
                    .filter = Say(row->filter->japanese, row->filter->english)};
  const std::vector<std::string> chosen = AskOpenFiles(dialog);
  if (!chosen.empty()) {
    path = chosen.front();
    SetRelatedTools(row->key, path);
  } else if (path.empty()) {
    path = UsualProgram(*row);
  }
}
const CommandEntry setToolPath{"SetToolPath", SetToolPath};

void CaptionToolItems(const MenuItem&) {
  for (const ToolRow& row : kTools) {
    if (!row.japanese) continue;
    const std::string& path = PathOf(row);
    std::string caption = Say(row.japanese, row.english);
    if (path.empty()) {
      if (row.key == std::string_view("MTASC")) caption += "(mtasc)";
      caption += Say("(未設定)", "(not set)");
    } else {
      caption += "(" + ReplaceAll(path, "&", "&&") + (FileExists(path) ? "" : " *") + ")";
    }
    CaptionItem(row.item, caption + "(&" + row.letter + ")...");
  }
}
const struct ToolCaptions {
  ToolCaptions() { AddMenuRule("MenuSetTool", CaptionToolItems); }
} toolCaptions;

}  // namespace

std::string& ToolPath(std::string_view tool) {
  const auto row = std::ranges::find_if(kTools, [&](const ToolRow& each) { return tool == each.key; });
  assert(row != std::end(kTools));
  return PathOf(*row);
}

void LoadToolPaths(const IniFile& file) {
  for (const ToolRow& row : kTools) {
    PathOf(row) = TextFromStored(file.ReadText(row.key));
    if (PathOf(row).empty()) PathOf(row) = UsualProgram(row);
  }
}

Values ToolPathsToStore() {
  Values values;
  for (const ToolRow& row : kTools) {
    // Only this one can be cleared in the file.
    if (!PathOf(row).empty() || row.key == std::string_view("JSUnitTestRunner")) {
      values.emplace_back(row.key, StoredText(PathOf(row)));
    }
  }
  return values;
}
