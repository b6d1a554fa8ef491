// The language of files, nodes and text panels, and what follows from it.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "outline/document.h"
#include "settings/settings.h"

class Memo;

int GetFileLanguage(std::string_view fileName);  // by its extension; kText for an unknown one
// The same for a part of a document: a header of C++ is C++, though its name doesn't say so.
int GetPartLanguage(std::string_view fileName, int documentLanguage);
int GetNodeHeadLanguage(const Node* node, int missing);

// What a node is written in, and what stands below it: the innermost part, style, script or note for a language around
// that says it, else its tree.
int GetNodeLanguage(const Node* node);
int LanguageBelow(const Node* node);
int GetMemoLanguage(const Memo* memo);
std::string GetMemoFileExt(const Memo* memo);
const std::string& GetMemoIndent(const Memo* memo);
const std::string& IndentOf(int language);  // of one level

std::string GetTextStyleCss(PageStyle style);  // its skin

// What a root's text says of its document: "File: doc.txt (Slide) (Decimal) (Blue)".
struct TitleKind {
  int language = kText;
  std::optional<PageStyle> pageStyle = {};
  std::string itemNumberStyle = {}, colourScheme = {};  // empty: it names none
  bool generatesSource = true;                          // no page style came last
};
TitleKind KindFromTitle(std::string_view rootText);

int GetCharsetIndex(std::string_view name);  // in Charsets; "default" for an unknown one

// "_cnote" and its kin: in a text, what stands below one is source of its language; in a program, a part that only that
// language takes.
struct LanguageNote {
  std::string_view name;
  int language;
  LanguageSet languages;  // that take it
};
const LanguageNote* FindLanguageNote(const Node* node);  // null when it is none
