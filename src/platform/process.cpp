#include "platform/process.h"

#include <fcntl.h>
#include <glib.h>
#include <poll.h>
#include <pwd.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <thread>

#include "base/command_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/toolkit.h"

namespace {

class Pipe {
 public:
  Pipe() {
    if (pipe2(ends_, O_CLOEXEC) != 0) ends_[0] = ends_[1] = -1;
  }
  ~Pipe() {
    Close(0);
    Close(1);
  }
  Pipe(const Pipe&) = delete;
  Pipe& operator=(const Pipe&) = delete;
  int Read() const { return ends_[0]; }
  int Write() const { return ends_[1]; }
  void Close(int end) {
    if (ends_[end] >= 0) close(ends_[end]);
    ends_[end] = -1;
  }

 private:
  int ends_[2];
};

// Starts the program in a process group of its own, so that stopping it reaches what it started. 0: not started, and
// errno says why.
pid_t Spawn(const std::vector<std::string>& arguments, const std::string& folder, int input, int output, int errors) {
  if (arguments.empty() || arguments[0].empty()) return errno = ENOENT, 0;
  std::vector<char*> pointers;
  for (const std::string& argument : arguments) pointers.push_back(const_cast<char*>(argument.c_str()));
  pointers.push_back(nullptr);

  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
  const auto connect = [&](int descriptor, int stream, int mode) {
    if (descriptor >= 0) {
      posix_spawn_file_actions_adddup2(&actions, descriptor, stream);
    } else {
      posix_spawn_file_actions_addopen(&actions, stream, "/dev/null", mode, 0);
    }
  };
  connect(input, 0, O_RDONLY);
  connect(output, 1, O_WRONLY);
  connect(errors, 2, O_WRONLY);
  posix_spawn_file_actions_addclosefrom_np(&actions, 3);  // a library may wait for the end of its own pipe

  sigset_t none, usual;
  sigemptyset(&none);
  sigemptyset(&usual);
  sigaddset(&usual, SIGPIPE);
  posix_spawnattr_setsigmask(&attributes, &none);
  posix_spawnattr_setsigdefault(&attributes, &usual);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETPGROUP);
  pid_t process = 0;
  const int error = posix_spawnp(&process, pointers[0], &actions, &attributes, pointers.data(), environ);
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&actions);
  if (error != 0) return errno = error, 0;
  return process;
}

// Its end is noticed in any case, so that no dead process stays in the system's list.
void WhenEnded(pid_t process, std::function<void(int status, bool atOnce)> function) {
  std::thread([process, function = std::move(function)] {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point start = Clock::now();
    int status = 0;
    waitpid(process, &status, 0);
    function(status, Clock::now() - start < std::chrono::seconds(10));
  }).detach();
}

constexpr size_t kMostAwaited = 32;
std::atomic<pid_t> awaited[kMostAwaited];

class Awaited {
 public:
  explicit Awaited(pid_t process) {
    for (std::atomic<pid_t>& place : awaited) {
      pid_t none = 0;
      if (!place.compare_exchange_strong(none, process)) continue;
      place_ = &place;
      return;
    }
  }
  ~Awaited() {
    if (place_) *place_ = 0;
  }
  Awaited(const Awaited&) = delete;

 private:
  std::atomic<pid_t>* place_ = nullptr;
};

bool NoteOnly(std::vector<std::string> arguments) {
  if (!Started().noteOnly) return false;
  Started().list.push_back(std::move(arguments));
  return true;
}

}  // namespace

void PrepareProcess() {
  // Started by a service, there may be no HOME; the list of users knows it.
  const char* home = getenv("HOME");
  const passwd* user = home && *home == '/' ? nullptr : getpwuid(getuid());
  if (user && user->pw_dir && *user->pw_dir == '/') setenv("HOME", user->pw_dir, 1);
  // Trees are walked by recursion, and an outline can be tens of thousands of levels deep.
  constexpr rlim_t kStack = 120 << 20;
  rlimit stack;
  if (getrlimit(RLIMIT_STACK, &stack) != 0 || stack.rlim_cur >= kStack) return;
  stack.rlim_cur = std::min(stack.rlim_max, kStack);
  setrlimit(RLIMIT_STACK, &stack);
}

