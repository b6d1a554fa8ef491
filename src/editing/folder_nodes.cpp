#include "editing/folder_nodes.h"

#include <algorithm>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/html_text.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/settings.h"

namespace {

// "_partial.css" stays as it is, what would steer the program doesn't.
std::string TitleOf(const Document& document, std::string_view name) {
  const std::string title = OutsideTitleIn(document, name, "file");
  const bool isSame = name.substr(std::min(name.find_first_not_of('_'), name.size())) == title;
  return (isSame && !IsOwnRow.Holds(LowerCase(name)) ? std::string(name) : title) + " ()";
}

std::string TitleOfFile(const Document& document, const std::string& path) {
  std::string title;
  if (option::UseTitleAsName && IsHtmlFileName(path)) {
    title = GetElementText(TextOfFile(path, ReadFile(path).value_or("")), "title");
  }
  return title.empty() ? TitleOf(document, FileNameOf(path)) : OutsideTitleIn(document, title, "page") + " ()";
}

// Which files of a folder become nodes, by the pattern of their ending.
bool IsWanted(std::string_view file) {
  const auto fits = [&](const std::string& pattern) {
    return Regex(pattern, Case::Ignore).MatchesWhole(ExtensionOf(file));
  };
  if (option::GenLinkOfFileWithSuffixInDir) return Settings.suffixToLink.empty() || fits(Settings.suffixToLink);
  return !option::GenLinkOfFileWithoutSuffixInDir || !fits(Settings.suffixNotToLink);
}

struct FolderImport {
  const Document& document;
  std::string documentFolder;
  std::unordered_set<std::string> visited;  // a link can lead back into a folder above it

  void Add(Node* parent, const std::string& folder, int levels) {
    if (!visited.insert(RealPath(folder)).second) return;
    std::vector<std::pair<Node*, std::string>> folders;
    for (const FolderEntry& entry : ListFolder(folder)) {
      ShowProgress({.japanese = "ﾂﾘｰ生成中... ", .english = "Generating tree... ", .file = entry.name});
      const std::string path = CombinePath(folder, entry.name);
      const std::string text = folder == documentFolder ? entry.name : path;
      if (entry.isFolder) {
        folders.emplace_back(CreateNode(Place::LastChild, parent, TitleOf(document, entry.name)), path);
      } else if (!IsWanted(entry.name)) {
        continue;
      } else if (IsPictureOrMediaFileName(path) && OutsideHead(text) == text) {  // else words lead to it
        CreateNode(Place::LastChild, parent, "_part ()", text);
      } else {
        CreateNode(Place::LastChild, parent, TitleOfFile(document, path),
                   std::string(kHeadBodySeparator) + OutsideAddress(text));
      }
    }
    if (levels < 2) return;
    for (const auto& [node, path] : folders) Add(node, path, levels - 1);
  }
};

void OpenFolderIntoTree(Command&) {
  Document& document = FocusedDocument();
  const auto chosen = AskFolder(Say("ﾌｫﾙﾀﾞを開く", "Open folder"), std::string(FolderOf(MainDocument().fileName)));
  if (chosen) AddPathToTree(document, document.tree.Selected(), *chosen, 1);
}
const CommandEntry openFolderIntoTree{"OpenFolderIntoTree", OpenFolderIntoTree};

}  // namespace

Node* AddPathToTree(Document& document, Node* node, const std::string& path, int levels) {
  TreeEdit edit(document, Reason::Inserting);
  if (!FolderExists(path)) {
    const Place place = node->Parent() ? Place::After : Place::FirstChild;
    return CreateNode(place, node, TitleOf(document, FileNameOf(path)),
                      std::string(kHeadBodySeparator) + OutsideAddress(path));
  }
  std::string_view folder = path;
  while (folder.size() > 1 && folder.ends_with('/')) folder.remove_suffix(1);
  Node* top = CreateNode(Place::LastChild, node, TitleOf(document, FileNameOf(folder)));
  FolderImport{.document = document, .documentFolder = std::string(FolderOf(document.fileName)), .visited = {}}.Add(
      top, std::string(folder), levels);
  edit.changed = top->HasChildren();
  if (!edit.changed) {
    document.tree.Delete(top);
    return nullptr;
  }
  if (&document == &MainDocument()) MainDocument().playList = true;
  document.tree.ExpandAll(node);
  return top;
}
