// In a plain outline classes are items that are done and virtual nodes open ones, also those that hold others.
#pragma once

// Groups say what their tasks say, whatever was done with these: how much is done, and whether all is. Not where the
// user ticks everything himself.
void TickGroups();
