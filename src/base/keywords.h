// The statement keywords of all languages in one numbering, which files and settings share.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

using TKeywordCode = uint8_t;

enum Keyword : TKeywordCode {
  kNoKeyword = 0,
  kNotClassified = 1,
  // clang-format off
  kwPlaceholder = 2, kwEllipsis = 3, kwHashConst = 4, kwHashDefine = 5, kwHashElse = 6, kwHashEndif = 7, kwHashIf = 8,
  kwHashIfDef = 9, kwHashIfNDef = 10, kwHashIfOpt = 11, kwHashUndef = 12, kwHashElif = 13, kwHashError = 14,
  kwInclude = 15, kwHashLine = 16, kwHashPragma = 17, kwAlias = 19, kwAlert = 20, kwAsm = 23, kwBComment = 26,
  kwBComment2 = 27, kwBegin = 28, kwBreak = 31, kwCall = 32, kwCase = 34, kwCatch = 36, kwClass = 38, kwClose = 39,
  kwCComment = 40, kwCBComment = 41, kwChop = 45, kwComment = 46, kwCommentOut = 47, kwConfirm = 49, kwContinue = 50,
  kwContinued = 51, kwDeclare = 52, kwDefault = 53, kwDefined = 54, kwDefint = 55, kwDefstr = 56, kwDie = 59,
  kwDo = 61, kwDoUntil = 63, kwDoWhile = 64, kwElse = 65, kwElseIf = 66, kwEnd = 67, kwEnsure = 68, kwEnum = 69,
  kwEPattern = 70, kwExcept = 73, kwExit = 74, kwExports = 75, kwExtern = 76, kwFail = 77, kwFinalization = 79,
  kwFinally = 80, kwFor = 82, kwForEach = 83, kwFriend = 86, kwFrom = 87, kwGets = 89, kwGoto = 91, kwIf = 102,
  kwImplementation = 104, kwImport = 105, kwInherited = 106, kwInherits = 107, kwInitialization = 108,
  kwInterface = 110, kwJump = 111, kwLast = 114, kwLibrary = 118, kwNamespace = 121, kwNext = 123, kwNo = 124,
  kwNote = 127, kwOnError = 130, kwOpen = 131, kwOption = 132, kwOr = 133, kwPack = 134, kwPackage = 135,
  kwPart = 136, kwPattern = 137, kwPrint = 139, kwPrintf = 140, kwProgram = 142, kwPrompt = 143, kwProperty = 144,
  kwRaise = 145, kwRecord = 146, kwRedim = 147, kwRedo = 148, kwResume = 149, kwReturn = 150, kwRepeat = 151,
  kwRequire = 152, kwRescue = 153, kwRetry = 154, kwReverse = 155, kwSplit = 160, kwState = 161, kwStatic = 162,
  kwStdin = 163, kwStruct = 164, kwSwitch = 166, kwSynchronized = 168, kwThrow = 175, kwThrows = 176, kwTry = 178,
  kwTypeDef = 179, kwUnion = 183, kwUnless = 185, kwUntil = 186, kwUse = 189, kwUses = 191, kwUsing = 192,
  kwWhen = 193, kwWhile = 194, kwWith = 195, kwYield = 197,
  // clang-format on
};

// The keyword that a node's name begins with in this language: "for i" gives kwFor, "format" kNoKeyword.
Keyword ClassifyKeyword(std::string_view name, int language);

// Whether nothing can have this name. Only what a class name in lower case may come to is known.
bool IsReservedWord(std::string_view word, int language);

// Whether a word begins a statement in other languages alone, and here names what is declared or called: "repeat" in C.
bool IsForeignWord(const std::string& word, int language);

// A set of keywords that can be asked like a function.
struct KeywordSet {
  std::array<uint64_t, 4> bits = {};
  template <typename... Codes>
  constexpr KeywordSet(Codes... codes) {
    ((bits[codes / 64] |= uint64_t{1} << codes % 64), ...);
  }
  constexpr bool operator()(TKeywordCode code) const { return bits[code / 64] >> code % 64 & 1; }
};

// These stand beside the statement that they go on with.
inline constexpr KeywordSet kContinuations{kwElse, kwElseIf, kwCatch, kwFinally, kwExcept, kwRescue, kwEnsure};
// "namespace util ()", "extern "C" ()": no classes, but functions are declared there.
inline constexpr KeywordSet kScopeWords{kwExtern, kwNamespace, kwStruct, kwUnion};
