#include "entry/statement_rows.h"

#include <algorithm>
#include <utility>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/edit.h"
#include "entry/query_rows.h"
#include "entry/written_rows.h"
#include "outline/create_node.h"
#include "outline/function_values.h"
#include "outline/node_text.h"
#include "outline/title.h"

namespace {

constexpr size_t npos = std::string_view::npos;
constexpr LanguageSet kHasSigils = IsPerlLanguage | IsPhpLanguage | IsRubyLanguage;  // "$x", "@list"
// Conditions stand without brackets there, and "then", "do" or ":" behind them.
constexpr LanguageSet kHasBareHeads = IsBasicLanguage | IsPascalLanguage | IsPythonLanguage | IsRubyLanguage;

// A statement at its top level: a bracket with all that it holds is one piece, and so is "$x". Comments around the
// statement are none.
class Pieces {
 public:
  Pieces(std::string_view source, int language) : source_(source) {
    constexpr std::string_view kSigils = " $ @ @@ $# ";
    int depth = 0;
    bool isSigil = false;
    for (const SourceToken& token : ScanSource(source, language)) {
      if (token.isComment) continue;
      const std::string_view text = source.substr(token.begin, token.end - token.begin);
      const bool isClosing = text == ")" || text == "]" || text == "}";
      const size_t end = token.begin + TrimRight(text).size();  // a blank can tell what kind of name it is
      const bool isApart = pieces_.empty() || token.begin > pieces_.back().end;
      if (!pieces_.empty() && (depth > 0 || (isSigil && !isApart))) {
        pieces_.back().end = end;
      } else {
        pieces_.push_back({token.begin, end});
      }
      depth += text == "(" || text == "[" || text == "{";
      depth -= isClosing && depth > 0;
      const bool isSpecial = isSigil && text == "^";  // "$^W"
      isSigil = kHasSigils(language) && (HasWord(kSigils, text) || (text == "%" && isApart) || isSpecial);
    }
  }

  size_t Count() const { return pieces_.size(); }
  std::string_view operator[](size_t at) const { return at < Count() ? Between(at, at + 1) : std::string_view(); }
  std::string_view Between(size_t from, size_t to) const {
    to = std::min(to, Count());
    return from < to ? source_.substr(pieces_[from].begin, pieces_[to - 1].end - pieces_[from].begin)
                     : std::string_view();
  }
  std::string Until(size_t end) const { return std::string(Between(0, end)); }
  std::string From(size_t at) const { return std::string(Between(at, Count())); }
  bool HasGapBefore(size_t at) const { return at > 0 && at < Count() && pieces_[at].begin > pieces_[at - 1].end; }

  size_t Find(std::string_view words, size_t from = 0) const {  // the first of them; npos: there is none
    for (; from < Count(); ++from) {
      if (HasWord(words, (*this)[from])) return from;
    }
    return npos;
  }
  bool EndsWith(std::string_view words) const { return Count() > 0 && HasWord(words, (*this)[Count() - 1]); }
  void DropLast() { pieces_.pop_back(); }
  void DropFirst() { pieces_.erase(pieces_.begin()); }

 private:
  struct Piece {
    size_t begin, end;
  };
  std::string_view source_;
  std::vector<Piece> pieces_;
};

bool IsName(std::string_view piece) {
  if (piece.empty()) return false;
  const auto first = static_cast<unsigned char>(piece[0]);
  return first >= 0x80 || std::isalpha(first) || first == '_' ||
         (Contains("$@%", piece.substr(0, 1)) && piece.size() > 1);
}
bool IsGroup(std::string_view piece, char open = '(') { return piece.size() > 1 && piece[0] == open; }
std::string Inside(std::string_view group) {  // one that a block stands in is still open: "(x => {"
  const size_t closing = std::string_view("([{").find(group[0]);
  const bool isOpen = group.ends_with('{') || group.back() != ")]}"[closing];
  return std::string(Trim(group.substr(1, group.size() - (isOpen ? 1 : 2))));
}

// --- What a statement can be. Each rule adds its rows.

struct Statement {
  const Pieces& pieces;
  int language;
  std::vector<StatementRow>& rows;

