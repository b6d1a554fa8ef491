#include "editing/split/part_commands.h"

#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "document/file_questions.h"
#include "document/load.h"
#include "document/new_document.h"
#include "document/part_lookup.h"
#include "document/save.h"
#include "editing/edit.h"
#include "editing/split/cut_part.h"
#include "editing/title_editor.h"
#include "outline/file_names.h"
#include "outline/glossary_places.h"
#include "outline/moved_names.h"
#include "outline/node_files.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_titles.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "platform/tree_view.h"
#include "settings/busy.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings_store.h"

namespace {

std::string lastPartFile;  // where the next one is looked for

std::string AskPartFile(const Document& document) {
  const std::string& last = lastPartFile;
  FileDialog dialog{
      .title = Say("開く", "Open"),
      .folder = std::string(FolderOf(last.empty() ? document.fileName : last)),
      .filter = OutlineFilter(),
      .extension = ".pat",
  };
  return AskOpenFile(dialog);
}

// A line of one tab can't be read as a node; an outline gets a name there. What is none stays as it is.
bool NormalisePartFile(const std::string& file) {
  const std::optional<std::string> text = ReadPartFileText(file, true);
  if (!text) return false;
  std::vector<std::string> lines = Lines(*text);
  for (std::string& line : lines) {
    if (line == "\t") line = "\t%% ()";
  }
  const std::string normal = Join(lines, "\n") + "\n";
  SetClipboardText(normal);
  return normal == *text || !HoldsOutline(*text) || WriteStringToFile(file, normal);
}

void OpenPartFile(Command& command) {
  Document& document = FocusedDocument();
  if (IsEditingTitle(document)) return;
  const Place place = command.variant.ends_with("-child") ? Place::LastChild : Place::After;
  const std::string file = command.value.empty() ? AskPartFile(document) : command.value;
  const NodeRef selected = document.tree.Selected();
  if (!file.empty()) {
    lastPartFile = file;
    const Busy busy(Reason::Inserting);
    const bool wasEmpty = document.tree.Count() < 2;
    if (command.variant == "view") {
      OpenInOtherCopy({"/V", file});
    } else if (command.variant.starts_with("refer")) {
      if (NormalisePartFile(file)) {
        const std::string name = OutsideHead(RelativePath(document.fileName, file));
        KeepBranchesTogether({CreateNode(place, selected, "_part ()", name)}, place);
        NotifyTreeChanged(document);
      }
    } else if (const std::vector<Node*> added = InsertPartFile(place, selected, file); !added.empty()) {
      KeepBranchesTogether(added, place);
      if (wasEmpty) {
        ApplyExpandState(selected);
        document.tree.StructureChanged();
      } else {
        NotifyTreeChanged(document);
      }
    }
  }
  if (selected) document.tree.Expand(selected);
}
const CommandEntry openPartFile{"OpenPartFile", OpenPartFile};

// The nodes of its file take the place of a part.
void ImbedPart(Command&) {
  Document& document = FocusedDocument();
  Node* part = document.tree.Selected();
  if (part->HasChildren() || !HasExtension(GetNodeHeadText(part), ".pat")) return void(RunItem("FromFunc"));
  const std::string file = ResolveBeside(document, GetNodeHeadText(part));
  if (!MayRead(document, file)) return;
  const TreeEdit edit(document, Reason::Inserting);
  const std::vector<Node*> nodes = InsertPartFile(Place::Before, part, file);
  if (nodes.empty()) return;  // there is no such file
  NoteArrival(nodes, std::string(FolderOf(file)));
  document.tree.Select(nodes.back());
  EraseNode(part);
}
const CommandEntry imbedPart{"ImbedPart", ImbedPart};

// --- The part of the selected node

// A class or one of its members in a file of its own. False when there is none.
bool OpenClassPart(Document& document, const Node* node, bool here) {
  const std::string documentName = GetDocumentBaseName(document);
  const bool isLeaf = IsLeafNode(node);
  std::string name = isLeaf ? GetNodeTextLead(node) : std::string(node->rec.Qualifier());
  if (name.ends_with("[]")) name.resize(name.size() - 2);
  const bool isMember = !node->rec.Unqualified() && IsFuncOrVirtualNode(node);
  if (name.empty() || EqualsNoCase(name, documentName) || !(isLeaf || IsClassNode(node) || isMember)) return false;

  const std::string folder(FolderOf(document.fileName)), member(node->rec.Member());
  const std::string ownName(FileNameOf(document.fileName));
  const std::string memberFile = ResolveFile(folder, name + "_" + member + ".pat");
  const std::string classFile = ResolveFile(folder, name + ".pat");
  const bool ofMember = !member.empty() && FileExists(memberFile);
  if (!ofMember && !FileExists(classFile)) return false;
  const std::string& file = ofMember ? memberFile : classFile;
  if (here) {
    OpenPartInTree(document, file);
  } else if (member.empty()) {
    OpenInOtherCopy({"/G", ownName, "/C", file});
  } else {
    OpenInOtherCopy({"/G", ownName, "/F", file, member});
  }
  return true;
}

// The document that a comment or part names, "lib.pat"; a missing one begins as a part of this document.
void OpenNamedPart(Document& document, const Node* node, const std::string& name) {
  std::string file = ResolveBeside(document, ChangeExtension(name, ".pat"));
  // A part in another folder may name the document that it belongs to without the way to it.
  const std::string& opener = document.anonymousClassName;
  if (!FileExists(file) && FileNameOf(opener) == FileNameOf(file)) file = opener;
  const std::string parent = RelativePath(file, document.fileName);
  if (FileExists(file)) {
    if (option::OpenNewWinOnDoubleClick) return OpenInOtherCopy({"/C", file});
    OpenPartInTree(document, file);
    for (Node* node = document.tree.Root(); node; node = node->Next()) {
      if (IsPartNode(node) && GetNodeHeadText(node) == parent) {
        document.tree.MakeVisible(node);
        return document.tree.Select(node);
      }
    }
    return;
  }
  if (option::OpenNewWinOnDoubleClick) {
    // The other window begins with what stands below the node.
    const std::vector<Node*> children = SiblingsFrom(node->FirstChild());
    if (!children.empty() && !WriteGeneratedPart(document, file, ComposePartFileText(children, file, true))) return;
    return OpenInOtherCopy({"/G", parent, "/P", file});
  }
  if (!CanReplaceDocument(document)) return;
  NewDocument(document, file);
  CreateNode(Place::LastChild, document.tree.Root(), "_comment ()", parent);
  NotifyTreeChanged(document);
}

void OpenPartOfNode(Command& command) {
  Document& document = FocusedDocument();
  if (IsEditingTitle(document)) return;
  const Node* node = document.tree.Selected();
  const std::string name = LowerCase(node->rec.name), head = GetNodeHeadText(node);

  const bool opens = command.variant == "open";
  bool edits = command.variant == "edit";
  if (edits && (name == LowerCase(GetDocumentBaseName(document)) || node->HasChildren())) edits = false;
  const bool byText = !opens && !edits;  // "PopEditComment2", "PopEditComment3" and a double click
  const bool here = opens && !command.shift;

  if (!byText && !node->HasChildren() && OpenClassPart(document, node, here)) return;
  if (!byText && (name == "a" || name == "frame" || name == "script" || name == "?xml-stylesheet")) {
    return ShowPartOfNode(document, node, command.shift);
  }
  if (!IsCommentNode(node) && !IsPartOrTextNode(node)) return;
  if (here) {
    const std::string opener = document.anonymousClassName;
    if (!head.starts_with("anonymous")) {
      if (!head.empty()) OpenNamedPart(document, node, head);
    } else if (!opener.empty()) {
      OpenPartInTree(document, opener);
    }
    return;
  }
  if (!Contains(head, ".pat")) return;
  const std::string file = GetPartFileName(node);
  if (!FileExists(file)) return ShowPartOfNode(document, node, command.shift);
  OpenInOtherCopy({"/C", file});
}
const CommandEntry openPartOfNode{"OpenPartOfNode", OpenPartOfNode};

void OpenPartInTree2(Command&) {
  const std::string file = FindPartFileOfNode(MainDocument().tree.Selected());
  if (file.empty() || !CanReplaceDocument(WorkDocument())) return;
  ActivatePage("WorkPanel");
  LoadDocument(WorkDocument(), file);
}
const CommandEntry openPartInTree2{"OpenPartInTree2", OpenPartInTree2};

void ShowWorkPageOfReference(Command&) {
  const std::string page = ActivePage();
  if (page == "RefTextPanel") ActivatePage("WorkPanel");
  if (page == "RefText2Panel") ActivatePage("Work2Panel");
}
const CommandEntry showWorkPageOfReference{"ShowWorkPageOfReference", ShowWorkPageOfReference};

// The members of a class stand in a part below a class of its name; in the class itself they take the place of that
// one.
std::vector<Node*> MembersOf(std::vector<Node*> nodes, const std::string& file) {
  const Node* owner = MemberOwner(nodes.front());
  const Node* around = nodes.front();
  const std::string& name = around->rec.name;
  const bool isNamed = IsClassNode(owner) && (name == owner->rec.name || FileNameOf(file).starts_with(name + "_"));
  if (nodes.size() > 1 || !isNamed || !IsClassNode(around) || !around->HasChildren()) return nodes;
  const KeptElsewhere kept;
  const std::vector<Node*> members = SiblingsFrom(around->FirstChild());
  Tree& tree = around->Owner();
  for (Node* member : members) tree.Move(member, Place::Before, nodes.front());
  tree.Delete(nodes.front());
  return members;
}

// A glossary ends its outline: the terms of one that is taken in go to that of the document. The places that they name
// are those of the other outline, and are looked up anew by the command for that. A term that both have stands there
// twice when each says something else.
void JoinGlossary(Node* taken) {
  Tree& tree = taken->Owner();
  const KeptElsewhere kept;
  tree.Move(taken, Place::LastChild, tree.Root());
  Node* own = taken->PrevSibling();
  while (own && !IsGlossaryNode(own)) own = own->PrevSibling();
  for (Node *term = taken->FirstChild(), *next = nullptr; term; term = next) {
    next = term->NextSibling();
    while (Node* place = FindChild(term, GlossaryPlace)) tree.Delete(place);
    if (!own) continue;
    Node* const said = FindChild(own, [&](const Node* each) {
      return each->rec.name == term->rec.name && (each->text == term->text || each->text.empty() || term->text.empty());
    });
    if (!said || term->HasChildren()) {
      tree.Move(term, Place::LastChild, own);
    } else if (said->text.empty()) {
      SetNodeText(said, term->text);
    }
  }
  if (own) tree.Move(own, Place::LastChild, tree.Root()), tree.Delete(taken);
}

// In the folder of the page that shows the rows beside this one.
std::string PageAround(const Node* row) {
  return CombinePath(FolderOf(DocumentOf(row).fileName), FolderOfLinks(row->Parent())) + "/page";
}

// How pages look is said in rows that their outline gets when they are written.
bool IsPageSetting(const Node* node) {
  return IsDirectiveNode(node) || (IsPartNode(node) && HasExtension(GetNodeHeadText(node), ".css"));
}

// Cutting put the way back to this document above a chapter with a page of its own, and the style sheet that this one
// has. When its pages were written it got settings, which this one can have as well. False without a way back.
bool DropWayBack(std::vector<Node*>& nodes, const Document& document) {
  const std::string here = PageAround(nodes.front());
  const std::string page = "href=\"" + RelativeLink(here, ChangeExtension(document.fileName, ".html")) + "\"";
  const std::string css = FindCssForNode(document.tree.Root());
  const std::vector<Node*> came = nodes;
  const auto isWay = [&](const Node* node) { return IsPathNode(node) && Contains(GetNodeBodyText(node), page); };
  const bool hasWay = std::ranges::any_of(came, isWay);
  const auto isSaidHere = [&](Node* node) {
    const std::string text = TextOfNodes({node}, false, -node->Level());
    return FindChild(document.tree.Root(), [&](Node* own) {
      return std::ranges::count(came, own) == 0 && TextOfNodes({own}, false, -own->Level()) == text;
    });
  };
  const KeptElsewhere kept;
  std::erase_if(nodes, [&](Node* node) {
    const bool isStyle = IsPartNode(node) && !node->HasChildren() && !css.empty() && GetNodeHeadText(node) == css;
    const bool goes = isWay(node) || isStyle || (hasWay && IsPageSetting(node) && isSaidHere(node));
    if (goes) node->Owner().Delete(node);
    return goes;
  });
  return hasWay;
}

// A chapter that comes back keeps its page, where its outline wrote it: links go on leading there.
void GivePage(Node* chapter, const std::string& outline) {
  const std::string page(WithoutExtension(RelativePath(PageAround(chapter), outline)));
  const std::string title = TitleOf(chapter->rec.name, chapter->rec.kind, chapter->rec.signs | nsStatic);
  SetRow(chapter, {title, JoinText(page, GetNodeBodyText(chapter))});
}

}  // namespace

