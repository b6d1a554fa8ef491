#include "srcgen/json_data.h"

#include <algorithm>
#include <vector>

#include "base/regex.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "outline/function_values.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "srcgen/indent.h"
#include "srcgen/run.h"

namespace {

// A member of an object has a key. What is below the node follows the value, which is open then: "[".
struct Element {
  Node* node = nullptr;
  std::string key, value;
  bool isOpen = false;
};

bool IsQuoted(std::string_view text) {
  static const Regex kText("^\"([^\"\\\\]|\\\\.)*\"$");
  return kText.Find(text).operator bool();
}

std::string Quote(std::string_view text) {
  if (IsQuoted(text)) return std::string(text);
  const bool hasApostrophes = text.size() > 1 && text.front() == '\'' && text.back() == '\'';
  if (hasApostrophes) text = text.substr(1, text.size() - 2);
  std::string result = "\"";
  for (const char c : text) {
    if (c == '"' || c == '\\') result += '\\';
    c == '\n' ? result += "\\n" : c == '\t' ? result += "\\t" : result += c;
  }
  return result + "\"";
}

// "{size: 5}" of a script.
std::string QuoteKeys(std::string_view text) {
  static const Regex kKey("^[{,] *[a-zA-Z_$][a-zA-Z_0-9$]* *:");
  std::string result;
  size_t written = 0;
  for (TopLevelScan scan(text, kJavaScript2, TopLevelScan::kQuotes); scan.Next();) {
    const RegexMatch match = *scan == '{' || *scan == ',' ? kKey.Find(text.substr(scan.At())) : RegexMatch();
    if (!match) continue;
    const size_t start = text.find_first_not_of(" {,", scan.At()), end = text.find_first_of(" :", start);
    result.append(text.substr(written, start - written)).append(Quote(text.substr(start, end - start)));
    written = end;
  }
  return result.append(text.substr(written));
}

std::string ValueOf(std::string_view text) {
  static const Regex kLiteral("^(true|false|null|-?(0|[1-9][0-9]*)([.][0-9]+)?([eE][-+]?[0-9]+)?)$");
  if (text.empty()) return "null";
  if (Contains("{[", text.substr(0, 1))) return QuoteKeys(text);
  return kLiteral.Find(text) ? std::string(text) : Quote(text);
}

std::string_view WithoutComma(std::string_view line) {
  line = TrimRight(line);
  return line.ends_with(',') ? TrimRight(line.substr(0, line.size() - 1)) : line;
}

std::string LineOf(const Node* node) {
  return IsTextBlockNode(node) ? SourceHead(node) + DecodeLineBreaks(SourceBody(node))
                               : node->rec.name + SpacedSourceHead(node);
}

Element ElementOf(Node* node) {
  // "http://a.b" has no key.
  static const Regex kKey("^(\"([^\"\\\\]|\\\\.)*\"|[a-zA-Z_$][-a-zA-Z_0-9$]*) ?:( |$|[-{\"0-9]|\\[)");
  Element element{.node = node, .isOpen = node->HasChildren()};
  const std::string head = SourceHead(node);
  if (IsTextBlockNode(node)) {
    element.value = WithoutComma(LineOf(node));
    return element;
  }
  if (!head.empty()) {
    const TypeAndName parts = SplitAtDoubleSpace(head);
    element.key = node->rec.name;
    element.value = WithoutComma(TrimLeft(parts.found ? parts.tail : parts.head));
  } else if (const RegexMatch match = kKey.Find(node->rec.name)) {
    const size_t colon = PosOutsideQuotes(":", node->rec.name);
    element.key = TrimRight(node->rec.name.substr(0, colon));
    element.value = WithoutComma(TrimLeft(node->rec.name.substr(colon + 1)));
  } else if ((IsOutNode(node) || node->HasChildren()) && !Contains("{[", node->rec.name.substr(0, 1))) {
    element.key = node->rec.name;
    element.isOpen |= IsHashNode(node) || IsArrayNode(node);
  } else {
    element.value = WithoutComma(node->rec.name);
  }
  if (!element.isOpen) element.value = ValueOf(element.value);
  if (!element.key.empty()) element.key = Quote(element.key);
  return element;
}

bool IsSkipped(const Node* node) { return IsForReaders(node) || IsCommentNode(node) || IsSettingNode(node); }

// Also those below nodes that only hold others.
void Collect(Node* first, std::vector<Element>& elements) {
  for (Node* node = first; node; node = node->NextSibling()) {
    const bool closes = Contains("]}", node->rec.name.substr(0, 1)) && !elements.empty() && elements.back().isOpen;
    if (closes || (IsSkipped(node) && !IsUnderscoreNode(node))) continue;
    const bool isHolder = IsUnderscoreNode(node) || IsHolderNode(node);
    isHolder ? Collect(node->FirstChild(), elements) : elements.push_back(ElementOf(node));
  }
}

// "[1," with "2]" in the next node.
bool GoesOnInNext(const Element& element) {
  const std::string line = LineOf(element.node);
  return !element.isOpen && (!ClosingBrackets(line).empty() || Contains("]}", line.substr(0, 1)));
}

class JsonWriter {
 public:
  explicit JsonWriter(GenerationRun& run) : run_(run) {}

