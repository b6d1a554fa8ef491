#include "srcgen/compiled/compiled_generator.h"

#include "base/text.h"
#include "base/words.h"
#include "outline/function_values.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "srcgen/data_statements.h"
#include "srcgen/operands.h"
#include "srcgen/statements.h"

namespace {

// The words that declare variables in a condition: if (int n = next())
std::string DeclarationsIn(GenerationRun& run, Node* node) {
  std::vector<std::string> declarations;
  for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (!IsSyncNode(child) || !IsOutNode(child)) continue;
    declarations.push_back(run.generator->MakeDataStatement(run, child, DataUse::Inline));
  }
  return Join(declarations, ", ");
}

}  // namespace

std::string CompiledGenerator::MakeOperandText(GenerationRun& run, Node* node) const {
  // An update may also hold its operand below it.
  if (IsInOutNode(node) && node->HasChildren()) return OperandTextOf(run, node->LastChild(), node);
  return Generator::MakeOperandText(run, node);
}

std::string CompiledGenerator::MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const {
  if (form.ownStatement && IsWrittenByFollower(node)) return {};
  auto [target, arguments] = MakeCallParts(run, node, form);
  if (IsCppLanguage(run.language)) {
    if (IsOperatorSymbol(target)) target.insert(0, "operator");
    if (target == "throw" && IsThrowsNode(node) && arguments.starts_with("new ")) arguments.erase(0, 4);
  }
  // What begins like that goes on with an expression: cerr << "x"
  const bool continues = arguments.starts_with("<<") || arguments.starts_with(">>");
  std::string text = target;
  if (arguments.empty()) {
    const bool isBare = IsClassNode(node) || target == "return" || target == "throw" || IsWholeStatement(target);
    text += isBare ? "" : "()";
  } else if (continues || NodeNamed{"asm"}(node->Parent()) || HasWord(dialect.bareCalls, target) ||
             TakesBareValue(node)) {
    text += " " + arguments;
  } else {
    text += "(" + arguments + ")";
  }
  if (const size_t name = text.find("operator_"); name != std::string::npos) text[name + 8] = ' ';
  if (IsSyncNode(node)) text.insert(0, dialect.inherited);
  return form.terminated && !text.ends_with(';') ? text + ";" : text;
}

std::string CompiledGenerator::MakeCondition(GenerationRun& run, Node* node) const {
  std::string condition = ConditionInTitle(node);
  if (!condition.empty()) return condition;
  condition = TranslateExpression(run, SourceHead(node), node);
  if (IsCppLanguage(run.language)) {
    const std::string list = DeclarationsIn(run, node);
    if (!list.empty()) {
      condition = IsOperatorWord(condition, run.language) ? "(" + list + ") " + condition : list + condition;
    }
  }
  const TKeywordCode code = run.KeywordOf(node);
  const bool isFor = code == kwFor;
  std::vector<std::string> arguments;
  for (Node* argument : ConditionArguments(node)) {
    arguments.push_back(MakeDataStatement(run, argument, DataUse::Inline));
  }
  const bool isLoop = isFor && condition.empty();  // for (i = 0; i < 3; i++)
  if (code == kwThrow && IsThrowsNode(node) && IsCppLanguage(run.language) && condition.starts_with("new ")) {
    condition.erase(0, 4);  // the object itself, not a pointer to it
  }
  condition = JoinCondition(condition, Join(arguments, isLoop ? "; " : "  "), run.language);
  if (!condition.empty()) return condition;
  return isFor ? ";;" : code == kwWhile ? std::string(dialect.endless) : condition;
}

std::string CompiledGenerator::MakePostTest(GenerationRun& run, Node* node) const {
  if (PostTestCondition(run, node).empty()) return "while (" + std::string(dialect.endless) + ")";
  return Generator::MakePostTest(run, node);
}

namespace {
// ".p = {" and ".x = 1" within the list of a structure.
void NameMember(const GenerationRun& run, std::string& text) {
  const bool isNamed = text.starts_with('.') || text.starts_with('[');
  if (!isNamed && (IsCLanguage | IsCppLanguage)(run.language)) text.insert(0, ".");
}
}  // namespace

bool IsElement(const Node* node) {
  const Node* owner = MemberOwner(node);
  return IsLeafNode(owner) && !IsInOutNode(owner) && !IsWholeAbove(owner) && !HoldsFunctionValue(owner);
}

bool IsLastElement(const Node* node) { return !node->NextSibling() && node->Parent() == MemberOwner(node); }

Statement OpenInitializer(GenerationRun& run, Node* node, std::string declaration) {
  const bool isNested = IsElement(node);
  const bool isNameless = node->rec.name == "_" && isNested;
  if (isNested) {
    if (declaration.ends_with(',') || declaration.ends_with(';')) declaration.pop_back();
    NameMember(run, declaration);
  }
  if (GoesOnWithCall(node->FirstChild()))
    return {.text = std::move(declaration), .block = BlockEnd{isNested ? "," : ";"}};
  if (declaration.ends_with('{') && !isNameless) {  // "new List<int> {"
    return {.text = declaration, .block = BlockEnd{isNested && !IsLastElement(node) ? "}," : isNested ? "}" : "};"}};
  }
  return {.text = isNameless ? "{" : std::move(declaration) + " = {",
          .block = BlockEnd{!isNested             ? "};"
                            : IsLastElement(node) ? "}"
                                                  : "},"}};
}

void EndAsElement(const GenerationRun& run, const Node* node, Statement& statement) {
  if (!IsElement(node) || statement.block) return;
  if (IsOutNode(node) && Contains(statement.text, " = ")) NameMember(run, statement.text);
  if (!statement.text.ends_with(';')) return;
  statement.text.pop_back();
  if (!IsLastElement(node)) statement.text += ',';
}
