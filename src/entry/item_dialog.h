// The node input dialog: one line of text, the kind of the node and its signs.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "entry/conversion/convert_line.h"
#include "entry/entry_state.h"
#include "entry/line_place.h"
#include "outline/document.h"

// Where the new node goes, or that an existing one is edited.
enum class EntryMode { Add, AddChild, Insert, AddParent, AddParentOfFollowing, Edit };

struct EntryRequest {
  EntryMode mode = EntryMode::Add;
  Node* selected = nullptr;
  LinePlace place = {};  // of the new node
  int language = 0;
  EntryState state = {};  // as the command preselects it
  std::string text = {};
  std::string position = {};  // " - 3/7" behind the caption of an edited node
};

// In which part of the outline an edited name changes; none: in the node alone.
enum class EntryScope { None, All, Class, TheClass, Function, Following, Previous };

struct EntryAnswer {
  Node* node = nullptr;  // that the dialog was about in the end; null when its document went meanwhile
  std::string text;
  EntryState state;
  std::vector<HistoryEntry> parameters;  // declared by the typed line
  bool isConverted = false;              // the text was made of a line of source
  bool isSource = false;                 // a line of source was confirmed as it was typed, which may be an empty one
  ConvertedLine line;                    // that
  bool commaSeparates = true;
  bool closedWithModifier = false;  // Ctrl or Shift was held
  bool leavesParameters = false;    // those of a converted line that was changed again: the history offers them
  bool goesOn = false;              // the next sibling is to be edited after this one
  bool closesBlock = false;         // "}": no node, what comes next stands behind the parent
  EntryScope scope = EntryScope::None;
  bool renamesInTexts = true;
};

std::optional<EntryAnswer> AskForItem(const EntryRequest& request);  // nothing: cancelled

// Parameters wait in the history for the nodes that stand for them: Enter gives the next node that is edited the next
// of them.
void EditInTurn(bool on);
