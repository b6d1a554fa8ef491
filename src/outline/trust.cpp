#include "outline/trust.h"

#include <algorithm>
#include <functional>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/at_start.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "settings/busy.h"
#include "settings/command.h"
#include "settings/own_files.h"
#include "settings/panels.h"

namespace {

int leftOut = 0;
size_t remarks = 0;

// What the status line says in the end, also when the rest of the command was done: a no, or what was left out.
struct News {
  std::string text;
  int command = -1;  // in which
};
News& LastNews() {
  static News news;
  return news;
}
const AtStart newsStays{[] {
  AfterEachCommand([](const Command&) {
    if (LastNews().command == CommandsBegun()) ShowStatus(LastNews().text);
  });
}};

// --- The record: a folder or an outline a line, and "!OUTLINE\tSTRANGER" for one that took his nodes into such a
// folder

std::string forNow;  // where nothing can be kept, a yes holds for this run at least

std::string RecordPath() { return SettingsFolder() + "/trusted"; }
// Read each time: another copy may have asked meanwhile.
std::string Kept() { return ReadFile(RecordPath()).value_or(""); }
std::string Record() { return "\n" + Kept() + forNow; }
std::string LineOf(const std::string& path) { return "\n" + path + "\n"; }
bool FitsLine(const std::string& path) { return !Contains(path, "\n"); }

void Trust(const std::string& path) {
  if (!FitsLine(path) || Contains("\n" + Kept(), LineOf(path))) return;
  if (!AppendToFile(RecordPath(), path + "\n").empty()) forNow += path + "\n";
}

std::string TakenInBy(const std::string& outline) { return "!" + outline + "\t"; }

// The line or, with a tab at its end, all that begin so.
void Forget(const std::string& what) {
  const auto without = [&](const std::string& lines) {
    std::string left;
    for (const std::string& line : Lines(lines)) {
      if (line != what && !(what.ends_with('\t') && line.starts_with(what))) left += line + "\n";
    }
    return left;
  };
  forNow = without(forNow);
  if (const std::string kept = Kept(), left = without(kept); left != kept) WriteFile(RecordPath(), left);
}

// --- Places

// What mail programs and browsers open lies in folders of theirs there, one thing after the other.
bool IsPassing(std::string folder) {
  static const auto& place = *new std::string(RealPath(PlaceOfTemporaryFiles()));
  if (!IsWithin(place, folder)) return false;
  while (folder != place && !IsCheckout(folder)) folder = FolderOf(folder);
  return folder == place;
}

}  // namespace

bool HoldsAllSorts(const std::string& folder) {
  const auto holds = [&](const std::string& each) { return IsWithin(folder, each); };
  return std::ranges::any_of(UserFolders(), holds) || IsPassing(folder) || FileNameOf(folder) == kMailedFolder;
}

