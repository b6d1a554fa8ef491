#include "document/backups.h"

#include <algorithm>
#include <array>
#include <deque>
#include <iterator>
#include <map>
#include <mutex>
#include <optional>
#include <unordered_map>
#include <utility>

#include "base/at_start.h"
#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/data_file.h"
#include "document/file_questions.h"
#include "document/open.h"
#include "document/revision_header.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/toolkit.h"
#include "platform/tree_view.h"
#include "platform/worker.h"
#include "settings/app_info.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/settings_store.h"

namespace {

int editEvents = 0;  // since the last backup

struct Copy {
  std::string file, text;
  CopyOrigin origin;
  std::optional<uint64_t> changes;  // before a regular one, which takes nothing from anybody; 0 within a command
  std::string records = {};         // what rows still await: who was typing goes on after a crash
};
struct Failure {
  std::string file, error;
};
std::mutex writing, queueing;  // nobody who changes a tree waits for the disk
std::deque<Copy> waiting;
std::map<std::string, uint64_t> regular;  // the files whose last copy was such a one: the changes before it
bool isOurs = false;                      // the backup: this run wrote it or brought it back

// The next start offers it as that of another copy.
bool LeaveToNextStart(const std::string& backup) {
  for (int other = kMostBackups; other > 0; --other) {
    const std::string free = AutoBackupPath(other);
    if (FileExists(free) && !IsOld(free)) continue;
    PutAside(free);  // it may have been declined
    RenameFile(backup + ".file", free + ".file");
    DeleteFile(GetDataFileName(free));  // there may be no other
    RenameFile(GetDataFileName(backup), GetDataFileName(free));
    return RenameFile(backup, free);
  }
  return false;
}

// What a command took away outlives the copies after it, and so does the work of a run that crashed.
void MakeRoom(const std::string& file) {
  if (file == AutoBackupPath() && !std::exchange(isOurs, true) && IsLeftBehind(file) && LeaveToNextStart(file)) return;
  if (!regular.contains(file)) PutAside(file);
}

std::optional<Copy> NextWaiting() {
  const std::lock_guard lock(queueing);
  if (waiting.empty()) return std::nullopt;
  Copy copy = std::move(waiting.front());
  waiting.pop_front();
  return copy;
}

bool IsWritten(const std::string& file, uint64_t changes) {
  const std::unique_lock lock(writing, std::try_to_lock);  // while the disk is busy, nobody waits to learn that
  if (!lock || changes == 0) return false;
  const auto last = regular.find(file);
  return last != regular.end() && last->second == changes && FileExists(file);
}

std::vector<Failure> WriteWaiting() {
  const std::lock_guard lock(writing);
  std::vector<Failure> failures;
  while (const std::optional<Copy> copy = NextWaiting()) {
    const std::string bytes = TextToFile(copy->text);
    const bool isNew = !FileExists(copy->file);
    if (copy->changes || ReadFile(copy->file) != bytes) {
      MakeRoom(copy->file);
      if (const std::string error = WriteFile(copy->file, bytes, copy->origin.fileName); !error.empty()) {
        failures.push_back({copy->file, error});
        continue;
      }
      if (!IsLeftBehind(copy->file)) MakeNewerThan(SettingsFile(), copy->file);  // the clock was set back since
      if (isNew) ui::Post([file = copy->file] { AppendLogEntry("created file (" + file + ")"); });
    }
    NoteOrigin(copy->file, bytes, copy->origin);
    WriteDataFile(copy->file, copy->records);
    regular.erase(copy->file);
    if (copy->changes) regular[copy->file] = *copy->changes;
  }
  return failures;
}

void Tell(const std::vector<Failure>& failures) {
  static bool failed = false;  // said once, not every five minutes
  if (!std::exchange(failed, !failures.empty()) && failed) ConfirmWritten(failures[0].file, failures[0].error);
}

// The user goes on working meanwhile.
void WriteInBackground(Copy copy) {
  {
    const std::lock_guard lock(queueing);
    waiting.push_back(std::move(copy));
  }
  WorkerRun::InBackground([](WorkerRun&) { ui::Post([failures = WriteWaiting()] { Tell(failures); }); });
}

struct Watched {
  std::unordered_map<const Node*, std::string> reworded;  // the lines of these rows as the step found them
  std::optional<std::string> before;                      // all of the outline as it was then, from the first move on
  bool isKept = false;                                    // by a copy of that
  std::string lastCopy;
};
std::array<Watched, std::tuple_size_v<decltype(Documents)>> watched;
int steps = 0;  // commands run others, and ask questions
uint64_t changesBefore = 0;

Watched& WatchedOf(const Document& document) { return watched[static_cast<size_t>(&document - Documents.data())]; }

uint64_t AllChanges() {
  return Documents[0].tree.Changes() + Documents[1].tree.Changes() + Documents[2].tree.Changes();
}

void BeginNext() {
  Tree::EndStep();
  for (Watched& each : watched) each.reworded.clear(), each.before.reset(), each.isKept = false;
  changesBefore = AllChanges();
}

const std::string& TextBeforeStep(const Document& document) {
  auto& [reworded, text, isKept, lastCopy] = WatchedOf(document);
  if (text) return *text;
  text.emplace();
  for (const Node* node = document.tree.Root(); node; node = node->Next()) {
    if (node->IsNew()) continue;
    const auto former = reworded.find(node);
    former == reworded.end() ? AppendNodeLine(*text, node, node->Level()) : void(text->append(former->second));
  }
  return *text;
}

// They matter where a program is being typed. Once the step has changed something, the tree has others.
std::string RecordsBeforeStep(const Document& document) {
  const Watched& own = WatchedOf(document);
  if (!option::UseDataFile || own.before || !own.reworded.empty()) return {};
  const auto isAwaiting = [](const Node* node) { return node->awaits != Awaits::Nothing; };
  return FindBelow(document.tree.Root(), isAwaiting) ? DataFileBytes(document.tree) : std::string();
}

// A typed title is no reason to write down 100,000 others. Where a tenth of them changes, all are written at once.
void KeepLine(const Node* row) {
  Watched& own = WatchedOf(DocumentOf(row));
  if (own.before) return;
  if (own.reworded.size() * 10 > row->Owner().Count()) return void(TextBeforeStep(DocumentOf(row)));
  const auto [line, isFirst] = own.reworded.try_emplace(row);
  if (isFirst) AppendNodeLine(line->second, row, row->Level());
}

// Beside the document, which stays as it is.
void WriteCopy(const std::string& file) {
  const Document& document = MainDocument();
  CommitNodeTextEdit();
  if (steps == 0) BeginNext();
  const uint64_t changes = steps == 0 ? document.tree.Changes() : 0;
  if (HoldsHeaderAlone(document) || IsWritten(file, changes)) return;
  std::string records = RecordsBeforeStep(document);
  WriteInBackground({file, TextBeforeStep(document), OriginOf(document), changes, std::move(records)});
}

std::string LossBackupPath(const Document& document) {
  if (&document == &MainDocument()) return AutoBackupPath();
  return ChangeExtension(AutoBackupPath(), &document == &WorkDocument() ? "_Tree2.pat" : "_Tree3.pat");
}

// What was written before the outline got its name is known by the row that makes it secret.
bool IsCopyOf(const std::string& copy, const std::string& outline) {
  const std::string bytes = ReadFile(copy).value_or("");
  const std::optional<CopyOrigin> origin = OriginOf(copy, bytes);
  if (!origin || RealPath(origin->fileName) == RealPath(outline)) return origin.has_value();
  const bool hadName = FileNameOf(origin->fileName) != kNewFileName;  // another one's disk may be unplugged
  return !FileExists(origin->fileName) &&
         (origin->madeFrom == outline || (!hadName && SplitAt(bytes, "\n").after.starts_with("\t_secret ")));
}

void KeepCopy(const Document& document) {
  Watched& own = WatchedOf(document);
  if (std::exchange(own.isKept, true)) return;
  std::string records = RecordsBeforeStep(document);
  own.lastCopy = TextBeforeStep(document);
  WriteInBackground({LossBackupPath(document), own.lastCopy, OriginOf(document), std::nullopt, std::move(records)});
}

bool IsKept(const Tree& tree) {
  const Document& document = DocumentOf(tree);
  const bool isOfMoment = Busy::With(Reason::Loading) || Busy::With(Reason::Reading);
  return &document.tree == &tree && PaneOf(document).view && option::AutoBackUp && !isOfMoment;
}

void BeginStep() {
  CommitNodeTextEdit();
  if (steps++ == 0) BeginNext();
}
void EndStep() {
  CommitNodeTextEdit();  // a command may have changed the text in the panel
  if (AllChanges() != changesBefore) JudgeRows();
  if (--steps > 0) return;
  BeginNext();
  const auto isTyped = [](const Document& document) {
    return PaneOf(document).view && PaneOf(document).view->IsEditing();
  };
  if (std::ranges::none_of(Documents, isTyped)) ForgetTyped();
}

const AtStart watches{[] {
  BeforeRewording = [](const Node* row) {
    if (IsKept(row->Owner())) KeepLine(row);
  };
  BeforeMoving = [](Tree& tree) {
    if (IsKept(tree)) TextBeforeStep(DocumentOf(tree));
  };
  BeforeLoss = [](Tree& tree) {
    if (IsKept(tree)) KeepCopy(DocumentOf(tree));
  };
  BeforeEachCommand([](const Command&) { BeginStep(); });
  AfterEachCommand([](const Command&) { EndStep(); });
}};

// --- The backup options: a click switches one, with Ctrl or Shift it brings back what was backed up.

void SwitchBackup(Command& command) {
  Option& switched = *command.item->option;
  if (!command.ctrl && !command.shift) {
    SwitchOption(switched, !switched);
  } else if (&switched == &option::AutoBackUp || &switched == &option::AutoSave) {
    const std::string file = &switched == &option::AutoBackUp ? AutoBackupPath() : AutoSavePath();
    Tell(WriteWaiting());
    if (FileExists(file)) OpenFileIntoTree(FocusedDocument(), file);
    UpdateWindowTitle();
  } else if (&switched == &option::FilterBackup && command.ctrl && command.shift) {
    for (TabPage& slot : TextPages) ExchangeWithCopy(slot);
  } else if (TabPage* slot = ActiveTextPage()) {
    ExchangeWithCopy(*slot);
  }
}
const CommandEntry switchBackup{"SwitchBackup", SwitchBackup};

void SetStartingOrder(Command& command) { ChangeCopy(std::stoi(command.value)); }
const CommandEntry setStartingOrder{"SetStartingOrder", SetStartingOrder};

}  // namespace

