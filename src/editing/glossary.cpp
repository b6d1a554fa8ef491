// The glossary of a document: the last node of its root, "_glossary", holds a node for each term, and below it one for
// each place where the term was found.
#include <algorithm>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "base/paths.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/edit.h"
#include "outline/markup.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/memo.h"
#include "settings/command.h"
#include "settings/panels.h"

namespace {

Node* FindGlossary(const Tree& tree) {
  Node* node = tree.Root()->LastDescendant();
  if (IsGlossaryNode(tree.Root()->LastChild())) return tree.Root()->LastChild();
  while (node && !IsGlossaryNode(node)) node = node->Prev();
  return node;
}

Node* GlossaryOf(const Tree& tree) {
  Node* glossary = FindGlossary(tree);
  return glossary ? glossary : CreateNode(Place::LastChild, tree.Root(), "_glossary ()");
}

// As readers of the outline find the file again: the main document is ".pat".
std::string FileReference(const Document& document) {
  const std::string& main = MainDocument().fileName;
  if (document.fileName == main) return ".pat";
  return std::string(FolderOf(document.fileName) == FolderOf(main) ? FileNameOf(document.fileName) : document.fileName);
}

std::string ReferenceTo(const Document& document, size_t index, std::string_view suffix) {
  return FileReference(document) + " # " + std::to_string(index) + std::string(suffix);
}

void AddReference(Node* term, const std::string& text) {
  if (FindChild(term, [&](const Node* child) { return child->text == text; })) return;
  CreateNode(Place::LastChild, term, "_file ()", text);
}

// A text that was cut out of a file has the number of its first line there as its head.
std::optional<int> FirstLineNumber(const Node* node) {
  const std::string head = IsTextBlockNode(node) ? GetNodeHeadText(node) : std::string();
  return IsNumeric(head) ? ToNumber(head) : std::nullopt;
}

// Where the term stands in the panel, with its line.
std::string PlaceInMemo(const Memo& memo, const Node* source) {
  const size_t start = memo.SelectionStart(), line = memo.LineOf(start);
  const std::string text = memo.Text();
  const size_t from = CountChars(std::string_view(text).substr(0, start));
  const size_t to = from + CountChars(memo.SelectedText());
  std::string place = "[" + std::to_string(from) + "-" + std::to_string(to) + "]";
  const std::string excerpt = memo.Line(line);
  if (excerpt.empty()) return place;
  place += " %% ";
  if (const auto first = FirstLineNumber(source)) {
    place += "[" + std::to_string(*first + static_cast<int>(line)) + "] ";
  }
  return place + excerpt;
}

Node* TermNode(Node* glossary, std::string_view term) {
  Node* node = FindChild(glossary, NodeNamed{term});
  return node ? node : CreateNode(Place::LastChild, glossary, std::string(term) + " ()");
}

std::string TermOf(const Node* node) {
  if (!IsTextBlockNode(node)) return node->rec.name;
  std::string term = GetNodeTextPreview(node, false);
  if (IsPerlLanguage(GetTreeLanguage(node)) && term.starts_with("sub ")) {
    term = std::string(SplitAt(term, "(").before.substr(4));
  }
  return term;
}

void AddToGlossary(Command& command) {
  Document& document = FocusedDocument();
  const bool fromTree = command.variant == "nodes";
  const TabPage* slot = FindTextPage(ActivePage());
  const Memo* memo = fromTree || !slot ? nullptr : slot->memo;
  if (!fromTree && !memo) return;
  const std::vector<Node*> nodes = fromTree ? TakeOperand(document).nodes : std::vector{document.tree.Selected()};
  const std::string selection = memo ? memo->SelectedText() : std::string();
  const TreeEdit edit(document, Reason::Inserting);
  Node* glossary = GlossaryOf(document.tree);
  for (const Node* node : nodes) {
    const std::string full = memo ? selection : TermOf(node);
    const std::string_view term = Trim(full);
    if (term.empty()) continue;
    Node* entry = TermNode(glossary, term);
    const bool showsNode = memo && PaneOf(document).text == slot;
    if (!memo || showsNode) {
      AddReference(entry,
                   ReferenceTo(document, document.tree.IndexOf(node), showsNode ? PlaceInMemo(*memo, node) : ""));
    }
    document.tree.MakeVisible(entry);
  }
}
const CommandEntry addToGlossary{"AddToGlossary", AddToGlossary};

// Every name of the document but those of notes, texts, parts and links.
void GenerateGlossary(Command&) {
  Document& document = FocusedDocument();
  const TreeEdit edit(document, Reason::Inserting);
  Node* glossary = GlossaryOf(document.tree);
  const bool isReview = IsTextLanguage(document.language) && document.pageStyle == PageStyle::Review;
  std::unordered_map<std::string, Node*> terms;
  std::unordered_set<std::string> known;
  for (Node* term = glossary->FirstChild(); term; term = term->NextSibling()) {
    terms.emplace(term->rec.name, term);
    for (const Node* each = term->FirstChild(); each; each = each->NextSibling()) {
      known.insert(term->rec.name + "\n" + each->text);
    }
  }
  size_t index = 0;  // counted here, since every new node would number the tree again
  for (const Node* node = document.tree.Root()->Next(); node && node != glossary; node = node->Next()) {
    ++index;
    if (IsPartOrTextNode(node) || IsCommentLikeNode(node) || IsLinkTagNode(node) || IsDirectiveNode(node)) continue;
    const std::string term(Trim(node->rec.name)), body = GetNodeBodyText(node);
    if (term.empty() || (isReview && IsTransNode(node))) continue;
    Node*& entry = terms[term];
    if (!entry) entry = CreateNode(Place::LastChild, glossary, term + " ()");
    const std::string text = ReferenceTo(document, index, body.empty() ? "" : std::string(kHeadBodySeparator) + body);
    if (known.insert(term + "\n" + text).second) CreateNode(Place::LastChild, entry, "_file ()", text);
  }
}
const CommandEntry generateGlossary{"GenerateGlossary", GenerateGlossary};

// "[4-7] %% [12] the line": where a word stands in the text of a node.
std::vector<std::string> PlacesIn(const Node* node, const std::string& text, std::string_view word) {
  std::vector<std::string> places;
  size_t chars = 0, counted = 0;
  for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + word.size())) {
    chars += CountChars(std::string_view(text).substr(counted, at - counted));
    counted = at;
    std::string place = "[" + std::to_string(chars) + "-" + std::to_string(chars + CountChars(word)) + "]";
    const size_t start = text.rfind('\n', at) + 1;
    const std::string_view line = SplitAt(std::string_view(text).substr(start), "\n").before;
    place += kHeadBodySeparator;
    if (const auto first = FirstLineNumber(node)) {
      place += "[" + std::to_string(*first + std::ranges::count(text.substr(0, at), '\n')) + "] ";
    }
    places.push_back(place.append(line));
  }
  return places;
}

