#include "entry/lines/brace_reader.h"

#include <utility>

#include "base/block_words.h"
#include "base/same_source.h"
#include "base/source_tokens.h"
#include "base/words.h"
#include "entry/lines/readers.h"

std::vector<SourceLine> BraceReader::Run() {
  std::vector<SourceLine> lines;
  if (Is(IsCOrCppLanguage)) FindParts();
  NoteSpareBrackets();
  for (size_t begin = 0; begin < Count();) {
    // A remark above "else" would stand between two branches; it belongs to the second.
    const size_t first = IsComment(begin) && IsBranchWord(Text(Next(begin)), language_) ? Next(begin) : begin;
    size_t code = first;  // "/* one */ int a;", but "/** @type {number} */ let a;" says it in a line of its own
    while (IsComment(code) && !EndsItsLine(code) && !IsRemarkForTools(Text(code))) ++code;
    const LineEnd end = IsComment(code) ? LineEnd{code} : EndOfLine(code);
    size_t last = WithComments(end.last);
    while (last + 1 < Count() && tokens_[last + 1].isHereText) ++last;  // that the line announces
    if (IsOpen(first, last)) last = Count() - 1;
    SourceLine line = LineOf(first, last);
    if (begin < first) {
      const std::string_view mark = Is(IsPerlLanguage) ? " # " : " // ";
      const bool isOpen = IsComment(last) && !Text(last).ends_with("*/");  // a remark goes on with this one
      line.begin = tokens_[begin].begin;
      const std::string_view remark = source_.substr(line.begin, tokens_[first].begin - line.begin);
      line.text.append(isOpen ? " " : mark).append(TokensOf(remark, language_).comment);
    }
    KeepLayout(line);
    line.level = Level();
    if (!IsComment(code)) Follow(line, code, end);
    lines.push_back(std::move(line));
    begin = last + 1;
  }
  return lines;
}

// --- Where a line ends

BraceReader::LineEnd BraceReader::EndOfLine(size_t first) const {
  const Part* const part = IsDirective(first) ? PartIn(first, first) : nullptr;
  if (IsDirective(first) && !part) return {EndOfDirective(first)};
  if (part && part->isOver) return {part->end};
  if (const std::optional<LineEnd> end = EndByOwnRule(first)) return *end;
  Line line{first, FirstOfStatement(first), EndOfHead(first), HoldsAround(first)};
  int depth = BracketsAround(first);
  for (size_t at = part ? part->end : first; at < Count(); at = Next(at)) {
    if (IsOpening(Text(at))) {
      const bool opensBody = depth == 0 && Text(at) == "{" && OpensBody(first, at);
      const Bracket bracket = opensBody ? Bracket::EndsLine : MeetBracket(line, at);
      if (bracket == Bracket::EndsLine) return {at};
      if (bracket == Bracket::IsEntered) {
        ++depth;
        continue;
      }
      at = partner_[at];
    } else if (IsClosing(Text(at)) && depth > 0) {
      --depth;
    }
    const size_t next = Next(at);
    if (next >= Count()) return {at, LacksEndSign(line, at)};
    if (depth > 0) {
      // The end of a round bracket was forgotten. "EXPECT({ f();" goes on.
      const bool isStatement = isTyped_ && Text(at) == ";" && !HasWord(" for try ", Text(first));
      if ((isStatement && Text(BracketAround(first, at)) != "{") || partner_[next] < line.statement) return {at};
    } else if (const Part* const inner = PartIn(next, next); inner && inner->isWithin) {
      at = inner->end;
      if (inner->isOver) return {at};
    } else if (EndsLine(line, at, next)) {
      const bool isPart =  // of a statement: a head, an argument, a call of a chain
          at == line.head || HasWord(" ) ] ", Text(next)) || (line.around == Holds::Links && Text(next) == ".");
      return {at, !isPart && LacksEndSign(line, at)};
    }
  }
  return {Count() - 1};
}