namespace {

// Who says yes to one thing there doesn't mean all the others.
bool IsShared(const std::string& folder) {
  static const Regex kShared("/[^/]*|/(home|mnt|run|var)/[^/]*|(/run)?/media/[^/]*(/[^/]*)?|/run/user/.*");
  return kShared.MatchesWhole(folder) || IsWithin(folder, RealPath(TemplatesFolder())) || HoldsAllSorts(folder);
}

// Those that a yes to the outline can be given to, the nearest one first. A checkout is the last one.
std::vector<std::string> FoldersAround(const std::string& outline) {
  std::vector<std::string> folders;
  for (std::string folder(FolderOf(outline)); !IsShared(folder); folder = FolderOf(folder)) {
    folders.push_back(folder);
    if (IsCheckout(folder)) break;
  }
  return folders;
}

std::string ProjectOf(const std::string& outline) {
  const std::vector<std::string> folders = FoldersAround(outline);
  return folders.empty() ? outline : IsCheckout(folders.back()) ? folders.back() : folders.front();
}

// What came with this program, and what the user keeps for it. A backup is as trusted as what it is a copy of.
bool IsOwnPlace(const std::string& outline) {
  static const auto& folders = *new std::vector{RealPath(TemplatesFolder()), RealPath(ShippedDataFolder()),
                                                RealPath(ShippedDataFolder() + "/../examples")};
  const auto holds = [&](const std::string& folder) { return IsWithin(folder, outline); };
  return std::ranges::any_of(folders, holds) && !IsBackupFile(CombinePath(TemplatesFolder(), FileNameOf(outline)));
}

// A name there can be that of another file tomorrow: a yes is one to what the file held.
std::string PassingLine(const std::string& outline) {
  return outline + " " + Fingerprint(ReadFile(outline).value_or(""));
}

bool LiesInTrustedFolder(const std::string& outline) {
  const std::string record = Record();
  const auto isNoted = [&](const std::string& folder) { return FitsLine(folder) && Contains(record, LineOf(folder)); };
  return IsOwnPlace(outline) || std::ranges::any_of(FoldersAround(outline), isNoted);
}

bool IsTrustedPlace(const std::string& outline) {
  const std::string record = Record();
  const bool isNoted = FitsLine(outline) && Contains(record, LineOf(outline));
  const bool isPassing = FitsLine(outline) && Contains(record, "\n" + outline + " ");
  return isNoted || LiesInTrustedFolder(outline) || (isPassing && Contains(record, LineOf(PassingLine(outline))));
}

// Where it lies and, when that is a link, where that leads to: both have to be trusted.
std::vector<std::string> EndsOf(const std::string& outline) {
  if (outline.empty()) return {};
  const std::string place = CombinePath(RealPath(std::string(FolderOf(outline))), FileNameOf(outline));
  const std::string end = RealPath(outline);
  return end == place || IsOwnPlace(place) ? std::vector{place} : std::vector{place, end};
}

bool AreTrusted(const std::vector<std::string>& outlines) {
  return Busy::With(Reason::Batch) || std::ranges::all_of(outlines, IsTrustedPlace);
}

// In place of an outline for what another program copied, with a fingerprint behind it.
constexpr std::string_view kPasted = "/pasted/";

// The outlines that a document is made of, as far as they have files.
std::vector<std::string> SourcesOf(const DocumentFile& document) {
  std::vector<std::string> sources = EndsOf(document.origin);
  const auto add = [&](const std::string& outline) {
    for (const std::string& end : EndsOf(outline)) sources.push_back(end);
  };
  for (const std::string& line : Lines(document.origin.empty() ? "" : Record())) {
    const std::string own = TakenInBy(sources.back());
    if (line.starts_with(own)) add(line.substr(own.size()));
  }
  std::ranges::for_each(document.takenIn, add);
  return sources;
}

// One below the outline's folder is as much somebody else's as one beside it.
bool IsOtherProjects(const std::string& folder, const std::string& path) {
  std::string each(FolderOf(path));
  while (each != folder && IsWithin(folder, each) && !IsCheckout(each)) each = FolderOf(each);
  return each != folder || IsTrustedPlace(path);
}

bool IsSystems(const std::string& path) {
  static const Regex kSystem("^/(bin|boot|dev|etc|lib[^/]*|proc|sbin|sys|usr)/");
  const char* searchPath = getenv("PATH");
  const auto holds = [&](const std::string& folder) { return !folder.empty() && RealPath(folder) == FolderOf(path); };
  return kSystem.Matches(path) || std::ranges::any_of(Split(searchPath ? searchPath : "", ":"), holds);
}

// What lies among many other things is clicked on by people who don't know who has put it there. A compiler puts its
// program beside the source.
bool IsLauncher(const std::string& path, std::string_view text) {
  return IsProgramText(path, text) && !HasExtension(path, ".exe");
}

// --- The question

// In one line, with both ends of a long one.
std::string Shown(std::string_view name) {
  constexpr size_t kHalf = 50;
  const std::string line = WithoutControls(name);
  if (TextWidth(line) <= 2 * kHalf) return line;
  size_t end = line.size();
  while (TextWidth(std::string_view(line).substr(end)) < kHalf) end = PreviousChar(line, end);
  return std::string(CutToWidth(line, kHalf)) + "..." + line.substr(end);
}

std::string Question(const DocumentFile& document, const std::string& outline, const Wish& wish) {
  const std::vector<std::string> own = EndsOf(document.origin);
  const bool isTakenIn = std::ranges::find(own, outline) == own.end();
  const std::string project = ProjectOf(outline), source = Shown(FileNameOf(outline)), target = Shown(wish.target);
  const std::string name = isTakenIn ? Shown(FileNameOf(document.fileName)) : source;
  const bool isPasted = outline.starts_with(kPasted);
  const std::string place = isPasted ? Say("その項目", "them") : project == outline ? source : Shown(project);
  const bool reads = wish.deed == Deed::Read, runs = wish.deed == Deed::Run;
  const std::string_view verb = reads ? "read " : runs ? "run " : wish.isForeign ? "replace " : "write ";
  const std::string_view japanese = reads            ? " を読み込もう"
                                    : runs           ? " を実行しよう"
                                    : wish.isForeign ? " を書き換えよう"
                                                     : " に書き込もう";
  const std::string holds = isPasted ? Say("貼り付けた項目が含まれています\n", "It holds nodes that were pasted.\n")
                            : isTakenIn
                                ? Say(source + " の項目が含まれています\n", "It holds nodes of " + source + ".\n")
                                : std::string();
  return Say(
      name + " は " + target + std::string(japanese) + "としています\n" + holds + place +
          (project == outline ? " " : " の文書") + "を信頼しますか?\n信頼した文書は あなたと同じことが何でもできます",
      name + " wants to " + std::string(verb) + target + ".\n" + holds + "Trust " +
          (project == outline ? "" : "the outlines in ") + place + "?\nTrusted outlines can do whatever you can.");
}

bool AskForTrust(const DocumentFile& document, const std::string& outline, const Wish& wish) {
  if (IsTrustedPlace(outline)) return true;
  static std::unordered_map<std::string, int> refused;  // in which command
  const std::string trusted = ProjectOf(outline);
  const auto known = refused.find(trusted);
  if (known != refused.end() && (KeepsRefusals::Now() || known->second == CommandsBegun())) return false;
  const bool may =
      ShowMessageDlg(Question(document, outline, wish), MessageKind::Question, Buttons::YesNo, true) == Answer::Yes;
  if (!may) return refused[trusted] = CommandsBegun(), false;
  refused.erase(trusted);
  if (!IsPassing(std::string(FolderOf(outline)))) return Trust(trusted), true;
  forNow += outline + "\n";
  Trust(PassingLine(outline));
  return true;
}

// Its text, page and source, whoever wrote a part of it.
bool IsNamedAfter(const DocumentFile& document, const std::string& folder, const std::string& target) {
  return FolderOf(target) == folder && BaseNameOf(target) == BaseNameOf(document.fileName);
}

std::string PlaceOf(const DocumentFile& document) {
  return RealPath(std::string(FolderOf(document.origin.empty() ? document.fileName : document.origin)));
}

Wish WishOf(const DocumentFile& document, Deed deed, const std::string& target, std::string_view text) {
  const std::string folder = PlaceOf(document);
  const bool isOwn = deed != Deed::Run && IsNamedAfter(document, folder, target);
  // What the program writes for itself, in its private folder, has no name in an outline.
  const bool isPrivate = deed == Deed::Write && IsWithin(RealPath(TemporaryFolder()), target);
  Wish wish{.deed = deed,
            .folder = folder,
            .target = target,
            .isTrusted = isPrivate || (isOwn ? AreTrusted(EndsOf(document.origin)) : IsTrusted(document))};
  if (wish.isTrusted && FolderOf(target) == folder) return wish;  // beside the outline, as nearly all
  for (const std::string& own : {SettingsFolder(), TemplatesFolder(), ShippedDataFolder()}) {
    if (deed == Deed::Run || !IsWithin(RealPath(own), target)) continue;
    wish.isObeyed = true;
    wish.isPrograms = !IsWithin(RealPath(own), folder);
  }
  if (wish.isTrusted || deed == Deed::Run) return wish;
  wish.isShared = IsShared(folder);
  wish.isObeyed = wish.isObeyed || IsSystems(target);
  if (deed == Deed::Read) return wish;
  wish.isObeyed = wish.isObeyed || (wish.isShared && IsLauncher(target, text));
  wish.isOthers = IsOtherProjects(folder, target);
  wish.isForeign = FileExists(target) && !HasWritten(document, target) && !IsAgreed(target);
  return wish;
}

bool May(const DocumentFile& document, Deed deed, const std::string& target, bool* wasAsked = nullptr,
         std::string_view text = {}) {
  if (Busy::With(Reason::Reading)) return false;
  const Wish wish = WishOf(document, deed, target, text);
  const Verdict verdict = Judge(wish);
  if (verdict == Verdict::Yes) return true;
  if (verdict == Verdict::Never) {
    LeaveOut(target + " には書き込めません QZ のﾌｫﾙﾀﾞです", target + " can't be written: the folder belongs to QZ");
    return false;
  }
  const auto isAllowed = [&](const std::string& outline) { return AskForTrust(document, outline, wish); };
  const bool may = std::ranges::all_of(SourcesOf(document), isAllowed);
  if (wasAsked) *wasAsked = may;
  leftOut += !may;
  if (!may) SayRefused(deed, target);
  return may;
}

}  // namespace

