#include <gtest/gtest.h>

#include "document/server_places.h"
#include "platform/files.h"

TEST(ServerPlaces, EndWhereAddressAndFolderPart) {
  struct {
    const char *page, *file, *place;
  } cases[] = {
      {"http://host/site/dir/doc.html", R"(C:\web\site\dir\doc.pat)", R"(http://host C:\web)"},
      {"http://host/site/doc.html", "/web/site/doc.pat", "http://host /web"},
      {"http://host/a/doc.html", "/web/b/doc.pat", "http://host/a /web/b"},
      {"http://host/other.html", "/web/doc.pat", ""},
      {"doc.html", "/web/doc.pat", ""},
  };
  for (const auto& each : cases) {
    const auto place = FindServerPlace(each.page, each.file);
    EXPECT_EQ(place ? place->url + " " + place->folder : "", each.place) << each.page;
  }
}

TEST(ServerPlaces, TheLastSnapshotCounts) {
  const std::string folder = TemporaryFolder() + "/snapshots";
  MakeFolders(folder + "/Snap1");
  MakeFolders(folder + "/Snap2");
  WriteFile(folder + "/Snap1/a.c", "old");
  EXPECT_EQ(FindSnapshotCopy(folder + "/a.c"), "");
  WriteFile(folder + "/Snap2/a.c", "new");
  EXPECT_EQ(FindSnapshotCopy(folder + "/a.c"), folder + "/Snap2/a.c");
}
