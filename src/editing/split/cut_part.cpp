#include "editing/split/cut_part.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "document/backups.h"
#include "document/document_title.h"
#include "document/file_questions.h"
#include "document/lists/recent_documents.h"
#include "document/load.h"
#include "document/part_lookup.h"
#include "document/revision_header.h"
#include "document/save.h"
#include "editing/clipboard.h"
#include "editing/edit.h"
#include "editing/split/part_commands.h"
#include "editing/title_editor.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/moved_names.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/setting_nodes.h"
#include "outline/title.h"
#include "outline/trust.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "platform/tree_view.h"
#include "settings/busy.h"
#include "settings/command.h"
#include "settings/panels.h"
#include "settings/settings_store.h"

namespace {

struct PartRequest {
  bool cuts, withFollowing, isTemplate;
};

bool IsNameless(const Node* node) {
  const std::string& name = node->rec.name;
  return name == "_" || name == "_part" || name == "_text";
}

std::string IdOf(const Node* node) {
  static const Regex id(R"(id[ \t]*=[ \t]*"[^"]*")", Case::Ignore);
  const std::string head = GetNodeHeadText(node);
  return std::string(GetValueAfterEquals(id.Find(head).In(head)));
}

// Templates of this name are offered as skins of pages.
std::string SkinNameOf(const Node* node) {
  const std::string name = GetNodeBodyText(node);
  return (name.empty() ? GetTextStyleCss(DocumentOf(node).pageStyle) : name) + "_CSSPart";
}

std::string ProposedName(const Node* node, const PartRequest& request) {
  const Node* parent = node->Parent();
  const std::string& name = node->rec.name;
  std::string proposed = name;
  if (request.isTemplate && IsPartNode(node) && GetNodeHeadText(node) == ".css") {
    proposed = SkinNameOf(node);
  } else if (request.withFollowing) {
    proposed = (IsClassNode(parent) ? parent->rec.name : GetDocumentBaseName(DocumentOf(node))) + "_";
  } else if (IsClassNode(node) && !IsClassNode(parent)) {
    // Its own name says enough.
  } else if (IsClassNode(parent)) {
    proposed = parent->rec.name + "_" + (IsNameless(node) ? "" : name);
  } else if (IsPageFolder(node)) {
    proposed = BaseNameOf(GetNodeHeadText(node));
  } else if (IsTextLanguage(GetTreeLanguage(node)) && name == "div" && !IdOf(node).empty()) {
    proposed = IdOf(node);
  }
  return std::string(ValidFileNamePart(proposed));
}

std::string AskPartName(const Node* node, const PartRequest& request) {
  const std::string proposed = ProposedName(node, request);
  FileDialog dialog{
      .title = Say("名前を付けて保存", "Save As"),
      .folder = request.isTemplate ? TemplatesFolder() : std::string(FolderOf(DocumentOf(node).fileName)),
      .name = proposed.empty() ? proposed : OutlineFileName(proposed),
      .filter = GetPatFileFilter(),
      .extension = ".pat",
  };
  const std::string chosen = AskSaveFile(dialog).value_or("");
  if (chosen.empty()) return chosen;
  const std::string file = OutlineFileName(chosen);
  return file == chosen || ConfirmOverwrite(file) ? file : "";
}

std::vector<Node*> NodesOf(const Document& document, const PartRequest& request) {
  Node* selected = document.tree.Selected();
  if (MarkFits(document, Shape::Siblings)) return WithBranches(SiblingsBetween(document.marked, selected));
  return WithBranches(request.withFollowing ? SiblingsFrom(selected) : std::vector{selected});
}

std::string NameFrom(const std::filesystem::path& folder, const std::string& file) {
  const std::string name = std::filesystem::path(file).lexically_relative(folder).string();
  return name.empty() ? file : name;
}

// What stays in the place of those that were cut out. A page keeps its row, so that links go on leading to it.
Node* LeaveReference(const std::vector<Node*>& nodes, const std::string& file) {
  Node* first = nodes.front();
  Tree& tree = first->Owner();
  const std::string name = NameFrom(FolderOf(DocumentOf(first).fileName), file);
  if (nodes.size() == 1 && IsPageFolder(first)) {
    KeepLinksTo(nodes);
    while (first->HasChildren()) tree.Delete(first->FirstChild());
    SetNodeText(first, name);
    LeadLinksOn();
    return first;
  }
  KeepLinksTo(nodes, std::string(FolderOf(file)));
  Node* reference = CreateNode(Place::Before, first, "_part ()", name);
  tree.Select(reference);
  for (Node* node : nodes) tree.Delete(node);
  LeadLinksOn();
  return reference;
}

// Before a chapter goes its page gets the name that it will have: links in it and to it, and to the pages below it, are
// written anew while all of them are here.
void NamePage(Node* chapter, const std::string& head) {
  SetRow(chapter, {chapter->title, JoinText(head, GetNodeBodyText(chapter))});
}

void WritePart(Document& document, const PartRequest& request) {
  const std::vector<Node*> nodes = NodesOf(document, request);
  if (nodes.empty() || nodes.front() == document.tree.Root()) return;
  const std::vector<NodeRef> held(nodes.begin(), nodes.end());
  const std::string file = AskPartName(nodes.front(), request);
  if (file.empty() || std::ranges::find(held, nullptr, &NodeRef::Get) != held.end()) return;
  if (!ConfirmNoTree(file)) return;

  const Busy busy(Reason::Saving);
  const std::string head = GetNodeHeadText(nodes.front());
  const bool hasPage = request.cuts && nodes.size() == 1 && IsPageFolder(nodes.front()) &&
                       (ExtensionOf(head).empty() || HasExtension(head, ".html"));  // any other names a copy
  const std::string around = CombinePath(FolderOf(document.fileName), GetNodeFolderPath(nodes.front()));
  if (hasPage) NamePage(nodes.front(), NameFrom(around, file));
  const std::string text = ComposePartFileText(nodes, file, request.cuts);
  if (!WriteStringToFile(file, text, document.fileName)) {  // nothing leaves the tree before it is on the disk
    if (hasPage) NamePage(nodes.front(), head);
    return;
  }
  PassTrust(document, file);
  if (!request.cuts) {
    if (nodes.size() > 1) SetMark(document, nullptr);
    return AddToPrevFiles(document, file);
  }

  CopyText(document, text);
  {
    const KeptElsewhere kept;  // in the part
    const TreeUpdate update(document);
    document.tree.Select(LeaveReference(nodes, file));
    SetMark(document, nullptr);
    NotifyTreeChanged(document);
  }
  if (&document == &MainDocument()) ui::Post(AutoBackupTree);  // after a crash they would stand in both
  if (&document != &WorkDocument() && LoadDocument(WorkDocument(), file)) ActivatePage("WorkPanel");
}

// The outlines that nodes name, as cutting leaves them, and those that define a class or function. Each opens once.
void ShowAllParts(const Document& document) {
  std::set<std::string> shown;
  for (const Node* node = document.tree.At(1); node; node = node->Next()) {
    const std::string file = FindPartFileOfNode(node);
    if (file.empty() || !(IsPatPartNode(node) || IsPartDefinedNode(node, [](const Node*) { return true; }))) continue;
    if (shown.insert(file).second) OpenInOtherCopy({"/C", file});
  }
  if (shown.empty()) ShowMessageLang("ﾊﾟｰﾄのﾌｧｲﾙはありません", "No part of this outline has a file of its own");
}

void CutTreeIntoPartFile(Command& command) {
  Document& document = FocusedDocument();
  const std::string_view way = command.variant;
  if (IsEditingTitle(document) || way.empty()) return;
  Node* selected = document.tree.Selected();
  if (way == "template" && selected == document.tree.Root()) {
    RunItem("PopSaveWithNameToRegister", command.ctrl, command.shift);
    return;
  }
  if (way == "show") return ShowPartOfNode(document, selected, command.shift);
  if (way == "show-all") return ShowAllParts(document);
  WritePart(document, {way.starts_with("cut"), way == "cut-following", way == "template"});
}
const CommandEntry cutTreeIntoPartFile{"CutTreeIntoPartFile", CutTreeIntoPartFile};

// " func", " root" or nothing behind the parent document's name, by the place that the nodes were cut from.
std::string_view RoleOf(const Node* node, int language) {
  const bool inClass = IsClassNode(node->Parent());
  const bool inFunction = IsFuncOrVirtualNode(node->Parent()) && node->Level() > 1;
  if (IsCppFamilyLanguage(language) || IsPascalLanguage(language) || IsJavaLanguage(language)) {
    return inClass ? "" : inFunction ? " func" : " root";
  }
  return "";
}

}  // namespace

std::string ComposePartFileText(const std::vector<Node*>& nodes, const std::string& file, bool cutting) {
  const Node* first = nodes.front();
  const Document& document = DocumentOf(first);
  const int language = document.language;
  const bool isText = IsTextLanguage(language);
  ReadSetting(document.tree, "_author");

  std::string text = "root () // %% File: " + ChangeExtension(FileNameOf(file), GetSrcExtension(document)) +
                     " CRLF Date            Author        number of nodes CRLF " + GetRevisionEntry(document) + "\n";
  const bool isFolder = nodes.size() == 1 && IsPageFolder(first);
  const Node* end = nodes.back()->NextOutside();
  if (isFolder) {
    const std::string head = GetNodeHeadText(first);
    if (!ExtensionOf(head).empty() && !HasExtension(head, ".html") && !HasExtension(head, ".pat")) {
      text += "\t_copy () // " + head + "\n";
    }
    text += "\t_path () //  %% " + GetPagePathText(first, ChangeExtension(file, ".html")) + "\n";
    bool hasCss = false;
    for (const Node* node = first; node != end && !hasCss; node = node->Next()) {
      hasCss = Contains(node->title, ".css") || Contains(node->text, ".css");
    }
    const std::string css = hasCss ? std::string() : FindCssForNode(document.tree.Root());
    if (!css.empty()) text += "\t_part () // " + RelativePath(file, ResolveBeside(document, css)) + "\n";
  }
  int level = 1;
  if (cutting && !isText) {
    const std::string parent = RelativePath(file, document.fileName);
    text.append("\t_comment () // ").append(parent).append(RoleOf(first, language)).append("\n");
    // A member stays a member of its class.
    if (IsClassNode(first->Parent()) && (IsCppFamilyLanguage(language) || IsPascalLanguage(language))) {
      text.append("\t").append(first->Parent()->rec.name).append(" () +\n");
      ++level;
    }
  }
  MovedNames names(nodes, document.fileName, file);
  for (const Node* node = first; node != end; node = node->Next()) {
    const int depth = level + node->Level() - first->Level();
    const NodeLine line = names.Of(node);
    if (isFolder && depth == 2 && IsPathNode(node)) continue;  // a new one stands above
    if (isFolder && node == first) {
      // Its head names the file that this has become.
      const std::string body = BodyOfText(line.text);
      text.append(depth, '\t').append(node->rec.name).append(" ()");  // which is the page now
      if (!body.empty()) text.append(" //  %% ").append(body);
      text += '\n';
    } else {
      AppendNodeLine(text, line, depth);
    }
  }
  return text;
}

void ShowPartOfNode(Document& document, const Node* node, bool inOtherCopy) {
  if (!node->Parent()) return;
  const std::string file = GetPartFileName(node);
  const std::string parent = RelativePath(file, document.fileName);
  if (!FileExists(file)) {
    if (document.tree.At(1) == node) return;
    if (!WriteGeneratedPart(document, file, "root ()\n\t_comment () // " + parent + "\n")) return;
    std::vector<std::string> arguments = {"/G", parent, "/P", file};
    if (!node->rec.Unqualified()) arguments.emplace_back(node->rec.Member());
    OpenInOtherCopy(arguments);
  } else if (inOtherCopy) {
    OpenInOtherCopy({"/C", file});
  } else {
    OpenPartInTree(document, file);
  }
}
