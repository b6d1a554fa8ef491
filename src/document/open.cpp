#include "document/open.h"

#include <utility>

#include "base/line_marks.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/data_file.h"
#include "document/file_questions.h"
#include "document/higher_folders.h"
#include "document/lists/recent_documents.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/part_lookup.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/moved_names.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/trust.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"

namespace {

void ExpandAsNew(Document& document) {
  Node* root = document.tree.Root();
  if (option::ExpandOnOpenFile) {
    document.tree.ExpandAll(root);
  } else {
    ApplyExpandState(root);
    document.tree.FoldsChanged();
  }
}

// A file that is no outline becomes nodes of a new document, which nobody has saved yet.
bool ImportFile(Document& document, const std::string& file) {
  if (!FileExists(file)) {
    ShowMessageLang(file + " は見つかりませんでした", file + " is not found");
    return false;
  }
  const TreeUpdate update(document);
  const bool isNamed = IsPictureOrMediaFileName(file) || !IsTextFile(file);
  if (!isNamed) document.language = kText;  // in a program, comments of its language would be added to the file's
  NewDocument(document, NewFileNameFor(document));
  Node* root = document.tree.Root();
  if (isNamed) {
    SetTreeFileName(document, CombinePath(FolderOf(file), FileNameOf(document.fileName)));
    CreateNode(Place::LastChild, root, "_part ()", OutsideHead(FileNameOf(file)));
  } else {
    if (!HasExtension(file, ".txt")) CreateNode(Place::LastChild, root, "_to ()", ExtensionOf(file));
    CreateNode(Place::LastChild, root, "_text ()",
               std::string(kHeadBodySeparator) + ReadFileAsNodeText(document, file));
  }
  document.SetModified(GetFileLanguage(file) == kText);  // a source stays what it is, from a text an outline begins
  ExpandAsNew(document);
  return true;
}

// Its language and the style of its pages, which the notes of its root tell. The new outline gets notes of its own.
void TakeKindOf(Document& document, const std::string& file) {
  const std::string text = ReadPartFileText(file, true).value_or("");
  InsertTabbedText(Place::LastChild, document.tree.Root(), SplitAt(text, "\n").before);
  const KeptElsewhere kept;
  SetNodeText(document.tree.Root(), "");
}

// Their pictures and links go on leading to their own files and pages.
void TakeIn(Document& document, const std::string& file, const std::string& text) {
  NoteTakenIn(document, file);
  const std::vector<Node*> rows = InsertTabbedText(Place::LastChild, document.tree.Root(), text);
  MoveNames(rows, file, document.fileName);
  document.hasFolder = true;
  if (!IsTextLanguage(document.language) || !Higher().leadLinksOn) return;
  for (Node* row : rows) document.before.arrived.push_back({.row = row, .isGuest = true});
  Higher().leadLinksOn(document, std::exchange(document.before, {}));
}

bool MergeOutlines(Document& document, const std::vector<std::string>& files) {
  std::vector<std::string> names;
  std::vector<std::pair<std::string, std::string>> outlines;  // with their texts
  for (const std::string& file : files) {
    if (!IsOutline(file)) continue;
    std::optional<std::string> text = ReadPartFileText(file);
    if (!text) {
      ShowMessageLang("ファイルがオープンできませんでした", "Cound not open file");
      return false;
    }
    names.push_back(BaseNameOf(file));
    outlines.emplace_back(file, std::move(*text));
  }
  if (names.empty()) return false;
  const TreeUpdate update(document);
  NewDocument(document, NameOfMerged(document, FolderOf(files.front()), names));
  TakeKindOf(document, outlines.front().first);
  for (const auto& [file, text] : outlines) TakeIn(document, file, text);
  document.SetModified();
  ExpandAsNew(document);
  return true;
}

// Through a plug-in of the user when there is one for this kind of file.
bool OpenForeignFile(Document& document, const std::string& file, const OpenTarget& target) {
  const std::string outline = ChangeExtension(file, ".pat");
  const auto before = FileTime(outline);
  if (Higher().convertFrom(document, file)) {
    const auto after = FileTime(outline);
    return after && after != before && LoadDocument(document, outline, {.index = target.index});
  }
  return ImportFile(document, file);
}

bool OpenChosen(Document& document, const std::string& file, const OpenTarget& target) {
  if (!IsOutline(file)) return OpenForeignFile(document, file, target);
  if (!FileExists(file)) {
    NewDocument(document, file);
  } else if (!LoadDocument(document, file, {.index = target.index})) {
    return false;
  }
  document.anonymousClassName = target.anonymousClassName;
  return true;
}

bool OpenAll(Document& document, const std::vector<std::string>& files) {
  return files.size() == 1 ? OpenChosen(document, files.front(), {}) : MergeOutlines(document, files);
}

bool OpenWithDialog(Document& document, const std::string& folder) {
  if (!CanReplaceDocument(document)) return false;
  FileDialog dialog{
      .title = Say("開く", "Open"),
      .folder = folder,
      .filter = GetPatFileFilter(),
      .many = true,
  };
  const std::vector<std::string> files = AskOpenFiles(dialog);
  return !files.empty() && OpenAll(document, files);
}

// With Ctrl or Shift the main tree looks beside the text in front, and the others beside the main document.
std::string FolderToOpenFrom(const Document& document, bool elsewhere) {
  if (!elsewhere) return std::string(FolderOf(document.fileName));
  const bool isMain = &document == &MainDocument();
  const std::string file = isMain ? GetActiveDocumentFileName() : MainDocument().fileName;
  return std::string(FolderOf(file.empty() ? document.fileName : file));
}

void OpenOutlineFile(Command& command) {
  if (command.variant.empty() && command.value.empty() && IsTextPanelActive()) {
    if (const CommandBody openText = FindCommand("OpenFileIntoEditPanel")) return openText(command);
  }
  Document& document = FocusedDocument();
  const std::string folder = FolderToOpenFrom(document, command.ctrl || command.shift);
  if (command.variant == "again" || command.variant == "afresh") {
    if (!ConfirmExists(document.fileName) || !CanReplaceDocument(document)) return;
    if (command.variant == "afresh") DeleteFile(GetDataFileName(document.fileName));
    const int index = static_cast<int>(document.tree.IndexOf(document.tree.Selected()));
    LoadDocument(document, std::string(document.fileName), {.index = index});
  } else if (command.variant == "linked") {
    const std::string file = ExtractLinkAttribute(document.tree.Selected());
    file.empty() ? OpenWithDialog(document, folder) : OpenFileIntoTree(document, ResolveBeside(document, file));
  } else if (!command.value.empty()) {
    OpenFileIntoTree(document, command.value);
  } else {
    OpenWithDialog(document, command.variant == "template" ? TemplatesFolder() : folder);
  }
  UpdateWindowTitle();
}
const CommandEntry openOutlineFile{"OpenOutlineFile", OpenOutlineFile};

}  // namespace

std::string ReadFileAsNodeText(Document& document, const std::string& file) {
  const std::string bytes = ReadFile(file).value_or("");
  std::string text = HoldsText(bytes) ? TextOfFile(file, bytes) : "";
  NoteWordsTakenIn(document, text, std::vector{file});
  while (text.ends_with('\n')) text.pop_back();
  return EncodeLineBreaks(KeepLineMarkWords(text));
}

bool OpenFileIntoTree(Document& document, const std::string& file, const OpenTarget& target) {
  return CanReplaceDocument(document) && OpenChosen(document, file, target);
}
