#pragma once

// What the program does by itself while it is open: back up, save every hour, log how long nobody worked.
void StartTimers();
void StopTimers();
