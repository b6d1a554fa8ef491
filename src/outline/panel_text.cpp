#include "outline/panel_text.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "base/encoding.h"
#include "base/text.h"
#include "outline/file_text.h"
#include "platform/files.h"
#include "platform/memo_text.h"
#include "settings/copy_origin.h"
#include "settings/option.h"
#include "settings/own_files.h"

namespace {

// What a file held when it was read or written here last, and what the program put on a page that shows none.
struct Held {
  uint64_t bytes = 0, text = 0;
};
std::map<std::string, Held> held;

std::string OwnerOf(const TabPage& page) { return page.bytes ? RealPath(page.fileName) : page.name; }

uint64_t Sum(std::string_view text, const char* charset) { return HashOf(text) + HashOf(charset ? charset : ""); }

void Take(TabPage& page, const TextFile& file) {
  const bool isOther = page.fileName != file.fileName;
  static_cast<TextFile&>(page) = TextFile(file);
  page.textNumber = page.memo->TextNumber();
  if (isOther && ActivePage() == page.name) ShowFileOfPage();
}

void Fill(TabPage& page, std::string_view text, const TextFile& file) {
  FillMemo(*page.memo, text);
  page.earlierFiles.clear();
  Take(page, file);
}

// Where the caret stands once this text has taken the place of the panel's.
size_t CaretIn(std::string_view text, const Memo& memo) {
  const std::string before = memo.Text();
  const size_t caret = memo.SelectionStart();
  if (text.starts_with(std::string_view(before).substr(0, caret))) return caret;
  return text.size() - std::min(text.size(), before.size() - caret);
}

void Hold(const std::string& owner, uint64_t bytes, const std::string& text, const char* charset = nullptr) {
  std::vector<TabPage*> pages;
  for (TabPage& page : TextPages) {
    if (OwnerOf(page) == owner && !IsUnsaved(page)) pages.push_back(&page);
  }
  held[owner] = {bytes, Sum(text, charset)};
  for (TabPage* page : pages) {
    page->bytes = bytes;
    page->charset = charset;
    if (page->memo->Text() == text) continue;
    const size_t caret = CaretIn(text, *page->memo);
    Fill(*page, text, TextFile(*page));
    held[owner].text = Sum(page->memo->Text(), charset);  // a panel knows fewer kinds of line ends
    page->memo->Select(caret);
  }
}

// --- The copy of a text

// What a command replaced outlives the drafts that are written after it.
std::string WriteCopy(const TabPage& page, bool isDraft) {
  static std::set<std::string> drafts;
  const std::string copy = MemoBackupPath(page), bytes = TextToFile(page.memo->Text());
  const auto old = ReadFile(copy);
  if (old && *old != bytes && !drafts.contains(copy)) PutAside(copy);
  if (old != bytes || IsOld(copy)) {
    if (std::string error = WriteFile(copy, bytes, page.fileName); !error.empty()) return error;
  }
  isDraft ? void(drafts.insert(copy)) : void(drafts.erase(copy));
  // Where this program has written something else since, a later run would take that for somebody else's work.
  const auto known = held.find(OwnerOf(page));
  const bool isBehind = known != held.end() && known->second.bytes != page.bytes;
  NoteOrigin(copy, bytes, isBehind ? CopyOrigin() : CopyOrigin{page.fileName, page.bytes});
  if (!IsUnsaved(page)) EndDraft(page);
  return {};
}

struct KeptText {
  std::string text;
  TextFile file;
};
KeptText ReadCopy(const TabPage& page) {
  const std::string copy = MemoBackupPath(page), bytes = ReadFile(copy).value_or("");
  const CopyOrigin origin = OriginOf(copy, bytes).value_or(CopyOrigin{page.fileName});
  return {TextFromFile(bytes), {.fileName = origin.fileName, .bytes = origin.knownBytes}};
}

void KeepTypedText(const TabPage& page) {
  if (IsUnsaved(page) && !page.memo->IsEmpty()) WriteCopy(page, false);
}

// Who wants to compare sources finds the one before in Edit2, or in the copy when Edit2 keeps what it has.
void KeepSource(std::string_view next) {
  const std::string before = SrcPanel().memo && option::SavePrevSrcToMemo ? SrcPanel().memo->Text() : "";
  if (before.empty() || next.empty() || before == next) return;
  if (!ShowText(Edit2Panel(), before)) WriteCopy(SrcPanel(), false);
}

// Without a question: either nothing is lost, or the user gave it up.
void Replace(TabPage& page, std::string_view text, const TextFile& file) {
  if (&page == &SrcPanel()) KeepSource(text);
  if (IsUnsaved(page)) {
    KeepTypedText(page);
    EndDraft(page);
  }
  Fill(page, text, file);
}

}  // namespace

