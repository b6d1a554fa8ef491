#include "base/same_source.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "base/block_words.h"
#include "base/html_elements.h"
#include "base/html_tags.h"
#include "base/keywords.h"
#include "base/language_facts.h"
#include "base/line_marks.h"
#include "base/modifiers.h"
#include "base/query_words.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "base/words.h"

namespace {

// A lone "&" is written as data files need it.
std::string WithNamedSigns(std::string_view markup) {
  return Contains(markup, "&") ? EscapeText(markup, TagsIn::Text, {.amp = true, .lt = false}) : std::string(markup);
}

// Pages hide their scripts from old browsers: "<script>", "<!--", their lines, "//-->".
std::string WithScriptsShown(std::string_view source) {
  std::string page = ReplaceAll(source, "//-->", "");
  for (size_t at = 0; (at = page.find(">\n<!--\n", at)) != page.npos; ++at) {
    const std::string_view tag = std::string_view(page).substr(page.rfind('<', at) + 1);
    if (StartsWithNoCase(tag, "script") || StartsWithNoCase(tag, "style")) page.erase(at + 1, 5);
  }
  return page;
}

// A page without the blanks that nobody sees: those beside a block, and all but one of several.
std::string ShownBlanks(std::string_view page) {
  std::string shown;
  const TagText tags(page);
  bool isBehindBlock = true;
  for (size_t at = 0; at < page.size();) {
    if (page.substr(at).starts_with("<?")) {  // whatever it shows
      shown += '?';
      isBehindBlock = false;
      at = EndOfPhp(page, at);
    } else if (page[at] == '<') {
      const bool hasAttributes = at + 1 < page.size() && std::isalpha(static_cast<unsigned char>(page[at + 1]));
      const size_t end = std::min(hasAttributes ? FindInTag(tags, ">", at + 1) : page.find('>', at), page.size() - 1);
      const std::string_view tag = page.substr(at + 1, end - at - 1);
      std::string_view name = tag.substr(tag.starts_with('/'));
      name = name.substr(0, name.find_first_of(" \t\r\n/"));
      isBehindBlock = !IsHtmlElement(name, HtmlTrait::Inline) || EqualsNoCase(name, "br");
      if (isBehindBlock && shown.ends_with(' ')) shown.pop_back();
      if (!isBehindBlock) shown += '<';
      if (isBehindBlock && !shown.ends_with('|')) shown += '|';
      at = end + 1;
      const std::string element = LowerCase(tag.substr(0, tag.find_first_of(" \t\r\n")));
      if (HasWord(" script style ", element)) at = std::min(FindNoCase(page, "</" + element, at), page.size());
    } else if (Contains(" \t\r\n", page.substr(at, 1))) {
      if (!isBehindBlock && !shown.ends_with(' ')) shown += ' ';
      ++at;
    } else {
      isBehindBlock = false;
      shown += page[at++];
    }
  }
  return std::string(Trim(shown));
}

// The ";" where a language has none or needs none; the "/" of "<br />"; the "," behind the last column or constant, and
// any of a scene.
bool IsOptionalSign(const std::vector<std::string>& code, size_t at, std::string_view before, int language) {
  const auto behind = [&](size_t by) { return at + by < code.size() ? std::string_view(code[at + by]) : ""; };
  if (code[at] == "/") return IsMarkupLanguage(language) && behind(1) == ">";
  if (code[at] == ",")
    return IsVrmlLanguage(language) || behind(1) == (language == kSQL ? ")" : IsCOrCppLanguage(language) ? "}" : " ");
  if (code[at] != ";") return false;
  if (IsPhpLanguage(language) ? behind(1) == "?" && behind(2) == ">" : NeedsNoEndSign(language)) return true;
  if (language == kSQL && EqualsNoCase(before, "end")) return true;
  const bool mayGoOn = HasWord(" ( [ + - * / . , ", behind(1));
  return before == "}" && (IsCSharpLanguage(language) || (IsJavaScriptLanguage(language) && !mayGoOn));
}

// "void" and "function" before the name of a method, with a "public" before them.
bool BeginsMethod(const std::vector<std::string>& code, size_t at, int language) {
  return HasMethodWord(language) && HasWord(" function void ", code[at]) && at + 2 < code.size() && code[at + 2] == "(";
}

void DropOptional(std::vector<std::string>& code, int language) {
  std::vector<std::string> kept;
  for (size_t at = 0; at < code.size(); ++at) {
    if (IsOptionalSign(code, at, kept.empty() ? "" : std::string_view(kept.back()), language)) continue;
    if (!BeginsMethod(code, at, language)) {
      kept.push_back(std::move(code[at]));
    } else if (!kept.empty() && kept.back() == "public") {
      kept.pop_back();
    }
  }
  code = std::move(kept);
}

// The code without what can be written in two ways, so that two sources can be compared.
std::vector<std::string> Plain(std::vector<std::string> code, int language) {
  if (IsBasicLanguage(language)) DropEmptyParameters(code);
  if (AllowsSingleStatement(language)) code = WithBraces(code, language);  // as a single statement gets them
  DropOptional(code, language);
  code.erase(std::ranges::find(code, kNextWord), code.end());
  return code;
}

// What stands around an element sets its sign: "RED," is the last constant of Java as "RED;".
void DropSignOfElement(std::vector<std::string>& typed, std::vector<std::string>& written) {
  const auto endsWith = [](const std::vector<std::string>& code, std::string_view signs) {
    return !code.empty() && HasWord(signs, code.back());
  };
  const bool isElement = endsWith(typed, " , ");
  if (isElement) typed.pop_back();
  if (endsWith(written, isElement ? " , ; " : " , ")) written.pop_back();
}

// What a page says, token by token where it stands: pages can be long, and copies of all their words would take more
// time than reading them.
class PageTokens {
 public:
  PageTokens(std::string_view page, int language)
      : page_(RestoreLineMarkWords(std::string(page))), language_(language), tokens_(ScanSource(page_, language)) {}

