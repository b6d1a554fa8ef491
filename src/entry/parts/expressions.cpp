#include "entry/parts/expressions.h"

#include "base/languages.h"
#include "base/text.h"
#include "base/vocabulary.h"
#include "base/words.h"
#include "entry/words/scan.h"
#include "outline/text_scan.h"
#include "srcgen/data_statements.h"

namespace {

using scan::npos;

constexpr std::string_view kNoNames = " ... and false nil null not nothing or shl shr true xor ";

bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c & 0x80); }

// Whether the word before the rest names nothing.
bool IsNoName(std::string_view name, std::string_view rest, int language) {
  const bool isOperator = IsLetter(name[0]) && rest.size() > 1 && rest[0] == ' ' && Contains("$@%", rest.substr(1, 1));
  if (IsPerlLanguage(language) && (isOperator || TrimLeft(rest).starts_with("=>"))) return true;  // "defined $x"
  const std::string lowered = LowerCase(name);
  return HasWord(kNoNames, lowered) || (IsPascalLanguage(language) && lowered == "absolute") ||
         IsBuiltinType(lowered, language) || IsLiteralText(lowered, language);
}

bool ContinuesName(std::string_view text, size_t at, int language) {
  const char c = text[at], before = at > 0 ? text[at - 1] : '\0', after = at + 1 < text.size() ? text[at + 1] : '\0';
  if (IsPartOfName(c) || c == '.' || c == ':') return true;
  if (c == '?' && IsRubyLanguage(language) && IsLetter(before) && (!after || Contains(" ).", {&after, 1}))) return true;
  return (c == '^' && IsPascalLanguage(language)) || (c == '$' && before == '$') || (c == '-' && after == '>') ||
         (c == '>' && before == '-') || (c == ' ' && text.substr(0, at).ends_with("new"));
}

}  // namespace

Variable FindFirstVariable(std::string_view text, int language, bool skipNested) {
  Variable found;
  if (IsLiteralText(text, language)) return found;
  if (IsOldBasicLanguage(language) && scan::FindTopLevel(":=", text) != npos) return found;
  if (language == kRuby && text.size() > 1 && text[0] == '$' && Contains("!@/\\,.<>_0$?:~&`'+*", text.substr(1, 1)))
    return {std::string(text.substr(0, 2)), 0, 2};  // "$_" and its like

  const auto isInterpolated = [&](size_t at) {  // $"a {b}"
    return IsCSharpLanguage(language) && text[at] == '$' && text.substr(at + 1).starts_with('"');
  };
  Quotes quotes(text);
  int square = 0, curly = 0;
  bool isHex = false, isOpen = false;
  const auto isVariable = [&](size_t end) {
    found.end = end;
    isOpen = false;
    const std::string_view name = text.substr(found.start, end - found.start);
    found.isAlone = found.start > 0 && text[found.start - 1] == '(' && end < text.size() && text[end] == ')';
    const bool isSymbol = IsRubyLanguage(language) && found.start > 0 && text[found.start - 1] == ':' &&
                          !text.substr(0, found.start).ends_with("::");
    if (isSymbol || found.isAlone || IsNoName(name, text.substr(end), language)) return false;
    found.name = name;
    return true;
  };
  for (size_t at = 0; at < text.size(); ++at) {
    const char c = text[at], before = at > 0 ? text[at - 1] : '\0';
    if ((c == 'x' && before == '0') || (c == '#' && IsPascalLanguage(language))) {
      isHex = true;
      continue;
    }
    isHex = isHex && Contains("0123456789abcdefABCDEF", {&c, 1});
    if (isHex || quotes.Pass(at)) continue;
    square += (c == '[') - (c == ']');
    curly += (c == '{') - (c == '}');
    if (Contains("[]{}", {&c, 1})) continue;
    if (quotes.IsOpen() || (skipNested && (square || curly))) continue;
    if (isOpen) {
      // What stands in the brackets of a name belongs to it.
      if (square == 0 && !ContinuesName(text, at, language) && isVariable(at)) return found;
    } else if ((IsLetter(c) && !IsDigit(before)) || c == '_' || (c == '$' && !isInterpolated(at)) ||
               (c == '@' && (IsPascalLanguage(language) || IsPerlLanguage(language)))) {
      isOpen = true;
      found.start = at;
    }
  }
  if (isOpen) isVariable(text.size());
  return found;
}

CallHead ParseCallHead(std::string_view text, int language) {
  CallHead head;
  if (IsLiteralText(text, language)) return head;
  const bool isAlone = FindFirstVariable(text, language).isAlone;
  const bool isNew = IsPascalLanguage(language) && text.starts_with("new ");
  const std::string_view prefix = isNew ? "new " : "";
  text.remove_prefix(prefix.size());

  const auto take = [&](size_t end) {
    const std::string_view name = text.substr(0, end);
    if (isAlone || IsNoName(name, text.substr(end), language)) return false;
    head.name = std::string(prefix).append(name);
    return true;
  };

  Quotes quotes(text);
  int depth = 0;
  bool onlyMarks = true;
  const bool countsAngles = IsCppFamilyLanguage(language) && Contains(text, ">");
  for (size_t at = 0; at < text.size(); ++at) {
    const char c = text[at], before = at > 0 ? text[at - 1] : '\0', after = at + 1 < text.size() ? text[at + 1] : '\0';
    quotes.Pass(at);
    if (quotes.IsOpen()) continue;
    if (c == '[') ++depth;
    if (c == ']') --depth;
    if (countsAngles && c == '<' && before != '<' && after != '<') ++depth;
    if (countsAngles && c == '>' && before != '-') --depth;
    const bool isPart = IsLetter(c) || Contains("_$.:[]", {&c, 1}) || (IsDigit(c) && at > 0) ||
                        (c == '*' && after == '[') || (at == 0 && (c == '@' || c == '%')) ||
                        (at == 1 && c == '@' && before == '@') || (c == '-' && (after == '>' || after == '-')) ||
                        ((c == '>' || c == '-') && before == '-') || (c == '+' && (after == '+' || before == '+')) ||
                        (IsPerlLanguage(language) && (c == '{' || c == '}')) ||
                        (c == '>' && countsAngles && depth == 0) || (c == ' ' && text.substr(0, at).ends_with("new"));
    if (depth < 1 && !isPart && !onlyMarks) {
      if (!take(at)) return head;
      const scan::Group group = scan::SplitGroup(TrimLeft(text.substr(at)));
      head.group = group.group;
      head.rest = group.rest;
      return head;
    }
    if (depth < 1 && !isPart && !Contains("*&!\"'", {&c, 1})) return head;  // no name begins with an operator
    if (!Contains("*&!", {&c, 1})) onlyMarks = false;
  }
  if (onlyMarks || !take(text.size())) return head;
  head.isWhole = !isNew && !(IsPerlLanguage(language) && HasWord(" shift time ", LowerCase(head.name)));
  if (!head.isWhole) head.group = "()";
  return head;
}

bool LeavesPlace(std::string_view rest, int language) {
  return !rest.starts_with('.') && (scan::IsIdentifier(rest) || !IsWholeValue(rest, language));  // "sort @list"
}
