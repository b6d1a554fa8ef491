#include "entry/typed/item_templates.h"

#include <algorithm>
#include <set>

#include "base/languages.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/vocabulary.h"
#include "document/text_panel.h"
#include "editing/edit.h"
#include "editing/events.h"
#include "editing/title_editor.h"
#include "outline/next_line.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/shown_rows.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/settings.h"
#include "srcgen/program_nodes.h"

namespace {

constexpr std::pair<LanguageSet, std::string_view> kFiles[] = {
    {LanguageSet::Of(kAsp, kHTML, kXSL), "html"},
    {LanguageSet::Of(kJava), "java"},
    {IsPerlLanguage, "perl"},
    {IsStyleSheetLanguage, "style_sheet"},
    {LanguageSet::Of(kSVG), "svg"},
    {IsTextLanguage, "text"},
    {IsVrmlLanguage, "vrml"},
    {IsXmlLanguage, "xml"},
};

std::vector<std::string> LinesFor(int language) {
  const auto* row = std::ranges::find_if(kFiles, [&](const auto& each) { return each.first(language); });
  if (row == std::end(kFiles)) return {};
  return Lines(ReadFile(ShippedDataFolder() + "/item_templates/" + std::string(row->second) + ".txt").value_or(""));
}

struct Expansion {
  std::string word;
  LinePlace at;
  std::vector<Node*> top = {}, path = {};  // the new nodes, and the last one of each level

  // "exact table below"
  bool Fits(std::string_view header) const {
    const TextPair kind = SplitAt(header, " ");
    std::string_view key = kind.after;
    for (const std::string_view place : {" below", " beside"}) {
      if (!key.ends_with(place)) continue;
      if (!Holds(place.substr(1))) return false;
      key.remove_suffix(place.size());
    }
    return kind.before == "exact" ? word == key : kind.before == "prefix" ? word.starts_with(key) : Contains(word, key);
  }

  void Add(std::string_view line) {
    const size_t depth = std::min(line.find_first_not_of('\t'), line.size());
    line.remove_prefix(depth);
    path.resize(std::min(depth, path.size()));
    if (line.empty() || path.size() < depth) return;  // what holds it isn't wanted
    while (line.starts_with('?') && !line.starts_with("?xml")) {
      const TextPair condition = SplitAt(line.substr(1), " ");
      if (!Holds(condition.before)) return;
      line = condition.after;
    }
    const TextPair parts = SplitAt(line, "\t");
    const LinePlace next = depth > 0     ? LinePlace{Place::LastChild, path.back()}
                           : top.empty() ? at
                                         : LinePlace{Place::After, top.back()};
    path.push_back(CreateNode(next.place, next.anchor, Filled(parts.before), Filled(parts.after)));
    if (depth == 0) top.push_back(path.back());
  }

  bool Holds(std::string_view condition) const {
    if (condition.starts_with('-')) return !Holds(condition.substr(1));
    if (condition == "below") return at.IsBelow();
    if (condition == "beside") return !at.IsBelow();
    if (condition == "before") return at.place == Place::Before;
    if (condition == "JavaScript") return DocumentOf(at.anchor).language == kJavaScript2;
    const Option* option = FindOption(condition);
    return option && *option;
  }

  std::string Filled(std::string_view text) const {
    if (!Contains(text, "{")) return std::string(text);
    const std::string file = BaseNameOf(DocumentOf(at.anchor).fileName);
    const std::pair<std::string_view, std::string> kValues[] = {
        {"{T}", word},
        {"{BaseColor}", Settings.baseColor},
        {"{file.js}", file + ".js"},
        {"{file.xsl}", file + ".xsl"},
        {"{date}", FormatDate(Now(), "yyyy/m/d")},
        {"{month}", FormatDate(Now(), "yyyy/m")},
        {"{longdate}", FormatDate(Now(), JapaneseUI() ? "yyyy年m月d日" : "dddd, mmmm d, yyyy")},
    };
    std::string filled(text);
    for (const auto& [name, value] : kValues) filled = ReplaceAll(filled, name, value);
    return filled;
  }
};

// The new nodes at the top, in their order; none when the word stands for nothing.
std::vector<Node*> ExpandItemTemplate(std::string_view word, Place place, Node* anchor, int language) {
  Expansion expansion{std::string(word), {place, anchor}};
  bool fits = false, inHeaders = false;
  for (const std::string& line : LinesFor(language)) {
    if (line.starts_with("@ ")) {
      if (!inHeaders && fits) break;  // the next word
      fits = (inHeaders && fits) || expansion.Fits(std::string_view(line).substr(2));
      inHeaders = true;
    } else if (!line.starts_with("= ") && !line.starts_with("# ")) {
      inHeaders = false;
      if (fits) expansion.Add(line);
    }
  }
  return expansion.top;
}

// "for i // = 0; i < ; i++": the variable is a node of its own.
Node* AddLoop(Place place, Node* anchor, std::string_view text, int language) {
  const TextPair parts = SplitAt(text.substr(3), " // ");
  Node* loop = CreateNode(place, anchor, "for ()", parts.found ? " " + std::string(parts.after) : "");
  if (!parts.found) return loop;
  const std::string variable(Trim(parts.before));
  CreateNode(Place::LastChild, loop, variable + " (in) &", IsJavaLanguage(language) && !variable.empty() ? "int" : "");
  return loop;
}

void AddTemplateItem(Command& command) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  const std::string text(TrimRight(WithoutLetter(command.value)));
  if (text.empty() || IsEditingTitle(document)) return;
  const Place place = !selected->Parent() || command.variant == "below" ? Place::LastChild
                      : command.variant == "before"                     ? Place::Before
                                                                        : Place::After;
  AddItemWithTemplate(document, place, text);
}
const CommandEntry addTemplateItem{"AddTemplateItem", AddTemplateItem};

