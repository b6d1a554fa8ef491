#include "base/query_words.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/languages.h"
#include "base/regex.h"
#include "base/source_tokens.h"
#include "base/text.h"

namespace {

// No statement begins with these,
constexpr std::string_view kClauses =
    " add and as asc between cascade collate cross default except exists filter from full group having in "
    "indexed inner intersect into is join left like limit modify natural not offset on or order outer over partition "
    "references restrict returning right then to union using where window ";
// and none ends with these.
constexpr std::string_view kOpen =
    " after and as before between by cross delete distinct do each else except explain for from full group having in "
    "inner insert instead intersect into join left like loop natural not of on or order repeat row select set table "
    "then to union using values when where with ";
// But these can: "set nocount on", "end loop", "insert into people default values".
constexpr std::string_view kWhole = " end pragma set ";
constexpr std::string_view kWholeEnds[] = {"default values", "then delete"};
constexpr std::string_view kOpenEnds[] = {"except all", "explain analyze", "intersect all", "query plan", "union all"};

// Behind "with a as (select 1)"
constexpr std::string_view kBehindWith = " delete insert merge replace select update values ";
constexpr std::string_view kNamed[] = {"as", "("};

// What could begin a statement is a part of one in these words,
constexpr std::string_view kPairs[] = {"do nothing", "do update",    "fetch first", "for each",  "for share",
                                       "for update", "when matched", "when not",    "with check"};
// and where that has none of them yet: "set age = 5" behind "update people".
struct Part {
  std::string_view statement, words;
};
constexpr Part kParts[] = {
    {" else if while ",
     " begin commit delete drop exec execute insert print raiserror return rollback select set throw update "},
    {" update ", " set "},
    {" insert replace ", " select set values with "},
    {" with ", kBehindWith},
};

bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }
std::string FirstWord(std::string_view text) {
  return LowerCase(text.substr(0, size_t(std::ranges::find_if_not(text, IsLetter) - text.begin())));
}
std::string LastWord(std::string_view text) {
  size_t begin = text.size();
  while (begin > 0 && IsLetter(text[begin - 1])) --begin;
  return LowerCase(text.substr(begin));
}

// The words and signs that stand in no brackets.
std::vector<std::string> OutsideBrackets(std::string_view query) {
  std::vector<std::string> code;
  int depth = 0;
  for (const std::string& token : TokensOf(query, kSQL).code) {
    depth -= token == ")";
    if (depth == 0) code.push_back(LowerCase(token));
    depth += token == "(";
  }
  return code;
}

bool IsPart(const std::string& word, std::string_view query) {
  std::vector<std::string> code = OutsideBrackets(query);
  // "create view v as with a as (select 1)" goes on as what follows "with a as (select 1)" does.
  const auto with = std::ranges::find(code, "with");
  if (std::search(with, code.end(), std::begin(kNamed), std::end(kNamed)) != code.end()) {
    const auto behind = std::find_if(with, code.end(), [](const auto& each) { return HasWord(kBehindWith, each); });
    code.erase(code.begin(), behind == code.end() ? with : behind);
  }
  const std::string verb = code.empty() ? "" : code[0];
  const auto isOne = [&](const Part& part) { return HasWord(part.statement, verb) && HasWord(part.words, word); };
  const auto* const part = std::ranges::find_if(kParts, isOne);
  const bool isChange = verb == "alter" && HasWord(" alter change drop rename set ", word);
  if (part == std::end(kParts) && !isChange) return false;
  if (isChange) return code.size() - 2 * size_t(std::ranges::count(code, ".")) == 3;  // "alter table people"
  return std::none_of(code.begin() + 1, code.end(), [&](const auto& each) { return HasWord(part->words, each); });
}

}  // namespace

bool IsClause(std::string_view word) { return HasWord(kClauses, LowerCase(word)); }

bool IsOpenQuery(std::string_view query) {
  const std::string_view sign = query.substr(std::max(query.size(), size_t{1}) - 1);
  const std::string first = FirstWord(query), last = LastWord(query);
  const auto endsWith = [&](std::string_view words) {
    return query.size() >= words.size() && EqualsNoCase(query.substr(query.size() - words.size()), words);
  };
  const bool isAlone = first.size() == query.size();
  const bool isWhole = !isAlone && (HasWord(kWhole, first) || std::ranges::any_of(kWholeEnds, endsWith));
  const bool isOpen = HasWord(kOpen, last) || std::ranges::any_of(kOpenEnds, endsWith) ||
                      (last == "begin" && !isAlone);  // alone it begins a transaction
  const bool endsWithSign = Contains(",(=+-/<>|.", sign) && !query.ends_with("*/");
  return !query.empty() && (endsWithSign || (isOpen && !isWhole));
}

bool GoesOnWithQuery(std::string_view query, std::string_view next) {
  query = Trim(query), next = Trim(next);
  if (query.empty() || next.empty() || query.ends_with(';')) return false;
  const std::string word = FirstWord(next);
  const auto begins = [&](std::string_view pair) { return StartsWithNoCase(next, pair); };
  return IsClause(word) || Contains(",)=<>|", next.substr(0, 1)) || std::ranges::any_of(kPairs, begins) ||
         IsOpenQuery(query) || IsPart(word, query);
}

bool CreatesTable(std::string_view query) {
  static const Regex head("^create\\s+((global|local|or\\s+replace|temp|temporary|unlogged)\\s+)*table\\s",
                          Case::Ignore);
  return head.Find(query).start == 0;
}

bool BeginsQuery(std::string_view line) {
  static const Regex head("^(create|select|insert\\s+into|delete\\s+from|(alter|drop)\\s+(index|table|trigger|view)|"
                          "update\\s+\\S+\\s+set)\\s",
                          Case::Ignore);
  return head.Find(line).start == 0;
}
