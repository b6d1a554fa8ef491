// Nodes on the clipboard: outline text, as a part file holds it. Source that was copied elsewhere becomes rows as if it
// were typed.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/document.h"
#include "platform/toolkit.h"

// What was made of a document's nodes stays as trusted as they are, also in another copy of this program.
void CopyText(const Document& document, std::string_view text);
void CopyWords(std::string_view text);  // from the field or the text that has the keyboard
TextOrigins OriginsOfShown(const Control& control);
// For whoever makes nodes of it: the document is as trusted as what it takes in.
std::string TextToPaste(Document& document);
std::string LineToPaste();                   // into what the user types, who sees all but what a setting means
void NotePastedLine(std::string_view line);  // that has grown by more than a letter, in whatever way
void NotePasted(Document& document, std::string_view text);  // into the text of a row

// Where nodes stand: their outline, when it has a folder, and the folder of their page within that.
struct PageOfNodes {
  std::string outline, folder;
  bool operator==(const PageOfNodes&) const = default;
};
PageOfNodes PageOf(const Node* node);
void LeadOn(const std::vector<Node*>& nodes, const PageOfNodes& from);  // the names in those that came from there

void CopyNodes(const std::vector<Node*>& nodes, bool visibleOnly = false);
// Behind what is there already, at the same level, so that all of it can be pasted at once.
void AddNodesToClipboard(const std::vector<Node*>& nodes, bool withSubtrees = true);

// The topmost new nodes, folded as they were when they were copied; empty when there is nothing to paste.
std::vector<Node*> PasteNodes(Place place, Node* anchor);

// The same from one tree to another, past the clipboard.
std::vector<Node*> CopyNodesTo(Place place, Node* anchor, const std::vector<Node*>& nodes);

// Pastes source as the next lines of the program that is being typed behind the selected node, or below it. False:
// nobody types one there, or the clipboard holds none.
bool GoOnWithClipboard(Document& document, Place place = Place::After);

// While the user works in a text panel, the commands of the clipboard mean that one. False: it is the tree's turn.
bool RunInTextPanel(std::string_view memoItem);
