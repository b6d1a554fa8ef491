#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "base/text.h"
#include "platform/files.h"
#include "settings/menu_model.h"

// Code reaches an item by its name in two ways: calls, and the rule lists of the menus.
TEST(MenuData, HasEveryItemThatCodeNames) {
  const std::regex calls(
      R"re(\b(?:FindItem|RunItem|PreparedItem|FindPopup|OpenPopup|CheckValue|(?:Show|Enable|Caption|Check)Item|Caption)\(\s*"(\w+)"\s*[,)])re");
  const std::regex rules(R"re(\{(?:Show|Enable|Offer|Hide|Disable),[^{}]*?,\s*((?:"[^"]*"\s*)+)\})re");
  const std::regex menus("MenuRuleEntry [^;]*?\\{\"(\\w+)\"");
  int checked = 0;
  const auto check = [&](const std::string& file, const std::string& name) {
    ++checked;
    EXPECT_TRUE(FindItem(name) || FindNumberedEntry(name).item) << file << " names " << name;
  };
  for (const auto& entry : std::filesystem::recursive_directory_iterator(QZ_SOURCE_DIR "/src/")) {
    const std::string file = entry.path().string();
    if (!file.ends_with(".cpp")) continue;
    const std::string text = ReadFile(file).value();
    const std::sregex_iterator end;
    for (std::sregex_iterator match(text.begin(), text.end(), calls); match != end; ++match) check(file, (*match)[1]);
    for (std::sregex_iterator match(text.begin(), text.end(), menus); match != end; ++match) check(file, (*match)[1]);
    if (!Contains(file, "/menu_rules")) continue;
    for (std::sregex_iterator match(text.begin(), text.end(), rules); match != end; ++match) {
      std::string names = (*match)[1];  // literals in a row are one text; names that are put together are left out
      static const std::regex between("\"\\s*\"");
      names = std::regex_replace(names, between, "");
      for (const std::string& name : Split(std::string_view(names).substr(1, names.rfind('"') - 1), " ")) {
        check(file, name);
      }
    }
  }
  EXPECT_GT(checked, 700);
}
