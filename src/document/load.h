// Documents on their way into a tree. Nothing of the old one is touched before the new one has been read.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/document.h"
#include "outline/glossary_places.h"

struct LoadTarget {
  int index = -1;         // of the node to select
  std::string name = {};  // else the first node of this name
};
// False, mostly after a message, when the file is missing, can't be read or holds no outline.
bool LoadDocument(Document& document, const std::string& file, const LoadTarget& target = {});
bool HoldsOutline(std::string_view text);
bool IsOutline(const std::string& file);  // by its name, or an earlier copy of one

// Opens what a fresh document shows: everything but notes and whatever else is no content.
void ApplyExpandState(Node* top, bool expandOther = false);

// The one way to begin a document: an empty tree of that name, and nothing left of the document that it replaces but
// the page style and whether it was written as a source, which a document that names none goes on with.
void BeginDocument(Document& document, std::string_view file);

void SetDocumentFile(Document& document, const DocumentFile& file);
void SetTreeFileName(Document& document, std::string_view file);
// The same for a tree that holds something: what it names stays where it is.
std::vector<struct RenamedNode> MoveTree(Document& document, const std::string& file);

// Around a change of a tree. Holds the painting of its view; events fire all the same.
class TreeUpdate {
 public:
  explicit TreeUpdate(Document& document);
  ~TreeUpdate();
  TreeUpdate(const TreeUpdate&) = delete;

 private:
  class TreeView* view_;
  KeepGlossaryPlaces places_;
};
