#include "outline/completion.h"

#include "base/encoding.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "outline/node_kinds.h"
#include "platform/files.h"

namespace {

struct KindRow {
  std::string_view suffix;
  bool (*fits)(const Node*);  // a node whose title is being typed
};
const KindRow kKinds[] = {
    {" (inout)", [](const Node* node) { return IsInOutNode(node); }},
    {" (out)", [](const Node* node) { return IsOutNode(node); }},
    {" (in)", [](const Node* node) { return IsInNode(node); }},
    {" ()", [](const Node*) { return true; }},
};

// The name of an entry that may complete there; nothing for one that may not.
std::optional<std::string_view> NameOf(std::string_view line, const CompletionQuery& query) {
  for (const KindRow& kind : kKinds) {
    const size_t end = line.find(kind.suffix);
    if (end == line.npos) continue;
    if (query.takesComment && query.node && !kind.fits(query.node)) return std::nullopt;
    return TrimLeft(line.substr(0, end));
  }
  return std::nullopt;
}

std::optional<std::string> OfferOf(std::string_view line, bool takesComment, bool textForComment = false) {
  const TextPair comment = SplitAt(line, " // ");
  if (!comment.found) return std::nullopt;
  const TextPair text = SplitAt(comment.after, " %% ");
  const std::string_view shownText = text.found || !textForComment ? text.after : comment.after;
  const std::string_view shownComment = text.found || !textForComment ? text.before : std::string_view();
  return std::string(StripQuotes(takesComment ? shownComment : shownText));
}

std::optional<std::string> FindEntry(const std::vector<std::string>& lines, const CompletionQuery& query,
                                     std::string_view word) {
  for (const std::string& line : lines) {
    if (!line.starts_with('\t') || line.starts_with("\t\t")) continue;
    const auto name = NameOf(line, query);
    if (!name || !name->starts_with(word)) continue;
    if (const auto offer = OfferOf(line, query.takesComment)) return offer;
  }
  return std::nullopt;
}

std::optional<std::string> FindShortened(const std::vector<std::string>& lines, const CompletionQuery& query,
                                         std::string_view word, bool textForComment) {
  for (const std::string& line : lines) {
    const size_t end = line.find(" ()");
    if (!line.starts_with('\t') || end == line.npos) continue;
    if (!TrimLeft(std::string_view(line).substr(0, end)).starts_with(word)) continue;
    if (const auto offer = OfferOf(line, query.takesComment, textForComment)) return offer;
  }
  return std::nullopt;
}

}  // namespace

std::optional<std::string> LookUpCompletion(const CompletionQuery& query) {
  const auto bytes = ReadFile(query.file);
  if (!bytes || query.expands) return std::nullopt;
  const std::vector<std::string> lines = Lines(TextFromFile(*bytes));
  const bool isDotted = query.word.starts_with("._");
  const std::string word = query.word.substr(isDotted);

  std::optional<std::string> offer = FindEntry(lines, query, word);
  if (!offer && Contains(word, " ")) {
    const std::string forms[] = {ReplaceAll(word, " ", ""), GetWordInitials(word), GetWordInitials(word, ".")};
    for (const std::string& form : forms) {
      if (!offer) offer = FindShortened(lines, query, form, &form == &forms[0]);
    }
  }
  if (offer && isDotted) offer->insert(0, ".");
  return offer;
}
