// The node input dialog: one line of text, the kind of the node and its signs.
#pragma once

#include <optional>
#include <string>

#include "entry/typed/typed_text.h"
#include "entry/words/entry_state.h"
#include "entry/words/line_place.h"

// Where the new node goes, or that an existing one is edited.
enum class EntryMode { Add, AddChild, Insert, AddParent, AddParentOfFollowing, Edit };

struct EntryRequest {
  EntryMode mode = EntryMode::Add;
  NodeRef node = {};     // the selected one, while its document is there
  LinePlace place = {};  // of the node, as if it were a new one
  int language = 0;
  EntryState state = {};  // as the command preselects it
  std::string text = {};
  std::string position = {};  // " - 3/7" behind the caption of an edited node
};

struct EntryAnswer : TypedText {  // what was confirmed
  Node* node = nullptr;           // that the dialog was about in the end; null when its document went meanwhile
  std::string line = {};          // of source, of which the title was made
};

std::optional<EntryAnswer> AskForItem(const EntryRequest& request);  // nothing: cancelled
// "}" over a row, or as one around others: the user hears why nothing came of it, and finds it in the history.
void RefuseEndOfBlock(const std::string& line);

// Parameters that a converted line left without their types wait in the history for the nodes that stand for them.
// Gives the node back that is to take the next of them when it is edited, or null when none waits.
Node* NextInTurn(Node* next);
