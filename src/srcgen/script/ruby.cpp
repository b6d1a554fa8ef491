// Ruby: blocks end with a word, and calls take code along.
#include <algorithm>
#include <cctype>

#include "base/languages.h"
#include "base/modifiers.h"
#include "base/regex.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/next_line.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "srcgen/class_relations.h"
#include "srcgen/node_rules.h"
#include "srcgen/operands.h"
#include "srcgen/script/list_members.h"
#include "srcgen/script/script_generator.h"
#include "srcgen/statements.h"

namespace {

constexpr ScriptDialect kDialect = {
    .isBareCall = IsPerlBuiltinName,
    .splitsArguments = true,
    .increments = {" += 1", " -= 1", false},
    .emptyArray = "[]",
    .emptyHash = "{}",
    .standAlone = {kwElse, kwElseIf, kwEnsure, kwFinally, kwFor, kwIf, kwRescue, kwUnless, kwUntil, kwWhile},
};

constexpr BlockForm kBlocks[] = {
    {{kwBegin}, "", "begin", "end"},
    {{kwIf}, "", "if %c", "end"},
    {{kwElseIf}, "", "elsif %c", "end"},
    {{kwElse}, "", "else", "end"},
    {{kwUnless}, "", "unless %c", "end"},
    {{kwUntil}, "", "until %c", "end"},
    {{kwWhile}, "", "while %c", "end"},
    {{kwFor}, "", "for %c", "end"},
    {{kwRescue}, "", "rescue%C", "end"},
    {{kwEnsure, kwFinally}, "", "ensure", "end"},
    {{kwCatch}, "", "catch %c do", "end"},
    {{kwCase, kwSwitch}, "", "case %c", "end"},
    {{kwWhen}, "", "when %c", ""},
    {{kwDefault}, "", "else", ""},
    {{}, " in ", "in %h", ""},
};
constexpr LineForm kLines[] = {
    {{kwAlias, kwInclude, kwRedo, kwRequire}, "", "%n%H"},
    {{kwBegin}, "", "begin"},  // what follows it ends the block
    {{kwBreak}, "", "break%H"},
    {{kwContinue, kwNext}, "", "next%C"},
    {{kwCase, kwWhen}, "", "when%H"},
    {{kwDefault}, "", "else"},
    {{}, " in ", "in%H"},
    {{kwDefined, kwReturn, kwYield}, "", "%n%C"},
};
constexpr BlockForm kBranch = {{}, "", "when %c", ""};

// "switch", "case" and "x = case y", whose branches have no "end" of their own. Such a branch can be called "case" too.
bool HoldsBranches(const GenerationRun& run, const Node* node) {
  if (!node->Parent()) return false;
  const TKeywordCode code = OpeningWord(run, node);
  return code == kwSwitch || (code == kwCase && !HoldsBranches(run, MemberOwner(node)));
}
bool IsBranch(const GenerationRun& run, const Node* node) {
  return node && (run.KeywordOf(node) == kwWhen || NodeNamed{"in"}(node));
}
// "case" with nothing below it: its branches stand beside it, as in many sources.
bool HasBranchesBeside(const GenerationRun& run, const Node* node) {
  return run.KeywordOf(node) == kwCase && !node->HasChildren() && IsBranch(run, GetNextCodeSibling(node));
}
bool StandsBesideCase(const GenerationRun& run, const Node* node) {
  if (!IsBranch(run, node) && run.KeywordOf(node) != kwElse) return false;
  do node = GetPrevCodeSibling(node);
  while (IsBranch(run, node));
  return node && HasBranchesBeside(run, node);
}
// ".size" is called on whatever stands before it.
bool IsCalledOnObject(const Node* node) {
  return IsFuncOrVirtualNode(node) && node->rec.name.size() > 1 && node->rec.name[0] == '.';
}

// "Full () + // StandardError" in a module: a class of its own, while a name alone is the base of what it stands in.
bool IsEmptyClass(const Node* node) {
  const std::string head = SourceHead(node);
  const std::string_view base = Trim(head);
  if (DeclaresEmptyClass(node)) return true;
  return IsClassNode(node) && IsClassNode(MemberOwner(node)) && !node->HasChildren() && !base.empty() &&
         std::isupper(static_cast<unsigned char>(base[0]));
}

// "{ |x| x + 1 }", but "{ a: 1 }"
bool IsCodeInBraces(std::string_view text) {
  if (!text.starts_with('{') || !text.ends_with('}')) return false;
  text = Trim(text.substr(1, text.size() - 2));
  static const Regex kKey("^[A-Za-z_0-9\"':]+(:| *=>) ");
  return text.starts_with('|') || (!text.empty() && !kKey.Find(text));
}

// "x, 2 do |i|", "x {|i|": what a call is given, and the code that it takes along.
struct CallWithBlock {
  std::string arguments, opening;
};
CallWithBlock SplitAtBlock(const std::string& head) {
  static const Regex kDo("(^| )(do( ?\\|[^|]*\\|)?|\\{ ?\\|[^|]*\\|)$");
  const std::string opening(TrimRight(std::string_view(head).substr(0, FindEndOfSteps(head))));
  const RegexMatch match = kDo.Find(opening);
  if (!match) return {head, {}};
  return {std::string(TrimRight(opening.substr(0, match.start))), std::string(TrimLeft(match.In(opening)))};
}

std::string ClosingOf(std::string_view opening) { return opening.starts_with('{') ? "}" : "end"; }

// Of the block that a line opens; nothing when it opens none.
std::string EndOfLine(const std::string& line) { return EndOfBlock(TokensOf(line, kRuby).code, kRuby); }

// "list.each do |x|" with its steps below it: a call on what it gives begins the line behind "end".
bool HasStepsOfBlock(const Node* node) {
  if (!IsFuncOrVirtualNode(node) || !node->HasChildren() || HasCodeBlock(node)) return false;
  return Contains(node->rec.name + " ", " do ") || !SplitAtBlock(SourceHead(node)).opening.empty();
}

class RubyGenerator : public ScriptGenerator {
 public:
  RubyGenerator() : ScriptGenerator(kDialect) {}

