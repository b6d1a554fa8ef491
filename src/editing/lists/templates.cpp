// The submenus of templates and skins, and the commands that insert a template.
#include "base/text.h"
#include "document/lists/list_outline.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/open.h"
#include "editing/edit.h"
#include "editing/split/part_commands.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/styles.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/own_files.h"

namespace {

std::vector<MenuChoice> ChoicesOf(std::string_view fileName, size_t limit, const auto& fits) {
  std::vector<MenuChoice> choices;
  for (const Style& style : ReadStyles(fileName)) {
    if (choices.size() == limit) break;
    if (!fits(style.name)) continue;
    choices.push_back({.caption = MakeAcceleratedCaption(style.name, style.suffix), .value = style.name});
  }
  return choices;
}

// A document that is written with another extension, as its "_to" node says, has templates of its own.
std::string TemplateVariant() {
  const Node* first = MainDocument().tree.Root()->FirstChild();
  const std::string head = IsToNode(first) ? GetNodeHeadText(first) : std::string();
  return head.starts_with('.') ? UpperCase(head.substr(1)) : std::string();
}

std::vector<MenuChoice> TemplateChoices(const MenuItem&) {
  const int language = GetNodeLanguage(MainDocument().tree.Selected());
  const std::string variant = TemplateVariant();
  return ChoicesOf("Templates.pat", 100,
                   [&](const std::string& name) { return TemplateVariantExists(name, language, variant); });
}

std::vector<MenuChoice> SkinChoices(const MenuItem&) {
  std::vector<MenuChoice> skins = ChoicesOf(
      "CSSParts.pat", 15, [](const std::string& name) { return FileExists(TemplatePath(name + "_CSSPart.pat")); });
  skins.push_back({.caption = Say("なし(&0)", "None(&0)"), .value = "NONE"});
  return skins;
}

const MenuListEntry templates{"Templates", TemplateChoices}, skins{"Skins", SkinChoices};

void DoAddTemplate(Command& command) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  const int language = GetNodeLanguage(selected);
  const std::string& name = command.value;
  const std::string file = TemplateVariantPath(name, language, TemplateVariant());
  if (command.ctrl && command.shift) {  // to edit it
    if (FileExists(file)) {
      OpenFileIntoTree(document, file);
    } else if (CanReplaceDocument(document)) {
      NewDocument(document, file);
      document.language = language;
    }
    return;
  }
  if (!FileExists(file)) {
    return ShowBilingualMessage(name + " が存在しません", name + " not exist");
  }
  const Place place = command.variant == "child"    ? Place::LastChild
                      : command.variant == "before" ? Place::Before
                                                    : Place::After;
  if (InsertPartFile(place, selected, file).empty()) return;
  Node* top = place == Place::LastChild || !selected->Parent() ? selected : selected->Parent();
  ApplyExpandState(top);
  NotifyTreeChanged(document);
}
const CommandEntry doAddTemplate{"DoAddTemplate", DoAddTemplate};

}  // namespace
