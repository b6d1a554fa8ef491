#include "settings/tool_paths.h"

#include <algorithm>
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
#include "settings/own_files.h"

namespace {

struct FilterRow {
  const char* japanese;
  const char* english;
};
constexpr FilterRow kPrograms = {"実行ﾌｧｲﾙ|*", "program|*"};
constexpr FilterRow kPages = {"htmlﾌｧｲﾙ (*.html)|*.html;*.htm", "html file (*.html)|*.html;*.htm"};
constexpr FilterRow kArchives = {"jar ﾌｧｲﾙ (*.jar)|*.jar", "jar file (*.jar)|*.jar"};

struct ToolRow {
  std::string variant;     // and the name of the setting
  std::string usualPlace;  // of settings that came from another system
  std::string programs;    // on the search path; the first one found is taken
  bool isShown = true;     // in the caption of its item
  const FilterRow* filter = &kPrograms;
  // Where none is set, the usual program is looked for when somebody asks: few runs need any.
  std::string path = {};
  bool isKnown = false;
};
std::vector<ToolRow>& Tools() {
  static std::vector<ToolRow> tools = [] {
    std::vector<ToolRow> rows;
    for (const std::string& line : ShippedLines("tools.txt", "tools")) {
      const std::vector<std::string> columns = Split(line, "|");
      const std::string& kind = columns[3];
      rows.push_back({columns[0], columns[1], columns[2], !Contains(kind, "hidden"),
                      Contains(kind, "page")      ? &kPages
                      : Contains(kind, "archive") ? &kArchives
                                                  : &kPrograms});
    }
    return rows;
  }();
  return tools;
}
ToolRow* FindToolRow(std::string_view tool) {
  const auto row = std::ranges::find(Tools(), tool, &ToolRow::variant);
  return row == Tools().end() ? nullptr : &*row;
}

std::string UsualProgram(const ToolRow& row) {
  if (!row.usualPlace.empty() && FileExists(row.usualPlace)) return row.usualPlace;
  for (const std::string& program : Split(row.programs, " ")) {
    if (const auto found = program.empty() ? std::nullopt : FindProgram(program)) return *found;
  }
  return {};
}

std::string& PathOf(ToolRow& row) {
  if (!std::exchange(row.isKnown, true) && row.path.empty()) row.path = UsualProgram(row);
  return row.path;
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
  ToolRow* row = FindToolRow(command.variant);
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
    ToolRow* row = FindToolRow(item->variant);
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
  ToolRow* row = FindToolRow(tool);
  assert(row);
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
  for (ToolRow& row : Tools()) {
    row.path = TextFromStored(file.ReadText(row.variant));
    row.isKnown = false;
  }
}

Values ToolPathsToStore() {
  Values values;
  for (ToolRow& row : Tools()) {
    // Only this one can be cleared in the file.
    if (!PathOf(row).empty() || row.variant == "JSUnitTestRunner") {
      values.emplace_back(row.variant, StoredText(PathOf(row)));
    }
  }
  return values;
}

std::string JavaDocFolder(std::string_view document) { return ChangeExtension(document, "_javadoc"); }
