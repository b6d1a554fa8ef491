// What a node would be in the source, in one line: for diagrams and lists.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

std::string GetControlHeaderText(Node* node);  // "while (x > 0)", "int Point::move(int dx)"
std::string GetClassHeaderText(Node* node);    // "class Point : public Shape {...}"
std::string GetClassTrailerText(Node* node);   // of the node behind a type: "} origin = {1, 2};"
