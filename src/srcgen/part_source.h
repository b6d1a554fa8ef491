// Beside an outline that a document takes in there can lie a source: a copy of its rows, maybe of older ones, or what
// somebody wrote by hand, which stands in their place.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "srcgen/run.h"

// Writes what the rows of the outline say now and compares. A source that says the same was made of them, wherever that
// was, and so was one that was generated here. Any other is taken when it was changed last, when it was changed here,
// or when it has little to do with the rows.
using WriteRows = std::function<std::string(Document& outline)>;
SourceOfPart ChooseSource(const Document& whole, const std::string& source, const std::string& outline, Inclusions& all,
                          const WriteRows& write);

// Reads an outline for a document that takes it in, or leads to its page. False when it can't be read, or can be no
// part of itself.
bool ReadPart(const Document& whole, const std::string& outline, Inclusions& all,
              const std::function<void(Document& outline)>& use);

// The same for a part of a program, chosen once however often it is taken in.
SourceOfPart& ChooseOnce(const Document& whole, const std::string& source, const std::string& outline, Inclusions& all);
// What the page of an outline of texts says now. Nothing for one that somebody wrote, and for any other file.
std::optional<std::string> PageOfTexts(GenerationRun& run, const std::string& file);
// Writes such a page, and those below it into their files when that is asked for. Whoever writes pages sets this.
using WritesPage =
    std::function<std::string(Document& texts, const std::string& file, Inclusions& all, bool withFiles)>;
WritesPage& PageWriter();
