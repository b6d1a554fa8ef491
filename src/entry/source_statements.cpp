#include "entry/source_statements.h"

#include <algorithm>
#include <iterator>

#include "base/html_text.h"
#include "base/languages.h"
#include "base/regex.h"
#include "base/text.h"
#include "entry/conversion/source_line.h"

namespace {

using Statements = std::vector<SourceStatement>;

constexpr LanguageSet kHasBraces = IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsStyleSheetLanguage |
                                   IsPerlLanguage | LanguageSet::Of(kLSL, kPHP2, kPHP3);
constexpr LanguageSet kHashComments = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;

template <size_t count>
bool IsOneOf(std::string_view word, const std::string_view (&words)[count]) {
  return std::ranges::find(words, word) != std::end(words);
}

std::string FirstWord(std::string_view line) {
  const size_t end = line.find_first_of(" \t(:{;");
  return LowerCase(line.substr(0, end));
}

// What is still open behind the lines that it was fed with.
class OpenBrackets {
 public:
  explicit OpenBrackets(int language) : hash_(kHashComments(language)), isStyle_(IsStyleSheetLanguage(language)) {}

  int round = 0, curly = 0;
  bool inComment = false;
  char last = 0;                                // of the code
  size_t lineComment = std::string_view::npos;  // where the latest line has one

  void Feed(std::string_view line) {
    lineComment = line.npos;
    for (size_t at = 0; at < line.size(); ++at) {
      const std::string_view rest = line.substr(at);
      if (inComment) {
        if (!rest.starts_with("*/")) continue;
        inComment = false;
        ++at;
      } else if (rest.starts_with("/*")) {
        inComment = true;
        ++at;
      } else if ((rest.starts_with("//") && !isStyle_ && !hash_) || (hash_ && rest[0] == '#' && last != '$')) {
        lineComment = at;
        return;
      } else {
        Take(line, at);
      }
    }
  }

 private:
  void Take(std::string_view line, size_t& at) {
    const char c = line[at];
    if (c == ' ' || c == '\t') return;
    last = c;
    if (c == '"' || c == '\'') {
      for (++at; at < line.size() && line[at] != c; ++at) {
        if (line[at] == '\\') ++at;
      }
    } else if (c == '(' || c == '[') {
      ++round;
    } else if (c == ')' || c == ']') {
      --round;
    } else if (c == '{') {
      ++curly;
    } else if (c == '}') {
      --curly;
    }
  }
  const bool hash_, isStyle_;
};

// The next statement, which may go on over several lines.
class LineReader {
 public:
  LineReader(std::string_view source, int language) : lines_(Lines(source)), language_(language) {}

  bool Next() {
    while (at_ < lines_.size() && Trim(lines_[at_]).empty()) ++at_;
    if (at_ == lines_.size()) return false;
    const std::string& first = lines_[at_++];
    indent = first.find_first_not_of(" \t");
    line = Trim(first);
    OpenBrackets open(language_);
    open.Feed(line);
    raw = line;
    comment.clear();
    const bool isList = Contains(line, "= {") || Contains(line, "={") || FirstWord(line) == "enum";
    while (at_ < lines_.size() &&
           (open.round > 0 || open.inComment || ((isList || HoldsFunction()) && open.curly > 0))) {
      MoveLineComment(open.lineComment);
      const std::string& whole = lines_[at_++];
      const std::string_view next = Trim(whole);
      line.append(open.inComment ? kNodeLineBreak : " ").append(next);
      raw.append("\n").append(whole, std::min(indent, whole.find_first_not_of(" \t")));
      open.Feed(next);
      if (open.lineComment != next.npos) open.lineComment += line.size() - next.size();
    }
    return true;
  }
  // Not at its beginning and not as the value of a variable, where it becomes a node.
  bool HoldsFunction() const {
    if (!IsJavaScriptLanguage(language_)) return false;
    static const Regex function("[^A-Za-z0-9_$= ] *function *\\(|return +function|=> *\\{");
    return static_cast<bool>(function.Find(line));
  }
  // "{" on a line of its own belongs to the line before it.
  bool TakeBrace() {
    size_t next = at_;
    while (next < lines_.size() && Trim(lines_[next]).empty()) ++next;
    if (next == lines_.size() || !Trim(lines_[next]).starts_with('{')) return false;
    lines_[next] = Trim(lines_[next]).substr(1);
    at_ = next;
    return true;
  }

