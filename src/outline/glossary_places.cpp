#include "outline/glossary_places.h"

#include <algorithm>

#include "base/text.h"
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

}  // namespace

Node* GlossaryPlace(const Node* file) {
  const auto index = ToNumber(NumberIn(GetNodeHeadText(file)));
  return index ? file->Owner().At(static_cast<size_t>(*index)) : nullptr;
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
  for (const Place& place : places_) {
    if (!place.file) continue;
    const std::string head = GetNodeHeadText(place.file);
    const std::string number = std::to_string(place.target ? tree_.IndexOf(place.target) : 0);
    const std::string_view old = NumberIn(head);
    if (old.empty() || old == number) continue;
    SetNodeHead(place.file, std::string(kOwnPlace) + number + head.substr(kOwnPlace.size() + old.size()));
  }
}
