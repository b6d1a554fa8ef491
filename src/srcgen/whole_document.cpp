#include "srcgen/whole_document.h"

#include <algorithm>
#include <utility>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/moved_names.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "settings/busy.h"
#include "srcgen/driver.h"
#include "srcgen/generator.h"
#include "srcgen/part_files.h"
#include "srcgen/part_source.h"

namespace {

std::vector<Node*> FindParts(const Document& document, Node* first, const Node* end) {
  std::vector<Node*> parts;
  for (Node* node = first; node != end; node = node->Next()) {
    const bool isPart = IsPartNode(node) && !node->HasChildren() && !IsInNoteOrDocNode(node);
    if (isPart && !OutlineOfPart(document, node).empty() && !IsTextLanguage(GetNodeLanguage(node)))
      parts.push_back(node);
  }
  return parts;
}

// The names of files lead on from the document's folder, also those of parts that aren't there.
void MoveNamesInto(const Document& whole, const std::vector<Node*>& rows, const std::string& outline) {
  const bool areElsewhere = !MovedNames(outline, whole.fileName).AreSame();
  std::vector<std::pair<Node*, std::string>> parts;
  for (Node* top : areElsewhere ? rows : std::vector<Node*>()) {
    const Node* const end = top->NextOutside();
    for (Node* node = top; node != end; node = node->Next()) {
      const std::string name = IsPartNode(node) && !node->HasChildren() ? GetNodeHeadText(node) : "";
      if (HasExtension(name, ".pat")) parts.emplace_back(node, ResolveFile(std::string(FolderOf(outline)), name));
    }
  }
  MoveNames(rows, outline, whole.fileName);
  for (const auto& [part, file] : parts) SetNodeHead(part, RelativePath(whole.fileName, file));
}

// What an outline has for itself and the place of its rows has already: the class whose members it holds, "html",
// "?php".
bool IsOpenAlready(const Node* row, const std::string& outline, bool saysWhole) {
  if (IsClassNode(row)) {
    const Node* owner = MemberOwner(row);
    const bool holdsMembers = saysWhole && FileNameOf(outline).starts_with(row->rec.name + "_");
    return row->HasChildren() && IsClassNode(owner) && (holdsMembers || owner->rec.name == row->rec.name);
  }
  if (IsPhpBlockNode(row)) return AncestorWhere(row->Parent(), IsPhpBlockNode);
  constexpr std::string_view kOnce[] = {"html", "head", "body"};
  return std::ranges::any_of(kOnce, [&](std::string_view name) {
    const auto isNamed = [&](const Node* each) { return IsElementNamed(each, name); };
    return isNamed(row) && AncestorWhere(row->Parent(), isNamed);
  });
}

// What comes before the content of a page, and only once.
bool IsSecondHead(const Node* row) {
  const auto isBody = [](const Node* each) { return IsElementNamed(each, "body"); };
  if (IsElementNamed(row, "head")) return AncestorWhere(row->Parent(), isBody);
  if (row->rec.name != "?xml" && !EqualsNoCase(row->rec.name, "!doctype")) return false;
  const auto isOther = [&](const Node* each) { return each != row && EqualsNoCase(each->rec.name, row->rec.name); };
  return row->Level() > 1 || FindChild(row->Parent(), isOther);
}

// Takes outlines into a copy of the document.
class Parts {
 public:
  Parts(Document& whole, Inclusions& inclusions) : whole_(whole), inclusions_(inclusions) {}
  SourceRange TakeIn(Node* part);

 private:
  void TakeInAll(Node* first, const Node* end);
  void Settle(Node* part, const Node* behind, const std::string& outline);
  void PutAmongCode(Node* part, const std::vector<Node*>& page);
  void PutInElement(Node* part, const Node* behind, int language);
  std::string SourceOf(Node* first, Node* last);
  void Erase(Node* first, const Node* end);

