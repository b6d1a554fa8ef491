// What the commands that change the classes of a program have in common.
#pragma once

#include <string_view>

#include "outline/document.h"

// The class gets a variable that refers to it. With fromParent it leaves the class that holds it for the top level, and
// the variable stays there.
void MakeRelation(Document& document, Node* node, std::string_view mark, bool fromParent);
