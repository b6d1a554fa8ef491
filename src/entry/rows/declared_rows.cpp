#include <algorithm>

#include "base/text.h"
#include "base/vocabulary.h"
#include "entry/rows/row_rules.h"

std::pair<uint32_t, std::string> TakeSigns(std::string_view words, int language, uint32_t leftOut) {
  const SignWords& known = VocabularyOf(language).modifiers;
  uint32_t signs = 0;
  while (!words.empty()) {
    const size_t end = std::min(words.find(' '), words.size());
    const auto isWord = [&](std::string_view word) { return EqualsNoCase(TrimRight(word), words.substr(0, end)); };
    const uint32_t sign = 1u << (std::ranges::find_if(known, isWord) - known.begin());
    const bool isQuoted = words.substr(end).starts_with(" \"");  // extern "C"
    if (sign >> known.size() || (sign & leftOut) || isQuoted) break;
    signs |= sign;
    words = TrimLeft(words.substr(end));
  }
  return {signs, std::string(words)};
}

void AddDeclared(const TypedStatement& s, const Declared& member) {
  const bool isRoutine = member.kind == nkFunc || member.kind == nkVirtual;
  const auto add = [&](uint32_t signs, const std::string& type) {
    const std::string behind(type.empty() && isRoutine ? TrimLeft(member.behind) : member.behind);
    const std::string text = behind.starts_with(' ') ? type + behind : Joined(type, behind);
    s.Add(member.name, member.kind, text, member.signs | signs);
    s.rows.back().below = member.below;
  };
  // The "const" of "const char* name()" belongs to the type.
  const uint32_t leftOut = isRoutine && !s.Is(IsCSharpLanguage) ? uint32_t{nsConst} : 0u;
  std::string words;  // "@cached" above "async"
  for (const std::string& line : Lines(member.type)) words = Joined(words, Trim(line));
  const auto [signs, type] = TakeSigns(words, s.language, leftOut);
  if (s.Is(IsJavaLanguage) && type == "void") add(signs, "");
  if (s.Is(IsCSharpLanguage) && (signs & nsPublic)) add(signs & ~uint32_t{nsPublic}, type);
  add(signs, type);
  if (signs) add(0, words);
  if (!s.Is(IsCSharpLanguage)) return;
  if (member.kind == nkClass) add(signs | nsPrivate, type);
  add(signs | nsPublic | nsPrivate, type);  // which say together that it has no access
}

std::string WithoutGap(std::string_view type) {
  const size_t end = type.find_last_not_of("*& ") + 1;
  return std::string(type.substr(0, end)) + ReplaceAll(type.substr(end), " ", "");
}

GivenValue ValueBehind(const StatementTerms& terms, size_t name) {
  const size_t equals = terms.Find(" = ", name);
  if (equals >= terms.Count()) return {terms.Count(), {}};
  return {equals, "  " + terms.From(equals + 1)};
}

std::vector<StatementRow> TakeTemplateTypes(StatementTerms& terms, int language) {
  std::vector<StatementRow> types;
  const size_t end = terms[0] == "template" ? terms.BehindAngles(1) : 1;
  if (end <= 1) return types;
  const std::string_view angles = terms.Between(1, end);  // the last ">" may be one of ">>"
  for (const std::string& type : ItemsOf(Trim(angles.substr(1, angles.size() - 2)), language)) {
    const StatementTerms parts(type, language);
    const GivenValue value = ValueBehind(parts);
    const size_t name = value.begin - 1;
    types.push_back(RowOf(parts[name], nkIn, parts.Until(name) + value.text, nsTemplate));
  }
  terms.DropFirst(end);
  return types;
}
