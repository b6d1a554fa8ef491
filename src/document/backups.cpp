#include "document/backups.h"

#include <array>
#include <deque>
#include <mutex>
#include <set>
#include <utility>

#include "base/at_start.h"
#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/file_questions.h"
#include "document/revision_header.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/toolkit.h"
#include "platform/worker.h"
#include "settings/app_info.h"
#include "settings/busy.h"
#include "settings/command.h"
#include "settings/log.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/settings_store.h"

namespace {

int editEvents = 0;  // since the last backup

struct Copy {
  std::string file, text;
  CopyOrigin origin;
};
std::mutex writing;
std::deque<Copy> waiting;
std::set<std::string> regular;  // the files whose last copy took nothing from anybody
bool isOurs = false;            // the backup: this run wrote it or brought it back

// The next start offers it as that of another copy.
bool LeaveToNextStart(const std::string& backup) {
  for (int other = kMostBackups; other > 0; --other) {
    const std::string free = AutoBackupPath(other);
    if (FileExists(free) && !IsOld(free)) continue;
    PutAside(free);  // it may have been declined
    RenameFile(backup + ".file", free + ".file");
    return RenameFile(backup, free);
  }
  return false;
}

// What a command took away outlives the copies after it, and so does the work of a run that crashed.
void MakeRoom(const std::string& file) {
  if (file == AutoBackupPath() && !std::exchange(isOurs, true) && IsLeftBehind(file) && LeaveToNextStart(file)) return;
  if (!regular.contains(file)) PutAside(file);
}

// Beside the document, which stays as it is.
void WriteCopy(const std::string& file) {
  const Document& document = MainDocument();
  CommitNodeTextEdit();
  if (HoldsHeaderAlone(document)) return;
  if (Busy::WithAny()) regular.erase(file);  // the session ends in the middle of a command, which may be half done
  const Busy busy(Reason::Saving);
  const bool isNew = !FileExists(file);
  const std::string bytes = TextToFile(WriteTreeText(document.tree.Root()));
  std::string error;
  {
    const std::lock_guard lock(writing);
    MakeRoom(file);
    error = WriteFile(file, bytes);
    NoteOrigin(file, bytes, OriginOf(document));
    regular.insert(file);
  }
  if (isNew && error.empty()) AppendLogEntry("created file (" + file + ")");
  static bool failed = false;  // said once, not every five minutes
  if (!std::exchange(failed, !error.empty())) ConfirmWritten(file, error);
}

// The user goes on working meanwhile.
std::string WriteWaiting() {
  const std::lock_guard lock(writing);
  std::string lost;
  for (; !waiting.empty(); waiting.pop_front()) {
    const Copy& copy = waiting.front();
    const std::string bytes = TextToFile(copy.text);
    if (ReadFile(copy.file) != bytes) {
      MakeRoom(copy.file);
      if (const std::string error = WriteFile(copy.file, bytes); !error.empty()) {
        lost += "\n" + std::string(FileNameOf(copy.file)) + ": " + error;
        continue;
      }
    }
    NoteOrigin(copy.file, bytes, copy.origin);
    regular.erase(copy.file);
  }
  return lost;
}

std::string LossBackupPath(const Document& document) {
  if (&document == &MainDocument()) return AutoBackupPath();
  return ChangeExtension(AutoBackupPath(), &document == &WorkDocument() ? "_Tree2.pat" : "_Tree3.pat");
}

std::array<std::string, std::tuple_size_v<decltype(Documents)>> lastCopies;

size_t NumberOf(const Document& document) { return static_cast<size_t>(&document - Documents.data()); }

void KeepCopy(const Document& document) {
  std::string& text = lastCopies[NumberOf(document)];
  text = WriteTreeText(document.tree.Root());
  {
    const std::lock_guard lock(writing);
    waiting.push_back({LossBackupPath(document), text, OriginOf(document)});
  }
  WorkerRun::InBackground([](WorkerRun&) { WriteWaiting(); });
}

bool IsKept(const Tree& tree) {
  const Document& document = DocumentOf(tree);
  const bool isOfMoment = Busy::With(Reason::Loading) || Busy::With(Reason::Reading);
  return &document.tree == &tree && PaneOf(document).view && option::AutoBackUp && !isOfMoment;
}

// One copy for all that a command or key takes away, as it was before. Commands run others, and ask questions.
int commands = 0;
std::array<bool, std::tuple_size_v<decltype(Documents)>> isDone;

void EndCommand() {
  if (commands == 0) isDone = {};
}

void BackUpBeforeLoss(Tree& tree) {
  if (!IsKept(tree)) return;
  const Document& document = DocumentOf(tree);
  if (std::exchange(isDone[NumberOf(document)], true)) return;
  ui::Post(EndCommand);
  KeepCopy(document);
}

const AtStart watches{[] {
  BeforeLoss = BackUpBeforeLoss;
  BeforeEachCommand([](const Command&) { ++commands; });
  AfterEachCommand([](const Command&) {
    --commands;
    EndCommand();
  });
}};

}  // namespace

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
  if (!IsKept(node->Owner())) return;
  const Document& document = DocumentOf(node);
  std::string line;
  AppendNodeLine(line, node, node->Parent() ? 1 : 0);
  if (!Contains(lastCopies[NumberOf(document)], line)) KeepCopy(document);
}

void CountEditEvent() {
  if (editEvents > 100 && commands == 0) BackUpEdits();  // a command's tree is half changed
  ++editEvents;
}

void BackUpEdits() {
  if (Busy::WithAny()) return;
  if (!MainDocument().Modified() && editEvents == 0) return;
  editEvents = 0;
  AutoBackupTree();
}

void KeepSideTree(Document& document) {
  if (option::AutoBackUp && document.tree.Count() > 1 && HoldsUnsavedWork(document)) KeepCopy(document);
}

std::string FinishBackups() {
  KeepSideTree(WorkDocument());
  KeepSideTree(LinkDocument());
  return WriteWaiting();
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
  NoteOrigin(own, ReadFile(own).value_or(""), origin);
  Retire(backup);
}

void RenameOrigin(const std::string& from, const std::string& to) {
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
  WriteWaiting();  // what is written later would look like newer work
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
