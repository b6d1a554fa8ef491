#include "base/text_fields.h"

#include <gtest/gtest.h>

#include "base/html_text.h"
#include "base/languages.h"

namespace {

constexpr size_t npos = std::string_view::npos;

TEST(TextFields, TakesFieldsAndWords) {
  EXPECT_EQ(GetTabField(1, "a\tb"), "b");
  EXPECT_EQ(GetTabField(2, "a\tb"), "");
  EXPECT_EQ(DeleteTabField(0, "a\tb\tc"), "b\tc");
  EXPECT_EQ(DeleteTabField(1, "a\tb\tc\td"), "a\tc\td");
  EXPECT_EQ(DeleteTabField(9, "a\tb"), "a\tb");
  EXPECT_EQ(GetNthDigitRun("a12b034", 2), "034");
  EXPECT_EQ(GetNthDigitRun("a12", 2), "");
  EXPECT_EQ(GetNthDigitRun("a12", 0), "");
  EXPECT_EQ(GetWordInitials("Hello World", "."), "H.W");
  EXPECT_EQ(GetWordInitials("a  b"), "a b");
  EXPECT_EQ(GetWordInitials("日本 語"), "日語");
  EXPECT_EQ(StripQuotes("'a'"), "a");
  EXPECT_EQ(StripQuotes("\"\""), "\"\"");
  EXPECT_EQ(GetValueAfterEquals("key= \"x y\""), "x y");
  EXPECT_EQ(StripTrailingStar("x *"), "x");
  EXPECT_EQ(StripTrailingStar("a * b *"), "a * b *");
  EXPECT_EQ(TrimLeadingBlanks(" \t　a "), "a ");
  EXPECT_EQ(ExpandTabs("ab\tc\n\td"), "ab      c\n        d");
}

TEST(TextFields, FindsLineBreaks) {
  EXPECT_EQ(FindLastBreakPos("abc、def"), 6u);
  EXPECT_EQ(FindLastBreakPos("a b「c"), 3u);
  EXPECT_EQ(FindFirstBreakPos("a,b c"), 2u);
  EXPECT_EQ(FindFirstBreakPos("（a）"), npos);
  EXPECT_EQ(FindLastBreakPos("abc"), npos);
  EXPECT_EQ(FindLastBreakPos("a,1,250,000.00"), 2u);
  EXPECT_EQ(FindLastBreakPos("EUR 1,250,000.00", 10), 3u);
  EXPECT_EQ(FindFirstBreakPos("1,250,000, 3", 5), 10u);
  EXPECT_EQ(FindLastBreakPos("約１，２５０円"), npos);
}

TEST(TextFields, PlacesTheCaretInTemplates) {
  const std::pair<std::string_view, size_t> cases[] = {
      {"[x]", 0}, {"if (< ;)", 6}, {"x = .", 4}, {"print \"\"", 7}, {"f () //   ", 10}, {"abc", 3},
  };
  for (const auto& [title, caret] : cases) EXPECT_EQ(GetTemplateCaretPos(title), caret) << title;
}

TEST(TextFields, ReadsTasksAndDateFormats) {
  const TaskDuration task = ParseTaskDuration("design (2週 - 1月) # later");
  EXPECT_EQ(task.name, "design");
  EXPECT_EQ(task.days, 14);
  EXPECT_EQ(task.offset, 30);
  EXPECT_EQ(ParseTaskDuration("task (x)").days, -1);
  EXPECT_EQ(ParseTaskDuration("3").days, 3);
  EXPECT_EQ(ParseTaskDuration("400000000週").days, -1);
  const std::pair<std::string_view, int> cases[] = {{"yyyy/mm/dd", 3}, {"dd/mm/yyyy", 1}, {"mm/dd", 2}, {"hh", 0}};
  for (const auto& [format, order] : cases) EXPECT_EQ(GetDateFieldOrder(format), order) << format;
}

TEST(HtmlText, BecomesPlain) {
  EXPECT_EQ(StripHtmlTags("a<b>c</b>d<"), "acd<");
  EXPECT_EQ(StripTagsAndNoteMarks("a<a href=\"#1\">*</a> <b>*b</b>"), "a *b");
  EXPECT_EQ(DecodeHtmlEntities("&amp;lt;&quot;"), "<\"");
  EXPECT_EQ(DecodeHtmlEntities("&frac12; Cr&egrave;me, 180&deg; &#x2013; &hellip; &yuml;"), "½ Crème, 180° – … ÿ");
  EXPECT_EQ(DecodeHtmlEntities("&none; a&b; &#1; AT&T"), "&none; a&b; &#1; AT&T");
  EXPECT_EQ(StripEnclosingTag("<b>x</b>y"), "x");
  EXPECT_EQ(StripEnclosingTag("<b"), "<b");
  EXPECT_EQ(CleanLinkText("　a&nbsp;&nbsp;b<i>c</i> "), "a bc");
  EXPECT_EQ(CleanLinkText("<i>c</i>"), "<i>c</i>");
  EXPECT_EQ(JoinLinesWithSpaces("a\nb\nc"), "a   b c");
  EXPECT_EQ(NodeTextToXhtml(" CRLF x<y & z"), "x&lt;y &amp; z");
}

TEST(HtmlText, HasLinks) {
  const auto marked = [](const std::string& link, std::string_view) { return "{" + link + "}"; };
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"<a href=\"a&amp;b\" id=\"x\"><img src='p/<?= $a['x  y'] ?>.png' alt=\"<% b %>\">",
       "<a href=\"{a&amp;b}\" id=\"x\"><img src='{p/<?= $a['x  y'] ?>.png}' alt=\"<% b %>\">"},
      {"<img srcset=\"a.png 2x,b.png 3x, c.png\" src=c.png>",
       "<img srcset=\"{a.png} 2x,{b.png} 3x, {c.png}\" src={c.png}>"},
      {"echo \"<a href=\\\"a.html\\\">\";", "echo \"<a href=\\\"{a.html}\\\">\";"},
      {"a {background: url( \"a.png\" ), url(b.png)}", "a {background: url( \"{a.png}\" ), url({b.png})}"},
      {"[[a [1]!a.html]] [[b]]", "[[a [1]!{a.html}]] [[b]]"},
      {"import x from './x.js'; y = require(\"y\")", "import x from '{./x.js}'; y = require(\"{y}\")"},
      {"#include <a.h>\n#include \"b.h\"", "#include <a.h>\n#include \"{b.h}\""},
      {"data = point.h; mysrc=\"a\"", "data = point.h; mysrc=\"a\""},
  };
  for (const auto& [text, changed] : cases) EXPECT_EQ(ChangeLinks(text, marked), changed);
  const auto changed = [](const std::string& link, std::string_view) { return link == "a.png" ? "b.png" : link; };
  EXPECT_EQ(ChangeLinks("background=url(a.png)", changed), "background=url(b.png)");
  EXPECT_EQ(AttributePattern("src").ValueIn("alt=a src=\"{{ static(\"a.png\") }}\" id=b"), "{{ static(\"a.png\") }}");
}

TEST(Languages, AreFoundByName) {
  const std::pair<std::string_view, int> codes[] = {
      {"WSH", kWSH3}, {"text", kNone}, {"", kLanguageCount}, {"CPP", kCPP}};
  for (const auto& [name, code] : codes) EXPECT_EQ(LangCodeFromName(name), code) << name;
  EXPECT_EQ(HasLanguageSuffix("Loop_Perl"), kPerl);
  EXPECT_EQ(HasLanguageSuffix("x_JavaScript"), kJavaScript);
  EXPECT_EQ(HasLanguageSuffix("My_Filter"), kText);
  EXPECT_EQ(HasLanguageSuffix("x_"), kLanguageCount);
  EXPECT_FALSE(HasLanguageSuffix("Perl"));
}

}  // namespace
