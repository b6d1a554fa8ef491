#include "document/load.h"

#include "base/encoding.h"
#include "base/text.h"
#include "document/backups.h"
#include "document/data_file.h"
#include "document/files_beside.h"
#include "document/higher_folders.h"
#include "document/lists/recent_documents.h"
#include "document/text_panel.h"
#include "outline/description.h"
#include "outline/file_names.h"
#include "outline/moved_names.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/pictures.h"
#include "outline/setting_nodes.h"
#include "outline/shown_rows.h"
#include "outline/title.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/copy_origin.h"
#include "settings/option.h"
#include "settings/own_files.h"

namespace {

bool Abort(std::string_view japanese, std::string_view english) {
  ShowTitleMessage("ﾛｰﾃﾞｨﾝｸﾞ中止", "Loading Aborted");
  ShowMessageLang(japanese, english);
  UpdateWindowTitle();
  return false;
}

bool IsFoldedOnLoad(const Node* node, bool isMemo) {
  if (!node->HasChildren() || !node->Parent()) return false;
  if (isMemo && node->rec.kind == nkFunc) return true;
  return (Contains(node->title, "_note") || Contains(node->text, "_note")) && Contains(DisplayedTitle(node), "_note");
}

void ExpandLoadedTree(const Document& document) {
  Node* root = document.tree.Root();
  if (option::ExpandOnOpenFile) {
    FoldSubtree(root, true);
  } else {
    ApplyExpandState(root);
  }
  const bool isMemo = IsMemoPatFile(document.fileName);
  for (Node* node = root; node;) {
    const bool folded = IsFoldedOnLoad(node, isMemo);
    if (folded) FoldSubtree(node, false);
    node = folded ? node->NextOutside() : node->Next();
  }
}

// The records come from the data file when it is not older than the document. The date of a backup has other uses.
bool ReadRecords(Document& document) {
  if (!option::UseDataFile) return false;
  const std::string dataFile = GetDataFileName(document.fileName);
  const auto written = FileTime(dataFile), changed = FileTime(document.fileName);
  if (!written || !changed || (*written < *changed && !IsBackupFile(document.fileName))) return false;
  const std::optional<std::string> bytes = ReadFile(dataFile);
  return bytes && ReadDataFile(document.tree, *bytes);
}

void AnalyseLoadedTree(Document& document) {
  DetectDocumentLanguage(document);
  for (Node* node = document.tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
  if (!ReadRecords(document)) ExpandLoadedTree(document);
}

Node* FindTarget(const Tree& tree, const LoadTarget& target) {
  if (!target.name.empty()) {
    for (Node* node = tree.Root(); node; node = node->Next()) {
      if (node->rec.name == target.name) return node;
    }
  }
  return target.index > 0 ? tree.At(static_cast<size_t>(target.index)) : nullptr;
}

DocumentFile FileAsRead(const std::string& file, std::string_view bytes) {
  DocumentFile read{.fileName = file, .origin = file, .hasFolder = true, .savedBytes = HashOf(bytes)};
  if (IsEarlierCopy(file)) read.copyOf = {ChangeExtension(file, ".pat"), read.savedBytes};
  if (!IsOwnCopy(file)) return read;
  const CopyOrigin of = read.copyOf = OriginOf(file, bytes).value_or(CopyOrigin());
  read.hasFolder = of.knownBytes != 0;
  if (IsBackupFile(file)) {  // as trusted as the outline that it was made from
    if (!of.fileName.empty()) read.origin = of.madeFrom == of.fileName ? of.madeFrom : "";
    if (!of.madeFrom.empty() && read.origin.empty()) read.takenIn = {of.madeFrom};
  }
  return read;
}

// What was generated from the document before says nothing about the next one.
void ClearSource(const std::string& file) {
  TabPage& page = SrcPanel();
  if (!page.memo || IsUnsaved(page) || (!page.fileName.empty() && page.fileName != file)) return;
  const Busy busy(Reason::ShowingText);
  ShowText(page, "");
}

}  // namespace

TreeUpdate::TreeUpdate(Document& document) : view_(PaneOf(document).view), places_(document.tree) {
  if (view_) view_->BeginUpdate();
}
TreeUpdate::~TreeUpdate() {
  if (view_) view_->EndUpdate();
}

void SetDocumentFile(Document& document, const DocumentFile& file) {
  static_cast<DocumentFile&>(document) = file;
  if (&document != &MainDocument()) return;
  if (auto* box = FindControl("ShowChartCheckBox")) {
    box->SetHint(file.fileName == TemplatePath("Word.pat")
                     ? Say("ｽﾃｰﾀｽﾊﾞｰのﾀﾞﾌﾞﾙｸﾘｯｸでｺﾋﾟｰ", "Copy on double clicking status bar")
                     : Say("ｽﾃｰﾀｽﾊﾞｰのﾀﾞﾌﾞﾙｸﾘｯｸで視覚化", "Visualize on double clicking status bar"));
  }
}

void SetTreeFileName(Document& document, std::string_view file) {
  DocumentFile named = document;
  if (named.fileName != file) {
    named.savedBytes = 0;  // what stands there now is somebody else's
    named.copyOf = {};
  }
  named.fileName = file;
  named.hasFolder = true;
  SetDocumentFile(document, named);
}

std::vector<RenamedNode> MoveTree(Document& document, const std::string& file) {
  const bool isFirstName = document.origin.empty() && IsUnnamed(document);
  const std::vector<BroughtFile> brought = isFirstName ? FilesBroughtTo(document) : std::vector<BroughtFile>();
  // A backup has the names of the outline that it was made from.
  std::vector<RenamedNode> renamed = MoveNames({document.tree.Root()}, OriginOf(document).fileName, file);
  SetTreeFileName(document, file);
  BringBeside(document, brought, renamed);
  return renamed;
}

void BeginDocument(Document& document, std::string_view file) {
  if (&document == &MainDocument()) {
    ForgetNodeTextEdit();
    const bool isAgain = file == document.fileName && FileExists(document.fileName);
    if (!isAgain) ClearSource(document.sourceFile);
    // What is typed next is meant for the outline, unless the user is writing a text.
    if (TreeView* view = PaneOf(document).view; view && !dynamic_cast<Memo*>(FocusedControl())) view->Focus();
  } else {
    KeepSideTree(document);
  }
  const KeptElsewhere kept;
  document.tree.Clear();
  ForgetCopies(document);
  SetNodeTitle(document.tree.Root(), "root ()");
  document.tree.Root()->rec.srcFirstLine = document.tree.Root()->rec.srcLastLine = -1;
  document.marked = nullptr;
  document.role = {};
  document.sourceFile.clear();
  document.sourceLineOffset = 0;
  document.colours = {};
  document.convertedTextFile.clear();
  document.anonymousClassName.clear();
  document.linkList = document.playList = document.isRecovered = false;
  document.topics = {};
  document.typed.clear();
  document.gonePages = {};
  ResetDocumentSettings(document);
  SetDocumentFile(document, {.fileName = std::string(file)});
}

void ApplyExpandState(Node* top, bool expandOther) {
  Node* end = top->NextOutside();
  const int language = GetTreeLanguage(top);
  if (!IsOutlineContentNode(top, language)) {
    return FoldSubtree(top, expandOther);
  }
  for (Node* node = top; node != end;) {
    const bool content = IsOutlineContentNode(node, language);
    if (!content) FoldSubtree(node, false);
    if (content) SetExpanded(node, node->HasChildren());
    node = content ? node->Next() : node->NextOutside();
  }
}

bool HoldsOutline(std::string_view text) { return Contains(SplitAt(text, "\n").before, "root"); }

bool IsOutline(const std::string& file) {
  return IsOutlineFileName(file) || (IsEarlierCopy(file) && HoldsOutline(TextFromFile(ReadFile(file).value_or(""))));
}

bool LoadDocument(Document& document, const std::string& file, const LoadTarget& target) {
  if (!FileExists(file)) return false;
  const std::optional<std::string> bytes = ReadFile(file);
  if (!bytes) return Abort("ファイルがオープンできませんでした", "Cound not open file");
  const std::string text = TextFromFile(*bytes);
  if (!HoldsOutline(text)) {
    return Abort("ファイルのデータが正しくない可能性があります", "data in file may not be correct");
  }

  const TreeUpdate update(document);
  {
    const Busy busy(Reason::Loading);
    ShowProgress({.japanese = "読み込み中... ", .english = "Loading... ", .file = file});
    BeginDocument(document, file);
    SetDocumentFile(document, FileAsRead(file, *bytes));
    if (IsBackupFile(file)) NoteOpened(file);
    ParseTreeFile(document.tree, text);
    AnalyseLoadedTree(document);
    SetExpanded(document.tree.Root(), document.tree.Root()->HasChildren());
    document.SetModified(false);
    ReadDocumentRole(document);
    if (&document == &MainDocument()) {
      ReadDocumentHeaderSettings(document.tree);
      if (Higher().leadTopicsOn) Higher().leadTopicsOn(document);
      AppendLogEntry("opened file (" + file + ")");
    }
    if (Node* node = FindTarget(document.tree, target)) {
      document.tree.MakeVisible(node);
      document.tree.Select(node);
    }
    ShowNodeText(document, document.tree.Selected());
    AddToPrevFiles(document, file);
  }
  if (PaneOf(document).view) UpdateTreeImages(document.tree);
  if (&document == &MainDocument()) UpdateWindowTitle();
  return true;
}