// How many brackets of the statement are still open where the line begins, with the one that it ends: two before
// "}, 10);" behind "f(function () {".
int BraceReader::BracketsAround(size_t first) const {
  if (!IsClosing(Text(first)) || partner_[first] == npos) return 0;
  int brackets = 1;
  for (size_t at = FirstOfStatement(first); at < partner_[first]; at = Next(at)) {
    if (const Part* const part = PartIn(at, at)) at = part->end;
    const bool isOpen = IsOpening(Text(at)) && partner_[at] > partner_[first];
    brackets += isOpen && HoldsValues(at);
    if (!isOpen) at = EndOf(at);
  }
  return brackets;
}

size_t BraceReader::BracketAround(size_t first, size_t at) const {
  int depth = 0;
  while (at-- > first) {
    depth += IsClosing(Text(at));
    if (IsOpening(Text(at)) && depth-- == 0) return at;
  }
  return npos;
}

// Most brackets belong to the line with all that they hold; it ends where a block begins that has lines of its own.
BraceReader::Bracket BraceReader::MeetBracket(Line& line, size_t open) const {
  const bool opensList = Text(open) == "{" && (!HoldsValues(open) || IsEnum(open));
  const bool isPassed = partner_[open] != npos && (partner_[open] == line.head ||  // "if (a.some(function (b) {...}))"
                                                   !BreaksWithin(open) || (!opensList && !HoldsBlock(open)));
  if (isPassed) return Bracket::IsPassed;
  return opensList ? Bracket::EndsLine : Bracket::IsEntered;
}

// Those behind a "}" that ends a block around the source belong to that: "stop(); });". A style sheet has a row for
// each property, whatever is wrong in another one.
void BraceReader::NoteSpareBrackets() {
  if (Is(IsStyleSheetLanguage)) return;
  bool endsBlock = false;
  for (size_t at = 0; at < Count(); ++at) {
    endsBlock = (endsBlock && !BeginsItsLine(at)) || (Text(at) == "}" && partner_[at] == npos);
    if (partner_[at] == at && !endsBlock) spare_.push_back(at);
  }
}

// "for (i = 0; i < f(3)); i++) {" was typed as one line, and stays one for as long as a bracket closes nothing.
bool BraceReader::IsWithinSlip(size_t first, size_t at) const {
  const auto spare = std::ranges::lower_bound(spare_, first);
  return spare != spare_.end() && !IsLastOfLine(at) && !BreaksBetween(std::min(at, *spare), std::max(at, *spare));
}

// Whether the line ends with a token that stands outside its brackets.
bool BraceReader::EndsLine(const Line& line, size_t at, size_t next) const {
  const std::string_view text = Text(at), behind = Text(next);
  const bool isElement = line.around == Holds::Elements;
  const bool lacksOther =  // the "(" of "show 1);" was forgotten
      HasWord(" ) ] ", behind) && partner_[next] == npos && !BeginsItsLine(next) && !HasWord(" ; } ", text);
  const bool endsBlock =
      IsClosing(behind) && !lacksOther && (partner_[next] == npos || partner_[next] < line.statement);
  const bool endsLink = line.around == Holds::Links && text == ")" && behind == ".";
  if (text == ";" && IsWithinSlip(line.first, at)) return false;
  if (text == ";" || endsBlock || endsLink || IsDirective(next)) return true;
  if (at == line.head && !HasWord(" { ; ) ", behind)) return true;
  if (tokens_[next].isHereText) return text == "}" && line.first == at;  // the text that "<<END" announces
  if (isElement && text == ",") return EndsElement(line, at);
  if (!isElement && text == ":" && HasLabels() && EndsLabel(line.first, at)) return true;
  if (text == "}" && line.first == at) return EndsWithBrace(at, next);
  if (!IsLastOfLine(at) || behind == ";") return false;
  if (text == "}" && !HasWord(" , ) ] . ", behind) && EndsWithBody(line.first, at)) return true;
  return behind == "{" ? isElement && !IsInEnum() : EndsWithLine(line, at, next);
}

