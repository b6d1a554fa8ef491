// The walk that turns a range of nodes into lines, whatever the language.
#include <algorithm>
#include <string>
#include <string_view>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/regex.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "outline/markup.h"
#include "outline/next_line.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "settings/caption.h"
#include "settings/option.h"
#include "srcgen/block_forms.h"
#include "srcgen/class_relations.h"
#include "srcgen/document_features.h"
#include "srcgen/generator.h"
#include "srcgen/indent.h"
#include "srcgen/node_comments.h"
#include "srcgen/script/markup_element.h"
#include "srcgen/statements.h"

namespace {

// --- Texts of a source that go over several lines
//
// Python's """, a template of JavaScript, a raw string of C++, a here-document. What stands in them is no code:
// indenting it would change the text.

// Where the last here-document ends; npos: there is none.
size_t EndOfHereText(const std::string& source, int language) {
  if (!EndsBeforeHereText(language) || !Contains(source, "\n") || !Contains(source, "<<")) return std::string::npos;
  const std::vector<SourceToken> tokens = ScanSource(source, language);
  const auto text = std::find_if(tokens.rbegin(), tokens.rend(), [](const auto& each) { return each.isHereText; });
  return text == tokens.rend() ? std::string::npos : text->end;
}
// What follows a here-document in its statement belongs behind the line that begins it: "print(<<END)".
std::string EndHereDocument(std::string source, int language) {
  const size_t end = EndOfHereText(source, language), firstEnd = source.find('\n');
  if (end == std::string::npos) return source;
  const std::string rest = source.substr(end);
  if (rest.empty() || rest.find_first_not_of(")]};, ") != std::string::npos) return source;
  source.resize(end);
  return source[firstEnd - 1] == ';' ? source : source.insert(firstEnd, rest);
}

// A statement whose next line belongs to it, which nothing may stand between.
bool GoesOn(std::string_view line, int language) {
  return line.ends_with(IsBasicLanguage(language) ? " _" : "\\") && (GoesOnBehindBackslash | IsBasicLanguage)(language);
}

// Behind the code of its last line, but nothing may follow the word that ends a here-document. npos: above the source,
// whose last line goes on in the next one.
size_t PlaceOfRemark(const std::string& source, int language) {
  static const Regex kText("<<<[\"']?[A-Za-z_0-9]+[\"']?$");
  const std::string_view last = std::string_view(source).substr(source.rfind('\n') + 1);
  if (GoesOn(last, language) || (Contains(last, "<<<") && kText.Find(last))) return std::string::npos;
  return EndOfHereText(source, language) == source.size() ? source.find('\n') : source.size();
}

// Puts the indentation behind each line break, except those within a text.
std::string IndentCode(std::string_view source, std::string_view indent, int language) {
  if (indent.empty() || !Contains(source, "\n")) return std::string(source);
  std::string result;
  size_t done = 0;
  const auto indentTo = [&](size_t end) {
    for (; done < end; ++done) {
      result += source[done];
      if (source[done] == '\n') result += indent;
    }
  };
  for (const SourceToken& token : ScanSource(source, language)) {
    const bool isDocumentation = token.isComment && source[token.begin] == '=';  // "=begin" begins its line
    if (token.isComment && !isDocumentation) continue;
    indentTo(token.begin - token.isHereText);  // whose first line belongs to it, too
    if (isDocumentation && token.begin > 0) result.resize(result.size() - indent.size());
    result.append(source, done, token.end - done);
    done = token.end;
  }
  indentTo(source.size());
  return result;
}

// Nodes that only hold others, "_continued" and parts in their place, can begin with "else" or end with its "if". Those
// that hold nothing are remarks.
Node* FirstStatement(Node* node) {
  Node* statement = SkipToStatementSibling(node);
  while (statement && (IsUsedCall(statement) || IsHolderNode(statement) || IsPartNode(statement))) {
    const bool isPassed = IsUsedCall(statement) || !statement->HasChildren();
    statement = SkipToStatementSibling(isPassed ? statement->NextSibling() : statement->FirstChild());
  }
  return statement;
}
bool IsGroup(const OpenBlock& block) { return !block.end.indents && IsHolderNode(block.node); }

// "else" goes on with the block before it, also when comments and declarations stand between them.
class Continuation {
 public:
  bool Continues(const GenerationRun& run, Node* node) {
    if (run.blocks.empty() || run.blocks.back().level != node->Level() || !IsNext(run, node)) return false;
    constexpr KeywordSet kOfTry{kwCatch, kwEnsure, kwExcept, kwFinally, kwRescue};
    constexpr KeywordSet kDirectives{kwHashIf, kwHashElif, kwHashElse};  // "#Else" ends no "If"
    const TKeywordCode code = run.KeywordOf(statement_);
    if (kDirectives(code) != kDirectives(run.KeywordOf(run.blocks.back().node))) return false;
    return !kOfTry(code) || TakesClause(run, run.blocks.back().node, code);
  }
  bool IsNext(const GenerationRun& run, Node* node) {
    if (!statement_ || start_->Parent() != node->Parent() || node->Owner().IsBefore(statement_, node)) {
      start_ = node;
      statement_ = FirstStatement(node);
    }
    if (IsRubyLanguage(run.language) && HoldsSourceLines(statement_)) {  // no brace shows what it ends
      const std::string source = SourceBody(statement_);
      return run.table->continuations(ClassifyKeyword(source.substr(0, source.find_first_of(" ,;")), run.language));
    }
    if (!statement_ || !run.table->continuations(run.KeywordOf(statement_))) return false;
    // In Perl "continue" is one only with code of its own; else it goes on with the loop.
    return run.KeywordOf(statement_) != kwContinue || statement_->HasChildren();
  }

