#include "entry/typed_place.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/text.h"
#include "entry/block_ends.h"
#include "entry/last_line.h"
#include "entry/verbatim.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"

namespace {

// Without a brace.
std::vector<NodeRef> singleHeads;
bool IsSingleHead(const Node* node) {
  return node && std::ranges::any_of(singleHeads, [&](const NodeRef& head) { return head == node; });
}

bool HoldsStatement(const Node* head) {
  return FindChild(head, [](const Node* child) { return !IsArgumentLeafNode(child) && !IsCommentLikeNode(child); });
}

// The head before this place, when the line is the one statement that belongs to it.
Node* AwaitingHead(LinePlace at, std::string_view line, int language) {
  Node* const last = Last().last;
  if (!AllowsSingleStatement(language) || !IsBehindLast(at) || IsLeafNode(last) || HoldsSourceLines(last) ||
      HoldsStatement(last) || line.starts_with('{') || line.starts_with('}')) {
    return nullptr;
  }
  return AwaitsStatement(TokensOf(Last().lines, language).code) ? last : nullptr;
}

// also "x = case y"
bool BeginsCase(const Node* node) {
  return node->rec.name == "case" || (IsLeafNode(node) && TrimLeft(GetNodeHeadText(node)).starts_with("case "));
}

// "x = if a", whose "else" stands beside it
bool IsValueOfIf(const Node* node, int language) {
  if (!node || !(IsLeafNode(node) || HoldsSourceLines(node))) return false;
  const std::vector<std::string> code = TokensOf(GetNodeHeadText(node) + " " + GetNodeBodyText(node), language).code;
  const auto isIn = [&](std::string_view word) { return std::ranges::find(code, word) != code.end(); };
  return (isIn("begin") || isIn("if") || isIn("unless")) && !isIn("do") && !isIn("end") && !isIn("case");
}

}  // namespace

LinePlace BehindEnd(LinePlace at, int language) {
  if (!at.Parent()) return {Place::LastChild, at.anchor};  // nothing stands beside the root
  Node* const end = at.place == Place::LastChild && HoldsSourceLines(at.anchor) ? LastEndOf(at.anchor) : at.anchor;
  const bool isOpen = end != at.anchor && end == Last().last && GoesOnWithLine({Place::After, end}, true, language);
  return isOpen ? LinePlace{Place::After, end} : at;
}

// Behind that statement goes on what stands around its head, but "else" goes on with the nearest "if".
LinePlace AmongSingleStatements(LinePlace at, std::string_view line, const SourceTokens& typed, int language) {
  if (Node* const head = AwaitingHead(at, line, language)) {
    if (!IsSingleHead(head->Parent())) singleHeads.clear();
    singleHeads.push_back(head);
    return {Place::LastChild, head};
  }
  constexpr KeywordSet kBranches{kwIf, kwElseIf};
  if (!AllowsSingleStatement(language) || at.place != Place::After || !IsBehindLast(at)) return at;
  const bool isElse = !typed.code.empty() && HasWord(" else elseif ", typed.code[0]);
  while (IsSingleHead(at.Parent()) && HoldsStatement(at.Parent())) {
    if (isElse && kBranches(ClassifyKeyword(at.anchor->rec.name, language))) return at;
    at.anchor = at.Parent();
  }
  return at;
}

LinePlace BehindSingleStatements(LinePlace at) {
  while (at.place == Place::After && IsSingleHead(at.Parent())) at.anchor = at.Parent();
  return at;
}

Node* LoopEndedByTest(LinePlace at, const SourceTokens& typed) {
  Node* const loop = at.place == Place::After ? at.anchor : nullptr;
  const bool isTest = typed.code.size() > 1 && typed.code.front() == "while" && typed.code.back() == ";";
  const bool isOpen = isTest && loop && loop->rec.name == "do" && IsSingleHead(loop) && loop->text.empty();
  return isOpen && loop != Last().last && HoldsStatement(loop) ? loop : nullptr;
}

LinePlace AmongBlocks(LinePlace at, std::string_view line, const SourceTokens& typed, int language, bool endsBlock) {
  constexpr std::string_view kAlone = " #define #endif #endregion #error #include #line #pragma #region #undef ";
  const bool isBehind = at.place == Place::LastChild && at.anchor->Parent() &&
                        (line.starts_with('}') || HasWord(kAlone, at.anchor->rec.name));
  const bool hasEnded = IsRubyLanguage(language) && IsBehindLast(at) && EndsBlock(Last().lines, language);
  // Ruby writes "when" below its "case" as far out as that.
  const bool isBranch = IsRubyLanguage(language) && !hasEnded && at.place == Place::After && BeginsCase(at.anchor) &&
                        !typed.code.empty() && HasWord(" else when ", typed.code[0]);
  const bool isElse =
      IsRubyLanguage(language) && !typed.code.empty() && HasWord(" else elsif ensure rescue ", typed.code[0]);
  const Node* before = at.Before();
  const bool isOfBefore =
      before && (HasWord(" begin elsif if rescue unless ", before->rec.name) || IsValueOfIf(before, language)) &&
      !(Last().lines == "end" && IsBehindLast(at));
  // ";" has ended the statement, below which nothing can stand.
  const bool isStatement = IsLeafNode(at.anchor) || (!typed.code.empty() && Contains(";{}", typed.code.back()));
  const bool isBelowEnded = (IsPerlLanguage | AllowsSingleStatement)(language) && at.place == Place::LastChild &&
                            at.anchor == Last().last && IsBehindLast(at) && isStatement && Last().lines.ends_with(';');
  if (isBranch) {
    at.place = Place::LastChild;
  } else if (at.place == Place::LastChild && at.anchor->Parent() && GoesOnWithBlock(at.anchor, line)) {
    at.place = Place::After;
  } else if (isElse && IsValueOfIf(at.Parent(), language) && !isOfBefore) {
    at = {Place::After, at.Parent()};
  } else if (isBelowEnded) {
    at.place = Place::After;
  } else if (isBehind && !endsBlock) {
    at.place = Place::After;
  } else if (at.place == Place::After && !endsBlock) {
    at.anchor = BlockBefore(at.anchor, line, hasEnded);
  }
  return at;
}
