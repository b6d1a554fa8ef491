#include "entry/retyped/read_again.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>
#include <vector>

#include "base/at_start.h"
#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/query_words.h"
#include "base/same_source.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "document/higher_folders.h"
#include "editing/edit.h"
#include "entry/lines/brace_reader.h"
#include "entry/lines/source_lines.h"
#include "entry/lines/source_text.h"
#include "entry/retyped/corrected_row.h"
#include "entry/retyped/meant_line.h"
#include "entry/retyped/renewal.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/written_rows.h"
#include "entry/typed/remembered_lines.h"
#include "entry/typed/typed_form.h"
#include "entry/words/line_place.h"
#include "outline/declarations.h"
#include "outline/marks_above.h"
#include "outline/markup.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/whole_statement.h"
#include "srcgen/written_source.h"

namespace {

constexpr size_t kMostRows = 1000;  // that are read again where nobody typed them

TypedSource LinesOf(const std::vector<TypedLines>& all, size_t begin, size_t end) {
  TypedSource lines;
  for (size_t each = begin; each < end; ++each)
    lines.insert(lines.end(), all[each].lines.begin(), all[each].lines.end());
  return lines;
}

// The next line that doesn't stand further in ends the block of this one, or all that it opens.
bool HasOwnEnd(const TypedSource& lines, size_t head, int language) {
  const size_t column = BlanksOf(lines[head].text);
  size_t end = head + 1;
  while (end < lines.size() && (lines[end].text.empty() || BlanksOf(lines[end].text) > column)) ++end;
  if (end == head + 1 || end == lines.size() || !Trim(lines[end].text).starts_with('}')) return false;
  const std::string open = OpenBehind(lines[head].text, language), rest = OpenBehind(lines[end].text, language, open);
  return open.ends_with('{') && (rest.empty() || rest.size() == open.size());
}

// "if (a)" over "if (a) {" can only mean the brace, unless the block has an end of its own.
bool DropsBrace(const TypedSource& lines, size_t head, std::string_view typed, int language) {
  const std::string_view former = Trim(lines[head].text);
  const bool isSame = former.ends_with('{') && Trim(former.substr(0, former.size() - 1)) == typed;
  return isSame && !NeedsBlock(typed, language) && SourceText(language, typed).StaysOpen() &&
         !HasOwnEnd(lines, head, language);
}

bool IsBranch(const Node* row) { return row && row->PrevSibling() && IsBranchOf(row, row->PrevSibling()); }

// What was typed, as it was and with one line changed.
struct Change {
  TypedSource before, lines;
  size_t line;  // the changed one
  int language = kNone;

  std::string Former() const {
    const std::string held(SplitAt(before[line].over, "\n").before);
    return held.empty() || held == lines[line].text ? before[line].text : held;  // which is typed once more
  }
  // Each bracket that ends in the line begins there, or in those before it: "f(b));" below "one(a,".
  bool Matches(const std::string& text) const {
    std::vector<std::string> code = CodeOf(text, language);
    if (MatchesBrackets(code)) return true;
    std::string open = OpenBehind(lines, line, language);
    if (Trim(text).starts_with('}') && open.ends_with('{')) open.pop_back();
    for (size_t at = open.size(); at-- > 0 && (open[at] != '{' || !HasBraces(language));)
      code.insert(code.begin(), open.substr(at, 1));
    return MatchesBrackets(code);
  }
};

// Both are read, up to where all behind them comes out as it did before.
class BothReadings {
 public:
  BothReadings(const std::vector<TypedLines>& all, size_t begin, size_t behind, Change typed, Reading& reading)
      : change(std::move(typed)), was(reading), now(all[begin]), end(behind) {
    now.Type(change.lines);
    while (end < all.size() && all[end].goesOn && isLast) {
      const size_t next = change.before.size();
      was.Type(all[end].lines);
      now.Type(all[end].lines);
      isLast = !IsSame(was.lines[next].row, now.lines[next].row) ||
               SourceText(change.language, all[end].lines.back().text).IsWithinBrackets();
      if (!isLast) break;
      for (TypedSource* const lines : {&change.before, &change.lines})
        lines->insert(lines->end(), all[end].lines.begin(), all[end].lines.end());
      ++end;
    }
    was.TypeOver(change.before);
    now.TypeOver(change.lines);
    row = now.lines[change.line].row;
    wasRow = was.lines[change.line].row;
  }

