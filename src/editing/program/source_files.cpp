// A source file as a document of its own language: the outline keeps it whole, in a part that is left out of what is
// generated, and the source panel shows it.
#include <algorithm>

#include "base/paths.h"
#include "document/language.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/open.h"
#include "editing/comments.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/panes.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/caption.h"
#include "settings/command.h"

namespace {

std::string SourceFilter() {
  constexpr std::pair<std::string_view, std::string_view> kKinds[] = {
      {"SmartDoc", "sdoc"},   {"C", "c"},      {"Java", "java"}, {"JavaScript", "js"}, {"SpecC", "sc"},
      {"Style Sheet", "css"}, {"VRML", "wrl"}, {"XML", "xml"},
  };
  std::string filter;
  for (const auto& [name, extension] : kKinds) {
    const std::string pattern = std::string("*.").append(extension);
    filter.append(filter.empty() ? "" : "|").append(name).append(Say(" ﾌｧｲﾙ (", " file (")).append(pattern);
    filter.append(")|").append(pattern);
  }
  return filter + Say("|全てのﾌｧｲﾙ (*.*)|*.*", "|all (*.*)|*.*");
}

void InsertFileAsCommentedPart(Document& document, const std::string& file) {
  Node* place = document.tree.Selected();
  const TreeEdit edit(document, Reason::Inserting);
  if (&document != &WorkDocument()) {
    place = CreateNode(Place::FirstChild, place, "_note ()", CommentedOutToday());
  }
  CreateNode(Place::LastChild, place, "_part ()", "%% " + ReadFileAsNodeText(document, file));
}

// An outline of the same name is somebody's work: then the new one has none until it is saved.
void ImportSourceIntoTree(Document& document, const std::string& file) {
  const std::string outline = ChangeExtension(file, ".pat");
  SetTreeFileName(document, FileExists(outline) ? CombinePath(FolderOf(file), kNewFileName) : outline);
  const int language = GetFileLanguage(file);
  if (language != kNone) SetTreeLanguage(language);
  if (&document == &MainDocument()) {
    ShowGeneratedSource(file);
    const std::string text = ReadFile(file).value_or("");
    document.tree.Root()->rec.srcFirstLine = 1;
    document.tree.Root()->rec.srcLastLine = static_cast<int>(std::ranges::count(text, '\n'));
  }
  InsertFileAsCommentedPart(document, file);
  ApplyExpandState(document.tree.Root());
  document.tree.StructureChanged();
}

void OpenSourceFileAsTree(Command& command) {
  Document& document = FocusedDocument();
  if (!CanReplaceDocument(document)) return;
  std::string file = command.value;
  if (file.empty()) {
    FileDialog dialog{.title = Say("ｿｰｽﾌｧｲﾙを開く", "Open source file"),
                      .folder = std::string(FolderOf(document.fileName)),
                      .filter = SourceFilter()};
    file = AskOpenFile(dialog);
  }
  if (file.empty() || !FileExists(file)) return;
  NewDocument(document, NewFileNameFor(document));
  ImportSourceIntoTree(document, file);
  document.SetModified(false);  // it holds what the file holds
  UpdateWindowTitle();
}
const CommandEntry openSourceFileAsTree{"OpenSourceFileAsTree", OpenSourceFileAsTree};

}  // namespace
