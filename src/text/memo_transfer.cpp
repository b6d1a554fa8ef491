// Texts on their way between the panels, to the comparison program and to the other programs of the user.
#include <algorithm>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/lists/recent_documents.h"
#include "document/load.h"
#include "document/open.h"
#include "document/server_places.h"
#include "outline/active_files.h"
#include "outline/file_names.h"
#include "outline/panes.h"
#include "outline/tool_messages.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/tool_paths.h"
#include "text/insert_text.h"
#include "text/memo_files.h"

namespace {

// A text that would be copied onto itself gives way to its twin: "-> Src" in Src takes Src2.
struct TransferRow {
  std::string_view variant;
  int target;
  int twin = 0;
  bool moves = false;
};
constexpr TransferRow kTransfers[] = {
    {"text", 1},
    {"text", 1},
    {"text2", 6},
    {"text3", 8},
    {"src", 2, 9},
    {"src", 2, 9},
    {"src2", 9, 2},
    {"edit", 5, 3},
    {"edit", 5, 3},
    {"edit2", 3, 5},
    {"result", 4},
    {"only-edit", 5},
    {"only-edit2", 3},
    {"only-src", 2},
    {"edit-and-edit2", 3},
    {"move-to-edit", 5, 0, true},
    {"move-to-edit2", 3, 0, true},
    {"move-to-src", 2, 0, true},
    {"move-to-text", 1, 0, true},
};

MemoSlot& Slot(int number) { return *FindMemoSlot("Memo" + std::to_string(number)); }

void PutText(MemoSlot& target, const std::string& text) {
  BackUpText(target, target.memo->Text());
  target.memo->Replace(0, target.memo->Text().size(), text);
}

void CopyToPanel(Command& command) {
  MemoSlot* source = ActiveMemo();
  const auto* row = RowOf(kTransfers, command);
  if (!source) return;
  const int other = ActivePage() == "RefTextPanel" ? 8 : 6;
  MemoSlot& target = Slot(row ? row->target : other);
  if (source == &target && row && row->twin) source = &Slot(row->twin);
  if (source == &target || (&target == &MemoSlots[0] && target.memo->ReadOnly())) return;

  const std::string text = source->memo->Text();
  const size_t firstLine = source->memo->FirstVisibleLine();
  PutText(target, text);
  if (command.variant == "edit-and-edit2") PutText(Slot(5), text);
  if (row && row->moves) source->memo->Replace(0, text.size(), "");
  ActivatePage(target.pageName);
  target.memo->Focus();
  target.memo->Select(0);
  target.memo->ScrollToLine(firstLine);
}

// Comparing. Each panel has a file of its own for that, which lasts for the run.

std::string FileForComparing(const MemoSlot& slot) {
  static std::array<std::string, MemoSlots.size()> files;
  std::string& file = files[static_cast<size_t>(&slot - MemoSlots.data())];
  if (file.empty()) file = TemporaryFile(slot.english, ".txt");
  return SaveMemoToFile(slot, file) ? file : std::string();
}

void Compare(const std::string& left, const std::string& right) {
  const std::string& tool = ToolPath(option::UseDiff2 ? "Diff2" : "Diff");
  if (left.empty() || right.empty()) return;
  if (tool.empty()) return ShowMessageLang("差分表示用ﾂｰﾙを設定してください", "Please Set Diff");
  StartProgram({tool, left, right});
}

struct PairRow {
  std::string_view variant;
  int left, right;
  std::string_view pages = {};  // empty: any
};
constexpr PairRow kPairs[] = {
    {"text-src", 1, 2},
    {"text-src2", 1, 9},
    {"text-edit", 1, 5},
    {"text-edit2", 1, 3},
    {"src-edit", 2, 5, "EditPanel SrcPanel"},
    {"src-edit", 9, 3, "MemoPanel Src2Panel"},
    {"twins", 1, 6, "TextPanel"},
    {"twins", 5, 3, "EditPanel MemoPanel"},
    {"twins", 2, 9, "SrcPanel Src2Panel"},
    {"edit-edit2", 5, 3},
    {"edit-src", 5, 2},
    {"edit-text", 5, 1},
    {"src-edit2", 2, 3},
    {"src-text", 2, 1},
    {"text-text2", 1, 6},
};

void ComparePanels(Command& command) {
  const std::string page = ActivePage();
  for (const PairRow& row : kPairs) {
    if (command.variant != row.variant || (!row.pages.empty() && !Contains(row.pages, page))) continue;
    return Compare(FileForComparing(Slot(row.left)), FileForComparing(Slot(row.right)));
  }
}

void CompareWithFile(Command& command) {
  const MemoSlot* slot = ActiveMemo();
  if (!slot) return;
  if (command.variant == "snapshot") {
    const std::string snapshot = FindSnapshotCopy(FocusedDocument().fileName);
    return snapshot.empty() ? void() : Compare(snapshot, FileForComparing(*slot));
  }
  std::string file = GetActivePageFileName();
  if (command.variant == "chosen-file") {
    FileDialog dialog{.title = Say("比較するﾌｧｲﾙ", "Compare with"),
                      .folder = std::string(FolderOf(file)),
                      .name = std::string(FileNameOf(file)),
                      .filter = Say("全てのﾌｧｲﾙ (*.*)|*.*", "all (*.*)|*.*")};
    file = AskOpenFile(dialog);
  }
  if (!file.empty() && FileExists(file)) Compare(FileForComparing(*slot), file);
}

void CompareTexts(Command& command) {
  const bool withFile = command.variant == "file" || command.variant == "chosen-file" || command.variant == "snapshot";
  withFile ? CompareWithFile(command) : ComparePanels(command);
}

// The panel's file in other programs.
void OpenInProgram(Command& command) {
  MemoSlot* slot = ActiveMemo();
  if (!slot) return;
  if (slot->fileName.empty() ? !SaveMemoAs(*slot) : slot->modified && !SaveMemoToFile(*slot, slot->fileName)) return;
  slot->modified = false;
  if (command.variant == "editor" && HasTool("Editor")) {
    StartProgram({ToolPath("Editor"), slot->fileName});
  } else {
    OpenWithDesktop(slot->fileName);
  }
}

void OpenFavorite(Command& command) {
  MemoSlot* slot = ActiveMemo();
  const size_t index = static_cast<size_t>(command.index - 1);
  if (!slot || index >= Lists.textBookMarks.entries.size()) return;
  const std::string file = Lists.textBookMarks.entries[index].key;
  if (command.ctrl && command.shift) {
    if (Control* status = FindControl("StatusBar1")) status->SetText(file);
  } else if (command.shift) {
    SaveMemoAs(*slot, std::string(FolderOf(file)), std::string(FileNameOf(file)));
  } else if (command.ctrl) {
    Lists.textBookMarks.Remove(index);
  } else if (FileExists(file)) {
    OpenFileInMemo(file, *slot);
  } else {
    ShowBilingualMessage(file + " が存在しません", file + " not exist");
  }
}

// The popup menu of the panels opens its files in the edit panel, other menus in the one that is shown.
void OpenRecent(Command& command) {
  StoredEntry* entry = ListEntryOf(command, Lists.prevEditFiles);
  if (!entry) return;
  const StoredEntry recent = *entry;
  if (command.shift) return AddFavoriteTextFile(recent.key);
  if (!ConfirmExists(recent.key)) return;
  MemoSlot* shown = command.variant == "shown-panel" ? ActiveMemo() : nullptr;
  MemoSlot& slot = shown ? *shown : Slot(5);
  if (OpenFileInMemo(recent.key, slot, static_cast<size_t>(std::max(recent.position, 0)))) ActivatePage(slot.pageName);
}

void AddFavorite(Command&) {
  const MemoSlot* slot = ActiveMemo();
  if (slot && !slot->fileName.empty()) AddFavoriteTextFile(slot->fileName);
}

// "Singleton_CPP.cpp" among the templates, for a panel with a C++ file.
bool InsertTemplate(PanelText& panel, Command& command) {
  const std::string extension(ExtensionOf(panel.slot->fileName));
  const std::string language = UpperCase(std::string_view(extension).substr(extension.empty() ? 0 : 1));
  const auto bytes = ReadFile(TemplatePath(command.value + "_" + language + extension));
  if (bytes) InsertText(panel, TextFromFile(*bytes));
  return bytes.has_value();
}

void OpenInTree(Command&) {
  const MemoSlot* slot = ActiveMemo();
  if (slot && !slot->fileName.empty()) OpenFileIntoTree(MainDocument(), slot->fileName);
}

void OpenGeneratedFile(Command&) {
  const MemoSlot* slot = ActiveMemo();
  if (!slot) return;
  const std::string file = GeneratedFileIn(slot->memo->Text());
  if (!file.empty()) OpenWithDesktop(file);
}

void PrintText(Command&) {
  if (const MemoSlot* slot = ActiveMemo()) slot->memo->Print();
}

// Its outline goes beside the source, never over it.
void NameDocumentAfterSource(Command&) {
  const std::string& file = Slot(2).fileName;
  if (file.empty()) return;
  SetTreeFileName(MainDocument(), ChangeExtension(file, ".pat"));
  UpdateWindowTitle();
}

void EditSourceFile(Command&) {
  const std::string file = GetSrcFileName(FocusedDocument());
  if (!FileExists(file)) return;
  MemoSlot* slot = ActiveMemo();
  if (slot) OpenFileInMemo(file, *slot);
}

void OpenCompileLog(Command&) {
  const std::string file = TemplatePath("Compile.log");
  if (FileExists(file)) LoadFileIntoMemo(file, Slot(4), false);
}

const CommandEntry commands[] = {
    {"CopyToMemoClick", CopyToPanel},         {"DiffSrcAndMemoClick", CompareTexts},
    {"DiffMemosCommand", ComparePanels},      {"ComActivateOpenMethodClick", OpenInProgram},
    {"TextBookMark1Click", OpenFavorite},     {"AddFavoriteTextFileCommand", AddFavorite},
    {"OpenRecentTextFileEntry", OpenRecent},  {"InsertTemplateItemClick", Edits<InsertTemplate>},
    {"CopyToTreeClick", OpenInTree},          {"SetCurrentBySrcClick", NameDocumentAfterSource},
    {"RegisterSrcFileClick", EditSourceFile}, {"OpenCompileLogClick", OpenCompileLog},
    {"PrintActiveMemo", PrintText},           {"OpenGeneratedFileInMemo", OpenGeneratedFile},
};

}  // namespace
