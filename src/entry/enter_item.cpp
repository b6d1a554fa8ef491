#include "entry/enter_item.h"

#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "entry/conversion/convert_line.h"
#include "entry/conversion/source_line.h"
#include "entry/node_titles.h"
#include "entry/typed_calls.h"
#include "entry/typed_item.h"
#include "outline/node_language.h"
#include "outline/node_tests.h"
#include "outline/node_text.h"
#include "outline/title.h"

namespace {

// The child that was made of a parameter's name gets its type, its value and its signs.
void DescribeParameter(Node* function, const HistoryEntry& parameter, int language) {
  const ConvertedLine declaration = ConvertLine(parameter.text, parameter.state, {.language = language});
  const NodeLine line = SplitNodeLine(declaration.text);
  for (Node* child = function->FirstChild(); child; child = child->NextSibling()) {
    const std::string_view name =
        std::string_view(child->rec.name)
            .substr(std::min(child->rec.name.find_first_not_of("*&"), child->rec.name.size()));
    if (name != line.title || !child->text.empty()) continue;
    child->text = line.text;
    SetNodeTitle(child, line.title + std::string(NodeKindSuffixes[child->rec.kind]) +
                            GetItemDlgSignSuffix(declaration.state.signs | child->rec.signs));
    return;
  }
}

bool IsStatement(const TypedItem& item, const NodeLine& line, int language) {
  if (line.text == "enum" || line.text == "struct" || line.text == "union") return false;
  return item.directiveLine || IsKeyword(line.title, language) ||
         (language == kSpecC && (line.title.starts_with("interrupt ") || line.title.starts_with("trap ")));
}

}  // namespace

Node* EnterItem(Place place, Node* anchor, const EnteredItem& entered) {
  const int language = GetNodeLanguage(anchor, place == Place::LastChild || place == Place::FirstChild);
  ItemChoice choice = entered.choice;
  const TypedItem item = NormalizeTypedItemText(entered.text, choice, language);
  NodeLine line = SplitNodeLine(item.text, entered.keptBody);
  if (line.title.starts_with("throws ")) {
    line.title.erase(0, 7);
    choice.kind = nkClass;
    choice.signs |= nsThrows;
  } else if (IsStatement(item, line, language)) {
    choice.isCall = false;
    if (line.title != "_") choice.kind = nkFunc;
  }
  Node* node = DeconstructTypedCall(anchor, {line.title, line.text, entered.mayReplace, place}, choice);
  for (const HistoryEntry& parameter : entered.parameters) DescribeParameter(node, parameter, language);
  return node;
}

Node* EnterLine(Place place, Node* anchor, const EnteredItem& item, const std::vector<HistoryEntry>& rest,
                bool opensBlock) {
  Node* node = EnterItem(place, anchor, item);
  Node* last = node;
  bool isStatement = !(item.choice.signs & nsTrans);
  for (size_t at = rest.size(); at-- > 0;) {
    HistoryEntry entry = rest[at];
    if (entry.state.Has(nsArgument)) continue;  // it stands below its function already
    const bool isInside = isStatement && opensBlock;
    Node* const owner = isInside ? node : last->Parent();
    std::vector<HistoryEntry> more;
    bool opensInner = false;
    if (const int language = GetNodeLanguage(node, true); ReadsAsSource(entry.text, language)) {
      ConvertedLine line = ConvertLine(entry.text, entry.state, {.language = language, .parentName = owner->rec.name});
      entry = {std::move(line.text), line.state};
      more = std::move(line.entries);
      opensInner = line.state.opensBlock;
    }
    const EnteredItem next{entry.text, {entry.state.Kind(), entry.state.signs, entry.state.isCall}};
    last = EnterLine(isInside ? Place::LastChild : Place::After, isInside ? node : last, next, more, opensInner);
    if (!isStatement) {
      node = last;
      isStatement = !(entry.state.signs & nsTrans);
    }
  }
  node->expanded = node->HasChildren();
  return node;
}
