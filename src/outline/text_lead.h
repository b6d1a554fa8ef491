// Parts of a node's attached text that only some readers tell apart.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

bool StartsWithCommentMark(std::string_view line);  // or with a ruler: in a program previews pass over these

std::string GetNodeTextLead(const Node* node);    // before the first double blank or "%% "
std::string GetNodeTextMiddle(const Node* node);  // between the lead and the first "%%"
