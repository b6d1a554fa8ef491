// The names of files in nodes that go to another folder: from there they lead to the same files. A name is written anew
// only where it leads to a file that is there, or to a page that an outline there will write; all else stays as it is,
// and so do the names of what the nodes write themselves, which is written anew beside their new file. What was typed
// into an outline that nobody saved yet leads on from nowhere: only the files that were put beside it keep their rows.
// Pasted nodes mean what their new folder has by the same name. A link leads on from its page, which can have a folder
// of its own below that of the outline: so it changes also on the way from one page of an outline to another.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "outline/document.h"
#include "outline/node_text.h"

// The pages of rows that came from another outline, and those of the rows that were there, by the names that they had
// apart. Whoever names pages sets this.
struct NewPages {
  std::unordered_map<std::string, std::string> own = {}, others = {};
};
std::function<NewPages(const std::vector<Node*>& guests)>& PagesOfGuests();

class MovedNames {
 public:
  using FileTest = std::function<bool(const std::string& file)>;

  // In a text that stood in one file and comes into the other; the test knows pages that will be there.
  MovedNames(std::string_view from, std::string_view to, FileTest isWrittenThere = {});
  // In nodes with all below them. The root stands for the whole document, whose file gets another name. Those that came
  // from another page tell its folder.
  MovedNames(const std::vector<Node*>& nodes, const std::string& from, const std::string& to, bool arePasted = false,
             const std::string& page = {});

  bool AreSame() const {  // nothing changes within a folder
    const bool staysHere = from_ == to_ && around_.was == around_.is;
    return (staysHere && ownPage_.empty() && newPages_.own.empty()) || from_.empty() || to_.empty();
  }
  NodeLine Of(const Node* node);  // its title and text as they have to be there
  std::string Links(std::string_view text) { return Links(text, {}); }

 private:
  struct Way {  // the folder of a page, within the outline's
    std::string was, is;
  };
  struct Use {
    Way page = {};
    bool isAddress = false;    // and not the name as it is
    bool isShort = false;      // "chapter" is the part "chapter.pat"
    bool beginsByDot = false;  // "./old" and "old" are not the same
    bool pageStays = false;    // in a folder beside the outline's
  };
  struct Folder {
    std::string path;
    std::unordered_map<std::string, std::string> files;  // as they are written, by their lower-case form
  };

  const Folder& FolderAt(const std::string& name);
  std::string FileIn(const Folder& folder, const std::string& name, bool isShort) const;
  Use FromPage(const Way& page) const;
  bool GoesAlong(const std::string& file) const;
  std::string FolderOfMovedPage(const std::string& folder) const;
  std::string NewPageName(const std::string& file, const std::string& folder, bool isOwn) const;
  std::string Name(std::string_view name, const Use& use);
  std::string Links(std::string_view text, const Way& page);
  std::string Head(const Node* node, const std::string& head, const Way& page);
  Way WayOf(const Node* node, const std::string& folder) const;

  std::string from_, to_;  // the folders
  Way around_;             // of the page that the nodes stand on
  const Node* pageRow_ = nullptr;
  bool areNew_ = false, arePasted_ = false, areTakenIn_ = false, takePages_ = false;
  std::string ownPage_, newPage_;  // of an outline that gets another name
  NewPages newPages_;
  std::unordered_set<std::string> written_;  // files that the nodes write
  FileTest isWrittenThere_;
  std::unordered_map<std::string, Folder> folders_;
};

// The text of a page that is taken in as rows below the node: its pictures and links lead where they led.
std::string TakeInPage(const Node* parent, const std::string& page, const std::string& text);
// The folder, within that of the outline, from which the links of the rows below the node lead on; and those of its
// own.
std::string FolderOfLinks(const Node* parent);
std::string FolderOfPage(const Node* node);

// What the page of a row with this title is called: a name that leads to no other folder, that no folder listing hides,
// and that a disk can hold.
std::string PageNameOf(std::string_view title);

struct RenamedNode {
  NodeRef node;
  NodeLine before;
};
// Gives the nodes, and all below them, their new names; those that had others are returned.
std::vector<RenamedNode> MoveNames(const std::vector<Node*>& nodes, const std::string& from, const std::string& to,
                                   bool arePasted = false, const std::string& page = {});
void UndoMove(const std::vector<RenamedNode>& renamed);
