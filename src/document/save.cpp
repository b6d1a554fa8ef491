#include "document/save.h"

#include <algorithm>

#include "base/encoding.h"
#include "base/paths.h"
#include "document/backups.h"
#include "document/data_file.h"
#include "document/file_questions.h"
#include "document/higher_folders.h"
#include "document/lists/recent_documents.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/revision_header.h"
#include "document/save_as.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/outline_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/setting_nodes.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "srcgen/output_files.h"

namespace {

// One that was made elsewhere is in no record of this program.
bool IsBackupOf(const Document& document, const std::string& file) {
  return (HasWritten(document, file) && IsGenerated(file)) ||
         (IsTrusted(document) && HoldsOutline(TextFromFile(ReadFile(file).value_or(""))));
}

// False after a message. A link, which would lead the copy over another file, gives way to it, and no older copy is
// one. A file that is no backup stays, unless the user lets it go.
bool KeepCopy(const Document& document, const std::string& from, const std::string& to) {
  if (!FileExists(from) || (from != document.fileName && IsLink(from))) return true;
  if (IsLink(to)) DeleteFile(to);
  if (FileExists(to) && !IsBackupOf(document, to) && !MayReplace(document, to, ReadFile(from).value_or("")))
    return true;
  if (!ConfirmWritten(to, CopyFile(from, to))) return false;
  NoteWritten(document, to);
  return true;
}

bool WriteBytes(const std::string& file, std::string_view bytes, bool makesFolder = true) {
  if (file.empty()) return false;
  const std::string folder(FolderOf(file));
  if (makesFolder && !folder.empty() && !MakeFolders(folder)) {
    return ConfirmWritten(folder, Say("ﾌｫﾙﾀﾞを作成できません", "The folder can't be made"));
  }
  return ConfirmWritten(file, WriteFile(file, bytes));
}

// As many older copies as the document asks for.
bool BackupBeforeSave(const Document& document) {
  const std::string& file = document.fileName;
  const std::string bak = ChangeExtension(file, ".bak");
  const bool one = file == TemplatePath("Memo.pat") || FindSettingNode(document.tree, "_backup", false);
  if (!one) {
    if (!FindSettingNode(document.tree, "_backup2", false)) return true;
    // A save that failed has left it there, and the next one takes no older copy away.
    if (document.Modified() && FileHolds(bak, ReadFile(file).value_or(""))) return true;
    const std::string bk2 = ChangeExtension(file, ".bk2");
    if (!KeepCopy(document, bak, bk2)) return false;
  }
  return KeepCopy(document, file, bak);
}

// All of it, in whatever way its lines are written there.
bool IsHeldBy(const std::string& file, const Document& document) {
  const std::optional<std::string> bytes = ReadFile(file);
  if (!bytes) return false;
  Tree saved(document.tree.OwnDocument());
  ParseTreeFile(saved, TextFromFile(*bytes));
  // The header of a copy is older than what the last save wrote. Elsewhere it tells the language that the user chose.
  const std::string& text = document.tree.Root()->text;
  const bool isOlder = IsOwnCopy(document.fileName);
  if (isOlder && NotesWithoutHeader(saved.Root()->text) == NotesWithoutHeader(text)) saved.Root()->text = text;
  return WriteTreeText(saved.Root()) == WriteTreeText(document.tree.Root());
}

}  // namespace

bool HoldsWhatWasSaved(const Document& document) {
  const std::optional<std::string> bytes = ReadFile(document.fileName);
  return bytes && HashOf(*bytes) == document.savedBytes;
}

bool WriteStringToFile(const std::string& file, std::string_view text, const std::string& partOf) {
  if (!IsOutlineFileName(file)) return WriteBytes(file, BytesOfText(file, text));
  return WriteBytes(file, TextToFile(text, ReadFile(partOf.empty() ? file : partOf).value_or("")));
}

bool WriteGeneratedPart(const Document& document, const std::string& file, std::string_view text) {
  return WriteGenerated(document, file, TextToFile(text, ReadFile(document.fileName).value_or("")));
}

// A document that was given its name by a command may meet a file there that it never was.
bool ConfirmUnchanged(const Document& document) {
  const std::string& file = document.fileName;
  if (HoldsWhatWasSaved(document)) return true;
  return document.savedBytes == 0 || !FileExists(file) ? ConfirmOverwrite(file) : ConfirmChanged(file);
}

uint64_t SaveTreeToFile(const Document& document, const std::string& file) {
  const bool isNew = !FileExists(file);
  // Under another name, too, it is for those who read the old one.
  const std::string old = ReadFile(document.origin).value_or("");
  const std::string bytes = TextToFile(WriteTreeText(document.tree.Root()), old);
  if (!WriteBytes(file, bytes, !HasLostFolder(document))) return 0;
  NoteFile(file, bytes);
  if (&document == &MainDocument()) AppendLogEntry((isNew ? "created file (" : "saved file (") + file + ")");
  return HashOf(bytes);
}