void PassSignalOn(int number) {
  for (const std::atomic<pid_t>& process : awaited) {
    if (process != 0) kill(-process, number);
  }
}

void PassSignalsOn() {
  for (const int number : {SIGINT, SIGTERM, SIGHUP}) {
    const auto before = std::signal(number, [](int signal) {
      PassSignalOn(signal);
      std::signal(signal, SIG_DFL);
      std::raise(signal);
    });
    if (before == SIG_IGN) std::signal(number, SIG_IGN);  // started by nohup
  }
}

ProcessResult RunProcess(const ProcessRun& run) {
  using Clock = std::chrono::steady_clock;
  ProcessResult result;
  signal(SIGPIPE, SIG_IGN);  // a program that does not read its input must not end ours
  Pipe input, output, errors;
  const pid_t process = Spawn(run.arguments, run.folder, input.Read(), output.Write(), errors.Write());
  if (process == 0) return result;
  const Awaited isAwaited(process);
  result.started = true;
  input.Close(0);
  output.Close(1);
  errors.Close(1);
  for (const int end : {input.Write(), output.Read(), errors.Read()}) fcntl(end, F_SETFL, O_NONBLOCK);

  char buffer[65536];
  // True when something was read. A program that was stopped may still write, but for nobody.
  const auto read = [&](Pipe& pipe, std::string& text) {
    const ssize_t count = ::read(pipe.Read(), buffer, sizeof buffer);
    if (count > 0 && !result.stopped) text.append(buffer, static_cast<size_t>(count));
    if (result.output.size() + result.errors.size() > kMostOutput) result.printedTooMuch = true;
    if (count == 0 || (count < 0 && errno != EAGAIN && errno != EINTR)) pipe.Close(0);
    return count > 0;
  };
  std::string_view toWrite = run.input;
  Clock::time_point patience;
  int status = 0;
  bool ended = false;
  for (int pause = 1; !ended; pause = std::min(pause * 2, 20)) {
    if (toWrite.empty()) input.Close(1);
    pollfd waiting[] = {{output.Read(), POLLIN, 0}, {errors.Read(), POLLIN, 0}, {input.Write(), POLLOUT, 0}};
    poll(waiting, 3, pause);
    if (waiting[0].revents && read(output, result.output)) pause = 1;
    if (waiting[1].revents && read(errors, result.errors)) pause = 1;
    if (waiting[2].revents) {
      const ssize_t count = write(input.Write(), toWrite.data(), toWrite.size());
      if (count > 0) {
        toWrite.remove_prefix(static_cast<size_t>(count));
        pause = 1;
      } else if (errno != EAGAIN && errno != EINTR) {
        toWrite = {};
      }
    }
    if (!result.stopped && (result.printedTooMuch || (run.shouldStop && run.shouldStop()))) {
      result.stopped = true;
      patience = Clock::now() + std::chrono::seconds(2);
      kill(-process, SIGTERM);
    } else if (result.stopped && Clock::now() > patience) {
      kill(-process, SIGKILL);
    }
    ended = waitpid(process, &status, WNOHANG) == process;
  }
  // What is still in the pipes; a child of the program may keep them open for longer than we care, and fill them.
  for (Pipe* pipe : {&output, &errors}) {
    std::string& text = pipe == &output ? result.output : result.errors;
    while (!result.stopped && pipe->Read() >= 0 && read(*pipe, text)) result.stopped = result.printedTooMuch;
  }
  if (result.stopped) kill(-process, SIGKILL);
  if (result.printedTooMuch) result.output = result.errors = {};
  result.status = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
  return result;
}

bool StartProgram(const std::vector<std::string>& arguments, const std::string& folder) {
  if (NoteOnly(arguments)) return true;
  const pid_t process = Spawn(arguments, folder, -1, -1, -1);
  if (process == 0) return false;
  WhenEnded(process, [](int, bool) {});
  return true;
}

