#include "entry/retyped/meant_line.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <numeric>
#include <optional>
#include <set>
#include <utility>

#include "base/keywords.h"
#include "base/language_facts.h"
#include "base/same_source.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/lines/source_text.h"
#include "entry/retyped/renewal.h"
#include "entry/retyped/retyped_line.h"
#include "outline/marks_above.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "srcgen/whole_statement.h"

TypedSource LastWords(TypedSource lines, size_t one) {
  for (LineAsTyped& line : lines) {
    if (WasHeld(line) && (one == std::string::npos || &line == &lines[one]))
      line.text = SplitAt(std::exchange(line.over, ""), "\n").before;
  }
  return lines;
}

std::vector<std::string> CodeOf(std::string_view line, int language) {
  line = Trim(line);
  return TokensOf(line.substr(line.starts_with('}')), language).code;
}

std::string OpenBehind(std::string_view line, int language, std::string open) {
  return OpenBrackets(TokensOf(line, language).code, std::move(open));
}

bool IsWhole(const std::string& line, int language) {
  const bool isOpen = TokensOf(line, language).isOpen && SourceText(language, line).IsWithinText();
  return !isOpen && MatchesBrackets(CodeOf(line, language));
}

bool IsTorn(const std::string& line, int language) {
  if (line.starts_with("<?")) return line != "<?php" && !line.ends_with("?>");
  return (line.starts_with('<') && !line.ends_with('>')) || !IsWhole(line, language) ||
         !std::string_view("{").starts_with(OpenBrackets(CodeOf(line, language)));
}

std::string OpenBehind(const TypedSource& lines, size_t end, int language) {
  std::string open;
  for (size_t at = 0; at < end; ++at) open = OpenBehind(lines[at].text, language, std::move(open));
  return open;
}

size_t CountFaults(const TypedSource& lines, int language, bool withBlocks) {
  std::string open, before = "?";
  const auto [code, comment, isOpen] = TokensOf(TextOf(lines), language);
  const bool isText = isOpen && !code.empty() && !code.back().starts_with("?>");  // behind which a page goes on
  const std::string taken(isText ? SplitAt(code.back(), "\n").after : "");        // which is source, too
  size_t faults = isText ? 1000 : 0;
  if (!taken.empty()) faults += CountFaults({{.text = taken}}, language, withBlocks);
  std::set<std::pair<size_t, std::string>> keys;  // by the brackets around them
  const std::string_view signs = (IsPhpLanguage | IsPerlLanguage | IsRubyLanguage)(language) ? " : = => " : " : = ";
  bool isVariable = false, isValue = false;
  for (const std::string& token : code) {
    const bool isText = Contains("'\"", token.substr(0, 1));
    faults += isValue && !IsMarkupLanguage(language) &&
              (isText || token == "$" || (IsPartOfName(token[0]) && !IsReservedWord(token, language)));
    isValue = isVariable || isText || std::isdigit(static_cast<unsigned char>(token[0]));
    isVariable = token == "$";
    const size_t at = size_t(&token - code.data());  // "a: 1, a: 2" in one bracket
    const bool isKey = withBlocks && at > 1 && HasWord(signs, token) && Contains(",([{", code[at - 2]);
    faults += isKey && HoldsNames(before) && !keys.emplace(open.size(), before).second;
    faults += !open.empty() && ((isText && before == "]") || (before == "}" && (isText || token == "{")));  // "[1] 'a'"
    faults += token == ";" && !open.empty() && open.back() != '{';
    faults += token == "," && Contains(",:=([{", before) ? 2 : 0;                          // "'a': , 'b': 1"
    faults += std::isdigit(static_cast<unsigned char>(token[0])) && Contains(token, "O");  // "2O"
    before = token;
    if (Contains(withBlocks ? "([{" : "([", token)) open += token;
    if (!Contains(withBlocks ? ")]}" : ")]", token)) continue;
    const size_t partner = std::min(open.rfind("([{"[std::string_view(")]}").find(token)]), open.size());
    faults += std::max<size_t>(open.size() - partner, 1) - size_t(partner < open.size());
    open.resize(partner);
    keys.erase(keys.lower_bound({partner + 1, ""}), keys.end());
  }
  return faults + open.size() + size_t(withBlocks && open.empty() && before == ",");  // "a = [1],"
}

ptrdiff_t CountWords(const std::string& line, int language) {
  return std::ranges::count_if(CodeOf(line, language),
                               [&](const auto& word) { return IsReservedWord(word, language); });
}

