// Which colour a node has in a diagram.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/node_colour.h"
#include "platform/control.h"
#include "settings/settings.h"

// One value, so that a drawing doesn't change its colours half-way.
struct DrawingColours : DiagramColours {
  Colour dataDefName, comment, link, relation, classNode;
  Colour commentName = 0x999900, includeName = 0x00CC00, trans = 0x339900;
  SignColours bySign;
  bool isFile = false;  // on the screen the members have the colours of the settings
};
DrawingColours CurrentColours(bool forFile);

Colour GetNodeColor(const DrawingColours& colours, Node* node);
Colour GetMemberNameColor(const DrawingColours& colours, std::string_view name);

// The figures that show a node, one inside the other from the largest on: each attribute has its ring.
struct Ring {
  int style;  // 1 to 3, the size
  Colour colour;
};
std::vector<Ring> RingsOf(const DrawingColours& colours, Node* node);

struct StemColours {
  Colour line, head, foot;
};
StemColours StemColoursOf(const DrawingColours& colours, const Node* trunk);

bool IsDataFlowDocument(const Node* node);
bool ThrowsClass(const Node* node);                  // "throw" and its like, which show the class that they throw
std::string SuperClassNameAround(const Node* node);  // empty outside classes