  // Nobody means the line so: more stands as it was typed, a bracket has no partner, or it opens a block that nothing
  // ends and that takes in what stands behind it.
  bool HasSlip() const {
    const auto isWhole = [&](Node* of) {  // whatever stands in its block
      const std::string said = !of               ? ""
                               : FirstLineOf(of) ? HeadOf(of) + FrameOf(of).value_or(Frame{}).tail
                                                 : WrittenBy(of, of);
      const std::vector<std::string> code = TokensOf(said, change.language).code;
      return MatchesBrackets(code) && OpenBrackets(code).empty();
    };
    const int language = change.language;
    const bool wasText = TokensOf(former, language).isOpen;  // and took in what stands behind it
    if (wasText && CountLines(now, row) < CountLines(was, wasRow)) return false;
    const bool matched = change.Matches(former);
    if (matched && !change.Matches(text) && now.Level() >= was.Level()) return true;
    const std::string open = OpenBrackets(CodeOf(text, language)), opened = OpenBrackets(CodeOf(former, language));
    const bool opensLess =  // "while (a) {" over "while (a) {{"
        IsAlike(former, text) && opened.size() > open.size() && (opened.back() != '{' || open.ends_with('{'));
    const bool hasEnd = !IsPythonLanguage(language) && !BehindLabel(text, language) && text != "<?php",
               endsOther = Trim(text).starts_with("} ") && !OpenBehind(change.lines, change.line, language).empty(),
               standsOut = endsOther && (BlanksOf(change.lines[change.line - 1].text) > BlanksOf(text) ||
                                         (IsBranch(row) && !IsBranch(wasRow))),
               isMended = standsOut || CountWords(text, language) > CountWords(former, language) ||
                          (hasEnd && (open != opened || endsOther) && HasOwnEnd(change.lines, change.line, language));
    if ((matched && opensLess) || (isMended && !IsTorn(text, language) && IsSlipOf(Trim(former), Trim(text))))
      return false;
    const bool wasKept = WasHeld(change.before[change.line]);
    const bool wasSlip = HoldsSourceLines(wasRow) && !wasKept;  // as its line was
    if (!wasSlip && (now.CountKept(row) > was.CountKept(wasRow) || (wasRow && isWhole(wasRow) && !isWhole(row))))
      return true;
    const bool lacksEnd = hasEnd && matched && now.Level() > was.Level() &&  // unless an open text holds it
                          !TokensOf(TextOf(change.lines), language).isOpen;
    const bool improves = now.CountKept() + wasKept < was.CountKept() || now.Level() < was.Level();
    const bool isLastLine = change.line + 1 >= change.before.size();
    return !isLastLine && !improves && (lacksEnd || (TakesInNext() && !MayTakeInNext()));
  }
  // "def total(self): return 1" says a line of its block itself, as "if a:: return 1" had done, and "a = [b," leaves
  // those of a table no rows.
  bool SaysBlock() const {
    if (!row || !wasRow || !FirstLineOf(wasRow) || IsSlipOf(former, text)) return false;
    if (now.SaysMoreThan(was)) return false;  // such as a block that took in all that follows
    const Node* const first = FirstLineOf(row);
    bool hasLines = !SourceText(change.language, former).StaysOpen();  // "set { size = value;" has none
    bool losesEntry = false;
    const size_t column = BlanksOf(former);  // nobody had meant what doesn't stand further in
    for (size_t at = change.line + 1; at < was.lines.size(); ++at) {
      if (first && now.lines[at].row == first) return false;
      if (change.lines[at].text.empty()) continue;  // the line says it, too
      const bool wasInBlock = was.lines[at].row && was.lines[at].row->IsInside(wasRow) &&
                              (column == 0 || BlanksOf(change.before[at].text) > column);
      hasLines = hasLines || wasInBlock;
      losesEntry = losesEntry || (wasInBlock && now.lines[at].row == row &&
                                  Contains("([{", Trim(change.before[at].text).substr(0, 1)));
    }
    if (!first) return losesEntry;
    const std::string_view last = Trim(std::string_view(text).substr(std::min(text.rfind('\n'), text.size())));
    const bool isDescription = !last.empty() && Contains("\"'", last.substr(0, 1));
    return hasLines && !isDescription && !SourceText(change.language, text).StaysOpen();
  }

  Change change;
  const std::string text = change.lines[change.line].text, former = change.Former();  // of the changed line
  Reading &was, now;
  Node *row = nullptr, *wasRow = nullptr;  // those of that line
  size_t end;                              // of the records in the document that were read
  bool isLast = true;                      // nothing was typed behind them

