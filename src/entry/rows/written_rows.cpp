#include "entry/rows/written_rows.h"

#include <algorithm>
#include <optional>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/same_source.h"
#include "base/text.h"
#include "entry/rows/branches.h"
#include "outline/function_values.h"
#include "outline/next_line.h"
#include "outline/parts.h"
#include "srcgen/language_table.h"
#include "srcgen/whole_statement.h"

bool HasSource(int language) { return !IsTextLanguage(language) && TableOf(language).generator; }

namespace {

using Code = std::vector<std::string>;

// --- What rows write of their own accord: it says nothing that wasn't typed.

// The "void" or "function" before "draw(int x)" in a class.
void DropMethodWord(Code& code, const Code& typed) {
  const auto word = std::ranges::find_if(code, [](const auto& token) { return HasWord(" function void ", token); });
  const bool isMethod = typed.size() > 1 && typed[1] == "(" && code.end() - word > 2 && word[1] == typed[0];
  if (isMethod && word[2] == "(") code.erase(code.begin(), word + 1);
}
// The ";" of a statement that was typed without one, or the "{" of a head.
void DropSign(Code& code, const Code& typed, std::string_view sign, int language) {
  const BlockWord* const last = FindBlockWord(typed.back(), language);
  const bool isHead = (last && last->head == BlockWord::Alone) || typed.back() == ":" || typed[0] == "#" ||
                      AwaitsStatement(typed, language);
  const bool isAdded = !code.empty() && (code.back() == sign || code.back() == ",") && typed.back() != sign;
  if (isAdded && code != typed && (sign != ";" || !isHead)) code.pop_back();
}

// Whether both say the same. The only statement of a condition is written in braces, whether it was typed so or not; a
// head whose block is still open has to be the same as it stands.
bool IsSame(const Code& code, const Code& typed, int language) {
  if (code == typed) return true;
  const bool isControl = std::ranges::any_of(typed, [&](const auto& token) { return IsBlockWord(token, language); });
  return isControl && OpenBrackets(typed).empty() && WithBraces(code, language) == WithBraces(typed, language);
}

bool SaysLine(std::string_view written, const SourceTokens& typed, std::string_view sign, int language) {
  SourceTokens tokens = TokensOf(written, language);
  // The program describes the heads of routines in notes of its own.
  constexpr std::string_view kDescribed = " @ async class def module ";
  const bool isExact = typed.code.back() == ";" || ((IsPerlLanguage | IsPythonLanguage | IsRubyLanguage)(language) &&
                                                    !HasWord(kDescribed, typed.code[0]));
  if (isExact ? tokens.comment != typed.comment : !Contains(tokens.comment, typed.comment)) return false;
  const bool isMethod = !IsPhpLanguage(language) || typed.code[0] != "declare";  // "declare(ticks=1) {"
  if (HasMethodWord(language) && isMethod) DropMethodWord(tokens.code, typed.code);
  if (IsBasicLanguage(language) && tokens.code != typed.code) DropEmptyParameters(tokens.code);
  DropSign(tokens.code, typed.code, sign, language);
  return IsSame(tokens.code, typed.code, language);
}

}  // namespace

bool Writes(Node* first, Node* last, Node* block, const SourceTokens& typed, int language) {
  if (typed.code.empty()) {  // a remark
    const SourceTokens written = TokensOf(WrittenBy(first, last), language);
    return written.code.empty() && Contains(written.comment, typed.comment);
  }
  const bool opensBlock = OpensBlock(typed.code, language);
  if (!opensBlock && OpenBrackets(typed.code).empty() && SaysLine(WrittenBy(first, last), typed, ";", language))
    return true;
  // In these languages every head of a block shows that it is one; "void f()" doesn't.
  if ((IsMarkupLanguage | IsPythonLanguage | IsRubyLanguage)(language) && !opensBlock) return false;
  const std::optional<Frame> frame = FrameOf(first, last, {Place::LastChild, block});
  const std::string_view brace = IsRubyLanguage(language) ? "" : "{";  // "while a {" isn't "while a"
  if (!frame || !SaysLine(frame->head, typed, brace, language)) return false;
  // "a.each{|b|" as the name of a call would end with "end".
  return !IsRubyLanguage(language) || !OpenBrackets(typed.code).ends_with('{') ||
         TokensOf(frame->tail, language).code == TokensOf(EndOfBlock(typed.code, language), language).code;
}