 private:
  const Node* start_ = nullptr;  // whose siblings were searched
  Node* statement_ = nullptr;
};

// Comments are no statement.
bool HoldsStatement(const GenerationRun& run, const OpenBlock& block) {
  const std::string_view text = std::string_view(run.out.Text()).substr(std::min(block.start, run.out.Text().size()));
  const std::string_view marks = IsPythonLanguage(run.language) ? " # " : " // /* ";
  size_t at = text.find_first_not_of(" \n");
  while (at != text.npos && (HasWord(marks, text.substr(at, 1)) || HasWord(marks, text.substr(at, 2)))) {
    const std::string_view end = text.substr(at, 2) == "/*" ? "*/" : "\n";
    at = text.find(end, at);
    if (at != text.npos) at = text.find_first_not_of(" \n", at + end.size());
  }
  return at != text.npos;
}

void CompleteEmpty(GenerationRun& run, const OpenBlock& block) {
  if (block.end.ifEmpty.empty() || HoldsStatement(run, block)) return;
  WriteIndentedLine(run, block.node, block.level, block.end.ifEmpty);
}

void CloseBlock(GenerationRun& run, const OpenBlock& block) {
  const BlockEnd& end = block.end;
  const int level = block.level - 1;
  if (!end.indents) --run.levelShift;
  if (end.joinsEmpty && run.out.LineCount() == block.lines && run.out.CanComplete()) return run.out.Complete(end.text);
  CompleteEmpty(run, block);
  if (end.text.empty()) return;
  end.atMargin ? run.out.Line(block.node, end.text) : WriteIndentedLine(run, block.node, level, end.text);
}

// A branch ends the block before it: "} else {".
void TakeOver(GenerationRun& run, std::string& branch) {
  const OpenBlock block = std::move(run.blocks.back());
  if (block.end.text == "}") branch.insert(0, "} ");
  run.blocks.pop_back();
  if (!block.end.indents) --run.levelShift;
  CompleteEmpty(run, block);
}

void CloseBlocks(GenerationRun& run, int level) {
  while (!run.blocks.empty() && run.blocks.back().level >= level) {
    const OpenBlock block = std::move(run.blocks.back());
    run.blocks.pop_back();
    CloseBlock(run, block);
  }
}

// The block at the end of a group leaves it, so that the "else" behind the group finds it.
void LeaveGroup(GenerationRun& run, int level) {
  auto& blocks = run.blocks;
  const auto group = std::ranges::find_if(blocks, [&](const OpenBlock& each) { return each.level >= level; });
  const auto last = std::find_if_not(group, blocks.end(), IsGroup);
  if (group == last || last == blocks.end()) return;
  const size_t first = static_cast<size_t>(group - blocks.begin()), at = static_cast<size_t>(last - blocks.begin());
  CloseBlocks(run, blocks[at].level + 1);
  blocks.erase(blocks.begin() + static_cast<long>(first), blocks.begin() + static_cast<long>(at));
  run.levelShift -= static_cast<int>(at - first);
  blocks[first].level = level;
}

// The block before a group goes on in it.
void EnterGroup(GenerationRun& run, OpenBlock group) {
  OpenBlock& before = run.blocks.back();
  std::swap(before, group);
  group.level = before.level + 1;
  run.blocks.push_back(std::move(group));
}

// A remark between the lines of one statement, written from that place on, moves above them.
void LiftRemark(GenerationRun& run, const Node* node, size_t place) {
  const std::string& text = run.out.Text();
  size_t start = place;
  for (size_t end = place; end > 0; end = start) {
    const size_t line = end > 1 ? text.rfind('\n', end - 2) + 1 : 0;
    if (!GoesOn(std::string_view(text).substr(line, end - 1 - line), run.language)) break;
    start = line;
  }
  if (start == place) return;
  const std::string remark = text.substr(place), code = text.substr(start, place - start);
  const int added = static_cast<int>(CountLineBreaks(remark)), lines = static_cast<int>(CountLineBreaks(code));
  const int first = run.out.LineCount() + run.out.lineOffset - added - lines;
  run.out.Rewrite(start, remark + code);
  for (Node* each = node->Prev(); each && each->rec.srcFirstLine > first; each = each->Prev()) {
    each->rec.srcFirstLine += added;
    each->rec.srcLastLine += added;
  }
}

void WriteStatement(GenerationRun& run, Node* node, const Statement& statement) {
  const size_t start = run.out.Text().size();
  const std::string comment = statement.hasComment ? "" : WriteTextAndFiles(run, node);
  const std::string indent = statement.atMargin ? "" : NodeIndent(run, node);
  const std::string source = EndHereDocument(ReplaceAll(statement.text, kLineMark, "\n"), run.language);
  const bool isDocumentation = source.starts_with('=') && (IsPerlLanguage | IsRubyLanguage)(run.language);
  std::string line = (isDocumentation ? "" : indent) + IndentCode(source, indent, run.language);
  const size_t place = comment.empty() ? 0 : PlaceOfRemark(line, run.language);
  if (place == line.npos) {
    run.out.Line(node, indent + comment);
  } else if (!comment.empty()) {
    const std::string_view code = std::string_view(line).substr(0, place), last = code.substr(code.rfind('\n') + 1);
    const bool isAligned = run.table->alignsComments || option::IndentAtAssign;
    const size_t pad = isAligned ? GetPadToIndentStop(TextWidth(last), IndentOf(run.language)) : 1;
    line.insert(place, std::string(std::max<size_t>(1, pad), ' ') + IndentContinuationLines(comment, node->Level()));
  }
  if (start > 0 && run.out.Text().size() > start) LiftRemark(run, node, start);
  run.out.Line(node, line);
  if (!comment.empty()) run.out.EndLine();
  if (!statement.after.empty()) run.out.Line(node, statement.after);
}

// "while" behind "do" stands in the line that ends the loop.
bool IsPostTest(const GenerationRun& run, const Node* node) {
  if (node->HasChildren() || !KeywordSet{kwWhile, kwUntil}(run.KeywordOf(node))) return false;
  const Node* loop = GetPrevCodeSibling(node);
  const BlockForm* form = loop && PostTestBehind(loop) == node ? FindBlockForm(run, loop) : nullptr;
  return form && Contains(form->end, "%p");
}

// A node behind a block can be its end: "}" only says so, "}, 10)" and "end while x > 1" say more.
enum class TypedEnd : uint8_t { None, Same, Other };
TypedEnd EndTypedBehind(const Node* node, std::string_view end) {
  if (!node || node->rec.name.empty() || end.empty()) return TypedEnd::None;
  if (end == "#endif") return TypedEnd::None;  // a row that says so ends another condition
  const std::string_view name = node->rec.name;
  const bool isBracket = Contains(")]}", end.substr(0, 1));
  const std::string_view typed = name.ends_with(';') ? name.substr(0, name.size() - 1) : name;
  const bool isSame = isBracket ? end.starts_with(typed) : IsTrunkNode(node) && typed == end;
  if (isSame && !node->HasChildren() && SourceHead(node).empty()) return TypedEnd::Same;
  const bool isOther = isBracket
                           ? name[0] == end[0]
                           : IsTrunkNode(node) && name.starts_with(end) && Contains(" .", name.substr(end.size(), 1));
  return isOther ? TypedEnd::Other : TypedEnd::None;
}

// A page writes the code below its "<?php" as that of any other script.
bool StandsAsTyped(const GenerationRun& run, const Node* node) {
  return HoldsSourceLines(node) || (OpensPhp(node) && !(IsMarkupLanguage(run.language) && node->HasChildren()));
}

// A remark in a text has been written above it. The lines that it holds stand where it does.
bool IsRemark(const Node* node) { return IsPatternOrCommentNode(node) && !IsEmptyPlaceholderNode(node); }
Statement PassRemark(const Node* node) {
  return {.block = BlockEnd{.text = "", .indents = false},
          .skipsSubtree = !IsUnderscoreNode(node) && !IsHolderNode(node)};
}

// An element that stands as it was typed gets what was put into it since: attributes into its tag, rows before its end.
void FillTypedElement(Statement& statement, const Node* node) {
  std::string& text = statement.text;
  const std::string attributes = AttributesOf(node), name = text.substr(1, text.find_first_of(" \t\n/>") - 1);
  const size_t end = FindInTag(text, ">", 1);
  if (!attributes.empty() && end < text.size()) text.insert(end - (text[end - 1] == '/'), " " + attributes);
  const size_t close = text.rfind("</" + name);
  if (close == text.npos || !FirstLineOf(node)) return;
  statement.block = BlockEnd{text.substr(close)};
  text = TrimRight(std::string_view(text).substr(0, close));
}

// They stand as they are. What is below them belongs into the block that they open. It ends with the node's head, or
// with the lines behind them.
Statement WriteSourceLines(GenerationRun& run, const Node* node) {
  Statement statement = {.text = TypedMarkup(run, node, DecodeLineBreaks(SourceBody(node))), .hasComment = true};
  const std::string_view tag = std::string_view(statement.text).substr(0, statement.text.find_first_of(" \n/>"));
  const bool isLaidOut = IsXmlLanguage(run.language) && BeginsElement(tag) && IsLaidOut(tag.substr(1), statement.text);
  if (IsMarkupLanguage(run.language) && (isLaidOut || HoldsLayout(statement.text))) {
    statement.text.insert(0, NodeIndent(run, node));
    statement.atMargin = true;
  }
  // PHP in a page, whose lines all stand as they are.
  if (IsMarkupLanguage(run.language) && !node->HasChildren()) return statement;
  if (IsMarkupLanguage(run.language) && BeginsElement(statement.text)) {
    FillTypedElement(statement, node);
    if (statement.block || !FirstLineOf(node)) return statement;
  }
  const std::vector<std::string> code = TokensOf(statement.text, run.language).code;
  const std::string end = DecodeLineBreaks(GetNodeHeadText(node));
  const bool opensBlock = !end.empty() || OpensBlock(code, run.language);
  if (!opensBlock && !node->HasChildren()) return statement;
  const Node* next = node->NextSibling();
  const std::vector<std::string> behind =
      HoldsSourceLines(next) ? TokensOf(SourceBody(next), run.language).code : std::vector<std::string>();
  const bool endsCase = !code.empty() && code.front() == "else" && NodeNamed{"when"}(node->PrevSibling());
  const bool isEnded =
      endsCase || (!behind.empty() && (HasWord(" } ) ] end ", behind.front()) ||
                                       (IsRubyLanguage(run.language) && IsBranchWord(behind.front(), run.language))));
  statement.block = BlockEnd{.text = !end.empty() ? end
                                     : isEnded    ? ""
                                                  : EndOfBlock(code, run.language),
                             .ifEmpty = IsPythonLanguage(run.language) && statement.text.ends_with(':') ? "pass" : "",
                             .indents = opensBlock};
  return statement;
}

}  // namespace

