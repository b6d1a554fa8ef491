#include "entry/retyped/meant_line.h"

#include <algorithm>
#include <cstdlib>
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
  if (line.starts_with("<?")) return !line.ends_with("?>");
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
  constexpr size_t kOpenText = 1000;  // says nothing of all behind it; a page goes on behind "?>"
  if (isOpen && !code.empty() && !code.back().starts_with("?>")) return kOpenText;
  size_t faults = 0;
  bool isVariable = false, isValue = false;
  for (const std::string& token : code) {
    const bool isText = Contains("'\"", token.substr(0, 1));
    faults += isValue && !IsMarkupLanguage(language) &&
              (isText || token == "$" || (IsPartOfName(token[0]) && !IsReservedWord(token, language)));
    isValue = isVariable || isText || std::isdigit(static_cast<unsigned char>(token[0]));
    isVariable = token == "$";
    faults += token == ";" && !open.empty() && open.back() != '{';
    faults += token == "," && Contains(",:=([{", before);                                  // "'a': , 'b': 1"
    faults += std::isdigit(static_cast<unsigned char>(token[0])) && Contains(token, "O");  // "2O"
    before = token;
    if (Contains(withBlocks ? "([{" : "([", token)) open += token;
    if (!Contains(withBlocks ? ")]}" : ")]", token)) continue;
    const size_t partner = std::min(open.rfind("([{"[std::string_view(")]}").find(token)]), open.size());
    faults += std::max<size_t>(open.size() - partner, 1) - size_t(partner < open.size());
    open.resize(partner);
  }
  return faults + open.size();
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

bool IsAlike(std::string_view a, std::string_view b) { return 3 * CountShared(a, b) >= a.size() + b.size(); }

bool HoldsNames(std::string_view line) {
  return std::ranges::any_of(line, [](char sign) { return IsPartOfName(sign) || sign == '"' || sign == '\''; });
}

static std::string NamesOf(std::string line) {
  std::erase_if(line, [](char sign) { return !IsPartOfName(sign); });
  return line;
}