  std::string_view Next() {  // empty behind the last one
    while (at_ < tokens_.size()) {
      const SourceToken& token = tokens_[at_++];
      const std::string_view text = TextOf(token);
      if (token.isComment) AddRemark(comment, text, language_);
      isOver_ = isOver_ || text == kNextWord;
      // Around a single statement a script may have braces or not; its own lines are compared by the rules of its
      // language.
      const bool isOptional = HasWord(IsXmlLanguage(language_) ? " ; " : " ; { } ", text) ||
                              (text == "/" && at_ < tokens_.size() && TextOf(tokens_[at_]) == ">");
      if (!token.isComment && !isOver_ && !isOptional) return text;
    }
    return {};
  }
  std::string comment;  // of those that were passed

 private:
  std::string_view TextOf(const SourceToken& token) const {
    return std::string_view(page_).substr(token.begin, token.end - token.begin);
  }

  const std::string page_;
  const int language_;
  const std::vector<SourceToken> tokens_;
  size_t at_ = 0;
  bool isOver_ = false;
};

bool HaveSameTokens(std::string_view written, std::string_view typed, int language) {
  PageTokens a(written, language), b(typed, language);
  for (std::string_view token = a.Next(); token == b.Next(); token = a.Next()) {
    if (!token.empty()) continue;
    std::erase(a.comment, ' ');
    std::erase(b.comment, ' ');
    return a.comment == b.comment;
  }
  return false;
}

}  // namespace

void DropEmptyParameters(std::vector<std::string>& code) {
  for (size_t at = 1; at + 2 < code.size(); ++at) {
    const bool isRoutine = HasWord(" function get sub ", LowerCase(code[at - 1]));
    if (isRoutine && code[at + 1] == "(" && code[at + 2] == ")")
      code.erase(code.begin() + ptrdiff_t(at) + 1, code.begin() + ptrdiff_t(at) + 3);
  }
}

