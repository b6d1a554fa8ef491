#include "entry/line_levels.h"

#include <algorithm>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/verbatim.h"

namespace {

class LevelReader {
 public:
  LevelReader(std::string_view source, int language) : source_(source), language_(language) {}

  std::vector<int> Run() {
    size_t at = 0, end = 0;  // of the last token
    const std::vector<SourceToken> tokens = ScanSource(source_, language_);
    for (size_t begin = 0; begin <= source_.size();) {
      const size_t next = std::min(source_.find('\n', begin), source_.size());
      const bool isWithinText = end > begin;
      code_.clear();
      for (; at < tokens.size() && tokens[at].begin < next; end = tokens[at++].end) {
        if (!tokens[at].isComment)
          code_.emplace_back(source_.substr(tokens[at].begin, tokens[at].end - tokens[at].begin));
      }
      const int level = LevelOfLine();
      levels_.push_back(isWithinText ? kWithinText : level);
      begin = next + 1;
    }
    return std::move(levels_);
  }

 private:
  static bool Opens(std::string_view token) { return HasWord(" ( [ { ", token); }
  static bool Closes(std::string_view token) { return HasWord(" ) ] } ", token); }

  // Where words open and end blocks too.
  int LevelOfRubyLine() {
    constexpr std::string_view kAsItsHead = " else elsif end ensure in rescue when ) ] } ";
    if (code_.empty()) return Inside() + further_;
    const auto count = [&](std::string_view token) { return int(std::ranges::count(code_, token)); };
    int opened = CountOpenRubyBlocks(code_) + count("(") + count("[") - count(")") - count("]");
    int level = Inside() + further_;
    if (HasWord(kAsItsHead, code_[0]) && !open_.empty()) level = open_.back();
    for (; opened < 0 && !open_.empty(); ++opened) {
      level = open_.back();
      open_.pop_back();
    }
    for (; opened > 0; --opened) open_.push_back(level);
    further_ = GoesOn({code_, {}}, language_) && Inside() <= level;
    return level;
  }

  int LevelOfLine() {
    if (IsRubyLanguage(language_)) return LevelOfRubyLine();
    if (code_.size() > 1 && code_[0] == "#" && IsCOrCppLanguage(language_)) return LevelOfDirective(code_[1]);
    if (!code_.empty() && code_[0] == "{" && further_ > 0) --further_;  // as far out as its head
    int level = Inside() + further_;
    if (code_.empty()) return level;
    size_t first = 0;
    for (; first < code_.size() && Closes(code_[first]) && !open_.empty(); ++first) {
      level = open_.back();
      open_.pop_back();
    }
    const size_t before = open_.size();
    for (size_t at = first; at < code_.size(); ++at) {
      if (Opens(code_[at])) open_.push_back(level);
      if (Closes(code_[at]) && !open_.empty()) open_.pop_back();
    }
    // What belongs to "if (a)" or goes on behind "x =" stands further in.
    further_ = open_.size() > before            ? 0
               : AwaitsStatement(code_)         ? level - Inside() + 1
               : GoesOn({code_, {}}, language_) ? 1
                                                : 0;
    return level;
  }
  // Each branch begins as deep as the first one.
  int LevelOfDirective(std::string_view word) {
    const int level = Inside() + further_;
    if (word.starts_with("if")) branches_.push_back({open_, further_, level});
    if (branches_.empty() || !word.starts_with("e") || word == "error") return level;
    const Branch branch = branches_.back();
    if (word == "endif") {
      branches_.pop_back();
    } else {
      open_ = branch.open, further_ = branch.further;
    }
    return branch.level;
  }
  int Inside() const { return open_.empty() ? 0 : open_.back() + 1; }

  struct Branch {
    std::vector<int> open;
    int further = 0, level = 0;
  };

  const std::string_view source_;
  const int language_;
  std::vector<std::string> code_;  // of the line
  std::vector<int> open_;          // for each bracket, how deep the line stands that opens it
  int further_ = 0;                // what belongs to the line before
  std::vector<Branch> branches_;   // of "#if"
  std::vector<int> levels_;
};

}  // namespace

std::vector<int> LevelsOfLines(std::string_view source, int language) { return LevelReader(source, language).Run(); }

std::string IndentLines(std::string_view source, int language) {
  if (IsMarkupLanguage(language)) return std::string(source);  // where blanks are shown
  const std::vector<int> levels = LevelsOfLines(source, language);
  std::vector<std::string> lines = Lines(source);
  for (size_t at = 0; at < lines.size(); ++at) {
    if (levels[at] > 0 && !lines[at].empty()) lines[at].insert(0, Repeat("    ", size_t(levels[at])));
  }
  return Join(lines, "\n");
}
