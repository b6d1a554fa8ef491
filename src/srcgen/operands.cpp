#include "srcgen/operands.h"

#include <algorithm>

#include "base/text.h"
#include "base/vocabulary.h"
#include "base/words.h"
#include "outline/node_text.h"
#include "settings/option.h"
#include "srcgen/generator.h"
#include "srcgen/language_table.h"

namespace {

constexpr size_t npos = std::string_view::npos;

char At(std::string_view text, size_t index) { return index < text.size() ? text[index] : '\0'; }
char FromEnd(std::string_view text, size_t index) { return index <= text.size() ? text[text.size() - index] : '\0'; }
bool OneOf(char c, std::string_view set) { return c != '\0' && set.find(c) != npos; }

using Signs = std::initializer_list<std::string_view>;
bool StartsWithAny(std::string_view text, Signs starts) {
  return std::ranges::any_of(starts, [&](std::string_view start) { return text.starts_with(start); });
}
bool EndsWithAny(std::string_view text, Signs ends) {
  return std::ranges::any_of(ends, [&](std::string_view end) { return text.ends_with(end); });
}

constexpr WordsOfLanguages kOperatorWords[] = {
    {IsBasicLanguage, " and as is mod or xor "},
    {IsPascalLanguage, " and div downto in is mod or shl shr to xor "},
    {IsJavaLanguage | IsPhpLanguage, " instanceof "},
    {IsJavaScriptLanguage, " in instanceof "},
    {IsCSharpLanguage, " as is "},
    {IsPerlLanguage, " and cmp eq ge gt if le lt ne or unless xor "},
    {IsPhpLanguage | IsPythonLanguage | IsRubyLanguage, " and or "},
    {IsPythonLanguage, " in is "},
    {IsRubyLanguage, " if unless "},
};

bool BeginsWithOperatorWord(std::string_view text, int language) {
  if (IsPythonLanguage(language) && text.starts_with("not in ")) return true;
  const size_t blank = text.find(' ');
  const std::string word = LowerCase(text.substr(0, blank));
  return blank != npos && HasWord(kOperatorWords, word, language);
}

// The operator at the start of a text as the language spells it.
std::string TranslateOperator(std::string_view text, int language) {
  if (option::ConvertLang) {
    for (const OperatorSpelling& row : TableOf(language).operators) {
      if (!text.starts_with(row.prefix)) continue;
      const std::string_view rest = text.substr(row.prefix.size());
      return std::string(row.replacement).append(row.trimsRest ? TrimLeft(rest) : rest);
    }
  }
  return std::string(text);
}

}  // namespace

std::string AddSpaceAfter(std::string_view text, int language) {
  return std::string(text) + (NeedsSpaceAfter(text, language) ? " " : "");
}
std::string AddSpaceBefore(std::string_view text, int language) {
  return (NeedsSpaceBefore(text, language) ? " " : "") + std::string(text);
}
std::string JoinWords(std::string_view left, std::string_view right) {
  const bool wouldMerge = !left.empty() && !right.empty() && IsPartOfName(left.back()) && IsPartOfName(right.front());
  return std::string(left).append(wouldMerge ? " " : "").append(right);
}

namespace {
bool EndsWithFactor(std::string_view text) {
  return (text.ends_with(" *") || text.ends_with(" &")) && text.size() > 2 && !OneOf(FromEnd(text, 3), ",(=");
}
}  // namespace

std::string AddSpaceAfterValue(std::string_view text, int language) {
  return EndsWithFactor(text) ? std::string(text) + " " : AddSpaceAfter(text, language);
}

std::string AddSpacesAround(std::string_view text, int language) {
  return AddSpaceAfter(AddSpaceBefore(text, language), language);
}

bool IsWholeParenthesized(std::string_view text) {
  return text.starts_with('(') && FindClosing(text, 0) + 1 == text.size();
}

bool IsCast(std::string_view text, int language) {
  const size_t end = text.find(')');
  if (IsBasicLanguage(language)) return false;  // an index or a call
  if (text.empty() || text[0] != '(' || end == npos) return false;
  const std::string_view type = Trim(text.substr(1, end - 1));
  if (type.empty() || type.find_first_of(",\"'") != npos) return false;
  const bool isName = (type[0] >= 'A' && type[0] <= 'Z') || type.ends_with("_t");
  const bool isPhrase = type.starts_with("struct ") || type.starts_with("const ") || type.starts_with("unsigned ");
  return isName || isPhrase || OneOf(type.back(), "*&") || IsBuiltinType(type, language);
}

