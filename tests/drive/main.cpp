// Runs a scenario from standard input: drives the whole program off-screen and prints what a user would see.
// Each start is a process of its own, this executable with a private first argument.
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iostream>
#include <utility>

#include "base/text.h"
#include "commands.h"
#include "line.h"
#include "message.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "program.h"
#include "server.h"
#include "under_test.h"

namespace {

constexpr int kPatience = 100;  // seconds for one command; nothing ever hangs

// The program as it runs now.
class Program {
 public:
  ~Program() { Kill(); }
  bool IsRunning() const { return process_ > 0; }

  void Start(const std::vector<std::string>& arguments) {
    if (IsRunning()) Run({"quit"});
    Kill();  // it may have refused to close
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) throw ScenarioError("no socket");
    std::vector<std::string> line = {"qz", kUnderTest};
    for (const std::string& argument : arguments) line.push_back(WithRealFolder(argument));
    std::vector<char*> pointers;
    for (std::string& argument : line) pointers.push_back(argument.data());
    pointers.push_back(nullptr);
    const bool isBatch = !arguments.empty() && arguments[0] == "/S";
    errors_ = isBatch ? memfd_create("errors", MFD_CLOEXEC) : -1;
    process_ = fork();
    if (process_ == 0) {
      prctl(PR_SET_PDEATHSIG, SIGKILL);
      if (isBatch) dup2(errors_, 2);
      dup2(ends[1], kSocket);
      dup2(open("/dev/null", O_RDONLY), 0);
      dup2(2, 1);  // standard output belongs to the driver
      if (chdir(WorkFolder().c_str()) == 0) execv("/proc/self/exe", pointers.data());
      _exit(127);
    }
    close(ends[1]);
    socket_ = ends[0];
    Send(socket_, PackState());
    TakeReply();
  }

  void Run(const std::vector<std::string>& arguments) {
    Send(socket_, arguments);
    TakeReply();
  }

  void Kill(int signal = SIGKILL) {
    if (!IsRunning()) return;
    kill(process_, signal);
    Bury();
  }

 private:
  void TakeReply() {
    const auto reply = Receive(socket_, kPatience);
    if (reply) {
      TheStage().output += reply->at(1);
      TheStage().error = reply->at(2);
      UnpackState({reply->begin() + 3, reply->end()});
      if (reply->at(0) == kRunning) return;
    } else if (waitpid(process_, nullptr, WNOHANG | WNOWAIT) == 0 && !HasClosed()) {
      Kill();
      throw ScenarioError("the program did not come to rest");
    }
    const int status = Bury();
    if (errors_ >= 0) ReadErrors(status);
    if (WIFSIGNALED(status)) throw ScenarioError(std::string("the program crashed: ") + strsignal(WTERMSIG(status)));
    if (WEXITSTATUS(status) >= kFaultStatus) throw ScenarioError("the program crashed");
  }

  void ReadErrors(int status) {
    std::string text(100'000, '\0');
    text.resize(static_cast<size_t>(std::max<ssize_t>(pread(errors_, text.data(), text.size(), 0), 0)));
    close(std::exchange(errors_, -1));
    if (WEXITSTATUS(status) >= kFaultStatus) std::cerr << text;
    TheStage().ended = text + "status " + std::to_string(WEXITSTATUS(status));
  }

  bool HasClosed() const {
    char byte;
    return recv(socket_, &byte, 1, MSG_PEEK | MSG_DONTWAIT) == 0;
  }

  int Bury() {
    int status = 0;
    waitpid(process_, &status, 0);
    close(socket_);
    process_ = 0;
    return status;
  }

  pid_t process_ = 0;
  int socket_ = -1;
  int errors_ = -1;  // of a run without a window
};

// Another copy of the program, as far as this one can tell: it holds the lock.
class OtherCopy {
 public:
  ~OtherCopy() { Stop(); }
  void Start() {
    int ends[2];
    if (process_ > 0 || pipe2(ends, O_CLOEXEC) != 0) return;
    process_ = fork();
    if (process_ == 0) {
      prctl(PR_SET_PDEATHSIG, SIGKILL);
      TakeInstanceLock();
      close(ends[0]);
      close(ends[1]);
      for (;;) pause();
    }
    close(ends[1]);
    char byte;
    if (read(ends[0], &byte, 1) != 0) perror("drive");  // closed as soon as the lock is held
    close(ends[0]);
  }
  void Stop() {
    if (process_ <= 0) return;
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
    process_ = 0;
  }

