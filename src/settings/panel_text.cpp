#include "settings/panel_text.h"

#include <cstdlib>
#include <optional>
#include <set>

#include "base/encoding.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/memo_text.h"
#include "settings/option.h"
#include "settings/own_files.h"

namespace {

void Take(TabPage& page, const TextFile& file) {
  const bool isOther = page.fileName != file.fileName;
  static_cast<TextFile&>(page) = TextFile(file);
  page.textNumber = page.memo->TextNumber();
  if (isOther && ActivePage() == page.name) ShowFileOfPage();
}

// --- The copy of a text, and a note of its file beside it: whose text, what that file held, its name

std::string NoteBeside(const std::string& copy) { return copy + ".file"; }

// What a command replaced outlives the drafts that are written after it.
void WriteCopy(const TabPage& page, bool isDraft) {
  static std::set<std::string> drafts;
  const std::string copy = MemoBackupPath(page), bytes = TextToFile(page.memo->Text());
  const auto old = ReadFile(copy);
  if (old && *old != bytes && !drafts.contains(copy)) PutAside(copy);
  if (old != bytes || IsOld(copy)) WriteFile(copy, bytes);
  isDraft ? void(drafts.insert(copy)) : void(drafts.erase(copy));
  const uint64_t known = page.knownFile == page.fileName ? page.knownBytes : 0;
  const std::string note = std::to_string(HashOf(bytes)) + "\n" + std::to_string(known) + "\n" + page.fileName;
  if (ReadFile(NoteBeside(copy)) != note) WriteFile(NoteBeside(copy), note);
}

struct KeptText {
  std::string text;
  std::optional<TextFile> file = {};  // nothing when nobody knows any more
};

KeptText ReadCopy(const TabPage& page) {
  const std::string copy = MemoBackupPath(page), bytes = ReadFile(copy).value_or("");
  const std::string note = ReadFile(NoteBeside(copy)).value_or("");
  const TextPair hash = SplitAt(note, "\n"), known = SplitAt(hash.after, "\n");
  KeptText kept{.text = TextFromFile(bytes)};
  if (hash.before != std::to_string(HashOf(bytes))) return kept;
  kept.file = {.fileName = std::string(known.after), .modified = true};
  kept.file->knownBytes = std::strtoull(std::string(known.before).c_str(), nullptr, 10);
  if (kept.file->knownBytes) kept.file->knownFile = kept.file->fileName;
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

void KeepDraft(const TabPage& page) { WriteCopy(page, true); }

bool BringBackDraft(TabPage& page) {
  if (IsOld(MemoBackupPath(page))) return false;
  const KeptText kept = ReadCopy(page);
  if (kept.text.empty()) return false;
  ShowText(page, kept.text, kept.file.value_or(TextFile{.fileName = page.fileName, .modified = true}));
  return true;
}

void ExchangeWithCopy(TabPage& page) {
  if (!FileExists(MemoBackupPath(page)) || (page.treeName && page.memo->ReadOnly())) return;
  const KeptText kept = ReadCopy(page);
  if (!page.memo->IsEmpty()) WriteCopy(page, false);
  PutText(page, kept.text, kept.file.value_or(TextFile{.modified = true}));
}
