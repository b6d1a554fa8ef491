#include "text/indentation.h"

#include <algorithm>

#include "base/regex.h"
#include "base/source_scanner.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/words.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/panes.h"
#include "outline/source_scan.h"
#include "settings/app_info.h"
#include "settings/command.h"

namespace {

bool IsOfNode(const PanelText& panel) { return panel.slot == &TextPanel(); }

size_t IndentWidth(std::string_view line) {
  return TextWidth(line.substr(0, line.size() - TrimLeadingBlanks(line).size()));
}

// Moves the lines as one block: the one that stands furthest left gets this indentation.
void MoveBlock(std::vector<std::string>& lines, const std::string& indent) {
  size_t least = SIZE_MAX;
  for (const std::string& line : lines) {
    if (!line.empty()) least = std::min(least, IndentWidth(line));
  }
  for (std::string& line : lines) {
    if (line.empty()) continue;
    size_t cut = CutToWidth(line, least).size();
    const bool halves = TextWidth(line.substr(0, cut)) < least;  // a blank of full width
    if (halves) cut += CharLength(line, cut);
    line.replace(0, cut, indent + (halves ? " " : ""));
  }
}

// That of the nearest line above with anything in it, in blanks.
std::string IndentAbove(const PanelText& panel, size_t start) {
  while (start > 0) {
    const size_t line = panel.LineStart(start - 1);
    if (line < start - 1) return std::string(IndentWidth(ExpandTabs(panel.text.substr(line, start - 1 - line))), ' ');
    start = line;
  }
  return {};
}

// What a text was before its marks went: the name of a comment node tells it.
enum class CommentKind : char { None, Line, Ruler, Frame };

CommentKind DeleteCommentMark(std::string& line) {
  static const Regex ruler("('\\-*|///*)"), frame("('\\**|/\\*\\**|\\*+/|#+)");
  line.erase(0, line.size() - TrimLeadingBlanks(line).size());
  const CommentKind whole = line.empty()               ? CommentKind::None
                            : ruler.MatchesWhole(line) ? CommentKind::Ruler
                            : frame.MatchesWhole(line) ? CommentKind::Frame
                                                       : CommentKind::None;
  if (whole != CommentKind::None) {
    line.clear();
    return whole;
  }
  if (FindLineCommentPos(line) == 0) {
    line.erase(0, 2);
  } else if (!line.empty() && Contains(";*#'", line.substr(0, 1))) {
    line.erase(0, line.starts_with(std::string{line.front(), ' '}) ? 2 : 1);
  } else {
    return CommentKind::None;
  }
  return CommentKind::Line;
}

void DeleteCommentMarks(const PanelText& panel, std::vector<std::string>& lines) {
  CommentKind kind = CommentKind::None;
  for (std::string& line : lines) kind = std::max(kind, DeleteCommentMark(line));
  constexpr std::string_view kNames[] = {"", "_comment", "_bcomment2", "_bcomment"};
  Node* node = MainDocument().tree.Selected();
  if (IsOfNode(panel) && kind != CommentKind::None && node->rec.name == "_text") {
    SetNodeName(node, kNames[static_cast<size_t>(kind)]);
  }
}

void DeleteEmptyFirstLine(PanelText& panel) {
  if (panel.text.size() < 2 || panel.text.front() != '\n') return;
  panel.text.erase(0, 1);
  if (size_t& before = panel.start > 0 ? panel.start : panel.length; before > 0) --before;
}

bool ChangeIndentation(PanelText& panel, Command& command) {
  const LineRange range = panel.length > 0 ? SelectedLines(panel) : AllLines(panel);
  if (command.variant == "as-above" && range.start == 0) return false;
  std::vector<std::string> lines = LinesOf(panel, range);
  std::string unit = GetMemoIndent(panel.slot->memo);
  const bool keepsTabs = unit == "\t" && (command.variant == "deeper" || command.variant == "less-deep");
  for (std::string& line : lines) {
    // Behind a comment mark a tab is what stood there before.
    const size_t indent = line.size() - TrimLeadingBlanks(line).size();
    const size_t end = command.variant == "without-comment" ? indent : line.size();
    if (!keepsTabs) line = ExpandTabs(line.substr(0, end)) + line.substr(end);
  }
  if (unit.empty()) unit = "    ";  // texts have no levels of their own, but whoever asks wants to see something move
  if (command.variant == "deeper") {
    for (std::string& line : lines) line.insert(0, unit);
  } else if (command.variant == "less-deep") {
    for (std::string& line : lines) {
      if (line.starts_with(unit)) line.erase(0, unit.size());
    }
  } else if (command.variant == "none") {
    for (std::string& line : lines) line = TrimLeadingBlanks(line);
  } else {
    MoveBlock(lines, command.variant == "as-above" ? IndentAbove(panel, range.start) : "");
    if (command.variant == "without-comment") DeleteCommentMarks(panel, lines);
  }
  const bool wasSelected = panel.length > 0;
  ReplaceLines(panel, range, lines);
  if (wasSelected) panel.start = range.start, panel.length = Join(lines, "\n").size();  // for the same once more
  DeleteEmptyFirstLine(panel);
  return true;
}

bool InsertIndent(PanelText& panel, Command&) {
  panel.Replace(panel.start, 0, IndentOf(MainDocument().language));
  return true;
}

// Where lines can't be commented alone, what stands between the comments that are there becomes others.
std::string InBlockComments(std::string_view text, std::string_view start, std::string_view end) {
  std::string commented;
  while (!text.empty()) {
    const size_t next = std::min(text.find(start), text.size());
    const std::string_view code = text.substr(0, next), core = Trim(code);
    if (core.empty()) {
      commented += code;
    } else {
      const auto before = static_cast<size_t>(core.data() - code.data());
      commented.append(code.substr(0, before)).append(start).append(" ").append(core).append(" ").append(end);
      commented += code.substr(before + core.size());
    }
    const size_t closed = text.find(end, next);
    const size_t rest = closed == text.npos ? text.size() : closed + end.size();
    commented += text.substr(next, rest - next);
    text.remove_prefix(rest);
  }
  return commented;
}

// A text without a name is likely to go into the document.
int LanguageForComments(const TabPage& page) {
  const bool isUnnamed = !page.treeName && (page.fileName.empty() || IsNewFileName(page.fileName));
  const int language = GetMemoLanguage(page.memo);
  return isUnnamed && language == kText ? MainDocument().language : language;
}

bool ToComment(PanelText& panel, Command&) {
  const int language = LanguageForComments(*panel.slot);
  const LanguageRow& row = Languages[language];
  const bool isLikeC = IsCLanguage(language) || IsJavaScriptFileLanguage(language);
  const std::string_view prefix = isLikeC ? "// " : row.commentPrefix.empty() ? "# " : row.commentPrefix;
  const LineRange all = AllLines(panel);
  std::vector<std::string> lines = LinesOf(panel, all);
  if (Trim(prefix).empty() && !row.commentStart.empty()) {
    lines = Lines(InBlockComments(Join(lines, "\n"), row.commentStart, row.commentEnd));
  } else {
    for (std::string& line : lines) line.insert(0, prefix);
  }
  ReplaceLines(panel, all, lines);
  return true;
}

std::string_view WithoutBlank(std::string_view text) { return text.substr(text.starts_with(' ') ? 1 : 0); }

// "12 a" to "   a", "12:a" to "a".
std::string WithoutLineNumber(std::string_view line) {
  const size_t end = std::min(line.find(' '), line.size());
  if (end < line.size()) {
    return IsNumeric(line.substr(0, end)) ? std::string(end, ' ').append(line.substr(end)) : std::string(line);
  }
  const TextPair parts = SplitAt(line, ":");
  return std::string(IsNumeric(parts.before) ? parts.after : line);
}

std::string CommentInLine(std::string_view line, bool& inBlock) {
  const size_t remark = inBlock ? line.npos : FindLineCommentPos(line);
  if (remark < line.find("/*")) return std::string(line.substr(remark + 2));
  if (const TextPair open = SplitAt(line, "/*"); open.found) {
    const TextPair closed = SplitAt(WithoutBlank(open.after), "*/");
    inBlock = !closed.found;
    const std::string_view text = TrimRight(closed.before);
    return std::string(closed.found || text.empty() ? text : closed.before);
  }
  if (const TextPair close = SplitAt(line, "*/"); close.found) {
    inBlock = false;
    const std::string text = WithoutLineNumber(close.before);
    return Trim(text).empty() ? std::string() : text;
  }
  if (!inBlock) return {};
  const TextPair star = SplitAt(line, "*");
  return std::string(star.found ? WithoutBlank(star.after) : line);
}

// The lines with blanks in place of quoted texts, which can hold the mark of a comment: "src/*.c".
std::vector<std::string> WithoutQuoted(const std::vector<std::string>& lines, int language) {
  std::string text = Join(lines, "\n");
  for (const SourceToken& token : ScanSource(text, language)) {
    const bool isQuoted = !token.isComment && Contains("\"'", text.substr(token.begin, 1));
    for (size_t at = token.begin; isQuoted && at < token.end; ++at) text[at] = text[at] == '\n' ? '\n' : ' ';
  }
  return Split(text, "\n");
}

std::string BehindCommentMark(std::string_view line, std::string_view unquoted, const LanguageRow& language) {
  for (const std::string_view mark : {language.commentStart, language.commentEnd}) {
    const size_t at = mark.empty() ? line.npos : unquoted.find(mark);
    if (at != line.npos) return std::string(line.substr(at + mark.size()));
  }
  return std::string(line);
}

bool ExtractComment(PanelText& panel, Command&) {
  const int language = FocusedDocument().language;
  const bool isLikeC = IsCOrCppLanguage(language) || IsJavaLanguage(language);
  bool inBlock = false;
  std::vector<std::string> lines = LinesOf(panel, AllLines(panel));
  const std::vector<std::string> unquoted = IsTextLanguage(language) ? lines : WithoutQuoted(lines, language);
  for (size_t i = 0; i < lines.size(); ++i) {
    lines[i] =
        isLikeC ? CommentInLine(unquoted[i], inBlock) : BehindCommentMark(lines[i], unquoted[i], Languages[language]);
  }
  ReplaceLines(panel, AllLines(panel), lines);
  return true;
}

const CommandEntry commands[] = {
    {"ChangeIndentation", Edits<ChangeIndentation>},
    {"InsertIndent", Edits<InsertIndent>},
    {"ToComment", Edits<ToComment>},
    {"ExtractComment", Edits<ExtractComment>},
};

}  // namespace

void MoveToLeftEnd(PanelText& panel) {
  const LineRange range = SelectedLines(panel);
  std::vector<std::string> lines = LinesOf(panel, range);
  for (std::string& line : lines) line = ExpandTabs(line);
  MoveBlock(lines, "");
  ReplaceLines(panel, range, lines);
  DeleteEmptyFirstLine(panel);
}
