#include "base/source_tokens.h"

#include <algorithm>
#include <numeric>
#include <ranges>
#include <utility>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/line_marks.h"
#include "base/modifiers.h"
#include "base/query_words.h"
#include "base/source_scanner.h"
#include "base/text.h"

namespace {

std::string_view WithoutOpener(std::string_view comment, int language) {
  if (comment.starts_with("<!--")) return comment.substr(4);
  if (comment.starts_with("--")) return comment.substr(2);
  if (StartsWithNoCase(comment, "rem ")) return comment.substr(4);
  if (comment.starts_with("/*") || comment.starts_with("(*")) return comment.substr(2);
  if (comment.starts_with('{')) return comment.substr(1);
  const char mark = comment.substr(0, 1) == "'" && !IsBasicLanguage(language) ? ' ' : comment[0];
  const size_t text = Contains("#/';", {&mark, 1}) ? comment.find_first_not_of(mark) : 0;
  return comment.substr(std::min(text, comment.size()));
}

// A line of a comment without the star that begins it. The stars of "*word*" belong to its text.
std::string_view WithoutCommentStar(std::string_view line) {
  if (!line.starts_with('*')) return line;
  const size_t word = line.find_first_not_of('*'), close = word == line.npos ? word : line.find('*', word);
  if (close != line.npos && line[word] != ' ' && line[close - 1] != ' ') {
    const size_t end = std::min(line.find_first_not_of('*', close), line.size());
    if (end - close == word && !line.substr(end).starts_with('/')) return line;
  }
  return TrimLeft(line.substr(1));
}

// A line break that no "\\" takes back.
bool EndsLine(std::string_view gap) {
  for (size_t at = gap.find('\n'); at != gap.npos; at = gap.find('\n', at + 1)) {
    if (!TrimRight(gap.substr(0, at)).ends_with('\\')) return true;
  }
  return false;
}

}  // namespace

std::string_view TextOfComment(std::string_view comment, int language) {
  if (comment.ends_with("*/") && !comment.starts_with('#')) comment.remove_suffix(2);
  if (comment.ends_with("-->")) comment.remove_suffix(3);
  if (comment.starts_with("(*") && comment.ends_with("*)")) comment.remove_suffix(2);
  if (comment.starts_with('{') && comment.ends_with('}')) comment.remove_suffix(1);
  return WithoutOpener(comment, language);
}

void AddRemark(std::string& words, std::string_view comment, int language) {
  std::string documentation;  // "///<" and "/**<" say the same as "//!<", with which no other remark begins
  if (IsCOrCppLanguage(language) && (comment.starts_with("///<") || comment.starts_with("/**<"))) {
    documentation = comment;
    documentation[2] = '!';
    comment = documentation;
  }
  comment = TextOfComment(comment, language);
  bool isFrame = comment.starts_with('*');  // "// * one" is an item of a list
  for (const std::string& line : Lines(comment)) {
    std::string_view rest = Trim(line);
    while (isFrame && WithoutCommentStar(rest) != rest) rest = WithoutCommentStar(rest);
    isFrame = true;
    for (const std::string& word : Split(rest, " ")) {
      const bool isLineBreak = word == "CRLF";  // as an outline keeps it
      if (!word.empty() && !isLineBreak) words.append(words.empty() ? "" : " ").append(word);
    }
  }
}

// Basic reads its words in any case, and has two ways to say some: "Dim a, b" and "Dim a As Variant", "Else If".
static void MakePlainBasic(std::vector<std::string>& code) {
  for (std::string& token : code) {
    if (!token.starts_with('"')) token = LowerCase(token);
  }
  if (!code.empty() && (HasWord(" const dim ", code[0]) || IsModifier(code[0], kBasic))) {
    int depth = 0;
    for (std::string& token : code) {
      depth += (token == "(") - (token == ")");
      if (token == "," && depth == 0) token = code[0];
    }
  }
  for (size_t at = code.size(); at-- > 1;) {
    if (code[at - 1] == "else" && code[at] == "if")
      code[at - 1] = "elseif", code.erase(code.begin() + at);
    else if (code[at - 1] == "as" && code[at] == "variant")
      code.erase(code.begin() + (at - 1), code.begin() + (at + 1));
  }
}

