#include "base/source_scanner.h"

#include <algorithm>
#include <utility>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "base/words.h"

namespace {

constexpr size_t npos = std::string_view::npos;

// Longer ones first.
constexpr std::string_view kOperators[] = {
    ">>>=", "<<=", ">>=", ">>>", "===", "!==", "<=>",  "**=", "//=", "&&=", "||=", "\?\?=", "...", "->*", "::", "->",
    "=>",   "++",  "--",  "+=",  "-=",  "*=",  "/=",   "%=",  "&=",  "|=",  "^=",  ".=",    "==",  "!=",  "<=", ">=",
    "&&",   "||",  "<<",  ">>",  "**",  "//",  "\?\?", "?.",  "..",  "=~",  "!~",  ":=",    "##",  "~=",  "&.", "@="};

char ClosingOf(char open) {
  constexpr std::string_view kPairs = "()[]{}<>";
  const size_t at = kPairs.find(open);
  return at != npos && at % 2 == 0 ? kPairs[at + 1] : open;
}

class Scanner {
 public:
  Scanner(std::string_view source, int language) : source_(source), language_(language) {}

  std::vector<SourceToken> Run() {
    tokens_.reserve(source_.size() / 3);  // those of a long source take time to copy
    while (at_ < source_.size()) Take();
    if ((!hereTexts_.empty() || missesEnd_) && !tokens_.empty()) tokens_.back().isOpen = true;
    return std::move(tokens_);
  }

 private:
  bool Is(LanguageSet languages) const { return languages(language_); }
  std::string_view Rest() const { return source_.substr(at_); }
  char At(size_t at) const { return at < source_.size() ? source_[at] : '\0'; }
  bool StartsLine() const { return at_ == 0 || source_[at_ - 1] == '\n'; }
  std::string_view Last() const {
    const auto last = std::find_if(tokens_.rbegin(), tokens_.rend(), [](const auto& each) { return !each.isComment; });
    return last == tokens_.rend() ? "" : source_.substr(last->begin, last->end - last->begin);
  }
  // Behind the source's end: something is missing there.
  void Add(size_t end, bool isComment = false) {
    const bool isOpen = end > source_.size();
    end = std::min(std::max(end, at_ + 1), source_.size());
    tokens_.push_back({.begin = at_, .end = end, .isComment = isComment, .isOpen = isOpen});
    at_ = end;
  }
  size_t Behind(std::string_view mark, size_t from) const {
    const size_t at = source_.find(mark, from);
    return at == npos ? npos : at + mark.size();
  }
  bool EndsLine(size_t at) const {
    const std::string_view rest = source_.substr(std::min(at, source_.size()));
    return rest.starts_with('\n') || rest.starts_with("\r\n");
  }
  size_t EndOfLine(size_t from) const { return std::min(source_.find('\n', from), source_.size()); }

  bool TakeComment() {
    const std::string_view rest = Rest();
    if (Is(HasBlockComments) && rest.starts_with("/*")) {
      const bool isRun = language_ == kSQL && rest.starts_with("/*!");  // by servers that know it
      return Add(Behind("*/", at_ + 2), !isRun), true;
    }
    if (Is(IsMarkupLanguage) && rest.starts_with("<!--")) return Add(Behind("-->", at_ + 4), true), true;
    if (Is(IsXmlLanguage) && rest.starts_with("<![CDATA[")) return Add(Behind("]]>", at_)), true;  // letter by letter
    if (Is(IsPascalLanguage) && rest.starts_with("(*")) return Add(Behind("*)", at_ + 2), true), true;
    if (Is(IsPascalLanguage) && rest[0] == '{' && !rest.starts_with("{$")) return Add(Behind("}", at_), true), true;
    if (StartsLine()) {
      if (Is(IsPerlLanguage) && rest[0] == '=' && IsPartOfName(At(at_ + 1))) return TakeDocumentation("\n=cut"), true;
      if (Is(IsRubyLanguage) && rest.starts_with("=begin")) return TakeDocumentation("\n=end"), true;
    }
    const char before = at_ > 0 ? source_[at_ - 1] : ' ';
    const bool isHash = Is(HasHashComments) && rest[0] == '#' && !(Is(IsPerlLanguage) && before == '$') &&
                        !(Is(IsPhpLanguage) && rest.starts_with("#["));
    const bool isComment = isHash || (Is(HasSlashComments) && rest.starts_with("//")) ||
                           (IsBasicLanguage(language_) && (rest[0] == '\'' || IsRemark())) ||
                           (language_ == kSQL && rest.starts_with("--")) || (language_ == kLisp && rest[0] == ';');
    if (!isComment) return false;
    size_t end = EndOfLine(at_);
    if (Is(IsPhpLanguage)) end = std::min(end, source_.find("?>", at_));
    return Add(end, true), true;
  }
  void TakeDocumentation(std::string_view end) {
    const size_t last = Rest().starts_with(end.substr(1)) ? at_ : Behind(end, at_);
    Add(last == npos ? npos : EndOfLine(last), true);
  }
  bool IsRemark() const {
    const size_t before = source_.substr(0, at_).find_last_not_of(" \t");
    return StartsWithNoCase(Rest(), "rem ") && (before == npos || source_[before] == '\n' || source_[before] == ':');
  }

