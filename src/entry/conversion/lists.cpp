#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "entry/conversion/line_converter.h"
#include "entry/conversion/scan.h"

namespace {

using scan::npos;

std::vector<std::string_view> SplitList(std::string_view text, std::string_view separator) {
  std::vector<std::string_view> items = scan::ItemsFromEnd(text, separator);
  std::reverse(items.begin(), items.end());
  return items;
}

}  // namespace

void LineConverter::RecordParameter(std::string_view text, std::string_view prefix, TNodeSigns sign, uint32_t more) {
  std::string entry(prefix);
  if (!entry.empty()) entry += ' ';
  Record(entry.append(text), nkIn, sign | more);
}

std::string LineConverter::ConvertParameters(std::string_view text, std::string_view prefix, TNodeSigns sign,
                                             bool record) {
  if (Trim(text).empty()) return {};
  const bool isGrouped = scan::FindTopLevel(";", text) != npos;  // "a, b: Integer; c: string"
  const std::vector<std::string_view> items = scan::ItemsFromEnd(text, isGrouped ? ";" : ",");
  const size_t colon = text.find(':');
  const std::string type(Is(IsPascalLanguage) && !isGrouped && colon != npos ? text.substr(colon) : "");
  std::vector<std::string> names;
  bool isLast = true;
  for (const std::string_view item : items) {
    std::string parameter(item);
    if (!isLast && !isGrouped) parameter += type;
    isLast = false;
    uint32_t more = 0;
    for (bool again = true; again;) {
      again = false;
      constexpr std::pair<std::string_view, uint32_t> kModifiers[] = {
          {"byref ", 0},    {"byval ", nsFinal},        {"const ", nsConst},
          {"optional ", 0}, {"paramarray ", nsPrivate}, {"var ", nsFinal}};
      for (const auto& [word, meaning] : kModifiers) {
        if (!StartsWithNoCase(parameter, word) || (word == "var " && !Is(IsPascalLanguage))) continue;
        parameter = scan::Tail(parameter, word.size());
        more |= meaning;
        again = true;
      }
    }
    if (const size_t brackets = parameter.find("()"); (more & nsPrivate) && brackets != npos) {
      parameter.erase(brackets, 2);  // the word says it
      if (FindNoCase(parameter, " as ") == npos) parameter += " As Variant";
    }
    const size_t as = FindNoCase(parameter, " as "), own = scan::FindTopLevel(":", parameter);
    std::string name;
    const auto take = [&](std::string_view entry) {
      if (record) RecordParameter(entry, prefix, sign, more);
    };
    if (as != npos) {
      take(parameter);
      name = scan::Head(parameter, as);
    } else if (own != npos && !std::string_view(parameter).substr(own).starts_with("::")) {
      const std::vector<std::string_view> group = SplitList(std::string_view(parameter).substr(0, own), ",");
      const std::string declared = parameter.substr(own + 1);
      for (size_t at = group.size(); at-- > 0;) take(std::string(group[at]) + ":" + declared);
      for (const std::string_view each : group) name.append(name.empty() ? "" : " ").append(each);
    } else {
      if (parameter.ends_with('&')) {
        parameter = scan::Head(parameter, parameter.size() - 1);
        more |= nsFinal;
      }
      take(parameter);
      if (const size_t end = scan::FindClosing(parameter, 0);
          Is(IsJavaScriptLanguage) && Contains("{[", parameter.substr(0, 1)) && end != npos) {  // "{ a, b } = {}"
        names.push_back(parameter.substr(0, end + 1));
        continue;
      }
      const size_t pointer = parameter.find("(*"), end = scan::FindClosing(parameter, pointer);
      if (pointer != npos && end != npos) {  // "int (*compare)(int, int)"
        names.push_back(parameter.substr(pointer + 2, end - pointer - 2));
        continue;
      }
      const size_t split = scan::FindTypeNameSplit(parameter);
      name = scan::StripInitializer(split == npos ? parameter : scan::Tail(parameter, split));
      if (split != npos) {
        name.erase(0, std::min(name.find_first_not_of('*'), name.size()));
        name.resize(name.size() - scan::TrailingIndex(name).size());
      }
    }
    names.push_back(std::move(name));
  }
  std::reverse(names.begin(), names.end());
  return Join(names, " ");
}

std::string LineConverter::ConvertDeclarators(std::string_view text, std::string_view type) {
  std::string names;
  const std::vector<std::string_view> items = SplitList(text, ",");
  for (const std::string_view item : items) {
    if (!item.empty()) names.append(names.empty() ? "" : ", ").append(scan::StripInitializer(item));
  }
  for (size_t at = items.size(); at-- > 0;) {
    if (items[at].find_first_of("=(") != npos)
      Record(std::string(type).append(type.empty() ? "" : " ").append(items[at]), nkOut);
  }
  return names;
}

std::string LineConverter::ConvertMembers(std::string_view text) {
  std::string names;
  for (const std::string_view item : SplitList(text, ",")) {
    const size_t split = scan::FindTypeNameSplit(item);
    const std::string name = split == npos ? std::string(item) : scan::Tail(item, split);
    names.append(names.empty() ? "" : " ").append(name);
    std::string type = split == npos ? "public" : scan::Head(item, split), access;
    if (type == "public") continue;
    type = scan::RemoveWord("public", type);
    for (const std::string_view word : {"private", "protected"}) {
      if (!Contains(type, word)) continue;
      type = scan::RemoveWord(word, type);
      access = std::string(word) + " ";
      break;
    }
    Record(access + name + (type.empty() ? "" : " // " + type));
    result.entries.back().isPartOfNext = true;
  }
  return names;
}

void LineConverter::RecordInitializers(std::string_view text) {
  for (const std::string_view item : scan::ItemsFromEnd(text, ",")) {
    const size_t open = item.find('(');
    if (open == npos) continue;
    const std::string value(Trim(item.substr(open + 1, item.size() - open - 1 - item.ends_with(')'))));
    const std::string called = scan::Head(item, open);
    if (language == kCS && (called == "base" || called == "this")) {  // there it is a call, not data
      Record(value.empty() ? called : called + " // " + value, nkClass, nsSync);
      continue;
    }
    Record(scan::Head(item, open) + (value.empty() ? "" : " = " + value), nkOut, nsSync);
  }
}