SourceTokens TokensOf(std::string_view kept, int language) {
  const std::string source = RestoreLineMarkWords(std::string(kept));
  SourceTokens tokens;
  bool isDirective = false;
  size_t before = 0;
  const std::vector<SourceToken> scanned = ScanSource(source, language);
  tokens.code.reserve(scanned.size());
  for (const SourceToken& token : scanned) {
    const std::string_view text = std::string_view(source).substr(token.begin, token.end - token.begin);
    const std::string_view gap = std::string_view(source).substr(before, token.begin - before);
    if (IsCOrCppLanguage(language) && (before == 0 || EndsLine(gap))) {
      if (isDirective) tokens.code.emplace_back("\n");
      isDirective = text == "#";
    }
    before = token.end;
    tokens.isOpen = token.isOpen;
    if (token.isComment) {
      AddRemark(tokens.comment, text, language);
    } else if (text == "elseif" && IsPhpLanguage(language)) {  // which says the same in two words
      tokens.code.insert(tokens.code.end(), {"else", "if"});
    } else if (text == ">" && !tokens.code.empty() && tokens.code.back().ends_with('>') && HasOwnTypes(language)) {
      tokens.code.back() += text;  // "List<List<int> >" was written so for long
    } else {
      tokens.code.emplace_back(text);
    }
  }
  if (IsBasicLanguage(language)) MakePlainBasic(tokens.code);
  return tokens;
}

std::string CommentInOneLine(std::string_view comment) {
  std::vector<std::string> lines = Lines(comment);
  const std::string first = std::exchange(lines[0], "");
  const bool endsAlone = Trim(lines.back()) == "*/";
  if (endsAlone) lines.pop_back();
  size_t margin = comment.size();
  for (const std::string& line : lines) margin = std::min(margin, line.find_first_not_of(" \t"));
  std::string text = first == "/*" || first == "/**" ? "/* " : first;  // its text begins with the next line
  for (const std::string& line : lines | std::views::drop(1)) {
    std::string_view rest = TrimRight(std::string_view(line).substr(std::min(margin, line.size())));
    const std::string_view framed = TrimLeft(rest);
    if (WithoutCommentStar(framed) != framed) rest = framed.substr(framed.starts_with("* ") ? 2 : 1);
    text.append(text == "/* " ? "" : kLineMark).append(rest);
  }
  return text + (endsAlone ? " */" : "");
}

std::string WithPlainBlanks(std::string source, int language) {
  constexpr std::string_view kWide = "\u3000";
  if (!(IsJavaScriptLanguage | IsCSharpLanguage)(language) || !Contains(source, kWide)) return source;
  for (const SourceToken& token : ScanSource(source, language)) {
    const std::string text = source.substr(token.begin, token.end - token.begin);
    if (!token.isComment && text.find_first_of("\"'`/") == text.npos)
      source.replace(token.begin, text.size(), ReplaceAll(text, kWide, "   "));
  }
  return source;
}

bool IsRemarkForTools(std::string_view comment) {
  constexpr std::string_view kSigns[] = {"/**", "/*!", "///", "<!--#", "<!--["};
  const bool isRuler = comment.starts_with("////");
  return !isRuler && std::ranges::any_of(kSigns, [&](std::string_view sign) { return comment.starts_with(sign); });
}

std::string_view BehindHint(std::string_view name) {
  const size_t end = name.starts_with("/** @") ? name.find("*/") : name.npos;
  return end == name.npos ? name : TrimLeft(name.substr(end + 2));
}

size_t FindFirstComment(std::string_view source, int language) {
  const std::vector<SourceToken> tokens = ScanSource(source, language);
  const auto comment = std::ranges::find_if(tokens, &SourceToken::isComment);
  return comment == tokens.end() ? std::string_view::npos : comment->begin;
}

