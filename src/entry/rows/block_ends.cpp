#include "entry/rows/block_ends.h"

#include <algorithm>
#include <utility>

#include "base/block_words.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/lines/readers.h"
#include "entry/rows/statement_rows.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/why.h"
#include "entry/rows/written_rows.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"

std::string PostTestOf(std::string_view text, int language) {
  text = Trim(text.substr(0, FindFirstComment(text, language)));
  const bool isBasic = IsBasicLanguage(language);
  if (isBasic ? !StartsWithNoCase(text, "loop ") : !text.starts_with('}') || !text.ends_with(';')) return {};
  const ControlHead test = ControlHeadOf(isBasic ? text.substr(5) : text.substr(1, text.size() - 2), language);
  return TestsLoop(test.word, language) ? test.word + " " + test.condition : "";
}

// The head of a block with what its last line says beside the end.
static std::string HeadWithEnd(const Node* block, std::string_view line, int language) {
  const std::string head = GetNodeHeadText(block), test = PostTestOf(line, language);
  if (language == kSQL && line.starts_with(')') && head.empty())  // ") ENGINE=InnoDB;"
    return std::string(line.substr(0, line.find_last_not_of("; ") + 1));
  if (IsBasicLanguage(language) && StartsWithNoCase(line, "next ")) return head + ": " + std::string(line);  // "Next i"
  if (IsRubyLanguage(language)) {  // "end.join" and "}.join" behind "list.map do |x|"
    const std::string opening = head.empty() ? block->rec.name : head;
    const bool holdsSteps = Contains("|{", opening.substr(opening.size() - 1)) || (" " + opening).ends_with(" do");
    if (!holdsSteps && block->rec.name != "begin") return head;
    return head + (head.empty() ? "" : " ") + std::string(line);
  }
  if (IsCOrCppLanguage(language) && IsClassNode(block) && line.starts_with('}') && line.ends_with(';')) {
    const std::string type(SplitAt(head, "  ").before);  // "} Point, *first;"
    return type + "  " + EncodeLineBreaks(Trim(line.substr(1, line.size() - 2)));
  }
  if (IsJavaScriptLanguage(language) && line == "},") return ",";  // of the last method in an object
  return !test.empty() && EqualsNoCase(block->rec.name, "do") ? test : head;
}

// Ends a part of a page with "?>" or "</p>". Null: that is the end of another element.
static Node* EndWithTag(Node* block, std::string_view line) {
  if (line.starts_with("</"))
    return EqualsNoCase(block->rec.name, Trim(line.substr(2, line.find('>') - 2))) ? block : nullptr;
  if (OpensPhp(block)) SetRow(block, {GetNodeBodyText(block).substr(1) + " ()", {}});  // that of a file has none
  return block;
}

// "};" behind a function or a class that writes none
static bool LacksSign(Node* block, const std::vector<std::string>& typed, int language) {
  const bool hasSign = typed.size() > 1 && typed.back() == ";" && typed[0] == "}";
  if (!hasSign || (IsCSharpLanguage | IsJavaScriptLanguage)(language)) return false;
  const std::vector<std::string> written = EndOf(block, language);
  return written.empty() || written.back() != ";";
}

bool EndsBlock(std::string_view line, int language) {
  if (IsTextLanguage(language)) return false;
  const bool endsScript =
      line == "%>" || (line.starts_with("</") && (IsJavaScriptLanguage | IsStyleSheetLanguage)(language));
  if (endsScript || (IsPascalLanguage(language) && HasWord(" end end; end. ", LowerCase(line)))) return true;
  const std::string code = IsPhpLanguage(language) ? InBraces(line) : std::string(line);  // "endforeach;"
  const std::vector<SourceLine> lines = SplitIntoLines(code, language, true);
  return !lines.empty() && lines[0].level < 0 && !lines[0].opensBlock;
}

Node* GiveEnd(Node* block, std::string_view line, int language) {
  if ((line == "?>" && IsPhpBlockNode(block)) || line.starts_with("</")) return EndWithTag(block, line);
  // What stands in "do" without braces gets them.
  const bool isTest = line.starts_with("while") && EqualsNoCase(block->rec.name, "do") && !IsBasicLanguage(language);
  const std::string whole = (isTest ? "} " : "") + std::string(line);
  line = whole;
  SourceTokens typed = TokensOf(line, language);
  const bool holdsComment = Contains(line, "\n") && line.ends_with("};");  // "} steps[] = {" with notes on its items
  if (holdsComment) typed.comment.clear();
  const std::string comment = std::exchange(typed.comment, {});
  const std::string_view code = holdsComment ? line : TrimRight(line.substr(0, FindFirstComment(line, language)));
  const bool isBare =
      std::ranges::all_of(typed.code, [](const std::string& token) { return HasWord(" } ; end # endif ", token); });
  // The block is a value within a statement, which can go on behind it: "}, 10);".
  const bool holdsValue = HoldsFunctionValue(block) || PassesFunctionValue(block, language) ||
                          (IsJavaScriptLanguage(language) && HoldsList(block));
  // Else it only ends the block, of which the row tells the rest, or told it before.
  if (!isBare && !WritesEnd(block, typed, language)) {
    const std::string title = block->title, text = block->text, head = GetNodeHeadText(block);
    holdsValue ? SetTextBehindFunctionValue(block, code) : SetNodeHead(block, HeadWithEnd(block, code, language));
    const bool isOther = !GetNodeHeadText(block).starts_with(head);  // than the one it has: "}, 3);" for "}, 500);"
    if (isOther || !WritesEnd(block, typed, language)) {
      why::Note("GiveEnd", line, "is no end that the block has, also not as " + block->title + " // " + block->text);
      SetRow(block, {title, text});
      return isOther ? KeepVerbatim({Place::LastChild, block}, line) : nullptr;
    }
  }

  block->awaits = Awaits::Ended;  // what awaits lines writes a block without them
  const bool isEmpty = !FindChild(block, [](const Node* child) { return !IsLeafNode(child) && !IsClassNode(child); });
  if (isEmpty && !IsLeafNode(block) && WritesNoBody(block, language)) CreateNode(Place::LastChild, block, "_ ()");
  Node* last = block;
  if (!holdsValue && LacksSign(block, typed.code, language)) last = KeepVerbatim({Place::After, block}, ";");
  if (comment.empty()) return last;
  const bool isDirective = !typed.code.empty() && typed.code[0] == "#";
  return CreateNode(Place::After, last, isDirective ? "#endif ()" : "_ ()", JoinText({}, comment));  // "} // while"
}
