// Ready-made beginnings of markup documents.

#include "editing/edit.h"
#include "outline/navigation.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "srcgen/script/markup_headers.h"

namespace {

Node* AddXmlHeader(const Document& document) { return InsertXmlHeader(document); }
Node* AddSvgHeader(const Document& document) { return InsertSvgHeader(document); }

template <Node* (*add)(const Document&)>
void AddSample(Command&) {
  Document& document = FocusedDocument();
  const TreeEdit edit(document, Reason::Inserting);
  document.tree.Select(add(document));
}

// The character set of the generated pages: of all, or of those of a folder.
Node* FindCharset(const Node* parent) { return FindChild(parent, IsCharsetNode); }

void InsertCharset(Command& command) {
  Document& document = FocusedDocument();
  const bool ofPage = command.variant == "page";
  Node* target = ofPage ? GetFolderRootNode(document.tree.Selected()) : document.tree.Root();
  const TreeEdit edit(document, Reason::Inserting);
  if (Node* old = FindCharset(target)) document.tree.Delete(old);
  document.tree.Select(CreateNode(Place::FirstChild, target, "_charset ()", command.value));
}

void NameCharsetMenus(const MenuItem&) {
  const Tree& tree = MainDocument().tree;
  const Node* folder = GetFolderRootNode(tree.Selected());
  ShowItem("GenCharSetOfThePage", folder != tree.Root());
  CaptionItem("GenCharSetOfThePage", FindCharset(folder)
                                         ? Say("そのﾍﾟｰｼﾞの文字ｺｰﾄﾞ指定変更", "Change _charcode of the page")
                                         : Say("そのﾍﾟｰｼﾞの文字ｺｰﾄﾞ指定生成 <-", "Gen _charcode of the page <-"));
  CaptionItem("GenCharSet", FindCharset(tree.Root()) ? Say("文字ｺｰﾄﾞ指定変更(&S)", "Change _charset(&S)")
                                                     : Say("文字ｺｰﾄﾞ指定生成 <- (&S)", "Gen _charset <- (&S)"));
}
const MenuRuleEntry charsetMenus{"MenuPageNodes", NameCharsetMenus};

const CommandEntry commands[] = {
    {"InsertCharset", InsertCharset},
    {"AddProgramPage", AddSample<InsertProgramPage>},
    {"AddXmlHeader", AddSample<AddXmlHeader>},
    {"AddSvgHeader", AddSample<AddSvgHeader>},
};

}  // namespace
