#include <gtest/gtest.h>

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
