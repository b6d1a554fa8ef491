#include "entry/markup_lines.h"

#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/verbatim.h"
#include "outline/create_node.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/driver.h"

namespace {

constexpr size_t npos = std::string_view::npos;

}  // namespace

bool IsEmptyElement(std::string_view name) {
  return HasWord(" area base basefont br col embed frame hr img input link meta param source track wbr ",
                 LowerCase(name));
}

namespace {

// What a line leaves open: elements that it ends but doesn't begin, and the other way round.
struct OpenTags {
  std::vector<std::string> ended, begun;
};
size_t EndOfTag(std::string_view line, size_t at) {
  char quote = 0;
  for (; at < line.size() && (quote || line[at] != '>'); ++at) {
    if (quote ? line[at] == quote : Contains("\"'", line.substr(at, 1))) quote = quote ? 0 : line[at];
  }
  return at;
}
OpenTags TagsOf(std::string_view line) {
  OpenTags tags;
  for (size_t at = line.find('<'); at != npos; at = line.find('<', at + 1)) {
    const bool isEnd = line.substr(at + 1).starts_with('/');
    const std::string_view rest = line.substr(at + 1 + isEnd);
    const std::string name = LowerCase(rest.substr(0, rest.find_first_of(" \t\r\n/><=\"'")));
    const bool isName = !name.empty() && ((name[0] >= 'a' && name[0] <= 'z') || name[0] == '_');
    if (!isName || IsEmptyElement(name)) continue;
    const size_t end = EndOfTag(line, at);
    if (isEnd && !tags.begun.empty() && tags.begun.back() == name) {
      tags.begun.pop_back();
    } else if (isEnd) {
      tags.ended.push_back(name);
    } else if (end >= line.size() || line[end - 1] != '/') {
      tags.begun.push_back(name);
    }
    at = std::min(end, line.size() - 1);
  }
  return tags;
}

bool IsText(const Node* node) { return HoldsSourceLines(node) || IsTextBlockNode(node); }

Node* FirstContentOf(Node* element) {
  return FindChild(element, [](const Node* child) { return !IsLeafNode(child); });
}

}  // namespace

std::vector<std::string> ElementsEndedBy(std::string_view line) { return TagsOf(line).ended; }

bool IsStartTag(std::string_view line) {
  const OpenTags tags = TagsOf(line);
  return line.starts_with('<') && EndOfTag(line, 0) + 1 == line.size() && tags.begun.size() == 1;
}

bool IsEndTag(std::string_view line) { return line.starts_with("</") && line.find('>') + 1 == line.size(); }

Node* OpenerOf(LinePlace at, std::string_view name, const Node* ended, const std::vector<NodeRef>& open) {
  Node* each = at.Before();
  bool isAround = !each;
  if (isAround) each = at.Parent();
  size_t others = 0;  // that end before
  while (each && each->Parent()) {
    if (IsText(each)) {
      const OpenTags tags = TagsOf(DecodeLineBreaks(GetNodeBodyText(each)));
      const size_t begun = size_t(std::ranges::count(tags.begun, name));
      if (begun > others) return each;
      others += size_t(std::ranges::count(tags.ended, name)) - begun;
    } else if (LowerCase(each->rec.name) == name &&
               (isAround || std::ranges::any_of(open, [&](Node* begun) { return begun == each; })) && each != ended) {
      if (others == 0) return each;
      --others;
    }
    isAround = !each->PrevSibling();
    each = isAround ? each->Parent() : each->PrevSibling();
  }
  return nullptr;
}

namespace {

struct ImpliedEnd {
  std::string_view begun, ended;  // the names that the new element has, and those that it ends
};
constexpr ImpliedEnd kImpliedEnds[] = {
    {" li ", " li "},
    {" dd dt ", " dd dt "},
    {" td th ", " td th "},
    {" tr ", " td th tr "},
    {" tbody tfoot thead ", " td th tr tbody tfoot thead "},
    {" option ", " option "},
    {" optgroup ", " option optgroup "},
    {" body ", " head "},
    {" address article aside blockquote details div dl fieldset figure footer form h1 h2 h3 h4 h5 h6 header hr main "
     "menu nav ol p pre section table ul ",
     " p "},
};

}  // namespace

LinePlace BehindEndedBy(std::string_view line, LinePlace at) {
  const std::string name = " " + LowerCase(line.substr(1, line.find_first_of(" \t\r\n/>", 1) - 1)) + " ";
  for (const ImpliedEnd& each : kImpliedEnds) {
    if (!Contains(each.begun, name)) continue;
    for (Node* element = at.Parent(); element && element->Parent() && !IsText(element); element = at.Parent()) {
      if (!HasWord(each.ended, LowerCase(element->rec.name))) break;
      KeepStartTag(element);
      at = {Place::After, element};
    }
  }
  return at;
}

void KeepStartTagsBetween(Node* inner, const Node* around) {
  for (Node* each = inner; each && each != around && each->IsInside(around); each = each->Parent()) {
    if (!IsText(each)) KeepStartTag(each);
  }
}

void TakeLinesBehind(Node* element, LinePlace at) {
  Node* last = at.Before() ? at.Before() : at.Parent();
  while (last && last != element && last->Parent() != element->Parent()) last = last->Parent();
  std::vector<Node*> lines;
  for (Node* node = element; last && node != last;) lines.push_back(node = node->NextSibling());
  if (!lines.empty()) MoveNodes(lines, Place::LastChild, element);
  element->expanded = element->HasChildren();
}

void KeepStartTag(Node* element) {
  constexpr std::string_view kContent = "qz_content";
  Node* const content = FirstContentOf(element);
  Node* const mark = CreateNode(content ? Place::Before : Place::LastChild, content ? content : element, kVerbatimTitle,
                                std::string(kHeadBodySeparator).append(kContent));
  std::string text = GenerateInPlace(DocumentOf(element), element, element->LastDescendant());
  text.resize(std::min(text.find(kContent), text.size()));
  EraseNode(mark);
  std::vector<Node*> attributes;
  for (Node* child = element->FirstChild(); child != content; child = child->NextSibling()) attributes.push_back(child);
  EraseNodes(attributes);
  BecomeVerbatim(element, Trim(text));
}

LinePlace BehindLinesOf(Node* opener, LinePlace at) {
  Node* last = at.Before() ? at.Before() : at.Parent();
  while (last && last->Parent() && last->Parent() != opener->Parent()) last = last->Parent();
  return {Place::After, last && last->Parent() ? last : opener};
}
