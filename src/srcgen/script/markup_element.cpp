#include "srcgen/script/markup_element.h"

#include "base/html_elements.h"
#include "base/html_text.h"
#include "base/regex.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "outline/markup.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/option.h"
#include "srcgen/indent.h"
#include "srcgen/node_comments.h"
#include "srcgen/tag_attributes.h"

namespace {

bool IsVerbatim(const Node* node) {
  return AncestorWhere(const_cast<Node*>(node),
                       [](const Node* each) { return IsHtmlElement(each->rec.name, HtmlTrait::Verbatim); });
}

bool IsInCData(const Node* node) {
  return AncestorWhere(node->Parent(), [](const Node* each) { return StartsWithNoCase(each->rec.name, "![cdata"); });
}

std::string OwnText(const Node* node) { return DecodeLineBreaks(SourceBody(node)); }

// The text that a childless text block below the element gives it, when nothing else stands there.
const Node* OnlyTextBelow(const Node* node) {
  const Node* child = node->FirstChild();
  while (IsLeafNode(child) || IsTagAttribute(child)) child = child->NextSibling();
  return child && !child->NextSibling() && !child->HasChildren() && IsTextBlockNode(child) ? child : nullptr;
}

// "Section [draft]" is the element "Section", "old price" is "old_price". With a "=" the name holds attributes.
struct TagNames {
  std::string start, end;
};
TagNames NamesOf(const GenerationRun& run, const Node* node) {
  std::string name(TrimRight(node->rec.name));
  if (option::CapitalizeTags && !run.isAsTyped && IsHtmlTagName(LowerCase(name))) name = UpperCase(name);
  if (Contains(name, "=")) return {name, std::string(SplitAt(name, " ").before)};
  if (name.size() > 1 && name.ends_with('/')) name.pop_back();  // it holds more by now
  name = ReplaceAll(TrimRight(SplitAt(name, "[").before), " ", "_");
  return {name, name};
}

std::string Attributes(GenerationRun& run, Node* node, bool headIsComment) {
  const std::string text = MakeTagAttributes(run, node, {.headIsComment = headIsComment}).text;
  if (text.empty()) return {};
  if (Contains("!?", node->rec.name.substr(0, 1))) return " " + text;
  // Quotes in values have their name already, and no value holds tags.
  const std::string marked = ReplaceAll(MarkupText(run, node, ReplaceAll(text, "&quot;", "\1")), "\1", "&quot;");
  return " " + (IsXmlLanguage(run.language) ? ReplaceAll(marked, "<", "&lt;") : marked);
}

// The tags with a text between them. Several lines stand free, one level deeper.
std::string Enclose(const GenerationRun& run, const std::string& start, std::string text, const std::string& end) {
  if (!Contains(text, "\n")) return start + text + end;
  if (text[0] == '\n') text.erase(0, 1);  // it only says that the text stands free
  const std::string indent = "\n" + IndentOf(run.language);
  return start + indent + ReplaceAll(text, "\n", indent) + (end.empty() ? "" : "\n" + end);
}

Statement Whole(std::string text) { return {.text = std::move(text), .skipsSubtree = true, .hasComment = true}; }
Statement Open(std::string text, std::string end) {
  return {.text = std::move(text), .block = BlockEnd{.text = std::move(end)}, .hasComment = true};
}

// Its lines stand as they are.
Statement Verbatim(const GenerationRun& run, const Node* node, const std::string& text) {
  Statement statement = Whole(NodeIndent(run, node) + text);
  statement.atMargin = true;
  return statement;
}

// Nothing may stand before "<?xml": its note follows.
std::string NoteOf(GenerationRun& run, Node* node) {
  ScopedCapture capture(run.out);
  const std::string line = WriteTextAndFiles(run, node);
  return line.empty() ? std::string(TrimRight(capture.Take())) : line;
}

// "<!DOCTYPE catalog [" with its declarations.
Statement MakeDocType(const Node* node, const std::string& name) {
  const std::string head = "<" + name + SpacedSourceHead(node);
  if (!node->HasChildren()) return {head + ">"};
  return {.text = head + " [", .block = BlockEnd{"]>"}};
}

Statement MakeAttList(GenerationRun& run, Node* node, const std::string& name) {
  const std::string head = "<" + name + SpacedSourceHead(node);
  const Node* only = GetFirstCodeChild(node);
  if (only && (GetNextCodeSibling(only) || only->HasChildren())) {
    return {.text = head, .block = BlockEnd{.text = ">", .isText = true}};
  }
  WriteNotesAbove(run, node);
  if (!only) return Whole(head + ">");
  return Whole(head + " " + only->rec.name + SpacedSourceHead(only) + ">");
}

std::string ContentAtMargin(GenerationRun& run, Node* node) {
  RunScope scope(run);
  ScopedCapture capture(run.out);
  run.generator->GenerateNodes(run, node->FirstChild(), node->LastDescendant());
  return std::string(TrimRight(capture.Take()));
}

// "]]>" doesn't end the section.
std::string EncodeCData(std::string_view text) { return ReplaceAll(text, "]]>", "]]]]><![CDATA[>"); }

// "<![CDATA[ ... ]]>": the text in it is taken letter by letter.
Statement MakeSection(GenerationRun& run, Node* node, std::string name) {
  if (name.ends_with('[')) name.pop_back();  // "![CDATA[" with the bracket that is written anyway
  const bool isCData = StartsWithNoCase(name, "![cdata");
  const std::string start = "<" + (isCData ? UpperCase(name) : name);
  const std::string head = SourceHead(node), body = OwnText(node);
  if (!node->HasChildren()) {
    return Verbatim(run, node, start + "[" + (isCData ? EncodeCData(head + body) : head + body) + "]]>");
  }
  if (!isCData) return {.text = start + SpacedSourceHead(node) + " [", .block = BlockEnd{"]]>"}};
  const std::string text = ContentAtMargin(run, node);
  return Verbatim(run, node, start + SpacedSourceHead(node) + "[\n" + EncodeCData(text) + "]]>");
}

}  // namespace

