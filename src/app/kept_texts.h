// What somebody wrote in a text panel and saved nowhere is there again at the next start.
#pragma once

void KeepTexts(bool atEnd);  // and now and then, for the case of a crash
void BringBackTexts();
