#include "line.h"

#include "base/text.h"

std::vector<std::string> ParseLine(std::string_view line) {
  std::vector<std::string> arguments;
  line = Trim(line);
  while (!line.empty()) {
    std::string& argument = arguments.emplace_back();
    if (line[0] != '"') {
      const size_t end = std::min(line.find_first_of(" \t"), line.size());
      argument = line.substr(0, end);
      line = TrimLeft(line.substr(end));
      continue;
    }
    size_t i = 1;
    for (; i < line.size() && line[i] != '"'; ++i) {
      if (line[i] != '\\' || i + 1 == line.size()) {
        argument += line[i];
        continue;
      }
      switch (const char c = line[++i]) {
        case 'n':
          argument += '\n';
          break;
        case 't':
          argument += '\t';
          break;
        case '"':
        case '\\':
          argument += c;
          break;
        default:
          argument += {'\\', c};
      }
    }
    if (i >= line.size()) throw ScenarioError("a double quote is missing");
    line = TrimLeft(line.substr(i + 1));
  }
  return arguments;
}

std::string QuoteArgument(std::string_view argument) {
  if (!argument.empty() && argument.find_first_of(" \t\n\"") == std::string_view::npos) return std::string(argument);
  std::string quoted = "\"";
  for (const char c : argument) {
    if (c == '\n') {
      quoted += "\\n";
    } else if (c == '\t') {
      quoted += "\\t";
    } else {
      if (c == '"' || c == '\\') quoted += '\\';
      quoted += c;
    }
  }
  return quoted + '"';
}

std::string QuoteArguments(const std::vector<std::string>& arguments) {
  std::vector<std::string> quoted;
  for (const std::string& argument : arguments) quoted.push_back(QuoteArgument(argument));
  return Join(quoted, " ");
}
