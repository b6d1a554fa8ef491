// The source in a text panel as nodes of the document: each line as if it were typed into the node input dialog.
#include "entry/import_source.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/line_marks.h"
#include "base/source_scanner.h"
#include "base/text.h"
#include "document/language.h"
#include "editing/convert/text_nodes.h"
#include "editing/edit.h"
#include "entry/block_ends.h"
#include "entry/enter_item.h"
#include "entry/same_source.h"
#include "entry/source_line_entry.h"
#include "entry/source_lines.h"
#include "entry/verbatim.h"
#include "outline/active_files.h"
#include "outline/node_language.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/memo.h"
#include "platform/tree_view.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/panels.h"
#include "srcgen/driver.h"

namespace {

// Enters the lines one behind the other. Each piece of the source, a statement with its block, is compared with what
// its nodes write: where these say something else than its lines, the lines are kept as they stand.
class SourceEntry {
 public:
  SourceEntry(std::string_view source, int language)
      : source_(source), language_(language), lines_(SplitIntoLines(source, language)), entered_(lines_.size()) {}

  Node* Run(LinePlace at) {  // the first node, or null
    top_ = at.Parent();
    const NodeRef before = at.Before();
    behind_ = before ? before->NextSibling() : nullptr;
    NodeRef last = before;        // of the pieces that are done
    std::vector<NodeRef> blocks;  // that no sign ends
    size_t piece = 0, former = 0;
    NodeRef beforeFormer = before;
    const auto finishPiece = [&](size_t end) {
      const auto firstBehind = [&](Node* node) { return node ? node->NextSibling() : top_->FirstChild(); };
      if (firstBehind(last) == behind_ && piece > 0) {  // it went on with the nodes of the one before
        piece = former;
        last = beforeFormer;
      }
      entered_[piece].first = firstBehind(last);
      Repair(piece, end);
      former = std::exchange(piece, end);
      beforeFormer = std::exchange(last, LastChild(top_));
    };
    for (size_t i = 0; i < lines_.size(); ++i) {
      if (i > piece && at.Parent() == top_ && BeginsPiece(i) && !GoesOnWithStatement(at, lines_[i].text, language_)) {
        finishPiece(i);
        at = last ? LinePlace{Place::After, last} : LinePlace{Place::LastChild, top_};
      }
      at = Enter(i, at);
      if (lines_[i].opensBlock) blocks.push_back(at.anchor);
      for (int ended = lines_[i].endsBlocks; ended > 0 && !blocks.empty(); --ended) {
        if (blocks.back()) at = {Place::After, blocks.back()};
        blocks.pop_back();
      }
    }
    if (!lines_.empty()) finishPiece(lines_.size());
    Node* const first = before ? before->NextSibling() : top_->FirstChild();
    return first == behind_ ? nullptr : first;
  }

 private:
  struct Entered {
    NodeRef first;
    int level = 0;  // of the node that the line is about: of a "}" that of its block
  };

  int LanguageOf(size_t line) const { return lines_[line].language == kNone ? language_ : lines_[line].language; }

  // "} else {", "end" and the like belong to the piece before them.
  bool BeginsPiece(size_t line) const {
    const std::string_view text = lines_[line].text;
    const int language = LanguageOf(line);
    return !EndsBlock(text, language) && !Contains(")]}.", text.substr(0, 1)) && text != "?>" &&
           !kContinuations(ClassifyKeyword(text.substr(0, text.find_first_of(" (:{")), language));
  }

  // "case 1:", which what follows belongs to.
  bool IsLabel(size_t line) const {
    const std::string_view text = lines_[line].text;
    return text.ends_with(':') && HasWord(" case default ", text.substr(0, text.find_first_of(" :"))) &&
           AllowsSingleStatement(LanguageOf(line));
  }

