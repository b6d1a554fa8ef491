#include "entry/lines/source_text.h"

#include <utility>

#include "base/keywords.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/query_words.h"
#include "base/same_source.h"
#include "base/words.h"
#include "entry/lines/python_lines.h"
#include "entry/words/text_form.h"
#include "outline/node_kinds.h"

// --- Lines

void SourceText::StandsIn(std::string heads) {
  around_ = std::move(heads);
  const std::vector<SourceLine> lines = SplitIntoLines(around_ + NextStatement(), language_, true);
  levelAround_ = lines.back().level;
  levelOfHead_ = lines.size() > 1 ? lines[lines.size() - 2].level : 0;
  if (lines.back().begin < around_.size()) around_.clear(), levelAround_ = 0;  // it goes on with the last of them
}

// The lines of a source, each with the sign that nobody wrote behind it.
std::vector<SourceLine> SourceText::LinesOf(std::string_view source) {
  std::vector<SourceLine> lines = SplitIntoLines(around_ + std::string(source), language_, isTyped_);
  const auto first = std::ranges::find_if(lines, [&](const SourceLine& line) { return line.end > around_.size(); });
  // "}).map(b => {" makes two lines of the head "all.filter(a => {".
  const bool isBehind = first != lines.begin() && first != lines.end() && first->begin >= around_.size();
  const int around = levelAround_ + (isBehind ? std::prev(first)->level - levelOfHead_ : 0);
  lines.erase(lines.begin(), first);
  endAround_ = npos;
  for (SourceLine& line : lines) {
    line.begin -= std::min(line.begin, around_.size());
    line.end -= around_.size();
    const bool endsElement = IsMarkupLanguage(language_) && line.isKept && line.begin >= lastLine_;
    const bool isPage = language_ == kPHP2 && line.text.starts_with("?>") && line.begin > lastLine_;  // "} ?>"
    const bool endsAround = line.level < around + int(isPage) || endsElement;
    if (endsAround && line.end > lastLine_ && !line.text.starts_with(kNextWord))
      endAround_ = std::min(endAround_, std::max(line.begin, lastLine_) - lastLine_);
    line.level = std::max(line.level - around, 0);
    if (line.isElement && line.text.ends_with(';')) line.lacksEndSign = false;  // a statement among the columns
    if (!line.lacksEndSign) continue;
    line.text = WithEndSign(line.text, LanguageOf(line), EndSignOf(line, line.text));
  }
  return lines;
}

// The sign that a line ends with where nobody wrote one. "show" alone does nothing in languages whose calls have
// brackets: whoever types it means the call.
std::string_view SourceText::EndSignOf(const SourceLine& line, std::string_view statement) const {
  const int language = LanguageOf(line);
  // Of a chain of calls: ".then(show)", or the "})" behind ".then(a => {".
  const bool isLink = line.isChained || (statement.starts_with('.') && !statement.starts_with("..."));
  if (line.isElement && !isLink) return ",";
  const bool isWord =
      IsModifier(statement, language) || (IsCSharpLanguage(language) && IsAccessorWord(statement, language));
  const bool isName = !Contains(statement, " ") && !isWord && FormOf(statement, language) == TypedForm::Name;
  // "setup" alone is a text to Perl, where it knows no such function.
  const bool isOwnOfPerl = IsPerlLanguage(language) && isName && !IsDigit(statement[0]) &&
                           std::ranges::all_of(statement, IsPartOfName) && !IsPerlBuiltinName(statement) &&
                           !IsKeyword(statement, language);
  const bool lacksBrackets =
      isTyped_ && (isOwnOfPerl || (HasBraces(language) && (isName || NamesRoutine(statement, language))));
  return lacksBrackets ? "();" : ";";
}

bool SourceText::GoesOnPiece(size_t line) const {
  const std::string_view text = lines_[line].text, word = text.substr(0, text.find_first_of(" (:{"));
  return lines_[line].endsBlock || HasWord(" #elif #elifdef #elifndef #else #endif ", word) ||
         kContinuations(ClassifyKeyword(word, LanguageOf(lines_[line])));
}

