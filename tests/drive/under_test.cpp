#include "under_test.h"

#include <fcntl.h>
#include <unistd.h>

#include <thread>
#include <utility>

#include "app/application.h"
#include "commands.h"
#include "line.h"
#include "message.h"
#include "platform/dialogs.h"
#include "platform/process.h"
#include "platform/worker.h"
#include "program.h"

namespace {

void Reply(const char* state) {
  Message reply = {state, std::exchange(TheStage().output, ""), TheStage().error};
  const Message packed = PackState();
  reply.insert(reply.end(), packed.begin(), packed.end());
  Send(kSocket, reply);
}

// A command has ended when events, workers and pages are idle, and stay so.
void FinishCommand() {
  for (int calm = 0; calm < 3 && !IsQuitting();) {
    ProcessEvents();
    calm = WorkerRun::AllIdle() ? calm + 1 : 0;
    if (calm == 0) usleep(500);
  }
  NoteFocus();
  if (!IsQuitting()) Reply(kRunning);  // else the end of the program is the answer
}

void ListenToDriver() {
  while (const auto request = Receive(kSocket)) {
    ui::Post([command = *request] {
      RunCommand(command);
      FinishCommand();
    });
  }
  _exit(0);
}

void RunGiven(const std::string& line) {
  try {
    RunCommand(ParseLine(line));
  } catch (const ScenarioError& problem) {
    TheStage().error = problem.what();
  }
}

}  // namespace

int RunUnderTest(int argc, char** argv) {
  fcntl(kSocket, F_SETFD, FD_CLOEXEC);
  WorkFolder();
  const auto state = Receive(kSocket);
  if (!state) return 1;
  TheStage().inProgram = true;
  UnpackState(*state);
  Script().on = true;
  Script().run = RunGiven;
  Started().noteOnly = true;
  WhenStarted([] {
    ui::Post(FinishCommand);
    std::thread(ListenToDriver).detach();
  });
  argv[1] = argv[0];
  const int status = RunApplication(argc - 1, argv + 1);
  Reply(kEnded);
  return status;
}
