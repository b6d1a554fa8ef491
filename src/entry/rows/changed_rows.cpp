// Rows of a text that is being typed, and what the user did to them in between.
#include <algorithm>
#include <unordered_map>
#include <utility>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/rows/source_rows.h"
#include "entry/rows/text_rows.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/written_rows.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/surroundings.h"
#include "outline/title.h"

constexpr size_t npos = std::string_view::npos;

// What the next line goes on with: the text of the row, its name, or what it writes. The sign at its end nobody typed.
std::string SourceToGoOn(Node* row) {
  const bool isText = HoldsSourceLines(row);
  if (!isText && row->awaits == Awaits::Rest && row->text.empty() && !row->HasChildren()) return row->rec.name;
  std::string source(isText ? DecodeLineBreaks(GetNodeBodyText(row)) : Trim(WrittenBy(row, row)));
  const int language = LanguageOfLine({Place::Before, row});
  const SourceTokens tokens = TokensOf(source, language);
  const bool isWhole = row->awaits != Awaits::Nothing && !tokens.isOpen && OpenBrackets(tokens.code).empty();
  if (!isWhole || tokens.code.empty() || tokens.code.back() != ";") return source;
  size_t sign = 0;
  for (const SourceToken& token : ScanSource(source, language)) sign = token.isComment ? sign : token.begin;
  return source.erase(sign, 1);
}

namespace {

void SetLine(Node* node, const NodeLine& line) {
  SetNodeTitle(node, line.title);
  SetNodeText(node, line.text);
  UpdateNodeImage(node);
}

bool IsSame(const Node* node, const NodeLine& line) { return node->title == line.title && node->text == line.text; }

std::string_view SignsOf(std::string_view title) {
  const TNodeRec rec = ParseTitle(title).rec;
  return title.substr(std::min(title.size(), rec.name.size() + NodeKindSuffixes[rec.kind].size()));
}

// What the row says by itself: with the signs and the note that it had before. A remark and the text of a page are
// themselves notes.
NodeLine SaidBy(const Node* node, const NodeLine& before) {
  const bool isNote = HoldsSourceLines(node) || IsCommentLikeNode(node) || IsMarkupLanguage(GetNodeLanguage(node));
  if (isNote || node->title.empty() || before.title.empty()) return {node->title, node->text};
  const std::string_view signs = SignsOf(node->title);
  const std::string head = HeadOfText(node->text), note = BodyOfText(before.text);
  return {node->title.substr(0, node->title.size() - signs.size()).append(SignsOf(before.title)),
          head == HeadOfText(before.text) ? before.text
          : note.empty()                  ? head
                                          : head + std::string(kHeadBodySeparator) + note};
}

// The last row of a line beside the first. "case 1: {" has its block below that.
Node* LastBesideFirst(const TextRows::Row& row) {
  Node* last = row.last;
  while (last && last->Parent() != row.first->Parent()) last = last->Parent();
  return last ? last : row.first.Get();
}

}  // namespace

// --- What the user gave them

std::vector<TextRows::Given> TextRows::TakeGiven() {
  std::vector<Given> given;
  for (const auto& [node, parent, said, line] : remembered_) {
    if (!node || IsSame(node, said)) continue;
    const NodeLine plain = SaidBy(node, said);
    if (IsSame(node, plain)) continue;
    given.push_back({node, node->rec.name, Lines()[line].begin, plain, {node->title, node->text}});
    SetLine(node, plain);
  }
  return given;
}

void TextRows::TakeAway(std::vector<Given>& given) {
  for (Given& each : std::exchange(away_, {})) {
    if (!each.node || GetNodeBodyText(each.node) != BodyOfText(each.whole.text)) continue;  // it is the user's own now
    EraseNode(each.node);
    given.push_back(std::move(each));
  }
}

bool TextRows::IsAway(const Node* remark) const {
  return std::ranges::any_of(away_, [&](const Given& each) { return each.node == remark; });
}