  void WriteAll(const std::vector<Element>& elements, int level, bool inObject) {
    const bool isTyped = std::ranges::any_of(elements, GoesOnInNext);
    for (const Element& element : elements) {
      if (isTyped && !element.isOpen) {
        Line(element.node, level, LineOf(element.node));
      } else {
        Write(element, level, inObject, !isTyped && &element != &elements.back());
      }
    }
  }

  void Write(Element element, int level, bool inObject, bool goesOn) {
    if (inObject && element.key.empty() && !IsTextBlockNode(element.node)) {  // a name without a value
      element.key = Quote(element.value);
      element.value = element.isOpen ? "" : "null";
    }
    const bool isWhole = !inObject && !element.key.empty();  // a list holds no members
    std::string text = (isWhole ? "{" : "") + element.key + (element.key.empty() ? "" : ": ") + element.value;

    std::vector<Element> below;
    if (element.isOpen) Collect(element.node->FirstChild(), below);
    const auto hasKey = [](const Element& each) { return !each.key.empty(); };
    if (element.isOpen && ClosingBrackets(element.value).empty()) {
      const bool isObject =
          IsHashNode(element.node) || (!IsArrayNode(element.node) && std::ranges::any_of(below, hasKey));
      text += isObject ? '{' : '[';
    }
    const std::string end = ClosingBrackets(text);
    if (below.empty()) return Line(element.node, level, text + end + (goesOn ? "," : ""));
    Line(element.node, level, text);
    WriteAll(below, level + 1, end.starts_with('}'));
    Line(element.node, level, end + (goesOn ? "," : ""));
  }

  void Line(Node* node, int level, std::string_view text) {
    const std::string indent = Repeat(IndentOf(kJavaScript2), static_cast<size_t>(level));
    run_.out.Line(node, indent + ExpandLineBreaks(text, indent));
  }

 private:
  GenerationRun& run_;
};

}  // namespace

void WriteJson(GenerationRun& run, Node* first) {
  std::vector<Element> elements;
  Collect(first, elements);
  if (elements.empty()) return;
  JsonWriter writer(run);
  const bool isObject = std::ranges::any_of(elements, [](const Element& each) { return !each.key.empty(); });
  const bool isWhole = std::ranges::any_of(elements, GoesOnInNext) || (!isObject && elements.size() == 1);
  if (isWhole) return writer.WriteAll(elements, 0, false);
  writer.Line(first, 0, isObject ? "{" : "[");
  writer.WriteAll(elements, 1, isObject);
  writer.Line(first, 0, isObject ? "}" : "]");
}

bool IsJsonPartNode(const Node* node) { return IsPartNode(node) && HasExtension(GetNodeHeadText(node), ".json"); }
