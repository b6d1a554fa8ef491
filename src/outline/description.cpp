#include "outline/description.h"

#include <algorithm>

#include "base/text.h"
#include "outline/node_text.h"
#include "settings/busy.h"

namespace {

std::string_view TrimLeftWide(std::string_view text) {
  for (;;) {
    text = TrimLeft(text);
    if (!text.starts_with(kWideBlank)) return text;
    text.remove_prefix(kWideBlank.size());
  }
}

std::string InOneLine(std::string_view text) {
  std::string line;
  for (std::string_view rest = TrimLeftWide(text); !rest.empty();) {
    const size_t end = std::min({rest.find_first_of(" \t\n"), rest.find(kWideBlank), rest.size()});
    if (!line.empty()) line += ' ';
    line += rest.substr(0, end);
    rest = TrimLeftWide(rest.substr(end));
  }
  return line;
}

}  // namespace

Description GetDocumentDescription(const Tree& tree, bool paragraph) {
  const std::string body = DecodeLineBreaks(BodyOfText(tree.Root()->text));
  std::string_view text = body;
  if (text.starts_with("File:")) text = SplitAt(text, "\n\n").after;
  // A line that only decorates is no title, but stays in what is generated.
  for (const std::string_view separator : {"----------", "////////", "/*******", "########"}) {
    if (text.starts_with(separator) && !Busy::With(Reason::Generating)) text = SplitAt(text, "\n").after;
  }
  text = TrimLeftWide(text);

  Description description;
  std::string& title = description.title;
  TextPair parts = SplitAt(text, "\n\n");
  if (paragraph && parts.found) {
    title = InOneLine(parts.before);
  } else {
    parts = SplitAt(text, "\n");
    title = paragraph ? Trim(parts.before) : parts.before;
  }
  description.rest = TrimLeftWide(parts.after);
  const size_t mark = title.rfind('!');
  if (title.starts_with("[[") && title.ends_with("]]") && mark != std::string::npos) title = title.substr(2, mark - 2);
  return description;
}
