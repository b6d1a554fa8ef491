// Settings, lists and keys on their way between the program and its settings folder.
#pragma once

#include <functional>
#include <string>
#include <vector>

std::string SettingsFile();  // its date tells when a run last ended in order

// Never fails: what can't be read has its default.
void LoadSettings();

// Writes everything, unless the program runs without its user. What another running copy saved since, and this one did
// not change, stays. Gives what went wrong, or empty.
std::string SaveSettings();
void SaveWindowGeometry();
void SaveSettingsForOthers();  // both, before another program starts that may outlive this one

// At the end of the program. Without saving, only the date of the settings file moves: a run that ended without it
// crashed.
void CloseSettings(bool save);
// Starts this program again, with the settings as they are now.
void OpenInOtherCopy(const std::vector<std::string>& arguments);

// Whoever shows or keeps a setting of its own applies it after a load and gives it back before a save; in the order of
// their registration.
void AfterLoadingSettings(std::function<void()> function);
void BeforeSavingSettings(std::function<void()> function);
