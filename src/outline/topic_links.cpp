#include "outline/topic_links.h"

#include <algorithm>
#include <functional>
#include <unordered_set>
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

bool HasLinks(const Node* row) { return Contains(row->title, ".html") || Contains(row->text, ".html"); }

}  // namespace

std::unordered_map<std::string, std::shared_ptr<KeepTopicLinks::Topics>> KeepTopicLinks::cut;

KeepTopicLinks::KeepTopicLinks(const Tree& tree) : tree_(tree) {
  if (DocumentOf(tree).pageStyle != PageStyle::HelpFromOutline) return;
  if (std::ranges::find(changing, &tree) != changing.end()) return;
  changing.push_back(&tree);
  book_ = BookOf(tree);
  const Regex pattern = LinksInto(book_);
  for (Node* row = tree.At(GetContentNodeRange(tree).first); row; row = row->Next()) rows_.emplace_back(row);
  for (Node* row = tree.Root(); row; row = row->Next()) {
    if (!HasLinks(row)) continue;
    const auto note = [&](size_t number) {
      if (const auto before = gone.find(number); before != gone.end()) {
        topics_->try_emplace(number, Row{nullptr, before->second});
      } else if (number < rows_.size()) {
        topics_->try_emplace(number, Row{rows_[number], LineOf(rows_[number])});
      }
      return std::string();
    };
    ChangeTopics(row->title, pattern, note);
    ChangeTopics(row->text, pattern, note);
    linking_.push_back({row, LineOf(row)});
  }
}

size_t KeepTopicLinks::NumberOf(size_t before, Topics& topics) {
  const auto found = topics.find(before);
  if (found == topics.end() && (before >= rows_.size() || !rows_[before])) return before;
  Row topic = found == topics.end() ? Row{rows_[before], {}} : found->second;
  for (Node* row = topic.row ? nullptr : tree_.Root(); row && !topic.row; row = row->Next()) {
    if (LineOf(row) == topic.line) topic.row = row;
  }
  const size_t first = GetContentNodeRange(tree_).first;
  if (topic.row && tree_.IndexOf(topic.row) >= first) return tree_.IndexOf(topic.row) - first;
  for (const auto& [number, line] : gone) {
    if (line == topic.line) return number;
  }
  const size_t number = std::max(gone.empty() ? 0 : gone.rbegin()->first + 1, kFirstGone);
  gone[number] = topic.line;
  return number;
}

std::vector<RenamedNode> KeepTopicLinks::LeadOn() {
  std::vector<RenamedNode> changed;
  if (book_.empty()) return changed;
  const std::string before = std::exchange(book_, ""), book = BookOf(tree_);
  const Regex pattern = LinksInto(before);
  std::erase(changing, &tree_);
  std::unordered_set<const Node*> stayed;
  for (const auto& [row, line] : linking_) row ? void(stayed.insert(row)) : void(cut[line] = topics_);
  for (Node* row = tree_.Root(); row; row = row->Next()) {
    if (!HasLinks(row)) continue;
    const auto pasted = stayed.contains(row) ? cut.end() : cut.find(LineOf(row));
    Topics& topics = pasted == cut.end() ? *topics_ : *pasted->second;
    const auto nameOf = [&](size_t number) -> std::string {
      const size_t is = NumberOf(number, topics);
      if (is == number && book == before) return {};
      return EncodeLink(std::string(book).append("_").append(std::to_string(is)).append(".html"));
    };
    const NodeLine line{ChangeTopics(row->title, pattern, nameOf), ChangeTopics(row->text, pattern, nameOf)};
    if (line.title != row->title || line.text != row->text) changed.push_back({row, line});
  }
  for (auto& [row, line] : changed) {  // once all are found by what they said
    const NodeLine now = std::exchange(line, {row->title, row->text});
    if (now.text != row->text) SetNodeText(row, now.text);
    if (now.title != row->title) SetNodeTitle(row, now.title);
  }
  return changed;
}