namespace {

// The document says what the name stands for, or leaves that to a definition elsewhere.
bool IsDeclaredEntity(const Node* node, std::string_view name) {
  for (const Node* each = node->Owner().Root(); each; each = each->Next()) {
    const std::string lower = LowerCase(each->rec.name);
    if (lower.starts_with("!entity") && HasWord(" " + each->rec.name + " " + SourceHead(each) + " ", name)) return true;
    const bool isTyped = HoldsSourceLines(each) && StartsWithNoCase(GetNodeBodyText(each), "<!DOCTYPE");
    if (!isTyped && !lower.starts_with("!doctype")) continue;
    const std::string head = isTyped ? GetNodeBodyText(each) : SourceHead(each);
    if (Contains(head, "SYSTEM") || Contains(head, "PUBLIC")) return true;
    if (Contains(head, "<!ENTITY " + std::string(name) + " ")) return true;
  }
  return false;
}

// "&amp;", "&#65;", "&copyright;"
bool IsReference(const Node* node, std::string_view text) {
  static const Regex kReference("&(#[0-9]+|#x[0-9a-fA-F]+|[a-zA-Z_:][-a-zA-Z0-9_.:]*);");
  const size_t end = text.find_first_of("; \t\n&<", 1);  // a long text can hold nothing but "&"
  if (end == text.npos || !kReference.MatchesWhole(text.substr(0, end + 1))) return false;
  const std::string_view name = text.substr(1, end - 1);
  return name[0] == '#' || HasWord(" amp apos gt lt quot ", name) || IsDeclaredEntity(node, name);
}

std::string EscapeAmpersands(const Node* node, std::string_view text) {
  std::string result;
  for (size_t at = 0; at < text.size(); ++at) {
    result += text[at];
    if (text[at] == '&' && !IsReference(node, text.substr(at))) result += "amp;";
  }
  return result;
}

// Whoever writes references himself may have written tags too.
std::string EscapeLessThan(std::string_view text, bool mayHoldTags) {
  std::string result;
  for (size_t at = 0; at < text.size(); ++at) {
    const bool isTag =
        mayHoldTags && at + 1 < text.size() &&
        (std::isalpha(static_cast<unsigned char>(text[at + 1])) || Contains("/!?", text.substr(at + 1, 1)));
    text[at] == '<' && !isTag ? result += "&lt;" : result += text[at];
  }
  return result;
}

}  // namespace

