// The disc in the user's drive.
#pragma once

#include <string>

std::string FindOpticalDisc();  // the folder that shows its files; empty without one
