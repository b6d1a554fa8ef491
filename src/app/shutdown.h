// The end of the program: what is asked, and what is kept.
#pragma once

bool MayClose();  // false: the user or a running command wants the window to stay
void CleanUp();   // once it has closed
void KeepWork();  // asks nothing: the program may be ended at any moment
