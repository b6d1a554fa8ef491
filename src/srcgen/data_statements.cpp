#include "srcgen/data_statements.h"

#include "base/keywords.h"
#include "base/language_facts.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/source_scan.h"
#include "settings/option.h"
#include "srcgen/generator.h"
#include "srcgen/operands.h"
#include "srcgen/statements.h"

namespace {

constexpr size_t npos = std::string_view::npos;

// "[i]" or "[a[1]]": one group of square brackets and nothing else.
bool IsOneIndex(std::string_view text) { return text.starts_with('[') && FindClosing(text, 0) + 1 == text.size(); }

constexpr std::string_view kUpdateSigns = " += -= *= /= %= &= |= ^= ~= .= **= //= &&= ||= ?\?= <<= >>= >>>= << >> ";
// Between a name and its index or call on one side and the operator that follows on the other.
struct SplitSuffix {
  std::string attached, rest;
};
SplitSuffix SplitAtCompound(const std::string& suffix) {
  const size_t at = PosCompoundAssign(suffix);
  if (at == npos || at == 0) return {suffix, {}};
  return {std::string(TrimRight(std::string_view(suffix).substr(0, at))), suffix.substr(at)};
}

Node* GetFirstNonPlaceholderChild(const Node* node) {
  return FindChild(node, [](const Node* child) { return child->HasChildren() || KeywordOf(child) != kwPlaceholder; });
}

}  // namespace

// "3" or "null" is no type, but "Node" can be one in Python, in quotes.
static bool IsValueAlone(const Node* node, std::string_view head) {
  const int language = GetTreeLanguage(node);
  const bool isHint =
      IsPythonLanguage(language) && IsClassNode(MemberOwner(node)) && Contains("\"'", head.substr(0, 1));
  return IsOutNode(node) && !head.empty() && !isHint && IsConstantValue(head, language);
}

DataHead SplitDataHead(const Node* node) {
  DataHead head{{}, SourceHead(node)};
  // "= 5", "+= 5" and "{1, 2}" are values, whatever stands before them.
  const bool isList = IsOutNode(node) && head.text.starts_with('{') && IsCOrCppLanguage(GetTreeLanguage(node));
  const bool isValue = IsValueAlone(node, head.text);
  const size_t signSize = isValue                                 ? 0
                          : head.text.starts_with("=") || isList  ? 1
                          : StartsWithCompoundOperator(head.text) ? 2
                                                                  : npos;
  if (!IsInOutNode(node) && signSize < head.text.size()) {
    head.text.insert(0, "  ");
  }
  if (!IsAttachedToken(head.text, false, GetTreeLanguage(node))) return head;
  const TypeAndName parts = SplitAtDoubleSpace(head.text);
  head = {parts.head, parts.tail};
  if (PosDoubleSpaceOutsideQuotes(head.text) == npos && !IsInNode(node) && !head.text.empty())
    head.text.insert(0, "  ");
  return head;
}

// "3" or "\"text\"", but not "\"a\" + \"b\"".
static bool IsWholeLiteral(std::string_view value, int language) {
  if (value.size() > 1 && (value[0] == '"' || value[0] == '\'')) return value.find(value[0], 1) == value.size() - 1;
  return IsNumberLiteral(value, language);
}

// Heads that say all themselves: what stands before them is a statement of its own.
static bool IsCompleteHead(const Node* node) {
  const int language = GetTreeLanguage(node);
  if (IsClassNode(node)) return node->HasChildren() || DeclaresEmptyClass(node) || IsCLanguage(language);
  if (IsInOutNode(node)) return HasWord(" ++ -- ", SourceHead(node));
  if (!IsFuncOrVirtualNode(node)) return false;
  const bool isBlock = IsUnderscoreNode(node) && node->HasChildren();
  const bool isSource = HoldsSourceLines(node) || node->rec.name.ends_with(';');
  if (isBlock || isSource || IsTextBlockNode(node) || IsLabelNode(node)) return true;
  constexpr KeywordSet kWords{kwBegin,   kwBreak, kwContinue, kwDefault, kwDo,      kwElse,
                              kwFinally, kwFrom,  kwGoto,     kwImport,  kwPackage, kwTry};
  const TKeywordCode code = KeywordOf(node);
  if ((code == kwCase && !IsRubyLanguage(language)) || (code == kwExit && IsBasicLanguage(language))) return true;
  const bool isCalled = HasOnlyValueChildren(node) || HasOnlyArgumentChildren(node) || HasCodeBlock(node) ||
                        PassesFunctionValue(node, language) || IsCalledOnOperand(node);
  return kWords(code) || (code == kNoKeyword && node->HasChildren() && !isCalled);
}

