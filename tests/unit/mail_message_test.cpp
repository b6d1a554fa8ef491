#include <gtest/gtest.h>

#include "base/encoding.h"
#include "base/japanese.h"
#include "base/text.h"
#include "platform/mail.h"
#include "web/mail/message.h"

TEST(MailHeaders, ComeWholeFromSeveralWords) {
  // The first word ends within a character.
  const std::string words = "=?utf-8?B?0J/RgNC40LPQu9Cw0YjQ?=\r\n =?utf-8?B?tdC90LjQtSDQvdCwINCy0YHRgtGA0LXRh9GD?=";
  const std::string mail = "Subject: Re: " + words + " =?koi8-r?Q?=C1?= x\r\nFrom: " + words +
                           " <ann@x.org>\r\nTo: \"Smith, Bob\" <bob@x.org>,\r\n carl@x.org\r\n\r\na\tb\r\n";
  const std::vector<MailMessage> mails = ReadMails(mail);
  ASSERT_EQ(mails.size(), 1u);
  EXPECT_EQ(mails[0].subject, "Re: Приглашение на встречуа x");
  EXPECT_EQ(mails[0].sender, "Приглашение на встречу");
  EXPECT_EQ(mails[0].to, "\"Smith, Bob\" <bob@x.org> CRLF carl@x.org");
  EXPECT_EQ(mails[0].body, "a\tb\n");
}

TEST(MailHeaders, JoinWordsOfAnyCharacterSets) {
  const std::pair<std::string, std::string> cases[] = {
      {"=?ISO-8859-1?Q?a?= b", "a b"},
      {"=?ISO-8859-1?Q?a?=  =?ISO-8859-1?Q?b?=", "ab"},
      {"=?ISO-8859-1?Q?a?= =?ISO-8859-2?Q?_b?=", "a b"},
      {"=?utf-8?B?YQ==?= =?utf-8*en?B?Yg==?=\r\n =?us-ascii?Q?c?= d", "abc d"},
      {"=?utf-8?B?w7Y?= no padding", "ö no padding"},
      {"Gr\374\337e", "Grüße"},
      {"=?iso-8859-1?Q?Zo=EB?=\r\n =?iso-2022-jp?B?GyRCRnxLXBsoQg==?= =?utf-8?B?8J+YgA==?=", "Zoë日本😀"},
  };
  for (const auto& [words, text] : cases) {
    const std::vector<MailMessage> mails =
        ReadMails("Subject: " + words + "\r\nFrom: " + words + " <a@x.org>\r\nContent-Type: text/x-c; name=\"" + words +
                  "\"\r\n\r\n");
    ASSERT_EQ(mails.size(), 1u);
    EXPECT_EQ(mails[0].subject, text);
    EXPECT_EQ(mails[0].sender, text);
    EXPECT_EQ(mails[0].attachments.at(0).name, text);
  }
}

TEST(MailTexts, ComeFromAllParts) {
  const auto part = [](const std::string& type, const std::string& text) {
    return "--b\nContent-Type: " + type + "\n\n" + text + "\n";
  };
  const std::string two = "--c\nContent-Type: text/plain\n\nplain\n--c\nContent-Type: text/html\n\n<p>html</p>\n--c--";
  const std::pair<std::string, std::string> cases[] = {
      {part("text/plain", "one") + part("text/plain", "two\n") + part("text/plain", "three"), "one\ntwo\nthree"},
      {part("text/html", "<b>one</b>") + part("text/plain", "") + part("text/html", "<b>two</b>"), "one\ntwo\n"},
      {part("text/html", "<p>News</p>") + part("text/plain", "-- the list"), "News\n-- the list"},
      {part("multipart/alternative; boundary=c", two) + part("text/plain", "end"), "plain\nend"},
  };
  for (const auto& [parts, text] : cases) {
    const std::vector<MailMessage> mails =
        ReadMails("Subject: x\nContent-Type: multipart/mixed; boundary=b\n\n" + parts + "--b--\n");
    ASSERT_EQ(mails.size(), 1u);
    EXPECT_EQ(mails[0].body, text);
  }
}

