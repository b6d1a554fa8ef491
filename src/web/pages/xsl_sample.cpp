// A style sheet that shows an XML document as a page: a sample, as a part of the document, to be edited.
#include <algorithm>

#include "base/paths.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "editing/edit.h"
#include "outline/description.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/settings.h"
#include "web/pages/skins.h"

namespace {

constexpr std::string_view kSheetFile = ".xsl";  // beside the document, with its name

Node* Element(Node* parent, std::string_view name, std::string_view text = {}) {
  return CreateNode(Place::LastChild, parent, std::string(name) + " ()", text);
}

Node* TextElement(Node* parent, std::string_view name, std::string_view text) {
  return Element(parent, name, " %% " + std::string(text));
}

Node* With(Node* element, std::string_view attribute, std::string_view value) {
  CreateNode(Place::LastChild, element, std::string(attribute) + " (out)", "  \"" + std::string(value) + "\"");
  return element;
}

Node* StyleSheetInstruction(Place place, Node* anchor) {
  Node* node = CreateNode(place, anchor, "?xml-stylesheet ()");
  return With(With(node, "type", "text/xsl"), "href", BaseNameOf(DocumentOf(node).fileName) + ".xsl");
}

// An element that stands as it was typed is called by its tag.
std::string NameOf(const Node* node) {
  if (HoldsSourceLines(node)) {
    const std::string text = GetNodeBodyText(node);
    return BeginsElement(text) ? text.substr(1, text.find_first_of(" />", 1) - 1) : "";
  }
  const std::string_view name = TrimRight(SplitAt(node->rec.name, "[").before);
  return ReplaceAll(TrimRight(name.substr(0, name.size() - name.ends_with('/'))), " ", "_");  // "link/"
}

// The way from an element to this one. Names of a namespace are compared as they stand in the file, so that the style
// sheet needs none.
std::string StepTo(const Node* node) {
  const std::string name = NameOf(node);
  const bool isAttribute = IsOutNode(node);
  const auto isDefault = [](const Node* each) { return Contains(" " + AttributesOf(each), " xmlns="); };
  const bool isPlain = !Contains(name, ":") && (isAttribute || !AncestorWhere(const_cast<Node*>(node), isDefault));
  return (isAttribute ? "@" : "") + (isPlain ? name : "*[name()='" + name + "']");
}

// What the elements of one name hold under another one.
struct Field {
  std::string name, step;
  std::vector<const Node*> nodes;
  bool isRepeated = false;  // an element has several

