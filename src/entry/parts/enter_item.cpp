#include "entry/parts/enter_item.h"

#include <algorithm>
#include <optional>

#include "base/keywords.h"
#include "base/language_facts.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/parts/typed_item.h"
#include "entry/rows/written_rows.h"
#include "entry/words/scan.h"
#include "entry/words/typed_words.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_titles.h"
#include "outline/source_scan.h"
#include "outline/title.h"
#include "outline/title_marks.h"
#include "settings/option.h"

namespace {

// The comma behind the first item, but none within "3,50".
size_t EndOfFirst(std::string_view title) {
  size_t comma = title.find(',');
  while (comma != title.npos && !PartsItems(title, comma, kText)) comma = title.find(',', comma + 1);
  return comma;
}

// "milk, bread": what a text lists. All else in it is words, which stay as they are: "if this works", "rent = 500".
bool IsList(std::string_view title, bool commaSeparates) {
  const auto isName = [](std::string_view item) { return std::ranges::count(Trim(item), ' ') < 3; };
  return commaSeparates && EndOfFirst(title) != title.npos && !Contains(title, "=") &&
         !Contains(".,;:!?", title.substr(title.size() - 1)) && !HasWord(" - * ", title.substr(0, title.find(' '))) &&
         std::ranges::all_of(Split(title, ","), isName);
}

// The row of a title that is taken as it stands: "x (in) & // int" tells its kind itself, an address is part of a name,
// and a selector is one whatever it holds. So are notes, and the lines of texts, in which "=" gives nothing a value.
// Nothing for other titles.
std::optional<NodeLine> WholeRow(const EnteredItem& entered, const Node* owner, int language) {
  const EntryState& choice = entered.choice;
  const std::string_view typed = TrimLeft(entered.text);
  NodeLine row = SplitNodeLine(entered.text, entered.keptBody);
  if (row.title.ends_with(" %%")) row.title = TrimRight(row.title.substr(0, row.title.size() - 3));  // an empty note
  const auto withKind = [&](TNodeKind kind) { return NodeLine{row.title.append(NodeKindSuffixes[kind]), row.text}; };
  if (!choice.isConverted) {
    const TitleParts parts = SplitTypedTitle(row.title, language);
    const bool isCondition = HasSource(language) && SizeOfControlWord(parts.Name(), language) > 0;  // "if f ()"
    if (ParseTitle(entered.text).hadKind && !isCondition) return row;
    if (IsTitleOfRow(parts, language)) return NodeLine{parts.title, TextWithWords(parts.words, row.text)};
    if (IsStyleSheetLanguage(language) && MayNameRule(row.title, owner)) return withKind(nkFunc);
    if (HoldsAddress(row.title) && !IsTextLanguage(language)) return withKind(choice.Kind());
  }
  constexpr std::string_view kText = "_text %% ";
  if (entered.text.starts_with(kText))  // whatever it holds
    return NodeLine{"_text ()", std::string(kHeadBodySeparator) + entered.text.substr(kText.size())};
  const bool isText = IsTextLanguage(language);
  if ((typed.starts_with("%%") && typed.size() > 2) || (typed.starts_with("//") && !isText))
    return NodeLine{"_ ()", std::string(kHeadBodySeparator).append(Trim(typed.substr(2)))};
  const bool isValue = choice.leaf && Contains(typed, "=");  // "count = 1" was asked for as data
  if (!isText || isValue || typed.starts_with('_') || IsList(row.title, choice.commaSeparates)) return {};
  row.title = TrimLeft(row.title);
  return NodeLine{TitleOf(row.title, choice.Kind(), choice.signs), row.text};
}

// Each item is a cell of its own.
Node* EnterCells(LinePlace at, std::string_view text, bool commaSeparates) {
  const size_t end = IsList(text, commaSeparates) ? EndOfFirst(text) : text.npos;
  Node* const cell =
      CreateNode(at.place, at.anchor, "td ()", std::string(kHeadBodySeparator).append(Trim(text.substr(0, end))));
  return end == text.npos ? cell : EnterCells({Place::After, cell}, text.substr(end + 1), commaSeparates);
}

// Whether a title below the owner names a property of that and nothing with a block of its own: "color" and
// "color // red" in a rule of a style sheet, but not "a" or ".menu"; "size // 1 2 3" in an object of a scene;
// "id // ID #REQUIRED" in an element of a document type.
bool IsProperty(std::string_view typed, const Node* owner, int language) {
  const NodeLine line = SplitNodeLine(typed);
  if (!owner || line.title.empty()) return false;
  if (IsVrmlLanguage(language))
    return owner->Parent() && std::islower(static_cast<unsigned char>(line.title[0])) && !line.text.empty();
  if (IsInAttListNode(owner)) return !Contains("<!", line.title.substr(0, 1));
  const bool isName = line.title.find_first_not_of("abcdefghijklmnopqrstuvwxyz-") == line.title.npos;
  return IsStyleSheetLanguage(language) && IsRuleNode(owner) && isName &&
         (!HeadOfText(line.text).empty() || !IsHtmlTagName(line.title));
}

// "self" as the first row of a method of Python, which does nothing there as a statement.
bool IsSelfOfMethod(std::string_view typed, const Node* owner, int language) {
  const bool isMethod = owner && IsFuncNode(owner) && IsClassNode(owner->Parent());
  return IsPythonLanguage(language) && HasWord(" cls self ", Trim(typed)) && isMethod && !owner->HasChildren();
}

// A text such as "throws E" or "if" tells the kind of its row itself, whichever the user chose.
void AdaptChoice(EntryState& choice, const TypedItem& item, NodeLine& line, int language) {
  if (IsTextLanguage(language) && !line.title.starts_with('_')) return;  // "return books, buy milk"
  if (HasSource(language) && line.title.starts_with("throws ")) {
    line.title.erase(0, 7);
    choice.SetKind(nkClass);
    choice.signs |= nsThrows;
  } else if (NamesStatement(line, language) || (item.directiveLine && !IsMarkupLanguage(language))) {
    constexpr KeywordSet kConditions{kwIf, kwElseIf, kwUnless, kwWhile, kwUntil, kwFor, kwForEach, kwSwitch};
    const bool isCondition = kConditions(ClassifyKeyword(line.title.substr(0, line.title.find(' ')), language));
    choice.isCall = choice.isCall && CallsKeywords(language) && !isCondition;
    if (line.title != "_") choice.SetKind(nkFunc);
  }
}

}  // namespace