  Document& whole_;
  Inclusions& inclusions_;
};

void Parts::Erase(Node* first, const Node* end) {
  const KeptElsewhere kept;
  while (first != end) whole_.tree.Delete(std::exchange(first, first->NextSibling()));
}

// Rows that the place has already give what stands below them. A glossary ends the outline, not what takes it in.
void Parts::Settle(Node* part, const Node* behind, const std::string& outline) {
  Node* const first = part->NextSibling();
  const bool saysWhole = first != behind && IsLinkCommentNode(first);  // which no row of that would say
  if (saysWhole) Erase(first, first->NextSibling());
  for (Node* row = part->NextSibling(); row != behind;) {
    Node* next = row->NextSibling();
    if (IsGlossaryNode(row)) return Erase(row, behind);
    if (IsOpenAlready(row, outline, saysWhole)) {
      while (Node* child = row->LastChild()) {
        const bool isAttribute = IsLeafNode(child) && !IsClassNode(row) && !IsPhpBlockNode(row);
        if (isAttribute) {
          Erase(child, nullptr);
        } else {
          whole_.tree.Move(child, Place::After, row);
          next = child;
        }
      }
      Erase(row, row->NextSibling());
    } else if (IsSecondHead(row)) {
      Erase(row, next);
    }
    row = next;
  }
}

// A style sheet or a script stands in an element of its own in a page.
void Parts::PutInElement(Node* part, const Node* behind, int language) {
  const std::string name = IsStyleSheetLanguage(language)       ? "style"
                           : IsJavaScriptFileLanguage(language) ? "script"
                                                                : "";
  if (name.empty() || part->NextSibling() == behind) return;
  Node* const rows = CreateNode(Place::After, part, "_part () &", std::string(Languages[language].extension));
  while (rows->NextSibling() != behind) whole_.tree.Move(rows->NextSibling(), Place::LastChild, rows);
  const std::string code = SourceOf(rows->FirstChild(), rows->LastDescendant());
  CreateNode(Place::After, part, kVerbatimTitle, "%% <" + name + ">\n" + code + "</" + name + ">");
  Erase(rows, behind);
}

std::string Parts::SourceOf(Node* first, Node* last) {
  const Busy busy(Reason::Generating);
  GenerationRun run(whole_, Target::Clipboard);
  run.out.recordLines = false;
  run.isInPlace = true;
  GenerateNodeRange(run, first, last);
  return run.out.TakeText();
}

// A page of PHP among code: written as the page that it is, and the code goes on behind it.
void Parts::PutAmongCode(Node* part, const std::vector<Node*>& page) {
  const Busy busy(Reason::Generating);
  const ScopedReading asPage(whole_.tree, kPHP);
  Node* const root = whole_.tree.Root();
  Node* const start = CreateNode(Place::LastChild, root, "_comment ()");
  for (Node* row : page) whole_.tree.Move(row, Place::LastChild, root);
  TakeInAll(start->NextSibling(), nullptr);
  GenerationRun run(whole_, Target::Text);
  const RunScope scope(run, kPHP);
  if (start->NextSibling()) run.generator->GenerateNodes(run, start->NextSibling(), root->LastDescendant());
  CreateNode(Place::After, part, kVerbatimTitle, "%% " + PieceOfCode(run.out.TakeText()));
  Erase(start, nullptr);
}

void Parts::TakeInAll(Node* first, const Node* end) {
  if (!inclusions_.isTrial) TellMissingParts(whole_, first, end);
  for (Node* part : FindParts(whole_, first, end)) TakeIn(part);
}

SourceRange Parts::TakeIn(Node* part) {
  const std::string file = OutlineOfPart(whole_, part);
  const LinkedFile source = GetNodeLinkedFile(part);
  if (source) {
    SourceOfPart& chosen = ChooseOnce(whole_, source.file, file, inclusions_);
    if (!inclusions_.isTrial) SayBesides(std::exchange(chosen.news, {}));
    if (chosen.isByHand) return {part, part};
  }
  std::vector<std::string>& open = inclusions_.open;
  const bool isOpen = std::ranges::find(open, file) != open.end();
  const auto bytes = isOpen ? std::nullopt : ReadInto(whole_, file, inclusions_);
  if (!bytes) {
    SetNodeHead(part, "");  // of that copy, too
    return {part, part};
  }
  const std::string text = TextFromFile(*bytes);
  const int ownLanguage = KindFromTitle(SplitAt(text, "\n").before).language;
  if (source && IsTextLanguage(ownLanguage)) return {part, part};  // its page, of which the rows say the headings
  Node* const behind = part->NextSibling();
  const std::vector<Node*> rows = InsertTabbedText(Place::After, part, text);
  if (!rows.empty()) MoveNamesInto(whole_, rows, file);
  const int language = GetNodeLanguage(part);
  const auto isElement = [](const Node* row) {
    return IsFuncNode(row) && row->rec.name[0] != '_' && !IsPhpBlockNode(row);
  };
  open.push_back(file);
  if (language == kPHP2 && std::ranges::any_of(rows, IsPhpBlockNode) && std::ranges::any_of(rows, isElement)) {
    PutAmongCode(part, rows);
  } else {
    Settle(part, behind, file);
    TakeInAll(part->Next(), behind ? behind : part->Parent()->NextOutside());
  }
  open.pop_back();
  if (IsMarkupLanguage(language) && !IsXmlLanguage(language)) PutInElement(part, behind, ownLanguage);

  Node* const first = part->NextSibling();
  if (first == behind) {
    SetNodeTitle(part, "_comment ()");  // which says nothing
    part->text.clear();
    return {part, part};
  }
  Node* const last = (behind ? behind->PrevSibling() : part->Parent()->LastChild())->LastDescendant();
  for (Node* row = first; row != behind; row = row->NextSibling()) row->isTakenIn = true;
  first->rec.srcFirstLine = part->rec.srcFirstLine;
  first->rec.srcLastLine = part->rec.srcLastLine;
  Erase(part, first);
  return {first, last};
}

}  // namespace

