// What a language gets that has nothing of its own to say.
#include "srcgen/generator.h"

#include <algorithm>

#include "base/text.h"
#include "outline/declarations.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/option.h"
#include "srcgen/class_relations.h"
#include "srcgen/data_statements.h"
#include "srcgen/node_comments.h"
#include "srcgen/operands.h"
#include "srcgen/statements.h"

constexpr size_t npos = std::string_view::npos;

bool WantsFileComment(const GenerationRun& run) {
  if (run.table->describesAlways) return true;
  if (option::DoNotOutFileComment) return false;
  if (run.target == Target::Clipboard) return !option::DoNotOutFileCommentToClipboard;
  const bool isPart = run.target == Target::PartFile || run.document.role.isPart;
  return !(isPart && option::DoNotOutFileCommentToPartFile);
}

void Generator::GenerateFile(GenerationRun& run) const {
  Node* root = run.document.tree.Root();
  Node *first = root->FirstChild(), *above = nullptr;
  for (Node* each = first; each && !run.marked.first && StandsFirst(run, each); each = each->NextSibling())
    above = each;
  if (above) {
    run.beginsFile = (IsBasicLanguage | IsStyleSheetLanguage)(run.language);
    GenerateNodes(run, first, above->LastDescendant());
    run.beginsFile = false;
    first = above->NextSibling();
  }
  if (WantsFileComment(run)) {
    const std::string line = WriteTextAndFiles(run, root);
    if (!line.empty()) run.out.Line(root, line);
  }
  if (run.marked.first) return GenerateNodes(run, run.marked.first, run.marked.last);
  if (first) GenerateNodes(run, first, root->LastDescendant());
}

Statement Generator::MakeStatement(GenerationRun& run, Node* node) const {
  return IsLeafNode(node) ? Statement{MakeDataStatement(run, node)} : Statement();
}

std::string Generator::MakePostTest(GenerationRun& run, Node* node) const {
  const std::string head = LowerCase(SourceHead(node));
  const bool isUntil =
      head.starts_with("until ") || head.starts_with("until(") || FunctionNamed{"until"}(PostTestBehind(node));
  return ReplaceAll(isUntil ? run.table->untilTest : run.table->whileTest, "%c", PostTestCondition(run, node));
}

// --- Operands

namespace {
// A longer row of operands is no expression that anybody wrote.
struct OperandDepth {
  explicit OperandDepth(GenerationRun& run) : depth(run.operandDepth) { ++depth; }
  ~OperandDepth() { --depth; }
  bool IsTooDeep() const { return depth > 200; }
  int& depth;
};
}  // namespace

std::string OperandTextOf(GenerationRun& run, Node* operand, Node* node) {
  const OperandDepth depth(run);
  if (depth.IsTooDeep()) return {};
  const Generator& generator = *run.generator;
  if (!operand || IsSyncNode(operand) || NamesRelatedClass(operand, node)) return {};
  if (IsConstructorNode(operand) && IsClassNode(MemberOwner(operand))) return {};  // defined there, not called
  const int language = run.language;
  const std::string name = generator.DataName(run, operand);
  const std::string head = SourceHead(operand);

  if (IsPlainInNode(operand) || (IsInOutNode(operand) && IsTransNode(operand))) {
    const auto index = [&] { return generator.MakeOperandText(run, node->Prev()); };
    if (head.empty()) return name;
    if (Node* first = GetPrevCodeSibling(operand); JoinsOperands(head, language) && IsPlainInNode(first)) {
      return OperandTextOf(run, first, operand) + " " + head + " " + name;
    }
    if (head == "<  >") return "<" + name + ">";  // a line of a file
    const TypeAndName parts = SplitTypeAndName(head, run.language);
    if (!parts.found && IsAttachedToken(head, false, language)) {
      if (head.starts_with("*->")) return name + head.substr(1);
      for (const std::string_view brackets : {"[]", "{}"}) {
        const size_t open = head.find(brackets);
        if (open != npos) return name + head.substr(0, open + 1) + index() + head.substr(open + 1);
      }
      if (const size_t end = head.find(')'); head[0] == '(' && end != npos && IsCast(head, language)) {
        return head.substr(0, end + 1) + name + head.substr(end + 1);
      }
      return name + head;
    }
    if (parts.found) {
      const bool isIndex = head[0] == '[' && head.find(']') == head.size() - 1;
      return isIndex ? name + parts.head + index() + parts.tail : parts.head + name + parts.tail;
    }
    if (IsPrefixOperator(head, language)) return TranslateNegation(head, language) + name;
    if (IsInfixOperator(head, language)) return head + " " + name;
    return head == "=" ? name + " = " + index() : name + AddSpaceBefore(head, language);
  }
  if (operand->rec.name == "new" && TakesNewObject(node)) return "new " + head;
  if (!IsEmptyClassNode(operand) || IsFinalNode(operand) || IsSuperClassChild(operand)) {
    if (!IsUsedCall(operand)) return {};
    if (IsTextBlockNode(operand)) return head;
    return generator.MakeSimpleStatement(run, operand, {.terminated = false, .ownStatement = false});
  }
  return IsCLanguage(language) ? "" : generator.MakeTypeDeclaration(run, operand, false);
}

