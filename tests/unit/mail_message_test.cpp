#include <gtest/gtest.h>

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

TEST(MailTexts, OfHtmlHaveItsLines) {
  const std::vector<MailMessage> mails = ReadMails(
      "Subject: x\nContent-Type: text/html; "
      "charset=iso-8859-1\n\n<html><head><title>News</title><style>p{}</style></head>"
      "<body><h1>Hello</h1><p>First\n  caf\xe9 <b>bold</b> \x93q\x94</p><table><tr><td>a</td><td>b</td></tr></table>"
      "<ul><li>x<li>y</ul>end<br>last<pre>a\n  b</pre></body></html>\n");
  ASSERT_EQ(mails.size(), 1u);
  EXPECT_EQ(mails[0].body, "Hello\nFirst café bold “q”\na b\nx\ny\nend\nlast\na\n  b\n");
}

// Who answers a stranger's mail must not send him a file along.
TEST(MailDrafts, HaveNoFieldsFromAnAddress) {
  const MailDraft draft{
      .to = "Ann <a?attach=/home/me/key&b@x.org>, b@x.org", .cc = {}, .subject = {}, .body = {}, .attachments = {}};
  EXPECT_EQ(DraftCommand(draft).back(), "mailto:Ann%20%3Ca%3Fattach%3D%2Fhome%2Fme%2Fkey%26b@x.org%3E,%20b@x.org");
}