void NoteSaved(Document& document, uint64_t bytes) {
  PassTrust(document, document.fileName);
  const bool isNew = document.origin.empty();
  document.origin = document.fileName;
  if (isNew) NoteNamed(document);
  document.takenIn.clear();
  document.SetModified(false);
  document.savedBytes = bytes;
  document.hasFolder = true;
  if (&document == &MainDocument()) RetireBackup();
  ShowSaved(document.fileName);
}

// What was done and taken back is no change any more.
static bool IsChanged(const Document& document) {
  if (!document.Modified()) return false;
  // Later backups take the place of one that was opened.
  const bool isThere = !IsOwnCopy(document.fileName) || HoldsWhatWasSaved(document);
  return !isThere || !IsHeldBy(document.fileName, document);
}

bool HoldsUnsavedWork(const Document& document) {
  if (HoldsHeaderAlone(document) && (IsUnnamed(document) || !document.Modified())) return false;
  const bool isChanged = IsChanged(document);
  if (!IsOwnCopy(document.fileName)) return isChanged || (document.savedBytes != 0 && !FileExists(document.fileName));
  const bool isPast = document.copyOf.fileName.empty() || WasSavedSince(document.copyOf);
  return (isChanged || !isPast) && !IsHeldBy(document.copyOf.fileName, document);
}

bool IsUnchangedCopy(const Document& document) {
  return !document.Modified() && IsOwnCopy(document.fileName) && HoldsWhatWasSaved(document);
}

bool SaveDocument(Document& document) {
  CommitEdits();
  if (IsUnnamed(document)) return SaveTreeAs(document);
  if (!ConfirmUnchanged(document)) return false;
  if (Higher().leadTopicsOn) Higher().leadTopicsOn(document);
  const bool isAnothers = !HoldsWhatWasSaved(document);
  for (Document& other : Documents) {  // what another tree saved there is soon nowhere else
    if (isAnothers && other.fileName == document.fileName && HoldsWhatWasSaved(other)) other.SetModified();
  }
  const Busy busy(Reason::Saving);
  const std::string rootText = document.tree.Root()->text;
  // Bytes that nobody edited stay as they are, whatever their line ends and character set.
  const bool isAsRead = !document.Modified() && HoldsWhatWasSaved(document);
  // A side tree has no language of its own, which the header would give to the file.
  if (&document == &MainDocument()) {
    StampRootFileHeader(document, ChangeExtension(document.fileName, GetSrcExtension(document)));
  }
  if (document.tree.Selected() == document.tree.Root() && rootText != document.tree.Root()->text) {
    ShowNodeText(document, document.tree.Root());
  }
  const bool isWritten = !isAsRead || rootText != document.tree.Root()->text;
  uint64_t bytes = document.savedBytes;
  if (!BackupBeforeSave(document) || (isWritten && !(bytes = SaveTreeToFile(document, document.fileName)))) {
    document.SetModified();
    return false;
  }
  SaveDataFile(document);
  NoteSaved(document, bytes);
  AddToPrevFiles(document, document.fileName);
  return true;
}

bool SaveIfPresave(const Document& document) {
  return &document != &MainDocument() || !document.Modified() || !FindSettingNode(document.tree, "_presave") ||
         SaveDocument();
}

// The focused one, and what was changed there in the outline that the main tree shows, too. A mere copy of that is
// older than what was done in the main tree since.
static bool SaveSideTrees() {
  return std::ranges::all_of(Documents, [](Document& document) {
    const Document& main = MainDocument();
    const bool isOfMain = document.fileName == main.fileName, isFocused = &document == &FocusedDocument();
    const bool isCopy = isOfMain && document.copiedChanges == document.tree.Changes();
    const bool isMeant = isCopy ? isFocused && !HoldsUnsavedWork(main) : isFocused || isOfMain;
    return &document == &main || !isMeant || IsUnnamed(document) || !HoldsUnsavedWork(document) ||
           SaveDocument(document);
  });
}

bool SaveWork(bool asksForName) {
  CommitEdits();
  Document& main = MainDocument();
  const bool isNothing = IsUnnamed(main) && HoldsHeaderAlone(main);
  const bool wasThere = HoldsWhatWasSaved(main), isSaved = SaveSideTrees();
  const std::optional<bool> text = Higher().saveText(isNothing);
  const bool isElsewhere = text || !IsUnnamed(FocusedDocument());
  // Somebody who works elsewhere, and changed nothing here, doesn't want to write over what others saved. Nor does who
  // has just saved another tree there.
  const bool isMeant = &FocusedDocument() == &main && !IsTextPanelActive() && !wasThere;
  const bool isTheirs = !isMeant && !HoldsWhatWasSaved(main) && !HoldsUnsavedWork(main);
  const bool isOutlineSaved = isTheirs || (isNothing && (isElsewhere || !asksForName)) || SaveDocument(main);
  return isSaved && text.value_or(true) && isOutlineSaved;
}

static void SaveDocument(Command&) {
  SaveWork(true);
  UpdateWindowTitle();
}
static const CommandEntry saveDocument{"SaveDocument", SaveDocument};