static std::string TextBesideSections(GenerationRun& run, const Node* node, std::string text, bool hasTags = false) {
  Corrections& found = run.corrections;
  const auto correct = [&](std::string corrected, const Option& wanted, bool& mark) {
    if (corrected == text) return;
    if (wanted) text = std::move(corrected);
    mark = true;
    ++found.count;
    if (!found.first) found.first = const_cast<Node*>(node);
  };
  const bool hasNames = Contains(text, "&amp;") || Contains(text, "&gt;") || Contains(text, "&lt;");
  correct(EscapeAmpersands(node, text), option::CheckAmp, found.ampersand);
  if (hasTags) return text;
  if (!Contains(text, "<xsl:")) correct(EscapeLessThan(text, hasNames), option::CheckLt, found.lessThan);
  text = ReplaceAll(text, "]]>", "]]&gt;");
  return text;
}

std::string MarkupText(GenerationRun& run, const Node* node, std::string text) {
  if (IsInCData(node)) return text;
  if (IsPlainText(node)) return EscapeMarkup(text);
  if (!IsXmlLanguage(run.language)) return text;
  std::string result;
  size_t at = 0;
  for (size_t section; (section = text.find("<![CDATA[", at)) != text.npos;) {
    const size_t end = text.find("]]>", section);
    if (end == text.npos) break;
    result += TextBesideSections(run, node, text.substr(at, section - at)) + text.substr(section, end + 3 - section);
    at = end + 3;
  }
  return result + TextBesideSections(run, node, text.substr(at));
}

std::string TypedMarkup(GenerationRun& run, const Node* node, std::string text) {
  const bool isElement = IsXmlLanguage(run.language) && BeginsElement(text) && !Contains(text, "<!");
  return isElement && !IsInCData(node) ? TextBesideSections(run, node, std::move(text), true) : text;
}

Statement MakeDeclarationOfClass(GenerationRun& run, Node* node) {
  return node->Level() == 1 ? MakeDocType(node, "!DOCTYPE " + node->rec.name)
                            : MakeAttList(run, node, "!ATTLIST " + node->rec.name);
}

std::string KeepLines(const std::string& text) {
  return text.empty() ? text : "<_line>" + ReplaceAll(text, "\n", "</_line>\n<_line>") + "</_line>";
}

// A finding of a review tells the text that it is about.
static std::string ReviewedText(const Node* node) {
  std::string text = ReplaceAll(ReplaceAll(OwnText(node->Parent()), "&", "&amp;"), "<", "&lt;");
  return "<指摘内容>" + ReplaceAll(text, "\n", "<br/>") + "</指摘内容>\n";
}

// "xml:space" holds for the elements below, too.
static bool KeepsBlanks(const Node* element) {
  return AncestorWhere(const_cast<Node*>(element), [](const Node* each) {
    return each->Parent() && Contains(AttributesOf(each), "xml:space=\"preserve\"");
  });
}

