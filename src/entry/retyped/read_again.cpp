#include "entry/retyped/read_again.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/at_start.h"
#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/same_source.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "document/higher_folders.h"
#include "editing/edit.h"
#include "entry/lines/source_lines.h"
#include "entry/lines/source_text.h"
#include "entry/retyped/corrected_row.h"
#include "entry/retyped/renewal.h"
#include "entry/retyped/typed_over.h"
#include "entry/rows/block_ends.h"
#include "entry/rows/written_rows.h"
#include "entry/typed/remembered_lines.h"
#include "entry/typed/typed_form.h"
#include "entry/words/line_place.h"
#include "outline/declarations.h"
#include "outline/marks_above.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "srcgen/whole_statement.h"
#include "srcgen/written_source.h"

namespace {

using TypedSource = std::vector<LineAsTyped>;

// The place of the first thing that isn't white.
size_t BlanksOf(std::string_view line) { return std::min(line.find_first_not_of(" \t"), line.size()); }

bool WasHeld(const LineAsTyped& line) { return !line.over.empty(); }

// Lines with their last words, also where these were read by themselves, or one of them.
TypedSource LastWords(TypedSource lines, size_t one = std::string::npos) {
  for (LineAsTyped& line : lines) {
    if (WasHeld(line) && (one == std::string::npos || &line == &lines[one])) line.text = std::exchange(line.over, "");
  }
  return lines;
}

TypedSource LinesOf(const std::vector<TypedLines>& all, size_t begin, size_t end) {
  TypedSource lines;
  for (size_t each = begin; each < end; ++each)
    lines.insert(lines.end(), all[each].lines.begin(), all[each].lines.end());
  return lines;
}

// It begins, goes on with or ends a block.
bool SaysBlock(const std::string& line, int language) {
  const std::vector<SourceLine> said = SplitIntoLines(line, language, true);
  const auto isOfBlock = [](const SourceLine& each) { return each.opensBlock || each.level < 0; };
  return !said.empty() && (std::ranges::any_of(said, isOfBlock) || EndsBlock(line, language) ||
                           IsBranchWord(FirstWordOf(line), language));
}

// Its text gets the end that a slip had left out, and what stands behind it is none of that any more.
bool EndsText(const std::string& line, const std::string& former, int language) {
  return IsSlip(former, line) && SourceText(language, former).IsWithinText() &&
         !SourceText(language, line).IsWithinText();
}

// What was typed, as it was and with one line changed.
struct Change {
  TypedSource before, lines;
  size_t line;  // the changed one
  int language = kNone;

  std::string Text() const { return lines[line].text; }
  std::string Former() const { return WasHeld(before[line]) ? before[line].over : before[line].text; }
};

// Both are read, up to where all behind them comes out as it did before.
class BothReadings {
 public:
  BothReadings(const std::vector<TypedLines>& all, size_t begin, size_t behind, Change typed, Reading& former)
      : change(std::move(typed)), was(former), now(all[begin]), end(behind) {
    now.Type(change.lines);
    while (end < all.size() && all[end].goesOn && isLast) {
      const size_t next = change.before.size();
      was.Type(all[end].lines);
      now.Type(all[end].lines);
      isLast = !IsSame(was.lines[next].row, now.lines[next].row);
      if (!isLast) break;
      for (TypedSource* const lines : {&change.before, &change.lines})
        lines->insert(lines->end(), all[end].lines.begin(), all[end].lines.end());
      ++end;
    }
    was.TypeOver(change.before);
    now.TypeOver(change.lines);
  }

