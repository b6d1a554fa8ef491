#include "entry/element_lines.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "base/html_text.h"
#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"

namespace {

using SourceLines = std::vector<SourceLine>;

size_t EndOfTag(std::string_view source, size_t start, int language) {
  const std::string_view rest = source.substr(start);
  if (IsPhpLanguage(language) && rest.starts_with("<?")) return EndOfPhp(source, start);
  for (const auto& [opening, closing] :
       {std::pair("<!--", "-->"), std::pair("<![CDATA[", "]]>"), std::pair("<?", "?>")}) {
    if (!rest.starts_with(opening)) continue;
    const size_t end = rest.find(closing);
    return end == rest.npos ? source.size() : start + end + std::string_view(closing).size();
  }
  char quote = 0;
  for (size_t at = start; at < source.size(); ++at) {
    const char c = source[at];
    if (quote) {
      if (c == quote) quote = 0;
    } else if (c == '"' || c == '\'') {
      quote = c;
    } else if (c == '>') {
      return at + 1;
    }
  }
  return source.size();
}

class ElementReader {
 public:
  ElementReader(std::string_view source, int language) : source_(source), language_(language) {}

  SourceLines Run() {
    for (size_t at = 0; at < source_.size();) {
      const size_t start = std::min(source_.find('<', at), source_.size());
      Add(at, start);
      if (start == source_.size()) break;
      at = EndOfTag(source_, start, language_);
      if (const size_t end = EndOfLayout(start, at)) {
        Keep(start, at = end);
        continue;
      }
      TakeTag(start, at);
      if (!script_.empty()) at = TakeScript(at);
    }
    for (; !open_.empty(); open_.pop_back()) EndBlock(source_.size());
    return std::move(lines_);
  }

 private:
  void Add(size_t begin, size_t end) {
    const std::string_view text = source_.substr(begin, end - begin);
    if (Trim(text).empty()) return;
    const size_t first = begin + (text.size() - TrimLeft(text).size());
    lines_.push_back({JoinLinesWithSpaces(Trim(text)), first, first + Trim(text).size()});
  }

  void Keep(size_t start, size_t end) {
    lines_.push_back({.text = std::string(source_.substr(start, end - start)), .begin = start, .end = end});
    lines_.back().isKept = true;
  }

  // Its end tag, behind those of elements with the same name in it.
  size_t FindEndOf(const std::string& name, size_t from) const {
    size_t close = FindNoCase(source_, "</" + name, from);
    for (size_t inner = FindNoCase(source_, "<" + name, from); inner < close && close < source_.size();
         inner = FindNoCase(source_, "<" + name, inner + 1)) {
      close = FindNoCase(source_, "</" + name, close + 1);
    }
    return close;
  }

  // Behind an element whose line breaks are shown; 0 for any other.
  size_t EndOfLayout(size_t start, size_t end) const {
    const std::string_view tag = source_.substr(start, end - start);
    for (const std::string name : {"pre", "textarea"}) {
      if (!StartsWithNoCase(tag, "<" + name) || !Contains(" \t\n>", tag.substr(name.size() + 1, 1))) continue;
      const size_t close = FindEndOf(name, end);
      if (close < source_.size() && Contains(source_.substr(end, close - end), "\n"))
        return EndOfTag(source_, close, language_);
    }
    return 0;
  }

  void TakeTag(size_t start, size_t end) {
    const std::string_view tag = source_.substr(start, end - start);
    if (tag.starts_with("</")) return Close(LowerCase(Trim(tag.substr(2, tag.size() - 3))), start, end);
    const bool isPhp = StartsWithNoCase(tag, "<?php") || tag.starts_with("<?\n") || tag.starts_with("<? ");
    if (isPhp && IsPhpLanguage(language_) && Contains(tag, "\n")) {
      const size_t word = StartsWithNoCase(tag, "<?php") ? 5 : 2, close = tag.ends_with("?>") ? 2 : 0;
      lines_.push_back({std::string(tag.substr(0, word)), start, start + word, true});
      AddLines(start + word, end - close, kPHP2);
      if (close > 0) lines_.push_back({"?>", end - close, end});
      EndBlock(end);
      return;
    }
    Add(start, end);
    constexpr std::string_view kEmpty = " area base br col embed hr img input link meta param source track wbr ";
    const std::string name = LowerCase(tag.substr(1, tag.find_first_of(" \t\r\n/>", 1) - 1));
    if (tag.starts_with("<!") || tag.starts_with("<?") || tag.ends_with("/>")) return;
    if (!IsXmlLanguage(language_) && HasWord(kEmpty, name)) return;
    lines_.back().opensBlock = true;
    open_.push_back(name);
    if (name == "script" || name == "style") script_ = name;
  }

  void EndBlock(size_t end) {
    SourceLine& line = lines_.back();
    line.ends.resize(size_t(line.endsBlocks++), line.end);
    line.ends.push_back(end);
  }

  void Close(const std::string& name, size_t start, size_t end) {
    const auto found = std::find(open_.rbegin(), open_.rend(), name);
    if (found == open_.rend()) return Keep(start, end);  // it ends nothing
    for (auto count = std::distance(open_.rbegin(), found) + 1; count > 0; --count) EndBlock(end);
    open_.erase(std::prev(found.base()), open_.end());
  }

  size_t TakeScript(size_t at) {
    const std::string name = std::exchange(script_, {});
    const size_t end = std::min(FindNoCase(source_, "</" + name, at), source_.size());
    AddLines(at, end, name == "style" ? kStyleSheet : kJavaScript);
    return end;
  }

  void AddLines(size_t begin, size_t end, int language) {
    for (SourceLine& line : SplitIntoLines(source_.substr(begin, end - begin), language)) {
      line.begin += begin;
      line.end += begin;
      line.language = language;
      lines_.push_back(std::move(line));
    }
  }

  const std::string_view source_;
  const int language_;
  std::vector<std::string> open_;  // elements
  std::string script_;             // the element whose lines come next
  SourceLines lines_;
};

}  // namespace

size_t FindEndOfPhp(std::string_view page, size_t start) {
  size_t end = page.find("?>", start);
  while (end != page.npos && TokensOf(page.substr(start, end - start), kPHP2).isOpen) end = page.find("?>", end + 2);
  return end;
}

size_t EndOfPhp(std::string_view page, size_t start) {
  const size_t end = FindEndOfPhp(page, start);
  return end == page.npos ? page.size() : end + 2;
}

SourceLines SplitIntoElements(std::string_view source, int language) { return ElementReader(source, language).Run(); }
