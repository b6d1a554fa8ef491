#include "entry/block_ends.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/conversion/scan.h"
#include "entry/conversion/source_line.h"
#include "entry/enter_item.h"
#include "entry/verbatim.h"
#include "outline/create_node.h"
#include "outline/function_values.h"
#include "outline/markup.h"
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

// What stands behind its last bracket belongs to the statement: "}, 10);".
bool HoldsValueBelow(const Node* block, int language) {
  return HoldsFunctionValue(block) || PassesFunctionValue(block, language) ||
         (IsJavaScriptLanguage(language) && HoldsList(block));
}

}  // namespace

bool IsOpenLabel(const Node* node) {
  return IsLabel(node) || (node && node->Parent() && IsLabelNode(node) && IsClassNode(node->Parent()));
}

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
  if (HoldsValueBelow(block, language)) {
    SetTextBehindFunctionValue(block, line);
    return block;
  }
  if (language == kSQL && line.starts_with(')') && GetNodeHeadText(block).empty()) {  // ") ENGINE=InnoDB;"
    const std::string_view options = TrimRight(line.substr(0, line.find_last_not_of("; ") + 1));
    if (options != ")") SetNodeHead(block, options);
    return block;
  }
  if (IsBasicLanguage(language) && StartsWithNoCase(line, "next ")) {
    SetNodeHead(block, GetNodeHeadText(block) + ": " + std::string(line));
    return block;
  }
  if (IsRubyLanguage(language)) {  // "end.join"
    const std::string head = GetNodeHeadText(block), opening = head.empty() ? block->rec.name : head;
    const bool holdsSteps = Contains("|{", opening.substr(opening.size() - 1)) || (" " + opening).ends_with(" do");
    if (holdsSteps || block->rec.name == "begin") {
      SetNodeHead(block, head + (head.empty() ? "" : " ") + std::string(line));
      return block;
    }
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

Node* EndAsTyped(Node* block, std::string_view line, int language) {
  if (line == "?>" && IsPhpBlockNode(block)) {
    if (OpensPhp(block)) {  // that of a file goes on to its end
      SetNodeText(block, {});
      SetNodeTitle(block, "?php ()");
    }
    return block;
  }
  if (IsMarkupLanguage(language) && line.starts_with("</")) {  // which every element writes
    return EqualsNoCase(block->rec.name, Trim(line.substr(2, line.find('>') - 2))) ? block : nullptr;
  }
  SourceTokens typed = TokensOf(line, language);
  const std::string comment = std::exchange(typed.comment, {});
  const auto isSign = [](const std::string& token) { return HasWord(" } ; end # endif ", token); };
  // "})": all rows with such a value write it.
  const bool isPlain =
      std::ranges::all_of(typed.code, [](const std::string& token) { return Contains(")]};", token); });
  Node* last = block;
  if (!std::ranges::all_of(typed.code, isSign) || HoldsValueBelow(block, language)) {
    const std::string title = block->title, text = block->text;
    const size_t code = FindFirstComment(line, language);
    last = EndBlock(block, TrimRight(line.substr(0, code)));
    const bool isChanged = last != block || block->title != title || block->text != text;
    if (!last || ((isChanged || !isPlain) && !EndsAsTyped(block, typed, language))) {
      if (last && last != block && last->PrevSibling() == block) EraseNode(last);
      SetNodeTitle(block, title);
      SetNodeText(block, text);
      return nullptr;
    }
  }
  const bool isEmpty = !FindChild(block, [](const Node* child) { return !IsLeafNode(child) && !IsClassNode(child); });
  if (isEmpty && !IsLeafNode(block) && WritesNoBody(block, language)) CreateNode(Place::LastChild, block, "_ ()");
  // "};" behind a function or a class that writes none
  const bool hasSign = last == block && typed.code.size() > 1 && typed.code.back() == ";" && typed.code[0] == "}";
  if (hasSign && !(IsCSharpLanguage | IsJavaScriptLanguage)(language) && !HoldsValueBelow(block, language)) {
    const std::vector<std::string> written = EndOf(block, language);
    if (written.empty() || written.back() != ";") last = KeepVerbatim({Place::After, block}, ";");
  }
  if (comment.empty()) return last;
  const bool isDirective = !typed.code.empty() && typed.code[0] == "#";
  return CreateNode(Place::After, last, isDirective ? "#endif ()" : "_ ()",  // "} // while"
                    std::string(kHeadBodySeparator) + comment);
}
