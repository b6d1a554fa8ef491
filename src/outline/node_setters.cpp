#include "outline/node_setters.h"

#include "base/html_text.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/markup.h"
#include "outline/next_line.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outside_text.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/title.h"

namespace {

void Retitle(Node* node, std::string_view title) {
  NoteEdit(node, !Contains(title, node->rec.name));
  SetNodeTitle(node, title);
  UpdateNodeImage(node);
}

}  // namespace

void SetNodeText(Node* node, std::string_view text) {
  if (text.find_first_of("\r\n") != text.npos) return SetNodeText(node, EncodeLineBreaks(text));
  while (text.ends_with(kLineMark)) text.remove_suffix(kLineMark.size());
  if (text == node->text) return;
  const std::string unmarked =
      IsMarkedPlain(node) && HeadOfText(text) != kPlainText ? WithoutPlainMark(node, text) : std::string();
  if (!unmarked.empty()) text = unmarked;
  Tree& tree = node->Owner();
  NoteEdit(node, text.find(node->text) == text.npos);
  node->text = std::string(text);  // the text may be part of the old one
  tree.NoteChange();
  node->Owner().RowChanged(node);
}

void SetNodeBody(Node* node, std::string_view body) {
  std::string text = HeadOfText(node->text);
  if (!text.empty()) text += ' ';
  SetNodeText(node, text.append("%% ").append(body));
  UpdateNodeImage(node);
}

void SetNodeHead(Node* node, std::string_view head) {
  SetNodeText(node, JoinText(head, BodyOfText(node->text)));
  UpdateNodeImage(node);
}

void SetNodeName(Node* node, std::string_view name) {
  Retitle(node, NameInTitle(name) + node->title.substr(node->rec.name.size()));
}

void SetNodeSigns(Node* node, std::string_view signs) {
  Retitle(node, node->rec.name + std::string(NodeKindSuffixes[node->rec.kind]) + std::string(signs));
}

void SetNodeKind(Node* node, TNodeKind kind) {
  const size_t name = node->rec.name.size();
  std::string title = node->title;
  title.replace(name, std::min(NodeKindSuffixes[node->rec.kind].size(), title.size() - name), NodeKindSuffixes[kind]);
  Retitle(node, title);
}

void AddNodeSign(Node* node, int sign) {
  Retitle(node, std::string(TrimRight(node->title)).append(NodeSignMarkers[sign]));
}

void RemoveNodeSign(Node* node, int sign) {
  const size_t at = node->title.find(NodeSignMarkers[sign], node->rec.name.size());
  if (at != std::string::npos) Retitle(node, std::string(node->title).erase(at, NodeSignMarkers[sign].size()));
}

void SetNodeBodyWithPreview(Node* node, std::string_view body) {
  SetNodeText(node, JoinText(HeadOfText(node->text), EncodeLineBreaks(body)));
  UpdateNodeImage(node);
}

void DeleteNodePart(Node* node, NodePart part) {
  if (part == NodePart::Attributes) SetNodeSigns(node, "");
  if (part == NodePart::Text || part == NodePart::TypeAndText) SetNodeBody(node, "");
  if (part == NodePart::Type || part == NodePart::TypeAndText) SetNodeHead(node, "");
}

void SetImageSizeAttributes(Node* node, int width, int height) {
  static const Regex widthPattern("width=\"[0-9]+\""), heightPattern("height=\"[0-9]+\"");
  const std::string widthText = "width=\"" + std::to_string(width) + '"';
  const std::string heightText = "height=\"" + std::to_string(height) + '"';
  std::string body = GetNodeBodyText(node);
  if (Contains(body, "width")) {
    body = heightPattern.ReplaceFirst(widthPattern.ReplaceFirst(body, widthText), heightText);
  } else {
    body = widthText + ' ' + heightText + (body.empty() ? "" : " ") + body;
  }
  SetNodeBodyWithPreview(node, DecodeLineBreaks(body));
}

bool ExpandUnderscoreTitle(std::string& title, std::string& text) {
  if (title != "_" && !EndsWithFirst(title, " _")) return false;
  title.pop_back();
  const TextPair lines = SplitAt(text, kLineMark);
  title += lines.before;
  std::string_view rest = lines.after;
  if (rest.starts_with(kLineMark)) rest.remove_prefix(kLineMark.size());
  text = std::string(rest);
  return true;
}

std::optional<NodeDate> ParseNodeDate(const Node* node, bool behindNumberSign) {
  const std::string head = GetNodeHeadText(node);
  const TextPair parts = SplitAt(head, "#");
  if (behindNumberSign && !parts.found) return std::nullopt;
  const std::optional<DateTime> date = ParseDate(Trim(behindNumberSign ? parts.after : parts.before), "yy/mm/dd");
  if (!date) return std::nullopt;
  return NodeDate{*date, node->rec.name};
}

void MergeParagraphNodes(Node* target, Node* first) {
  static const AttributePattern link("href");
  std::string text;
  bool afterLink = false;
  for (Node* node = first; node && AllChildren(node, IsOutNode);) {
    const bool isLink = EqualsNoCase(node->rec.name, "a");
    if (!isLink && !EqualsNoCase(node->rec.name, "p")) break;
    std::string piece = DecodeLineBreaks(GetNodeBodyText(node));
    const std::string address = isLink ? link.ValueIn(AttributesOf(node)) : "";
    if (!address.empty()) piece = "[[" + piece + "!" + address + "]]";
    if (!text.empty()) text += isLink || afterLink ? " " : "\n\n";
    text += piece;
    afterLink = isLink;
    Node* next = node->NextSibling();
    node->Owner().Delete(node);
    node = next;
  }
  SetNodeBodyWithPreview(target, text);
}

Node* CreateNode(Place place, Node* anchor, std::string_view title, std::string_view text) {
  const LinePlace at = BeforeGlossary({place, anchor});
  Node* node = anchor->Owner().Insert(at.place, at.anchor, {});
  node->text = EncodeLineBreaks(text);
  while (node->text.ends_with(kLineMark)) node->text.resize(node->text.size() - kLineMark.size());  // no file has them
  SetNodeTitle(node, title);
  UpdateNodeImage(node);
  return node;
}
