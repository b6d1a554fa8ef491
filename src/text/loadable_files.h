// What a script can take in when it runs: whoever allows the script allows that, too.
#pragma once

#include <functional>
#include <string>

// A text that changes with any of these files: those that programs load, beside the script and below its folder, and
// others that it names where it loads something. What this program wrote itself is left out.
std::string LoadableFiles(const std::string& script);

// Such files that a program writes while it runs count as written by this one: whoever let it run isn't asked again
// because of them.
void NoteWhatChanges(const std::string& folder, const std::string& script, const std::function<void()>& run);