  // Behind a value a slash divides.
  bool BeginsPattern() const {
    const std::string_view last = Last();
    if (last.empty()) return true;
    constexpr std::string_view kBefore = " and case grep in not or return split typeof ";
    if (IsPartOfName(last.back()))
      return HasWord(kBefore, last) || IsBlockWord(last, language_) || (Is(IsRubyLanguage) && StandsApart());
    return !Contains(")]}\"'`/", last.substr(last.size() - 1)) && !last.starts_with('/');
  }
  // "split /a/", but not "a / b".
  bool StandsApart() const { return (At(at_ - 1) == ' ' || StartsLine()) && At(at_ + 1) != ' ' && At(at_ + 1) != '='; }

  // "\% h" is no "\%h": what names a variable stands close to it. "$a % $b" has an operator.
  bool TakeLoneSigil() {
    const char c = source_[at_];
    const bool isSigil = (Is(IsPerlLanguage) && Contains("$@%&", {&c, 1})) || (Is(IsRubyLanguage) && c == '@');
    if (!isSigil || At(at_ + 1) != ' ') return false;
    if (c == '%' || c == '&') {
      const std::string_view last = Last();
      const bool isFunction = !last.empty() && last[0] >= 'a' && last[0] <= 'z' && !Contains("$@%&>}", BeforeLast());
      const bool isBehindValue =
          !last.empty() && (IsPartOfName(last.back()) || Contains(")]}\"'", last.substr(last.size() - 1)));
      if (isBehindValue && !isFunction) return false;
    }
    return Add(at_ + 2), true;
  }
  // The character before the last token of the code.
  std::string_view BeforeLast() const {
    const std::string_view last = Last();
    return last.empty() || last.data() == source_.data() ? " " : std::string_view(last.data() - 1, 1);
  }
  // "?%", a character
  bool TakeCharacter() {
    const char next = At(at_ + 1);
    if (!Is(IsRubyLanguage) || source_[at_] != '?' || Contains(" \t\r\n", {&next, 1}) || next == '\0') return false;
    const size_t end = at_ + (next == '\\' ? 3 : 2);
    return !IsPartOfName(At(end)) && BeginsPattern() && (Add(end), true);
  }

  // The place behind a quoted text, or nothing when its line ends first.
  size_t EndOfQuoted(size_t at, char open, char close, bool mayBreak) const {
    const bool hasHoles = (Is(IsRubyLanguage) && close != '\'') || (close == '`' && Is(IsJavaScriptLanguage));
    int depth = 0;
    bool inClass = false;
    for (; at < source_.size(); ++at) {
      const char c = source_[at];
      if (c == '\n' && !mayBreak) return npos;
      if (c == '\\' && !IsBasicLanguage(language_) && language_ != kSQL) {
        ++at;
      } else if (hasHoles && (c == '#' || c == '$') && At(at + 1) == '{') {  // "#{a["b"]}"
        at = EndOfHole(at + 2) - 1;
      } else if (close == '/' && Is(IsJavaScriptLanguage) && (c == '[' || c == ']')) {
        inClass = c == '[';
      } else if (c == close && !inClass && depth-- == 0) {
        return at + 1;
      } else if (c == open && open != close) {
        ++depth;
      }
    }
    return npos;
  }
  // "$]", "$'"
  bool IsVariableOfSign(size_t at) const {
    return (IsPerlLanguage | IsRubyLanguage)(language_) && source_[at] == '$' && at + 1 < source_.size() &&
           Contains("];,\"'/\\&!?*@.+|`~", source_.substr(at + 1, 1));
  }
  size_t EndOfHole(size_t at) const {
    for (int depth = 0; at < source_.size(); ++at) {
      const char c = source_[at];
      if (IsVariableOfSign(at)) {
        ++at;
      } else if (c == '"' || c == '\'' || c == '`') {
        const size_t end = EndOfQuoted(at + 1, c, c, true);
        if (end == npos) return source_.size();
        at = end - 1;
      } else if (c == '{') {
        ++depth;
      } else if (c == '}' && depth-- == 0) {
        return at + 1;
      }
    }
    return source_.size();
  }

