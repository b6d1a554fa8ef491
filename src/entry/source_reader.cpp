#include "entry/source_reader.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "base/block_words.h"
#include "base/keywords.h"
#include "base/languages.h"
#include "base/modifiers.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/edit.h"
#include "entry/block_ends.h"
#include "entry/branches.h"
#include "entry/rows/list_rows.h"
#include "entry/rows/source_rows.h"
#include "entry/rows/why.h"
#include "entry/rows/written_rows.h"
#include "entry/same_source.h"
#include "entry/text_form.h"
#include "entry/verbatim.h"
#include "outline/create_node.h"
#include "outline/function_values.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/compiled/c_heads.h"

namespace {

constexpr size_t npos = std::string_view::npos;

// A statement that is put behind all that was typed, to see where the next one will stand.
std::string NextStatement(int language) {
  if (IsStyleSheetLanguage(language)) return std::string(kNextWord) + ": 0;";
  const bool hasSign = !(IsPythonLanguage | IsRubyLanguage | IsBasicLanguage | IsMarkupLanguage)(language);
  return std::string(kNextWord) + (hasSign ? ";" : "");
}

}  // namespace

SourceReader::SourceReader(LinePlace at) : language_(LanguageOfLine(at)), top_(at.Parent()), before_(at.Before()) {
  behind_ = before_ ? before_->NextSibling() : top_->FirstChild();
}

// --- Lines

// The lines of a source, each with the sign that nobody wrote behind it.
std::vector<SourceLine> SourceReader::LinesOf(std::string_view source) const {
  std::vector<SourceLine> lines = SplitIntoLines(list_ + std::string(source), language_, isTyped_);
  if (!list_.empty()) lines.erase(lines.begin());
  for (SourceLine& line : lines) {
    line.begin -= list_.size();
    line.end -= list_.size();
    line.level = std::max(line.level - !list_.empty(), 0);
    if (line.isElement && line.text.ends_with(';')) line.lacksEndSign = false;  // a statement among the columns
    if (!line.lacksEndSign) continue;
    line.text = WithEndSign(line.text, line.language == kNone ? language_ : line.language, EndSignOf(line, line.text));
  }
  return lines;
}

// The sign that a line ends with where nobody wrote one. "show" alone does nothing in languages whose calls have
// brackets: whoever types it means the call.
std::string_view SourceReader::EndSignOf(const SourceLine& line, std::string_view statement) const {
  const int language = line.language == kNone ? language_ : line.language;
  // Of a chain of calls: ".then(show)", or the "})" behind ".then(a => {".
  const bool isLink = line.isChained || (statement.starts_with('.') && !statement.starts_with("..."));
  if (line.isElement && !isLink) return ",";
  const bool isWord =
      IsModifier(statement, language) || (IsCSharpLanguage(language) && HasWord(" get init set ", statement));
  const bool isName = !Contains(statement, " ") && !isWord && FormOf(statement, language) == TypedForm::Name;
  // "setup" alone is a text to Perl, where it knows no such function.
  const bool isOwnOfPerl = IsPerlLanguage(language) && isName && !IsDigit(statement[0]) &&
                           std::ranges::all_of(statement, IsPartOfName) && !IsPerlBuiltinName(statement) &&
                           !IsKeyword(statement, language);
  const bool lacksBrackets =
      isTyped_ && (isOwnOfPerl || (kHasBraces(language) && (isName || NamesRoutine(statement, language))));
  return lacksBrackets ? "();" : ";";
}

int SourceReader::LanguageOf(size_t line) const {
  return lines_[line].language == kNone ? language_ : lines_[line].language;
}

// "} else {", "end" and the like belong to the piece before them.
bool SourceReader::GoesOnPiece(size_t line) const {
  const std::string_view text = lines_[line].text, word = text.substr(0, text.find_first_of(" (:{"));
  return lines_[line].endsBlock || HasWord(" #elif #elifdef #elifndef #else #endif ", word) ||
         kContinuations(ClassifyKeyword(word, LanguageOf(line)));
}

