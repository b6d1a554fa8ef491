// Files that pages show or offer as they are, like photos, lie beside their outline: copied there when they are dropped
// on it, or when it gets its first name.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "outline/moved_names.h"

bool IsPageFile(const std::string& file);
// Where it lies then: beside the outline or, until that has a name, where it was. Nothing after a message.
std::optional<std::string> PlaceOfDropped(const Document& document, const std::string& file);

struct BroughtFile {
  NodeRef row;
  std::string file;
};
std::vector<BroughtFile> FilesBroughtTo(const Document& document);  // while it has no name
// Once it has one. The rows that they had until then are added to those that were renamed.
void BringBeside(Document& document, const std::vector<BroughtFile>& files, std::vector<RenamedNode>& renamed);
