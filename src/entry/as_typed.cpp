#include "entry/as_typed.h"

#include <algorithm>
#include <vector>

#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/conversion/scan.h"
#include "entry/line_place.h"
#include "entry/statement_rows.h"
#include "entry/verbatim.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/title.h"
#include "srcgen/language_table.h"

namespace {

using scan::npos;

constexpr LanguageSet kStatements =
    IsScriptLanguage | IsBasicLanguage | IsCOrCppLanguage | IsJavaLanguage | IsPascalLanguage | LanguageSet::Of(kLSL);
constexpr LanguageSet kHasBraces = AllowsSingleStatement | IsPerlLanguage;
// "x, y = y, x" gives several variables their values at once.
constexpr LanguageSet kAssignsLists = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;

// Where no brace or colon shows it: the line is the head of a block, which has forms of its own.
bool IsHeadOfBlock(std::string_view statement, int language) {
  if (!(IsBasicLanguage | IsPascalLanguage | IsRubyLanguage)(language)) return false;
  const std::string lowered = LowerCase(statement);
  if (lowered.ends_with(" end")) return false;
  constexpr std::string_view kRoutines[] = {"sub ", "function ", "procedure ", "property "};
  if (IsRubyLanguage(language)) {
    constexpr std::string_view kHeads =
        " begin case class def else elsif ensure for if module rescue unless until when while ";
    return Contains(kHeads, " " + lowered.substr(0, lowered.find(' ')) + " ");
  }
  constexpr std::string_view kHeads =
      " begin case class constructor destructor do else elseif for if repeat select try type until while with ";
  return Contains(kHeads, " " + lowered.substr(0, lowered.find(' ')) + " ") ||
         std::ranges::any_of(kRoutines,
                             [&](std::string_view word) { return Contains(" " + lowered, " " + std::string(word)); });
}

}  // namespace

Node* ReplaceUnlessAsTyped(Node* first, Node* last, std::string_view typed, bool opensBlock) {
  const int language = GetNodeLanguage(first);
  std::string statement(Trim(typed));
  const bool endsWithComma = (IsCOrCppLanguage | IsJavaLanguage)(language);
  while (statement.ends_with(';') || (endsWithComma && statement.ends_with(',')))
    statement = scan::Head(statement, statement.size() - 1);
  constexpr size_t kLongest = 2000;  // nobody types that much into a line, and it would take its time
  if (statement.empty() || statement.size() > kLongest || !kStatements(language) || !TableOf(language).generator)
    return nullptr;
  const ControlHead head = ControlHeadOf(statement, language);
  // Blocks of other kinds have their own forms, which depend on what they hold.
  const bool isLoop = (IsPerlLanguage(language) && statement.starts_with("for")) ||
                      (IsRubyLanguage(language) && Contains(statement + " ", " do "));  // not "def download"
  const bool isHead = !isLoop && !head.word.empty();
  if (isHead) statement = head.typed;
  if (isHead && Contains(LowerCase(statement), " then ")) return nullptr;  // "If a Then b" makes nodes for both
  if (IsJavaScriptLanguage(language) && HoldsList(first->Parent())) return nullptr;
  if (!isLoop && !isHead && (opensBlock || IsHeadOfBlock(statement, language))) return nullptr;
  // "int a, b" makes nodes that say the same one by one.
  const bool isList = first != last && IsOutNode(first) && IsOutNode(last) && !kAssignsLists(language) &&
                      (!IsBasicLanguage(language) || HasWord(" const dim private public static ",
                                                             LowerCase(statement.substr(0, statement.find(' ')))));
  if (isList) return nullptr;
  // The body of "int f(int x)" and "class A" begins with the next line.
  const bool isHeadAlone = first == last && !IsScriptLanguage(language) && !IsLeafNode(last) &&
                           !Trim(typed).ends_with(';') && (IsClassNode(last) || statement.ends_with(')')) &&
                           HoldsDeclarations(OwnerOfLines(last->Parent()));
  if (isHeadAlone) return nullptr;

  const KeptElsewhere kept;  // nothing is lost that was there before
  std::vector<Node*> converted;
  std::vector<std::string> texts;
  std::string note;
  for (Node* node = first; node; node = node == last ? nullptr : node->NextSibling()) {
    converted.push_back(node);
    texts.push_back(node->text);
    if (note.empty()) note = GetNodeBodyText(node);
    SetNodeText(node, HeadOfText(node->text));  // comments are compared with nothing
  }
  const std::string_view opener = !isHead ? "" : kHasBraces(language) ? " {" : IsPythonLanguage(language) ? ":" : "";
  const SourceTokens tokens = TokensOf(statement + std::string(opener), language);
  const bool isRight = Writes(first, last, last, tokens, language);
  for (size_t i = 0; i < converted.size(); ++i) SetNodeText(converted[i], texts[i]);
  if (isRight) return nullptr;

  Node* const node = CreateStatementRow({Place::After, last}, statement, tokens, language);
  if (!node) return nullptr;
  if (!note.empty()) SetNodeText(node, node->text + std::string(kHeadBodySeparator) + note);
  EraseNodes(converted);
  return node;
}