size_t LineOf(const Node* row, const Reading& was, const TypedSource& lines, std::string_view typed) {
  const Node* const read = RowsHere(was).Read(row);
  const int language = GetNodeLanguage(row);
  const std::string line(Trim(typed));
  const auto isHeld = [&](const LineAsTyped& each) {  // and typed once more
    return each.row == row && Trim(SplitAt(each.over, "\n").before) == line;
  };
  if (const auto held = std::ranges::find_if(lines, isHeld); held != lines.end()) return size_t(held - lines.begin());
  if (!read) return std::string::npos;
  const bool isMark = AreMarks(line, language), hasNames = HoldsNames(line), isTorn = IsTorn(line, language),
             holdsLines = HoldsSourceLines(row);
  const std::string body = IsOwnRow(row) ? DecodeLineBreaks(GetNodeBodyText(row)) : row->rec.name,
                    said(Trim(SplitAt(body, "\n").before)), shown = holdsLines ? ReplaceAll(body, " ", "") : "";
  std::vector<size_t> own;
  std::string all;
  for (size_t at = 0; at < lines.size(); ++at) {
    if (was.lines[at].row != read || AreMarks(lines[at].text, language) != isMark) continue;
    own.push_back(at);
    all.append(" ").append(Trim(lines[at].text));
  }
  const size_t faults = CountFaults({{.text = line}}, language);
  const auto words = CountWords(line, language);
  const auto differs = [&](std::string_view text) {
    return int(text.size() + line.size() - 2 * CountShared(text, line));
  };
  const auto countWith = [&](size_t at) {  // the faults of the statement with the line there
    const size_t first = std::min(own.front(), at), last = std::max(own.back(), at);
    TypedSource statement(lines.begin() + ptrdiff_t(first), lines.begin() + ptrdiff_t(last) + 1);
    statement[at - first].text = line;
    return int(CountFaults(statement, language, !lines[last].text.ends_with('{')));
  };
  size_t most = lines.size();
  int least = 0;
  const Node* before = nullptr;
  for (size_t at = 0; at < lines.size(); ++at) {
    const Node* const of = was.lines[at].row;
    before = of ? of : before;
    const std::string text(Trim(lines[at].text));
    const bool isIts = of == read || (text.size() > 3 && Contains(shown, ReplaceAll(text, " ", ""))),
               isBehind = !hasNames && !own.empty() && at == own.back() + 1,  // "};" of "return [", "];" over that
        endsBlock = isBehind || (!of && (own.empty() || (before && before->IsInside(read))));
    const bool isNear = read->Parent() == of || read->Prev() == of || read->NextSibling() == of;
    if (isIts && std::ranges::any_of(lines[at].former, [&](std::string_view old) { return Trim(old) == line; }))
      return at;  // it stood there
    const auto compare = [&](const std::string& part) {
      const bool lacksWord = of == read && part.size() > 2 && !Contains(line, "\n") &&
                             CountShared(part, line) == part.size() && NamesOf(part) != NamesOf(line) &&
                             (line.starts_with(part.substr(0, 2)) || line.ends_with(part)),
                 isSlip = lacksWord || IsSlipOf(part, line) ||  // the first "SELECT", whatever it asks
                          (language == kSQL && FirstWordOf(part) == FirstWordOf(line));
      if (part.empty() || (part == line && !isIts)) return;
      if (HoldsNames(part) != hasNames && !(isIts && isSlip && Contains("09", part.substr(0, 1)))) return;  // for "()"
      const bool isOtherTag = part.starts_with("</") != line.starts_with("</"),
                 isAlike = isSlip || (!isOtherTag && IsAlike(part, line));
      if (!isAlike && (hasNames || !(isIts || endsBlock))) return;
      const bool wasTorn = IsTorn(part, language), isMended = (wasTorn && !isTorn) ||
                                                              CountFaults({{.text = part}}, language) > faults ||
                                                              (isSlip && CountWords(part, language) < words);
      const bool isMostlySame = own.empty() && 8 * size_t(differs(part)) <= part.size() + line.size();
      const bool mayBe = isIts || endsBlock || (isMended && (isSlip || isNear || holdsLines || differs(part) < 3)) ||
                         (isNear && ((isSlip && IsArgumentNode(read)) ||
                                     (!said.empty() && Contains(text, said) && (isSlip || isMostlySame))));
      if (!mayBe || (!isSlip && AreMarks(text, language) != isMark)) return;  // "[Flags" is none yet
      const bool isSwapped =  // "naems" or "Names", not "name", by "names"
          isSlip && (std::ranges::is_permutation(part, line) || EqualsNoCase(part, line));
      int count = part == line ? 1
                  : isSwapped  ? -1
                  : lacksWord  ? 1 + differs(part) / 4
                  : isSlip     ? std::min(differs(part), 2)
                               : differs(part) + 2;
      count += 4 * int(isOtherTag) + (of == read ? 0 : isIts || endsBlock ? 2 : 4);
      count += !hasNames ? -2 * int(part[0] == line[0]) : 3 * int(isTorn && !wasTorn) - 2 * int(isMended);
      count -= int(NamesOf(part) == NamesOf(line));  // "[0. 2]" rather than "[0, 0]" by "[0, 2]"
      count -= int(!holdsLines && !said.empty() && Contains(part, said));
      int later = most == lines.size() ? -1 : count - least - int(endsBlock && !hasNames);  // the last one is its own
      // Of those that differ as much, the one with which more brackets and values have what belongs to them.
      if (most < lines.size() && isIts && !own.empty() && std::abs(later) < (hasNames ? 3 : 5)) {
        const int faults = countWith(at) - countWith(most);
        if (faults != 0) later = faults;
      }
      if (later >= 0) return;
      most = at, least = count;
    };
    const bool isBehindEnd = text.starts_with('}') && hasNames && HoldsNames(text) && !line.starts_with('}');
    compare(isBehindEnd ? std::string(Trim(text.substr(1))) : text);
    const size_t begin = of == read || said.empty() ? text.npos : text.find(said);  // "echo 'b;" of "if ($a) echo 'b;"
    if (begin != text.npos && begin > 0 && IsTorn(text, language)) compare(text.substr(begin));
  }
  if (most < lines.size()) return own.size() > 1 && differs(Trim(all)) < least ? own[0] : most;  // ":root, #list a {"
  for (size_t at = 0; own.empty() && at < lines.size(); ++at)
    if (was.lines[at].row == read) return at;
  if (!own.empty() && !hasNames && isTorn) return own.back();  // behind which it stands
  const auto saysSame = [&](size_t at) { return FirstWordOf(Trim(lines[at].text)) == FirstWordOf(line); };
  const auto same = holdsLines && language != kSQL ? own.end() : std::ranges::find_if(own, saysSame);
  return same != own.end() ? *same : own.empty() ? std::string::npos : own[0];
}
