// Where a document stands on the user's own web server.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct ServerPlace {
  std::string url, folder;
};
// The address and the folder above which a page and its document have the same path: "http://host" and "/web" for
// "http://host/site/doc.html" and "/web/site/doc.pat".
std::optional<ServerPlace> FindServerPlace(std::string_view pageUrl, std::string_view documentFile);

// The last snapshot in a folder, "Snap...", and the copy of a file in it; empty without one.
std::string FindSnapshotFolder(const std::string& folder);
std::string FindSnapshotCopy(const std::string& file);
