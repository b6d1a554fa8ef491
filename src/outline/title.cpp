#include "outline/title.h"

#include <algorithm>

#include "base/text.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/task_groups.h"

const std::string_view NodeKindSuffixes[6] = {" (in)", " (out)", " (inout)", " () +", " () -", " ()"};
const std::string_view NodeSignMarkers[14] = {" *", " `", " #", " %", " /", " &", " ~",
                                              " !", " ?", " ^", " |", " =", " $", " <"};

namespace {

constexpr std::string_view kSignCharacters = "*`#%/&~!?^|=$";  // by bit; " <" reaches a node only through stored data

// Takes the signs off the end of a title, each with its blank.
uint32_t TakeSigns(std::string_view& title) {
  uint32_t signs = 0;
  while (title.size() >= 2 && title[title.size() - 2] == ' ') {
    const size_t bit = kSignCharacters.find(title.back());
    if (bit == std::string_view::npos) break;
    signs |= 1u << bit;
    title.remove_suffix(2);
  }
  return signs;
}

bool TakeKind(std::string_view& title, TNodeKind& kind) {
  for (int each = nkIn; each <= nkFunc; ++each) {
    if (!title.ends_with(NodeKindSuffixes[each])) continue;
    kind = static_cast<TNodeKind>(each);
    title.remove_suffix(NodeKindSuffixes[each].size());
    return true;
  }
  return false;
}

void Qualify(TNodeRec& rec) {
  size_t first = std::string::npos;
  size_t length = 0;
  for (std::string_view separator : {"->", "::", "."}) {
    const size_t at = std::string_view(rec.name).substr(0, first).find(separator);
    if (at == std::string::npos) continue;
    first = at;
    length = separator.size();
  }
  const bool isOperator = rec.name.starts_with("operator_") || rec.name.starts_with("operator ");
  if (first == std::string::npos || isOperator) return;  // "operator_std::string"
  rec.qualifierLength = static_cast<uint32_t>(first);
  rec.memberStart = static_cast<uint32_t>(first + length);
}

// A title is one line of an outline file, where leading tabs give the level.
std::string AsOneLine(std::string_view title) {
  std::string line(title);
  std::replace_if(
      line.begin(), line.end(), [](char c) { return c == '\n' || c == '\r'; }, ' ');
  for (size_t i = 0; i < line.size() && (line[i] == '\t' || line[i] == ' '); ++i) line[i] = ' ';
  return line;
}

bool IsOneLine(std::string_view title) {
  return title.find('\n') == std::string_view::npos && title.find('\r') == std::string_view::npos &&
         title.substr(0, title.find_first_not_of(" \t")).find('\t') == std::string_view::npos;
}

}  // namespace

size_t LengthOfName(std::string_view line) {
  if (TrimLeft(line).starts_with("//") || TrimLeft(line).starts_with("%%")) return 0;  // the text of a nameless node
  const auto separator = [&](size_t from) { return std::min(line.find("//", from), line.find("%%", from)); };
  for (size_t at = line.find(" ("); at != line.npos && separator(0) < at; at = line.find(" (", at + 1)) {
    const std::string_view name = line.substr(0, at);
    if (Contains(name, " // ") || Contains(name, kHeadBodySeparator)) break;
    const auto* kind = std::ranges::find_if(
        NodeKindSuffixes, [&](std::string_view suffix) { return line.substr(at).starts_with(suffix); });
    if (kind == std::end(NodeKindSuffixes)) continue;
    std::string_view rest = line.substr(at + kind->size());
    const auto ends = [&] {
      return Trim(rest).empty() || rest.starts_with(" // ") || rest.starts_with(kHeadBodySeparator);
    };
    while (!ends() && rest[0] == ' ' && Contains(kSignCharacters, rest.substr(1, 1))) rest.remove_prefix(2);
    if (ends()) return at;
  }
  return 0;
}

std::string_view GetTitleHead(std::string_view title) {
  size_t end = std::min(title.find(" // "), title.find(kHeadBodySeparator));
  if (end == std::string_view::npos) return title;
  const size_t name = LengthOfName(title);
  end = std::min(title.find(" // ", name), title.find(kHeadBodySeparator, name));
  return end == std::string_view::npos ? title : TrimRight(title.substr(0, end));
}

ParsedTitle ParseTitle(std::string_view text) {
  if (!IsOneLine(text)) return ParseTitle(AsOneLine(text));

  ParsedTitle parsed;
  const std::string_view title = GetTitleHead(text);
  std::string_view whole = TrimRight(title);
  // With a kind behind it, a separator at the end would cut the title.
  while (whole.ends_with(" //") || whole.ends_with(" %%")) whole = TrimRight(whole.substr(0, whole.size() - 3));
  std::string_view name = whole;
  parsed.rec.signs = TakeSigns(name);
  const std::string_view untyped = name;
  parsed.hadKind = TakeKind(name, parsed.rec.kind);
  if (parsed.hadKind) {
    parsed.title = title;
  } else if (!whole.empty()) {
    parsed.title.append(untyped).append(NodeKindSuffixes[nkFunc]).append(whole.substr(untyped.size()));
  }
  if (parsed.rec.kind != nkFunc) parsed.rec.keywordCode = kNoKeyword;

  parsed.rec.name = name;
  Qualify(parsed.rec);
  return parsed;
}

void SetNodeTitle(Node* node, std::string_view title) {
  if (!IsOneLine(title)) return SetNodeTitle(node, AsOneLine(title));
  if (title != node->title) NoteEdit(node);
  if (node->text.empty() && GetTitleHead(title).size() < title.size()) {
    node->text = SplitNodeLine(title).text;
    node->Owner().NoteChange();
  }
  ParsedTitle parsed = ParseTitle(title);
  parsed.rec.srcFirstLine = node->rec.srcFirstLine;
  parsed.rec.srcLastLine = node->rec.srcLastLine;
  parsed.rec.memoCaret = node->rec.memoCaret;
  if (parsed.title != node->title) node->Owner().NoteChange();
  const bool wasTask = IsDoneOrOpen(node);
  const bool countsOtherwise = parsed.rec.kind != node->rec.kind || ((parsed.rec.signs ^ node->rec.signs) & nsTrans);
  const bool heldWords = parsed.rec.name != node->rec.name && HoldsWords(node);
  node->rec = std::move(parsed.rec);
  if (countsOtherwise) NoteGroup(node->Parent(), wasTask && !IsDoneOrOpen(node));
  if (heldWords && !HoldsWords(node)) node->text = WithoutPlainMark(node, node->text);
  node->title = std::move(parsed.title);
  node->Owner().RowChanged(node);
}

std::string FlagsToSigns(uint32_t signs, bool withArgumentSign) {
  if (!withArgumentSign) signs &= ~nsArgument;
  std::string text;
  for (int bit = 0; bit < 14; ++bit) {
    if (signs >> bit & 1) text += NodeSignMarkers[bit];
  }
  return text;
}

std::string ComposeTitle(const TNodeRec& rec) {
  return rec.name + std::string(NodeKindSuffixes[rec.kind]) + FlagsToSigns(rec.signs);
}

std::string TitleTypedOver(const TNodeRec& before, std::string_view name, bool keepsName) {
  return std::string(name)
      .append(NodeKindSuffixes[before.kind])
      .append(keepsName || name == before.name ? "" : FlagsToSigns(before.signs));
}
