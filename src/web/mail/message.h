// Mails as files: what a reader of the outline wants to know of them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/dates.h"

struct MailAttachment {
  std::string name, bytes;
};
struct MailMessage {
  DateTime received;
  std::string subject, sender, from, to, cc;  // the sender by name; addresses are joined by " CRLF "
  std::string body;
  std::vector<MailAttachment> attachments;
};
std::vector<MailMessage> ReadMails(std::string_view bytes);  // of a single mail, or a file of many

// Some programs put a name or an address in apostrophes, which go. Those within it stay: without that of O'Brien the
// mail would go to somebody else.
std::string WithoutApostrophes(std::string_view address);

// A folder of mails, with those below it; mails in the order in which they came.
struct MailFolder {
  std::string name;
  std::vector<std::string> files;
  std::vector<MailFolder> folders;
};
// Folders hold ".eml" files or are mail directories; a file of many mails counts as a folder, too.
std::vector<MailFolder> ListMailFolders(const std::string& place);
std::vector<MailMessage> ReadFolder(const MailFolder& folder);
