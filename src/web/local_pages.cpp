// What pages on the disk may do. They can be a stranger's, and their scripts run: what such a page may load it can
// read, the points of a picture and the rules of a sheet included, and each address that it loads can tell of that.
#include <algorithm>
#include <deque>
#include <optional>
#include <set>
#include <unordered_map>

#include "base/at_start.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/browser.h"
#include "platform/browser_engine.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/command.h"

namespace {

// Where a file lies for a page. Each place holds those before it.
enum class Place : uint8_t { Site, Namesake, Beside, Disk };
enum class Web : uint8_t { All, Written, Asked };  // what stands in the page letter by letter, at once or after a yes

struct Rights {
  Place looks, scripts, frames;  // pictures, sheets, fonts, sounds and films are looks
  Web web;
};
constexpr Rights kWrittenByUser{Place::Disk, Place::Site, Place::Site, Web::All},
    kBesideHisOutline{Place::Disk, Place::Beside, Place::Site, Web::Written},
    kAnybodys{Place::Beside, Place::Namesake, Place::Site, Web::Asked};

struct LocalPage {
  Rights rights = kBesideHisOutline;
  std::string site = {};              // a folder or, where nothing came with it, the page itself
  std::set<std::string> asked = {};   // the servers that the user was asked about
  std::set<std::string> sheets = {};  // on the disk, that it loaded
};

// By their real names.
std::unordered_map<std::string, LocalPage>& Pages() {
  static std::unordered_map<std::string, LocalPage> pages;
  return pages;
}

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

// Scripts and sheets there are called as their server did, or "app.js.download".
bool WasSavedWith(const std::string& page, const std::string& file) {
  const std::string folder = SavedWith(page);
  return folder != page && IsWithin(folder, RealPath(file));
}

std::vector<DocumentFile> OutlinesIn(const std::string& folder) {
  std::vector<DocumentFile> outlines;
  for (const FolderEntry& each : ListFolder(folder)) {
    const std::string outline = CombinePath(folder, each.name);
    if (HasExtension(outline, ".pat")) outlines.push_back({.fileName = outline, .origin = outline});
  }
  return outlines;
}

// An open outline, or one beside the page or above it. What was changed since is nobody's.
std::optional<DocumentFile> WriterOf(const std::string& page) {
  if (!IsGenerated(page)) return std::nullopt;
  const auto wrote = [&](const DocumentFile& each) { return HasWritten(each, page); };
  if (const auto open = std::ranges::find_if(Documents, wrote); open != Documents.end()) return *open;
  for (std::string folder(FolderOf(page));; folder = FolderOf(folder)) {
    const std::vector<DocumentFile> outlines = OutlinesIn(folder);
    if (const auto writer = std::ranges::find_if(outlines, wrote); writer != outlines.end()) return *writer;
    if (folder.size() <= 1) return std::nullopt;
  }
}

// Whose it is. The pages of an outline share the scripts of its folder, and so do those of a folder. Where other things
// lie, too, one that no outline of the user's wrote has what came with it, and asks before it loads from the web.
LocalPage WhoseIs(const std::string& name) {
  const std::optional<DocumentFile> writer = WriterOf(name);
  const std::string folder(FolderOf(name)), home(FolderOf(writer ? writer->fileName : name));
  const std::string site = IsWithin(home, folder) ? home : folder;
  if (writer && IsTrusted(*writer) && !HoldsStrangeRows(name)) return {kWrittenByUser, RealPath(site)};
  const bool isMixed = HoldsAllSorts(RealPath(site));
  const bool isUsers = !writer && std::ranges::any_of(OutlinesIn(folder), IsTrusted);
  LocalPage page{isUsers ? kBesideHisOutline : kAnybodys, RealPath(isMixed ? SavedWith(name) : site)};
  if (isMixed) page.rights.web = Web::Asked;
  return page;
}

// One that another page of its site leads to stays in that site. It may know what that one has seen, or it itself.
void Enter(const std::string& name, const std::string& from) {
  LocalPage page = WhoseIs(name), &known = Pages()[RealPath(name)], &before = Pages()[RealPath(from)];
  if (page.rights.web == Web::Written) page.rights.web = std::max({Web::Written, known.rights.web, before.rights.web});
  const bool isMixed = HoldsAllSorts(before.site) || HoldsAllSorts(RealPath(std::string(FolderOf(name))));
  if (IsWithin(before.site, page.site) && !isMixed) page.site = before.site;
  page.asked = known.asked;
  known = page;
}

// A script could read any other kind of file as data: the first word of one that is no script stands in the message
// about its error. Data itself no page gets, as in any browser. A picture or film is one in a frame, too.
struct KindRule {
  PageFile kind;
  Place Rights::*last;
  std::string_view endings = {};  // or any
};
constexpr KindRule kKinds[] = {
    {PageFile::Picture, &Rights::looks},
    {PageFile::Sheet, &Rights::looks, " .css .xsl .xslt "},
    {PageFile::Script, &Rights::scripts, " .js .mjs "},
    {PageFile::Frame, &Rights::frames, " .html .htm .xhtml .shtml .svg .pdf "},
    {PageFile::Frame, &Rights::looks,
     " .png .jpg .jpeg .gif .webp .bmp .webm .mp4 .m4v .ogv .ogg .mp3 .m4a .wav .flac "},
};

// The program itself embeds drawings. There they are pages, whose scripts would run: what could lead to one is none.
bool IsStillDrawing(const std::string& file) {
  static const Regex kMoves(
      R"([<:](script|iframe|object|embed)|[ \t\r\n]on[a-z]+[ \t\r\n]*=|javascript|data:(image/svg|text|application)|)"
      R"(\.[a-z]+#|&#|<!entity|xml-stylesheet|\x00|\x1B)",
      Case::Ignore);
  const std::optional<std::string> drawing = HasExtension(file, ".svg") ? ReadFile(file) : std::nullopt;
  return drawing && !kMoves.Matches(*drawing);
}

Place PlaceOf(const std::string& file, const std::string& page, const std::string& site) {
  if (IsWithin(site, file)) return Place::Site;
  if (FolderOf(file) != FolderOf(page)) return Place::Disk;
  return BaseNameOf(file) == BaseNameOf(page) ? Place::Namesake : Place::Beside;
}

// --- Questions

// Each yes is kept, by a fingerprint of the page and the place that it may have.
std::string AnswersPath() { return SettingsFolder() + "/pages"; }
std::string WishOf(const std::string& page, const std::string& place) { return Fingerprint(page + "\n" + place); }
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

// The answer is no for now, and "next" follows a yes. One question comes after the other, as a page wants many things.
bool MayHave(const std::string& page, const std::string& place, const std::string& deed,
             const std::function<void()>& next) {
  static std::deque<std::function<void()>> questions;
  const std::string wish = WishOf(page, place);
  if (IsAllowed(wish)) return true;
  questions.push_back([=] {
    if (Ask(wish, WithoutControls(page) + deed + Say("\n許可しますか?", "\nAllow it?"))) next();
  });
  if (questions.size() > 1) return false;
  ui::Post([] {
    for (; !questions.empty(); questions.pop_front()) questions.front()();
  });
  return false;
}

bool MayLoadFromWeb(LocalPage& page, const PageWish& wish) {
  if (page.rights.web == Web::All) return true;
  if (wish.kind == PageFile::Data || !IsUrl(wish.target)) return false;
  if (!wish.isWrittenIn(wish.page) && std::ranges::none_of(page.sheets, wish.isWrittenIn)) return false;
  if (page.rights.web == Web::Written) return true;
  const std::string server(GetSiteRootUrl(wish.target)), place = "from " + server;
  if (IsAllowed(WishOf(wish.page, place))) return true;
  const std::string deed = Say(" が " + server + " から読み込もうとしています", " wants to load from " + server + ".");
  return page.asked.insert(server).second && MayHave(wish.page, place, deed, wish.again);
}

bool MayLoad(const PageWish& wish) {
  const std::string name = RealPath(wish.page);
  const auto known = Pages().find(name);
  if (known == Pages().end()) return false;
  LocalPage& page = known->second;
  const bool isFile = IsAbsolutePath(wish.target), isFrame = wish.kind == PageFile::Frame;
  const std::string extension = LowerCase(ExtensionOf(wish.target));
  const Place place = isFile ? PlaceOf(RealPath(wish.target), name, page.site) : Place::Site;
  // A frame has the rights of the page around it, and its scripts see that.
  const bool mayRun =
      isFrame && isFile && HasWord(" .htm .html .shtml .svg .xhtml ", extension) && !IsStillDrawing(wish.target);
  if (mayRun && WhoseIs(wish.target).rights.web == Web::Asked) page.rights.web = Web::Asked;
  // With two addresses it could tell all that it sees.
  if (page.rights.web == Web::Written && (isFrame || place == Place::Disk)) page.rights.web = Web::Asked;
  if (!isFile) return MayLoadFromWeb(page, wish);
  const auto allows = [&](const KindRule& rule) {
    return rule.kind == wish.kind && place <= page.rights.*rule.last &&
           (rule.endings.empty() || HasWord(rule.endings, extension) || (!isFrame && WasSavedWith(name, wish.target)));
  };
  const bool may =
      std::ranges::any_of(kKinds, allows) || (isFrame && place <= page.rights.looks && IsStillDrawing(wish.target));
  if (may && wish.kind == PageFile::Sheet) page.sheets.insert(wish.target);
  return may;
}

bool MayOpen(const std::string& name, const std::string& url, bool isClick, const std::function<void()>& open) {
  const std::string site(GetSiteRootUrl(name)), page = site.empty() ? name : site;
  // A program does what the address says, whoever clicks it.
  if (isClick && site.empty() && (IsUrl(url) || url.starts_with("mailto:"))) return true;
  const std::string server(GetSiteRootUrl(url)), shown = WithoutControls(CutToWidth(url, 100));
  return MayHave(page, server.empty() ? url : server,
                 Say(" が " + shown + " を開こうとしています", " wants to open " + shown + "."), open);
}

const AtStart rules{[] { LocalPages() = {Enter, MayLoad, MayOpen}; }};

}  // namespace
