#include "text/memo_files.h"

#include <algorithm>
#include <unordered_map>

#include "base/at_start.h"
#include "base/encoding.h"
#include "base/japanese.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/file_questions.h"
#include "document/higher_folders.h"
#include "document/lists/recent_documents.h"
#include "document/new_document.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/node_language.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/part_lines.h"
#include "platform/browser.h"
#include "platform/dialogs.h"
#include "platform/download.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/worker.h"
#include "settings/app_info.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/own_files.h"
#include "srcgen/output_files.h"
#include "text/run_program.h"

namespace {

std::string TextFileFilter() {
  std::string filter = Say("全てのﾌｧｲﾙ", "all file") + " (*.*)|*.*";
  for (const std::string& line : ShippedLines("file_kinds.txt", "texts")) {
    const std::vector<std::string> kind = Split(line, "|");
    filter += "|" + Say(kind[0], kind[1]) + " (*" + kind[2] + ")|*" + kind[2];
  }
  return filter;
}

bool HasOwnName(const TabPage& slot) { return !slot.fileName.empty() && !IsNewFileName(slot.fileName); }

// This program has written something else to its file since: from another page, or from the outline.
bool IsBehind(const TabPage& slot) {
  const auto bytes = ReadFile(slot.fileName);
  return bytes && slot.bytes && slot.bytes != HashOf(*bytes) && IsFileAsKnown(slot.fileName, *bytes);
}

bool NeedsName(const TabPage& slot) { return !HasOwnName(slot) || IsBehind(slot); }

// With their ends, of which a file can have several kinds.
std::vector<std::string_view> LinesWithEnds(std::string_view bytes) {
  std::vector<std::string_view> lines;
  while (!bytes.empty()) {
    size_t end = std::min(bytes.find_first_of("\r\n"), bytes.size());
    end += bytes.substr(end).starts_with("\r\n") ? 2 : end < bytes.size() ? 1 : 0;
    lines.push_back(bytes.substr(0, end));
    bytes.remove_prefix(end);
  }
  return lines;
}

std::string_view BreakOf(std::string_view line) {
  return line.substr(std::min(line.find_first_of("\r\n"), line.size()));
}

// What wasn't edited stays as it is in the file, to the last byte, and an edited line keeps its break. What stands
// between two edits is known by its words, wherever it was moved.
std::string WithUneditedLines(const std::string& file, const std::string& old, std::string_view text,
                              const std::string& bytes) {
  const std::string before = TextOfFile(file, old);
  if (before == text) return old;
  const auto oldLines = LinesWithEnds(before), newLines = LinesWithEnds(text);
  const auto oldBytes = LinesWithEnds(old), newBytes = LinesWithEnds(bytes);
  if (oldLines.size() != oldBytes.size() || newLines.size() != newBytes.size()) return bytes;  // two bytes a letter
  const size_t most = std::min(oldLines.size(), newLines.size());
  size_t first = 0, last = 0;
  while (first < most && oldLines[first] == newLines[first]) ++first;
  while (last < most - first && oldLines[oldLines.size() - last - 1] == newLines[newLines.size() - last - 1]) ++last;
  std::unordered_map<std::string_view, std::vector<size_t>> places;
  for (size_t i = first; i < oldLines.size() - last; ++i) places[oldLines[i]].push_back(i);
  std::string result;
  for (size_t i = 0; i < first; ++i) result += oldBytes[i];
  for (size_t i = first, at = first; i < newBytes.size() - last; ++i, ++at) {
    if (const auto same = places.find(newLines[i]); same != places.end()) {
      const auto next = std::ranges::lower_bound(same->second, at);
      at = next == same->second.end() ? same->second.back() : *next;
      result += oldBytes[at];
      continue;
    }
    const std::string_view ownBreak = BreakOf(newBytes[i]), there = at < oldBytes.size() ? BreakOf(oldBytes[at]) : "";
    result += newBytes[i].substr(0, newBytes[i].size() - ownBreak.size());
    result += ownBreak.empty() || there.empty() ? ownBreak : there;
  }
  for (size_t i = oldBytes.size() - last; i < oldBytes.size(); ++i) result += oldBytes[i];
  return TextOfFile(file, result) == text ? result : bytes;  // the edit can ask for another character set
}

std::string WithBreaksLike(std::string_view old, std::string_view text) {
  const LineBreak breaks = DetectLineBreak(DecodeWide(old).value_or(std::string(old)));
  const bool isPlain = breaks == LineBreak::Lf || (breaks == LineBreak::None && text.starts_with("#!"));
  return isPlain ? std::string(text) : ReplaceAll(text, "\n", breaks == LineBreak::Cr ? "\r" : "\r\n");
}

// Pages and scripts say what character set they are in. Elsewhere such words are a matter of the text.
bool IsDeclaredIn(const std::string& file) {
  return IsHtmlFileName(file) || !(IsTextLanguage | IsCOrCppLanguage)(GetFileLanguage(file));
}

// Another one than the file has until now.
bool IsDeclaredAnew(const std::string& file, std::string_view old, std::string_view text) {
  const int language = GetFileLanguage(file);
  return IsDeclaredIn(file) && !EqualsNoCase(DeclaredCharset(text, language), DeclaredCharset(old, language));
}

// A declared character set that lacks a sign gives way, as in a generated file.
std::string TextFor(const TabPage& slot, const std::string& file) {
  const int language = GetFileLanguage(file);
  const std::string text = slot.memo->Text(), declared(DeclaredCharset(text, language));
  std::string bytes;
  const bool isKnown =
      !slot.charset && IsDeclaredIn(file) && !declared.empty() && EncodeAsBrowser("a", declared, bytes);
  return isKnown && !EncodeAsBrowser(text, declared, bytes) ? DeclaringUtf8(text, language) : text;
}

// An edit keeps what the file's other readers rely on.
std::string EncodedLike(const std::string& file, std::string_view old, std::string_view text, const std::string& lines,
                        const char* charset) {
  std::string bytes;
  if (charset && EncodeAs(lines, charset, bytes)) return bytes;
  // JIS has no half-width kana.
  if (charset && EncodeAs(ToFullWidth(lines), charset, bytes)) return bytes;
  const std::string declared(DeclaredCharset(text, GetFileLanguage(file)));
  if (IsDeclaredAnew(file, old, text) && EncodeAsBrowser(lines, declared, bytes)) return bytes;
  TextEncoding encoding = TextEncoding::Utf8;
  DecodeText(old, &encoding);
  const bool isPlain = std::ranges::all_of(old, [](char byte) { return static_cast<unsigned char>(byte) < 0x80; });
  const KanjiCode code = DetectKanjiCode(old);
  for (const char* wide : {"UTF-16LE", "UTF-16BE"}) {
    std::string mark;
    if (EncodeAs("\uFEFF", wide, mark) && old.starts_with(mark) && EncodeAs(lines, wide, bytes)) return mark + bytes;
  }
  if (encoding == TextEncoding::Utf8WithMark) return "\xEF\xBB\xBF" + lines;
  if (code == KanjiCode::Jis && EncodeAs(lines, "ISO-2022-JP", bytes)) return bytes;
  if (isPlain) return EncodeAs(lines, CharsetOf(MainDocument(), text, file), bytes) ? bytes : lines;
  if (const std::string western = WesternCharset(old, UserIsInJapan()); !western.empty()) {
    return EncodeAsBrowser(lines, western, bytes) ? bytes : lines;
  }
  if (encoding == TextEncoding::Utf8) return lines;
  if (code == KanjiCode::Euc && EncodeAs(lines, "EUC-JP", bytes)) return bytes;
  return EncodeText(lines);
}

std::string BytesFor(std::string_view text, const std::string& file, const char* charset) {
  const std::string old = ReadFile(file).value_or(""), lines = WithBreaksLike(old, text);
  std::string bytes = IsOutlineFileName(file) ? EncodeText(lines, old) : EncodedLike(file, old, text, lines, charset);
  if (!charset && !old.empty() && !IsDeclaredAnew(file, old, text)) bytes = WithUneditedLines(file, old, text, bytes);
  if (!charset && TextOfFile(file, bytes) != text) bytes = lines;
  return WithMark(file, text, bytes);
}

std::string ActiveFolder(const TabPage& slot) {
  const Modifiers keys = HeldKeys();
  const bool ofDocument = keys.ctrl || keys.shift || slot.fileName.empty();
  return std::string(FolderOf(ofDocument ? MainDocument().fileName : slot.fileName));
}

bool WriteText(const std::string& file, std::string_view bytes) {
  return ConfirmNoTree(file) && ConfirmWritten(file, WriteFile(file, bytes));
}

// The file is the panel's from then on.
bool SaveTo(const std::string& file, TabPage& slot) {
  const std::string text = TextFor(slot, file), bytes = BytesFor(text, file, slot.charset);
  if (!WriteText(file, bytes)) return false;
  slot.fileName = file;
  NoteSaved(slot, text, bytes);
  return true;
}

bool AskToSave(TabPage& slot, const std::string& question) {
  const Answer answer = ShowMessageDlg(WithoutControls(question), MessageKind::Warning, Buttons::YesNoCancel);
  return answer == Answer::No || (answer == Answer::Yes && SaveMemo(slot));
}

// Opened by the desktop, as the user listed it.
bool IsAddedExtForActivation(std::string_view extension) {
  const std::vector<PartLine> lines = ReadTopLines(TemplatePath("_AddedExtForActivation.pat"));
  return std::any_of(lines.begin(), lines.end(),
                     [&](const PartLine& line) { return line.title.starts_with(extension); });
}

bool BelongsToOtherProgram(const std::string& file) {
  const std::string extension = LowerCase(ExtensionOf(file));
  return extension == ".doc" || extension == ".ppt" || extension == ".xls" || IsAddedExtForActivation(extension) ||
         !BeginsAsText(ReadPiece(file, 0, kBeginning));
}

void OpenChosenFile(TabPage& slot, const std::string& folder, const std::string& name = {}) {
  FileDialog dialog{.title = Say("開く", "Open"), .folder = folder, .name = name, .filter = TextFileFilter()};
  const std::string file = AskOpenFile(dialog);
  if (const TabPage* page = file.empty() ? nullptr : OpenFileInMemo(file, slot)) page->memo->Focus();
}

void OpenFileIntoEditPanel(Command&) { OpenChosenFile(EditPanel(), ActiveFolder(EditPanel())); }
const CommandEntry openFileIntoEditPanel{"OpenFileIntoEditPanel", OpenFileIntoEditPanel};

void OpenFileIntoActiveMemo(Command& command) {
  TabPage* slot = ActiveTextPage();
  if (!slot) return;
  if (command.variant == "again") {
    const std::string file = slot->fileName;
    if (!file.empty() && ConfirmExists(file)) LoadFileIntoMemo(file, *slot);
    slot->memo->Focus();
    return;
  }
  const std::string selected = slot->memo->SelectedText();
  if (command.variant == "template") {
    OpenChosenFile(*slot, TemplatesFolder());
  } else if (selected.starts_with('/') && FileExists(selected)) {
    OpenChosenFile(*slot, std::string(FolderOf(selected)), std::string(FileNameOf(selected)));
  } else {
    OpenChosenFile(*slot, ActiveFolder(*slot));
  }
}
const CommandEntry openFileIntoActiveMemo{"OpenFileIntoActiveMemo", OpenFileIntoActiveMemo};

void SaveMemoAsCommand(Command& command) {
  TabPage* slot = ActiveTextPage();
  if (!slot) return;
  std::string folder;
  if (command.variant == "server1") folder = Lists.serverDirs.Current();
  if (command.variant == "server2") folder = Lists.serverDir2s.Current();
  if (command.variant == "template") folder = TemplatesFolder();
  SaveMemoAs(*slot, folder);
}
const CommandEntry saveMemoAsCommand{"SaveMemoAsCommand", SaveMemoAsCommand};

void OverwriteActiveMemoFile(Command&) {
  TabPage* slot = ActiveTextPage();
  if (slot && SaveMemo(*slot)) UpdateWindowTitle();
}
const CommandEntry overwriteActiveMemoFile{"OverwriteActiveMemoFile", OverwriteActiveMemoFile};

void ClearActiveMemo(Command&) {
  if (TabPage* slot = ActiveTextPage()) ClearMemo(*slot);
}
const CommandEntry clearActiveMemo{"ClearActiveMemo", ClearActiveMemo};

void NewEditFile(Command&) {
  TabPage* slot = ActiveTextPage();
  if (slot && MayReplaceText(*slot)) ClearMemo(*slot);
}
const CommandEntry newEditFile{"NewEditFile", NewEditFile};

// A text without a file is shown from a temporary one.
void SaveAndViewMemoFile(Command& command) {
  TabPage* slot = command.variant == "node" ? PaneOf(FocusedDocument()).text : ActiveTextPage();
  if (!slot) return;
  std::string file = slot->fileName;
  if (!HasOwnName(*slot)) {
    static const std::string temporary = TemporaryFile("HTML", ".html");
    file = temporary;
  }
  if (file == slot->fileName ? !SaveMemo(*slot) : !SaveMemoToFile(*slot, file)) return;
  if (file.ends_with(".rbw") || file.ends_with(".smil") || file.ends_with(".wsf")) {
    OpenOutside(file);
  } else {
    ActivatePage(WebPanel().name);
    WebPanel().browser->Navigate(file);
  }
}
const CommandEntry saveAndViewMemoFile{"SaveAndViewMemoFile", SaveAndViewMemoFile};

}  // namespace