Code EndOf(Node* block, int language) {
  const std::optional<Frame> frame = FrameOf(block);
  return TokensOf(frame ? frame->tail : "", language).code;
}

bool WritesEnd(Node* block, const SourceTokens& typed, int language) {
  Code end = EndOf(block, language);
  if (!typed.code.empty()) DropSign(end, typed.code, ";", language);
  return IsSame(end, typed.code, language);
}

bool WritesNoBody(Node* block, int language) {
  if (language == kSQL) return false;  // whose body stands in round brackets
  const std::vector<std::string> code = TokensOf(WrittenBy(block, block), language).code;
  if (code.empty()) return IsClassNode(block);                                // an inner one that holds nothing
  if (IsRubyLanguage(language)) return std::ranges::count(code, "end") == 0;  // "end while a"
  if (IsBasicLanguage(language))
    return std::ranges::none_of(code, [](const auto& token) { return !BlockEndedBy(token, "end", kBasic).empty(); });
  const bool isWhole = code.back() == ";" || IsJavaScriptLanguage(language);  // "f()" in a list
  const bool initializes = Contains(Join(code, " "), ") : ");                 // "Point(int a) : x{a}"
  return isWhole && (std::ranges::count(code, "{") == 0 || (initializes && code[code.size() - 2] != "}"));
}

// The head of a block as it stands in a file, "else" behind its "if". A row that writes none has a block like any
// other.
static std::string HeadInSource(Node* block, int language, Node* inner = nullptr) {
  if (GoesOnWithCall(inner)) return HeadOf(block, inner);  // "list.map(f)" above ".filter(x => {"
  if (block->awaits == Awaits::Statement) return {};       // "if (a)" ends with its one statement
  const std::string head = HeadOf(block);
  const bool endsOther = !head.empty() && Contains(")]}", head.substr(0, 1));  // "} else {", "}, b => {"
  const bool goesOn = endsOther || (IsBasicLanguage | IsRubyLanguage)(language);
  Node* const first = goesOn ? FirstBranchOf(block) : block;
  // A value such as "x = if a" has its "end", and so has what stands as it was typed: no branch is typed into them.
  const bool isWhole = HasEnded(first) && (HoldsSourceLines(first) || !IsBlockWord(FirstWordOf(first), language));
  if (first != block && (endsOther || !isWhole)) return HeadInSource(first, language) + (endsOther ? "" : "\n") + head;
  const bool isOpen =
      OpensBlock(TokensOf(head, language).code, language) || head.starts_with('#') || IsOpenLabel(block);
  return isOpen || !(HasBraces | IsPerlLanguage)(language) ? head : "{";
}

OpenBlocks SourceAround(Node* innermost, int language) {
  OpenBlocks open;
  // Blocks of Python stand by their columns, and what a page holds each of its tags tells.
  if ((IsPythonLanguage | IsMarkupLanguage)(language)) return open;
  for (Node* each = innermost; each->Parent() && LanguageOfLine({Place::Before, each}) == language;
       each = each->Parent())
    open.blocks.insert(open.blocks.begin(), each);
  for (size_t at = 0; at < open.blocks.size(); ++at) {
    Node* const inner = at + 1 < open.blocks.size() ? open.blocks[at + 1] : nullptr;
    open.source += HeadInSource(open.blocks[at], language, inner) + "\n";
    open.ends.push_back(open.source.size());
  }
  return open;
}
