#include "outline/topic_links.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/document.h"
#include "outline/node_files.h"
#include "outline/node_setters.h"
#include "outline/title.h"

namespace {

std::vector<const Tree*> changing;
std::map<size_t, std::string> gone;  // topics by the numbers that links to them have meanwhile
constexpr size_t kFirstGone = 1'000'000;

std::string BookOf(const Tree& tree) { return std::string(BaseNameOf(DocumentOf(tree).fileName)); }
std::string LineOf(const Node* row) { return row->title + row->text; }

Regex LinksInto(std::string_view book) {
  const std::string names = Join({Regex::Escape(book), Regex::Escape(EncodeLink(book))}, "|");
  return Regex(Join({"[!\"'=/](", names, ")_[0-9]+\\.html"}, ""));
}

// The text with the names that the function gives for the topics that it links to.
std::string ChangeTopics(std::string text, const Regex& pattern, const std::function<std::string(size_t)>& nameOf) {
  for (RegexMatch match = pattern.Find(text); match; match = pattern.Find(text, match.End())) {
    const size_t number = text.rfind('_', match.End()) + 1;
    const std::string name = nameOf(std::stoul(text.substr(number, 9)));
    if (name.empty()) continue;
    text.replace(match.start + 1, match.length - 1, name);
    match.length = name.size() + 1;
  }
  return text;
}

}  // namespace

KeepTopicLinks::KeepTopicLinks(const Tree& tree) : tree_(tree) {
  if (DocumentOf(tree).pageStyle != PageStyle::HelpFromOutline) return;
  if (std::ranges::find(changing, &tree) != changing.end()) return;
  changing.push_back(&tree);
  book_ = BookOf(tree);
  const Regex pattern = LinksInto(book_);
  const size_t first = GetContentNodeRange(tree).first;
  for (Node* row = tree.Root(); row; row = row->Next()) {
    LinkingRow links{row, {}};
    const auto note = [&](size_t number) {
      Node* const topic = tree.At(first + number);
      const auto before = gone.find(number);
      if (before != gone.end()) {
        links.topics.try_emplace(number, Topic{nullptr, before->second});
      } else if (topic) {
        links.topics.try_emplace(number, Topic{topic, LineOf(topic)});
      }
      last_ = std::max(last_, number);
      return std::string();
    };
    if (!Contains(row->title, ".html") && !Contains(row->text, ".html")) continue;
    ChangeTopics(row->title, pattern, note);
    ChangeTopics(row->text, pattern, note);
    if (!links.topics.empty()) links_.push_back(std::move(links));
  }
}

std::vector<RenamedNode> KeepTopicLinks::LeadOn() {
  std::vector<RenamedNode> changed;
  if (book_.empty()) return changed;
  const std::string before = std::exchange(book_, "");
  const Regex pattern = LinksInto(before);
  std::erase(changing, &tree_);
  const size_t first = GetContentNodeRange(tree_).first;
  const std::string book = BookOf(tree_);
  const auto numberOf = [&](size_t number, Topic& topic) {
    for (Node* row = topic.row ? nullptr : tree_.Root(); row && !topic.row; row = row->Next()) {
      if (LineOf(row) == topic.line) topic.row = row;
    }
    if (topic.row) return tree_.IndexOf(topic.row) - first;
    if (gone.contains(number)) return number;
    for (const auto& [other, line] : gone) {
      if (line == topic.line) return other;
    }
    last_ = std::max(last_ + 1, kFirstGone);
    gone[last_] = topic.line;
    return last_;
  };
  for (auto& [row, topics] : links_) {
    if (!row) continue;
    const auto nameOf = [&](size_t number) -> std::string {
      const auto topic = topics.find(number);
      const size_t is = topic == topics.end() ? number : numberOf(number, topic->second);
      return is == number && book == before
                 ? ""
                 : EncodeLink(std::string(book).append("_").append(std::to_string(is)).append(".html"));
    };
    const NodeLine line{row->title, row->text};
    const std::string title = ChangeTopics(row->title, pattern, nameOf),
                      text = ChangeTopics(row->text, pattern, nameOf);
    if (text != row->text) SetNodeText(row, text);
    if (title != row->title) SetNodeTitle(row, title);
    if (text != line.text || title != line.title) changed.push_back({row, line});
  }
  return changed;
}
