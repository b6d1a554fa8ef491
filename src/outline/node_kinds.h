// Questions about a node that its own record answers: its kind, its signs, its keyword, its name. Each is a constant
// that is called like a function and can be passed on as one: FindChild(node, IsClassNode). No node answers no.
// A question about the language asks that of the node's tree.
#pragma once

#include <string_view>

#include "base/keywords.h"
#include "outline/tree.h"

// --- Kinds and signs

constexpr uint8_t Kinds(auto... kinds) { return ((1 << kinds) | ...); }
inline constexpr uint8_t kLeafKinds = Kinds(nkIn, nkOut, nkInOut);
inline constexpr uint8_t kProcedureKinds = Kinds(nkVirtual, nkFunc);
inline constexpr uint8_t kTrunkKinds = Kinds(nkClass, nkVirtual, nkFunc);

struct KindTest {
  uint8_t kinds;
  uint32_t signs = 0;  // one of them at least, when any is named
  constexpr bool operator()(const Node* node) const {
    return node && kinds >> node->rec.kind & 1 && (!signs || node->rec.signs & signs);
  }
};
struct SignTest {
  uint32_t signs;  // one of them at least
  constexpr bool operator()(const Node* node) const { return node && node->rec.signs & signs; }
};

// clang-format off
inline constexpr KindTest
    IsLeafNode{kLeafKinds},
    IsDataNode = IsLeafNode,
    IsTrunkNode{kTrunkKinds},
    IsClassNode{Kinds(nkClass)},
    IsVirtualNode{Kinds(nkVirtual)},
    IsFuncNode{Kinds(nkFunc)},
    IsFuncOrVirtualNode{kProcedureKinds},
    IsOutNode{Kinds(nkOut)},
    IsArgumentLeafNode{kLeafKinds, nsArgument},
    IsTemplateLeafNode{kLeafKinds, nsTemplate},
    IsTransFuncNode{kProcedureKinds, nsTrans},
    IsThrowsClassNode{Kinds(nkClass), nsThrows},
    IsPackageNode{Kinds(nkClass), nsConst},
    IsInterfaceLeafNode{kLeafKinds, nsInterface},
    IsInInterfaceNode{Kinds(nkIn), nsInterface},
    IsOutInterfaceNode{Kinds(nkOut), nsInterface},
    IsInOutInterfaceNode{Kinds(nkInOut), nsInterface};

// A sign has a name for each role that it plays.
inline constexpr SignTest
    IsSyncNode{nsSync},
    IsPrivateNode{nsPrivate}, IsArrayNode = IsPrivateNode,
    IsProtectedNode{nsProtected}, IsHashNode = IsProtectedNode,
    IsFinalNode{nsFinal},
    IsStaticNode{nsStatic},
    IsArgumentNode{nsArgument},
    IsThrowsNode{nsThrows}, IsBlockNode = IsThrowsNode,
    IsTransNode{nsTrans}, IsExcludedNode = IsTransNode,
    IsNativeNode{nsNative},
    IsConstNode{nsConst},
    IsDivNode{nsInterface},
    IsTemplateNode{nsTemplate},
    IsPublicNode{nsPublic}, HasPublicSign = IsPublicNode,
    HasSpareSign{nsSpare},
    HasArgumentOrThrowsSign{nsArgument | nsThrows},
    HasArgumentOrTransSign{nsArgument | nsTrans},
    HasThrowsOrInterfaceSign{nsThrows | nsInterface},
    HasAccessSign{nsPrivate | nsProtected | nsPublic};
// clang-format on

// In Lisp an in/out node counts as an in node.
bool IsInNode(const Node* node);
bool IsInOutNode(const Node* node);
inline bool IsInOrInOutNode(const Node* node) { return KindTest{Kinds(nkIn, nkInOut)}(node); }
inline bool IsInOrOutNode(const Node* node) { return IsInNode(node) || IsOutNode(node); }
inline bool IsOutOrInOutNode(const Node* node) { return IsOutNode(node) || IsInOutNode(node); }

