#include <algorithm>

#include "base/modifiers.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/parts/line_converter.h"
#include "outline/text_scan.h"

namespace {

// The signs that an access word gives to its item, and a section's label to all behind it.
constexpr std::pair<std::string_view, uint32_t> kWordSigns[] = {
    {"const ", nsConst},     {"private ", nsPrivate},     {"published ", nsConst},
    {"private:", nsPrivate}, {"protected:", nsProtected}, {"public:", nsPublic},
};

// What a routine's directive says about the node.
constexpr std::pair<std::string_view, TNodeSigns> kPascalDirectives[] = {
    {"abstract", nsInterface}, {"assembler", nsTemplate}, {"dynamic", nsStatic}, {"export", nsArgument},
    {"external", nsNative},    {"override", nsSync},      {"stdcall", nsNative},
};

// How a routine is called: these stay words behind its head.
constexpr std::string_view kConventions = " cdecl far pascal register ";

struct Parameter {
  std::string text;
  uint32_t signs = 0;
};

// The words before it, each of which may stand first.
void TakeModifiers(Parameter& parameter, int language) {
  constexpr struct {
    LanguageSet languages;
    std::string_view word;
    uint32_t sign;
  } kModifiers[] = {
      {kAnyLanguage, "byref ", 0},    {kAnyLanguage, "byval ", nsFinal},        {kAnyLanguage, "const ", nsConst},
      {kAnyLanguage, "optional ", 0}, {kAnyLanguage, "paramarray ", nsPrivate}, {IsPascalLanguage, "var ", nsFinal}};
  const auto fits = [&](const auto& each) {
    return each.languages(language) && StartsWithNoCase(parameter.text, each.word);
  };
  for (auto* row = kModifiers; (row = std::ranges::find_if(kModifiers, fits)) != std::end(kModifiers);) {
    parameter.text = scan::Tail(parameter.text, row->word.size());
    parameter.signs |= row->sign;
  }
  const size_t brackets = parameter.signs & nsPrivate ? parameter.text.find("()") : npos;
  if (brackets == npos) return;
  parameter.text.erase(brackets, 2);  // "ParamArray" says it
  if (FindNoCase(parameter.text, " as ") == npos) parameter.text += " As Variant";
}

std::string NameOf(const std::string& parameter, int language) {
  if (const size_t as = FindNoCase(parameter, " as "); as != npos) return scan::Head(parameter, as);
  const size_t close = FindClosing(parameter, 0), pointer = parameter.find("(*"), end = FindClosing(parameter, pointer);
  if (IsJavaScriptLanguage(language) && Contains("{[", parameter.substr(0, 1)) && close != npos) {
    return parameter.substr(0, close + 1);  // "{ a, b } = {}"
  }
  if (end != npos) return parameter.substr(pointer + 2, end - pointer - 2);  // "int (*compare)(int, int)"
  const size_t split = scan::FindTypeNameSplit(parameter);
  if (split == npos) return scan::StripInitializer(parameter);
  std::string name = scan::StripInitializer(scan::Tail(parameter, split));
  name.erase(0, std::min(name.find_first_not_of('*'), name.size()));
  name.resize(name.size() - scan::TrailingIndex(name).size());
  return name;
}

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
  for (const auto& [word, sign] : kPascalDirectives) {
    if (lowered == word) return Set(sign);
  }
  if (lowered == "virtual") {
    has.abstract = true;
    state.trunk = nkVirtual;
  } else if (lowered.starts_with("message")) {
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
  for (const std::string& word : conventions_) line.append(mark).append(word);
  if (!message_.empty()) line.append(" // ").append(message_);
  if (!directives_.empty()) line.append(Contains(line, "//") ? " " : " // ").append(directives_);
}

void LineConverter::RecordStatement(std::string_view item, uint32_t signs, bool onlyData) {
  const bool isData = onlyData || IsAccessorWord(item, language) || IsDataDeclaration(item);  // "{ get; set; }"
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
      if (word.ends_with(' ')) {
        signs[at] = sign;
        continue;
      }
      items[at] = TrimLeft(items[at].substr(word.size()));
      if (Is(IsCppLanguage)) section = sign;
    }
  }
  for (size_t at = 0; at < items.size(); ++at) {
    const std::string_view item = items[at];
    const bool isBlockWord = Is(IsPascalLanguage) && (EqualsNoCase(item, "begin") || EqualsNoCase(item, "end"));
    if (item.empty() || item == "}" || isBlockWord) continue;
    directives ? TakeDirective(item) : RecordStatement(item, signs[at], onlyData);
  }
}

std::string LineConverter::ConvertParameters(std::string_view text, TNodeSigns sign, bool record) {
  const bool isGrouped = scan::FindTopLevel(";", text) != npos;  // "a, b: Integer; c: string"
  const size_t typed = Is(IsPascalLanguage) && !isGrouped ? text.find(':') : npos;
  const std::string type(typed == npos ? "" : text.substr(typed));
  std::vector<std::string> names;
  for (const std::string_view item : scan::ItemsFromEnd(text, isGrouped ? ";" : ",")) {
    // "a, b: Integer" says the type once, behind the last.
    Parameter parameter{names.empty() ? std::string(item) : std::string(item) + type};
    TakeModifiers(parameter, language);
    const auto take = [&](std::string_view entry) {
      const std::string declared = std::string(sign == nsTemplate ? "template " : "").append(entry);
      if (record) Record(declared, nkIn, sign | parameter.signs);
    };
    const bool hasAs = FindNoCase(parameter.text, " as ") != npos;
    const size_t colon = hasAs ? npos : scan::FindTopLevel(":", parameter.text);
    if (colon != npos && !parameter.text.substr(colon).starts_with("::")) {
      std::string group;
      for (const std::string_view each : scan::ItemsFromEnd(std::string_view(parameter.text).substr(0, colon), ",")) {
        take(std::string(each) + parameter.text.substr(colon));
        group = Joined(each, group);
      }
      names.push_back(std::move(group));
      continue;
    }
    if (!hasAs && scan::DropEnd(parameter.text, "&")) parameter.signs |= nsFinal;
    take(parameter.text);
    names.push_back(NameOf(parameter.text, language));
  }
  std::ranges::reverse(names);
  return Join(names, " ");
}

std::string LineConverter::ConvertDeclarators(std::string_view text, std::string_view type) {
  std::string names;
  for (const std::string_view item : scan::ItemsFromEnd(text, ",")) {
    names.insert(0, scan::StripInitializer(item) + (names.empty() ? "" : ", "));
    if (item.find_first_of("=(") != npos) Record(Joined(type, item), nkOut);
  }
  return names;
}
