#include "entry/words/line_place.h"

#include <algorithm>
#include <array>

#include "base/block_words.h"
#include "base/keywords.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"

Node* OwnerOfLines(Node* parent) {
  constexpr KeywordSet kBranches{kwHashIf, kwHashIfDef, kwHashIfNDef, kwHashElif, kwHashElse};
  return AncestorWhere(parent, [&](const Node* each) {
    return !each->Parent() || !(each->rec.name.ends_with(':') || kBranches(KeywordOf(each)));
  });
}

bool IsDeclaredBelow(const Node* parent) {
  const Node* owner = OwnerOfLines(const_cast<Node*>(parent));
  if (owner && owner->Parent() && (IsHolderNode(owner) || IsPartNode(owner))) owner = MemberOwner(owner);
  if (owner && IsPhpBlockNode(owner)) return false;  // what a page holds of PHP runs
  if (!owner || !owner->Parent() || HoldsDeclarations(owner)) return true;
  const int language = GetTreeLanguage(owner);
  if (language == kCS && FindChild(owner, [&](const Node* child) { return IsAccessor(child, language); }))
    return true;  // a property
  return language == kLSL && (owner->rec.name == "default" || owner->text == "state");
}

bool DeclaresArguments(const Node* row) {
  const bool isBlock = KeywordOf(row) == kNoKeyword && FirstLineOf(row);
  return IsFuncOrVirtualNode(row) && (isBlock || IsDeclaredBelow(row->Parent()));
}

bool HoldsNames(const Node* owner) {
  if (!owner || !owner->Parent()) return false;
  const std::string text = HoldsSourceLines(owner) ? GetNodeBodyText(owner) : IsClassNode(owner) ? owner->text : "";
  const bool isEnumeration = HoldsWord(LowerCase(text.substr(0, text.find('{'))), "enum");
  const bool isList =
      HoldsList(owner) || AwaitsList(owner) || HasWord(" { [ ", owner->rec.name);  // "const {" above "} = sizes;"
  return isEnumeration || (IsJavaScriptLanguage(GetNodeLanguage(owner)) && isList);
}

bool IsRuleNode(const Node* owner) {
  if (!owner || !owner->Parent()) return false;
  const std::string& name = owner->rec.name;
  return name.starts_with('@') ? HasWord(" @font-face @page ", name.substr(0, name.find(' '))) : name != "style";
}

bool MayNameRule(std::string_view name, const Node* owner) {
  name = TrimLeft(name);
  const bool isOther = std::ranges::any_of(std::array{"%%", "/*", "<", "-->", "]]>"}, [&](const char* sign) {
    return name.starts_with(sign);  // a note, a remark, the page around the sheet
  });
  return !name.empty() && !isOther && (!IsRuleNode(owner) || Contains("&.#>@", name.substr(0, 1)));
}

bool IsDefinitionOfScript(std::string_view line, int language) {
  const std::string_view first = SplitAt(line, " ").before, word = first.substr(0, first.find('*'));  // "function*"
  return RunsFromTop(language) && first != line && (IsModifier(word, language) || IsDeclaringWord(word, language));
}

bool NeedsBlock(std::string_view line, int language) {
  const std::string_view word = line.substr(0, line.find_first_of(" (;"));
  return IsDefinitionOfScript(line, language) || (HasBraces(language) && NeedsBraces(word, language));
}

bool IsCalledAtTop(std::string_view line, const Node* owner, int language) {
  const bool isTop = !owner->Parent() || IsEmbeddedScriptNode(owner);
  return RunsFromTop(language) && isTop && !IsDefinitionOfScript(line, language);
}
