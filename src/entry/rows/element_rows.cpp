#include "entry/rows/element_rows.h"

#include "base/html_elements.h"
#include "base/languages.h"
#include "base/same_source.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "entry/rows/statement_rows.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "srcgen/written_source.h"

namespace {

struct Element {
  std::string name, attributes, text;
};

// A row for each, without the quotes around its value, unless they are to stay: the tag has them anyway.
std::vector<StatementRow> AttributeRows(std::string_view text, bool hasQuotes = false) {
  constexpr std::string_view kBlanks = " \t\n";
  std::vector<StatementRow> rows;
  for (size_t at = 0; (at = text.find_first_not_of(kBlanks, at)) != npos;) {
    const size_t end = FindInTag(text, " \t\n=", at);
    rows.push_back({std::string(text.substr(at, end - at)) + " (out)", {}});
    const size_t equals = text.find_first_not_of(kBlanks, end);
    at = end;
    if (equals == npos || text[equals] != '=') continue;
    const size_t begin = text.find_first_not_of(kBlanks, equals + 1);
    if (begin == npos) break;
    at = FindInTag(text, kBlanks, begin);
    std::string_view value = text.substr(begin, at - begin);
    const bool isQuoted = !hasQuotes && value.size() > 2 && Contains("\"'", value.substr(0, 1));
    if (isQuoted) value = value.substr(1, value.size() - 2);
    rows.back().text = "  " + std::string(value);
  }
  return rows;
}

// "<p class="a">text</p>", "<br/>", "<!DOCTYPE html>"; without a name for any other line.
Element ReadElement(std::string_view line) {
  constexpr std::string_view kNoNames = " \t\n/>";
  if (!line.starts_with('<') || line.starts_with("<!--") || line.starts_with("<![") ||
      Contains("?%", line.substr(1, 1)))
    return {};
  const size_t end = FindInTag(line, ">", 1);
  if (end >= line.size()) return {};
  const size_t name = std::min(line.find_first_of(kNoNames, 1), end);
  Element element{.name = std::string(line.substr(1, name - 1))};
  element.attributes = Trim(line.substr(name, end - name));
  scan::DropEnd(element.attributes, "/");
  std::string_view text = line.substr(end + 1);
  const size_t close = FindEndTag(text, element.name, 0);
  if (text.find('>', close) + 1 < text.size() && close < text.size()) return {};  // "<b>one</b> and <b>two</b>"
  element.text = text.substr(0, close);
  return element;
}

// Every blank in it counts: "<pre>", and what stands between two values of a template.
bool HasLayout(const Element& element, int language) {
  const bool hasBlanks = Trim(element.text) != element.text && !Contains(element.text, "\n");
  return IsHtmlElement(element.name, HtmlTrait::Verbatim) || element.name == "xsl:text" ||
         (IsXmlLanguage(language) && (hasBlanks || IsLaidOut(element.name, element.text)));
}

std::string TextOfComment(std::string_view text) {
  text.remove_prefix(4);
  if (text.ends_with("-->")) text.remove_suffix(3);
  const size_t first = std::min(text.find_first_not_of(" \n"), text.size()), line = text.rfind('\n', first);
  return std::string(TrimRight(text.substr(line == npos ? first : line + 1)));
}

// The rows that the line can have, the most natural first.
std::vector<StatementRow> ElementRows(const Element& element, const SourceLine& line, int language) {
  std::vector<StatementRow> rows;
  const auto add = [&](std::string_view name, std::string_view head, std::string_view note,
                       std::vector<StatementRow> attributes = {}) {
    if (!Contains(head, "\n"))
      rows.push_back({std::string(name) + " ()", JoinText(head, note), std::move(attributes), "ElementRows"});
  };
  const std::string_view text = line.text;
  const bool isInstruction = text.starts_with("<?") && text.ends_with("?>");
  if (text.starts_with("<!--")) {
    add("_comment", " ", TextOfComment(text));
  } else if (text.starts_with("<%") && !text.starts_with("<%=") && text.ends_with("%>")) {
    add("%", Trim(text.substr(2, text.size() - 4)), {});
  } else if (isInstruction && (IsPhpLanguage | IsXmlLanguage)(language)) {  // "<?php echo $a ?>"
    const std::string_view code = text.substr(1, text.size() - 3);
    const std::string_view name = code.substr(0, code.find_first_of(" \n")), behind = Trim(code.substr(name.size()));
    IsPhpLanguage(language) ? add(name, {}, behind) : add(name, behind, {});
  } else if (element.name.empty()) {
    const bool isOpen = BeginsElement(text) && FindInTag(text, ">", 1) >= text.size();  // "<img" above "alt="""
    if (!line.opensBlock && !isOpen) add("_text", {}, text);
  } else {
    // Its code stands below it, where an attribute would be one more statement.
    const bool holdsCode =
        line.opensBlock && RunsScripts(language) && HasWord(" script style ", LowerCase(element.name));
    const bool hasRows = !holdsCode && !element.attributes.empty() && !element.name.starts_with('!');
    for (const bool hasQuotes : {false, true})
      if (hasRows) add(element.name, {}, element.text, AttributeRows(element.attributes, hasQuotes));
    add(element.name, element.attributes, element.text);
    if (text.ends_with("/>")) add(element.name + "/", element.attributes, {});
    if (!line.opensBlock && !element.text.empty() && !HasLayout(element, language))
      add("_text", {}, text);  // "<li>one"
  }
  return rows;
}

}  // namespace

LinePlace PlaceOfAttribute(LinePlace at) {
  Node* const parent = at.Parent();
  if (parent->Parent() && (IsLeafNode(parent) || IsTextBlockNode(parent))) return {Place::After, parent};
  if (IsLeafNode(at.Before()) || (at.place == Place::Before && IsLeafNode(at.anchor))) return at;
  Node* const first = FirstLineOf(parent);
  return first ? LinePlace{Place::Before, first} : LinePlace{Place::LastChild, parent};
}

EnteredLine EnterAttributes(LinePlace at, std::string_view text) {
  at = PlaceOfAttribute(at);
  EnteredLine entered;
  for (const StatementRow& row : AttributeRows(text)) {
    entered.last = CreateNode(at.place, at.anchor, row.title, row.text);
    if (!entered.node) entered.node = entered.last;
    at = {Place::After, entered.last};
  }
  return entered;
}

Node* CreateElementRow(LinePlace at, const SourceLine& line, int language) {
  const Element element = ReadElement(line.text);
  const std::string end = line.opensBlock && !element.name.empty() ? "</" + element.name + ">" : "";
  const bool isLaidOut = !element.text.empty() && HasLayout(element, language);
  const auto isRight = [&](Node* row) {
    const std::string written = WrittenBy(row, row);
    return (!isLaidOut || Contains(written, ">" + element.text + "</")) && SaysSame(written, line.text + end, language);
  };
  for (const StatementRow& row : ElementRows(element, line, language)) {
    if (Node* const node = TryRow(at, row, isRight)) return node;
  }
  return nullptr;
}
