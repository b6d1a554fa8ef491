#include "settings/permissions.h"

#include <unordered_map>

#include "base/text.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/busy.h"
#include "settings/command.h"
#include "settings/written_files.h"

namespace {

bool leftOut = false;

std::string RecordPath() { return SettingsFolder() + "/allowed"; }

}  // namespace

// Read each time: another copy may have asked meanwhile.
bool IsAllowed(const Request& request) {
  return Contains("\n" + ReadFile(RecordPath()).value_or(""), "\n" + Fingerprint(request.matter) + "\n");
}

bool MayDo(const Request& request) {
  static std::unordered_map<std::string, int> refused;  // in which command
  if (IsAllowed(request)) return true;
  if (Busy::With(Reason::Batch)) {
    return Refuse(request.subject + " は許可されていないので省きました",
                  request.subject + " is left out: nobody has allowed it yet");
  }
  const auto known = refused.find(request.matter);
  if (known != refused.end() && (KeepsRefusals::Now() || known->second == CommandsBegun())) return false;
  const std::string question = Say(request.japanese, request.english);
  if (ShowMessageDlg(question, MessageKind::Question, Buttons::YesNo, true) != Answer::Yes) {
    refused[request.matter] = CommandsBegun();
    return false;
  }
  refused.erase(request.matter);
  AppendToFile(RecordPath(), Fingerprint(request.matter) + "\n");
  return true;
}

bool Refuse(const std::string& japanese, const std::string& english) {
  leftOut = true;
  ShowWarning(Say(japanese, english));
  return false;
}

bool HasLeftOut() { return leftOut; }