WalkProgress::WalkProgress(const GenerationRun& run, const Node* first, const Node* last)
    : run_(run), start_(first->Owner().IndexOf(first)), end_(last->Owner().IndexOf(last)), shown_(start_) {}

bool WalkProgress::Reaches(const Node* node) {
  const size_t index = node->Owner().IndexOf(node);
  if (index > end_) return false;
  const size_t count = end_ - start_ + 1;
  if (index >= shown_ + std::max<size_t>(1000, count / 10)) {
    shown_ = index;
    ShowProgress({index - start_ + 1, count, "ｿｰｽ生成中... ", "Generating src... ", run_.fileName, false});
  }
  return true;
}

void Generator::GenerateNodes(GenerationRun& run, Node* first, Node* last) const {
  if (!KeepsLevelOfProcedure(run.language)) run.baseLevel = first->Level() - 1;
  // Elements are compared with typed ones without the blanks before them: those that stand deep have more than words.
  if (run.isInPlace && !run.completes && IsXmlLanguage(run.language)) run.baseLevel = 1 << 30;
  WalkProgress progress(run, first, last);
  const size_t outerBlocks = run.blocks.size();
  Continuation continuation;
  std::vector<const Node*> typedEnds;
  for (Node* node = first; node && progress.Reaches(node) && !IsGlossaryNode(node);) {
    if (IsSettingNode(node) ||
        (IsForReaders(node) && !IsInterpreterLine(node))) {  // also between a block and its "else"
      node = node->NextOutside();
      continue;
    }
    if (run.blocks.size() > outerBlocks + 1 && continuation.IsNext(run, node)) LeaveGroup(run, node->Level());
    CloseBlocks(run, node->Level() + 1);
    const bool continues = continuation.Continues(run, node);
    if (!continues) CloseBlocks(run, node->Level());
    const bool isTypedEnd = !typedEnds.empty() && typedEnds.back() == node;
    if (isTypedEnd) typedEnds.pop_back();
    if (isTypedEnd || IsPostTest(run, node) || WriteLanguageNotes(run, node)) {
      node = node->NextOutside();
      continue;
    }
    const bool isInText = run.IsInText();
    Statement statement = HoldsMembersOf(run.document, node)
                              ? Statement{.block = BlockEnd{.text = "", .indents = false}}
                          : isInText && IsRemark(node) ? PassRemark(node)
                          : StandsAsTyped(run, node)   ? WriteSourceLines(run, node)
                                                       : MakeStatement(run, node);
    if (const Node* next = statement.block ? GetNextCodeSibling(node) : nullptr) {
      const TypedEnd end = EndTypedBehind(next, statement.block->text);
      if (end == TypedEnd::Same) {
        typedEnds.push_back(next);
        if (next->rec.name == statement.block->text + ";") statement.block->text += ';';
      }
      if (end == TypedEnd::Other) statement.block->text.clear();
    }
    const bool isGroup = statement.block && !statement.block->indents;
    const bool entersGroup = continues && isGroup && IsHolderNode(node);
    if (continues && statement.block && !entersGroup) TakeOver(run, statement.text);
    const bool isDirective = isGroup && statement.block->atMargin;  // which stands further out itself
    run.levelShift += isDirective;
    if (!isInText && statement.block && statement.block->isText) WriteNotesAbove(run, node);
    statement.hasComment |= isInText || (statement.block && statement.block->isText);
    if (!statement.text.empty()) WriteStatement(run, node, statement);
    run.levelShift += isGroup && !isDirective;
    if (statement.block) {
      OpenBlock block{node, node->Level(), *statement.block, run.out.LineCount(), run.out.Text().size()};
      entersGroup ? EnterGroup(run, std::move(block)) : run.blocks.push_back(std::move(block));
    }
    if (statement.hasRelations) WriteRelationMembers(run, node);
    node = statement.skipsSubtree ? node->NextOutside() : node->Next();
  }
  while (run.blocks.size() > outerBlocks) CloseBlocks(run, run.blocks.back().level);
}
