// Sites that the user keeps in the folder "Favorites" of the settings, and the tracks of a disc, as nodes.
// A favourite is an Internet shortcut; a page that a browser exported its bookmarks to holds many of them.
#include <map>
#include <unordered_set>

#include "base/html_source.h"
#include "base/paths.h"
#include "document/new_document.h"
#include "editing/edit.h"
#include "editing/folder_nodes.h"
#include "editing/sort.h"
#include "outline/file_names.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "platform/files.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "web/page_titles.h"

namespace {

std::string FavouritesFolder() { return SettingsFolder() + "/Favorites"; }

Node* AddFavourite(Node* parent, std::string_view name, std::string_view url) {
  return CreateNode(Place::LastChild, parent, OutsideTitle(name, "site") + " ()",
                    url.empty() ? "" : std::string(kHeadBodySeparator) + OutsideAddress(url));
}

// Headings name the lists behind them.
void AddExportedBookmarks(Node* parent, const std::string& file) {
  const std::vector<HtmlElement> elements = ReadElements(DecodePage(ReadFile(file).value_or("")).text);
  std::map<int, Node*> lists;
  Node* heading = nullptr;
  for (size_t i = 0; i < elements.size(); ++i) {
    const HtmlElement& element = elements[i];
    int around = element.parent;
    while (around >= 0 && !lists.contains(around)) around = elements[static_cast<size_t>(around)].parent;
    Node* place = around < 0 ? parent : lists[around];
    if (element.name == "dl") {
      lists[static_cast<int>(i)] = heading ? heading : place;
      heading = nullptr;
    } else if (element.name == "h3") {
      heading = AddFavourite(place, element.text, "");
    } else if (element.name == "a") {
      AddFavourite(place, element.text, element.Value("href"));
    }
  }
}

struct Favourites {
  std::unordered_set<std::string> visited;  // a link can lead back into a folder above it

  void Add(Node* parent, const std::string& folder) {
    if (!visited.insert(RealPath(folder)).second) return;
    for (const FolderEntry& entry : ListFolder(folder)) {
      const std::string path = folder + "/" + entry.name;
      if (entry.isFolder) {
        if (entry.name != "チャンネル") Add(AddFavourite(parent, entry.name, ""), path);
      } else if (IsHtmlFileName(entry.name)) {
        AddExportedBookmarks(parent, path);
      } else if (const std::string url = ReadUrlShortcut(path); !url.empty()) {
        AddFavourite(parent, BaseNameOf(entry.name), url);
      }
    }
  }
};

void ImportFavoritesToTree(Command&) {
  Document& main = MainDocument();
  if (!FolderExists(FavouritesFolder())) return;
  const TreeEdit edit(main, Reason::Inserting);
  Node* selected = main.tree.Selected();
  Favourites().Add(selected, FavouritesFolder());
  SortChildNodes(selected, {});
}

void AddToSites(const std::string& folder) {
  std::string links;
  for (const FolderEntry& entry : ListFolder(folder)) {
    const std::string path = folder + "/" + entry.name;
    if (entry.isFolder) {
      if (entry.name == "リンク" || entry.name == "Link") links = path;
    } else if (const std::string url = ReadUrlShortcut(path); !url.empty()) {
      AddFavoriteURL(url, BaseNameOf(entry.name));
    }
  }
  if (!links.empty()) AddToSites(links);
}

// Each track gets the letter of the key that plays it.
void GenCDPlayList(Command&) {
  Document& list = WorkDocument();
  const std::string disc = FindOpticalDisc();
  if (disc.empty()) return;
  NewDocument(list, NewFileNameFor(list));
  Node* top = AddPathToTree(list, list.tree.Root(), disc, 1);
  if (!top) return;
  char letter = 'a';
  for (Node* track = top->FirstChild(); track; track = track->NextSibling()) {
    SetNodeBodyWithPreview(track, std::string(1, letter++));
  }
}

const CommandEntry commands[] = {
    {"ImportFavoritesToTree", ImportFavoritesToTree},
    {"ImportFavoritesFolder", [](Command&) { AddToSites(FavouritesFolder()); }},
    {"GenCDPlayList", GenCDPlayList},
};

}  // namespace