  LinePlace Enter(size_t i, LinePlace at) {
    const SourceLine& line = lines_[i];
    const int language = LanguageOf(i);
    if (i > 0 && IsLabel(i) && IsLabel(i - 1) && at.place == Place::LastChild) at.place = Place::After;
    const NodeRef parent = at.Parent(), before = at.Before();
    EnteredLine entered;
    if (line.isKept || Contains(line.text, "\n")) {
      Node* const node = KeepVerbatim(at, line.text);
      entered = {node, node, OpensVerbatim(node, language)};
    } else {
      entered = EnterLineAlone(at, line.text);
    }
    Node* first = before ? before->NextSibling() : parent ? parent->FirstChild() : nullptr;
    // The end of a block may name that of the one within.
    if (first && AncestorWhere(first->Parent(), [&](const Node* node) { return node == entered.node; }))
      first = nullptr;
    entered_[i] = {first, (first && BeginsPiece(i) ? first : entered.node)->Level()};
    if (IsMarkupLanguage(language) && line.text.starts_with('<')) entered.opensBlock = false;  // "<br>" holds nothing
    entered.opensBlock = entered.opensBlock || IsLabel(i);
    const LinePlace next = line.opensBlock ? LinePlace{Place::LastChild, entered.node} : entered.Next();
    return next.Parent() ? next : LinePlace{Place::LastChild, top_};
  }

  size_t EndOfPiece(size_t begin, size_t end) const {
    size_t next = begin + 1;
    const int level = entered_[begin].level;  // what stands further out ends the block around it
    while (next < end && entered_[next].level >= level && (entered_[next].level > level || !BeginsPiece(next))) ++next;
    return next;
  }
  Node* LastChild(const Node* parent) const {
    return parent == top_ && behind_ ? behind_->PrevSibling() : parent->LastChild();
  }
  // The last node of a piece, behind which the line at its end begins.
  Node* LastNode(const Node* first, size_t end) const {
    Node* const parent = first->Parent();
    const NodeRef next = end < entered_.size() ? entered_[end].first : NodeRef();
    if (next && next != first && next->Parent() == parent) return next->PrevSibling();
    return LastChild(parent);
  }

  // Behind the end tags of the elements that begin in these lines. Those around them can end there too.
  size_t EndOf(size_t begin, size_t end) const {
    int open = 0;
    for (size_t i = begin; i < end; ++i) open += lines_[i].opensBlock - (i + 1 < end ? lines_[i].endsBlocks : 0);
    const SourceLine& last = lines_[end - 1];
    return open <= 0 || last.ends.empty() ? last.end : last.ends[std::min(size_t(open), last.ends.size()) - 1];
  }

  bool IsRight(size_t begin, size_t end, Node* first, Node* last) const {
    const size_t start = lines_[begin].begin;
    return SaysSame(WrittenBy(first, last), source_.substr(start, EndOf(begin, end) - start), LanguageOf(begin));
  }

  void Repair(size_t begin, size_t end) {
    Node* const first = entered_[begin].first;
    if (!first || IsRight(begin, end, first, LastNode(first, end))) return;
    bool hasInner = false;
    for (size_t i = begin + 1, next = 0; i < end; i = next) {
      next = i + 1;
      if (entered_[i].level <= entered_[begin].level) continue;
      next = EndOfPiece(i, end);
      Repair(i, next);
      hasInner = true;
    }
    if (hasInner && IsRight(begin, end, entered_[begin].first, LastNode(entered_[begin].first, end))) return;
    if (hasInner && KeepFrame(begin, end)) return;
    KeepAsItStands(begin, end);
  }

