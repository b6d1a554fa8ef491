#include "document/backups.h"

#include <array>
#include <deque>
#include <mutex>
#include <set>
#include <utility>

#include "base/at_start.h"
#include "base/encoding.h"
#include "base/paths.h"
#include "document/file_questions.h"
#include "document/text_panel.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "platform/toolkit.h"
#include "platform/worker.h"
#include "settings/busy.h"
#include "settings/log.h"
#include "settings/option.h"
#include "settings/own_files.h"

namespace {

int editEvents = 0;  // since the last backup

struct Copy {
  std::string file, text;
};
std::mutex writing;
std::deque<Copy> waiting;
std::set<std::string> regular;  // the files whose last copy took nothing from anybody

// What a command took away outlives the copies after it.
void PutLossAside(const std::string& file) {
  if (!regular.contains(file)) PutAside(file);
}

// Beside the document, which stays as it is.
void WriteCopy(const std::string& file) {
  const Document& document = MainDocument();
  if (Busy::WithAny() || !FileExists(document.fileName) || document.tree.Count() < 2) return;
  CommitNodeTextEdit();
  const Busy busy(Reason::Saving);
  const bool isNew = !FileExists(file);
  const std::string bytes = TextToFile(WriteTreeText(document.tree.Root()));
  std::string error;
  {
    const std::lock_guard lock(writing);
    PutLossAside(file);
    error = WriteFile(file, bytes);
    regular.insert(file);
  }
  if (isNew && error.empty()) AppendLogEntry("created file (" + file + ")");
  static bool failed = false;  // said once, not every five minutes
  if (!std::exchange(failed, !error.empty())) ConfirmWritten(file, error);
}

// The user goes on working meanwhile.
void WriteWaiting() {
  const std::lock_guard lock(writing);
  for (; !waiting.empty(); waiting.pop_front()) {
    const Copy& copy = waiting.front();
    const std::string bytes = TextToFile(copy.text);
    if (ReadFile(copy.file) != bytes) {
      PutLossAside(copy.file);
      WriteFile(copy.file, bytes);
    }
    regular.erase(copy.file);
  }
}

std::string LossBackupPath(const Document& document) {
  if (&document == &MainDocument()) return AutoBackupPath();
  return ChangeExtension(AutoBackupPath(), &document == &WorkDocument() ? "_Tree2.pat" : "_Tree3.pat");
}

void KeepCopy(const Document& document) {
  std::string text = WriteTreeText(document.tree.Root());
  {
    const std::lock_guard lock(writing);
    waiting.push_back({LossBackupPath(document), std::move(text)});
  }
  WorkerRun::InBackground([](WorkerRun&) { WriteWaiting(); });
}

// One copy for all that a command or key takes away, as it was before.
void BackUpBeforeLoss(Tree& tree) {
  static std::array<bool, std::tuple_size_v<decltype(Documents)>> isDone;
  const Document& document = DocumentOf(tree);
  const auto number = static_cast<size_t>(&document - Documents.data());
  if (&document.tree != &tree || isDone[number] || !PaneOf(document).view || !option::AutoBackUp) return;
  if (Busy::With(Reason::Loading) || Busy::With(Reason::Closing)) return;
  isDone[number] = true;
  ui::Post([number] { isDone[number] = false; });
  KeepCopy(document);
}
const AtStart watches{[] { BeforeLoss = BackUpBeforeLoss; }};

}  // namespace

void AutoBackupTree() {
  if (option::AutoBackUp) WriteCopy(AutoBackupPath());
}

void CountEditEvent() {
  if (editEvents > 100) BackUpEdits();
  ++editEvents;
}

void BackUpEdits() {
  if (!MainDocument().Modified() && editEvents == 0) return;
  editEvents = 0;
  AutoBackupTree();
}

void KeepSideTree(const Document& document) {
  if (option::AutoBackUp && document.Modified() && document.tree.Count() > 1) KeepCopy(document);
}

void FinishBackups() {
  KeepSideTree(WorkDocument());
  KeepSideTree(LinkDocument());
  WriteWaiting();
}

void AutoSaveTree() {
  if (option::AutoSave) WriteCopy(AutoSavePath());
}

void RetireBackup(const std::string& backup) {
  const std::lock_guard lock(writing);
  MakeOld(backup);
}