size_t SourceReader::EndOfPiece(size_t begin, size_t end) const {
  const int level = lines_[begin].level;
  size_t next = begin + 1;
  while (next < end && (lines_[next].level > level || (lines_[next].level == level && GoesOnPiece(next)))) ++next;
  return next;
}

// The line whose block this one ends or goes on with; npos: that stands in another source.
size_t SourceReader::HeadOf(size_t line) const {
  for (size_t at = line; at-- > 0 && lines_[at].level >= lines_[line].level;) {
    if (lines_[at].level != lines_[line].level) continue;
    if (lines_[at].opensBlock) return at;
    if (lines_[at].endsBlock && lines_[line].endsBlock) return npos;  // one "}" too many
  }
  return npos;
}

// --- Places

Node* SourceReader::First() const {
  Node* const first = before_ ? before_->NextSibling() : top_ ? top_->FirstChild() : nullptr;
  return first == behind_ ? nullptr : first;
}

Node* SourceReader::LastAtTop() const { return behind_ ? behind_->PrevSibling() : top_->LastChild(); }

// The last place in the block that a line opens; npos: in none of this source.
LinePlace SourceReader::PlaceBelow(size_t head) const {
  if (head != npos) {
    if (rows_[head].node) return {Place::LastChild, rows_[head].node};
    while (head > 0 && !rows_[head].node) --head;  // it is among the lines that this one holds
    return {Place::After, rows_[head].node};
  }
  if (Node* const last = LastAtTop()) return {Place::After, last};
  return behind_ ? LinePlace{Place::Before, behind_} : LinePlace{Place::LastChild, top_};
}

LinePlace SourceReader::Next() const {
  if (isWithin_ && !rows_.empty()) {
    size_t at = rows_.size() - 1;
    while (at > 0 && !rows_[at].last) --at;
    if (rows_[at].last) return {Place::After, rows_[at].last};
  }
  size_t head = nextLevel_ > 0 ? lines_.size() : 0;
  while (head > 0 && !(lines_[head - 1].opensBlock && lines_[head - 1].level == nextLevel_ - 1)) --head;
  return PlaceBelow(head == 0 ? npos : head - 1);
}

// What the rows are and say.
size_t SourceReader::StateOfRows() const {
  size_t state = 0;
  const auto add = [&](const auto& value) { state = state * 31 + std::hash<std::decay_t<decltype(value)>>()(value); };
  for (const Row& row : rows_) {
    for (Node* const node : {row.first.Get(), row.last.Get(), row.node.Get()}) add(node);
  }
  for (const Node *node = First(), *end = node ? LastAtTop()->NextOutside() : nullptr; node != end;
       node = node->Next()) {
    add(node);
    add(node->Level());
    add(node->title);
    add(node->text);
  }
  return state;
}

void SourceReader::NoteChanges() { state_ = StateOfRows(); }

bool SourceReader::GoesOnAt(LinePlace at) const {
  if (!at.anchor || !top_ || state_ != StateOfRows()) return false;
  const LinePlace next = Next();
  return next.anchor && at.Parent() == next.Parent() && at.Before() == next.Before();  // else its row is gone
}

// "?>", "%>" and "</script>", where the element around this text holds it in another language.
bool SourceReader::EndsCode(std::string_view line) const {
  if (isWithin_ || nextLevel_ > 0 || !top_->Parent()) return false;
  if (line.starts_with("%>")) return HoldsSourceLines(top_) && GetNodeBodyText(top_).starts_with("<%");
  return (line.starts_with("?>") || line.starts_with("</")) && !IsMarkupLanguage(language_) &&
         IsMarkupLanguage(GetNodeLanguage(top_));
}