 private:
  static bool IsSame(const Node* a, const Node* b) {
    return a && b && a->Level() == b->Level() && SaysSame(a, b) && (!IsConstructorNode(a) || IsConstructorNode(b));
  }
  static ptrdiff_t CountLines(const Reading& reading, const Node* of) {
    return std::ranges::count(reading.lines, of, [](const Reading::Line& line) -> const Node* { return line.row; });
  }
  bool TakesInNext() const {  // which didn't stand below it before
    const auto holds = [](const Node* head, const Node* next) { return head && next && next->IsInside(head); };
    const Node* const next = now.lines[change.line + 1].row;  // where a bracket is open the statement has to go on
    return !AreMarks(text, change.language) && (next != row || OpenBehind(text, change.language).empty()) &&
           holds(row, next) && !holds(wasRow, was.lines[change.line + 1].row);
  }
  // Its blanks can say that the next line stands below it, as does a former line that was no whole statement either:
  // "fi (a > 3)".
  bool MayTakeInNext() const {
    return BlanksOf(change.lines[change.line + 1].text) > BlanksOf(text) ||
           IsBranchWord(FirstWordOf(Trim(text)), change.language) || BehindLabel(text, change.language) ||
           (IsPerlLanguage | IsRubyLanguage)(change.language) ||  // where an end has to follow
           (AllowsSingleStatement(change.language) && (!former.ends_with(';') || former == text + ";"));
  }
};

// "f(a, b);" all of "a,", "b", ");"
bool SaysNames(std::string_view line, std::string_view former, std::string_view rest) {
  line.remove_prefix(size_t(std::ranges::mismatch(line, former).in1 - line.begin()));
  const auto isMissing = [&](char sign) { return Contains(")]}", {&sign, 1}) && line.find(sign) == line.npos; };
  if (std::ranges::any_of(rest, isMissing)) return false;
  for (size_t at = 0, end = 0; at < rest.size(); at = end + 1) {
    for (end = at; end < rest.size() && IsPartOfName(rest[end]);) ++end;
    if (end > at && !HoldsWord(line, rest.substr(at, end - at))) return false;
  }
  return true;
}

// A whole statement takes the place of all lines of the former one, unless these say more by themselves: then they had
// only got into it by a slip.
void TakeOutRest(TypedSource& lines, size_t at, const Reading& was, const TypedLines& begun, const std::string& former,
                 int language) {
  const auto isOfRow = [&](size_t line) { return was.AreOfOneRow(at, line) || lines[line].text.empty(); };
  const auto textOf = [&](size_t from, size_t to) { return TextOf(std::span(lines).subspan(from, to - from)); };
  size_t first = at, last = at + 1;
  while (first > 0 && isOfRow(first - 1)) --first;
  while (last < lines.size() && isOfRow(last) && (lines[at].text.ends_with('{') || Trim(lines[last].text) != "{"))
    ++last;
  size_t end = last;
  if (IsTorn(former + "\n" + textOf(at + 1, last), language)) {  // a slip took lines in, of which this one says some
    end = at + 1;
    while (end < last && SaysNames(lines[at].text, former, lines[end].text)) ++end;
  }
  size_t next = end;  // what ends a bracket above the line stays
  while (next > at && IsTorn(textOf(first, at + 1) + textOf(next, last), language)) --next;
  if (next > at) end = next;
  const std::string rest = textOf(at + 1, end);
  const bool endsRemark = Contains(rest, "*/") && !Contains(rest, "/*");
  const bool getsBlock = lines[at].text.ends_with('{') && !former.ends_with('{');  // ":root {" over ":root,"
  const bool isSlip = IsSlipOf(former, lines[at].text) && !endsRemark && !getsBlock;
  if (Trim(rest).empty() || Trim(former).empty() || Trim(lines[at].text).empty() || isSlip) return;
  const std::string statement = former + "\n" + rest;
  const SourceText typed(language, lines[at].text), all(language, statement);
  const auto open = [&](const std::string& text) { return OpenBehind(text, language); };
  const bool isAlike = typed.StaysOpen() == all.StaysOpen() && open(lines[at].text) == open(statement);
  const bool isText = SourceText(language, former).IsWithinText() && !Contains(rest, "/*");
  const TextPair text = SplitAt(lines[at].text, "\n");  // all that the dialog showed, or what it says of the rest
  const bool saysAll =
      (text.found && !AreMarks(std::string(Trim(text.before)), language)) ||
      (!typed.IsWithinStatement() && std::string_view("{").starts_with(open(lines[at].text)) &&
       (((!open(former).empty() || (lines[at].text.ends_with(';') && !former.ends_with(';'))) &&
         SaysNames(lines[at].text, former, rest)) ||
        Differs(lines[at].text, CollapseSpaces(ReplaceAll(statement, "\n", " "))) < Differs(lines[at].text, former)));
  if (!saysAll && (typed.IsWithinStatement() || !isAlike)) return;
  Reading apart(begun);
  apart.Type(lines);
  const bool isSame = apart.lines[at + 1].row == apart.lines[at].row,
             isDeeper = BlanksOf(rest) > BlanksOf(former) && !lines[at].text.ends_with('{');
  if (!saysAll && apart.SaysMoreThan(was)) return;
  const bool isTorn = apart.Level() > was.Level() || 2 * apart.CountKept() >= 2 * was.CountKept() + (end - at - 1);
  if (!isText && !saysAll && !isTorn && (isSame || !isDeeper)) return;
  if (TrimRight(rest).ends_with(';') && !lines[at].text.ends_with(';'))
    lines[at].text = WithEndSign(lines[at].text, language);
  if (TrimRight(rest).ends_with('{') && !lines[at].text.ends_with('{')) lines[at].text += " {";
  for (size_t next = at; next < end; ++next) {  // each has one of the new ones, the last all that are left
    const TextPair parts = next + 1 < end ? SplitAt(lines[next].text, "\n") : TextPair{lines[next].text};
    if (next + 1 < end) lines[next + 1].text = parts.after;
    lines[next].text = std::string(parts.before);
  }
}

// What stood below "if a:" stands in place of that when "b = 2" is typed over it.
void TakeFurtherOut(TypedSource& lines, size_t at, const std::string& former) {
  const size_t column = BlanksOf(former), deep = at + 1 < lines.size() ? BlanksOf(lines[at + 1].text) : 0;
  const auto isHead = [](const std::string& line) {
    const std::string word(FirstWordOf(Trim(line)));  // without its colon, too
    return IsBlockWord(word, kPython) || IsDeclaringWord(word, kPython) || word == "match" ||
           std::ranges::any_of(SplitIntoLines(line, kPython), &SourceLine::opensBlock);
  };
  if (deep <= column || !isHead(former) || isHead(lines[at].text)) return;
  while (++at < lines.size() && (BlanksOf(lines[at].text) > column || lines[at].text.empty()))
    lines[at].text.erase(0, std::min(deep - column, BlanksOf(lines[at].text)));
}

// "if (b) go();" over "if (a)" takes the place of its statement in the next line as well.
void TakeOutStatement(TypedSource& lines, size_t at, const Reading& was, int language) {
  const std::string_view line = Trim(lines[at].text), former = Trim(lines[at].former.back());
  const Node* const row = TokensOf(former, language).isOpen ? nullptr : was.lines[at].row;  // a text took in the rest
  const Node* const first = row ? FirstLineOf(row) : nullptr;
  if (!first || first->NextSibling() || StatementInLine(line, language) == 0 || IsSlipOf(former, line)) return;
  const size_t column = BlanksOf(lines[at].text);
  size_t end = at + 1;
  bool hasBrace = former.ends_with('{');
  for (; end < lines.size(); ++end) {
    const Node* const of = was.lines[end].row;
    const bool isBrace = Trim(lines[end].text) == (hasBrace ? "}" : "{");
    const bool isDeeper = column == 0 || BlanksOf(lines[end].text) > column;
    if (!isBrace && !(of && of->IsInside(first) && isDeeper)) break;
    if (isBrace && hasBrace) break;
    hasBrace = hasBrace || isBrace;
  }
  end += hasBrace && end < lines.size();
  for (size_t next = at + 1; next < end; ++next)
    lines[at].former.back().append("\n").append(std::exchange(lines[next].text, ""));
}

// The lines with this one in place of that of the row, and without what it says, too.
TypedSource With(TypedSource lines, size_t at, const std::string& text, const Reading& was, const TypedLines& begun,
                 int language) {
  const std::string former = std::exchange(lines[at].text, text);
  lines[at].over.clear();
  if (former == text) return lines;
  lines[at].former.push_back(former);
  const bool isLastItem =
      !IsPythonLanguage(language) && at > 0 && was.lines[at].row && !was.AreOfOneRow(at - 1, at) &&  // in its own row
      at + 1 < lines.size() && !lines[at + 1].text.empty() && Contains(")]}", Trim(lines[at + 1].text).substr(0, 1));
  if (isLastItem && text.ends_with(',') && !former.ends_with(',')) lines[at].text.pop_back();
  const std::vector<std::string> words = TokensOf(LowerCase(text), language).code;
  for (size_t next = at + 1; language == kSQL && next < lines.size() && was.AreOfOneRow(at, next); ++next) {
    const std::string clause = FirstWordOf(Trim(lines[next].text));  // "SELECT a FROM b"
    if (!IsClause(clause) || std::ranges::count(words | std::views::drop(1), clause) == 0) continue;
    const std::string said = std::exchange(lines[next].text, "");
    if (said.ends_with(';') && !lines[at].text.ends_with(';')) lines[at].text += ';';
  }
  const std::string said(FirstWordOf(BehindLabel(text, language).value_or("")));
  if (!said.empty() && at + 1 < lines.size() && said == FirstWordOf(Trim(lines[at + 1].text)))
    lines[at + 1].text.clear();
  EndBlockOf(lines, at, former, language);
  if (IsPythonLanguage(language)) TakeFurtherOut(lines, at, former);
  TakeOutStatement(lines, at, was, language);
  if (language != kSQL) TakeOutRest(lines, at, was, begun, former, language);
  return lines;
}

std::string TextOfParts(const Node* row) {
  std::vector<Node*> parts = SiblingsFrom(row->FirstChild());
  parts.resize(parts.size() - SiblingsFrom(FirstLineOf(row)).size());
  return parts.empty() ? "" : TextOfNodes(parts);
}

// The right line says again what a slip had taken away.
void BringBackParts(Node* row, std::string& parts) {
  if (parts.empty()) return;
  Node* const former = CreateNode(Place::After, row, "_ ()");
  InsertTabbedText(Place::FirstChild, former, std::exchange(parts, ""));
  KeepSaid(former, row);
  EraseNode(former);
}

// "puts a #{b}\"" has no remark once it gets its quote.
void DropRemarkSaidBy(const std::string& line, const std::string& former, Node* row, int language) {
  const std::vector<SourceToken> tokens = ScanSource(former, language);
  if (tokens.empty() || !tokens.back().isComment || !TokensOf(line, language).comment.empty()) return;
  const std::string remark = former.substr(tokens.back().begin);
  const bool isSaid = Contains(line, remark) || IsSlipOf(former, line);
  if (isSaid && Contains(remark, GetNodeBodyText(row))) SetNodeBody(row, {});
}

// A row of several lines keeps what the user has changed since in those that stay.
void KeepOtherLines(const BothReadings& both, const Node* read, const Node* row) {
  const size_t changed = both.change.line;
  const bool isLater = both.was.AreOfOneRow(changed - 1, changed);
  if (!(isLater || both.was.AreOfOneRow(changed, changed + 1)) || !both.row || !read || SaysSame(read, row)) return;
  if (HoldsSourceLines(row) || HoldsSourceLines(read) || HoldsSourceLines(both.row) || row->text.empty()) return;
  if (isLater && both.row->title == read->title) SetNodeTitle(both.row, row->title);
  const auto inRow = [](std::string_view each) { return Trim(each.substr(0, each.find_last_not_of("; ") + 1)); };
  std::string text = row->text;
  const std::string_view former = inRow(both.former);
  const size_t at = text.find(former);
  const std::string_view line = inRow(both.text);
  if (at != text.npos) text.replace(at, former.size(), line);
  if (at != text.npos || (both.row->text == read->text && !Contains(read->text, line))) SetNodeText(both.row, text);
}

// Takes over what came out otherwise. False, with nothing changed: the rows aren't those that the lines gave.
bool TakeOver(std::vector<TypedLines>& all, size_t begin, BothReadings& both, Node* row, bool dropsNote) {
  std::optional<RowsHere> rows(std::in_place, both.was);
  if (rows->AreOthers() || !rows->Read(row)) return false;  // or it was moved
  const std::string& text = both.text;
  const bool saysAll = !row->HasChildren() && Contains(text, row->rec.name) && Contains(text, row->text);
  if (!saysAll) NoteLoss(row->Owner());
  // All that stands below a line that was held is read with it for the first time.
  const bool wasHeld = WasHeld(both.change.before[both.change.line]);
  const bool opensSame = text.ends_with('{') == both.former.ends_with('{');  // not "class A {;"
  bool isType = opensSame && IsClassNode(both.row) && IsClassNode(both.wasRow) && !wasHeld &&
                text.find_first_of("}\n") == text.npos &&
                LastStatement(text, both.change.language) == 0;      // nor "class A: pass"
  for (size_t at = 0; isType && at < both.was.lines.size(); ++at) {  // "Box()" was no constructor of "Bxo"
    const Node *const is = both.now.lines[at].row, *const was = both.was.lines[at].row;
    isType = !is || !was || (is->Level() == was->Level() && IsConstructorNode(is) <= IsConstructorNode(was));
  }
  if (isType) {
    KeepConstructors(row, both.row->title);
    rows.emplace(both.was);
  }
  const Node* const read = rows->Read(row);  // which can have the remark of another line
  dropsNote = dropsNote || (read && GetNodeBodyText(read) == GetNodeBodyText(row) &&
                            TokensOf(both.former, both.change.language).comment.empty());
  KeepOtherLines(both, read, row);
  const NodeRef last = all[both.end - 1].next;  // behind which others may begin
  const bool isFollowed = both.end < all.size() && last && all[both.end].before == last;
  const NodeRef edited = row;
  const Renewal renewal(both.was, both.now, *rows, row, dropsNote, isType);
  if (edited) BringBackParts(row, both.change.lines[both.change.line].parts);  // else another row says its line
  if (both.isLast) both.now.State().GoOnWith([&](const Node* each) { return renewal.Here(each); });
  all[begin].next = renewal.Here(both.now.Last(both.change.lines.size()));
  if (isFollowed) all[both.end].before = all[begin].next;
  all[begin].lines = std::move(both.change.lines);
  all.erase(all.begin() + ptrdiff_t(begin) + 1, all.begin() + ptrdiff_t(both.end));
  return true;
}

// The line is a part of its statement, and no sign ends it: "a = b" above "+ c;", "var p = new Point" above "{", "f(a,"
// above "b);", "Sunday" below "Monday,".
bool GoesOnBelow(const TypedSource& lines, size_t head, std::string_view line, int language) {
  const std::string_view above = head > 0 ? Trim(lines[head - 1].text) : "";
  size_t at = head;
  const bool isEntry = !above.empty() && Contains(",([", above.substr(above.size() - 1));
  if (isEntry && MatchesBrackets(TokensOf(line, language).code)) return true;
  while (++at < lines.size() && Trim(lines[at].text).empty()) continue;
  if (at == lines.size() || !HasBraces(language) || IsStyleSheetLanguage(language)) return false;
  if (DropsBrace(lines, head, line, language)) return true;
  std::vector<std::string> code = TokensOf(line, language).code;
  const std::vector<std::string> next = TokensOf(lines[at].text, language).code;
  code.insert(code.end(), next.begin(), next.end());
  if (!MatchesBrackets(next) && MatchesBrackets(code)) return true;
  const bool isOfQuery =
      IsCSharpLanguage(language) && (HoldsWord(line, "from") || HasWord(kClausesOfCSharp, FirstWordOf(line)));
  if (isOfQuery && !next.empty() && HasWord(kClausesOfCSharp, next[0])) return true;
  return !next.empty() && (next[0] == "{" || (BraceReader::GoesOn("", next[0]) && !HasWord(" * & :: ", next[0])));
}

// What such a row holds is what was typed.
bool HoldsSeveralLines(const Node* row) {
  return HoldsSourceLines(row) && !row->HasChildren() && Contains(GetNodeBodyText(row), kLineMark);
}

// "c" over "b);" below "f(a," leaves it the end of the statement, unless that had one too many.
std::string MissingEnd(TypedSource lines, size_t at, const std::string& text, int language) {
  const std::string former = std::exchange(lines[at].text, text);
  const size_t end = former.find_last_not_of(")]}; ") + 1;
  const bool mayLackIt = HoldsNames(text) && !Contains(",([{)]};", text.substr(text.size() - 1));
  if (!mayLackIt || MatchesBrackets(CodeOf(former, language))) return "";
  const size_t faults = CountFaults(lines, language);
  lines[at].text += former.substr(end);
  return CountFaults(lines, language) < faults ? former.substr(end) : "";
}

bool ReadAgainIn(std::vector<TypedLines>& all, size_t typed, Node* row, Retyped retyped, bool isWritten = false) {
  size_t begin = typed;  // what was held further up may find its end now, if its block is still there
  while (all[begin].goesOn && begin > 0 && IsDecorator(all[begin].before)) --begin;
  for (size_t each = begin; all[each].goesOn && each-- > 0 && all[each].block;) {
    if (std::ranges::any_of(all[each].lines, WasHeld)) begin = each;
  }
  size_t below = typed + 1;  // and what was held below with this line
  while (below < all.size() && all[below].goesOn && std::ranges::any_of(all[below].lines, WasHeld)) ++below;
  const TypedSource lines = LinesOf(all, begin, below);
  const bool isOne = isWritten && HoldsSeveralLines(row);
  std::optional<Reading> was;
  const auto read = [&] {
    was.emplace(all[begin]);
    isOne ? was->KeepAll(lines) : was->Type(lines);
  };
  read();
  const bool hasHeld = std::ranges::any_of(lines, WasHeld);
  if (hasHeld) was->TypeOver(lines);  // as the rows here are, of which others may say what those said
  if (isWritten && !isOne) {          // what nobody typed can say other rows
    const RowsHere rows(*was, row);
    const Node* const read = rows.Read(row);
    if (!read || !rows.AreAll() || !EqualsNoCase(read->rec.name, row->rec.name)) return false;
    if (IsPhpBlockNode(row) && !FirstLineOf(read) && FirstLineOf(row)) return false;
  }
  Change change{.before = lines, .line = LineOf(row, *was, lines, retyped.line)};
  if (change.line == std::string::npos) return false;
  // A title says nothing of the kind that the user gave the row since: "size (out)" over "size".
  const Node* const former = was->lines[change.line].row;
  const bool isPart = former && !HoldsSourceLines(row) && !SaysSame(former, row);  // "one()" of "if (a) one();"
  if (retyped.isTitle && former && !HoldsSourceLines(row) && former->rec.kind != row->rec.kind) return false;
  if (hasHeld) read();
  change.language = LanguageOfLine({Place::Before, row});
  const LineAsTyped& line = lines[change.line];
  const std::string_view whole = Trim(line.text);
  const bool isBranch = !HoldsSourceLines(row) && IsBranch(row);
  if (isBranch && retyped.line.starts_with('}') && !whole.starts_with('}') &&
      OpenBehind(lines, lines.size(), change.language).empty())
    retyped.line = TrimLeft(retyped.line.substr(1));  // as it is written, while no brace stood before it
  // "]" was forgotten below "1,", and isn't "0"; so was "}" below a statement.
  const std::string_view said = Trim(retyped.line);
  const bool endsRow = !HoldsNames(said) && HoldsNames(whole) && !IsSlipOf(whole, said) &&
                       (said.starts_with('}') ? HasBraces(change.language) && !FirstLineOf(row)
                                              : HoldsSourceLines(row) && !IsWhole(std::string(said), change.language));
  std::string text = endsRow ? line.text + "\n" + std::string(retyped.line) : retyped.Over(line, row);
  const size_t end = TrimLeft(text).starts_with(said) ? BlanksOf(text) + said.size() : text.size();
  const bool hasOnlySigns = end < text.size() && std::none_of(text.begin() + ptrdiff_t(end), text.end(), IsPartOfName);
  size_t behind = typed + 1;
  while (behind < all.size() && all[behind].goesOn) ++behind;
  const TypedSource withNext = LinesOf(all, begin, behind);
  const std::string_view next = change.line + 1 < withNext.size() ? Trim(withNext[change.line + 1].text) : "";
  const bool isLastEntry =  // "b = 2;" above the "}" of "var a = new A {"
      next.starts_with('}') && !HoldsSourceLines(row) && was->AreOfOneRow(change.line - 1, change.line);
  const bool goesOnBelow = hasOnlySigns && (isLastEntry || GoesOnBelow(withNext, change.line, said, change.language));
  if (goesOnBelow) text.resize(end);
  text += MissingEnd(lines, change.line, text, change.language);
  const bool isHead =
      text.ends_with('{') || (next == "{" && (text.ends_with(')') || (!text.empty() && IsPartOfName(text.back()))));
  const bool isEnd = was->lines[change.line].row && FirstLineOf(row) && EndsBlock(text, change.language) && !isHead;
  const bool isEndMended = said.size() > 1 && EndsBlock(said, change.language) &&  // "endforeach;" over "edforeach;"
                           !EndsBlock(whole, change.language) && IsSlipOf(whole, said);
  if (isEnd && !isEndMended && HoldsNames(whole) && !EndsBlock(whole, change.language) &&
      !Contains(MissingEndTags(TextOf(std::span(lines).first(change.line)), change.language), text))
    return false;  // "}" over "if (a) {", but not "</ul>" over a "<ul>" in another one
  const bool isOneOfSeveral = IsMarkupLanguage(change.language) && IsLeafNode(row) && !Contains(text, "<") &&
                              std::ranges::count(line.text, '=') > std::ranges::count(text, '=');
  if (text.empty() || isOneOfSeveral) return false;
  if (!HoldsSourceLines(row)) DropRemarkSaidBy(text, WasHeld(line) ? line.over : line.text, row, change.language);
  const bool isBack = (WasHeld(line) && line.text == text) || std::ranges::count(line.former, text) > 0;  // as before
  const bool dropsBrace = goesOnBelow && line.text.ends_with('{');  // "class A" over "class A {" above its "{"
  if (next == "{" && !whole.ends_with('{') && text.ends_with('{')) text = TrimRight(text.substr(0, text.size() - 1));
  const auto with = [&](const TypedSource& from) {
    TypedSource now = With(from, change.line, text, *was, all[begin], change.language);
    now[change.line].row = row;
    now[change.line].signs |= retyped.signs & ~row->rec.signs;
    return now;
  };

  std::vector<TypedSource> ways = {lines};
  const bool isOfBlock = SourceText(change.language, text).StaysOpen() || EndsBlock(text, change.language);
  if (hasHeld && (isOfBlock || IsTorn(text, change.language))) {  // "Do" with "Loop"
    for (size_t at = 0; at < lines.size(); ++at)
      if (at != change.line && WasHeld(lines[at])) ways.push_back(LastWords(lines, at));
    if (ways.size() > 2) ways.push_back(LastWords(lines));
  }
  const auto open = [&](const std::string& code) { return OpenBehind(code, change.language); };
  const bool hasOnlyBrace = line.text.ends_with('{') || !text.ends_with('}'),  // not "int Size { gte;"
      isLikeIt = hasOnlyBrace ? text.size() > line.text.size() && IsSlipOf(line.text, text) : IsAlike(line.text, text),
             getsEnd = isLikeIt && open(text).empty() && !open(line.text).empty();
  const bool isMended = IsWhole(text, change.language) && (getsEnd || !IsWhole(line.text, change.language));
  for (const TypedSource& way : ways) {
    const bool isAll = &way > &ways[0] && &way == &ways.back();
    change.lines = with(way);
    const auto faults = [&](const TypedSource& source) { return CountFaults(source, change.language, true); };
    const bool isSure = isBack || dropsBrace || isEndMended ||  // or mended, whatever others leave open
                        (isMended && (HoldsNames(text) || faults(change.lines) <= faults(way))) ||
                        (IsAlike(line.text, text) && faults(change.lines) < faults(way));
    if (&way != &ways[0]) read();
    BothReadings both(all, begin, below, change, *was);
    if (!isSure && (both.HasSlip() || (!isPart && both.SaysBlock()) || (isAll && both.was.SaysMoreThan(both.now))))
      continue;
    if (TakeOver(all, begin, both, row, retyped.dropsNote)) return true;
    all.erase(all.begin() + ptrdiff_t(begin), all.begin() + ptrdiff_t(both.end));
    return false;
  }
  // With the other lines of its statement, which belong to a slip in it and to what goes on with them.
  const TypedSource held = with(lines);
  std::string over = text;
  const bool isOther = change.language == kSQL || open(text) != open(line.text) || AreMarks(text, change.language),
             isAlone = OpensValue(line.text) ? OpensValue(text) : isOther && !IsSlipOf(Trim(text), Trim(line.text));
  const bool isText = TokensOf(line.text, change.language).isOpen;
  for (size_t next = change.line + 1; !isAlone && next < lines.size(); ++next) {
    if (!was->AreOfOneRow(change.line, next) || (!isText && Trim(held[next].text) == "{")) break;
    over += "\n" + held[next].text;
  }
  // A row that begins with other lines says this one as soon as it is right together with them.
  const bool isWithin =
      was->AreOfOneRow(change.line - 1, change.line) && !AreMarks(lines[change.line - 1].text, change.language);
  size_t at = change.line;
  while (at >= all[begin].lines.size()) at -= all[begin++].lines.size();
  LineAsTyped& noted = all[begin].lines[at];
  if (!WasHeld(noted)) noted.parts = TextOfParts(row);
  noted.over = over;
  noted.row = row;
  return isWithin;
}

// The marks and remarks above a row are read with it.
Node* FirstAbove(Node* row) {
  Node* first = BesideValue({Place::Before, row}).anchor;
  while (IsDecorator(first->PrevSibling()) || IsCommentLikeNode(first->PrevSibling())) first = first->PrevSibling();
  return first;
}

// A note is written as a remark, which would be a row of its own.
std::string WrittenWithoutNotes(Node* first, Node* last) {
  std::vector<std::pair<Node*, std::string>> notes;
  for (Node* row = first; row != last->NextOutside(); row = row->Next()) {
    if (!MayHaveNote(row) || !Contains(row->text, kHeadBodySeparator)) continue;
    notes.emplace_back(row, row->text);
    SetNodeBody(row, {});
  }
  std::string source = WrittenBy(first, last);
  for (const auto& [row, text] : notes) SetNodeText(row, text);
  return source;
}

}  // namespace

