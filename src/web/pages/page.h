// A document on its way to web pages: what all its pages share, and the state of the page being written.
#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/dates.h"
#include "srcgen/run.h"
#include "web/page_names.h"

// What a page tells of a file that may be written after it.
struct FileFact {
  std::string file, form;  // "%" stands for the size or date
  std::string missing;     // in the place of all that when there is no such file
  bool isDate = false;
};
struct OpenPage {  // has marks where facts belong
  std::string file, text;
  int charset;
};

// Read once, before the first line of the first page.
struct PageSite {
  PageSite(Document& document, bool byCommand, const PageNames::Taken& taken = {});

  Document& document;
  std::string title;        // of the document
  std::string description;  // what it says of itself below that
  std::string mainPage;     // its file
  PageStyle style;
  bool byCommand;  // by the page command itself: some options concern only that
  GenerationRun run;
  PageNames pages;
  PageSite* around = nullptr;                               // whose page takes in one of these
  int baseLevel = 0;                                        // of headings there
  std::unordered_map<std::string, PageNames::Taken> parts;  // outlines that it takes in, with the names that they found
  std::array<std::string_view, 10> tags, endTags;           // of headings, from level 1

  // Of the entries of a diary, page after page.
  std::string lastStamp;
  DateTime lastTime;
  int sameStamps = 0;

  std::vector<FileFact> facts;
  std::vector<OpenPage> openPages;

  std::vector<std::string> messages;  // for the user, when everything is written
  std::vector<std::string> missing;   // files that pages refer to

  std::function<bool(const std::string& file)> KnowsPages() const {  // that will be there
    return [this](const std::string& file) { return pages.Writes(file) || (around && around->KnowsPages()(file)); };
  }
  std::string_view Tag(int level) const { return tags[Entry(level)]; }
  std::string_view EndTag(int level) const { return endTags[Entry(level)]; }

 private:
  void FindHeadingTags();
  static size_t Entry(int level) { return static_cast<size_t>(std::min(std::max(level, 1), 10) - 1); }
};

struct PageCharset {
  Node* node = nullptr;  // that names it; null: the document's setting holds
  int index = 0;         // in Charsets
  bool isElement = false;
};
PageCharset FindPageCharset(const Node* node);
std::vector<std::string> DocumentTypeLines(const Document& document, const PageCharset& charset);  // before "<html>"

// The time stamp of the entry whose heading was written last.
struct EntryStamp {
  std::string text, digits, day;
  bool isFound = false;  // in the entry's text, where it becomes a link
};

struct Page {
  PageSite& site;
  Node* node;
  std::string file;
  int baseLevel = 0;  // of headings
  PageCharset charset = {};

  struct Level {
    int listDepth = 0;
    std::array<bool, 4> numbered = {};
    bool paragraph = false;
  };
  std::vector<Level> levels = {};  // by the level of the node whose text opened the lists
  std::string header = {};
  std::string path = {};      // the way to the page, until its body begins
  bool itemTable = false;     // rows of "_item" nodes
  bool isPre = false;         // between "<pre>" and "</pre>"
  Node* openEntry = nullptr;  // in a division, which ends with it
  std::string wrapper = {};   // around the text of the node, from its numbering style
  EntryStamp stamp = {};

  Level& At(const Node* owner) {
    const auto level = static_cast<size_t>(owner->Level());
    if (levels.size() <= level) levels.resize(level + 1);
    return levels[level];
  }
  void Line(Node* owner, std::string_view text) { site.run.out.Line(owner, text); }
};

// The whole page; false after a message, when a file that belongs to it can't be read.
bool WritePage(Page& page, const std::string& title, bool isSubPage);

// The node and all below it as they stand in a markup document.
std::string MarkupOf(PageSite& site, Node* node);