  // The lines that begin and end a block as they stand, around its nodes.
  bool KeepFrame(size_t begin, size_t end) {
    Node* const block = entered_[begin].first;
    if (block != LastNode(block, end) || !block->HasChildren()) return false;
    if (entered_[end - 1].level != entered_[begin].level || !EndsBlock(lines_[end - 1].text, LanguageOf(end - 1)))
      return false;
    for (size_t i = begin + 1; i + 1 < end; ++i) {
      if (entered_[i].level <= entered_[begin].level) return false;  // "else" has nodes of its own
    }
    if (!HoldsSourceLines(block)) BecomeVerbatim(MakeVerbatim(block), lines_[begin].text);
    Node* const tail = KeepVerbatim({Place::After, block}, lines_[end - 1].text);
    return IsRight(begin, end, block, tail);
  }

  void KeepAsItStands(size_t begin, size_t end) {
    Node* const first = entered_[begin].first;
    std::vector<Node*> nodes;
    for (Node *node = first, *last = LastNode(first, end); node; node = node == last ? nullptr : node->NextSibling()) {
      nodes.push_back(node);
    }
    entered_[begin].first = KeepVerbatim(
        {Place::Before, first}, TextOfLines(source_, lines_[begin].begin, EndOf(begin, end), LanguageOf(begin)));
    EraseNodes(nodes);
  }

  const std::string_view source_;
  const int language_;
  const std::vector<SourceLine> lines_;
  std::vector<Entered> entered_;  // what each line became
  Node *top_ = nullptr, *behind_ = nullptr;
};

// A text is nobody's source: a line that stands alone is a title, others stay together as they are. Returns the first
// node, or null.
Node* EnterParagraphs(std::string_view text, LinePlace at) {
  Node* first = nullptr;
  const auto enter = [&](const std::string& paragraph) {
    if (paragraph.empty()) return;
    Node* node = nullptr;
    if (!Contains(paragraph, "\n")) {
      node = CreateTitledNode(at.place, at.anchor, paragraph);
      if (TrimRight(WrittenBy(node, node)) != paragraph) EraseNode(std::exchange(node, nullptr));
    }
    if (!node) node = CreateTextNode(at.place, at.anchor, paragraph);
    if (!first) first = node;
    at = {Place::After, node};
  };
  std::string paragraph;
  for (const std::string& line : Lines(text)) {
    if (Trim(line).empty()) {
      enter(std::exchange(paragraph, {}));
    } else {
      paragraph.append(paragraph.empty() ? "" : "\n").append(TrimRight(line));
    }
  }
  enter(paragraph);
  return first;
}

}  // namespace

void ImportSource(Document& document, const std::string& text, int language) {
  const std::string source = KeepLineMarkWords(text);
  const int former = document.language;
  const bool wasEmpty = document.tree.Count() < 2;
  if (language != former) SetTreeLanguage(language);
  Node* selected = document.tree.Selected();
  {
    const TreeEdit edit(document, Reason::Inserting);
    const KeptElsewhere kept;  // what is removed here was made here
    const LinePlace at{selected->Parent() ? Place::After : Place::LastChild, selected};
    Node* const first = IsTextLanguage(language) ? EnterParagraphs(source, at) : SourceEntry(source, language).Run(at);
    if (!selected->Parent()) document.tree.Expand(selected);
    if (first) document.tree.Select(first);
  }
  if (language != former && !wasEmpty) SetTreeLanguage(former);
}

namespace {

void ImportSourceFromPanel(Command& command) {
  Document& document = MainDocument();
  const TabPage* slot = ActiveTextPage();
  if (&FocusedDocument() != &document) return;
  if (PaneOf(document).view->HasFocus() && IsTextNode(document.tree.Selected())) slot = PaneOf(document).text;
  if (!slot || !slot->memo) return;
  const std::string text = command.variant == "selected" ? slot->memo->SelectedText() : slot->memo->Text();
  if (Trim(text).empty()) return;
  document.convertedTextFile = GetActivePageFileName();
  ImportSource(document, text, GetMemoLanguage(slot->memo));
  UpdateWindowTitle();
}
const CommandEntry importSourceFromPanel{"ImportSourceFromPanel", ImportSourceFromPanel};

}  // namespace
