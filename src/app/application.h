// The whole program as one function; main calls it, and so does the scenario driver in its child process.
#pragma once

#include <functional>

// Reads the command line, starts the toolkit, builds the main window with everything in it, loads the settings, opens
// the documents and runs the event loop until the window has closed. Gives the status of the process. A command line
// that names work without a window (a batch run) returns without having run the loop. Without a screen everything else
// ends with one clear line and status 1, unless a script answers the dialogs (Script().on).
int RunApplication(int argc, char** argv);

// Called once, when the window is ready for its user, just before the event loop runs. Set by the scenario driver,
// which then gives its commands from the loop (ui::Post).
void WhenStarted(std::function<void()> function);