TabPage* PageWithUnsaved(const std::string& file) {
  const auto found = std::ranges::find_if(TextPages, [path = RealPath(file)](const TabPage& page) {
    return page.memo && !page.treeName && RealPath(page.fileName) == path && IsUnsaved(page);
  });
  return found == TextPages.end() ? nullptr : &found->get();
}

void ClearMemo(TabPage& slot) {
  TextFile file;
  if (!slot.treeName) {
    const std::string name = ChangeExtension(kNewFileName, ExtensionOf(slot.fileName));
    const std::string folder =
        IsOnRemovableDrive(slot.fileName) ? TemplatesFolder() : std::string(FolderOf(slot.fileName));
    file.fileName = CombinePath(folder, name);
  }
  PutText(slot, "", file);
  slot.memo->Select(0);
  UpdateWindowTitle();
}

bool LoadFileIntoMemo(const std::string& file, TabPage& slot, bool remember) {
  if (!slot.memo) return true;
  Memo& memo = *slot.memo;
  const bool again = slot.fileName == file;
  const size_t start = memo.SelectionStart(), length = memo.SelectionLength();
  if (!ShowFile(slot, file)) return false;
  const bool isRead = slot.bytes;
  if (again && isRead) memo.Select(start, length);
  if (isRead && remember) AddRecentFile(file, 0);
  UpdateWindowTitle();
  if (!isRead && FileExists(file)) {
    ShowMessageLang("ﾌｧｲﾙ " + file + " を読み込めません", "file " + file + " can't be read");
  }
  return true;
}

