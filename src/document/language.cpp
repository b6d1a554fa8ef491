#include "document/language.h"

#include <cctype>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/revision_header.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/node_language.h"
#include "outline/panes.h"
#include "outline/pictures.h"
#include "outline/setting_nodes.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/own_files.h"
#include "settings/panel_text.h"
#include "settings/settings.h"

namespace {

std::string WithLetter(const std::string& caption) {
  if (caption.empty() || !std::isalnum(static_cast<unsigned char>(caption[0]))) return caption;
  return caption + "(&" + UpperCase(caption.substr(0, 1)) + ")";
}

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
    std::string& file = FindTextPage(memo)->fileName;
    file = ChangeExtension(file, extension);
    return;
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

// The language that the indentation menu is about: of the selected node, or of the file in an edit panel.
int LanguageToIndent() {
  const std::string page = ActivePage();
  const Control* focused = FocusedControl();
  const bool inTree = focused && focused->Name() == PaneOf(MainDocument()).viewName;
  if (!inTree && (page == "EditPanel" || page == "MemoPanel")) return GetFileLanguage(FindTextPage(page)->fileName);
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

std::vector<MenuChoice> ListColourSchemes(const MenuItem&) {
  std::vector<MenuChoice> choices;
  for (const ColourScheme& each : ColourSchemes()) {
    const std::string caption = ReplaceAll(each.name + each.note, "&", "&&");
    choices.push_back({WithLetter(caption), each.name, each.name == Settings.defaultColorScheme});
  }
  return choices;
}

void ChooseColorScheme(Command& command) {
  Settings.defaultColorScheme = MainDocument().settings.colourScheme = command.value;
  UpdateWindowTitle();
}
const CommandEntry chooseColorScheme{"ChooseColorScheme", ChooseColorScheme};

void SetCharset(Command& command) {
  Settings.charset = command.variant == "usual" ? (JapaneseUI() ? 1 : 2) : GetCharsetIndex(command.value);
}
const CommandEntry setCharset{"SetCharset", SetCharset};

void ShowCharset(const MenuItem&) { CheckValue("SetCharSet", Charsets[static_cast<size_t>(Settings.charset)]); }

const MenuListEntry languages{"Languages", ListLanguages}, colourSchemes{"ColorSchemes", ListColourSchemes};
const MenuRuleEntry showCharset{"SetCharSet", ShowCharset};

}  // namespace

void ShowGeneratedSource(const std::string& file) {
  const auto bytes = ReadFile(file);
  ShowInSrcPanel(bytes ? TextFromFile(*bytes) : "", bytes ? KnownFile(file, *bytes) : TextFile{});
}

void SetTreeLanguage(int language) {
  Document& document = FocusedDocument();
  const int before = document.language;
  document.language = language;
  (&document == &WorkDocument() ? Settings.chosenLanguage3 : Settings.chosenLanguage1) = language;
  if (language == kJavaScript || language == kVBScript) Settings.defaultLangForHtml = language;
  document.sourceFile = ChangeExtension(document.fileName, Languages[language].extension);
  if (language == before) return;

  ShowGeneratedSource(GetSrcFileName(document));
  for (Node* node = document.tree.Root()->Next(); node; node = node->Next()) node->rec.keywordCode = kNotClassified;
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

std::vector<ColourScheme> ColourSchemes() {
  constexpr size_t kMost = 50;
  std::vector<ColourScheme> schemes;
  for (const std::string& line : Lines(TextFromFile(ReadFile(TemplatePath("Colors.pat")).value_or("")))) {
    // A topmost node that is no directive.
    if (!line.starts_with('\t') || Contains(line, "\t\t") || Contains(line, "\t_")) continue;
    const size_t note = line.find(" %% ");
    schemes.push_back({std::string(Trim(SplitAt(line, " ()").before)), note == line.npos ? "" : line.substr(note)});
    if (schemes.size() == kMost) break;
  }
  return schemes;
}
