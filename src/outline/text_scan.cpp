#include "outline/text_scan.h"

#include <algorithm>

#include "base/text.h"

namespace {

constexpr size_t npos = std::string_view::npos;

bool IsLetterOrDigit(char c) { return IsDigit(c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool IsOneOf(char c, std::string_view set) { return set.find(c) != npos; }

bool EndsInPointerMark(std::string_view type) {
  return type.size() > 2 && (type.ends_with(" *") || type.ends_with(" &"));
}

std::string ReplaceFirst(std::string_view text, size_t at, char replacement) {
  std::string result(text);
  if (at != npos) result[at] = replacement;
  return result;
}

}  // namespace

bool Quotes::Pass(size_t at) {
  const char c = text_[at];
  const bool isEscaped = at == escaped_;
  if (c == '\\' && !isEscaped) escaped_ = at + 1;
  if ((c != '"' && (c != '\'' || !apostrophes_)) || (IsOpen() && c != open_)) return false;
  if (areWords_ && !IsOpen() && at > 0 && IsDigit(text_[at - 1])) return false;  // 55"
  // "C:\" ends a text where backslashes are letters.
  if (isEscaped && (!IsOpen() || text_.find(c, at + 1) != npos)) return false;
  open_ = IsOpen() ? '\0' : c;
  return true;
}

size_t FindClosing(std::string_view text, size_t open) {
  constexpr std::string_view kPairs = "()[]{}<>";
  const size_t pair = open < text.size() ? kPairs.find(text[open]) : npos;
  if (pair == npos) return npos;
  const char opener = text[open], closer = kPairs[pair + 1];
  // An open quote would hide the bracket that closes: then quotes count as any other character.
  for (const bool quotes : {true, false}) {
    int depth = 0;
    Quotes quoted(text);
    for (size_t at = open; at < text.size(); ++at) {
      if (quotes && (quoted.Pass(at) || quoted.IsOpen())) continue;
      if (text[at] == opener) ++depth;
      if (text[at] == closer && --depth == 0) return at;
    }
  }
  return npos;
}

size_t BehindBracket(std::string_view text, size_t open) {
  return std::min(FindClosing(text, open), text.size() - 1) + 1;
}

size_t FindBracketAround(std::string_view text, size_t at) {
  std::vector<size_t> open;
  Quotes quotes(text);
  size_t quote = npos;  // the last one
  for (size_t each = 0; each < at; ++each) {
    if (quotes.Pass(each)) quote = each;
    if (quotes.IsOpen() || quote == each) continue;
    if (Contains("([{", text.substr(each, 1))) open.push_back(each);
    if (Contains(")]}", text.substr(each, 1)) && !open.empty()) open.pop_back();
  }
  const size_t begin = quote + 1;  // of a text that holds code: "{sum}"
  const size_t inner = quotes.IsOpen() ? FindBracketAround(text.substr(begin), at - begin) : npos;
  return inner != npos ? begin + inner : open.empty() ? npos : open.back();
}

bool TopLevelScan::Next() {
  for (; next_ < text_.size(); ++next_) {
    const size_t at = next_;
    const bool outside = !quotes_.IsOpen() && open_ == 0;
    if (!quotes_.Pass(at) && !quotes_.IsOpen() && nesting_ != kQuotes) Nest(at);
    if (outside) {
      at_ = at;
      ++next_;
      return true;
    }
  }
  return false;
}

void TopLevelScan::Nest(size_t at) {
  constexpr std::string_view kOpen = "({[<", kClose = ")}]>";
  const char c = text_[at];
  size_t kind = kOpen.find(c);
  const bool opens = kind != npos;
  if (!opens) kind = kClose.find(c);
  if (kind == npos || (kind == 2 && !countsSquareBrackets) || (kind == 3 && nesting_ == kStatements)) return;
  const bool escaped = escapesBrackets && at > 0 && text_[at - 1] == '\\';
  if (escaped && c != '>') return;
  if (opens) {
    const bool shift = c == '<' && ((at > 0 && text_[at - 1] == '<') || text_.substr(at + 1).starts_with('<'));
    if (shift) return;
    ++depth_[kind];
    ++open_;
  } else if (depth_[kind] > 0) {
    --depth_[kind];
    --open_;
  }
}

size_t PosOutsideQuotes(std::string_view token, std::string_view text, int language, TopLevelScan::Nesting nesting) {
  const size_t first = text.find(token);
  const bool isPlain = nesting == TopLevelScan::kQuotes;
  if (first == npos || (isPlain && text.substr(0, first).find_first_of("'\"") == npos)) return first;
  for (TopLevelScan scan(text, language, nesting); scan.Next();) {
    if (text.substr(scan.At()).starts_with(token)) return scan.At();
  }
  return npos;
}

size_t PosTopLevelSpace(std::string_view text, int language) {
  for (TopLevelScan scan(text, language); scan.Next();) {
    if (*scan == ' ') return scan.At();
  }
  return npos;
}

std::vector<std::string> SplitAtCommas(std::string_view list) {
  std::vector<std::string> items;
  size_t start = 0;
  const auto add = [&](size_t end) {
    if (const std::string_view item = Trim(list.substr(start, end - start)); !item.empty()) items.emplace_back(item);
    start = end + 1;
  };
  for (TopLevelScan scan(list, kNone); scan.Next();) {
    if (*scan == ',') add(scan.At());
  }
  add(list.size());
  return items;
}

size_t PosCompoundAssign(std::string_view text) {
  size_t first = npos;
  for (std::string_view sign : {"-=", "|=", "&=", "^=", "~=", "+=", "*=", "%=", "/=", ">>"}) {
    first = std::min(first, text.find(sign));
  }
  return first;
}

TypeAndName SplitTypeAndName(std::string_view text, int language, bool addSpace, bool keepBlank) {
  const size_t at = PosOutsideQuotes("  ", text, language);
  const std::string_view head = text.substr(0, at);
  TypeAndName result{std::string(head), {}, at != npos};
  const bool always = addSpace && at != 0 && !EndsInPointerMark(head);
  if (!head.empty() && (always || (result.found && NeedsSpaceAfter(head, language)))) result.head += ' ';
  if (result.found) {
    std::string_view tail = text.substr(at + 2);
    if (keepBlank || (!always && NeedsSpaceBefore(tail, language))) tail = text.substr(at + 1);
    result.tail = tail;
  }
  return result;
}

TypeAndName SplitAtDoubleSpace(std::string_view text) {
  const size_t at = PosDoubleSpaceOutsideQuotes(text);
  if (at == npos) return {std::string(text), {}, false};
  return {std::string(text.substr(0, at)), std::string(text.substr(at + 2)), true};
}

bool NeedsSpaceAfter(std::string_view text, int language) {
  if (text.empty()) return false;
  const char last = text.back();
  if (text.size() >= 2) {
    const char before = text[text.size() - 2];
    if (last == '*' && !IsOneOf(before, " -+")) return true;
    if (last == '=' || text.ends_with("=~")) return true;
    if ((last == '+' || last == '-') && before != last) return true;
  }
  if (text == "(<") return language == kLisp;
  return IsOneOf(last, "/|^><=,;") || IsLetterOrDigit(last) || (last == '.' && language == kPerl);
}

bool NeedsSpaceBefore(std::string_view text, int language) {
  if (text.empty()) return false;
  const char first = text.front();
  if (text.size() >= 2) {
    if (first == '=' || (text[1] == '=' && IsOneOf(first, "+-*/%&|^!:"))) return true;
    if (text.starts_with("<<") || text.starts_with(">>") || text.starts_with("!~") ||
        (first == '.' && language == kPerl))
      return true;
  }
  if (IsOneOf(first, "*/%-+&|<>\"'") || (first == '@' && language == kPerl)) {
    return !text.starts_with("++") && !text.starts_with("--") && !text.starts_with("->") && text != ">)";
  }
  return IsLetterOrDigit(first) || (first == '(' && language == kLisp);
}

std::string DotToUnderscore(std::string_view text) { return ReplaceFirst(text, PosCharOutsideQuotes('.', text), '_'); }

std::string UnderscoreFirstBlank(std::string_view text) {
  return ReplaceFirst(text, PosCharOutsideQuotes(' ', text), '_');
}

std::string CollapseSpaces(std::string_view text) {
  std::string result(text);
  result.erase(std::unique(result.begin(), result.end(), [](char a, char b) { return a == ' ' && b == ' '; }),
               result.end());
  return result;
}

std::string PluralOf(std::string_view word) {
  return std::string(word).append(CountChars(word) >= 2 && word.ends_with('s') ? "es" : "s");
}

std::string StripTrailingCrlfMarker(std::string_view text) {
  constexpr std::string_view kMarker = " CRLF";
  return std::string(EndsWithFirst(text, kMarker) ? text.substr(0, text.size() - kMarker.size()) : text);
}

bool HasBalancedBrackets(std::string_view text) {
  return std::count(text.begin(), text.end(), '[') == std::count(text.begin(), text.end(), ']');
}

size_t GetPadToIndentStop(size_t width, std::string_view indentUnit) {
  const size_t stop = 2 * indentUnit.size();
  return stop == 0 ? 0 : stop - width % stop;
}