bool SaveMemoToFile(const TabPage& slot, const std::string& file) {
  return WriteText(file, BytesFor(TextFor(slot, file), file, slot.charset));
}

bool SaveMemo(TabPage& slot) {
  if (NeedsName(slot)) return SaveMemoAs(slot);
  const std::string file = slot.fileName;
  const std::optional<std::string> old = ReadFile(file);
  if (!old && !ConfirmOverwrite(file)) return false;
  if (old && slot.bytes != HashOf(*old) && *old != BytesFor(TextFor(slot, file), file, slot.charset)) {
    if (slot.bytes ? !ConfirmChanged(file) : !ConfirmOverwrite(file)) return false;
  }
  return SaveTo(file, slot);
}

// Beside an outline a save means the text that has the caret as well, if that has a file.
static bool IsSaveMeantFor(const TabPage& page, bool isAlone) {
  const bool hasCaret = IsTextPanelActive(), isUnsaved = IsUnsaved(page);
  if (!isAlone) return hasCaret && isUnsaved && HasOwnName(page);
  if (hasCaret) return isUnsaved || HasOwnName(page);
  const bool isOutlineBegun = MainDocument().tree.Changes() > 0;  // it isn't just there since the start
  return isUnsaved && !page.memo->IsEmpty() && !isOutlineBegun;
}

