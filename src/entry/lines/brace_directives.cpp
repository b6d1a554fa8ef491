// Sources with "#if". Branches that hold whole statements are lines with others below them. Those that hold parts of
// one, "#ifdef X", "if (a) {", "#endif", belong to that statement, and stay as they stand.
#include <utility>

#include "base/block_words.h"
#include "base/words.h"
#include "entry/lines/brace_reader.h"

// An "#if" with its branches. Each may leave brackets open, or close some: those of one branch count.
struct BraceReader::Branches {
  size_t first;
  Part part = {};
  bool isPart = false;
  std::vector<size_t> open = {}, unmatched = {};  // of the present branch, and of the first that has any

  void Add(size_t bracket, bool isOpening) {
    if (isOpening) return open.push_back(bracket);
    if (!open.empty()) return open.pop_back();
    isPart = true;
    if (part.opens == npos) unmatched.push_back(part.closes = bracket);
  }
  void EndBranch() {
    isPart = isPart || !open.empty();
    if (part.opens == npos && !open.empty()) {
      part.opens = open[0];
      unmatched.insert(unmatched.end(), open.begin(), open.end());
    }
    open.clear();
  }
};

size_t BraceReader::EndOfDirective(size_t first) const {
  const auto isRemark = [&](size_t at) {  // behind all of it
    return IsComment(at) && !IsContinued(at - 1) && IsLastOfLine(at) && !IsContinued(WithComments(at));
  };
  size_t last = first;
  while (last + 1 < Count() && (!EndsItsLine(last) || IsContinued(last)) && !isRemark(last + 1)) ++last;
  return last;
}

void BraceReader::FindParts() {
  std::vector<Branches> groups;
  std::vector<bool> isCode(Count(), true);
  size_t last = npos;  // of the code, where no directive follows it
  for (size_t at = 0; at < Count(); ++at) {
    if (IsComment(at)) continue;
    if (!IsDirective(at)) {
      if (!groups.empty() && (IsOpening(Text(at)) || IsClosing(Text(at)))) groups.back().Add(at, IsOpening(Text(at)));
      last = at;
      continue;
    }
    const std::string_view word = Text(at + 1);
    const size_t end = EndOfDirective(at);
    std::fill_n(isCode.begin() + ptrdiff_t(at), end + 1 - at, false);
    if (word.starts_with("if")) {
      groups.push_back({at});
      groups.back().isPart = groups.back().part.isWithin = IsUnfinished(last, Next(end));
    } else if (HasWord(" elif elifdef elifndef else endif ", word) && !groups.empty()) {
      Branches& group = groups.back();
      group.EndBranch();
      group.part.isOver = group.part.isWithin ? HasWord(" ; { } ", Text(last))
                                              : !IsUnfinished(last, word == "endif" ? Next(end) : npos);
      group.isPart = group.isPart || !group.part.isOver;
    }
    last = npos;
    at = end;
    if (word == "endif" && !groups.empty()) EndBranches(groups, end, isCode);
  }
  MatchBrackets(isCode);
}

// The innermost "#if" is over. Where it holds a part of a statement, only the brackets that it leaves are code.
void BraceReader::EndBranches(std::vector<Branches>& groups, size_t end, std::vector<bool>& isCode) {
  Branches group = std::move(groups.back());
  groups.pop_back();
  if (!group.isPart) return;
  if (Text(group.first + 2) == "__cplusplus") {  // "extern "C" {" is nothing that the other lines stand in
    group.part.opens = group.part.closes = npos;
    group.unmatched.clear();
  }
  std::fill_n(isCode.begin() + ptrdiff_t(group.first), end + 1 - group.first, false);
  for (const size_t bracket : group.unmatched) {
    isCode[bracket] = true;
    if (!groups.empty()) groups.back().Add(bracket, IsOpening(Text(bracket)));
  }
  group.part.end = end;
  parts_[group.first] = group.part;
}

// "x = a +" above a directive, or an operator behind it. Without code before the directive nothing can be unfinished.
bool BraceReader::IsUnfinished(size_t last, size_t next) const {
  constexpr std::string_view kWords = " return struct typedef union ";
  constexpr std::string_view kSigns = " + - / % | || && ^ << >> == != < > <= >= = . -> ? ";
  const std::string_view text = Text(last);
  if (last == npos || HasWord(" ; { } : , ", text)) return false;
  const size_t open = text == ")" ? partner_[last] : npos;
  if (open != npos && open > 0 && IsBlockWord(Text(open - 1), language_)) return true;
  const bool isOperator = IsSign(text) && !Contains("\"')]", text.substr(0, 1)) && !HasWord(" ++ -- ", text);
  return isOperator || HasWord(kWords, text) || IsBlockWord(text, language_) || IsModifier(text, language_) ||
         IsBuiltinTypeName(text, language_) || HasWord(kSigns, Text(next));
}
