#include "entry/conversion/source_line.h"

#include <algorithm>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/conversion/line_converter.h"
#include "entry/conversion/scan.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/title.h"

size_t FindTitleMark(std::string_view mark, std::string_view text, int language) {
  size_t at = text.find(mark);
  if (at == scan::npos) return at;
  int brackets = 0;
  for (const SourceToken& token : ScanSource(text, language)) {
    if (token.begin > at) break;
    const std::string_view code = text.substr(token.begin, token.end - token.begin);
    const bool isApostrophe =
        code.starts_with('\'') && token.begin > 0 && scan::IsIdentifier(text.substr(token.begin - 1, 1));
    const bool isTitle = token.isOpen || isApostrophe || code.starts_with("//");  // don't () // why
    const bool divides = brackets > 0 && code == "//";                            // f(a // 2)
    if (at < token.end && (!isTitle || divides)) at = text.find(mark, token.end);
    if (code == "(" || code == "[") ++brackets;
    if (code == ")" || code == "]") --brackets;
  }
  return at;
}

namespace {

// What was typed, and what stands in it before a "//".
struct TypedText {
  TypedText(std::string_view typed, int itsLanguage)
      : language(itsLanguage),
        text(typed),
        comment(FindTitleMark("//", text, language)),
        statement(TrimRight(text.substr(0, comment))),
        blank(statement.find(' ')),
        word(LowerCase(statement.substr(0, std::min(blank, statement.find('('))))) {}