  bool TakeQuoted() {
    const char c = source_[at_];
    for (const std::string_view quotes : {"\"\"\"", "'''"}) {
      if (Is(HasTripleQuotes) && Rest().starts_with(quotes)) {
        size_t end = at_ + 3;
        while (end < source_.size() && !source_.substr(end).starts_with(quotes)) end += source_[end] == '\\' ? 2 : 1;
        return Add(end + 3), true;
      }
    }
    if (c == '"' && Last() == "R" && At(at_ - 1) == 'R' && Is(IsCppLanguage)) {  // R"x(...)x"
      const size_t open = source_.find('(', at_);
      if (open != npos)
        return Add(Behind(")" + std::string(source_.substr(at_ + 1, open - at_ - 1)) + "\"", open)), true;
    }
    if (c == '"' && language_ == kCS && at_ > 0 && (At(at_ - 1) == '@' || Last() == "@")) {  // @"C:\"
      size_t end = at_ + 1;
      while (end < source_.size() && (source_[end] != '"' || At(end + 1) == '"')) end += source_[end] == '"' ? 2 : 1;
      return Add(end + 1), true;
    }
    const bool isText = Is(IsMarkupLanguage) && !Is(IsPhpLanguage) && !inTag_ && !inCode_;  // "don't"
    const bool isQuote = (c == '"' || (c == '\'' && language_ != kLisp) || (c == '`' && Is(HasBackQuotes))) && !isText;
    const bool isPattern = c == '/' && Is(HasPatterns) && BeginsPattern();
    if (!isQuote && !isPattern) return false;
    const auto endsLine = [&] { return Trim(source_.substr(at_ + 1, EndOfLine(at_) - at_ - 1)).empty(); };
    const bool isLongPattern =
        isPattern && Is(IsPerlLanguage | IsRubyLanguage) && endsLine();  // "=~ /" and its pattern
    const bool mayBreak = isLongPattern || (isQuote && (Is(HasLongTexts) || Is(IsMarkupLanguage) || c == '`'));
    const bool isValue = Is(IsMarkupLanguage) && inTag_ && !inCode_;
    size_t end = isValue ? BehindQuoted(tags_, at_) : EndOfQuoted(at_ + 1, c, c, mayBreak);
    if (isPattern && end == npos && !mayBreak && Is(IsPerlLanguage | IsRubyLanguage) &&
        HasWord(" = ( , =~ !~ ", Last())) {
      return Add(EndOfQuoted(at_ + 1, c, c, true)), true;  // no slash divides there
    }
    if (end == npos && !mayBreak) return false;  // a sign like any other
    if (isPattern && end != npos) {
      while (IsPartOfName(At(end))) ++end;  // "/a/gi"
    }
    if (end != npos && Is(IsRubyLanguage)) {  // "#{<<END}"
      const std::string_view text = source_.substr(0, end);
      for (size_t at = text.find("#{<<", at_); at != npos; at = text.find("#{<<", at + 1)) NoteHereText(at + 2);
    }
    return Add(end), true;
  }

  // r"\d", which is no name before a text
  bool TakePrefixedText(size_t end) {
    const size_t begin = at_;
    const bool isPrefix = end - begin < 3 && source_.substr(begin, end - begin).find_first_not_of("bruBRU") == npos;
    if (!isPrefix || !Contains("\"'", source_.substr(end, 1)) || end == source_.size()) return false;
    at_ = end;
    if (TakeQuoted()) return tokens_.back().begin = begin, true;
    return at_ = begin, false;
  }

