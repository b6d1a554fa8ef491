// A document: a tree with what belongs to it. There are three: the one being worked on, the play list (and work) tree,
// the link tree.
#pragma once

#include <array>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/languages.h"
#include "outline/page_style.h"
#include "outline/tree.h"
#include "outline/typed_lines.h"
#include "settings/copy_origin.h"

// What a document says of itself in its leading "_comment" node: a part of another document, and which.
struct DocumentRole {
  bool isPart = false;
  bool isFunction = false;
  bool isRoot = false;
  bool isScript = false;
  bool isAnonymous = false;
  int parentIndex = -1;
  std::string parentFile;
  std::string extension;
  std::string name;
};

// What it says in setting nodes, children of the root whose names begin with "_". The values as they were read last:
// whoever needs them reads them just before (setting_nodes.h), so they always fit the tree.
struct DocumentSettings {
  std::string compileArguments, runArguments, runArguments2;
  std::string compileOptions, runOptions, docOptions, profOptions;  // each value followed by a blank

  std::string author, corporation;
  int charset = 2;  // in Charsets
  std::string colourScheme, itemNumberStyle;
  std::string baseImageUrl;
  std::string linkTargetAttribute;  // "target=main"
  std::string dateClass, dropDownShadowClass, entryBodyClass, entryTitleClass, postedClass;

  bool noBreadcrumbing = false, noLineComment = false, noParagraph = false, noParagraphImg = false;
  bool noPreSpaceLine = false;
  bool checkCategory = false, checkTimestamp = false, genMiscCategory = false, outCategory = false;
  bool genTimestamp = false, genUniqTimestamp = false;
  bool UseTimestamps() const { return genTimestamp || genUniqTimestamp; }
};

// What its file is, was and may. Whoever gives a document another one says all of this.
struct DocumentFile {
  std::string fileName = {};
  std::string origin = {};                // the file that it was opened from or saved to; empty: somebody began it here
  std::vector<std::string> takenIn = {};  // outlines of others whose nodes went into it
  CopyOrigin copyOf = {};                 // the outline that this is a copy of, until it has a file of its own
  bool hasFolder = false;                 // from which the names in it lead on; one that nobody saved yet has none
  uint64_t savedBytes = 0;                // a hash of what it held when it was read or written here last
};

// A file that the user dropped on an outline without a name: it is copied beside that once it has one.
struct DroppedFile {
  NodeRef row;
  std::string head, file;  // the row may say less than its name
};

// The rows of a help book by the numbers that links have for their pages, "book_6.html": those of when these links were
// written last. A row that is cut and pasted is known by its name.
struct BookTopics {
  std::string book;  // its file then
  std::vector<std::pair<NodeRef, std::string>> rows;
  std::vector<std::string> gone = {};  // that links name, "Tea.html", and which can come back
  std::vector<std::pair<std::string, std::string>> inParts = {};  // their pages and names: so can these
};

// Rows of a text as they were before an edit gave them or their pages other places and names. Links lead on by that.
struct FormerRow {
  NodeRef row;
  std::string folder;  // of its page, within that of the outline
  std::string title, text;
  std::vector<FormerRow> joined = {};  // whose words it has taken in
};
struct FormerPage {
  NodeRef row;
  std::string file;
  std::string movedTo = {};  // with rows that leave the outline
};
struct ArrivedRow {
  NodeRef row;
  std::string folder = {};  // of its page, when it came from there
  bool isGuest = false;     // out of another outline: its links mean the pages of that one
};
struct BeforeEdit {
  std::unordered_map<const Node*, FormerRow> rows;  // that hold links
  std::vector<FormerPage> pages;
  std::vector<ArrivedRow> arrived;
  std::vector<Node*> replaced;  // whose place these take: they go before the end of the edit, and their pages with them
  std::unordered_map<const Node*, std::string> formerPages;  // of those among them that had one, as far as it is known
};

struct Document : DocumentFile {
  int language = kNone;
  Tree tree{this};
  NodeRef marked = {};
  DocumentRole role = {};
  DocumentSettings settings = {};
  PageStyle pageStyle = PageStyle::Html;
  bool generatesSource = false;  // a text document that was written as source last, not as pages
  PageColours colours = {};
  std::string sourceFile = {};              // that it generated last
  int sourceLineOffset = 0;                 // before the first line shown of it: a part may count on from the whole
  std::string convertedTextFile = {};       // whose text was turned into nodes last: it names an unnamed document
  std::string anonymousClassName = {};      // the document that a part named "anonymous" was opened from
  bool linkList = false, playList = false;  // what the tree was filled with
  bool isRecovered = false;                 // it is the work that a crash left behind
  uint64_t savedChanges = 0;                // those of the tree that its file knows
  uint64_t copiedChanges = 0;               // those that it had when another tree was copied into it
  std::vector<DroppedFile> dropped = {};
  BeforeEdit before = {};
  std::unordered_map<std::string, std::string> gonePages = {};  // by their names, which others have now: as links say
  BookTopics topics = {};
  std::vector<TypedLines> typed = {};

  // It differs from what was saved.
  bool Modified() const { return tree.Changes() != savedChanges; }
  void SetModified(bool modified = true) {
    if (modified) tree.NoteChange();
    savedChanges = tree.Changes() - (modified ? 1 : 0);
  }
};

extern std::array<Document, 3> Documents;
inline Document& MainDocument() { return Documents[0]; }
inline Document& WorkDocument() { return Documents[1]; }
inline Document& LinkDocument() { return Documents[2]; }

Document& DocumentOf(const Tree& tree);  // an empty one for rows that belong to none
inline Document& DocumentOf(const Node* node) { return DocumentOf(node->Owner()); }

int GetTreeLanguage(const Tree& tree);
inline int GetTreeLanguage(const Node* node) { return GetTreeLanguage(node->Owner()); }

// How a generation run reads its tree: the nodes are those of a language that parts and scripts change on the way. The
// tree itself stays as it is.
class ScopedReading {
 public:
  ScopedReading(const Tree& tree, int language);
  ~ScopedReading();
  ScopedReading(const ScopedReading&) = delete;
  static const ScopedReading* Of(const Tree& tree);  // null: nobody generates from it

  const Tree& tree;
  const int language;

 private:
  const ScopedReading* const outer_;
};

// The mark, which a tree keeps beside its selection. Null clears it.
void SetMark(Document& document, Node* node);