std::vector<SourceLine> SourceReader::EndsAround(std::string_view line) const {
  if (EndsCode(line)) {
    const size_t end = std::min(line.find('>'), line.size() - 1) + 1;
    std::vector<SourceLine> lines{{.text = std::string(line.substr(0, end)), .end = end, .endsBlock = true}};
    if (const size_t next = line.find_first_not_of(' ', end); next != npos) lines.push_back({.begin = next});
    return lines;
  }
  // The text of a page can always go on, but not with the end of an element that stands around it.
  const bool isEndTag = IsMarkupLanguage(language_) && line.starts_with("</");
  const bool isInText = isWithin_ && isEndTag && !IsWithinBrackets();
  // Below a label, which has no end of its own, or behind a "<p>" that another element ended.
  const bool isInside = nextLevel_ > 0 || isInText || (isEndTag && !isWithin_);
  if ((isWithin_ && !isInText) || (isInside && !EndsBlock(line, language_))) return {};
  const size_t start = isInside ? source_.size() : 0;
  std::vector<SourceLine> lines =
      SplitIntoLines(isInside ? source_ + "\n" + std::string(line) : std::string(line), language_, true);
  std::erase_if(lines, [&](const SourceLine& each) { return each.begin < start; });
  if (lines.empty()) return {};
  if (lines.size() > 1 && Contains(")]", lines[1].text.substr(0, 1))) {  // "});" ends the call with its block
    lines[0].text += lines[1].text;
    lines[0].lacksEndSign = lines[1].lacksEndSign;
    lines.erase(lines.begin() + 1);
  }
  const bool endsBranch = isInside && lines[0].level == 0 && lines[0].endsBlock && EndsWithBlockAround(First());
  const bool isDirective = line.starts_with('#') && !top_->rec.name.starts_with('#');
  if ((lines[0].level >= 0 && !endsBranch) || isDirective) return {};
  if (lines[0].lacksEndSign) lines[0].text = WithEndSign(lines[0].text, language_);
  return lines;
}

bool SourceReader::AwaitsOneStatement() const {
  if (!AllowsSingleStatement(nextLanguage_) || lines_.empty() || lines_.back().text.ends_with('{')) return false;
  const std::string next = "\n" + NextStatement(nextLanguage_);
  return SplitIntoLines(list_ + source_ + next + next, language_, true).back().level - !list_.empty() < nextLevel_;
}

bool SourceReader::IsWithinText() const { return isWithin_ && TokensOf(source_, language_).isOpen; }

bool SourceReader::IsWithinBrackets() const {
  const SourceTokens tokens = TokensOf(source_, language_);
  return isWithin_ && (tokens.isOpen || !OpenBrackets(tokens.code).empty());
}

// --- From lines to rows

void SourceReader::EraseFrom(size_t line) {
  for (size_t at = rows_.size(); at-- > line;) EraseRows(rows_[at].first, rows_[at].last);
  rows_.resize(line);
}

void SourceReader::Enter(size_t from) {
  rows_.resize(lines_.size());
  std::vector<size_t> heads;  // the last line of each level that opens a block
  for (size_t i = 0; i < lines_.size(); ++i) {
    const SourceLine& line = lines_[i];
    const auto level = size_t(std::max(line.level, 0));
    const size_t owner = level > 0 && level <= heads.size() ? heads[level - 1] : npos;
    if (line.opensBlock) {
      heads.resize(std::max(heads.size(), level + 1), npos);
      heads[level] = i;
    }
    if (i < from) continue;
    const size_t head = line.endsBlock ? HeadOf(i) : npos;
    if (line.endsBlock && !line.opensBlock && head != npos) {
      EndBlock(head, i);
      continue;
    }
    const LinePlace at = PlaceBelow(owner);
    const NodeRef before = at.Before(), parent = at.Parent();
    EndWaiting(before);
    const EnteredLine entered = line.endsBlock && head == npos ? KeepRow(at, line) : EnterRow(at, line);
    rows_[i] = {before ? before->NextSibling() : parent->FirstChild(), entered.last, entered.node};
  }
}

void SourceReader::EndBlock(size_t head, size_t line) {
  Node* const block = rows_[head].node;
  const int language = LanguageOf(line);
  const std::string text = kHasListRows(language) ? WithoutListComma(lines_[line], language) : lines_[line].text;
  if (!block) return;
  ::EndBlock(block);
  if (lines_[line].endsList && EndsMethodWithComma(block, lines_[head], language)) return;
  if (!HoldsSourceLines(block)) {
    if (Node* const last = GiveEnd(block, text, language)) {
      if (last != block) rows_[line] = {last, last, last};
      return;
    }
    size_t first = head;
    while (GoesOnPiece(first) && HeadOf(first) != npos) first = HeadOf(first);
    KeepHeads(first, line);
  }
  EndVerbatim(block, lines_[line].text);
}

