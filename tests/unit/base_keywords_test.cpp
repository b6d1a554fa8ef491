#include "base/keywords.h"

#include <gtest/gtest.h>

#include "base/languages.h"

TEST(Keywords, Classified) {
  struct Case {
    int language;
    std::string_view name;
    int code;
  };
  const Case cases[] = {
      {kC, "if", kwIf},
      {kC, "If", kNoKeyword},
      {kC, "elseif x", kwElseIf},
      {kC, "#ifdef X", kwHashIfDef},
      {kC, "do {", kwDo},
      {kC, "while(x)", kNoKeyword},
      {kC, "format", kNoKeyword},
      {kC, "finally", kNoKeyword},
      {kCS, "finally", kwFinally},
      {kCS, "exit", kNoKeyword},
      {kBasic, "Redim x", kwRedim},
      {kWSH3, "With x", kwWith},
      {kHTML, "Alert ", kwAlert},
      {kHTML, "alert(", kNoKeyword},
      {kPython, "if;", kNoKeyword},
      {kPython, "elif x", kwElseIf},
      {kPerl, "<STDIN>", kwStdin},
      {kJava, "_bcomment2", kwBComment},
      {kC, "_bcomment2", kwBComment2},
      {kLSL, "_note", kNoKeyword},
      {kText, "_note", kwNote},
      {kNone, "repeat", kwRepeat},
      {kDelphi, "begin", kNoKeyword},
      {kDelphi, "Implementation", kwImplementation},
      {kC, "initializations", kwInitialization},
      {kC, "", kNoKeyword},
      {kLanguageCount, "if", kNoKeyword},
  };
  for (const Case& each : cases) {
    EXPECT_EQ(ClassifyKeyword(each.name, each.language), each.code) << each.name << " in " << each.language;
  }
}
