// Documents on their way to the disk. A file is written whole or not at all, and the old one stays until then.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "outline/document.h"

// Saves a document under its name, or asks for one. False after a message; it then still counts as modified.
bool SaveDocument(Document& document = MainDocument());
// With the side tree or the text that the user works in, if that has a file: nobody asks about it at the end. An empty
// outline takes a name when the user wants nothing but to save.
bool SaveWork(bool asksForName = false);
bool SaveIfPresave(const Document& document);  // when it has a "_presave" node and is modified; false: it failed

bool HoldsWhatWasSaved(const Document& document);  // its file, or what was read from it

// Another program, or another copy of this one, may have saved the document's file meanwhile. False: keep what is
// there.
bool ConfirmUnchanged(const Document& document);

// Writes the tree as a part file and notes it in the log; nothing else about the document changes. A hash of the bytes
// that were written, 0 after a message.
uint64_t SaveTreeToFile(const Document& document, const std::string& file);
void NoteSaved(Document& document, uint64_t bytes);  // its file holds these, which is what the tree holds

// Leaving it would lose something: it holds what its file doesn't, or that is gone. A copy that was opened holds work
// when it was changed, or when its outline was never saved after it.
bool HoldsUnsavedWork(const Document& document);
bool IsUnchangedCopy(const Document& document);  // one that is still there, for whoever opens it again

// The text as it stands, in the way that the program stores texts; makes missing folders. A part of an outline is for
// the same readers as that.
bool WriteStringToFile(const std::string& file, std::string_view text, const std::string& partOf = {});
// The same of one that is generated, and written anew whenever the document asks for it.
bool WriteGeneratedPart(const Document& document, const std::string& file, std::string_view text);
