// The names of files in nodes that go to another folder: from there they lead to the same files. A name is written anew
// only where it leads to a file that is there, or to a page that an outline there will write; all else stays as it is,
// and so do the names of what the nodes write themselves, which is written anew beside their new file. What was typed
// into an outline that nobody saved yet leads on from nowhere: only the files that were put beside it keep their rows.
// Pasted nodes mean what their new folder has by the same name.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "outline/document.h"
#include "outline/node_text.h"

class MovedNames {
 public:
  using FileTest = std::function<bool(const std::string& file)>;

  // In a text that stood in one file and comes into the other; the test knows pages that will be there.
  MovedNames(std::string_view from, std::string_view to, FileTest isWrittenThere = {});
  // In nodes with all below them. The root stands for the whole document, whose file gets another name.
  MovedNames(const std::vector<Node*>& nodes, const std::string& from, const std::string& to, bool arePasted = false);

  bool AreSame() const { return from_ == to_ || from_.empty() || to_.empty(); }  // nothing changes within a folder
  NodeLine Of(const Node* node);  // its title and text as they have to be there
  std::string Links(std::string_view text, const std::string& folder = {});

 private:
  struct Use {
    std::string folder = {};   // of the page that has the name, within the outline's
    bool isAddress = false;    // and not the name as it is
    bool isShort = false;      // "chapter" is the part "chapter.pat"
    bool beginsByDot = false;  // "./old" and "old" are not the same
  };
  struct Folder {
    std::string path;
    std::unordered_map<std::string, std::string> files;  // as they are written, by their lower-case form
  };

  const Folder& FolderAt(const std::string& name);
  std::string FileIn(const Folder& folder, const std::string& name, bool isShort) const;
  std::string Name(std::string_view name, const Use& use);
  std::string Head(const Node* node, const std::string& head, const std::string& page);

  std::string from_, to_;  // the folders
  std::string around_;     // of the page that the nodes stand on, below that of their outline
  bool areNew_ = false, arePasted_ = false, areTakenIn_ = false;
  std::unordered_set<std::string> written_;  // files that the nodes write
  FileTest isWrittenThere_;
  std::unordered_map<std::string, Folder> folders_;
};

// The text of a page that the document takes in as rows: its pictures and links lead where they led.
std::string TakeInPage(Document& document, const std::string& page, const std::string& text);

struct RenamedNode {
  NodeRef node;
  NodeLine before;
};
// Gives the nodes, and all below them, their new names; those that had others are returned.
std::vector<RenamedNode> MoveNames(const std::vector<Node*>& nodes, const std::string& from, const std::string& to,
                                   bool arePasted = false);
void UndoMove(const std::vector<RenamedNode>& renamed);