  bool Is(LanguageSet languages) const { return languages(language); }
  void Add(std::string name, TNodeKind kind, std::string text = {}) const {
    rows.push_back({std::move(name.append(NodeKindSuffixes[kind])), std::move(text)});
  }
  // "puts x if y": the sign says that what is given stands without brackets.
  void AddBareCall(std::string name, std::string given) const {
    if (Is(IsPerlLanguage | IsRubyLanguage)) rows.push_back({std::move(name.append(" () =")), std::move(given)});
  }
};

// "return x": a word with what it is about. Two blanks before that say that it stands without brackets.
void AddPhrase(const Statement& s) {
  constexpr std::string_view kWords =
      " assert break case continue default delete delete[] echo emit extern friend from goto import include "
      "include_once "
      "print raise require require_once rescue return throw typedef using when yield return ";
  const bool isPair = s.pieces[1] == "[]" || (s.pieces[0] == "yield" && s.pieces[1] == "return");
  const size_t end = isPair ? 2 : 1;
  const std::string word = s.pieces.Until(end);
  if (!HasWord(kWords, word) && !(s.language == kLSL && HasWord(" jump state ", word))) return;
  if (word == "print" && IsGroup(s.pieces[end]) && s.Is(IsPythonLanguage)) return;  // a call like any other
  s.Add(word, nkFunc, s.pieces.From(end));
  if (end == s.pieces.Count()) return;
  if (end + 1 == s.pieces.Count() && IsGroup(s.pieces[end])) s.Add(word, nkFunc, Inside(s.pieces[end]));
  s.Add(word, nkFunc, "  " + s.pieces.From(end));
  s.AddBareCall(word, s.pieces.From(end));
}

// "unsigned char *name[8]": where the name stands that is declared; 0: none is.
size_t DeclaredName(const Statement& s) {
  struct DeclaringWords {
    LanguageSet languages;
    std::string_view words;
  };
  constexpr DeclaringWords kDeclares[] = {
      {IsPerlLanguage, " local my our state "},
      {IsPhpLanguage, " const global private protected public static var "},
      {IsJavaScriptLanguage, " const let static var "},
      {IsPythonLanguage | IsRubyLanguage, " "},
  };
  constexpr LanguageSet kNamesLists = IsJavaScriptLanguage | IsPerlLanguage;
  constexpr std::string_view kNoTypes =
      " co_await co_return co_yield delete else emit goto new not return sizeof throw yield ";
  const Pieces& pieces = s.pieces;
  for (const auto& [languages, words] : kDeclares) {
    if (s.Is(languages) && !HasWord(words, pieces[0])) return 0;
  }
  size_t type = 0;
  while (s.Is(IsJavaLanguage) && pieces[type] == "@") type += IsGroup(pieces[type + 2]) ? 3 : 2;  // "@Big int i"
  if (!IsName(pieces[type]) || HasWord(kNoTypes, pieces[type])) return 0;
  int angles = 0;
  for (size_t at = type; at < pieces.Count(); ++at) {
    size_t behind = at + 1;
    while (IsGroup(pieces[behind], '[')) ++behind;
    const std::string_view piece = pieces[at], next = pieces[behind];
    angles += (piece == "<") - (piece == ">") - 2 * (piece == ">>");
    if (angles < 0) return 0;
    if (angles > 0) continue;
    const std::string_view before = at > 0 ? pieces[at - 1] : "";
    const bool endsType = IsName(before) || HasWord(" * ** & && > >> ? ... ", before) || IsGroup(before, '[');
    const bool endsName = next.empty() || HasWord(" , = : ", next) || IsGroup(next, '{') ||
                          (s.Is(IsCppLanguage) && IsGroup(next) && at + 2 == pieces.Count());
    const bool isList = at == 1 && s.Is(kNamesLists) && Contains("([{", piece.substr(0, 1));  // "const {a, b} = c"
    if ((IsName(piece) || isList) && endsType && endsName) return at;
    if (!IsName(piece) && !HasWord(" :: . * ** & && < > >> ? ", piece) && !IsGroup(piece, '[')) return 0;
  }
  return 0;
}

// "int x, *p" declares both.
bool DeclaresSeveral(const Pieces& pieces, size_t name) {
  for (size_t comma = pieces.Find(" , ", name); comma != npos; comma = pieces.Find(" , ", comma + 1)) {
    size_t next = comma + 1;
    while (HasWord(" * & ", pieces[next])) ++next;
    const std::string_view behind = pieces[next + 1];
    if (IsName(pieces[next]) && (behind.empty() || HasWord(" , = ", behind) || IsGroup(behind, '['))) return true;
  }
  return false;
}

// "int (*show)(int) = f"
void AddFunctionPointer(const Statement& s) {
  const Pieces& pieces = s.pieces;
  size_t at = 1;
  while (at < pieces.Count() && !IsGroup(pieces[at])) ++at;
  if (!IsGroup(pieces[at + 1]) || !pieces[at].starts_with("(*")) return;
  const std::string type = pieces.Until(at) + " (*)" + std::string(pieces[at + 1]);
  if (at + 2 == pieces.Count()) s.Add(Inside(pieces[at]).substr(1), nkOut, type);
  if (pieces[at + 2] == "=") s.Add(Inside(pieces[at]).substr(1), nkOut, type + "  " + pieces.From(at + 3));
}

// "count: int = 5"
void AddHint(const Statement& s) {
  const size_t colon = s.pieces.Find(" : ");
  const bool isHint = colon != npos && colon < s.pieces.Find(" = lambda ");
  if (!isHint || HasWord(" class def else finally try ", s.pieces[0])) return;
  const size_t equals = std::min(s.pieces.Find(" = ", colon), s.pieces.Count());
  const std::string value = equals < s.pieces.Count() ? "  " + s.pieces.From(equals + 1) : "";
  s.Add(s.pieces.Until(colon), nkOut, std::string(s.pieces.Between(colon + 1, equals)) + value);
}

// Where the parameters of a routine stand: "static int add(int a) {", "Foo<T>::~Foo() {". 0: it declares none.
size_t ParametersOf(const Pieces& pieces) {
  int angles = 0;
  for (size_t at = 1; at < pieces.Count(); ++at) {
    const std::string_view piece = pieces[at], before = pieces[at - 1];
    angles += (piece == "<") - (piece == ">") - 2 * (piece == ">>");
    const bool isAttribute = before.starts_with("__") || HasWord(" alignas decltype ", before);
    if (angles > 0 || (IsGroup(piece) && isAttribute)) continue;
    if (IsGroup(piece)) return IsName(before) || before == ">" ? at : 0;
    if (!IsName(piece) && !IsGroup(piece, '[') && !HasWord(" < > >> * & && :: . ~ ? ", piece)) return 0;
  }
  return 0;
}

std::vector<std::string> ItemsOf(std::string_view list, int language) {
  std::vector<std::string> items;
  const Pieces pieces(list, language);
  int angles = 0;
  for (size_t at = 0, from = 0; at < pieces.Count(); ++at) {
    angles += (pieces[at] == "<") - (pieces[at] == ">") - 2 * (pieces[at] == ">>");
    const bool isComma = pieces[at] == "," && angles == 0;
    if (!isComma && at + 1 < pieces.Count()) continue;
    items.emplace_back(pieces.Between(from, isComma ? at : at + 1));
    from = at + 1;
  }
  return items;
}

StatementRow ParameterRow(std::string_view parameter, int language) {
  std::vector<StatementRow> none;
  const Pieces pieces(parameter, language);
  const size_t name = DeclaredName({pieces, language, none});
  if (name == 0) return {std::string(parameter) + " (in) &", {}};  // "void", "int (*f)(int)"
  const size_t equals = std::min(pieces.Find(" = ", name), pieces.Count());
  const std::string value = equals < pieces.Count() ? "  " + pieces.From(equals + 1) : "";
  return {std::string(pieces[name]) + " (in) &",
          pieces.Until(name) + std::string(pieces.Between(name + 1, equals)) + value};
}

// The access words of C# are signs of the row; "private" and "public" together say that there is none.
void AddMember(const Statement& s, StatementRow row) {
  if (!s.Is(IsCSharpLanguage)) return s.rows.push_back(std::move(row));
  const std::string_view word = SplitAt(row.text, " ").before;
  if (!HasWord(" private protected public ", word)) {
    s.rows.push_back(row);
    if (row.title.ends_with('+')) s.rows.push_back({row.title + " `", row.text, row.below});
    s.rows.push_back({row.title + " $ `", row.text, row.below});
    return;
  }
  row.text.erase(0, std::min(word.size() + 1, row.text.size()));
  if (word == "public") s.rows.push_back(row);
  row.title += word == "public" ? " $" : word == "private" ? " `" : " #";
  s.rows.push_back(std::move(row));
}

// "int add(int a, int b) {": what it takes stands below it.
void AddRoutine(const Statement& s) {
  constexpr std::string_view kStatements = " await case catch delete else goto new return throw using yield ";
  const Pieces& pieces = s.pieces;
  const size_t group = ParametersOf(pieces);
  if (group == 0 || HasWord(kStatements, pieces[0]) || !ControlHeadOf(pieces.From(0), s.language).word.empty()) return;
  size_t name = group - 1;
  if (pieces[name] == ">") {  // "Get<T>"
    for (int angles = 1; name > 0 && angles > 0;) {
      --name;
      angles += (pieces[name] == ">") - (pieces[name] == "<");
    }
    name -= name > 0;
  }
  while (name > 0 && HasWord(" :: . ~ ", pieces[name - 1])) name -= pieces[name - 1] == "~" || name == 1 ? 1 : 2;
  StatementRow row{std::string(pieces.Between(name, group)) + " ()", pieces.Until(name)};
  for (const std::string& parameter : ItemsOf(Inside(pieces[group]), s.language)) {
    row.below.push_back(ParameterRow(parameter, s.language));
    const std::string type = parameter.substr(parameter.find_last_of(" *&>]") + 1);
    const bool isNamed = !row.below.back().text.empty();  // "f(a, b)" is given them
    if (!isNamed && !type.empty() && !IsBuiltinTypeName(type, s.language) && type != "...") return;
  }
  const bool opensBlock = pieces.EndsWith(" { ");
  if (name == 0 && !opensBlock) return;  // "show(a * b)"
  std::string behind(pieces.Between(group + 1, pieces.Count() - opensBlock));
  if (behind == "const" || behind.starts_with("const ")) {
    row.title += " ^";
    behind = TrimLeft(std::string_view(behind).substr(5));
  }
  const bool isMade = behind.starts_with(':');  // "Foo(int a) : a(a)"
  if (isMade) behind = TrimLeft(std::string_view(behind).substr(1));
  const std::string_view gap = row.text.empty() || behind.empty()       ? ""
                               : isMade || behind.starts_with("where ") ? "  "
                                                                        : " ";
  row.text.append(gap).append(behind);
  AddMember(s, std::move(row));
}

void AddDeclaration(const Statement& s) {
  const Pieces& pieces = s.pieces;
  const size_t name = DeclaredName(s);
  if (name == 0) return;
  const std::string type = pieces.Until(name);
  if (!s.Is(IsPerlLanguage) && DeclaresSeveral(pieces, name)) return s.Add(pieces.From(name), nkOut, type);
  if (IsGroup(pieces[name + 1])) {  // "Point p(1, 2)"
    s.rows.push_back({std::string(pieces[name]) + " (out) ~", type + "  " + Inside(pieces[name + 1])});
    return;
  }
  const size_t equals = std::min(pieces.Find(" = ", name), pieces.Count());
  const std::string value = equals < pieces.Count() ? "  " + pieces.From(equals + 1) : "";
  s.Add(std::string(pieces[name]), nkOut, type + std::string(pieces.Between(name + 1, equals)) + value);
  s.Add(pieces.Until(equals).substr(type.size() + 1), nkOut, type + value);
}

// "int Twice(int x) => x * 2"
void AddArrowMember(const Statement& s) {
  const size_t arrow = s.pieces.Find(" => ");
  if (arrow == npos || arrow < 2) return;
  const size_t name = IsGroup(s.pieces[arrow - 1]) || IsGroup(s.pieces[arrow - 1], '[') ? arrow - 2 : arrow - 1;
  if (name > 0 && s.pieces.Find(" = ") > arrow && IsName(s.pieces[name]))
    s.Add(s.pieces.From(name), nkOut, s.pieces.Until(name));
}

// "list.add", "f(a).run", "await load": what can be called stands together.
size_t EndOfCallee(const Pieces& pieces) {
  constexpr std::string_view kMembers = " . -> ?. ?-> ";  // which may begin a line
  size_t end = HasWord(" await new ", pieces[0]) && pieces.HasGapBefore(1) ? 2 : 1;
  while (end < pieces.Count() && (!pieces.HasGapBefore(end) || HasWord(kMembers, pieces[end]))) ++end;
  return std::min(end, pieces.Count());
}
std::string Callee(const Pieces& pieces, size_t end) {
  std::string name;
  for (size_t at = 0; at < end; ++at) {
    name += pieces[at];
    if (at == 0 && end > 1 && HasWord(" await new ", name) && pieces.HasGapBefore(1)) name += ' ';
  }
  return name;
}

// "a[i] = 3", "total += x"
void AddAssignment(const Statement& s) {
  constexpr std::string_view kCompound = " += -= *= /= %= &= |= ^= <<= >>= >>>= **= //= &&= ||= \?\?= .= ~= @= := =~ ";
  constexpr LanguageSet kAssignsLists = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;  // "a, b = b, a"
  const size_t equals = s.pieces.Find(" = "), compound = s.pieces.Find(kCompound);
  if (s.pieces.Find(" , ") < std::min(equals, compound) && !s.Is(kAssignsLists)) return;
  // "next if $x =~ /a/" changes nothing.
  if (compound < equals && compound != EndOfCallee(s.pieces) && s.Is(IsPerlLanguage | IsRubyLanguage)) return;
  if (const size_t at = std::min(equals, compound); at != npos && at > 0) {
    const std::string target = s.pieces.Until(at);
    at == equals ? s.Add(target, nkOut, "  " + s.pieces.From(at + 1)) : s.Add(target, nkInOut, s.pieces.From(at));
  } else if (const size_t shift = s.pieces.Find(" << >> ");  // "list << x", "std::cout << x"
             shift == EndOfCallee(s.pieces) && s.pieces.HasGapBefore(shift + 1)) {
    s.Add(s.pieces.Until(shift), nkOut, "  " + s.pieces.From(shift + 1));
    s.Add(s.pieces.Until(shift), nkInOut, s.pieces.From(shift));
  }
}

void AddStep(const Statement& s) {
  const size_t last = s.pieces.Count() - 1;
  if (last > 0 && HasWord(" ++ -- ", s.pieces[last])) {
    s.Add(s.pieces.Until(last), nkInOut, std::string(s.pieces[last]));
  }
}

// "a - b", but not "show -b"
bool IsOperation(const Pieces& pieces, size_t at) {
  constexpr std::string_view kOperators =
      " + - * / % = == != < > <= >= <=> && || and or ? . =~ !~ << >> | & ^ x eq ne ";
  return HasWord(kOperators, pieces[at]) && pieces.HasGapBefore(at + 1);
}

// "list.add(x)", "new Foo(a)", and in Perl and Ruby "show(x) if y", "each(x) do |y|"
void AddCall(const Statement& s) {
  const Pieces& pieces = s.pieces;
  size_t groups = 0;
  for (size_t at = 0; at < pieces.Count(); ++at) groups += IsGroup(pieces[at]);
  if (pieces[0] == "new" && pieces.Count() > 1 && groups < 2) s.Add("new", nkFunc, pieces.From(1));
  size_t last = EndOfCallee(pieces) - 1;
  if (pieces.EndsWith(" ( ") && last + 1 == pieces.Count()) {  // with functions below it
    return s.Add(Callee(pieces, last), nkInOut, "(");
  }
  if (last + 2 == pieces.Count() && IsGroup(pieces[last + 1])) ++last;  // "show (x)"
  if (last == 0 || !IsGroup(pieces[last])) return;
  const bool isCast = last == 1 && IsGroup(pieces[0]) && IsName(Inside(pieces[0]));  // "(void)(x)"
  const std::string name = Callee(pieces, last), given = Inside(pieces[last]), behind = pieces.From(last + 1);
  if (behind.empty() && !isCast) {
    s.Add(name, nkFunc, given);
    s.Add(name, nkFunc, std::string(pieces[last]));  // "print (a, b)"
    s.AddBareCall(name, std::string(pieces[last]));
  } else if (s.Is(IsPerlLanguage | IsRubyLanguage) && (IsName(behind) || behind.starts_with('{'))) {
    s.Add(name, nkFunc, given + (given.empty() ? "" : " ") + behind);
    s.Add(name, nkFunc, given + "  " + behind);
  }
}

// "push @list, 5", "puts x if y": a name, a blank, and what it is given
void AddCommand(const Statement& s) {
  constexpr std::string_view kDefines = " class def enum function interface module package struct sub ";
  const size_t end = EndOfCallee(s.pieces);
  if (!IsName(s.pieces[0]) || HasWord(kDefines, s.pieces[0]) || IsOperation(s.pieces, end)) return;
  const std::string name = Callee(s.pieces, end);
  s.Add(name, nkFunc, s.pieces.From(end));
  if (end == s.pieces.Count()) return;
  s.AddBareCall(name, s.pieces.From(end));
}

// The lines of a text that tells what a function does
void AddLongText(const Statement& s) {
  const std::string_view text = s.pieces[0];
  const size_t open = text.find_first_of("\"'"), size = open + 3;
  if (s.pieces.Count() > 1 || !Contains(text, "\n") || open == npos || !text.ends_with(text.substr(open, 3))) return;
  s.Add(std::string(text.substr(0, size)), nkFunc,
        std::string(kHeadBodySeparator).append(text.substr(size, text.size() - size - 3)));
}

// "color: red"
void AddProperty(const Statement& s) {
  const size_t colon = s.pieces.Find(" : ");
  if (colon != npos) s.Add(s.pieces.Until(colon), nkOut, s.pieces.From(colon + 1));
}

// "Dim a(3) As Integer", "Const kMax = 5", "Set o = New Foo"
void AddBasicData(const Statement& s) {
  const Pieces& pieces = s.pieces;
  const std::string word = LowerCase(pieces[0]);
  if (const size_t target = EndOfCallee(pieces); pieces[target] == "=") {  // "o.list(i) = 5"
    return s.Add(pieces.Until(target), nkOut, "  " + pieces.From(target + 1));
  }
  const size_t first = HasWord(" const dim set ", word), end = IsGroup(pieces[first + 1]) ? first + 2 : first + 1;
  const size_t equals = std::min(pieces.Find(" = ", end), pieces.Count());
  const bool isTyped = EqualsNoCase(pieces[end], "as");
  if ((first == 0 && equals != end) || (end < equals && !isTyped)) return;
  if (pieces.Find(" , ", end) != npos) return;  // "Dim a, b" declares each in a row of its own
  const std::string value = equals < pieces.Count() ? "  " + pieces.From(equals + 1) : "";
  const std::string type(isTyped ? pieces.Between(end + 1, equals) : "");
  const std::string index(pieces.Between(first + 1, end)), gap = index.empty() || (type + value).empty() ? "" : "  ";
  const std::string_view sign = word == "const" ? " ^" : word == "set" ? " *" : "";
  s.rows.push_back({std::string(pieces[first]).append(" (out)").append(sign), index + gap + type + value});
}

// "class EXPORT Shape final : public Base {", "public final class Shape extends Base {"
void AddType(const Statement& s) {
  const Pieces& pieces = s.pieces;
  const size_t word = pieces.Find(" class interface struct ");
  if (word == npos || !pieces.EndsWith(" { ")) return;
  size_t name = word + 1;
  const auto isName = [&](size_t at) {
    return IsName(pieces[at]) && !HasWord(" extends final implements permits where ", pieces[at]);
  };
  while (isName(name + 1) || (IsGroup(pieces[name + 1]) && isName(name + 2))) ++name;  // "__declspec(dllexport)"
  size_t end = name + 1;
  if (pieces[end] == "<") {
    for (int angles = 1; angles > 0 && ++end < pieces.Count();)
      angles += (pieces[end] == "<") - (pieces[end] == ">") - 2 * (pieces[end] == ">>");
    ++end;
  }
  const std::string title(pieces.Between(name, end));
  std::string text = pieces.Until(pieces[word] == "class" ? word : word + 1);
  const auto add = [&](std::string_view words) { text.append(text.empty() || words.empty() ? "" : " ").append(words); };
  add(pieces.Between(word + 1, name));
  if (pieces[end] == "final") add(pieces[end++]);
  std::string bases(pieces.Between(end, pieces.Count() - 1));
  const bool isStruct = pieces[word] == "struct";
  if (bases.starts_with(':') && (!isStruct || s.Is(IsCSharpLanguage)))
    bases = TrimLeft(std::string_view(bases).substr(1));
  AddMember(s, {title + std::string(NodeKindSuffixes[nkClass]), text + (bases.empty() ? "" : "  " + bases)});
}

// "final class A extends B", "trait C"
void AddClass(const Statement& s) {
  const size_t word = s.pieces.Find(" class enum interface trait ");
  for (size_t at = 0; at < word; ++at) {
    if (!HasWord(" abstract final readonly ", s.pieces[at])) return;
  }
  if (!IsName(s.pieces[word + 1])) return;
  const std::string before(s.pieces.Between(0, s.pieces[word] == "class" ? word : word + 1));
  const std::string behind = s.pieces.From(word + 2), gap = before.empty() || behind.starts_with(':') ? "" : " ";
  s.Add(std::string(s.pieces[word + 1]), nkClass, before + (behind.empty() ? "" : gap + behind));
}

struct Rule {
  void (*add)(const Statement&);
  LanguageSet languages = {~uint64_t{0}};
};
constexpr LanguageSet kDeclaresWithSigns =
    IsCOrCppLanguage | IsJavaLanguage | IsScriptLanguage | LanguageSet::Of(kLSL, kNone);
constexpr Rule kRules[] = {
    {AddProperty, IsStyleSheetLanguage},
    {AddClass, IsPhpLanguage},
    {AddType, IsCppOrCSharpLanguage | IsJavaLanguage},
    {AddBasicData, IsBasicLanguage},
    {AddPhrase, kDeclaresWithSigns},
    {AddFunctionPointer, IsCOrCppLanguage},
    {AddHint, IsPythonLanguage},
    {AddLongText, IsPythonLanguage},
    {AddArrowMember, IsCSharpLanguage},
    {AddDeclaration, kDeclaresWithSigns},
    {AddRoutine, IsCOrCppLanguage | IsJavaLanguage},
    {AddAssignment, kDeclaresWithSigns},
    {AddStep, kDeclaresWithSigns},
    {AddCall},
    {AddCommand},
};
void AddByRules(const Statement& statement) {
  for (const Rule& rule : kRules) {
    if (rule.languages(statement.language)) rule.add(statement);
  }
}

}  // namespace

