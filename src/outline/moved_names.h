// The names of files in nodes that go to another folder: from there they lead to the same files. What the nodes write
// themselves, their pages and sources, is written anew beside their new file, and so its names stay. What was typed
// into an outline that nobody saved yet leads on from nowhere: only the files that were put beside it keep their rows.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "outline/document.h"
#include "outline/node_text.h"

struct NameUse {
  std::string folder = {};          // of the page that has the name, within the outline's
  std::string_view extension = {};  // which the name can do without
  bool isWritten = false;
};

class MovedNames {
 public:
  // Of a document, whose file gets another name; of some nodes with all below them, from one outline into another.
  // Where they are only read there, their links lead back also to what nobody has written yet.
  MovedNames(const Document& document, const std::string& from, const std::string& to);
  MovedNames(const std::vector<Node*>& nodes, const std::string& from, const std::string& to, bool areRead = false);

  bool AreSame() const { return from_ == to_ || from_.empty() || to_.empty(); }  // nothing changes within a folder
  NodeLine Of(const Node* node);  // its title and text as they have to be there

 private:
  void AddWritten(const Node* top);
  bool StaysBehind(const std::string& file);
  std::string Name(std::string_view text, const NameUse& use = {});
  std::string Link(const std::string& link, const std::string& folder);
  std::string Links(const Node* node, std::string_view text);
  std::string Head(const Node* node, const std::string& head);
  std::string Command(const std::string& command) const;
  std::string Modules(const std::string& source);
  std::string Value(const Node* node, const std::string& head);
  std::string HeadByName(const Node* node);

  const Document& document_;
  std::string from_, to_;  // the folders
  bool areRead_ = false;
  bool areNew_ = false;
  std::unordered_set<std::string> written_;  // files that the nodes write
  std::unordered_map<std::string, bool> staysBehind_;
};

struct RenamedNode {
  NodeRef node;
  NodeLine before;
};
// Gives the nodes, and all below them, their new names; those that had others are returned.
std::vector<RenamedNode> MoveNames(MovedNames names, const std::vector<Node*>& nodes);
void UndoMove(const std::vector<RenamedNode>& renamed);
