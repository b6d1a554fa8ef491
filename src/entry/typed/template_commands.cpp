// The templates in the popup menu of the trees, and "_uml".
#include "entry/typed/template_commands.h"
#include "base/languages.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "document/text_panel.h"
#include "editing/edit.h"
#include "editing/events.h"
#include "editing/title_editor.h"
#include "entry/typed/item_templates.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/shown_rows.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "srcgen/program_nodes.h"

namespace {

// "for i // = 0; i < ; i++": the variable is a node of its own.
Node* AddLoop(Place place, Node* anchor, std::string_view text, int language) {
  const TextPair parts = SplitAt(text.substr(3), " // ");
  Node* loop = CreateNode(place, anchor, "for ()", parts.found ? " " + std::string(parts.after) : "");
  if (!parts.found) return loop;
  const std::string variable(Trim(parts.before));
  CreateNode(Place::LastChild, loop, variable + " (in) &", IsJavaLanguage(language) && !variable.empty() ? "int" : "");
  return loop;
}

// The caret goes where something is to be filled in.
void EditTemplate(Document& document, Node* node) {
  const std::string title = DisplayedTitle(node);
  for (const std::string_view place : {"0.. ", "< ;"}) {
    const size_t at = title.find(place);
    if (at != std::string::npos) return EditTitle(document, node, at + place.size() - 1);
  }
  EditTitle(document, node, title.starts_with("_part () // ") ? 12 : GetTemplateCaretPos(title));
}

void AddTemplateItem(Command& command) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  const std::string text(TrimRight(WithoutLetter(command.value)));
  if (text.empty() || text == "-" || IsEditingTitle(document)) return;
  const Place place = !selected->Parent() || command.variant == "below" ? Place::LastChild
                      : command.variant == "before"                     ? Place::Before
                                                                        : Place::After;
  AddItemWithTemplate(document, place, text);
}
const CommandEntry addTemplateItem{"AddTemplateItem", AddTemplateItem};

const MenuListEntry itemTemplates{
    "ItemTemplates", [](const MenuItem&) { return TemplateChoices(LanguageBelow(FocusedDocument().tree.Selected())); }};

}  // namespace

std::vector<MenuChoice> TemplateChoices(int language) {
  std::vector<MenuChoice> choices;
  for (const ItemTemplateEntry& entry : ItemTemplatesOf(language)) {
    if (entry.word != "-") choices.push_back({.caption = entry.caption, .value = entry.word});
  }
  return choices;
}

void AddItemWithTemplate(Document& document, Place place, const std::string& text) {
  Node* selected = document.tree.Selected();
  const int language = LanguageBelow(selected);
  Node* edited = nullptr;
  {
    const TreeEdit edit(document, Reason::Inserting);
    std::vector<Node*> added;
    bool isFilledIn = Contains(text, " // ");
    if (text == "main") {
      added = {InsertMainNode(place, selected)};
    } else if (text.starts_with("for ")) {
      added = {AddLoop(place, selected, text, language)};
    } else {
      added = ExpandItemTemplate(text, place, selected, language);
    }
    // A whole outline leaves the selection where it is, so that the next one comes to the same place.
    const bool isOutline = !added.empty() && !IsTextLanguage(language);
    if (added.empty()) {
      const NodeLine line = SplitNodeLine(text);
      added = {CreateNode(place, selected, line.title + " ()", line.text)};
      for (const ItemTemplateEntry& entry : ItemTemplatesOf(language)) {
        if (entry.takesArgument && WithoutLetter(entry.word) == text) isFilledIn = true;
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
  if (edited) EditTemplate(document, edited);
}
