#include "outline/node_titles.h"

#include "base/text.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/title.h"

std::string GetItemDlgSignSuffix(uint32_t signs) {
  constexpr int kOrder[] = {12, 1, 2, 3, 5, 6, 4, 8, 7, 0, 9, 10, 11};
  std::string text;
  for (const int sign : kOrder) {
    if (signs & (1u << sign)) text += NodeSignMarkers[sign];
  }
  return text;
}

std::string TitleOf(std::string_view name, TNodeKind kind, uint32_t signs) {
  return std::string(name).append(NodeKindSuffixes[kind]).append(GetItemDlgSignSuffix(signs));
}

std::string MergeNodeTitles(std::string_view first, std::string_view second) {
  TNodeRec merged = ParseTitle(first).rec;
  merged.signs |= ParseTitle(second).rec.signs;
  return ComposeTitle(merged);
}

std::string GetNodeTextAsComment(const Node* node) {
  return node->text.empty() || Trim(node->text) == "%%" ? "" : " // " + node->text;
}

std::string TextWithWords(const std::string& words, const std::string& text) {
  return words + (words.empty() || text.empty() || text.starts_with(kHeadBodySeparator) ? "" : " // ") + text;
}

// Behind the last word of a text: its line breaks and the blanks of its last line.
static size_t EndOfWords(std::string_view text) {
  text = TrimRight(text);
  while (text.ends_with(" CRLF")) text = TrimRight(text.substr(0, text.size() - 5));
  return text.size();
}

RetypedTitle ReadRetypedTitle(std::string_view retyped, const Node* node) {
  if (retyped.starts_with('\t')) retyped = Trim(retyped);  // copied with what stood before it
  const std::string typed = WithKindAtEnd(retyped, node);
  const size_t name = LengthOfTypedName(typed, node);
  std::string line = name > 0 ? "x" + typed.substr(name) : typed;
  if (line.ends_with(" %%") || line.ends_with(" //")) line = TrimRight(line.substr(0, line.size() - 3));
  std::string remark = GetNodeBodyText(node);
  const size_t mark = PosOfBodyMark(line);
  if (name == 0 && mark == line.npos && !line.starts_with(node->rec.name + " ")) {
    const TextPair lines = SplitAt(line, kLineMark), before = SplitAt(remark, kLineMark);
    if (SaysFirstLine(lines.before, node) || (lines.found && IsTextLanguage(GetTreeLanguage(node)))) {
      remark = std::string(lines.found ? lines.after : before.after);
      line.resize(lines.before.size());
    }
  }
  const std::string_view words = mark == line.npos ? " " : Trim(std::string_view(line).substr(mark + 2));
  if (words == Trim(remark) || words == Trim(GetNodeTextPreview(node)))  // as it is shown, which can be cut
    line = TrimRight(std::string_view(line).substr(0, mark));
  auto [title, text] = SplitNodeLine(line, remark);
  if (line.ends_with(" CRLF")) text += node->text.substr(EndOfWords(node->text));
  RetypedTitle read{SplitTypedTitle(title, GetTreeLanguage(node)), text};
  if (name > 0) read.title.title.replace(0, 1, typed.substr(0, name));
  read.text = TextWithWords(read.title.words, read.text);
  return read;
}
