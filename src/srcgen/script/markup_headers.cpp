#include "srcgen/script/markup_headers.h"

#include <vector>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text_fields.h"
#include "outline/markup.h"
#include "outline/node_setters.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/shown_rows.h"
#include "platform/messages.h"
#include "settings/option.h"

struct MarkupAttribute {
  std::string name, value;
  bool keepsQuotes = true;  // as a node of its own
};
// The attributes stand in the element's text, or below it.
static Node* InsertElement(Place place, Node* anchor, const std::string& name,
                           const std::vector<MarkupAttribute>& attributes, bool asNodes = option::GenAttrNode) {
  std::string text;
  for (const MarkupAttribute& each : attributes) {
    text += (text.empty() ? "" : " ") + each.name + "=" + Quoted(each.value);
  }
  Node* element = CreateNode(place, anchor, name + " ()", asNodes ? "" : text);
  for (const MarkupAttribute& each : attributes) {
    if (!asNodes) break;
    const std::string value = each.keepsQuotes ? Quoted(each.value) : each.value;
    CreateNode(Place::LastChild, element, each.name + " (out)", "  " + value);
  }
  SetExpanded(element, element->HasChildren());
  return element;
}

Node* InsertXmlHeader(const Document& document, std::string encoding) {
  if (encoding.empty()) encoding = Say("Shift_JIS", "iso-8859-1");
  Node* root = document.tree.Root();
  Node* first = root->FirstChild();
  const bool behindFirst = first && first->rec.name == "_copy";  // which has to stay the first
  return InsertElement(behindFirst ? Place::After : Place::FirstChild, behindFirst ? first : root, "?xml",
                       {{"version", "1.0"}, {"encoding", encoding}});
}

Node* InsertSvgHeader(const Document& document, std::string encoding) {
  if (encoding.empty()) encoding = "iso-8859-1";
  Node* header = InsertElement(Place::FirstChild, document.tree.Root(), "?xml",
                               {{"version", "1.0"}, {"encoding", encoding}}, true);
  if (FindChild(document.tree.Root(), IsDocTypeNode)) return header;
  return CreateNode(Place::After, header, "!DOCTYPE ()",
                    "svg PUBLIC \"-//W3C//DTD SVG 20000303 Stylable//EN\" "
                    "\"http://www.w3.org/TR/2000/03/WD-SVG-20000303/DTD/svg-20000303-stylable.dtd\"");
}

Node* InsertProgramPage(const Document& document) {
  const std::string program = BaseNameOf(document.fileName);
  Node* page = CreateNode(Place::FirstChild, document.tree.Root(), "_part ()", ".html");
  if (IsJavaScriptFileLanguage(document.language)) {
    InsertElement(Place::LastChild, page, "script", {{"src", program + ".js"}});
  } else {
    InsertElement(Place::LastChild, page, "applet",
                  {{"code", program, false}, {"height", "200", false}, {"width", "200", false}});
  }
  SetExpanded(page, true);
  return page;
}

std::string HeaderEncoding(const Tree& tree) {
  const std::string usual(Say("Shift_JIS", "iso-8859-1"));
  std::string bytes;
  return EncodeAs(WriteTreeText(tree.Root()), usual, bytes) ? usual : "utf-8";
}
