// Calls, control structures and the ends of blocks.
#include "srcgen/compiled/c_statements.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declaration_tests.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/part_tests.h"
#include "outline/tree_tests.h"
#include "srcgen/compiled/c_generator.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/expressions.h"
#include "srcgen/indentation.h"
#include "srcgen/source_text.h"
#include "srcgen/statements.h"

namespace {

// Names whose arguments need no parentheses.
struct BareWords {
  LanguageSet languages;
  std::string_view words;
};
constexpr BareWords kBareWords[] = {
    {IsCOrCppLanguage, " return throw "},
    {IsNqcLanguage, " start stop "},
    {LanguageSet::Of(kSpecC), " notify notifyone wait waitfor "},
    {IsCppFamilyLanguage, " cin cout delete delete[] "},
};
bool TakesBareArguments(std::string_view name, std::string_view arguments, int language) {
  // What begins like that goes on with an expression: cerr << "x"
  if (arguments.starts_with("<<") || arguments.starts_with(">>")) return true;
  const std::string word = " " + std::string(name) + " ";
  for (const BareWords& row : kBareWords) {
    if (row.languages(language) && Contains(row.words, word)) return true;
  }
  return false;
}

// A title can hold all there is to say: "i++", "x = 0", "puts("a")".
bool IsWholeStatement(std::string_view title) {
  return title.ends_with(')') || title.ends_with("++") || title.ends_with("--") || Contains(title, " = ");
}

std::string_view EndlessCondition(const GenerationRun& run) { return IsCppFamilyLanguage(run.language) ? "true" : "1"; }

}  // namespace

// An initializer can be an element of another one.
std::string MakeInitializerEnd(const Node* node) {
  return !IsLeafNode(node->Parent()) ? "};" : node->NextSibling() ? "}," : "}";
}

// "} Point;" for a typedef, "} p;" for a variable that follows the type, else "};"
std::string MakeTypeEnd(GenerationRun& run, Node* node) {
  const TypeHead head = TypeHeadOf(node);
  if (Node* next = node->NextSibling(); next && NamesTypeBefore(next)) {
    return IsClassNode(next) ? "} " + next->rec.name + ";" : "} " + run.generator->MakeDataStatement(run, next);
  }
  if (Contains(head.keyword, "struct") && !head.bases.empty() && !HasBaseList(head, run.language))
    return "} " + head.bases + ";";
  if (head.keyword.starts_with("typedef ") && node->rec.name != "_") return "} " + node->rec.name + ";";
  return "};";
}

bool NamesTypeBefore(const Node* node) {
  const Node* type = node->PrevSibling();
  if (!type || !IsClassNode(type) || !type->HasChildren() || node->HasChildren()) return false;
  const TypeHead head = TypeHeadOf(type);
  if (IsClassNode(node)) return head.keyword == "typedef struct";
  const bool isType = HasDataTypeDeclHead(type) && head.keyword != "extern";
  const std::string own = SourceHead(node);
  return IsOutNode(node) && isType && (own.empty() || own.starts_with("  {"));
}

std::string CGenerator::MakeOperandText(GenerationRun& run, Node* node) const {
  // An update may also hold its operand below it.
  if (IsInOutNode(node) && node->HasChildren()) return OperandTextOf(run, node->LastChild(), node);
  return Generator::MakeOperandText(run, node);
}

std::string CGenerator::MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const {
  const Node* next = GetNextCodeSibling(node);
  if (form.ownStatement && next) {
    if (IsUsedCall(node)) return {};
    if (IsInNode(next) && SourceHead(next) == "=") return {};
  }
  const int language = run.language;
  const bool isCpp = IsCppFamilyLanguage(language);
  auto [target, arguments] = MakeCallParts(run, node, form);
  if (isCpp && language != kSpecC && IsOperatorSymbol(target)) target.insert(0, "operator");

  std::string text;
  const bool isThrow = isCpp && run.KeywordOf(node) == kwThrow;
  if (isThrow && IsThrowsNode(node) && arguments.starts_with("new ")) arguments.erase(0, 4);
  if (arguments.empty()) {
    text = IsClassNode(node) || target == "return" || target == "throw" || IsWholeStatement(target) ? target
                                                                                                    : target + "()";
  } else if (isThrow || NodeNamed{"asm"}(node->Parent()) || TakesBareArguments(target, arguments, language)) {
    text = target + " " + arguments;
  } else {
    text = target + "(" + arguments + ")";
  }
  if (const size_t name = text.find("operator_"); name != std::string::npos) text[name + 8] = ' ';
  if (isCpp && IsSyncNode(node)) text.insert(0, "super.");
  return form.terminated ? text + ";" : text;
}

