#include "document/server_places.h"

#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "outline/document.h"
#include "platform/files.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

std::string LastPage() {
  std::string last;
  for (const TabPage& pane : WebPages) {
    if (last.empty() || pane.name == ActivePage()) last = pane.url.empty() ? last : pane.url;
  }
  return last;
}

void SetServerFromCurrentPage(Command& command) {
  const std::string page = LastPage();
  if (command.variant == "home") {
    Settings.home = page;
    return;
  }
  const auto place = FindServerPlace(page, MainDocument().fileName);
  if (!place) return;
  const bool first = command.variant == "server1";
  (first ? Lists.serverURLs : Lists.serverURL2s).SetCurrent(place->url);
  (first ? Lists.serverDirs : Lists.serverDir2s).SetCurrent(place->folder);
}
const CommandEntry setServerFromCurrentPage{"SetServerFromCurrentPage", SetServerFromCurrentPage};

bool IsSeparator(char c) { return c == '/' || c == '\\'; }

}  // namespace

std::optional<ServerPlace> FindServerPlace(std::string_view pageUrl, std::string_view documentFile) {
  const std::string name = BaseNameOf(documentFile);
  if (name.empty() || !Contains(pageUrl, name)) return std::nullopt;
  const std::string_view url = pageUrl.substr(0, pageUrl.find(name));
  const std::string_view folder = documentFile.substr(0, documentFile.find(name));
  std::optional<ServerPlace> place;
  for (size_t back = 1; back <= std::min(url.size(), folder.size()); ++back) {
    const size_t inUrl = url.size() - back, inFolder = folder.size() - back;
    if (url[inUrl] == '/' && IsSeparator(folder[inFolder])) {
      place = {std::string(url.substr(0, inUrl)), std::string(folder.substr(0, inFolder))};
    } else if (url[inUrl] != folder[inFolder]) {
      return place;
    }
  }
  return std::nullopt;
}

std::string FindSnapshotFolder(const std::string& folder) {
  std::string latest;
  for (const FolderEntry& each : ListFolder(folder)) {
    if (each.isFolder && each.name.starts_with("Snap")) latest = std::max(latest, each.name);
  }
  return latest.empty() ? latest : CombinePath(folder, latest);
}

std::string FindSnapshotCopy(const std::string& file) {
  const std::string folder = FindSnapshotFolder(std::string(FolderOf(file)));
  const std::string copy = CombinePath(folder, FileNameOf(file));
  return !folder.empty() && FileExists(copy) ? copy : std::string();
}