ControlHead ControlHeadOf(std::string_view statement, int language) {
  struct HeadWord {
    std::string_view typed, title;
    LanguageSet languages = {~uint64_t{0}};
  };
  // Longer ones first.
  constexpr HeadWord kHeads[] = {
      {"else if", "elseif"},
      {"if constexpr", "if constexpr", IsCppLanguage},
      {"for await", "for await", IsJavaScriptLanguage},
      {"await foreach", "await foreach", IsCSharpLanguage},
      {"await using", "await using", IsCSharpLanguage},
      {"do while", "dowhile", IsBasicLanguage},
      {"do until", "dountil", IsBasicLanguage},
      {"select case", "switch", IsBasicLanguage},
      {"case else", "default", IsBasicLanguage},
      {"case", "case", IsBasicLanguage},
      {"else", "else", IsBasicLanguage},
      {"do", "do", IsBasicLanguage},
      {"elseif", "elseif"},
      {"elsif", "elsif"},
      {"elif", "elif"},
      {"except", "except"},
      {"if", "if"},
      {"unless", "unless"},
      {"while", "while"},
      {"until", "until"},
      {"foreach", "foreach"},
      {"for", "for"},
      {"switch", "switch"},
      {"fixed", "fixed", IsCSharpLanguage},
      {"lock", "lock"},
      {"synchronized", "synchronized"},
      {"try", "try"},
      {"using", "using"},
      {"with", "with"},
  };
  Pieces pieces(statement, language);
  if (IsPythonLanguage(language) && HasWord(" async case match ", pieces[0]) && statement.ends_with(':')) {
    return {std::string(statement), "", std::string(statement)};  // "match x:" is a title as it stands
  }
  for (const HeadWord& head : kHeads) {
    const auto [first, second, isPhrase] = SplitAt(head.typed, " ");
    if (!EqualsNoCase(pieces[0], first) || (isPhrase && !EqualsNoCase(pieces[1], second)) || !head.languages(language))
      continue;
    const size_t words = isPhrase ? 2 : 1;
    const std::string word(head.typed),
        title(isPhrase || IsBasicLanguage(language) || !EqualsNoCase(head.title, pieces[0]) ? head.title : pieces[0]);
    if (!kHasBareHeads(language)) {
      const std::string_view group = pieces[words];
      if (!IsGroup(group)) return {};
      return {title, Inside(group), word + std::string(group)};
    }
    size_t end = pieces.Count();
    if (end > words && HasWord(" : then do ", LowerCase(pieces[end - 1]))) --end;
    const std::string condition(pieces.Between(words, end));
    return {title, condition, word + " " + condition};
  }
  return {};
}

