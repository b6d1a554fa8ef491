#include "document/document_title.h"

#include "base/at_start.h"
#include "base/html_tags.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "base/words.h"
#include "outline/description.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/app_info.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "srcgen/generator.h"

namespace {

// In documents that become pages, the title that the first of them would have.
std::string TitleFromNodes(const Document& document) {
  const bool isText = IsTextLanguage(document.language);
  if (!isText && document.language != kHTML) return {};
  for (const Node* node = document.tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    if (IsForReaders(node) || IsPathNode(node) || IsDirectiveNode(node) || IsColorNode(node) || IsPartNode(node) ||
        IsScriptElementNode(node) || IsTextBlockNode(node) || IsFolderNode(node) || IsDocTypeNode(node) ||
        IsGlossaryNode(node) || IsExcludedNode(node)) {
      continue;
    }
    if (FunctionNamed{"td"}(node)) return GetNodeBodyText(node);
    if (!isText) {
      if (const std::string body = GetNodeBodyText(node); FunctionNamed{"title"}(node) && !body.empty()) return body;
    } else if (const std::string& name = node->rec.name;
               name != "_" && !name.starts_with('<') && !IsWrittenAsTag(node) && !IsItemNode(node)) {
      const std::string title = WithoutTags(SplitAt(node->title, " ()").before);
      if (!title.empty()) return title;
    }
  }
  return {};
}

// " - 12", from the newest line in the document's header.
std::string CountInHeader(const Document& document) {
  const std::vector<std::string> lines = Split(GetNodeBodyText(document.tree.Root()), kLineMark);
  if (lines.size() < 3 || !lines[1].ends_with("number of nodes")) return {};
  // A share of checked items, "66%", can follow it.
  std::string_view count;
  const std::vector<std::string> words = Split(lines[2], " ");
  for (const std::string& word : words) {
    if (IsNumeric(word)) count = word;
  }
  return count.empty() ? std::string() : " - " + std::string(count);
}

// What the selected node writes itself, in one line.
std::string SourceOfSelectedNode(Document& document) {
  Node* node = document.tree.Selected();
  if (!node->Parent()) return {};
  const Busy reading(Reason::Reading);
  GenerationRun run(document, Target::Panel);
  if (!run.generator) return {};
  std::string source = run.generator->MakeStatement(run, node).text;
  if (source.empty() && IsDataNode(node)) source = run.generator->MakeDataStatement(run, node, DataUse::Declaration);
  return std::string(Trim(SplitAt(Trim(source), "\n").before));
}

// "c (C++)"
std::string GetLanguageLabel(const Document& document) {
  if (IsTextLanguage(document.language)) {
    // A text document of another kind, "notes.csv", is called by that.
    const std::string extension = FindToNode(document).extension;
    return extension.size() > 1 ? extension.substr(1) : "txt" + GetTextDocStyleLabel(document);
  }
  std::string label(Languages[document.language].extension);
  if (label.starts_with('.')) label.erase(0, 1);
  // The same words as in a file comment, where the extension says too little.
  const std::string title = MakeFileCommentTitle(document, "x" + std::string(Languages[document.language].extension));
  const size_t words = title.find(" (");
  return words == std::string::npos ? label : label + title.substr(words);
}

void CaptionOfDocument(std::string& caption, std::string& title) {
  Document& document = MainDocument();
  if (option::ShowTitleFirst) title = GetTreeTitle(document);
  if (title.empty()) title = FileNameOf(document.fileName);
  const std::string label = GetLanguageLabel(document);
  if (!label.empty() && !GetOwnFileDisplayName(document.fileName, document.language).namesLanguage)
    title += "/" + label;
  caption = title + CountInHeader(document);
  const std::string source = option::DispCaptionSrc ? SourceOfSelectedNode(document) : std::string();
  if (!source.empty()) caption.append(" - ").append(source);
  const std::string& edited = EditPanel().fileName;
  if (option::DispCaptionEditPanel && !edited.empty() && !IsNewFileName(edited))
    caption.append(" - ").append(FileNameOf(edited));
}

const AtStart showsDocument{[] {
  Caption().document = CaptionOfDocument;
  Caption().nodeName = [] { return MainDocument().tree.Selected()->rec.name; };
}};

std::string GetParentPageLink(const Document& document, std::string_view page) {
  const Node* comment = FindChild(document.tree.Root(), [](const Node* node) {
    const std::string head = GetNodeHeadText(node);
    return IsCommentNode(node) && (Contains(head, ".htm") || Contains(head, ".shtml"));
  });
  if (!comment) return {};
  const std::string body = GetNodeBodyText(comment);
  const std::string head = GetNodeHeadText(comment);
  return Contains(body, "<a ") ? body : LinkTo(page, ResolvePathRelativeTo(document.fileName, head), body);
}

// The way that the root tells leads on from the outline's own page.
std::string WayFromPage(const Document& document, std::string_view page, const std::string& way) {
  const std::string own = ChangeExtension(document.fileName, ".html");
  if (FolderOf(page) == FolderOf(own)) return way;
  return ChangeLinks(way, [&](const std::string& link, std::string_view) {
    if (IsUrl(link) || !LeadsToFile(link)) return link;
    const LinkedPlace place = PlaceOfLink(own, link);
    return RelativeLink(page, place.file) + place.rest;
  });
}

}  // namespace

std::string GetTreeTitle(const Document& document) {
  std::string title = GetDocumentDescription(document.tree).title;
  if (title.empty()) {
    title = GetOwnFileDisplayName(document.fileName, document.language, FolderOf(MainDocument().fileName)).name;
  }
  if (title.empty()) title = TitleFromNodes(document);
  if (title.empty()) title = BaseNameOf(document.fileName);
  while (title.starts_with(kWideBlank)) title.erase(0, kWideBlank.size());
  return title;
}

std::string GetPagePathText(const Node* node, std::string_view page, bool linked, std::string title) {
  const Document& document = DocumentOf(node);
  const Node* root = document.tree.Root();
  for (const Node* each : {node, root}) {
    const std::string way = GetNodeBodyText(FindChild(each, IsPathNode));
    if (!way.empty()) return each == root ? WayFromPage(document, page, way) : way;
  }
  const std::string parent = GetParentPageLink(document, page);
  const std::string above = parent + (parent.empty() ? "" : " > ");
  if (title.empty()) title = GetTreeTitle(document);
  if (!linked) return parent.empty() ? parent : above + title;
  const Node* copy = FindChild(root, IsCopyNode);
  const std::string target = copy ? GetNodeHeadText(copy) : std::string();
  const std::string own(FileNameOf(target.empty() ? ChangeExtension(document.fileName, ".html") : target));
  return above + LinkTo(page, CombinePath(FolderOf(document.fileName), own), title);
}