// Once another slip is mended, what was held can turn out to be right.
static void TypeHeldAgain(std::vector<TypedLines>& all, size_t from = 0) {
  const auto countHeld = [&] {
    return std::ranges::count_if(all | std::views::transform(&TypedLines::lines) | std::views::join, WasHeld);
  };
  size_t held = 0;
  for (size_t each = 0; each < all.size(); ++each) {
    for (const LineAsTyped& line : all[each].lines) {
      if (!WasHeld(line) || !line.row || held++ < from) continue;
      const std::string over(Trim(SplitAt(line.over, "\n").before));
      const auto before = countHeld();
      ReadAgainIn(all, each, line.row, {over, line.row->rec.signs});
      return TypeHeldAgain(all, countHeld() < before ? 0 : from + 1);
    }
  }
}

bool ReadAgain(Node* row, const Retyped& retyped) {
  std::vector<TypedLines>& all = DocumentOf(row).typed;
  for (size_t each = all.size(); each-- > 0;) {
    if (!all[each].Cover(row) || !ReadAgainIn(all, each, row, retyped)) continue;
    TypeHeldAgain(all);
    return true;
  }
  return HoldsSeveralLines(row) && ReadWritten(row, retyped);
}

bool ReadWritten(Node* row, Retyped retyped) {
  std::vector<TypedLines>& all = DocumentOf(row).typed;
  if (!HeldOver(row).empty()) return false;
  const std::string& name = row->rec.name;  // ".then(a => {" is written behind "load()" or "})"
  const size_t link = name.starts_with('.') ? retyped.line.find(name.substr(0, name.find('(') + 1)) : 0;
  const std::string_view before = retyped.line.substr(0, link);
  if (link != retyped.line.npos && (before == row->Parent()->rec.name || !HoldsNames(before)))
    retyped.line.remove_prefix(link);
  Node *const first = FirstAbove(row), *const last = LastBranchOf(row);
  const Tree& tree = row->Owner();
  if (tree.IndexOf(last->LastDescendant()) - tree.IndexOf(first) > kMostRows) return false;
  TypedLines typed = TypedFrom({Place::Before, first});
  typed.next = last;
  if (typed.before) typed.awaited[0] = char('0' + int(Awaits::Ended));  // other rows stand behind it
  const std::string source = WrittenWithoutNotes(first, last);
  const bool isBranch = IsRubyLanguage(GetNodeLanguage(row)) && IsBranchWord(FirstWordOf(Trim(source)), kRuby);
  for (const std::string& line : Lines(TrimRight(source))) typed.lines.push_back({.text = line, .isPart = !isBranch});
  // The words of a page leave what stands below the element in whose place they come.
  const bool isWords = IsMarkupLanguage(GetNodeLanguage(row)) && !Contains(retyped.line, "<");
  if (typed.lines.empty() || isWords) return false;
  all.push_back(std::move(typed));
  const bool isRead = ReadAgainIn(all, all.size() - 1, row, retyped, true);
  if (!isRead && std::ranges::none_of(all.back().lines, WasHeld)) all.pop_back();
  return isRead;
}

