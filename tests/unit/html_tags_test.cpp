#include "base/html_tags.h"

#include <gtest/gtest.h>

#include "base/source_tokens.h"
#include "base/tag_scan.h"

TEST(HtmlTags, AreKnownElementsAndNothingElse) {
  const std::string_view cases[][2] = {
      {"vector<int> a; pair<A, B>", "vector&lt;int> a; pair&lt;A, B>"},
      {"a <b and c> d", "a &lt;b and c> d"},
      {"#include <map>", "#include &lt;map>"},
      {"<b>bold</b> and <i", "<b>bold</b> and &lt;i"},
      {"1 < 2 && 3 > 2 &amp; &#169;", "1 &lt; 2 &amp;&amp; 3 > 2 &amp; &#169;"},
      {"<a href=\"x?a>b\">x</a> <br/> <hr noshade>", "<a href=\"x?a>b\">x</a> <br/> <hr noshade>"},
      {"<div class='a'> alone", "<div class='a'> alone"},
      {"<!-- a <x> --> <template>", "<!-- a <x> --> &lt;template>"},
  };
  for (const auto& [text, escaped] : cases) EXPECT_EQ(EscapeText(text), escaped);
  EXPECT_EQ(EscapeText("<script>f()</script>", TagsIn::Title), "&lt;script>f()&lt;/script>");
  EXPECT_EQ(EscapeText("<img src=x onerror=f()>", TagsIn::Title), "&lt;img src=x onerror=f()>");
  for (const char* address : {"javascript:f()", "'JavaScript:f()'", "\"java&#115;cript:f()\"",
                              "\"java&Tab;script:f()\"", "javascript&colon;f()", "data:text/html,x"}) {
    const std::string attributes = std::string("a href=") + address + ">x";
    EXPECT_EQ(EscapeText("<" + attributes, TagsIn::Title), "&lt;" + attributes);
  }
  for (const char* kept :
       {"<a href='a.html#x:y'>x</a>", "<a href=\"https://h/?a&amp;b:c\">x</a>", "<b style='color:red'>x</b>"})
    EXPECT_EQ(EscapeText(kept, TagsIn::Title), kept);
  EXPECT_EQ(WithoutTags("<b>C++</b> & <template>"), "C++ & <template>");
  EXPECT_EQ(WithoutTags("<h1>Owls<br/>and more</h1>"), "Owls and more");
  EXPECT_EQ(WithoutTags("White. <br/> Wise.<br><br>Old<p>One</p><p>Two</p>\n  three <b>four</b><td>five", '\n'),
            "White.\nWise.\n\nOld\nOne\nTwo\n  three four five");
  EXPECT_EQ(EscapeTags("<script> & AT&T; a<x"), "&lt;script> & AT&amp;T; a<x");
}

TEST(HtmlTags, EndBehindTheCodeInThem) {
  const std::string_view codes[] = {"<? a() ?>", "<?= '?>' . \"?>\" ?>", "<? /* ?> */ a() // ' ?>",
                                    "<? $a = <<<B\n?>\nB;\n ?>"};
  for (const std::string_view code : codes) {
    EXPECT_EQ(EndOfPhp(std::string(code) + "\"?>", 0), code.size()) << code;
    EXPECT_EQ(BehindQuoted("\"" + std::string(code) + "\">", 0), code.size() + 2) << code;
  }
  std::string open = "\"";
  for (int i = 0; i < 200'000; ++i) open += "<?";
  EXPECT_EQ(BehindQuoted(open + "\"", 0), open.size() + 1);  // in a moment
}
