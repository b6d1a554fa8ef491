// The outlines that the menus of a fresh installation read: all that they name is there, and it works.
#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "base/paths.h"
#include "base/text.h"
#include "document/load.h"
#include "platform/files.h"
#include "platform/process.h"
#include "settings/menu_model.h"
#include "settings/settings_store.h"
#include "srcgen/driver.h"
#include "tools.h"

namespace {

const std::string kFolder = ShippedDataFolder() + "/templates/";

std::string Generate(const std::string& file, int language) {
  MainDocument().language = language;
  EXPECT_TRUE(LoadDocument(MainDocument(), file)) << file;
  return GenerateSourceFile(MainDocument(), {.fileName = "x", .target = Target::Text}).text;
}

std::vector<std::string> NamesIn(const std::string& file) {
  std::vector<std::string> names;
  EXPECT_TRUE(LoadDocument(MainDocument(), kFolder + file)) << file;
  for (Node* node = MainDocument().tree.Root()->FirstChild(); node; node = node->NextSibling())
    names.push_back(node->rec.name);
  return names;
}

}  // namespace

TEST(ShippedTemplates, ArePrograms) {
  LoadSettings();
  const std::vector<std::string> names = NamesIn("Templates.pat");
  for (const auto& entry : std::filesystem::directory_iterator(kFolder)) {
    const std::string file = entry.path().string(), name = BaseNameOf(file);
    const size_t suffix = name.rfind('_');
    if (suffix == std::string::npos || ExtensionOf(file) != ".pat" || name.ends_with("_CSSPart") ||
        name.starts_with("Completions_"))
      continue;
    EXPECT_TRUE(std::find(names.begin(), names.end(), name.substr(0, suffix)) != names.end()) << name;
    const int language = HasLanguageSuffix(name).value_or(kNone);
    if (!IsCOrCppLanguage(language)) continue;
    const std::string source = TemporaryFolder() + (IsCLanguage(language) ? "/x.c" : "/x.cpp");
    WriteFile(source, Generate(file, language));
    const ProcessResult compiled = RunProcess({{"g++", "-fsyntax-only", "-Wall", "-Werror", "-Wno-unused", source}});
    EXPECT_EQ(compiled.status, 0) << name << compiled.errors << ReadFile(source).value_or("");
  }
}

// Those that a text panel inserts, each in a place of its own.
TEST(ShippedTemplates, CompileAsTheyStand) {
  const std::string folder = TemporaryFolder() + "/templates";
  std::string headers, all;
  std::vector<std::string> javac = {"javac", "-d", folder};
  int count = 0;
  for (const auto& entry : std::filesystem::directory_iterator(kFolder)) {
    const std::string file = entry.path().string(), name = "t" + std::to_string(++count);
    const std::string text = ReadFile(file).value_or("");
    for (const std::string& line : Lines(text)) headers += line.starts_with("#include <") ? line + "\n" : "";
    if (file.ends_with("_CPP.cpp")) all += "namespace " + name + " {\n#include \"" + file + "\"\n}\n";
    if (!file.ends_with("_JAVA.java")) continue;
    MakeFolders(folder + "/" + name);
    javac.push_back(folder + "/" + name + "/Main.java");
    WriteFile(javac.back(), "package " + name + ";\n" + text);
  }
  WriteFile(folder + "/all.cpp", headers + all);
  for (const auto& command :
       {std::vector<std::string>{"g++", "-fsyntax-only", "-Wall", "-Werror", "-Wno-return-type", folder + "/all.cpp"},
        javac}) {
    if (!IsInstalled(command[0])) continue;
    const ProcessResult compiled = RunProcess({command});
    EXPECT_EQ(compiled.status, 0) << compiled.errors;
  }
}

TEST(ShippedTemplates, ColourTheirSkins) {
  LoadSettings();
  const std::vector<std::string> skins = NamesIn("CSSParts.pat"), schemes = NamesIn("Colors.pat");
  ASSERT_FALSE(skins.empty());
  EXPECT_TRUE(std::find(schemes.begin(), schemes.end(), "Clear") != schemes.end());
  for (const std::string& skin : skins) {
    MainDocument().language = kHTML;
    ASSERT_TRUE(LoadDocument(MainDocument(), kFolder + skin + "_CSSPart.pat"));
    Node* part = MainDocument().tree.Root()->FirstChild();
    const std::string sheet = GenerateRangeToText(MainDocument(), part->FirstChild(), part->LastDescendant());
    EXPECT_TRUE(Contains(sheet, "body {\n    color : #")) << sheet;
    EXPECT_FALSE(Contains(sheet, "balance")) << sheet;
  }
}

TEST(ShippedTemplates, NumberTitles) {
  LoadSettings();
  struct Row {
    const char *style, *text;
  };
  for (const Row& row : {
           Row{"Decimal", "1. A\n\n1.1 B\n\n1.2 C\n\n2. D\n"},
           {"Letters", "I. A\n\nA. B\n\nB. C\n\nII. D\n"},
           {"Underlined", "1. A\n====\n\n1.1 B\n----\n\n1.2 C\n----\n\n2. D\n====\n"},
           {"Bullets", "■ A\n\n● B\n\n● C\n\n■ D\n"},
           {"章・節・項", "第１章 A\n\n第１節 B\n\n第２節 C\n\n第２章 D\n"},
       }) {
    const std::string file = TemporaryFolder() + "/numbers.pat";
    WriteFile(file,
              "root ()\n\t_itemnumber () // " + std::string(row.style) + "\n\tA ()\n\t\tB ()\n\t\tC ()\n\tD ()\n");
    EXPECT_EQ(Generate(file, kText), row.text);
  }
}

TEST(ShippedTemplates, HoldWhatThePanelsMenuOffers) {
  std::set<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator(kFolder)) {
    const std::string file = entry.path().string();
    if (ExtensionOf(file) != ".pat") names.insert(BaseNameOf(file).substr(0, BaseNameOf(file).rfind('_')));
  }
  for (const MenuItem& item : AllMenuItems()) {
    if (item.command != "InsertTemplateItemClick") continue;
    EXPECT_TRUE(names.contains(item.value)) << item.value;
  }
}
