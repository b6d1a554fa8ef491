#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <regex>
#include <set>

#include "base/text.h"
#include "platform/files.h"

// A folder includes only from itself and from those above it here.
static const std::vector<std::string> kFolders = {"base",    "platform", "settings", "outline", "srcgen", "document",
                                                  "editing", "entry",    "text",     "diagram", "web",    "app"};
// So does a room of entry/.
static const std::vector<std::string> kRooms = {"words", "lines", "rows", "parts", "typed", "retyped", "dialog"};

TEST(Layers, IncludeDownwardsOnlyAndTheToolkitOnlyInThePlatformSources) {
  const std::string top = QZ_SOURCE_DIR "/src/";
  int checked = 0;
  std::set<std::string> headers;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(top)) {
    if (!entry.is_regular_file()) continue;
    const std::string path = entry.path().string().substr(top.size());
    const bool isNew = !path.ends_with(".h") || headers.insert(entry.path().filename()).second;
    EXPECT_TRUE(isNew) << path << " has the name of another header";
    const std::string folder(SplitAt(path, "/").before);
    const auto place = std::find(kFolders.begin(), kFolders.end(), folder);
    if (place == kFolders.end()) {
      EXPECT_EQ(path, "CMakeLists.txt") << "stands in no layer";
      continue;
    }
    const bool mayUseToolkit = path.starts_with("platform/toolkit/");
    for (const std::string& line : Lines(ReadFile(entry.path().string()).value())) {
      if (!line.starts_with("#include ")) continue;
      const bool isSystem = line[9] == '<';
      const std::string name(SplitAt(std::string_view(line).substr(10), isSystem ? ">" : "\"").before);
      ++checked;
      if (isSystem) {
        const bool isToolkit = name.size() > 1 && name[0] == 'Q' && name[1] >= 'A' && name[1] <= 'Z';
        EXPECT_TRUE(mayUseToolkit || !isToolkit) << path << " includes " << name;
        continue;
      }
      // The name of a file belongs to a text: whoever replaces all of a panel's text asks outline/panel_text.h.
      if (name == "platform/memo_text.h") {
        EXPECT_TRUE(folder == "platform" || path == "outline/panel_text.cpp") << path << " includes " << name;
      }
      if (name.ends_with(".inc") && !Contains(name, "/")) continue;  // made by the build
      const auto included = std::find(kFolders.begin(), kFolders.end(), SplitAt(name, "/").before);
      EXPECT_TRUE(included <= place) << path << " includes " << name
                                     << ", which stands higher or isn't written from src/";
      if (folder != "entry" || !name.starts_with("entry/")) continue;
      const auto roomOf = [](const std::string& file) {
        return std::find(kRooms.begin(), kRooms.end(), SplitAt(SplitAt(file, "/").after, "/").before);
      };
      EXPECT_NE(roomOf(path), kRooms.end()) << path << " stands in no room";
      EXPECT_TRUE(roomOf(name) <= roomOf(path)) << path << " includes " << name << ", which stands higher";
    }
  }
  EXPECT_GT(checked, 100);
}

// Who sets it himself leaves the view with rows that are hidden.
TEST(Layers, FoldRowsThroughTheirDoorOnly) {
  for (const auto& entry : std::filesystem::recursive_directory_iterator(QZ_SOURCE_DIR "/src/")) {
    const std::string path = entry.path().string();
    if (!path.ends_with(".cpp") || path.ends_with("/shown_rows.cpp")) continue;
    EXPECT_FALSE(Contains(ReadFile(path).value(), "->expanded = ")) << path;
  }
}

// What a comment sends its reader to is there.
TEST(Layers, NameFilesInCommentsThatExist) {
  const std::regex named(
      R"((//|#) .*?\b((base|platform|settings|outline|srcgen|document|editing|entry|text|diagram|web|app)/[\w/]+\.(h|cpp))\b)");
  int checked = 0;
  for (const char* top : {QZ_SOURCE_DIR "/src", QZ_SOURCE_DIR "/data/item_templates"}) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(top)) {
      if (!entry.is_regular_file()) continue;
      for (const std::string& line : Lines(ReadFile(entry.path().string()).value())) {
        std::smatch match;
        if (line.starts_with("#include") || !std::regex_search(line, match, named)) continue;
        ++checked;
        EXPECT_TRUE(FileExists(QZ_SOURCE_DIR "/src/" + match[2].str())) << entry.path() << ": " << line;
      }
    }
  }
  EXPECT_GT(checked, 10);
}

// Whoever writes a title or a text directly keeps its change from rows, panels and backups.
TEST(Layers, ChangeNodesThroughTheirSettersOnly) {
  const std::regex direct(R"(\w->(title|text)(\.(append|assign|clear|erase|insert|replace|resize)\(| \+?= ))");
  int checked = 0;
  for (const char* folder : {"document", "editing", "entry", "text", "diagram", "web", "app"}) {
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(QZ_SOURCE_DIR "/src/" + std::string(folder))) {
      if (!entry.is_regular_file()) continue;
      ++checked;
      for (const std::string& line : Lines(ReadFile(entry.path().string()).value())) {
        EXPECT_FALSE(std::regex_search(line, direct)) << entry.path() << ": " << line;
      }
    }
  }
  EXPECT_GT(checked, 100);
}