Step::Step() : isAlone_(AllChanges() == changesBefore) { BeginStep(); }
Step::~Step() {
  EndStep();
  if (isAlone_) BeginNext();
}

void ForgetCopies(const Document& document) { WatchedOf(document) = {}; }

CopyOrigin OriginOf(const Document& document) {
  const bool isCopy = !document.copyOf.fileName.empty();
  CopyOrigin origin = isCopy ? document.copyOf : CopyOrigin{document.fileName, document.savedBytes};
  origin.madeFrom = document.origin;
  if (!document.takenIn.empty() && IsTrusted({.fileName = document.fileName, .origin = document.origin})) {
    origin.madeFrom = document.takenIn.front();
  }
  return origin;
}

void NoteOpened(const std::string& backup) {
  const std::lock_guard lock(writing);
  regular.erase(backup);
}

void AutoBackupTree() {
  if (option::AutoBackUp && !IsUnchangedCopy(MainDocument())) WriteCopy(AutoBackupPath());
}

void BackUpTypedOver(const Node* node) {
  if (steps == 0) BeginNext();
  if (!IsKept(node->Owner())) return;
  const Document& document = DocumentOf(node);
  std::string line;
  AppendNodeLine(line, node, node->Parent() ? 1 : 0);
  if (!Contains(WatchedOf(document).lastCopy, line)) KeepCopy(document);
}