// A page that isn't shown is never written.
static std::optional<bool> SaveShownText(bool isAlone) {
  TabPage* page = ActiveTextPage();
  if (!page || page == &TextPanel() || ShowsNodes(*page) || !IsSaveMeantFor(*page, isAlone)) return {};
  const bool isSaved = SaveMemo(*page);
  if (isSaved) ShowSaved(page->fileName);
  return isSaved;
}
static const AtStart savesShownText{[] { Higher().saveText = SaveShownText; }};

static bool AskAboutText(TabPage& slot) {
  if (NeedsName(slot)) {
    const std::string panel = "[" + Say(slot.japanese, slot.english) + "] ";
    return AskToSave(slot, panel + Say("変更されています 名前をつけて保存しますか?", "Save with name?"));
  }
  return AskToSave(slot, Say(FileExists(slot.fileName) ? "変更されています 上書き保存しますか?" : "保存しますか?",
                             "Save changes to " + std::string(FileNameOf(slot.fileName)) + "?"));
}
static const AtStart asksAboutTexts{[] { askAboutText = AskAboutText; }};

bool ConfirmSaveMemoOnExit(TabPage& slot) {
  if (!IsUnsaved(slot)) return true;
  const std::string caption = Say(slot.japanese, slot.english);
  if (NeedsName(slot)) {
    return AskToSave(slot, Say(caption + "が変更されています 保存しますか?", "Save " + caption + "?"));
  }
  return AskToSave(
      slot, Say(caption + (FileExists(slot.fileName) ? "が変更されています 上書き保存しますか?" : "を保存しますか?"),
                "Save " + caption + " as " + std::string(FileNameOf(slot.fileName)) + "?"));
}

