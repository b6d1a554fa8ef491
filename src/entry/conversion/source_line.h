// Whether a typed text is a line of source, which the node input dialog converts, or a node's text already.
#pragma once

#include <string_view>

bool ReadsAsSource(std::string_view text, int language);
