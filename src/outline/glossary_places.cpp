#include "outline/glossary_places.h"

#include <algorithm>
#include <string>
#include <unordered_set>

#include "base/text.h"
#include "outline/label.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"

namespace {

constexpr std::string_view kOwnPlace = ".pat # ";

// "12" of ".pat # 12[4-7]".
std::string_view NumberIn(std::string_view head) {
  if (!head.starts_with(kOwnPlace)) return {};
  head.remove_prefix(kOwnPlace.size());
  return head.substr(0, std::min(head.find_first_not_of("0123456789"), head.size()));
}

using RowsByLine = std::unordered_map<std::string, std::vector<const Node*>>;
RowsByLine ReadLines(const Node* first, const Node* end) {
  RowsByLine rows;
  for (const Node* node = first; node != end; node = node->Next()) {
    rows[LowerCase(node->rec.name)].push_back(node);
    const std::string text = LowerCase(DecodeLineBreaks(GetNodeBodyText(node)));
    for (const std::string& line : Lines(text)) rows[line].push_back(node);
  }
  return rows;
}

}  // namespace

Node* GlossaryPlace(const Node* file) {
  const auto index = ToNumber(NumberIn(GetNodeHeadText(file)));
  return index ? file->Owner().At(static_cast<size_t>(*index)) : nullptr;
}

RowsOfGlossary::RowsOfGlossary(const Tree& tree) {
  const Node* glossary = tree.Root()->LastChild();
  if (!IsGlossaryNode(glossary)) return;
  RowsByLine lines;  // read when a row is gone
  for (const Node* term = glossary->FirstChild(); term; term = term->NextSibling()) {
    std::unordered_set<const Node*> named;
    std::vector<const Node*> lost;
    for (const Node* file = term->FirstChild(); file; file = file->NextSibling()) {
      const Node* row = GlossaryPlace(file);
      if (row && row->Parent()) {
        named.insert(rows_[file] = row);
      } else if (row) {
        lost.push_back(file);
      }
    }
    const std::string word = LowerCase(term->rec.name);
    for (const Node* file : lost) {
      if (lines.empty()) lines = ReadLines(tree.Root()->Next(), glossary);
      const std::string line = LowerCase(GetNodeBodyFirstLine(file));
      for (const Node* row : lines[Contains(line, word) ? line : word]) {
        if (!named.insert(row).second) continue;
        rows_[file] = row;
        break;
      }
    }
  }
}

const Node* RowsOfGlossary::Of(const Node* file) const {
  const auto found = rows_.find(file);
  return found == rows_.end() ? nullptr : found->second;
}

KeepGlossaryPlaces::KeepGlossaryPlaces(Tree& tree) : tree_(tree) {
  const Node* glossary = tree.Root()->LastChild();
  if (!IsGlossaryNode(glossary)) return;
  for (Node* node = glossary->FirstChild(); node; node = node->Next()) {
    Node* target = node->rec.name == "_file" ? GlossaryPlace(node) : nullptr;
    if (target) places_.push_back({node, target});
  }
}

KeepGlossaryPlaces::~KeepGlossaryPlaces() {
  const KeptElsewhere kept;  // the old numbers are of no use to anybody
  for (const Place& place : places_) {
    if (!place.file) continue;
    const std::string head = GetNodeHeadText(place.file);
    const std::string number = std::to_string(place.target ? tree_.IndexOf(place.target) : 0);
    const std::string_view old = NumberIn(head);
    if (old.empty() || old == number) continue;
    SetNodeHead(place.file, std::string(kOwnPlace) + number + head.substr(kOwnPlace.size() + old.size()));
  }
}
