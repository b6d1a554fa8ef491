#include "document/open.h"

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/data_file.h"
#include "document/document_state.h"
#include "document/file_questions.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/openers.h"
#include "document/part_lookup.h"
#include "outline/create_node.h"
#include "outline/file_names.h"
#include "outline/node_files.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/tree_view.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/panels.h"

namespace {

void ExpandAsNew(TreeContext& context) {
  Node* root = context.tree.Root();
  if (option::ExpandOnOpenFile) {
    context.tree.ExpandAll(root);
  } else {
    ApplyExpandState(root);
    context.tree.StructureChanged();
  }
}

// A file that is no outline becomes nodes of a new document, which nobody has saved yet.
bool ImportFile(TreeContext& context, const std::string& file) {
  if (!FileExists(file)) {
    ShowMessageLang(file + " は見つかりませんでした", file + " is not found");
    return false;
  }
  const TreeUpdate update(context);
  NewDocument(context, NewFileNameFor(context));
  Node* root = context.tree.Root();
  if (IsPictureOrMediaFileName(file)) {
    SetTreeFileName(context, CombinePath(FolderOf(file), FileNameOf(context.fileName)));
    CreateNode(Place::LastChild, root, "_part ()", FileNameOf(file));
  } else {
    if (!HasExtension(file, ".txt")) CreateNode(Place::LastChild, root, "_to ()", ExtensionOf(file));
    CreateNode(Place::LastChild, root, "_text ()", std::string(kHeadBodySeparator) + ReadFileAsNodeText(file));
  }
  context.modified = true;
  ExpandAsNew(context);
  return true;
}

bool MergeOutlines(TreeContext& context, const std::vector<std::string>& files) {
  std::vector<std::string> names, texts;
  for (const std::string& file : files) {
    if (!IsOutlineFileName(file)) continue;
    std::optional<std::string> text = ReadPartFileText(file);
    if (!text) {
      ShowMessageLang("ファイルがオープンできませんでした", "Cound not open file");
      return false;
    }
    names.push_back(BaseNameOf(file));
    texts.push_back(std::move(*text));
  }
  if (names.empty()) return false;
  const TreeUpdate update(context);
  NewDocument(context, NameOfMerged(context, FolderOf(files.front()), names));
  for (const std::string& text : texts) InsertTabbedText(Place::LastChild, context.tree.Root(), text);
  context.modified = true;
  ExpandAsNew(context);
  return true;
}

// Through a plug-in of the user when there is one for this kind of file.
bool OpenForeignFile(TreeContext& context, const std::string& file, const OpenTarget& target) {
  const std::string outline = ChangeExtension(file, ".pat");
  const auto before = FileTime(outline);
  if (Openers().convertFrom && Openers().convertFrom(context, file)) {
    const auto after = FileTime(outline);
    return after && after != before && LoadDocument(context, outline, {.index = target.index});
  }
  return ImportFile(context, file);
}

bool OpenChosen(TreeContext& context, const std::string& file, const OpenTarget& target) {
  if (&context == &MainTree()) MainDocument.anonymousClassName = target.anonymousClassName;
  if (!IsOutlineFileName(file)) return OpenForeignFile(context, file, target);
  if (FileExists(file)) return LoadDocument(context, file, {.index = target.index});
  NewDocument(context, file);
  return true;
}

bool OpenAll(TreeContext& context, const std::vector<std::string>& files) {
  return files.size() == 1 ? OpenChosen(context, files.front(), {}) : MergeOutlines(context, files);
}

bool OpenWithDialog(TreeContext& context, const std::string& folder) {
  if (!CanReplaceDocument(context)) return false;
  FileDialog dialog{
      .title = Say("開く", "Open"),
      .folder = folder,
      .filter = GetPatFileFilter(),
      .many = true,
  };
  const std::vector<std::string> files = AskOpenFiles(dialog);
  return !files.empty() && OpenAll(context, files);
}

void OpenOutlineFile(Command& command) {
  TreeContext& context = FindFocusedTree();
  const std::string folder(FolderOf(context.fileName));
  if (command.variant == "again" || command.variant == "afresh") {
    if (!FileExists(context.fileName) || !CanReplaceDocument(context)) return;
    if (command.variant == "afresh") DeleteFile(GetDataFileName(context.fileName));
    const int index = static_cast<int>(context.tree.IndexOf(context.tree.Selected()));
    LoadDocument(context, std::string(context.fileName), {.index = index});
  } else if (command.variant == "linked") {
    const std::string file = ExtractLinkAttribute(context.tree.Selected());
    file.empty() ? OpenWithDialog(context, folder) : OpenFileIntoTree(context, file);
  } else if (!command.value.empty()) {
    OpenFileIntoTree(context, command.value);
  } else {
    OpenWithDialog(context, command.variant == "template" ? TemplatesFolder() : folder);
  }
  UpdateWindowTitle();
}
const CommandEntry openOutlineFile{"OpenOutlineFile", OpenOutlineFile};

}  // namespace

std::string ReadFileAsNodeText(const std::string& file) {
  std::string text = TextFromFile(ReadFile(file).value_or(""));
  while (text.ends_with('\n')) text.pop_back();
  return EncodeLineBreaks(text);
}

bool OpenFileIntoTree(TreeContext& context, const std::string& file, const OpenTarget& target) {
  return CanReplaceDocument(context) && OpenChosen(context, file, target);
}
