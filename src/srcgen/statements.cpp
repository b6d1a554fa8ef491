#include "srcgen/statements.h"

#include <algorithm>

#include "base/languages.h"
#include "base/modifiers.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/option.h"
#include "srcgen/data_statements.h"
#include "srcgen/generator.h"
#include "srcgen/operands.h"
#include "srcgen/own_names.h"

namespace {

constexpr size_t npos = std::string_view::npos;

template <class Test>
std::vector<Node*> ChildrenWhere(const Node* node, const Test& test) {
  std::vector<Node*> found;
  for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (IsHolderNode(child)) {
      for (Node* inner : ChildrenWhere(child, test)) found.push_back(inner);
    } else if (test(child)) {
      found.push_back(child);
    }
  }
  return found;
}

// Does the name say that the operand is the object whose member is called?
bool NamesReceiver(const GenerationRun& run, const Node* node, const Node* operand) {
  if (HasEmptyCallParens(node->rec.name) || IsCalledOnOperand(node)) return true;
  return (!IsInNode(operand) || TakesOperand(node)) && NamesObject(node, operand, run.language);
}

std::string ReceiverArguments(GenerationRun& run, Node* node, Node* object) {
  const std::string head = SourceHead(node);
  Node* before = GetPrevCodeSibling(object);
  if (!before) return head;
  const std::string objectHead = SourceHead(object);
  const bool isCall = IsFuncOrVirtualNode(object) && objectHead == "()";
  if (IsFuncOrVirtualNode(object) && !isCall) return head;  // the call has taken what stands before it
  if (IsPlainInNode(before) && !Contains(objectHead, "[]") && !Contains(objectHead, "()") && IsLeafNode(object)) {
    return TranslateExpression(run, head, object);
  }
  const bool beforeIsNoClass = !IsClassNode(before) || IsFinalNode(before);
  if (beforeIsNoClass && !isCall && (!IsUsedCall(before) || IsThrowsNode(before))) return head;
  if (!isCall) return TranslateExpression(run, head, object);
  return run.generator->MakeOperandText(run, object->rec.Unqualified() ? object : before);
}

bool MayNameObject(int language) { return option::FuncCallNodeShowsClassName || IsCOrCppLanguage(language); }

// A function's title can name its parameters as well, "twice(int x)", or hold all of it: "reset() {}".
bool NamesParameters(const Node* function) {
  const std::string_view name = function->rec.name;
  const size_t open = name.find('(');
  if (open == npos || open == 0 || Contains(name, "operator")) return false;
  return HoldsBody(function) || name.ends_with(')');
}

}  // namespace

bool IsCalledOnOperand(const Node* node) {
  const std::string_view name = node->rec.name;
  return (name.starts_with('.') && !name.starts_with("..")) || name.starts_with("->") || name.starts_with("?.");
}

bool NamesObject(const Node* call, const Node* above, int language) {
  const TNodeRec& rec = call->rec;
  const bool isObject = IsTransFuncNode(above) || IsLeafNode(above) || (IsClassNode(above) && IsTransNode(above));
  if (!MayNameObject(language) || !isObject) return false;
  if (rec.Unqualified() || PosCharOutsideQuotes('(', rec.Qualifier()) != npos) return false;
  if (PosCharOutsideQuotes('.', rec.name) == npos && !Contains(rec.name, "->")) return false;
  if ((IsPerlLanguage | IsRubyLanguage)(language) && rec.Qualifier().starts_with('$')) return false;
  const bool isElement = IsWebLanguage(language) && !IsBasicLanguage(language) && !IsInScriptBlock(call) &&
                         !IsThrowsNode(call) && rec.Qualifier() != "Date";
  const bool isKnown = IsJavaLanguage(language) && HasWord(" Math Runtime super System this ", rec.Qualifier());
  return !IsStaticNode(call) && !isElement && !isKnown;
}

std::string WithoutRepeatedModifiers(std::string declaration, int language) {
  const size_t lines = declaration.starts_with("template ") ? declaration.find('\n') : npos;
  const size_t first = lines == npos ? 0 : lines + 1;
  for (size_t at = first;;) {
    const size_t end = declaration.find(' ', at);
    if (end == npos) return declaration;
    const std::string word = declaration.substr(at, end - at);
    if (!IsModifier(word, language)) return declaration;
    const bool isRepeated = HasWord(" " + declaration.substr(first, at - first), word);
    if (isRepeated) declaration.erase(at, end + 1 - at);
    if (!isRepeated) at = end + 1;
  }
}