bool IsCheckout(const std::string& folder) { return FileExists(folder + "/.git") || FolderExists(folder + "/.git"); }

Verdict Judge(const Wish& wish) {
  if (wish.deed == Deed::Write && wish.isPrograms) return Verdict::Never;
  if (wish.isTrusted) return Verdict::Yes;
  if (wish.deed == Deed::Run || wish.isObeyed) return Verdict::Ask;
  const bool isInFolder = wish.isShared ? FolderOf(wish.target) == wish.folder : IsWithin(wish.folder, wish.target);
  if (!isInFolder || Contains(wish.target, "/.")) return Verdict::Ask;
  return wish.deed == Deed::Write && (wish.isForeign || wish.isOthers) ? Verdict::Ask : Verdict::Yes;
}

bool IsTrusted(const DocumentFile& document) { return AreTrusted(SourcesOf(document)); }

bool MayRead(const DocumentFile& document, const std::string& file) {
  return May(document, Deed::Read, RealPath(file));
}
std::optional<std::string> ReadFor(const DocumentFile& document, const std::string& file) {
  if (!FileExists(file) || !MayRead(document, file)) return std::nullopt;
  std::optional<std::string> bytes = ReadFile(file);
  if (bytes) return bytes;
  Busy::With(Reason::Batch) ? LeaveOut(file + " を読み込めません", "Can't read " + file) : SayRefused(Deed::Read, file);
  return std::nullopt;
}
bool MayRun(const DocumentFile& document, std::string_view command) {
  return May(document, Deed::Run, std::string(Trim(command)));
}
bool OpenFor(const DocumentFile& document, const std::string& file) {
  const bool isMailed = FileNameOf(FolderOf(file)) == kMailedFolder;  // into the user's outline, but not by him
  const DocumentFile own{.fileName = file, .origin = file};
  return (!IsProgram(file) || MayRun(isMailed ? own : document, FileNameOf(file))) && OpenWithDesktop(file);
}
bool MayWrite(const DocumentFile& document, const std::string& file, bool* wasAsked, std::string_view text) {
  return May(document, Deed::Write, RealPath(file), wasAsked, text);
}