size_t EndOfPhp(std::string_view page, size_t start) {
  size_t end = page.find("?>", start);
  while (end != page.npos) {
    const std::vector<SourceToken> before = ScanSource(page.substr(start, end - start), kPHP2);
    if (before.empty() || !before.back().isOpen) return end + 2;
    SourceToken open = before.back();  // a text or comment can hold thousands of the sign
    const size_t from = start + open.begin;
    if (Contains("\"'`/", page.substr(from, 1))) {
      for (size_t size = end + 2 - from; open.isOpen && size < 2 * (page.size() - from); size *= 2)
        open = ScanSource(page.substr(from, size), kPHP2).front();
      if (open.isOpen) break;
      end = start = from + open.end;
    } else {
      end += 2;  // the lines behind "<<<END"
    }
    end = page.find("?>", end);
  }
  return page.size();
}

std::string OpenBrackets(const std::vector<std::string>& code, std::string open) {
  for (const std::string& token : code) {
    if (token == "(" || token == "[" || token == "{") open += token;
    const bool isEnd = token == ")" || token == "]" || token == "}";
    if (isEnd && !open.empty() && (open.back() != '{' || token == "}")) open.pop_back();  // no ")" ends a block
  }
  return open;
}

// The place behind the bracket that ends what "(" begins at this place; npos: it isn't there.
static size_t BehindGroup(const std::vector<std::string>& code, size_t open) {
  int depth = 0;
  for (size_t at = open; at < code.size(); ++at) {
    depth += (code[at] == "(") - (code[at] == ")");
    if (depth == 0) return at + 1;
  }
  return std::string::npos;
}

namespace {

class BraceWriter {
 public:
  BraceWriter(const std::vector<std::string>& code, int language) : code_(code), language_(language) {}
  std::vector<std::string> Run() {
    Statements(code_.size());
    return std::move(written_);
  }

