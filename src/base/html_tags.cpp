#include "base/html_tags.h"

#include <algorithm>
#include <unordered_map>

#include "base/html_elements.h"
#include "base/html_text.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "base/words.h"

namespace {

constexpr size_t npos = std::string_view::npos;

bool IsNameChar(char c) { return IsPartOfName(c) || c == '-' || c == ':'; }
bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }

bool IsFlag(std::string_view attribute) {
  constexpr std::string_view kFlags =
      " allowfullscreen async autofocus autoplay checked compact controls declare default defer disabled "
      "hidden ismap loop multiple muted nohref noresize noshade nowrap open readonly required reversed "
      "selected ";
  return HasWord(kFlags, LowerCase(attribute));
}

class Scanner {
 public:
  Scanner(std::string_view text, size_t at, const TagText& tags) : text_(text), tags_(tags), at_(at) {}

  char Next() const { return at_ < text_.size() ? text_[at_] : '\0'; }
  bool Take(char c) { return Next() == c && ++at_; }
  size_t At() const { return at_; }
  std::string_view Name() { return While(IsNameChar); }
  bool Blanks() { return !While(IsBlank).empty(); }
  // Quoted, or up to a blank or the end of the tag.
  bool Value() {
    const char quote = Next();
    if (quote != '"' && quote != '\'')
      return !While([](char c) { return !IsBlank(c) && c != '>' && c != '<'; }).empty();
    const size_t end = BehindQuoted(tags_, at_);
    at_ = std::min(end, text_.size());
    return end != npos;
  }

 private:
  template <class Test>
  std::string_view While(const Test& test) {
    const size_t start = at_;
    while (at_ < text_.size() && test(text_[at_])) ++at_;
    return text_.substr(start, at_ - start);
  }

  std::string_view text_;
  const TagText& tags_;
  size_t at_;
};

// An address that runs what it holds, "javascript:...", however its letters are written.
bool IsAddressThatRuns(std::string_view attribute, std::string_view value) {
  constexpr std::string_view kAddresses = " action formaction href src xlink:href ";
  constexpr std::string_view kHarmless = " file ftp http https mailto tel ";
  if (!HasWord(kAddresses, LowerCase(attribute))) return false;
  std::string address = DecodeHtmlEntities(value);
  std::erase_if(address, [](char c) { return static_cast<unsigned char>(c) <= ' ' || c == '"' || c == '\''; });
  const size_t end = address.find_first_of("&:/?#");
  if (end == npos || Contains("/?#", address.substr(end, 1))) return false;
  return address[end] == '&' || !HasWord(kHarmless, LowerCase(address.substr(0, end)));
}

size_t FindTag(std::string_view text, const std::string& start, size_t from) {
  for (size_t at = FindNoCase(text, start, from); at != npos; at = FindNoCase(text, start, at + 1)) {
    const size_t end = at + start.size();
    if (end == text.size() || !IsNameChar(text[end])) return at;
  }
  return npos;
}

bool IsEntity(std::string_view text, size_t at) {
  size_t end = at + 1;
  if (end < text.size() && text[end] == '#') ++end;
  const size_t start = end;
  while (end < text.size() && isalnum(static_cast<unsigned char>(text[end]))) ++end;
  return end > start && end < text.size() && text[end] == ';';
}

// Finds the ends of the tags in a text, one after the other. Each mark is looked for once up to where it stands: a text
// can hold tens of thousands of "<%" and no end.
class TagEnds {
 public:
  TagEnds(std::string_view text, TagsIn place) : text_(text), isTitle_(place == TagsIn::Title) {}
  size_t Of(size_t at);

 private:
  struct Found {
    size_t from = npos, at = 0;
  };
  template <class Find>
  size_t Next(const std::string& mark, size_t from, const Find& find) {
    Found& found = found_[mark];
    if (from < found.from || from > found.at) found = {from, find(text_, mark, from)};
    return found.at;
  }
  size_t OfInstruction(size_t at);

  std::string_view text_;
  const TagText tags_ = text_;
  bool isTitle_;
  std::unordered_map<std::string, Found> found_;
};

// What no element is: "<!-- ... -->", "<?php ... ?>", "<% ... %>".
size_t TagEnds::OfInstruction(size_t at) {
  constexpr std::string_view kMarks[][2] = {{"<!--", "-->"}, {"<!", ">"}, {"<?", "?>"}, {"<%", "%>"}};
  for (const auto& [start, end] : kMarks) {
    if (!text_.substr(at).starts_with(start)) continue;
    const size_t found =
        Next(std::string(end), at + start.size(),
             [](std::string_view text, const std::string& mark, size_t from) { return text.find(mark, from); });
    return found == npos ? npos : found + end.size();
  }
  return npos;
}

// Also when its other half is missing, which another text can bring.
bool NamesTag(std::string_view text, size_t at) {
  const char next = at + 1 < text.size() ? text[at + 1] : ' ';
  const std::string_view name = Scanner(text, at + (next == '/' ? 2 : 1), text).Name();
  return Contains("!?%", {&next, 1}) || IsHtmlElement(name);
}

}  // namespace

bool IsElementOfPages(std::string_view name) { return IsHtmlElement(name) && !IsHtmlElement(name, HtmlTrait::Shape); }