  const int language;
  const std::string_view text;
  const size_t comment;
  const std::string_view statement;
  const size_t blank;
  const std::string word;
};

// How a text looks. Those that name a mark ask for it, the others know what they look for.
bool Always(const TypedText&, std::string_view) { return true; }
bool Begins(const TypedText& t, std::string_view mark) { return t.text.starts_with(mark); }
bool Holds(const TypedText& t, std::string_view mark) { return Contains(t.text, mark); }
bool HoldsOutside(const TypedText& t, std::string_view mark) {  // of its texts
  return FindTitleMark(mark, t.text, t.language) != scan::npos;
}
bool EndsText(const TypedText& t, std::string_view mark) { return t.text.ends_with(mark); }
bool HoldsAnyOf(const TypedText& t, std::string_view marks) { return t.text.find_first_of(marks) != scan::npos; }
bool IsOneOf(const TypedText& t, std::string_view words) {
  constexpr LanguageSet kAnyCase = IsBasicLanguage | LanguageSet::Of(kSQL);
  return kAnyCase(t.language) ? HasWord(words, LowerCase(t.text)) : HasWord(words, t.text);
}
bool BeginsWithWord(const TypedText& t, std::string_view words) { return HasWord(words, t.word); }
// The statement alone.
bool IsStatementOf(const TypedText& t, std::string_view words) { return HasWord(words, t.statement); }
bool Ends(const TypedText& t, std::string_view mark) { return t.statement.ends_with(mark); }
bool Says(const TypedText& t, std::string_view mark) { return Contains(t.statement, mark); }

bool IsStatementOfUnderscore(const TypedText& t, std::string_view) {
  if (t.text[0] == '_' && IsStyleSheetLanguage(t.language)) return t.text.ends_with(';') && Contains(t.text, ":");
  if (t.text[0] != '_' || !IsProgrammingLanguage(t.language)) return false;
  if (t.statement.ends_with(';') || t.statement.ends_with('{')) return true;
  constexpr std::string_view kEnds[] = {":", ")", "++", "--"}, kOperators[] = {"= ", " && ", " || "};  // "_x += 1"
  const bool isStatement = std::ranges::any_of(kEnds, [&](auto end) { return t.text.ends_with(end); }) ||
                           std::ranges::any_of(kOperators, [&](auto sign) { return Contains(t.text, sign); });
  return isStatement && t.comment == scan::npos && !t.text.ends_with(" ()");
}
bool IsTextWithTags(const TypedText& t, std::string_view) {
  return Contains(t.text, "<") && IsTextOfPage(t.text, t.language, true);
}
bool BeginsStatement(const TypedText& t, std::string_view words) {
  const size_t end = t.text.find(' ');
  return end != scan::npos && !Contains(t.text, "//") && HasWord(words, t.text.substr(0, end));
}
bool IsTitleOfDirective(const TypedText& t, std::string_view) {
  return t.text[0] == '#' && Contains(t.text, " // ") && (t.blank == scan::npos || t.statement.ends_with(" ()"));
}
bool HasOwnComment(const TypedText& t, std::string_view) {
  const std::string_view opener = Languages[t.language].commentStart;
  return opener != "//" && !opener.empty() && scan::FindUnquoted(opener, t.text) != scan::npos;
}
bool EndsWithComment(const TypedText& t, std::string_view) { return t.text.ends_with("*/"); }
bool EndsCode(const TypedText& t, std::string_view marks) {
  const std::vector<std::string> code = TokensOf(t.text, t.language).code;
  return !code.empty() && Contains(marks, code.back());
}
bool StandsInBlock(const TypedText& t, std::string_view) {  // the "//"
  return t.comment != scan::npos && std::ranges::count(t.statement, '{') > std::ranges::count(t.statement, '}');
}
bool Divides(const TypedText& t, std::string_view) {
  if (t.comment == scan::npos || t.comment == 0) return false;
  const std::string_view behind = t.text.substr(t.comment + 2);
  const bool isValue = behind.size() > 1 && behind[0] == ' ' &&
                       (scan::IsIdentifier(behind.substr(1, 1)) || IsDigit(behind[1]) || behind[1] == '(');
  const bool isTitle = scan::IsIdentifier(ReplaceAll(t.statement, ".", "_")) || Contains(t.statement, " (");
  const bool isTight =
      !behind.starts_with(' ') && t.text[t.comment - 1] != ' ' && Contains(t.statement, " ");  // x = a//2
  return behind.starts_with('=') || isTight || (isValue && !isTitle);
}
bool HasNoStatement(const TypedText& t, std::string_view) { return t.statement.empty(); }
bool HasComment(const TypedText& t, std::string_view) { return t.comment != scan::npos; }
bool EndsBehindList(const TypedText& t, std::string_view words) {
  return Contains(t.statement, ")") && HasWord(words, t.statement.substr(t.statement.rfind(' ') + 1));
}
bool IsTemplateHead(const TypedText& t, std::string_view) {
  return t.statement.starts_with("template") && t.statement.ends_with('>');
}
bool IsLabel(const TypedText& t, std::string_view) {
  return t.statement == "default:" || (t.statement.starts_with("case ") && t.statement.ends_with(':'));
}
bool IsSection(const TypedText& t, std::string_view) {
  return t.statement.ends_with(':') && HasWord(" private protected public ", t.word);
}
bool IsJumpLabel(const TypedText& t, std::string_view) {
  return t.statement.ends_with(':') && scan::IsIdentifier(t.statement.substr(0, t.statement.size() - 1));
}
bool HoldsCompound(const TypedText& t, std::string_view) {
  const size_t equals = scan::FindStatementMark("=", t.statement);
  return equals != scan::npos && equals > 1 && Contains("+-*/%&|^", t.statement.substr(equals - 1, 1));
}
bool IsKeywordWithList(const TypedText& t, std::string_view) {
  return Contains(t.statement, "(") && IsKeyword(t.word, t.language);
}
bool Declares(const TypedText& t, std::string_view words) { return t.blank != scan::npos && HasWord(words, t.word); }
bool GivesValue(const TypedText& t, std::string_view) {
  const size_t equals = scan::FindStatementMark("=", t.statement);
  return equals != scan::npos && t.blank <= equals;
}
bool IsOneWord(const TypedText& t, std::string_view) { return t.blank == scan::npos; }
bool IsMacro(const TypedText& t, std::string_view) {
  return Contains(t.statement, "_") && t.statement[0] != '_' && scan::IsMacroName(t.statement);
}
bool NamesMember(const TypedText& t, std::string_view) {
  return Contains(t.statement, ".") && scan::IsIdentifier(t.statement);
}
bool HoldsEquals(const TypedText& t, std::string_view) {
  return scan::FindStatementMark("=", t.statement) != scan::npos;
}
bool HasArguments(const TypedText& t, std::string_view) {
  return Contains(t.statement.substr(t.blank), ",") && !Contains(t.statement.substr(0, t.blank), ",");
}
bool BeginsArgument(const TypedText& t, std::string_view marks) {
  return Contains(marks, t.statement.substr(t.blank + 1, 1));
}
bool HoldsLiteral(const TypedText& t, std::string_view marks) { return t.statement.find_first_of(marks) != scan::npos; }
bool HoldsOperator(const TypedText& t, std::string_view operators) {
  const std::vector<std::string> words = Split(t.statement, " ");
  return std::any_of(words.begin() + 1, words.end(), [&](const std::string& word) { return HasWord(operators, word); });
}
bool HoldsAs(const TypedText& t, std::string_view) { return FindNoCase(t.statement, " as ") != scan::npos; }
bool CallsMember(const TypedText& t, std::string_view) { return Contains(t.statement.substr(0, t.blank), "."); }
bool BeginsWithKeyword(const TypedText& t, std::string_view) { return IsKeyword(t.word, t.language); }

constexpr LanguageSet kPages = IsMarkupLanguage | LanguageSet::Of(kDTD), kLisps = LanguageSet::Of(kLisp),
                      kStyles = IsStyleSheetLanguage, kTables = LanguageSet::Of(kSQL);
constexpr LanguageSet kSheets = kStyles | kTables | IsVrmlLanguage;
constexpr LanguageSet kTyped = IsCOrCppLanguage | IsJavaLanguage;
constexpr LanguageSet kBraces = kTyped | IsJavaScriptLanguage | IsPhpLanguage;
constexpr LanguageSet kScripts = IsBasicLanguage | IsPythonLanguage | IsRubyLanguage;

constexpr std::string_view kDeclaringWords =
    " abstract class const enum export final import include interface let namespace partial private protected public "
    "require static struct typedef union use using var ";
constexpr std::string_view kFirstWords =
    " assert async await class def del dim function global lambda nonlocal module on private property public raise "
    "select set sub yield ";

constexpr bool kSource = true, kTitle = false;

// The first row that fits tells what a text is.
constexpr struct {
  bool answer;
  LanguageSet languages;
  bool (*looks)(const TypedText&, std::string_view mark);
  std::string_view mark = {};
} kSigns[] = {
    {kTitle, kAnyLanguage, HoldsOutside, " %% "},      // printf("%d %% done", 5) is none
    {kSource, kAnyLanguage, IsStatementOfUnderscore},  // _count++;
    {kTitle, kAnyLanguage, Begins, "_"},               // _color // red
    {kSource, IsPhpLanguage, Begins, "?>"},
    {kSource, kPages, Begins, "<"},
    {kSource, kPages, IsTextWithTags},  // one <b>two</b>
    {kTitle, kPages, Always},
    {kSource, kLisps, Begins, "("},
    {kTitle, kLisps, Always},
    {kTitle, kStyles, Holds, " // "},     // url(http://a.b) is none
    {kSource, kTables, Begins, "--"},     // -- http://a.b
    {kSource, kTables, EndsText, " //"},  // END //
    {kTitle, kTables | IsVrmlLanguage, Holds, "//"},
    {kSource, kTables, IsOneOf, " ( / begin commit end go rollback "},
    {kSource, kSheets, HoldsAnyOf, " :{;"},
    {kTitle, kSheets, Always},
    {kSource, kAnyLanguage, Begins, "/*"},
    {kSource, kAnyLanguage, Begins, "//"},
    {kSource, kBraces, Begins, "}"},
    {kSource, kBraces, IsOneOf, " do "},
    {kSource, kBraces, IsStatementOf, " else finally try "},  // which may have a remark behind it
    {kSource, IsBasicLanguage, IsOneOf, " do else finally try "},
    {kSource, kBraces, BeginsStatement, " await delete new return throw yield "},
    {kSource, IsPerlLanguage, BeginsStatement, " die return "},
    {kSource, IsPerlLanguage, IsOneOf, " ... "},                              // still to be written
    {kSource, IsCOrCppLanguage, IsStatementOf, " #else #endif #endregion "},  // #endif // A
    {kTitle, IsCOrCppLanguage, IsTitleOfDirective},                           // #define // A 1
    {kSource, IsCOrCppLanguage, Begins, "#"},
    {kSource, IsCSharpLanguage, Begins, "["},  // [Flags]
    {kSource, kAnyLanguage, HasOwnComment},
    {kSource, kAnyLanguage, EndsWithComment},
    {kSource, IsPerlLanguage, EndsCode, ";{"},
    {kSource, IsPerlLanguage, StandsInBlock},  // else { s/a// }
    {kSource, IsRubyLanguage, IsOneOf, " begin else ensure rescue "},
    {kSource, IsPythonLanguage, Divides},  // x = 7 // 2

    {kSource, IsRubyLanguage, Holds, "\\//"},  // a.sub(/^\//, "")

    // A comment may follow a statement, while a node's name is followed by its text.
    {kTitle, kAnyLanguage, HasNoStatement},
    {kSource, kAnyLanguage, Ends, ";"},
    {kSource, kAnyLanguage, Ends, "{"},
    {kSource, kAnyLanguage, Ends, "}"},
    {kSource, kTyped, Ends, ","},  // RED,
    {kTitle, kAnyLanguage, Ends, " ()"},
    {kSource, kAnyLanguage, Ends, ")"},
    {kSource, kBraces, IsLabel},
    {kTitle, kAnyLanguage, HasComment},
    {kSource, IsCppLanguage, EndsBehindList, " const final noexcept override "},  // int size() const
    {kSource, IsCppLanguage, IsTemplateHead},
    {kSource, kAnyLanguage, Ends, "++"},
    {kSource, kAnyLanguage, Ends, "--"},
    {kSource, kAnyLanguage, IsLabel},
    {kSource, IsPythonLanguage, Ends, ":"},
    {kSource, IsCppFamilyLanguage, EndsBehindList, " : "},  // Foo(int a) : and the calls of its bases below
    {kSource, kBraces | IsPerlLanguage, IsJumpLabel},
    {kSource, IsCppLanguage, IsSection},  // public slots:
    {kTitle, kAnyLanguage, Ends, ":"},
    {kSource, kAnyLanguage, HoldsCompound},  // x += 1
    {kSource, IsPascalLanguage, Says, ":="},
    {kSource, IsPascalLanguage, Ends, " do"},
    {kSource, IsPascalLanguage, Ends, " then"},
    {kTitle, IsPascalLanguage, Always},
    {kSource, kAnyLanguage, IsKeywordWithList},       // if (x) break
    {kSource, IsJavaScriptLanguage, Says, ") { "},    // function f() { var x = 1
    {kSource, kBraces, Declares, kDeclaringWords},    // public class Foo, whose block may open with the next line
    {kSource, kBraces | IsPerlLanguage, GivesValue},  // x = a, which may go on with "+ b"

    {kSource, IsPhpLanguage, Declares, " function "},  // function f(): int, whose block opens with the next line
    {kSource, IsRubyLanguage, Ends, " do"},            // loop do

    {kSource, IsPerlLanguage, Says, "->"},  // $list->first, which may go on with the next line

    {kSource, IsCppLanguage, Says, " << "},                     // out << a, which goes on with "<< b"
    {kSource, IsPerlLanguage, Begins, "*"},                     // *A::b, which goes on with "= \&c;"
    {kSource, IsRubyLanguage, Says, "{|"},                      // list.each{|a|
    {kSource, IsPythonLanguage | IsRubyLanguage, HoldsEquals},  // x=""

    // Where statements end with their line, there is less to tell them.
    {kSource, IsPythonLanguage, NamesMember},  // self.size, which calls nothing
    {kSource, IsCOrCppLanguage, IsMacro},      // Q_OBJECT
    {kTitle, kAnyLanguage, IsOneWord},
    {kSource, kBraces | IsPerlLanguage, HoldsLiteral, "\"'"},  // die "text", which goes on with the next line
    {kSource, IsPerlLanguage, HoldsLiteral, "$@%"},            // return $x
    {kSource, IsBasicLanguage, HoldsEquals},
    {kSource, kScripts, Says, "("},
    {kSource, IsBasicLanguage | IsRubyLanguage, HasArguments},  // puts a, b
    {kSource, kScripts, BeginsArgument, "\"':@[{#"},            // attr_reader :name
    {kSource, IsPythonLanguage | IsRubyLanguage, HoldsLiteral, "\"'[{"},
    {kSource, kScripts, HoldsOperator, " + - * / % ** == != < > <= >= && || ? "},  // a + b, the value of a method
    {kSource, IsBasicLanguage, BeginsWithWord, " attribute const event implements rem declare enum open static type "},
    {kSource, IsPythonLanguage, Says, ": "},  // x: int
    {kSource, IsPythonLanguage, BeginsStatement, " not "},
    {kSource, IsBasicLanguage, HoldsAs},     // x As Integer
    {kSource, IsBasicLanguage, Says, ";"},   // Print x; y
    {kSource, IsRubyLanguage, CallsMember},  // base.extend Methods
    {kSource, IsRubyLanguage, BeginsWithWord, " extend include p pp print printf puts require super undef "},
    {kSource, IsRubyLanguage, Says, " << "},
    {kSource, IsRubyLanguage, Says, " do |"},
    {kSource, IsRubyLanguage, Says, " if "},
    {kSource, IsRubyLanguage, Says, " unless "},
    {kSource, kScripts, BeginsWithKeyword},
    {kSource, kScripts, BeginsWithWord, kFirstWords},
};

}  // namespace

