// What the node input dialog offers while a text is typed. A "|" in it marks where the caret goes when it is taken.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/completion.h"

struct CandidateRequest {
  Node* selected = nullptr;
  int language = 0;
  std::string_view typed;
  TNodeKind kind = nkFunc;
  bool belowSelected = false;  // the new node goes there
  bool hadCandidates = false;  // for the text before the last letter
};
std::vector<std::string> CompletionCandidates(const CandidateRequest& request);  // sorted, each once

size_t MarkerIn(std::string_view candidate);  // npos: it has none, as "a || b"
std::string WithoutMarker(std::string_view candidate);

// "_color // " takes one of the colours of a list; nothing for other texts.
std::vector<std::string> ValuesOfDirective(std::string_view text);

// The word before the caret completed from the lists and the nodes beside the new one.
Completion CompleteEntry(std::string_view text, Node* parent, int language, bool isOutput);