bool NamesStatement(const NodeLine& line, int language) {
  if (IsMarkupLanguage(language) || HasWord(" enum struct union ", line.text)) return false;  // the attribute "for"
  return IsKeyword(line.title, language) ||
         (language == kSpecC && (line.title.starts_with("interrupt ") || line.title.starts_with("trap ")));
}

Node* EnterItem(LinePlace at, const EnteredItem& entered) {
  const int language = LanguageOfLine(at);
  const Node* const owner = at.Parent();
  if (!entered.choice.leaf && IsTextOfCell(entered.text, owner))
    return EnterCells(at, entered.text, entered.choice.commaSeparates);
  if (const std::optional<NodeLine> row = WholeRow(entered, owner, language))
    return CreateNode(at.place, at.anchor, row->title, row->text);
  EntryState choice = entered.choice;
  const bool isEnumerator = owner && (owner->text.starts_with("enum") || owner->text.starts_with("typedef enum")) &&
                            !IsJavaLanguage(language);
  const bool isProperty = !choice.isConverted && IsProperty(entered.text, owner, language);
  const bool isVariable = IsPhpLanguage(language) && entered.text.starts_with('$') &&
                          std::ranges::all_of(entered.text.substr(1), IsPartOfName);  // "$total"
  if (choice.Kind() == nkFunc && (isEnumerator || isProperty || isVariable)) choice.SetKind(nkOut);
  if (choice.Kind() == nkFunc && IsSelfOfMethod(entered.text, owner, language)) {
    choice.SetKind(nkIn);
    choice.signs |= nsArgument;
  }
  // "_color // red" is a setting, no data.
  const bool isSetting = at.IsBelow() && IsOptionSettingNode.Holds(entered.text.substr(0, entered.text.find(' ')));
  if (isSetting) choice = {.isConverted = choice.isConverted, .commaSeparates = choice.commaSeparates};
  const TypedItem item = NormalizeTypedItemText(entered.text, choice, language);
  NodeLine line = SplitNodeLine(item.text, entered.keptBody);
  if (isProperty && IsVrmlLanguage(language) && !line.text.starts_with(' ')) line.text.insert(0, "  ");  // no type
  AdaptChoice(choice, item, line, language);
  // Where names keep their sigils, those that the conversion took off come back.
  if (IsPerlLanguage(language) && !option::GenVarRef && choice.isConverted && choice.leaf &&
      !Contains("$@%&(", line.title.substr(0, 1))) {
    line.title.insert(0, choice.signs & nsPrivate ? "@" : choice.signs & nsProtected ? "%" : "$");
  }
  return DeconstructTypedCall(at, line, choice);
}

EnteredLine EnterPlainLine(LinePlace at, std::string_view line) {
  const int language = LanguageOfLine(at);
  const bool isAttribute = IsMarkupLanguage(language);            // "id CDATA #REQUIRED"
  const TextPair data = SplitAt(line, isAttribute ? " " : ":=");  // "total := 5"
  const std::string name(TrimRight(data.before)), text(Trim(data.after));
  const bool isData = isAttribute || (data.found && IsPascalLanguage(language) && scan::IsIdentifier(name));
  NodeLine row = isData ? NodeLine{name, (isAttribute ? "" : "  ") + text} : SplitNodeLine(line);
  row.title += NodeKindSuffixes[isData ? nkOut : nkFunc];
  return EnteredLine::Of(CreateNode(at.place, at.anchor, row.title, row.text));
}
