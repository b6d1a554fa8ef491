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

constexpr std::string_view kMain = "main ()";
constexpr std::string_view kCMain = "main () // int\n\targc (in) & // int\n\targv (in) & // char**";

struct Row {
  LanguageSet languages;
  LanguageTable table;
};

const Row kRows[] = {
    {IsCLanguage, {kCBlock, kCBlock, "/* ", " */", " ", kElse, kCMain}},
    {IsCSharpLanguage, {kCBlock, kCBlock, "/* ", " */", " ", kElseAndCatch, kCMain}},
    {IsCppFamilyLanguage, {kCBlock, {kSlashes, "// ", kSlashes}, "// ", "", "// ", kElseAndCatch, kCMain}},
    {LanguageSet::Of(kJava), {kCBlock, kCBlock, "// ", "", "// "}},
    {LanguageSet::Of(kLSL), {{"//", "// ", "//"}, {"//", "// ", "//"}, "// ", "", "// ", kElse}},
    {LanguageSet::Of(kVBScript), {kMarkupBlock, kMarkupBlock, "' ", "", " ", {}, kMain, kBasicOperators}},
    {IsBasicLanguage, {{kStars, "'", kStars}, {kStars, "'", kStars}, "' ", "", "' ", {}, kMain, kBasicOperators}},
    {LanguageSet::Of(kDelphi),
     {{"{", "  ", "}"}, {"{", "  ", "}"}, "// ", "", " ", {}, kMain, kPascalOperators, "not "}},
    {LanguageSet::Of(kRascal), {{"{", " ", "}"}, {"{", " ", "}"}, "// ", "", " ", {}, kMain, kPascalOperators, "not "}},
    {LanguageSet::Of(kLex), {{"(*", "   ", "*)"}, {"(*", "   ", "*)"}, "// ", "", " "}},
    {LanguageSet::Of(kLisp), {{";", ";", ";"}, {";", ";", ";"}, "; ", "", "; "}},
    {LanguageSet::Of(kYacc), {{"/*", "   ", "*/"}, {"/*", "   ", "*/"}, "// ", "", " "}},
    {IsPerlLanguage, {kHashLines, kHashLines, "# ", "", "# ", {}, kMain, kPerlOperators}},
    {IsPythonLanguage | IsRubyLanguage | IsVrmlLanguage, {kHashLines, kHashLines, "# ", "", "# "}},
    {IsTextLanguage, {kHashLines, kHashLines, "", "", "# "}},
    {LanguageSet::Of(kSQL), {{"--", "-- ", "--"}, {"--", "-- ", "--"}, "-- ", "", "-- "}},
    {IsStyleSheetLanguage, {{"/*", "  ", "*/"}, {"/*", "  ", "*/"}, "/* ", " */", " "}},
    {LanguageSet::Of(kPHP2), {{"//", "# ", ""}, {"//", "# ", ""}, "// ", "", "// "}},
    {LanguageSet::Of(kWSH2), {{"//", "  ", ""}, {"//", "  ", ""}, "// ", "", "// "}},
    {LanguageSet::Of(kWSH3), {{"'", "  ", "'"}, {"'", "  ", "'"}, "' ", "", "' "}},
    {LanguageSet::Of(kJavaScript2),
     {kMarkupBlock, kMarkupBlock, "// ", "", " ", {}, kMain, {}, "", "trace", "\"%label = \" + %value", "trace"}},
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
