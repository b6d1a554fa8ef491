// Addresses and files as pages write them.
#pragma once

#include <string>
#include <string_view>

// The file or address as it is written in the page: "../style.css". Addresses stay themselves.
std::string RelativeLink(std::string_view page, std::string_view target);
