#include "outline/source_scan.h"

#include <gtest/gtest.h>

namespace {

constexpr size_t npos = std::string_view::npos;

TEST(SourceScan, FindsTheLineCommentBehindAddresses) {
  const std::pair<std::string_view, size_t> cases[] = {
      {"x = 1 // one", 6},
      {"get \"http://a.b/c\" // it", 19},
      {"http://a https://b // c", 19},
      {"see https://a.b", npos},
      {"", npos},
  };
  for (const auto& [line, position] : cases) EXPECT_EQ(FindLineCommentPos(line), position) << line;
}

TEST(SourceScan, FindsTheFirstSeparator) {
  struct Case {
    std::string_view line;
    int language;
    SeparatorKind kind;
    size_t position;
  };
  using enum SeparatorKind;
  const Case cases[] = {
      {"x = 1", kC, Assignment, 1},
      {"x=1", kC, Assignment, 1},
      {"x == 1", kC, Blank, 1},
      {"a += 1", kC, Blank, 1},
      {"a := b", kDelphi, Assignment, 1},
      {"int x", kC, Blank, 3},
      {"int x", kText, None, npos},
      {"f(a = 1)", kC, None, npos},
      {"operator==(x)", kCPP, None, npos},
      {"s = \"a = b\"", kC, Assignment, 1},
      {"f(a, b), c", kC, Comma, 7},
      {"x<<y, z", kC, Comma, 4},
      {"v<a, b>, c", kCPP, Comma, 7},
      {"a[, b", kC, Comma, 2},
      {"x[a, b], c", kC, Comma, 7},
      {"\\(a,b", kPerl, Comma, 3},
      {"'a,b',c", kC, Comma, 5},
      {"'a,b", kLisp, Comma, 2},
      {"\"it's\",b", kC, Comma, 6},
      {"<", kC, None, npos},
      {"x=", kC, None, npos},
      {"日本=1", kC, Assignment, 6},
  };
  for (const Case& each : cases) {
    const Separator found = FindAssignmentSeparator(each.line, each.language);
    EXPECT_EQ(found.kind, each.kind) << each.line;
    EXPECT_EQ(found.position, each.position) << each.line;
  }
  EXPECT_EQ(FindAssignmentSeparator("a,b c", kC, false).kind, Blank);
  EXPECT_EQ(FindAssignmentSeparator("a, b", kC, false).kind, None);
}

TEST(SourceScan, TakesTheObjectOfAMemberAccess) {
  struct Case {
    std::string_view text;
    int language;
    bool allowIndexing;
    std::string_view object;
    MemberOperator operation;
  };
  using enum MemberOperator;
  const Case cases[] = {
      {"obj.method()", kJava, false, "obj", Dot},
      {"node->x", kCPP, false, "node", Arrow},
      {"std::cout", kCPP, false, "std", Scope},
      {"std::cout", kPerl, false, "", None},
      {"a[i].x", kCPP, false, "", None},
      {"a[i].x", kCPP, true, "a[i]", Dot},
      {"vec<int>.size", kCPP, false, "vec<int>", Dot},
      {"1..10", kPerl, false, "", None},
      {"$h{key}", kPerl, false, "$h", None},
      {"$h{key}->x", kPerl, true, "$h{key}", Arrow},
      {"ab*->f", kCPP, false, "ab", StarArrow},
      {"p^.next", kDelphi, false, "p", CaretDot},
      {".5", kC, false, "", None},
      {"a.b", kHTML, false, "", None},
      {"f(a.b).c", kJava, false, "f(a.b)", Dot},
      {"\"a.b\"", kJava, false, "", None},
  };
  for (const Case& each : cases) {
    const MemberAccess found = ExtractMemberAccessObject(each.text, each.allowIndexing, each.language);
    EXPECT_EQ(found.object, each.object) << each.text;
    EXPECT_EQ(found.operation, each.operation) << each.text;
  }
}

TEST(SourceScan, SplitsOffTheMember) {
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"a.b", "b"}, {"a..b", ""}, {"p->q", "q"}, {"f(x.y).z", "z"}, {"\"a.b\"", ""}, {"<<", ""}, {"A::b", ""},
  };
  for (const auto& [text, member] : cases) EXPECT_EQ(SplitMemberAccess(text, kCPP).member, member) << text;
}

TEST(TextScan, SplitsTypeAndName) {
  struct Case {
    std::string_view text;
    bool addSpace, keepBlank;
    std::string_view head, tail;
    bool found;
  };
  const Case cases[] = {
      {"int  x", true, false, "int ", "x", true},    {"char *  p", true, false, "char *", " p", true},
      {"int", true, false, "int ", "", false},       {"int", false, false, "int", "", false},
      {"int  x", false, false, "int ", " x", true},  {"a  (b)", false, false, "a ", "(b)", true},
      {"'a  b'", false, false, "'a  b'", "", false}, {"\"a\\\"  b\"  c", true, true, "\"a\\\"  b\" ", " c", true},
      {"(  )", false, false, "(", ")", true},        {"", true, true, "", "", false},
  };
  for (const Case& each : cases) {
    const TypeAndName split = SplitTypeAndName(each.text, kC, each.addSpace, each.keepBlank);
    EXPECT_EQ(split.head, each.head) << each.text;
    EXPECT_EQ(split.tail, each.tail) << each.text;
    EXPECT_EQ(split.found, each.found) << each.text;
  }
  EXPECT_EQ(PosOutsideQuotes("  ", "'a  b", kLisp), 2u);
  EXPECT_EQ(PosOutsideQuotes("\"", "code=\"A.class\"", kJava), 5u);
}

TEST(TextScan, FindsTheTopLevelBlank) {
  EXPECT_EQ(PosTopLevelSpace("f(a b) c", kC), 6u);
  EXPECT_EQ(PosTopLevelSpace("a<<b c", kC), 4u);
  EXPECT_EQ(PosTopLevelSpace("\"a b\" c", kC), 5u);
}

TEST(TextScan, SmallTexts) {
  EXPECT_EQ(PosCompoundAssign("a >>= b"), 2u);
  EXPECT_EQ(PosCompoundAssign("a += b >> c"), 2u);
  EXPECT_EQ(PosCompoundAssign("a = b"), npos);
  EXPECT_EQ(CollapseSpaces("a   b c"), "a b c");
  EXPECT_EQ(PluralOf("class"), "classes");
  EXPECT_EQ(PluralOf("s"), "ss");
  EXPECT_EQ(StripTrailingCrlfMarker("a CRLF"), "a");
  EXPECT_EQ(StripTrailingCrlfMarker("a CRLF b CRLF"), "a CRLF b CRLF");
  EXPECT_EQ(GetPadToIndentStop(5, "  "), 3u);
  EXPECT_EQ(GetPadToIndentStop(8, "  "), 4u);
  EXPECT_EQ(GetPadToIndentStop(8, ""), 0u);
}

}  // namespace
