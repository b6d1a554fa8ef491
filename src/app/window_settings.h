#pragma once

// The window takes its place, colours and panels from the settings, and gives them back before each save, with what is
// open in it.
void ConnectSettings();