 private:
  std::string_view Text(size_t at) const { return at < code_.size() ? std::string_view(code_[at]) : ""; }
  bool Is(std::string_view token) const { return Text(at_) == token; }
  bool IsOneOf(std::string_view words) const { return at_ < code_.size() && HasWord(words, code_[at_]); }
  void Take() {
    if (at_ < code_.size()) written_.push_back(code_[at_++]);
  }
  void Statements(size_t end) {
    while (at_ < end) {
      const bool isBehindBlock = Is("}");  // one that began elsewhere
      if (isBehindBlock) Take();
      if (isBehindBlock && Is("while")) {
        Simple();
      } else {
        Statement();
      }
    }
  }
  // "if (a)" behind "f(b;", whose bracket was forgotten
  bool IsBehindSlip() const {
    const BlockWord* const word = at_ < code_.size() ? FindBlockWord(code_[at_], language_) : nullptr;
    return word && word->head == BlockWord::Condition && Text(at_ - 1) == ";" && Text(at_ + 1) == "(";
  }
  // What stands between brackets; blocks in it hold statements.
  void Group() {
    const bool isBlock = Is("{");
    Take();
    while (at_ < code_.size() && !IsOneOf(" ) ] } ")) isBlock || IsBehindSlip() ? Statement() : Piece();
    isOpen_ = at_ == code_.size();
    if (isBlock || !Is("}")) Take();  // which ends the block around "f(b;"
  }
  void Piece() { IsOneOf(" ( [ { ") ? Group() : Take(); }
  void Body() {
    if (Is("{")) return Group();
    if (Is(":")) return WordBlock();
    // "else" above "#endif": what follows belongs to more than one head.
    if (at_ == code_.size() || IsDirective()) return;
    written_.push_back("{");
    if (Is(";")) {
      ++at_;  // "while (a);" does nothing
    } else {
      Statement();
    }
    if (!isOpen_) written_.push_back("}");
  }
  // "if ($a): f(); else: g(); endif;" of PHP
  void WordBlock() {
    const size_t end = EndOfWordBlock();
    if (end == code_.size()) return;
    ++at_;
    written_.push_back("{");
    Statements(end);
    written_.push_back("}");
    if (!Text(at_).starts_with("end")) return;  // a branch
    ++at_;
    if (Is(";")) ++at_;
  }
  size_t EndOfWordBlock() const {
    int depth = 0, braces = 0;
    for (size_t at = at_ + 1; at < code_.size() && braces >= 0; ++at) {
      const std::string_view word = code_[at];
      braces += (word == "{") - (word == "}");
      if (braces > 0) continue;
      if (word == "else" && depth == 0 && EndsWithColon(at + 1)) return at;
      if (word.starts_with("end") && BeginsBlock(word.substr(3), language_) && depth-- == 0) return at;
      depth += word == ":" && BeginsWordBlock(at);
    }
    return code_.size();
  }
  bool EndsWithColon(size_t behindElse) const {  // "else:", "else if (a):"
    const size_t end = Text(behindElse) == "if" ? BehindGroup(code_, behindElse + 1) : behindElse;
    return Text(end) == ":";
  }
  // "if (a)" before the colon
  bool BeginsWordBlock(size_t colon) const {
    size_t at = colon - 1;
    for (int open = 0; code_[at] == ")" || open > 0; --at) {
      open += (code_[at] == ")") - (code_[at] == "(");
      if (at == 0) return false;
    }
    return BeginsBlock(code_[at], language_);
  }
  bool IsPage() const { return Text(at_).starts_with("?>"); }                  // within PHP, up to the next "<?php"
  bool IsDirective() const { return Is("#") && IsCOrCppLanguage(language_); }  // "#size = 1;" of JavaScript is none
  void Directive() {
    while (at_ < code_.size() && !Is("\n")) Take();
    Take();
  }
  void Statement() {
    if (IsDirective()) return Directive();
    if (IsPage()) return Take();
    if (Is("<") && Text(at_ + 1) == "?" && Text(at_ + 2) == "php") return Take(), Take(), Take();
    const bool isAwaited = Is("await") && at_ + 2 < code_.size() && code_[at_ + 2] == "(";  // "await foreach (a in b)"
    if (isAwaited && IsBlockWord(code_[at_ + 1], language_)) Take();
    const BlockWord* const word = at_ < code_.size() ? FindBlockWord(code_[at_], language_) : nullptr;
    if (word && word->head == BlockWord::Condition) {
      const bool mayHaveElse = GoesOnWith("else", code_[at_], language_);
      Take();
      while (at_ < code_.size() && !Is("(")) Take();
      if (Is("(")) Group();
      Body();
      const bool goesOn = mayHaveElse && at_ < code_.size() && GoesOnWith(code_[at_], "if", language_);
      if (goesOn) Statement();  // of the nearest "if"
      return;
    }
    if (word) {
      const bool isDo = Is("do"), isTry = Is("try");
      Take();
      if (Is("if")) return Statement();
      if (isTry && Is("(")) Group();  // "try (open(a)) {" of Java
      Body();
      if (isDo && Is("while")) Simple();
      return;
    }
    if (at_ + 1 < code_.size() && code_[at_ + 1] == ":" && !IsOneOf(" ? default ")) {  // "again: if (a) b();"
      Take();
      return Take();
    }
    if (IsOneOf(" case default ")) {  // a statement of its own begins behind it
      while (at_ < code_.size() && !IsOneOf(" : ; } ")) Piece();
      if (Is(":")) Take();
      return;
    }
    Simple();
  }
  // "CHECK(a)" and "END" need no ";" above "if (b)" and "#endif".
  bool EndsMacro() const {
    if (!IsCOrCppLanguage(language_) || IsCSharpLanguage(language_)) return false;  // "a switch { ... }"
    return IsBlockWord(Text(at_), language_) || (IsDirective() && code_[at_ - 1] == ")");
  }
  void Simple() {
    while (at_ < code_.size() && !IsOneOf(" ; } ") && !IsPage()) {
      const bool isBlock = Is("{");
      Piece();
      if (EndsMacro()) return;
      if (isBlock && !IsOneOf(" ; , ) . ")) return;
    }
    if (Is(";")) Take();
  }

