#include "base/source_tokens.h"

#include <algorithm>

#include "base/languages.h"
#include "base/text.h"

namespace {

constexpr size_t npos = std::string_view::npos;

constexpr LanguageSet kHashComments = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage | IsPhpLanguage;
constexpr LanguageSet kSlashComments =
    IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage | IsPascalLanguage | LanguageSet::Of(kLSL);
constexpr LanguageSet kBlockComments = kSlashComments | IsStyleSheetLanguage | LanguageSet::Of(kSQL);
constexpr LanguageSet kPatterns = IsJavaScriptLanguage | IsPerlLanguage | IsRubyLanguage;  // "/a b/"
constexpr LanguageSet kBackQuotes = kPatterns | LanguageSet::Of(kSQL);

bool IsWordLetter(char c) {
  const auto code = static_cast<unsigned char>(c);
  return c == '_' || IsDigit(c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || code >= 0x80;
}

// Longer ones first.
constexpr std::string_view kOperators[] = {
    ">>>=", "<<=", ">>=", ">>>", "===", "!==", "<=>",  "**=", "//=", "&&=", "||=", "\?\?=", "...", "->*", "::", "->",
    "=>",   "++",  "--",  "+=",  "-=",  "*=",  "/=",   "%=",  "&=",  "|=",  "^=",  ".=",    "==",  "!=",  "<=", ">=",
    "&&",   "||",  "<<",  ">>",  "**",  "//",  "\?\?", "?.",  "..",  "=~",  "!~",  ":=",    "##",  "~=",  "&."};

class Reader {
 public:
  Reader(std::string_view source, int language) : source_(source), language_(language) {}

  SourceTokens Run() {
    while (at_ < source_.size()) Take();
    return std::move(tokens_);
  }

 private:
  std::string_view Rest() const { return source_.substr(at_); }
  bool StartsLine() const {
    const size_t before = source_.substr(0, at_).find_last_not_of(" \t");
    return before == npos || source_[before] == '\n';
  }
  void Add(size_t length) {
    tokens_.code.emplace_back(source_.substr(at_, length));
    at_ += length;
  }
  void AddComment(size_t marks, size_t end, size_t endMarks) {
    const std::string text(source_.substr(at_ + marks, end == npos ? npos : end - at_ - marks));
    for (const std::string& line : Lines(text)) {
      std::string_view rest = Trim(line);
      while (rest.starts_with('*') || rest.starts_with('#') || rest.starts_with('/')) rest = TrimLeft(rest.substr(1));
      for (const std::string& word : Split(rest, " ")) {
        if (!word.empty()) tokens_.comment.append(tokens_.comment.empty() ? "" : " ").append(word);
      }
    }
    tokens_.isOpen = end == npos && endMarks > 0;
    at_ = end == npos ? source_.size() : end + endMarks;
  }
  bool TakeComment() {
    const std::string_view rest = Rest();
    if (kBlockComments(language_) && rest.starts_with("/*")) return AddComment(2, source_.find("*/", at_ + 2), 2), true;
    if (IsMarkupLanguage(language_) && rest.starts_with("<!--"))
      return AddComment(4, source_.find("-->", at_ + 4), 3), true;
    const char before = at_ > 0 ? source_[at_ - 1] : ' ';
    const bool isHash = kHashComments(language_) && rest[0] == '#' && !(IsPerlLanguage(language_) && before == '$') &&
                        !(IsPhpLanguage(language_) && rest.starts_with("#["));
    const size_t marks = kSlashComments(language_) && rest.starts_with("//")                            ? 2
                         : isHash                                                                       ? 1
                         : IsBasicLanguage(language_) && rest[0] == '\''                                ? 1
                         : language_ == kSQL && rest.starts_with("--")                                  ? 2
                         : IsBasicLanguage(language_) && StartsWithNoCase(rest, "rem ") && StartsLine() ? 4
                                                                                                        : 0;
    if (marks == 0) return false;
    AddComment(marks, source_.find('\n', at_), 0);
    return true;
  }
  // Behind a value a slash divides.
  bool BeginsPattern() const {
    if (!kPatterns(language_) || source_[at_] != '/' || tokens_.code.empty()) return kPatterns(language_);
    const std::string& last = tokens_.code.back();
    constexpr std::string_view kBefore = " and case else elsif if in not or return split typeof unless when while ";
    if (IsWordLetter(last.back())) return HasWord(kBefore, last);
    return !Contains(")]}\"'`/", last.substr(last.size() - 1)) && !last.starts_with('/');
  }
  void TakeQuoted(std::string_view end) {
    size_t at = at_ + end.size();
    for (; at < source_.size() && !source_.substr(at).starts_with(end); ++at) {
      if (end[0] == '/' && source_[at] == '\n') break;
      if (source_[at] == '\\' && !IsBasicLanguage(language_)) ++at;
    }
    tokens_.isOpen = at >= source_.size() && (end.size() > 1 || end == "`");
    Add(std::min(at + end.size(), source_.size()) - at_);
  }
  void Take() {
    const char c = source_[at_];
    if (Contains(" \t\r\n\f", {&c, 1}) || Rest().starts_with("\\\n") || Rest().starts_with("\\\r\n")) {
      ++at_;
      return;
    }
    if (TakeComment()) return;
    for (const std::string_view quotes : {"\"\"\"", "'''"}) {
      if (IsPythonLanguage(language_) && Rest().starts_with(quotes)) return TakeQuoted(quotes);
    }
    const bool isQuote = c == '"' || (c == '\'' && language_ != kLisp) || (c == '`' && kBackQuotes(language_));
    if (isQuote || (c == '/' && BeginsPattern())) return TakeQuoted({&source_[at_], 1});
    if (IsWordLetter(c)) {
      size_t end = at_;
      while (end < source_.size() && IsWordLetter(source_[end])) ++end;
      if (IsRubyLanguage(language_) && end < source_.size() && Contains("?!", source_.substr(end, 1)) &&
          source_.substr(end + 1, 1) != "=") {
        ++end;  // "empty?"
      }
      return Add(end - at_);
    }
    for (const std::string_view each : kOperators) {
      if (Rest().starts_with(each)) return Add(each.size());
    }
    Add(1);
  }

  const std::string_view source_;
  const int language_;
  size_t at_ = 0;
  SourceTokens tokens_;
};

}  // namespace

SourceTokens TokensOf(std::string_view source, int language) {
  SourceTokens tokens = Reader(source, language).Run();
  if (!IsBasicLanguage(language)) return tokens;
  std::vector<std::string>& code = tokens.code;
  for (std::string& token : code) {
    if (!token.starts_with('"')) token = LowerCase(token);
  }
  constexpr std::string_view kDeclares = " const dim private public static ";
  if (!code.empty() && HasWord(kDeclares, code[0])) {  // "Dim a, b" declares one behind the other
    std::vector<std::string> declared;
    int depth = 0;
    for (const std::string& token : code) {
      depth += (token == "(") - (token == ")");
      declared.push_back(token == "," && depth == 0 ? code[0] : token);
    }
    code = std::move(declared);
  }
  for (size_t at = code.size(); at-- > 1;) {  // as whatever is declared without a type
    if (code[at - 1] == "as" && code[at] == "variant") code.erase(code.begin() + (at - 1), code.begin() + (at + 1));
  }
  return tokens;
}

std::string OpenBrackets(const std::vector<std::string>& code) {
  std::string open;
  for (const std::string& token : code) {
    if (token == "(" || token == "[" || token == "{") open += token;
    if ((token == ")" || token == "]" || token == "}") && !open.empty()) open.pop_back();
  }
  return open;
}

namespace {

class BraceWriter {
 public:
  explicit BraceWriter(const std::vector<std::string>& code) : code_(code) {}
  std::vector<std::string> Run() {
    while (at_ < code_.size()) {
      if (Is("}")) Take();
      Statement();
    }
    return std::move(written_);
  }