bool DeclaresVariable(std::string_view text, int language) {
  if (!(IsCOrCppLanguage | IsJavaLanguage | LanguageSet::Of(kLSL))(language)) return false;
  const size_t name = text.rfind(' '), start = text.find_first_not_of("*& ", name);
  if (name == std::string_view::npos || start == std::string_view::npos) return false;
  const std::string_view variable = text.substr(start);
  return scan::IsIdentifier(variable.substr(0, variable.find('['))) && variable != "main" &&
         std::ranges::all_of(Split(TrimRight(text.substr(0, name)), " "), [&](std::string_view word) {
           return IsBuiltinTypeName(word.substr(0, word.find_first_of("*&[")), language);
         });
}

bool DeclaresWithPartsOfType(std::string_view text, int language) {
  const auto [type, name, hasName] = SplitAt(text, " ");
  return kTyped(language) && hasName && scan::IsIdentifier(name) && !Contains(name, ".") &&
         scan::IsIdentifier(type.substr(0, 1)) && type.find_first_of(".:<[") != scan::npos &&
         !Contains(".:,;", type.substr(type.size() - 1));
}

bool ReadsAsSource(std::string_view text, int language) {
  text = Trim(text);
  if (text.empty() || text == "{" || language == kNone || IsTextLanguage(language)) return false;
  const TypedText typed(text, language);
  const auto* sign = std::ranges::find_if(
      kSigns, [&](const auto& row) { return row.languages(language) && row.looks(typed, row.mark); });
  return sign != std::end(kSigns) && sign->answer;
}

