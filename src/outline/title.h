// The title grammar: a name, a kind suffix (" ()", " (in)" ...) and sign characters, each behind a blank.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

extern const std::string_view NodeKindSuffixes[6];  // by TNodeKind
extern const std::string_view NodeSignMarkers[14];  // by bit

struct ParsedTitle {
  TNodeRec rec;       // kind, signs and the name with its parts
  std::string title;  // rewritten with " ()" when it had no kind
  bool hadKind = false;
};
ParsedTitle ParseTitle(std::string_view title);

// Of a line whose name holds a separator, "AC//DC () // a band", and ends with a kind; 0 for any other.
size_t LengthOfName(std::string_view line);

// The title part of a displayed title or an outline line: what stands before the first " // " or " %% ".
std::string_view GetTitleHead(std::string_view title);

// Gives the node this title and brings its record in step; the picture and the keyword code come with the next
// UpdateNodeImage. Keeps the generated lines and the caret of the record. A displayed title, with " // " or " %% "
// behind the signs, brings its text along when the node has none.
void SetNodeTitle(Node* node, std::string_view title);
inline void ParseNodeTitle(Node* node) { SetNodeTitle(node, std::string(node->title)); }

std::string FlagsToSigns(uint32_t signs, bool withArgumentSign = true);  // " * #"
std::string ComposeTitle(const TNodeRec& rec);                           // name, kind suffix, signs
// A name that is typed over a title takes that one's kind and signs. Who leaves the name has taken the signs away.
std::string TitleTypedOver(const TNodeRec& before, std::string_view name, bool keepsName = false);