// "case 1:", "again:", "public slots:", but not "unsigned : 3;".
bool BraceReader::EndsLabel(size_t first, size_t colon) const {
  const std::string_view word = Text(first);
  const size_t next = Next(colon);
  if (HasWord(" case default ", word)) {  // "case 1: {" is one line, unless more follows its "}": "} break;"
    if (Text(next) != "{" || IsLastOfLine(colon)) return true;
    if (isTyped_) return false;
    return partner_[next] == npos || !BreaksWithin(next) || !HasWord(" case default } ", Text(Next(partner_[next])));
  }
  const bool isWidth = IsBuiltinTypeName(word, language_) || IsDigit(Text(next)[0]);
  if (colon == Next(first)) return !IsSign(word) && !isWidth;
  return colon == Next(Next(first)) && IsLastOfLine(colon) && HasWord(" slots Q_SLOTS ", Text(Next(first)));
}

bool BraceReader::EndsElement(const Line& line, size_t comma) const {
  const bool isOfEnum = IsInEnum();
  if (isOfEnum && IsJavaLanguage(language_) && !IsNote(line.first) && !HasWord(" ( { , ; ", Text(Next(line.first))))
    return false;  // "int a, b;" behind the constants
  return isOfEnum || IsLastOfLine(comma);
}

bool BraceReader::EndsWithBrace(size_t at, size_t next) const {
  const std::string_view behind = Text(next);
  const Block* const block = BlockOf(partner_[at]);
  if (HasWord(" ; , ", behind) || (block && block->isDo && behind == "while")) return false;
  if (HasWord(" . ( ) ] -> ?. ", behind)) return IsLastOfLine(at) && !IsValue(at);
  const bool goesOn = Is(IsJavaScriptLanguage) && GoesOn("}", behind) && IsValue(at);  // others begin lines with "%h"
  if (IsLastOfLine(at) && !goesOn) return true;
  const bool isTest = !block && behind == "while";  // of a "do" that stood before this source
  return !isTest && !IsBranchWord(behind, language_) && !EndsType(partner_[at]) && !IsValue(at);
}

// The lines were typed one by one, and a ";" may be missing.
bool BraceReader::EndsTypedLine(const Line& line, size_t at, size_t next) const {
  constexpr std::string_view kGoesOnWith = " implements noexcept permits throws where and or ";
  const std::string_view text = Text(at), behind = Text(next);
  if (GoesOn(text, behind) || IsHeadOfRoutine(line.first, at, next)) return false;
  if (HasWord(" return throw ", text)) {  // whose value has a ";" below it, and begins no statement itself
    return HasWord(" case default return ", behind) || IsBlockWord(behind, language_) || !EndsWithSign(next);
  }
  constexpr std::string_view kOpen = " implements throws typedef typename ";
  if (HasWord(kGoesOnWith, behind) || HasWord(kOpen, text) || HasWord(words_.awaitsValue, text)) return false;
  const bool isCreated = Text(Before(at)) == "new";  // "new Callback" above "(run);"
  return behind != "(" || HasWord(" ) } ", text) || (!isCreated && BeginsWithGroup(next));
}

bool BraceReader::EndsWithSign(size_t at) const {
  if (Text(at) == kNextWord) return false;
  while (Next(at) < Count() && Text(at) != ";" && (!IsLastOfLine(at) || GoesOn(Text(at), Text(Next(at)))))
    at = Next(at);
  return Text(at) == ";";
}

// "(*p).x = 1", "((Foo) a).run()", "(void) f()"
bool BraceReader::BeginsWithGroup(size_t open) const {
  if (partner_[open] == npos || IsLastOfLine(partner_[open])) return false;
  const std::string_view behind = Text(Next(partner_[open]));
  return HasWord(" . -> = ", behind) ||
         (!IsSign(behind) && !HasWord(words_.beforeBody, behind) && !HasWord(words_.behindParameters, behind));
}

