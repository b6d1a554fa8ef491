// Questions about web documents: elements and attributes, and script that is embedded in a page.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "outline/tree.h"

bool RunsScripts(int language);  // what "script" and "style" hold there is code, unlike that of other data files
bool IsScriptElementNode(const Node* node);  // "%", "script", "xsl:eval", "xsl:script"
// "src", "defer" and the like before the code of a script, and what has the sign "*".
bool IsScriptAttribute(const Node* node);
bool IsPhpBlockNode(const Node* node);       // "?", "?php", and the line that opens a file of PHP
bool IsScriptWithSrcNode(const Node* node);  // its only child names a file

// The language of the script that the node opens inside a page.
std::optional<int> EmbeddedScriptLanguageOf(const Node* node);
inline bool IsEmbeddedScriptNode(const Node* node) { return EmbeddedScriptLanguageOf(node).has_value(); }

struct ScriptBlock {
  bool inside = false;
  int language = 0;         // Basic for every dialect of it
  Node* element = nullptr;  // the one around the node, also for its "language" attribute, which is not inside
  bool isElement = false;   // the node is that element
  explicit operator bool() const { return inside; }
};
ScriptBlock FindScriptBlock(const Node* node);
inline bool IsInScriptBlock(const Node* node) { return FindScriptBlock(node).inside; }
bool IsInScriptNode(const Node* node);       // below a node named "script"
bool IsScriptContext(const Node* node);      // script by its place or by the role of the whole document
bool IsScriptContextNode(const Node* node);  // where statements stand: a program, or script inside a page
bool IsWebMarkupNode(const Node* node);
bool IsHtmlAttributeNode(const Node* node);
std::string AttributesOf(const Node* element);  // those of its head and of the rows below it: href="a.html" hidden
bool IsStyleNode(const Node* node);
bool IsInAttListNode(const Node* node);
bool IsDocTypeNode(const Node* node);
bool IsInDocTypeNode(const Node* node);
std::optional<std::string> DtdFileOf(const Node* node);  // of a document type node
inline bool IsDtdDocTypeNode(const Node* node) { return DtdFileOf(node).has_value(); }

bool IsHtmlTagName(std::string_view name);  // "table", "/table", "br /"
// An element, by its name or its sign "?". In a text "form" is a word until an attribute or another element shows that
// it is none.
bool IsWrittenAsTag(const Node* node);
bool IsElementNamed(const Node* node, std::string_view name);  // the same, in any case
bool IsMarkupOfPage(const Node* node);  // an element of a text or a page, or an attribute: their names are no titles
bool IsCell(const Node* node);          // of a table there, or a value of an item
bool IsHeadNode(const Node* node);
bool IsFrameNode(const Node* node);
bool IsInlineNode(const Node* node);  // written within its parent's line
bool IsLinkTagNode(const Node* node);
bool IsUnlinkedFrameOrScript(const Node* node);
std::optional<std::string> StyleSheetPartFileOf(const Node* node);
inline bool IsStyleSheetPartNode(const Node* node) { return StyleSheetPartFileOf(node).has_value(); }

std::optional<std::string> AnchorNameOf(const Node* node);  // of an "a" node with a "name"
// The file that an attribute node "html" or "src" names, without its folder.
std::optional<std::string> HtmlLinkTargetOf(const Node* node);
std::optional<std::string> SrcAttributeFileOf(const Node* node);
inline bool IsHtmlLinkNode(const Node* node) { return HtmlLinkTargetOf(node).has_value(); }
inline bool IsSrcAttributeNode(const Node* node) { return SrcAttributeFileOf(node).has_value(); }

// Nodes that become folders of pages.
inline bool IsFolderNode(const Node* node) { return node->rec.signs & nsStatic; }
Node* FindFolderNode(Node* node);  // the node or the nearest one around it
// In a text, where its head names its page. Elsewhere the sign means a static member, and the head a type.
bool IsPageFolder(const Node* node);
bool IsFolderPageNode(const Node* node);

// Addresses.
bool IsUrlBodyNode(const Node* node);
