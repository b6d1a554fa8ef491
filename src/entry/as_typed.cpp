#include "entry/as_typed.h"

#include <algorithm>
#include <vector>

#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/conversion/scan.h"
#include "entry/line_place.h"
#include "entry/plain_nodes.h"
#include "outline/create_node.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/title.h"
#include "srcgen/driver.h"
#include "srcgen/language_table.h"

namespace {

using scan::npos;

constexpr LanguageSet kScripts =
    IsPerlLanguage | IsPythonLanguage | IsRubyLanguage | IsJavaScriptLanguage | IsPhpLanguage;
constexpr LanguageSet kStatements =
    kScripts | IsBasicLanguage | IsCOrCppLanguage | IsJavaLanguage | IsPascalLanguage | LanguageSet::Of(kLSL);
// "x, y = y, x" gives several variables their values at once.
constexpr LanguageSet kAssignsLists = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;

// A blank between them says something.
bool JoinsWords(std::string_view last, std::string_view next) {
  const auto isWord = [](std::string_view each) {
    return !each.empty() && (scan::IsIdentifier(each) || IsDigit(each[0]));
  };
  return isWord(last) && isWord(next);
}

// Without blanks, unless they keep words or operators apart.
std::string Squeezed(std::string_view text, int language) {
  const std::string_view quotes = IsBasicLanguage(language) ? "\"" : "\"'";
  std::string squeezed;
  bool hadBlank = false;
  char quote = 0;
  for (const char c : text) {
    if (quote) {
      squeezed += c;
      if (c == quote || c == '\n') quote = 0;
      continue;
    }
    if (Contains(quotes, {&c, 1})) quote = c;
    const bool isBlank = Contains(" \t\r\n;", {&c, 1});
    if (!isBlank) {
      const std::string_view last = squeezed.empty() ? "" : std::string_view(squeezed).substr(squeezed.size() - 1);
      const bool joins = !last.empty() && (JoinsWords(last, {&c, 1}) || (c == '=' && Contains("+-*/%&|^.<>!~", last)));
      if (hadBlank && joins) squeezed += ' ';
      squeezed += c;
    }
    hadBlank = isBlank;
  }
  return squeezed;
}

// "print(a)" as "print a". In JavaScript and PHP only some words are called without them, and "my ($a, $b)" says more.
std::string WithoutCallParentheses(std::string text, int language) {
  constexpr std::string_view kWords =
      " await delete die echo exit include include_once print require require_once return throw typeof yield ";
  const size_t open = text.find('(');
  if (open == npos || open == 0 || scan::FindClosing(text, open) + 1 != text.size()) return text;
  const std::string_view word = std::string_view(text).substr(0, open);
  if ((IsJavaScriptLanguage | IsPhpLanguage)(language) && !HasWord(kWords, word)) return text;
  if (IsPerlLanguage(language) && HasWord(" local my our ", word)) return text;
  const std::string_view inside = std::string_view(text).substr(open + 1, text.size() - open - 2);
  if (IsRubyLanguage(language) && inside.starts_with('{')) return text;  // the code that "loop { a }" runs
  if (word == "echo" && scan::FindStatementMark(",", inside) != npos)
    return text;                                                      // it takes several without them only
  if (Contains(")<>=+/%|^?", text.substr(open + 1, 1))) return text;  // "x << 3" is no call
  text.pop_back();
  return JoinsWords(text.substr(open - 1, 1), text.substr(open + 1, 1)) ? text.replace(open, 1, " ")
                                                                        : text.erase(open, 1);
}

// "print(a)" says the same as "print a", but "print(a) + b" is not "print((a) + b)".
bool IsCallOf(const std::string& call, const std::string& bare, int language) {
  return WithoutCallParentheses(call, language) == bare &&
         !bare.substr(std::min(call.find('('), bare.size())).starts_with('(');
}

// "print x if y" means something else with "(x if y)".
bool HasModifier(std::string_view statement, int language) {
  constexpr std::string_view kModifiers[] = {" if ",     " unless ", " while ", " until ",
                                             " rescue ", " or ",     " and ",   " { |"};
  return (IsPerlLanguage | IsRubyLanguage)(language) && std::ranges::any_of(kModifiers, [&](std::string_view word) {
           return scan::FindStatementMark(word, statement) != npos;
         });
}

// "a - b" is no call of "a" with "-b".
bool IsOperation(std::string_view statement) {
  const size_t blank = scan::FindStatementMark(" ", statement);
  if (blank == npos) return false;
  const std::string_view rest = statement.substr(blank + 1);
  const size_t end = rest.find_first_not_of("+-*/%&|^<>=!~?");
  return end != npos && end > 0 && rest[end] == ' ';
}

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

class Comparison {
 public:
  Comparison(std::string_view statement, int language, bool opensBlock, bool isHead)
      : typed_(Plain(statement, language)),
        isExact_(!kScripts(language) || IsOperation(statement) || IsPythonLanguage(language) ||
                 (!opensBlock && HasModifier(statement, language))),
        opensBlock_(opensBlock),
        isHead_(isHead),
        language_(language) {}

