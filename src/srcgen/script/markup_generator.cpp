// Pages and data files: a trunk is an element, the out nodes below it are its attributes, its text is its content.

#include "base/language_facts.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/option.h"
#include "srcgen/indent.h"
#include "srcgen/node_comments.h"
#include "srcgen/node_rules.h"
#include "srcgen/script/embedded_script.h"
#include "srcgen/script/markup_element.h"
#include "srcgen/script/markup_headers.h"
#include "srcgen/tag_attributes.h"

namespace {

Node* FirstContentNode(const Tree& tree) {
  return FindChild(tree.Root(), [](const Node* node) { return !IsPartNode(node) && !IsCopyNode(node); });
}

bool IsXmlHeader(const Node* node) { return node && EqualsNoCase(node->rec.name, "?xml"); }
// With words or attributes it is an element like others.
bool IsLineBreak(const Node* node) {
  return (node->rec.name == "br" || node->rec.name == "br/") && node->text.empty() && !node->HasChildren();
}

// What stands in a document type: "<!ELEMENT title (#PCDATA)>", or one attribute of a list.
Statement MakeDeclaration(const Node* node) {
  const std::string text = node->rec.name + SpacedSourceHead(node);
  if (IsInAttListNode(node)) return {text};
  return {IsInDocTypeNode(node) ? "<!ELEMENT " + text + ">" : ""};
}

// "<?php ... ?>" with its text for code.
Statement MakeInlineScript(const Node* node) {
  const std::string& name = node->rec.name;
  std::string text = DecodeLineBreaks(SourceBody(node));
  if (text.empty()) text = SourceHead(node);
  const std::string start = "<" + name + (text.starts_with('@') ? "" : " ");  // "<%@language"
  return {.text = start + text + (name == "%" ? " %>" : " ?>"), .hasComment = true, .atMargin = name == "%"};
}

// What stands above the code of a page, for its readers alone.
bool IsAbovePage(const Node* node) {
  return IsInterpreterLine(node) || IsSettingNode(node) || IsForReaders(node) ||
         (IsPatternOrCommentNode(node) && !node->HasChildren());
}

// It writes nothing itself but its note.
bool IsGroup(const Node* node) {
  return node->HasChildren() && (IsHolderNode(node) || IsUnderscoreNode(node)) && !IsPartNode(node);
}

// "<?php ...", as a node of its own or as it was typed.
bool IsPhp(const Node* node) {
  const bool isTyped = HoldsSourceLines(node) || IsTextBlockNode(node);
  return IsPhpBlockNode(node) || (isTyped && GetNodeBodyText(node).starts_with("<?php"));
}

// Where "<%" was typed as a line of its own, the rows below it are code, whatever they became.
bool IsCodeOfPage(const Node* node) {
  const auto isOpen = [](const Node* each) { return HoldsSourceLines(each) && SourceBody(each).starts_with("<%"); };
  return !HoldsSourceLines(node) && !IsTextBlockNode(node) && AncestorWhere(node->Parent(), isOpen);
}

class MarkupGenerator : public Generator {
 public:
  void PrepareDocument(Document& document) const override;
  void GenerateFile(GenerationRun& run) const override;
  Statement MakeStatement(GenerationRun& run, Node* node) const override;
  std::string CommentOut(GenerationRun& run, std::string_view text, const Node* node) const override {
    return Generator::CommentOut(run, SeparateDashes(text), node);
  }
  bool StandsFirst(const GenerationRun& run, const Node* node) const override {
    return MayHaveXmlHeader(run.language) && !run.document.role.isPart && IsXmlHeader(node);
  }
};

void MarkupGenerator::PrepareDocument(Document& document) const {
  if (!IsXmlLanguage(document.language) || document.role.isPart || IsXmlHeader(FirstContentNode(document.tree))) return;
  if (document.language == kSVG) {
    if (option::AutoGenXMLAndDocTypeHeader) InsertSvgHeader(document, HeaderEncoding(document.tree));
  } else if (document.language != kSMIL && option::AutoGenXMLHeader) {
    InsertXmlHeader(document, HeaderEncoding(document.tree));
  }
}

void MarkupGenerator::GenerateFile(GenerationRun& run) const {
  const DocumentRole& role = run.document.role;
  if (role.isPart && (role.isFunction || role.isScript)) {
    RunScope scope(run, kJavaScript2);
    return run.generator->GenerateFile(run);
  }
  Node* const root = run.document.tree.Root();
  Node *first = root->FirstChild(), *code = first;
  while (code && (IsGroup(code) || IsAbovePage(code))) code = IsGroup(code) ? code->Next() : code->NextOutside();
  if (run.marked.first || IsXmlLanguage(run.language) || !code || !IsPhp(code)) return Generator::GenerateFile(run);
  if (IsInterpreterLine(first)) {
    GenerateNodes(run, first, first);
    first = first->NextSibling();
  }
  WriteOpeningCode(run, first, code);
  for (Node* node = code; node != root; node = node->Parent()) {
    if (node->NextSibling()) GenerateNodes(run, node->NextSibling(), node->Parent()->LastDescendant());
  }
}

Statement MarkupGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  if (run.language == kAsp && IsCodeOfPage(node)) {
    const Node* named = FindBelow(node->Owner().Root(), NodeNamed{"%"});  // "<%@language=JScript%>"
    const RunScope scope(run, named ? EmbeddedScriptLanguageOf(named).value_or(kVBScript) : kVBScript);
    return run.generator->MakeStatement(run, node);
  }
  if (IsLeafNode(node)) return MakeDeclaration(node);
  if (IsTagAttribute(node) || IsUnnamedRow(node)) return {};
  if (IsInterpreterLine(node) && !IsTextBlockNode(node))  // where a note would be a text of the page
    return {.text = node->rec.name + SpacedSourceHead(node), .hasComment = true};
  if (IsClassNode(node)) {
    if (!IsXmlLanguage(run.language) || !option::TreatDoctypeAsClass) return {.skipsSubtree = true};
    return MakeDeclarationOfClass(run, node);
  }
  if (IsEmptyPlaceholderNode(node)) return WriteBlankLine(run, node);
  if (IsLineBreak(node)) {
    run.out.CanComplete() ? run.out.Complete("<br/>") : run.out.Line(node, "<br/>");
    return {};
  }
  const bool isScript = IsEmbeddedScriptNode(node);
  if (node->HasChildren()) {
    if (isScript && !IsScriptWithSrcNode(node)) {
      WriteEmbeddedScript(run, node);
      return {.skipsSubtree = true};
    }
    if (IsStyleNode(node)) {
      WriteEmbeddedStyle(run, node);
      return {.skipsSubtree = true};
    }
  } else if (node->rec.name == "%" || IsPhpBlockNode(node)) {
    return MakeInlineScript(node);
  }
  static constexpr NodeRule kElement[] = {{[](const GenerationRun&, const Node*) { return true; }, MakeElement}};
  Statement statement = ApplyRules(run, node, {kSharedRules, kElement});
  const bool isPlaceholder = IsPartNode(node) && SourceBody(node).empty();  // a comment already
  if (!IsPartOrTextNode(node) || isPlaceholder) return statement;
  if (statement.text.empty() && IsTextBlockNode(node)) statement.text = DecodeLineBreaks(SourceHead(node));
  const bool isOfFile = IsForeignPartNode(node->Parent()) && DroppedTextOf(node->Parent()) == node;
  if (!isOfFile) statement.text = MarkupText(run, node, std::move(statement.text));
  const bool isRemark = IsCmmNode(node->Parent()) || IsCmmNode(node->Parent()->FirstChild());
  if (isRemark && IsTextBlockNode(node)) statement.text = KeepLines(statement.text);
  if (HoldsLayout(statement.text)) {
    statement.text.insert(0, NodeIndent(run, node));
    statement.atMargin = true;
  }
  return statement;
}

const MarkupGenerator generator;
const LanguageEntry entry{
    IsMarkupLanguage | LanguageSet::Of(kDTD, kJavaScript, kPHP3),
    generator,
    {.comment = {"<!--", "  ", "-->"}, .commentOut = "<!-- ", .commentOutEnd = " -->", .followsMark = true}};

}  // namespace