 private:
  bool Is(std::string_view token) const { return at_ < code_.size() && code_[at_] == token; }
  bool IsOneOf(std::string_view words) const { return at_ < code_.size() && HasWord(words, code_[at_]); }
  void Take() {
    if (at_ < code_.size()) written_.push_back(code_[at_++]);
  }
  // What stands between brackets; blocks in it hold statements.
  void Group() {
    const bool isBlock = Is("{");
    Take();
    while (at_ < code_.size() && !IsOneOf(" ) ] } ")) isBlock ? Statement() : Piece();
    Take();
  }
  void Piece() { IsOneOf(" ( [ { ") ? Group() : Take(); }
  void Body() {
    if (Is("{")) return Group();
    if (at_ == code_.size()) return;
    written_.push_back("{");
    Statement();
    written_.push_back("}");
  }
  void Statement() {
    if (IsOneOf(" if for foreach while switch using lock synchronized catch elseif ")) {
      const bool isLoop = Is("while");
      Take();
      while (at_ < code_.size() && !Is("(")) Take();
      if (Is("(")) Group();
      if (isLoop && Is(";")) return Take();  // behind "do"
      return Body();
    }
    if (IsOneOf(" else do try finally ")) {
      Take();
      return Is("if") ? Statement() : Body();
    }
    while (at_ < code_.size() && !IsOneOf(" ; } ")) {
      const bool isBlock = Is("{");
      Piece();
      if (isBlock && !IsOneOf(" ; , ) . ")) return;
    }
    if (Is(";")) Take();
  }