void CountEditEvent() {
  if (editEvents > 100 && steps == 0) BackUpEdits();
  ++editEvents;
}

void BackUpEdits() {
  if (Busy::WithAny()) return;
  if (!MainDocument().Modified() && editEvents == 0) return;
  editEvents = 0;
  AutoBackupTree();
}

void KeepSideTree(Document& document) {
  if (steps == 0) BeginNext();
  const bool isKept =
      option::AutoBackUp && document.tree.Count() > 1 && !NodeNamed{"_secret"}(document.tree.Root()->FirstChild());
  if (isKept && HoldsUnsavedWork(document)) KeepCopy(document);
}

std::vector<std::string> CopiesOf(const std::string& outline) {
  Tell(WriteWaiting());
  std::vector<std::string> copies;
  if (option::AutoSave) copies.push_back(AutoSavePath());
  for (const Document& document : Documents) {
    if (!option::AutoBackUp) break;
    copies.push_back(LossBackupPath(document));
    for (const std::string& earlier : EarlierCopies(copies.back())) copies.push_back(earlier);
  }
  std::erase_if(copies, [&](const std::string& copy) { return !IsCopyOf(copy, outline); });
  return copies;
}

std::string FinishBackups() {
  KeepSideTree(WorkDocument());
  KeepSideTree(LinkDocument());
  std::string lost;
  for (const Failure& each : WriteWaiting()) lost += "\n" + std::string(FileNameOf(each.file)) + ": " + each.error;
  return lost;
}

