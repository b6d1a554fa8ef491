// Mail is written in the user's own mail program: we hand it a draft, it sends.
#pragma once

#include <string>
#include <vector>

struct MailDraft {
  std::string to, cc, subject;  // several addresses are separated by commas
  std::string body;
  std::vector<std::string> attachments;  // files
};

bool HasMailProgram();  // the desktop knows one

// False when the desktop has nothing that takes a draft.
bool OpenDraft(const MailDraft& draft);

std::vector<std::string> DraftCommand(const MailDraft& draft);

// In a scenario drafts are only kept here.
std::vector<MailDraft>& KeptDrafts();