  // Nobody means the line so: more stands as it was typed, a bracket has no partner, or it opens a block that nothing
  // ends and that takes in what stands behind it.
  bool HasSlip() const {
    if (EndsText(change.Text(), change.Former(), change.language)) return false;
    const auto isWhole = [&](const Reading& reading) {  // whatever stands in its block
      Node* const row = reading.lines[change.line].row;
      const bool hasBlock = row && FirstLineOf(row);
      const std::string said = !row ? "" : hasBlock ? HeadOf(row) : WrittenBy(row, row);
      const std::vector<std::string> code = TokensOf(said, change.language).code;
      const std::string open = OpenBrackets(code);
      return MatchesBrackets(code) && (open.empty() || (hasBlock && open == code.back()));
    };
    const auto matches = [&](const std::string& line) {
      const std::string_view text = Trim(line);  // "} else {" ends the block above it
      return MatchesBrackets(TokensOf(text.substr(text.starts_with('}')), change.language).code);
    };
    const bool matched = matches(change.Former());
    if (matched && !matches(change.Text())) return true;
    if (now.CountKept() > was.CountKept() || (isWhole(was) && !isWhole(now))) return true;
    const bool lacksEnd = matched && now.Level() > was.Level() && !IsPythonLanguage(change.language);
    return !IsLast() && (lacksEnd || (!Improves() && TakesIn() && !MeansToTakeIn()));
  }
  // Whether the rows have to be those of all lines. What only the row itself says is a matter of that alone.
  bool IsAboutAll(const Retyped& retyped, bool isDeclared) const {
    const Node *const row = now.lines[change.line].row, *const former = was.lines[change.line].row;
    const bool wasKept = HoldsSourceLines(former) && row && row->HasChildren();
    if (!row || Improves() || IsOfSeveral() || wasKept || IsMarkupLanguage(change.language)) return true;
    if (!retyped.isTitle && !retyped.isName && ChangesAlone()) return true;
    // What a type or a routine holds stays, whatever its head says.
    return (!isDeclared || HoldsMembers()) && (retyped.isTitle || IsLast() || TakesIn() ||
                                               ((HoldsNext(now) || SaysBlock(change.Text(), change.language) ||
                                                 SaysBlock(change.Former(), change.language)) &&
                                                ChangesOthers()));
  }
  // All other rows stay as they are, and its own one says as much as before.
  bool ChangesAlone() const {
    const SourceText text(change.language, change.Text()), former(change.language, change.Former());
    const bool isKept = HoldsSourceLines(now.lines[change.line].row) && !HoldsSourceLines(was.lines[change.line].row);
    return !isKept && text.Count() == former.Count() && text.LevelOfNext() == former.LevelOfNext() &&
           !IsMistyped(change.Text(), change.Former(), change.language) && !ChangesOthers();
  }
  // It is the type or namespace that its lines were typed for: "naemspace shop" was no routine, and "class Shpo" had no
  // constructor yet.
  bool HoldsMembers() const {
    const Node *const row = now.lines[change.line].row, *const former = was.lines[change.line].row;
    const auto kind = [](const Node* type) { return type->title.substr(type->rec.name.size()) + type->text; };
    for (size_t at = 0; at < change.before.size(); ++at)
      if (IsConstructorNode(was.lines[at].row) && !IsConstructorNode(now.lines[at].row)) return false;
    return IsDeclaredBelow(row) && !HoldsNames(row) && (!IsClassNode(former) || kind(row) == kind(former));
  }
  // Whether a line other than the changed one gives other rows than it did, or these another place.
  bool ChangesOthers() const {
    const auto linesOf = [](const Reading& reading) {
      std::unordered_map<const Node*, size_t> lines;
      for (size_t at = 0; at < reading.lines.size(); ++at) lines.emplace(reading.lines[at].row.Get(), at);
      return lines;
    };
    const auto around = [](const auto& lines, const Node* row) {
      const auto found = lines.find(row->Parent());
      return found == lines.end() ? std::string::npos : found->second;
    };
    const auto before = linesOf(was), after = linesOf(now);
    for (size_t at = 0; at < change.before.size(); ++at) {
      const Node *const a = was.lines[at].row, *const b = now.lines[at].row;
      const bool isOfIt = a == was.lines[change.line].row && b == now.lines[change.line].row;
      if (!isOfIt && (a || b) && (!IsSame(a, b) || around(before, a) != around(after, b))) return true;
    }
    return false;
  }
  bool Improves() const { return now.SaysMoreThan(was); }

  Change change;
  Reading &was, now;
  size_t end;          // of the records in the document that were read
  bool isLast = true;  // nothing was typed behind them