  std::string line;
  std::string comment;  // from between its lines
  std::string raw;      // with its line breaks
  size_t indent = 0;

 private:
  // It would take the next lines with it, and moves behind the statement.
  void MoveLineComment(size_t start) {
    if (start == line.npos) return;
    const std::string_view mark = kHashComments(language_) ? "#" : "//";
    comment.append(comment.empty() ? " " + std::string(mark) : "").append(line, start + mark.size());
    line = TrimRight(std::string_view(line).substr(0, start));
  }

  static constexpr std::string_view kNodeLineBreak = " CRLF ";
  std::vector<std::string> lines_;
  const int language_;
  size_t at_ = 0;
};

// --- Blocks in braces

class BraceReader {
 public:
  BraceReader(std::string_view source, int language) : reader_(source, language), language_(language) {}

  Statements Run() {
    while (reader_.Next()) TakeLine(reader_.line);
    return std::move(statements_);
  }

 private:
  enum class Block { Braces, Label, OneStatement };

  void Add(std::string text, bool isPostTest = false) {
    statements_.push_back({std::move(text), static_cast<int>(blocks_.size()), isPostTest});
  }
  void EndStatement() {
    while (!blocks_.empty() && blocks_.back() == Block::OneStatement) blocks_.pop_back();
  }
  void CloseBraces() {
    while (!blocks_.empty() && blocks_.back() != Block::Braces) blocks_.pop_back();
    if (!blocks_.empty()) blocks_.pop_back();
    EndStatement();
  }

  void TakeLine(std::string line) {
    while (line.starts_with('}')) {
      const std::string test = PostTestOf(line, language_);
      CloseBraces();
      if (!test.empty()) return Add(test, true);
      line = TrimLeft(std::string_view(line).substr(1));
      if (line.starts_with(';') || line.starts_with(',')) line = TrimLeft(std::string_view(line).substr(1));
    }
    if (line.empty()) return;
    if (reader_.HoldsFunction()) {
      Add(line == reader_.line ? reader_.raw : line);
      statements_.back().isVerbatim = true;
      return EndStatement();
    }

    OpenBrackets open(language_);
    open.Feed(line);
    const bool isComment = open.last == 0, isDirective = line[0] == '#' && IsCOrCppLanguage(language_);
    if (!isComment && !isDirective && open.curly == 0 && !Contains(";{}:,", {&open.last, 1}) && reader_.TakeBrace()) {
      line += " {";
      open.Feed("{");
    }
    int closing = 0;
    for (; open.curly < 0 && line.ends_with('}'); ++open.curly, ++closing) {
      line = TrimRight(std::string_view(line).substr(0, line.size() - 1));
    }

    const std::string word = FirstWord(line);
    const bool isLabel = open.last == ':' && (word == "case" || word == "default");
    if (isLabel && !blocks_.empty() && blocks_.back() == Block::Label) blocks_.pop_back();
    Add(line + reader_.comment);
    constexpr std::string_view kTakesStatement[] = {"if", "else", "for", "foreach", "while", "do"};
    if (isLabel) {
      blocks_.push_back(Block::Label);
    } else if (open.curly > 0) {
      blocks_.insert(blocks_.end(), static_cast<size_t>(open.curly), Block::Braces);
    } else if (!Contains(";}", {&open.last, 1}) && IsOneOf(word, kTakesStatement)) {
      blocks_.push_back(Block::OneStatement);
    } else if (!isComment) {
      EndStatement();
    }
    while (closing-- > 0) CloseBraces();
  }

