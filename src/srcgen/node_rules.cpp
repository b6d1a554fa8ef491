#include "srcgen/node_rules.h"

#include <string>
#include <unordered_map>

#include "base/language_facts.h"
#include "base/text.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/tree_state.h"
#include "srcgen/node_comments.h"
#include "srcgen/text_generator.h"

namespace {

Statement WriteDocumentation(GenerationRun& run, Node* node) {
  WriteEmbeddedDoc(run, node->FirstChild(), node->LastDescendant());
  return {.skipsSubtree = true};
}

// A page can hold a part in another language: that is a range of its own.
bool IsRange(const GenerationRun& run, const Node* node) {
  return IsMarkupLanguage(run.language) && IsPartNode(node) && !HasPatOrNoExtHead(node);
}

// A node that only holds others: they stand where it does.
Statement OpenGroup(GenerationRun& run, Node* node) {
  Statement statement{.block = BlockEnd{.text = "", .indents = false}};
  const bool hasRemark = IsUnderscoreNode(node) || (IsPartNode(node) && !IsInlineNode(node));
  if (hasRemark && !SourceBody(node).empty()) {
    statement.text = WriteTextAndFiles(run, node);
    statement.hasComment = true;
  }
  return statement;
}

// "list.forEach(x => {"
Statement WriteCallWithFunction(GenerationRun& run, Node* node) {
  const std::string head = SourceHead(node);
  const std::string object = node->rec.name.starts_with('.') ? run.generator->MakeOperandText(run, node) : "";
  if (head.empty()) return OpenFunctionValue(node, node->rec.name);
  if (node->rec.name == "return") return OpenFunctionValue(node, "return " + head);
  return OpenFunctionValue(
      node, object + node->rec.name + "(" + head + (head.ends_with('{') || LacksBraces(head) ? "" : ")"));
}

// "puts("Hello");" is no function that could be declared.
bool IsWholeLine(const GenerationRun& run, const Node* node) {
  const Node* before = run.KeywordOf(node) == kwElse ? GetPrevCodeSibling(node) : nullptr;
  if (before && !IsWholeCondition(run, before)) return false;  // that has a block to close
  return IsFuncOrVirtualNode(node) && !node->HasChildren() && node->rec.name.ends_with(';') &&
         node->rec.name.size() > 1 && IsProgrammingLanguage(run.language) && SourceHead(node).empty();
}
Statement WriteWholeLine(GenerationRun&, Node* node) {
  const std::string text = node->rec.name + SpacedSourceHead(node);
  return {text + (text.ends_with(';') || text.ends_with('}') ? "" : ";")};
}

// "while (x > 0) {" and "case 1:" are written as they are typed.
bool IsTypedHead(const GenerationRun& run, const Node* node) {
  const std::string& name = node->rec.name;
  if (name == "case" && node->HasChildren() && SourceHead(node).ends_with(": {"))
    return (HasBraces | IsPerlLanguage | IsStyleSheetLanguage)(run.language);
  if (!node->HasChildren() || !(name.ends_with('{') || name.ends_with(':'))) return false;
  if (!(HasBraces | IsPerlLanguage | IsStyleSheetLanguage)(run.language) || !SourceHead(node).empty() ||
      PassesList(node))
    return false;
  const bool isBranch = name.ends_with(':') && (name.starts_with("case ") || name.starts_with("default"));
  const bool isPhpBlock = name.ends_with("):") || name == "else:";  // up to "endif;"
  return name.ends_with('{') || isBranch || (isPhpBlock && IsPhpLanguage(run.language));
}
Statement WriteTypedHead(GenerationRun&, Node* node) {
  const std::string text = node->rec.name + SpacedSourceHead(node);
  return {.text = text, .block = BlockEnd{text.ends_with('{') ? "}" : ""}};
}

constexpr NodeRule kRules[] = {
    {IsWholeCondition, WriteWholeLine},
    {IsWholeLine, WriteWholeLine},
    {[](const GenerationRun& run, const Node* node) {
       return node->HasChildren() && run.KeywordOf(node) == kwContinued && !IsRange(run, node);
     },
     OpenGroup},
    {[](const GenerationRun& run, const Node* node) {
       const bool returnsOne = node->rec.name == "return" && node->HasChildren() && HoldsFunctionValue(node);
       return returnsOne ||
              (PassesFunctionValue(node, run.language) && !FindBlockForm(run, node) && !FindLineForm(run, node));
     },
     WriteCallWithFunction},
    {IsTypedHead, WriteTypedHead},
    {Is<IsDocNode>, WriteDocumentation},
    {Is<IsTestProgNode>, Skip},
    {[](const GenerationRun&, const Node* node) { return IsForeignPartNode(node); }, Skip},
    {Is<IsPartOfOwnSource>, OpenGroup},
    {Is<IsPatternNode>, WriteNothing},
    {Is<IsEmptyPlaceholderNode>, WriteNothing},
    {[](const GenerationRun& run, const Node* node) {  // "... %% ask Anna" is for those who read the outline
       return node->rec.name == "..." && IsFuncOrVirtualNode(node) && !node->HasChildren() &&
              SourceHead(node).empty() && LacksEllipsis(run.language);
     },
     WriteNothing},
    {Is<IsFormulaTextNode>, WriteNothing},  // belongs to the declaration before it
    {[](const GenerationRun&, const Node* node) {
       return IsPatternCommentOrPartNode(node) || (IsTextBlockNode(node) && !IsTransNode(node));
     },
     WriteCommentNode},
};

// What a part holds stands in its place, and in a page the rows below a sentence follow it. What stands below remarks
// and texts is no source elsewhere.
void PlaceContent(const GenerationRun& run, const Node* node, Statement& statement) {
  if (!node->HasChildren() || statement.skipsSubtree || !node->rec.name.starts_with('_')) return;
  if (IsPartNode(node) || (IsTextBlockNode(node) && IsMarkupLanguage(run.language))) {
    // A placeholder says nothing beside the content.
    if (IsPartNode(node) && SourceBody(node).empty()) statement.text.clear();
    statement.block = BlockEnd{.text = "", .indents = false};
  } else if (IsCommentNode(node) || IsTextBlockNode(node)) {
    statement.skipsSubtree = true;
  }
}

}  // namespace