 private:
  static bool IsSame(const Node* a, const Node* b) {
    return a && b && a->Level() == b->Level() && SaysSame(a, b) && (!IsConstructorNode(a) || IsConstructorNode(b));
  }
  bool IsLast() const { return change.line + 1 >= change.before.size(); }
  // The line before or the next one belongs to its statement, and not only a bracket.
  bool IsOfSeveral() const {
    const auto share = [&](const Reading& reading, size_t line) {
      const Node* const row = reading.lines[line].row;
      return row && row == reading.lines[line + 1].row && Trim(change.lines[line + 1].text) != "{";
    };
    const bool goesOn = change.line > 0 && share(now, change.line - 1) && !share(was, change.line - 1);
    return goesOn || (!IsLast() && (share(was, change.line) || share(now, change.line)));
  }
  // The next row stands below it, and didn't before.
  bool TakesIn() const { return HoldsNext(now) && !HoldsNext(was); }
  bool HoldsNext(const Reading& reading) const {
    const Node* const head = reading.lines[change.line].row;
    const auto isNext = [&](const Reading::Line& line) { return line.row && line.row != head; };
    const auto next = std::find_if(reading.lines.begin() + ptrdiff_t(change.line) + 1, reading.lines.end(), isNext);
    return head && next != reading.lines.end() && next->row->IsInside(head);
  }
  // Its blanks can say that, as does a former line that was no whole statement either: "fi (a > 3)".
  bool MeansToTakeIn() const {
    return BlanksOf(change.lines[change.line + 1].text) > BlanksOf(change.Text()) ||
           IsBranchWord(FirstWordOf(Trim(change.Text())), change.language) ||
           (IsPerlLanguage | IsRubyLanguage)(change.language) ||  // where an end has to follow
           (AllowsSingleStatement(change.language) && !change.Former().ends_with(';'));
  }
};

// The line that the row came of. There can be several, with "@Test" or "static int" in one of their own: the one that
// begins alike, else the first that is as much of a mark as what was typed.
size_t LineOf(const Node* row, const Reading& was, const TypedSource& lines, std::string_view typed) {
  const Node* const read = RowsHere(was).Read(row);
  const int language = GetNodeLanguage(row);
  const bool isMark = AreMarks(std::string(typed), language);
  std::vector<size_t> all, alike;
  std::vector<std::string> texts;
  for (size_t at = 0; read && at < lines.size(); ++at) {
    if (was.lines[at].row != read) continue;
    all.push_back(at);
    const std::string text(Trim(lines[at].text));
    if (text.empty() || AreMarks(text, language) != isMark) continue;
    alike.push_back(at);
    texts.push_back(text);
  }
  for (size_t at = 0; read && all.empty() && at < lines.size(); ++at) {  // "string Name  get; set; }" ends a block
    if (!was.lines[at].row && IsSlip(Trim(lines[at].text), Trim(typed))) return at;
  }
  if (alike.empty()) return all.empty() ? std::string::npos : all[0];
  const std::vector<size_t> said = isMark ? SaidAgain(texts, typed) : std::vector<size_t>();
  if (!said.empty()) return alike[said[0]];
  const std::string_view line = Trim(typed);
  auto meant = std::ranges::find_if(texts, [&](const auto& text) { return IsSlip(text, line); });
  if (meant == texts.end() && !HoldsSourceLines(row))
    meant = std::ranges::find(texts, FirstWordOf(line), [](const auto& text) { return FirstWordOf(text); });
  return alike[meant == texts.end() ? 0 : size_t(meant - texts.begin())];
}

// A whole statement takes the place of all lines of the former one, unless these say more by themselves: then they had
// only got into it by a slip.
void TakeOutRest(TypedSource& lines, size_t at, const Reading& was, const TypedLines& begun, const std::string& former,
                 int language) {
  size_t end = at + 1;
  std::string rest;
  const auto isOfRow = [&](size_t line) {
    return was.lines[line].row == was.lines[at].row || lines[line].text.empty();
  };
  while (end < lines.size() && isOfRow(end) && (lines[at].text.ends_with('{') || Trim(lines[end].text) != "{"))
    rest += lines[end++].text + "\n";
  if (Trim(rest).empty() || Trim(former).empty() || Trim(lines[at].text).empty()) return;
  const std::string statement = former + "\n" + rest;
  const SourceText typed(language, lines[at].text), all(language, statement);
  const auto open = [&](const std::string& text) { return OpenBrackets(TokensOf(text, language).code); };
  const bool isAlike = typed.StaysOpen() == all.StaysOpen() && open(lines[at].text) == open(statement);
  if (typed.IsWithinStatement() || EndsText(lines[at].text, former, language) || !isAlike) return;
  Reading apart(begun);
  apart.Type(lines);
  const bool goesOn = apart.lines[at + 1].row == apart.lines[at].row, isDeeper = BlanksOf(rest) > BlanksOf(former);
  if (!was.SaysMoreThan(apart) && (apart.SaysMoreThan(was) || goesOn || !isDeeper)) return;
  if (TrimRight(rest).ends_with(';')) lines[at].text = WithEndSign(lines[at].text, language);
  for (size_t next = at + 1; next < end; ++next) lines[next].text.clear();
}

// The lines with this one in place of that of the row, and without what it says, too.
TypedSource With(TypedSource lines, size_t at, const std::string& text, const Reading& was, const TypedLines& begun,
                 int language) {
  const std::string former = std::exchange(lines[at].text, text);
  lines[at].over.clear();
  if (former != text) lines[at].former.push_back(former);
  const auto isOfRow = [&](size_t line) { return line < lines.size() && was.lines[line].row == was.lines[at].row; };
  for (size_t above = at; text.starts_with("template") && above-- > 0 && isOfRow(above);) lines[above].text.clear();
  const std::vector<std::string> words = TokensOf(LowerCase(text), language).code;
  for (size_t next = at + 1; language == kSQL && isOfRow(next); ++next) {  // "SELECT a FROM b"
    const std::string clause = LowerCase(FirstWordOf(Trim(lines[next].text)));
    if (!IsPartOfName(clause[0]) || std::ranges::count(words | std::views::drop(1), clause) == 0) continue;
    const std::string said = std::exchange(lines[next].text, "");
    if (said.ends_with(';') && !lines[at].text.ends_with(';')) lines[at].text += ';';
  }
  if (language != kSQL) TakeOutRest(lines, at, was, begun, former, language);
  return lines;
}

// "puts a #{b}\"" has no remark once it gets its quote.
void DropRemarkSaidBy(const std::string& line, const std::string& former, Node* row, int language) {
  const std::vector<SourceToken> tokens = ScanSource(former, language);
  if (tokens.empty() || !tokens.back().isComment || !TokensOf(line, language).comment.empty()) return;
  const std::string remark = former.substr(tokens.back().begin);
  if (Contains(line, remark) && Contains(remark, GetNodeBodyText(row))) SetNodeBody(row, {});
}

// Takes over what came out otherwise. False, with nothing changed: the rows aren't those that the lines gave.
bool TakeOver(std::vector<TypedLines>& all, size_t begin, BothReadings& both, Node* row, bool dropsNote) {
  const RowsHere rows(both.was);
  if (rows.AreOthers()) return false;
  const std::string text = both.change.Text();
  const bool saysAll = !row->HasChildren() && Contains(text, row->rec.name) && Contains(text, row->text);
  const Node* const read = rows.Read(row);  // which can have the remark of another line
  dropsNote = dropsNote || (read && GetNodeBodyText(read) == GetNodeBodyText(row) &&
                            TokensOf(both.change.Former(), both.change.language).comment.empty());
  if (!saysAll) NoteLoss(row->Owner());
  const Renewal renewal(both.was, both.now, rows, row, dropsNote);
  if (both.isLast) both.now.State().GoOnWith([&](const Node* each) { return renewal.Here(each); });
  all[begin].next = renewal.Here(both.now.lines[both.change.lines.size() - 1].last);
  all[begin].lines = std::move(both.change.lines);
  all.erase(all.begin() + ptrdiff_t(begin) + 1, all.begin() + ptrdiff_t(both.end));
  return true;
}

bool ReadAgainIn(std::vector<TypedLines>& all, size_t typed, Node* row, const Retyped& retyped, bool isOne = false) {
  size_t begin = typed;  // what was held further up may find its end now, if its block is still there
  for (size_t each = typed; all[each].goesOn && each-- > 0 && all[each].block;) {
    if (std::ranges::any_of(all[each].lines, WasHeld)) begin = each;
  }
  const TypedSource lines = LinesOf(all, begin, typed + 1);
  std::optional<Reading> was;
  const auto read = [&] {
    was.emplace(all[begin]);
    isOne ? was->KeepAll(lines) : was->Type(lines);
  };
  read();
  const bool hasHeld = std::ranges::any_of(lines, WasHeld);
  if (hasHeld) was->TypeOver(lines);  // as the rows here are, of which others may say what those said
  Change change{.before = lines, .line = LineOf(row, *was, lines, retyped.line)};
  if (change.line == std::string::npos) return false;
  // A title says nothing of the kind that the user gave the row since: "size (out)" over "size".
  const Node* const former = was->lines[change.line].row;
  if (retyped.isTitle && former && !HoldsSourceLines(row) && former->rec.kind != row->rec.kind) return false;
  if (hasHeld) read();
  change.language = LanguageOfLine({Place::Before, row});
  const std::string text = retyped.Over(lines[change.line], row);
  const bool isOneOfSeveral = IsMarkupLanguage(change.language) && IsLeafNode(row) && !Contains(text, "<") &&
                              std::ranges::count(lines[change.line].text, '=') > std::ranges::count(text, '=');
  if (text.empty() || isOneOfSeveral) return false;
  const LineAsTyped& line = lines[change.line];
  const bool isHeld = WasHeld(line);
  if (!HoldsSourceLines(row)) DropRemarkSaidBy(text, isHeld ? line.over : line.text, row, change.language);
  const bool isBack = (isHeld && line.text == text) || std::ranges::count(line.former, text) > 0;  // it stood there
  const bool isRoutine = IsFuncOrVirtualNode(row) && FirstLineOf(row) && IsDeclaredBelow(row->Parent()),
             isMended = HoldsSourceLines(row) && SaysBlock(text, change.language),
             isDeclared = !isMended && (IsClassNode(row) || isRoutine);
  const auto with = [&](const TypedSource& from) {
    TypedSource now = With(from, change.line, text, *was, all[begin], change.language);
    now[change.line].row = row;
    now[change.line].signs |= retyped.signs & ~row->rec.signs;
    return now;
  };

  std::vector<TypedSource> ways = {lines};
  const bool mayBeHeld = hasHeld && SaysBlock(text, change.language) &&
                         (!HasBraces(change.language) || was->CountKept() > 0 || was->Level() > 0);
  const bool isEnd = EndsBlock(text, change.language);
  const auto isPartner = [&](const LineAsTyped& line) {  // "Do" before "Loop", while it has no lines, or that behind it
    const bool isBeside = line.row && line.row->Parent() == row->Parent() && !line.row->HasChildren();
    return WasHeld(line) && isBeside && EndsBlock(line.over, change.language) != isEnd;
  };
  for (size_t at = change.line; mayBeHeld && (isEnd ? --at : ++at) < lines.size();)
    if (isPartner(lines[at])) ways.push_back(LastWords(lines, at));
  if (mayBeHeld) ways.push_back(LastWords(lines));
  bool hasSlip = false;
  for (const TypedSource& way : ways) {
    if (&way != &ways[0]) read();
    change.lines = with(way);
    BothReadings both(all, begin, typed + 1, change, *was);
    const bool isAll = mayBeHeld && &way == &ways.back();  // several slips can be right together
    hasSlip = both.HasSlip() || (isAll && !both.Improves());
    if (hasSlip && !isBack) continue;
    if (!isHeld && !both.IsAboutAll(retyped, isDeclared)) break;  // nor about what was held elsewhere
    if (TakeOver(all, begin, both, row, retyped.dropsNote)) return true;
    all.erase(all.begin() + ptrdiff_t(begin), all.begin() + ptrdiff_t(both.end));
    return false;
  }
  size_t at = change.line;
  while (at >= all[begin].lines.size()) at -= all[begin++].lines.size();
  LineAsTyped& noted = all[begin].lines[at];
  noted.over = hasSlip ? text : "";
  if (!hasSlip) noted.former.push_back(std::exchange(noted.text, text));
  noted.row = hasSlip ? row : nullptr;
  return false;
}

// A row that holds several lines as they were typed is what was typed.
bool ReadTextAgain(std::vector<TypedLines>& all, Node* row, const Retyped& retyped) {
  const bool isText = HoldsSourceLines(row) && !row->HasChildren() && Contains(GetNodeBodyText(row), kLineMark);
  if (!isText) return false;
  TypedLines typed = TypedFrom({Place::Before, row});
  typed.next = row;
  for (const std::string& line : Lines(DecodeLineBreaks(GetNodeBodyText(row)))) typed.lines.push_back({line});
  all.push_back(std::move(typed));
  const bool isRead = ReadAgainIn(all, all.size() - 1, row, retyped, true);
  if (!isRead) all.pop_back();
  return isRead;
}

}  // namespace