// "use strict" says how a script is read.
static bool IsDirectiveText(const Node* node) {
  static const Regex kUse("^([\"'])use [a-z]+[\"']$");
  return node && IsJavaScriptLanguage(GetTreeLanguage(node)) && kUse.Find(node->rec.name);
}

bool IsWholeValue(std::string_view value, int language) {
  if (value.empty() || AsksForOperand(value, language)) return false;
  if (value.size() > 1 && value[0] == '.' && !IsDigit(value[1])) return false;  // ".size()" of what stands above
  if (IsCast(value, language) && value.find(')') + 1 == value.size()) return false;
  if (value.size() > 2 && (value.ends_with("++") || value.ends_with("--"))) value.remove_suffix(2);  // "i++"
  const char last = value.back();
  if (!IsPartOfName(last) && !Contains("\"')]}", {&last, 1})) return false;
  const std::string_view word = value.substr(value.find_last_of(' ') + 1);
  return !HasWord(
      " and await case co_await co_return co_yield const defined delete in instanceof is lambda mod my new not "
      "of or ref return sizeof throw typeof until void xor yield ",
      LowerCase(word));
}

bool IsWholeAbove(const Node* data) {
  const Node* const first =
      IsOutNode(data) && AllowsSingleStatement(GetTreeLanguage(data)) ? data->FirstChild() : nullptr;
  if (!first || !IsFuncOrVirtualNode(first) || IsCalledOnOperand(first)) return false;
  const std::string typed = SplitAtDoubleSpace(SplitDataHead(data).text).tail;
  const std::string_view value = Trim(typed);
  const bool mayHaveBody = HoldsWord(value, "new") || HoldsWord(value, "function") || value.ends_with('}');
  return !mayHaveBody && IsWholeValue(value, GetTreeLanguage(data));
}

// "x++" and "await f()" do something themselves.
static bool DoesSomething(const Node* node) {
  static const Regex kUpdate("^(await|yield) |^([+][+]|--)[A-Za-z_$]|[A-Za-z_0-9\\])]([+][+]|--)$");
  return node && IsInNode(node) && kUpdate.Find(node->rec.name);
}

// What stands behind a name: "= 1", "[i] = 1". With the name it is whole.
static bool Assigns(std::string_view head, int language) {
  return head.starts_with("= ") || FindAssignmentSeparator(head, language).kind == SeparatorKind::Assignment;
}

static bool HoldsValueOfScript(const Node* node) {
  return IsOutNode(node) && node->HasChildren() && HasListsBelowNames(GetTreeLanguage(node));
}

// "x (out) //  [" with its value below it takes nothing, unless it goes on with the row above: "|| {", or "[" with an
// index. Where it says nothing itself, both variables get what stands below: "x = a = [".
static bool TakesOperandAboveValue(const Node* node, const Node* before, int language) {
  const std::string typed = SplitAtDoubleSpace(SplitDataHead(node).text).tail;
  const std::string_view value = TrimLeft(typed);
  if (GoesOnBehindOperand(value, language)) return true;
  if (!before || IsClassNode(before) || HoldsElements(MemberOwner(node))) return false;
  if (!value.empty()) return value[0] == '[';
  return IsPlainInNode(before) && SourceHead(before).empty() && !IsRubyLanguage(language);
}

bool TakesOperand(const Node* node) {
  const std::string& name = node->rec.name;
  if (name.starts_with('#') || name == "..." || IsCompleteHead(node)) return false;  // a directive, a definition
  const Node* before = GetPrevCodeSibling(node);
  if (IsDirectiveText(before) || (Contains(name, " ") && SourceHead(node).starts_with("in "))) return false;  // "for x"
  const int language = GetTreeLanguage(node);
  if (IsInNode(before) && Assigns(SourceHead(before), language)) return SourceHead(node) == "=";
  if (HoldsValueOfScript(node)) return TakesOperandAboveValue(node, before, language);
  if (IsOutNode(node)) {
    const DataHead data = SplitDataHead(node);
    const std::string tail = SplitAtDoubleSpace(data.text).tail;
    const std::string_view value = Trim(tail);
    if (data.suffix.empty() && (IsWholeLiteral(value, language) || IsWholeValue(value, language))) return false;
  }
  const std::string head = SourceHead(node);
  const bool asksForOperand = AsksForOperand(head, language);
  if (IsClassNode(node) && IsWholeValue(Trim(head), language)) return false;  // "Circle" of "red"
  if (IsFuncOrVirtualNode(node)) {
    const bool isOnOperand = IsCalledOnOperand(node);
    const bool hasOther = !head.empty() && !asksForOperand && !IsWholeLiteral(head, language);
    if (hasOther && !isOnOperand && DoesSomething(before)) return false;
    // Calls take it as one more value behind a text, and in Perl behind a file; in C a text goes on with a macro's.
    constexpr KeywordSet kConditions{kwElseIf, kwFor, kwForEach, kwIf, kwReturn, kwSwitch, kwThrow, kwUntil, kwWhile};
    const bool isFile = IsPerlLanguage(language) && HasWord(" print printf say sort ", name) && !IsDigit(head[0]);
    const bool isText = head.ends_with('"') || head.ends_with('\'') ||
                        (IsCOrCppLanguage(language) && before && before->rec.name.starts_with('"'));
    const bool isCall = !isFile && !isOnOperand && !isText && !HasEmptyCallParens(name) &&
                        !(before && NamesObject(node, before, language));
    if ((isCall || kConditions(KeywordOf(node))) && IsWholeValue(Trim(head), language)) return false;
  }
  return asksForOperand || !HoldsElements(MemberOwner(node));
}

