// What a document says about itself in nodes: children of the root whose names begin with "_".
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

// The first child of the root with this name; null when there is none.
Node* FindSettingNode(const Tree& tree, std::string_view name, bool functionOnly = true);

// Reads one setting by the name of its node ("_author"), or gives it its default.
void ReadSetting(const Tree& tree, std::string_view name);

void ReadDocumentHeaderSettings(const Tree& tree);  // author, character set, corporation
void ReadRunSettingNodes(const Tree& tree);         // before a program is compiled or run
void ReadPageSettingNodes(const Tree& tree);        // before pages are written
void ResetDocumentSettings(Document& document);     // as a new document has them

std::string ReadSkinSetting(const Tree& tree, std::string_view missing);

// The first children of a page's node that are called "_header" and "_footer".
struct HeaderAndFooter {
  Node *header = nullptr, *footer = nullptr;
};
HeaderAndFooter FindHeaderAndFooter(const Node* page);

// Its place among others, in the "_comment" that leads its top nodes. "Main.pat 12 func": a part of that outline, of
// its node 12, and a function. "anonymous": a part of the one that the caller of this copy named. ".inc": no part, but
// its source has this extension.
DocumentRole ParseDocumentRole(std::string_view head);

// Brings the role of the document in step with its tree; true for a part of another document.
bool ReadDocumentRole(Document& document);

// Whether its rows stand where functions are declared. A part may leave that open.
inline bool IsAtTop(const DocumentRole& role) { return !role.isPart || role.isRoot; }
inline bool SaysPlace(const DocumentRole& role) { return role.isRoot || role.isFunction; }