 private:
  pid_t process_ = 0;
};

void SetLocale(const std::string& name) {
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LC_CTYPE", "LANGUAGE"}) unsetenv(variable);
  setenv("LANG", (name == "C" ? name : name + ".UTF-8").c_str(), 1);
}

// An empty folder for the scenario's files, fresh settings beside it, and nothing of whoever runs it.
void MakeWorld() {
  const std::string top = TemporaryFolder();
  for (const char* folder : {"files", "home", "tmp", "run"}) MakeFolders(top + "/" + folder);
  const auto set = [](const char* name, const std::string& value) { setenv(name, value.c_str(), 1); };
  set("HOME", top + "/home");
  set("XDG_CONFIG_HOME", top + "/config");
  set("XDG_DATA_HOME", top + "/data");
  set("XDG_CACHE_HOME", top + "/cache");
  set("TMPDIR", top + "/tmp");
  set("XDG_RUNTIME_DIR", top + "/run");
  chmod((top + "/run").c_str(), 0700);
  set("LOGNAME", "me");
  set("TZ", "UTC");
  set("QT_QPA_PLATFORM", "offscreen");
  set("QT_QUICK_BACKEND", "software");
  if (getuid() == 0) set("QTWEBENGINE_DISABLE_SANDBOX", "1");
  const std::string sanitizers = "detect_leaks=0:exitcode=" + std::to_string(kFaultStatus);
  set("ASAN_OPTIONS", sanitizers);
  set("UBSAN_OPTIONS", "print_stacktrace=1:exitcode=" + std::to_string(kFaultStatus));
  SetLocale("en_US");
  SetClock({2026, 3, 7, 9, 5, 3});
  if (chdir((top + "/files").c_str()) != 0) throw ScenarioError("no folder to work in");
  WriteFile(SettingsFolder() + "/trusted", WorkFolder() + "\n");
}

class Scenario {
 public:
  void Run(std::vector<std::string> arguments) {
    const std::string command = arguments.front();
    const std::vector<std::string> rest(arguments.begin() + 1, arguments.end());
    const auto need = [&](size_t count) {
      if (rest.size() < count) throw ScenarioError("\"" + command + "\" takes more arguments");
    };
    if (command == "start") {
      program_.Start(rest);
    } else if (command == "kill") {
      program_.Kill();
    } else if (command == "terminate") {
      program_.Kill(SIGTERM);
    } else if (command == "serve") {
      need(1);
      server_.Start(RealName(rest[0]));
    } else if (command == "locale") {
      need(1);
      SetLocale(rest[0]);
    } else if (command == "another") {
      need(1);
      rest[0] == "on" ? other_.Start() : other_.Stop();
    } else if (command == "repeat") {
      need(2);
      const auto count = ToNumber(rest[0]);
      if (!count) throw ScenarioError("\"" + rest[0] + "\" is no number");
      for (long i = 0; i < *count && TheStage().error.empty(); ++i) Run({rest.begin() + 1, rest.end()});
    } else if (program_.IsRunning()) {
      program_.Run(arguments);
    } else {
      RunCommand(arguments);
    }
  }

 private:
  Program program_;
  OtherCopy other_;
  Server server_;
};

// The next line with its arguments; a last one "<<END" without quotes is replaced by the lines up to "END".
bool ReadCommand(std::istream& input, int& number, std::vector<std::string>& arguments) {
  std::string line;
  const auto readLine = [&] {
    if (!std::getline(input, line)) return false;
    ++number;
    if (line.ends_with('\r')) line.pop_back();
    return true;
  };
  while (readLine()) {
    if (Trim(line).empty() || line.starts_with('#')) continue;
    arguments = ParseLine(line);
    const bool quoted = TrimRight(line).ends_with('"');
    if (arguments.back().starts_with("<<") && arguments.back().size() > 2 && !quoted) {
      const std::string end = arguments.back().substr(2);
      std::vector<std::string> text;
      for (;;) {
        if (!readLine()) throw ScenarioError("the text has no end \"" + end + "\"");
        if (line == end) break;
        text.push_back(line);
      }
      arguments.back() = Join(text, "\n");
    }
    return true;
  }
  return false;
}

int RunScenario(std::istream& input) {
  int line = 0;
  std::string& error = TheStage().error;
  try {
    MakeWorld();
    Scenario scenario;
    for (std::vector<std::string> arguments; error.empty() && ReadCommand(input, line, arguments);) {
      try {
        scenario.Run(arguments);
      } catch (const ScenarioError& problem) {
        error = problem.what();
      }
      std::cout << std::exchange(TheStage().output, "") << std::flush;
    }
  } catch (const ScenarioError& problem) {
    error = problem.what();
  }
  if (error.empty()) return 0;
  std::cerr << "line " << line << ": " << error << "\n";
  return 1;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc > 1 && std::string_view(argv[1]) == kUnderTest) {
    const int status = RunUnderTest(argc, argv);
    std::fflush(nullptr);
    std::quick_exit(status);  // as the program ends: threads of the browser engine still use what exit would destroy
  }
  std::ios::sync_with_stdio(false);
  return RunScenario(std::cin);
}
