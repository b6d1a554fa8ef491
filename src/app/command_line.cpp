#include "app/command_line.h"

#include <algorithm>

#include "base/text.h"
#include "platform/files.h"

namespace {

constexpr std::string_view kModes[] = {"/A", "/C", "/CT", "/F", "/G", "/NE", "/P", "/PN", "/PV", "/S", "/V", "/VP"};

bool IsMode(std::string_view argument) { return std::ranges::find(kModes, argument) != std::end(kModes); }

std::string FullName(const std::string& folder, const std::string& name) {
  return name.find("://") == std::string::npos ? ResolveFile(folder, name) : name;
}

}  // namespace

CommandLine ParseCommandLine(std::vector<std::string> arguments, const std::string& folder) {
  if (const auto session = std::ranges::find(arguments, "-session"); session != arguments.end()) {
    arguments.erase(session, session + std::min<long>(2, arguments.end() - session));
  }
  // What is missing reads as empty.
  const auto at = [&](size_t index) { return index < arguments.size() ? arguments[index] : std::string(); };

  CommandLine line;
  size_t next = 0;
  if (at(0) == "/G") {
    line.roleName = at(1);
    next = 2;
  } else if (at(0) == "/I") {
    line.index = ToNumber(at(1));
    next = 2;
  } else if (at(0) == "/L") {
    line.line = ToNumber(at(1));
    line.offset = ToNumber(at(2));
    next = 3;
  } else if (at(0) == "/R") {
    line.replaces = true;
    line.replaceFrom = at(1);
    line.replaceTo = at(2);
    next = 3;
  } else if (at(0) == "/regserver" || at(0) == "/unregserver") {
    next = 1;
  }
  if (IsMode(at(next))) line.mode = at(next++);

  std::vector<std::string> files;
  while (!at(next).empty()) files.push_back(at(next++));
  if ((line.mode == "/F" || line.mode == "/VP") && !files.empty()) {
    (line.mode == "/F" ? line.findText : line.viewPart) = files.back();
    files.pop_back();
  }
  for (size_t i = 0; i < files.size(); ++i) {
    if (i == 0) {
      line.document = FullName(folder, files[i]);
    } else if (line.mode.empty() && IsMode(files[i])) {
      line.mode = files[i];  // also understood behind the document
    } else {
      line.others.push_back(FullName(folder, files[i]));
    }
  }
  return line;
}