// That the row came of, or that were typed over it.
static std::vector<LineAsTyped*> LinesFor(const Node* row) {
  std::vector<LineAsTyped*> lines;
  for (TypedLines& typed : DocumentOf(row).typed)
    for (LineAsTyped& line : typed.lines)
      if (line.row == row) lines.push_back(&line);
  return lines;
}

std::string HeldOver(const Node* row) {
  std::string last;
  for (const LineAsTyped* const line : LinesFor(row)) last = WasHeld(*line) ? line->over : last;
  return std::string(Trim(last));
}

void TakeBackSlip(Node* row) {
  std::string line;
  for (const LineAsTyped* const each : LinesFor(row))
    line = WasHeld(*each) ? each->text : each->former.empty() ? "" : each->former.back();
  const TreeEdit edit(DocumentOf(row), Reason::Replacing);
  if (!line.empty()) ReadAgain(row, {Trim(line), row->rec.signs});
}

void TakeBackLine(Node* row) {
  const int language = GetNodeLanguage(row);
  const auto says = [&](const std::string& line) {  // "while (a) {", "get { return a; }"
    return SaysSame(HeadOf(row), line, language) || SaysSame(WrittenBy(row, row), line, language);
  };
  for (LineAsTyped* const line : LinesFor(row)) {
    const std::string over(SplitAt(line->over, "\n").before);
    const bool isEnd = !HoldsNames(line->text);  // which the row doesn't show
    if (!isEnd && !says(over) && !says(over + ";")) line->over.clear();
  }
}

