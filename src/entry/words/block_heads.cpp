#include "entry/words/block_heads.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/block_words.h"
#include "base/languages.h"
#include "base/modifiers.h"
#include "base/source_tokens.h"
#include "base/statement_terms.h"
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

std::string_view MissingEndOfHead(std::string_view line, LinePlace at) {
  const int language = LanguageOfLine(at);
  std::vector<std::string> code = TokensOf(line, language).code;
  const bool mayHaveBrace = IsPythonLanguage(language) && code.size() > 1 && code.back() == "{";
  if (mayHaveBrace && !HasWord(" != == and elif if in is not or while ", code[code.size() - 2]))
    code.pop_back();  // "if a {" as in other languages
  if (code.empty() || !OpenBrackets(code).empty()) return {};
  const std::string &first = code.front(), &last = code.back();
  if (language == kLSL) {  // "state waiting" at the top; in a function that changes the state
    const bool isState = code.size() < 3 && HasWord(" default state ", first) && !at.Parent()->Parent();
    return isState && last != "{" ? " {" : "";
  }
  if (IsPythonLanguage(language)) {
    const bool isHead = IsBlockWord(first, language) || IsModifier(first, language) || IsDeclaringWord(first, language);
    const bool hasColon = StatementTerms(line, language).Find(" : ") != line.npos;  // "if a: b", but not "if a[1:2]"
    if (!isHead || Contains("\\,", last) || hasColon) return {};
    return first == "def" && code.size() == 2 ? "():" : ":";
  }
  if (IsPerlLanguage(language)) {
    const bool isHead = IsBlockWord(first, language) && last == ")";
    return isHead || last == "else" || (first == "sub" && code.size() == 2) ? " {" : "";
  }
  if (IsBasicLanguage(language)) {
    const bool isCondition = HasWord(" elseif if ", first) && code.size() > 1;
    return isCondition && last != "_" && std::ranges::count(code, "then") == 0 ? " Then" : "";
  }
  const bool hasLabels = (IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage)(language);
  return hasLabels && code.size() == 1 && first == "default" ? ":" : "";
}
