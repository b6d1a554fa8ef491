// Typed calls and assignments as nodes: "p = obj.find(1)" becomes the call's object, the call and the variable that
// takes its value; a list of parameters becomes the nodes below their function.
#pragma once

#include "entry/words/entry_state.h"
#include "outline/next_line.h"
#include "outline/node_text.h"

// Makes the nodes of a title as it was typed; the text is that of the node that it names, which is returned.
Node* DeconstructTypedCall(LinePlace at, const NodeLine& call, EntryState choice);
