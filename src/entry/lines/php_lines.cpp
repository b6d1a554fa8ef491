// What PHP adds to the lines of a source in braces: notes above a declaration, and blocks between words.

#include "base/block_words.h"
#include "base/source_tokens.h"
#include "entry/lines/brace_reader.h"
#include "entry/lines/readers.h"

namespace {

class PhpReader : public BraceReader {
  using BraceReader::BraceReader;

  bool FillsValue(size_t brace) const override {  // "use A\{B, C}", "match ($a) {1 => 'one'}"
    const size_t before = Before(brace);
    return Text(before) == "\\" || (Text(before) == ")" && Text(Before(partner_[before])) == "match");
  }
  bool DeclaresBody(size_t first, size_t brace) const override {  // "use Named { name as title; }" in a class
    return Text(first) == "use" || BraceReader::DeclaresBody(first, brace);
  }
  bool EndsWithLine(const Line& line, size_t at, size_t next) const override {
    if (Text(line.first) == "#") return Text(at) == "]";  // "#[Test]"
    return BraceReader::EndsWithLine(line, at, next);
  }
  // "if ($a):" and "else:", up to the "endif".
  std::optional<LineEnd> EndByOwnRule(size_t first) const override {
    if (Text(first).starts_with("?>")) return LineEnd{.last = first, .isKept = true};
    const size_t open = Next(first), close = Text(open) == "(" ? partner_[open] : first;
    const bool isHead = IsBlockWord(Text(first), language_) && close != npos && Text(Next(close)) == ":";
    return isHead ? std::optional(LineEnd{.last = Next(close)}) : std::nullopt;
  }
};

using Code = std::vector<std::string>;
Code CodeOf(std::string_view line) { return TokensOf(line, kPHP2).code; }
bool IsHeadOfWords(std::string_view line) {
  if (!Contains(line, ":")) return false;
  const Code code = CodeOf(line);
  return !code.empty() && code.back() == ":" && IsBlockWord(code[0], kPHP2);
}
bool IsEndOfWords(std::string_view line) {
  return line.starts_with("end") && BeginsBlock(CodeOf(line)[0].substr(3), kPHP2);
}

// "if ($a):", "else:" and "endif;" say what braces do, and become lines that have these. A head without its end belongs
// to a page, where text stands in it.
std::vector<SourceLine> PutInBraces(std::vector<SourceLine> lines) {
  std::vector<std::vector<size_t>> open;  // the head of each block and its branches
  for (size_t at = 0; at < lines.size(); ++at) {
    while (!open.empty() && lines[at].level < lines[open.back()[0]].level) open.pop_back();
    const bool isHead = !lines[at].opensBlock && IsHeadOfWords(lines[at].text), isEnd = IsEndOfWords(lines[at].text);
    if (isHead && (open.empty() || !IsBranchWord(CodeOf(lines[at].text)[0], kPHP2))) open.emplace_back();
    if (open.empty() || !(isHead || isEnd)) continue;
    open.back().push_back(at);
    if (!isEnd) continue;
    const std::vector<size_t> parts = open.back();
    open.pop_back();
    for (size_t line = parts[0]; line < at; ++line) lines[line].level += !std::ranges::count(parts, line);
    for (const size_t part : parts) {
      lines[part].text = InBraces(lines[part].text);
      lines[part].endsBlock = part > parts[0];
      lines[part].opensBlock = part < at;
      lines[part].lacksEndSign = false;
    }
  }
  return lines;
}

}  // namespace

std::string InBraces(std::string_view line) {
  const bool opensBlock = IsHeadOfWords(line),
             endsBlock = opensBlock ? IsBranchWord(CodeOf(line)[0], kPHP2) : IsEndOfWords(line);
  if (!opensBlock && !endsBlock) return std::string(line);
  const SourceToken last = LastOfCode(line, kPHP2);
  std::string text = endsBlock ? "}" : "";
  if (opensBlock) text.append(endsBlock ? " " : "").append(TrimRight(line.substr(0, last.begin))).append(" {");
  return text.append(line.substr(last.end));
}

const LineSplitter SplitPhp = [](std::string_view source, int language, bool isTyped) {
  return PutInBraces(PhpReader(source, language, isTyped).Run());
};