bool SaysSame(std::string_view source, std::string_view typedLines, int language) {
  const bool isPage = IsMarkupLanguage(language);
  const std::string written = isPage ? WithScriptsShown(source) : std::string(source);
  const std::string lines = isPage ? WithScriptsShown(typedLines) : std::string(typedLines);
  if (IsXmlLanguage(language)) return HaveSameTokens(WithNamedSigns(written), WithNamedSigns(lines), language);
  if (language == kHTML) return HaveSameTokens(written, lines, language) && ShownBlanks(lines) == ShownBlanks(written);
  SourceTokens typed = TokensOf(lines, language), found = TokensOf(written, language);
  std::erase(typed.comment, ' ');
  std::erase(found.comment, ' ');
  DropSignOfElement(typed.code, found.code);
  if (typed.comment != found.comment ||
      Plain(std::move(typed.code), language) != Plain(std::move(found.code), language))
    return false;
  return !IsMarkupLanguage(language) || IsXmlLanguage(language) || ShownBlanks(lines) == ShownBlanks(written);
}

// Not "if", "const" or "+"
static bool IsNameOrValue(const std::string& token, int language) {
  const std::string word = (IsBasicLanguage | LanguageSet::Of(kSQL))(language) ? LowerCase(token) : token;
  const bool isWord = ClassifyKeyword(word, language) != kNoKeyword || IsReservedWord(word, language) ||
                      IsBlockWord(word, language) || (language == kSQL && IsClause(word)) ||
                      (IsBasicLanguage(language) && IsAccessorWord(word, language));
  return !isWord && (IsPartOfName(token[0]) || HasWord(" \" ' ` ", token.substr(0, 1)));
}

std::multiset<std::string> SignsOf(std::string_view source, int language) {
  std::multiset<std::string> signs;
  std::string_view before;
  for (const std::string& token : TokensOf(source, language).code) {
    const bool isWord = IsModifier(token, language) || IsBuiltinTypeName(token, language) ||
                        IsDeclaringWord(token, language) || IsBlockWord(token, language) || before == "#" ||
                        (before == "?" && IsMarkupLanguage(language));  // "<?php"
    const bool isMember = before == "." && IsPartOfName(token[0]);      // "module.export"
    if (!isMember && (isWord || (!IsNameOrValue(token, language) && token != ","))) signs.insert(token);
    before = token;
  }
  return signs;
}

size_t EndOfMistyped(std::string_view line, std::string_view source) {
  const auto pass = [](std::string_view text, size_t at) {
    return std::min(text.find_first_not_of(" \n", at), text.size());
  };
  // Goes on in both for as long as they say the same; at the end of the line "place" is the one behind it.
  const auto agree = [&](size_t& at, size_t& place) {
    for (size_t next = place; (at = pass(line, at)) < line.size(); place = next = next + 1, ++at) {
      next = pass(source, next);
      if (next == source.size() || line[at] != source[next]) return place = next, false;
    }
    return true;
  };
  size_t at = 0, place = 0;
  if (agree(at, place)) return place;
  const size_t next = pass(line, at + 1), behind = pass(source, place + 1);
  const bool isSwapped =
      next < line.size() && behind < source.size() && line[at] == source[behind] && line[next] == source[place];
  std::vector<std::pair<size_t, size_t>> ways;  // two are swapped, one is missing, one too many
  if (isSwapped) ways.emplace_back(next + 1, behind + 1);
  ways.emplace_back(at, behind);
  if (next < line.size()) ways.emplace_back(next, place);  // "case 1: {" opens what "case 1:" doesn't
  for (auto& [letter, end] : ways) {
    if (agree(letter, end)) return end;
  }
  return source.npos;
}

bool MatchesBrackets(const std::vector<std::string>& code) {
  constexpr std::string_view kOpening = "([{", kClosing = ")]}";
  std::string open;
  for (const std::string& token : code) {
    if (Contains(kOpening, token)) open += kClosing[kOpening.find(token)];
    if (!Contains(kClosing, token)) continue;
    if (!open.ends_with(token)) return false;
    open.pop_back();
  }
  return true;
}

// "functon" for "function", "fo" for "for"
static bool IsSlipOf(const std::string& word, const std::string& meant) {
  return word != meant && EndOfMistyped(word + ";", meant + ";") == meant.size() + 1;
}