constexpr LanguageSet kHoldsFunctions = IsCppFamilyLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage;

bool ClosesBlock(std::string_view text, int language) {
  const std::string lowered = LowerCase(Trim(text));
  if (kHoldsFunctions(language) && ClosesFunctionValue(text)) return true;
  if (!lowered.empty() && Contains(")]}", lowered.substr(0, 1))) {
    return lowered.find_first_not_of(")]}, ;") == std::string::npos;
  }
  if (IsMarkupLanguage(language)) return lowered.starts_with("</") && lowered.find('>') + 1 == lowered.size();
  if (IsPascalLanguage(language)) return lowered == "end" || lowered == "end;" || lowered == "end.";
  if (IsRubyLanguage(language)) return lowered == "end" || lowered.starts_with("end.");
  if (!IsBasicLanguage(language)) return false;
  constexpr std::string_view kBlocks =
      " class enum function if module namespace property select structure sub try type while with ";
  return (lowered.starts_with("end ") && HasWord(kBlocks, lowered.substr(4))) || lowered == "loop" ||
         lowered == "wend" || lowered == "next" || lowered.starts_with("next ");
}

bool IsTextOfPage(std::string_view text, int language, bool commaSeparates) {
  text = Trim(text);
  if (!IsMarkupLanguage(language) || text.empty() || Contains("_<?!", text.substr(0, 1)) || Contains(text, "%%"))
    return false;
  // "p // text" and "href = "x"" begin with a name, "a href="x"" with an element and its attribute.
  const size_t mark = std::min(text.find(" // "), text.find('='));
  if (text.find('<') < mark || scan::FindUnquoted("</", text) != scan::npos) return true;
  if (mark != std::string_view::npos) {
    const std::string_view name = TrimRight(text.substr(0, mark));
    const std::vector<std::string> words = Split(name, " ");
    const bool hasKind = std::ranges::any_of(NodeKindSuffixes, [&](auto kind) { return Contains(name, kind); });
    const bool isTitle = words.size() == 1 || hasKind || IsHtmlTagName(words[0]);
    return !isTitle || words[0].find_first_of("$<{'\"") != std::string::npos;  // "$a = 1;" is no attribute
  }
  if (Contains(text, "//") && !Contains(text, " ")) return false;
  if (Contains("$[(", text.substr(0, 1)) || text.ends_with('(')) return true;
  // "{name}" and "end." name nothing.
  if (text.find_first_of("{}<>@") != std::string_view::npos || Contains(".,;", text.substr(text.size() - 1)))
    return true;
  const std::vector<std::string> items = commaSeparates ? Split(text, ",") : std::vector{std::string(text)};
  return std::ranges::any_of(items, [](std::string_view item) { return Contains(Trim(item), " "); });
}

std::string NameBehindBlock(std::string_view text) {
  text = Trim(text);
  if (!text.starts_with('}') || !text.ends_with(';')) return {};
  text = Trim(text.substr(1, text.size() - 2));
  return scan::IsIdentifier(text) ? std::string(text) : std::string();
}

std::string PostTestOf(std::string_view text, int language) {
  text = Trim(text);
  if (IsBasicLanguage(language)) {
    for (const std::string_view word : {"while ", "until "}) {
      if (StartsWithNoCase(text, "loop " + std::string(word))) return std::string(word).append(Trim(text.substr(11)));
    }
    return {};
  }
  if (!text.starts_with('}') || !text.ends_with(';')) return {};
  text = Trim(text.substr(1, text.size() - 2));
  const std::string_view condition = TrimLeft(text.substr(std::min<size_t>(text.size(), 5)));
  const std::string word(text.substr(0, 5));
  const bool isTest = word == "while" || (word == "until" && IsPerlLanguage(language));
  return isTest && condition.starts_with('(') ? word + " " + scan::UnwrapCondition(condition) : std::string();
}