std::string CGenerator::MakeCondition(GenerationRun& run, Node* node) const {
  if (std::string condition = ConditionInTitle(node); !condition.empty()) return condition;
  std::string condition = TranslateExpression(run, SourceHead(node), node);
  if (IsCppLanguage(run.language)) {
    std::vector<std::string> declarations;
    for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
      if (IsSyncNode(child) && IsOutNode(child))
        declarations.push_back(MakeDataStatement(run, child, DataUse::Inline, false));
    }
    const std::string list = Join(declarations, ", ");
    if (!list.empty()) condition = IsOperatorWord(condition) ? "(" + list + ") " + condition : list + condition;
  }
  const TKeywordCode code = run.KeywordOf(node);
  const bool isFor = code == kwFor;
  std::vector<std::string> arguments;
  for (Node* argument : KeywordSet{kwReturn, kwThrow}(code) ? CallArguments(node) : ArgumentChildren(node)) {
    arguments.push_back(MakeDataStatement(run, argument, DataUse::Inline, false));
  }
  const bool isLoop = isFor && condition.empty();  // for (i = 0; i < 3; i++)
  condition = JoinCondition(condition, Join(arguments, isLoop ? "; " : "  "));
  if (condition.empty() && isFor) return ";;";
  if (condition.empty() && code == kwWhile) return std::string(EndlessCondition(run));
  return condition;
}

std::string CGenerator::MakePostTest(GenerationRun& run, Node* node) const {
  if (run.language == kSpecC && StartsWithNoCase(SourceHead(node), "timing")) {
    return "timing {" + TranslateExpression(run, TrimLeft(SourceHead(node).substr(6)), node) + "}";
  }
  if (PostTestCondition(run, node).empty()) return "while (" + std::string(EndlessCondition(run)) + ")";
  return Generator::MakePostTest(run, node);
}

bool IsCalledKeyword(const Node* node) {
  constexpr KeywordSet kFunctions{kwPrintf,    kwGets, kwExit, kwUse,   kwUses,
                                  kwInherited, kwEnd,  kwAsm,  kwBegin, kwExcept};
  return kFunctions(KeywordOf(node)) && !(node->HasChildren() && KeywordSet{kwAsm, kwBegin}(KeywordOf(node)));
}

Statement MakeCBlock(GenerationRun& run, Node* node) {
  const BlockForm* form = FindBlockForm(run, node);
  if (!form) return {};
  Statement statement = MakeBlock(run, node, *form);
  if (form->end == "#endif") {  // the last branch writes it, unless the outline does
    const Node* next = GetNextCodeSibling(node);
    if (next && KeywordSet{kwHashElse, kwHashElif, kwHashEndif}(run.KeywordOf(next))) statement.block->text.clear();
  }
  return statement;
}

Statement MakeKeywordStatement(GenerationRun& run, Node* node) {
  constexpr KeywordSet kDirectives{kwHashDefine, kwHashElse, kwHashEndif, kwHashIf,   kwHashIfDef,  kwHashIfNDef,
                                   kwHashUndef,  kwHashElif, kwHashError, kwHashLine, kwHashPragma, kwInclude};
  if (kDirectives(run.KeywordOf(node))) {
    return {ReplaceAll(node->rec.name + SpacedSourceHead(node), kLineMark, " \\" + std::string(kLineMark))};
  }
  if (const LineForm* form = FindLineForm(run, node)) return {ExpandForm(run, node, form->form)};
  return MakeCBlock(run, node);
}

std::string MakeIncludeLine(const Node* node) {
  const std::string head = SourceHead(node);
  const bool isMarked = head.empty() || head[0] == '"' || head[0] == '<';
  return node->rec.name + (head.empty() ? "" : " ") + (isMarked ? head : "\"" + head + "\"");
}
