// Texts on their way between the panels, to the comparison program and to the other programs of the user.

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/lists/recent_documents.h"
#include "document/load.h"
#include "document/open.h"
#include "outline/file_names.h"
#include "outline/moved_names.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/tool_messages.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/tool_paths.h"
#include "text/insert_text.h"
#include "text/memo_files.h"
#include "text/run_program.h"

namespace {

// A text that would be copied onto itself gives way to its twin: "-> Src" in Src takes Src2.
struct TransferRow {
  std::string_view variant;
  TabPage& (*target)();
  TabPage& (*twin)() = nullptr;
  bool moves = false;
};
constexpr TransferRow kTransfers[] = {
    {"text", TextPanel},
    {"text2", Text2Panel},
    {"text3", Text3Panel},
    {"src", SrcPanel, Src2Panel},
    {"src2", Src2Panel, SrcPanel},
    {"edit", EditPanel, Edit2Panel},
    {"edit2", Edit2Panel, EditPanel},
    {"result", ResultPanel},
    {"only-edit", EditPanel},
    {"only-edit2", Edit2Panel},
    {"only-src", SrcPanel},
    {"edit-and-edit2", Edit2Panel},
    {"move-to-edit", EditPanel, nullptr, true},
    {"move-to-edit2", Edit2Panel, nullptr, true},
    {"move-to-src", SrcPanel, nullptr, true},
    {"move-to-text", TextPanel, nullptr, true},
};

// The name of the file goes along, unless the user wants the text under the name that is there.
void CopyText(const TabPage& source, TabPage& target, bool keepsName) {
  TextFile file;
  const bool isUsersFile = !source.fileName.empty() && source.fileName != TemplatePath("tmphtml.html");
  if (keepsName) {
    file.fileName = target.fileName;
  } else if (isUsersFile && !source.treeName && !target.treeName) {
    file = source;
  }
  BackUpText(target);
  PutText(target, source.memo->Text(), file);
}

void CopyToPanel(Command& command) {
  TabPage* source = ActiveTextPage();
  const auto* row = RowOf(kTransfers, command);
  if (!source) return;
  TabPage& other = source == &Text2Panel() ? Text3Panel() : Text2Panel();
  TabPage& target = row ? row->target() : other;
  if (source == &target && row && row->twin) source = &row->twin();
  if (source == &target || (&target == &TextPanel() && target.memo->ReadOnly())) return;

  const size_t firstLine = source->memo->FirstVisibleLine();
  const bool keepsName = command.ctrl || command.shift;
  CopyText(*source, target, keepsName);
  if (command.variant == "edit-and-edit2" && source != &EditPanel()) CopyText(*source, EditPanel(), keepsName);
  if (row && row->moves) PutText(*source, "", {});
  ActivatePage(target.name);
  target.memo->Focus();
  target.memo->Select(0);
  target.memo->ScrollToLine(firstLine);
}

// The panel's file in other programs.
void OpenInProgram(Command& command) {
  TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const bool isSaved = !IsUnsaved(*slot) && FileExists(slot->fileName);
  if (!isSaved && !SaveMemo(*slot)) return;
  if (command.variant == "editor" && HasTool("Editor")) {
    StartTool("Editor", slot->fileName);
  } else {
    OpenOutside(slot->fileName);
  }
}

void OpenFavoriteText(Command& command) {
  TabPage* slot = ActiveTextPage();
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
void OpenRecentText(Command& command) {
  StoredEntry* entry = ListEntryOf(command, Lists.prevEditFiles);
  if (!entry) return;
  const StoredEntry recent = *entry;
  if (command.shift) return AddFavoriteTextFile(recent.key);
  if (!ConfirmExists(recent.key)) return;
  TabPage* shown = command.variant == "shown-panel" ? ActiveTextPage() : nullptr;
  TabPage& slot = shown ? *shown : EditPanel();
  OpenFileInMemo(recent.key, slot, static_cast<size_t>(std::max(recent.position, 0)));
}

void AddFavoriteText(Command&) {
  const TabPage* slot = ActiveTextPage();
  if (slot && !slot->fileName.empty()) AddFavoriteTextFile(slot->fileName);
}

// "Singleton_CPP.cpp" among the templates, for a panel with a C++ file.
std::string TemplateFor(const TabPage& page, const std::string& name) {
  const std::string extension(ExtensionOf(page.fileName));
  const std::string language = UpperCase(std::string_view(extension).substr(extension.empty() ? 0 : 1));
  return TemplatePath(name + "_" + language + extension);
}

void OfferTemplates(const MenuItem& menu) {
  const TabPage* page = ActiveTextPage();
  for (const MenuItem* item : menu.children) {
    if (!item->value.empty()) EnableItem(item->name, page && FileExists(TemplateFor(*page, item->value)));
  }
}
const MenuRuleEntry offerTemplates[] = {{"InsertTemplate", OfferTemplates}, {"TextPatterns", OfferTemplates}};

bool InsertTemplate(PanelText& panel, Command& command) {
  const auto bytes = ReadFile(TemplateFor(*panel.slot, command.value));
  if (bytes) InsertText(panel, TextFromFile(*bytes));
  return bytes.has_value();
}

void OpenInTree(Command&) {
  const TabPage* slot = ActiveTextPage();
  if (slot && !slot->fileName.empty()) OpenFileIntoTree(MainDocument(), slot->fileName);
}

void OpenGeneratedFile(Command&) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return;
  const std::string file = GeneratedFileIn(slot->memo->Text());
  if (!file.empty()) OpenOutside(file);
}

// Its outline goes beside the source, never over it.
void NameDocumentAfterSource(Command&) {
  const std::string& file = SrcPanel().fileName;
  if (file.empty()) return;
  MoveTree(MainDocument(), ChangeExtension(file, ".pat"));
  UpdateWindowTitle();
}

void EditSourceFile(Command&) {
  const std::string file = GetSrcFileName(FocusedDocument());
  if (FileExists(file)) OpenFileInMemo(file, EditPanel());
}

void OpenCompileLog(Command&) {
  const std::string file = TemplatePath("Compile.log");
  if (FileExists(file)) LoadFileIntoMemo(file, ResultPanel(), false);
}

const CommandEntry commands[] = {
    {"CopyToPanel", CopyToPanel},
    {"OpenInProgram", OpenInProgram},
    {"OpenFavoriteText", OpenFavoriteText},
    {"AddFavoriteText", AddFavoriteText},
    {"OpenRecentText", OpenRecentText},
    {"InsertTemplate", Edits<InsertTemplate>},
    {"OpenInTree", OpenInTree},
    {"NameDocumentAfterSource", NameDocumentAfterSource},
    {"EditSourceFile", EditSourceFile},
    {"OpenCompileLog", OpenCompileLog},
    {"OpenGeneratedFile", OpenGeneratedFile},
};

}  // namespace
