#include "outline/markup.h"

#include <algorithm>
#include <unordered_map>

#include "base/html_elements.h"
#include "base/language_facts.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/navigation.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "outline/tree_state.h"

namespace {

struct NamedInAnyCase {
  std::string_view name;
  bool operator()(const Node* node) const { return node && IsElementNamed(node, name); }
};
struct ElementNamed {
  std::string_view name;
  bool operator()(const Node* node) const { return IsFuncNode(node) && IsElementNamed(node, name); }
};
constexpr NamedInAnyCase IsLanguageName{"language"}, IsTypeName{"type"};

std::optional<int> ScriptLanguageIn(std::string_view text) {
  constexpr std::pair<std::string_view, int> kNames[] = {
      {"javascript", kJavaScript2}, {"jscript", kJavaScript2}, {"perlscript", kPerl}, {"php", kPHP2},
      {"rubyscript", kRuby},        {"vbscript", kVBScript},
  };
  for (const auto& [name, language] : kNames) {
    if (FindNoCase(text, name) != text.npos) return language;
  }
  return std::nullopt;
}

// Whether a row below "script" or "style" is one of code; nothing where it can be both.
std::optional<bool> SaysCode(const Node* row) {
  const std::string head = GetNodeHeadText(row);
  if (IsOutNode(row)) {
    const bool namesLanguage = IsLanguageName(row) || (IsTypeName(row) && Contains(LowerCase(head), "css"));
    return namesLanguage || (IsTypeName(row) && ScriptLanguageIn(head)) ? std::optional(true) : std::nullopt;
  }
  const std::string& name = row->rec.name;
  if (IsLeafNode(row)) return true;
  if (HoldsSourceLines(row)) return !Trim(GetNodeBodyText(row)).starts_with('<');
  if (name.starts_with("xsl:") || (name.size() > 1 && name.ends_with('/'))) return false;
  if (!head.empty()) return !Contains(head, "=") || Contains(head, "==");  // "alert () // 1", "line () // who="Ann""
  if (!name.empty() && Contains(".#@*", name.substr(0, 1))) return true;   // a rule of a style sheet
  return GetNodeBodyText(row).empty() ? std::nullopt : std::optional(false);
}

// In data "script" and "style" are elements like others, that of a play too, unless the first rows below them are code.
// Browsers and the host of scripts take what these hold for code, but a style sheet for data can write any.
bool IsElementOfData(const Node* element) {
  constexpr int kFirst = 100;
  const int language = GetTreeLanguage(element);
  if (!IsXmlLanguage(language)) return false;
  int count = 0;
  for (const Node* row = element->FirstChild(); row && row->IsInside(element) && ++count < kFirst; row = row->Next()) {
    const std::optional<bool> isCode = SaysCode(row);
    if (isCode && (*isCode || !RunsScripts(language) || row->rec.name.starts_with("xsl:"))) return !*isCode;
  }
  return !RunsScripts(language);
}

struct HolderOfCode {
  std::string_view name;
  bool operator()(const Node* node) const { return node && IsElementNamed(node, name) && !IsElementOfData(node); }
};
constexpr HolderOfCode IsScriptName{"script"};

bool NamesVBScript(const Node* node) { return node && ScriptLanguageIn(GetNodeHeadText(node)) == kVBScript; }

// The first "<%@ Language=... %>" of a page holds for all its blocks.
std::optional<int> PageScriptLanguage(const Tree& tree) {
  Node* node = tree.Root();
  while (node && node->rec.name != "%") node = node->Next();
  if (!node) return std::nullopt;
  std::string text = GetNodeHeadText(node);
  if (!text.starts_with('@')) text = node->FirstChild() ? node->FirstChild()->rec.name : std::string();
  return text.starts_with('@') ? ScriptLanguageIn(text) : std::nullopt;
}

bool IsScriptDocument(const DocumentRole& role) { return role.isPart && (role.isFunction || role.isScript); }

// The language that an element's first attribute names, as ScriptBlock gives it.
int BlockLanguage(const Node* attribute, int pageLanguage) {
  const std::string value = attribute ? LowerCase(GetNodeHeadText(attribute)) : std::string();
  if (IsLanguageName(attribute))
    return Contains(value, "javascript") || Contains(value, "jscript") ? kJavaScript2
           : Contains(value, "php")                                    ? kPHP2
                                                                       : kBasic;
  if (IsTypeName(attribute)) return Contains(value, "vbscript") ? kBasic : kJavaScript2;
  if (IsJavaScriptLanguage(pageLanguage)) return kJavaScript2;
  return pageLanguage == kPHP ? kPHP2 : kBasic;
}

std::optional<std::string> FileOfAttribute(const Node* node, std::string_view name) {
  if (!IsOutNode(node) || !NamedInAnyCase{name}(node)) return std::nullopt;
  const std::string head = GetNodeHeadText(node);
  const std::string_view value = StripQuotes(Trim(head));
  if (value.empty()) return std::nullopt;
  return std::string(value.substr(value.rfind('/') + 1));
}

}  // namespace

