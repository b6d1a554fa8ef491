// Tags within texts that people write: "<b>bold</b>" is one, "vector<int>" is not.
#pragma once

#include <string>
#include <string_view>

// The end of the tag that the "<" at this place begins, behind its ">"; npos when that is only a sign. A tag is a known
// element with attributes as they are written; without any it needs no end, as "<br>", or has its other half in the
// text: "ssh <address>" holds none.
enum class TagsIn {
  Text,
  Title,  // none that run or load anything: titles come from pages and mails, too
};
size_t FindTagEnd(std::string_view text, size_t at, TagsIn place = TagsIn::Text);

bool IsElementOfPages(std::string_view name);  // "section", and no shape of a drawing

// class="a" hidden: what can stand behind the name of a tag, and no words. "hidden" alone is a word, unless its place
// can hold none.
bool HoldsAttributes(std::string_view text, bool mayBeFlags = false);

struct EscapedSigns {
  bool amp = true, lt = true;
};
// "&" and "<" where they begin neither a character nor a tag.
std::string EscapeText(std::string_view text, TagsIn place = TagsIn::Text, EscapedSigns signs = {});
// For places that can hold none: a title, or a text, in which breaks and blocks begin a line.
std::string WithoutTags(std::string_view text, char lineBreak = ' ');
std::string EscapeTags(std::string_view text);  // so that it reads the same in a text where tags are allowed
