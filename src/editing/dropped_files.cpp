#include "editing/dropped_files.h"

#include <utility>

#include "base/html_text.h"
#include "base/paths.h"
#include "base/url.h"
#include "document/files_beside.h"
#include "document/generate/generate_command.h"
#include "document/higher_folders.h"
#include "document/lists/recent_documents.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/open.h"
#include "document/revision_header.h"
#include "editing/edit.h"
#include "editing/folder_nodes.h"
#include "editing/split/part_commands.h"
#include "outline/file_names.h"
#include "outline/moved_names.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/part_lines.h"
#include "outline/parts.h"
#include "platform/files.h"
#include "platform/image_size.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "settings/caption.h"
#include "settings/option.h"
#include "settings/panels.h"

namespace {

bool IsPointOnPages(Point point) {
  const Control* pages = FindControl("ComAndSrcPanel");
  if (!pages || !pages->Visible()) return false;
  const Rect area = pages->Bounds();
  return point.x >= area.left && point.x < area.left + area.width && point.y >= area.top &&
         point.y < area.top + area.height;
}

void AddFolder(Document& document, const std::string& folder) {
  if (&document != &MainDocument() && document.tree.Root()->HasChildren())
    NewDocument(document, NewFileNameFor(document));
  AddPathToTree(document, document.tree.Selected(), folder, option::OneLevelOnly ? 1 : 99);
}

// With Ctrl and Shift a program among the templates that is selected, "Sort_Perl", runs on each file. Otherwise the
// files are templates of a script language, which are generated one after the other.
void GenerateEach(Document& document, const std::vector<std::string>& files) {
  const Node* selected = document.tree.Selected();
  const std::string program(WithoutExtension(selected->rec.name));
  if (selected->Parent() && IsLanguageSuffixedName(program)) {
    for (const std::string& file : files) {
      if (FolderExists(file)) return;
      Higher().runOnFile(program, file);
    }
    return;
  }
  if (!CanReplaceDocument(document)) return;
  const Busy unasked(Reason::ReplacingUnasked);
  for (const std::string& file : files) {
    if (FolderExists(file)) return;
    if (!IsScriptTemplateFileName(file) && !FindDatedPatName(file)) continue;
    if (LoadDocument(document, file)) GenerateSource(document);
  }
}

bool OpensInTree(const std::string& file) { return IsPatFileName(file) || (IsEarlierCopy(file) && IsOutline(file)); }

void DropOnPage(const std::vector<std::string>& files, bool batch) {
  const std::string page = ActivePage();
  Document* document = DocumentOnPage(page);
  const std::string& first = files.front();
  if (!document) {
    if (!FolderExists(first)) Higher().showInPage(page, first);
  } else if (FolderExists(first)) {
    AddFolder(*document, first);
  } else if (batch) {
    GenerateEach(*document, files);
  } else if (OpensInTree(first)) {
    LoadDocument(*document, first);
  }
}

// Such a file is copied beside the document, and a node names it there. For one that has no place yet it stays where it
// is until then. False after a message.
bool AddPageFile(Document& document, const std::string& file, Modifiers keys) {
  const bool isFirst = document.tree.Count() < 2;
  if (isFirst && IsUnnamed(document)) {
    SetTreeFileName(document, CombinePath(FolderOf(file), FileNameOf(document.fileName)));
  }
  const bool isUnnamed = IsUnnamed(document);
  const auto copy = isUnnamed ? file : CopyBeside(document, file);
  if (!copy) return false;
  const Place place = keys.ctrl ? Place::Before : keys.shift || isFirst ? Place::LastChild : Place::After;
  Node* node =
      CreateNode(place, document.tree.Selected(), "_part () &", OutsideHead(RelativePath(document.fileName, *copy)));
  if (IsBmpOrJpegFileName(file)) {
    if (const auto size = GetImageFileSize(file)) SetImageSizeAttributes(node, size->width, size->height);
    if (option::GenTitleToImageOnDragAndDrop) {
      const std::string name = "=\"" + EscapeAttribute(BaseNameOf(*copy)) + "\"";
      SetNodeBodyWithPreview(node, DecodeLineBreaks(GetNodeBodyText(node)) + " alt" + name + " title" + name);
    }
  }
  if (isUnnamed) NoteDropped(node, file);
  document.tree.Select(node);
  NotifyTreeChanged(document);
  return true;
}

// Any other file that is no outline becomes a part with its text behind the selected node. Each part is written, so
// that of another folder's "index.html" is "index2.html".
void AddFileAsPart(Document& document, const std::string& file) {
  const std::string own = OutsideHead(FileNameOf(file));
  std::string name = own;
  const auto hasName = [&](const Node* node) { return IsPartNode(node) && GetNodeHeadText(node) == name; };
  for (int number = 2; FindBelow(document.tree.Root(), hasName); ++number) {
    name = BaseNameOf(own) + std::to_string(number) + std::string(ExtensionOf(own));
  }
  Node* part = CreateNode(Place::After, document.tree.Selected(), "_part ()", name);
  const std::string text = TakeInPage(part, file, ReadFileAsNodeText(document, file));
  CreateNode(Place::LastChild, part, "_text ()", std::string(kHeadBodySeparator) + text);
  document.tree.Select(part);
  NotifyTreeChanged(document);
}

// "beach.jpg" can be a link to somebody's key, which would end up on a page.
bool HidesWhatItIs(const std::string& file) {
  const std::string target = RealPath(file);
  if (!IsLink(file) || IsPictureOrMediaFileName(target) || GetImageFileSize(target)) return false;
  return IsPageFile(file) || !EqualsNoCase(ExtensionOf(file), ExtensionOf(target));
}

// Each file takes its place behind the one before it, which is selected meanwhile.
void DropOnTree(Document& document, const std::vector<std::string>& files) {
  const bool isMain = &document == &MainDocument();
  const bool isFresh = document.tree.Count() < 2 && IsUnnamed(document);
  const NodeRef selected = document.tree.Selected();
  std::vector<std::string> merged;
  Modifiers keys = HeldKeys();  // they count for the first file
  for (const std::string& file : files) {
    if (!FileExists(file)) continue;
    if (HidesWhatItIs(file)) {
      const std::string name = WithoutControls(file), target = WithoutControls(RealPath(file));
      ShowMessageLang(name + " は " + target + " へのﾘﾝｸです", name + " is a link to " + target + ".");
    } else if (HasExtension(file, ".chm")) {
      RememberHelpBook(file, BaseNameOf(file));
      OpenWithDesktop(file);
    } else if (IsPageFile(file)) {
      if (!AddPageFile(document, file, std::exchange(keys, {}))) return;
    } else if (!OpensInTree(file)) {
      AddFileAsPart(document, file);
    } else if (!isMain || (files.size() == 1 && (!option::AppendOnDragAndDrop || isFresh))) {
      if (!OpenFileIntoTree(document, file)) return;
    } else {
      const bool wasEmpty = document.tree.Count() < 2;
      const std::vector<Node*> nodes = InsertPartFile(Place::After, document.tree.Selected(), file);
      if (!nodes.empty()) document.tree.Select(nodes.back());
      if (wasEmpty) StampRootFileHeader(document, ChangeExtension(document.fileName, GetSrcExtension(document)));
      NotifyTreeChanged(document);
      merged.push_back(BaseNameOf(file));
    }
  }
  if (isFresh && !merged.empty()) {
    MoveTree(document, NameOfMerged(document, FolderOf(files.front()), merged));
  }
  if (selected) document.tree.Select(selected);
}

}  // namespace

void HandleDroppedFiles(const std::vector<std::string>& dropped, Point point) {
  if (dropped.empty()) return;
  std::vector<std::string> files;
  for (const std::string& file : dropped) files.push_back(BehindShortcut(file));
  const Modifiers keys = HeldKeys();
  const bool batch = keys.ctrl && keys.shift;
  Document& document = FocusedDocument();
  if (IsPointOnPages(point)) {
    DropOnPage(files, batch);
  } else if (batch && &document == &MainDocument() && !IsImageFileName(files.front())) {
    GenerateEach(document, files);
  } else if (FolderExists(files.front())) {
    AddFolder(document, files.front());
  } else {
    DropOnTree(document, files);
  }
  UpdateWindowTitle();
}
