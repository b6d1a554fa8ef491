#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "base/html_text.h"
#include "outline/node_files.h"
#include "outline/placeholders.h"
#include "outline/program_name.h"
#include "outline_fixture.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/settings.h"
#include "web/link_checks.h"
#include "web/link_filter.h"
#include "web/list_markup.h"
#include "web/page_names.h"
#include "web/page_titles.h"

namespace {

// Answers requests on this machine with one page.
class PageServer {
 public:
  explicit PageServer(std::string page) : page_(std::move(page)), socket_(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(address);
    bind(socket_, reinterpret_cast<sockaddr*>(&address), size);
    listen(socket_, 5);
    getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ntohs(address.sin_port);
    thread_ = std::thread([this] { Serve(); });
  }
  ~PageServer() {
    shutdown(socket_, SHUT_RDWR);
    close(socket_);
    thread_.join();
  }
  std::string Url(std::string_view path) const {
    return "http://127.0.0.1:" + std::to_string(port_) + std::string(path);
  }

 private:
  void Serve() {
    for (int client; (client = accept(socket_, nullptr, nullptr)) >= 0; close(client)) {
      char request[4096] = {};
      if (read(client, request, sizeof(request) - 1) <= 0) continue;
      const bool found = std::string_view(request).starts_with("GET /page");
      const std::string answer = std::string(found ? "HTTP/1.0 200 OK" : "HTTP/1.0 404 Not Found") +
                                 "\r\nContent-Length: " + std::to_string(page_.size()) + "\r\n\r\n" + page_;
      if (write(client, answer.data(), answer.size()) < 0) break;
    }
  }

