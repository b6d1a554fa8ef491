#include "base/vocabulary.h"

#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "base/vocabulary_templates.h"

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

constexpr StatementTemplate kTemplates[] = {
    {"&break"},
    {"&case", true},
    {"&catch", true},
    {"&continue"},
    {"&default"},
    {"&do", true},
    {"&else"},
    {"&elseif", true},
    {"&for", true},
    {"&for // i = 0; i < ; i++", true},
    {"&for // j = 0; j < ; j++", true},
    {"&if", true},
    {"&return", true},
    {"&switch", true},
    {"&try"},
    {"&while", true},
    {"-"},
    {"main(&M)"},
};

#define C_FAMILY_TEMPLATES                                                                                        \
  {"&#define", true}, {"&#else"}, {"&#elsif", true}, {"&#endif"}, {"&#include", true}, {"&#include // <>", true}, \
      {"&#if", true}, {"&#ifdef", true}, {"&#ifndef", true}, {"&#undef", true}, {"&break"}, {"&case", true},      \
      {"&continue"}, {"&default"}, {"&do", true}, {"&else"}, {"&elseif", true}, {"&for", true},                   \
      {"&for // int i = 0; i < ; i++", true}, {"&for // int j = 0; j < ; j++", true}, {                           \
    "&if", true                                                                                                   \
  }

constexpr StatementTemplate kCTemplates[] = {
    C_FAMILY_TEMPLATES, {"&main"}, {"&printf // \"\"", true}, {"&return", true}, {"&switch", true}, {"&while", true},
};
constexpr StatementTemplate kCppTemplates[] = {
    C_FAMILY_TEMPLATES, {"&printf // \"\"", true},   {"&return", true},
    {"&switch", true},  {"&using // namespace std"}, {"&while", true},
};
#undef C_FAMILY_TEMPLATES

constexpr StatementTemplate kJavaTemplates[] = {
    {"Applet(&A)"},
    {"&break"},
    {"Button(&B)"},
    {"&case", true},
    {"&continue"},
    {"&default"},
    {"&do", true},
    {"&else"},
    {"&elseif", true},
    {"&for", true},
    {"&for i //  = 0; i < ; i++", true},
    {"&for j //  = 0; j < ; j++", true},
    {"&if", true},
    {"&import", true},
    {"main(&M)"},
    {"&return", true},
    {"&switch", true},
    {"&while", true},
};
constexpr StatementTemplate kBasicTemplates[] = {
    {"&break"},         {"&case", true},   {"&continue"},    {"&do", true},      {"&dountil", true}, {"&dowhile", true},
    {"&else"},          {"&elseif", true}, {"&for", true},   {"&foreach", true}, {"&if", true},      {"&MsgBox", true},
    {"&onerror", true}, {"&switch", true}, {"&while", true}, {"&with", true},
};
constexpr StatementTemplate kSqlTemplates[] = {{"create"}, {"use"}};

constexpr StatementTemplate kStyleSheetTemplates[] = {{"body(&B)"}, {"h1(&1)"}, {"h2(&2)"},
                                                      {"h3(&3)"},   {"h4(&4)"}, {"p(&P)"}};

// The columns follow the signs: * ` # % / & ~ ! ? ^ | = $ and the spare one.
constexpr SignWords kRelations = {
    "", "", "", "Aggregate(&F) ", "", "", "", "Derived ", "Map(&X) ", "", "Relation(&A) ", "Composition(&T) ", "", ""};

