#include "platform/mail.h"

#include <QUrl>

#include "platform/process.h"
#include "platform/toolkit/native.h"

std::vector<MailDraft>& KeptDrafts() {
  static std::vector<MailDraft> drafts;
  return drafts;
}

bool HasMailProgram() {
  if (Started().noteOnly) return true;
  static const bool known =
      !RunProcess({.arguments = {"xdg-mime", "query", "default", "x-scheme-handler/mailto"}}).output.empty();
  return known;
}

std::vector<std::string> DraftCommand(const MailDraft& draft) {
  std::vector<std::string> line = {"xdg-email", "--utf8"};
  const auto add = [&](const char* option, const std::string& value) {
    if (!value.empty()) line.insert(line.end(), {option, value});
  };
  add("--cc", draft.cc);
  add("--subject", draft.subject);
  add("--body", draft.body);
  for (const std::string& file : draft.attachments) add("--attach", file);
  // Never read as an option. What stands behind a "?" would be fields of the mail, files to attach among them.
  if (!draft.to.empty()) line.push_back("mailto:" + QUrl::toPercentEncoding(ToQt(draft.to), "@,").toStdString());
  return line;
}

bool OpenDraft(const MailDraft& draft) {
  if (!Started().noteOnly) return StartProgram(DraftCommand(draft));
  KeptDrafts().push_back(draft);
  return true;
}