bool MayFill(const DocumentFile& document, const std::string& folder, std::string_view source) {
  static const Regex kMade(R"(.*\.(a|class|dll|exe|o|obj|out|ppu|res|swf|tmp))", Case::Ignore);
  if (IsTrusted(document)) return true;
  for (const std::string& link : LinksIn(folder, !IsShared(RealPath(folder)))) {
    const std::string_view name = FileNameOf(link);
    const bool isMade = source.empty() || name == BaseNameOf(source) || kMade.MatchesWhole(name);
    if (isMade && !MayWrite(document, link)) return false;
  }
  return true;
}

const DocumentFile* StrangerBehind(const std::string& file) {
  const std::string path = RealPath(file);
  for (const DocumentFile& document : Documents) {
    if (IsTrusted(document)) continue;
    const std::string folder = PlaceOf(document);
    const bool cameAlong = !AreTrusted(EndsOf(document.origin)) &&
                           (IsShared(folder) ? IsNamedAfter(document, folder, path) : IsWithin(folder, path));
    if (cameAlong || HasWritten(document, path)) return &document;
  }
  return nullptr;
}

void LeaveOut(const std::string& japanese, const std::string& english) {
  if (Busy::With(Reason::Reading)) return;
  ++leftOut;
  ShowMessageLang(japanese, english);
}
void LeaveOutFile(const std::string& file) { LeaveOut(file + " が見つかりません", file + " is not found"); }
int LeftOut() { return Busy::With(Reason::Batch) ? static_cast<int>(Script().log.size() - remarks) : leftOut; }
void Remark(const std::string& text) {
  ShowWarning(text);
  ++remarks;
}

