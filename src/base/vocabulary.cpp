#include "base/vocabulary.h"

#include <algorithm>

#include "base/languages.h"
#include "base/text.h"

namespace {

constexpr std::string_view kCTypes[] = {
    "char",   "char*",       "double",   "float",         "int",  "long",  "short",
    "signed", "signed char", "unsigned", "unsigned char", "void", "void*",
};
constexpr std::string_view kCppTypes[] = {
    "bool",  "char",   "char*",       "double",   "float",         "int",  "long",
    "short", "signed", "signed char", "unsigned", "unsigned char", "void", "void*",
};
constexpr std::string_view kCsTypes[] = {
    "bool",  "byte",     "char",          "char*",  "decimal", "double",      "float",  "int",
    "long",  "object",   "sbyte",         "short",  "signed",  "signed char", "string", "uint",
    "ulong", "unsigned", "unsigned char", "ushort", "void",    "void*",
};

constexpr std::string_view kJavaTypes[] = {"double", "float", "int", "long", "void"};
constexpr std::string_view kBasicTypes[] = {"dim"};
constexpr std::string_view kPerlTypes[] = {"local", "my"};
constexpr std::string_view kScriptTypes[] = {"var"};

constexpr std::string_view kCTypeTemplates[] = {"&char", "&double", "&float", "&int", "&long"};
constexpr std::string_view kCppTypeTemplates[] = {"&bool", "&char", "&double", "&float", "&int", "&long"};
constexpr std::string_view kJavaTypeTemplates[] = {"&boolean", "&char", "&double", "&float", "&int", "&long"};
constexpr std::string_view kBasicTypeTemplates[] = {"&Boolean", "&Double", "&Integer", "&Long", "&Range", "&String"};

constexpr std::string_view kDtdTypeTemplates[] = {"&CDATA", "EMPTY", "&ENTITY", "&ID", "(#&PCDATA)"};
constexpr std::string_view kVrmlTypeTemplates[] = {
    "eventIn SFBool",   "eventIn SFInt32", "eventIn SFTime", "eventOut SFBool", "eventOut SFColor",
    "eventOut SFInt32", "field SFBool",    "field SFColor",  "field SFInt32",   "field SFTime"};

// The columns follow the signs: * ` # % / & ~ ! ? ^ | = $ and the spare one.
constexpr SignWords kCModifiers = {"", "", "", "", "static ", "", "", "", "extern ", "const "};
constexpr SignWords kCsModifiers = {"", "private ", "protected ", "", "static ", "",       "",
                                    "", "extern ",  "const ",     "", "",        "public "};
constexpr SignWords kJavaModifiers = {"synchronized ", "private ", "", "final ", "static ", "", "", "",
                                      "native ",       "",         "", "",       "public "};
constexpr SignWords kBasicModifiers = {"", "Private ", "", "", "Static ", "", "", "", "", "", "", "", "Public "};
constexpr SignWords kPhpModifiers = {"", "private ", "protected ", "final ", "static ", "",       "",
                                     "", "",         "const ",     "",       "",        "public "};
constexpr SignWords kScriptModifiers = {"", "", "", "", "static "};

constexpr Vocabulary kPlainWords = {{}, kCppTypeTemplates, "other", "", ""};
constexpr Vocabulary kCWords = {kCTypes, kCTypeTemplates, "c", "c", "c", kCModifiers};
constexpr Vocabulary kNqcWords = {kCTypes, kCTypeTemplates, "c", "nqc", "nqc", kCModifiers};
constexpr Vocabulary kCppWords = {kCppTypes, kCppTypeTemplates, "c++", "c++", "c++", kCModifiers};
constexpr Vocabulary kCsWords = {kCsTypes, kCTypeTemplates, "c", "c#", "c++", kCsModifiers};
constexpr Vocabulary kStyleSheetWords = {{}, kCppTypeTemplates, "style sheet", "", ""};
constexpr Vocabulary kTextWords = {{}, kCppTypeTemplates, {}, "text", "text"};
constexpr Vocabulary kJavaWords = {kJavaTypes, kJavaTypeTemplates, "java", "java", "java", kJavaModifiers};
constexpr Vocabulary kBasicWords = {kBasicTypes, kBasicTypeTemplates, "basic", "basic", "basic", kBasicModifiers};
constexpr Vocabulary kPerlWords = {kPerlTypes, {}, "perl", "perl", "perl"};
constexpr Vocabulary kRubyWords = {kPerlTypes, {}, "ruby", "ruby", "ruby"};
constexpr Vocabulary kPythonWords = {{}, kCppTypeTemplates, "python", "python", "python"};
constexpr Vocabulary kScriptWords = {kScriptTypes, kCppTypeTemplates, "other", "script", "script", kScriptModifiers};
constexpr Vocabulary kPhpWords = {kScriptTypes, kCppTypeTemplates, "php", "script", "script", kPhpModifiers};
constexpr Vocabulary PageWords(std::string_view statements) {
  return {kScriptTypes, kCppTypeTemplates, statements, "", "page"};
}
constexpr Vocabulary kHtmlWords = PageWords("html"), kSmilWords = PageWords("smil"), kSvgWords = PageWords("svg"),
                     kWshWords = PageWords("wsh"), kXmlWords = PageWords("xml"), kXslWords = PageWords("xsl"),
                     kPageWords = PageWords("other");
constexpr Vocabulary kDtdWords = {kScriptTypes, kDtdTypeTemplates, "other", "", "page"};
constexpr Vocabulary kVrmlWords = {{}, kVrmlTypeTemplates, "vrml", "vrml", "vrml"};
constexpr Vocabulary kLslWords = {kCTypes, kCTypeTemplates, "c", "lsl", "lsl", kCModifiers};

constexpr Vocabulary kSqlWords = {{}, kCppTypeTemplates, "sql", "", ""};

struct VocabularyRow {
  LanguageSet languages;
  const Vocabulary& words;
};
// The first row that holds the language.
constexpr VocabularyRow kVocabularies[] = {
    {IsNqcLanguage, kNqcWords},
    {IsCLanguage, kCWords},
    {IsCSharpLanguage, kCsWords},
    {IsCppFamilyLanguage, kCppWords},
    {LanguageSet::Of(kLSL), kLslWords},
    {LanguageSet::Of(kJava, kWSH2, kNone), kJavaWords},
    {IsBasicLanguage, kBasicWords},
    {IsPerlLanguage, kPerlWords},
    {IsRubyLanguage, kRubyWords},
    {IsPythonLanguage, kPythonWords},
    {IsJavaScriptLanguage, kScriptWords},
    {IsPhpLanguage, kPhpWords},
    {LanguageSet::Of(kAsp, kHTML), kHtmlWords},
    {LanguageSet::Of(kDTD), kDtdWords},
    {LanguageSet::Of(kSMIL), kSmilWords},
    {LanguageSet::Of(kSVG), kSvgWords},
    {LanguageSet::Of(kWSH), kWshWords},
    {LanguageSet::Of(kXML), kXmlWords},
    {LanguageSet::Of(kXSL), kXslWords},
    {IsMarkupLanguage, kPageWords},
    {IsVrmlLanguage, kVrmlWords},
    {LanguageSet::Of(kSQL), kSqlWords},
    {IsTextLanguage, kTextWords},
    {IsStyleSheetLanguage, kStyleSheetWords},
};

}  // namespace

const Vocabulary& VocabularyOf(int language) {
  for (const VocabularyRow& row : kVocabularies) {
    if (row.languages(language)) return row.words;
  }
  return kPlainWords;
}

bool IsBuiltinType(std::string_view word, int language) {
  // The types that Java's menu leaves out.
  constexpr std::string_view kOtherJavaTypes[] = {"boolean", "byte", "char", "short"};
  const auto isWord = [&](std::string_view type) { return EqualsNoCase(type, word); };
  return std::ranges::any_of(VocabularyOf(language).builtinTypes, isWord) ||
         (IsJavaLanguage(language) && std::ranges::any_of(kOtherJavaTypes, isWord));
}
