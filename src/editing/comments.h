// What is commented out stands in notes, which no source holds.
#pragma once

#include <string>

std::string CommentedOutToday();  // the text of such a note
