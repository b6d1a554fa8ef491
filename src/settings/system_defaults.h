// Values that nobody has set yet, as far as they depend on the machine, its user and the shipped files.
#pragma once

#include <string>

// After the settings were read: fills what is empty, drops files and skins that have gone.
void CompleteSettings();

std::string OwnHomePage();  // shipped with the program, in the interface language
void ResetSearchEngines();  // back to the built-in addresses; the others stay in their histories
