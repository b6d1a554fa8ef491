#include "outline/source_scan.h"

#include "base/text.h"
#include "settings/option.h"

namespace {

constexpr size_t npos = std::string_view::npos;

struct OperatorSign {
  std::string_view text;
  size_t from;  // the first place in a text where it can stand
  MemberOperator operation;
};
constexpr OperatorSign kOperatorSigns[] = {
    {".", 0, MemberOperator::Dot},    {"::", 1, MemberOperator::Scope},    {"*->", 2, MemberOperator::StarArrow},
    {"->", 1, MemberOperator::Arrow}, {"^.", 1, MemberOperator::CaretDot},
};

// The operator that begins here, if any.
const OperatorSign* OperatorAt(std::string_view text, size_t at) {
  for (const OperatorSign& sign : kOperatorSigns) {
    if (at >= sign.from && text.substr(at).starts_with(sign.text)) return &sign;
  }
  return nullptr;
}

MemberAccess SplitAtOperator(std::string_view text, size_t at, const OperatorSign& sign) {
  return {text.substr(0, at), text.substr(at + sign.text.size()), sign.operation};
}

}  // namespace

size_t FindLineCommentPos(std::string_view line) {
  for (size_t at = 0; (at = line.find("//", at)) != npos; at = line.find_first_not_of('/', at)) {
    if (at == 0 || Contains(" \t;{})", line.substr(at - 1, 1))) return at;
  }
  return npos;
}

bool PartsItems(std::string_view text, size_t comma, int language) {
  const auto isDigit = [&](size_t at) { return at < text.size() && text[at] >= '0' && text[at] <= '9'; };
  const std::string_view next = text.substr(comma + 1);  // "5,50" or "5,-"
  return !IsTextLanguage(language) || !isDigit(comma - 1) ||
         !(isDigit(comma + 1) || next.starts_with('-') || next.starts_with("–"));
}

Separator FindAssignmentSeparator(std::string_view line, int language, bool commaSeparates, bool hasBalancedBrackets) {
  if (line == "<") return {};
  const bool blanksCount = option::TreatSpaceAsSeparator || !LanguageSet::Of(kLex, kStyleSheet, kYacc, kText)(language);
  const auto assigns = [&](size_t sign) {  // "=" there is neither "==" nor "=~"
    return sign + 1 < line.size() && line[sign + 1] != '~' && line[sign + 1] != '=';
  };
  TopLevelScan scan(line, language);
  scan.countsSquareBrackets = hasBalancedBrackets;
  scan.escapesBrackets = true;
  while (scan.Next()) {
    const size_t at = scan.At();
    const std::string_view rest = line.substr(at + 1);
    const bool isInList = !commaSeparates && at > 0 && line[at - 1] == ',';  // "a, b" is one item then
    if (*scan == ' ' && blanksCount && !isInList) {
      const bool assignment = (rest.starts_with('=') && assigns(at + 1)) || rest.starts_with(":= ");
      return {assignment ? SeparatorKind::Assignment : SeparatorKind::Blank, at};
    }
    if (*scan == ',' && commaSeparates && PartsItems(line, at, language)) return {SeparatorKind::Comma, at};
    if (*scan == '=' && at > 0 && !Contains("+-*/|&!<>~=", line.substr(at - 1, 1)) && assigns(at) &&
        !Contains(line, "operator")) {
      return {SeparatorKind::Assignment, at};
    }
  }
  return {};
}

MemberAccess SplitMemberAccess(std::string_view text, int language) {
  if (text == "<<" || text == "<") return {};
  for (TopLevelScan scan(text, language); scan.Next();) {
    const OperatorSign* sign = OperatorAt(text, scan.At());
    if (!sign || sign->operation == MemberOperator::Scope) continue;
    if (text.substr(scan.At()).starts_with("..")) {
      scan.Skip(1);
      continue;
    }
    return SplitAtOperator(text, scan.At(), *sign);
  }
  return {};
}

MemberAccess ExtractMemberAccessObject(std::string_view text, bool allowIndexing, int language) {
  if (!IsProgrammingLanguage(language) || text == "<<" || text == "<" || text.starts_with('.')) return {};
  for (TopLevelScan scan(text, language); scan.Next();) {
    const size_t at = scan.At();
    if (!allowIndexing && *scan == '{' && IsPerlLanguage(language)) return {text.substr(0, at), text.substr(at)};
    if (!allowIndexing && *scan == '[') return {};
    const OperatorSign* sign = OperatorAt(text, at);
    if (!sign || (sign->operation == MemberOperator::Scope && IsPerlLanguage(language))) continue;
    if (text.substr(at).starts_with("..")) {
      scan.Skip(1);
      continue;
    }
    return SplitAtOperator(text, at, *sign);
  }
  return {};
}
