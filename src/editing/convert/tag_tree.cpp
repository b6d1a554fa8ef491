// An outline of the elements of a page, one node for each tag, becomes an outline of its headings and texts.
#include <algorithm>
#include <bit>

#include "base/html_text.h"
#include "base/text.h"
#include "editing/edit.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/title.h"
#include "settings/command.h"

namespace {

// Elements that stay elements carry the sign for those of the page's own language.
constexpr std::string_view kKept[] = {"a", "div", "hr", "li", "table", "td", "tr", "ul"};

bool IsHeading(std::string_view name) { return name.size() == 2 && name[0] == 'h' && name[1] >= '1' && name[1] <= '6'; }

// The paragraphs behind a heading are its text. What can't stand in a title comes first there.
void MakeTitle(Node* node) {
  const std::string text = ReplaceAll(GetNodeBodyText(node), "\n", " ");
  const std::string title(GetTitleHead(text));
  SetNodeText(node, "");
  SetNodeTitle(node, title + " ()");
  MergeParagraphNodes(node, node->NextSibling());
  if (title.size() == text.size()) return;
  const std::string paragraphs = DecodeLineBreaks(GetNodeBodyText(node));
  SetNodeBodyWithPreview(node, text.substr(title.size()) + (paragraphs.empty() ? "" : "\n\n" + paragraphs));
}

void KeepElement(Node* node, std::string_view name) {
  constexpr int kSign = std::countr_zero(static_cast<uint32_t>(nsNative));
  SignTest{nsNative}(node) ? RemoveNodeSign(node, kSign) : AddNodeSign(node, kSign);
  if (name != "tr" || !node->HasChildren()) return;
  const Node* first = node->FirstChild();
  const std::string own = LowerCase(first->rec.name);
  if (!first->HasChildren() && (own == "a" || own == "p")) MergeParagraphNodes(node, node->FirstChild());
}

void MakePicture(Node* node) {
  static const AttributePattern source("src");
  const std::string file = source.ValueIn(AttributesOf(node));
  if (file.empty()) return;
  SetNodeText(node, file);
  SetNodeTitle(node, "_part ()");
  while (node->HasChildren()) EraseNode(node->FirstChild());  // the attributes
}

// The node to go on with.
Node* ConvertElement(Node* node) {
  const std::string name = LowerCase(node->rec.name);
  if (name == "head" || name == "body" || name == "html") {
    Node* next = name == "head" ? nullptr : node->FirstChild();
    if (next) LiftChildren(node);
    if (!next) next = node->NextOutside();
    EraseNode(node);
    return next;
  }
  if (IsHeading(name)) {
    MakeTitle(node);
  } else if (std::ranges::find(kKept, name) != std::end(kKept)) {
    KeepElement(node, name);
  } else if (name == "img" || name == "img/") {
    MakePicture(node);
  } else if (name == "p" && !node->HasChildren()) {
    SetNodeName(node, "_text");
  }
  return node->Next();
}

void ConvertTagTree(Command&) {
  Document& document = MainDocument();
  const TreeEdit edit(document, Reason::Replacing);
  for (Node* node = document.tree.Root()->FirstChild(); node;) node = ConvertElement(node);
}
const CommandEntry convertTagTree{"ConvertTagTree", ConvertTagTree};

}  // namespace