  const std::vector<std::string>& code_;
  std::vector<std::string> written_;
  size_t at_ = 0;
};

}  // namespace

std::vector<std::string> WithBraces(const std::vector<std::string>& code) { return BraceWriter(code).Run(); }

// "Private Sub Main()", "If x Then"
static bool OpensBasicBlock(const std::vector<std::string>& code) {
  constexpr std::string_view kAccess = " friend private public static ";
  constexpr std::string_view kHeads = " class do enum for function property select sub type while with ";
  size_t first = 0;
  while (first + 1 < code.size() && HasWord(kAccess, code[first])) ++first;
  return HasWord(kHeads, code[first]) || (code[first] == "if" && code.back() == "then") || code[first] == "else";
}

bool OpensBlock(const std::vector<std::string>& code, int language) {
  if (code.empty()) return false;
  if (IsPythonLanguage(language) && code.back() == ":") return true;
  if (IsBasicLanguage(language)) return OpensBasicBlock(code);
  if (IsRubyLanguage(language)) {
    constexpr std::string_view kHeads =
        " begin case class def else elsif ensure for if module rescue unless until when while ";
    if (HasWord(kHeads, code.front()) && code.back() != "end") return true;
    const auto block = std::find(code.rbegin(), code.rend(), "do");
    if (block != code.rend() && (block == code.rbegin() || (*std::prev(block) == "|" && code.back() == "|")))
      return true;
  }
  return Contains("([{", code.back());
}

std::string EndOfBlock(const std::vector<std::string>& code, int language) {
  if (!OpensBlock(code, language) || (IsPythonLanguage | IsBasicLanguage)(language)) return {};
  std::string end;
  for (const char open : OpenBrackets(code)) end.insert(0, 1, open == '(' ? ')' : open == '[' ? ']' : '}');
  if (IsRubyLanguage(language)) return end.empty() ? "end" : end;
  constexpr std::string_view kTypes = " class enum struct typedef union ";
  const bool isType = IsCOrCppLanguage(language) && !IsCSharpLanguage(language) && HasWord(kTypes, code.front());
  const bool isValue = code.size() > 1 && code[code.size() - 2] == "=";
  return isType || isValue || end.size() > 1 ? end + ";" : end;
}