std::vector<Node*> InsertPartFile(Place place, Node* anchor, const std::string& file) {
  Document& document = DocumentOf(anchor);
  const bool wasEmpty = document.tree.Count() < 2;
  const std::optional<std::string> text = ReadPartFileText(file, wasEmpty);
  if (!text) return {};
  NoteTakenIn(document, file);
  const TreeUpdate update(document);
  std::vector<Node*> nodes = InsertTabbedText(place, anchor, *text);
  if (nodes.empty()) return nodes;
  MoveNames(nodes, file, document.fileName);
  const bool hadPage = IsTextLanguage(document.language) && !wasEmpty && DropWayBack(nodes, document);
  if (nodes.empty()) return nodes;
  const auto chapter = std::ranges::find_if_not(nodes, IsPageSetting);
  if (hadPage && chapter == nodes.end() - 1) GivePage(*chapter, file);
  if (nodes.size() > 1 && !wasEmpty && IsGlossaryNode(nodes.back())) {
    JoinGlossary(nodes.back());
    nodes.pop_back();
  }
  document.hasFolder = true;
  NoteArrival(nodes, "", true);
  return MembersOf(nodes, file);
}

void OpenPartInTree(Document& document, const std::string& file) {
  if (!CanReplaceDocument(document)) return;
  const std::string opener = document.fileName;
  if (LoadDocument(document, file)) document.anonymousClassName = opener;
}