std::string Generator::MakeOperandText(GenerationRun& run, Node* node) const {
  Node* const operand = GetPrevCodeSibling(node);
  // Most rows stand behind none, which is sooner seen than whether they would take one.
  const bool isOperand =
      operand && (IsPlainInNode(operand) || IsClassNode(operand) || IsTransNode(operand) || operand->rec.name == "new");
  return isOperand && TakesOperand(node) ? OperandTextOf(run, operand, node) : "";
}

bool Generator::ConvertArrayBrackets(GenerationRun& run, Node* node, std::string& text) const {
  const size_t open = std::min(text.find("[]"), IsScriptLanguage(run.language) ? text.find("{}") : npos);
  if (open == npos) return false;
  const std::string operand = MakeOperandText(run, node);
  if (operand.empty()) return false;
  text.insert(open + 1, operand);
  return true;
}

// --- Statements

std::string Generator::MakeTypeDeclaration(GenerationRun& run, Node* node, bool terminated) const {
  if (terminated && IsObjectForFollower(node)) return {};
  const std::string& name = node->rec.name;
  const std::string end = terminated ? ";" : "";
  const std::string head = SourceHead(node);
  std::string created = option::GenConstructorWithNewFunc ? name + "->new()" : "new " + name;
  std::string arguments = head == "[]" ? head : TranslateExpression(run, head, node);
  for (std::string_view word : {"class", "enum", "struct", "union"}) {
    if (arguments == word) arguments.clear();
    if (arguments.starts_with(std::string(word) + " ")) arguments.erase(0, word.size() + 1);
  }
  if (PosCharOutsideQuotes('[', name) != npos) {
    return created.ends_with("[]") ? created.substr(0, created.size() - 1) + arguments + "]" : created;
  }
  if (arguments.starts_with('[')) return created + arguments + end;
  if (const size_t group = arguments.find('>'); arguments.starts_with('<') && group != npos) {
    if (group + 1 == arguments.size()) return created + arguments + end;
    const std::string rest(TrimLeft(std::string_view(arguments).substr(group + 1)));
    return created + arguments.substr(0, group + 1) + "(" + rest + ")" + end;
  }
  if (head == "[  ]") return created + "[" + arguments + "]" + end;
  return created + "(" + arguments + ")" + end;
}

std::string Generator::MakeArgumentList(GenerationRun& run, const std::vector<Node*>& arguments, ArgumentUse) const {
  std::vector<std::string> entries;
  for (Node* argument : arguments) entries.push_back(MakeDataStatement(run, argument, DataUse::Inline));
  return Join(entries, ", ");
}

std::string Generator::MakeCondition(GenerationRun& run, Node* node) const {
  if (std::string condition = ConditionInTitle(node); !condition.empty()) return condition;
  return JoinCondition(TranslateExpression(run, SourceHead(node), node),
                       MakeArgumentList(run, ArgumentChildren(node), ArgumentUse::Values), run.language);
}