  // "qw(a b)", "s/a b/c/g", "%w[a b]"
  bool TakeQuotedByWord(size_t end) {
    const std::string_view word = source_.substr(at_, end - at_);
    const std::string_view last = Last();
    if (last == "->" || last == "$" || last == "@" || last == "%" || last == "&" || last == "sub" || last == "{") {
      if (last != "{" || At(end) == '}') return false;
    }
    const bool asksFile = last == "-" && word == "s" && source_[at_ - 1] == '-';  // "-s $file"
    if (asksFile || !HasWord(" m q qq qr qw qx s tr y ", word)) return false;
    size_t open = end;
    while (At(open) == ' ') ++open;
    const char mark = At(open);
    if (mark == '\0' || IsPartOfName(mark) || Contains(" \t\r\n;)", {&mark, 1}) ||
        (mark == ',' && (open > end || !HasWord(" m s tr y ", word))) ||
        (mark == '=' && At(open + 1) != '~' && open > end) || source_.substr(open).starts_with("=>") ||
        (mark == '#' && open > end)) {
      return false;
    }
    const bool isBracket = Contains("([{", {&mark, 1});  // "s {" goes on with the next line
    size_t close = EndOfQuoted(open + 1, mark, ClosingOf(mark), true);
    if (close == npos) {
      const bool endsLine = Trim(source_.substr(open + 1, EndOfLine(open) - open - 1)).empty();
      const bool isWord = HasWord(" qq qw ", word) && open == end;  // which names nothing
      const bool isQuote = isBracket || isWord || (word == "q" && Contains("|!/", {&mark, 1}));
      return isQuote && (endsLine || isWord || (isBracket && open == end)) && (Add(npos), true);
    }
    if (HasWord(" s tr y ", word)) {
      if (ClosingOf(mark) != mark) {
        while (Contains(" \t\r\n", source_.substr(close, 1)) && close < source_.size()) ++close;
        if (close >= source_.size()) return Add(npos), true;  // "s{a}" above "{b}"
        close = EndOfQuoted(close + 1, At(close), ClosingOf(At(close)), true);
        if (close == npos) return Add(npos), true;
      } else {
        close = EndOfQuoted(close, mark, mark, true);
      }
      if (close == npos) return false;
    }
    if (!HasWord(" q qq qw qx ", word)) {
      while (IsPartOfName(At(close))) ++close;
    }
    return Add(close), true;
  }
  // "$line x= 3"
  bool RepeatsInPlace(size_t end) const {
    return source_.substr(at_, end - at_) == "x" && At(end) == '=' && !Contains("=~>", source_.substr(end + 1, 1)) &&
           at_ > 0 && Contains(" )]}", source_.substr(at_ - 1, 1));
  }
  bool TakePercentText() {
    if (!Is(IsRubyLanguage) || source_[at_] != '%') return false;
    size_t open = at_ + 1;
    const bool hasLetter = Contains("qQwWiIrx", source_.substr(open, 1)) && open < source_.size();
    open += hasLetter;
    const std::string_view last = Last();
    const bool isBehindValue =
        !last.empty() && (IsPartOfName(last.back()) || Contains(")]}\"'", last.substr(last.size() - 1)));
    if (!Contains(hasLetter ? "([{<|!/\"'%:" : "([{<|!/", source_.substr(open, 1)) || open >= source_.size() ||
        (isBehindValue && !StandsApart()))
      return false;
    const size_t end = EndOfQuoted(open + 1, source_[open], ClosingOf(source_[open]), true);
    const std::string_view line = source_.substr(open + 1, EndOfLine(open) - open - 1);
    const bool goesOn = hasLetter && line.find(ClosingOf(source_[open])) == npos;
    return (end != npos || goesOn) && (Add(end), true);
  }

