// The file that a node refers to: a link, a script source, an include, a linked part.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "outline/tree.h"

struct LinkedFile {
  std::string file;  // where it would be
  bool exists = false;
  explicit operator bool() const { return exists; }
};
// A reference to a part means what the part generates; Pascal parts that are included end in ".pai".
LinkedFile GetNodeLinkedFile(const Node* node);
inline bool HasLinkedFile(const Node* node) { return GetNodeLinkedFile(node).exists; }

// The part outline behind such a reference; empty without one.
std::string GetReferencedPartFile(const Node* node, bool requireExisting = true);

bool NodeBodyFileExists(const Node* node);
bool IsIncludedFileNewer(const Node* node, const std::string& generatedFile);

// The file that a link on a page leads to, as a browser looks for it, and the place in it.
struct LinkedPlace {
  std::string file, anchor;
  std::string rest;  // all that stands behind the file's name, "?page=2#top"
};
LinkedPlace PlaceOfLink(std::string_view page, std::string_view link);
// What the page of a part shows, with links that lead on from the page that takes it in. The test knows which pages are
// going to be written.
std::string ContentOfPart(const Node* part, const std::string& file, std::string_view source, const std::string& page,
                          const std::function<bool(const std::string&)>& isWritten = {});
