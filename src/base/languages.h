// The languages that an outline can be written in: one row each, and the families that share a behaviour.
//
// A new language needs a code behind the last one, since files and settings hold the numbers, its row in Languages and
// its name in the families below that it belongs to. Statement keywords stand in keywords.cpp, where its row names the
// letter of its vocabulary; built-in types, templates and what the signs mean stand in vocabulary.cpp; how generated
// source looks stands in srcgen/language_table.cpp.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// The document kind, as settings and files store it.
enum LanguageCode : uint8_t {
  kAsp,
  kBasic,
  kBasic2,
  kC,
  kCH,
  kCKR,
  kCKRH,
  kCPP,
  kCPPH,
  kCS,
  kNQC,
  kNQCH,
  kSpecC,
  kDelphi,
  kDTD,
  kHTML,
  kJava,
  kJavaScript,   // a page around its script
  kJavaScript2,  // a file of code
  kJavaScript3,  // the same, with settings of its own
  kJavaScript4,  // a page that the server runs
  kLex,
  kLisp,
  kLSL,
  kPerl,
  kPHP,
  kPHP2,
  kPHP3,
  kPython,
  kRascal,
  kRuby,
  kRuby2,
  kSmartDoc,
  kSMIL,
  kSQL,
  kStyleSheet,
  kSVG,
  kVBScript,
  kVRML,
  kWSH,
  kWSH2,
  kWSH3,
  kXML,
  kXSL,
  kYacc,
  kText,
  kNone,
  kLanguageCount,
};

// A set of languages that can be asked like a function: IsCppLanguage(code).
struct LanguageSet {
  uint64_t bits = 0;
  template <typename... Codes>
  static constexpr LanguageSet Of(Codes... codes) {
    return {((uint64_t{1} << codes) | ... | 0)};
  }
  constexpr bool operator()(int code) const { return bits >> code & 1; }
  constexpr LanguageSet operator|(LanguageSet other) const { return {bits | other.bits}; }
};

inline constexpr LanguageSet IsBasicLanguage = LanguageSet::Of(kBasic, kBasic2, kVBScript);
inline constexpr LanguageSet IsCLanguage = LanguageSet::Of(kC, kCH, kCKR, kCKRH, kNQC, kNQCH);
inline constexpr LanguageSet IsNqcLanguage = LanguageSet::Of(kNQC, kNQCH);
inline constexpr LanguageSet IsKRCLanguage = LanguageSet::Of(kCKR, kCKRH);
inline constexpr LanguageSet IsCHeaderLanguage = LanguageSet::Of(kCH, kCKRH, kCPPH);
inline constexpr LanguageSet IsCppFamilyLanguage = LanguageSet::Of(kCPP, kCPPH, kCS, kSpecC);
inline constexpr LanguageSet IsCppLanguage = LanguageSet::Of(kCPP, kCPPH);
inline constexpr LanguageSet IsCppOrCSharpLanguage = LanguageSet::Of(kCPP, kCPPH, kCS);
inline constexpr LanguageSet IsCSharpLanguage = LanguageSet::Of(kCS);
inline constexpr LanguageSet IsCOrCppLanguage = IsCLanguage | IsCppFamilyLanguage;
inline constexpr LanguageSet IsPascalLanguage = LanguageSet::Of(kDelphi, kRascal);
inline constexpr LanguageSet IsJavaLanguage = LanguageSet::Of(kJava);
inline constexpr LanguageSet IsJavaScriptLanguage =
    LanguageSet::Of(kJavaScript, kJavaScript2, kJavaScript3, kJavaScript4);
inline constexpr LanguageSet IsJavaScriptFileLanguage = LanguageSet::Of(kJavaScript2, kJavaScript3);
inline constexpr LanguageSet IsLexLanguage = LanguageSet::Of(kLex);
inline constexpr LanguageSet IsPerlLanguage = LanguageSet::Of(kPerl);
inline constexpr LanguageSet IsPhpLanguage = LanguageSet::Of(kPHP, kPHP2, kPHP3);
inline constexpr LanguageSet IsPythonLanguage = LanguageSet::Of(kPython);
inline constexpr LanguageSet IsRubyLanguage = LanguageSet::Of(kRuby, kRuby2);
inline constexpr LanguageSet IsStyleSheetLanguage = LanguageSet::Of(kStyleSheet);
inline constexpr LanguageSet IsVrmlLanguage = LanguageSet::Of(kVRML);
inline constexpr LanguageSet IsWshScriptLanguage = LanguageSet::Of(kWSH2, kWSH3);
inline constexpr LanguageSet IsXmlLanguage = LanguageSet::Of(kSmartDoc, kSMIL, kSVG, kWSH, kXML, kXSL);
inline constexpr LanguageSet IsYaccLanguage = LanguageSet::Of(kYacc);
inline constexpr LanguageSet IsTextLanguage = LanguageSet::Of(kText);
inline constexpr LanguageSet IsMarkupLanguage = LanguageSet::Of(kAsp, kHTML, kPHP) | IsXmlLanguage;
inline constexpr LanguageSet IsWebDocumentLanguage = IsMarkupLanguage | LanguageSet::Of(kStyleSheet, kVRML);
inline constexpr LanguageSet IsWebLanguage = LanguageSet::Of(kBasic, kDTD, kStyleSheet, kVBScript, kVRML) |
                                             IsMarkupLanguage | IsJavaScriptLanguage | IsPhpLanguage;
inline constexpr LanguageSet IsClassLanguage = LanguageSet::Of(kCPP, kCPPH, kCS, kDelphi, kJava);
// Their "_opt" nodes give options of the interpreter.
inline constexpr LanguageSet IsInterpreterLanguage = LanguageSet::Of(kBasic, kPerl, kPHP, kPHP2, kPHP3, kVBScript);
inline constexpr LanguageSet IsProgrammingLanguage =
    IsBasicLanguage | IsCOrCppLanguage | IsPascalLanguage | LanguageSet::Of(kJava) | IsJavaScriptLanguage |
    LanguageSet::Of(kLex, kLisp, kPerl, kPHP, kPHP2, kPHP3, kPython, kRuby, kRuby2, kYacc);
// Their constructors and destructors are recognised.
inline constexpr LanguageSet IsObjectLanguage = IsBasicLanguage | IsCOrCppLanguage | IsJavaScriptLanguage |
                                                LanguageSet::Of(kDelphi, kJava, kPerl, kPython, kRuby, kRuby2) |
                                                IsPhpLanguage;

struct LanguageRow {
  std::string_view name;         // settings keys use it
  std::string_view displayName;  // file names use it
  std::string_view extension;    // with its dot
  std::string_view commentStart;
  std::string_view commentEnd;  // repeats the start where a comment ends with its line
  int indent;                   // blanks of one level when nothing is set
  char keywords;                // its vocabulary in keywords.cpp; 0: none
};
extern const LanguageRow Languages[kLanguageCount + 1];  // the last row is empty

// The code of an extension, ".htm" finding ".html"; the default when no language has it.
int GetLanguageOfExt(std::string_view extension, int missing);
int LangCodeFromName(std::string_view name);  // kNone for an unknown name, kLanguageCount for an empty one
// "_Perl" at the end of a name tells its language, "_Filter" a text; nothing without such an ending.
std::optional<int> HasLanguageSuffix(std::string_view name);
inline bool IsLanguageSuffixedName(std::string_view name) { return HasLanguageSuffix(name).has_value(); }
