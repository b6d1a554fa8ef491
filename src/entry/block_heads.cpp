#include "entry/block_heads.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/surroundings.h"

Node* HeadOpenedBy(std::string_view line, LinePlace at) {
  constexpr KeywordSet kHeads{kwIf, kwElseIf, kwElse, kwFor,   kwForEach, kwWhile,
                              kwDo, kwSwitch, kwTry,  kwCatch, kwFinally};
  Node* const head = at.place == Place::After ? at.anchor : nullptr;
  if (line != "{" || !head || !head->Parent() || IsLeafNode(head) || HoldsSourceLines(head)) return nullptr;
  const bool awaitsLines = FindChild(head, IsEmptyPlaceholderNode);  // "function f()", typed without a block
  if (!awaitsLines && !HoldsDeclarations(head->Parent()) && !kHeads(KeywordOf(head))) return nullptr;
  const auto isLine = [](const Node* child) {
    return !HasArgumentOrTemplateSign(child) && !IsEmptyPlaceholderNode(child);
  };
  return FindChild(head, isLine) ? nullptr : head;
}

// "if a: b" has its block behind its colon, which is none of "a[1:2]" or "lambda: 1".
static bool HasColonOfHead(const std::vector<std::string>& code) {
  int brackets = 0, colons = 0;
  for (const std::string& token : code) {
    brackets += Contains("([{", token) - Contains(")]}", token);
    if (brackets == 0) colons += (token == ":") - (token == "lambda");
  }
  return colons > 0;
}

std::string_view MissingEndOfHead(std::string_view line, LinePlace at) {
  const int language = LanguageOfLine(at);
  const std::vector<std::string> code = TokensOf(line, language).code;
  if (code.empty() || !OpenBrackets(code).empty()) return {};
  const std::string &first = code[0], &last = code.back();
  if (language == kLSL) {  // in a function "state waiting" goes on there
    const bool isState = code.size() < 3 && HasWord(" default state ", first) && !at.Parent()->Parent();
    return isState && last != "{" ? " {" : "";
  }
  if (first == "default" && code.size() == 1 && (IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage)(language))
    return ":";
  if (IsPythonLanguage(language)) {
    constexpr std::string_view kHeads = " async class def elif else except finally for if try while with ";
    if (!HasWord(kHeads, first) || last == "\\" || HasColonOfHead(code)) return {};
    return first == "def" && code.size() == 2 ? "():" : ":";
  }
  if (IsPerlLanguage(language)) {
    const bool isLoop = HasWord(" elsif for foreach if unless until while ", first) && last == ")";
    return isLoop || last == "else" || (first == "sub" && code.size() == 2) ? " {" : "";
  }
  const auto isThen = [](const std::string& token) { return EqualsNoCase(token, "then"); };
  const bool isCondition = IsBasicLanguage(language) && HasWord(" elseif if ", LowerCase(first)) && code.size() > 1;
  return isCondition && last != "_" && std::ranges::none_of(code, isThen) ? " Then" : "";
}
