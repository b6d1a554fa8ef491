#include "document/language.h"

#include <utility>

#include "base/languages.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/higher_folders.h"
#include "document/revision_header.h"
#include "outline/description.h"
#include "outline/file_names.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/pictures.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

// The text popup's menu is about the panel's file, unless that shows a node of the document.
const Memo* MemoOf(std::string_view variant) {
  if (variant != "panel") return nullptr;
  const TabPage* slot = FindTextPage(ActivePage());
  return slot && !slot->treeName ? slot->memo : nullptr;
}

std::vector<MenuChoice> ListLanguages(const MenuItem& item) {
  const Memo* memo = MemoOf(item.variant);
  const int now = memo ? GetMemoLanguage(memo) : FocusedDocument().language;
  std::vector<MenuChoice> choices;
  for (const LanguageCode each : LanguageOrder) {
    const LanguageRow& row = Languages[each];
    if (row.menuName.empty()) continue;
    const std::string caption = std::string(row.menuName).append("/").append(row.extension.substr(1));
    choices.push_back({WithLetter(caption), std::to_string(each), each == now});
  }
  return choices;
}

void ChooseLanguage(Command& command) {
  const int language = std::stoi(command.value);
  const std::string_view extension = Languages[language].extension;
  if (const Memo* memo = MemoOf(command.variant)) {
    TabPage& page = *FindTextPage(memo);
    const std::string& file = page.fileName;
    page.fileName = ChangeExtension(file.empty() ? kNewFileName : file, extension);  // no hidden file
    page.bytes = 0;
    page.language = language;
    return ShowFileOfPage();
  }
  Document& document = FocusedDocument();
  const bool isOther = document.language != language;
  SetTreeLanguage(language);
  if (isOther) document.SetModified();  // its file names the language
  StampRootFileHeader(document, ChangeExtension(document.fileName, extension));
  UpdateTreeImages(document.tree);
  UpdateWindowTitle();
}
const CommandEntry chooseLanguage{"ChooseLanguage", ChooseLanguage};

const MenuListEntry languages{"Languages", ListLanguages};

void SetCharset(Command& command) {
  Settings.charset = command.variant == "usual" ? (JapaneseUI() ? 1 : 2) : GetCharsetIndex(command.value);
}
const CommandEntry setCharset{"SetCharset", SetCharset};

// --- How far a level is indented

// The language that the indentation menu is about: of the selected node, or of the file in an edit panel.
int LanguageToIndent() {
  const std::string page = ActivePage();
  const Control* focused = FocusedControl();
  const bool inTree = focused && focused->Name() == PaneOf(MainDocument()).viewName;
  if (!inTree && (page == "EditPanel" || page == "MemoPanel")) return GetMemoLanguage(FindTextPage(page)->memo);
  return GetNodeLanguage(MainDocument().tree.Selected());
}

void SetIndentUnit(Command& command) {
  const bool isTab = command.value == "tab";
  SetIndentOf(LanguageToIndent(), isTab ? "\t" : Repeat(" ", static_cast<size_t>(std::stoi(command.value))));
}
const CommandEntry setIndentUnit{"SetIndentUnit", SetIndentUnit};

void ResetIndentUnit(Command&) {
  const int language = GetNodeLanguage(MainDocument().tree.Selected());
  SetIndentOf(language, Repeat(" ", static_cast<size_t>(Languages[language].indent)));
}
const CommandEntry resetIndentUnit{"ResetIndentUnit", ResetIndentUnit};

}  // namespace

void ShowGeneratedSource(const std::string& file) {
  FileExists(file) ? ShowFile(SrcPanel(), file) : ShowText(SrcPanel(), "");
}

void SetTreeLanguage(int language, Document& document) {
  const int before = document.language;
  document.language = language;
  (&document == &WorkDocument() ? Settings.chosenLanguage3 : Settings.chosenLanguage1) = language;
  if (language == kJavaScript || language == kVBScript) Settings.defaultLangForHtml = language;
  document.sourceFile = ChangeExtension(document.fileName, Languages[language].extension);
  if (language == before) return;

  if (Higher().readTypedLines) Higher().readTypedLines(document, before);
  ShowGeneratedSource(GetSrcFileName(document));
  for (Node* node = document.tree.Root()->Next(); node; node = node->Next()) node->rec.keywordCode = kNotClassified;
}

void FollowTypedFileLine(Document& document, const std::string& formerNote) {
  const std::string note = BodyOfText(document.tree.Root()->text);
  const std::string_view line = SplitAt(note, kLineMark).before;
  const std::string extension = LowerCase(ExtensionOf(SplitAt(line, " (").before));
  if (line == SplitAt(formerNote, kLineMark).before || !line.starts_with("File: ")) return;
  if (GetLanguageOfExt(extension, kNone) == kNone) return;
  const int former = document.language;
  DetectDocumentLanguage(document);
  SetTreeLanguage(std::exchange(document.language, former), document);
  UpdateTreeImages(document.tree);
}

void SetIndentOf(int language, const std::string& indent) {
  const auto set = [&](const LanguageSet& family) {
    for (int each = 0; each < kLanguageCount; ++each) {
      if (family(each)) Settings.indents[static_cast<size_t>(each)] = indent;
    }
  };
  Settings.indents[static_cast<size_t>(language)] = indent;
  for (const LanguageSet& family : {IsBasicLanguage, IsJavaScriptLanguage, IsPhpLanguage}) {
    if (family(language)) set(family);
  }
}
