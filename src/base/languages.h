// The languages that an outline can be written in, and the families that share a behaviour. What they have and lack
// tells language_facts.h.
//
// A new language is a row in language_list.inc with the next free number. It behaves as its family does; what it writes
// in other words stands in a table of its own beside the generator (srcgen/language_table.h), its built-in types and
// the meaning of its signs in vocabulary.cpp.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

// The document kind, as settings and files store it.
enum LanguageCode : uint8_t {
#define LANGUAGE(code, number, ...) code = number,
#include "base/language_list.inc"
#undef LANGUAGE
  kLanguageCount = 0
#define LANGUAGE(...) +1
#include "base/language_list.inc"
#undef LANGUAGE
};

// What "Compile" starts for a source.
struct LanguageTool {
  std::string_view name;               // its key among the tool paths
  std::string_view japanese, english;  // what menus call it
  std::string_view preset = {};        // options where none are given
  bool runsSource = false;             // an interpreter
};
namespace tools {
constexpr LanguageTool Interpreter(std::string_view name) { return {name, "ﾂﾘｰ1", "tree1", {}, true}; }
inline constexpr LanguageTool kC{"CC", "Cｺﾝﾊﾟｲﾗ", "C compiler"}, kCpp{"CPP", "C++ｺﾝﾊﾟｲﾗ", "C++ compiler"},
    kCppForKin{"CPP", "Cｺﾝﾊﾟｲﾗ", "C compiler"},
    kDelphi{"Delphi", "Delphi ｺﾝﾊﾟｲﾗ", "Delphi compiler", "-$H- -$R+ -$Q+ -P -cc -H -M"},
    kJava{"Javac", "javac", "javac"}, kJavaScript{"MTASC", "mtasc", "mtasc", "-header 200:200:30 -main"},
    kLex{"Lex", "lex", "lex"}, kYacc{"Yacc", "yacc", "yacc"},
    kPerl = Interpreter("Perl"), kPhp = Interpreter("PHP"), kPython = Interpreter("Python"),
    kRuby = Interpreter("Ruby"), kWsh = Interpreter("WScript");
}  // namespace tools

struct LanguageRow {
  std::string_view name = {};             // settings keys use it
  LanguageCode family = kNone;            // that it belongs to; none: it is a family itself
  std::string_view displayName = {};      // file names use it; empty in the list: as its name
  std::string_view extension = {};        // with its dot
  std::string_view commentStart = {};     // of a comment
  std::string_view commentEnd = {};       // repeats the start where a comment ends with its line
  int indent = 4;                         // blanks of one level when nothing is set
  char keywords = 0;                      // its vocabulary in keywords.cpp; 0: none
  std::string_view menuName = {};         // empty: no menu offers it
  std::string_view titleLabel = {};       // behind a document's file name, where the extension says too little
  std::string_view commentPrefix = "  ";  // of a commented line; blanks where lines can't be commented alone
  const LanguageTool* tool = nullptr;
  std::string_view interpreter = {};  // that scripts in it are run by, among the tool paths
};

// By code; the last row is empty.
inline constexpr auto Languages = [] {
  std::array<LanguageRow, kLanguageCount + 1> rows;
#define LANGUAGE(code, number, ...) rows[code] = {__VA_ARGS__};
#include "base/language_list.inc"
#undef LANGUAGE
  for (LanguageRow& row : rows) {
    if (row.displayName.empty()) row.displayName = row.name;
    if (row.commentEnd.empty()) row.commentEnd = row.commentStart;
  }
  rows[kLanguageCount].indent = 0;
  return rows;
}();

// In the order of the list.
inline constexpr LanguageCode LanguageOrder[] = {
#define LANGUAGE(code, ...) code,
#include "base/language_list.inc"
#undef LANGUAGE
};

// A set of languages that can be asked like a function: IsCppLanguage(code).
struct LanguageSet {
  uint64_t bits = 0;
  template <typename... Codes>
  static constexpr LanguageSet Of(Codes... codes) {
    return {((uint64_t{1} << codes) | ... | 0)};
  }
  static constexpr LanguageSet Family(LanguageCode head) {
    LanguageSet family = Of(head);
    for (size_t code = 0; code < kLanguageCount; ++code) {
      if (Languages[code].family == head) family.bits |= uint64_t{1} << code;
    }
    return family;
  }
  constexpr bool operator()(int code) const { return bits >> code & 1; }
  constexpr LanguageSet operator|(LanguageSet other) const { return {bits | other.bits}; }
  constexpr LanguageSet operator~() const { return {~bits}; }
};
inline constexpr LanguageSet kAnyLanguage = ~LanguageSet();

