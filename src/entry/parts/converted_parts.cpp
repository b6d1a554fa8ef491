#include "entry/parts/converted_parts.h"

#include <ranges>

#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/parts/enter_item.h"
#include "entry/rows/source_rows.h"
#include "entry/rows/written_rows.h"
#include "entry/words/scan.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_walk.h"
#include "srcgen/name_lookup.h"

ConvertedLine ConvertAt(LinePlace at, std::string_view typed, const EntryState& state) {
  Node* const owner = OwnerOfLines(at.Parent());
  const Node* const sibling = at.Before();
  const int language = LanguageOfLine(at);
  LineContext context{.language = language,
                      .parentName = owner->rec.name,
                      .parentHead = GetNodeHeadText(owner),
                      .parentIsClass = IsClassNode(owner),
                      .parentIsConstructor = IsConstructorNode(owner),
                      .parentIsList = IsJavaScriptLanguage(language) && HoldsList(owner),
                      .inAttributeList = IsMarkupLanguage(language) && IsInAttListNode(owner),
                      .startsMembers = IsClassNode(owner) && (!sibling || IsSuperClassChild(sibling))};
  EntryState before = state;
  before.isCall = before.isCall || (!state.leaf && IsCalledAtTop(typed, owner, language));
  // "color:red" in a rule, and "a:hover" beside it.
  const size_t colon = typed.find(':');
  if (IsStyleSheetLanguage(language) && IsRuleNode(owner) && !before.leaf && !Contains(typed, "{") &&
      colon != typed.npos && scan::IsIdentifier(ReplaceAll(typed.substr(0, colon), "-", "_"))) {
    before.SetKind(nkOut);
  }
  const LookupPlace place{at.anchor, owner};
  context.isDeclared = [&](std::string_view name) { return !GetTypeOfName(place, name, true).empty(); };
  context.isLeafName = [&](std::string_view name) {
    const auto isIt = [&](const Node* node) { return IsLeafNode(node) && EqualsNoCase(node->rec.name, name); };
    return FindBelow(at.anchor->Owner().Root(), isIt) != nullptr;
  };
  return ConvertLine(typed, before, context);
}

static Node* EnterPart(LinePlace at, std::string_view text, EntryState state) {
  if (text.ends_with(';')) text.remove_suffix(1);  // a statement that stood behind a remark
  state.isConverted = true;
  return EnterItem(at, {.text = std::string(TrimRight(text)), .choice = state});
}

// "next a" and "id //  + 2" of "id = next(a) + 2;", each as it stands, one behind the other: what the line shows, then
// what it leaves to be added. None where these rows write something else than was typed.
static EnteredLine EnterParts(LinePlace at, const ConvertedLine& line, const SourceTokens& typed) {
  const Node* const before = at.Before();
  Node* last = EnterPart(at, line.text, line.state);
  for (const HistoryEntry& entry : std::views::reverse(line.entries)) {
    if (!entry.isPartOfNext) last = EnterPart({Place::After, last}, entry.text, entry.state);
  }
  Node* const first = before ? before->NextSibling() : last->Parent()->FirstChild();
  if (Writes(first, last, last, typed, LanguageOfLine(at))) return {first, last};
  EraseRows(first, last);
  return {};
}

Node* EnterParts(LinePlace at, const SourceLine& line, const SourceTokens& typed) {
  return EnterParts(at, ConvertAt(at, line.text, {.isCall = true}), typed).last;
}

bool WritesInParts(LinePlace at, const ConvertedLine& line) {
  TreeEdit edit(DocumentOf(at.anchor), Reason::Inserting);
  edit.changed = false;
  const EnteredLine rows = EnterParts(at, line, TokensOf(line.typed, LanguageOfLine(at)));
  if (rows.node) EraseRows(rows.node, rows.last);
  return rows.node;
}
