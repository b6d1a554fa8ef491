#include "entry/block_ends.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/conversion/scan.h"
#include "entry/conversion/source_line.h"
#include "entry/enter_item.h"
#include "entry/verbatim.h"
#include "outline/create_node.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/surroundings.h"
#include "outline/title.h"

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

}  // namespace

bool EndsBlock(std::string_view line, int language) {
  if (IsTextLanguage(language)) return false;
  if (line.starts_with('}')) line = TrimRight(line.substr(0, FindFirstComment(line, language)));
  if (IsRubyLanguage(language) && line.starts_with("end")) {  // "end # of x", "end and x"
    const std::vector<std::string> code = TokensOf(line, language).code;
    if (!code.empty() && code[0] == "end") return true;
  }
  const bool endsScript = line.starts_with("</") && (IsJavaScriptLanguage | IsStyleSheetLanguage)(language);
  return endsScript || ClosesBlock(line, language) || !PostTestOf(line, language).empty() ||
         (IsCOrCppLanguage(language) && !NameBehindBlock(line).empty());
}

Node* BlockBefore(Node* selected, std::string_view line, bool hasEnded) {
  constexpr KeywordSet kBlocks{kwIf, kwElseIf, kwUnless, kwTry, kwCatch, kwExcept, kwRescue, kwBegin};
  constexpr KeywordSet kLoops{kwFor, kwWhile};  // which have an "else" in Python
  const int language = GetNodeLanguage(selected);
  const bool beginsWithBrace = line.starts_with('}');
  if (beginsWithBrace) line = TrimLeft(line.substr(1));
  const Keyword word = ClassifyKeyword(line.substr(0, line.find_first_of(" (:{")), language);
  Node* const parent = selected->Parent();
  if (beginsWithBrace && OpensVerbatim(selected, language) && selected->HasChildren()) return selected;
  if (beginsWithBrace && (HoldsSourceLines(parent) || HoldsFunctionValue(parent))) return parent;
  if (kLabels(word)) return IsLabel(parent) ? parent : selected;
  if (!kContinuations(word)) return beginsWithBrace && parent->Parent() ? parent : selected;  // "} or do {"
  const auto isBlock = [&](const Node* node) {
    if (!node || !node->Parent()) return false;
    const Keyword name = ClassifyKeyword(FirstWordOf(node, language), language);
    const bool endsElse = name == kwElse && (word == kwEnsure || word == kwFinally);
    return kBlocks(name) || endsElse || (kLoops(name) && word == kwElse && IsPythonLanguage(language));
  };
  // A branch that stands as it was typed has a node for its end.
  const bool isEnd = HoldsSourceLines(selected) && FirstWordOf(selected, language) == "}";
  if (isEnd && !beginsWithBrace && HoldsSourceLines(selected->PrevSibling()) && isBlock(selected->PrevSibling())) {
    return selected;
  }
  // A remark may stand before "elif".
  const Node* before = selected;
  while (IsCommentLikeNode(before) && before->PrevSibling()) before = before->PrevSibling();
  if (before != selected && !hasEnded && !beginsWithBrace && isBlock(before)) return selected;
  const bool isOpen = !FindChild(selected, [](const Node* child) { return !IsArgumentLeafNode(child); });
  if (!hasEnded && isBlock(selected) && (!beginsWithBrace || isOpen || !isBlock(parent))) return selected;
  const bool endsLabel = word == kwElse && IsLabel(parent);  // "case" with "when" and "else"
  return isBlock(parent) || endsLabel ? parent : selected;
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

Node* EndBlock(Node* block, std::string_view line) {
  const int language = GetNodeLanguage(block, true);
  if (line.starts_with("</")) {
    const std::string name = LowerCase(Trim(line.substr(2, line.find('>') - 2)));
    for (Node* each = block; each->Parent(); each = each->Parent()) {
      if (LowerCase(each->rec.name) == name) return each;
    }
  }
  if (HoldsFunctionValue(block)) {
    SetTextBehindFunctionValue(block, line);
    return block;
  }
  if (IsLeafNode(block) && !block->HasChildren() && block->Parent()) block = block->Parent();
  // All labels end with their "switch", also the "else" behind a "when".
  const bool isLastLabel = block->rec.name == "else" && IsLabel(block->PrevSibling());
  if (IsLabel(block) || isLastLabel || (IsLabelNode(block) && block->rec.name[0] != '@')) {  // "@list.each"
    block = block->Parent();
  }
  if (!block->Parent()) return nullptr;
  const std::string name = IsCOrCppLanguage(language) ? NameBehindBlock(line) : "";
  const bool isTypedef = block->text.starts_with("typedef");
  if (IsClassNode(block) && !name.empty() && !(isTypedef && block->rec.name == name)) {
    return CreateNode(Place::After, block, name + std::string(NodeKindSuffixes[isTypedef ? nkClass : nkOut]));
  }
  const std::string postTest = PostTestOf(line, language);
  if (!postTest.empty() && EqualsNoCase(block->rec.name, "do")) SetNodeHead(block, postTest);
  return block;
}