Statement MakeElement(GenerationRun& run, Node* node) {
  const std::string name(TrimRight(node->rec.name)), lower = LowerCase(name);
  if (lower == "!attlist") return MakeAttList(run, node, name);
  if (lower == "!doctype" && node->HasChildren()) return MakeDocType(node, name);
  if (lower.starts_with("![")) return MakeSection(run, node, name);
  if (name[0] == '%' && name.ends_with(';') && IsInDocTypeNode(node)) return {name};  // what the entity stands for

  const TagNames tag = NamesOf(run, node);
  std::string text = OwnText(node);
  const Node* below = text.empty() ? OnlyTextBelow(node) : nullptr;
  if (below) text = OwnText(below).empty() ? SourceHead(below) : OwnText(below);
  const bool isWhole = below || node->HasChildren() == false ||
                       AllChildren(node, [](const Node* child) { return IsLeafNode(child) || IsTagAttribute(child); });
  text = MarkupText(run, below ? below : node, text);

  const bool isPage = LanguageSet::Of(kAsp, kHTML, kPHP)(run.language);
  if (name == "%=") return Whole("<%=" + SpacedSourceHead(node) + " %>");
  const bool isDeclaration = name[0] == '!' || name[0] == '?';
  if (isDeclaration) {
    std::string attributes = Attributes(run, node, false);
    const bool isValue = lower == "!entity" && !Contains(attributes, "SYSTEM") && !Contains(attributes, "PUBLIC");
    if (isValue) attributes = EscapeAmpersands(node, attributes);
    if (name[0] == '?') attributes += !node->HasChildren() ? " ?" : attributes.ends_with('?') ? "" : "?";
    Statement statement{.text = "<" + tag.start + attributes + ">", .skipsSubtree = true};
    if (name[0] == '?') {
      statement.after = NoteOf(run, node);
      statement.hasComment = true;
    }
    return statement;
  }
  const bool isTerm = lower == "dd" || lower == "dt";
  const bool isVoid = IsHtmlElement(name, HtmlTrait::Empty) || (isTerm && text.empty() && isWhole);
  if (isPage && (isVoid || lower == "dtml-var")) {
    Statement statement = Whole("<" + tag.start + Attributes(run, node, false) + (isVoid ? " /" : "") + ">" + text);
    statement.skipsSubtree = isWhole;  // what it can't hold follows it
    return statement;
  }
  if (name.size() > 1 && name.ends_with('/') && isWhole && !below) {
    const std::string attributes = Attributes(run, node, node->HasChildren());
    const std::string start = "<" + std::string(TrimRight(name.substr(0, name.size() - 1))) + attributes;
    const bool isSpaced = !node->HasChildren() && !attributes.empty();
    return Whole(start + (isSpaced ? " />" : "/>") + (node->HasChildren() ? "" : text));
  }

  std::string attributes = Attributes(run, node, true);
  // Without it a browser takes the picture for a text.
  const bool isPicture = run.language == kSVG && lower == "svg" && (node->Level() == 1 || IsPartNode(node->Parent()));
  if (isPicture && !Contains(attributes, "xmlns=")) attributes += " xmlns=\"http://www.w3.org/2000/svg\"";
  const std::string start = "<" + tag.start + attributes + ">", end = "</" + tag.end + ">";
  if (name == "_cmm") {
    text = KeepLines(text);
    return isWhole ? Whole(start + text + end) : Open(start + text, end);
  }
  if (run.language == kXML && !isWhole && name == "指摘箇所") return Open(ReviewedText(node) + start + text, end);
  if (run.language == kXML && !isWhole && name == "指摘票") text.clear();
  if (attributes.ends_with('/')) return Whole(start + text);
  const bool isLaidOut = IsXmlLanguage(run.language) && IsLaidOut(name, text);
  const bool keepsBlanks = isWhole && Contains(text, "\n") && (isLaidOut || KeepsBlanks(node));
  if (IsVerbatim(node) || HoldsLayout(text) || keepsBlanks) {
    if (isWhole && TrimRight(SourceBody(node)).ends_with(" CRLF")) text += '\n';  // its last line is whole
    return Verbatim(run, node, start + text + (isWhole ? "" : ContentAtMargin(run, node)) + end);
  }
  return isWhole ? Whole(Enclose(run, start, text, end)) : Open(Enclose(run, start, text, {}), end);
}