  LineReader reader_;
  const int language_;
  std::vector<Block> blocks_;
  Statements statements_;
};

// --- Blocks by indentation

Statements ReadIndented(std::string_view source, int language) {
  Statements statements;
  std::vector<size_t> indents;
  for (LineReader reader(source, language); reader.Next();) {
    while (!indents.empty() && indents.back() >= reader.indent) indents.pop_back();
    statements.push_back({reader.line + reader.comment, static_cast<int>(indents.size())});
    indents.push_back(reader.indent);
  }
  return statements;
}

// --- Blocks between words

bool OpensWithWord(std::string_view line, int language) {
  std::string lowered = LowerCase(line);
  if (IsRubyLanguage(language)) {
    constexpr std::string_view kWords[] = {"if",   "unless", "while", "until",  "for",
                                           "case", "def",    "class", "module", "begin"};
    return IsOneOf(FirstWord(lowered), kWords) || lowered.ends_with(" do") || Contains(lowered, " do |");
  }
  for (const std::string_view word : {"public ", "private ", "static "}) {
    if (lowered.starts_with(word)) lowered.erase(0, word.size());
  }
  constexpr std::string_view kWords[] = {"for",      "do",       "while", "select", "sub",
                                         "function", "property", "type",  "with",   "class"};
  return FirstWord(lowered) == "if" ? lowered.ends_with("then") : IsOneOf(FirstWord(lowered), kWords);
}

Statements ReadBetweenWords(std::string_view source, int language) {
  constexpr std::string_view kBetween[] = {"else", "elseif", "elsif", "when", "rescue", "ensure"};
  Statements statements;
  int level = 0;
  for (const std::string& each : Lines(source)) {
    const std::string_view line = Trim(each);
    if (line.empty()) continue;
    if (ClosesBlock(line, language)) {
      level = std::max(level - 1, 0);
      continue;
    }
    const bool isBetween = IsOneOf(FirstWord(line), kBetween) && level > 0;
    statements.push_back({std::string(line), level - isBetween});
    if (OpensWithWord(line, language)) ++level;
  }
  return statements;
}

// --- Elements

size_t EndOfTag(std::string_view source, size_t start) {
  const std::string_view rest = source.substr(start);
  for (const auto& [opening, closing] :
       {std::pair("<!--", "-->"), std::pair("<![CDATA[", "]]>"), std::pair("<?", "?>")}) {
    if (!rest.starts_with(opening)) continue;
    const size_t end = rest.find(closing);
    return end == rest.npos ? source.size() : start + end + std::string_view(closing).size();
  }
  char quote = 0;
  for (size_t at = start; at < source.size(); ++at) {
    const char c = source[at];
    if (quote) {
      if (c == quote) quote = 0;
    } else if (c == '"' || c == '\'') {
      quote = c;
    } else if (c == '>') {
      return at + 1;
    }
  }
  return source.size();
}

Statements ReadElements(std::string_view source, int language) {
  constexpr std::string_view kEmpty[] = {"area", "base", "br", "col", "hr", "img", "input", "link", "meta", "param"};
  Statements statements;
  std::vector<std::string> open;
  const auto add = [&](std::string_view text) {
    if (!Trim(text).empty()) statements.push_back({JoinLinesWithSpaces(Trim(text)), static_cast<int>(open.size())});
  };
  for (size_t at = 0; at < source.size();) {
    const size_t start = std::min(source.find('<', at), source.size());
    add(source.substr(at, start - at));
    if (start == source.size()) break;
    at = EndOfTag(source, start);
    const std::string_view tag = source.substr(start, at - start);
    if (tag.starts_with("</")) {
      const std::string name = LowerCase(Trim(tag.substr(2, tag.size() - 3)));
      const auto found = std::find(open.rbegin(), open.rend(), name);
      if (found != open.rend()) open.erase(std::prev(found.base()), open.end());
      continue;
    }
    add(tag);
    const std::string name = LowerCase(tag.substr(1, tag.find_first_of(" \t\r\n/>", 1) - 1));
    if (tag.starts_with("<!") || tag.starts_with("<?") || tag.ends_with("/>")) continue;
    if (!IsXmlLanguage(language) && IsOneOf(name, kEmpty)) continue;
    open.push_back(name);
    if (name != "script" && name != "style") continue;
    const size_t end = std::min(FindNoCase(source.substr(at), "</" + name), source.size() - at);
    for (SourceStatement& each :
         SplitIntoStatements(source.substr(at, end), name == "style" ? kStyleSheet : kJavaScript)) {
      each.level += static_cast<int>(open.size());
      statements.push_back(std::move(each));
    }
    at += end;
  }
  return statements;
}

}  // namespace

Statements SplitIntoStatements(std::string_view source, int language) {
  if (IsMarkupLanguage(language)) return ReadElements(source, language);
  if (kHasBraces(language)) return BraceReader(source, language).Run();
  if (IsPythonLanguage(language)) return ReadIndented(source, language);
  if (IsBasicLanguage(language) || IsRubyLanguage(language)) return ReadBetweenWords(source, language);
  return {};
}
