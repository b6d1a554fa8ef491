// C, C++, C#, SpecC and NQC: what each has of its own.
#include "srcgen/compiled/c_family.h"
#include "srcgen/compiled/c_generator.h"

namespace {

constexpr std::string_view kSlashes = "/////////////////////////////////////////////////////////////////////////////";
constexpr KeywordSet kElse{kwElse, kwElseIf};
constexpr KeywordSet kElseAndCatch{kwElse, kwElseIf, kwCatch, kwFinally};

constexpr BlockForm kNqcBlocks[] = {{{}, " acquire monitor repeat wait ", "%n (%c) {"}, {{kwCatch}, "", "%n%B {"}};
constexpr KeywordSet kElseAndAnyCatch{kwElse, kwElseIf, kwCatch};
constexpr BlockForm kCsBlocks[] = {
    {{}, " foreach lock using fixed ", "%n (%c) {"},
    {{}, " checked unchecked unsafe ", "%n {"},
    {{}, " #region ", "#region%H", "#endregion", false, true},
    {{kwCatch}, "", "%n%B {"},
};
constexpr BlockForm kSpecCBlocks[] = {
    {{}, " fsm par pipe ", "%n {"},
    {{}, " dotiming ", "do {", "} %p;"},
    {{}, " interrupt trap ", "%n (%a) {"},
};

constexpr LineForm kCppLines[] = {{{}, " static_assert ", "%n(%h);"}, {{}, " template ", "%n%H;"}};
constexpr LineForm kSpecCLines[] = {{{}, " behavior channel import interface note ", "%n%H;"}};

constexpr LanguageTable kCTable = {.comment = kCComment,
                                   .innerComment = kCComment,
                                   .commentOut = "/* ",
                                   .commentOutEnd = " */",
                                   .continuations = kElse,
                                   .mainSkeleton = kCMain,
                                   .familyBlocks = kCBlocks,
                                   .familyLines = kCLines,
                                   .untilTest = "while (!(%c))"};
constexpr LanguageTable With(LanguageTable table, std::span<const BlockForm> blocks, KeywordSet continuations) {
  table.blocks = blocks;
  table.continuations = continuations;
  return table;
}
constexpr LanguageTable WithLineComments(LanguageTable table) {
  table.innerComment = {kSlashes, "// ", kSlashes};
  table.commentOut = table.linePrefix = "// ";
  table.commentOutEnd = "";
  return table;
}
constexpr LanguageTable WithMain(LanguageTable table, std::string_view skeleton) {
  table.mainSkeleton = skeleton;
  return table;
}
constexpr LanguageTable WithPrint(LanguageTable table, std::string_view print) {
  table.print = print;
  return table;
}
constexpr LanguageTable WithLines(LanguageTable table, std::span<const LineForm> lines) {
  table.lines = lines;
  return table;
}

constexpr CompiledDialect kCWords = {.endless = "1", .bareCalls = " return throw "};
constexpr CompiledDialect kNqcWords = {.endless = "1", .bareCalls = " return throw start stop "};
constexpr CompiledDialect kCppWords = {.inherited = "super.", .bareCalls = " return throw cin cout delete delete[] "};
constexpr CompiledDialect kSpecCWords = {
    .inherited = "super.", .bareCalls = " return throw cin cout delete delete[] notify notifyone wait waitfor "};
constexpr CompiledDialect kCsWords = {.inherited = "base.",
                                      .bareCalls = " new return throw ",
                                      .creates = "new ",
                                      .reference = "ref ",
                                      .hasDeclarators = false};

const CGenerator cGenerator{kCWords}, nqcGenerator{kNqcWords}, cppGenerator{kCppWords}, csGenerator{kCsWords},
    specCGenerator{kSpecCWords};
const LanguageEntry c{IsCLanguage, cGenerator, kCTable};
const LanguageEntry nqc{IsNqcLanguage, nqcGenerator, With(kCTable, kNqcBlocks, kElseAndAnyCatch)};
const LanguageEntry cpp{IsCppLanguage, cppGenerator,
                        WithLines(WithLineComments(With(kCTable, {}, kElseAndCatch)), kCppLines)};
const LanguageEntry cSharp{
    IsCSharpLanguage, csGenerator,
    WithPrint(WithMain(With(kCTable, kCsBlocks, kElseAndCatch), "Main () / $ // void"), "System.Console.WriteLine")};
const LanguageEntry specC{LanguageSet::Of(kSpecC), specCGenerator,
                          WithLines(WithLineComments(With(kCTable, kSpecCBlocks, kElseAndCatch)), kSpecCLines)};

}  // namespace