// Keeps the line of a head as it was typed, around the rows of its block; the nodes that said parts of the line go.
void SourceReader::KeepHead(size_t line) {
  Node* const head = rows_[line].node;
  if (!head || HoldsSourceLines(head)) return;
  Node* inner = nullptr;
  for (size_t at = line + 1; at < lines_.size() && lines_[at].level > lines_[line].level && !inner; ++at) {
    if (lines_[at].level == lines_[line].level + 1) inner = rows_[at].first;
  }
  std::vector<Node*> own;
  for (Node* child = head->FirstChild(); child && child != inner; child = child->NextSibling()) own.push_back(child);
  for (Node* node = rows_[line].first; node; node = node == rows_[line].last ? nullptr : node->NextSibling()) {
    if (node != head) own.push_back(node);
  }
  EraseNodes(own);
  if (why::IsAsked()) why::Note("kept", lines_[line].text, "with its end the row writes " + WrittenBy(head, head));
  BecomeVerbatim(head, lines_[line].text);
  rows_[line] = {head, head, head};
}

void SourceReader::KeepHeads(size_t begin, size_t end) {
  const int level = lines_[begin].level;
  NodeRef last;
  for (size_t at = begin; at < end; ++at) {
    if (lines_[at].level != level) continue;
    const bool endsLast = last && lines_[at].endsBlock && !lines_[at].opensBlock;  // ")" in front ends nothing here
    if (endsLast) {
      if (rows_[at].node) EraseNode(rows_[at].node);
      EndVerbatim(last, lines_[at].text);
      rows_[at] = {};
    } else {
      KeepHead(at);
    }
    if (rows_[at].last) last = rows_[at].last;
  }
}

// --- What the rows write

// "class A" and "int f(int a)", typed without a ";": the next line can open the block.
bool SourceReader::AwaitsBody(size_t line) const {
  const Node* const node = rows_[line].node;
  return isTyped_ && !isWithin_ && lines_[line].lacksEndSign && line + 1 == lines_.size() && node &&
         !IsLeafNode(node) && !HoldsSourceLines(node) &&
         (HoldsDeclarations(node->Parent()) || NeedsBlock(lines_[line].text, LanguageOf(line)));
}

// The source of some lines, with the signs that nobody wrote. The last of them can be given.
std::string SourceReader::SourceOf(size_t begin, size_t end, std::string_view lastSign) const {
  const size_t start = lines_[begin].begin;
  std::string text;
  size_t from = start;
  for (size_t at = begin; at < end; ++at) {
    const SourceLine& line = lines_[at];
    if (!line.lacksEndSign) continue;
    text.append(source_, from, line.begin - from);
    const std::string_view typed = std::string_view(source_).substr(line.begin, line.end - line.begin);
    std::string sign(EndSignOf(line, typed));
    if (at + 1 == end && !lastSign.empty()) sign.replace(sign.size() - 1, 1, lastSign);  // "();" as "() {"
    text += WithEndSign(typed, LanguageOf(at), sign);
    from = line.end;
  }
  return text.append(source_, from, lines_[end - 1].end - from);
}

// The last node of a piece, behind which the line at its end begins.
Node* SourceReader::LastNodeOf(size_t begin, size_t end) const {
  Node* const parent = rows_[begin].first->Parent();
  for (size_t at = end; at < rows_.size(); ++at) {
    Node* const next = rows_[at].first;
    if (next) return next->Parent() == parent ? next->PrevSibling() : parent->LastChild();
  }
  return parent == top_ ? LastAtTop() : parent->LastChild();
}

bool SourceReader::IsOpen(size_t begin, size_t end) const {
  return isTyped_ && end == lines_.size() && (isWithin_ || nextLevel_ > lines_[begin].level);
}

