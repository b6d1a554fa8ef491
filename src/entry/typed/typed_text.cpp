#include "entry/typed/typed_text.h"

#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/rows/branches.h"
#include "entry/rows/element_rows.h"
#include "entry/rows/verbatim.h"
#include "entry/rows/written_rows.h"
#include "entry/typed/source_line_entry.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"

// Several names that were pasted are a row each, but the lines of a note belong to its title, and so do those of a type
// or condition that was converted. "See https://x.org" has neither.
static EnteredLine EnterTitles(LinePlace at, EnteredItem item, bool holdsLines) {
  const std::string text = item.text;
  const size_t end = holdsLines ? text.find(kLineMark) : text.npos;
  const size_t head = item.choice.isConverted ? text.find(" // ") : text.npos;
  const bool isOne = end >= std::min(head, text.find("%%"));
  if (!isOne) item.text = text.substr(0, end);
  Node* const first = EnterItem(at, item);
  if (isOne) return {first, first};
  item.text = text.substr(end + kLineMark.size());
  return {.node = first, .last = EnterTitles({Place::After, first}, item, true).last};
}

EnteredLine EnterTyped(const TypedText& typed, LinePlace at) {
  const EnteredItem& item = typed.item;
  if (!IsTitle(typed.form)) {
    const EnteredLine entered = EnterSourceLine(at, item.text, item.choice.signs);
    if (typed.form == TypedForm::Source) KeepNote(entered.node, item.keptBody);
    return entered;
  }
  EnteredItem title = item;
  if (HasSource(LanguageOfLine(at))) title.text = TrimLeft(title.text);  // "    case Red" of who aligns his lines
  const EnteredLine entered = EnterTitles(at, title, typed.holdsLines);
  if (!item.choice.signs) MayGoOnWithName(entered.node, item.text);
  return entered;
}

LinePlace PlaceOfTyped(const TypedText& typed, LinePlace at, Place where, Node* selected) {
  if (!IsTitle(typed.form)) return typed.item.text.starts_with('}') ? at : BesideValue(at);
  if (typed.item.choice.leaf && IsMarkupLanguage(LanguageOfLine(at)))
    return where == Place::LastChild ? PlaceOfAttribute(at) : at;
  if (where == Place::After && at.IsBelow() && selected->awaits == Awaits::Nothing)
    at = {Place::After, selected};  // "if" awaits lines of source, and no titles
  const bool isText =
      IsMarkupLanguage(GetNodeLanguage(selected)) && IsTextBlockNode(selected) && !GetNodeBodyText(selected).empty();
  if (where == Place::LastChild && !selected->HasChildren()) at = {isText ? Place::After : Place::LastChild, selected};
  if (at.place == Place::After) at.anchor = RowBefore(at.anchor, typed.item.text);
  return at;
}

// "class Shape", typed without a block, has one for as long as nothing else stands there, and so has a class that lost
// its last member. An empty row that the user entered stays.
Node* SpareRowAt(LinePlace at) {
  const Node* const block = at.Parent();
  Node* const first = FirstLineOf(block);
  if (!first || first == at.anchor || first->NextSibling() || first->HasChildren()) return nullptr;
  const bool isPass = IsPythonLanguage(GetNodeLanguage(block)) && first->rec.name == "pass";
  const bool isSpare = (block->awaits != Awaits::Nothing || IsClassNode(block)) && IsEmptyPlaceholderNode(first);
  return isPass || isSpare ? first : nullptr;
}

void DropSpareRow(Node* row) {
  if (row && (row->NextSibling() || FirstLineOf(row->Parent()) != row)) EraseNode(row);
}
