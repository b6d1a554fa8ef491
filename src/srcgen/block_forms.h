// The lines that open and close a block, as data.
//
// In a form %n is the node's name, %h its head, %c its condition, %a its parameters and %p the test behind a loop's
// block; %w is "constexpr" in "else if constexpr". %H and %C have a blank before them, and none when they are empty.
#pragma once

#include <string>
#include <string_view>

#include "base/keywords.h"

struct GenerationRun;
struct Statement;
class Node;

struct BlockForm {
  KeywordSet keywords;
  std::string_view names = {};  // or by name, each between blanks: " par pipe "
  std::string_view head;
  std::string_view end = "}";
  bool indents = true;
  bool atMargin = false;  // its end
};

// A statement of one line.
struct LineForm {
  KeywordSet keywords;
  std::string_view names = {};
  std::string_view form;
};

// The form of the run's language for this node; null: it has none.
const BlockForm* FindBlockForm(const GenerationRun& run, const Node* node);
Statement MakeBlock(GenerationRun& run, Node* node, const BlockForm& form);
// "if (x > 0) return": the statement behind the condition is typed along.
bool IsWholeCondition(const GenerationRun& run, const Node* node);
const LineForm* FindLineForm(const GenerationRun& run, const Node* node);
Statement OpenFunctionValue(const Node* node, std::string text);  // "f(x => {" with its body below it
bool LacksBlock(const Node* node);                                // "show () // a => {" with nothing below it
void CloseEmptyBlock(const GenerationRun& run, const Node* node, Statement& statement);
std::string ConditionInTitle(const Node* node);  // "x > 0" of a node "while (x > 0)"
std::string ExpandForm(GenerationRun& run, Node* node, std::string_view form);
