#include "document/colour_schemes.h"

#include "base/encoding.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/setting_nodes.h"
#include "platform/files.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/own_files.h"
#include "settings/settings.h"

namespace {

std::vector<MenuChoice> ListColourSchemes(const MenuItem&) {
  std::vector<MenuChoice> choices;
  for (const ColourScheme& each : ColourSchemes()) {
    const std::string caption = ReplaceAll(each.name + each.note, "&", "&&");
    choices.push_back({WithLetter(caption), each.name, each.name == Settings.defaultColorScheme});
  }
  return choices;
}

// It is for documents that name none of their own.
void ChooseColorScheme(Command& command) {
  Document& document = MainDocument();
  Settings.defaultColorScheme = command.value;
  if (!FindSettingNode(document.tree, "_color")) document.settings.colourScheme = command.value;
  UpdateWindowTitle();
}
const CommandEntry chooseColorScheme{"ChooseColorScheme", ChooseColorScheme};

const MenuListEntry colourSchemes{"ColorSchemes", ListColourSchemes};

}  // namespace

std::vector<ColourScheme> ColourSchemes() {
  constexpr size_t kMost = 50;
  std::vector<ColourScheme> schemes;
  for (const std::string& line : Lines(TextFromFile(ReadFile(TemplatePath("Colors.pat")).value_or("")))) {
    // A topmost node that is no directive.
    if (!line.starts_with('\t') || Contains(line, "\t\t") || Contains(line, "\t_")) continue;
    const size_t note = line.find(" %% ");
    schemes.push_back({std::string(Trim(SplitAt(line, " ()").before)), note == line.npos ? "" : line.substr(note)});
    if (schemes.size() == kMost) break;
  }
  return schemes;
}
