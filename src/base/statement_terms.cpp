#include "base/statement_terms.h"

#include <algorithm>
#include <cctype>

#include "base/language_facts.h"
#include "base/source_scanner.h"
#include "base/text.h"

StatementTerms::StatementTerms(std::string_view source, int language) : source_(source), language_(language) {
  constexpr std::string_view kSigils = " $ @ @@ $# ";
  int depth = 0;
  bool isSigil = false;
  for (const SourceToken& token : ScanSource(source, language)) {
    if (token.isComment) continue;
    const std::string_view text = source.substr(token.begin, token.end - token.begin);
    const bool isClosing = text == ")" || text == "]" || text == "}";
    const size_t end = token.begin + TrimRight(text).size();  // a blank can tell what kind of name it is
    const bool isApart = terms_.empty() || token.begin > terms_.back().end;
    if (!terms_.empty() && (depth > 0 || (isSigil && !isApart))) {
      terms_.back().end = end;
    } else {
      terms_.push_back({token.begin, end});
    }
    depth += text == "(" || text == "[" || text == "{";
    depth -= isClosing && depth > 0;
    const bool isSpecial = isSigil && text == "^";  // "$^W"
    isSigil = (HasSigils(language) && (HasWord(kSigils, text) || (text == "%" && isApart) || isSpecial)) ||
              (IsJavaScriptLanguage(language) && text == "#");  // "#size"
  }
}

std::string_view StatementTerms::Between(size_t from, size_t to) const {
  to = std::min(to, Count());
  return from < to ? source_.substr(terms_[from].begin, terms_[to - 1].end - terms_[from].begin) : std::string_view();
}

size_t StatementTerms::Find(std::string_view words, size_t from) const {
  for (; from < Count(); ++from) {
    if (HasWord(words, (*this)[from])) return from;
  }
  return std::string_view::npos;
}

bool StatementTerms::EndsWith(std::string_view words) const {
  return Count() > 0 && HasWord(words, (*this)[Count() - 1]);
}

size_t StatementTerms::BehindAngles(size_t open) const {
  AngleDepth angles;
  for (size_t at = open; at < Count(); ++at) {
    if (angles.Behind((*this)[at]) <= 0) return at == open ? open : at + 1;
  }
  return Count();
}

size_t StatementTerms::EndOfCallee() const {
  // Which may begin a line. "MsgBox .Value" of Basic gives one of what "With" names.
  const std::string_view members = IsBasicLanguage(language_) ? "" : " . -> ?. ?-> ";
  size_t end = HasWord(" await new ", (*this)[0]) && HasGapBefore(1) ? 2 : 1;
  while (end < Count() && (!HasGapBefore(end) || HasWord(members, (*this)[end]))) ++end;
  return std::min(end, Count());
}

bool IsName(std::string_view term) {
  if (term.empty()) return false;
  const auto first = static_cast<unsigned char>(term[0]);
  return first >= 0x80 || std::isalpha(first) || first == '_' ||
         (Contains("$@%#", term.substr(0, 1)) && term.size() > 1);
}

bool IsGroup(std::string_view term, char open) { return term.size() > 1 && term[0] == open; }

std::string Inside(std::string_view group) {
  const size_t closing = std::string_view("([{").find(group[0]);
  const bool isOpen = group.ends_with('{') || group.back() != ")]}"[closing];
  return std::string(Trim(group.substr(1, group.size() - (isOpen ? 1 : 2))));
}

std::vector<std::string> ItemsOf(std::string_view list, int language) {
  std::vector<std::string> items;
  const StatementTerms terms(list, language);
  const bool hasTypes = (IsCOrCppLanguage | IsJavaLanguage)(language);
  AngleDepth angles;
  for (size_t at = 0, from = 0; at < terms.Count(); ++at) {
    const bool isComma = (!hasTypes || angles.Behind(terms[at]) == 0) && terms[at] == ",";
    if (!isComma && at + 1 < terms.Count()) continue;
    items.emplace_back(terms.Between(from, isComma ? at : at + 1));
    from = at + 1;
  }
  return items;
}