constexpr SignCaptions kNoCaptions = {};
constexpr SignCaptions kCCaptions = {
    .noNode = {"init ", "", "", "", "static ", "argument ", "X().Y() ", "trans ", "extern ", "const "},
    .classNode = {},
    .function = {"", "", "", "", "static ", "", "X().Y() ", "trans ", "extern "},
    .data = {"init ", "", "", "", "static ", "argument ", "", "trans ", "extern ", "const "},
};
constexpr SignWords kNqcFunction = {"task(&Y) ", "", "", "", "", "inline(&I) ", "", "trans "};
constexpr SignCaptions kNqcCaptions = {kNqcFunction, {}, kNqcFunction, {}};
constexpr SignCaptions kCppCaptions = {
    .noNode = {"inherited/init ", "", "", "ref ", "static ", "argument/inner/inline ", "throw/class/X().Y() ",
               "trans/outer/new X.Y()(class) ", "extern ", "const ", "abstract/relation ", "template ", "public "},
    .classNode = {"init ", "", "", "Aggregate", "", "inner ", "throw ", "out/new X.Y() ", "Map ", "Package ", "",
                  "Composition "},
    .function = {"", "", "", "ref ", "static ", "inline ", "X().Y() ", "trans/outer ", "extern ", "const ",
                 "abstract "},
    .data = {"init ", "", "", "ref ", "static ", "argument ", "class ", "trans ", "extern ", "const ", "relation ",
             "template ", "public "},
    .relation = kRelations,
    .hasRelations = true,
};
constexpr SignCaptions kCsCaptions = {
    .noNode = {"inherited/init ", "private ", "protected ", "ref ", "static ", "argument/inner/inline ",
               "throw/class/X().Y() ", "trans/outer/new X.Y()(class) ", "extern ", "const ", "abstract/relation ",
               "template ", "public "},
    .classNode = {"init ", "private ", "protected ", "Aggregation ", "", "inner ", "throw ", "out/new X.Y() ", "Map ",
                  "Package ", "interface ", "Composition "},
    .function = {"", "private ", "protected ", "ref ", "static ", "inline ", "X().Y() ", "trans/outer ", "extern ",
                 "const ", "abstract "},
    .data = {"init ", "private ", "protected ", "ref ", "static ", "argument ", "class ", "trans ", "extern ", "const ",
             "relation ", "template ", "public "},
    .relation = kRelations,
    .hasRelations = true,
};
constexpr SignCaptions kTextCaptions = {
    .noNode = {},
    .classNode = {"", "", "", "", "link ", "", "", "excluded "},
    .function = {"non base > ", "non path ", "common ", "last update ", "link ", "non <p></p> ", "size ", "excluded ",
                 "native ", "<pre></pre> ", "<div></div> ", "<h3></h3> ", "first "},
    .data = {"", "", "", "", "", "", "", "", "", "", "Relation "},
    .relation = kRelations,
    .hasRelations = true,
};

constexpr SignCaptions kJavaCaptions = {
    .noNode = {"sync/init ", "private ", "", "final ", "static ", "argument/inner ", "throws/class/X().Y() ",
               "trans/new X.Y()(class) ", "native ", "const(final static) ", "interface/relation ", "", "public "},
    .classNode = {"Inherit ", "", "", "Aggregate ", "static ", "inner ", "throws ", "new X.Y() ", "Map ", "Package ",
                  "interface ", "Composition "},
    .function = {"sync ", "private ", "", "", "static ", "", "X().Y ", "trans ", "native ", "", "interface ", "",
                 "public "},
    .data = {"sync/init ", "private ", "", "final ", "static ", "argument ", "", "trans ", "", "const(final stat) ",
             "Relation ", "", "public "},
    .relation = kRelations,
    .hasRelations = true,
};
constexpr SignCaptions kBasicCaptions = {
    .noNode = {"Set/init ", "Private ", "Protected ", "ByVal ", "Static ", "argument ", "X().Y() ", "trans/Prop ",
               "Global ", "const ", "", "", "Public"},
    .classNode = {},
    .function = {"Overrides ", "Private ", "Protected ", "", "Static ", "", "X().Y() ", "trans/Prop ", "Global ", "",
                 "", "", "Public "},
    .data = {"Set/init ", "Private ", "Protected ", "ByVal ", "Static ", "argument ", "", "trans ", "Global ",
             "const "},
};
constexpr SignCaptions kPerlCaptions = {
    .noNode = {"init(&Y) ", "array(&V) ", "hash(&R) ", "ref(&F) ", "&static ", "argument(&I) ", "", "trans ",
               "handle/key(&X) "},
    .classNode = {},
    .function = {"", "", "", "", "static ", "", "or/cond ", "trans ", "", "", "", "no brackets "},
    .data = {"init ", "array ", "hash ", "ref ", "static ", "argument ", "", "trans ", "handle/key "},
};
constexpr SignCaptions kRubyCaptions = {
    .noNode = {"", "", "", "", "", "argument(&I) ", "", "trans "},
    .classNode = {"", "private ", "protected ", "Aggregation ", "static ", "", "block ", "", "Map ", "Package ", "",
                  "Composition "},
    .function = {"", "", "", "", "static ", "", "block ", "trans ", "", "", "", "no brackets "},
    .data = {"", "", "", "", "instance ", "argument ", "block ", "trans "},
};
constexpr SignCaptions kPythonCaptions = {
    .noNode = {"", "", "", "", "", "argument ", "", "trans "},
    .classNode = {},
    .function = {"", "", "", "", "static ", "", "", "trans "},
    .data = {"", "array ", "hash ", "", "", "argument ", "", "trans "},
};
constexpr SignCaptions kScriptCaptions = {
    .noNode = {"init(&Y) ", "private ", "", "", "", "argument ", "class/X().Y() ", "trans/new X.Y() "},
    .classNode = {"", "", "", "", "", "", "", "new X.Y() "},
    .function = {"", "private ", "", "", "static ", "", "X().Y() ", "trans ", "", "", "", "", "public "},
    .data = {"init ", "private ", "", "", "", "argument ", "", "trans ", "", "", "", "", "public "},
};
constexpr SignWords kFirst = {"", "", "", "", "", "", "", "", "", "", "", "", "first "};
constexpr SignCaptions kPageCaptions = {kFirst, kFirst, kFirst, kFirst};
constexpr SignWords kArgument = {"", "", "", "", "", "argument "};
constexpr SignCaptions kVrmlCaptions = {kArgument, kArgument, kArgument, kArgument};
constexpr SignCaptions kLslCaptions = {.noNode = {}, .classNode = {}, .function = {}, .data = kArgument};