bool RunsScripts(int language) { return !IsXmlLanguage(language) || LanguageSet::Of(kSVG, kWSH, kXSL)(language); }

bool IsScriptElementNode(const Node* node) {
  return IsFuncNode(node) && (NamedInAnyCase{"%"}(node) || IsScriptName(node) || NamedInAnyCase{"xsl:eval"}(node) ||
                              NamedInAnyCase{"xsl:script"}(node));
}

bool IsScriptAttribute(const Node* node) {
  constexpr std::string_view kNames =
      " async charset crossorigin defer id integrity language media nomodule nonce referrerpolicy runat src title "
      "type ";
  if (!IsOutNode(node) || IsSyncNode(node)) return IsOutNode(node);
  const std::string name = LowerCase(node->rec.name);
  const TypeAndName head = SplitAtDoubleSpace(SourceHead(node));  // "id (out) // let  5"
  const bool isVariable = (head.found && !head.head.empty()) || HasWord(" const let var ", head.head);
  return name.starts_with("data-") || (HasWord(kNames, name) && !isVariable);
}

bool IsPhpBlockNode(const Node* node) {
  return ElementNamed{"?"}(node) || ElementNamed{"?php"}(node) || OpensPhp(node);
}

bool IsScriptWithSrcNode(const Node* node) {
  const Node* child = ElementNamed{"script"}(node) ? node->FirstChild() : nullptr;
  return child && !child->NextSibling() && IsSrcAttributeNode(child);
}

std::optional<int> EmbeddedScriptLanguageOf(const Node* node) {
  if (!Contains("%?_jsxJSX", node->rec.name.substr(0, 1))) return std::nullopt;  // "?php", "script", "xsl:eval"
  const bool isBlock = node->rec.name == "%" || (HoldsSourceLines(node) && GetNodeBodyText(node) == "<%");
  const bool isScript = IsScriptName(node);
  const bool isOther =
      NamedInAnyCase{"javascript"}(node) || NamedInAnyCase{"xsl:eval"}(node) || NamedInAnyCase{"xsl:script"}(node);
  if (NamedInAnyCase{"?"}(node) || NamedInAnyCase{"?php"}(node) || OpensPhp(node)) return kPHP2;
  if (!isBlock && !isScript && !isOther) return std::nullopt;

  int language = GetTreeLanguage(node);
  if (const PartPlace place = FindPart(node, true)) language = GetNodeHeadLanguage(place.part, language);
  if (isBlock && !IsMarkupLanguage(language)) return std::nullopt;
  if (isScript && language == kVRML && node->rec.name != "script") return std::nullopt;

  const Node* first = node->FirstChild();
  if (isScript && (language == kVBScript || NamesVBScript(node))) return kVBScript;
  if ((IsLanguageName(first) || IsTypeName(first)) && NamesVBScript(first)) return kVBScript;
  if (isBlock) return PageScriptLanguage(node->Owner()).value_or(kVBScript);
  if (IsLanguageName(first)) return ScriptLanguageIn(GetNodeHeadText(first)).value_or(kJavaScript2);
  return kJavaScript2;
}