void TextRows::GiveBack(const std::vector<Given>& given) {
  for (const auto& [former, name, begin, plain, whole] : given) {
    Node* node = former;
    bool isInPiece = false;
    if (node && IsSame(node, plain)) {
      SetLine(node, whole);
      continue;
    }
    if (!node) {  // its line made another row
      size_t line = 0;
      for (size_t at = 0; at < rows_.size(); ++at) line = rows_[at].node && Lines()[at].begin <= begin ? at : line;
      if (line >= rows_.size() || !(node = rows_[line].node)) continue;
      isInPiece = rows_[line].end > line + 1;
      for (Node* each = node->FirstChild(); each && each->IsInside(rows_[line].node); each = each->Next()) {
        if (each->rec.name == name && node->rec.name != name) node = each;
      }
    }
    const uint32_t signs = ParseTitle(whole.title).rec.signs & ~ParseTitle(plain.title).rec.signs;
    if (signs && !isInPiece) ::GiveSigns(node, node, signs);
    const std::string note = BodyOfText(whole.text), before = BodyOfText(plain.text);
    const std::string own = GetNodeBodyText(node);
    if (note == before) continue;
    if (HoldsSourceLines(node) && !note.empty()) {
      KeepNote(node, note);
      away_.push_back({node->PrevSibling(), name, begin, plain, {isInPiece ? whole.title : plain.title, whole.text}});
      continue;
    }
    Trim(own).empty() ? KeepNote(node, note)
                      : SetNodeBody(node, own == before ? note : note + std::string(kLineMark) + own);
  }
}

// --- What he made of them

void TextRows::Remember() {
  size_t line = 0, next = 0, count = 0;
  Node* const last = Last();
  const Node* const end = last ? last->NextOutside() : nullptr;
  for (Node* node = last ? First() : nullptr; node && node != end; node = node->Next()) {
    while (next < rows_.size() && !rows_[next].first) ++next;
    const bool isFirst = next < rows_.size() && node == rows_[next].first;
    if (isFirst) line = next++;
    if (!isFirst && (IsEmptyPlaceholderNode(node) || IsAway(node))) continue;
    if (count == remembered_.size()) remembered_.emplace_back();
    Remembered& each = remembered_[count++];
    each.parent = node->Parent();
    each.line = line;
    if (each.node != node) each.node = node;
    if (!IsSame(node, each.said)) each.said = {node->title, node->text};
  }
  remembered_.resize(count);
}

// Whether all that was remembered is there, as it was, and nothing else among it.
bool TextRows::AreAsTyped() const {
  Node* node = remembered_.empty() ? nullptr : remembered_[0].node.Get();
  const auto skipSpare = [&](const Node* awaited) {
    while (node && node != awaited && (IsEmptyPlaceholderNode(node) || IsAway(node))) node = node->Next();
  };
  for (const Remembered& each : remembered_) {
    skipSpare(each.node);
    if (!node || node != each.node || node->Parent() != each.parent || !IsSame(node, each.said)) return false;
    node = node->Next();
  }
  skipSpare(behind_);
  return !node || (behind_ ? node == behind_ : !node->IsInside(top_));
}

bool TextRows::AreThere() const {
  return remembered_.empty() || std::ranges::any_of(remembered_, [](const Remembered& each) { return each.node; });
}

bool TextRows::EndsAsTyped() const {
  return remembered_.empty() || (remembered_.back().node && IsSame(remembered_.back().node, remembered_.back().said));
}

namespace {

// The text anew, piece by piece, as the rows stand now.
struct Piece {
  std::string source;
  TextRows::Row row;
  size_t count = 0;  // of its lines, where these are the former ones
};

class ChangedRows {
 public:
  using Lines = std::unordered_map<const Node*, size_t>;
  ChangedRows(const TextRows& rows, const Lines& lines, std::vector<bool> changed)
      : rows_(rows), text_(rows.text), lines_(lines), changed_(std::move(changed)) {}

  void Take(Node* first, const Node* stop, size_t begin, size_t end, const std::string& blanks = {});

  std::vector<Piece> pieces;
  bool isSame = true;  // all lines are the former ones
  // A row stands behind a block that is still open. The text is what is in the block around them, up to that row.
  Node *block = nullptr, *before = nullptr, *behind = nullptr;

 private:
  size_t LineOf(const Node* node) const {
    const auto found = lines_.find(node);
    return found == lines_.end() ? npos : found->second;
  }
  std::string Indented(std::string_view source, const std::string& blanks) const;
  bool IsSpare(const Node* node) const {  // for as long as nothing else stands there
    return rows_.IsAway(node) || (IsEmptyPlaceholderNode(node) && !node->HasChildren() && LineOf(node) == npos);
  }
  Node* FirstInner(size_t line);
  std::string SourceOf(size_t line, Node* inner) const;
  void Add(std::string source, const TextRows::Row& row, size_t count = 0);

