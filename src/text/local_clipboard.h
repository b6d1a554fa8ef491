// A second clipboard that only the program's text panels share. It outlives a run.
#pragma once

#include <string>

std::string& LocalClipboard();