// How many signs stand in both, in their order.
static size_t CountShared(std::string_view a, std::string_view b) {
  std::vector<size_t> shared(b.size() + 1);
  for (const char sign : a) {
    size_t before = 0;  // without the sign
    for (size_t at = 0; at < b.size(); ++at) {
      const size_t last = std::exchange(before, shared[at + 1]);
      shared[at + 1] = sign == b[at] ? last + 1 : std::max(shared[at + 1], shared[at]);
    }
  }
  return shared.back();
}

size_t Differs(std::string_view a, std::string_view b) { return a.size() + b.size() - 2 * CountShared(a, b); }
bool IsAlike(std::string_view a, std::string_view b) { return 3 * CountShared(a, b) >= a.size() + b.size(); }

bool HoldsNames(std::string_view line) {
  return std::ranges::any_of(line, [](char sign) { return IsPartOfName(sign) || sign == '"' || sign == '\''; });
}

namespace {

std::string NamesOf(std::string line) {
  std::erase_if(line, [](char sign) { return !IsPartOfName(sign); });
  return line;
}

ptrdiff_t CountNames(const std::vector<std::string>& code) {
  return std::ranges::count_if(code, [](const std::string& token) { return HoldsNames(token); });
}

// "sold: 9);" and "amount: 9" have the same one.
std::vector<std::string> FormOf(std::vector<std::string> code, int language) {
  while (code.size() > 2 && Contains(",;()[]{}", code.back())) code.pop_back();  // which need not be typed again
  for (std::string& token : code)
    if (HoldsNames(token) && !IsReservedWord(token, language)) token = "a";
  return code;
}

// How the lines that were typed compare with the one that is typed over the row.
class MeantLine {
 public:
  MeantLine(const Node* row, const Node* read, const Reading& was, const TypedSource& lines, std::string typed)
      : read_(read),
        was_(was),
        lines_(lines),
        line_(std::move(typed)),
        language_(GetNodeLanguage(row)),
        holdsLines_(HoldsSourceLines(row)) {
    const std::string body = IsOwnRow(row) ? DecodeLineBreaks(GetNodeBodyText(row)) : row->rec.name;
    said_ = Trim(SplitAt(body, "\n").before);
    if (holdsLines_) shown_ = ReplaceAll(body, " ", "");
    for (size_t at = 0; at < lines.size(); ++at)
      if (was.lines[at].row == read && AreMarks(lines[at].text, language_) == isMark_) own_.push_back(at);
    isThere_ = hasNames_ && std::ranges::any_of(own_, [&](size_t at) { return Trim(lines[at].text) == line_; });
  }

  size_t Find() {
    const size_t end = !hasNames_ && line_[0] == '}' ? EndOfBlock() : lines_.size();
    if (end < lines_.size() && IsMendedAt(end)) return end;
    if (const size_t mended = MendedByLine(); mended < lines_.size()) return mended;
    const Node* before = nullptr;
    for (size_t at = 0; at < lines_.size(); ++at) {
      const Node* const of = was_.lines[at].row;
      before = of ? of : before;
      const std::string text(Trim(lines_[at].text));
      const bool isBehind = !hasNames_ && !own_.empty() && at == own_.back() + 1;  // "};" of "return [", "];" over that
      const Place place{.at = at,
                        .isIts = of == read_ || (text.size() > 3 && Contains(shown_, ReplaceAll(text, " ", ""))),
                        .endsBlock = isBehind || (!of && (own_.empty() || (before && before->IsInside(read_)))),
                        .isNear = read_->Parent() == of || read_->Prev() == of || read_->NextSibling() == of};
      if (place.isIts && std::ranges::any_of(lines_[at].former, [&](const auto& old) { return Trim(old) == line_; }))
        return at;  // it stood there
      const bool isBehindEnd = text.starts_with('}') && hasNames_ && HoldsNames(text) && !line_.starts_with('}');
      Compare(place, isBehindEnd ? std::string(Trim(text.substr(1))) : text);
      const size_t begin = of == read_ || said_.empty() ? text.npos : text.find(said_);
      if (begin != text.npos && begin > 0 && IsTorn(text, language_))  // "echo 'b;" of "if ($a) echo 'b;"
        Compare(place, text.substr(begin));
    }
    if (!best_) return end < lines_.size() ? end : Other();
    std::string all;
    for (const size_t at : own_) all.append(" ").append(Trim(lines_[at].text));
    return own_.size() > 1 && int(Differs(Trim(all), line_)) < least_ ? own_[0] : *best_;  // ":root, #list a {"
  }

