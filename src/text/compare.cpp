// Comparing outlines, texts, files and folders.
#include <array>
#include <map>
#include <optional>
#include <vector>

#include "base/command_text.h"
#include "base/japanese.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/file_questions.h"
#include "document/save.h"
#include "document/server_places.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/trust.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/toolkit.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings_store.h"
#include "settings/tool_paths.h"
#include "text/memo_files.h"
#include "text/run_program.h"

namespace {

constexpr std::string_view kBetween = " - ";

// What the file says: its character set is no difference, nor how many blanks stand before a note.
std::string WordsOf(const std::string& file, const std::string& bytes) {
  if (!HoldsText(bytes)) return bytes;
  std::string text = TextOfFile(file, bytes);
  if (!IsOutlineFileName(file)) return text;
  Tree tree;
  ParseTreeFile(tree, text);
  return WriteTreeText(tree.Root());
}

bool IsWrittenOtherwise(const std::string& bytes, const std::string& words) {
  return bytes != words && ConvertLineBreaks(bytes, LineBreak::Lf) != words;
}

using Pair = std::array<std::string, 2>;

// Copies of what differs in two folders, as it reads. What one of them lacks is there by its name. False: the files
// themselves read so.
bool CopyDifferences(const Pair& folders, const Pair& copies) {
  std::map<std::string, std::array<std::optional<bool>, 2>> entries;  // whether it is a folder
  for (size_t side : {0, 1}) {
    MakeFolders(copies[side]);
    for (const FolderEntry& entry : ListFolder(folders[side])) entries[entry.name][side] = entry.isFolder;
  }
  bool isOtherwise = false;
  for (const auto& [name, isFolder] : entries) {
    const Pair files{CombinePath(folders[0], name), CombinePath(folders[1], name)};
    const Pair texts{CombinePath(copies[0], name), CombinePath(copies[1], name)};
    if (IsLink(files[0]) || IsLink(files[1])) continue;  // which may lead back here
    if (isFolder[0] == true && isFolder[1] == true) {
      isOtherwise |= CopyDifferences(files, texts);
      continue;
    }
    const bool areFiles = isFolder[0] == false && isFolder[1] == false;
    const Pair bytes = areFiles ? Pair{ReadFile(files[0]).value_or(""), ReadFile(files[1]).value_or("")} : Pair();
    if (areFiles && bytes[0] == bytes[1]) continue;
    for (size_t side : {0, 1}) {
      const std::string words = WordsOf(files[side], bytes[side]);
      isOtherwise |= IsWrittenOtherwise(bytes[side], words);
      if (isFolder[side] == true) MakeFolders(texts[side]);
      if (isFolder[side] == false) WriteFile(texts[side], words);
    }
  }
  return isOtherwise;
}

// The files or folders, or copies of what they say.
Pair AsTheyRead(const Pair& given) {
  static int number = 0;
  const std::string folder = CombinePath(TemporaryFolder(), "diff" + std::to_string(++number));
  const Pair copies{CombinePath(folder, "1_" + std::string(FileNameOf(given[0]))),
                    CombinePath(folder, "2_" + std::string(FileNameOf(given[1])))};
  if (FolderExists(given[0])) return CopyDifferences(given, copies) ? copies : given;
  Pair read = given;
  for (size_t side : {0, 1}) {
    const auto bytes = ReadFile(given[side]);
    if (!bytes) continue;  // an outline that went away is no empty one, as the comparison says
    const std::string words = WordsOf(given[side], *bytes);
    if (IsWrittenOtherwise(*bytes, words) && MakeFolders(folder) && WriteFile(copies[side], words).empty()) {
      read[side] = copies[side];
    }
  }
  return read;
}

// Above the differences of a file diff writes the letters of its name as numbers: "\350\241\250.js" is "表.js".
std::string WithPlainNames(std::string output) {
  std::string text;
  for (const std::string& line : Lines(output)) {
    const bool isHead = line.starts_with("diff ") || line.starts_with("--- \"") || line.starts_with("+++ \"");
    std::string plain;
    for (size_t at = 0; isHead && at < line.size(); ++at) {
      const std::string code = line.substr(at, 4);
      const bool isByte = code.size() == 4 && (code.starts_with("\\2") || code.starts_with("\\3")) &&
                          code.find_first_not_of("01234567", 1) == code.npos;
      plain += isByte ? static_cast<char>(std::stoi(code.substr(1), nullptr, 8)) : line[at];
      if (isByte) at += 3;
    }
    text += (isHead && IsValidUtf8(plain) ? plain : line) + "\n";
  }
  return text;
}

// In the comparison program of the user; without one the result panel shows how they differ.
void CompareFiles(const std::string& left, const std::string& right) {
  if (left.empty() || right.empty()) return;
  const std::string_view tool = option::UseDiff2 ? "Diff2" : "Diff";
  if (HasTool(tool)) {
    SaveSettingsForOthers();
    StartProgram(SplitCommand(ToolCommand(tool) + " " + QuotedArgument(left) + " " + QuotedArgument(right)));
    return;
  }
  // How a file ends its lines is no difference.
  const std::string diff = std::string("diff --strip-trailing-cr ") + (FolderExists(left) ? "-ru " : "-u ");
  const Pair read = AsTheyRead({left, right});
  RunProgram({.command = diff + QuotedArgument(read[0]) + " " + QuotedArgument(read[1]), .reading = WithPlainNames});
}

void CompareAndRemember(const std::string& left, const std::string& right, StoredList& history) {
  if (left.empty() || right.empty()) return;
  CompareFiles(left, right);
  history.Add({.key = left + std::string(kBetween) + right, .stamp = NextMySeq()});
}

// --- Outlines

std::string FileOf(const Document& document) {
  const std::string name = "Tree" + std::to_string(&document - Documents.data() + 1) + ".pat";
  const std::string file = CombinePath(TemporaryFolder(), name);
  return SaveTreeToFile(document, file) ? file : std::string();
}

void CompareTrees(Command& command) {
  struct Sides {
    std::string_view variant;
    const Document &left, &right;
  };
  const Sides sides[] = {{"1-2", MainDocument(), WorkDocument()},
                         {"1-3", MainDocument(), LinkDocument()},
                         {"3-2", LinkDocument(), WorkDocument()}};
  const BusyCursor busy;
  if (command.variant == "file") return CompareFiles(FileOf(FocusedDocument()), MainDocument().fileName);
  for (const Sides& each : sides) {
    if (command.variant != each.variant || each.left.tree.Count() == 1 || each.right.tree.Count() == 1) continue;
    CompareFiles(FileOf(each.left), FileOf(each.right));
  }
}
const CommandEntry compareTrees{"CompareTrees", CompareTrees};

// --- The document as it once was

std::string ReferenceOf(const Document& document) {
  return std::string(WithoutExtension(document.fileName)) + "_ref.pat";
}

// An old copy stays the reference.
void CopyToReference(Command&) {
  const std::string& file = MainDocument().fileName;
  const std::string copy = ReferenceOf(MainDocument());
  if (!FileExists(file)) return;
  if (FileExists(copy)) return ShowStatus(Say("既にあります: ", "There is already ") + copy);
  if (!MayWrite(MainDocument(), copy) || !ConfirmOverwrite(copy)) return;
  const std::string error = CopyFile(file, copy);
  if (!error.empty()) return ShowWarning(error);
  ShowStatus(Say("複製しました: ", "Copied to ") + copy);
}
const CommandEntry copyToReference{"CopyToReference", CopyToReference};

void CompareWithReference(Command&) {
  const std::string reference = ReferenceOf(MainDocument());
  if (!FileExists(reference)) return SayMissing(reference);
  CompareFiles(reference, FileOf(MainDocument()));
}
const CommandEntry compareWithReference{"CompareWithReference", CompareWithReference};

// --- Texts

// The text in a file with the line breaks and the character set of the one that it is compared with: they are no
// difference between texts.
std::string FileOf(const TabPage& slot, const std::string& other = {}) {
  const std::string file = CombinePath(TemporaryFolder(), std::string(slot.english) + ".txt");
  WriteFile(file, ReadFile(other).value_or(""));
  return SaveMemoToFile(slot, file) ? file : std::string();
}

void CompareMemos(std::string_view left, std::string_view right) {
  const BusyCursor busy;
  CompareFiles(FileOf(*FindTextPage(left)), FileOf(*FindTextPage(right)));
}

// A panel has its pair: the text or its twin, the source and what is edited.
struct PanelPair {
  std::string_view variant, pages, left, right;
};
constexpr PanelPair kPairs[] = {
    {"source-edit", "EditPanel SrcPanel", "Memo2", "Memo5"},
    {"source-edit", "MemoPanel Src2Panel", "Memo9", "Memo3"},
    {"twin", "TextPanel", "Memo1", "Memo6"},
    {"twin", "EditPanel MemoPanel", "Memo5", "Memo3"},
    {"twin", "SrcPanel Src2Panel", "Memo2", "Memo9"},
};

// The variant names the two panels, "Memo1,Memo2", or their relation.
void CompareTexts(Command& command) {
  const TextPair named = SplitAt(command.variant, ",");
  if (named.found) return CompareMemos(named.before, named.after);
  const std::string page = ActivePage();
  for (const PanelPair& pair : kPairs) {
    if (command.variant == pair.variant && Contains(pair.pages, page)) return CompareMemos(pair.left, pair.right);
  }
}
const CommandEntry compareTexts{"CompareTexts", CompareTexts};

std::string ChooseFile(const std::string& like, const std::string& filter) {
  FileDialog dialog{.title = Say("比較するﾌｧｲﾙ", "Compare with"),
                    .folder = std::string(FolderOf(like)),
                    .name = std::string(FileNameOf(like)),
                    .filter = filter};
  return AskOpenFile(dialog);
}

void SayNoSnapshot() { ShowMessageLang("ｽﾅｯﾌﾟｼｮｯﾄが存在しません", "snapshot does not exist"); }

// The panel's text and its own file, a chosen one, or the copy in the last snapshot.
void CompareTextWithFile(Command& command) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  std::string file = GetActivePageFileName();
  if (command.variant == "snapshot") {
    file = FindSnapshotCopy(FocusedDocument().fileName);
    if (file.empty()) return SayNoSnapshot();
    return CompareFiles(file, FileOf(*slot, file));
  }
  if (command.variant == "chosen") file = ChooseFile(file, Say("全てのﾌｧｲﾙ (*.*)|*.*", "all (*.*)|*.*"));
  if (!file.empty() && FileExists(file)) CompareFiles(FileOf(*slot, file), file);
}
const CommandEntry compareTextWithFile{"CompareTextWithFile", CompareTextWithFile};

