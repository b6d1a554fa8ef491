#pragma once

// Loads the settings and gives the window its place; whenever they are saved, they take it from the window.
// Once the window exists, before it is shown.
void ConnectSettings();
