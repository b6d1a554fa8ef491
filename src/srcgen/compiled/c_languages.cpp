// C, C++, C#, SpecC and NQC: what each has of its own.
#include "srcgen/compiled/c_family.h"
#include "srcgen/compiled/c_generator.h"

namespace {

constexpr std::string_view kSlashes = "/////////////////////////////////////////////////////////////////////////////";
constexpr KeywordSet kElse{kwElse, kwElseIf};
constexpr KeywordSet kElseAndCatch{kwElse, kwElseIf, kwCatch, kwFinally};

constexpr BlockForm kNqcBlocks[] = {{{}, " repeat wait ", "%n (%c) {"}};
constexpr BlockForm kCsBlocks[] = {{{}, " foreach lock using ", "%n (%c) {"}};
constexpr BlockForm kSpecCBlocks[] = {
    {{}, " fsm par pipe ", "%n {"},
    {{}, " dotiming ", "do {", "} %p;"},
    {{}, " interrupt trap ", "%n (%a) {"},
};

constexpr LanguageTable kC = {.comment = kCComment,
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

const CGenerator generator;
const LanguageEntry c{IsCLanguage, generator, kC};
const LanguageEntry nqc{IsNqcLanguage, generator, With(kC, kNqcBlocks, kElse)};
const LanguageEntry cpp{IsCppLanguage, generator, WithLineComments(With(kC, {}, kElseAndCatch))};
const LanguageEntry cSharp{IsCSharpLanguage, generator, With(kC, kCsBlocks, kElseAndCatch)};
const LanguageEntry specC{LanguageSet::Of(kSpecC), generator, WithLineComments(With(kC, kSpecCBlocks, kElseAndCatch))};

}  // namespace