void AutoSaveTree() {
  if (option::AutoSave && !Busy::WithAny()) WriteCopy(AutoSavePath());
}

bool IsLeftBehind(const std::string& backup) {
  const auto written = FileTime(backup), ended = FileTime(SettingsFile());
  return written && ended && *ended < *written;
}

// While another copy saves the settings it makes what isn't old newer than them.
void Retire(const std::string& backup) {
  const FolderLock alone(TemplatesFolder());
  MakeOld(backup);
}

void TakeOverBackup(const std::string& backup, const CopyOrigin& origin) {
  const std::lock_guard lock(writing);
  const std::string own = AutoBackupPath();
  if (backup == own) {
    isOurs = true;
    return;
  }
  MakeRoom(own);
  if (!CopyFile(backup, own).empty()) return;
  WriteDataFile(own, ReadFile(GetDataFileName(backup)).value_or(""));
  NoteOrigin(own, ReadFile(own).value_or(""), origin);
  Retire(backup);
}

void RenameOrigin(const std::string& from, const std::string& to) {
  Tell(WriteWaiting());
  const std::lock_guard lock(writing);
  for (const std::string& copy : {AutoBackupPath(), AutoSavePath()}) {
    const std::string bytes = ReadFile(copy).value_or("");
    std::optional<CopyOrigin> origin = OriginOf(copy, bytes);
    if (!origin || origin->fileName != from) continue;
    origin->fileName = to;
    NoteOrigin(copy, bytes, *origin);
  }
}

void RetireBackup() {
  Tell(WriteWaiting());  // what is written later would look like newer work
  const std::lock_guard lock(writing);
  if (isOurs) Retire(AutoBackupPath());
}

void ChangeCopy(int number) {
  if (number == App().copy) return;
  RetireBackup();
  App().copy = number;
  isOurs = false;
  if (HoldsUnsavedWork(MainDocument())) AutoBackupTree();
}
