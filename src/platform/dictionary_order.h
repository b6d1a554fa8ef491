// How words are ordered where a person looks for them.
#pragma once

#include <string>
#include <vector>

// The place of each text among them in a dictionary of the user's language, the same for equal ones. "Äpfel" stands
// beside "apple": capitals and accents count only between words that are otherwise the same.
std::vector<long> DictionaryPlaces(const std::vector<std::string>& texts);