size_t SourceText::EndOfPiece(size_t begin, size_t end) const {
  const int level = lines_[begin].level;
  size_t next = begin + 1;
  while (next < end && (lines_[next].level > level || (lines_[next].level == level && GoesOnPiece(next)))) ++next;
  return next;
}

size_t SourceText::HeadOf(size_t line) const {
  for (size_t at = line; at-- > 0 && lines_[at].level >= lines_[line].level;) {
    if (lines_[at].level != lines_[line].level) continue;
    if (lines_[at].opensBlock) return at;
    if (lines_[at].endsBlock && lines_[line].endsBlock) return npos;  // one "}" too many
  }
  return npos;
}

bool SourceText::HoldsOneStatement(size_t line) const {
  const int language = LanguageOf(lines_[line]);
  return lines_[line].opensBlock && AllowsSingleStatement(language) &&
         AwaitsStatement(TokensOf(lines_[line].text, language).code, language);
}

std::string SourceText::SourceOf(size_t begin, size_t end) const {
  std::string text;
  size_t from = lines_[begin].begin;
  for (size_t at = begin; at < end; ++at) {
    const SourceLine& line = lines_[at];
    const std::string typed = WithSignsInside(source_.substr(line.begin, line.end - line.begin), LanguageOf(line));
    if (!line.lacksEndSign && typed.size() == line.end - line.begin) continue;
    text.append(source_, from, line.begin - from);
    text += WithEndSign(typed, LanguageOf(line), line.lacksEndSign ? EndSignOf(line, typed) : "");
    from = line.end;
  }
  return text.append(source_, from, lines_[end - 1].end - from);
}

// Lines that were typed one by one are indented as they would be in a file.
std::string SourceText::TextOfPiece(size_t begin, size_t end) const {
  // "{ print <<END }" above its text can't be laid out.
  const bool hasTextBehind = EndsBeforeHereText(language_) &&
                             std::any_of(lines_.begin() + long(begin), lines_.begin() + long(end),
                                         [](const auto& line) { return line.endsBlock && Contains(line.text, "\n"); });
  if (!isTyped_ || hasTextBehind || IsPythonLanguage(language_) || IsMarkupLanguage(language_)) {
    const size_t first = lines_[begin].begin, start = source_.rfind('\n', first) + 1;
    if (IsXmlLanguage(language_) && lines_[begin].text.starts_with('<'))
      return SourceOf(begin, end);  // with its blanks
    const std::string text = source_.substr(start, first - start) + SourceOf(begin, end);
    return TextOfLines(text, first - start, text.size(), LanguageOf(lines_[begin]));
  }
  std::string text;
  for (size_t at = begin; at < end; ++at) {
    if (at > begin) text += "\n" + Repeat("    ", size_t(lines_[at].level - lines_[begin].level));
    text += SourceOf(at, at + 1);
  }
  return text;
}

// --- A piece of a program

bool SourceText::StaysOpen() const {
  if (IsPythonLanguage(language_)) return lines_.back().opensBlock;  // where a block can end with any line
  return isWithin_ || nextLevel_ > 0;
}

bool EndsCodeOfPage(std::string_view source) {
  return std::ranges::any_of(Lines(source), [](std::string_view line) {
    const auto begins = [&](std::string_view end) { return StartsWithNoCase(TrimLeft(line), end); };
    return begins("?>") || begins("%>") || begins("</style>") || begins("</script>");
  });
}

bool SourceText::EndsAround() const {
  if (!IsMarkupLanguage(language_) && EndsCodeOfPage(source_)) return true;
  if (!MatchesBrackets(TokensOf(source_, language_).code)) return true;  // "name text);", "f(a; }"
  for (size_t at = 0; at < Count(); ++at) {
    if (lines_[at].level == 0 && GoesOnPiece(at) && HeadOf(at) == npos) return true;
  }
  return std::ranges::any_of(SplitIntoLines(source_, language_, true),
                             [](const SourceLine& line) { return line.level < 0; });
}

