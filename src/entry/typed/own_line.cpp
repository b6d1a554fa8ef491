#include "entry/typed/own_line.h"

#include <vector>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/rows/written_rows.h"
#include "entry/words/text_form.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/title.h"

namespace {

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
  SourceTokens line = TokensOf(typed, language);
  if (line.code.size() > 1 && line.code[0] == "}") line.code.erase(line.code.begin());  // that of the block before it
  return Writes(node, node, node, line, language);
}

std::string LineForCall(LinePlace at, std::string_view typed) {
  const int language = LanguageOfLine(at);
  const Node* const before = at.Before();
  const NodeLine title = SplitNodeLine(typed);
  const bool isTitle = FormOf(typed, language) == TypedForm::Title && ParseTitle(title.title).hadKind;
  if (!isTitle || !before || !HoldsSourceLines(before)) return std::string(typed);
  const SourceTokens call = TokensOf(DecodeLineBreaks(GetNodeBodyText(before)), language);
  if (call.isOpen || !IsAmongStatements(call.code)) return std::string(typed);
  Node* const row = CreateNode(at.place, at.anchor, title.title, title.text);
  const std::string line = ReplaceAll(Trim(WrittenBy(row, row)), "\n", " ");
  EraseNode(row);
  return line;
}
