// What is typed into the address box, and what becomes of addresses.
#include <gtest/gtest.h>

#include "base/text.h"
#include "web/address_box.h"
#include "web/relative_links.h"
#include "web/web_log.h"

TEST(Addresses, AreToldFromWords) {
  for (const char* address : {"www.a.jp", "localhost:80", "a.jp/b", "index.html"})
    EXPECT_TRUE(LooksLikeAddress(address)) << address;
  for (const char* other : {"two words", "http://a.jp", "/home/a.html", "C:\\a.html", "site:a.jp/b word", "a\\b/c"}) {
    EXPECT_FALSE(LooksLikeAddress(other)) << other;
  }
}

TEST(Addresses, CarryTheQueryWhereTheEngineWantsIt) {
  EXPECT_EQ(SearchAddress("http://s?q=", "two words"), "http://s?q=two+words");
  EXPECT_EQ(SearchAddress("http://s?q=|&sitesearch=w", "c++ #1"), "http://s?q=c%2b%2b+%231&sitesearch=w");
  EXPECT_EQ(SearchAddress("http://s?ie=Shift_JIS&q=", "あ"), "http://s?ie=Shift_JIS&q=%82%a0");
  EXPECT_EQ(SearchAddress("http://s?ie=Shift_JIS&q=", "한"), "http://s?ie=UTF-8&q=%ed%95%9c");
  EXPECT_EQ(SearchAddress("http://s?q=", "あ"), "http://s?q=%e3%81%82");
  EXPECT_EQ(SearchAddress("http://s?q=", "site:a.jp x"), "http://s?q=site:a.jp+x&filter=0");
}

TEST(Addresses, AreWrittenFromThePageTheyStandIn) {
  const std::string text = "http://h/a/b/p.html http://h/a/q.html http://h/r.html http://other/";
  EXPECT_EQ(MakeUrlsRelative(text, "http://h/a/b/base.html"), "p.html ../q.html ../../r.html http://other/");
  EXPECT_EQ(MakeUrlsRelative("http://h/p", "http://h"), "http://h/p");
}

TEST(WebLog, HangsEachPageBelowTheOneThatLedToIt) {
  const LoggedPage a{"http://a/x/1", "A"}, b{"http://b/y/2", "B"}, c{"http://c/z/3", "C"};
  const std::string first = WithStep("", a, b);
  EXPECT_EQ(first, "root ()\n\tA () //  %% http://a/x/1\n\t\tB () //  %% http://b/y/2\n");
  EXPECT_EQ(WithStep(first, a, b), first);
  EXPECT_EQ(WithStep(first, a, c), first + "\t\tC () //  %% http://c/z/3\n");
  EXPECT_EQ(WithStep(first, b, c), first + "\t\t\tC () //  %% http://c/z/3\n");
  const LoggedPage evil{"http://e/x/1\n\t_script ()", "_script () // ./Evil_Perl\n\tx"};
  EXPECT_EQ(Lines(WithStep("", a, evil)).size(), 3u);
  for (const std::string& line : Lines(WithStep("", a, evil))) EXPECT_FALSE(TrimLeft(line).starts_with("_")) << line;
  EXPECT_FALSE(Contains(WithStep("", a, evil), "// ./"));
}
