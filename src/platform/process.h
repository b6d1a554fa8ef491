// Outside programs: always a program and its arguments, never one glued command line.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

void PrepareProcess();  // first of all: what the system may have left out

// What ends this program ends those that it waits for: they don't hear what is typed at its terminal, and would go on
// for nobody.
void PassSignalOn(int number);
void PassSignalsOn();  // from now on, where nobody else handles them

struct ProcessResult {
  bool started = false;
  bool stopped = false;  // as it was asked to, or because it printed without end
  bool printedTooMuch = false;
  int status = -1;             // 128 and the signal that ended it
  std::string output, errors;  // none of what printed too much
};
inline constexpr size_t kMostOutput = 32 << 20;  // of both together

struct ProcessRun {
  std::vector<std::string> arguments;  // the program first
  std::string folder;
  std::string input;
  // Asked while it runs. The program and all that it started may tidy up for two seconds, then they are killed.
  std::function<bool()> shouldStop;
};
ProcessResult RunProcess(const ProcessRun& run);

bool StartProgram(const std::vector<std::string>& arguments, const std::string& folder = {});
bool StartAnotherCopy(const std::vector<std::string>& arguments);    // of this program
bool OpenWithDesktop(const std::string& fileOrUrl);                  // the program that the desktop has for it
bool DesktopOpens(const std::string& type);                          // "application/pdf": it has a program for that
std::optional<std::string> FindProgram(std::string_view name);       // on the search path
bool IsProgram(const std::string& file);                             // that runs when the desktop opens it
bool IsProgramText(const std::string& name, std::string_view text);  // the same of a file that holds this text

// In a scenario nothing of these three is started, only noted.
struct StartedPrograms {
  bool noteOnly = false;
  std::vector<std::vector<std::string>> list;
};
StartedPrograms& Started();

// Commands as desktops write and read them: both kinds of quotes, and backslashes before single characters.
std::vector<std::string> SplitDesktopCommand(const std::string& command);