  struct HereText {
    std::string name;
    size_t place = 0;       // of its "<<"
    bool isQuoted = false;  // its name may be anything, and stands alone in the last line
  };
  // "<<END" at this place: the lines behind this one are a text.
  void NoteHereText(size_t place) {
    const bool isPhp = Is(IsPhpLanguage);
    size_t at = place + (isPhp ? 3 : 2);
    if (!Is(HasHereTexts) || !source_.substr(place).starts_with(isPhp ? "<<<" : "<<")) return;
    const size_t word = source_.find_first_not_of(' ', at);
    const bool standsApart = Is(IsPerlLanguage) && (At(word) == '"' || At(word) == '\'');  // "<< 'END'"
    if ((isPhp || standsApart) && word != npos) at = word;
    if (!isPhp && (At(at) == '~' || At(at) == '-')) ++at;
    const char quote = Contains("\"'`", source_.substr(at, 1)) ? At(at) : '\0';
    if (quote) {
      const size_t close = source_.find(quote, at + 1);
      const bool isClosed = close != npos && close > at + 1 && close < EndOfLine(at);
      if (isClosed) hereTexts_.push_back({std::string(source_.substr(at + 1, close - at - 1)), place, true});
      return;
    }
    size_t end = at;
    while (IsPartOfName(At(end))) ++end;
    const bool isName = end > at && !IsDigit(source_[at]);
    const bool isUpper = isPhp || (At(at) >= 'A' && At(at) <= 'Z') || At(at) == '_' || (At(at) & 0x80);
    // "list <<Item" adds to a list.
    const bool isShift = !isPhp && At(at - 1) == '<' && At(place - 1) != ' ' && At(place - 1) != '(';
    if (isName && isUpper && !isShift) hereTexts_.push_back({std::string(source_.substr(at, end - at)), place});
  }
  // "format STDOUT =": up to a line with nothing but "."
  void NoteFormat(size_t end) {
    if (source_.substr(at_, end - at_) != "format") return;
    const std::string_view behind = Trim(source_.substr(end, EndOfLine(end) - end));
    const std::string_view name = TrimRight(behind.substr(0, behind.find('=')));
    const size_t line = source_.rfind('\n', at_) + 1;
    const bool startsLine = Trim(source_.substr(line, at_ - line)).empty();
    if (startsLine && behind.ends_with('=') && std::ranges::all_of(name, IsPartOfName))
      hereTexts_.push_back({".", at_});
  }
  // "copy people from stdin;": up to a line with "\."
  void NoteCopiedRows(size_t end) {
    if (EqualsNoCase(source_.substr(at_, end - at_), "stdin") && EqualsNoCase(Last(), "from"))
      hereTexts_.push_back({"\\.", at_});
  }
  bool EndsHereText(const HereText& text, size_t line) const {
    const std::string_view whole = source_.substr(line, EndOfLine(line) - line), trimmed = TrimLeft(whole);
    if (text.name == ".") return TrimRight(whole) == text.name;
    if (text.name.starts_with(' ')) return TrimRight(whole) == text.name;
    if (!trimmed.starts_with(text.name)) return false;
    const std::string_view behind = trimmed.substr(text.name.size());
    return text.isQuoted && !Is(IsPhpLanguage) ? Trim(behind).empty() || Contains(");,", behind.substr(0, 1))
                                               : behind.empty() || !IsPartOfName(behind[0]);
  }
  void TakeHereTexts() {
    for (const HereText& text : std::exchange(hereTexts_, {})) {
      size_t line = at_;
      while (line < source_.size() && !EndsHereText(text, line)) line = EndOfLine(line) + 1;
      if (line >= source_.size()) {  // it was something else, or its lines are still to come
        missesEnd_ = true;
        const auto begin = std::find_if(tokens_.rbegin(), tokens_.rend(),
                                        [&](const SourceToken& token) { return token.begin <= text.place; });
        if (begin != tokens_.rend()) begin->isOpen = true;
        return;
      }
      const size_t end = source_.find(text.name, line) + text.name.size();
      if (end <= at_) continue;
      Add(end);
      tokens_.back().isHereText = true;
    }
  }

  // What a script of a page holds is no markup: "a < b" begins no tag.
  bool TakeScript() {
    const std::string_view tag = source_.substr(tag_, at_ - tag_);
    const bool isHtml = Is(IsMarkupLanguage) && !Is(IsXmlLanguage | IsPhpLanguage);
    if (!isHtml || inTag_ || !StartsWithNoCase(tag, "<script") || !tag.ends_with('>')) return false;
    const size_t end = FindNoCase(source_, "</script", at_);
    if (end == npos) return false;
    const std::string_view code = CodeOfScript(source_.substr(at_, end - at_));
    const auto first = static_cast<size_t>(code.data() - source_.data());
    for (const SourceToken& token : ScanSource(code, kJavaScript2)) {
      tokens_.push_back({.begin = token.begin + first, .end = token.end + first, .isComment = token.isComment});
    }
    tag_ = at_ = end;
    return true;
  }