const MenuListEntry itemTemplates{
    "ItemTemplates", [](const MenuItem&) { return ItemTemplatesOf(LanguageBelow(FocusedDocument().tree.Selected())); }};

}  // namespace

std::vector<MenuChoice> ItemTemplatesOf(int language) {
  std::vector<MenuChoice> entries;
  std::set<std::string> words;
  const auto add = [&](std::string_view line) {
    const TextPair names = SplitAt(line, " | ");
    const std::string word(names.before);
    const std::string caption = names.found ? Say(names.after, word) : word;
    if (words.insert(WithoutLetter(word)).second) entries.push_back({.caption = caption, .value = word});
  };
  for (const std::string_view line : ShippedLines("statements.txt", VocabularyOf(language).statements))
    add(line.substr(line.starts_with("() ") ? 3 : 0));
  for (std::string_view line : LinesFor(language)) {
    if (line.starts_with("= ")) add(line.substr(2));
    if (!line.starts_with("@ exact ") && !line.starts_with("@ prefix ")) continue;
    std::string_view word = SplitAt(line.substr(2), " ").after;
    word = word.substr(0, std::min(word.find(" below"), word.find(" beside")));
    if (word != ".") add(word);
  }
  return entries;
}

void AddItemWithTemplate(Document& document, Place place, const std::string& text) {
  Node* selected = document.tree.Selected();
  const int language = LanguageBelow(selected);
  Node* edited = nullptr;
  {
    const TreeEdit edit(document, Reason::Inserting);
    std::vector<Node*> added = text == "main"             ? std::vector{InsertMainNode(place, selected)}
                               : text.starts_with("for ") ? std::vector{AddLoop(place, selected, text, language)}
                                                          : ExpandItemTemplate(text, place, selected, language);
    bool isFilledIn = Contains(text, " // ");
    // A whole outline leaves the selection where it is, so that the next one comes to the same place.
    const bool isOutline = !added.empty() && !IsTextLanguage(language);
    if (added.empty()) {
      const NodeLine line = SplitNodeLine(text);
      added = {CreateNode(place, selected, line.title + " ()", line.text)};
      for (const std::string_view line : ShippedLines("statements.txt", VocabularyOf(language).statements)) {
        if (line.starts_with("() ") && WithoutLetter(line.substr(3)) == text) isFilledIn = true;
      }
    }
    if (isFilledIn || added[0]->title == "_part ()") edited = added[0];
    for (Node* node : added) {
      const bool isControl = node->rec.name == "input" || node->rec.name == "textarea";
      SetExpanded(node, node->HasChildren() && (place != Place::LastChild || isControl));
    }
    if (place == Place::LastChild) document.tree.Expand(selected);
    if (!isOutline) document.tree.Select(added[0]);
  }
  if (text == "_uml") {
    // A sheet to draw on.
    constexpr size_t kLines = 15, kColumns = 35;
    OpenTextPage(document);
    RefreshNodeTexts();  // else the panel would still show the node before it
    std::string sheet = Repeat(std::string(kColumns, ' ') + "\n", kLines);
    sheet.pop_back();
    PutText(TextPanel(), sheet);
    TextPanel().memo->Select(sheet.size() - 1);
  }
  if (!edited) return;
  const std::string title = DisplayedTitle(edited);
  EditTitle(document, edited, title.starts_with("_part () // ") ? 12 : GetTemplateCaretPos(title));
}