  const TextRows& rows_;
  const SourceText& text_;
  const Lines& lines_;
  std::vector<bool> changed_;
};

void ChangedRows::Add(std::string source, const TextRows::Row& row, size_t count) {
  if (!source.ends_with('\n')) source += '\n';
  pieces.push_back({std::move(source), row, count});
  isSame = isSame && count > 0;
}

// Where columns tell what a line belongs to, those of a new row are those of its block. Quoted texts keep theirs.
std::string ChangedRows::Indented(std::string_view source, const std::string& blanks) const {
  if (!IsPythonLanguage(text_.Language())) return std::string(source);
  std::string text = blanks;
  size_t from = 0;
  const auto indent = [&](size_t end) { text += ReplaceAll(source.substr(from, end - from), "\n", "\n" + blanks); };
  for (const SourceToken& token : ScanSource(source, text_.Language())) {
    indent(token.begin);
    text += source.substr(token.begin, token.end - token.begin);
    from = token.end;
  }
  indent(source.size());
  return text;
}

// The first row in the block of the line. What stands before it belongs to the line.
Node* ChangedRows::FirstInner(size_t line) {
  Node* const head = rows_[line].node;
  Node* const first = text_.Lines()[line].opensBlock ? FirstLineOf(head) : nullptr;
  Node* inner = head->FirstChild();
  for (bool isBehind = false; inner; inner = inner->NextSibling()) {
    const size_t own = LineOf(inner);
    isBehind = isBehind || inner == first;
    if (IsSpare(inner)) continue;
    if (own == npos ? isBehind : own > line) break;
    if (own == npos) changed_[line] = true;  // an argument more
  }
  return inner;
}

// A row that says something else now.
std::string ChangedRows::SourceOf(size_t line, Node* inner) const {
  const TextRows::Row& row = rows_[line];
  const std::string typed = text_.Typed(line, line + 1);
  const int language = text_.LanguageOf(line);
  const std::string blanks = typed.substr(0, typed.size() - TrimLeft(typed).size());
  if (!text_.Lines()[line].opensBlock || row.end > line + 1)
    return blanks +
           (row.first == row.last ? SourceToGoOn(row.node) : std::string(Trim(WrittenBy(row.first, row.last))));
  std::string head = HoldsSourceLines(row.node) ? DecodeLineBreaks(GetNodeBodyText(row.node)) : HeadOf(row.node, inner);
  if (head.starts_with('}')) head = TrimLeft(std::string_view(head).substr(1));
  if (text_.Lines()[line].text.starts_with('}')) head.insert(0, "} ");
  const std::vector<std::string> code = TokensOf(typed, language).code;
  if (head.ends_with('{') && !code.empty() && code.back() != "{") head = TrimRight(head.substr(0, head.size() - 1));
  return blanks + head;
}

// The lines of rows that stand behind one another. The former ones are those from begin to end.
void ChangedRows::Take(Node* first, const Node* stop, size_t begin, size_t end, const std::string& blanks) {
  const std::vector<SourceLine>& lines = text_.Lines();
  const auto outer = ptrdiff_t(pieces.size());
  size_t head = npos;  // whose block the next row can go on with
  for (Node* row = first; row && row != stop; row = row->NextSibling()) {
    if (IsSpare(row)) continue;
    const size_t line = LineOf(row);
    if (line == npos || line < begin || line >= end || rows_[line].first != row) {
      Node* last = row;  // with the branches of an "if"
      while (HasContinuationSibling(last) && LineOf(last->NextSibling()) == npos) last = last->NextSibling();
      const std::string written = row->awaits == Awaits::Rest ? SourceToGoOn(row) : WrittenBy(row, last);
      Add(Indented(Trim(written), blanks), {row, last, row});
      row = last;
      continue;
    }
    const int level = lines[line].level;
    Node* const inner = FirstInner(line);
    begin = std::max(line + 1, rows_[line].end);
    size_t next = begin;
    while (next < end && lines[next].level > level) ++next;
    // "} else {" without its "if"
    const bool isAlone = lines[line].text.starts_with('}') && text_.HeadOf(line) != head;
    const bool isWhole = next < end && lines[next].endsBlock && !lines[next].opensBlock && !rows_[next].first;
    if (changed_[line] && isWhole) {  // its end may say more: "} while (a);"
      const std::string written(Trim(WrittenBy(row, row)));
      const bool bringsEnd = written.starts_with('}') && (isAlone || !lines[line].text.starts_with('}'));
      Add(Indented(bringsEnd ? TrimLeft(std::string_view(written).substr(1)) : written, blanks), {row, row, row});
      begin = next + 1;
      continue;
    }
    if (changed_[line] || isAlone) {
      const std::string source = SourceOf(line, inner);
      Add(isAlone ? source.substr(source.find('}') + 1) : source, rows_[line]);
    } else {
      Add(text_.Typed(line, begin), rows_[line], begin - line);
    }
    row = LastBesideFirst(rows_[line]);
    if (!lines[line].opensBlock) continue;
    Take(inner, nullptr, begin, next, blanks + "    ");
    if (block) return;
    begin = next;
    head = line;
    Node* after = row->NextSibling();
    while (after && IsSpare(after)) after = after->NextSibling();
    if (next == lines.size() && text_.LevelOfNext() > level && after && after != stop) {
      pieces.erase(pieces.begin(), pieces.begin() + outer);
      isSame = false;
      block = row->Parent();
      before = first->PrevSibling();
      behind = after;
      return;
    }
    while (after && after != stop && LineOf(after) == npos && IsCommentLikeNode(after)) after = after->NextSibling();
    if (next == end || !lines[next].endsBlock || (after && LineOf(after) == next)) continue;
    // The end of the block, or of that and of a branch behind it which is gone.
    const bool isEnd = !rows_[next].first && !lines[next].opensBlock;
    const int language = text_.LanguageOf(line);
    Add(isEnd ? text_.Typed(next, next + 1) : blanks + EndOfBlock(TokensOf(lines[line].text, language).code, language),
        {}, isEnd);
    if (isEnd) begin = next + 1;
  }
}

}  // namespace