// "class Item" and "int count()" hold what stood behind the brace of the former line.
static bool LacksBrace(const std::string& line, const Node* row) {
  const int language = GetNodeLanguage(row);
  const std::string_view words = BehindModifiers(line, language);
  const bool isHead = NeedsBlock(words, language) || IsDeclaringWord(FirstWordOf(words), language) ||
                      (IsDeclaredBelow(row->Parent()) && NamesRoutine(line, language, false));
  const bool hasValue = Contains(std::string_view(line).substr(0, line.find('(')), "=");  // "struct point a = b"
  return isHead && HasBraces(language) && !hasValue && line.find_first_of("{;") == line.npos;
}

// "go(1);" than "run", but not "brek;" than "break".
static bool SaysMore(std::string_view former, std::string_view name, int language) {
  const auto count = [&](std::string_view text) {
    const std::vector<std::string> code = TokensOf(std::string(text), language).code;
    return code.size() - size_t(!code.empty() && Contains(":;,", code.back()));
  };
  return Contains(Trim(former), " ") || count(former) > count(name);
}

std::string Retyped::Over(const LineAsTyped& typed, const Node* row) const {
  const std::string_view former = WasHeld(typed) ? typed.over : typed.text;
  const size_t blanks = BlanksOf(former);
  const std::string& name = row->rec.name;
  if (isName && (!Trim(former).starts_with(name) || IsPartOfName(Trim(former)[name.size()]))) return "";
  if (isName) {
    const bool saysAll = line.ends_with(former.substr(blanks + name.size()));  // "where n > 3" over "were n > 3"
    return std::string(former).replace(blanks, saysAll ? former.npos : name.size(), line);
  }
  if (isTitle && !Contains(Trim(line), " ") && SaysMore(former, line, GetNodeLanguage(row))) return "";
  std::string whole = WithRestOfRoutine(std::string(line), std::string(Trim(former)), row);
  // Its end is that of its line, also among others that came at once.
  const SourceText said(GetNodeLanguage(row), whole);
  const bool isWhole = said.Language() == kSQL || !said.StaysOpen();
  if (former.ends_with(';') && !whole.ends_with(';') && isWhole && !EndsBlock(whole, said.Language()))
    whole = WithEndSign(whole, said.Language());
  if (typed.text.ends_with('{') && LacksBrace(whole, row)) whole = WithEndSign(whole, said.Language(), " {");
  return std::string(former.substr(0, Contains(" \t", line.substr(0, 1)) ? 0 : blanks)).append(whole);
}