  Statement MakeStatement(GenerationRun& run, Node* node) const override {
    Statement statement = ScriptGenerator::MakeStatement(run, node);
    // "if x then y end" ends itself.
    const bool isOpen = statement.block && statement.block->text == "end" && !node->HasChildren();
    if (isOpen && statement.text.ends_with("end") && EndOfLine(statement.text).empty()) statement.block.reset();
    constexpr KeywordSet kConditions{kwCase, kwElseIf, kwFor, kwIf, kwUnless, kwUntil, kwWhen, kwWhile};
    const bool holdsSteps = node->HasChildren() && !kConditions(run.KeywordOf(node));  // "if x == { }" compares
    const std::string head = holdsSteps ? SourceHead(node) : "";
    const size_t at = FindEndOfSteps(head);
    if (at == head.npos || statement.text.empty()) return statement;
    const std::string end = head.substr(at);
    if (statement.text.ends_with(end)) statement.text.resize(statement.text.size() - end.size());
    statement.text.resize(TrimRight(statement.text).size());
    statement.block = BlockEnd{end};
    return statement;
  }
  std::string MakeTypeDeclaration(GenerationRun& run, Node* node, bool terminated) const override;
  std::string MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const override;

 protected:
  std::optional<Statement> MakeOwn(GenerationRun& run, Node* node) const override;
  Statement MakeClass(GenerationRun& run, Node* node) const override;
  Statement MakeValue(GenerationRun& run, Node* node, std::string text) const override {
    const std::string list = MakeArgumentList(run, ArgumentChildren(node), ArgumentUse::Parameters);
    const bool hasMembers = FindChild(node, IsOutNode);
    if (text == node->rec.name && (HasOnlyValueChildren(node) || hasMembers)) {
      static const Regex kKey("^[A-Za-z_0-9]+: |^[^ ]+ => ");
      const Node* first = GetFirstCodeChild(node);
      const bool isHash = hasMembers || (first && kKey.Find(first->rec.name + SpacedSourceHead(first)));
      return {.text = text + (isHash ? " = {" : " = ["), .block = BlockEnd{isHash ? "}" : "]"}};
    }
    if (text.ends_with("= lambda") || text.ends_with("= proc") || text.ends_with("Proc.new")) text += " do";
    if (text.ends_with(" do") && !list.empty()) text += " |" + list + "|";
    const TextPair word = SplitAt(SplitAt(text, "= ").after, " ");  // "x = if a", "t = Thread.new do"
    const bool opens = HasWord(" begin case if unless until while ", word.before) || !EndOfLine(text).empty();
    return {.text = std::move(text), .block = opens ? std::optional(BlockEnd{"end"}) : std::nullopt};
  }
  Statement MakeDefinition(GenerationRun& run, Node* node) const override;
  bool IsDefinition(const Node* node) const override;
  std::string MakeCodeBlock(GenerationRun& run, Node* node) const override;
  bool IsPartOfHead(const Node* node) const override;

