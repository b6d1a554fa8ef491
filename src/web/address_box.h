// The box above the panels: an address, a file or words to search for.
#pragma once

#include <string>
#include <string_view>

class ComboBox;

ComboBox& AddressBox();
void HintAddress(std::string_view hint);  // the title of the page, if wanted
void ConnectAddressBox();
void ListVisits();  // in the list that drops down

// What is typed there. A text with a blank before it means the other of the two: "www.a.jp" is searched for then.
enum class Lookup { AddressOrQuery, Query, Word };  // Word: in a dictionary, in the third browser
void BrowseOrSearch(std::string_view typed, Lookup lookup = Lookup::AddressOrQuery);

bool LooksLikeAddress(std::string_view text);  // of a host, without its scheme

// Where an engine answers a query. Its template has a bar in the query's place, or ends there.
std::string SearchAddress(std::string_view engine, std::string_view query, std::string_view encodedToo = "%#+");
