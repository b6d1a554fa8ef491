#include "outline/node_language.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/file_lines.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/part_lines.h"
#include "outline/parts.h"
#include "settings/own_files.h"
#include "settings/panels.h"

namespace {

constexpr size_t npos = std::string_view::npos;

// A root's text names the language behind the file: "File: calc.c (K&R)" has the label of the first column.
struct TitleRule {
  int language;  // when the file's own one is that of the second column, or always when there is none
  int fileLanguage;
  int otherwise;  // kLanguageCount: the file's own
};
constexpr TitleRule kTitleRules[] = {
    {kCKR, kC, kCKRH},
    {kCPPH, kCH, kCPP},
    {kJavaScript, kLanguageCount, kJavaScript},
    {kVBScript, kLanguageCount, kVBScript},
    {kRascal, kDelphi, kLanguageCount},
};

bool ShowsMainTree(const TabPage& slot) { return &slot == &TextPanel(); }

// The user tells what a header is written in, else the outline does.
int MemoFileLanguage(const TabPage& slot) {
  const int language = GetFileLanguage(slot.namesItsFile ? slot.fileName : "");
  if (Languages[slot.language].extension == Languages[language].extension) return slot.language;
  return language == kCH ? GetPartLanguage(slot.fileName, MainDocument().language) : language;
}

int IndexOf(std::string_view name, const auto& table, int missing) {
  const auto found =
      std::find_if(table.begin(), table.end(), [&](std::string_view row) { return EqualsNoCase(row, name); });
  return found == table.end() ? missing : static_cast<int>(found - table.begin());
}

// Behind the page style: " (Decimal) (Blue)" or " (Blue)". The document keeps them, so that a save writes them back.
void ReadStyleNames(TitleKind& kind, std::string_view names) {
  if (!names.starts_with(" (") || !names.ends_with(")")) return;
  names = names.substr(2, names.size() - 3);
  const TextPair both = SplitAt(names, ") (");
  if (both.found) kind.itemNumberStyle = both.before;
  kind.colourScheme = both.found ? both.after : names;
}

// False when the title names neither a page style nor a colour scheme.
bool ReadPageStyle(TitleKind& kind, std::string_view title) {
  size_t styleAt = npos, schemeAt = npos;
  for (size_t i = 0; i < std::size(PageStyleNames) && styleAt == npos; ++i) {
    styleAt = title.find(PageStyleNames[i]);
    if (styleAt == npos) continue;
    kind.pageStyle = static_cast<PageStyle>(i);
    ReadStyleNames(kind, title.substr(styleAt + PageStyleNames[i].size()));
  }
  if (title.find(" (") != npos) {
    for (const PartLine& line : ReadTopLines(TemplatePath("Colors.pat"))) {
      schemeAt = line.name.empty() ? npos : title.find(" (" + line.name + ")");
      if (schemeAt == npos) continue;
      kind.colourScheme = line.name;
      break;
    }
  }
  kind.generatesSource = styleAt == npos || (schemeAt != npos && schemeAt <= styleAt);
  return styleAt != npos || schemeAt != npos;
}

}  // namespace

int GetFileLanguage(std::string_view fileName) {
  const std::string extension = LowerCase(ExtensionOf(fileName));
  return extension.empty() ? kText : GetLanguageOfExt(extension, kText);
}

namespace {
int HeaderLanguageOf(int language, int documentLanguage) {
  // ".inc" is what PHP includes, but other programs include such files as well.
  const bool isOwnInclude =
      IsXmlLanguage(documentLanguage) || !(IsPhpLanguage | IsMarkupLanguage | IsTextLanguage)(documentLanguage);
  if (language == kPHP3 && isOwnInclude) return documentLanguage;
  if (language != kCH) return language;
  return IsCppLanguage(documentLanguage) ? kCPPH : IsKRCLanguage(documentLanguage) ? kCKRH : kCH;
}
}  // namespace

int GetPartLanguage(std::string_view fileName, int documentLanguage) {
  return HeaderLanguageOf(GetFileLanguage(fileName), documentLanguage);
}

int GetNodeHeadLanguage(const Node* node, int missing) {
  const std::string head = GetNodeHeadText(node);
  const std::string_view extension = IsExtensionAlone(head) ? std::string_view(head) : ExtensionOf(head);
  if (LacksExtension(head)) return missing;
  const int unknown = IsInNoLanguage(node) ? int{kText} : missing;
  if (extension.empty()) return unknown;
  return HeaderLanguageOf(GetLanguageOfExt(extension, unknown), GetTreeLanguage(node));
}

int GetNodeLanguage(const Node* node) {
  const int language = LanguageBelow(node->Parent() ? node->Parent() : node);
  return LanguageSet::Of(kLex, kYacc)(language) && IsBeyondDefinitionSection(node) ? int{kDelphi} : language;
}