 private:
  struct Place {  // of a typed line
    size_t at;
    bool isIts, endsBlock, isNear;  // the row's own one, the end of its block, that of a neighbour
  };

  // The row has the line already, and another one there or above its end is right with it: "array{" with "array(".
  size_t MendedByLine() const {
    const auto isLine = [&](size_t at) { return Trim(lines_[at].text) == line_; };
    const auto known = std::ranges::find_if(own_, isLine);
    if (known == own_.end()) return lines_.size();
    std::vector<size_t> all = own_;
    for (size_t at = own_.front(); !hasNames_ && at-- > 0 && !HoldsNames(lines_[at].text);) all.push_back(at);
    size_t mended = lines_.size();
    int least = CountWith(*known);
    for (const size_t at : all) {
      const std::string text(Trim(lines_[at].text));
      const bool isLike = hasNames_ ? IsSlipOf(text, line_) : Contains(text, line_) || Contains(line_, text);
      if (text.empty() || text == line_ || !isLike || HoldsNames(text) != hasNames_) continue;
      const bool isOtherBracket = hasNames_ && text.size() == line_.size() && NamesOf(text) == NamesOf(line_);
      if (const int faults = CountWith(at) - isOtherBracket; faults < least) least = faults, mended = at;
    }
    return mended;
  }

  // The line that ends the block of the row.
  size_t EndOfBlock() const {
    const std::string_view head = own_.empty() ? "" : Trim(lines_[own_.back()].text);
    if (!HoldsNames(head) && head != "{") return lines_.size();  // but the end of a list
    std::vector<const Node*> open = {read_};
    for (size_t at = own_.back() + 1; at < lines_.size(); ++at) {
      const std::string_view text = Trim(lines_[at].text);
      const Node* const row = HoldsNames(text) ? was_.lines[at].row : nullptr;
      while (row && !open.empty() && !row->IsInside(open.back())) open.pop_back();
      if (open.empty()) break;
      if (text.ends_with('{')) open.push_back(row ? row : open.back());
      for (const char sign : row ? "" : text) {
        if (sign == '}') open.pop_back();
        if (open.empty()) return at;
      }
    }
    return lines_.size();
  }

  bool IsMendedAt(size_t at) const {  // the end of the block, by the line
    const std::string_view text = Trim(lines_[at].text);
    if (text == line_ || HoldsNames(text) || text[0] != '}') return false;
    TypedSource block(lines_.begin() + ptrdiff_t(own_.front()), lines_.begin() + ptrdiff_t(at) + 1);
    const size_t faults = CountFaults(block, language_, true);
    block.back().text = line_;
    return CountFaults(block, language_, true) <= faults;
  }

  bool IsWithin(const Place& place) const {  // the row, in the block of the line and in what is typed
    const Node* const of = was_.lines[place.at].row;
    return own_.empty() && of && read_->IsInside(of) && !said_.empty() && Contains(line_, said_);
  }

