#include "outline/tool_messages.h"

#include <algorithm>
#include <charconv>

#include "base/languages.h"
#include "base/regex.h"
#include "base/text.h"

namespace {

using Found = std::optional<std::string_view>;  // a message of the kind that was looked for, perhaps without a number

std::optional<int> LeadingNumber(std::string_view text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() ? std::optional(number) : std::nullopt;
}

bool IsNumber(std::string_view text) { return ToNumber(text).has_value() && text.front() != '-'; }

Found Between(std::string_view line, std::string_view start, std::string_view end) {
  const TextPair pair = SplitAt(line, start);
  if (!pair.found) return std::nullopt;
  const TextPair rest = SplitAt(pair.after, end);
  return rest.found ? rest.before : std::string_view();
}

Found CompilerNamed(std::string_view line, std::string_view extension) {
  if (!Contains(line, "エラー ") && !Contains(line, "警告 ")) return std::nullopt;
  const size_t file = line.find(extension), end = line.find(": ");
  if (file == line.npos || end == line.npos || end < file + extension.size()) return std::string_view();
  return line.substr(file + extension.size(), end - file - extension.size());
}

Found C(std::string_view line) { return CompilerNamed(line, ".c "); }
Found Cpp(std::string_view line) { return CompilerNamed(line, ".cpp "); }

Found Java(std::string_view line) {
  const TextPair pair = SplitAt(line, ": ");
  const size_t colon = pair.found ? pair.before.rfind(':') : line.npos;
  return colon == line.npos ? std::nullopt : Found(pair.before.substr(colon + 1));
}

Found Perl(std::string_view line) {
  const TextPair pair = SplitAt(line, "line ");
  return pair.found ? Found(pair.after) : std::nullopt;
}

Found Python(std::string_view line) {
  const TextPair pair = SplitAt(line, " line ");
  return pair.found ? Found(pair.after) : std::nullopt;
}

Found LexOrYacc(std::string_view line) {
  const TextPair pair = SplitAt(line, ":");
  return pair.found && IsNumber(pair.before) ? Found(pair.before) : std::nullopt;
}

Found Ruby(std::string_view line) {
  const std::vector<std::string> fields = Split(line, ":");
  if (fields.size() < 4 || !IsNumber(fields[2])) return std::nullopt;
  return line.substr(fields[0].size() + fields[1].size() + 2, fields[2].size());
}

Found SmartDoc(std::string_view line) { return Between(line, ".sdoc:", "("); }
Found Wsh(std::string_view line) { return Between(line, ".vbs(", ")"); }

// Today's tools begin with the file: "calc.c:30:5: error: ...", "Calc.cs(30,5): error".
Found FileAndLine(std::string_view line) {
  static const Regex pattern(R"(\.[a-zA-Z]+(:|\()[0-9]+(:|,|\)| |$))");
  const RegexMatch match = pattern.Find(line);
  return match ? Found(line.substr(line.find_first_of(":(", match.start) + 1)) : std::nullopt;
}

struct MessageRule {
  LanguageSet languages;
  Found (*find)(std::string_view line);
};
constexpr MessageRule kRules[] = {
    {IsCLanguage, C},
    {IsCppLanguage, Cpp},
    {IsJavaLanguage | IsJavaScriptLanguage, Java},
    {IsPerlLanguage | IsPhpLanguage, Perl},
    {IsPythonLanguage, Python},
    {IsLexLanguage | IsYaccLanguage, LexOrYacc},
    {LanguageSet::Of(kRuby), Ruby},
    {LanguageSet::Of(kSmartDoc, kText), SmartDoc},
    {LanguageSet::Of(kWSH3), Wsh},
    {IsCSharpLanguage | IsPascalLanguage, FileAndLine},
};

}  // namespace

std::optional<int> ParseErrorLine(const std::vector<std::string>& lines, size_t caretLine, int language) {
  const auto search = [&](Found (*find)(std::string_view)) -> Found {
    for (size_t i = 0; i < lines.size(); ++i) {
      if (const Found found = find(lines[(caretLine + i) % lines.size()])) return found;
    }
    return std::nullopt;
  };
  if (const Found found = search([](std::string_view line) {
        const TextPair pair = SplitAt(line, "error found at ");
        return pair.found ? Found(pair.after) : std::nullopt;
      })) {
    return LeadingNumber(*found);
  }
  for (const MessageRule& rule : kRules) {
    if (!rule.languages(language)) continue;
    const Found found = search(rule.find);
    if (const auto number = found ? LeadingNumber(*found) : std::nullopt) return number;
    const Found other = search(FileAndLine);
    return other ? LeadingNumber(*other) : std::nullopt;
  }
  return std::nullopt;
}

std::string GeneratedFileIn(std::string_view messages) {
  return std::string(Trim(SplitAt(SplitAt(messages, "generated ").after, "\n").before));
}
