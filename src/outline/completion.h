// Completing the word that a title or a line ends with: from completion lists, neighbouring nodes, today's date and the
// favourite replacements.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "outline/tree.h"

class Memo;

// One search in a completion list; the reader of these lists answers it, and may build nodes from an entry.
struct CompletionQuery {
  std::string file;
  std::string word;
  bool takesComment = false;  // the part of the entry behind " // ", else its text
  bool expands = false;
  Node* node = nullptr;
};
using CompletionLookup = std::function<std::optional<std::string>(const CompletionQuery&)>;

struct CompletionRequest {
  int language;
  std::string_view line;       // up to the caret
  Node* node = nullptr;        // whose title it is
  const Memo* memo = nullptr;  // or the panel; its file can have a list of its own
  bool expands = false;
  bool isOutputLeaf = false;  // as the node input dialog has it
  bool isNew = false;         // the title will stand beside the node, which can complete it as any other
};
struct Completion {
  std::string text;  // the whole line; without a completion what stands before the word
  bool found = false;
};
Completion CompleteLastWord(const CompletionRequest& request, const CompletionLookup& lookup);
Completion CompleteLastWordInText(const CompletionRequest& request, const CompletionLookup& lookup);  // no line breaks

std::string GetCompletionsFileName(int language, const Memo* memo = nullptr);
std::string GetCompletionsAllFileName();
