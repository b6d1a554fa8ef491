#include "srcgen/file_comment.h"

#include <algorithm>

#include "base/text.h"
#include "srcgen/language_table.h"

// What has to stand above it: "#!/usr/bin/perl", "<?xml version="1.0"?>", "#VRML V2.0 utf8", "Attribute VB_Name = "A"".
static bool StandsFirst(std::string_view line) {
  return line.starts_with("Attribute VB_") || line.starts_with("#!") || line.starts_with("#VRML") ||
         line.starts_with("<?");
}

std::optional<FileComment> FindFileComment(std::string_view source, int language) {
  size_t at = 0;
  const auto line = [&] { return source.substr(at, source.find('\n', at) - at); };
  const auto next = [&] { at = std::min(at + line().size() + 1, source.size()); };
  if (source.starts_with("VERSION ")) at = std::min(source.find("\nAttribute VB_"), source.size() - 1) + 1;  // a class
  for (; StandsFirst(line()); next()) {
    if (line().starts_with("<?php")) language = kPHP2;
  }
  const LanguageTable& table = TableOf(language);
  const auto& [start, middle, end] = table.comment;
  const std::string_view first = line(), open = table.commentOut, close = table.commentOutEnd;
  FileComment found{.begin = at};
  next();
  if (!start.empty() && first.starts_with(open) && first.ends_with(close) &&
      first.size() > open.size() + close.size()) {
    found.text = first.substr(open.size(), first.size() - open.size() - close.size());
  } else if (start.empty() || first == start) {
    if (start.empty()) at = found.begin;
    std::string lines;
    for (; at < source.size() && line().starts_with(TrimRight(middle)) && (start.empty() || line() != end); next())
      lines.append(line().substr(std::min(middle.size(), line().size()))).append("\n");
    if (!start.empty() && line() != end) return std::nullopt;
    if (!start.empty()) next();
    found.text = TrimRight(lines);
  }
  found.end = at;
  return found.text.starts_with("File: ") ? std::optional(std::move(found)) : std::nullopt;
}