// Whether the rows write the source, as far as that goes. What was right before the last line was typed is compared no
// second time, so that a long text doesn't become slow.
bool SourceReader::GoesOnRight(std::string_view written, std::string_view source, int language) {
  const std::string next = "\n" + NextStatement(nextLanguage_);
  const auto isRight = [&](size_t ofWritten, size_t ofSource) {
    return SaysSame(std::string(written.substr(ofWritten)) + next, std::string(source.substr(ofSource)) + next,
                    language);
  };
  const bool goesOn = !rightSource_.empty() && written.starts_with(rightWritten_) && source.starts_with(rightSource_);
  if (!(goesOn && isRight(rightWritten_.size(), rightSource_.size())) && !isRight(0, 0)) return false;
  rightWritten_ = isWithin_ ? "" : written;
  rightSource_ = isWithin_ ? "" : source;
  return true;
}

// "else" behind an "if" that was there before: its row begins with the end of that block, and a branch behind it writes
// its own.
static std::string WrittenAlone(Node* first, Node* last, std::string_view source, int language) {
  std::string written = WrittenBy(first, last);
  if (TrimLeft(written).starts_with('}') && !source.starts_with('}')) written.erase(0, written.find('}') + 1);
  const bool isOpen = HasContinuationSibling(last) && !OpenBrackets(TokensOf(written, language).code).empty();
  return isOpen ? written + "\n}" : written;
}

bool SourceReader::IsRight(size_t begin, size_t end) {
  Node* const first = rows_[begin].first;
  if (!first) return true;
  // A head whose body is still to come would get one here: "area(a)" in "class Shape {".
  const size_t lastLine = end - 1;
  const bool isBehindHead = IsOpen(begin, end) && lastLine > begin && AwaitsBody(lastLine) && rows_[lastLine].first;
  const std::string source = SourceOf(begin, isBehindHead ? lastLine : end);
  const int language = LanguageOf(begin);
  if (IsOpen(begin, end)) {
    LinePlace at = isBehindHead ? LinePlace{Place::Before, rows_[lastLine].first} : Next();
    // "foo(" alone gets its ")" behind what stands in it.
    if (isWithin_ && at.Before() && OpensVerbatim(at.Before(), language)) at = {Place::LastChild, at.Before()};
    // Behind the last constant of Java anything else would end their list.
    const bool isConstant = IsClassNode(at.Parent()) && IsEnumeration(at.Parent());
    Node* const mark = isConstant ? CreateNode(at.place, at.anchor, std::string(kNextWord) + " (out)")
                                  : KeepVerbatim(at, NextStatement(nextLanguage_));
    Node* last = mark;
    while (last && last->Parent() != first->Parent()) last = last->Parent();
    const std::string written = last ? WrittenAlone(first, last, source, language) : "";
    EraseNode(mark);
    if (last) {
      return GoesOnRight(TrimRight(written.substr(0, written.find(kNextWord))), source, language) &&
             (!isBehindHead || IsRight(lastLine, end));
    }
  }
  Node* const last = LastNodeOf(begin, end);
  const std::string written = WrittenAlone(first, last, source, language);
  if (SaysSame(written, source, language)) return true;
  return AwaitsBody(end - 1) &&
         Writes(first, last, rows_[end - 1].node, TokensOf(SourceOf(begin, end, " {"), language), language);
}

void SourceReader::Repair(size_t begin, size_t end) {
  // Scripts are compared by the rules of their own language.
  const auto isOther = [&](const SourceLine& line) { return line.language != lines_[begin].language; };
  const auto first = lines_.begin() + ptrdiff_t(begin), last = lines_.begin() + ptrdiff_t(end);
  if (IsRight(begin, end) && std::none_of(first, last, isOther)) return;
  bool hasInner = false;
  for (size_t at = begin + 1, next = 0; at < end; at = next) {
    next = at + 1;
    if (lines_[at].level <= lines_[begin].level) continue;
    next = EndOfPiece(at, end);
    if (rows_[at].node) Repair(at, next);
    hasInner = true;
  }
  if (hasInner) {
    if (IsRight(begin, end)) return;
    KeepHeads(begin, end);
    if (IsRight(begin, end)) return;
  }
  KeepPiece(begin, end);
}

