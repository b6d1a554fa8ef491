// The title grammar: a name, a kind suffix (" ()", " (in)" ...) and sign characters, each behind a blank.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

extern const std::string_view NodeKindSuffixes[6];   // by TNodeKind
extern const std::string_view NodeSignMarkers[14];   // by bit

struct ParsedTitle {
  TNodeRec rec;           // kind, signs and the name with its parts
  std::string title;      // rewritten with " ()" when it had no kind
  bool hadKind = false;
  bool nameCut = false;   // longer than 250 columns
};
ParsedTitle ParseTitle(std::string_view title);

// Gives the node this title and brings its record in step; the picture and the keyword code come with the next
// UpdateNodeImage. Keeps the generated lines and the caret of the record.
void SetNodeTitle(Node* node, std::string_view title);
inline void ParseNodeTitle(Node* node) { SetNodeTitle(node, node->title); }

std::string FlagsToSigns(uint32_t signs, bool withArgumentSign = true);  // " * #"
std::string ComposeTitle(const TNodeRec& rec);                            // name, kind suffix, signs