bool StartAnotherCopy(const std::vector<std::string>& arguments) {
  std::vector<std::string> line = arguments;
  line.insert(line.begin(), Started().noteOnly ? "qz" : ProgramPath());
  if (NoteOnly(line)) return true;
  const bool isWindow = arguments.empty() || arguments.front() != "/S";
  const std::string what = isWindow ? Say("新しい画面を開けません", "No new window can open")
                                    : Say(arguments.back() + " のｿｰｽをすべては生成できませんでした",
                                          "The source of " + arguments.back() + " couldn't be written whole");
  const auto complain = [what](const std::string& why) {
    ShowWarning(WithoutControls(what) + "\n" + std::string(TrimRight(why)));
  };
  // What it says goes to a file in memory: it may live longer than whoever would read a pipe.
  const int errors = memfd_create("errors", MFD_CLOEXEC);
  const pid_t process = Spawn(line, {}, -1, -1, errors);
  if (process == 0) {
    complain(line[0] + ": " + std::strerror(errno));
    close(errors);
    return false;
  }
  WhenEnded(process, [complain, errors](int status, bool atOnce) {
    std::string said(2000, '\0');
    said.resize(static_cast<size_t>(std::max<ssize_t>(pread(errors, said.data(), said.size(), 0), 0)));
    close(errors);
    if (WIFSIGNALED(status)) said += strsignal(WTERMSIG(status));
    if (status != 0 && (WIFEXITED(status) || atOnce)) ui::Post([=] { complain(said); });
  });
  return true;
}

bool OpenWithDesktop(const std::string& fileOrUrl) {
  if (NoteOnly({fileOrUrl})) return true;
  const auto complain = [fileOrUrl] {
    ShowMessageLang(fileOrUrl + " を開けませんでした", fileOrUrl + " could not be opened");
  };
  // A name that begins with a dash would be read as an option.
  const std::string name = fileOrUrl.starts_with('-') ? "./" + fileOrUrl : fileOrUrl;
  const pid_t process = Spawn({"xdg-open", name}, {}, -1, -1, -1);
  if (process == 0) return complain(), false;
  // It may last as long as the program that it found, whose end is no news.
  WhenEnded(process, [complain](int status, bool atOnce) {
    if (atOnce && WIFEXITED(status) && WEXITSTATUS(status) != 0) ui::Post(complain);
  });
  return true;
}

bool DesktopOpens(const std::string& type) {
  if (type.empty() || type == "application/octet-stream") return false;
  return Started().noteOnly || !Trim(RunProcess({.arguments = {"xdg-mime", "query", "default", type}}).output).empty();
}

std::optional<std::string> FindProgram(std::string_view name) {
  const std::unique_ptr<char, decltype(&g_free)> path(g_find_program_in_path(std::string(name).c_str()), g_free);
  return path ? std::optional(path.get()) : std::nullopt;
}

// Desktops know an entry of theirs by its first words, too.
bool IsProgramText(const std::string& name, std::string_view text) {
  constexpr std::string_view kPrograms =
      " .appimage .bat .cmd .com .desktop .exe .hta .jar .jnlp .jse .kdelnk .lnk .msi .msp .pif .reg .run .scr .url"
      " .vbe .vbs .wsf .wsh ";
  constexpr size_t kStart = 100;
  return HasWord(kPrograms, LowerCase(ExtensionOf(name))) || Contains(text.substr(0, kStart), "Desktop Entry]");
}

// On the disks of other systems every file may be run. What is written for those is run without that right.
bool IsProgram(const std::string& file) {
  const std::string start = ReadPiece(file, 0, 100);
  const bool isForSystem = start.starts_with("#!") || start.substr(0, 4).ends_with("ELF");
  return IsProgramText(file, start) || start.starts_with("MZ") || (isForSystem && FindProgram(file));
}

StartedPrograms& Started() {
  static StartedPrograms programs;
  return programs;
}

std::vector<std::string> SplitDesktopCommand(const std::string& command) {
  char** words = nullptr;
  if (!g_shell_parse_argv(command.c_str(), nullptr, &words, nullptr)) return SplitCommand(command);
  std::vector<std::string> arguments;
  for (char** word = words; *word; ++word) arguments.emplace_back(*word);
  g_strfreev(words);
  return arguments;
}
