// How words are compared where a person looks for them.
#pragma once

#include <string>
#include <string_view>

// "Äpfel" stands beside "apple": capitals and accents count only between words that are otherwise the same.
std::string DictionaryForm(std::string_view text);