std::vector<StatementRow> StatementRows(std::string_view typed, int language) {
  if (language == kSQL) return QueryRows(typed);
  const size_t block = IsRubyLanguage(language) && typed.ends_with('|') ? typed.rfind("{|") : npos;
  if (block != npos && block > 0 && typed[block - 1] != ' ') {  // "a.each{|x|": what it takes along is none of its name
    return StatementRows(std::string(typed.substr(0, block)) + " " + std::string(typed.substr(block)), language);
  }
  std::vector<StatementRow> rows;
  Pieces pieces(typed, language);
  if (pieces[0] == "}") pieces.DropFirst();  // that of the block before, which writes it
  while (pieces.EndsWith(" ; ")) pieces.DropLast();
  const bool hasBrace = pieces.EndsWith(" { ");
  const std::string head = hasBrace ? pieces.From(0) : "";
  if (hasBrace) pieces.DropLast();
  const Statement statement{pieces, language, rows};
  if (pieces.Count() == 0) {
    if (hasBrace) statement.Add("_", nkFunc);
    return rows;
  }
  if (IsJavaScriptLanguage(language) && IsGroup(pieces[0]) && pieces[0].ends_with('{')) {
    statement.Add(pieces.From(0), nkOut);  // "(function() {", which may be called behind its end
  }
  if (HasWord(" case default ", pieces[0]) && pieces.EndsWith(" : ")) {
    if (hasBrace && pieces[0] == "default") statement.Add(head, nkFunc);
    if (hasBrace) statement.Add("case", nkFunc, pieces.From(1) + " {");
    pieces.DropLast();
  }
  if (const ControlHead control = ControlHeadOf(pieces.From(0), language); !control.word.empty()) {
    statement.Add(control.word, nkFunc, control.condition);
    if (IsRubyLanguage(language) && pieces.EndsWith(" do then ")) {
      statement.Add(control.word, nkFunc, control.condition + " " + std::string(pieces[pieces.Count() - 1]));
    }
  }
  if (IsPythonLanguage(language) && pieces.Count() > 1 && pieces.EndsWith(" : ")) pieces.DropLast();  // "else:"
  const Pieces whole(head, language);
  // "const o = {", "auto f = [](int x) {": what stands below it is the value.
  const bool opensValue = hasBrace && (pieces.EndsWith(" = ") || OpensFunctionValue(head));
  if (opensValue) AddByRules({whole, language, rows});
  AddByRules(statement);
  if (hasBrace && !opensValue) AddByRules({whole, language, rows});
  const size_t end = EndOfCallee(pieces);
  const bool isCallee = end == pieces.Count();
  const std::string title = isCallee ? Callee(pieces, end) : pieces.From(0);
  statement.Add(title, nkFunc);
  if (!isCallee) statement.Add(pieces.Until(end), nkInOut, pieces.From(end));
  statement.Add(title, nkInOut);
  if (hasBrace && pieces.EndsWith(" default ")) statement.Add(head, nkOut);  // "export default {"
  if (hasBrace) statement.Add(head, nkFunc);
  if (hasBrace && IsStyleSheetLanguage(language)) {  // more selectors than a title can show: the last is its name
    size_t last = pieces.Find(" , ");
    for (size_t next = last; next != npos; next = pieces.Find(" , ", next + 1)) last = next;
    if (last != npos) statement.Add(pieces.From(last + 1), nkFunc, pieces.Until(last + 1));
  }
  const bool isMember = HasWord(" . -> ?. ?-> ", pieces[1]);       // which may begin a line
  if ((isMember || !pieces.HasGapBefore(1)) && pieces[1] != "::")  // too long for a title
    statement.Add(pieces.Until(1), nkInOut, pieces.From(1));
  return rows;
}

