#include "outline/tool_messages.h"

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
  if (line.starts_with("In file included from") || TrimLeft(line).starts_with("from ")) return std::nullopt;
  static const Regex pattern(R"(\.[a-zA-Z]+(:|\()[0-9]+([:,.) ]|$))");
  const RegexMatch match = pattern.Find(line);
  return match ? Found(line.substr(line.find_first_of(":(", match.start) + 1)) : std::nullopt;
}

// "lib/util.h:3:5: error", "File "a b.py", line 3", "died at x.pl line 3."
std::string FileNamedIn(std::string_view message) {
  static const Regex name(R"([^ "'():]+\.[a-zA-Z]+)");
  const RegexMatch match = name.Find(message);
  if (!match) return {};
  const size_t start = message.find_last_of("\"'():", match.start) + 1;
  return std::string(TrimLeft(message.substr(start, match.End() - start)));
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

std::optional<MessagePlace> ParseErrorLine(const std::vector<std::string>& lines, size_t caretLine, int language) {
  const std::string* message = nullptr;
  const auto search = [&](Found (*find)(std::string_view)) -> Found {
    for (size_t i = 0; i < lines.size(); ++i) {
      message = &lines[(caretLine + i) % lines.size()];
      if (const Found found = find(*message)) return found;
    }
    return std::nullopt;
  };
  const auto place = [&](const Found& found) -> std::optional<MessagePlace> {
    const auto number = found ? LeadingNumber(*found) : std::nullopt;
    return number ? std::optional(MessagePlace{*number, FileNamedIn(*message)}) : std::nullopt;
  };
  if (const Found found = search([](std::string_view line) {
        const TextPair pair = SplitAt(line, "error found at ");
        return pair.found ? Found(pair.after) : std::nullopt;
      })) {
    return place(found);
  }
  for (const MessageRule& rule : kRules) {
    if (!rule.languages(language)) continue;
    const auto found = place(search(rule.find));
    return found ? found : place(search(FileAndLine));
  }
  return std::nullopt;
}

std::string GeneratedFileIn(std::string_view messages) {
  return std::string(Trim(SplitAt(SplitAt(messages, "generated ").after, "\n").before));
}