WholeDocument::WholeDocument(Document& document)
    : WholeDocument(document, {document.tree.Root(), document.tree.Root()->LastDescendant()}) {}

WholeDocument::WholeDocument(Document& document, const SourceRange& range, Inclusions* all)
    : document_(document), state_(document.tree) {
  const std::vector<Node*> parts = FindParts(document, range.first, range.last->Next());
  if (parts.empty()) return;
  copy_.emplace(document);
  places_.reserve(document.tree.Count());
  for (Node* node = copy_->tree.Root(); node; node = node->Next()) places_.push_back({node, node});
  Inclusions own;
  Parts taken(*copy_, all ? *all : own);
  for (const Node* part : parts) {
    SourceRange& place = places_[document.tree.IndexOf(part)];
    place = taken.TakeIn(place.first);
  }
}

WholeDocument::~WholeDocument() {
  if (!copy_ || !state_.IsThatOf(document_.tree)) return;
  Node* row = document_.tree.Root();
  for (const SourceRange& place : places_) {
    TNodeRec& lines = row->rec;
    lines.srcFirstLine = lines.srcLastLine = -1;
    const Node* const end = place.last->Next();
    for (const Node* node = place.first; node != end; node = node->Next()) {
      const int first = node->rec.srcFirstLine;
      if (first < 0) continue;
      lines.srcFirstLine = lines.srcFirstLine < 0 ? first : std::min(lines.srcFirstLine, first);
      lines.srcLastLine = std::max(lines.srcLastLine, node->rec.srcLastLine);
    }
    row = row->Next();
  }
}

SourceRange WholeDocument::Of(const SourceRange& range) const {
  if (!copy_ || !range.first) return range;
  return {places_[document_.tree.IndexOf(range.first)].first, places_[document_.tree.IndexOf(range.last)].last};
}

Node* WholeDocument::OwnRow(Node* node) const {
  if (!copy_ || !node) return node;
  if (!state_.IsThatOf(document_.tree)) return nullptr;
  // The last one that begins before it.
  const auto behind = std::ranges::upper_bound(
      places_, node, [&](const Node* each, const Node* other) { return copy_->tree.IsBefore(each, other); },
      &SourceRange::first);
  return document_.tree.At(static_cast<size_t>(behind - places_.begin()) - 1);
}