  bool HasWords() const {
    return std::ranges::any_of(nodes, [](const Node* node) {
      return HoldsSourceLines(node) || !GetNodeBodyText(node).empty() || FindChild(node, IsTextBlockNode);
    });
  }
  // All that the elements have, in the text of their rows: "link/ () // href="a.html"".
  bool HasAttributesAlone() const {
    return !HasWords() && !step.starts_with('@') &&
           std::ranges::any_of(nodes, [](const Node* node) { return Contains(GetNodeHeadText(node), "="); });
  }
};

std::vector<Field> FieldsOf(const std::vector<const Node*>& elements) {
  std::vector<Field> fields;
  for (const Node* element : elements) {
    for (const Node* child = element->FirstChild(); child; child = child->NextSibling()) {
      const std::string name = NameOf(child);
      const bool isOther = (IsPatternCommentOrPartTextNode(child) && !HoldsSourceLines(child)) || IsExcludedNode(child);
      if (isOther || name.empty() || name.starts_with("xmlns") || Contains("!?", name.substr(0, 1))) continue;
      auto known = std::ranges::find(fields, name, &Field::name);
      if (known == fields.end()) known = fields.insert(known, {name, StepTo(child)});
      known->isRepeated |= !known->nodes.empty() && known->nodes.back()->Parent() == element;
      known->nodes.push_back(child);
    }
  }
  return fields;
}
std::vector<Field> FieldsOf(const Field& field) { return FieldsOf(field.nodes); }

std::string Path(const std::string& from, const std::string& step) { return from.empty() ? step : from + "/" + step; }

bool IsGoal(const Node* node) { return node->rec.name.starts_with("GOALS"); }

Node* ValueOf(Node* parent, const std::string& path) { return With(Element(parent, "xsl:value-of"), "select", path); }

// Of an element that holds no others.
void AddValue(Node* parent, const Field& field, const std::string& path) {
  if (!field.HasAttributesAlone()) return void(ValueOf(parent, path));
  Node* const each = With(Element(parent, "xsl:for-each"), "select", Path(path, "@*"));
  ValueOf(Element(each, "div"), ".");
}

// What a reviewer answers below each entry.
void AddCheckMarks(Node* parent, const Node* xml) {
  if (!IsGoal(xml)) {
    Node* checks = Element(parent, "div", "class=\"_cmm_check\"");
    Element(checks, "input", "type=\"checkbox\" value=\"Implemented\" %% Implemented");
    Element(checks, "_text", " %% /<input type=\"checkbox\" value=\"Excluded\">Excluded</input>");
  }
  Node* lines = With(Element(parent, "xsl:for-each"), "select", "./_line");
  ValueOf(With(Element(lines, "div"), "class", "_line"), ".");
}

// What an element says itself, beside those that it holds. Attributes are none of its text.
void AddWords(Node* parent, const Field& field, const std::vector<Field>& inner, const std::string& path) {
  if (!field.HasWords()) return;
  const bool isWhole = std::ranges::all_of(inner, [](const Field& each) { return each.step.starts_with('@'); });
  if (isWhole) return void(ValueOf(parent, path.empty() ? "." : path));
  ValueOf(With(Element(parent, "xsl:for-each"), "select", Path(path, "text()[normalize-space()]")), ".");
}

// The path leads there from the element that the style sheet is looking at, which is the field itself without one.
void AddBody(Node* parent, const Field& field, const std::string& path, int depth, bool isReview) {
  const std::string number = std::to_string(depth);
  const Node* xml = field.nodes.front();
  TextElement(parent, depth <= 6 ? "h" + number : "div class=\"h" + number + "\"", field.name);
  if (isReview && IsGoal(xml)) {
    Element(Element(parent, "div", "class=\"_cmm_check\""), "input",
            "type=\"button\" value=\"Score\" onclick=\"calc();\"");
  }
  const std::vector<Field> fields = FieldsOf(field);
  if (fields.empty()) return AddValue(parent, field, path.empty() ? "." : path);
  AddWords(parent, field, fields, path);
  Node* block = Element(parent, "div");
  const bool isChecked = isReview && IsCmmNode(xml->FirstChild());
  const bool isList = fields.size() == 1 && !fields[0].step.starts_with('@');
  for (const Field& inner : fields) {
    const std::string way = Path(path, inner.step);
    if (!isChecked && !isList && !inner.isRepeated) {
      AddBody(block, inner, way, depth + 1, isReview);
      continue;
    }
    Node* each = With(Element(block, "xsl:for-each"), "select", way);
    if (isChecked) return AddCheckMarks(each, xml);
    if (isList && FieldsOf(inner).empty()) return AddValue(Element(each, "div"), inner, ".");
    AddBody(each, inner, "", depth + 1, isReview);
  }
}

// Everything below the node, a line each for what repeats.
void AddCellText(Node* cell, const Field& field, const std::string& path) {
  const std::vector<Field> fields = FieldsOf(field);
  if (fields.empty() && !field.isRepeated) return AddValue(cell, field, path);
  Node* each = With(Element(cell, "xsl:for-each"), "select", path);
  if (fields.empty()) return AddValue(Element(each, "div"), field, ".");
  if (field.HasWords()) AddWords(Element(each, "div"), field, fields, "");
  for (const Field& inner : fields) AddCellText(Element(each, "div"), inner, inner.step);
}

// A row for each record and a column for each of its fields. What holds no records has a row for each field.
void AddTable(Node* table, const Node* xml, bool showsNames) {
  const Field whole{NameOf(xml), StepTo(xml), {xml}};
  std::vector<Field> fields = FieldsOf(whole), records = fields;
  std::erase_if(records, [](const Field& each) { return each.step.starts_with('@'); });
  const std::vector<Field> columns = records.size() == 1 ? FieldsOf(records[0]) : std::vector<Field>();
  const auto addName = [](Node* row, const Field& field) { TextElement(row, "th", field.name); };
  if (columns.empty()) {
    if (fields.empty()) fields = {whole};
    for (const Field& field : fields) {
      Node* row = Element(table, "tr");
      if (showsNames) addName(row, field);
      AddCellText(Element(row, "td"), field, field.nodes[0] == xml ? whole.step : Path(whole.step, field.step));
    }
    return;
  }
  if (showsNames) {
    Node* row = Element(table, "tr");
    for (const Field& field : columns) addName(row, field);
  }
  Node* each = With(Element(table, "xsl:for-each"), "select", Path(whole.step, records[0].step));
  Node* row = Element(each, "tr");
  for (const Field& field : columns) AddCellText(Element(row, "td"), field, field.step);
}

// Records side by side get an element around them, which a document needs.
void WrapRecords(Tree& tree) {
  Node* first = tree.Root()->FirstChild();
  while (first && (first->rec.name.starts_with('?') || IsNonContentNode(first))) first = first->NextSibling();
  if (!first || !first->NextSibling()) return;
  for (const Node* node = first; node; node = node->NextSibling()) {
    if (node->rec.name != first->rec.name) return;
  }
  Node* wrapper = CreateNode(Place::Before, first, first->rec.name + "s ()");
  while (Node* next = wrapper->NextSibling()) tree.Move(next, Place::LastChild, wrapper);
}

// The last entry of the last chapter is commented on.
bool IsReviewSheet(const Tree& tree) {
  const Node* node = tree.Root();
  for (int level = 0; level < 3 && node; ++level) node = node->LastChild();
  return node && IsCmmNode(node->FirstChild());
}

struct Form {
  bool isTable;
  const Option &showsFileName, &showsItemNames;
  const std::string& skin;
};

void AddStyleSheet(Node* part, const std::string& title, const Form& form, bool isReview) {
  const Document& document = DocumentOf(part);
  const char* charset = JapaneseUI() ? "Shift_JIS" : "iso-8859-1";
  With(With(Element(part, "?xml"), "version", "1.0"), "encoding", charset);
  Node* sheet = With(Element(part, "xsl:stylesheet"), "version", "1.0");
  With(sheet, "xmlns:xsl", "http://www.w3.org/1999/XSL/Transform");
  Node* html = Element(With(Element(sheet, "xsl:template"), "match", "/"), "html");
  Node* head = Element(html, "head");
  TextElement(head, "title", title);
  if (option::GenMeta) {
    With(With(Element(head, "meta"), "http-equiv", "content-type"), "content",
         std::string("text/html;charset=") + charset);
  }
  if (const std::string css = FindCssForNode(document.tree.Root()); !css.empty()) {
    With(With(Element(head, "meta"), "http-equiv", "content-style-type"), "content", "text/css");
    With(With(With(Element(head, "link"), "rel", "stylesheet"), "type", "text/css"), "href", css);
    if (isReview) With(Element(head, "script"), "src", "calc.js");
  }
  std::string initials;
  for (const std::string& word : Split(title, " ")) initials += word.substr(0, CharLength(word, 0));
  Node* place = Element(html, "body", isReview ? "onload=\"setPrevResultToKPA('" + initials + "');\"" : "");
  if (form.showsFileName) TextElement(place, "h2", title);
  if (form.isTable) {
    place = With(With(Element(place, "table"), "cellspacing", "0"), "border", "1");
    if (!isReview) return AddTable(place, document.tree.Root()->LastChild(), form.showsItemNames);
  }
  if (isReview) place = With(Element(place, "form"), "name", "myform");
  const Node* const xml = document.tree.Root()->LastChild();
  AddBody(place, {NameOf(xml), StepTo(xml), {xml}}, StepTo(xml), 2, isReview);
}

void GenSampleXsl(Command& command) {
  Document& document = FocusedDocument();
  Tree& tree = document.tree;
  if (!tree.Root()->HasChildren()) return;
  const bool isTable = command.variant == "table";
  const Form form{isTable, isTable ? option::OutFileNameForXslAsTable : option::OutFileNameForXsl,
                  isTable ? option::OutItemNameForXslAsTable : option::OutItemNameForXsl,
                  isTable ? Settings.cssForXslTable : Settings.cssForXslHtml};
  const TreeEdit edit(document, Reason::Inserting);
  WrapRecords(tree);
  std::string title = GetDocumentDescription(tree).title;
  if (title.empty()) {
    title = form.showsFileName ? BaseNameOf(document.fileName) : tree.Root()->LastChild()->rec.name;
  }
  const bool isReview = IsReviewSheet(tree);
  if (option::AutoGenCSS && form.skin != "NONE" && !FindCssPartNode(tree.Root())) ApplySkin(document, form.skin);

  // Of two parts for one file the older would be written last.
  const auto isSheet = [](const Node* node) { return IsPartNode(node) && GetNodeHeadText(node) == kSheetFile; };
  Node* older = FindChild(tree.Root(), isSheet);
  if (older && (older->PrevSibling() || older->NextSibling())) EraseNode(older);

  Node* declaration = FindChild(tree.Root(), NodeNamed{"?xml"});  // which has to stay the first
  Node* first = tree.Root()->FirstChild();
  Node* instruction = FindChild(tree.Root(), NodeNamed{"?xml-stylesheet"});
  if (!instruction) {
    instruction =
        declaration ? StyleSheetInstruction(Place::After, declaration) : StyleSheetInstruction(Place::Before, first);
  }
  Node* part = declaration ? CreateNode(Place::After, instruction, "_part ()", kSheetFile)
                           : CreateNode(Place::Before, first, "_part ()", kSheetFile);
  AddStyleSheet(part, title, form, isReview);
  tree.Select(tree.At(1));
}
const CommandEntry genSampleXsl{"GenSampleXsl", GenSampleXsl};

}  // namespace
