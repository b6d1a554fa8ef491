#include "settings/stored_values.h"

#include <algorithm>

#include "base/text.h"
#include "platform/ini_file.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/app_info.h"
#include "settings/busy.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/stored_list.h"

// The indentations hold before anything has been loaded, too.
SettingValues Settings = [] {
  SettingValues values;
  for (size_t i = 0; i < values.indents.size(); ++i) {
    values.indents[i] = std::string(static_cast<size_t>(Languages[i].indent), ' ');
  }
  return values;
}();

namespace {

using Load = Option::Load;
enum class Save : char { Save, Filled, Keep };

// Colours are stored with blue in front; what the desktop chooses is a negative number.
constexpr int kStoredWindowColour = INT32_MIN + 5;
constexpr Colour SwapRedAndBlue(Colour colour) {
  return (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF);
}

void Read(const IniFile& file, const std::string& key, std::string& value) {
  if (const auto stored = file.Read(key)) value = TextFromStored(*stored);
}
void Read(const IniFile& file, const std::string& key, int& value) { value = file.ReadNumber(key, value); }
void Read(const IniFile& file, const std::string& key, bool& value) { value = file.ReadFlag(key, value); }
void Read(const IniFile& file, const std::string& key, Colour& value) {
  if (!file.Read(key)) return;
  constexpr int kUnreadable = INT32_MIN;
  const int stored = file.ReadNumber(key, kUnreadable);
  if (stored != kUnreadable) value = stored < 0 ? kDefaultColour : SwapRedAndBlue(static_cast<Colour>(stored));
}

std::string Stored(const std::string& value) { return StoredText(value); }
std::string Stored(int value) { return std::to_string(value); }
std::string Stored(bool value) { return value ? "1" : "0"; }
std::string Stored(Colour value) {
  return Stored(value == kDefaultColour ? kStoredWindowColour : static_cast<int>(SwapRedAndBlue(value)));
}

template <class Value, class Missing>
void LoadValue(const IniFile& file, const char* key, Value& value, const Missing& missing, Load load) {
  if (load != Load::Keep) value = missing;
  if (load == Load::Read) Read(file, key, value);
}

template <class Value>
void StoreValue(Values& values, const char* key, const Value& value, Save save) {
  std::string text = Stored(value);
  if (save == Save::Save || (save == Save::Filled && !text.empty())) values.emplace_back(key, std::move(text));
}

void LoadOptions(const IniFile& file) {
  for (Option* each : AllOptions()) {
    bool missing = each->missing;
    if (each == &option::SetLangAsJAForVRML) missing = JapaneseUI();
    if (each == &option::ShowListsOnPopup) missing = GetScreenSize().height > 600;
    LoadValue(file, each->key, each->value, missing, each->load);
  }
}

void StoreOptions(Values& values) {
  for (const Option* each : AllOptions()) {
    if (each->save == Option::Save::Save) values.emplace_back(each->key, Stored(each->value));
  }
}

// One level of indentation: -1 is a tab, other numbers are blanks.
std::string IndentKey(size_t language) { return "IndentFor" + std::string(Languages[language].name); }

void LoadIndents(const IniFile& file) {
  constexpr int kWidest = 80;
  for (size_t i = 0; i < Settings.indents.size(); ++i) {
    const int blanks = file.ReadNumber(IndentKey(i), Languages[i].indent);
    Settings.indents[i] = blanks < 0 ? "\t" : Repeat(" ", static_cast<size_t>(std::min(blanks, kWidest)));
  }
}

void StoreIndents(Values& values) {
  for (size_t i = 0; i < Settings.indents.size(); ++i) {
    const std::string& indent = Settings.indents[i];
    std::string key = IndentKey(i);
    // Three languages share a name, and so their key; the last one is the one in use.
    if (i + 1 < Settings.indents.size() && key == IndentKey(i + 1)) continue;
    values.emplace_back(std::move(key), Stored(indent == "\t" ? -1 : static_cast<int>(indent.size())));
  }
}

template <class Function>
void ForEachFilter(Function function) {
  for (size_t i = 0; i < Settings.lastFilters.size(); ++i) {
    const std::string number = i == 0 ? "" : std::to_string(i + 1);
    function("PrevFilter" + number, Settings.lastFilters[i]);
    function("HiddenPrevFilter" + number, Settings.hiddenLastFilters[i]);
  }
}

void LoadFilters(const IniFile& file) {
  if (!option::SaveFilterSetting) return;
  ForEachFilter([&](const std::string& key, LastFilter& filter) {
    filter = {};
    Read(file, key + "IsTree", filter.isTree);
    Read(file, key + "ToText", filter.command);
    Read(file, key + "ToTextArg", filter.argument);
    Read(file, key + "ToTextArgToExecute", filter.executedArgument);
  });
}

void StoreFilters(Values& values) {
  if (!option::SaveFilterSetting) return;
  ForEachFilter([&](const std::string& key, const LastFilter& filter) {
    values.emplace_back(key + "IsTree", Stored(filter.isTree));
    values.emplace_back(key + "ToText", Stored(filter.command));
    values.emplace_back(key + "ToTextArg", Stored(filter.argument));
    values.emplace_back(key + "ToTextArgToExecute", Stored(filter.executedArgument));
  });
}

// Colours of the diagram, as they are stored. The keys of the other four schemes end in a number.
struct FamilyRow {
  const char* key;
  Colour DiagramColours::*place;
  int missing;
};
constexpr FamilyRow kFamilies[] = {
    {"CanvasColor", &DiagramColours::canvas, 0},
    {"FontColor", &DiagramColours::font, 39219},
    {"IfColor", &DiagramColours::ifNode, 52224},
    {"FocusColor", &DiagramColours::focus, 39321},
    {"trunkColor", &DiagramColours::trunk, 26265},
    {"trunkSecondColor", &DiagramColours::trunkSecond, 13158},
    {"LeafColor", &DiagramColours::leaf, 39219},
    {"DataDefColor", &DiagramColours::dataDef, 65280},
    {"FileNameColor", &DiagramColours::fileName, 39219},
    {"LeafNameColor", &DiagramColours::leafName, 39219},
    {"MemberNameColor", &DiagramColours::memberName, 40960},
    {"TopColor", &DiagramColours::top, 255},
};
struct SignRow {
  const char* key;
  int missing;
};
constexpr SignRow kSigns[] = {
    {"SyncColor", 52428},  {"PrivateColor", 32896}, {"ProtectedColor", 8388736}, {"FinalColor", 13107},
    {"StatColor", 26112},  {"ArgColor", 26265},     {"ThrColor", 10092441},      {"TrnColor", 65280},
    {"NtvColor", 8421504}, {"ConColor", 12632256},  {"FrnColor", 8421376},       {"TmpColor", 52377},
    {"PubColor", 26316},   {"PubColor", 26316},
};
constexpr int kClassColours[] = {6750207, 65535, 10079487, 6737151, 52479, 16751103, 13408767,
                                 6724095, 39423, 6711039,  26367,   13311, 6684927,  255};

Colour DiagramColour(const IniFile& file, const std::string& key, int missing) {
  Colour colour = SwapRedAndBlue(static_cast<Colour>(missing));
  Read(file, key, colour);
  return colour;
}

void LoadDiagramColours(const IniFile& file) {
  for (size_t scheme = 0; scheme < Settings.diagramColours.size(); ++scheme) {
    DiagramColours& colours = Settings.diagramColours[scheme];
    const std::string number = scheme == 0 ? "" : std::to_string(scheme);
    const std::string classNumber = scheme == 0 ? "" : "_" + number;
    for (const FamilyRow& row : kFamilies) colours.*row.place = DiagramColour(file, row.key + number, row.missing);
    colours.className = DiagramColour(file, "ClassNameColor" + classNumber, 65280);
    for (size_t i = 0; i < colours.signs.size(); ++i) {
      colours.signs[i] = DiagramColour(file, kSigns[i].key + number, kSigns[i].missing);
    }
    for (size_t i = 0; i < colours.classes.size(); ++i) {
      colours.classes[i] =
          DiagramColour(file, "ClassNameColor" + std::to_string(i + 1) + classNumber, kClassColours[i]);
    }
  }
  Settings.dataDefNameColour = DiagramColour(file, "DataDefNameColor", 65280);
  Settings.commentNodeColour = DiagramColour(file, "CommentNode", 26265);
  Settings.linkColour = DiagramColour(file, "LinkColor", 39321);
  Settings.relationColour = DiagramColour(file, "RelationColor", 65535);
  Settings.classColour = DiagramColour(file, "ClassColor", 4227327);
  for (size_t i = 0; i < Settings.diagramClasses.size(); ++i) {
    const std::string number = std::to_string(i + 1);
    Settings.diagramClasses[i] = {file.ReadText("ClassName" + number), file.ReadFlag("ClassNameUsed" + number, false)};
  }
}

// The files of the text panels: all are written, these come back. Those of the side trees are left alone.
bool IsRestored(const TabPage& page) {
  return &page == &EditPanel() || &page == &Edit2Panel() || &page == &Src2Panel();
}
bool IsOfSideTree(const TabPage& page) { return &page == &Text2Panel() || &page == &Text3Panel(); }

void LoadMemoFiles(const IniFile& file) {
  if (!Busy::With(Reason::StartingUp)) return;  // later the names belong to the texts that are open
  int number = 0;
  for (TabPage& page : TextPages) {
    const std::string key = "OpenedFile" + std::to_string(++number);
    if (!IsOfSideTree(page)) page.fileName = IsRestored(page) ? TextFromStored(file.ReadText(key)) : "";
  }
}

void StoreMemoFiles(Values& values) {
  int number = 0;
  for (const TabPage& page : TextPages) {
    values.emplace_back("OpenedFile" + std::to_string(++number),
                        IsNewFileName(page.fileName) ? "" : Stored(page.fileName));
  }
}

constexpr int kNarrowest = 708;  // that shows the whole tool row

// Where it stood last, in whatever the file says; the first time in the middle, as high as the screen allows.
void LoadWindow(const IniFile& file) {
  constexpr int kFarthest = 30'000;
  const ScreenSize screen = GetScreenSize();
  const auto read = [&](const char* key, int usual, int least) {
    return std::clamp(file.ReadNumber(key, usual), least, kFarthest);
  };
  Rect& window = Settings.windowBounds;
  window.width = read("Width", std::max(screen.width / 2, std::min(screen.width, kNarrowest)), 300);
  window.height = read("Height", screen.height - kTaskBar, 200);
  window.left = read("Left", (screen.width - window.width) / 2, -kFarthest);
  window.top = read("Top", 0, -kFarthest);
  Settings.panel1Width = option::SaveConfigOnExit ? std::clamp(file.ReadNumber("Panel1Width", 0), 0, screen.width) : 0;
}

template <size_t N>
int IndexOf(const std::array<std::string_view, N>& names, std::string_view name) {
  const auto found = std::ranges::find_if(names, [&](std::string_view each) { return EqualsNoCase(each, name); });
  return found == names.end() ? 0 : static_cast<int>(found - names.begin());
}

}  // namespace

