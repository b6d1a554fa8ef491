// The end of the program: what is asked, and what is kept.
#pragma once

#include <string>

// Asks about what isn't saved, and keeps it. False: the window stays, as the user or a running command wants it, or for
// another document, which is open then.
bool PrepareToClose();
void CleanUp();   // once it has closed
void KeepWork();  // asks nothing: the program may be ended at any moment

// What somebody wrote in a text panel and saved nowhere is there again at the next start.
// Also now and then, for the case of a crash. Gives a line for each text that could not be kept.
std::string KeepTexts(bool atEnd);
void BringBackTexts();