// Lines that were typed one by one are indented as they would be in a file.
std::string SourceReader::TextOfPiece(size_t begin, size_t end) const {
  if (!isTyped_ || IsPythonLanguage(language_) || IsMarkupLanguage(language_)) {
    const size_t first = lines_[begin].begin, start = source_.rfind('\n', first) + 1;
    const std::string text = source_.substr(start, first - start) + SourceOf(begin, end);
    return TextOfLines(text, first - start, text.size(), LanguageOf(begin));
  }
  std::string text;
  for (size_t at = begin; at < end; ++at) {
    if (at > begin) text += "\n" + Repeat("    ", size_t(lines_[at].level - lines_[begin].level));
    text += SourceOf(at, at + 1);
  }
  return text;
}

void SourceReader::KeepPiece(size_t begin, size_t end) {
  Node *const first = rows_[begin].first, *const last = LastNodeOf(begin, end);
  if (why::IsAsked()) why::Note("kept", SourceOf(begin, end), "its rows together write " + WrittenBy(first, last));
  Node* const kept = KeepVerbatim({Place::Before, first}, TextOfPiece(begin, end));
  EraseRows(first, last);
  for (size_t at = begin; at < end; ++at) rows_[at] = {};
  rows_[begin] = {kept, kept, kept, end};
}

void SourceReader::Compare(size_t from) {
  while (from > 0 && (lines_[from].level > 0 || GoesOnPiece(from))) --from;
  for (size_t end = 0; from < lines_.size(); from = end) Repair(from, end = EndOfPiece(from, lines_.size()));
}

// --- Texts

void SourceReader::Read(std::string_view source) {
  source_ = source;
  if (top_) list_ = ListAround(top_, source, language_);
  lines_ = LinesOf(source_);
  Enter(0);
  if (!lines_.empty()) Compare(0);
}

static bool IsSame(const SourceLine& a, const SourceLine& b) {
  return a.text == b.text && a.level == b.level && a.opensBlock == b.opensBlock && a.endsBlock == b.endsBlock &&
         a.isElement == b.isElement && a.endsList == b.endsList && a.isKept == b.isKept;
}

// The last line is no whole statement yet, and its row shows it as it stands. A query may end with each of its lines.
void SourceReader::KeepUnfinished(SourceLine& line) const {
  const SourceTokens tokens = TokensOf(line.text, language_);
  if (language_ == kSQL && !tokens.isOpen && OpenBrackets(tokens.code).empty() && !tokens.code.empty()) {
    line.lacksEndSign = true;
    line.text = WithEndSign(line.text, language_, EndSignOf(line, line.text));
    return;
  }
  line.text = TextOfLines(source_, line.begin, line.end, LanguageOf(size_t(&line - lines_.data())));
  line.lacksEndSign = false;
  line.isKept = true;
}

void SourceReader::Split(std::string_view source, size_t lastStatement) {
  std::string next;
  const auto split = [&](int language) {
    next = NextStatement(nextLanguage_ = language);
    source_ = std::string(source) + "\n" + IndentationBehind(source, lastStatement) + next;
    lines_ = LinesOf(source_);
  };
  split(language_);
  if (const int script = lines_.back().language; script != kNone) split(script);
  source_.resize(source.size());
  isWithin_ = !lines_.back().text.starts_with(kNextWord);
  nextLevel_ = lines_.back().level;
  if (!isWithin_) {
    lines_.pop_back();
  } else {
    lines_ = LinesOf(source_);
    const bool isText = !lines_.empty() && IsMarkupLanguage(LanguageOf(lines_.size() - 1));  // which may always go on
    if (!lines_.empty() && !isText) KeepUnfinished(lines_.back());
  }
}

// The indentation of a line behind the statement, where that tells what the line belongs to.
std::string SourceReader::IndentationBehind(std::string_view source, size_t statement) const {
  if (!IsPythonLanguage(language_)) return {};
  const std::string_view text = source.substr(statement == 0 ? 0 : source.rfind('\n', statement - 1) + 1);
  const std::vector<std::string> code = TokensOf(text, language_).code;
  return std::string(text.substr(0, text.size() - TrimLeft(text).size())) +
         (!code.empty() && code.back() == ":" ? "    " : "");
}

void SourceReader::GiveSignsTo(Row& row, uint32_t signs) {
  if (!signs || !row.node) return;
  row.signs = signs;
  row.plain = {row.node->title, row.node->text};
  GiveSigns(row.node, row.last, signs);
}

