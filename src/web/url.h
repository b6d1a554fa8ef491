// Addresses and files as pages write them.
#pragma once

#include <string>
#include <string_view>

// The file or address as it is written in the page: "../style.css". Addresses stay themselves.
std::string RelativeLink(std::string_view page, std::string_view target);

// What a link means on a page, which is an address or a file. "../" above the host stays in it.
std::string ResolveUrl(std::string_view page, std::string_view link);

// Where the copy of a page lies below a folder: host and path, with "index.html" for a folder and the query as a part
// of the name. Empty for an address that would lead out of the folder.
std::string LocalCopyPath(std::string_view root, std::string_view url);

std::string EncodeQuery(std::string_view text);  // all but letters, digits and "-_.~&:"