// --- Files and folders

std::string FileInChosenFolder(const std::string& file) {
  const std::string folder = SelectFolder();
  const std::string other = folder.empty() ? folder : CombinePath(folder, FileNameOf(file));
  return FileExists(other) ? other : std::string();
}

std::string SnapshotOf(const std::string& file) {
  std::string copy = FindSnapshotCopy(file);
  if (copy.empty()) SayNoSnapshot();
  return copy;
}

std::string ChosenOutline(const std::string& file) { return ChooseFile(file, GetPatFileFilter()); }
std::string ChosenFolder(const std::string&) { return SelectFolder(); }
std::string SnapshotFolder(const std::string& folder) {
  std::string snapshot = FindSnapshotFolder(folder);
  if (snapshot.empty()) SayNoSnapshot();
  return snapshot;
}

void CompareFileOrFolder(Command& command) {
  struct Row {
    std::string_view variant;
    std::string (*other)(const std::string& file);
    bool folders = false;
  };
  constexpr Row rows[] = {
      {"same-name", FileInChosenFolder},
      {"file", ChosenOutline},
      {"snapshot", SnapshotOf},
      {"folder", ChosenFolder, true},
      {"snapshot-folder", SnapshotFolder, true},
  };
  const BusyCursor busy;
  for (const Row& row : rows) {
    if (command.variant != row.variant) continue;
    const std::string file = row.folders ? std::string(FolderOf(MainDocument().fileName)) : FocusedDocument().fileName;
    CompareAndRemember(file, row.other(file), row.folders ? Lists.diffedFolderNames : Lists.diffedFileNames);
  }
}
const CommandEntry compareFileOrFolder{"CompareFileOrFolder", CompareFileOrFolder};

// Names may hold what divides them: the sides are those that exist.
TextPair SidesOf(std::string_view pair) {
  TextPair first;
  for (size_t at = 0; (at = pair.find(kBetween, at)) != pair.npos; ++at) {
    const TextPair sides{pair.substr(0, at), pair.substr(at + kBetween.size()), true};
    const auto exists = [](std::string_view name) {
      return FileExists(std::string(name)) || FolderExists(std::string(name));
    };
    if (exists(sides.before) && exists(sides.after)) return sides;
    if (!first.found) first = sides;
  }
  return first;
}

void CompareAgain(Command& command) {
  StoredList& history = command.variant == "folders" ? Lists.diffedFolderNames : Lists.diffedFileNames;
  TextPair sides = SidesOf(command.value);
  if (!sides.found) return;
  if (sides.before.ends_with('\\') || sides.before.ends_with('/')) sides.before.remove_suffix(1);
  CompareFiles(std::string(sides.before), std::string(sides.after));
  history.Add({.key = command.value, .stamp = NextMySeq()});
}
const CommandEntry compareAgain{"CompareAgain", CompareAgain};

}  // namespace
