// What a document says about itself in setting nodes: children of the root whose names begin with "_".
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

// The values as they were read last. Whoever needs them reads them just before, so they always fit the document.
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
extern DocumentSettings Document;

// The first child of the root with this name; null when there is none.
Node* FindSettingNode(const Tree& tree, std::string_view name, bool functionOnly = true);

// Reads one setting by the name of its node ("_author"), or gives it its default.
void ReadSetting(const Tree& tree, std::string_view name);

void ReadDocumentHeaderSettings(const Tree& tree);  // author, character set, corporation
void ReadRunSettingNodes(const Tree& tree);         // before a program is compiled or run
void ReadPageSettingNodes(const Tree& tree);        // before pages are written
void ResetDocumentSettings();                       // as a new document has them

std::string ReadSkinSetting(const Tree& tree, std::string_view missing);

// The first children of a page's node that are called "_header" and "_footer".
struct HeaderAndFooter {
  Node *header = nullptr, *footer = nullptr;
};
HeaderAndFooter FindHeaderAndFooter(const Node* page);