// The places of each term are looked up again in the texts of the document; those in other documents stay.
void IndexGlossary(Command&) {
  Document& document = MainDocument();
  Node* glossary = FindGlossary(document.tree);
  if (!glossary) return;
  std::vector<std::pair<const Node*, std::string>> texts;
  for (const Node* node = document.tree.Root(); node != glossary; node = node->Next()) {
    texts.emplace_back(node, LowerCase(DecodeLineBreaks(GetNodeBodyText(node))));
  }
  const TreeEdit edit(document, Reason::Inserting);
  for (Node* term = glossary->FirstChild(); term; term = term->NextSibling()) {
    for (Node *child = term->FirstChild(), *next = nullptr; child; child = next) {
      next = child->NextSibling();
      if (GetNodeHeadText(child).starts_with(".pat")) document.tree.Delete(child);
    }
    const std::string word = LowerCase(term->rec.name);
    if (word.empty()) continue;
    for (size_t i = 0; i < texts.size(); ++i) {
      const auto& [node, text] = texts[i];
      for (const std::string& place : PlacesIn(node, text, word)) {
        CreateNode(Place::LastChild, term, "_file ()", ReferenceTo(document, i, place));
      }
    }
  }
}
const CommandEntry indexGlossary{"IndexGlossary", IndexGlossary};

void ReferToWorkTree(Command&) {
  Document& main = MainDocument();
  const TreeEdit edit(main, Reason::Inserting);
  AddReference(main.tree.Selected(),
               ReferenceTo(WorkDocument(), WorkDocument().tree.IndexOf(WorkDocument().tree.Selected()), ""));
  main.tree.Expand(main.tree.Selected());
}
const CommandEntry referToWorkTree{"ReferToWorkTree", ReferToWorkTree};

}  // namespace
