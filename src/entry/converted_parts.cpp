#include "entry/converted_parts.h"

#include <ranges>

#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/conversion/scan.h"
#include "entry/enter_item.h"
#include "entry/source_rows.h"
#include "entry/written_rows.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "srcgen/name_lookup.h"

static bool IsLeafName(std::string_view name, const Node* anchor) {
  for (const Node* node = anchor->Owner().Root(); node; node = node->Next()) {
    if (IsLeafNode(node) && EqualsNoCase(node->rec.name, name)) return true;
  }
  return false;
}

ConvertedLine ConvertAt(LinePlace at, std::string_view typed, const EntryState& state) {
  Node* const owner = OwnerOfLines(at.Parent());
  LineContext context{.language = LanguageOfLine(at)};
  EntryState before = state;
  if (owner) {
    context.parentName = owner->rec.name;
    context.parentHead = GetNodeHeadText(owner);
    context.parentIsClass = IsClassNode(owner);
    context.parentIsConstructor = IsConstructorNode(owner);
    context.parentIsList = IsJavaScriptLanguage(context.language) && HoldsList(owner);
    context.inAttributeList = IsMarkupLanguage(context.language) && IsInAttListNode(owner);
    const Node* sibling = at.Before();
    context.startsMembers = context.parentIsClass && (!sibling || IsSuperClassChild(sibling));
    before.isCall = before.isCall || (!state.leaf && IsCalledAtTop(typed, owner, context.language));
  }
  // "color:red" in a rule, and "a:hover" beside it.
  const size_t colon = typed.find(':');
  if (IsStyleSheetLanguage(context.language) && IsRuleNode(owner) && !before.leaf && !Contains(typed, "{") &&
      colon != typed.npos && scan::IsIdentifier(ReplaceAll(typed.substr(0, colon), "-", "_"))) {
    before.MakeLeaf(nkOut);
  }
  const LookupPlace place{at.anchor, owner};
  context.isDeclared = [&](std::string_view name) { return !GetTypeOfName(place, name, true).empty(); };
  context.isLeafName = [&](std::string_view name) { return IsLeafName(name, at.anchor); };
  return ConvertLine(typed, before, context);
}

static Node* EnterPart(Place place, Node* anchor, std::string_view text, const EntryState& state) {
  const ItemChoice choice{.kind = state.Kind(), .signs = state.signs, .isCall = state.isCall, .isConverted = true};
  return EnterItem(place, anchor, {.text = std::string(TrimRight(text)), .choice = choice});
}

EnteredLine EnterParts(LinePlace at, const ConvertedLine& line, const SourceTokens& typed) {
  Node* const before = at.Before();
  Node* last = EnterPart(at.place, at.anchor, line.text, line.state);
  for (const HistoryEntry& entry : std::views::reverse(line.entries)) {
    if (!entry.isPartOfNext) last = EnterPart(Place::After, last, entry.text, entry.state);
  }
  Node* const first = before ? before->NextSibling() : last->Parent()->FirstChild();
  if (Writes(first, last, last, typed, LanguageOfLine(at))) return {last, last};
  EraseRows(first, last);
  return {};
}

bool WritesInParts(LinePlace at, const ConvertedLine& line) {
  const KeptElsewhere kept;  // these rows are but a moment old
  TreeEdit edit(DocumentOf(at.anchor), Reason::Inserting);
  edit.changed = false;
  const NodeRef before = at.Before();
  const EnteredLine parts = EnterParts(at, line, TokensOf(line.typed, LanguageOfLine(at)));
  if (!parts.node) return false;
  EraseRows(before ? before->NextSibling() : parts.last->Parent()->FirstChild(), parts.last);
  return true;
}