static bool StartsWithSeparator(std::string_view text) { return OneOf(At(text, 0), ",;"); }

bool StartsWithCompoundOperator(std::string_view text) {
  return StartsWithAny(text, {"+=", "-=", "*=", "/=", "%=", "&=", "|=", "~=", "=~", "^=", ".="});
}

bool IsAttachedToken(std::string_view token, bool isValue, int language) {
  if (token == "++" || token == "--") return true;
  if (IsBasicLanguage(language) && IsWholeParenthesized(token)) return true;
  switch (At(token, 0)) {
    case '(':
      return !isValue && language != kLisp;
    case '*':
      return token.starts_with("*->");
    case ',':
    case '[':
      return true;
    case '-':
      return token.starts_with("->");
    case '.':  // a member, but not ".5"
      return !IsPerlLanguage(language) && !IsPhpLanguage(language) && token.size() > 1 &&
             !OneOf(token[1], " 0123456789");
    case ':':
      return !IsPerlLanguage(language) && token.starts_with("::");
    case '?':
      return token.starts_with("?.") || token.starts_with("?->");
    case '@':
      return (token == "@" || token == "@ ") && !IsPascalLanguage(language);
    case '^':
      return token.starts_with("^.") || token.starts_with("^[") || token == "^" || token == "^ ";
    case '{':
      return !IsCOrCppLanguage(language) && !IsJavaLanguage(language);
    default:
      return false;
  }
}

bool IsPrefixOperator(std::string_view token, int language) {
  if (token.empty() || token.ends_with(" &&")) return false;
  if (!IsBasicLanguage(language) && IsWholeParenthesized(token)) return true;  // a cast
  const bool pascal = IsPascalLanguage(language);
  const char last = token.back();
  if (token.size() == 1) return OneOf(last, "'-~*!&#.") || (pascal && last == '@');
  if (last == '.') return !OneOf(FromEnd(token, 2), " .");
  if (OneOf(last, "*!&") || (pascal && last == '@')) return true;
  return token.size() > 2 && EndsWithAny(token, {"##", " --", " ++"});
}

bool JoinsOperands(std::string_view head, int language) {
  constexpr std::string_view kSigns = " && || == != === !== <=> <= >= < > + / % ?? | ^ << >> and or xor mod ";
  const std::string_view own = IsPerlLanguage(language)         ? " . ** cmp eq ge gt le lt ne "
                               : IsPhpLanguage(language)        ? " . ** instanceof "
                               : IsJavaScriptLanguage(language) ? " ** in instanceof "
                               : IsPythonLanguage(language)     ? " in is "
                               : IsJavaLanguage(language)       ? " instanceof "
                                                                : "";
  return HasWord(kSigns, LowerCase(head)) || HasWord(own, head);
}

bool IsInfixOperator(std::string_view token, int language) {
  if (token == "not" || (IsPascalLanguage(language) && token == "absolute") || token.ends_with(',')) return true;
  const char last = FromEnd(token, 1), before = FromEnd(token, 2);
  if (before == ' ' && OneOf(last, "=+-*.")) return true;
  if (before == ' ' && last == '/' && !IsPerlLanguage(language) && !IsRubyLanguage(language)) return true;
  if (last == '=' && OneOf(before, "=+-*/|&!<>:")) return true;
  if (EndsWithAny(token, {"<<", ">>", "..", " &&", " ||", " =>", " or", " and"})) return true;
  const char letter = static_cast<char>(last | 0x20);
  return IsPerlLanguage(language) && token.size() == 2 && before == '-' && letter >= 'b' && letter <= 'y';
}

bool IsOperatorWord(std::string_view text, int language) {
  if (OneOf(At(text, 0), "-|+%/<>=")) return true;
  if (text.size() > 2 && StartsWithAny(text, {"* ", "##", "~=", "!=", "&=", "&&", "& ", ". ", "? ", "?? "}))
    return true;
  return BeginsWithOperatorWord(text, language);
}

std::string TranslateNegation(std::string_view text, int language) {
  const std::string_view negation = TableOf(language).negation;
  return std::string(text == "!" && !negation.empty() && option::ConvertLang ? negation : text);
}