ScriptBlock FindScriptBlock(const Node* node) {
  const int language = GetTreeLanguage(node);
  if (HasScriptBlocks(language) && IsScriptDocument(DocumentOf(node).role)) {
    return {.inside = true, .language = language == kVBScript ? kBasic : kJavaScript2};
  }
  Node* element = AncestorWhere(const_cast<Node*>(node),
                                [](const Node* each) { return IsScriptElementNode(each) || IsPhpBlockNode(each); });
  if (!element) return {};
  if (!IsScriptElementNode(element)) return {true, kPHP2, element, false};

  const Node* attribute = element->FirstChild();
  ScriptBlock block{true, BlockLanguage(attribute, language), element, element == node};
  if (node == attribute && (IsLanguageName(attribute) || IsTypeName(attribute))) block.inside = false;
  if (block.isElement && attribute && EqualsNoCase(GetNodeHeadText(attribute), "xsl:eval")) block.inside = false;
  return block;
}

bool IsInScriptNode(const Node* node) { return AncestorWhere(node->Parent(), IsScriptName); }

bool IsScriptContext(const Node* node) {
  return (HasScripts(GetTreeLanguage(node)) && IsScriptDocument(DocumentOf(node).role)) ||
         AncestorWhere(const_cast<Node*>(node), IsEmbeddedScriptNode);
}

bool IsScriptContextNode(const Node* node) {
  const int language = GetTreeLanguage(node);
  return HasScriptsOnlyInBlocks(language) ? IsInScriptBlock(node) : IsProgrammingLanguage(language);
}

bool IsWebMarkupNode(const Node* node) { return IsWebLanguage(GetTreeLanguage(node)) && !IsInScriptBlock(node); }

bool IsHtmlAttributeNode(const Node* node) {
  if (!IsWebLanguage(GetTreeLanguage(node))) return false;
  const bool isInStyle = AncestorWhere(const_cast<Node*>(node), IsStyleNode);
  return (!isInStyle && !IsScriptContext(node)) || (IsLanguageName(node) && IsScriptName(node->Parent()));
}

std::string AttributesOf(const Node* element) {
  std::string text = HoldsSourceLines(element) ? "" : GetNodeHeadText(element);
  for (const Node* child = element->FirstChild(); child; child = child->NextSibling()) {
    if (!IsOutNode(child)) continue;
    const std::string head = GetNodeHeadText(child), value(Trim(head));
    const bool isQuoted = value.size() > 1 && value[0] == value.back() && Contains("\"'", value.substr(0, 1));
    text.append(text.empty() ? "" : " ").append(child->rec.name);
    if (!value.empty()) text.append("=").append(isQuoted ? value : "\"" + ReplaceAll(value, "\"", "&quot;") + "\"");
  }
  return text;
}

bool IsStyleNode(const Node* node) { return IsFuncNode(node) && HolderOfCode{"style"}(node); }

bool IsInAttListNode(const Node* node) {
  const bool isXml = IsXmlLanguage(GetTreeLanguage(node));
  return AncestorWhere(const_cast<Node*>(node), [&](const Node* each) {
    return ElementNamed{"!attlist"}(each) || (isXml && IsClassNode(each) && each->Level() > 1);
  });
}

bool IsDocTypeNode(const Node* node) {
  return ElementNamed{"!doctype"}(node) ||
         (IsClassNode(node) && node->Level() == 1 && IsXmlLanguage(GetTreeLanguage(node)));
}

bool IsInDocTypeNode(const Node* node) {
  return GetTreeLanguage(node) == kDTD || AncestorWhere(const_cast<Node*>(node), IsDocTypeNode);
}

std::optional<std::string> DtdFileOf(const Node* node) {
  if (!IsDocTypeNode(node)) return std::nullopt;
  const std::string text = GetNodeHeadText(node);
  const std::string_view head = TrimRight(text);
  const size_t dtd = head.find(".dtd"), blank = head.rfind(' ');
  if (dtd == head.npos || head.find(' ') > dtd) return std::nullopt;
  const std::string_view file = head.substr(blank + 1);
  if (file.size() <= 2 || !file.starts_with('"') || !file.ends_with('"')) return std::nullopt;
  return std::string(file.substr(1, file.size() - 2));
}

bool IsHtmlTagName(std::string_view name) {
  if (name.ends_with('/')) name = TrimRight(name.substr(0, name.size() - 1));
  if (name.starts_with('/')) name.remove_prefix(1);
  if (name == "!doctype") return true;
  return IsHtmlElement(name) && !IsHtmlElement(name, HtmlTrait::Word) && name == LowerCase(name);
}