size_t TagEnds::Of(size_t at) {
  if (const size_t end = OfInstruction(at); end != npos) return isTitle_ ? npos : end;
  Scanner tag(text_, at + 1, tags_);
  const bool isEnd = tag.Take('/');
  const std::string_view name = tag.Name();
  if (!IsHtmlElement(name) || (isTitle_ && IsHtmlElement(name, HtmlTrait::Active))) return npos;
  bool hasValue = false;
  while (tag.Blanks() && tag.Next() != '>' && tag.Next() != '/') {
    const std::string_view attribute = tag.Name();
    if (attribute.empty() || (isTitle_ && (StartsWithNoCase(attribute, "on") || EqualsNoCase(attribute, "srcdoc"))))
      return npos;
    if (tag.Take('=')) {
      const size_t value = tag.At();
      if (!tag.Value()) return npos;
      if (isTitle_ && IsAddressThatRuns(attribute, text_.substr(value, tag.At() - value))) return npos;
      hasValue = true;
    } else if (!IsFlag(attribute)) {
      return npos;
    }
  }
  tag.Take('/');
  if (!tag.Take('>')) return npos;
  const bool isWhole = hasValue || IsHtmlElement(name, HtmlTrait::Alone) ||
                       (isEnd ? Next("<" + std::string(name), 0, FindTag) < at
                              : Next("</" + std::string(name), tag.At(), FindTag) != npos);
  return isWhole ? tag.At() : npos;
}

size_t FindTagEnd(std::string_view text, size_t at, TagsIn place) { return TagEnds(text, place).Of(at); }

bool HoldsAttributes(std::string_view text, bool mayBeFlags) {
  const TagText tags(text);
  Scanner tag(text, 0, tags);
  bool hasValue = mayBeFlags;
  do {
    const std::string_view attribute = tag.Name();
    const bool isGiven = tag.Take('=');
    if (attribute.empty() || !(isGiven ? tag.Value() : IsFlag(attribute))) return false;
    hasValue = hasValue || isGiven;
  } while (tag.Blanks());
  return hasValue && tag.At() == text.size();
}

// Of a script that begins with this tag: its signs stay as they are.
static size_t BehindCode(std::string_view text, size_t tag, size_t end) {
  for (const std::string_view name : {"script", "style"}) {
    const std::string_view rest = text.substr(tag + 1);
    if (StartsWithNoCase(rest, name) && !IsNameChar(rest[name.size()]))
      return std::min(FindNoCase(text, "</" + std::string(name), end), text.size());
  }
  return end;
}

std::string EscapeText(std::string_view text, TagsIn place, EscapedSigns signs) {
  std::string result;
  TagEnds tags(text, place);
  for (size_t at = 0; at < text.size();) {
    const size_t next = std::min(text.find_first_of("&<", at), text.size());
    result += text.substr(at, next - at);
    if ((at = next) == text.size()) break;
    if (text[at] == '&') {
      result += signs.amp && !IsEntity(text, at) ? "&amp;" : "&";
      ++at;
    } else if (const size_t end = signs.lt ? tags.Of(at) : at + 1; end != npos) {
      const size_t behind = place == TagsIn::Text ? BehindCode(text, at, end) : end;
      result += text.substr(at, behind - at);
      at = behind;
    } else {
      result += "&lt;";
      ++at;
    }
  }
  return result;
}

std::string WithoutTags(std::string_view text, char lineBreak) {
  if (!Contains(text, "<")) return std::string(text);
  std::string result;
  std::ptrdiff_t breaks = 0;  // asked for since the last word; the text's own line breaks count
  bool isApart = false;
  const auto beginWord = [&] {
    const size_t last = result.find_last_not_of(" \t\n"), end = last == npos ? npos : last + 1;
    if (end == npos || (end < result.size() && lineBreak == ' ')) return;
    const std::ptrdiff_t missing = breaks - std::ranges::count(result.substr(end), '\n');
    if (breaks > 0 && lineBreak != ' ' && missing > 0) {
      result.erase(result.find_last_not_of(" \t") + 1);
      result.append(static_cast<size_t>(missing), lineBreak);
    } else if (end == result.size()) {
      result += ' ';
    }
  };
  TagEnds tags(text, TagsIn::Text);
  for (size_t at = 0; at < text.size();) {
    const size_t end = text[at] == '<' ? tags.Of(at) : npos;
    if (end != npos) {
      const std::string_view name = Scanner(text, at + (text.substr(at).starts_with("</") ? 2 : 1), text).Name();
      if (EqualsNoCase(name, "br")) {
        ++breaks;
      } else if (IsHtmlElement(name, HtmlTrait::Block)) {
        breaks = std::max(breaks, std::ptrdiff_t{1});
      }
      isApart = isApart || breaks > 0 || HasWord(" td th ", LowerCase(name));
      at = end;
      continue;
    }
    if (isApart && !IsBlank(text[at])) {
      beginWord();
      isApart = false;
      breaks = 0;
    }
    result += text[at++];
  }
  return result;
}

std::string EscapeTags(std::string_view text) {
  std::string result;
  for (size_t at = 0; at < text.size(); ++at) {
    if (text[at] == '<' && NamesTag(text, at)) {
      result += "&lt;";
    } else {
      result += text[at] == '&' && IsEntity(text, at) ? "&amp;" : std::string(1, text[at]);
    }
  }
  return result;
}