bool AsksForOperand(std::string_view text, int language) {
  if (text.empty() || PosDoubleSpaceOutsideQuotes(text) != npos || StartsWithSeparator(text)) return !text.empty();
  const bool isSign = IsOperatorWord(text, language) && (text.find(' ') < 4 || text.starts_with("->"));
  const bool isOperation = isSign || BeginsWithOperatorWord(text, language);
  return isOperation || IsInfixOperator(text, language) ||
         (IsPrefixOperator(text, language) && !IsWholeParenthesized(text));
}

bool GoesOnBehindOperand(std::string_view text, int language) {
  constexpr std::string_view kOperators =
      " + - * / % ** // . << >> & | ^ && || ?? ? == != === !== <=> < > <= >= and or eq ne in instanceof is ";
  const TextPair first = SplitAt(text, " ");
  if (first.found && HasWord(kOperators, first.before)) return true;
  const bool isMember = OneOf(At(text, 0), ".?") || (text.starts_with("->") && !IsRubyLanguage(language));
  return isMember && IsAttachedToken(text, true, language);
}

std::string PlaceOperand(std::string_view text, std::string_view operand, int language) {
  const std::string head(text), value(operand);
  if (value.empty()) return std::string(Trim(head));
  if (head.empty()) return value;
  if (value.starts_with("<<") && value == ReplaceAll(head, "\"", "")) return head;
  if (const size_t handle = head.find("<  >"); IsPerlLanguage(language) && handle != npos) {
    return head.substr(0, handle + 1) + value + head.substr(handle + 3);
  }
  const size_t gap = PosDoubleSpaceOutsideQuotes(head);
  if (gap == npos && IsAttachedToken(head, true, language)) return value + head.substr(head.starts_with("*->") ? 1 : 0);
  if (gap != npos && gap + 2 < head.size()) {
    return std::string(Trim(AddSpaceAfterValue(head.substr(0, gap), language) + value +
                            AddSpaceBefore(head.substr(gap + 2), language)));
  }
  const bool isLisp = language == kLisp;
  const bool endsLikePrefix =
      (OneOf(head.back(), "&~!*") && !head.ends_with(" &&")) || (IsPascalLanguage(language) && head.back() == '@');
  if (!isLisp && EndsWithFactor(head)) return std::string(Trim(head + " " + value));
  if (!isLisp && (IsPrefixOperator(head, language) || endsLikePrefix)) {
    return std::string(Trim(TranslateNegation(head, language) + value));
  }
  if (!isLisp && IsInfixOperator(head, language)) return std::string(Trim(head + " " + value));
  if (StartsWithSeparator(head)) return std::string(Trim(value + head));
  if (IsOperatorWord(head, language)) return std::string(Trim(value + " " + TranslateOperator(head, language)));
  if (OneOf(head.back(), "\"'")) return head + ", " + value;  // printf "%d"
  return std::string(Trim(head + " " + value));
}

std::string TranslateExpression(GenerationRun& run, std::string_view text, Node* node) {
  const bool callsMember = node->rec.name.size() > 1 && node->rec.name[0] == '.';
  const bool hasNoOperand = run.language == kText || (callsMember && (IsJavaLanguage | IsRubyLanguage)(run.language));
  return PlaceOperand(text, hasNoOperand ? "" : run.generator->MakeOperandText(run, node), run.language);
}

std::string ComposeOperatorExpression(GenerationRun& run, Node* node) {
  if (node->rec.signs & nsThrows && !IsPerlLanguage(run.language)) return {};
  const std::string head = SourceHead(node);
  const std::string operand = run.generator->MakeOperandText(run, node);
  if (head.empty()) return operand;
  const TypeAndName parts = SplitTypeAndName(head, run.language);
  // The blanks that a later line begins with are its own.
  if (operand.empty() && parts.found && Contains(parts.head + " ", kLineMark)) return head;
  if (!parts.found && IsAttachedToken(head, false, run.language))
    return operand + head.substr(head.starts_with("*->") ? 1 : 0);
  if (parts.found) return parts.head + operand + parts.tail;
  if (IsPrefixOperator(head, run.language)) return TranslateNegation(head, run.language) + operand;
  if (operand.empty() && EndsWithAny(head, {"not", "and", "or"})) return head;  // names: "show(not)" in C#
  if (IsInfixOperator(head, run.language)) return head + " " + operand;
  return operand + " " + head;
}
