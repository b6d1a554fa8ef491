// Calls, control structures and the ends of blocks.
#include "srcgen/compiled/c_statements.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/surroundings.h"
#include "srcgen/compiled/c_generator.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/expressions.h"
#include "srcgen/indentation.h"
#include "srcgen/source_text.h"
#include "srcgen/statements.h"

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

Statement MakeCBlock(GenerationRun& run, Node* node) {
  const BlockForm* form = FindBlockForm(run, node);
  if (!form) return {};
  Statement statement = MakeBlock(run, node, *form);
  if (form->end == "#endif") {  // the last branch writes it, unless the outline does
    constexpr KeywordSet kBranches{kwHashElse, kwHashElif}, kOthers{kwHashIf, kwHashIfDef, kwHashIfNDef, kwHashEndif};
    const auto is = [&](const Node* next, const KeywordSet& words) { return next && words(run.KeywordOf(next)); };
    const Node* next = GetNextCodeSibling(node);
    const bool isEnded = is(next, {kwHashEndif});
    // What has come between two branches belongs to the first.
    while (next && !is(next, kBranches) && !is(next, kOthers)) next = GetNextCodeSibling(next);
    if (isEnded || is(next, kBranches)) statement.block->text.clear();
  }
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

std::string MakeIncludeLine(const Node* node) {
  const std::string head = SourceHead(node);
  const bool isMarked = head.empty() || head[0] == '"' || head[0] == '<';
  return node->rec.name + (head.empty() ? "" : " ") + (isMarked ? head : "\"" + head + "\"");
}