// Whether a part of PHP goes on with the code around it: no page has begun there with "<?php" or a text.
static bool HoldsCode(const Node* part) {
  const Node* const first = part->FirstChild();
  return first && !OpensPhp(first) && !first->rec.name.starts_with("_text");
}

int LanguageBelow(const Node* node) {
  const Node* const block = node;
  for (; node->Parent(); node = node->Parent()) {
    if (OpensPart(node)) {
      const int around = LanguageBelow(node->Parent()), own = GetNodeHeadLanguage(node, around);
      return own == kPHP && around == kPHP2 && HoldsCode(node) ? around : own;
    }
    const LanguageNote* note = node->rec.name.starts_with('_') ? FindLanguageNote(node) : nullptr;
    const bool isStyle = IsStyleNode(node);
    const std::optional<int> script = EmbeddedScriptLanguageOf(node);
    if (!note && !isStyle && !script) continue;
    const int around = LanguageBelow(node->Parent());
    if (note) return IsTextLanguage(around) ? note->language : around;
    return !HasStylesAndScripts(around) ? around : isStyle ? int{kStyleSheet} : *script;
  }
  const int language = GetTreeLanguage(node);
  if (language == kJavaScript && !IsScriptContext(node)) return kHTML;
  const bool isCode = (language == kLex && block->Level() > 0) || (language == kYacc && block->Level() > 1);
  return isCode ? int{kDelphi} : language;
}

int GetMemoLanguage(const Memo* memo) {
  const TabPage* slot = FindTextPage(memo);
  if (!slot) return kText;
  return ShowsMainTree(*slot) ? LanguageBelow(MainDocument().tree.Selected()) : MemoFileLanguage(*slot);
}

std::string GetMemoFileExt(const Memo* memo) {
  const TabPage* slot = FindTextPage(memo);
  if (!slot) return {};
  if (ShowsMainTree(*slot)) {
    const ToTarget target = FindToNode(MainDocument());
    if (!target.extension.empty()) return target.extension;
  }
  return std::string(slot->namesItsFile ? ExtensionOf(slot->fileName) : "");
}

const std::string& IndentOf(int language) { return Settings.indents[language]; }
const std::string& GetMemoIndent(const Memo* memo) { return IndentOf(GetMemoLanguage(memo)); }

std::string GetTextStyleCss(PageStyle style) {
  const std::string kCard = "CARD", kLabel = "LABEL";
  const std::string* const styles[std::size(PageStyleNames)] = {
      &Settings.cssForBook,
      &kCard,
      &Settings.cssForQuiz,
      &Settings.cssForGenerator,
      &Settings.cssForHelp,
      &Settings.cssForHtml,
      &kLabel,
      &Settings.cssForHtmlHelp,
      &Settings.cssForHtmlVrml,
      &Settings.cssForHtmlHelp,
      &Settings.cssForHtmlVrml,
      &Settings.cssForPlainHtml,
      &Settings.cssForProgram,
      &Settings.cssForReview,
      &Settings.cssForRpg,
      &Settings.cssForSimpleHtml,
      &Settings.cssForSlide,
      &Settings.cssForTable,
      &Settings.cssForTest,
  };
  return *styles[static_cast<size_t>(style)];
}

TitleKind KindFromTitle(std::string_view rootText) {
  constexpr std::string_view kFile = "File: ";
  const size_t file = rootText.find(kFile);
  rootText.remove_prefix(std::min(file == npos ? kFile.size() - 1 : file + kFile.size(), rootText.size()));
  const std::string_view title = Trim(SplitAt(rootText, kLineMark).before);

  for (const TitleRule& rule : kTitleRules) {
    const TextPair name = SplitAt(title, Languages[rule.language].titleLabel);
    if (!name.found) continue;
    const int own = GetFileLanguage(TrimRight(name.before));
    if (own == rule.fileLanguage) return {rule.language};
    return {rule.otherwise == kLanguageCount ? own : rule.otherwise};
  }
  TitleKind kind;
  if (!ReadPageStyle(kind, title)) kind.language = GetFileLanguage(title);
  return kind;
}

int GetCharsetIndex(std::string_view name) { return IndexOf(name, Charsets, 3); }

const LanguageNote* FindLanguageNote(const Node* node) {
  static constexpr LanguageNote kNotes[] = {
      {"_bnote", kBasic, IsBasicLanguage},   {"_cnote", kC, IsCLanguage},       {"_cppnote", kCPP, IsCppLanguage},
      {"_dnote", kDelphi, IsPascalLanguage}, {"_jnote", kJava, IsJavaLanguage}, {"_pnote", kPerl, IsPerlLanguage},
      {"_tnote", kText, IsTextLanguage},
  };
  const auto note = std::ranges::find(kNotes, std::string_view(node->rec.name), &LanguageNote::name);
  return note == std::end(kNotes) ? nullptr : note;
}