bool IsOperationOn(std::string_view head, int language) {
  if (PosDoubleSpaceOutsideQuotes(head) != npos || (head.starts_with('=') && !head.starts_with("=="))) return false;
  if (IsCast(head, language)) return true;
  return IsOperatorWord(head, language) && !IsPrefixOperator(head, language) && !IsInfixOperator(head, language) &&
         !IsAttachedToken(head, false, language) && !StartsWithCompoundOperator(head);
}

bool TakesNewObject(const Node* node) {
  if (!IsOutNode(node) || !IsCppFamilyLanguage(GetTreeLanguage(node)) || !FunctionNamed{"new"}(node->PrevSibling())) {
    return false;
  }
  const std::string head = SourceHead(node);
  return !head.starts_with('=') && !head.starts_with('{') && SplitAtDoubleSpace(head).tail.empty();
}

bool ConsumedByFollower(const Node* node) {
  Node* next = GetNextCodeSibling(node);
  if (!next || IsHolderNode(next) || !TakesOperand(next)) return false;
  if (!IsInNode(next)) return true;
  const std::string head = SourceHead(next);
  const bool joins = IsPlainInNode(next) && JoinsOperands(head, GetTreeLanguage(next));
  if (IsPlainInNode(node) && joins && GetNextCodeSibling(next)) return true;
  // In Java "[]" may also stand in a declaration.
  const auto isJavaDeclaration = [](const Node* each) {
    return IsJavaLanguage(GetTreeLanguage(each)) && IsDeclarationNode(each);
  };
  if ((Contains(head, "[]") && !isJavaDeclaration(next)) || head.starts_with('=') || IsOneIndex(head)) return true;
  Node* second = GetNextCodeSibling(next);
  if (second && IsLeafNode(second) && SourceHead(second).starts_with("[]") && !isJavaDeclaration(second)) return true;
  return IsInNode(node) && NextSiblingsContinueExpr(node);
}

bool IsWrittenByFollower(const Node* call) {
  const Node* next = GetNextCodeSibling(call);
  return next && ((IsUsedCall(call) && ConsumedByFollower(call)) || (IsInNode(next) && SourceHead(next) == "="));
}

bool IsObjectForFollower(const Node* node) {
  const bool hasArguments = !SourceHead(node).empty() || Contains(node->rec.name, "(");
  const bool isMade = hasArguments && !IsClassNode(MemberOwner(node));
  return IsAssignmentTargetNode(node) && (!isMade || ConsumedByFollower(node));
}

std::string PadAfter(const GenerationRun& run, const Node* node, std::string_view text, bool isInline) {
  if (!option::IndentAtAssign || isInline) return " ";
  const std::string indent = run.generator->IndentText(run, node->Level() - 1);
  const size_t pad = GetPadToIndentStop(TextWidth(indent) + TextWidth(text), IndentOf(run.language));
  return std::string(pad ? pad : 1, ' ');
}