  std::string page_;
  int socket_, port_ = 0;
  std::thread thread_;
};

TEST(ListMarkup, MakesEntries) {
  const TestOutline tree(kText, "a ()\nb () ?\n");
  struct Case {
    std::string_view line;
    std::string_view text;
    int depth;
    bool numbered, plain;
  };
  const Case cases[] = {
      {"- item", "item", 1, false, false},
      {"++  step", "step", 2, true, false},
      {"---- ", "<hr>", 0, false, false},
      {"---- WARNING ----", "<hr>WARNING ----", 0, false, false},
      {"----- x", "----- x", 0, false, false},
      {"・ a", "a", 1, false, false},
      {"・・a", "・・a", 2, false, true},
      {"･a", "a", 1, false, false},
      {"", "", 0, false, false},
      {"</div>", "</div>", 0, false, false},
      {"x - y", "x - y", 2, false, true},
  };
  for (const Case& each : cases) {
    const ListLine line = ConvertListMarkupLine(tree("a"), each.line, 2);
    EXPECT_EQ(line.text, each.text) << each.line;
    EXPECT_EQ(line.depth, each.depth) << each.line;
    EXPECT_EQ(line.numbered, each.numbered) << each.line;
    EXPECT_EQ(line.plain, each.plain) << each.line;
  }
  EXPECT_TRUE(ConvertListMarkupLine(tree("b"), "- item", 0).plain);
  option::ReplaceURLToLinkForHtml = true;
  MainDocument().pageStyle = PageStyle::Html;
  EXPECT_EQ(ConvertListMarkupLine(tree("a"), "http://a.b/ !http://c.d http://e.f", 0).text,
            "<a href=\"http://a.b/\">http://a.b/</a> !http://c.d http://e.f");
  option::ReplaceURLToLinkForHtml = false;
}

TEST(PageTitles, AreFound) {
  EXPECT_EQ(GetTitleOrHeading("<HTML><TITLE lang=en>\n My &amp; Page </TITLE>"), "My & Page");
  EXPECT_EQ(GetTitleOrHeading("<title>x"), "");
  EXPECT_EQ(GetPageTitle("C:\\x\\a.html"), "a");
  EXPECT_EQ(GetPageTitle("http://nowhere/a.png"), "");
  const std::pair<std::string_view, std::string_view> links[] = {{"see [[Manual!doc/index.html]]", "doc/index.html"},
                                                                 {"[[Manual]]", ""},
                                                                 {"<a href=\"x.html\">", "x.html"},
                                                                 {"https://a.b", ""},
                                                                 {"http://a.b", "http://a.b"}};
  for (const auto& [line, url] : links) EXPECT_EQ(ExtractLinkUrl(line), url) << line;

  const std::string shortcut = TemporaryFile("x", ".url");
  WriteFile(shortcut, "URL=http://no/\r\n[InternetShortcut]\r\nIconIndex=1\r\nURL=http://a.b/\r\n");
  EXPECT_EQ(ReadUrlShortcut(shortcut), "http://a.b/");
}

TEST(PageTitles, AndLinksAreAskedFromTheServer) {
  const PageServer server("<html><h2>Big</h2><h1>\xe6\x97\xa5\xe6\x9c\xac</h1><a name=top></a></html>");
  EXPECT_EQ(GetPageTitle(server.Url("/page.html")), "日本");
  const std::string folder = TemporaryFile("site", ""), page = folder + "/docs/a.html";
  EXPECT_TRUE(IsValidLinkTarget(page, server.Url("/page.html#top")));
  EXPECT_FALSE(IsValidLinkTarget(page, server.Url("/page.html#bottom")));
  EXPECT_FALSE(IsValidLinkTarget(page, server.Url("/missing.html")));
  for (const char* link : {"mailto:a@b", "tel:+49-30", "JavaScript:x()", "data:,x"}) {
    EXPECT_TRUE(IsValidLinkTarget(page, link)) << link;
  }

  MakeFolders(folder + "/docs");
  WriteFile(page, "<p id=here>");
  MakeFolders(folder + "/more");
  WriteFile(folder + "/more/index.html", "<p id=index>");
  WriteFile(folder + "/docs/b.pdf", "x");
  WriteFile(folder + "/C# & co.html", "<h1 id='two words'>x</h1><a name=old></a>");
  const std::pair<std::string_view, bool> files[] = {{"../C# & co.html", false},
                                                     {"../C%23%20&%20co.html", true},
                                                     {"../C%23%20&%20co.html#two%20words", true},
                                                     {"../C%23%20&%20co.html#old", true},
                                                     {"../C%23%20&%20co.html#h1", false},
                                                     {"C%23%20&%20co.html", false},
                                                     {"#here", true},
                                                     {"#top", true},
                                                     {"#there", false},
                                                     {"b.pdf#page=2", true},
                                                     {"a.html?x=1#here", true},
                                                     {"a.html?x=1#there", false},
                                                     {"?x=1#here", true},
                                                     {"../more", true},
                                                     {"../more/#index", true},
                                                     {"../more/#x", false},
                                                     {"../none/", false}};
  EXPECT_TRUE(IsValidLinkTarget("/elsewhere.html", "file://" + page + "#here"));
  for (const auto& [link, isValid] : files) EXPECT_EQ(IsValidLinkTarget(page, link), isValid) << link;
}

TEST(LinkChecks, FollowTheOptions) {
  option::ExtendLinkAll2 = false;
  option::ExtendLinkWithTheSuffix2 = true;
  Settings.suffixToExtendLink = R"(\.(html|css)$)";
  const std::pair<std::string_view, bool> cases[] = {{"http://x/b.HTML", true}, {"x.gif", false}, {"x.pdf", true}};
  for (const auto& [target, accepted] : cases) EXPECT_EQ(UserLinkFilter().Accepts(target), accepted) << target;
  option::ExtendLinkWithTheSuffix2 = false;
  option::ExtendLinkWithoutTheSuffix2 = true;
  for (const std::string_view pattern : {R"(\.(zip|exe))", "zip|exe"}) {
    Settings.suffixNotToExtendLink = pattern;
    EXPECT_FALSE(UserLinkFilter().Accepts("http://x/setup.exe"));
    EXPECT_TRUE(UserLinkFilter().Accepts("http://x/page"));
  }
  option::ExtendLinkWithoutTheSuffix2 = false;
  option::ExtendLinkAll2 = true;

  Lists.serverURLForSearchs.SetCurrent("https://find.it/q?s=");
  EXPECT_TRUE(IsOwnSiteUrl("https://find.it/other"));
  EXPECT_FALSE(IsOwnSiteUrl("https://find.items/"));
  Lists.serverURLForSearchs.SetCurrent("");
  EXPECT_FALSE(IsOwnSiteUrl("https://find.it/other"));
}

TEST(NodeFiles, AreNamed) {
  const TestOutline tree(kText, "_part () // _style.css\n_part () // lib\n_text () // .css\n", "/w/doc.pat");
  EXPECT_EQ(GetNodeFilePath(tree("_part")), "/w/doc_style.css");
  EXPECT_EQ(GetNodeFilePath(tree("_part", 2)), "/w/lib.pat");
  EXPECT_EQ(ResolveNodeFileName(tree("_text")), "/w/doc.css");
  EXPECT_EQ(GetFileTypeLabel("Report.PDF"), " (PDF)");
  EXPECT_EQ(GetFileTypeLabel("a.txt"), "");
  EXPECT_EQ(ExtractSrcOrHrefValue("<img alt=\"a\" src=\"b.gif\">"), "b.gif");
}

TEST(PageNames, AreUnique) {
  // Title and text of a folder, a "+" for one with something in it, and its page.
  struct Case {
    std::string_view title, head, page;
    bool isWritten = true;
  };
  const Case cases[] = {
      {"intro", "intro.pat", "/w/intro.html"},
      {"up", "../up/a", "/up/a.html"},
      {"web", "http://x/y", "http://x/y", false},
      {"a/b", "", "/w/a b.html"},
      {"doc", "", "/w/doc_2.html"},  // the document has the other
      {"Intro", "", "/w/Intro_2.html"},
      {"Release 3.10", "", "/w/Release 3.10.html"},
      {"Paths", "os.path", "/w/os.path.html"},
      {"C#", "", "/w/C#.html"},
      {"A: first", "", "/w/A: first.html"},
      {".NET", "", "/w/_NET.html"},
      {"Manual", "manual.pdf", "/w/manual.pdf", false},
      {"Notes", "notes.txt", "/w/notes.txt", false},
      {"Place", "x.html#top", "/w/x.html#top", false},
      {"Home", "doc.html", "/w/doc.html", false},
  };
  std::string text;
  for (const Case& each : cases) text.append(each.title).append(" () / // ").append(each.head).append("\n");
  text += "docs () / // docs/\n\tinner () / // sub/x\n\tdoc () /\n_note ()\n\thidden () /\n";
  const TestOutline tree(kText, text, "/w/doc.pat");
  MainDocument().pageStyle = PageStyle::Html;
  const PageNames names(MainDocument());
  for (const Case& each : cases) {
    const PageLink link = names.Of(tree(std::string(each.title).c_str()));
    EXPECT_EQ(link.page, each.page) << each.title;
    EXPECT_EQ(link.isWritten, each.isWritten) << each.title;
  }
  EXPECT_EQ(names.Of(tree("docs")).page, "/w/docs/index.html");
  EXPECT_EQ(names.Of(tree("inner")).page, "/w/docs/sub/x.html");
  EXPECT_EQ(names.Of(tree("doc", 2)).page, "/w/docs/doc.html");
  EXPECT_EQ(names.Of(tree("hidden")).page, "");
}

TEST(PageNames, CountTheContent) {
  const TestOutline tree(
      kText, "_part () // a.css\n_note ()\np ()\nq ()\n\tframe () // src=\"x.html\"\n\t\tdiv ()\n\t\t\ty ()\n",
      "/w/doc.pat");
  MainDocument().pageStyle = PageStyle::Html;
  EXPECT_EQ(GetSplitPageFileName(tree("p")).page, "/w/doc_0.html");
  EXPECT_EQ(GetSplitPageFileName(tree("q")).page, "/w/doc_1.html");
  const PageLink frame = PageNames(MainDocument()).Of(tree("frame"));
  EXPECT_EQ(frame.page, "/w/x.html");
  EXPECT_EQ(frame.caption, "y");
}

TEST(ProgramName, ComesFromTheDocumentOrItsNodes) {
  const std::tuple<int, std::string_view, std::string_view, std::string_view> cases[] = {
      {kJava, "A () +\n\tf ()\nMain () +\n\tmain ()\n", "/p/calc.pat", "calc"},
      {kJava, "A () +\n\tf ()\nMain () +\n\tmain ()\n", "NewFile.pat", "Main"},
      {kC, "_note ()\n\tx ()\nif a ()\nrun it.now ()\n", "NewFile.pat", "runit"},
      {kDelphi, "program () // Calc\n", "/p/x.pat", "x"},
      {kHTML, "html ()\n\ttitle () // Top\n", "NewFile.pat", "Top"},
      {kC, "", "NewFile.pat", "NewFile"},
      {kC, "home page () // %% http://a.b/\n", "/p/x.pat", "homepage"},
  };
  for (const auto& [language, text, file, name] : cases) {
    const TestOutline tree(language, text, file);
    EXPECT_EQ(GetProgramBaseName(MainDocument()), name) << text;
  }
}

TEST(Placeholders, GetTheirValues) {
  const TestOutline tree(kCPP, "a ()\n", "/w/My.pat");
  SetClock({2003, 12, 8});
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"[[CurrentFile]] [[CurrentDir]]", "/w/My.pat /w"},
      {"x[[CurrentSrcBaseFile]]", "xMy.cpp"},
      {"[[Year]]/[[Month]]", "2003/12"},
      {"[[CurrentWeek]]", "2452975-2452982"},
      {"\\[\\[Year\\]\\]", "[[Year]]"},
      {"[[Unknown]] [[", "[[Unknown]] [["},
  };
  for (const auto& [text, expanded] : cases) EXPECT_EQ(ExpandMacros(MainDocument(), text, true), expanded) << text;
  EXPECT_EQ(ExpandMacros(MainDocument(), "[[Year]]"), "[[Year]]");
}

}  // namespace