void SourceReader::GiveChosenSigns(uint32_t signs) {
  if (!rows_.empty()) GiveSignsTo(rows_.back(), signs);
  NoteChanges();
}

bool SourceReader::TakeUp(Node* row) {
  if (!row || !HoldsSourceLines(row) || row->HasChildren() || !GetNodeHeadText(row).empty()) return false;
  SourceReader taken({Place::Before, row});
  taken.isTyped_ = true;
  taken.behind_ = row->NextSibling();
  taken.Split(DecodeLineBreaks(GetNodeBodyText(row)), 0);
  if (!taken.isWithin_ || taken.lines_.size() != 1) return false;
  taken.rows_ = {{row, row, row}};
  taken.NoteChanges();
  *this = std::move(taken);
  return true;
}

static std::string WithoutLastBrace(std::string source, int language) {
  size_t brace = source.size();
  for (const SourceToken& token : ScanSource(source, language)) {
    if (!token.isComment && source[token.begin] == '{') brace = token.begin;
  }
  return source.erase(brace, 1);
}

// Adds a typed line to the source. Returns the lines that there were before.
std::vector<SourceLine> SourceReader::Append(std::string_view line) {
  const bool bringsBrace = std::exchange(mayGetBrace_, false) && line.starts_with('{');
  const std::string before = bringsBrace ? WithoutLastBrace(source_, language_) : source_;
  std::vector<SourceLine> former = std::exchange(lines_, {});
  isTyped_ = true;
  if (before.empty()) list_ = ListAround(top_, line, language_);
  const std::string indentation =
      IsWithinText() || !IsPythonLanguage(language_) ? "" : Repeat("    ", size_t(nextLevel_));
  const size_t statement = before.empty() ? 0 : isWithin_ && !former.empty() ? former.back().begin : before.size() + 1;
  Split(before.empty() ? std::string(line) : before + "\n" + indentation + std::string(line), statement);
  if (lines_.empty()) lines_.push_back({.text = std::string(line), .end = line.size(), .isKept = true});
  return former;
}

// How many of the former lines say the same as before, so that their rows can stay.
size_t SourceReader::CountKept(const std::vector<SourceLine>& former) const {
  size_t same = 0;
  while (same < former.size() && same < lines_.size() && IsSame(former[same], lines_[same])) ++same;
  // What "public int Size {" of C# is, the first line below it tells.
  const bool keptHead = same > 0 && same == former.size() && former.back().opensBlock && rows_[same - 1].node &&
                        HoldsSourceLines(rows_[same - 1].node);
  if (keptHead) --same;
  // The end of a block changed its head, which goes with it.
  for (size_t at = same; at < former.size(); ++at) {
    if (!former[at].endsBlock) continue;
    size_t head = at;
    while (head > 0 && (former[head].level > former[at].level || !former[head].opensBlock || head == at)) --head;
    same = std::min(same, head);
  }
  // A row that holds several lines as they stand stays with all of them or goes.
  for (size_t at = 0; at < same && at < rows_.size(); ++at) {
    if (rows_[at].end >= same && rows_[at].end > at + 1) same = at;
  }
  return same;
}

// Takes the signs off the rows that the user chose for them, since no line says these. Returns those of each row.
std::vector<uint32_t> SourceReader::TakeChosenSigns() {
  std::vector<uint32_t> signs;
  for (const Row& row : rows_) {
    signs.push_back(row.signs);
    if (!row.signs || !row.node) continue;
    SetNodeTitle(row.node, row.plain.title);
    SetNodeText(row.node, row.plain.text);
  }
  return signs;
}

// Says in the rows where the next line stands that is typed behind the last one.
void SourceReader::NoteAwaited(Node* last) {
  const LinePlace next = Next();
  if (isWithin_) {
    last->awaits = Awaits::Rest;
  } else if (next.Parent() == last) {
    last->awaits = AwaitsOneStatement() ? Awaits::Statement : Awaits::Lines;
  } else if (AwaitsBody(lines_.size() - 1)) {
    last->awaits = Awaits::Block;
  }
  // "if (a) b();" has its one statement already.
  if (last->IsInside(next.Parent())) {
    for (Node* each = last; each != next.Parent() && each->Parent() != next.Parent(); each = each->Parent())
      each->endsParent = true;
  }
  if (top_->awaits == Awaits::Statement && First()) LastAtTop()->endsParent = true;
}

