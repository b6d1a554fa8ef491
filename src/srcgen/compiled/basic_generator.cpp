// Basic in its dialects: procedures, control structures and the ways out of them.
#include "srcgen/compiled/basic_generator.h"

#include <optional>

#include "base/modifiers.h"
#include "base/text.h"
#include "outline/markup.h"
#include "outline/next_line.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "srcgen/data_statements.h"
#include "srcgen/node_rules.h"
#include "srcgen/statements.h"

namespace {

// "Type" in "Type  Point": what a class is when it is none.
std::string LeadWord(const Node* node) { return std::string(Trim(SplitAtDoubleSpace(SourceHead(node)).head)); }

// --- What stands around a statement

constexpr KeywordSet kForLoops{kwFor, kwForEach}, kDoLoops{kwDo, kwRepeat, kwWhile, kwDoWhile, kwUntil, kwDoUntil};

bool IsDeclaredHere(const Node* node) {
  const Node* holder = MemberOwner(node);
  return !holder || !holder->Parent() || IsClassNode(holder) || IsScriptElementNode(holder);
}
// A script does what stands at its top; "WScript.Echo" is defined nowhere.
bool IsCalledHere(const GenerationRun& run, const Node* node) {
  const bool isScript = IsVbScriptLanguage(run.language) && !IsClassNode(MemberOwner(node));
  return !IsDeclaredHere(node) || (isScript && (!FindChild(node, IsArgumentNode) || !node->rec.Unqualified()));
}
bool IsProcedure(const GenerationRun& run, const Node* node) {
  return IsFuncOrVirtualNode(node) && node->Parent() && !FindBlockForm(run, node) && IsDeclaredHere(node);
}
const Node* ProcedureAround(const GenerationRun& run, const Node* node) {
  return AncestorWhere(node->Parent(), [&](const Node* each) { return IsProcedure(run, each); });
}
// "Friend Long" has a word for its access, "Set" tells one property from another.
bool IsForFriends(const Node* procedure) { return StartsWithNoCase(LeadWord(procedure) + " ", "friend "); }
std::string TypeOrSet(const Node* procedure) {
  const std::string word = LeadWord(procedure);
  return std::string(Trim(std::string_view(word).substr(IsForFriends(procedure) ? 6 : 0)));
}
bool SetsObject(const Node* procedure) { return IsTransNode(procedure) && EqualsNoCase(TypeOrSet(procedure), "set"); }
std::string ResultType(const Node* procedure) {
  const std::string type = SetsObject(procedure) ? "" : TypeOrSet(procedure);
  return type == "void" ? "" : MapBasicType(type);
}
// "Private Function size() As Long" can be the whole title.
struct TypedHead {
  std::string_view kind, name;
  bool mayBeLine = false;  // "Property Size As Integer", as long as it holds no "Get"
};
std::optional<TypedHead> TypedHeadOf(const Node* procedure) {
  for (std::string_view rest = procedure->rec.name; !rest.empty();) {
    const TextPair word = SplitAt(rest, " ");
    rest = TrimLeft(word.after);
    for (const std::string_view kind : {"Function", "Property", "Sub"}) {
      if (!EqualsNoCase(word.before, kind) || rest.empty()) continue;
      const bool isAccessor = kind == "Property" && IsAccessorWord(SplitAt(rest, " ").before, kBasic);
      if (isAccessor) rest = TrimLeft(SplitAt(rest, " ").after);
      return TypedHead{kind, rest.substr(0, rest.find_first_of(" (")), kind == "Property" && !isAccessor};
    }
    if (!IsModifier(word.before, kBasic)) break;
  }
  return std::nullopt;
}
std::string_view KindOf(const Node* procedure) {
  if (const auto typed = TypedHeadOf(procedure)) return typed->kind;
  return IsTransNode(procedure) ? "Property" : ResultType(procedure).empty() ? "Sub" : "Function";
}

// "Do" or "For", by the loop that "break" leaves. One in a selection leaves that.
std::string_view LoopAround(const GenerationRun& run, const Node* node, bool countsSelections) {
  for (const Node* each = node->Parent(); each && !IsProcedure(run, each); each = each->Parent()) {
    const TKeywordCode code = run.KeywordOf(each);
    if (kForLoops(code)) return "For";
    if (kDoLoops(code)) return "Do";
    const BlockForm* form = FindBlockForm(run, each);
    if (countsSelections && form && form->end == "End Select") return "Select";
  }
  return "For";
}

std::string ExitStatement(const GenerationRun& run, const Node* node) {
  if (const std::string head = SpacedSourceHead(node); !head.empty()) return "Exit" + head;
  for (const Node* each = node->Parent(); each; each = each->Parent()) {
    const TKeywordCode code = run.KeywordOf(each);
    if (kForLoops(code)) return "Exit For";
    if (kDoLoops(code)) return "Exit Do";
    if (IsProcedure(run, each)) return "Exit " + std::string(KindOf(each));
  }
  return "Exit";
}

// --- What each node becomes

Statement MakeLeaf(GenerationRun& run, Node* node) {
  if (HasArgumentOrTemplateSign(node)) return {};
  return {run.generator->MakeDataStatement(run, node)};
}

Statement MakeClass(GenerationRun& run, Node* node) {
  if (!node->HasChildren() && !IsDeclaredHere(node)) return {run.generator->MakeTypeDeclaration(run, node, true)};
  if (!node->HasChildren() && (IsOutNode(node->NextSibling()) || IsTransNode(node))) return {};  // a value
  const std::string word = LeadWord(node);
  return {.text = run.generator->MakeClassHead(run, node), .block = BlockEnd{"End " + (word.empty() ? "Class" : word)}};
}

std::string ProcedureModifiers(const GenerationRun& run, const Node* node) {
  return run.generator->GetMemberModifiers(const_cast<GenerationRun&>(run), node) +
         (IsForFriends(node) ? "Friend " : "") + (IsSyncNode(node) ? "Overrides " : "");
}

std::string ProcedureHead(GenerationRun& run, Node* node) {
  const std::string list = ParameterList(run, node), &name = node->rec.name, type = ResultType(node);
  const std::string_view kind = KindOf(node);
  if (TypedHeadOf(node)) return Contains(name, "(") || Contains(LowerCase(name), " as ") ? name : name + list;
  const std::string_view access = kind != "Property" ? "" : SetsObject(node) ? " Set" : type.empty() ? " Let" : " Get";
  const std::string head = ProcedureModifiers(run, node).append(kind).append(access) + " " + name + list;
  return type.empty() || IsVbScriptLanguage(run.language) ? head : head + " As " + type;
}

Statement MakeProcedure(GenerationRun& run, Node* node) {
  const auto typed = TypedHeadOf(node);
  const bool isLine = HoldsHeadsAlone(node->Parent()) || (typed && typed->mayBeLine && !node->HasChildren());
  if (isLine) return {ProcedureHead(run, node)};
  return {.text = ProcedureHead(run, node), .block = BlockEnd{"End " + std::string(KindOf(node))}};
}

Statement MakeControl(GenerationRun& run, Node* node) {
  const bool holdsStep = PosOutsideQuotes(" then ", LowerCase(SourceHead(node))) != std::string::npos;
  const bool isLine = holdsStep && !node->HasChildren() && run.KeywordOf(node) == kwIf;
  if (isLine) return {"If" + SpacedSourceHead(node)};  // "if () // a Then Exit Function"
  Statement statement = MakeBlock(run, node, *FindBlockForm(run, node));
  if (holdsStep && run.KeywordOf(node) == kwElseIf) statement.text = "ElseIf" + SpacedSourceHead(node);
  // "if () // a Then" and "select () // Case a" say a word of the head themselves.
  if (LowerCase(statement.text).ends_with(" then then")) statement.text.resize(statement.text.size() - 5);
  if (StartsWithNoCase(statement.text, "select case case ")) statement.text.erase(7, 5);
  // "for () // i = 1 To 3: Next i": what is repeated stands between.
  const size_t end = statement.text.rfind(": Next");
  if (statement.block->text == "Next" && end != std::string::npos) {
    statement.block->text = statement.text.substr(end + 2);
    statement.text.resize(end);
    return statement;
  }
  const Node* counter = node->FirstChild();
  if (statement.block->text == "Next" && IsArgumentNode(counter) && !IsInScriptBlock(node) &&
      !IsVbScriptLanguage(run.language)) {
    statement.block->text += " " + counter->rec.name;
  }
  return statement;
}

// The value of a function is what is assigned to its name.
Statement MakeReturn(GenerationRun& run, Node* node) {
  const Node* procedure = ProcedureAround(run, node);
  const std::string value = MakeCallParts(run, node, {}).arguments;
  const std::string exit = "Exit " + std::string(procedure ? KindOf(procedure) : "Function");
  if (value.empty() || !procedure) return {.text = exit, .skipsSubtree = true};
  const auto typed = TypedHeadOf(procedure);
  const std::string name(typed ? typed->name : SplitAt(procedure->rec.name, "(").before);
  return {.text = name + " = " + value + "\n" + exit, .skipsSubtree = true};
}

Statement MakeBreak(GenerationRun& run, Node* node) { return {"Exit " + std::string(LoopAround(run, node, true))}; }
Statement MakeContinue(GenerationRun& run, Node* node) {
  return {"Continue " + std::string(LoopAround(run, node, false))};
}
Statement MakeDeclare(GenerationRun& run, Node* node) {
  return {run.generator->GetMemberModifiers(run, node) + "Declare" + SpacedSourceHead(node)};
}
Statement MakeExit(GenerationRun& run, Node* node) { return {ExitStatement(run, node)}; }
Statement MakeLabel(GenerationRun&, Node* node) { return {.text = node->rec.name, .atMargin = true}; }

template <Keyword code>
bool IsLine(const GenerationRun& run, const Node* node) {
  return !node->HasChildren() && run.KeywordOf(node) == code;
}

// "Option Explicit", "ReDim a(3)": the title says it all.
bool IsTypedLine(const GenerationRun& run, const Node* node) {
  return !node->HasChildren() && Contains(node->rec.name, " ") && SourceHead(node).empty() &&
         (FindLineForm(run, node) || run.KeywordOf(node) == kwExit);
}

constexpr NodeRule kFirstRules[] = {
    {Is<IsLeafNode>, MakeLeaf},
    {Is<IsClassNode>, MakeClass},
    {Is<IsEmptyPlaceholderNode>, WriteBlankLine},
    {[](const GenerationRun& run, const Node* node) {
       return node->rec.name == "_" && node->HasChildren() && FindBlockForm(run, node);
     },
     MakeControl},
};
constexpr NodeRule kLastRules[] = {
    {[](const GenerationRun&, const Node* node) { return node->rec.name.empty(); }, WriteNothing},
    {[](const GenerationRun&, const Node* node) { return IsLabelNode(node) && !node->HasChildren(); }, MakeLabel},
    {[](const GenerationRun& run, const Node* node) { return run.KeywordOf(node) == kwReturn; }, MakeReturn},
    {IsTypedLine, [](GenerationRun&, Node* node) { return Statement{node->rec.name}; }},
    {IsLine<kwBreak>, MakeBreak},
    {IsLine<kwContinue>, MakeContinue},
    {IsLine<kwExit>, MakeExit},
    {IsLine<kwDeclare>, MakeDeclare},
    {[](const GenerationRun& run, const Node* node) { return !node->HasChildren() && FindLineForm(run, node); },
     WriteLineForm},
    {[](const GenerationRun& run, const Node* node) { return FindBlockForm(run, node) != nullptr; }, MakeControl},
    {[](const GenerationRun& run, const Node* node) {
       return IsDeclaredHere(node) ? IsRemarkedCall(node) && IsCalledHere(run, node) : HoldsOnlyRemarks(node);
     },
     WriteRemarkedCall},
    {[](const GenerationRun& run, const Node* node) {
       const bool isCall = HasOnlyValueChildren(node) && IsCalledHere(run, node);
       return (node->HasChildren() && !isCall) || IsClassNode(MemberOwner(node));
     },
     MakeProcedure},
    {[](const GenerationRun&, const Node*) { return true; }, WriteCall},
};

constexpr BlockForm kBlocks[] = {
    {{kwIf}, "", "If %c Then", "End If"},
    {{kwElseIf}, "", "ElseIf %c Then", "End If"},
    {{kwElse}, "", "Else", "End If"},
    {{kwFor}, "", "For %c", "Next"},
    {{kwForEach}, "", "For Each %c", "Next"},
    {{kwWhile, kwDoWhile}, "", "Do While %c", "Loop"},
    {{kwUntil, kwDoUntil}, "", "Do Until %c", "Loop"},
    {{kwDo, kwRepeat}, "", "Do", "Loop%p"},
    {{kwSwitch}, " select Select ", "Select Case %c", "End Select"},
    {{kwCase}, "", "Case %h", ""},
    {{kwDefault}, "", "Case Else", ""},
    {{kwTry}, "", "Try", "End Try"},
    {{kwCatch}, "", "Catch%H", "End Try"},
    {{kwFinally}, "", "Finally", "End Try"},
    {{kwWith}, "", "With %c", "End With"},
    {{kwHashIf}, "", "#If %c Then", "#End If", false},
    {{kwHashElif}, "", "#ElseIf %c Then", "#End If", false},
    {{kwHashElse}, "", "#Else", "#End If", false},
    {{kwContinued, kwPlaceholder}, "", "", "", false},
};
constexpr LineForm kLines[] = {
    {{kwHashConst, kwHashDefine}, "", "#Const%H"},
    {{kwHashIf}, "", "#If%H Then"},
    {{kwHashElse}, "", "#Else"},
    {{kwHashEndif}, "", "#End If"},
    {{kwCall}, "", "Call %c"},
    {{kwCase}, "", "Case%H"},
    {{kwDefault}, "", "Case Else "},
    {{kwDefint}, "", "DefInt%H"},
    {{kwDefstr}, "", "DefStr%H"},
    {{kwGoto}, "", "Goto%H"},
    {{kwInherits}, "", "Inherits%H"},
    {{kwNext}, "", "Next%H"},
    {{kwOnError}, "", "On Error%H"},
    {{kwOption}, "", "Option%H"},
    {{kwRedim}, "", "ReDim%H"},
    {{kwResume}, "", "Resume%H"},
    {{}, " set Set SET ", "Set%H"},
};

constexpr std::string_view kStars = "'**************************************************************";
constexpr std::string_view kDashes = "'----------------------------------------------";
constexpr OperatorSpelling kOperators[] = {{". ", "& "}, {"!=", "<> "}};

constexpr LanguageTable TableWith(std::string_view print) {
  return {.comment = {kStars, "'", kStars},
          .innerComment = {kDashes, "'   ", kDashes},
          .commentOut = "' ",
          .linePrefix = "'",
          .continuations = {kwElse, kwElseIf, kwCatch, kwFinally, kwHashElse, kwHashElif},
          .operators = kOperators,
          .negation = "not ",
          .debugText = "\"%label = \" & %value",
          .print = print,
          .blocks = kBlocks,
          .lines = kLines,
          .whileTest = " While %c",
          .untilTest = " Until %c",
          .alignsComments = false,
          .followsMark = true};
}

const BasicGenerator generator;
const LanguageEntry page{LanguageSet::Of(kVBScript), generator, TableWith("MsgBox")};
const LanguageEntry script{LanguageSet::Of(kWSH3), generator, TableWith("WScript.Echo")};
const LanguageEntry entry{IsBasicLanguage, generator, TableWith("Debug.Print")};

}  // namespace

