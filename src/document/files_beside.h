// Files that pages show or offer as they are, like photos, lie beside their outline: copied there when they are dropped
// on it, or when it gets its first name.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "outline/moved_names.h"

bool IsPageFile(const std::string& file);
// Gives the copy, "sea2.jpg" beside another "sea.jpg". Nothing after a message. Agreed: the user brought it himself.
std::optional<std::string> CopyBeside(const Document& document, const std::string& file, bool isAgreed = false);
void NoteDropped(Node* row, const std::string& file);  // on an outline without a name

struct BroughtFile {
  NodeRef row;
  std::string file;
  bool isUsers = false;  // he dropped it here or captured it
};
std::vector<BroughtFile> FilesBroughtTo(const Document& document);  // while it has no name
// Once it has one. The rows that they had until then are added to those that were renamed.
void BringBeside(Document& document, const std::vector<BroughtFile>& files, std::vector<RenamedNode>& renamed);
