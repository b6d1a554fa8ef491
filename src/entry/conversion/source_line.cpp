#include "entry/conversion/source_line.h"

#include <algorithm>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/conversion/scan.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"

namespace {

// Where statements end with their line, only their first word tells.
constexpr LanguageSet kEndsWithLine = IsBasicLanguage | IsPythonLanguage | IsRubyLanguage | LanguageSet::Of(kSQL);
constexpr std::string_view kFirstWords[] = {"assert",   "async",  "await",  "class",    "def",    "del",    "dim",
                                            "function", "global", "lambda", "nonlocal", "module", "on",     "private",
                                            "property", "public", "raise",  "set",      "sub",    "select", "yield"};
constexpr std::string_view kBasicWords[] = {"attribute", "const", "event", "implements", "rem",
                                            "declare",   "enum",  "open",  "static",     "type"};

// Where a block may open with the next line: "public class Foo", "struct Point".
constexpr std::string_view kDeclaringWords =
    " abstract class const enum export final import include interface let namespace partial private protected public "
    "require static struct typedef union use using var ";
constexpr LanguageSet kDeclaresWithWords = IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage;

// "a + b" on a line of its own is the value of a method.
bool HoldsOperator(std::string_view text) {
  constexpr std::string_view kOperators = " + - * / % ** == != < > <= >= && || ? ";
  const std::vector<std::string> words = Split(text, " ");
  return std::any_of(words.begin() + 1, words.end(),
                     [&](const std::string& word) { return HasWord(kOperators, word); });
}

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

bool ReadsAsSource(std::string_view text, int language) {
  text = Trim(text);
  if (text.empty() || text == "{" || Contains(text, " %% ") || language == kNone || IsTextLanguage(language))
    return false;
  if (text[0] == '_') {  // "_note" and "_color // red" are no names of a program
    const bool isStatement = Contains(";{:)", text.substr(text.size() - 1)) || Contains(text, " = ");
    return isStatement && IsProgrammingLanguage(language) && !Contains(text, " // ") && !text.ends_with(" ()");
  }
  if (IsMarkupLanguage(language) || language == kDTD) {
    return text[0] == '<' || (Contains(text, "<") && IsTextOfPage(text, language, true));
  }
  if (language == kLisp) return text[0] == '(';
  if (IsStyleSheetLanguage(language) || IsVrmlLanguage(language) || language == kSQL) {
    const std::string_view mark = IsStyleSheetLanguage(language) ? " // " : "//";  // "url(http://a.b)"
    return !Contains(text, mark) && text.find_first_of(" :{;") != std::string_view::npos;
  }
  if (text.starts_with("/*") || text.starts_with("//")) return true;
  if (kDeclaresWithWords(language)) {
    constexpr std::string_view kHeads = " do else finally try ", kStatements = " await delete new return throw yield ";
    const size_t end = std::min(text.find(' '), text.size());
    if (text[0] == '}' || HasWord(kHeads, text)) return true;
    if (HasWord(kStatements, text.substr(0, end)) && end < text.size() && !Contains(text, "//")) return true;
  }
  if (text[0] == '#' && IsCOrCppLanguage(language)) return !Contains(text, " // ");

  const std::string_view opener = Languages[language].commentStart;
  if (opener != "//" && !opener.empty() && scan::FindUnquoted(opener, text) != scan::npos) return true;
  if (text.ends_with("*/")) return true;
  // A comment may follow a statement, while a node's name is followed by its text.
  const size_t comment = scan::FindUnquoted("//", text);
  const std::string_view statement = TrimRight(text.substr(0, comment));
  if (IsPerlLanguage(language)) {
    const std::vector<std::string> code = TokensOf(text, language).code;
    if (!code.empty() && Contains(";{", code.back())) return true;
  }
  if (IsRubyLanguage(language) && HasWord(" begin else ensure rescue ", text)) return true;
  if (IsPythonLanguage(language) && comment != scan::npos) {  // there it divides: "x = 7 // 2", "x //= 2"
    const std::string_view behind = text.substr(comment + 2);
    const bool isValue = behind.size() > 1 && behind[0] == ' ' &&
                         (scan::IsIdentifier(behind.substr(1, 1)) || IsDigit(behind[1]) || behind[1] == '(');
    const bool isTitle = scan::IsIdentifier(ReplaceAll(statement, ".", "_")) || Contains(statement, " (");
    if (behind.starts_with('=') || (isValue && !isTitle)) return true;
  }
  if (statement.empty()) return false;
  const char last = statement.back();
  if (Contains(";{}", {&last, 1})) return true;
  if (last == ',' && (IsCOrCppLanguage | IsJavaLanguage)(language)) return true;  // "RED," in an enumeration
  if (last == ')') return !statement.ends_with(" ()");
  if (comment != scan::npos) return false;
  constexpr std::string_view kBehindParameters = " const final noexcept override ";
  if (IsCppLanguage(language) && Contains(statement, ")") &&
      HasWord(kBehindParameters, statement.substr(statement.rfind(' ') + 1))) {
    return true;
  }
  if (statement.starts_with("template") && last == '>' && IsCppLanguage(language)) return true;
  if (statement.ends_with("++") || statement.ends_with("--")) return true;
  if (last == ':') return IsPythonLanguage(language) || statement.starts_with("case ") || statement == "default:";
  if (const size_t equals = scan::FindStatementMark("=", statement);
      equals != scan::npos && equals > 1 && Contains("+-*/%&|^", statement.substr(equals - 1, 1))) {
    return true;  // "x += 1"
  }
  if (IsPascalLanguage(language))
    return Contains(statement, ":=") || statement.ends_with(" do") || statement.ends_with(" then");
  const size_t blank = statement.find(' ');
  const std::string word = LowerCase(statement.substr(0, std::min(blank, statement.find('('))));
  if (Contains(statement, "(") && IsKeyword(word, language)) return true;  // "if (x) break"
  if (kDeclaresWithWords(language) && blank != scan::npos && HasWord(kDeclaringWords, word)) return true;
  // "Foo x = new Foo", whose list stands on the next lines
  if (const size_t equals = statement.find(" = ");
      kDeclaresWithWords(language) && equals != scan::npos && blank < equals) {
    return true;
  }
  if (!kEndsWithLine(language) || blank == scan::npos) return false;
  if (scan::FindStatementMark("=", statement) != scan::npos) return true;
  if (language != kSQL && Contains(statement, "(") && !statement.ends_with(" ()")) return true;
  if (language != kSQL && !IsPythonLanguage(language) && Contains(statement.substr(blank), ",") &&
      !Contains(statement.substr(0, blank), ",")) {
    return true;
  }
  // "puts "a"", "attr_reader :name": a list of parameters begins otherwise.
  if (language != kSQL && Contains("\"':@[{#", statement.substr(blank + 1, 1))) return true;
  if ((IsPythonLanguage | IsRubyLanguage)(language) && statement.find_first_of("\"'[{") != scan::npos) return true;
  if (language != kSQL && HoldsOperator(statement)) return true;
  if (IsBasicLanguage(language) && std::ranges::count(kBasicWords, word)) return true;
  if (IsPythonLanguage(language) && Contains(statement, ": ")) return true;  // "x: int"
  if (IsBasicLanguage(language) && (FindNoCase(statement, " as ") != scan::npos || Contains(statement, ";"))) {
    return true;  // "x As Integer", "Print x; y"
  }
  if (IsRubyLanguage(language) && Contains(statement.substr(0, blank), ".")) return true;  // "base.extend Methods"
  constexpr std::string_view kRubyCalls[] = {"extend", "include", "p",       "pp",    "print",
                                             "printf", "puts",    "require", "super", "undef"};
  if (IsRubyLanguage(language) &&
      (std::ranges::count(kRubyCalls, word) || Contains(statement, " << ") || Contains(statement, " do |") ||
       Contains(statement, " if ") || Contains(statement, " unless "))) {
    return true;
  }
  return IsKeyword(word, language) || std::ranges::count(kFirstWords, word);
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
  if (mark != std::string_view::npos) {
    const std::vector<std::string> words = Split(TrimRight(text.substr(0, mark)), " ");
    const bool isTitle = words.size() == 1 || Contains(text.substr(0, mark), " (") || IsHtmlTagName(words[0]);
    return !isTitle || Contains(words[0], "<") || Contains(words[0], "{");
  }
  if (Contains(text, "//") && !Contains(text, " ")) return false;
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
  if (!text.starts_with("while") || !condition.starts_with('(')) return {};
  return "while " + scan::UnwrapCondition(condition);
}