  // How little the part of the line there is like what is typed; nothing where that can't mean it.
  std::optional<int> Measure(const Place& place, const std::string& part) const {
    if (part.empty() || (part == "{" && line_[0] == '}' && was_.AreOfOneRow(place.at - 1, place.at))) return {};
    if (part == line_ && !place.isIts && !IsWithin(place) &&  // nor does it end the block, to which nothing is missing
        !(place.endsBlock && (line_.size() > 1 || CountFaults(lines_, language_, true) == 0)))
      return {};
    const std::string_view text = Trim(lines_[place.at].text);
    const bool isOfRow = was_.lines[place.at].row == read_, isOwn = place.isIts || place.endsBlock;
    const std::vector<std::string> code = CodeOf(part, language_);
    const bool lacksWord = isOfRow && part.size() > 2 && CountNames(code_) < CountNames(code) + 2 &&
                           NamesOf(part) > "9" && !Contains(line_, "\n") && CountShared(part, line_) == part.size() &&
                           NamesOf(part) != NamesOf(line_) &&
                           (line_.starts_with(part.substr(0, 2)) || line_.ends_with(part)),
               isSlip = lacksWord || IsSlipOf(part, line_) ||  // the first "SELECT", whatever it asks
                        (language_ == kSQL && FirstWordOf(part) == FirstWordOf(line_));
    if (HoldsNames(part) != hasNames_ &&
        !(place.isIts && isSlip && (line_.ends_with(part) || Contains("09", part.substr(0, 1)))))  // for "';", "()"
      return {};
    if (!hasNames_ && (line_.find_first_of("*/") == line_.npos) != (part.find_first_of("*/") == part.npos)) return {};
    const bool isOtherTag = part.starts_with("</") != line_.starts_with("</");
    const bool hasForm =
        (place.isIts || (isOwn && HasBraces(language_))) && FormOf(code, language_) == FormOf(code_, language_);
    if (!isSlip && (isOtherTag || (!hasForm && !IsAlike(part, line_))) && (hasNames_ || !isOwn)) return {};
    if (!isOwn && !isSlip && !own_.empty()) return {};  // it is another whole line
    const int differs = int(Differs(part, line_));
    const bool wasTorn = IsTorn(part, language_), isMended = (wasTorn && !isTorn_) ||
                                                             CountFaults({{.text = part}}, language_) > faults_ ||
                                                             (isSlip && CountWords(part, language_) < words_);
    const bool isMostlySame = own_.empty() && 8 * size_t(differs) <= part.size() + line_.size();
    const size_t within = said_.empty() ? 0 : text.find(said_);  // "return a" in "get { return a; }"
    const bool mayBe =
        isOwn || (isSlip && IsWithin(place)) || (isMended && (place.isNear || holdsLines_ || differs < 3)) ||
        ((place.isNear || IsWithin(place)) && !isMark_ && within + 1 > 1 &&
         line_.starts_with(text.substr(0, within))) ||
        (place.isNear &&
         ((isSlip && IsArgumentNode(read_)) || (!said_.empty() && HoldsWord(text, said_) && (isSlip || isMostlySame))));
    if (!mayBe || (!isSlip && AreMarks(std::string(text), language_) != isMark_)) return {};  // "[Flags" is none yet
    const auto known = code.begin() + ptrdiff_t(hasForm ? std::min(code.size(), code_.size()) : 0);
    const int others = std::inner_product(code.begin(), known, code_.begin(), 0, std::plus(), std::not_equal_to());
    const auto [was, is] = std::ranges::mismatch(code, code_);
    const bool hasWrongName = others == 1 && IsSlipOf(*was, *is) && StandsAlone(*was);
    const bool isSwapped =  // "naems" or "Names", not "name", by "names"
        isSlip && hasNames_ && (std::ranges::is_permutation(part, line_) || EqualsNoCase(part, line_)),
               hasSameNames = NamesOf(part) == NamesOf(line_);
    const bool lacksSign = hasNames_ && hasSameNames && part.size() < line_.size() &&  // "a" over "a,"
                           !Contains("-+!~*&", {&*std::ranges::mismatch(part, line_).in2, 1});
    const bool hasQuote = part.starts_with(line_) && HasWord(" \" ' ", part.substr(line_.size()));  // too many
    const bool hasSlip = hasQuote || isMended || isSwapped || lacksSign || hasWrongName;
    int count = part == line_ ? 2  // typed once more, unless another line has a slip that is mended so
                : isSwapped || (line_ == "{" && HasWord(" ( [ ", part)) ? -1
                : lacksWord                                             ? 1 + differs / 4
                : isSlip || (hasNames_ && hasSameNames)                 ? std::min(differs, 2)
                : hasForm                                               ? 2 + 2 * others + int(!IsAlike(part, line_))
                                                                        : differs + 2;
    count += 6 * int(isOtherTag) + (isOfRow ? 0 : isOwn ? 2 : place.isNear ? 5 : 8);
    count +=
        !hasNames_ ? -2 * int(part[0] == line_[0]) : 3 * int(isTorn_ && !wasTorn && !hasSameNames) - 2 * int(isMended);
    count -= int(hasSameNames) * (wasTorn && !isTorn_ ? 3 : 1);  // "[0. 2]" rather than "[0, 0]" by "[0, 2]"
    count -= 2 * int(lacksSign);
    count -= int(hasWrongName);  // "server: 2" rather than "serves: 4" by "serves: 2"
    count += 2 * int(isThere_ && part != line_ && !hasSlip);
    return count - int(!holdsLines_ && !said_.empty() && Contains(part, said_));
  }