// What the last line became. Where it ends a block, it is about that; where it is kept with others, about their row.
EnteredLine SourceReader::LastEntered() const {
  size_t shown = lines_.size() - 1;
  if (const size_t head = lines_.back().endsBlock ? HeadOf(shown) : npos; !rows_[shown].node && head != npos)
    shown = head;
  while (shown > 0 && !rows_[shown].node) --shown;
  Node* const node = rows_[shown].node ? rows_[shown].node.Get() : LastAtTop() ? LastAtTop() : top_.Get();
  Node* const last = rows_.back().last ? rows_.back().last.Get() : node;
  return {node, last, nextLevel_ > lines_.back().level};
}

EnteredLine SourceReader::Type(std::string_view line) {
  const size_t kept = CountKept(Append(line));
  const std::vector<uint32_t> signs = TakeChosenSigns();
  EraseFrom(kept);
  Enter(kept);
  if (!IsWithinText()) Compare(std::min(kept, lines_.size() - 1));
  for (size_t at = 0; at < std::min(signs.size(), rows_.size()); ++at) GiveSignsTo(rows_[at], signs[at]);
  const EnteredLine entered = LastEntered();
  NoteAwaited(entered.last);
  DropDone();
  NoteChanges();
  return entered;
}

// Where something begins whose end would make one piece of it and of all behind it: "<p>", which a "<pre>" has ended
// without a word, and "if ($a):" of PHP. Behind all lines where there is none.
size_t SourceReader::FirstOpen() const {
  const auto beginsParagraph = [&](const SourceLine& line) {
    const auto isBehind = [&](std::string_view tag) { return FindNoCase(source_, tag, line.begin + 1) != npos; };
    const bool isOne = StartsWithNoCase(line.text, "<p>") || StartsWithNoCase(line.text, "<p ");
    return isOne && !isBehind("</p>") && !isBehind("<p>") && !isBehind("<p ");
  };
  const auto beginsWordBlock = [&](const SourceLine& line) {
    const std::vector<std::string> code = TokensOf(line.text, language_).code;
    return !line.opensBlock && code.size() > 1 && code.back() == ":" && BeginsBlock(code[0], language_);
  };
  const auto isOpen = [&](const SourceLine& line) {
    return line.level == 0 && (IsMarkupLanguage(language_) ? beginsParagraph(line) : beginsWordBlock(line));
  };
  if (!(IsMarkupLanguage | IsPhpLanguage)(language_)) return lines_.size();
  return size_t(std::ranges::find_if(lines_, isOpen) - lines_.begin());
}

// Forgets the statements before the last one: they are whole, and no line that is typed from now on changes them.
void SourceReader::DropDone() {
  if (isWithin_ || nextLevel_ > 0 || lines_.empty()) return;
  size_t last = lines_.size() - 1;
  const auto belongsToNext = [&](size_t line) {  // remarks, "@property"
    const std::vector<std::string> code = TokensOf(lines_[line].text, LanguageOf(line)).code;
    return code.empty() || (code[0] == "@" && !lines_[line].opensBlock);
  };
  while (last > 0 && (lines_[last].level > 0 || GoesOnPiece(last) || !rows_[last].first || belongsToNext(last))) --last;
  last = std::min(last, FirstOpen());
  if (last == 0) return;
  before_ = rows_[last].first->PrevSibling();
  if (!lines_[last].isElement) list_.clear();  // members follow the constants of Java
  const size_t start = lines_[last].begin;
  source_.erase(0, start);
  lines_.erase(lines_.begin(), lines_.begin() + ptrdiff_t(last));
  rows_.erase(rows_.begin(), rows_.begin() + ptrdiff_t(last));
  for (SourceLine& line : lines_) line.begin -= start, line.end -= start;
  for (Row& row : rows_) row.end -= std::min(row.end, last);
}