constexpr SignWords kCModifiers = {"", "", "", "", "static ", "", "", "", "extern ", "const "};
constexpr SignWords kCsModifiers = {"", "private ", "protected ", "", "static ", "",       "",
                                    "", "extern ",  "const ",     "", "",        "public "};
constexpr SignWords kJavaModifiers = {"synchronized ", "private ", "", "final ", "static ", "", "", "",
                                      "native ",       "",         "", "",       "public "};
constexpr SignWords kBasicModifiers = {"", "Private ", "", "", "Static ", "", "", "", "", "", "", "", "Public "};
constexpr SignWords kPhpModifiers = {"", "private ", "protected ", "final ", "static ", "",       "",
                                     "", "",         "const ",     "",       "",        "public "};
constexpr SignWords kScriptModifiers = {"", "", "", "", "static "};

constexpr Vocabulary kPlainWords = {{}, kCppTypeTemplates, kTemplates, &kNoCaptions, &kNoCaptions};
constexpr Vocabulary kCWords = {kCTypes, kCTypeTemplates, kCTemplates, &kCCaptions, &kCCaptions, kCModifiers};
constexpr Vocabulary kNqcWords = {kCTypes, kCTypeTemplates, kCTemplates, &kNqcCaptions, &kNqcCaptions, kCModifiers};
constexpr Vocabulary kCppWords = {kCppTypes,     kCppTypeTemplates, kCppTemplates,
                                  &kCppCaptions, &kCppCaptions,     kCModifiers};
constexpr Vocabulary kCsWords = {kCsTypes, kCTypeTemplates, kCTemplates, &kCsCaptions, &kCppCaptions, kCsModifiers};
constexpr Vocabulary kStyleSheetWords = {{}, kCppTypeTemplates, kStyleSheetTemplates, &kNoCaptions, &kNoCaptions};
constexpr Vocabulary kTextWords = {{}, kCppTypeTemplates, {}, &kTextCaptions, &kTextCaptions};
constexpr Vocabulary kJavaWords = {kJavaTypes,     kJavaTypeTemplates, kJavaTemplates,
                                   &kJavaCaptions, &kJavaCaptions,     kJavaModifiers};
constexpr Vocabulary kBasicWords = {kBasicTypes,     kBasicTypeTemplates, kBasicTemplates,
                                    &kBasicCaptions, &kBasicCaptions,     kBasicModifiers};
constexpr Vocabulary kPerlWords = {kPerlTypes, {}, kPerlTemplates, &kPerlCaptions, &kPerlCaptions};
constexpr Vocabulary kRubyWords = {kPerlTypes, {}, kRubyTemplates, &kRubyCaptions, &kRubyCaptions};
constexpr Vocabulary kPythonWords = {{}, kCppTypeTemplates, kPythonTemplates, &kPythonCaptions, &kPythonCaptions};
constexpr Vocabulary kScriptWords = {kScriptTypes,     kCppTypeTemplates, kTemplates,
                                     &kScriptCaptions, &kScriptCaptions,  kScriptModifiers};
constexpr Vocabulary kPhpWords = {kScriptTypes,     kCppTypeTemplates, kPhpTemplates,
                                  &kScriptCaptions, &kScriptCaptions,  kPhpModifiers};
constexpr Vocabulary PageWords(std::span<const StatementTemplate> templates) {
  return {kScriptTypes, kCppTypeTemplates, templates, &kNoCaptions, &kPageCaptions};
}
constexpr Vocabulary kHtmlWords = PageWords(kHtmlTemplates), kSmilWords = PageWords(kSmilTemplates),
                     kSvgWords = PageWords(kSvgTemplates), kWshWords = PageWords(kWshTemplates),
                     kXmlWords = PageWords(kXmlTemplates), kXslWords = PageWords(kXslTemplates),
                     kPageWords = PageWords(kTemplates);
constexpr Vocabulary kDtdWords = {kScriptTypes, kDtdTypeTemplates, kTemplates, &kNoCaptions, &kPageCaptions};
constexpr Vocabulary kVrmlWords = {{}, kVrmlTypeTemplates, kVrmlTemplates, &kVrmlCaptions, &kVrmlCaptions};
constexpr Vocabulary kLslWords = {kCTypes, kCTypeTemplates, kCTemplates, &kLslCaptions, &kLslCaptions, kCModifiers};

constexpr Vocabulary kSqlWords = {{}, kCppTypeTemplates, kSqlTemplates, &kNoCaptions, &kNoCaptions};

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
