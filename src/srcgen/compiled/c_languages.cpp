// C, C++, C#, SpecC and NQC: what each has of its own.
#include "srcgen/compiled/c_family.h"
#include "srcgen/compiled/c_generator.h"

namespace {

constexpr std::string_view kSlashes = "/////////////////////////////////////////////////////////////////////////////";

constexpr BlockForm kNqcBlocks[] = {{{}, " acquire monitor repeat wait ", "%n (%c) {"}, {{kwCatch}, "", "%n%B {"}};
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

struct OwnWords {
  std::span<const BlockForm> blocks = {};
  KeywordSet continuations = {kwElse, kwElseIf, kwCatch, kwFinally};
  std::span<const LineForm> lines = {};
  std::string_view main = kCMain, print = {};
  bool hasLineComments = false;
};
constexpr LanguageTable TableWith(const OwnWords& own) {
  return {.comment = kCComment,
          .innerComment = own.hasLineComments ? CommentForm{kSlashes, "// ", kSlashes} : kCComment,
          .commentOut = own.hasLineComments ? "// " : "/* ",
          .commentOutEnd = own.hasLineComments ? "" : " */",
          .linePrefix = own.hasLineComments ? "// " : " ",
          .continuations = own.continuations,
          .mainSkeleton = own.main,
          .print = own.print,
          .blocks = own.blocks,
          .familyBlocks = kCBlocks,
          .lines = own.lines,
          .familyLines = kCLines,
          .untilTest = "while (!(%c))"};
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
const LanguageEntry c{IsCLanguage, cGenerator, TableWith({.continuations = {kwElse, kwElseIf}})};
const LanguageEntry nqc{IsNqcLanguage, nqcGenerator, TableWith({kNqcBlocks, {kwElse, kwElseIf, kwCatch}})};
const LanguageEntry cpp{IsCppLanguage, cppGenerator, TableWith({.lines = kCppLines, .hasLineComments = true})};
const LanguageEntry cSharp{
    IsCSharpLanguage, csGenerator,
    TableWith({.blocks = kCsBlocks, .main = "Main () / $ // void", .print = "System.Console.WriteLine"})};
const LanguageEntry specC{LanguageSet::Of(kSpecC), specCGenerator,
                          TableWith({.blocks = kSpecCBlocks, .lines = kSpecCLines, .hasLineComments = true})};

}  // namespace