namespace {

// In a text "main" and "summary" are headings, but not within a page that it took in. Nor are lines of a source.
bool IsPartOfPage(const Node* node) {
  const std::string& name = node->rec.name;
  const bool isSource = HoldsSourceLines(node);
  const bool isWord = !name.empty() && name[0] >= 'a' && name[0] <= 'z' && name == LowerCase(name) &&
                      IsHtmlElement(name, HtmlTrait::Heading | HtmlTrait::Word);
  return (isSource || isWord) && IsTextLanguage(GetTreeLanguage(node)) &&
         (isSource || AncestorWhere(node->Parent(), NodeNamed{"html"}));
}

bool IsCalledLikeElement(const Node* node) {
  if (IsNativeNode(node)) return true;
  const std::string& name = node->rec.name;
  if (IsPartOfPage(node)) return true;
  if (!IsHtmlTagName(name)) return false;
  if (!IsHtmlElement(name, HtmlTrait::Heading | HtmlTrait::Name)) return true;
  const int language = GetNodeLanguage(node);
  if (IsTextLanguage(language)) return !IsHtmlElement(name, HtmlTrait::Heading);
  return !IsProgrammingLanguage(language) || IsMarkupLanguage(language);
}

// Attributes, arguments, rules of a style sheet.
bool HoldsCode(const Node* node) {
  return FindChild(node, [](const Node* child) {
    return IsLeafNode(child) || !GetNodeHeadText(child).empty() || HoldsSourceLines(child) || HoldsCode(child);
  });
}

bool FindsElementIn(const Node* node);

// Names of rows in texts that no attribute and nothing below them shows to be elements are words.
bool ShowsElement(const Node* node) {
  static TreeState known;
  static std::unordered_map<const Node*, bool> answers;  // which each row below a long list would look for again
  if (!known.IsThatOf(node->Owner())) answers.clear();
  known = TreeState(node->Owner());
  if (const auto found = answers.find(node); found != answers.end()) return found->second;
  const bool isElement = FindsElementIn(node);
  return answers[node] = isElement;
}

bool FindsElementIn(const Node* node) {
  constexpr std::string_view kNoWords =
      " blockquote dd div dl dt h1 h2 h3 h4 h5 h6 ol pre tbody td tfoot th thead tr ul ";
  const std::string& name = node->rec.name;
  const std::string body = GetNodeBodyText(node);
  if (IsNativeNode(node) || HoldsSourceLines(node) || Contains(name, "/") || Contains(GetNodeHeadText(node), "="))
    return true;
  if (IsFolderNode(node)) return false;  // the title of a page
  if (HasWord(" br hr li p ", name)) return true;
  if (name.size() > 1 && (name[0] == '!' || name[0] == '?')) return true;
  if ((node->HasChildren() || !node->text.empty()) && HasWord(kNoWords, name)) return true;
  if (name == "title" && !node->HasChildren() && !body.empty()) {  // of the page
    const Node* parent = node->Parent();
    return !parent->Parent() || IsFolderNode(parent) || (NodeNamed{"head"}(parent) && parent->text.empty());
  }
  if (HasWord(" ? script style ", name)) return body.ends_with(';') || body.ends_with('}') || HoldsCode(node);
  return FindChild(node, [](const Node* child) {
    return IsLeafNode(child) || IsPublicTextNode(child) || (IsCalledLikeElement(child) && ShowsElement(child));
  });
}

}  // namespace

// "style(5);" in the code of a page calls that.
static bool IsNameInPhp(const Node* node) {
  return IsPhpLanguage(GetTreeLanguage(node)) && HasWord(" script style ", LowerCase(node->rec.name)) &&
         AncestorWhere(node->Parent(), [](const Node* each) { return HasWord(" ? ?php ", each->rec.name); });
}

bool IsElementNamed(const Node* node, std::string_view name) {
  return EqualsNoCase(node->rec.name, name) && !IsNameInPhp(node) &&
         (!IsTextLanguage(GetTreeLanguage(node)) || IsLeafNode(node) || ShowsElement(node) ||
          (node->Parent() && IsWrittenAsTag(node->Parent())));
}

bool IsWrittenAsTag(const Node* node) { return IsCalledLikeElement(node) && IsElementNamed(node, node->rec.name); }