bool IsMistyped(std::string_view line, std::string_view former, int language) {
  const std::vector<std::string> code = TokensOf(line, language).code, before = TokensOf(former, language).code;
  if (code.empty() || before.empty()) return false;
  if (MatchesBrackets(before) && !MatchesBrackets(code)) return true;
  if (IsRubyLanguage(language) && code.back() == "|" && !OpensBlock(code, language)) return true;  // "all.each |one|"
  // "if (a {" lacks one, but not "freeze({"
  const size_t open = OpenBrackets(code).size();
  const bool isMore = open > OpenBrackets(before).size(), isHead = IsBlockWord(code[0], language);
  const std::string& last = code.back();
  const std::string& inner = code[code.size() < 2 ? 0 : code.size() - 2];
  const bool isValue = inner == "(" ? !HasOwnTypes(language) || std::ranges::count(code, "=") > 0
                                    : HasWord(" [ { , => -> ) ] : ? ", inner);
  const bool isHeadWithin = last == "{" && open > 1 && !isValue && (isMore || isHead);
  if (isHeadWithin || (isMore && last == before.back() && (last == ":" || (last == "{" && inner == ")" && isHead))))
    return true;
  const auto lacks = [&](char quote) {
    const ptrdiff_t quotes = std::ranges::count(line, quote);
    return quotes % 2 != 0 && quotes < std::ranges::count(former, quote);
  };
  if (lacks('"') || lacks('\'')) return true;
  const std::multiset<std::string> has = SignsOf(line, language), had = SignsOf(former, language);
  return std::ranges::any_of(had, [&](const std::string& sign) {
    const auto isMeant = [&](const std::string& word) {
      return !had.contains(word) && !IsBuiltinTypeName(word, language) && IsSlipOf(word, sign);
    };
    return IsPartOfName(sign[0]) && !has.contains(sign) && std::ranges::any_of(code, isMeant);
  });
}

// A name or a value is "a", and the signs of a kind of operator are one.
static std::string ShapeOf(const std::string& token, int language) {
  constexpr std::string_view kAlike[] = {" && || and or ", " + - ", " * / % ", " == != === !== <= >= "};
  if (IsNameOrValue(token, language) || IsConstantValue(token, language)) return "a";
  const auto* const alike =
      std::ranges::find_if(kAlike, [&](std::string_view signs) { return HasWord(signs, LowerCase(token)); });
  return alike == std::end(kAlike) ? token : std::string(*alike);
}

namespace {

// How much a line differs from what was read of a source so far.
class Differences {
 public:
  static constexpr size_t kMissing = 3, kReplaced = 2;  // another name; a text for a name and another sign count anew

  Differences(const std::vector<std::string>& line, int language) : language_(language) {
    for (const std::string& token : line) line_.push_back(SignOf(token));
    for (size_t at = 0; at <= line.size(); ++at) upTo_.push_back(kMissing * at);
  }
  void Read(const std::string& token) {
    const Sign sign = SignOf(token);
    size_t before = std::exchange(upTo_[0], upTo_[0] + kMissing);
    for (size_t at = 0; at < line_.size(); ++at) {
      const Sign& own = line_[at];
      const int others = (own.text != sign.text) + (own.isText != sign.isText) + (own.shape != sign.shape);
      const size_t replaced = before + kReplaced * size_t(others);
      before = upTo_[at + 1];
      upTo_[at + 1] = std::min({replaced, before + kMissing, upTo_[at] + kMissing});
    }
  }
  size_t Count() const { return upTo_.back(); }

 private:
  struct Sign {
    std::string text, shape;
    bool isText;
  };
  Sign SignOf(const std::string& token) const {
    return {token, ShapeOf(token, language_), Contains("\"'", token.substr(0, 1))};
  }

  const int language_;
  std::vector<Sign> line_;
  std::vector<size_t> upTo_;  // of each beginning of the line
};

}  // namespace