const std::span<const NodeRule> kSharedRules = kRules;

Statement ApplyRules(GenerationRun& run, Node* node, std::initializer_list<std::span<const NodeRule>> tables) {
  for (const std::span<const NodeRule> table : tables) {
    for (const NodeRule& rule : table) {
      if (!rule.fits(run, node)) continue;
      Statement statement = rule.make(run, node);
      PlaceContent(run, node, statement);
      return statement;
    }
  }
  return {};
}

Statement WriteCommentNode(GenerationRun& run, Node* node) {
  // A part that stands in line has been written with its content.
  const bool isRemark = IsCommentNode(node) && !IsUnderscoreNode(node);
  Statement statement = {.text = WriteTextAndFiles(run, node),
                         .skipsSubtree = isRemark || (IsPartNode(node) && IsInlineNode(node)),
                         .hasComment = true};
  // A remark over several nodes: they stand where it does.
  if (IsUnderscoreNode(node) && node->HasChildren()) statement.block = BlockEnd{.text = "", .indents = false};
  return statement;
}

Statement WriteBlankLine(GenerationRun& run, Node*) {
  run.out.BlankLineOnce();
  return {};
}

Statement WriteCall(GenerationRun& run, Node* node) {
  return {.text = run.generator->MakeSimpleStatement(run, node, {}), .skipsSubtree = true};
}
bool HoldsOnlyRemarks(const Node* node) {
  const auto isMore = [](const Node* child) { return !IsPatternOrCommentNode(child) || child->HasChildren(); };
  return node->HasChildren() && !FindChild(node, isMore);
}

// The first function of each name that does something. All are gathered once behind a change of the tree, whose
// language tells what stands in a class.
static const Node* FindDefinedFunction(const Tree& tree, const std::string& name) {
  static TreeState known;
  static int language = kNone;
  static std::unordered_map<std::string, const Node*> functions;
  if (const int spoken = GetTreeLanguage(tree.Root()); !known.IsThatOf(tree) || language != spoken) {
    known = TreeState(tree);
    language = spoken;
    functions.clear();
    for (const Node* node = tree.Root()->Next(); node; node = node->Next()) {
      const bool isDefined = IsFuncOrVirtualNode(node) && node->HasChildren() && !HoldsOnlyRemarks(node);
      if (isDefined && !IsClassNode(MemberOwner(node))) functions.emplace(node->rec.name, node);
    }
  }
  const auto found = functions.find(name);
  return found == functions.end() ? nullptr : found->second;
}

bool IsRemarkedCall(const Node* node) {
  if (!HoldsOnlyRemarks(node)) return false;
  if (!SourceHead(node).empty()) return true;
  const Node* function = FindDefinedFunction(node->Owner(), node->rec.name);
  return function && node->Owner().IsBefore(function, node);
}
Statement WriteRemarkedCall(GenerationRun& run, Node* node) {
  return {run.generator->MakeSimpleStatement(run, node, {})};
}
Statement WriteValue(GenerationRun& run, Node* node) {
  Statement statement{ExpandForm(run, node, "%n%C;")};
  PassRowsBelow(run, node, statement);
  return statement;
}
Statement WriteLineForm(GenerationRun& run, Node* node) {
  return {ExpandForm(run, node, FindLineForm(run, node)->form)};
}

void PassRowsBelow(const GenerationRun& run, const Node* node, Statement& statement) {
  const auto isLeftOut = [&](const Node* child) {
    const bool isStatement = !IsInNode(child) && !IsClassNode(child) && !HasArgumentOrTemplateSign(child) &&
                             !IsTransNode(child) && !IsPatternOrCommentNode(child);
    return isStatement && !Contains(statement.text, child->rec.name);
  };
  const bool isCompared = run.isInPlace && !run.completes;  // with a typed line, which says nothing that follows it
  statement.skipsSubtree = isCompared || !FindChild(node, isLeftOut);
  if (!statement.skipsSubtree) statement.block = BlockEnd{.text = "", .indents = false};
}
Statement OpenBlockInLine(const std::string& call, std::string_view block, std::string_view end, int language) {
  std::string_view code = Trim(block.substr(1, block.size() - 2));
  const size_t names = code.starts_with('|') ? code.find('|', 1) + 1 : 0;
  const std::string variables(code.substr(0, names));
  code = TrimLeft(code.substr(names));
  const bool isEnded = end.empty() || code.empty() || code.ends_with(';') || code.ends_with('}');
  const std::string first = IndentOf(language) + std::string(code) + (isEnded ? "" : ";");
  return {.text = call + " {" + (names ? " " : "") + variables + "\n" + first,
          .block = BlockEnd{std::string("}").append(end)}};
}
Statement WriteCallBefore(GenerationRun& run, Node* node) {
  return {.text = run.generator->MakeSimpleStatement(run, node, {}), .block = BlockEnd{.text = "", .indents = false}};
}
