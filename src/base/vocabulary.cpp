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

constexpr std::string_view kCTypeTemplates[] = {"&char", "&double", "&float", "&int", "&long"};
constexpr std::string_view kCppTypeTemplates[] = {"&bool", "&char", "&double", "&float", "&int", "&long"};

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

constexpr SignWords kCModifiers = {"", "", "", "", "static ", "", "", "", "extern ", "const "};
constexpr SignWords kCsModifiers = {"", "private ", "protected ", "", "static ", "",       "",
                                    "", "extern ",  "const ",     "", "",        "public "};

constexpr Vocabulary kPlainWords = {{}, kCppTypeTemplates, kTemplates, &kNoCaptions, &kNoCaptions};
constexpr Vocabulary kCWords = {kCTypes, kCTypeTemplates, kCTemplates, &kCCaptions, &kCCaptions, kCModifiers};
constexpr Vocabulary kNqcWords = {kCTypes, kCTypeTemplates, kCTemplates, &kNqcCaptions, &kNqcCaptions, kCModifiers};
constexpr Vocabulary kCppWords = {kCppTypes,     kCppTypeTemplates, kCppTemplates,
                                  &kCppCaptions, &kCppCaptions,     kCModifiers};
constexpr Vocabulary kCsWords = {kCsTypes, kCTypeTemplates, kCTemplates, &kCsCaptions, &kCppCaptions, kCsModifiers};
constexpr Vocabulary kStyleSheetWords = {{}, kCppTypeTemplates, kStyleSheetTemplates, &kNoCaptions, &kNoCaptions};
constexpr Vocabulary kTextWords = {{}, kCppTypeTemplates, {}, &kTextCaptions, &kTextCaptions};

struct VocabularyRow {
  LanguageSet languages;
  const Vocabulary& words;
};
constexpr VocabularyRow kVocabularies[] = {
    {LanguageSet::Of(kNQC, kNQCH), kNqcWords}, {IsCLanguage, kCWords},       {IsCSharpLanguage, kCsWords},
    {IsCppFamilyLanguage, kCppWords},          {IsTextLanguage, kTextWords}, {IsStyleSheetLanguage, kStyleSheetWords},
};

}  // namespace

const Vocabulary& VocabularyOf(int language) {
  for (const VocabularyRow& row : kVocabularies) {
    if (row.languages(language)) return row.words;
  }
  return kPlainWords;
}

bool IsBuiltinType(std::string_view word, int language) {
  const auto& types = VocabularyOf(language).builtinTypes;
  return std::any_of(types.begin(), types.end(), [&](std::string_view type) { return EqualsNoCase(type, word); });
}
