// What pages may do that can be a stranger's: the scripts in them run.
#include <algorithm>
#include <optional>
#include <unordered_map>

#include "base/at_start.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/browser.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/command.h"

namespace {

// What a browser saved with a page, as it calls the folder in its user's language. Nothing lies below the page itself.
std::string SavedWith(const std::string& page) {
  constexpr std::string_view kEndings[] = {"_files",     ".files",     "-Dateien",   "_fichiers", "_archivos", "_file",
                                           "_bestanden", "_arquivos",  "_ficheiros", "_pliki",    "_soubory",  "-filer",
                                           "_filer",     "-tiedostot", "_dosyalar",  "_elemei"};
  const std::string name(WithoutExtension(page));
  for (const std::string_view ending : kEndings) {
    const std::string folder = name + std::string(ending);
    if (FolderExists(folder) && !IsLink(folder)) return folder;
  }
  return page;
}

// The open outline or one beside the page. What was changed since is nobody's.
std::optional<DocumentFile> WriterOf(const std::string& page) {
  if (!IsGenerated(page)) return std::nullopt;
  if (HasWritten(MainDocument(), page)) return MainDocument();
  const std::string folder(FolderOf(page));
  for (const FolderEntry& each : ListFolder(folder)) {
    const std::string outline = CombinePath(folder, each.name);
    const DocumentFile beside{.fileName = outline, .origin = outline};
    if (HasExtension(outline, ".pat") && HasWritten(beside, page)) return beside;
  }
  return std::nullopt;
}

// The pages of an outline share the pictures and scripts of its folder, and so do those of a folder. Where other things
// lie, too, the page of a stranger has what came with it.
std::string SiteOf(const std::string& page) {
  const std::optional<DocumentFile> writer = WriterOf(page);
  const std::string folder(FolderOf(page)), home(FolderOf(writer ? writer->fileName : page));
  const std::string site = IsWithin(home, folder) ? home : folder;
  return (writer && IsTrusted(*writer)) || !HoldsAllSorts(RealPath(site)) ? site : SavedWith(page);
}

// Each yes is kept, by a fingerprint of the page and the place that it may open.
std::string AnswersPath() { return SettingsFolder() + "/pages"; }
bool IsAllowed(const std::string& wish) {
  return Contains("\n" + ReadFile(AnswersPath()).value_or(""), "\n" + wish + "\n");
}

// A no holds until the user's command has ended. Nobody reads the fortieth question before he answers it.
bool Ask(const std::string& wish, const std::string& question) {
  static std::unordered_map<std::string, int> refused;  // in which command
  constexpr int kPatience = 5;
  const int now = CommandsBegun();
  if (IsAllowed(wish)) return true;
  if (const auto known = refused.find(wish); known != refused.end() && known->second == now) return false;
  const auto refusals = std::ranges::count(refused, now, [](const auto& entry) { return entry.second; });
  if (refusals == kPatience) ShowMessageLang("残りの要求は省きました", "All further requests are left out");
  const bool may =
      refusals < kPatience && ShowMessageDlg(question, MessageKind::Question, Buttons::YesNo, true) == Answer::Yes;
  may ? void(AppendToFile(AnswersPath(), wish + "\n")) : void(refused[wish] = now);
  return may;
}

bool MayOpen(const std::string& name, const std::string& url, bool isClick, const std::function<void()>& open) {
  const std::string site(GetSiteRootUrl(name)), page = site.empty() ? name : site;
  if (isClick && site.empty()) return true;
  std::string place(GetSiteRootUrl(url));
  if (place.empty()) place = url;
  const std::string wish = Fingerprint(page + "\n" + place), shown = WithoutControls(CutToWidth(url, 100));
  if (IsAllowed(wish)) return true;
  ui::Post([=] {
    const std::string name = WithoutControls(page);
    const std::string question = Say(name + " が " + shown + " を開こうとしています\n許可しますか?",
                                     name + " wants to open " + shown + ".\nAllow it?");
    if (Ask(wish, question)) open();
  });
  return false;
}

const AtStart rules{[] { LocalPages() = {SiteOf, MayOpen}; }};

}  // namespace
