#include "app/shutdown.h"

#include "app/startup.h"
#include "document/backups.h"
#include "document/generate/generate_command.h"
#include "document/new_document.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/app_info.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/settings_store.h"
#include "srcgen/whole_document.h"
#include "text/memo_files.h"
#include "web/browsing.h"

namespace {

struct {
  bool savesSettings = true, savesTexts = true;
  bool isAsked = true;  // about what isn't saved
  bool pageShown = false;
} closing;

// Shows the page that the user wants to see last. True when the window stays open for it.
bool ShowClosingPage() {
  if (closing.pageShown || !option::UseClosingHome || Settings.closingHome.empty()) return false;
  const Answer answer = ConfirmYesNoCancel("終了時ﾍﾟｰｼﾞを開きますか?", "open closing page?");
  if (answer == Answer::No) return false;
  if (answer == Answer::Yes) {
    ShowUrl(UsualPane(), Settings.closingHome);
    closing.pageShown = true;
  }
  return true;
}

// A file that the source takes in has changed since, or one that such a file takes in.
bool IsBehind(const std::string& source, Document& document) {
  Node* const root = document.tree.Root();
  for (const Node* node = root; node; node = node->Next()) {
    if (IsIncludedFileNewer(node, source)) return true;
  }
  const Busy busy(Reason::Generating);
  Inclusions taken{.isTrial = true};
  const WholeDocument whole(document, {root, root->LastDescendant()}, &taken);
  return taken.changed > FileTime(source);
}

void RefreshSource() {
  const std::string source = GetSrcFileName(MainDocument());
  if (option::GenSrcOnExit && FileExists(source) && IsBehind(source, MainDocument())) GenerateSource(MainDocument());
}

bool ConfirmDocuments() {
  if (!ConfirmSaveTree(MainDocument())) return false;
  RefreshSource();
  if (!option::CheckTextUpdateOnExit) return true;
  for (TabPage* page : {&Src2Panel(), &EditPanel(), &Edit2Panel()}) {
    if (!ConfirmSaveMemoOnExit(*page)) return false;
  }
  return true;
}

// Nobody was asked.
void KeepOutline() {
  Document& main = MainDocument();
  HoldsUnsavedWork(main) && !IsUnchangedCopy(main) ? AutoBackupTree() : RetireBackup();
}

// Nobody was asked about these: they are there again at the next start.
bool ConfirmKept() {
  const std::string lost = KeepTexts(true) + FinishBackups();
  return lost.empty() || ConfirmLoss("次の内容を残せませんでした 失っても終了しますか?",
                                     "What you changed here could not be kept. Close and lose it?", lost);
}

// --- Texts that are there again at the next start

bool IsAskedAbout(const TabPage& slot) {
  return option::CheckTextUpdateOnExit && (&slot == &Src2Panel() || &slot == &EditPanel() || &slot == &Edit2Panel());
}

bool IsKept(const std::string& draft) { return FileExists(draft) && !IsOld(draft); }

// Another copy left a draft and may never come back. It goes on in the same page, or in one that has room.
void TakeDraftOfOther(const TabPage& slot, int copy) {
  const std::string other = MemoBackupPath(slot, copy);
  if (!IsKept(other)) return;
  for (const TabPage* page : std::initializer_list<const TabPage*>{&slot, &EditPanel(), &Edit2Panel(), &Src2Panel()}) {
    const std::string own = MemoBackupPath(*page);
    if (IsKept(own)) continue;
    PutAside(own);  // it can hold what a command replaced
    CopyFile(other + ".file", own + ".file");
    if (CopyFile(other, own).empty()) MakeOld(other);
    return;
  }
}

}  // namespace

bool PrepareToClose() {
  const Modifiers keys = HeldKeys();
  closing.isAsked = !keys.ctrl && !keys.shift;
  closing.savesSettings = closing.isAsked && !option::ExitWithoutRegistrySave2;
  closing.savesTexts = !(keys.ctrl && keys.shift);
  if (Busy::WithAny()) return false;
  if (closing.savesSettings && ShowClosingPage()) return false;
  CommitEdits();
  if (!closing.isAsked) return true;
  if (ConfirmDocuments() && ConfirmKept()) return !OpenPostponed();
  UpdateWindowTitle();
  return false;
}

void KeepWork() {
  CommitEdits();
  KeepTexts(false);
  KeepOutline();
  FinishBackups();
  CloseSettings(true);
  UpdateWindowTitle();  // the session may go on after all
}

void CleanUp() {
  if (closing.savesTexts) KeepTexts(closing.isAsked);
  FinishBackups();
  if (!closing.isAsked) KeepOutline();
  RetireBackup();  // who leaves in haste knows where it is; the next start opens what it is asked to open
  CloseSettings(closing.savesSettings);
  AppendLogEntry("logged out");
  HandClipboardOver();
}

std::string KeepTexts(bool atEnd) {
  std::string lost;
  for (const TabPage& slot : TextPages) {
    const bool isGivenUp = atEnd && IsAskedAbout(slot) && !option::AutoSaveTextOnExit;
    if (!IsUnsaved(slot) || isGivenUp) {
      EndDraft(slot);
    } else if (const std::string error = KeepDraft(slot); !error.empty()) {
      lost += "\n" + Say(slot.japanese, slot.english) + ": " + error;
    }
  }
  return lost;
}

void BringBackTexts() {
  for (int copy = 2; copy < 10 && App().copy == 1; ++copy) {  // which runs alone
    for (const TabPage& slot : TextPages) TakeDraftOfOther(slot, copy);
  }
  for (TabPage& slot : TextPages) {
    if (&slot == &TextPanel() || !slot.memo->IsEmpty()) continue;
    if (!BringBackDraft(slot) && FileExists(slot.fileName)) {
      LoadFileIntoMemo(slot.fileName, slot, false);  // an empty panel of that name would save nothing over it
    }
  }
}