inline bool HasArgumentOrTemplateSign(const Node* node) {
  return SignTest{nsArgument | nsTemplate}(node) && !IsInterfaceLeafNode(node);
}
inline bool HasTemplateOrSpareSign(const Node* node) {
  return SignTest{nsTemplate | nsSpare}(node) && !IsInterfaceLeafNode(node);
}
inline bool IsInArgumentNode(const Node* node) { return IsArgumentNode(node) && IsInNode(node); }
inline bool IsTemplateParamNode(const Node* node) { return IsTemplateNode(node) && IsInNode(node); }
inline bool IsSpareSignInNode(const Node* node) { return HasSpareSign(node) && IsInNode(node); }
inline bool IsPlainInNode(const Node* node) { return IsInNode(node) && !HasArgumentOrTemplateSign(node); }
inline bool IsPlainArgumentNode(const Node* node) { return IsArgumentNode(node) && !HasSpareSign(node); }

// --- Statements

// The keyword that the node's name begins with; in a text document, where words are no statements, kNotClassified.
// While source is generated it is looked up in the language of the run.
TKeywordCode KeywordOf(const Node* node);
// Called or declared by a word that begins a statement in other languages alone: "repeat () // 5" in C. What has a
// condition and steps is that statement here, too.
bool IsNameHere(const Node* node);

bool IsKeyword(std::string_view name, int language);
inline bool IsKeywordName(std::string_view name, int language) { return name != "_" && IsKeyword(name, language); }

struct StatementTest {
  KeywordSet keywords;
  template <typename... Codes>
  constexpr StatementTest(Codes... codes) : keywords(codes...) {}
  bool operator()(const Node* node) const { return IsFuncNode(node) && keywords(KeywordOf(node)); }
};

inline constexpr StatementTest IsBranchNode{kwHashIf,  kwHashIfDef, kwHashIfNDef, kwHashElif, kwIf,
                                            kwElseIf,  kwElse,      kwUnless,     kwCase,     kwWhen,
                                            kwDefault, kwCatch,     kwExcept,     kwFinally,  kwOnError};
inline constexpr StatementTest IsLoopNode{kwFor, kwForEach, kwWhile, kwUntil, kwDo, kwDoUntil, kwDoWhile, kwRepeat};
inline constexpr StatementTest IsBreakNode{kwBreak, kwGoto, kwLast, kwResume};
inline constexpr StatementTest IsContinueNode{kwContinue, kwNext, kwRedo, kwRescue, kwRetry, kwThrow};
inline constexpr StatementTest IsExitNode{kwDie, kwExit};
inline constexpr StatementTest IsRaiseNode{kwFail, kwRaise, kwThrow, kwThrows};
inline constexpr StatementTest IsReturnNode{kwReturn, kwYield};
inline constexpr StatementTest IsImportNode{kwInclude, kwFrom,         kwImport, kwNo,  kwPackage, kwProgram, kwRequire,
                                            kwSwitch,  kwSynchronized, kwTry,    kwUse, kwUses,    kwUsing,   kwWith};
inline constexpr StatementTest IsControlBlockNode{
    kwHashIf,  kwHashIfDef, kwHashIfNDef, kwHashElif, kwIf,     kwElseIf,       kwElse,    kwUnless,  kwSwitch,
    kwDefault, kwFor,       kwForEach,    kwWhile,    kwUntil,  kwDo,           kwDoUntil, kwDoWhile, kwRepeat,
    kwTry,     kwCatch,     kwExcept,     kwFinally,  kwEnsure, kwSynchronized, kwWith};