  const std::vector<std::string>& code_;
  const int language_;
  std::vector<std::string> written_;
  size_t at_ = 0;
  bool isOpen_ = false;  // the code ends within a group
};

}  // namespace

std::vector<std::string> WithBraces(const std::vector<std::string>& code, int language) {
  return BraceWriter(code, language).Run();
}

// The place behind "if (a)" or "else" at this place; the place itself where no such head stands.
static size_t EndOfHead(const std::vector<std::string>& code, size_t at, int language) {
  const auto is = [&](size_t place, std::string_view words) {
    return place < code.size() && HasWord(words, code[place]);
  };
  const bool isMember = at > 0 && HasWord(" . -> :: # ", code[at - 1]);
  if (isMember) return at;
  if (is(at, " else ") && is(at + 1, " if ")) ++at;
  const BlockWord* const word = FindBlockWord(code[at], language);
  if (!word || !word->end.empty()) return at;
  if (word->head == BlockWord::Alone) return at + 1;
  const size_t open = at + 1 + (at + 1 < code.size() && StandsBeforeCondition(code[at + 1], language));
  const size_t end = is(open, " ( ") ? BehindGroup(code, open) : std::string::npos;
  return end == std::string::npos ? at : end;
}

// "default: if (a)", "again: while (b)"
static size_t BehindLabels(const std::vector<std::string>& code, size_t at) {
  while (at + 1 < code.size()) {
    size_t colon = at + 1;
    while (code[at] == "case" && colon < code.size() && code[colon] != ":") ++colon;
    if (colon == code.size() || code[colon] != ":") return at;
    at = colon + 1;
  }
  return at;
}

bool AwaitsStatement(const std::vector<std::string>& code, int language) {
  size_t at = !code.empty() && code[0] == "}" ? 1 : 0;
  if (at == 1 && code.size() > 1 && code[1] == "while") return false;
  const size_t begin = at = BehindLabels(code, at);
  while (at < code.size()) {
    const size_t end = EndOfHead(code, at, language);
    if (end == at) return false;
    at = end;
  }
  return at > begin;
}

std::string LambdaOpenedBy(const std::vector<std::string>& code) {
  int depth = 0;
  for (size_t at = code.size(); at-- > 1;) {
    depth += (code[at] == ")") - (code[at] == "(");
    if (depth > 0) continue;
    const std::string word = LowerCase(code[at - 1]);
    const bool isLambda =
        code[at] == "(" && at > 1 && HasWord(" function sub ", word) && !IsModifier(code[at - 2], kBasic);
    return isLambda ? word : "";
  }
  return "";
}

// "Private Sub Main()", "If x Then"
static bool OpensBasicBlock(const std::vector<std::string>& code) {
  if (!LambdaOpenedBy(code).empty()) return true;
  const auto last = std::find(code.rbegin(), code.rend(), ":");
  if (last != code.rend() && last != code.rbegin() && !BlockEndedBy(*(last - 1), "end", kBasic).empty()) return false;
  size_t first = 0;
  while (first + 1 < code.size() && IsModifier(code[first], kBasic)) ++first;
  if (code[first] == "if") return code.back() == "then";
  if (code[first] == "select") return first + 1 < code.size() && code[first + 1] == "case";
  return IsBlockWord(code[first], kBasic) || IsDeclaringWord(code[first], kBasic);
}

// "def twice(x) = x * 2", which has no end
static bool IsShortDefinition(const std::vector<std::string>& code, size_t def) {
  size_t at = def + 1;
  while (at + 1 < code.size() && code[at + 1] == ".") at += 2;
  ++at;
  if (at < code.size() && code[at] == "(") at = BehindGroup(code, at);
  return at < code.size() && code[at] == "=";
}