  bool Fits(Node* first, Node* last) const {
    if (isHead_) {  // some heads say something else without a block below them
      Node* body = CreateNode(Place::LastChild, last, "x ()");
      const std::string written = Plain(GenerateRangeToText(DocumentOf(first), first, body), language_);
      EraseNode(body);
      return Contains(written, typed_);
    }
    const std::string written = Plain(GenerateRangeToText(DocumentOf(first), first, last), language_);
    if (written == typed_ || (opensBlock_ && written.starts_with(typed_))) return true;
    const bool isReturn = typed_.starts_with("return(") || written.starts_with("return(");
    return (!isExact_ || isReturn) && (IsCallOf(written, typed_, language_) || IsCallOf(typed_, written, language_));
  }

 private:
  static std::string Plain(std::string_view text, int language) {
    return Squeezed(IsBasicLanguage(language) ? LowerCase(text) : text, language);
  }
  const std::string typed_;
  const bool isExact_, opensBlock_, isHead_;
  const int language_;
};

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
  if (IsJavaScriptLanguage(language) && HoldsList(first->Parent())) return nullptr;
  if (!isLoop && !isHead && (opensBlock || IsHeadOfBlock(statement, language))) return nullptr;
  // "int a, b" makes nodes that say the same one by one.
  const bool isList = first != last && IsOutNode(first) && IsOutNode(last) && !kAssignsLists(language) &&
                      (!IsBasicLanguage(language) || HasWord(" const dim private public static ",
                                                             LowerCase(statement.substr(0, statement.find(' ')))));
  if (isList) return nullptr;
  // The body of "int f(int x)" and "class A" begins with the next line.
  const bool isHeadAlone = first == last && !kScripts(language) && !IsLeafNode(last) && !Trim(typed).ends_with(';') &&
                           (IsClassNode(last) || statement.ends_with(')')) &&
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
  const Comparison comparison(statement, language, opensBlock, isHead);
  const bool isRight = comparison.Fits(first, last);
  for (size_t i = 0; i < converted.size(); ++i) SetNodeText(converted[i], texts[i]);
  if (isRight) return nullptr;

  const std::vector<PlainNode> forms =
      isHead ? std::vector<PlainNode>{{head.word, head.condition, nkFunc}} : PlainStatements(statement, language);
  for (const PlainNode& form : forms) {
    Node* node = CreateNode(Place::After, last, form.name + std::string(NodeKindSuffixes[form.kind]), form.text);
    if (node->rec.name == form.name && comparison.Fits(node, node)) {
      if (!note.empty()) SetNodeText(node, node->text + std::string(kHeadBodySeparator) + note);
      EraseNodes(converted);
      return node;
    }
    EraseNode(node);
  }
  return nullptr;
}
