// The text of the selected node on its way to the text panel of its tree and, in the main tree, back.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree_context.h"

void ShowNodeText(TreeContext& context, const Node* node);

// The user or a command changed Memo1: its text belongs to the node selected now, until it is stored there.
void NoteTextEdit();
// Stores a pending edit. Every command that reads or leaves the node's text needs this first.
void CommitNodeTextEdit();
void ForgetNodeTextEdit();

// What the node's text becomes: its head, and the lines of the panel as its body.
std::string TextFromPanel(std::string_view head, std::string_view panelText);
