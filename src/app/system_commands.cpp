// Leaving the program, and the commands that are known by a number: items of the window menu, keys and scenarios give
// it as their value.
#include <algorithm>
#include <string>
#include <utility>

#include "app/main_window.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "document/backups.h"
#include "document/file_questions.h"
#include "document/load.h"
#include "document/open.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/markup.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/title.h"
#include "platform/browser.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/image_size.h"
#include "platform/ini_file.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/picture.h"
#include "platform/process.h"
#include "platform/simple_controls.h"
#include "platform/tree_view.h"
#include "platform/window.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/system_defaults.h"
#include "web/browsing.h"

namespace {

template <auto... lists>
void Empty() {
  ((Lists.*lists).entries.clear(), ...);
}

void ExitProgram(Command& command) {
  if (command.variant == "save" && !SaveWork()) return;
  const bool before = option::ExitWithoutRegistrySave2;
  if (command.variant == "forget") option::ExitWithoutRegistrySave2 = true;
  TheWindow().Close();
  option::ExitWithoutRegistrySave2 = before;
}
const CommandEntry exitProgram{"ExitProgram", ExitProgram};

const CommandEntry resetKeywordList{"ResetKeywordList", [](Command&) { ResetKeywordList(); }};

void SaveAndMinimise() {
  TheWindow().Minimise();
  SaveWork();
}

void ChangeTextFont() {
  const auto font = AskFont(TextPanel().memo->Font());
  if (!font) return;
  for (const TabPage& slot : TextPages) {
    if (slot.memo) slot.memo->SetFont(font->family, font->points);
  }
}

void ToggleStayOnTop() {
  static bool stays = false;
  stays = !stays;
  TheWindow().SetStayOnTop(stays);
}

void LowerTagNames() {
  static const Regex upperTag("^<[A-Z][A-Za-z0-9-]*");
  const TreeUpdate update(MainDocument());
  NoteLoss(MainDocument().tree);
  for (Node* node = MainDocument().tree.Root()->Next(); node; node = node->Next()) {
    if (IsWrittenAsTag(node)) {
      SetNodeName(node, LowerCase(node->rec.name));
    } else if (const RegexMatch tag = upperTag.Find(node->title)) {
      SetNodeTitle(node, LowerCase(tag.In(node->title)) + node->title.substr(tag.In(node->title).size()));
    }
  }
  MainDocument().SetModified();
}

void LowerAttributeNames() {
  static const Regex name("[A-Z][A-Za-z0-9-]*[ \t]*=");
  const auto lower = [](std::string text) {
    for (RegexMatch match = name.Find(text); match; match = name.Find(text, match.start + match.length)) {
      text.replace(match.start, match.length, LowerCase(match.In(text)));
    }
    return text;
  };
  for (Node* node = MainDocument().tree.Root()->Next(); node; node = node->Next()) {
    SetNodeHead(node, lower(GetNodeHeadText(node)));
    SetNodeBody(node, lower(GetNodeBodyText(node)));
  }
  MainDocument().SetModified();
}

// What the last run had open at its end.
void ReopenAll() {
  const std::string* files[] = {&Settings.currentFile, &Settings.currentFile2, &Settings.currentFile3};
  for (size_t i = 0; i < Documents.size(); ++i) {
    if (!files[i]->empty()) OpenFileIntoTree(Documents[i], *files[i]);
  }
  const std::string* pages[] = {&Settings.currentHTML, &Settings.currentHTML2, &Settings.currentHTML3};
  for (size_t i = 0; i < WebPages.size(); ++i) {
    if (!pages[i]->empty() && WebPages[i].get().browser) WebPages[i].get().browser->Navigate(*pages[i]);
  }
}

void SaveClipboard() {
  std::string& last = Settings.prevClipboardToFile;
  FileDialog dialog{.folder = std::string(FolderOf(last)), .name = std::string(FileNameOf(last))};
  const auto file = AskSaveFile(dialog);
  if (!file || !ConfirmNoTree(*file)) return;
  const std::string text = ClipboardText();
  if (text.empty() && !PastePicture(*file)) {
    return ShowMessageLang("ｸﾘｯﾌﾟﾎﾞｰﾄﾞには " + *file + " に書き込めるものがありません",
                           "The clipboard holds nothing that can be written to " + *file);
  }
  if (text.empty() || WriteStringToFile(*file, text)) last = *file;
}

void ToggleNodeNameInCaption() {
  Caption().showsNodeName = !Caption().showsNodeName;
  UpdateWindowTitle();
}

// The hidden favourites take the place of the others, and nothing of this time is remembered.
void ToggleHiddenSites() {
  Lists.hiddenBookMarkMode = !Lists.hiddenBookMarkMode;
  Lists.suspendURLHistory = !Lists.suspendURLHistory;
}

void ToggleWrappedView() {
  CommitNodeTextEdit();
  std::string& suffix = Caption().wrapSuffix;
  const bool wraps = suffix.empty();
  suffix = wraps ? Say(" [折り返し表示/ﾘｰﾄﾞｵﾝﾘｰ]", " [show wrapped/read only]") : "";
  TextPanel().memo->SetReadOnly(wraps || PaneOf(MainDocument()).showNodeName);
  TextPanel().memo->SetWordWrap(wraps);
  UpdateWindowTitle();
}

// From the copy that the user keeps of the histories.
void ReadKeptHistories() {
  const std::string path = SettingsFolder() + "/QZ_bk.INI";
  if (!FileExists(path)) return;
  const IniFile file(path);
  for (StoredList* list : AllLists()) {
    if (list->row.home == ListHome::Histories && list->row.read) list->Load(file);
  }
}

void ResetFonts() {
  for (const TabPage& slot : TextPages) slot.memo->SetFont({}, 0);
  for (const Document& document : Documents) PaneOf(document).view->SetFont({}, 0);
  UpdateWindowTitle();
}

void CaptureFrontWindowToFile() {
  Command command;
  command.variant = "front-file";
  FindCommand("CaptureScreenCommand")(command);
}

struct SystemCommandRow {
  int number;
  void (*run)();
  const char* command = nullptr;  // in place of a function
};
constexpr SystemCommandRow kCommands[] = {
    {100, nullptr, "ShowAbout"},
    {101, SaveAndMinimise},
    {105, ChangeTextFont},
    {108, ToggleStayOnTop},
    {111, ResetFonts},
    {191, [] { TheWindow().Close(); }},
    {196, LowerTagNames},
    {197, nullptr, "ImportFavoritesToTree"},
    {198, nullptr, "ConvertTagTree"},
    {199, LowerAttributeNames},
    {200, Empty<&StoredLists::prevFiles>},
    {201, Empty<&StoredLists::prevHTMLFiles>},
    {202, Empty<&StoredLists::prevURLs>},
    {203, nullptr, "FilesToRelative"},
    {205, nullptr, "ImportFavoritesFolder"},
    {206, Empty<&StoredLists::bookMarks>},
    {207, Empty<&StoredLists::patBookMarks>},
    {209, Empty<&StoredLists::prevEditFiles>},
    {216, Empty<&StoredLists::textBookMarks>},
    {217, nullptr, "ToggleTableAndItems"},
    {220, ReopenAll},
    {221, nullptr, "ImportMailItems"},
    {222, nullptr, "ImportMailItems"},
    {223, nullptr, "ImportMailItems"},
    {224, nullptr, "ImportMailItems"},
    {225, CaptureFrontWindowToFile},
    {226, nullptr, "ShowCalendar"},
    {227, nullptr, "ImportIntoMailOutline"},
    {228, nullptr, "ImportMailsFromFolder"},
    {229, nullptr, "ImportMailsFromFolder"},
    {230, nullptr, "CheckLinks"},
    {231, Empty<&StoredLists::prevHTMLHelps>},
    {232, Empty<&StoredLists::prevFiles, &StoredLists::prevHTMLFiles, &StoredLists::prevURLs, &StoredLists::bookMarks,
                &StoredLists::patBookMarks, &StoredLists::prevEditFiles, &StoredLists::textBookMarks,
                &StoredLists::prevHTMLHelps>},
    {233, [] { Lists.suspendURLHistory = !Lists.suspendURLHistory; }},
    {234, ReadKeptHistories},
    {235, nullptr, "AddMailInfoToTree"},
    {236, AutoBackupTree},
    {237, SaveClipboard},
    {238, ToggleNodeNameInCaption},
    {239, ResetKeywordList},
    {240, ToggleHiddenSites},
    {241, ToggleWrappedView},
    {242, [] { ToggleNodeNameInText(MainDocument()); }},
    {243, ResetReplaceList},
    {244, [] { std::swap(Settings.lastFilters, Settings.hiddenLastFilters); }},
    {245, Empty<&StoredLists::prevKeywords>},
    {246, Empty<&StoredLists::prevURLs>},
    {247, nullptr, "ResetIndentUnit"},
};

void SystemCommand(Command& command) {
  const auto* row = std::ranges::find(kCommands, ToNumber(command.value).value_or(0), &SystemCommandRow::number);
  if (row == std::end(kCommands)) return;
  if (row->run) {
    row->run();
    // What it did to a list shows nowhere else.
    if (row->number >= 239 && row->number != 241 && row->number != 242 && command.item->value == command.value) {
      const std::string name = WithoutLetter(command.item->Caption());
      ShowStatus(UpperCase(name.substr(0, 1)) + name.substr(1) + Say(": 完了", ": done"));
    }
  } else {
    FindCommand(row->command)(command);
  }
}
const CommandEntry systemCommand{"SystemCommand", SystemCommand};

constexpr std::string_view kNameAndVersion = "qz 1.0.0  Build 1";

void ShowAbout(Command&) {
  Dialog dialog("AboutBox", Say("qz のﾊﾞｰｼﾞｮﾝ情報", "Version Info of qz"), 330, 125);
  Panel panel("AboutPanel", 0xFFFFFF);
  Picture picture("QZImage");
  Label bullets[] = {{"Bullet1", "•"}, {"Bullet2", "•"}, {"Bullet3", "•"}};
  Label product("ProductName", kNameAndVersion);
  Label notice("NoticeLabel", Say("ﾂﾘｰからｿｰｽを生成するｱｳﾄﾗｲﾅ", "Outlines that become source code"));
  Link link("Label1", Say("QZ のﾎｰﾑﾍﾟｰｼﾞ", "The home page of QZ"));
  Button ok("OKButton", "&OK");
  picture.Show(ShippedDataFolder() + "/pages/qz.png");

  struct Row {
    Control& control;
    Rect place;  // without a width as wide as its words
  };
  const Row rows[] = {
      {picture, {12, 14, 58, 58}},    {bullets[0], {80, 12, 10, 18}}, {bullets[1], {80, 34, 10, 18}},
      {bullets[2], {80, 56, 10, 18}}, {product, {94, 12, 0, 18}},     {notice, {94, 34, 0, 18}},
      {link, {94, 56, 0, 18}},
  };
  SetParent(panel, dialog.Body());
  int width = 330;
  for (auto [control, place] : rows) {
    SetParent(control, panel);
    if (place.width == 0) place.width = control.NaturalWidth();
    width = std::max(width, place.left + place.width + 12);
    control.SetBounds(place);
  }
  panel.SetBounds({0, 0, width, 86});
  SetParent(ok, dialog.Body());
  ok.SetBounds({(width - 75) / 2, 92, 75, 26});
  dialog.SetSize(width, 125);

  link.SetHint(OwnHomePage());
  link.onClick = [] { OpenWithDesktop(OwnHomePage()); };
  ok.onClick = [&] { dialog.Close(Answer::Ok); };
  dialog.onShow = [&] { ok.Focus(); };
  dialog.Run();
}
const CommandEntry showAbout{"ShowAbout", ShowAbout};

void ShowGuide(Command& command) {
  ShowInChosenBrowser(command.variant == "home-page"
                          ? OwnHomePage()
                          : ShippedDataFolder() + Say("/pages/start_ja.html", "/pages/start_en.html"));
}
const CommandEntry showGuide{"ShowGuide", ShowGuide};

}  // namespace
