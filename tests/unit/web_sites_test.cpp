#include <gtest/gtest.h>

#include <tuple>

#include "base/html_source.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "editing/page_link.h"
#include "outline/outside_text.h"
#include "outline/title.h"
#include "platform/files.h"
#include "web/local_links.h"
#include "web/page_links.h"
#include "web/pages/page_text.h"

TEST(Urls, ResolveAsBrowsersDo) {
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"http://h/a/b/p.html", "q.html", "http://h/a/b/q.html"},
      {"http://h/a/b/p.html", "../q.html", "http://h/a/q.html"},
      {"http://h/a/p.html", "../../q.html", "http://h/../q.html"},
      {"http://h/a/p.html", "/q.html", "http://h/q.html"},
      {"https://h/a/p.html", "//o/q.html", "https://o/q.html"},
      {"http://h/a/p.html?x", "?y=1", "http://h/a/p.html?y=1"},
      {"http://h/a/p.html#x", "#top", "http://h/a/p.html#top"},
      {"http://h", "q.html", "http://h/q.html"},
      {"http://h/a/", "./q/r.html", "http://h/a/q/r.html"},
      {"http://h/a/p.html", "mailto:a@b", "mailto:a@b"},
      {"/home/me/a/p.html", "../i/q.png", "/home/me/i/q.png"},
      {"", "q.html", "q.html"},
  };
  for (const auto& [page, link, full] : cases) EXPECT_EQ(ResolveUrl(page, link), full) << page << " " << link;
}

TEST(Urls, CopiesStayBelowTheirFolder) {
  const std::pair<const char*, const char*> cases[] = {
      {"http://h/a/p.html", "/r/h/a/p.html"},   {"https://h/", "/r/h/index.html"},
      {"http://h", "/r/h/index.html"},          {"http://h/p.html?a=1/2#x", "/r/h/p_a=1_2.html"},
      {"http://h/a%20b.html", "/r/h/a b.html"}, {"http://h/../../etc/x", ""},
      {"http://h/%2e%2e/%2e%2e/x", ""},         {"http://h/a\\..\\..\\x", ""},
  };
  for (const auto& [url, path] : cases) EXPECT_EQ(LocalCopyPath("/r/", url), path) << url;
}

TEST(PageLinks, AreNamedByTheirTextsAndElements) {
  const auto links = FindPageLinks("http://h/d/p.html", R"(<base href="/e/"><a href=a.html> One
    <b>more</b></a><a href="b.html?x=1&amp;y=2"><img
      src="i.png"></a><a href="c.html"></a><meta http-equiv=refresh content="5; url=n.html"><meta content="none">
    <script>x.src = "no.js"; document.write('<a href="no.html">');</script><form action='f.cgi'>)");
  std::string found;
  for (const PageLinkEntry& link : links) found += link.element + "|" + link.name + "|" + link.target + "\n";
  EXPECT_EQ(found,
            "a| One more|http://h/e/a.html\n"
            "a|i.png|http://h/e/b.html?x=1&y=2\n"
            "img|img|http://h/e/i.png\n"
            "a|c.html|http://h/e/c.html\n"
            "meta|meta|http://h/e/n.html\n"
            "form|form|http://h/e/f.cgi\n");
  const auto filled = FindPageLinks("http://h/p.html", R"(<a href="<%= url("a") %>.html" id="b">x</a>)");
  ASSERT_EQ(filled.size(), 1u);
  EXPECT_EQ(filled[0].target, "http://h/<%= url(\"a\") %>.html");
  EXPECT_EQ(FindPageLinks("/w/a.wrl", R"(url "b.wrl" texture "c.png" "d.jpg")").size(), 2u);
}

TEST(Urls, NameFilesAsTheyAre) {
  const std::pair<std::string_view, std::string_view> links[] = {{"/w/C#.html", "C%23.html"},
                                                                 {"/w/x.html#a b", "x.html#a%20b"},
                                                                 {"/w/Issue 3.10#5.html", "Issue%203.10%235.html"},
                                                                 {"/w/A: first?.html", "A%3A%20first%3F.html"},
                                                                 {"/s/100%.html", "../s/100%25.html"},
                                                                 {"/w/日本.html", "日本.html"},
                                                                 {"https://h/?a=\"", "https://h/?a=%22"}};
  for (const auto& [file, link] : links) EXPECT_EQ(RelativeLink("/w/a.html", file), link);
  EXPECT_EQ(StripUrlFragment("/w/C#.html#x"), "/w/C#.html");
  EXPECT_EQ(StripUrlFragment("http://h/a#x.html"), "http://h/a");
  EXPECT_EQ(JoinUrl("http://h/", "/a"), "http://h/a");
}

