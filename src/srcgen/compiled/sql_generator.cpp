// SQL: a trunk with columns below it creates a table, any other one is a statement.
#include "base/query_words.h"
#include "base/text.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "srcgen/node_rules.h"
#include "srcgen/whole_statement.h"

namespace {

// What stands below a node: the columns of a table, the clauses of a statement or the statements of a trigger.
enum class Content : uint8_t { Columns, Clauses, Statements };
bool IsView(std::string_view kind) { return kind == "view" || kind.ends_with(" view"); }  // "temp view"
bool IsIndex(const std::string& title) {
  return StartsWithNoCase(title, "create index ") || StartsWithNoCase(title, "create unique index ");
}
bool EndsWithBegin(std::string_view title) {
  const std::string words = " " + LowerCase(TrimRight(title));
  return words.ends_with(" begin") || words.ends_with(" begin atomic");
}
Content ContentOf(const Node* node) {
  const std::string head = LowerCase(TrimLeft(SourceHead(node)));
  if (IsView(head)) return Content::Clauses;
  if (head.starts_with("trigger ")) return Content::Statements;
  constexpr std::string_view kVerbs =
      " alter create delete drop explain grant insert merge pragma revoke select truncate update with ";
  const std::string title = LowerCase(node->rec.name) + " " + head;
  if (HasWord(" else if while ", SplitAt(title, " ").before) && EndsWithBegin(title)) return Content::Statements;
  if (!HasWord(kVerbs, SplitAt(title, " ").before)) return Content::Columns;
  if (CreatesTable(title) || IsIndex(title)) return Content::Columns;
  const bool holdsStatements = title.starts_with("create trigger ") || EndsWithBegin(title);
  return holdsStatements ? Content::Statements : Content::Clauses;
}

// What stands below it belongs to no statement: "begin" of a transaction, too.
bool IsTransaction(const Node* node) {
  const std::string name = LowerCase(node->rec.name);
  return IsFuncNode(node) && (name == "begin" || name.starts_with("begin "));
}
bool IsGroup(const GenerationRun& run, const Node* node) {
  return IsPatternCommentOrPartNode(node) || run.KeywordOf(node) == kwContinued || IsTransaction(node);
}

const Node* HolderOf(const GenerationRun& run, const Node* node) {
  const Node* table = node->Parent();
  while (table && table->Parent() && (IsGroup(run, table) || IsLeafNode(table))) table = table->Parent();
  return table && table->Parent() ? table : nullptr;
}
// What stands around a node: columns within a clause are clauses, too.
Content ContentAround(const GenerationRun& run, const Node* node) {
  const Node* holder = HolderOf(run, node);
  if (!holder) return Content::Columns;
  const Content content = ContentOf(holder);
  return content == Content::Columns && ContentAround(run, holder) == Content::Clauses ? Content::Clauses : content;
}
bool IsInTable(const GenerationRun& run, const Node* node) { return HolderOf(run, node) != nullptr; }
bool IsColumn(const Node* node) {
  return !IsPatternCommentOrPartNode(node) && !IsForReaders(node) && !IsSettingNode(node) && !IsGlossaryNode(node);
}
bool HoldsColumn(const Node* node) {
  return IsColumn(node) || (IsPatternCommentOrPartNode(node) && FindChild(node, HoldsColumn));
}
// What only groups columns ends with the last of them.
bool HasColumnBehind(const GenerationRun& run, const Node* node) {
  if (NextSiblingWhere(node->NextSibling(), HoldsColumn)) return true;
  const Node* group = node->Parent();
  return group && group->Parent() && (IsGroup(run, group) || IsLeafNode(group)) && IsInTable(run, group) &&
         HasColumnBehind(run, group);
}

// Of "select" the columns, of "values" the rows, but not "from t".
bool HasItemBehind(const Node* node) {
  constexpr std::string_view kClauses =
      " and as cross end except fetch from full group having inner intersect into join left limit natural offset on or "
      "order returning right set union using values where window ";
  const Node* next = NextSiblingWhere(node->NextSibling(), IsColumn);
  return next && !HasWord(kClauses, LowerCase(SplitAt(next->rec.name, " ").before));
}

class SqlGenerator : public Generator {
 public:
  Statement MakeStatement(GenerationRun& run, Node* node) const override;
  std::string MakeDataStatement(GenerationRun& run, Node* node, DataUse) const override {
    const Content content = ContentAround(run, node);
    const bool needsComma = content == Content::Columns
                                ? HasColumnBehind(run, node) || (IsLeafNode(node) && FindChild(node, HoldsColumn))
                                : IsLeafNode(node) && HasItemBehind(node);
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
// "CREATE TABLE books () // ) ENGINE=InnoDB" says what stands behind the columns.
Statement MakeTableWithOptions(const Node* node) {
  const std::string word = StartsWithNoCase(node->rec.name, "create ") ? "" : "create table ";
  return {.text = word + node->rec.name + " (", .block = BlockEnd{std::string(Trim(SourceHead(node))) + ";"}};
}
Statement MakeTable(GenerationRun& run, Node* node) {
  if (TrimLeft(SourceHead(node)).starts_with(')')) return MakeTableWithOptions(node);
  const std::string kind(Trim(SplitAtDoubleSpace(SourceHead(node)).head)), &name = node->rec.name;
  const std::string title = name + SpacedSourceHead(node);
  const Content content = ContentOf(node);
  if (IsTransaction(node) && ContentAround(run, node) == Content::Statements) {
    return {.text = title, .block = BlockEnd{"end;"}};
  }
  if (IsTransaction(node)) return {.text = title + ";", .block = BlockEnd{""}};
  if (ContentAround(run, node) == Content::Clauses) return {.text = title, .block = BlockEnd{""}};
  if (content == Content::Statements) {
    const std::string head = StartsWithNoCase(kind, "trigger ") ? "create trigger " + name + kind.substr(7) : title;
    if (FindChild(node, [](const Node* child) { return IsTransaction(child) && child->HasChildren(); })) {
      return {.text = head, .block = BlockEnd{""}};  // which begins and ends it
    }
    const Node* const next = GetNextCodeSibling(node);
    const bool hasElse = next && EqualsNoCase(FirstWordOf(next), "else");
    const std::string end = std::string(Contains(head, " BEGIN") ? "END" : "end") + (hasElse ? "" : ";");
    return {.text = head + (EndsWithBegin(head) ? "" : " begin"), .block = BlockEnd{end}};
  }
  if (content == Content::Clauses && !IsView(LowerCase(kind))) return {.text = title, .block = BlockEnd{";"}};
  if (CreatesTable(title) || IsIndex(title)) return {.text = title + " (", .block = BlockEnd{");"}};
  if (IsView(LowerCase(kind))) return {.text = "create " + kind + " " + name + " as", .block = BlockEnd{";"}};
  const bool isCondition = StartsWithNoCase(kind, "if ");  // "if not exists"
  const std::string before = kind.empty() || isCondition || EqualsNoCase(kind, "table") ? "" : kind + " ",
                    behind = isCondition ? kind + " " : "";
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
  Statement statement = ApplyRules(run, node, {kFirstRules, kSharedRules, kLastRules});
  if (statement.text.empty() && IsTextBlockNode(node)) statement.text = DecodeLineBreaks(SourceHead(node));
  // A clause has a row of its own, or what "where" tests: nobody who sees them thinks of a sign before them.
  std::string& line = statement.block ? statement.block->text : statement.text;
  const Node* const next = line.ends_with(';') && !HoldsSourceLines(node) ? GetNextCodeSibling(node) : nullptr;
  if (next && IsBranchOf(next, node)) line.pop_back();
  return statement;
}

const SqlGenerator generator;
const LanguageEntry entry{
    LanguageSet::Of(kSQL), generator, {.comment = {"--", "-- ", "--"}, .commentOut = "-- ", .linePrefix = "-- "}};

}  // namespace