// What was typed before the outline had a language is source as if it had had it from the start.
static void ReadInLanguage(Document& document, int former) {
  std::vector<TypedLines>& all = document.typed;
  if (HasSource(former) || !HasSource(document.language)) return;
  if (!HoldsSource(TextOf(LinesOf(all, 0, all.size())), document.language)) return;
  const TreeEdit edit(document, Reason::Replacing);
  for (size_t begin = 0; begin < all.size(); ++begin) {
    size_t end = begin + 1;
    while (end < all.size() && all[end].goesOn) ++end;
    if (!all[begin].block || !all[begin].next) continue;
    const TypedSource lines = LinesOf(all, begin, end);
    Reading was(all[begin]), now(all[begin]);
    {
      const ScopedReading asThen(was.Rows(), former);
      was.Type(lines);
    }
    now.Type(lines);
    const RowsHere rows(was);
    if (!rows.AreAsTyped()) continue;  // but in a language
    const Renewal renewal(was, now, rows, nullptr, false, false);
    all[begin].next = renewal.Here(now.Last());
    all[begin].lines = lines;
    all.erase(all.begin() + ptrdiff_t(begin) + 1, all.begin() + ptrdiff_t(end));
  }
}
static const AtStart readsTypedLines{[] { Higher().readTypedLines = ReadInLanguage; }};
