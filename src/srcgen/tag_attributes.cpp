#include "srcgen/tag_attributes.h"

#include "base/paths.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "settings/option.h"
#include "srcgen/operands.h"

namespace {

bool IsWholeQuoted(std::string_view value) {
  return value.size() > 1 && value.front() == '"' && BehindQuoted(value, 0) == value.size();
}

// In XML every value does, in a page one that would end before its last letter.
bool NeedsQuotes(int language, std::string_view value) {
  return IsXmlLanguage(language) || value.find_first_of(" \t\n\"'=<>`") != value.npos;
}

std::string InQuotes(std::string_view value) {
  const TagText tags(value);
  std::string quoted = "\"";
  for (size_t at = 0, next = 0; at < value.size(); at = next) {
    next = BehindTemplate(tags, at);
    if (next == at) ++next;
    value[at] == '"' ? quoted += "&quot;" : quoted += value.substr(at, next - at);
  }
  return quoted + "\"";
}

bool IsOwnAttribute(const Node* node) {
  return IsOutNode(node) || (IsFuncNode(node) && !node->HasChildren() && SourceHead(node).starts_with("  \""));
}

}  // namespace

bool IsTagAttribute(const Node* node) {
  return IsOwnAttribute(node) || (IsPartNode(node) && node->HasChildren() && AllChildren(node, IsTagAttribute));
}

// Also those that parts below the element hold.
static void AddAttributes(GenerationRun& run, Node* element, const TagAttributeRules& rules, TagAttributes& result) {
  const std::string document = BaseNameOf(run.document.fileName);
  std::string& text = result.text;
  for (Node* child = element->FirstChild(); child && child != rules.end; child = child->NextSibling()) {
    if (IsPartNode(child) && !IsForeignPartNode(child)) AddAttributes(run, child, rules, result);
    if (!IsOwnAttribute(child) || (rules.scriptOnly && !IsScriptAttribute(child))) continue;
    std::string value = TranslateExpression(run, SourceHead(child), child);
    const bool isQuoted = option::QuoteAttribute || NeedsQuotes(run.language, value);
    if (!value.empty() && isQuoted && !IsWholeQuoted(value)) value = InQuotes(value);
    if (value == "\".xsl\"") value = "\"" + document + ".xsl\"";
    text.append(text.empty() ? "" : " ").append(child->rec.name).append(value.empty() ? "" : "=").append(value);
    result.next = child->NextSibling();
  }
}

TagAttributes MakeTagAttributes(GenerationRun& run, Node* element, TagAttributeRules rules) {
  const std::string document = BaseNameOf(run.document.fileName);
  TagAttributes result;
  AddAttributes(run, element, rules, result);
  std::string& text = result.text;
  const bool isPartOfText = IsTextLanguage(run.document.language) && NodeNamed{"_part"}(element);
  if (!isPartOfText && !(rules.headIsComment && option::TagsAttrAsComment)) {
    const std::string head = SourceHead(element);
    if (text.empty() || head.empty()) {
      text += head;
    } else {
      text = head.starts_with("  ") ? text + " " + std::string(TrimLeft(head)) : head + " " + text;
    }
  }
  text = TrimLeft(text);
  if (!run.completes) return result;
  // ".html" is the page that has the document's name; "../a.html", "." and ".well-known/a.txt" are not.
  constexpr std::string_view kLink = "href=\".";
  for (size_t at = text.find(kLink); at != std::string::npos; at = text.find(kLink, at + kLink.size())) {
    const size_t dot = at + kLink.size() - 1;
    const std::string file = document + text.substr(dot, text.find_first_of("\"#?", dot) - dot);
    if (!Contains(file, "/") && HasKnownExtension(file)) text.insert(dot, document);
  }
  return result;
}
