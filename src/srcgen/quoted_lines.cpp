#include "srcgen/quoted_lines.h"

#include <cctype>

#include "base/languages.h"
#include "base/text.h"

namespace {

constexpr size_t npos = std::string_view::npos;

// How a text begins and ends. Without a line break in it, the end of its line ends it as well.
struct Quote {
  LanguageSet languages;
  std::string_view start, end;
  bool hasEscapes = true;
  bool goesOverLines = true;
};
constexpr LanguageSet kAny{~uint64_t{0}};
constexpr LanguageSet IsHashLanguage = IsPerlLanguage | IsRubyLanguage | IsPythonLanguage | IsPhpLanguage;
constexpr LanguageSet IsOpenQuoteLanguage =
    IsPerlLanguage | IsRubyLanguage | IsPhpLanguage | LanguageSet::Of(kSQL);  // any quotes can hold line breaks
constexpr LanguageSet IsSlashLanguage = IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage;

// The first that fits counts.
constexpr Quote kQuotes[] = {
    {IsPythonLanguage | IsJavaLanguage, "\"\"\"", "\"\"\""},
    {IsPythonLanguage, "'''", "'''"},
    {IsSlashLanguage, "/*", "*/", false, false},
    {IsSlashLanguage, "//", "\n", false, false},
    {IsHashLanguage, "#", "\n", false, false},
    {LanguageSet::Of(kSQL), "--", "\n", false, false},
    {IsCSharpLanguage, "@\"", "\"", false},
    {IsJavaScriptLanguage | IsPerlLanguage | IsRubyLanguage, "`", "`"},
    {IsOpenQuoteLanguage, "\"", "\""},
    {IsOpenQuoteLanguage, "'", "'"},
    {kAny, "\"", "\"", true, false},
    {kAny, "'", "'", true, false},
};

bool IsWordAt(std::string_view text, size_t at) {
  return at < text.size() && (std::isalnum(static_cast<unsigned char>(text[at])) || text[at] == '_');
}

// The word of "<<END", "<<-'END'" or "<<<END" at this place; its lines begin behind this one.
std::string HereWordAt(std::string_view text, size_t at, int language) {
  const std::string_view mark = IsPhpLanguage(language) ? "<<<" : "<<";
  if (!(IsPerlLanguage | IsRubyLanguage | IsPhpLanguage)(language) || !text.substr(at).starts_with(mark)) return {};
  at += mark.size();
  if (at < text.size() && Contains("-~", text.substr(at, 1))) ++at;
  const bool isQuoted = at < text.size() && Contains("\"'", text.substr(at, 1));
  at += isQuoted;
  size_t end = at;
  while (IsWordAt(text, end)) ++end;
  const bool isWord = end > at && (isQuoted || std::isupper(static_cast<unsigned char>(text[at])));
  return isWord ? std::string(text.substr(at, end - at)) : std::string();
}

// Where R"x(...)x" or q{...} ends when it begins here; npos: it doesn't.
size_t EndOfRawText(std::string_view text, size_t at, int language) {
  if (at > 0 && IsWordAt(text, at - 1)) return npos;
  const std::string_view rest = text.substr(at);
  if (IsCppLanguage(language) && rest.starts_with("R\"")) {
    const size_t open = rest.find('(');
    if (open == npos) return npos;
    const std::string end = ")" + std::string(rest.substr(2, open - 2)) + "\"";
    const size_t close = text.find(end, at + open);
    return close == npos ? text.size() : close + end.size();
  }
  size_t open = npos;
  for (const std::string_view word : {"qq", "q", "%q", "%Q"}) {
    const bool isOwn = word[0] == '%' ? IsRubyLanguage(language) : IsPerlLanguage(language);
    if (isOwn && rest.starts_with(word) && open == npos) open = word.size();
  }
  constexpr std::string_view kOpen = "({[<|/!", kClose = ")}]>|/!";
  const size_t kind = open < rest.size() ? kOpen.find(rest[open]) : npos;
  if (kind == npos) return npos;
  int depth = 0;
  for (size_t end = open; end < rest.size(); ++end) {
    if (rest[end] == '\\') {
      ++end;
    } else if (rest[end] == kClose[kind] && (kind < 4 ? --depth == 0 : end > open)) {
      return at + end + 1;
    } else if (rest[end] == kOpen[kind]) {
      ++depth;
    }
  }
  return text.size();
}

// Behind the text that begins here; the same place when none does.
size_t SkipText(std::string_view text, size_t at, int language) {
  if (const size_t end = EndOfRawText(text, at, language); end != npos) return end;
  for (const Quote& quote : kQuotes) {
    if (!quote.languages(language) || !text.substr(at).starts_with(quote.start)) continue;
    size_t end = at + quote.start.size();
    for (; end < text.size() && !text.substr(end).starts_with(quote.end); ++end) {
      if (quote.hasEscapes && text[end] == '\\') {
        ++end;
      } else if (text[end] == '\n' && !quote.goesOverLines) {
        return end;
      }
    }
    // The line break behind a remark belongs to the code.
    return std::min(text.size(), end + (quote.end == "\n" ? 0 : quote.end.size()));
  }
  return at;
}

}  // namespace

std::string EndHereDocument(std::string source, int language) {
  const size_t firstEnd = source.find('\n'), last = source.rfind('\n');
  if (firstEnd == npos || !(IsPerlLanguage | IsRubyLanguage)(language)) return source;
  std::string word;
  for (size_t at = 0; at < firstEnd && word.empty(); at = std::max(at + 1, SkipText(source, at, language))) {
    word = HereWordAt(source, at, language);
  }
  const size_t start = source.find_first_not_of(" \t", last + 1);
  if (word.empty() || start == npos || source.compare(start, word.size(), word) != 0) return source;
  const std::string rest = source.substr(start + word.size());
  if (rest.empty() || rest.find_first_not_of(")]};, ") != npos) return source;
  source.resize(start + word.size());
  return source[firstEnd - 1] == ';' ? source : source.insert(firstEnd, rest);
}

std::string IndentCode(std::string_view source, std::string_view indent, int language) {
  if (indent.empty() || !Contains(source, "\n")) return std::string(source);
  std::string result;
  std::string hereWord;  // of a document that begins with the next line
  for (size_t at = 0; at < source.size();) {
    if (source[at] == '\n' && !hereWord.empty()) {
      size_t end = at + 1;
      for (bool isLast = false; end < source.size() && !isLast;) {
        const std::string_view line = source.substr(end, source.find('\n', end) - end);
        isLast = Trim(line) == hereWord || Trim(line) == hereWord + ";";
        end += line.size() + !isLast;
      }
      end = std::min(end, source.size());
      result.append(source.substr(at, end - at));
      at = end;
      hereWord.clear();
    } else if (source[at] == '\n') {
      result.append("\n").append(indent);
      ++at;
    } else {
      if (std::string word = HereWordAt(source, at, language); !word.empty()) hereWord = std::move(word);
      const size_t end = std::max(at + 1, SkipText(source, at, language));
      result.append(source.substr(at, end - at));
      at = end;
    }
  }
  return result;
}
