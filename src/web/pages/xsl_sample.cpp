// A style sheet that shows an XML document as a page: a sample, as a part of the document, to be edited.
#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "editing/edit.h"
#include "outline/description.h"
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
  return With(With(node, "type", "text/xsl"), "href", BaseNameOf(MainDocument().fileName) + ".xsl");
}

std::string ElementName(const Node* node) {
  return (IsOutNode(node) ? "@" : "") + ReplaceAll(TrimRight(SplitAt(node->rec.name, "[").before), " ", "_");
}

// From the record that the style sheet is looking at.
std::string PathFrom(const Node* record, const Node* node) {
  std::string path = ElementName(node);
  for (node = node->Parent(); node != record && node->Parent(); node = node->Parent()) {
    path.insert(0, ElementName(node) + "/");
  }
  return path;
}

// One child for each name that the nodes hold; repeated, when one of them has several.
struct Field {
  const Node* node;
  bool isRepeated = false;
};
std::vector<Field> FieldsOf(const std::vector<const Node*>& records) {
  std::vector<Field> fields;
  for (const Node* record : records) {
    for (const Node* child = record->FirstChild(); child; child = child->NextSibling()) {
      const auto known =
          std::ranges::find_if(fields, [&](const Field& each) { return each.node->rec.name == child->rec.name; });
      if (known == fields.end()) {
        fields.push_back({child});
      } else if (known->node->Parent() == record) {
        known->isRepeated = true;
      } else if (!known->node->HasChildren() && child->HasChildren()) {
        known->node = child;
      }
    }
  }
  return fields;
}

bool IsGoal(const Node* node) { return node->rec.name.starts_with("GOALS"); }

Node* ValueOf(Node* parent, const std::string& path) { return With(Element(parent, "xsl:value-of"), "select", path); }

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

void AddBody(Node* parent, const Node* xml, const Node* record, int depth, bool isReview) {
  const std::string number = std::to_string(depth);
  TextElement(parent, depth <= 6 ? "h" + number : "div class=\"h" + number + "\"", xml->rec.name);
  if (isReview && IsGoal(xml)) {
    Element(Element(parent, "div", "class=\"_cmm_check\""), "input",
            "type=\"button\" value=\"Score\" onclick=\"calc();\"");
  }
  const Node* first = xml->FirstChild();
  if (!first) return void(ValueOf(parent, xml == record ? "." : PathFrom(record, xml)));
  Node* block = Element(parent, "div");
  const bool isChecked = isReview && IsCmmNode(first);
  if (!isChecked && !AllChildren(xml, NodeNamed{first->rec.name})) {
    for (const auto& [child, isRepeated] : FieldsOf({xml})) {
      if (isRepeated) {
        Node* each = With(Element(block, "xsl:for-each"), "select", PathFrom(record, child));
        AddBody(each, child, child, depth + 1, isReview);
      } else {
        AddBody(block, child, record, depth + 1, isReview);
      }
    }
    return;
  }
  Node* each = With(Element(block, "xsl:for-each"), "select", PathFrom(record, first));
  if (isChecked) {
    AddCheckMarks(each, xml);
  } else if (first->HasChildren()) {
    AddBody(each, first, first, depth + 1, isReview);
  } else {
    ValueOf(Element(each, "div"), ".");
  }
}

// Everything below the node, a line each for what repeats.
void AddCellText(Node* cell, const Node* record, const Field& field) {
  const bool isList = field.isRepeated || field.node->HasChildren();
  if (!isList) return void(ValueOf(cell, PathFrom(record, field.node)));
  Node* each = With(Element(cell, "xsl:for-each"), "select", PathFrom(record, field.node));
  if (!field.node->HasChildren()) return void(ValueOf(Element(each, "div"), "."));
  for (const Field& inner : FieldsOf({field.node})) AddCellText(Element(each, "div"), field.node, inner);
}

// A row for each record and a column for each of its fields. What holds no records has a row for each field.
void AddTable(Node* table, const Tree& tree, const Node* xml, bool showsNames) {
  const Node* first = xml->FirstChild();
  const bool hasRecords = first && AllChildren(xml, NodeNamed{first->rec.name}) && first->HasChildren();
  std::vector<const Node*> records = {xml};
  if (hasRecords) records.clear();
  for (const Node* child = first; child && hasRecords; child = child->NextSibling()) records.push_back(child);
  const std::vector<Field> fields = FieldsOf(records);
  const auto addName = [](Node* row, const Field& field) { TextElement(row, "th", field.node->rec.name); };
  if (!hasRecords) {
    for (const Field& field : fields) {
      Node* row = Element(table, "tr");
      if (showsNames) addName(row, field);
      AddCellText(Element(row, "td"), tree.Root(), field);
    }
    return;
  }
  if (showsNames) {
    Node* row = Element(table, "tr");
    for (const Field& field : fields) addName(row, field);
  }
  Node* row = Element(With(Element(table, "xsl:for-each"), "select", PathFrom(tree.Root(), first)), "tr");
  for (const Field& field : fields) AddCellText(Element(row, "td"), field.node->Parent(), field);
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
  const Document& document = MainDocument();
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
    if (!isReview) return AddTable(place, document.tree, document.tree.Root()->LastChild(), form.showsItemNames);
  }
  if (isReview) place = With(Element(place, "form"), "name", "myform");
  AddBody(place, document.tree.Root()->LastChild(), document.tree.Root(), 2, isReview);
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
