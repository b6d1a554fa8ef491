// What somebody wrote in a text panel and saved nowhere is there again at the next start.
#pragma once

void KeepTexts();
void BringBackTexts();
