// Parts of a node's attached text that only some readers tell apart.
#pragma once

#include <string>

#include "outline/tree.h"

std::string GetNodeTextLead(const Node* node);  // before the first double blank or "%% "
std::string GetNodeTextAfterLead(const Node* node);
std::string GetNodeTextMiddle(const Node* node);  // between the lead and the first "%%"
