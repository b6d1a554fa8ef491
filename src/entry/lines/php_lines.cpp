// What PHP adds to the lines of a source in braces: notes above a declaration, and blocks between words.
#include <algorithm>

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

bool IsHead(const SourceLine& line) { return !line.opensBlock && IsHeadOfWords(line.text); }

// The head of a block between words, its branches and its end; none where the end is missing.
std::vector<size_t> PartsOf(const std::vector<SourceLine>& lines, size_t head) {
  std::vector<size_t> parts{head};
  int depth = 1;
  for (size_t at = head + 1; at < lines.size() && lines[at].level >= lines[head].level; ++at) {
    const bool isHead = IsHead(lines[at]), isBranch = isHead && IsBranchWord(CodeOf(lines[at].text)[0], kPHP2);
    depth += isHead && !isBranch;
    depth -= IsEndOfWords(lines[at].text);
    if (depth == 0 || (isBranch && depth == 1)) parts.push_back(at);
    if (depth == 0) return parts;
  }
  return {};
}

// "if ($a):", "else:" and "endif;" say what braces do, and become lines that have these.
void PutInBraces(std::vector<SourceLine>& lines) {
  for (size_t at = 0; at < lines.size(); ++at) {
    // One without its end belongs to a page, where text stands in it.
    const std::vector<size_t> parts = IsHead(lines[at]) ? PartsOf(lines, at) : std::vector<size_t>();
    if (parts.empty()) continue;
    for (size_t line = at + 1; line < parts.back(); ++line) lines[line].level += !std::ranges::count(parts, line);
    for (const size_t part : parts) {
      lines[part].text = InBraces(lines[part].text);
      lines[part].endsBlock = part > at;
      lines[part].opensBlock = part < parts.back();
      lines[part].lacksEndSign = false;
    }
  }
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

std::vector<SourceLine> SplitPhp(std::string_view source, int language, bool isTyped) {
  std::vector<SourceLine> lines = PhpReader(source, language, isTyped).Run();
  if (std::ranges::any_of(lines, [](const SourceLine& line) { return line.text.starts_with("end"); }))
    PutInBraces(lines);
  return lines;
}
