// Finding a node from another one, counting and numbering. Content is what is neither a note nor comment-like.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "outline/document.h"

// The next sibling, else the next node of this level in another group.
Node* GetNextNodeAtSameLevel(const Node* node);
Node* GetPrevNodeAtSameLevel(const Node* node);
// The next sibling, else the first one in the next group beside the parent, or two levels up.
Node* GetNextNodeAtSameDepth(const Node* node);
// In the nearest group before or behind this one that is long enough, the node at the same place.
Node* GetSameIndexNodeInNextGroup(const Node* node);
Node* GetSameIndexNodeInPrevGroup(const Node* node);
// The next node of this level and place among its siblings, up to the end node or the last one.
Node* FindNextNodeAtSamePosition(const Node* node, const Node* end = nullptr);

Node* GetFolderRootNode(Node* node);                 // the folder around the node, or the root
int FirstLineOfDefinition(const Node* node);         // behind its declaration, if that stands elsewhere
Node* FindNodeForSourceLine(int line, Node* start);  // the node that a line of the generated source came from
// What Java wants the file of a class to be called: "Table" for "Table<K, V>".
std::string FileNameOfClass(const Node* type);
bool HasOwnLines(const Node* node);  // a part with a file for itself, which counts them from its first one
// Whose lines a source has: those of a part or a class that has the file for itself, else of all.
Node* FindTopOfSource(const Document& document, std::string_view file);

Node* GetFirstContentChild(const Node* node);
Node* GetContentChild(const Node* node, size_t index);
size_t GetContentSiblingIndex(const Node* node);
// How many items stand before it, counted from that earlier sibling on, if one is given.
int GetSiblingItemNumber(const Node* node, const Node* from = nullptr);
// The same of what texts and pages show as headings. Elements and parts in their place make nothing deeper.
int GetSiblingHeadingNumber(const Node* node, bool inPage, const Node* from = nullptr);
const Node* OwnerOfHeading(const Node* node);
std::optional<int> GetCheckedPercentage(const Node* node);  // none without items that can be checked
// Elements and parts around it don't count; with the option, nothing above its folder does.
int GetNodeOutputLevel(const Node* node);
