#include "srcgen/language_table.h"

namespace {

constexpr CommentForm kCBlock = {"/**", "   ", "*/"};
constexpr CommentForm kMarkupBlock = {"<!--", "  ", "-->"};
constexpr CommentForm kHashLines = {"", "# ", ""};
constexpr std::string_view kStars = "'**************************************************************";
constexpr std::string_view kSlashes = "/////////////////////////////////////////////////////////////////////////////";

constexpr OperatorSpelling kBasicOperators[] = {{". ", "& "}, {"!=", "<> "}};
constexpr OperatorSpelling kPascalOperators[] = {{". ", "+ "}, {"& ", "+ "},   {"&&", "and "}, {"||", "or "},
                                                 {"|", "or "}, {"<<", "shl "}, {">>", "shr "}, {"!=", "<> "}};
constexpr OperatorSpelling kPerlOperators[] = {{"& ", ". ", false}};

constexpr KeywordSet kElse{kwElse, kwElseIf};
constexpr KeywordSet kElseAndCatch{kwElse, kwElseIf, kwCatch, kwFinally};

constexpr std::string_view kCMain = "main () // int\n\targc (in) & // int\n\targv (in) & // char**";

struct Row {
  LanguageSet languages;
  LanguageTable table;
};

const Row kRows[] = {
    {IsCLanguage, {kCBlock, kCBlock, "/* ", " */", " ", kElse, {}, "", "DebugPrint", "Trace", kCMain}},
    {IsCSharpLanguage, {kCBlock, kCBlock, "/* ", " */", " ", kElseAndCatch, {}, "", "DebugPrint", "Trace", kCMain}},
    {IsCppFamilyLanguage,
     {kCBlock, {kSlashes, "// ", kSlashes}, "// ", "", "// ", kElseAndCatch, {}, "", "DebugPrint", "Trace", kCMain}},
    {LanguageSet::Of(kJava), {kCBlock, kCBlock, "// ", "", "// "}},
    {LanguageSet::Of(kLSL), {{"//", "// ", "//"}, {"//", "// ", "//"}, "// ", "", "// "}},
    {LanguageSet::Of(kVBScript), {kMarkupBlock, kMarkupBlock, "' ", "", " ", {}, kBasicOperators}},
    {IsBasicLanguage, {{kStars, "'", kStars}, {kStars, "'", kStars}, "' ", "", "' ", {}, kBasicOperators}},
    {LanguageSet::Of(kDelphi), {{"{", "  ", "}"}, {"{", "  ", "}"}, "// ", "", " ", {}, kPascalOperators, "not "}},
    {LanguageSet::Of(kRascal), {{"{", " ", "}"}, {"{", " ", "}"}, "// ", "", " ", {}, kPascalOperators, "not "}},
    {LanguageSet::Of(kLex), {{"(*", "   ", "*)"}, {"(*", "   ", "*)"}, "// ", "", " "}},
    {LanguageSet::Of(kLisp), {{";", ";", ";"}, {";", ";", ";"}, "; ", "", "; "}},
    {LanguageSet::Of(kYacc), {{"/*", "   ", "*/"}, {"/*", "   ", "*/"}, "// ", "", " "}},
    {IsPerlLanguage, {kHashLines, kHashLines, "# ", "", "# ", {}, kPerlOperators}},
    {IsPythonLanguage | IsRubyLanguage | IsVrmlLanguage, {kHashLines, kHashLines, "# ", "", "# "}},
    {IsTextLanguage, {kHashLines, kHashLines, "", "", "# "}},
    {LanguageSet::Of(kSQL), {{"--", "-- ", "--"}, {"--", "-- ", "--"}, "-- ", "", "-- "}},
    {IsStyleSheetLanguage, {{"/*", "  ", "*/"}, {"/*", "  ", "*/"}, "/* ", " */", " "}},
    {LanguageSet::Of(kPHP2), {{"//", "# ", ""}, {"//", "# ", ""}, "// ", "", "// "}},
    {LanguageSet::Of(kWSH2), {{"//", "  ", ""}, {"//", "  ", ""}, "// ", "", "// "}},
    {LanguageSet::Of(kWSH3), {{"'", "  ", "'"}, {"'", "  ", "'"}, "' ", "", "' "}},
    {IsMarkupLanguage | IsJavaScriptLanguage | LanguageSet::Of(kDTD, kPHP3),
     {kMarkupBlock, kMarkupBlock, "<!-- ", " -->", " "}},
};
const LanguageTable kPlain = {{}, {}, "// ", "", " "};

}  // namespace

const LanguageTable& TableOf(int language) {
  for (const Row& row : kRows) {
    if (row.languages(language)) return row.table;
  }
  return kPlain;
}
