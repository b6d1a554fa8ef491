#include "base/same_source.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "base/html_elements.h"
#include "base/html_tags.h"
#include "base/language_facts.h"
#include "base/line_marks.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "base/words.h"

namespace {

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
  const auto isBehindBlock = [&] { return shown.empty() || shown.ends_with('\n'); };
  for (size_t at = 0; at < page.size();) {
    if (page.substr(at).starts_with("<?")) {  // whatever it shows
      shown += '?';
      at = EndOfPhp(page, at);
    } else if (page[at] == '<') {
      const bool hasAttributes = at + 1 < page.size() && std::isalpha(static_cast<unsigned char>(page[at + 1]));
      const size_t end = std::min(hasAttributes ? FindInTag(tags, ">", at + 1) : page.find('>', at), page.size() - 1);
      const std::string_view tag = page.substr(at + 1, end - at - 1);
      std::string_view name = tag.substr(tag.starts_with('/'));
      name = name.substr(0, name.find_first_of(" \t\r\n/"));
      const bool isInText = IsHtmlElement(name, HtmlTrait::Inline) && !EqualsNoCase(name, "br");
      if (!isInText && shown.ends_with(' ')) shown.pop_back();
      if (isInText || !isBehindBlock()) shown += isInText ? '<' : '\n';
      at = end + 1;
      const std::string element = LowerCase(tag.substr(0, tag.find_first_of(" \t\r\n")));
      if (HasWord(" script style ", element)) at = std::min(FindNoCase(page, "</" + element, at), page.size());
    } else if (Contains(" \t\r\n", page.substr(at, 1))) {
      if (!isBehindBlock() && !shown.ends_with(' ')) shown += ' ';
      ++at;
    } else {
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

void DropOptional(std::vector<std::string>& code, int language) {
  std::vector<std::string> kept;
  for (size_t at = 0; at < code.size(); ++at) {
    if (IsOptionalSign(code, at, kept.empty() ? "" : std::string_view(kept.back()), language)) continue;
    // "void" and "function" before the name of a method, with a "public" before them.
    const bool isOfMethod =
        HasMethodWord(language) && HasWord(" function void ", code[at]) && at + 2 < code.size() && code[at + 2] == "(";
    if (isOfMethod && !kept.empty() && kept.back() == "public") kept.pop_back();
    if (!isOfMethod) kept.push_back(std::move(code[at]));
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
  const bool isElement = !typed.empty() && typed.back() == ",";
  if (isElement) typed.pop_back();
  if (!written.empty() && HasWord(isElement ? " , ; " : " , ", written.back())) written.pop_back();
}

// The words and remarks of a page. Pages can be long, and copies of all their words would take more time than reading
// them.
struct PageWords {
  std::vector<std::string_view> code;
  std::string comment;

  PageWords(std::string_view page, int language) {
    const std::vector<SourceToken> tokens = ScanSource(page, language);
    // Around a single statement a script may have braces or not; its own lines are compared by the rules of its
    // language.
    const std::string_view optional = IsXmlLanguage(language) ? " ; " : " ; { } ";
    for (size_t at = 0; at < tokens.size(); ++at) {
      const std::string_view text = TextAt(page, tokens, at);
      if (tokens[at].isComment) {
        AddRemark(comment, text, language);
      } else if (!HasWord(optional, text) && !(text == "/" && TextAt(page, tokens, at + 1) == ">")) {
        code.push_back(text);
      }
    }
    code.erase(std::ranges::find(code, kNextWord), code.end());
    std::erase(comment, ' ');
  }
  bool operator==(const PageWords&) const = default;
};

}  // namespace

void DropEmptyParameters(std::vector<std::string>& code) {
  for (size_t at = 1; at + 2 < code.size(); ++at) {
    const bool isRoutine = HasWord(" function get sub ", LowerCase(code[at - 1]));
    if (isRoutine && code[at + 1] == "(" && code[at + 2] == ")")
      code.erase(code.begin() + ptrdiff_t(at) + 1, code.begin() + ptrdiff_t(at) + 3);
  }
}

bool SaysSame(std::string_view source, std::string_view typedLines, int language) {
  const auto textOf = [&](std::string_view text) {
    if (!IsMarkupLanguage(language)) return std::string(text);
    const std::string page = RestoreLineMarkWords(WithScriptsShown(text));
    const bool hasSigns = IsXmlLanguage(language) && Contains(page, "&");  // a lone one is written as "&amp;"
    return hasSigns ? EscapeText(page, TagsIn::Text, {.lt = false}) : page;
  };
  const std::string written = textOf(source), lines = textOf(typedLines);
  if ((IsXmlLanguage | LanguageSet::Of(kHTML))(language)) {
    if (PageWords(written, language) != PageWords(lines, language)) return false;
  } else {
    SourceTokens typed = TokensOf(lines, language), found = TokensOf(written, language);
    std::erase(typed.comment, ' ');
    std::erase(found.comment, ' ');
    DropSignOfElement(typed.code, found.code);
    if (typed.comment != found.comment) return false;
    if (Plain(std::move(typed.code), language) != Plain(std::move(found.code), language)) return false;
  }
  return !IsMarkupLanguage(language) || IsXmlLanguage(language) || ShownBlanks(lines) == ShownBlanks(written);
}

bool IsSlipOf(std::string_view line, std::string_view meant) {
  const std::string_view all = meant;
  const auto same = std::ranges::mismatch(line, meant).in1 - line.begin();
  line.remove_prefix(size_t(same)), meant.remove_prefix(size_t(same));
  while (!line.empty() && !meant.empty() && line.back() == meant.back()) line.remove_suffix(1), meant.remove_suffix(1);
  const bool isSwapped = line.size() == 2 && meant.size() == 2 && line[0] == meant[1] && line[1] == meant[0];
  const std::string_view word = line.empty() ? meant : line;
  const std::string_view behind = all.substr(size_t(meant.data() - all.data()) + meant.size(), 1);
  const bool isPart = word.starts_with(' ') && !behind.empty() && IsPartOfName(behind[0]);  // " loa" of "return loan"
  const bool isWord = (line.empty() || meant.empty()) && !isPart && Trim(word).size() + 1 == word.size() &&
                      std::ranges::all_of(Trim(word), IsPartOfName);
  return isSwapped || isWord || std::max(Trim(line).size(), Trim(meant).size()) <= 1;  // " {" is one sign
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

bool HoldsBody(std::string_view line, int language) {
  const std::vector<std::string> code = TokensOf(line, language).code;
  const auto opens = [](const std::string& before, const std::string& sign) {
    return sign == "{" && HasWord(" ) ] => -> else try finally do sub ", before);
  };
  return Contains(line, "}") && std::ranges::adjacent_find(code, opens) != code.end();
}