void SayBesides(const std::string& text) {
  if (text.empty()) return;
  if (Busy::With(Reason::Batch)) return Remark(text);
  LastNews() = {text, CommandsBegun()};
  ShowStatus(text);
}

void SayRefused(Deed deed, const std::string& target) {
  const std::string what = deed == Deed::Read  ? Say("読み込んでいません: ", "Not read: ")
                           : deed == Deed::Run ? Say("実行していません: ", "Not run: ")
                                               : Say("書き込んでいません: ", "Not written: ");
  LastNews() = {what + Shown(target), CommandsBegun()};
  ShowStatus(LastNews().text);
}

void PassTrust(const DocumentFile& writer, const std::string& outline) {
  if (Busy::With(Reason::Batch)) return;  // which is trusted for once
  const std::string path = RealPath(outline);
  const std::vector<std::string> strangers = StrangersIn(writer);
  Forget(TakenInBy(path));
  if (strangers.empty()) {
    if (!LiesInTrustedFolder(path)) Trust(path);
    return;
  }
  Forget(path);
  if (!LiesInTrustedFolder(path)) return;
  for (const std::string& stranger : strangers) Trust(TakenInBy(path) + stranger);
}

void NoteTakenIn(DocumentFile& document, const std::string& outline) {
  const std::vector<std::string> known = SourcesOf(document), added = EndsOf(outline);
  const auto isKnown = [&](const std::string& end) { return std::ranges::find(known, end) != known.end(); };
  if (!AreTrusted(added) && !std::ranges::all_of(added, isKnown)) document.takenIn.push_back(outline);
}

std::vector<std::string> StrangersIn(const DocumentFile& document) {
  std::vector<std::string> strangers = SourcesOf(document);
  std::erase_if(strangers, IsTrustedPlace);
  return strangers;
}

