#include "web/pages/skins.h"

#include "base/paths.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/split/part_commands.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_walk.h"
#include "outline/setting_nodes.h"
#include "platform/files.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/settings.h"

namespace {

// The first head of a page that links to nothing gets what a style sheet needs.
void LinkStyleSheet(const Document& document) {
  Node* head = document.tree.Root()->Next();
  const auto isLink = [](const Node* child) { return EqualsNoCase(child->rec.name, "link"); };
  while (head && (!IsHeadNode(head) || FindChild(head, isLink))) head = head->Next();
  if (!head) return;
  const std::string sheet(FileNameOf(ChangeExtension(MainDocument().fileName, ".css")));
  struct Attribute {
    std::string_view name, value;
  };
  const auto add = [&](std::string_view element, std::initializer_list<Attribute> attributes) {
    Node* node = CreateNode(Place::LastChild, head, std::string(element) + " ()");
    std::string text;
    for (const Attribute& each : attributes) {
      const std::string value = "\"" + std::string(each.value) + "\"";
      if (option::GenAttrNode) CreateNode(Place::LastChild, node, std::string(each.name) + " (out)", "  " + value);
      text.append(text.empty() ? "" : " ").append(each.name).append("=").append(value);
    }
    if (!option::GenAttrNode) SetNodeText(node, text);
  };
  add("meta", {{"http-equiv", "content-style-type"}, {"content", "text/css"}});
  add("link", {{"rel", "stylesheet"}, {"type", "text/css"}, {"href", sheet}});
}

}  // namespace

bool ApplySkin(Document& document, std::string_view skin) {
  const std::string name = ReadSkinSetting(document.tree, skin);
  const std::string file = TemplatePath(name + "_CSSPart.pat");
  if (EqualsNoCase(name, "None") || !FileExists(file)) return false;
  const TreeEdit edit(document, Reason::Inserting);
  const NodeRef selected = document.tree.Selected();
  Node* first = document.tree.Root()->FirstChild();
  // The role of the document, or what a file has to begin with.
  const bool leads = IsToNode(first) || NodeNamed{"_comment"}(first) || NodeNamed{"?xml"}(first);
  const Place place = leads ? Place::After : first ? Place::Before : Place::FirstChild;
  if (InsertPartFile(place, first ? first : document.tree.Root(), file).empty()) return false;
  LinkStyleSheet(document);
  if (selected) document.tree.Select(selected);
  return true;
}

void ApplyDefaultSkin(Document& document) {
  if (document.role.isPart || !option::AutoGenCSS || Settings.cssForHtml == "NONE") return;
  if (FindCssPartNode(document.tree.Root())) return;
  ApplySkin(document, IsMemoPatFile(document.fileName) ? "Memo" : Settings.cssForHtml);
}
