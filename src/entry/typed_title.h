// What is typed over a title in its place.
#pragma once

#include <string>

#include "outline/tree.h"

// "puts("Hello");" can only be source, and is the title "puts () // "Hello"". Others stay as they were typed.
std::string TitleFromTyped(Node* node, const std::string& typed);