// Wherever it stands: a comma, a tab or a bar can end the title before it. Programs have such names, too, "_path = a;":
// no row that wants anything begins so. One that is there already was listed where a comma follows: "_path, b".
static bool NamesOwnRow(std::string_view text, const Node* row = nullptr) {
  static const Regex kName("_[A-Za-z][A-Za-z0-9_]*"), kCode(R"(^(\.|[ \t]*([;=,)}+<>?[]|]|\([^)io])))");
  for (RegexMatch name = kName.Find(text); name; name = kName.Find(text, name.End())) {
    const bool isWithin = name.start > 0 && (IsPartOfName(text[name.start - 1]) || text[name.start - 1] == '.');
    const std::string word = LowerCase(name.In(text));
    if (isWithin || (row ? word != LowerCase(row->rec.name) : !IsOwnRow.Holds(word))) continue;
    const std::string_view behind = text.substr(name.End());
    const bool isListed = row && TrimLeft(behind).starts_with(',');
    if (isListed || !kCode.Matches(behind.substr(0, std::min<size_t>(behind.find('\n'), 20)))) return true;
  }
  return false;
}

// Takes note of a text with rows that want something.
static void NoteWants(DocumentFile& document, std::string_view text, const TextOrigins& strangers) {
  if (!strangers) NoteTakenIn(document, std::string(kPasted) + Fingerprint(text));
  for (const std::string& outline : strangers.value_or(std::vector<std::string>())) NoteTakenIn(document, outline);
}

void NoteWordsTakenIn(DocumentFile& document, std::string_view words, const TextOrigins& strangers) {
  if (NamesOwnRow(words)) NoteWants(document, words, strangers);
}

void NoteTextTakenIn(DocumentFile& document, std::string_view text, const TextOrigins& strangers) {
  static const Regex kWants(R"(^[ \t]*[_./\\]|( // |%% ).*([/\\]|\.\w))");
  if (strangers || kWants.Matches(text) || NamesOwnRow(text)) NoteWants(document, text, strangers);
}

// --- Rows that are made of what was pasted into a line

namespace {

struct TypedTexts {
  std::vector<std::pair<std::string, TextOrigins>> list;
  std::unordered_set<uint64_t> rows;  // that wanted something before
};
TypedTexts& Typed() {
  static TypedTexts texts;
  return texts;
}

// A text or a remark without a type wants nothing.
bool WantsSomething(const Node* row) {
  if (row->text.empty() || !row->rec.name.starts_with('_') || !IsOwnRow(row)) return false;
  const std::string head = HeadOfText(row->text);
  return head.empty() ? IsDirectiveNode(row) : head != kPlainText;
}

void ForWantingRows(const std::function<void(Document& document, const Node* row, uint64_t hash)>& function) {
  for (Document& document : Documents) {
    for (const Node* row = document.tree.Root(); row; row = row->Next()) {
      if (WantsSomething(row)) function(document, row, HashOf(row->title + row->text));
    }
  }
}

}  // namespace

void NoteTyped(std::string_view text, const TextOrigins& strangers) {
  static const Regex kName("(^|[^A-Za-z0-9_.])_[A-Za-z]"), kListed("(^|[^A-Za-z0-9_.])_[A-Za-z0-9_]+[ \t]*,");
  if (!kName.Matches(text)) return;
  auto& [texts, rows] = Typed();
  if (texts.empty()) ForWantingRows([&](const Document&, const Node*, uint64_t hash) { rows.insert(hash); });
  // Nobody judged a name before a comma when it came into the user's outline.
  const bool isJudged = strangers && (!strangers->empty() || !kListed.Matches(text));
  texts.emplace_back(text, isJudged ? strangers : std::nullopt);
}

void JudgeRows() {
  if (Typed().list.empty()) return;
  ForWantingRows([](Document& document, const Node* row, uint64_t hash) {
    if (Typed().rows.contains(hash) || !document.Modified()) return;
    for (const auto& [text, strangers] : Typed().list) {
      if (NamesOwnRow(text, row)) NoteWants(document, text, strangers);
    }
  });
}

void ForgetTyped() { Typed() = {}; }