bool BraceReader::LacksEndSign(const Line& line, size_t at) const {
  const std::string_view text = Text(at);
  if (line.around == Holds::Elements) {  // the comma between two of them
    size_t next = Next(at);
    while (IsDirective(next)) next = Next(EndOfDirective(next));
    return isTyped_ && !HasWord(" ( [ { , ; ", text) && next < Count() && !IsClosing(Text(next)) &&
           !IsMacroOfEnum(line.first, at);
  }
  if (text == "}")  // "int a[] = {1, 2}", but "if (a) {b();}"
    return isTyped_ && (line.first == at ? EndsType(partner_[at]) : !EndsWithBody(line.first, at));
  if (HasWord(" ; { : , ", text) || at == line.head) return false;
  return (isTyped_ || NeedsNoSignBefore(Next(at))) && !IsMacro(line.first, at) && !IsNote(line.first);
}

// --- Blocks

BraceReader::Holds BraceReader::HoldsAround(size_t first) const {
  const Block* const ended = BlockEndedBy(first);
  size_t at = ended ? size_t(ended - blocks_.data()) : blocks_.size();
  while (at > 0 && blocks_[at - 1].holds > Holds::Links) --at;
  return at == 0 ? Holds::Statements : blocks_[at - 1].holds;
}

// What the line says about the blocks around it and those behind it.
void BraceReader::Follow(SourceLine& line, size_t first, const LineEnd& end) {
  const Part* const part = PartIn(first, end.last);
  if (IsDirective(first) && !part) return FollowDirective(line, first);
  const bool isDivided = part && (part->closes != npos || part->opens != npos);
  line.lacksEndSign = end.lacksEndSign;
  line.isKept = end.isKept || IsDirective(first) || isDivided;
  if (line.isKept) line.text = TextOfLines(source_, line.begin, line.end, language_);
  if (isDivided) return FollowPart(line, first, *part);
  const Holds around = HoldsAround(first);
  line.isElement = around == Holds::Elements || around == Holds::Links;
  line.isChained = end.isChained || (around == Holds::Links && IsClosing(Text(first)));
  line.endsList = line.isElement && Text(end.last) == "," && IsClosing(Text(Next(end.last)));
  if (!end.isChained) return FollowStatement(line, first, end.last);
  line.opensBlock = true;
  blocks_.push_back({Holds::Links, npos, first});
}

void BraceReader::FollowDirective(SourceLine& line, size_t first) {
  const std::string_view word = Text(Next(first));
  const bool isBranch = HasWord(" elif elifdef elifndef else endif ", word);
  const bool isOfOuter = isTyped_ && isBranch && blocks_.empty();  // of one around this text
  const auto open = std::ranges::find(blocks_.rbegin(), blocks_.rend(), Holds::UpToDirective, &Block::holds);
  if (isBranch && open != blocks_.rend()) blocks_.erase(std::prev(open.base()), blocks_.end());
  line.level = isOfOuter ? -1 : Level();
  line.endsBlock = word == "endif";
  line.opensBlock = word.starts_with("if") || (isBranch && word != "endif");
  if (line.opensBlock) blocks_.push_back({Holds::UpToDirective});
}

void BraceReader::FollowPart(SourceLine& line, size_t first, const Part& part) {
  const size_t close = IsClosing(Text(first)) ? first : part.closes;
  if (close != npos) {
    TakeBlock(partner_[close]);
    line.endsBlock = true;
    line.level = Level();
  }
  line.opensBlock = part.opens != npos;
  if (line.opensBlock) blocks_.push_back({Holds::Statements, part.opens, first});
}

void BraceReader::FollowStatement(SourceLine& line, size_t first, size_t last) {
  const Block ended = TakeEnded(line, first);
  const auto list = std::ranges::find(blocks_.rbegin(), blocks_.rend(), Holds::Elements, &Block::holds);
  if (line.isElement && Text(last) == ";" && list != blocks_.rend())
    list->holds = Holds::Statements;  // behind constants
  const bool isMacro = line.isElement ? IsMacroOfEnum(first, last) : IsMacro(first, last) && Text(Next(last)) != "{";
  line.isKept = line.isKept || isMacro;
  const bool isLabel = Text(last) == ":" && !line.isElement && HasLabels();
  if (isLabel || Text(last) == "{") FollowLabel(line, first, last);
  const size_t word = WordOf(first);
  const size_t head = EndOfHead(first);
  const bool isDo = Text(word) == "do", isBranch = Text(word) == "if" || GoesOnWith(Text(word), "if", language_);
  const bool isIf = isBranch && head != npos && head != word;  // "else" alone ends it
  if (IsOpening(Text(last))) {
    line.opensBlock = true;
    const size_t start = std::min(first, ended.first);  // "}).sort((a, b) => {" goes on with what it ends
    blocks_.push_back({HoldsValues(last) ? Holds::Elements : Holds::Statements, last, start, isIf, isDo});
  } else if (head == last && (!line.endsBlock || isBranch)) {  // "} else" above "b();"
    line.opensBlock = true;
    blocks_.push_back({.holds = Holds::OneStatement, .isIf = isIf, .isDo = isDo});
  } else if (!isLabel) {
    EndStatement(last, line.endsBlock ? ended.isIf : isIf);
  }
}

