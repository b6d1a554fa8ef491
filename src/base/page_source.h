// Pages and mails between their bytes and our text.
#pragma once

#include <string>
#include <string_view>

// A page with the character set that its bytes are in.
struct PageSource {
  std::string text, charset;
};
// The hint is what the server said of it.
PageSource DecodePage(std::string_view bytes, std::string_view hint = {});
std::string TextOfPage(std::string_view bytes, std::string_view hint = {});  // with our line breaks
// False when the text doesn't fit into its character set.
bool EncodePageSource(const PageSource& page, std::string& bytes);