bool SaveMemoAs(TabPage& slot, const std::string& folder, const std::string& name) {
  FileDialog dialog{.title = Say("名前を付けて保存", "Save As"),
                    .folder = folder.empty() ? ActiveFolder(slot) : folder,
                    .name = name.empty() ? std::string(FileNameOf(slot.fileName)) : name,
                    .filter = TextFileFilter()};
  const auto answer = AskSaveFile(dialog);
  if (!answer || answer->empty()) return false;
  std::string file = *answer;
  const auto kind = static_cast<size_t>(dialog.filterIndex);
  const std::vector<std::string> kinds = ShippedLines("file_kinds.txt", "texts");
  if (!HasKnownExtension(file) && kind >= 2 && kind - 2 < kinds.size()) file += Split(kinds[kind - 2], "|")[2];
  if (file != *answer && !ConfirmOverwrite(file)) return false;  // the dialog asked about another name
  if (!SaveTo(file, slot)) return false;
  AddRecentFile(file, slot.memo->SelectionStart());
  ShowFileOfPage();
  UpdateWindowTitle();
  return true;
}

bool ShowFileInMemo(const std::string& file, TabPage& slot, bool remember) {
  if (!LoadFileIntoMemo(file, slot, remember)) return false;
  ActivatePage(slot.name);
  return true;
}

TabPage* OpenFileInMemo(const std::string& given, TabPage& wanted, size_t caret) {
  if (BelongsToOtherProgram(given)) {
    AddRecentFile(given, 0);
    OpenOutside(given);
    return nullptr;
  }
  const std::string file = IsUrl(given) ? given : BehindShortcut(given);
  if (!IsUrl(file) && !FileExists(file)) {
    ShowMessageLang("ﾌｧｲﾙ " + file + " が存在しません", "file " + file + " doe's not exist");
    return nullptr;
  }
  TabPage* const unsaved = PageWithUnsaved(file);
  TabPage& slot = unsaved ? *unsaved : wanted.treeName ? EditPanel() : wanted;
  if (unsaved) {
    AddRecentFile(file, 0);
  } else if (IsUrl(file)) {
    std::optional<std::string> text;
    WorkerRun::WithAbortBox(file, [&](WorkerRun& run) { text = FetchUrlText(file, [&] { return !run.Go(); }); });
    // The name stays, but a save asks before it goes there.
    if (!text || !ShowText(slot, *text, slot.fileName)) return nullptr;
  } else {
    if (!LoadFileIntoMemo(file, slot)) return nullptr;
    slot.memo->Select(std::min(caret, slot.memo->Text().size()));
  }
  ActivatePage(slot.name);
  return &slot;
}
