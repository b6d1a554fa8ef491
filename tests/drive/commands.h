// The commands of a scenario. The driver runs them itself while no program is running, the program under test does
// while it is.
#pragma once

#include <string>
#include <vector>

#include "message.h"
#include "platform/toolkit.h"

struct Stage {
  bool inProgram = false;    // this process is the program under test
  std::string output;        // what was printed since the last reply
  std::string error;         // why the scenario has to stop
  std::string clipboard;     // while no program runs
  TextOrigins origins = {};  // of that
  std::string page;          // the same
  std::string ended;         // how the last run without a window did, and what it wrote to its standard error
};
Stage& TheStage();

// Runs one command. A mistake ends up in the error of the stage; after one nothing runs any more.
void RunCommand(const std::vector<std::string>& arguments);

struct MenuItem;
const MenuItem& PreparedItem(const std::string& name);  // as it stands when its menu opens

void Print(const std::vector<std::string>& arguments);

// What outlives a program and goes from one process to the other: clock, answers, messages, clipboard and the like.
Message PackState();
void UnpackState(const Message& state);
