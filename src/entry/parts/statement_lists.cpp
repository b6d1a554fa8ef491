#include <algorithm>
#include <utility>

#include "base/modifiers.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/parts/line_converter.h"
#include "entry/words/scan.h"

namespace {

using scan::npos;

// The signs that an access word gives to its item, and a section's label to all behind it.
constexpr std::pair<std::string_view, uint32_t> kWordSigns[] = {
    {"const ", nsConst},     {"private ", nsPrivate},     {"published ", nsConst},
    {"private:", nsPrivate}, {"protected:", nsProtected}, {"public:", nsPublic},
};

// What a routine's directive says about the node.
struct Directive {
  std::string_view word;
  TNodeSigns sign;
};
constexpr Directive kPascalDirectives[] = {
    {"abstract", nsInterface}, {"assembler", nsTemplate}, {"dynamic", nsStatic}, {"export", nsArgument},
    {"external", nsNative},    {"override", nsSync},      {"stdcall", nsNative},
};

// How a routine is called: these stay words behind its head.
constexpr std::string_view kConventions = " cdecl far pascal register ";

}  // namespace

bool LineConverter::IsDataDeclaration(std::string_view text) const {
  // At most three type words, then the name and perhaps its value.
  for (int words = 0; words < 4; ++words) {
    const TextPair parts = SplitAt(Trim(text), " ");
    const std::string_view next = TrimLeft(parts.after);
    if (words > 0 && !Contains(parts.before, "(") && (!parts.found || next.starts_with('='))) return true;
    if (!parts.found || !IsBuiltinTypeName(parts.before, language)) return false;
    text = next;
  }
  return false;
}

void LineConverter::TakeDirective(std::string_view item) {
  const std::string lowered = LowerCase(item);
  const auto* row = std::ranges::find(kPascalDirectives, lowered, &Directive::word);
  if (row != std::end(kPascalDirectives)) {
    Set(row->sign);
  } else if (lowered == "virtual") {
    has.abstract = true;
    state.trunk = TrunkKind::Virtual;
  } else if (lowered == "message" || lowered.starts_with("message ")) {
    Set(nsFinal);
    message_ = Trim(item.substr(7));
  } else if (HasWord(kConventions, lowered)) {
    conventions_.insert(lowered);
  } else {
    directives_ = "; " + std::string(item) + directives_;
  }
}

void LineConverter::AddDirectives() {
  const std::string_view mark = has.function ? "  " : " //  ";
  for (const std::string& word : conventions_) {
    line.append(mark).append(word);
  }
  if (!message_.empty()) line.append(" // ").append(message_);
}

void LineConverter::RecordStatement(std::string_view item, uint32_t signs, bool onlyData) {
  const bool isAccessor = IsAccessorWord(item, language);  // "{ get; set; }"
  const bool isData = onlyData || isAccessor || IsDataDeclaration(item);
  const EntryState before = state;
  const size_t first = result.entries.size();
  const std::string text = isData ? std::string(item) : ConvertCallLine(std::string(item));
  state = before;
  for (size_t part = first; part < result.entries.size(); ++part) result.entries[part].isPartOfNext = true;
  if (text.empty()) return;
  Record(text, isData ? nkOut : nkFunc, signs, true);
  result.entries.back().isStatement = true;
}

void LineConverter::RecordStatements(std::string_view list, bool onlyData, bool directives) {
  std::vector<std::string_view> items = scan::ItemsFromEnd(list, ";");
  std::vector<uint32_t> signs(items.size());
  uint32_t section = 0;
  for (size_t at = items.size(); at-- > 0; signs[at] |= section) {
    for (const auto& [word, sign] : kWordSigns) {
      if (!StartsWithNoCase(items[at], word)) continue;
      const bool isLabel = word.ends_with(':');
      if (isLabel) items[at] = TrimLeft(items[at].substr(word.size()));
      if (!isLabel) signs[at] = sign;
      if (isLabel && Is(IsCppLanguage)) section = sign;
    }
  }
  for (size_t at = 0; at < items.size(); ++at) {
    const std::string_view item = items[at];
    const bool isBlockWord = Is(IsPascalLanguage) && (EqualsNoCase(item, "begin") || EqualsNoCase(item, "end"));
    if (item.empty() || item == "}" || isBlockWord) continue;
    if (directives) {
      TakeDirective(item);
    } else {
      RecordStatement(item, signs[at], onlyData);
    }
  }
}

std::string LineConverter::TakeFirstStatement(std::string_view list) {
  const size_t end = scan::FindStatementMark(";", list);
  if (end != npos) RecordStatements(list.substr(end + 1));
  return std::string(Trim(list.substr(0, end)));
}
