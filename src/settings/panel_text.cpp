#include "settings/panel_text.h"

#include <optional>
#include <set>

#include "base/encoding.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/memo_text.h"
#include "settings/copy_origin.h"
#include "settings/option.h"
#include "settings/own_files.h"

namespace {

void Take(TabPage& page, const TextFile& file) {
  const bool isOther = page.fileName != file.fileName;
  static_cast<TextFile&>(page) = TextFile(file);
  page.textNumber = page.memo->TextNumber();
  if (isOther && ActivePage() == page.name) ShowFileOfPage();
}

// --- The copy of a text

// What a command replaced outlives the drafts that are written after it.
std::string WriteCopy(const TabPage& page, bool isDraft) {
  static std::set<std::string> drafts;
  const std::string copy = MemoBackupPath(page), bytes = TextToFile(page.memo->Text());
  const auto old = ReadFile(copy);
  if (old && *old != bytes && !drafts.contains(copy)) PutAside(copy);
  if (old != bytes || IsOld(copy)) {
    if (std::string error = WriteFile(copy, bytes); !error.empty()) return error;
  }
  isDraft ? void(drafts.insert(copy)) : void(drafts.erase(copy));
  NoteOrigin(copy, bytes, {page.fileName, page.knownFile == page.fileName ? page.knownBytes : 0});
  return {};
}

struct KeptText {
  std::string text;
  std::optional<TextFile> file = {};  // nothing when nobody knows any more
};

KeptText ReadCopy(const TabPage& page) {
  const std::string copy = MemoBackupPath(page), bytes = ReadFile(copy).value_or("");
  KeptText kept{.text = TextFromFile(bytes)};
  const auto origin = OriginOf(copy, bytes);
  if (!origin) return kept;
  kept.file = {.fileName = origin->fileName, .modified = true, .knownBytes = origin->knownBytes};
  if (origin->knownBytes) kept.file->knownFile = origin->fileName;
  return kept;
}

}  // namespace

TextFile KnownFile(const std::string& file, std::string_view bytes) {
  return {.fileName = file, .knownFile = file, .knownBytes = HashOf(bytes)};
}

void ShowText(TabPage& page, std::string_view text, const TextFile& file) {
  if (!page.memo) return;  // a run without a window
  KeepTypedText(page);
  FillMemo(*page.memo, text);
  page.earlierFiles.clear();
  Take(page, file);
}

void PutText(TabPage& page, std::string_view text, const TextFile& file) {
  KeepTypedText(page);
  const TextFile before = page;
  const int number = page.memo->TextNumber();
  ExchangeText(*page.memo, text);
  page.earlierFiles[number] = before;
  Take(page, file);
}

void ShowInSrcPanel(std::string_view text, const TextFile& file) {
  TabPage& page = SrcPanel();
  if (!page.memo) return;
  const std::string before = page.memo->Text();
  if (option::SavePrevSrcToMemo && !before.empty() && before != text) PutText(Edit2Panel(), before, {});
  ShowText(page, text, file);
}

void NoteTextChange(TabPage& page) {
  const int number = page.memo->TextNumber();
  if (number == page.textNumber) {
    page.modified = true;
    return;
  }
  page.earlierFiles[page.textNumber] = page;  // to do it again
  Take(page, page.earlierFiles[number]);
}

void KeepTypedText(const TabPage& page) {
  const bool isNodeText = &page == &TextPanel();  // the node has it
  if (page.modified && !isNodeText && !page.memo->IsEmpty()) WriteCopy(page, false);
}

void BackUpText(const TabPage& page) {
  if (option::FilterBackup) WriteCopy(page, false);
}

std::string KeepDraft(const TabPage& page) { return WriteCopy(page, true); }

bool BringBackDraft(TabPage& page, bool ofFileAlone) {
  if (IsOld(MemoBackupPath(page))) return false;
  const KeptText kept = ReadCopy(page);
  if (kept.text.empty() || (ofFileAlone && (!kept.file || kept.file->fileName.empty()))) return false;
  ShowText(page, kept.text, kept.file.value_or(TextFile{.fileName = page.fileName, .modified = true}));
  return true;
}

void ExchangeWithCopy(TabPage& page) {
  if (!FileExists(MemoBackupPath(page)) || (page.treeName && page.memo->ReadOnly())) return;
  const KeptText kept = ReadCopy(page);
  if (!page.memo->IsEmpty()) WriteCopy(page, false);
  PutText(page, kept.text, kept.file.value_or(TextFile{.modified = true}));
}
