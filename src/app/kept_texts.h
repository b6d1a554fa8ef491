// What somebody wrote in a text panel and saved nowhere is there again at the next start.
#pragma once

#include <string>

// Also now and then, for the case of a crash. Gives a line for each text that could not be kept.
std::string KeepTexts(bool atEnd);
void BringBackTexts();
