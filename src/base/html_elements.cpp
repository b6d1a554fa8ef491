#include "base/html_elements.h"

#include <string>
#include <unordered_map>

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

using TraitsByName = std::unordered_map<std::string, unsigned>;
TraitsByName ReadElements() {
  TraitsByName elements;
  for (const ElementRow& row : kElements) {
    for (const std::string& name : Split(row.names, " ")) elements.emplace(name, row.traits);
  }
  return elements;
}

}  // namespace

bool IsHtmlElement(std::string_view name, unsigned traits) {
  static const TraitsByName elements = ReadElements();  // asked for each row of a text
  const auto found = elements.find(LowerCase(name));
  return found != elements.end() && (traits == Any || (found->second & traits));
}
