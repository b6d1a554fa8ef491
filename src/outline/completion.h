// Completing the word that a title or a line ends with: from completion lists, neighbouring nodes, today's date and the
// favourite replacements.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "outline/tree.h"

class Memo;

// One search in a completion list: an outline for each language, whose top entries are the words, with what completes
// them.
struct CompletionQuery {
  std::string file;
  std::string word;
  bool takesComment = false;  // the part of the entry behind " // ", else its text
  bool expands = false;
  Node* node = nullptr;
};
using CompletionLookup = std::function<std::optional<std::string>(const CompletionQuery&)>;
// What the first fitting entry offers. Words with blanks also find "getvalue", "gv" and "g.v" for "get value".
// Entries that grow into nodes are none of its business.
std::optional<std::string> LookUpCompletion(const CompletionQuery& query);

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
Completion CompleteLastWord(const CompletionRequest& request, const CompletionLookup& lookup = LookUpCompletion);
Completion CompleteLastWordInText(const CompletionRequest& request,  // no line breaks
                                  const CompletionLookup& lookup = LookUpCompletion);

std::string GetCompletionsFileName(int language, const Memo* memo = nullptr);
std::string GetCompletionsAllFileName();
