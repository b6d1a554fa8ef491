// Titles that are changed in their place.
#pragma once

#include <string_view>

#include "outline/tree_context.h"

// A line that was edited as the tree shows it becomes title and text of the node again. The root keeps its name.
void ApplyEditedTitle(TreeContext& context, Node* node, std::string_view label);

bool IsEditingTitle(const TreeContext& context);

// Selects the node and opens its title; the caret goes there.
void EditTitle(TreeContext& context, Node* node, size_t caret = std::string_view::npos);

// The caret goes where a bar stands in the middle part, else behind it.
void SetTitleEditorText(TreeContext& context, std::string_view before, std::string_view middle,
                        std::string_view after = {});

std::string SelectedInTitle(const TreeContext& context);                 // empty while no title is edited
void TypeIntoTitle(const TreeContext& context, std::string_view typed);  // over the selection
// What the commands of the clipboard do there. The hidden lines of a text go along with the mark that stands for them.
void CopyFromTitle(TreeContext& context);
enum class TitleCut { Selection, SelectionOnly, ToEnd };  // SelectionOnly: past the clipboard
void CutFromTitle(TreeContext& context, TitleCut cut);
void PasteIntoTitle(TreeContext& context);