  void Compare(const Place& place, const std::string& part) {
    const std::optional<int> count = Measure(place, part);
    if (!count) return;
    int later = best_ ? *count - least_ : -1;
    const std::string best(best_ ? Trim(lines_[*best_].text) : line_);
    // Of those that differ as much, the one with which more brackets and values have what belongs to them.
    const bool isTie = std::abs(later) < (hasNames_ ? 3 : 5) && part != best && (part != line_ || !hasNames_) &&
                       (place.isIts || place.endsBlock) && best != line_[0] + line_;  // "}};" by "};"
    const int faults = best_ && isTie && !own_.empty() ? CountWith(place.at) - CountWith(*best_) : 0;
    if (faults != 0) later = faults;
    if (later == 0 && isTie && hasNames_ && language_ != kSQL) later = int(Differs(part, line_) - Differs(best, line_));
    if (later < 0) best_ = place.at, least_ = *count;
  }

  bool StandsAlone(const std::string& name) const {  // as a misspelt one does
    const auto holds = [&](const LineAsTyped& line) { return HoldsWord(line.text, name); };
    return NamesOf(name).size() > 1 && !Contains(name, " ") && !(name[0] >= '0' && name[0] <= '9') &&
           std::ranges::count_if(lines_, holds) == 1;
  }

  int CountWith(size_t at) const {  // the faults of the statement and its block with the line there
    const size_t first = hasNames_ ? std::min(own_.front(), at) : 0;  // where its bracket begins
    size_t last = std::max(own_.back(), at);
    const bool isOpening =
        NamesOf(line_).empty() && line_.find_first_of("'\"{") != line_.npos;  // all behind it depends
    while (last + 1 < lines_.size() &&
           (isOpening || !was_.lines[last + 1].row || was_.lines[last + 1].row->IsInside(read_)))
      ++last;
    TypedSource statement = LastWords({lines_.begin() + ptrdiff_t(first), lines_.begin() + ptrdiff_t(last) + 1});
    statement[at - first].text = line_;
    return int(CountFaults(statement, language_, true));
  }

  // Where no line is like it.
  size_t Other() const {
    if (own_.empty()) {
      const auto isIn = [&](const Reading::Line& line) { return line.row && line.row->IsInside(read_); };
      const auto first = std::ranges::find_if(was_.lines, isIn);  // one line can make several rows
      return first == was_.lines.end() ? std::string::npos : size_t(first - was_.lines.begin());
    }
    if (!hasNames_ && isTorn_) return own_.back();  // behind which it stands
    const auto saysSame = [&](size_t at) { return FirstWordOf(Trim(lines_[at].text)) == FirstWordOf(line_); };
    const bool isOther = isTorn_ || (holdsLines_ && language_ != kSQL);
    const auto same = isOther ? own_.end() : std::ranges::find_if(own_, saysSame);
    if (same != own_.end() || !(isTorn_ || line_.ends_with(','))) return same == own_.end() ? own_[0] : *same;
    return *std::ranges::min_element(
        own_, {}, [&](size_t at) { return std::pair(HoldsNames(lines_[at].text) != hasNames_, CountWith(at)); });
  }

  const Node* const read_;
  const Reading& was_;
  const TypedSource& lines_;
  const std::string line_;
  const int language_;
  const bool holdsLines_;  // the row
  const bool isMark_ = AreMarks(line_, language_),
             hasNames_ = HoldsNames(line_) || line_.ends_with("=> {"),  // "(() => {"
      isTorn_ = IsTorn(line_, language_);
  const std::vector<std::string> code_ = CodeOf(line_, language_);
  const size_t faults_ = CountFaults({{.text = line_}}, language_);
  const ptrdiff_t words_ = CountWords(line_, language_);
  std::string said_, shown_;  // by the row, in its first line and in all of them
  std::vector<size_t> own_;   // lines of the row
  bool isThere_ = false;      // the line, among them
  std::optional<size_t> best_;
  int least_ = 0;
};

}  // namespace

size_t LineOf(const Node* row, const Reading& was, const TypedSource& lines, std::string_view typed) {
  const std::string line(Trim(typed));
  const auto isHeld = [&](const LineAsTyped& each) {  // and typed once more
    return each.row == row && Trim(SplitAt(each.over, "\n").before) == line;
  };
  if (const auto held = std::ranges::find_if(lines, isHeld); held != lines.end()) return size_t(held - lines.begin());
  const Node* const read = RowsHere(was).Read(row);
  return read ? MeantLine(row, read, was, lines, line).Find() : std::string::npos;
}
