// Addresses and files as pages write them.
#pragma once

#include <string>
#include <string_view>

// The way from a file to another one, "../style.css". Addresses stay themselves.
std::string RelativePath(std::string_view from, std::string_view target);
// The same as a page names it in an attribute, "../C%23.html": every link to a file is written by this function.
std::string RelativeLink(std::string_view page, std::string_view target);
std::string EncodeLink(std::string_view path);       // a place in a page, "a.html#top", stays one
std::string EncodeTypedLink(std::string_view link);  // encoded already, but for "C#.html" and "Why?.html"
// The whole link; the caption is markup.
std::string LinkTo(std::string_view page, std::string_view target, std::string_view caption);
std::string Anchor(std::string_view link, std::string_view caption);  // to a link as somebody wrote it

bool LeadsToFile(std::string_view link);    // unlike addresses, "mailto:" and "tel:"
size_t PlaceInPage(std::string_view link);  // where "#top" begins, else the end: "C#.html" is a name

// "http://host" or "http://host/" and what is there, with one slash between them.
std::string JoinUrl(std::string_view server, std::string_view place);

// What a link means on a page, which is an address or a file. "../" above the host stays in it.
std::string ResolveUrl(std::string_view page, std::string_view link);

// Where the copy of a page lies below a folder: host and path, with "index.html" for a folder and the query as a part
// of the name. Empty for an address that would lead out of the folder.
std::string LocalCopyPath(std::string_view root, std::string_view url);

std::string WithoutPassword(std::string_view url);  // for all that is stored: "http://me@host/"

std::string EncodeQuery(std::string_view text);  // all but letters, digits and "-_.~&:"