bool IsUnsaved(const TabPage& page) {
  if (!page.memo || &page == &TextPanel()) return false;  // the node has it
  const std::string text = page.memo->Text();
  if (text.empty() && !page.bytes) return false;
  const auto known = held.find(OwnerOf(page));
  return known == held.end() || known->second.text != Sum(text, page.charset);
}

bool IsFileAsKnown(const std::string& file, std::string_view bytes) {
  const auto known = held.find(RealPath(file));
  return known != held.end() && known->second.bytes == HashOf(bytes);
}

void NoteFile(const std::string& file, std::string_view bytes) {
  const std::string owner = RealPath(file);
  if (!held.contains(owner)) return;
  const std::string text = TextOfFile(file, bytes);
  if (option::SavePrevSrcToMemo && OwnerOf(SrcPanel()) == owner && !IsUnsaved(SrcPanel())) KeepSource(text);
  Hold(owner, HashOf(bytes), text);
}

void RefreshFiles() {
  for (const TabPage& page : TextPages) {
    if (const auto bytes = ReadFile(page.bytes ? page.fileName : "")) NoteFile(std::string(page.fileName), *bytes);
  }
}

void NoteSaved(TabPage& page, const std::string& text, std::string_view bytes) {
  if (page.memo->Text() != text) page.memo->Revise(text, CaretIn(text, *page.memo), 0);
  page.bytes = HashOf(bytes);
  Hold(OwnerOf(page), page.bytes, text, page.charset);
  EndDraft(page);
}

bool MayReplaceText(TabPage& page) { return !IsUnsaved(page) || askAboutText(page); }

void NoteShown(const TabPage& page) { held[page.name] = {0, Sum(page.memo->Text(), nullptr)}; }

bool ShowText(TabPage& page, std::string_view text, const std::string& fileName) {
  if (!page.memo) return true;  // a run without a window
  if (!MayReplaceText(page)) return false;
  Replace(page, text, {.fileName = fileName});
  NoteShown(page);
  return true;
}

bool ShowFile(TabPage& page, const std::string& file) {
  if (!page.memo) return true;
  if (!MayReplaceText(page)) return false;
  auto bytes = ReadFile(file);
  if (bytes && !BeginsAsText(*bytes)) bytes.reset();
  Replace(page, bytes ? TextOfFile(file, *bytes) : "", {.fileName = file, .bytes = bytes ? HashOf(*bytes) : 0});
  if (bytes) NoteSaved(page, page.memo->Text(), *bytes);
  return true;
}

void AddText(TabPage& page, std::string_view text) {
  const std::string all = page.memo->Text().append(text);
  IsUnsaved(page) ? PutText(page, all) : void(ShowText(page, all));
}

void PutText(TabPage& page, std::string_view text, const TextFile& file) {
  KeepTypedText(page);
  const TextFile before = page;
  const int number = page.memo->TextNumber();
  ExchangeText(*page.memo, text);
  page.earlierFiles[number] = before;
  Take(page, file);
}

void NoteTextChange(TabPage& page) {
  const int number = page.memo->TextNumber();
  if (number == page.textNumber) return;
  page.earlierFiles[page.textNumber] = page;  // to do it again
  Take(page, page.earlierFiles[number]);
}

void BackUpText(const TabPage& page) {
  if (option::FilterBackup) WriteCopy(page, false);
}

void ExchangeWithCopy(TabPage& page) {
  if (!FileExists(MemoBackupPath(page)) || (page.treeName && page.memo->ReadOnly())) return;
  const KeptText kept = ReadCopy(page);
  if (!page.memo->IsEmpty()) WriteCopy(page, false);
  PutText(page, kept.text, kept.file);
}

std::string KeepDraft(const TabPage& page) { return WriteCopy(page, true); }

void EndDraft(const TabPage& page) { MakeOld(MemoBackupPath(page)); }

bool BringBackDraft(TabPage& page) {
  const std::string copy = MemoBackupPath(page);
  if (!FileExists(copy) || IsOld(copy)) return false;
  const KeptText kept = ReadCopy(page);
  if (kept.text.empty() && !kept.file.bytes) return false;
  Fill(page, kept.text, kept.file);
  const auto bytes = ReadFile(page.fileName);
  if (bytes && page.bytes == HashOf(*bytes)) Hold(OwnerOf(page), page.bytes, TextOfFile(page.fileName, *bytes));
  return true;
}