inline constexpr StatementTest IsCompoundStatementNode{
    kwHashIf,  kwHashIfDef, kwHashIfNDef, kwHashElif, kwIf,     kwElseIf,  kwElse,         kwUnless,
    kwSwitch,  kwCase,      kwFor,        kwForEach,  kwWhile,  kwUntil,   kwDo,           kwDoUntil,
    kwDoWhile, kwRepeat,    kwTry,        kwCatch,    kwExcept, kwFinally, kwSynchronized, kwWith};
inline constexpr StatementTest IsFriendNode{kwFriend};
inline constexpr StatementTest IsPatternNode{kwPattern, kwEPattern};

// Whether the statement goes on in the next one: "if" before "else", "try" before "catch".
bool HasContinuationSibling(const Node* node);

// --- Names

struct NodeNamed {
  std::string_view name;
  constexpr bool operator()(const Node* node) const { return node && node->rec.name == name; }
};
// What steers the program, or stands for a text, a part, a list: "_copy". The data of a program may have any name.
bool IsProgramData(const Node* node);
struct MarkNamed {
  std::string_view name;
  bool operator()(const Node* node) const { return NodeNamed{name}(node) && !IsProgramData(node); }
};
struct FunctionNamed {
  std::string_view name;
  constexpr bool operator()(const Node* node) const { return IsFuncNode(node) && node->rec.name == name; }
};

// clang-format off
inline constexpr FunctionNamed
    IsCharsetNode{"_charset"}, IsColorNode{"_color"}, IsDocNode{"_doc"}, IsImageFrameNode{"_imageframe"},
    IsManualCheckNode{"_manualcheck"}, IsPathNode{"_path"}, IsRefNode{"_ref"}, IsToNode{"_to"},
    IsDebugPrintNode{"DebugPrint"}, IsTraceNode{"Trace"}, IsReprNode{"__repr__"}, IsSuperNode{"super"};

inline constexpr MarkNamed
    IsCmmNode{"_cmm"}, IsCompletionNode{"_completion"}, IsCopyNode{"_copy"}, IsGlossaryNode{"_glossary"},
    IsLastUpdateNode{"_lastupdate"}, IsTestNode{"_test"}, IsTestProgNode{"_tprog"},
    IsTextNode{"_text"}, IsItemNode{"_item"}, IsProgNode{"_prog"};
inline constexpr NodeNamed IsUnderscoreNode{"_"};
// clang-format on

inline bool IsBCommentNode(const Node* node) {
  return FunctionNamed{"_bcomment"}(node) || FunctionNamed{"_bcomment2"}(node);
}
inline bool IsScriptOrPrescriptNode(const Node* node) {
  return FunctionNamed{"_script"}(node) || FunctionNamed{"_prescript"}(node);
}
inline bool IsRoleNode(const Node* node) { return IsFuncOrVirtualNode(node) && NodeNamed{"_role"}(node); }

// --- Directives: nodes that steer the program and hold a setting in their text

struct DirectiveTest {
  uint8_t groups;
  bool operator()(const Node* node) const { return node && Holds(node->rec.name) && !IsProgramData(node); }
  bool Holds(std::string_view name) const;
};
enum DirectiveGroup : uint8_t {
  kOtherDirective = 1,
  kSettingDirective = 2,
  kOptionDirective = 4,
  kMailDirective = 8,
  kNoDirective = 16,  // but a text, a part, a list
};

// All rows of the program's own. Their names are no titles: what sorts, numbers, replaces or thins out titles leaves
// such rows as they are, where they are.
inline constexpr DirectiveTest IsOwnRow{0xFF};
inline constexpr DirectiveTest IsDirectiveNode{IsOwnRow.groups - kNoDirective};  // pages, help, diagrams leave them out
inline constexpr DirectiveTest IsSettingNode{kSettingDirective | kOptionDirective | kMailDirective};  // sources too
inline constexpr DirectiveTest IsOptionSettingNode{kOptionDirective};
bool IsMailFieldNode(const Node* node);  // in any case
bool HasMailFieldChild(const Node* node);