// Words of the language itself, which are no calls and need no brackets for what stands behind them.
static bool IsWordWithValue(const Node* node) {
  constexpr WordsOfLanguages kWords[] = {
      {{~uint64_t{0}}, " return "},
      {IsCppOrCSharpLanguage | IsJavaLanguage | IsWebScriptLanguage, " throw "},
      {IsCSharpLanguage | IsJavaScriptLanguage | IsPhpLanguage | IsPythonLanguage | IsRubyLanguage, " yield "},
      {IsCSharpLanguage, " yield return "},
      {IsCppLanguage | IsJavaScriptLanguage, " delete "},
      {IsPhpLanguage, " echo include include_once print require require_once "},
  };
  return HasWord(kWords, node->rec.name, GetTreeLanguage(node));
}

bool TakesBareValue(const Node* node) {
  return (IsFuncOrVirtualNode(node) && IsTemplateNode(node)) ||
         (SourceHead(node).starts_with("  ") && IsWordWithValue(node));
}

bool IsWholeStatement(std::string_view title) {
  const bool isStep =
      title.starts_with("++") || title.starts_with("--") || title.ends_with("++") || title.ends_with("--");
  const size_t blank = title.find(' '), end = title.find(' ', blank + 1);  // "x += 1", "out << x"
  const bool isOperation =
      blank != npos && end != npos &&
      HasWord(" = += -= *= /= %= &= |= ^= << >> <<= >>= ", title.substr(blank + 1, end - blank - 1));
  const std::string_view word = blank == npos ? "" : title.substr(0, blank);  // "yield return x"
  const bool isPhrase = title.starts_with("(void)") || HasWord(" await delete delete[] throw yield ", word);
  return title.ends_with(')') || title.ends_with(';') || title.ends_with("]]") || isPhrase || isStep || isOperation ||
         Contains(title, " = ");
}

bool NamesType(const Node* function) {
  return NamesParameters(function) && Contains(SplitAt(function->rec.name, "(").before, " ");
}

bool HoldsBody(const Node* function) {
  const std::string& name = function->rec.name;
  return !function->HasChildren() && name.ends_with('}') && Contains(name, ") {");
}

std::string ParameterList(GenerationRun& run, Node* function) {
  if (NamesParameters(function)) return {};
  return "(" + run.generator->MakeArgumentList(run, ArgumentChildren(function), ArgumentUse::Parameters) + ")";
}

bool HasCodeBlock(const Node* node) {
  if (!node->HasChildren()) return false;
  const int language = GetTreeLanguage(node);
  // Nobody defines these anew: what stands below them is done when they fail.
  constexpr std::string_view kFailing = " chdir close mkdir open opendir rename rmdir unlink ";
  if (IsPerlLanguage(language) && IsFuncNode(node) && HasWord(kFailing, node->rec.name) && !SourceHead(node).empty()) {
    return !HasOnlyArgumentChildren(node) && !NodeNamed{"or"}(GetFirstCodeChild(node));
  }
  if (IsRubyLanguage(language)) return IsTrunkNode(node) && IsBlockNode(node);
  return IsPerlLanguage(language) && IsBlockNode(GetFirstCodeChild(node));
}

bool IsUsedCall(const Node* node) {
  return IsTransFuncNode(node) &&
         (!node->HasChildren() || HasCodeBlock(node) || (HasOnlyArgumentChildren(node) && !HasStarOrEmptyChild(node)));
}

