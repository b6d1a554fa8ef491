#include "base/html_elements.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>
#include <vector>

#include "base/text.h"

namespace {

using namespace HtmlTrait;

struct ElementRow {
  unsigned traits;
  std::string_view names;
};
constexpr ElementRow kElements[] = {
    {Any, "blink frameset head html map marquee nobr noscript title"},
    {Empty, "area basefont"},
    {Empty | Inline, "img input"},
    {Empty | Active, "embed frame link meta"},
    {Empty | Word, "param source track"},
    {Empty | Name, "col"},
    {Empty | Inline | Alone, "br"},
    {Empty | Block | Alone, "hr"},
    {Empty | Active | Word, "base"},
    {Empty | Inline | Alone | Name, "wbr"},
    {Inline,
     "a abbr acronym b big cite code del dfn em font i ins kbd label s samp select small span strike strong sub sup tt "
     "u var"},
    {Inline | Verbatim, "textarea"},
    {Inline | Word, "button data mark meter output progress q ruby time"},
    {Inline | Name, "bdi bdo rp rt"},
    {Block, "blockquote body caption center div dl h1 h2 h3 h4 h5 h6 ol table ul"},
    {Block | OpenEnd, "option"},
    {Block | Verbatim, "pre"},
    {Block | Active, "form"},
    {Block | Word, "address aside details figure footer header legend summary"},
    {Block | Name, "fieldset figcaption"},
    {Block | OpenEnd | Alone, "dt li p tbody tr"},
    {Block | Heading | Name, "article main nav section"},
    {Block | OpenEnd | Alone | Name, "dd tfoot thead"},
    {OpenEnd | Alone, "td th"},
    {Active, "applet script style"},
    {Active | Word, "object"},
    {Active | Name, "iframe"},
    {Word, "audio canvas dialog dir math menu picture svg video"},
    {Word | Shape, "circle ellipse g line path polygon polyline rect text use"},
    {Name, "colgroup datalist noframes optgroup"},
};

// By their first letter, since most rows of a text are asked whether they are one.
using Elements = std::array<std::vector<std::pair<std::string, unsigned>>, 26>;
Elements ReadElements() {
  Elements elements;
  for (const ElementRow& row : kElements) {
    for (const std::string& name : Split(row.names, " ")) {
      elements[static_cast<size_t>(name[0] - 'a')].emplace_back(name, row.traits);
    }
  }
  return elements;
}

}  // namespace

bool IsHtmlElement(std::string_view name, unsigned traits) {
  static const Elements elements = ReadElements();
  const size_t letter = name.empty() ? 26 : static_cast<size_t>((name[0] | 0x20) - 'a');
  return letter < 26 && std::ranges::any_of(elements[letter], [&](const auto& each) {
           return EqualsNoCase(name, each.first) && (traits == Any || (each.second & traits));
         });
}