TEST(LocalLinks, LeadToCopiesOrKeepTheirAddresses) {
  const std::string folder = TemporaryFile("copy", "");
  MakeFolders(folder + "/sub");
  MakeFolders(folder + "/wiki");
  for (const char* name : {"/index.html", "/sub/a b.html", "/wiki/Page.html", "/pic.png"})
    WriteFile(folder + name, "x");
  const CopiedPages pages = {{"http://h/index.html", folder + "/index.html"},
                             {"http://h/sub/a%20b.html", folder + "/sub/a b.html"},
                             {"http://h/wiki/Page", folder + "/wiki/Page.html"},
                             {"http://h/pic.png", folder + "/pic.png"}};
  const LocalPage page{folder + "/index.html", "http://h/index.html", folder + "/doc.pat"};
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"<a href='sub/a%20b.html#x'>", "<a href='sub/a%20b.html#x'>"},
      {"<a href=/wiki/Page>", "<a href=\"wiki/Page.html\">"},
      {"<a href=gone.html>", "<a href=\"http://h/gone.html\">"},
      {"<a href=./d/gone.html?a=1&amp;b=2#y>", "<a href=\"http://h/d/gone.html?a=1&amp;b=2#y\">"},
      {"<a href=//o/x>", "<a href=\"http://o/x\">"},
      {"<a href=#top>", "<a href=#top>"},
      {"<a href=mailto:a@b>", "<a href=mailto:a@b>"},
      {"<form action=find.cgi>", "<form action=\"http://h/find.cgi\">"},
      {"<img srcset=\"pic.png 2x, big.png 3x\">", "<img srcset=\"pic.png 2x, http://h/big.png 3x\">"},
  };
  for (const auto& [source, expected] : cases) {
    const std::string once = MakeLinksLocal(source, page, pages, {});
    EXPECT_EQ(once, expected);
    EXPECT_EQ(MakeLinksLocal(once, page, pages, {}), once);
  }
}

// A page may nest as it likes: neither time nor memory grows with the depth of its text.
TEST(PageElements, OfVeryDeepPagesAreRead) {
  std::string page;
  for (int i = 0; i < 100'000; ++i) page += "<div><b>";
  page += "<a href=x>" + std::string(1'000'000, 'x') + "</a>";
  const std::vector<HtmlElement> elements = ReadElements(page);
  size_t size = 0;
  for (const HtmlElement& element : elements) size += element.text.size();
  EXPECT_LT(size, 4'000'000u);
  ASSERT_FALSE(elements.empty());
  EXPECT_GE(elements.front().text.size(), 1'000'000u);
  EXPECT_EQ(elements.back().name, "a");
  EXPECT_EQ(page.substr(elements.back().open.start, 10), "<a href=x>");

  // "<" that begins nothing is text, however often it stands there.
  EXPECT_EQ(ReadElements(std::string(1'000'000, '<') + "<a href=x>y</a>").back().name, "a");
}

TEST(PageSources, ComeBackInTheirCharacterSet) {
  const std::pair<const char*, const char*> pages[] = {
      {"<meta charset=Shift_JIS>\x93\xfa\x96\x7b", "Shift_JIS"},
      {"<meta charset=euc-jp>\xc6\xfc\xcb\xdc", "euc-jp"},
      {"<p>\xe6\x97\xa5\xe6\x9c\xac", "UTF-8"},
      {"<meta charset=iso-8859-1>\xe9 \x93quoted\x94", "iso-8859-1"},
      {"<meta charset=gb2312>\xd6\xd0\x81\x40", "gb2312"},
      {"<meta charset=ks_c_5601-1987>\xb0\xa1\x81\x41", "ks_c_5601-1987"},
      {"<meta charset=tis-620>\xa1\x85", "tis-620"},
      {"<p>caf\xe9, na\xefve", "windows-1252"},
      {"<p>\x93\xfa\x96\x7b\x82\xcc", "CP932"},
      // One byte that means nothing.
      {"<meta charset=utf-8>\xe6\x97\xa5\xff\xe6\x9c\xac", "utf-8"},
      {"<meta charset=euc-jp>\xc6\xfc\xff\xcb\xdc", "euc-jp"},
      {"\xef\xbb\xbf<p>\xff", "UTF-8"},
  };
  for (const auto& [bytes, charset] : pages) {
    const PageSource page = DecodePage(bytes);
    std::string written;
    EXPECT_EQ(page.charset, charset);
    EXPECT_TRUE(IsValidUtf8(page.text));
    EXPECT_TRUE(EncodePageSource(page, written));
    EXPECT_EQ(written, bytes);
  }
}

TEST(OutsideTitles, AreNamesAndNothingElse) {
  const std::pair<const char*, const char*> cases[] = {
      {"Plain", "Plain"},
      {"a\tb\nc", "a b c"},
      {"x // y", "x / y"},
      {"//cdn/x", "/cdn/x"},
      {"100%% sure", "100% sure"},
      {"_script", "script"},
      {"http://h/", "http://h/"},
      {"", "page"},
      {"Main () - x", "Main () - x"},
      {"end (in)", "end (in)"},
  };
  for (const auto& [name, title] : cases) {
    EXPECT_EQ(OutsideTitle(name, "page"), title);
    const ParsedTitle parsed = ParseTitle(OutsideTitle(name, "page") + " ()");
    EXPECT_EQ(parsed.rec.name, title);
    EXPECT_EQ(parsed.rec.kind, nkFunc);
  }
}

TEST(PageLinks, LeadToTheirPageWhateverItsTitleSays) {
  const std::pair<const char*, const char*> cases[] = {
      {"List [1] & more!", "List [1] & more!"},
      {"Hi!javascript:f()]] x", "Hi!javascript:f()&#93;&#93; x"},
      {"[[a!javascript:f()]]", "&#91;&#91;a!javascript:f()&#93;&#93;"},
      {"<script>", "&lt;script>"},
  };
  for (const auto& [title, shown] : cases) {
    const LinkedPage link{"http://h/a!b.html", title};
    EXPECT_EQ(BracketLinksToAnchors(link.InBrackets(), ""),
              "<a href=\"http://h/a%21b.html\">" + std::string(shown) + "</a>");
    EXPECT_EQ(BracketLinksToAnchors(link.Anchor(), ""), link.Anchor());
  }
}
