#include "base/command_text.h"

#include "base/text.h"

// A backslash means itself unless a quote follows: then two stand for one, and a single one makes the quote a
// character.
std::string EscapeInQuotes(std::string_view argument) {
  std::string text;
  size_t backslashes = 0;
  for (const char c : argument) {
    if (c == '"') text.append(backslashes + 1, '\\');
    backslashes = c == '\\' ? backslashes + 1 : 0;
    text += c;
  }
  return text.append(backslashes, '\\');  // the closing quote follows
}

std::string QuotedArgument(std::string_view argument) { return '"' + EscapeInQuotes(argument) + '"'; }

std::string NoOption(std::string_view name) {
  return (name.starts_with('-') || name.starts_with('@') ? "./" : "") + std::string(name);
}

std::string QuoteWhenNeeded(std::string_view argument) {
  const bool plain = !argument.empty() && argument.find_first_of(" \t\n\"") == argument.npos;
  return plain ? std::string(argument) : QuotedArgument(argument);
}

std::vector<std::string> SplitCommand(std::string_view command) {
  std::vector<std::string> arguments;
  bool quoted = false, inArgument = false;
  const auto add = [&](std::string_view text) {
    if (!inArgument) arguments.emplace_back();
    inArgument = true;
    arguments.back() += text;
  };
  for (size_t i = 0; i < command.size(); ++i) {
    const char c = command[i];
    if (c == '\\') {
      const size_t end = std::min(command.find_first_not_of('\\', i), command.size());
      const size_t count = end - i;
      const bool beforeQuote = end < command.size() && command[end] == '"';
      add(std::string(beforeQuote ? count / 2 : count, '\\'));
      if (beforeQuote && count % 2) add("\"");
      i = end - !(beforeQuote && count % 2);
    } else if (c == '"') {
      quoted = !quoted;
      add("");
    } else if (!quoted && (c == ' ' || c == '\t' || c == '\n')) {
      inArgument = false;
    } else {
      add({&c, 1});
    }
  }
  return arguments;
}

std::string JoinCommand(std::string_view command, std::string_view more) {
  command = TrimRight(command);
  more = Trim(more);
  std::string joined(command);
  if (!command.empty() && !more.empty()) joined += ' ';
  return joined.append(more);
}