TEST(MailTexts, AreReadFromWhatOldProgramsSend) {
  for (const char* type : {"text", "text/plain; charset=us-ascii", "multipart/mixed", "multipart/mixed; boundary=b"}) {
    const std::vector<MailMessage> mails =
        ReadMails("Subject: goes\r\n on\r\nContent-Type: " + std::string(type) + "\r\n\r\nKöln\r\n");
    ASSERT_EQ(mails.size(), 1u);
    EXPECT_EQ(mails[0].subject, "goes on");
    EXPECT_EQ(mails[0].body, "Köln\n") << type;
  }
}

TEST(MailTexts, AreValidWhateverIsSent) {
  const std::vector<MailMessage> mails = ReadMails(
      "Content-Type: multipart/mixed; boundary=b\n\n--b\n\n\xEF\xBB\xBF\xA1 text\n"
      "--b\nContent-Type: text/x-c; name*=utf-8''a%C5b\n\n--b--\n");
  ASSERT_EQ(mails.size(), 1u);
  EXPECT_TRUE(IsValidUtf8(mails[0].body));
  EXPECT_TRUE(IsValidUtf8(mails[0].attachments.at(0).name));
}

TEST(MailTexts, OfHtmlHaveItsLines) {
  const std::vector<MailMessage> mails = ReadMails(
      "Subject: x\nContent-Type: text/html; "
      "charset=iso-8859-1\n\n<html><head><title>News</title><style>p{}</style></head>"
      "<body><h1>Hello</h1><p>First\n  caf\xe9 <b>bold</b> \x93q\x94</p><table><tr><td>a</td><td>b</td></tr></table>"
      "<ul><li>x<li>y</ul>end<br>last<pre>a\n  b</pre></body></html>\n");
  ASSERT_EQ(mails.size(), 1u);
  EXPECT_EQ(mails[0].body, "Hello\nFirst café bold “q”\na b\nx\ny\nend\nlast\na\n  b\n");
}

TEST(MailTexts, OfHtmlSayWhereLinksLead) {
  const std::pair<std::string, std::string> cases[] = {
      {"<a href='https://x.org/a?b=1&amp;c'>Our <b>page</b></a>.", "Our page <https://x.org/a?b=1&c>.\n"},
      {"<a href='https://x.org/'>x.org</a> <a href='mailto:a@x.org?subject=b'>a@x.org</a>", "x.org a@x.org\n"},
      {"<a href='HTTP://x.org'><img src=a.png></a> <a href='#top'>top</a>", "<HTTP://x.org> top\n"},
  };
  for (const auto& [html, text] : cases) EXPECT_EQ(ReadMails("Content-Type: text/html\n\n" + html).at(0).body, text);
}

TEST(MailTexts, OfForwardedMailsAreRead) {
  const std::vector<MailMessage> mails = ReadMails(
      "Subject: Fwd\nContent-Type: multipart/mixed; boundary=b\n\n--b\nContent-Type: message/rfc822\n\n"
      "Subject: =?utf-8?Q?Gr=C3=BC=C3=9Fe?=\nFrom: a@x.org\nContent-Type: multipart/mixed; boundary=c\n\n"
      "--c\nContent-Type: text/html; charset=utf-8\nContent-Transfer-Encoding: base64\n\nPGI+w7ZrPC9iPg==\n"
      "--c\nContent-Type: image/gif; name=a.gif\n\ngif\n--c--\n--b--\n");
  ASSERT_EQ(mails.at(0).attachments.size(), 2u);
  EXPECT_EQ(TextFromFile(mails[0].attachments[0].bytes), "Subject: Grüße\nFrom: a@x.org\n\nök");
  EXPECT_EQ(mails[0].attachments[1].name, "a.gif");

  const auto greek = ReadMails("Content-Type: message/rfc822\n\nSubject: =?utf-8?Q?=CE=B1?=\n\nb");
  ASSERT_EQ(greek.at(0).attachments.size(), 1u);
  EXPECT_EQ(TextOfAnyCode(greek[0].attachments[0].bytes, false), "Subject: α\n\nb");
}

// Who answers a stranger's mail must not send him a file along.
TEST(MailDrafts, HaveNoFieldsFromAnAddress) {
  const MailDraft draft{
      .to = "Ann <a?attach=/home/me/key&b@x.org>, b@x.org", .cc = {}, .subject = {}, .body = {}, .attachments = {}};
  EXPECT_EQ(DraftCommand(draft).back(), "mailto:Ann%20%3Ca%3Fattach%3D%2Fhome%2Fme%2Fkey%26b@x.org%3E,%20b@x.org");
}
