#include "text/insert_text.h"

#include <algorithm>
#include <optional>

#include "base/regex.h"
#include "base/text.h"
#include "outline/completion.h"
#include "outline/node_language.h"
#include "outline/panel_text.h"
#include "text/cut_commands.h"

namespace {

// The last word of a line, with a dot before it, or an opening bracket.
std::string_view WordAtEnd(std::string_view line) {
  static const Regex word("((\\.)?([^\t \\)\\]\\>\\(\\[\\<\\.])+|[\\(\\[\\<])$");
  const RegexMatch match = word.Find(line);
  std::string_view found = match ? match.In(line) : std::string_view();
  for (const std::string_view end : {"）", "」", "。", "　"}) {
    if (const size_t at = found.rfind(end); at != found.npos) found.remove_prefix(at + end.size());
  }
  return found;
}

std::optional<std::string> Complete(const PanelText& panel, std::string_view word) {
  const Memo* memo = panel.slot->memo;
  const auto ask = [&](std::string_view line) {
    return CompleteLastWord({.language = GetMemoLanguage(memo), .line = line, .memo = memo});
  };
  if (const Completion completion = ask(word); completion.found) return completion.text;
  const bool isDotted = word.starts_with('.');
  const Completion other = ask(isDotted ? std::string(word.substr(1)) : "." + std::string(word));
  if (!other.found || other.text.empty()) return std::nullopt;
  return isDotted ? "." + other.text : other.text.substr(1);
}

// A bar marks the place of the caret, "\|" is a bar.
struct Answer {
  std::string text;
  size_t caret;
};
Answer WithoutBars(std::string_view text) {
  Answer answer{{}, text.npos};
  for (size_t i = 0; i < text.size(); ++i) {
    if (text.substr(i).starts_with("\\|")) {
      answer.text += text[++i];
    } else if (text[i] == '|' && answer.caret == text.npos) {
      answer.caret = answer.text.size();
    } else {
      answer.text += text[i];
    }
  }
  answer.caret = std::min(answer.caret, answer.text.size());
  return answer;
}

}  // namespace

void InsertText(PanelText& panel, std::string_view text) {
  if (panel.AllSelected()) {
    BackUpText(*panel.slot);
    panel.text.clear();
    panel.PlaceCaret(0);
  } else if (panel.length > 0) {
    DeleteSelection(panel, true);
  }
  panel.Replace(panel.start, 0, text);
}

bool CompleteWordAtCaret(PanelText& panel) {
  if (Contains(panel.Selected(), "\n")) return false;
  const size_t lineStart = panel.LineStart(panel.start);
  const std::string line = panel.text.substr(lineStart, panel.start - lineStart);
  const std::string_view word = WordAtEnd(line);
  std::optional<std::string> found = word.empty() ? std::nullopt : Complete(panel, word);
  if (!found) return false;
  const std::string_view before = std::string_view(line).substr(0, line.size() - word.size());
  if (before.ends_with('<') && found->starts_with('<')) found->erase(0, 1);
  const size_t indent = line.size() - TrimLeft(line).size();
  const Answer answer = WithoutBars(ReplaceAll(*found, kLineMark, "\n" + std::string(indent, ' ')));
  const size_t start = panel.start - word.size();
  panel.Replace(start, word.size() + panel.length, answer.text);
  panel.PlaceCaret(start + answer.caret);
  return true;
}