// --- The next line

bool SourceText::IsWithinText() const { return isWithin_ && TokensOf(source_, language_).isOpen; }

bool SourceText::IsWithinBrackets() const {
  return IsWithinText() || (isWithin_ && !OpenBrackets(TokensOf(source_, language_).code).empty());
}

size_t SourceText::HeadOfNext() const {
  size_t behind = nextLevel_ > 0 ? lines_.size() : 0;
  while (behind > 0 && !(lines_[behind - 1].opensBlock && lines_[behind - 1].level == nextLevel_ - 1)) --behind;
  return behind == 0 ? npos : behind - 1;
}

// It is put behind all that was typed, to see where the next one will stand.
std::string SourceText::NextStatement() const {
  if (IsStyleSheetLanguage(nextLanguage_)) return std::string(kNextWord) + ": 0;";
  return std::string(kNextWord) + ((HasNoEndSign | IsMarkupLanguage)(nextLanguage_) ? "" : ";");
}

bool SourceText::EndsListWithComma() {
  SourceLine& last = lines_.back();
  const std::vector<std::string> code = TokensOf(last.text, language_).code;
  last.endsList = last.isElement && !last.lacksEndSign && !code.empty() && code.back() == ",";
  return last.endsList;
}

// --- A text that grows

// The last line is no whole statement yet, and its row shows it as it stands. A query may end with each of its lines.
void SourceText::KeepUnfinished(SourceLine& line) const {
  const SourceTokens tokens = TokensOf(line.text, language_);
  if (language_ == kSQL && !tokens.isOpen && OpenBrackets(tokens.code).empty() && !IsOpenQuery(line.text)) {
    line.lacksEndSign = true;
    line.text = WithEndSign(line.text, language_, EndSignOf(line, line.text));
    return;
  }
  line.end = source_.size();
  line.text = TextOfLines(source_, line.begin, line.end, LanguageOf(line));
  line.lacksEndSign = false;
  line.isKept = true;
}

void SourceText::Split(std::string_view source) {
  const auto split = [&](int language) {
    nextLanguage_ = language;
    source_ = std::string(source) + "\n" + indentation_ + NextStatement();
    lines_ = LinesOf(source_);
  };
  split(language_);
  if (const int script = lines_.back().language; script != kNone) split(script);
  source_.resize(source.size());
  isWithin_ = !lines_.back().text.starts_with(kNextWord);
  nextLevel_ = lines_.back().level;
  if (!isWithin_) return lines_.pop_back();
  const size_t statement = lines_.back().begin;
  lines_ = LinesOf(source_);
  if (!lines_.empty() && IsMarkupLanguage(LanguageOf(lines_.back()))) return;  // a text may always go on
  size_t count = lines_.size();
  while (count > 1 && lines_[count - 1].begin > statement) --count;
  // A remark below "f(a," belongs to it. That below "SELECT a" may stand behind the query.
  if (language_ != kSQL) lines_.resize(count);
  if (count > 0) KeepUnfinished(lines_[count - 1]);
}

void SourceText::Read(std::string_view source) {
  source_ = WithPlainBlanks(std::string(source), language_);
  lines_ = LinesOf(source_);
}

void SourceText::Append(std::string_view line) {
  std::string before = source_;
  if (TakesBrace(line)) before.erase(LastOfCode(before, language_).begin, 1);  // written for this one
  mayGetBrace_ = false;
  isTyped_ = true;
  const std::string added =
      before.empty() ? TextOfLines(line, std::min(line.find_first_not_of(" \t\n"), line.size()), line.size(), language_)
                     : (IsWithinText() ? "" : indentation_) + std::string(line);
  const std::string source = WithPlainBlanks(before.empty() ? added : before + "\n" + added, language_);
  lastLine_ = source.size() - added.size();
  if (IsPythonLanguage(language_)) indentation_ = BlanksBehind(source, language_);
  Split(source);
  if (lines_.empty()) lines_.push_back({.text = std::string(line), .end = line.size(), .isKept = true});
}
