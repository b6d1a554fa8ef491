// Files handed to programs that the user keeps in the folder "SendTo" of the settings: programs, or their desktop
// entries.
#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "document/lists/list_outline.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "platform/process.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "text/memo_files.h"

namespace {

std::string SendToFolder() { return SettingsFolder() + "/SendTo"; }

std::string LineOfEntry(const std::string& file, std::string_view key) {
  for (const std::string& line : Lines(TextFromFile(ReadFile(file).value_or("")))) {
    if (line.starts_with(key)) return line.substr(key.size());
  }
  return {};
}

// The program and its arguments, the file in the place that an entry has for it, else behind them.
std::vector<std::string> CommandFor(const std::string& program, const std::string& file) {
  std::vector<std::string> arguments;
  bool hasFile = file.empty();
  if (!HasExtension(program, ".desktop")) arguments.push_back(program);
  const std::string entry = arguments.empty() ? ReplaceAll(LineOfEntry(program, "Exec="), "\\\\", "\\") : std::string();
  for (const std::string& argument : SplitDesktopCommand(entry)) {
    if (argument.size() != 2 || argument[0] != '%') {
      arguments.push_back(ReplaceAll(argument, "%%", "%"));
    } else if (!hasFile && Contains("fFuU", argument.substr(1))) {
      arguments.push_back(file);
      hasFile = true;
    }
  }
  if (!hasFile) arguments.push_back(file);
  return arguments;
}

std::vector<MenuChoice> ProgramChoices(const MenuItem&) {
  std::vector<MenuChoice> choices;
  for (const FolderEntry& entry : ListFolder(SendToFolder())) {
    const std::string file = SendToFolder() + "/" + entry.name;
    if (entry.isFolder || CommandFor(file, "").empty()) continue;
    choices.push_back({.caption = MakeAcceleratedCaption(BaseNameOf(entry.name), ""), .value = file});
  }
  return choices;
}
const MenuListEntry programs{"SendTo", ProgramChoices};

std::string FileToSend(std::string_view variant) {
  if (variant == "picture") return ImagePanelFileName();
  if (variant == "node") {
    const Document& document = FocusedDocument();
    const std::string body = GetNodeBodyText(document.tree.Selected());
    return body.empty() ? body : ResolveBeside(document, body);
  }
  TabPage* slot = ActiveTextPage();
  if (!slot || slot->fileName.empty() || !SaveMemo(*slot)) return {};
  return slot->fileName;
}

void SetWallpaper(const std::string& file) {
  const char* style = option::SetWallPaperCenter  ? "centered"
                      : option::SetWallPaperToFit ? "stretched"
                      : option::SetWallPaperTiled ? "wallpaper"
                                                  : nullptr;
  if (!style || file.empty()) return;
  const std::string place = "org.gnome.desktop.background";
  StartProgram({"gsettings", "set", place, "picture-options", style});
  StartProgram({"gsettings", "set", place, "picture-uri", "file://" + EncodeLink(file)});
}

void SendToActivateItem(Command& command) {
  if (command.variant == "wallpaper") return SetWallpaper(ImagePanelFileName());
  const std::string file = FileToSend(command.variant);
  if (file.empty() || !FileExists(file) || CommandFor(command.value, "").empty()) return;
  StartProgram(CommandFor(command.value, command.ctrl || command.shift ? "" : file));
}
const CommandEntry sendToActivateItem{"SendToActivateItem", SendToActivateItem};

}  // namespace