bool IsMarkupOfPage(const Node* node) {
  if (node->Parent() && IsLeafNode(node)) return IsMarkupOfPage(node->Parent());
  if (!IsWrittenAsTag(node) || !HasParagraphs(GetNodeLanguage(node))) return false;
  // In a text "a" and "b" name rows more often than links and bold words, and "p" does without a text.
  if (node->rec.name.size() > 1 || !IsTextLanguage(GetNodeLanguage(node))) return true;
  const auto isPart = [](const Node* child) { return IsOwnRow(child) || IsMarkupOfPage(child); };
  return node->rec.name == "p" && (!node->text.empty() || FindChild(node, isPart));
}

bool IsCell(const Node* node) {
  const Node* const row = node->Parent();
  const bool isOfItem = row && (IsItemNode(row) || (row->rec.name.empty() && !IsForReaders(row)));
  return (isOfItem || IsElementNamed(node, "td") || IsElementNamed(node, "th")) && HasParagraphs(GetNodeLanguage(node));
}

bool IsHeadNode(const Node* node) { return NamedInAnyCase{"head"}(node); }
bool IsFrameNode(const Node* node) { return NamedInAnyCase{"frame"}(node); }

bool IsInlineNode(const Node* node) {
  if (IsFuncOrVirtualNode(node) && IsArgumentNode(node)) return true;
  return IsTextNode(node) && NodeNamed{"li"}(node->Parent()) && !node->NextSibling() && !node->PrevSibling() &&
         IsTextLanguage(GetTreeLanguage(node));
}

bool IsLinkTagNode(const Node* node) {
  constexpr NamedInAnyCase kLinks[] = {{"area"}, {"frame"}, {"img"}, {"meta"}};
  return node->rec.name.starts_with('<') ||
         std::any_of(std::begin(kLinks), std::end(kLinks), [&](const auto& isNamed) { return isNamed(node); }) ||
         ExtensionOf(GetNodeBodyText(node)) == ".css";
}

bool IsUnlinkedFrameOrScript(const Node* node) {
  return (IsFrameNode(node) || IsScriptName(node)) && !HasLinkedFile(node);
}

std::optional<std::string> StyleSheetPartFileOf(const Node* node) {
  if (!IsPartNode(node) || IsInlineNode(node)) return std::nullopt;
  const std::string head = GetNodeHeadText(node);
  if (head == ".css") return ChangeExtension(FileNameOf(DocumentOf(node).fileName), ".css");
  return ExtensionOf(head) == ".css" ? std::optional(head) : std::nullopt;
}

std::optional<std::string> AnchorNameOf(const Node* node) {
  constexpr std::string_view kStart = "name=\"";
  if (!NodeNamed{"a"}(node)) return std::nullopt;
  const std::string head = GetNodeHeadText(node);
  if (!head.starts_with(kStart) || head.size() < kStart.size() + 2) return std::nullopt;
  return head.find('"', kStart.size()) == head.size() - 1
             ? std::optional(head.substr(kStart.size(), head.size() - kStart.size() - 1))
             : std::nullopt;
}

std::optional<std::string> HtmlLinkTargetOf(const Node* node) { return FileOfAttribute(node, "html"); }
std::optional<std::string> SrcAttributeFileOf(const Node* node) { return FileOfAttribute(node, "src"); }

Node* FindFolderNode(Node* node) { return AncestorWhere(node, IsFolderNode); }

bool IsPageFolder(const Node* node) { return IsFolderNode(node) && IsTextLanguage(GetTreeLanguage(node)); }

static bool IsBodyWithContentNode(const Node* node) {
  const Node* body =
      NextSiblingWhere(const_cast<Node*>(node), [](const Node* each) { return !IsNonContentNode(each); });
  return NamedInAnyCase{"body"}(body) && IsPublicTextNode(GetFirstContentChild(body));
}

bool IsFolderPageNode(const Node* node) {
  if (!IsFolderNode(node) || !IsFuncNode(node) || IsPrivateNode(node)) return false;
  const Node* first = GetFirstContentChild(node);
  return !first || !IsBodyWithContentNode(first);
}

bool IsUrlBodyNode(const Node* node) {
  const std::string body = GetNodeBodyText(node);
  return IsUrl(body) && Trim(body).find(' ') == body.npos && !Contains(body, kWideBlank);
}