// "if (a) { b(); }" would get a ";" behind it.
static bool EndsBlockAsStatement(Node* row, const SourceTokens& typed, int language) {
  const bool endsBlock = !typed.code.empty() && typed.code.back() == "}" && !IsJavaScriptLanguage(language);
  return endsBlock && TrimRight(WrittenBy(row, row)).ends_with("};");
}

Node* CreateStatementRow(LinePlace at, std::string_view statement, const SourceTokens& typed, int language) {
  constexpr std::string_view kBranches = " catch continue else elseif elsif finally ";
  if (typed.code.size() > 1 && typed.code[0] == "}") {
    if (!HasWord(kBranches, typed.code[1])) return nullptr;  // "} while (x);" and "});" are no statements
    SourceTokens branch = typed;
    branch.code.erase(branch.code.begin());
    return CreateStatementRow(at, statement, branch, language);
  }
  std::string note = typed.comment;
  if (!note.empty()) {  // "f(true /* now */)" keeps its own
    const Pieces pieces(statement, language);
    const size_t own = TokensOf(pieces.From(0), language).comment.size();
    note = TrimLeft(std::string_view(typed.comment).substr(own));
    if (!note.empty()) note.insert(0, kHeadBodySeparator);
  }
  const KeptElsewhere kept;  // nothing is lost that was there before
  for (const StatementRow& row : StatementRows(statement, language)) {
    const ParsedTitle parsed = ParseTitle(row.title);
    if (parsed.nameCut || parsed.title != row.title) continue;  // too long, or with a separator in it
    Node* const node = CreateNode(at.anchor->Parent() ? at.place : Place::LastChild, at.anchor, row.title,
                                  EncodeLineBreaks(row.text) + note);
    for (const StatementRow& each : row.below) CreateNode(Place::LastChild, node, each.title, each.text);
    if (Writes(node, node, node, typed, language) && !EndsBlockAsStatement(node, typed, language)) return node;
    EraseNode(node);
  }
  return nullptr;
}
