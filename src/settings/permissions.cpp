#include "settings/permissions.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "base/command_text.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "settings/busy.h"
#include "settings/command.h"
#include "settings/written_files.h"

namespace {

bool leftOut = false;

std::string RecordPath() { return SettingsFolder() + "/allowed"; }

// On the disks of other systems every file may be run.
bool IsProgram(const std::string& file) {
  constexpr std::string_view kPrograms =
      " .appimage .bat .cmd .com .desktop .exe .hta .jar .jnlp .lnk .msi .pif .run .scr .url .wsf ";
  if (HasWord(kPrograms, LowerCase(ExtensionOf(file)))) return true;
  const std::string start = ReadPiece(file, 0, 4);
  return FindProgram(file) && (start.starts_with("#!") || start.starts_with("MZ") ||
                               start ==
                                   "\x7f"
                                   "ELF");
}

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
  // Nobody reads the fortieth question before he answers it.
  constexpr int kPatience = 5;
  const auto refusals = std::ranges::count(refused, CommandsBegun(), [](const auto& entry) { return entry.second; });
  if (refusals >= kPatience) {
    refused[request.matter] = CommandsBegun();
    if (refusals == kPatience) ShowMessageLang("残りの要求は省きました", "All further requests are left out");
    return false;
  }
  const std::string question = Say(request.japanese, request.english);
  if (ShowMessageDlg(question, MessageKind::Question, Buttons::YesNo, true) != Answer::Yes) {
    refused[request.matter] = CommandsBegun();
    return false;
  }
  refused.erase(request.matter);
  Allow(request);
  return true;
}

void Allow(const Request& request) {
  if (!IsAllowed(request)) AppendToFile(RecordPath(), Fingerprint(request.matter) + "\n");
}

bool Refuse(const std::string& japanese, const std::string& english) {
  leftOut = true;
  ShowWarning(Say(japanese, english));
  return false;
}

bool HasLeftOut() { return leftOut; }

bool OpenOutside(const std::string& file) {
  if (!IsProgram(file)) return OpenWithDesktop(file);
  const bool may = MayDo({.matter = "open\n" + RealPath(file) + "\n" + ReadFile(file).value_or(""),
                          .subject = file,
                          .japanese = file + " はﾌﾟﾛｸﾞﾗﾑです\n実行しますか?",
                          .english = file + " is a program.\nRun it?"});
  return may && OpenWithDesktop(file);
}

bool MayPassOptions(const std::string& options) {
  static const Regex kPlain(
      "-(O[0-3sgz]?|g[0-9]?|ggdb[0-9]?|W[a-z0-9=+-]*|f[A-Za-z0-9-]+|m[a-z0-9=.-]+|std=[a-z0-9+]+|ansi|pedantic|"
      "pedantic-errors|pthread|[DU][A-Za-z0-9_]+(=[A-Za-z0-9_.\"-]*)?|[IL][A-Za-z0-9_.-]*|l[A-Za-z0-9_+.-]+|[csvwx]|"
      "static|Xlint[a-z:,-]*|nowarn|deprecation|encoding|source|target|release|unsafe|debug|optimize|checked|"
      "(target|r|reference|pkg|main|langversion|define|warn):[A-Za-z0-9_.,+-]+|author|version|private|public|protected|"
      "package|charset|docencoding|quiet|notree|noindex|use)|[A-Za-z0-9][A-Za-z0-9_.-]*");
  static const Regex kTelling("plugin|wrapper|specs|load");
  const std::vector<std::string> words = SplitCommand(options);
  const auto isPlain = [](const std::string& word) { return kPlain.MatchesWhole(word) && !kTelling.Matches(word); };
  if (std::ranges::all_of(words, isPlain)) return true;
  std::string matter = "compile";  // a "-g" more or less is no reason to ask again
  for (const std::string& word : words) {
    if (!word.starts_with('-') || !isPlain(word)) matter += "\n" + word;
  }
  return MayDo({.matter = matter,
                .subject = options,
                .japanese = "文書がｺﾝﾊﾟｲﾗにｵﾌﾟｼｮﾝ " + options + " を渡そうとしています\n許可しますか?",
                .english = "The document wants the compiler to have the options " + options + ".\nAllow it?"});
}
