// What a typed declaration says beside the names that its nodes got: types, values, bases and access.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "entry/entry_state.h"
#include "outline/tree.h"

struct ConvertedLine;

Node* CreateTemplateParameter(Place place, Node* anchor, const ConvertedLine& declaration);
// What was typed before "class Stack" belongs to it.
void TakeTemplateParameters(Node* node);
// The child that was made of a parameter's name gets its type, its value and its signs.
void DescribeParameter(Node* function, const HistoryEntry& parameter, int language);
// "int a, b = 2" made both variables, and so did "enum { A, B = 2 }"; here the second one gets its value. False when
// none of the nodes before the last one, or itself, is meant.
bool DescribeVariable(Node* last, std::string_view text, uint32_t signs);
// The words of a class or method that no sign of its node writes stay in its text.
void KeepDeclaredWords(Node* node, std::string_view statement);