  // Code within a tag doesn't end it: "<p <?= $a > 1 ?> id="b">".
  void NoteTag() {
    const char c = source_[at_];
    if (c == '<') tag_ = at_;
    if (c == '<') (At(at_ + 1) == '?' || At(at_ + 1) == '%' ? inCode_ : inTag_) = true;
    if (c != '>') return;
    const bool endsCode = inCode_ && at_ > 0 && (At(at_ - 1) == '?' || At(at_ - 1) == '%');
    if (endsCode || !inCode_) (inCode_ ? inCode_ : inTag_) = false;
  }

  // "empty?", "x=" where a method is defined or named so, "puts [1]", which calls where "puts[1]" looks into something,
  // and "f (a)", whose list is one value
  size_t EndOfRubyName(size_t end) const {
    constexpr std::string_view kWords = " and do end not or return then ";
    const char next = At(end), behind = At(end + 1);
    if (next == '?' || (next == '!' && behind != '=')) {
      return end + (source_.substr(end + 1).starts_with(" (") ? 2 : 1);  // "defined? (a)", whose list is one value
    }
    const std::string_view line = source_.substr(0, at_).substr(source_.substr(0, at_).rfind('\n') + 1);
    const bool isDefined = TrimLeft(line).starts_with("def ") && !Contains(line, "(") && !Contains(line, "=");
    if (next == '=' && (behind == '(' || behind == ' ' || IsPartOfName(behind)) && isDefined) return end + 1;
    const bool isSymbol = at_ > 1 && source_[at_ - 1] == ':' && Contains(" ([,", source_.substr(at_ - 2, 1));
    const bool isNamed = isSymbol || TrimLeft(line).starts_with("alias ");
    if (next == '=' && isNamed && !Contains("=~>", {&behind, 1})) return end + 1;
    // "f -1" and "f /a/" call too, while "f - 1" and "f / a" don't.
    size_t value = end;
    while (At(value) == ' ') ++value;
    const char begin = At(value), first = At(value + 1);
    const bool isSigned = Contains("-*&/", {&begin, 1}) && !Contains(" =\n", {&first, 1}) && first != begin;
    const bool isList = begin == '[' || isSigned || (begin == ':' && first == ':') ||
                        (begin == '(' && !TrimLeft(line).starts_with("def "));
    const std::string_view word = source_.substr(at_, end - at_);
    const bool isCall = next == ' ' && isList && !HasWord(kWords, word) && !IsBlockWord(word, language_) &&
                        !IsDeclaringWord(word, language_);
    return isCall ? end + 1 : end;
  }
  // "def []=(key, value)", "def ==(other)", "alias_method :set, :[]="
  size_t EndOfOperatorName() const {
    constexpr std::string_view kNames[] = {"[]=", "[]", "<=>", "===", "==", "=~", "!=", "!~", "<<", ">>", "<=", ">=",
                                           "**",  "+@", "-@",  "+",   "-",  "*",  "/",  "%",  "<",  ">",  "!",  "&"};
    if (!Is(IsRubyLanguage)) return npos;
    const bool isSymbol = Last() == ":" && At(at_ - 1) == ':' && (at_ < 2 || Contains(" ([,", {&source_[at_ - 2], 1}));
    const bool isCalled = Last() == "." && At(at_ - 1) == '.' && At(at_) != '(';  // "a.==(b)"
    const std::string_view line = source_.substr(0, at_).substr(source_.substr(0, at_).rfind('\n') + 1);
    const bool isAliased = TrimLeft(line).starts_with("alias ") && line.ends_with(' ');  // "alias store []="
    if (Last() != "def" && !isSymbol && !isCalled && !isAliased) return npos;
    const auto* name = std::ranges::find_if(kNames, [&](std::string_view each) { return Rest().starts_with(each); });
    return name == std::end(kNames) ? npos : at_ + name->size();
  }
  // A page within code of PHP, up to "<?php" or "<?", but not "<?= $a ?>".
  size_t EndOfPage() const {
    for (size_t at = at_; (at = source_.find("<?", at)) != npos;) {
      const size_t word = StartsWithNoCase(source_.substr(at += 2), "php") ? at + 3 : at;
      if (!IsPartOfName(At(word)) && At(word) != '=') return word;
    }
    return npos;
  }
  void Take() {
    if (TakeScript()) return;
    const char c = source_[at_];
    const bool isMark = c == '\\' || (c == '_' && IsBasicLanguage(language_) && !IsPartOfName(At(at_ - 1)));
    if (Contains(" \t\r\n\f", {&c, 1}) || (isMark && EndsLine(at_ + 1))) {
      ++at_;
      if (c == '\n' && !hereTexts_.empty()) TakeHereTexts();
      return;
    }
    if (TakeComment()) return;
    if (language_ == kPHP2 && Rest().starts_with("?>")) return Add(EndOfPage());
    if (IsVariableOfSign(at_)) return Add(at_ + 2);
    const bool isOwnNumber = (IsPerlLanguage | IsRubyLanguage)(language_) && Rest().starts_with("$$") &&
                             !IsPartOfName(At(at_ + 2)) && At(at_ + 2) != '{' && At(at_ + 2) != '$';
    if (isOwnNumber) return Add(at_ + 2);  // "$$;" of a process, but "$$list[0]"
    const bool isData = Rest().starts_with("__END__") || (Is(IsPerlLanguage) && Rest().starts_with("__DATA__"));
    if (isData && StartsLine() && Is(IsPerlLanguage | IsRubyLanguage)) {
      Add(source_.find_last_not_of("\r\n") + 1);
      tokens_.back().isOpen = true;  // whatever comes
      at_ = source_.size();
      return;
    }
    if (TakeQuoted() || TakePercentText() || TakeCharacter() || TakeLoneSigil()) return;
    const auto isNameMark = [&](size_t at) {  // "\\count", "A\\B"
      return Is(IsPhpLanguage) && At(at) == '\\' && IsPartOfName(At(at + 1)) && !IsDigit(At(at + 1));
    };
    const auto isDollar = [&](size_t at) { return At(at) == '$' && Is(IsJavaScriptLanguage | IsJavaLanguage); };
    if (IsPartOfName(c) || isNameMark(at_) || isDollar(at_)) {
      size_t end = at_;
      while (IsPartOfName(At(end)) || isNameMark(end) || isDollar(end) ||
             (IsDigit(c) && At(end) == '\'' && IsPartOfName(At(end + 1)) && Is(IsCppLanguage))) {
        ++end;
      }
      if (Is(IsPerlLanguage) && TakeQuotedByWord(end)) return;
      if (Is(IsPerlLanguage) && RepeatsInPlace(end)) return Add(end + 1);
      if (Is(IsPythonLanguage) && TakePrefixedText(end)) return;
      if (Is(IsPerlLanguage)) NoteFormat(end);
      if (language_ == kSQL) NoteCopiedRows(end);
      return Add(Is(IsRubyLanguage) && !IsDigit(c) ? EndOfRubyName(end) : end);
    }
    if (const size_t end = EndOfOperatorName(); end != npos) return Add(end);
    if (c == '<') NoteHereText(at_);
    if (Is(IsMarkupLanguage)) NoteTag();
    if (Is(IsPerlLanguage) && c == '-' && IsPartOfName(At(at_ + 1)) && !IsDigit(At(at_ + 1)) &&
        !IsPartOfName(At(at_ + 2)) && BeginsPattern()) {
      return Add(at_ + 2);  // "-t STDIN"
    }
    for (const std::string_view mark : {"<!--", "-->", "<![CDATA[", "]]>"}) {  // around the sheet of a page
      if (Is(IsStyleSheetLanguage) && Rest().starts_with(mark)) return Add(at_ + mark.size());
    }
    for (const std::string_view each : kOperators) {
      if (each[0] != c || (HasWord(" .= := ", each) && Is(IsRubyLanguage))) continue;  // "a.==", ":=="
      if (each == "&." && !Is(IsRubyLanguage)) continue;                               // "Args&... args"
      if (Rest().starts_with(each)) return Add(at_ + each.size());
    }
    Add(at_ + 1);
  }

  const std::string_view source_;
  const TagText tags_ = source_;
  const int language_;
  size_t at_ = 0, tag_ = 0;  // the last tag
  bool inTag_ = false, inCode_ = false, missesEnd_ = false;
  std::vector<HereText> hereTexts_;  // that begin with the next line
  std::vector<SourceToken> tokens_;
};

}  // namespace

std::vector<SourceToken> ScanSource(std::string_view source, int language) { return Scanner(source, language).Run(); }