inline constexpr LanguageSet IsBasicLanguage = LanguageSet::Family(kBasic);
inline constexpr LanguageSet IsCLanguage = LanguageSet::Family(kC);
inline constexpr LanguageSet IsNqcLanguage = LanguageSet::Of(kNQC, kNQCH);
inline constexpr LanguageSet IsKRCLanguage = LanguageSet::Of(kCKR, kCKRH);
inline constexpr LanguageSet IsCHeaderLanguage = LanguageSet::Of(kCH, kCKRH, kCPPH);
inline constexpr LanguageSet IsCppFamilyLanguage = LanguageSet::Family(kCPP);
inline constexpr LanguageSet IsCppLanguage = LanguageSet::Of(kCPP, kCPPH);
inline constexpr LanguageSet IsCppOrCSharpLanguage = LanguageSet::Of(kCPP, kCPPH, kCS);
inline constexpr LanguageSet IsCSharpLanguage = LanguageSet::Of(kCS);
inline constexpr LanguageSet IsCOrCppLanguage = IsCLanguage | IsCppFamilyLanguage;
inline constexpr LanguageSet IsPascalLanguage = LanguageSet::Family(kDelphi);
inline constexpr LanguageSet IsJavaLanguage = LanguageSet::Family(kJava);
inline constexpr LanguageSet IsJavaScriptLanguage = LanguageSet::Family(kJavaScript);
inline constexpr LanguageSet IsJavaScriptFileLanguage = LanguageSet::Of(kJavaScript2, kJavaScript3);
inline constexpr LanguageSet IsLexLanguage = LanguageSet::Family(kLex);
inline constexpr LanguageSet IsPerlLanguage = LanguageSet::Family(kPerl);
inline constexpr LanguageSet IsPhpLanguage = LanguageSet::Family(kPHP);
inline constexpr LanguageSet IsPythonLanguage = LanguageSet::Family(kPython);
inline constexpr LanguageSet IsRubyLanguage = LanguageSet::Family(kRuby);
inline constexpr LanguageSet IsStyleSheetLanguage = LanguageSet::Family(kStyleSheet);
inline constexpr LanguageSet IsVrmlLanguage = LanguageSet::Family(kVRML);
inline constexpr LanguageSet IsVbScriptLanguage = LanguageSet::Of(kVBScript, kWSH3);  // Basic without types
inline constexpr LanguageSet IsOldBasicLanguage = IsVbScriptLanguage | LanguageSet::Of(kBasic);
inline constexpr LanguageSet IsWshScriptLanguage = LanguageSet::Of(kWSH2, kWSH3);
inline constexpr LanguageSet IsXmlLanguage = LanguageSet::Family(kXML);
inline constexpr LanguageSet IsYaccLanguage = LanguageSet::Family(kYacc);
inline constexpr LanguageSet IsGrammarLanguage = IsYaccLanguage | LanguageSet::Of(kLex);
inline constexpr LanguageSet IsTextLanguage = LanguageSet::Family(kText);
inline constexpr LanguageSet IsMarkupLanguage = LanguageSet::Of(kAsp, kHTML, kPHP) | IsXmlLanguage;
inline constexpr LanguageSet IsWebDocumentLanguage = IsMarkupLanguage | LanguageSet::Of(kStyleSheet, kVRML);
inline constexpr LanguageSet IsWebLanguage = LanguageSet::Of(kBasic, kDTD, kStyleSheet, kVBScript, kVRML) |
                                             IsMarkupLanguage | IsJavaScriptLanguage | IsPhpLanguage;
inline constexpr LanguageSet IsWebScriptLanguage = IsJavaScriptLanguage | IsPhpLanguage;
inline constexpr LanguageSet IsScriptLanguage =
    IsPerlLanguage | IsPythonLanguage | IsRubyLanguage | IsWebScriptLanguage;
// Their "_opt" nodes give options of the interpreter.
inline constexpr LanguageSet IsInterpreterLanguage =
    IsPerlLanguage | IsPhpLanguage | LanguageSet::Of(kBasic, kVBScript);
inline constexpr LanguageSet IsProgrammingLanguage =
    IsBasicLanguage | IsCOrCppLanguage | IsPascalLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPerlLanguage |
    IsPhpLanguage | IsPythonLanguage | IsRubyLanguage | LanguageSet::Of(kLex, kLisp, kYacc);

// The code of an extension, ".htm" finding ".html"; the default when no language has it.
int GetLanguageOfExt(std::string_view extension, int missing);
int LangCodeFromName(std::string_view name);  // kNone for an unknown name, kLanguageCount for an empty one
// "_Perl" at the end of a name tells its language, "_Filter" a text; nothing without such an ending.
std::optional<int> HasLanguageSuffix(std::string_view name);
inline bool IsLanguageSuffixedName(std::string_view name) { return HasLanguageSuffix(name).has_value(); }