void LoadValues(const IniFile& file) {
  LoadOptions(file);
#define TEXT(name, key, missing, load, save) LoadValue(file, key, Settings.name, missing, Load::load);
#define NUMBER TEXT
#define FLAG TEXT
#define COLOUR TEXT
#include "settings/setting_list.inc"
#undef TEXT
  Settings.captionPosition = IndexOf(CaptionPositions, file.ReadText("DefaultCaptionPos"));
  Settings.charset = JapaneseUI() ? 1 : 2;
  LoadIndents(file);
  LoadFilters(file);
  LoadDiagramColours(file);
  LoadMemoFiles(file);
  LoadWindow(file);
}

Values ValuesToStore() {
  Values values;
  StoreOptions(values);
#define TEXT(name, key, missing, load, save) StoreValue(values, key, Settings.name, Save::save);
#include "settings/setting_list.inc"
#undef TEXT
#undef NUMBER
#undef FLAG
#undef COLOUR
  values.emplace_back("DefaultCaptionPos", CaptionPositions[static_cast<size_t>(Settings.captionPosition)]);
  values.emplace_back("CharSet", Charsets[static_cast<size_t>(Settings.charset)]);
  // The first run makes the next one the second.
  values.emplace_back("FirstTime", Stored(false));
  values.emplace_back("SecondTime", Stored(Settings.firstTime));
  StoreIndents(values);
  StoreFilters(values);
  StoreMemoFiles(values);
  return values;
}
