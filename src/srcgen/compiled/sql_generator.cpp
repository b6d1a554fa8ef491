// SQL: a trunk with columns below it creates a table, any other one is a statement.
#include "base/text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/surroundings.h"
#include "outline/text_scan.h"
#include "srcgen/node_rules.h"
#include "srcgen/source_text.h"

namespace {

// What stands below a node: the columns of a table, the clauses of a statement or the statements of a trigger.
enum class Content : uint8_t { Columns, Clauses, Statements };
Content ContentOf(const Node* node) {
  const std::string head = LowerCase(TrimLeft(SourceHead(node)));
  if (head == "view") return Content::Clauses;
  if (head.starts_with("trigger ")) return Content::Statements;
  constexpr std::string_view kVerbs =
      " alter create delete drop explain grant insert merge pragma revoke select truncate update with ";
  const std::string title = LowerCase(node->rec.name) + " " + head;
  if (!HasWord(kVerbs, SplitAt(title, " ").before)) return Content::Columns;
  if (title.starts_with("create table ")) return Content::Columns;
  return title.starts_with("create trigger ") ? Content::Statements : Content::Clauses;
}

const Node* HolderOf(const GenerationRun& run, const Node* node) {
  const Node* table = node->Parent();
  while (table && (IsPatternCommentOrPartNode(table) || run.KeywordOf(table) == kwContinued)) table = table->Parent();
  return table && table->Parent() ? table : nullptr;
}
bool IsInTable(const GenerationRun& run, const Node* node) { return HolderOf(run, node) != nullptr; }
bool IsColumn(const Node* node) {
  return !IsPatternCommentOrPartNode(node) && !IsNoteNode(node) && !IsSettingNode(node) && !IsGlossaryNode(node);
}
bool HoldsColumn(const Node* node) {
  return IsColumn(node) || (IsPatternCommentOrPartNode(node) && FindChild(node, HoldsColumn));
}
// What only groups columns ends with the last of them.
bool HasColumnBehind(const GenerationRun& run, const Node* node) {
  if (NextSiblingWhere(node->NextSibling(), HoldsColumn)) return true;
  const Node* group = node->Parent();
  const bool isGroup = group && (IsPatternCommentOrPartNode(group) || run.KeywordOf(group) == kwContinued);
  return isGroup && IsInTable(run, group) && HasColumnBehind(run, group);
}

class SqlGenerator : public Generator {
 public:
  Statement MakeStatement(GenerationRun& run, Node* node) const override;
  std::string MakeDataStatement(GenerationRun& run, Node* node, DataUse, bool) const override {
    const Node* holder = HolderOf(run, node);
    const Content content = holder ? ContentOf(holder) : Content::Columns;
    const bool needsComma = content == Content::Columns && HasColumnBehind(run, node);
    std::string text = node->rec.name + SpacedSourceHead(node);
    const std::string_view end = content == Content::Statements ? ";" : needsComma ? "," : "";
    return text.ends_with(end) ? text : text.append(end);
  }
  std::string MakeSimpleStatement(GenerationRun&, Node* node, CallForm form) const override {
    const std::string text = node->rec.name + SpacedSourceHead(node);
    return form.terminated && !text.ends_with(';') ? text + ";" : text;
  }
};

Statement MakeColumn(GenerationRun& run, Node* node) { return {run.generator->MakeDataStatement(run, node)}; }
Statement MakeTable(GenerationRun& run, Node* node) {
  const std::string kind(Trim(SplitAtDoubleSpace(SourceHead(node)).head)), &name = node->rec.name;
  const std::string title = name + SpacedSourceHead(node);
  const Content content = ContentOf(node);
  if (content == Content::Statements) {
    const std::string head = StartsWithNoCase(kind, "trigger ") ? "create trigger " + name + kind.substr(7) : title;
    return {.text = head + (LowerCase(head).ends_with(" begin") ? "" : " begin"), .block = BlockEnd{"end;"}};
  }
  if (content == Content::Clauses && kind != "view") {
    const Node* holder = HolderOf(run, node);
    return {.text = title, .block = BlockEnd{holder && ContentOf(holder) == Content::Clauses ? "" : ";"}};
  }
  if (StartsWithNoCase(title, "create table ")) return {.text = title + " (", .block = BlockEnd{");"}};
  if (kind == "view") return {.text = "create view " + node->rec.name + " as", .block = BlockEnd{";"}};
  const bool isCondition = StartsWithNoCase(kind, "if ");  // "if not exists"
  const std::string before = kind.empty() || isCondition ? "" : kind + " ", behind = isCondition ? kind + " " : "";
  return {.text = "create " + before + "table " + behind + node->rec.name + " (", .block = BlockEnd{");"}};
}
Statement MakeLine(GenerationRun& run, Node* node) { return {run.generator->MakeSimpleStatement(run, node)}; }
Statement OpenContinued(GenerationRun&, Node*) { return {.block = BlockEnd{.text = "", .indents = false}}; }

constexpr NodeRule kFirstRules[] = {
    {Is<IsLeafNode>, MakeColumn},
    {Is<IsEmptyPlaceholderNode>, WriteBlankLine},
};
constexpr NodeRule kLastRules[] = {
    {[](const GenerationRun& run, const Node* node) { return run.KeywordOf(node) == kwContinued; }, OpenContinued},
    {[](const GenerationRun&, const Node* node) { return node->HasChildren(); }, MakeTable},
    {IsInTable, MakeColumn},
    {[](const GenerationRun&, const Node*) { return true; }, MakeLine},
};

Statement SqlGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  return ApplyRules(run, node, {kFirstRules, kSharedRules, kLastRules});
}

constexpr CommentForm kComment = {"--", "-- ", "--"};
const SqlGenerator generator;
const LanguageEntry entry{LanguageSet::Of(kSQL),
                          generator,
                          {.comment = kComment, .innerComment = kComment, .commentOut = "-- ", .linePrefix = "-- "}};

}  // namespace
