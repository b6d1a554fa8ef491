#include "app/menu_context.h"

#include <chrono>

#include "app/main_window.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/document_title.h"
#include "editing/edit.h"
#include "outline/completion.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/sign_captions.h"
#include "outline/styles.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "settings/panels.h"
#include "text/run_program.h"
#include "web/generated_files.h"
#include "web/link_targets.h"

namespace {

void TakeNode(const Node* node, MenuContext& context) {
  const Node* parent = node->Parent();
  const Node* previous = node->PrevSibling();
  context.depth = node->Level();
  context.children = node->ChildCount();
  context.siblings = parent ? parent->ChildCount() : 1;
  context.hasPrevious = previous;
  context.hasNext = node->NextSibling();
  context.isFollowed = node->Next();
  context.followsTrunk = IsTrunkNode(previous);
  context.isLeaf = IsDataNode(node);
  context.isOut = IsOutNode(node);
  context.isClass = IsClassNode(node);
  context.isCategory = IsCategoryNode(node);
  context.isPart = IsPartNode(node);
  context.isPicture = IsBmpOrJpegPartNode(node);
  context.isQualified = !node->rec.Unqualified();
  context.linksDocument = IsLinkCommentNode(node) || (LowerCase(node->rec.name) == "?xml-stylesheet" &&
                                                      Contains(LowerCase(GetNodeHeadText(node)), "href"));
  context.namesSource = node->HasChildren() && (IsPartNode(node) || IsDtdDocTypeNode(node) || IsHtmlLinkNode(node) ||
                                                IsIncludeNode(node) || IsSrcAttributeNode(node));
  context.isPlainText = IsTextNode(node);
  context.hasBody = !ViewNodeBody(node).empty();
  context.signs = node->rec.signs;
  for (size_t i = 0; i < context.signMeanings.size(); ++i) {
    context.signMeanings[i] = TrimRight(GetAttributeCaption(static_cast<int>(i), node, GetNodeLanguage(node)));
  }
  const Node* group = node->Level() > 1 && IsNoteNode(parent) ? parent->Parent() : parent;  // what is commented out
  context.inUnnamedGroup = node->Level() > 1 && group->rec.name.empty();
}

int ChainOfLastChildren(const Node* node) {
  int length = 0;
  for (; node; node = node->LastChild()) ++length;
  return length;
}

// What a compiler or an interpreter would take.
std::string OutputOf(const Node* node, int language) {
  if (const Node* part = FindPart(node, true).part) return GetNodeFilePath(part);
  const std::string& file = MainDocument().fileName;
  if (IsPascalLanguage(language)) return ChangeExtension(file, ".dpr");
  if (IsJavaScriptLanguage(language)) return ChangeExtension(file, ".as");
  return GetSrcFileName(MainDocument());
}

// It was written before the clock was set back.
bool IsFromFuture(const std::string& file) {
  return FileTime(file) > std::chrono::nanoseconds(std::chrono::system_clock::now().time_since_epoch()).count();
}

void TakeDocument(MenuContext& context) {
  const Document& main = MainDocument();
  const Node* selected = main.tree.Selected();
  context.documentLanguage = main.language;
  context.nodeLanguage = GetNodeLanguage(selected);
  context.documentNodes = main.tree.Count();
  context.documentFile = main.fileName;
  context.documentTitle = GetTreeTitle(main);
  context.documentModified = main.Modified();
  context.selectsDocumentRoot = selected == main.tree.Root();
  context.isPartOfOther = main.role.isPart;
  context.parentExists = main.role.isPart && FileExists(CombinePath(FolderOf(main.fileName), main.role.parentFile));
  context.isFlow = HasExtension(main.fileName, ".dfl");
  context.sourceExists = !main.fileName.empty() && FileExists(GetSrcFileName(main));
  const std::string output = OutputOf(selected, context.nodeLanguage);
  context.outputExists = FileExists(output);
  context.outputIsOld = main.Modified() || FileTime(output) < FileTime(main.fileName) || IsFromFuture(output);
  context.programExists = !main.fileName.empty() && FileExists(ChangeExtension(main.fileName, ".exe"));
  context.pageStyle = MainDocument().pageStyle;
  context.isFilter = Contains(FileNameOf(main.fileName), "_Filter.pat");
  context.hasPartsPage =
      FileExists(CombinePath(FolderOf(main.fileName), Panels().treeViewMode ? "indexL.html" : "indexV.html"));
  const std::string head = GetNodeHeadText(selected);
  context.hasJavaPart = IsPartNode(selected) && HasExtension(head, ".java") && FileExists(ResolveBeside(main, head));
  const std::string completions = GetCompletionsFileName(context.nodeLanguage);
  if (FileExists(completions)) context.completionsFile = completions;
  context.hasCompanion = FileExists(CombinePath(FolderOf(ProgramPath()), "qzc"));
  context.deepXml = main.language == kXML && ChainOfLastChildren(main.tree.Root()) > 3 &&
                    ChainOfLastChildren(WorkDocument().tree.Root()) > 3;
}

void TakePanels(MenuContext& context) {
  context.treeOnly = Panels().treeViewMode;
  context.page = ActivePage();
  context.textPage = ActiveTextPage();
  if (const TabPage* slot = context.textPage) {
    context.memoFile = slot->fileName;
    context.memoLanguage = GetMemoLanguage(slot->memo);
    const Node* selected = MainDocument().tree.Selected();
    context.isSourceOfNode = IsUrl(GetNodeHeadText(selected)) && slot->fileName == GetNodeBodyText(selected);
    context.hasLevels = !ReadLevelNames(GetMemoFileExt(slot->memo)).empty();
    context.memoText = slot->memo->Text();
    context.selection = slot->memo->SelectedText();
    context.caret = slot->memo->SelectionStart();
    context.readOnly = slot->memo->ReadOnly();
  }
  if (const Control* status = FindControl("StatusBar1")) context.status = status->Text();
  if (const Control* box = FindControl(kAddressBox)) context.address = box->Text();
  if (FileExists(ImagePanelFileName())) context.pictureFile = ImagePanelFileName();
  for (const TabPage& pane : WebPages) {
    if (!pane.url.empty()) context.lastUrl = pane.url;
    if (context.page != pane.name) continue;
    context.url = pane.url;
    context.urlTitle = pane.title;
    context.pageHasTree = !pane.url.starts_with("http") && FileExists(ChangeExtension(pane.url, ".pat"));
  }
}

void TakeNeeds(const Document& focused, MenuContext& context) {
  const Node* node = focused.tree.Selected();
  const std::string_view body = ViewNodeBody(node);
  context.playNodes = WorkDocument().tree.Count();
  context.linkNodes = LinkDocument().tree.Count();
  context.nodeAddress = AddressOfNode(node);
  context.namesFile = !body.empty() && FileExists(ResolveBeside(focused, body));
  context.namesOutline = (IsCommentNode(node) || IsPartOrTextNode(node)) && Contains(GetNodeHeadText(node), ".pat");
  context.hasSmartDoc = FileExists(ChangeExtension(focused.fileName, ".sdoc"));
  context.hasPage = HasPageToShow();
  context.canGoBack = PageHistory().size() > 1;
  context.hasAI = FindUserScript("AI").has_value();
  context.hasAI2 = FindUserScript("AI2").has_value();
}

}  // namespace

MenuContext TakeMenuContext() {
  MenuContext context;
  const Document& focused = FocusedDocument();
  const Node* selected = focused.tree.Selected();
  context.tree = &focused == &MainDocument() ? 1 : &focused == &WorkDocument() ? 2 : 3;
  context.nodes = focused.tree.Count();
  context.language = focused.language;
  context.file = focused.fileName;
  context.marked = focused.marked;
  context.markIsSibling = MarkFits(focused, Shape::Siblings);
  context.markIsAway = context.marked && !context.markIsSibling && !focused.marked->IsInside(selected);
  context.editing = PaneOf(focused).view && PaneOf(focused).view->IsEditing();
  const Control* control = FocusedControl();
  context.inDocument = context.editing || !control || control->Name() == PaneOf(MainDocument()).viewName;
  TakeNode(selected, context);
  TakeDocument(context);
  TakePanels(context);
  TakeNeeds(focused, context);
  return context;
}
