#include "entry/rows/element_rows.h"

#include <string>
#include <vector>

#include "base/html_elements.h"
#include "base/languages.h"
#include "base/same_source.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/rows/why.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/written_rows.h"

namespace {

constexpr size_t npos = std::string_view::npos;

struct Attribute {
  std::string name, value;  // with its quotes
};
struct Element {
  std::string name, attributes, text;
  std::vector<Attribute> list;
};

std::vector<Attribute> ReadAttributes(std::string_view text) {
  constexpr std::string_view kBlanks = " \t\n";
  std::vector<Attribute> list;
  for (size_t at = 0; (at = text.find_first_not_of(kBlanks, at)) != npos;) {
    const size_t end = FindInTag(text, " \t\n=", at);
    list.push_back({std::string(text.substr(at, end - at)), {}});
    const size_t equals = text.find_first_not_of(kBlanks, end);
    at = end;
    if (equals == npos || text[equals] != '=') continue;
    const size_t value = text.find_first_not_of(kBlanks, equals + 1);
    if (value == npos) break;
    at = FindInTag(text, kBlanks, value);
    list.back().value = text.substr(value, at - value);
  }
  return list;
}

// A row for each, without the quotes around its value: the tag has them anyway.
EnteredLine CreateAttributes(LinePlace at, const std::vector<Attribute>& list, bool hasQuotes) {
  EnteredLine entered;
  for (const auto& [name, value] : list) {
    const bool isQuoted = !hasQuotes && value.size() > 2 && Contains("\"'", value.substr(0, 1));
    const std::string text = isQuoted ? value.substr(1, value.size() - 2) : value;
    entered.last = CreateNode(at.place, at.anchor, name + " (out)", text.empty() ? "" : "  " + text);
    if (!entered.node) entered.node = entered.last;
    at = {Place::After, entered.last};
  }
  return entered;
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
  std::string_view attributes = Trim(line.substr(name, end - name));
  if (attributes.ends_with('/')) attributes = TrimRight(attributes.substr(0, attributes.size() - 1));
  element.attributes = attributes;
  if (!element.name.starts_with('!')) element.list = ReadAttributes(attributes);
  std::string_view text = line.substr(end + 1);
  const size_t close = FindEndTag(text, element.name, 0);
  if (text.find('>', close) + 1 < text.size() && close < text.size()) return {};  // "<b>one</b> and <b>two</b>"
  element.text = text.substr(0, close);
  return element;
}

// Tries the rows that a line of a page can have, until one of them writes it.
class ElementEntry {
 public:
  ElementEntry(LinePlace at, const SourceLine& line, int language)
      : at_(at), line_(line), language_(language), element_(ReadElement(line.text)) {}

  Node* Run() {
    const std::string_view text = line_.text;
    if (text.starts_with("<!--")) return Try("_comment", " ", TextOfComment());
    if (text.starts_with("<%") && !text.starts_with("<%=") && text.ends_with("%>"))
      return Try("%", std::string(Trim(text.substr(2, text.size() - 4))), {});
    if (text.starts_with("<?") && text.ends_with("?>") && IsPhpLanguage(language_)) return TryPhp();
    if (text.starts_with("<?") && text.ends_with("?>") && IsXmlLanguage(language_)) {
      const TextPair parts = SplitAt(text.substr(1, text.size() - 3), " ");
      return Try(std::string(parts.before), std::string(Trim(parts.after)), {});
    }
    const bool isOpen = BeginsElement(text) && FindInTag(text, ">", 1) >= text.size();  // "<img" above "alt="""
    if (element_.name.empty()) return line_.opensBlock || isOpen ? nullptr : Try("_text", {}, line_.text);
    // Its code stands below it, where an attribute would be one more statement.
    const bool holdsCode =
        line_.opensBlock && RunsScripts(language_) && HasWord(" script style ", LowerCase(element_.name));
    for (const bool hasQuotes : {false, true}) {
      if (holdsCode || element_.list.empty()) break;
      if (Node* const row = Try(element_.name, {}, element_.text, element_.list, hasQuotes)) return row;
    }
    Node* row = Try(element_.name, element_.attributes, element_.text);
    if (!row && line_.text.ends_with("/>")) row = Try(element_.name + "/", element_.attributes, {});
    return row || line_.opensBlock || element_.text.empty() || HasLayout() ? row
                                                                           : Try("_text", {}, line_.text);  // "<li>one"
  }

 private:
  // Every blank in it counts: "<pre>", and what stands between two values of a template.
  bool HasLayout() const {
    const bool hasBlanks = Trim(element_.text) != element_.text && !Contains(element_.text, "\n");
    return IsHtmlElement(element_.name, HtmlTrait::Verbatim) || element_.name == "xsl:text" ||
           (IsXmlLanguage(language_) && (hasBlanks || IsLaidOut(element_.name, element_.text)));
  }
  std::string TextOfComment() const {
    std::string_view text = line_.text;
    text.remove_prefix(4);
    if (text.ends_with("-->")) text.remove_suffix(3);
    const size_t first = std::min(text.find_first_not_of(" \n"), text.size()), line = text.rfind('\n', first);
    return std::string(TrimRight(text.substr(line == npos ? first : line + 1)));
  }
  Node* TryPhp() {  // "<?php echo $a ?>"
    const std::string_view code = std::string_view(line_.text).substr(1, line_.text.size() - 3);
    const size_t blank = code.find_first_of(" \n");
    return blank == npos ? nullptr : Try(std::string(code.substr(0, blank)), {}, std::string(Trim(code.substr(blank))));
  }

  // The attributes stand below it, where it has them not in its head.
  Node* Try(const std::string& name, const std::string& head, const std::string& note,
            const std::vector<Attribute>& attributes = {}, bool hasQuotes = false) const {
    const std::string title = name + " ()";
    if (ParseTitle(title).title != title || Contains(head, "\n")) return nullptr;
    const std::string body = note.empty() ? "" : std::string(kHeadBodySeparator) + EncodeLineBreaks(note);
    Node* const row = CreateNode(at_.anchor->Parent() ? at_.place : Place::LastChild, at_.anchor, title, head + body);
    CreateAttributes({Place::LastChild, row}, attributes, hasQuotes);
    const std::string written = WrittenBy(row, row);
    const bool isChanged = !element_.text.empty() && HasLayout() && !Contains(written, ">" + element_.text + "</");
    const std::string end = line_.opensBlock && !element_.name.empty() ? "</" + element_.name + ">" : "";
    const bool isRight = !isChanged && SaysSame(written, line_.text + end, language_);
    why::NoteWritten("CreateElementRow", row, isRight ? "taken, writes" : "writes");
    if (isRight) return row;
    EraseNode(row);
    return nullptr;
  }

  const LinePlace at_;
  const SourceLine& line_;
  const int language_;
  const Element element_;
};

}  // namespace

LinePlace PlaceOfAttribute(LinePlace at) {
  Node* const parent = at.Parent();
  if (parent->Parent() && (IsLeafNode(parent) || IsTextBlockNode(parent))) return {Place::After, parent};
  if (IsLeafNode(at.Before()) || (at.place == Place::Before && IsLeafNode(at.anchor))) return at;
  Node* const first = FirstLineOf(parent);
  return first ? LinePlace{Place::Before, first} : LinePlace{Place::LastChild, parent};
}

EnteredLine EnterAttributes(LinePlace at, std::string_view text) {
  return CreateAttributes(PlaceOfAttribute(at), ReadAttributes(text), false);
}

Node* CreateElementRow(LinePlace at, const SourceLine& line, int language) {
  return ElementEntry(at, line, language).Run();
}
