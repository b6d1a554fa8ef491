// The beginning of the root's text: what the document is, then a line for each day on which it was changed.
//
//   File: demo.c
//   Date            Author        number of nodes
//   2026/3/7        Ada           12
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "outline/document.h"

struct HeaderStamp {
  std::string fileLine;  // empty: the old one stays
  std::string entry;
  bool modified = false;
  bool countsRenames = true;
  // Where the title block of an unnamed document still stands, the one of this document takes its place.
  std::string unnamedTitleBlock = {}, titleBlock = {};
};
// The body with its header brought up to date; nothing when it has no header.
std::optional<std::string> StampHeader(std::string_view body, const HeaderStamp& stamp);

std::string GetRevisionEntry(const Document& document);   // the line for today
std::string GetFileInfoHeader(const Document& document);  // of a document that had none

// Brings the header in the root's text up to date, or creates it. Without a source name the file line stays.
void StampRootFileHeader(Document& document, std::string_view sourceName);

void AddFileHeader(Document& document);                       // to a root without a body
bool HoldsHeaderAlone(const Document& document);              // or nothing: no work of a person
size_t HeaderLength(std::string_view body);                   // 0: there is none in front
std::string NotesWithoutHeader(const std::string& rootText);  // which each save writes anew