std::vector<Node*> ArgumentChildren(const Node* node) { return ChildrenWhere(node, IsArgumentLeafNode); }
std::vector<Node*> ThrownClasses(const Node* function) { return ChildrenWhere(function, IsThrowsClassNode); }
std::vector<Node*> Initializers(const Node* constructor) {
  return ChildrenWhere(constructor,
                       [](const Node* child) { return IsSyncNode(child) && (IsClassNode(child) || IsOutNode(child)); });
}
std::vector<Node*> CallArguments(const Node* node) {
  return HasOnlyValueChildren(node) ? ChildrenWhere(node, IsInNode) : ArgumentChildren(node);
}
std::vector<Node*> ConditionArguments(const Node* node) {
  return KeywordSet{kwReturn, kwThrow}(KeywordOf(node)) ? CallArguments(node) : ArgumentChildren(node);
}
bool HasOnlyValueChildren(const Node* node) {
  const auto isMore = [](const Node* child) {
    const bool isRemark = IsForReaders(child) || (IsPatternOrCommentNode(child) && !child->HasChildren());
    return !IsInNode(child) && !isRemark && !(IsHolderNode(child) && HasOnlyValueChildren(child));
  };
  return GetFirstCodeChild(node) && !FindChild(node, isMore);
}
bool PassesValues(const Node* node, int language) {
  const std::string &name = node->rec.name, head = SourceHead(node);
  const bool isRuby = IsRubyLanguage(language), isPerl = IsPerlLanguage(language);
  const bool isCalled = IsPerlBuiltinName(name) || (isRuby && HasWord(" p pp puts require super yield ", name)) ||
                        (isPerl && !head.empty() && !IsWholeParenthesized(head));
  const bool isValue = ((isRuby || isPerl) && !isCalled) || IsClassNode(MemberOwner(node));
  return !isValue && HasOnlyValueChildren(node) && !FindChild(node, IsArgumentLeafNode);
}

std::vector<Node*> TemplateChildren(const Node* node) {
  // With "|" the sign tells the kind of a relation.
  return ChildrenWhere(node,
                       [](const Node* child) { return IsTemplateLeafNode(child) && !IsInterfaceLeafNode(child); });
}

CallParts MakeCallParts(GenerationRun& run, Node* node, const CallForm& form) {
  const TNodeRec& rec = node->rec;
  CallParts parts{rec.name, {}};
  Node* operand = GetPrevCodeSibling(node);
  const bool operandIsClass = operand && IsClassNode(operand) && !IsFinalNode(operand);
  const bool receiversAllowed = MayNameObject(run.language) || IsCalledOnOperand(node);
  std::string children;
  for (Node* argument : CallArguments(node)) {
    if (!children.empty()) children += ", ";
    children += run.generator->MakeDataStatement(run, argument, DataUse::Inline);
  }
  // The text of printf "%d\n", x says where its operand stands.
  if (!children.empty() && AsksForOperand(GetNodeHeadText(node), run.language)) {
    parts.arguments = PlaceOperand(GetNodeHeadText(node), children, run.language);
    children.clear();
  } else if (!operand || !(operandIsClass || IsPlainInNode(operand) || IsUsedCall(operand))) {
    parts.arguments = ComposeOperatorExpression(run, node);
  } else if (!receiversAllowed || !NamesReceiver(run, node, operand)) {
    parts.arguments = TranslateExpression(run, SourceHead(node), node);
  } else {
    const std::string object = run.generator->MakeOperandText(run, node);
    if (const size_t parens = rec.name.find("()"); HasEmptyCallParens(rec.name)) {
      parts.target = rec.name.substr(0, parens + 1) + object + rec.name.substr(parens + 1);
    } else {
      const bool dot = PosCharOutsideQuotes('.', rec.name) == rec.qualifierLength;
      parts.target = object + (dot ? "." : "->") + std::string(rec.Member());
    }
    parts.arguments = ReceiverArguments(run, node, operand);
  }
  parts.arguments = TrimLeft(parts.arguments);
  if (!children.empty() && !parts.arguments.empty()) parts.arguments += ", ";
  parts.arguments += children;
  if (!form.withArguments) parts.arguments.clear();
  if ((IsDebugPrintNode(node) || IsTraceNode(node)) && !run.table->print.empty() && !HasOwnName(run, rec.name)) {
    const TextPair print = SplitAt(run.table->print, " ");
    parts.target = print.before;
    if (print.found && parts.arguments.empty()) parts.arguments = "\"\"";
    parts.arguments.insert(0, print.after);
  }
  return parts;
}

TKeywordCode OpeningWord(const GenerationRun& run, const Node* node) {
  const TKeywordCode code = run.KeywordOf(node);
  if (code != kNoKeyword && code != kwReturn) return code;
  const std::string head = SourceHead(node);
  return ClassifyKeyword(TrimLeft(head.empty() ? SplitAt(node->rec.name, " = ").after : head), run.language);
}

static constexpr KeywordSet kLastClauses{kwEnsure, kwFinally}, kClauses{kwElse, kwEnsure, kwFinally, kwRescue};

