// The documentation that users attach to nodes, as comments of the output language.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "srcgen/run.h"

// The node's own text and what the options add to it, as far as wanted, with "\n" between its lines. Nothing for a node
// without any.
struct CommentParts {
  bool own = true, added = true;
};
std::optional<std::string> ComposeNodeComment(const Node* node, CommentParts parts = {});
inline std::optional<std::string> ComposeNodeComment(const GenerationRun& run, const Node* node) {
  return ComposeNodeComment(node, {.added = !run.isAsTyped});
}

bool WantsFileComment(const GenerationRun& run);  // at the top of the output, as the options have it

// What stands before a node's line is written: its text as a block comment, the files and parts that it takes in. Runs
// the programs that make or change that text. What belongs behind the line comes back, as a comment already.
std::string WriteTextAndFiles(GenerationRun& run, Node* node);

// "#!/usr/bin/perl" as the first node, be it a text or a note.
bool IsInterpreterLine(const Node* node);

// "_jnote" is for Java alone; other languages leave it out.
bool IsForeignNote(const Node* node, int language);

// Notes, categories and the like: true when the node and all below it are done.
bool WriteLanguageNotes(GenerationRun& run, Node* node);

std::string SeparateDashes(std::string_view text);  // "--" would end a comment of markup
// The notes of a node and of all below it, where none can stand among their lines: in a text, or in a declaration.
void WriteNotesAbove(GenerationRun& run, Node* top);

// "2.1.": the node's place in the outline, from the selection's level on when only that is generated.
std::string MakeOutlineNumber(GenerationRun& run, const Node* node);

// A text node can name a program that makes or changes its text. Whoever runs programs sets these.
struct NodePrograms {
  std::function<std::string(Node*, const std::string&)> filter;
  std::function<std::string(Node*)> run;
};
NodePrograms& Programs();
