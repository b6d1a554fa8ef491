// Copies of the trees in the templates folder. Trees have no undo: whatever a command takes away is there, and after a
// crash the next start offers them.
#pragma once

#include <string>
#include <vector>

#include "outline/document.h"
#include "settings/copy_origin.h"

// What one command, click or typed title does. A copy shows a tree as a step found it or left it, never in between, and
// there is one for all that the step takes away.
class Step {
 public:
  Step();
  ~Step();
  Step(const Step&) = delete;

 private:
  bool isAlone_;  // within a command: what was typed before it
};

void AutoBackupTree();                   // the main document
void BackUpTypedOver(const Node* node);  // before other words take the place of its own, unless the last copy has them
void ForgetCopies(const Document& document);  // another one begins in its tree
void CountEditEvent();                        // a backup follows every hundred of them
void BackUpEdits();                           // if there were any since the last one
void AutoSaveTree();                          // the hourly copy

// Nobody asks whether to save a second or third tree: what was changed there stays beside the backup, as
// "AutoBackup_Tree2.pat", before another document takes its place.
void KeepSideTree(Document& document);
std::vector<std::string> CopiesOf(const std::string& outline);  // and of rows from it that another tree has
// That, and what waits to be written, at the end of the program. Gives a line for each copy that could not be.
std::string FinishBackups();

// The outline that a document is, or that it is a copy of when it was opened from one.
CopyOrigin OriginOf(const Document& document);
void RenameOrigin(const std::string& from, const std::string& to);  // the copies are those of a document that moved
// Somebody looks for work in this backup. It may be nowhere else: the next one leaves it among the earlier copies.
void NoteOpened(const std::string& backup);

// It is newer than the settings, which every orderly end writes: a crash left it there, and no run has brought it back.
bool IsLeftBehind(const std::string& backup);
// What was left behind is this run's own now, and nobody else offers it.
void TakeOverBackup(const std::string& backup, const CopyOrigin& origin);
// No start takes it for newer work any more, but it can still be asked for.
void Retire(const std::string& backup);
void RetireBackup();          // that of this run: the document was saved, or ended in order
void ChangeCopy(int number);  // which also numbers the backups
