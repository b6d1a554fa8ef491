// A typed or pasted line of source text as the text of a node: "x = y + 1;" becomes "x = y //  + 1", an out node. What
// the line holds beside its first statement comes back as further entries, which the node input dialog offers next.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "entry/words/entry_state.h"

// Where the node will stand. The functions may be empty.
struct LineContext {
  int language = 0;
  std::string parentName;
  std::string parentHead;  // of its text
  bool parentIsClass = false;
  bool parentIsConstructor = false;
  bool parentIsList = false;     // of JavaScript: "const o = {"
  bool inAttributeList = false;  // of a document type
  bool startsMembers = false;    // only base classes stand before it in its class
  std::function<bool(std::string_view)> isLeafName, isDeclared;
};

// What the node input dialog shows of a line of source, and what that leaves to be added.
struct ConvertedLine {
  std::string typed;  // as it was
  std::string note;   // that stood behind it in a title
  std::string text;
  EntryState state;
  std::vector<HistoryEntry> entries;  // the last one is to be offered first
};

ConvertedLine ConvertLine(std::string_view line, const EntryState& state, const LineContext& context);

std::string WithText(std::string_view name, std::string_view text);  // "name // text"
std::string DividedAt(std::string_view line, size_t end);            // the same of "name text", whose name ends there
// The text of a node with a value behind it.
std::string ComposeNodeText(std::string_view head, std::string_view value, int language);

// An assignment makes its target a leaf.
void AdjustKindForAssignment(std::string_view text, EntryState& state, int language);