size_t EndOfLineLike(std::string_view typed, const std::optional<std::string>& open, std::string_view source,
                     int language, bool isStatement) {
  const std::vector<std::string> code = TokensOf(typed, language).code;
  const std::string ending = code.empty() ? "" : ShapeOf(code.back(), language),
                    last = !code.empty() && Contains("([{:", code.back()) ? code.back() : "";
  const bool isList = ending == ",";
  const auto awaitsValue = [](const std::string& sign) {
    return !IsPartOfName(sign[0]) && !HasWord(" ) ] } > # ", sign);
  };
  const bool isFormula = !isStatement && !IsMarkupLanguage(language) && last.empty() && !code.empty() &&
                         !HasWord(" , ; ", ending) &&
                         ((!open->empty() && !Contains(*open, "{")) ||  // not "{ return x"
                          awaitsValue(ending));                         // not "SELECT name"
  Differences differences(code, language);
  size_t fewest = source.npos, end = source.npos;
  bool wasBroken = false;
  std::string still;
  const std::vector<SourceToken> tokens = ScanSource(source, language);
  for (auto token = tokens.begin(); token != tokens.end(); ++token) {
    if (token->isComment) continue;
    const std::string text(source.substr(token->begin, token->end - token->begin)), alike = ShapeOf(text, language);
    differences.Read(text);
    still = OpenBrackets({text}, std::move(still));
    const auto next = std::next(token);
    const bool hasRemark = next != tokens.end() && next->isComment && source.find('\n', token->end) == next->end;
    const size_t behind = hasRemark ? next->end : token->end;
    const std::string_view rest = source.substr(behind);
    const bool mayEnd = !isStatement || (!open && !last.empty()) || rest.empty() || rest[0] == '\n' ||
                        (rest.starts_with(" {") && (alike == ending || (alike == ">" && ending == ")")));
    const bool isOpening = Contains("([{", text),
               hasMore = next != tokens.end() && !Contains(")]}", source.substr(next->begin, 1));
    // "f(a," goes on behind "g(" or "g(b,", but not with ")"; "a + 1 +" behind "a +", not "a + b" or the "b" of "b.c"
    const bool isPart = !rest.empty() && Contains(".[(-:", rest.substr(0, 1));
    const bool endsAlike = !last.empty() ? text == last
                           : isFormula   ? awaitsValue(alike) == awaitsValue(ending) && !isPart
                                         : !isList || still.empty() || isOpening || text == ",";
    if ((open && still != *open) || !mayEnd || !endsAlike) continue;
    if (isFormula && source.find('\n') == behind && !Trim(rest).empty()) return behind;  // as somebody laid it out
    if (open && isOpening && hasMore && !isFormula && Contains(" \n", rest.substr(0, 1))) {
      std::vector<std::string> first = {text};  // up to a name or value
      for (auto each = next; each != tokens.end() && (first.size() < 2 || ShapeOf(first.back(), language) != "a");
           ++each)
        first.emplace_back(source.substr(each->begin, each->end - each->begin));
      // "g( b, c)" was broken there: "f(a," isn't its "b". Only another "{" can be more like the end of "f({ a }, {".
      const bool isBroken = !wasBroken && std::ranges::search(code, first).empty();
      if (isBroken && last.empty()) return behind;
      if (isBroken) fewest = source.npos;
      wasBroken = wasBroken || isBroken;
    }
    const bool isOther = isFormula && awaitsValue(alike) && alike != ending,  // "if (" for "if (a &&"
        isEmpty = isOpening && next != tokens.end() && !hasMore;              // the "{" of "({}) => {"
    const size_t found = differences.Count() + 2 * Differences::kMissing * (isOther || isEmpty);
    if (found >= fewest) continue;
    fewest = found;
    end = behind;
  }
  const bool saysAll =
      !last.empty() && differences.Count() < fewest;  // "a[0] = [" over "a[0] = 1" begins behind no "a["
  return saysAll ? source.npos : end;
}

bool HoldsBody(std::string_view line, int language) {
  const std::vector<std::string> code = TokensOf(line, language).code;
  const auto opens = [](const std::string& before, const std::string& sign) {
    return sign == "{" && HasWord(" ) ] => -> else try finally do sub ", before);
  };
  return Contains(line, "}") && std::ranges::adjacent_find(code, opens) != code.end();
}
