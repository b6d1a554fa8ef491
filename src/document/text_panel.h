// The text of the selected node on its way to the text panel of its tree and, in the main tree, back. A panel knows
// which node it shows: what is typed there belongs to that one, whatever is selected by then.
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

void ShowNodeText(Document& document, const Node* node);

// Shows again what changed behind the back of a panel: after each command, and after whatever else changes a tree.
void RefreshNodeTexts();

// The user or a command changed Memo1; then, that it was the user.
void NoteTextEdit();
void NoteTyping();
void NoteTextCaret();  // each node remembers where it stood
// Stores a pending edit. Whatever reads or leaves the node's text outside a command needs this first.
void CommitNodeTextEdit();
void ForgetNodeTextEdit();
void CommitEdits();  // that and a title whose editor is open: before saving, generating and closing

// Above the text panel: whether the node shown with its name is folded.
void ShowFoldMark();

// Memo1 can't be edited while it shows the name above the text.
void ToggleNodeNameInText(Document& document);

// What the node's text becomes: its head, and the lines of the panel as its body.
std::string TextFromPanel(std::string_view head, std::string_view panelText);
