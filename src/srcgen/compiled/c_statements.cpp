// Calls, control structures and the ends of blocks.
#include "srcgen/compiled/c_statements.h"

#include <algorithm>
#include <vector>

#include "base/text.h"
#include "outline/declarations.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/type_heads.h"
#include "srcgen/compiled/c_generator.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/operands.h"

// "struct  origin, *first": what the type's last line declares.
static std::string NamesOfType(const TypeHead& head, const Node* type) {
  const bool isType =
      HasWord(" enum union ", head.keyword) || Contains(head.keyword, "struct") || head.keyword.starts_with("typedef ");
  return isType && !HasBaseList(head, type) ? head.bases : "";
}

// "} Point;" for a typedef, "} p;" for a variable that follows the type, else "};"
std::string MakeTypeEnd(GenerationRun& run, Node* node) {
  const TypeHead head = TypeHeadOf(node);
  if (const std::string names = NamesOfType(head, node); !names.empty()) return "} " + names + ";";
  if (Node* next = node->NextSibling(); next && NamesTypeBefore(next)) {
    return IsClassNode(next) ? "} " + next->rec.name + ";" : "} " + run.generator->MakeDataStatement(run, next);
  }
  if (head.keyword.starts_with("typedef ") && node->rec.name != "_") return "} " + node->rec.name + ";";
  return "};";
}

bool NamesTypeBefore(const Node* node) {
  const Node* type = node->PrevSibling();
  if (!type || !IsClassNode(type) || !type->HasChildren() || node->HasChildren()) return false;
  const TypeHead head = TypeHeadOf(type);
  if (!NamesOfType(head, type).empty()) return false;
  if (IsClassNode(node)) {
    return head.keyword == "typedef struct" || (head.keyword.starts_with("typedef ") && type->rec.name == "_");
  }
  const bool isType = (HasDataTypeDeclHead(type) && head.keyword != "extern") || head.keyword.starts_with("typedef ");
  const std::string own = SourceHead(node);
  return IsOutNode(node) && isType && (own.empty() || own.starts_with("  {"));
}

std::string CGenerator::MakePostTest(GenerationRun& run, Node* node) const {
  const std::string head = SourceHead(node);
  if (run.language != kSpecC || !StartsWithNoCase(head, "timing")) return CompiledGenerator::MakePostTest(run, node);
  return "timing {" + TranslateExpression(run, TrimLeft(std::string_view(head).substr(6)), node) + "}";
}

namespace {

constexpr KeywordSet kIfs{kwHashIf, kwHashIfDef, kwHashIfNDef}, kBranches{kwHashElif, kwHashElse};

// "#ifdef" up to its "#endif". It begins with rows below it, which end with them, or is typed: then all of it is.
struct Condition {
  const Node* branch = nullptr;  // the last one
  bool isTyped = false;
};

// Nothing behind the rows below it says where the directive ends.
bool EndsItself(const GenerationRun& run, const Node* directive) {
  const auto isDirective = [&](const Node* node) {
    const TKeywordCode code = run.KeywordOf(node);
    return kIfs(code) || kBranches(code) || code == kwHashEndif;
  };
  const Node* next = GetNextCodeSibling(directive);
  if (next && kBranches(run.KeywordOf(next)) && next->HasChildren()) return false;
  while (next && !isDirective(next)) next = GetNextCodeSibling(next);
  if (!next || kIfs(run.KeywordOf(next))) return true;

  std::vector<const Node*> directives;
  const Node* first = directive->Parent()->FirstChild();
  for (const Node* node = isDirective(first) ? first : GetNextCodeSibling(first); node;
       node = GetNextCodeSibling(node)) {
    if (isDirective(node)) directives.push_back(node);  // others belong to the branch before them
  }
  const auto endsGivenBy = [&](const Node* node) {
    const TKeywordCode code = run.KeywordOf(node);
    return code == kwHashEndif ? 1 : kIfs(code) && !node->HasChildren() ? -1 : 0;
  };
  // The rows with "#endif" still to come, without those that typed conditions still to come need.
  long ends = 0;
  for (const Node* node : directives) ends += endsGivenBy(node);

  std::vector<Condition> open;
  for (const Node* node : directives) {
    ends -= endsGivenBy(node);
    const TKeywordCode code = run.KeywordOf(node);
    if (!open.empty() && open.back().branch->HasChildren()) {
      const Condition last = open.back();
      const long typed = std::ranges::count_if(open, &Condition::isTyped);
      const bool isNext = GetPrevCodeSibling(node) == last.branch;
      const bool holdsRows = kBranches(code) && node->HasChildren();
      const bool leavesEnough = ends >= typed + kBranches(code);  // for the typed conditions around it
      const bool goesOn = !kIfs(code) && (last.isTyped || typed == 0 || (isNext && (holdsRows || leavesEnough)));
      if (last.branch == directive) return !goesOn;
      if (!goesOn) open.pop_back();
    }
    if (kIfs(code)) {
      open.push_back({node, !node->HasChildren()});
    } else if (!open.empty()) {
      kBranches(code) ? void(open.back().branch = node) : open.pop_back();
    }
  }
  return true;
}

}  // namespace

Statement MakeCBlock(GenerationRun& run, Node* node) {
  const BlockForm* form = FindBlockForm(run, node);
  if (!form) return {};
  Statement statement = MakeBlock(run, node, *form);
  if (form->end == "#endif" && !EndsItself(run, node)) statement.block->text.clear();
  return statement;
}

Statement MakeKeywordStatement(GenerationRun& run, Node* node) {
  constexpr KeywordSet kDirectives{kwHashDefine, kwHashElse, kwHashEndif, kwHashIf,   kwHashIfDef,  kwHashIfNDef,
                                   kwHashUndef,  kwHashElif, kwHashError, kwHashLine, kwHashPragma, kwInclude};
  if (kDirectives(run.KeywordOf(node))) {
    const std::string word = run.KeywordOf(node) == kwHashElif ? "#elif" : node->rec.name;  // the menu has "#elsif"
    return {ReplaceAll(word + SpacedSourceHead(node), kLineMark, " \\" + std::string(kLineMark))};
  }
  if (const LineForm* form = FindLineForm(run, node)) return {ExpandForm(run, node, form->form)};
  return MakeCBlock(run, node);
}

std::string MakeIncludeLine(const GenerationRun& run, const Node* node) {
  const std::string head = SourceHead(node);
  const bool isFile = Contains(head, ".") && !Contains(head, "(");  // unlike a macro, which quotes would change
  const bool isMarked = head.empty() || head[0] == '"' || head[0] == '<' || (isFile && !run.completes);
  return node->rec.name + (head.empty() ? "" : " ") + (isMarked ? head : "\"" + head + "\"");
}
