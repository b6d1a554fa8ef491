#include "entry/rows/written_rows.h"

#include <algorithm>
#include <optional>

#include "base/block_words.h"
#include "base/languages.h"
#include "base/text.h"
#include "entry/words/same_source.h"
#include "outline/next_line.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "srcgen/language_table.h"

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
// The "End If" behind "If a Then b", which ends with its line.
void DropEndIf(Code& code, const Code& typed) {
  const bool hasEnd = code.size() > 2 && code.back() == "if" && code.end()[-2] == "end";
  if (hasEnd && typed.size() > 1 && typed.end()[-2] != "end") code.resize(code.size() - 2);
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
  constexpr LanguageSet kScripts = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;
  constexpr std::string_view kDescribed = " @ async class def module ";
  const bool isExact = typed.code.back() == ";" || (kScripts(language) && !HasWord(kDescribed, typed.code[0]));
  if (isExact ? tokens.comment != typed.comment : !Contains(tokens.comment, typed.comment)) return false;
  const bool isMethod = !IsPhpLanguage(language) || typed.code[0] != "declare";  // "declare(ticks=1) {"
  if (kHasMethodWord(language) && isMethod) DropMethodWord(tokens.code, typed.code);
  if (IsBasicLanguage(language)) {
    DropEndIf(tokens.code, typed.code);
    if (tokens.code != typed.code) DropEmptyParameters(tokens.code);
  }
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
  const std::optional<Frame> frame = FrameOf(first, last, block);
  if (!frame || !SaysLine(frame->head, typed, "{", language)) return false;
  // "a.each{|b|" as the name of a call would end with "end".
  return !IsRubyLanguage(language) || !OpenBrackets(typed.code).ends_with('{') ||
         TokensOf(frame->tail, language).code == TokensOf(EndOfBlock(typed.code, language), language).code;
}

std::string HeadOf(Node* block) {
  if (HoldsSourceLines(block)) return DecodeLineBreaks(GetNodeBodyText(block));
  const std::optional<Frame> frame = FrameOf(block, block, block, FirstLineOf(block), true);
  return std::string(Trim(frame ? frame->head : WrittenBy(block, block, true)));
}

Code EndOf(Node* block, int language) {
  const std::optional<Frame> frame = FrameOf(block, block, block);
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