std::string MakeUpdate(GenerationRun& run, Node* node, const std::string& name, DataHead head, bool isInline,
                       const Increments& increments) {
  auto [lead, tail, found] = SplitTypeAndName(TrimRight(head.text), run.language, false, isInline);
  // The operand that fills the brackets is used up.
  Node* owner = run.generator->ConvertArrayBrackets(run, node, head.suffix) ? node->Prev() : node;
  const std::string& suffix = head.suffix;
  for (const std::string_view step : {"++", "--"}) {
    if (head.text == std::string(step) + "(  )") return std::string(step) + name + suffix;
  }
  if (!suffix.empty()) {
    lead = TrimLeft(tail);
    tail.clear();
  } else if (lead.empty() && (tail == "++" || tail == "--")) {
    lead.swap(tail);
  }
  const auto padded = [&](std::string text, std::string_view rest) {
    const std::string pad = PadAfter(run, node, text, isInline);
    return text.append(pad).append(rest);
  };

  // Between the name and what it takes from the row above: "text .= f()"
  const std::string sign(Trim(lead.empty() ? tail : tail.empty() ? lead : ""));
  if (PosCompoundAssign(suffix) == npos && HasWord(kUpdateSigns, sign)) {
    const std::string operand = TranslateExpression(run, {}, owner);
    if (!operand.empty()) return padded(name + suffix, sign + " " + operand);
  }
  if (!tail.empty()) {
    if (lead == "*") return "*" + name + tail;
    return padded(name + suffix, TranslateExpression(run, head.text, owner));
  }
  if (suffix.ends_with("++") || suffix.ends_with("--")) {
    const std::string_view step = suffix.ends_with("++") ? increments.up : increments.down;
    return name + suffix.substr(0, suffix.size() - 2).append(step);
  }
  const auto isOne = [&](std::string_view sign) {
    return increments.fromOne && (lead == std::string(sign) + " 1" || lead == std::string(sign) + "1");
  };
  if (lead == "++" || isOne("+")) return name + suffix + std::string(increments.up);
  if (lead == "--" || isOne("-")) return name + suffix + std::string(increments.down);

  const std::string operand = TranslateExpression(run, {}, owner);
  if (operand.starts_with("-- ") || operand.starts_with("++ ")) return name + operand;
  if (PosCompoundAssign(operand) == 0) return padded(name + suffix, operand);
  const auto [attached, rest] = SplitAtCompound(suffix);
  if (!lead.empty() && !HasWord(" = -= |= &= ^= ~= += *= %= /= <<= >>= ", lead)) {
    if (lead.starts_with(">>") || operand.empty()) return padded(name + suffix, lead);
    return padded(name + attached, rest + (rest.empty() ? "" : " ") + operand + " " + lead);
  }
  if (operand.empty()) return rest.empty() ? name + suffix : padded(name + attached, rest);
  if (rest.empty()) return padded(name, lead + suffix + " " + operand);
  return padded(name + attached + lead, rest + " " + operand);
}

bool IsDeclaringNode(Node* node, bool inCatch) {
  const int language = GetTreeLanguage(node);
  if (!IsLeafNode(node) || language == kText || IsInterfaceNode(node)) return false;
  const Node* parent = node->Parent();
  const Node* previous = node->PrevSibling();
  if (parent && IsOutNode(node) && EqualsNoCase(parent->rec.name, "script") && !previous) return true;

  const TypeAndName head = SplitTypeAndName(SourceHead(node), language);
  const std::string type(TrimRight(head.head));
  const auto isTransLeaf = [](const Node* leaf) { return leaf && IsInOrOutNode(leaf) && IsTransNode(leaf); };
  if (parent && IsClassNode(parent)) {
    if (isTransLeaf(node) || isTransLeaf(previous)) return true;
    if (previous && IsClassNode(previous) && HasTypeDeclHead(previous) && previous->rec.name != "_") return true;
    if (previous && isTransLeaf(previous->PrevSibling())) return true;
  } else if (parent && IsFuncOrVirtualNode(parent)) {
    if (inCatch && parent->rec.name == "catch") return false;
    if (parent->rec.name == "defconst" || parent->rec.name == "defvar") return true;
  }
  if (HasSpareSign(node)) return true;

  if (IsOutNode(node)) {
    if (IsConstNode(node)) return true;
    if (IsCppFamilyLanguage(language) && PosCharOutsideQuotes('(', type) == 0) return true;
    if (type.starts_with('.') || type.starts_with("::")) return false;
    if (parent && IsClassNode(parent)) return true;
    const bool isPointer =
        type.ends_with('*') || type.ends_with('&') || (IsPascalLanguage(language) && type.ends_with('@'));
    const bool isType = !type.empty() && !IsAttachedToken(type, true, language) && type != "*" &&
                        (!IsPrefixOperator(type, language) || isPointer);
    if (isType && !type.starts_with('(')) return true;
    if (type.starts_with(':') || head.tail.starts_with(':')) return true;
    return previous && IsClassNode(previous) &&
           (previous->rec.name == "_" || (HasScopeHead(previous) && (head.tail.empty() || head.tail.starts_with('{'))));
  }
  if (IsInNode(node) && IsArgumentNode(node) && parent && parent->rec.name == "for") {
    const std::string loop = SourceHead(parent);
    const size_t start = loop.find("  =", 1);
    return GetFirstNonPlaceholderChild(parent) == node && start != npos && start < loop.find(';');
  }
  return false;
}

std::string MakeInstanceName(std::string_view typeName, int language) {
  if (typeName.empty()) return "a";
  std::string name(typeName);
  if (name[0] >= 'A' && name[0] <= 'Z') {
    name[0] += 'a' - 'A';
    if (IsReservedWord(name, language)) return "a" + std::string(typeName);
  } else if (static_cast<unsigned char>(name[0]) < 0x80) {
    name.insert(0, "a");
  }
  return name;
}
