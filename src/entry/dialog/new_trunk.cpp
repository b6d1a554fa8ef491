// The node input dialog asks for the class or function into which selected rows are to move.
#include "base/at_start.h"
#include "document/openers.h"
#include "entry/dialog/add_item.h"
#include "entry/typed/source_line_entry.h"
#include "outline/panes.h"

static NewTrunk AskForTrunk(bool isClass) {
  const Tree& tree = FocusedDocument().tree;
  const NodeRef selected = tree.Selected();
  if (!selected->Parent()) return {};
  EntryRequest request = RequestFor(selected, EntryMode::AddParent, false);
  request.state.MakeTrunk(isClass ? TrunkKind::Class : TrunkKind::Func);
  if (isClass) request.state.isCall = false;
  const std::optional<EntryAnswer> answer = AskForItem(request);
  // Another node can be selected by now.
  if (!answer || answer->form == TypedForm::EndOfBlock || answer->item.text.empty() || selected != tree.Selected())
    return {};
  const bool isSource = !IsTitle(answer->form);
  const auto enter = [item = answer->item, isSource](Place place, Node* anchor) {
    return isSource ? EnterHeadOfBlock({place, anchor}, item.text, item.choice.signs) : EnterItem(place, anchor, item);
  };
  return {enter, isSource};
}
static const AtStart asksForTrunk{[] { Openers().askForTrunk = AskForTrunk; }};