Statement BasicGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  return ApplyRules(run, node, {kFirstRules, kSharedRules, kLastRules});
}

// Forms, classes and modules are only known as such by what their file begins with: "VERSION 1.0 CLASS" and what
// follows, up to "Attribute VB_Name".
bool BasicGenerator::StandsFirst(const GenerationRun&, const Node* node) const {
  const auto isAttribute = [](const Node* row) {
    return EqualsNoCase(row->rec.name, "attribute") && SourceHead(row).starts_with("VB_");
  };
  const Node* above = FindChild(node->Parent(), isAttribute);
  while (above && above != node) above = above->PrevSibling();
  return above || isAttribute(node);
}

std::string BasicGenerator::MakeClassHead(GenerationRun& run, Node* node) const {
  const std::string word = LeadWord(node);
  return GetMemberModifiers(run, node, false) + (word.empty() ? "Class" : word) + " " + node->rec.name;
}

std::string BasicGenerator::MakePostTest(GenerationRun& run, Node* node) const {
  const std::string condition = PostTestCondition(run, node);
  if (condition.empty()) return {};
  // What repeats does so until something holds, if it doesn't say otherwise.
  if (run.KeywordOf(node) == kwRepeat && !StartsWithNoCase(SourceHead(node), "while")) return " Until " + condition;
  return Generator::MakePostTest(run, node);
}

std::string BasicGenerator::MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const {
  if (form.ownStatement && IsWrittenByFollower(node)) return {};
  const auto [target, arguments] = MakeCallParts(run, node, form);
  if (arguments.empty()) return target;
  return form.ownStatement ? target + " " + arguments : target + "(" + arguments + ")";
}
