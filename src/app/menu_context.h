// What the menus depend on, as plain facts: taken once when a menu opens, or made up by a test.
#pragma once

#include <array>
#include <string>

#include "base/languages.h"
#include "outline/page_style.h"
#include "settings/panels.h"

struct MenuContext {
  // The tree that the user works in.
  int tree = 1;  // as the menus number them: 1 the document, 2 the play list, 3 the links
  size_t nodes = 1;
  int language = kText;
  std::string file;
  bool marked = false;
  bool markIsSibling = false;  // of the selected node, and another one
  bool markIsAway = false;     // neither that nor within the selected node
  bool editing = false;        // a title, in its place
  bool inDocument = true;      // the document's own tree has the focus

  // Its selected node.
  int depth = 0;  // 0: the root
  size_t children = 0;
  size_t siblings = 0;  // with itself
  bool hasPrevious = false, hasNext = false;
  bool isFollowed = false;  // some node stands behind it
  bool followsTrunk = false;
  bool isLeaf = false;
  bool isOut = false;
  bool isClass = false;
  bool isCategory = false;
  bool isPart = false;
  bool isPicture = false;
  bool isQualified = false;    // "object.member"
  bool linksDocument = false;  // a comment or style sheet node that names another outline
  bool namesSource = false;    // a part, DTD, include or script whose declarations can be shown
  bool isPlainText = false;    // named "_text"
  bool hasBody = false;
  bool inUnnamedGroup = false;               // a list entry or a table cell
  std::array<std::string, 13> signMeanings;  // by sign; empty: it has none there
  unsigned signs = 0;

  // The document.
  int documentLanguage = kText;
  int nodeLanguage = kText;  // of what stands around the selected node of the document
  size_t documentNodes = 1;
  std::string documentFile, documentTitle;
  bool documentModified = false;
  bool selectsDocumentRoot = true;
  bool isPartOfOther = false;
  bool parentExists = false;   // the outline that it is a part of
  bool isFlow = false;         // a data-flow outline
  bool sourceExists = false;   // what it generates has been generated
  bool outputExists = false;   // and what the selected node belongs to can be compiled or run
  bool outputIsOld = false;    // and was written before the last changes
  bool programExists = false;  // and compiled
  bool deepXml = false;        // the document and the play list can make a third tree
  PageStyle pageStyle = PageStyle::Html;
  bool isFilter = false;        // an outline that filters texts
  bool hasPartsPage = false;    // the folder's index page exists
  bool hasJavaPart = false;     // the selected node is a Java part whose file exists
  bool hasCompanion = false;    // the companion compiler is installed
  std::string completionsFile;  // of the node's language, if there is one

  // The panels.
  bool treeOnly = true;  // no diagram is shown
  std::string page = "TextPanel";
  const TabPage* textPage = &TextPanel();  // the page, if it holds a text
  std::string memoFile;
  int memoLanguage = kText;
  bool isSourceOfNode = false;  // the text is that of the page whose address the selected node has
  bool hasLevels = false;       // the level names of this kind of file are known
  std::string memoText;
  std::string selection;
  size_t caret = 0;
  bool readOnly = false;
  std::string url, urlTitle;  // what the browser of the page shows
  bool pageHasTree = false;   // an outline of its name stands beside it
  std::string lastUrl;        // what any browser showed last
  std::string address;        // in the address box
  std::string pictureFile;    // in the image pane
  std::string status;         // the link under the mouse

  // What some commands need to do anything at all.
  size_t playNodes = 1, linkNodes = 1;  // in the other trees
  std::string nodeAddress;              // the page that the selected node leads to
  bool namesFile = false;               // its text is the name of a file that exists
  bool namesOutline = false;            // it stands for another outline
  bool hasSmartDoc = false;             // an ".sdoc" file beside the document
  bool hasPage = false;                 // something generated can be shown in a browser
  bool canGoBack = false;               // another page of the panel was open before
  bool hasAI = false, hasAI2 = false;   // the user's scripts that answer questions

  bool IsRoot() const { return depth == 0; }
  bool IsText() const { return documentLanguage == kText; }
};

MenuContext TakeMenuContext();
