// Titles that are changed in their place.
#pragma once

#include <string>
#include <string_view>

#include "outline/document.h"

// A line that was edited as the tree shows it becomes title and text of the node again. The root keeps its name.
void ApplyEditedTitle(Document& document, Node* node, std::string_view label);

bool IsEditingTitle(const Document& document);
std::string TitleWithoutNote(const Node* node);  // what is selected at first, so that another name keeps the note

// Selects the node and opens its title; the caret goes there.
void EditTitle(Document& document, Node* node, size_t caret = std::string_view::npos);

// The caret goes where a bar stands in the middle part, else behind it.
void SetTitleEditorText(Document& document, std::string_view before, std::string_view middle,
                        std::string_view after = {});

std::string SelectedInTitle(const Document& document);                 // empty while no title is edited
void TypeIntoTitle(const Document& document, std::string_view typed);  // over the selection
// What the commands of the clipboard do there. The hidden lines of a text go along with the mark that stands for them.
void CopyFromTitle(Document& document);
enum class TitleCut { Selection, SelectionOnly, ToEnd };  // SelectionOnly: past the clipboard
void CutFromTitle(Document& document, TitleCut cut);
void PasteIntoTitle(Document& document);
void LeaveTitle(Document& document);  // nothing has changed: what was cut of a text comes back
void ForgetTitleCut();                // the title was changed
