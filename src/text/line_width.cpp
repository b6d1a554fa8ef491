#include "text/line_width.h"

#include <algorithm>

#include "base/text.h"
#include "base/text_fields.h"
#include "settings/command.h"
#include "settings/settings.h"
#include "text/panel_edit.h"

namespace {

// The length of a list mark that a wrapped line must not begin with.
size_t MarkLength(std::string_view piece) {
  for (const std::string_view mark : {"- ", "+ ", "-- ", "++ "}) {
    if (piece.starts_with(mark)) return mark.size();
  }
  return 0;
}

std::string_view NextPiece(std::string_view text, size_t width) {
  std::string_view head = CutToWidth(text, width);
  if (head.empty()) head = text.substr(0, CharLength(text, 0));
  if (const size_t at = FindLastBreakPos(text, head.size()); at != head.npos && at > 0) {
    return TrimRight(head.substr(0, at));
  }
  return text.substr(0, FindFirstBreakPos(text, head.size()));
}

size_t LineWidth() { return static_cast<size_t>(std::max(1, Settings.lineLength)); }

// The last line break of a text goes with it: no line follows there.
bool AlignToLineLength(PanelText& panel, Command& command) {
  if (panel.text.ends_with('\n') && panel.End() < panel.text.size()) panel.text.pop_back();
  const LineRange range = SelectedTextLines(panel);
  std::vector<std::string> lines = LinesOf(panel, range);
  if (command.variant == "joining") {
    lines = {ReflowLines(lines)};
  } else {
    for (std::string& line : lines) {
      if (TextWidth(line) > LineWidth()) line = ReflowLines({line});
    }
  }
  const size_t behind = panel.text.size() - panel.End();
  panel.text.replace(range.start, range.Length(), Join(lines, "\n"));
  panel.PlaceCaret(panel.text.size() - std::min(behind, panel.text.size()));
  return true;
}
const CommandEntry alignToLineLength{"AlignToLineLength", Edits<AlignToLineLength>};

}  // namespace

std::string WrapTextToWidth(std::string_view text, size_t width, bool keepMarks) {
  width = std::max<size_t>(width, 1);
  std::string result;
  const auto add = [&](std::string_view piece, size_t mark) {
    if (!result.empty()) result.append(piece.substr(0, mark)).append("\n");
    result.append(piece.substr(mark));
  };
  while (CutToWidth(text, width).size() < text.size()) {
    const std::string_view piece = NextPiece(text, width);
    add(piece, keepMarks && !result.empty() ? MarkLength(piece) : 0);
    text = TrimLeft(text.substr(piece.size()));
  }
  if (text.empty()) return result;
  if (keepMarks && !result.empty() && (text.front() == '-' || text.front() == '+')) return result.append(text);
  add(text, 0);
  return result;
}

std::string ReflowLines(const std::vector<std::string>& lines) {
  if (lines.empty()) return {};
  std::string result, paragraph = lines.front();
  bool isFirst = true;
  const auto end = [&] {
    if (!isFirst) result += "\n\n";
    isFirst = false;
    result += WrapTextToWidth(paragraph, LineWidth(), false);
    paragraph.clear();
  };
  for (size_t i = 1; i < lines.size(); ++i) {
    const std::string_view line = TrimLeft(lines[i]);
    if (line.empty()) {
      if (!paragraph.empty()) end();
    } else {
      paragraph.append(paragraph.empty() ? "" : " ").append(line);
    }
  }
  end();
  return result;
}
