#include <gtest/gtest.h>

#include "base/text.h"
#include "platform/files.h"
#include "settings/menu_model.h"
#include "settings/own_files.h"
#include "settings/tool_paths.h"

namespace {

std::string Captions(const std::string& list) {
  MenuItem menu, item{.name = "Entry", .command = "GenFileComment", .list = list};
  item.parent = &menu;
  menu.children = {&item};
  std::string captions;
  for (const MenuEntry& entry : MenuEntries(menu)) captions += entry.caption + "\n";
  return captions;
}

TEST(FilterLists, ShowWhatTheUserKeepsAmongTheTemplates) {
  WriteFile(TemplatePath("Filters.pat"),
            "root ()\n"
            "\tSort & count ()\n"
            "\tSort & count ()\n"
            "\tWrap 72 () // %% width\n"
            "\t\tnever ()\n"
            "\t2Upper ()\n"
            "\tTidy_Python -q () ! // " +
                Repeat("long ", 30) + " %% options\n" +
                "\tSum_Perl () |\n"
                "\tList_CPP () * // lists\n"
                "\t_note () // commented out (2026/3/7)\n");
  ToolPath("Perl").clear();
  ToolPath("Python") = "/usr/bin/python3";
  EXPECT_EQ(Captions("Filters"), "Sort && count(&S)\nWrap 72 %% width(&W)\nTidy_Python -q " + Repeat("long ", 20) +
                                     "... %% options...\n* List_CPP lists\n");
  EXPECT_EQ(Captions("Transforms"), "2Upper(&U)\n");
  WriteFile(TemplatePath("PlugIns.pat"),
            "root ()\n\tFrom_Perl () // .csv(Table) %% .pat\n\tOther_Perl () // .csv(Table)\n");
  EXPECT_EQ(Captions("PlugIns"), ".csv(Table) %% <- From_Perl Other_Perl(&.)\n.pat %% -> From_Perl(&.)\n");
  DeleteFile(TemplatePath("Filters.pat"));
  DeleteFile(TemplatePath("PlugIns.pat"));
  ToolPath("Python").clear();
}

}  // namespace