// "case 1:" holds what stands behind it, up to the next one. "public:" holds nothing: its members stand beside it.
void BraceReader::FollowLabel(SourceLine& line, size_t first, size_t last) {
  const bool isCase = HasWord(" case default ", Text(first));
  if (!isCase && !(IsSectionWord(Text(first)) && Text(last) == ":")) return;
  while (IsIn(Holds::OneStatement)) blocks_.pop_back();
  if (IsIn(Holds::UpToLabel)) blocks_.pop_back();
  line.level = Level();
  line.opensBlock = isCase;
  if (isCase && Text(last) == ":") blocks_.push_back({Holds::UpToLabel});
}

// The block that the bracket ends; those that no sign ends are over with it.
BraceReader::Block BraceReader::TakeBlock(size_t open) {
  const auto isIt = [&](const Block& block) { return open == npos ? block.open != npos : block.open == open; };
  const auto block = std::find_if(blocks_.rbegin(), blocks_.rend(), isIt);
  if (block == blocks_.rend()) return {};
  const Block taken = *block;
  blocks_.erase(std::prev(block.base()), blocks_.end());
  return taken;
}

// The block that the line ends: with a bracket, or with the "while" behind the one statement of a "do".
BraceReader::Block BraceReader::TakeEnded(SourceLine& line, size_t first) {
  const bool endsDo = Text(first) == "while" && IsIn(Holds::OneStatement) && blocks_.back().isDo;
  line.endsBlock = endsDo || IsClosing(Text(first));
  if (!line.endsBlock) return {};
  const bool isOutside = !endsDo && std::ranges::all_of(blocks_, [](const Block& block) { return block.open == npos; });
  const Block ended = endsDo ? blocks_.back() : TakeBlock(partner_[first]);
  if (endsDo) blocks_.pop_back();
  line.level = isOutside ? -1 : Level();
  return ended;
}

// A statement ends the heads without braces that it belongs to, up to the one that goes on. It is over behind the last
// call of its chain.
void BraceReader::EndStatement(size_t last, bool isIf) {
  const std::string_view next = Text(Next(last));
  const bool hasElse = GoesOnWith(next, "if", language_);
  if (IsIn(Holds::Links) && next != ".") blocks_.pop_back(), isIf = false;
  while (IsIn(Holds::OneStatement) && !(hasElse && isIf)) {
    if (blocks_.back().isDo && next == "while") return;
    isIf = blocks_.back().isIf;
    blocks_.pop_back();
  }
}

// --- Layout

// A table, or a long chain of steps, is one statement, and more than a row can show.
void BraceReader::KeepLayout(SourceLine& line) const {
  constexpr size_t kLong = 200;
  if (line.text.size() <= kLong || Contains(line.text, "\n")) return;
  const std::string_view whole = source_.substr(line.begin, line.end - line.begin);
  const bool isTable = whole.find('\n', whole.find('{')) != npos;
  const auto isStep = [](std::string_view each) { return TrimLeft(each).starts_with("->"); };  // below "$this"
  const bool hasSteps = Is(IsPerlLanguage | IsPhpLanguage) && std::ranges::any_of(Lines(whole), isStep);
  if (isTable || hasSteps) line.text = TextOfLines(source_, line.begin, line.end, language_);
}

const LineSplitter SplitAtBraces = SplitBy<BraceReader>;