bool HoldsItsClauses(const Node* block) {
  if (!IsRubyLanguage(GetTreeLanguage(block))) return false;
  const std::vector<std::string> code = TokensOf(block->rec.name + SpacedSourceHead(block), kRuby).code;
  return std::ranges::count(code, "do") > 0 || OpenBrackets(code).ends_with('{');
}

bool TakesClause(const GenerationRun& run, const Node* block, TKeywordCode clause) {
  constexpr KeywordSet kHeads{kwCase, kwElseIf, kwFor, kwForEach, kwIf, kwSwitch, kwUnless, kwUntil, kwWhen, kwWhile};
  const TKeywordCode code = run.KeywordOf(block);
  if (kLastClauses(code) || (code == kwElse && !kLastClauses(clause))) return false;
  if (FindChild(block, [&](const Node* child) { return IsClauseOfOwner(run, child); })) return false;
  while (block && run.KeywordOf(block) == kwElse) block = GetPrevCodeSibling(block);
  return !block || !(kHeads(OpeningWord(run, block)) || NodeNamed{"in"}(block) || HoldsItsClauses(block));
}

bool IsClauseOfOwner(const GenerationRun& run, const Node* node) {
  const TKeywordCode clause = run.KeywordOf(node);
  if (!IsRubyLanguage(run.language) || !kClauses(clause) || !MemberOwner(node)->Parent()) return false;
  const Node* before = GetPrevCodeSibling(node);
  const bool isClosed = before && HasCodeBlock(before);
  const bool goesOn = before && !isClosed && TakesClause(run, before, clause);
  if (goesOn && kClauses(run.KeywordOf(before))) return IsClauseOfOwner(run, before);
  if (clause == kwElse || (goesOn && before->HasChildren())) return false;
  if (before && !isClosed && !goesOn) return true;
  while (before && (run.KeywordOf(before) != kwBegin || before->HasChildren())) before = GetPrevCodeSibling(before);
  return !before;
}

std::string JoinCondition(std::string_view condition, std::string_view arguments, int language) {
  if (arguments.empty()) return std::string(condition);
  const std::string list(arguments);
  const TypeAndName parts = SplitTypeAndName(condition, language);
  const size_t gap = PosDoubleSpaceOutsideQuotes(arguments);
  if (gap == npos || gap == 0) {
    if (condition.empty()) return list;
    if (parts.found && parts.tail.empty()) return AddSpaceAfterValue(parts.head, language) + list;
    if (parts.found && parts.head.empty()) return list + AddSpaceBefore(parts.tail, language);
    if (parts.found) return AddSpaceAfterValue(parts.head, language) + list + AddSpaceBefore(parts.tail, language);
    if (IsPrefixOperator(condition, language)) return TranslateNegation(condition, language) + list;
    if (IsInfixOperator(condition, language)) return std::string(condition) + " " + list;
    return list + AddSpaceBefore(condition, language);
  }
  const std::string left = list.substr(0, gap), right = list.substr(gap + 2);
  if (condition.empty()) return left + " " + right;
  if (!parts.found) return left + AddSpacesAround(condition, language) + right;
  return (parts.head.empty() ? "" : AddSpaceAfter(parts.head, language)) + left +
         AddSpacesAround(parts.tail, language) + right;
}

bool IsPostTestOf(const Node* test, const Node* loop) {
  const bool isLoop = KeywordSet{kwDo, kwRepeat}(KeywordOf(loop)) && SourceHead(loop).empty() && loop->HasChildren();
  return isLoop && KeywordSet{kwWhile, kwUntil}(KeywordOf(test)) && !test->HasChildren() && !SourceHead(test).empty();
}

Node* PostTestBehind(const Node* loop) {
  Node* const test = GetNextCodeSibling(loop);
  return test && IsPostTestOf(test, loop) ? test : nullptr;
}

std::string PostTestCondition(GenerationRun& run, Node* node) {
  if (Node* test = PostTestBehind(node)) node = test;
  const std::string head = SourceHead(node);
  std::string_view condition = head;
  for (std::string_view word : {"until", "while"}) {
    const bool isWord =
        StartsWithNoCase(head, word) && (head.size() == word.size() || Contains(" (", head.substr(word.size(), 1)));
    if (isWord) condition = TrimLeft(std::string_view(head).substr(word.size()));
  }
  return TranslateExpression(run, condition, node);
}
