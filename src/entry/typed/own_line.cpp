#include "entry/typed/own_line.h"

#include <string>
#include <vector>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/rows/written_rows.h"

namespace {

// "return(a);" says "return a;".
void DropBracketsOfValue(std::vector<std::string>& code) {
  if (code.size() < 4 || !HasWord(" return throw ", code[0]) || code[1] != "(") return;
  size_t end = 2;
  for (int depth = 1; end < code.size(); ++end) {
    depth += Contains("([{", code[end]) - Contains(")]}", code[end]);
    if (depth == 0) break;
  }
  if (end + 1 < code.size() - (code.back() == ";") || end == code.size()) return;
  code.erase(code.begin() + ptrdiff_t(end));
  code.erase(code.begin() + 1);
}

// The code that a row says of a line: the "}" of "} else {" belongs to the block before it.
std::vector<std::string> CodeOfRow(std::string_view line, int language) {
  std::vector<std::string> code = TokensOf(line, language).code;
  if (code.size() > 1 && code[0] == "}") code.erase(code.begin());
  DropBracketsOfValue(code);
  return code;
}

}  // namespace

bool IsOwnLine(Node* node, std::string_view typed, int language) {
  const std::string written(Trim(WrittenBy(node, node)));
  if (typed == TrimRight(written.substr(0, written.find('\n')))) return true;  // also of a text over several lines
  if (IsMarkupLanguage(language))
    return typed.starts_with('<') && (typed.ends_with('>') || typed == "<?php") && written.starts_with(typed);
  const std::vector<std::string> code = CodeOfRow(typed, language);
  if (code.empty()) {
    const SourceTokens own = TokensOf(written.substr(0, written.find('\n')), language);
    return own.code.empty() && own.comment == TokensOf(typed, language).comment;
  }
  std::string head;
  for (const std::string& line : Lines(written)) {
    head += line + "\n";
    std::vector<std::string> own = CodeOfRow(head, language);
    if (own == code) return true;
    if (own.size() > code.size() + 1) return false;
    if (!own.empty() && Contains(";{:", own.back())) own.pop_back();
    if (own == code) return true;
  }
  return false;
}