std::vector<int> RubyBlocksOf(const std::vector<std::string>& code) {
  // Such a word begins a block behind one of these; behind a statement it only says when that runs.
  constexpr std::string_view kBeforeValue = " = ( [ { , || && += ||= &&= << then do else ; | => ";
  std::vector<int> blocks(code.size());
  bool takesDo = true;
  for (size_t at = 0; at < code.size(); ++at) {
    const std::string_view word = code[at], before = at > 0 ? std::string_view(code[at - 1]) : "";
    const bool isBracket = HasWord(" { } ", word);
    const bool begins = at == 0 || HasWord(" = && || ; do else then ", before);  // "if :a == b", but "f(if: a)"
    const bool isLabel = !begins && at + 1 < code.size() && code[at + 1] == ":" && before != "?" && !isBracket;
    if ((HasWord(" . &. : :: def ", before) && !isBracket) || isLabel) continue;  // a name
    blocks[at] = (word == "{") - (word == "}") - (word == "end");
    if (word == "do" && std::exchange(takesDo, true)) blocks[at] = 1;
    // also "private def x" and "return case x"
    const bool isHead = at == 0 || HasWord(" begin case def ", word) || HasWord(kBeforeValue, before);
    if (!isHead || !(BeginsBlock(word, kRuby) || IsDeclaringWord(word, kRuby))) continue;
    if (HasWord(" for until while ", word)) takesDo = false;
    if (word != "def" || !IsShortDefinition(code, at)) blocks[at] = 1;
  }
  return blocks;
}

// That the line leaves open.
static int CountOpenRubyBlocks(const std::vector<std::string>& code) {
  const std::vector<int> blocks = RubyBlocksOf(code);
  return std::accumulate(blocks.begin(), blocks.end(), 0);
}

bool OpensBlock(const std::vector<std::string>& code, int language) {
  if (code.empty() || (IsMarkupLanguage(language) && !IsPhpLanguage(language))) return false;
  if (IsCOrCppLanguage(language) && code.front().starts_with('#')) return false;  // "#define TRY try {"
  if (IsPythonLanguage(language) && code.back() == ":") return true;
  if (IsBasicLanguage(language)) return OpensBasicBlock(code);
  if (language == kSQL) {  // "BEGIN TRY"
    const bool isTry = code.size() > 1 && HasWord(kBehindBegin, LowerCase(code.back()));
    if (EqualsNoCase(code[code.size() - 1 - isTry], "begin")) return true;
  }
  if (IsRubyLanguage(language)) {
    if (IsBranchWord(code.front(), language)) return code.back() != "end";
    // "end.tap do |x|" ends one and opens another
    if (CountOpenRubyBlocks(code) + (code.front() == "end") > 0) return true;
  }
  return Contains("([{", code.back());
}

// "struct node *find(int a) {"; "struct alignas(16) node {" and "struct __attribute__((packed)) node {" take nothing.
static bool HasParameters(const std::vector<std::string>& code) {
  for (size_t at = 1; at < code.size();) {
    const bool isGroup = code[at] == "(";
    if (isGroup && !code[at - 1].starts_with("__") && code[at - 1] != "alignas") return true;
    at = isGroup ? BehindGroup(code, at) : at + 1;
  }
  return false;
}

std::string EndOfBlock(const std::vector<std::string>& code, int language) {
  if (!OpensBlock(code, language) || (IsPythonLanguage | IsBasicLanguage)(language)) return {};
  std::string end;
  for (const char open : OpenBrackets(code)) end.insert(0, 1, open == '(' ? ')' : open == '[' ? ']' : '}');
  if (IsRubyLanguage(language)) return !end.empty() ? end : HasWord(" in when ", code.front()) ? "" : "end";
  constexpr std::string_view kTypes = " class enum struct typedef union ";
  const auto isTypeWord = [&](const std::string& token) { return HasWord(kTypes, token); };  // "static struct node"
  const bool isType = IsCOrCppLanguage(language) && !IsCSharpLanguage(language) &&
                      std::ranges::any_of(code, isTypeWord) && !HasParameters(code);
  const bool isValue = code.size() > 1 && code[code.size() - 2] == "=";
  const bool isCall = IsPerlLanguage(language) && code.front() == "eval";
  return isType || isValue || isCall || end.size() > 1 ? end + ";" : end;
}
