// The node input dialog: one line of text, the kind of the node and its signs.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "entry/entry_state.h"
#include "outline/document.h"

// Where the new node goes, or that an existing one is edited.
enum class EntryMode { Add, AddChild, Insert, AddParent, AddParentOfFollowing, Edit };

struct EntryRequest {
  EntryMode mode = EntryMode::Add;
  Node* selected = nullptr;
  int language = 0;
  EntryState state;  // as the command preselects it
  std::string text;
  std::string position;  // " - 3/7" behind the caption of an edited node
};

// The parent of the new node; within a "public:" that holds members, the class.
Node* OwnerOfNew(Node* selected, EntryMode mode);
// What stands in a function is called there, elsewhere it is declared.
bool HoldsDeclarations(const Node* owner);
// At the top of a script a function is called unless a word declares it.
bool IsCalledAtTop(std::string_view line, const Node* owner, int language);
// Of a line typed below the owner: pages hold scripts, and texts hold notes for other languages.
int LanguageOfLine(const Node* owner, int language);

// In which part of the outline an edited name changes; none: in the node alone.
enum class EntryScope { None, All, Class, TheClass, Function, Following, Previous };

struct EntryAnswer {
  Node* node = nullptr;  // that the dialog was about in the end; null when its document went meanwhile
  std::string text;
  EntryState state;
  std::vector<HistoryEntry> parameters;  // declared by the typed line
  std::vector<HistoryEntry> rest;        // what the line holds beside the item, when it was converted on closing
  bool isConverted = false;              // the text was made of a line of source
  std::string statement;                 // that line, when it was converted on closing
  bool commaSeparates = true;
  bool closedWithModifier = false;  // Ctrl or Shift was held
  bool leavesParameters = false;    // those of a converted line that was changed again: the history offers them
  bool goesOn = false;              // the next sibling is to be edited after this one
  bool closesBlock = false;         // "}": no node, what comes next stands behind the parent
  bool endsBlock = false;           // "} else": it ends the block that it goes on with
  std::string blockName;            // "Point", of the structure that "} Point;" closes
  std::string postTest;             // "while x > 0", of the "do" that is closed
  EntryScope scope = EntryScope::None;
  bool renamesInTexts = true;
};

std::optional<EntryAnswer> AskForItem(const EntryRequest& request);  // nothing: cancelled

// Parameters wait in the history for the nodes that stand for them: Enter gives the next node that is edited the next
// of them.
void EditInTurn(bool on);
