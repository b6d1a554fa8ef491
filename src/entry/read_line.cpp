#include "entry/read_line.h"

#include <ranges>
#include <vector>

#include "base/languages.h"
#include "base/line_marks.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/block_ends.h"
#include "entry/conversion/scan.h"
#include "entry/enter_item.h"
#include "entry/statement_rows.h"
#include "entry/written_rows.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "srcgen/driver.h"
#include "srcgen/language_table.h"
#include "srcgen/name_lookup.h"

static bool IsLeafName(std::string_view name, const Node* anchor) {
  for (const Node* node = anchor->Owner().Root(); node; node = node->Next()) {
    if (IsLeafNode(node) && EqualsNoCase(node->rec.name, name)) return true;
  }
  return false;
}

// What a node would write, and a text document has no source.
bool HasSource(int language) { return !IsTextLanguage(language) && TableOf(language).generator; }

static ConvertedLine TakeApart(LinePlace at, std::string_view typed, const EntryState& state) {
  Node* const owner = OwnerOfLines(at.Parent());
  LineContext context{.language = LanguageOfLine(owner, GetNodeLanguage(at.anchor, at.IsBelow()))};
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
  // Words that a declaration of this place doesn't need to repeat; the other signs tell what is typed.
  constexpr uint32_t kOfWords = nsSync | nsPrivate | nsProtected | nsFinal | nsStatic | nsNative | nsConst | nsPublic;
  const uint32_t chosen = HoldsDeclarations(owner) ? before.signs & kOfWords : 0;
  before.signs &= ~chosen;
  const LookupPlace place{at.anchor, owner};
  context.isDeclared = [&](std::string_view name) { return !GetTypeOfName(place, name, true).empty(); };
  context.isLeafName = [&](std::string_view name) { return IsLeafName(name, at.anchor); };
  ConvertedLine line = ConvertLine(typed, before, context);
  line.chosenSigns = chosen;
  return line;
}

namespace {

// What stands around a place, in an outline that nobody sees: a line can be entered there to see what it writes.
class Trial {
 public:
  explicit Trial(LinePlace at) : reading_(tree_, GetTreeLanguage(at.anchor)) {
    std::vector<const Node*> around;
    for (const Node* node = at.Parent(); node->Parent(); node = node->Parent()) around.push_back(node);
    for (const Node* node : std::views::reverse(around))
      parent_ = CreateNode(Place::LastChild, parent_, node->title, node->text);
  }
  LinePlace Within() const { return {Place::LastChild, parent_}; }
  bool IsRight(const ConvertedLine& line, const SourceTokens& typed, int language) const {
    const EnteredLine entered = EnterLine(Within(), line);
    const bool isRight = Writes(parent_->FirstChild(), entered.last, entered.node, typed, language);
    while (parent_->HasChildren()) parent_->Owner().Delete(parent_->FirstChild());
    return isRight;
  }

 private:
  Tree tree_;
  const ScopedReading reading_;
  Node* parent_ = tree_.Root();
};

}  // namespace

ConvertedLine ReadSourceLine(LinePlace at, std::string_view typed, const EntryState& state) {
  ConvertedLine line = TakeApart(at, typed, state);
  const Node* const owner = OwnerOfLines(at.Parent());
  const int language = LanguageOfLine(at);
  const SourceTokens tokens = TokensOf(typed, language);
  const bool isStatement = !HoldsDeclarations(owner) || IsCalledAtTop(typed, owner, language);
  // "Foo(int a)" may be meant as any member, "a" as any part of a head.
  const bool isWhole = isStatement || (!typed.empty() && Contains(";{}>", typed.substr(typed.size() - 1)));
  const bool isAttribute = state.leaf && IsMarkupLanguage(language);
  const bool isPart = state.Has(nsArgument) || state.Has(nsTemplate) || state.Kind() == nkClass || isAttribute;
  const bool hasSource = HasSource(language) && !IsTextLanguage(GetTreeLanguage(at.anchor));  // a note has none
  if (!isWhole || isPart || !hasSource || tokens.code.empty() || EndsBlock(typed, language)) return line;
  const Trial trial(at);
  if (trial.IsRight(line, tokens, language)) return line;
  ConvertedLine plain{
      .typed = line.typed, .text = line.typed, .state = state, .chosenSigns = line.chosenSigns, .isPlain = true};
  const bool hasRow = isStatement && !IsMarkupLanguage(language);
  if (const Node* const row = hasRow ? CreateStatementRow(trial.Within(), typed, tokens, language) : nullptr) {
    plain.text =
        row->rec.name + (row->text.empty() || row->text.starts_with(kHeadBodySeparator) ? "" : " // ") + row->text;
    plain.state.SetKind(row->rec.kind);
  }
  return plain;
}

// As a user finds the dialog.
static ConvertedLine ReadSourceLine(LinePlace at, const std::string& typed) {
  EntryState state;
  Node* const owner = OwnerOfLines(at.Parent());
  state.isCall = !HoldsDeclarations(owner);
  const int language = LanguageOfLine(owner, GetNodeLanguage(at.anchor, at.IsBelow()));
  if (IsTextLanguage(language)) return {.typed = typed, .text = typed, .state = EntryState()};
  const bool isAttribute = IsMarkupLanguage(language) && IsInAttListNode(owner);
  if (isAttribute || (IsStyleSheetLanguage(language) && !Contains(typed, "{"))) state.MakeLeaf(nkOut);  // "color: red;"
  if (EndsBlock(typed, language) || typed == "{") return {.typed = typed, .text = typed, .state = state};
  return TakeApart(at, typed, state);
}

std::optional<ConvertedLine> ReadPlainLine(LinePlace at, std::string_view line) {
  std::string typed(Trim(line));
  if (line.ends_with('\t') && KeepLineMarkWords(typed) == typed + "\t") typed += '\t';  // "ends with CRLF"
  return typed.empty() ? std::nullopt : std::optional(ReadSourceLine(at, typed));
}
