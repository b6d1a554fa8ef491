#include "outline/next_line.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/block_words.h"
#include "base/languages.h"
#include "base/modifiers.h"
#include "base/query_words.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"

int LanguageOfLine(LinePlace at) {
  if (IsInNoteNode(at.Parent())) return kText;
  return at.IsBelow() ? LanguageBelow(at.anchor) : GetNodeLanguage(at.anchor);
}

LinePlace BeforeGlossary(LinePlace at) {
  if (!at.anchor->Parent() && at.place != Place::FirstChild) at.place = Place::LastChild;  // beside it is no place
  Node* const before = at.place == Place::Before ? nullptr : at.Before();
  return IsGlossaryNode(before) && before->Level() == 1 ? LinePlace{Place::Before, before} : at;
}

bool NamesBase(const Node* row) {
  const bool isInClass = row && IsClassNode(row->Parent());
  return row && (IsSuperClassChild(row) ||
                 (isInClass && IsPythonLanguage(LanguageBelow(row->Parent())) && IsEmptyClassNode(row)));
}

Node* FirstLineOf(const Node* block) {
  const int language = LanguageBelow(block);
  const bool isElement = IsMarkupLanguage(language) && !HoldsSourceLines(block),  // whose line has its attributes
      isScript = IsScriptElementNode(block);
  return FindChild(block, [&](const Node* child) {
    if (isScript && IsScriptAttribute(child)) return false;
    if (IsClassNode(child) && child->HasChildren()) return true;  // "class B:" within another one
    if (isElement) return !IsLeafNode(child);
    const bool isCall = IsFuncNode(child) && IsTemplateNode(child);  // "attr_reader :size"
    return isCall || (!HasArgumentOrTemplateSign(child) && !IsThrowsClassNode(child) && !NamesBase(child));
  });
}

bool HoldsHeadsAlone(const Node* block) {
  if (!IsBasicLanguage(GetNodeLanguage(block))) return false;
  const std::string head = HoldsSourceLines(block) ? GetNodeBodyText(block)
                           : IsClassNode(block)    ? GetNodeHeadText(block)
                                                   : block->rec.name;
  return StartsWithNoCase(BehindModifiers(head, kBasic), "interface");
}

bool AwaitsLines(const Node* row) { return row->awaits == Awaits::Lines || row->awaits == Awaits::Statement; }

static bool HoldsNoLines(const Node* row) {
  const Node* const first = FirstLineOf(row);
  return !first || IsEmptyPlaceholderNode(first);
}

// "return [" in a row that holds it as it was typed.
static bool IsOpenText(const Node* row) { return row->awaits == Awaits::Rest && HoldsSourceLines(row); }

bool IsBegun(const Node* row) { return AwaitsLines(row) && HoldsNoLines(row); }

bool IsWholeInLine(const Node* row) {
  const int language = GetNodeLanguage(row);
  const bool mayBe = (IsBasicLanguage | IsRubyLanguage)(language) && !IsBranchWord(row->rec.name, language);
  if (!mayBe) return false;  // "ElseIf a Then b" has an end below it
  const std::vector<std::string> code = TokensOf(GetNodeHeadText(row), language).code;
  const auto then = std::ranges::find_if(code, [](const std::string& token) { return EqualsNoCase(token, "then"); });
  return !code.empty() && (code.back() == "end" || code.end() - then > 1);
}

// "if (a)" and "create table t" hold something, which is still to come after a start, too.
static bool LooksBegun(const Node* row) {
  if (!row->Parent() || row->HasChildren() || !IsFuncNode(row) || IsInNoteNode(row->Parent())) return false;
  if (HoldsHeadsAlone(row->Parent())) return false;
  if (OpensPhp(row)) return true;
  const std::string_view name = row->rec.name;
  const int language = GetNodeLanguage(row);
  if (HoldsSourceLines(row))  // "}).catch(e => {"
    return GetNodeHeadText(row).empty() && OpensBlock(TokensOf(GetNodeBodyText(row), language).code, language);
  if (language == kSQL) return CreatesTable(name);
  if (name == "using" || IsWholeInLine(row)) return false;  // "using System;"
  return IsBlockWord(name.substr(0, name.find(' ')), language);
}

LinePlace PlaceBehind(Node* row) {
  const Node* const first = FirstLineOf(row);
  const bool isOpen = row->awaits == Awaits::Nothing ? LooksBegun(row) : AwaitsLines(row) && HoldsNoLines(row);
  const bool isEmptied = first && first->awaits == Awaits::Block && HasWord(" pass _ ", first->rec.name);
  const bool goesOn = OpensPhp(row) && !row->NextSibling();  // to the end of the file
  if (!row->Parent() || isOpen || isEmptied || goesOn) return {Place::LastChild, row};
  const auto isAllOfBlock = [](const Node* each) {  // "b();" below "if (a)"
    return each->Parent()->awaits == Awaits::Statement && !each->NextSibling() && !IsCommentLikeNode(each) &&
           !IsOpenText(each);
  };
  while (isAllOfBlock(row) && row->Parent()->Parent()) row = row->Parent();
  return {Place::After, row};
}

bool IsBehind(LinePlace at, Node* row) {
  const LinePlace next = row && at.anchor ? PlaceBehind(row) : LinePlace{};
  return next.anchor && at.Parent() == next.Parent() && at.Before() == next.Before();
}

static struct {
  NodeRef row;
  size_t selectCount = 0;
} lastTyped;

void GoOnTyping(const Tree& tree) { lastTyped = {tree.Selected(), tree.SelectCount()}; }

bool WasJustTyped(const Node* selected) {
  return selected == lastTyped.row && selected->Owner().SelectCount() == lastTyped.selectCount;
}

void StandInBlockOf(Node* selected) {
  if (WasJustTyped(selected)) return;
  for (Node* outer = selected->Parent(); outer && outer->awaits == Awaits::Statement; outer = outer->Parent()) {
    if (outer->NextSibling()) selected->Parent()->awaits = Awaits::Ended;
  }
}

LinePlace PlaceInsteadOf(const Node* row) {
  if (row->PrevSibling()) return {Place::After, row->PrevSibling()};
  return row->NextSibling() ? LinePlace{Place::Before, row->NextSibling()} : LinePlace{Place::LastChild, row->Parent()};
}

bool HasEnded(const Node* block) {
  return block->awaits == Awaits::Ended || (block->awaits == Awaits::Statement && block->HasChildren());
}
