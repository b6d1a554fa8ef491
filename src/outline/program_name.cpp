#include "outline/program_name.h"

#include "base/paths.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "platform/files.h"
#include "settings/app_info.h"

namespace {

constexpr std::string_view kExternC = "\"C\"";

std::string WithoutBlanks(std::string_view text) { return ReplaceAll(ReplaceAll(text, " ", ""), "'", ""); }

// An outline of a page is called as the node that holds the page's address.
bool IsPageNode(const Document& document, const Node* node) {
  const std::string body = GetNodeBodyText(node);
  return IsUrl(body) || (IsHtmlFileName(body) && FileExists(ResolveBeside(document, body)));
}

const Node* FindMainClass(const Document& document) {
  const bool isJava = IsJavaLanguage(document.language);
  const Node* first = nullptr;
  for (const Node* node = document.tree.Root()->Next(); node; node = node->Next()) {
    if (!IsClassNode(node) || !node->HasChildren()) continue;
    if (!isJava || (!IsPackageNode(node) && FindChild(node, NodeNamed{"main"}))) return node;
    if (!first) first = node;
  }
  return first;
}

bool CanName(const Node* node, int language) {
  const std::string& name = node->rec.name;
  return !IsLeafNode(node) && !IsKeyword(name, language) && !name.starts_with('_') && name != kExternC;
}

const Node* FindNamingNode(const Document& document) {
  for (const Node* node = document.tree.Root()->Next(); node;) {
    if (IsForReaders(node) || IsPartNode(node)) {
      node = node->NextOutside();
      continue;
    }
    if (CanName(node, document.language) && !IsTextBlockNode(node) && !EqualsNoCase(node->rec.name, "?xml") &&
        !EqualsNoCase(node->rec.name, "!doctype")) {
      return node;
    }
    node = node->Next();
  }
  return nullptr;
}

// "code="Hello.class"" of an applet in a page.
std::string AppletName(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  const size_t quote = PosCharOutsideQuotes('"', head);
  const TextPair name = SplitAt(quote == head.npos ? "" : std::string_view(head).substr(quote + 1), ".class\"");
  return name.found ? std::string(name.before) + "PG" : std::string();
}

std::string NameFromNodes(const Document& document) {
  if (const Node* node = FindMainClass(document)) return std::string(node->rec.Qualifier());
  const Node* node = FindNamingNode(document);
  if (node && node->rec.name == "applet") return AppletName(node);
  const Node* selected = document.tree.Selected();
  if (selected->Level() == 1 && CanName(selected, document.language)) node = selected;
  if (!node) node = document.tree.Root()->Next();
  return node->rec.name.starts_with('_') ? std::string() : std::string(node->rec.Qualifier());
}

// The head or first text of the node "title".
std::string FindTitleText(const Tree& tree) {
  for (const Node* node = tree.Root()->Next(); node; node = node->Next()) {
    if (!EqualsNoCase(node->rec.name, "title")) continue;
    const Node* child = node->FirstChild();
    return GetNodeHeadText(child && IsTextBlockNode(child) ? child : node);
  }
  return {};
}

}  // namespace

std::string GetProgramBaseName(const Document& document) {
  const Node* first = document.tree.Root()->FirstChild();
  if (first && IsPageNode(document, first)) return ReplaceAll(first->rec.name, " ", "");
  const std::string_view file = FileNameOf(document.fileName);
  if (!file.empty() && file != kNewFileName) return BaseNameOf(file);
  if (LanguageSet::Of(kHTML, kJavaScript, kVBScript)(document.language)) {
    if (std::string title = FindTitleText(document.tree); !title.empty()) return title;
  }
  if (!document.convertedTextFile.empty()) return BaseNameOf(document.convertedTextFile);
  return first ? WithoutBlanks(NameFromNodes(document)) : BaseNameOf(kNewFileName);
}
