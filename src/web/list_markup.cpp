#include "web/list_markup.h"

#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "settings/option.h"

namespace {

struct Mark {
  std::string_view start;
  int depth;
  bool numbered;
};
constexpr Mark kMarks[] = {
    {"--- ", 3, false}, {"-- ", 2, false}, {"- ", 1, false}, {"+++ ", 3, true}, {"++ ", 2, true}, {"+ ", 1, true},
};

// An address behind "!" belongs to a link of another form; it and what follows stay as they are. So does one in a tag,
// or as the text of a link.
std::string LinksInLine(std::string_view line) {
  static const Regex kAddress(R"(https?://[0-9a-zA-Z_:!#$%=&\-\^`\\|@~\[{\]};+*,.?\/()']+)");
  std::string result;
  size_t from = 0;
  for (size_t at = 0; const RegexMatch match = kAddress.Find(line, at);) {
    if (match.start > 0 && line[match.start - 1] == '!') break;
    const std::string_view url = WithoutSentence(match.In(line));
    at = match.start + url.size();
    const bool isInTag = match.start > 0 && Contains("\"'=", line.substr(match.start - 1, 1));
    if (isInTag || line.substr(at).starts_with("</a>")) continue;
    result.append(line.substr(from, match.start - from)).append(Anchor(url, url));
    from = at;
  }
  return result.append(line.substr(from));
}

}  // namespace

std::string_view WithoutSentence(std::string_view address) {
  for (;;) {
    const bool closesOther =
        address.ends_with(')') && std::ranges::count(address, ')') > std::ranges::count(address, '(');
    if (!closesOther && !Contains(".,;:!?", address.substr(address.size() - 1))) return address;
    address.remove_suffix(1);
  }
}

ListLine ConvertListMarkupLine(const Node* node, std::string_view line, int openDepth) {
  const bool links = option::ReplaceURLToLinkForHtml && DocumentOf(node).pageStyle == PageStyle::Html;
  const std::string text = links ? LinksInLine(line) : std::string(line);
  if (Trim(text).empty()) return {};
  if (!IsNativeNode(node)) {
    for (const Mark& mark : kMarks) {
      if (text.starts_with(mark.start)) {
        return {std::string(TrimLeft(std::string_view(text).substr(mark.start.size()))), mark.depth, mark.numbered};
      }
    }
    if (text.starts_with("---- ")) return {"<hr>" + std::string(Trim(std::string_view(text).substr(5)))};
    const size_t run = text.find_first_not_of(text.front());
    if ((text.front() == '-' || text.front() == '+') && run != text.npos && text[run] == ' ') return {text};
    for (const std::string dot : {"・", "･"}) {
      if (text.starts_with(dot) && !text.starts_with(dot + dot)) {
        return {std::string(TrimLeft(std::string_view(text).substr(dot.size()))), 1};
      }
    }
  }
  if (text == "</div>" && openDepth > 0) return {text};
  return {.text = text, .depth = openDepth, .plain = true};
}