 private:
  std::string MakeReceiver(GenerationRun& run, Node* node) const;
  std::string MakeVariables(GenerationRun& run, const Node* node) const;
};

// --- Nodes

// The variables of "foreach", and base classes that stand below their class.
bool RubyGenerator::IsPartOfHead(const Node* node) const {
  if (IsSuperClassChild(node)) return !IsEmptyClass(node);
  const Node* parent = node->Parent();
  if (!NodeNamed{"foreach"}(parent) || !IsInNode(node)) return false;
  const Node* first = parent->FirstChild();
  return node == first || (IsInNode(first) && node == first->NextSibling());
}

std::optional<Statement> RubyGenerator::MakeOwn(GenerationRun& run, Node* node) const {
  if (IsLeafNode(node) && !node->Next() && node->rec.name == "__END__") {  // what DATA reads
    return Statement{.text = "__END__\n" + DecodeLineBreaks(SourceBody(node)), .hasComment = true, .atMargin = true};
  }
  if (!IsFuncOrVirtualNode(node)) return std::nullopt;
  if (IsCalledOnObject(GetNextCodeSibling(node)) && !HasStepsOfBlock(node)) {
    return Statement{.skipsSubtree = true};  // that call holds it
  }
  if (node->HasChildren() && !HasCodeBlock(node) && IsCodeInBraces(SourceHead(node)))
    return OpenBlockInLine(node->rec.name, SourceHead(node), "", run.language);
  const TKeywordCode code = run.KeywordOf(node);
  const bool isBranch = HoldsBranches(run, MemberOwner(node)), standsBeside = StandsBesideCase(run, node);
  if (HasBranchesBeside(run, node)) return Statement{ExpandForm(run, node, "case %c")};
  const bool endsNothing = code == kwElse && (isBranch || IsBranch(run, GetPrevCodeSibling(node)));
  if (standsBeside || endsNothing || IsClauseOfOwner(run, node)) {
    const Node* next = GetNextCodeSibling(node);
    const bool isLast = standsBeside && !(next && StandsBesideCase(run, next));
    Statement statement = MakeBlock(run, node, *FindBlockForm(run, node));
    statement.block->text = isLast ? "end" : "";
    return statement;
  }
  const bool isTitled = Contains(node->rec.name, " ") &&
                        (SourceHead(node).empty() || (node->HasChildren() && FindEndOfSteps(SourceHead(node)) == 0));
  if (!node->HasChildren()) {
    if (isTitled && (KeywordSet{kwCase, kwWhen}(code) || node->rec.name.ends_with(" end")))
      return Statement{node->rec.name};                                   // "when 1 then puts"
    if (isTitled && IsBegun(node) && EndOfLine(node->rec.name) == "end")  // "def area(a)", whose lines are to come
      return Statement{.text = node->rec.name, .block = BlockEnd{"end"}};
    if (SourceHead(node) == "do") return Statement{.text = node->rec.name + " do", .block = BlockEnd{"end"}};
    if (!IsLabelNode(node) || !SourceHead(node).empty()) return std::nullopt;
    return Statement{.text = node->rec.name, .atMargin = !node->rec.name.starts_with('@')};
  }
  if (HasCodeBlock(node)) return std::nullopt;
  // "return case x", "puts(case x" and "puts(list.map do |x|", where others take the block themselves
  const std::string whole = node->rec.name + SpacedSourceHead(node), end = EndOfLine(whole);
  const bool opensBlock = !SplitAtBlock(SourceHead(node)).opening.empty();
  const bool isWord = opensBlock ? HasWord(" p pp print puts ", node->rec.name)
                                 : code == kNoKeyword && end == "end" && EndOfLine(node->rec.name).empty();
  if (isWord) return Statement{node->rec.name + "(" + SourceHead(node), BlockEnd{end + ")"}};
  if (KeywordSet{kwCatch, kwReturn}(code) && !end.empty()) return Statement{whole, BlockEnd{end}};
  const bool isWhole = HasWord(" class def module ", SplitAt(node->rec.name, " ").before) ||
                       (code == kNoKeyword && !IsCalledOnObject(node) && !EndOfLine(node->rec.name).empty());
  if (isTitled && isWhole) {  // "x = if a", "File.open(name) {"
    const bool hasBrace = OpenBrackets(TokensOf(node->rec.name, run.language).code) == "{";
    return Statement{.text = node->rec.name, .block = BlockEnd{hasBrace ? "}" : "end"}};
  }
  if (Contains(node->rec.name + " ", " do ")) {  // "3.times do |i|"
    const std::string object = IsCalledOnObject(node) ? MakeReceiver(run, node) : "";
    return Statement{.text = object + node->rec.name + SpacedSourceHead(node), .block = BlockEnd{"end"}};
  }
  if (code == kwCase && isBranch) return MakeBlock(run, node, kBranch);
  if (code == kwForEach) {
    const Node *item = node->FirstChild(), *list = item->NextSibling();
    if (!IsInNode(item) || !IsInNode(list)) return Statement();
    return Statement{.text = list->rec.name + ".each do |" + item->rec.name + "|", .block = BlockEnd{"end"}};
  }
  if (code != kwDo && node->rec.name != "loop") return std::nullopt;
  const std::string loop = TranslateExpression(run, SourceHead(node), node), variables = MakeVariables(run, node);
  return Statement{
      .text = (loop.empty() || loop == "do" ? "loop" : loop) + " do" + (variables.empty() ? "" : " ") + variables,
      .block = BlockEnd{"end"}};
}

// --- Classes and objects

Statement RubyGenerator::MakeClass(GenerationRun& run, Node* node) const {
  if (HasCodeBlock(node)) return MakeCall(run, node, MakeTypeDeclaration(run, node, true));
  if (!node->HasChildren() && !IsEmptyClass(node)) return ScriptGenerator::MakeClass(run, node);
  const std::string& name = node->rec.name;
  if (IsPackageNode(node)) return {.text = "module " + name, .block = BlockEnd{"end"}};
  const TypeAndName typed = SplitAtDoubleSpace(SourceHead(node));
  std::string base(TrimLeft(typed.found ? typed.tail : typed.head));
  base = BasesBelowOr(run, node, base);
  const bool isClass = base.starts_with("::") || (!base.empty() && base[0] >= 'A' && base[0] <= 'Z');
  const std::string head = base.empty()     ? name
                           : isClass        ? name + " < " + base
                           : base == "self" ? "<< self"
                                            : name + " << " + base;
  return {.text = "class " + head, .block = BlockEnd{"end"}};
}

std::string RubyGenerator::MakeTypeDeclaration(GenerationRun& run, Node* node, bool terminated) const {
  if (terminated && IsObjectForFollower(node)) return {};
  const std::string arguments = HasCodeBlock(node) ? "" : TranslateExpression(run, SourceHead(node), node);
  return node->rec.name + ".new" + (arguments.empty() ? "" : "(" + arguments + ")");
}

// --- Calls

std::string RubyGenerator::MakeReceiver(GenerationRun& run, Node* node) const {
  Node* object = GetPrevCodeSibling(node);
  if (HasStepsOfBlock(object)) return {};
  if (!IsFuncOrVirtualNode(object)) return MakeOperandText(run, node);
  const std::string text = MakeSimpleStatement(run, object, {.terminated = false, .ownStatement = false});
  return HasCodeBlock(object) ? text + MakeCodeBlock(run, object) : text;
}

std::string RubyGenerator::MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const {
  if (form.ownStatement && IsTransNode(node) && ConsumedByFollower(node)) return {};
  if (HasCodeBlock(node)) form.withArguments = false;  // they come with the code
  std::string text = ScriptGenerator::MakeSimpleStatement(run, node, form);
  const std::string head = SourceHead(node);
  if (IsCodeInBraces(head) && text.ends_with("(" + head + ")")) {  // "list.map { |x| x + 1 }"
    text.pop_back();
    text[text.size() - head.size() - 1] = ' ';
  }
  return IsCalledOnObject(node) && text.starts_with('.') ? MakeReceiver(run, node) + text : text;
}

// "|x, y|", of the code below the node.
std::string RubyGenerator::MakeVariables(GenerationRun& run, const Node* node) const {
  std::vector<Node*> variables = ArgumentChildren(node);
  std::erase_if(variables, [](const Node* each) { return !IsBlockNode(each); });
  return variables.empty() ? "" : "|" + MakeArgumentList(run, variables, ArgumentUse::Parameters) + "|";
}

std::string RubyGenerator::MakeCodeBlock(GenerationRun& run, Node* node) const {
  const TypeAndName head = SplitAtDoubleSpace(SourceHead(node));
  std::vector<Node*> arguments = ArgumentChildren(node);
  std::erase_if(arguments, IsBlockNode);
  const std::string list = arguments.empty() ? head.head : MakeArgumentList(run, arguments, ArgumentUse::Values);
  if (!arguments.empty() && arguments.back() == node->LastChild())
    return "(" + list + "){" + MakeVariables(run, node) + "}";
  std::string variables = MakeVariables(run, node), code;
  if (!variables.empty()) variables += ' ';
  {
    RunScope scope(run);
    ScopedCapture capture(run.out);
    run.generator->GenerateNodes(run, node->FirstChild(), node->LastDescendant());
    code = TrimRight(capture.Take());
  }
  const std::string_view tail = Trim(head.tail);
  const std::string call = "(" + list + ")", rest = std::string(tail.empty() ? "" : " ").append(tail);
  const std::vector<SourceToken> tokens = ScanSource(code, run.language);
  const bool hasRemark = std::ranges::any_of(tokens, &SourceToken::isComment);  // which would hide the "}"
  if (!hasRemark && !Contains(code, "\n")) return call + " {" + variables + std::string(TrimLeft(code)) + "}" + rest;
  // "print list.map do" and "while list.any? do" would take the block themselves.
  const bool isGiven = IsTransNode(node) && ConsumedByFollower(node) && !IsLeafNode(GetNextCodeSibling(node));
  const std::string indent = "\n" + IndentOf(run.language);
  return call + (isGiven ? " {" : " do ") + variables + indent + ReplaceAll(code, "\n", indent) +
         (isGiven ? "\n}" : "\nend") + rest;
}

// --- Methods

bool RubyGenerator::IsDefinition(const Node* node) const {
  const Node* parent = MemberOwner(node);
  return IsClassNode(parent) && !HasCodeBlock(parent) && !HasCodeBlock(node) && !IsRubyAttrDeclNode(node) &&
         SourceHead(node).empty() && node->rec.name != "module_function";
}

Statement RubyGenerator::MakeDefinition(GenerationRun& run, Node* node) const {
  const std::string head = SourceHead(node), object = IsCalledOnObject(node) ? MakeReceiver(run, node) : "";
  const std::string name = object + node->rec.name;
  const std::string list = MakeArgumentList(run, ArgumentChildren(node), ArgumentUse::Parameters);
  const CallWithBlock call = SplitAtBlock(head);
  if (!call.opening.empty() && !call.arguments.empty()) {
    const std::string opening = list.empty() || Contains(call.opening, "|") ? call.opening : "do |" + list + "|";
    const std::string given(Trim(call.arguments));
    return {.text = name + (TakesBareValue(node) ? " " + given + " " : "(" + given + ") ") + opening,
            .block = BlockEnd{ClosingOf(call.opening)}};
  }
  if (!head.starts_with("do") && call.opening.empty()) {
    const bool isStatic = IsStaticNode(node) && node->rec.Unqualified() && IsClassNode(MemberOwner(node));
    const std::string words = BehindModifiers(head + " ", run.language).empty() ? head + " " : "";  // "private"
    return {.text = words + (isStatic ? "def self." : "def ") + name + (list.empty() ? "" : "(" + list + ")"),
            .block = BlockEnd{"end"}};
  }
  const std::string operand = IsCalledOnObject(node) ? "" : MakeOperandText(run, node);
  return {
      .text = name + (operand.empty() ? "" : "(" + operand + ")") + " " + (list.empty() ? head : "do |" + list + "|"),
      .block = BlockEnd{ClosingOf(call.opening)}};
}

const RubyGenerator generator;
const LanguageEntry entry{IsRubyLanguage,
                          generator,
                          {.comment = {"", "# ", ""},
                           .continuations = {kwElse, kwElseIf, kwEnsure, kwFinally, kwRescue},
                           .debugText = "\"%text = #{%value}\"",
                           .print = "puts",
                           .traceText = "enter %name",
                           .traceItem = "#{%value}",
                           .blocks = kBlocks,
                           .lines = kLines}};

}  // namespace
