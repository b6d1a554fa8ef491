#include "entry/words/block_heads.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/block_words.h"
#include "base/languages.h"
#include "base/modifiers.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_walk.h"
#include "outline/parts.h"

// "while", "for i", "await foreach"
static bool IsHeadOfBlock(const Node* node) {
  std::string_view name = node->rec.name;
  if (name.starts_with("await ")) name.remove_prefix(6);
  return IsBlockWord(name.substr(0, name.find(' ')), GetNodeLanguage(node));
}

Node* HeadOpenedBy(std::string_view line, LinePlace at) {
  const bool mayLackBrace = IsPerlLanguage(LanguageOfLine(at)) && IsBegun(at.anchor);  // "sub f"
  const bool isBehind =
      at.place == Place::After || (at.IsBelow() && (mayLackBrace || at.anchor->awaits != Awaits::Lines));
  Node* const head = isBehind ? at.anchor : nullptr;
  if (line != "{" || !head || !head->Parent() || IsLeafNode(head) || HoldsSourceLines(head)) return nullptr;
  const bool awaitsLines = FindChild(head, IsEmptyPlaceholderNode);  // "function f()", typed without a block
  const int language = GetNodeLanguage(head);                        // a rule can stand in any other
  const bool declares = IsStyleSheetLanguage(language) ||
                        (IsDeclaredBelow(head->Parent()) && !IsCalledAtTop("", head->Parent(), language));
  if (!awaitsLines && !declares && !mayLackBrace && !IsHeadOfBlock(head)) return nullptr;
  const auto isLine = [](const Node* child) {
    return !HasArgumentOrTemplateSign(child) && !IsEmptyPlaceholderNode(child);
  };
  return FindChild(head, isLine) ? nullptr : head;
}

// --- The sign that nobody typed behind the head of a block, which differs by the language

namespace {

using Code = std::vector<std::string>;

// "state waiting" at the top; in a function that changes the state.
std::string_view MissingBehindState(const Code& code, LinePlace at) {
  const bool isState = code.size() < 3 && HasWord(" default state ", code[0]) && !at.Parent()->Parent();
  return isState && code.back() != "{" ? " {" : "";
}

// "if a: b" has its block behind its colon, which is none of "a[1:2]" or "lambda: 1".
bool HasColonOfHead(const Code& code) {
  int brackets = 0, colons = 0;
  for (const std::string& token : code) {
    brackets = std::max(0, brackets + Contains("([{", token) - Contains(")]}", token));  // one may be a slip
    if (brackets == 0) colons += (token == ":") - (token == "lambda");
  }
  return colons > 0;
}

std::string_view MissingInPython(const Code& code) {
  const bool isHead =
      IsBlockWord(code[0], kPython) || IsModifier(code[0], kPython) || IsDeclaringWord(code[0], kPython);
  if (!isHead || code.back() == "\\" || HasColonOfHead(code)) return {};
  return code[0] == "def" && code.size() == 2 ? "():" : ":";
}

std::string_view MissingInPerl(const Code& code) {
  const bool isHead = IsBlockWord(code[0], kPerl) && code.back() == ")";
  return isHead || code.back() == "else" || (code[0] == "sub" && code.size() == 2) ? " {" : "";
}

std::string_view MissingInBasic(const Code& code) {
  const auto isThen = [](const std::string& token) { return EqualsNoCase(token, "then"); };
  const bool isCondition = HasWord(" elseif if ", LowerCase(code[0])) && code.size() > 1;
  return isCondition && code.back() != "_" && std::ranges::none_of(code, isThen) ? " Then" : "";
}

}  // namespace

std::string_view MissingEndOfHead(std::string_view line, LinePlace at) {
  const int language = LanguageOfLine(at);
  const Code code = TokensOf(line, language).code;
  if (code.empty() || !OpenBrackets(code).empty()) return {};
  if (language == kLSL) return MissingBehindState(code, at);
  if (IsPythonLanguage(language)) return MissingInPython(code);
  if (IsPerlLanguage(language)) return MissingInPerl(code);
  if (IsBasicLanguage(language)) return MissingInBasic(code);
  const bool hasLabels = (IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage)(language);
  return hasLabels && code.size() == 1 && code[0] == "default" ? ":" : "";
}