bool ReadAgain(Node* row, const Retyped& retyped) {
  std::vector<TypedLines>& all = DocumentOf(row).typed;
  for (size_t each = all.size(); each-- > 0;) {
    if (all[each].Cover(row) && ReadAgainIn(all, each, row, retyped)) return true;
  }
  return ReadTextAgain(all, row, retyped);
}

void TakeBackLine(const Node* row, std::string_view slip) {
  for (TypedLines& typed : DocumentOf(row).typed) {
    for (LineAsTyped& line : typed.lines) {
      if (line.row == row) line.over.clear();
      const bool isSlip = !slip.empty() && !line.former.empty() && Trim(line.text) == Trim(slip) && typed.Cover(row);
      if (!isSlip) continue;
      line.text = line.former.back();
      line.former.pop_back();
    }
  }
}

bool KnowsLineOver(const Node* row) {
  return std::ranges::any_of(DocumentOf(row).typed, [&](const TypedLines& typed) {
    return std::ranges::any_of(typed.lines, [&](const LineAsTyped& line) { return line.row == row && !WasHeld(line); });
  });
}

// What was typed before the outline had a language is source as if it had had it from the start.
static void ReadInLanguage(Document& document, int former) {
  std::vector<TypedLines>& all = document.typed;
  if (HasSource(former) || !HasSource(document.language)) return;
  std::string text;
  for (const LineAsTyped& line : LinesOf(all, 0, all.size())) text += line.text + "\n";
  if (!HoldsSource(text, document.language)) return;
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
    const Renewal renewal(was, now, rows, nullptr, false);
    all[begin].next = renewal.Here(now.Last());
    all[begin].lines = lines;
    all.erase(all.begin() + ptrdiff_t(begin) + 1, all.begin() + ptrdiff_t(end));
  }
}
static const AtStart readsTypedLines{[] { Higher().readTypedLines = ReadInLanguage; }};
