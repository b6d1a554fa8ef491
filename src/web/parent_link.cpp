// The nodes at the top of a document that name what it belongs to: the page above its pages, or the outline that it is
// a part of.
#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "editing/edit.h"
#include "outline/create_node.h"
#include "outline/document_role.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/prompts.h"
#include "web/parent_link_box.h"

namespace {

// Behind what the document is a part of, which stands first.
void AddAtTop(Document& document, const std::string& title, const std::string& text) {
  const TreeEdit edit(document, Reason::Inserting);
  Node* first = document.tree.Root()->FirstChild();
  const bool leads = NodeNamed{"_comment"}(first) && title != "_comment ()";
  Node* node = CreateNode(leads ? Place::After : Place::FirstChild, leads ? first : document.tree.Root(), title, text);
  if (option::ExpandOnGen) document.tree.MakeVisible(node);
  document.tree.Select(node);
}

void AddParentPath(Document& document) {
  if (!AskForLists(Say("親ﾍﾟｰｼﾞ URL/ﾀｲﾄﾙ", "parent's URL/title"), {&Lists.parentPathAddrs, &Lists.parentPathTitles})) {
    return;
  }
  AddAtTop(document, "_path ()",
           " %% <a href=\"" + ReplaceAll(Lists.parentPathAddrs.Current(), "\"", "%22") + "\">" +
               EscapeMarkup(Lists.parentPathTitles.Current()) + "</a>");
}

// "Main 12 func" means the outline Main.pat.
std::string WholeRole(std::string role) {
  if (role.empty() || !ExtensionOf(SplitAt(role, " ").before).empty() || role.starts_with("anonymous")) return role;
  const size_t blank = role.find(' ');
  if (blank == 0) return "anonymous" + role;
  return role.insert(std::min(blank, role.size()), ".pat");
}

void SetRole(Document& document) {
  Node* own = FindChild(document.tree.Root(), NodeNamed{"_comment"});
  const bool isPart = ReadDocumentRole(document) && own;
  const std::string base(WithoutExtension(FileNameOf(document.fileName)));
  const std::string proposed = isPart ? GetNodeHeadText(own) : base.substr(0, std::min(base.rfind('_'), base.size()));
  const auto answer = AskForParent(proposed);
  if (!answer) return;
  const std::string role = WholeRole(std::string(TrimRight(*answer)));
  if (!isPart) {
    if (!role.empty()) AddAtTop(document, "_comment ()", role);
  } else if (role.empty()) {
    const TreeEdit edit(document, Reason::Deleting);
    EraseNode(own);
  } else {
    SetNodeHead(own, role);
  }
  ReadDocumentRole(document);
}

void MakeParentLink(Command& command) {
  Document& document = FocusedDocument();
  command.variant == "path" ? AddParentPath(document) : SetRole(document);
}
const CommandEntry makeParentLink{"MakeParentLink", MakeParentLink};

}  // namespace
