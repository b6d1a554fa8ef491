// The program in the user's desktop: a starter there, one for each login, and the type of its outlines.
#include "base/text.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "settings/command.h"
#include "settings/panels.h"

namespace {

constexpr std::string_view kOutlineType = "text/x-qz-outline";
constexpr std::string_view kMimePackage = R"(<?xml version="1.0" encoding="UTF-8"?>
<mime-info xmlns="http://www.freedesktop.org/standards/shared-mime-info">
  <mime-type type="text/x-qz-outline">
    <sub-class-of type="text/plain"/>
    <comment>QZ outline</comment>
    <comment xml:lang="ja">QZ アウトライン</comment>
    <glob pattern="*.pat" weight="60"/>
  </mime-type>
</mime-info>
)";

// A path in double quotes, as the "Exec" key wants it: a backslash is written four times.
std::string Quoted(std::string_view path) {
  std::string quoted = "\"";
  for (const char c : path) {
    if (c == '\\') {
      quoted += "\\\\\\";
    } else if (c == '"' || c == '`' || c == '$') {
      quoted += "\\\\";
    } else if (c == '%') {
      quoted += '%';
    }
    quoted += c;
  }
  return quoted + '"';
}

std::string Entry() {
  return "[Desktop Entry]\nType=Application\nName=QZ\nExec=" + Quoted(ProgramPath()) +
         " %f\nIcon=" + ReplaceAll(ShippedDataFolder() + "/pages/qz.png", "\\", "\\\\") +
         "\nTerminal=false\nCategories=Utility;TextEditor;\nMimeType=" + std::string(kOutlineType) + ";\n";
}

// Writes the file or, where the user takes the registration back, deletes it.
bool Register(const Command& command, const std::string& folder, std::string_view name, std::string_view text) {
  const std::string file = folder + "/" + std::string(name);
  if (command.ctrl || command.shift) {
    ShowStatus(Say("削除しました: ", "Deleted ") + file);
    return DeleteFile(file);
  }
  MakeFolders(folder);
  const std::string error = WriteFile(file, text);
  if (error.empty()) {
    ShowStatus(Say("登録しました: ", "Registered ") + file);
  } else {
    ShowWarning(file + "\n" + error);
  }
  return error.empty();
}

void CreateProgramShortcut(Command& command) {
  const std::string folder = command.variant == "desktop" ? DesktopFolder() : UserSettingsFolder() + "/autostart";
  if (Register(command, folder, "qz.desktop", Entry())) MakeExecutable(folder + "/qz.desktop");
}
const CommandEntry createProgramShortcut{"CreateProgramShortcut", CreateProgramShortcut};

void AssociatePartFiles(Command& command) {
  const std::string programs = UserDataFolder() + "/applications", types = UserDataFolder() + "/mime";
  if (!Register(command, programs, "qz.desktop", Entry())) return;
  if (!Register(command, types + "/packages", "qz.xml", kMimePackage)) return;
  StartProgram({"update-mime-database", types});
  StartProgram({"update-desktop-database", programs});
  if (!command.ctrl && !command.shift) StartProgram({"xdg-mime", "default", "qz.desktop", std::string(kOutlineType)});
}
const CommandEntry associatePartFiles{"AssociatePartFiles", AssociatePartFiles};

}  // namespace