bool TextRows::TakeChanges() {
  const KeptElsewhere kept;
  const std::vector<Given> given = TakeGiven();
  const auto giveBack = [&](bool result) {
    GiveBack(given);
    return result;
  };
  if (AreAsTyped()) return giveBack(true);
  std::unordered_map<const Node*, size_t> lines;
  std::vector<bool> changed(rows_.size());
  for (const auto& [node, parent, said, line] : remembered_) {
    if (!node || node->Parent() != parent || !IsSame(node, said)) changed[line] = true;
    if (node) lines.emplace(node, line);
  }
  Node *first = nullptr, *last = nullptr;
  for (const Row& row : rows_) {
    if (!row.first || row.first->Parent() != top_) continue;
    if (!first) first = row.first;
    last = LastBesideFirst(row);
  }
  if (!first || !last) return giveBack(false);
  before_ = first->PrevSibling();
  behind_ = last->NextSibling();
  ChangedRows now(*this, lines, std::move(changed));
  now.Take(first, behind_, 0, rows_.size());
  size_t count = 0;
  for (const Piece& piece : now.pieces) count += piece.count;
  if (now.pieces.empty()) return giveBack(false);
  if (now.isSame && count == rows_.size()) return giveBack(true);
  if (now.block) {
    top_ = now.block;
    before_ = now.before;
    behind_ = now.behind;
  }

  std::string source;
  std::vector<size_t> begins;
  for (const Piece& piece : now.pieces) {
    begins.push_back(source.size());
    source += piece.source;
  }
  source.pop_back();
  text.Take(source);
  rows_.assign(text.Count(), {});
  size_t line = 0;
  for (size_t at = 0; at < begins.size(); ++at) {
    const size_t from = line, end = at + 1 < begins.size() ? begins[at + 1] : source.size() + 1;
    while (line < text.Count() && Lines()[line].begin < end) ++line;
    if (line == from || (now.pieces[at].count > 0 && line - from != now.pieces[at].count)) return giveBack(false);
    rows_[from] = now.pieces[at].row;
    rows_[from].end = line > from + 1 ? line : 0;
  }
  Remember();
  return giveBack(true);
}
