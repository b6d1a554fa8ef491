#include "entry/branches.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/line_marks.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/surroundings.h"

namespace {

// What the node's source begins with, also where it holds a line as it was typed.
std::string FirstWordOf(const Node* node, int language) {
  if (!HoldsSourceLines(node)) return node->rec.name;
  const std::vector<std::string> code = TokensOf(DecodeLineBreaks(GetNodeBodyText(node)), language).code;
  return code.empty() ? "" : code[0];
}

constexpr KeywordSet kLabels{kwCase, kwDefault, kwWhen};
bool IsLabel(const Node* node) {
  constexpr KeywordSet kSwitches{kwCase, kwSwitch};
  if (!node || !node->Parent()) return false;
  const int language = GetNodeLanguage(node);
  if (IsRubyLanguage(language)) return FirstWordOf(node, language) == "when";
  return kLabels(ClassifyKeyword(node->rec.name, language)) &&
         kSwitches(ClassifyKeyword(node->Parent()->rec.name, language));
}

// "else" and the like can follow it.
bool HasBranch(const Node* node, Keyword branch, int language) {
  constexpr KeywordSet kBlocks{kwIf, kwElseIf, kwUnless, kwTry, kwCatch, kwExcept, kwRescue, kwBegin};
  constexpr KeywordSet kLoops{kwFor, kwWhile};  // which have an "else" in Python
  if (!node || !node->Parent()) return false;
  const Keyword word = ClassifyKeyword(FirstWordOf(node, language), language);
  return kBlocks(word) || (word == kwElse && KeywordSet{kwEnsure, kwFinally}(branch)) ||
         (kLoops(word) && branch == kwElse && IsPythonLanguage(language));
}

}  // namespace

bool IsOpenLabel(const Node* node) {
  return IsLabel(node) || (node && node->Parent() && IsLabelNode(node) && IsClassNode(node->Parent()));
}

Node* BlockBefore(Node* selected, std::string_view line) {
  const int language = GetNodeLanguage(selected);
  const Keyword word = ClassifyKeyword(line.substr(0, line.find_first_of(" (:{")), language);
  Node* const parent = selected->Parent();
  if (kLabels(word)) return IsLabel(parent) ? parent : selected;
  if (!kContinuations(word)) return selected;
  // A remark may stand between them, and the end of a block that stands as it was typed.
  const Node* before = selected;
  const auto isBetween = [&](const Node* node) {
    return IsCommentLikeNode(node) || (HoldsSourceLines(node) && FirstWordOf(node, language) == "}");
  };
  while (isBetween(before) && before->PrevSibling()) before = before->PrevSibling();
  if (HasBranch(before, word, language)) return selected;
  const bool endsLabel = word == kwElse && IsLabel(parent);  // "case" with "when" and "else"
  return endsLabel || HasBranch(parent, word, language) ? parent : selected;
}

Node* LastBranchOf(Node* block, std::string_view line) {
  const Keyword word = ClassifyKeyword(line.substr(0, line.find_first_of(" (:{")), GetNodeLanguage(block));
  if (kContinuations(word) || line.starts_with('}') || KeywordOf(block) == kwCase) return block;
  for (Node* next = block; (next = SkipToStatementSibling(next->NextSibling()));) {
    if (!HasContinuationSibling(block) && !kContinuations(KeywordOf(next))) break;
    block = next;
  }
  return block;
}

bool EndsWithBlockAround(const Node* branch) {
  constexpr KeywordSet kOwnEnd{kwBegin, kwIf, kwTry, kwUnless};
  if (!branch) return false;
  const int language = GetTreeLanguage(branch);
  const Keyword word = Keyword(KeywordOf(branch));
  const bool isLabel = IsRubyLanguage(language)    ? word == kwWhen
                       : IsBasicLanguage(language) ? word == kwCase || word == kwDefault
                                                   : false;
  if (isLabel || !IsRubyLanguage(language) || !kContinuations(word)) return isLabel;
  const Node* head = branch->PrevSibling();
  while (head && (IsCommentLikeNode(head) || kContinuations(KeywordOf(head)))) head = head->PrevSibling();
  return !head || !kOwnEnd(KeywordOf(head));
}

bool GoesOnWithBlock(const Node* block, std::string_view line) {
  const int language = GetNodeLanguage(block, true);
  constexpr std::pair<std::string_view, std::string_view> kGoesOn[] = {
      {"when", " when "},           {"elsif", " if elsif "},           {"else", " if elsif elseif unless when rescue "},
      {"rescue", " begin rescue "}, {"ensure", " begin rescue else "}, {"elseif", " if elseif "},
      {"case", " case "},           {"catch", " try catch "},          {"finally", " try catch "},
  };
  if (!(IsRubyLanguage | IsBasicLanguage)(language)) return false;
  const std::vector<std::string> code = TokensOf(line, language).code;
  const std::string word = code.empty() ? "" : LowerCase(code[0]), opener = LowerCase(FirstWordOf(block, language));
  return std::ranges::any_of(kGoesOn,
                             [&](const auto& row) { return row.first == word && HasWord(row.second, opener); });
}
