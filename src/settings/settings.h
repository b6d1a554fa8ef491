// What the settings file keeps beside the options and the lists: `Settings.lineLengthToGenSrc`. All of them stand in
// setting_list.inc; what only exists while the program runs stands with its owner.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "base/languages.h"
#include "platform/control.h"

// The screen keeps this height for the desktop, below a window that is as high as it can be.
inline constexpr int kTaskBar = 28;

// One of the filters that were run last; kept only while SaveFilterSetting is on.
struct LastFilter {
  bool isTree = false;  // worked on the tree, not on a text
  std::string command;
  std::string argument;
  std::string executedArgument;  // as it was run
};

// The colours of the diagram, in one of its five schemes. They change only in the settings file itself.
struct DiagramColours {
  Colour canvas, font, ifNode, focus, trunk, trunkSecond, leaf, dataDef, fileName, leafName, memberName, top, className;
  std::array<Colour, 14> signs;  // sync, private, protected, final, static, argument, ... as the signs are numbered
  std::array<Colour, 14> classes;
};
struct DiagramClass {
  std::string name;
  bool used = false;
};

struct SettingValues {
#define TEXT(name, key, missing, load, save) std::string name = missing;
#define NUMBER(name, key, missing, load, save) int name = missing;
#define FLAG(name, key, missing, load, save) bool name = missing;
#define COLOUR(name, key, missing, load, save) Colour name = missing;
#include "settings/setting_list.inc"
#undef TEXT
#undef NUMBER
#undef FLAG
#undef COLOUR

  int captionPosition = 0;                              // in CaptionPositions
  int charset = 2;                                      // in Charsets
  std::array<std::string, kLanguageCount + 1> indents;  // one level, by language code

  std::array<LastFilter, 5> lastFilters, hiddenLastFilters;
  std::array<DiagramColours, 5> diagramColours;
  Colour dataDefNameColour, commentNodeColour, linkColour, relationColour, classColour;
  std::array<DiagramClass, 14> diagramClasses;

  Rect windowBounds;    // where the main window opens, and where it stands when the settings are saved
  int panel1Width = 0;  // 0: as the layout has it
  int scrollBox1Height = 0;

  std::string viewFont;  // of trees and texts
  int viewFontSize = 0;
};
extern SettingValues Settings;

inline constexpr std::array<std::string_view, 4> CaptionPositions = {"Bottom", "Top", "Fig2Bottom", "Tab2Top"};
inline constexpr std::array<std::string_view, 4> Charsets = {"iso-8859-1", "Shift_JIS", "utf-8", "default"};
