#include "entry/typed/own_line.h"

#include <string>
#include <vector>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/rows/written_rows.h"
#include "entry/words/text_form.h"
#include "outline/create_node.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/title.h"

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

// Whether the next line is a statement of a function that the code passes to a call: "}).catch(e => {".
bool IsAmongStatements(const std::vector<std::string>& code) {
  std::vector<size_t> open;
  for (size_t at = 0; at < code.size(); ++at) {
    if (HasWord(" ( [ { ", code[at])) open.push_back(at);
    if (HasWord(" ) ] } ", code[at]) && !open.empty()) open.pop_back();
  }
  return open.size() > 1 && code[open.back()] == "{" && HasWord(" => -> ) ] sub ", code[open.back() - 1]);
}

}  // namespace

bool IsOwnLine(Node* node, std::string_view typed, int language) {
  const std::string written(Trim(WrittenBy(node, node, true)));
  if (typed == TrimRight(written.substr(0, written.find('\n')))) return true;  // also of a text over several lines
  if (IsMarkupLanguage(language))
    return typed.starts_with('<') && (typed.ends_with('>') || typed == "<?php") && written.starts_with(typed);
  const std::string remark = TokensOf(typed, language).comment;
  const std::vector<std::string> code = CodeOfRow(typed, language);
  if (code.empty()) {
    const SourceTokens own = TokensOf(written.substr(0, written.find('\n')), language);
    return own.code.empty() && own.comment == remark;
  }
  if (!Contains(GetNodeBodyText(node), remark)) return false;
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

std::string LineForCall(LinePlace at, std::string_view typed) {
  const int language = LanguageOfLine(at);
  const Node* const before = at.Before();
  const NodeLine title = SplitNodeLine(typed);
  const bool isTitle = FormOf(typed, language) == TypedForm::Title && ParseTitle(title.title).hadKind;
  if (!isTitle || !before || !HoldsSourceLines(before)) return std::string(typed);
  const SourceTokens call = TokensOf(DecodeLineBreaks(GetNodeBodyText(before)), language);
  if (call.isOpen || !IsAmongStatements(call.code)) return std::string(typed);
  const KeptElsewhere kept;  // the row was made here
  Node* const row = CreateNode(at.place, at.anchor, title.title, title.text);
  const std::string line = ReplaceAll(Trim(WrittenBy(row, row)), "\n", " ");
  EraseNode(row);
  return line;
}
