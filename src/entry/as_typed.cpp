#include "entry/as_typed.h"

#include <algorithm>
#include <vector>

#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/conversion/scan.h"
#include "outline/create_node.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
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

std::string Squeezed(std::string_view text) {
  std::string squeezed;
  std::ranges::copy_if(text, std::back_inserter(squeezed), [](char c) { return !Contains(" \t\r\n;", {&c, 1}); });
  return squeezed;
}

// "print(a)" as "print a".
std::string WithoutCallParentheses(std::string text) {
  const size_t open = text.find('(');
  if (open == npos || open == 0 || scan::FindClosing(text, open) + 1 != text.size()) return text;
  if (Contains(")<>=+/%|^?", text.substr(open + 1, 1))) return text;  // "x << 3" is no call
  text.pop_back();
  return text.erase(open, 1);
}

// "print(a)" says the same as "print a", but "print(a) + b" is not "print((a) + b)".
bool IsCallOf(const std::string& call, const std::string& bare) {
  return WithoutCallParentheses(call) == bare && !bare.substr(std::min(call.find('('), bare.size())).starts_with('(');
}

// "print x if y" means something else with "(x if y)".
bool HasModifier(std::string_view statement, int language) {
  constexpr std::string_view kModifiers[] = {" if ",     " unless ", " while ", " until ",
                                             " rescue ", " or ",     " and ",   " { |"};
  return (IsPerlLanguage | IsRubyLanguage)(language) && std::ranges::any_of(kModifiers, [&](std::string_view word) {
           return scan::FindStatementMark(word, statement) != npos;
         });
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
  Comparison(std::string_view statement, int language, bool opensBlock)
      : typed_(Squeezed(statement)),
        isExact_(!kScripts(language) || IsPythonLanguage(language) ||
                 (!opensBlock && HasModifier(statement, language))),
        opensBlock_(opensBlock) {}

  bool Fits(Node* first, Node* last) const {
    const std::string written = Squeezed(GenerateRangeToText(DocumentOf(first), first, last));
    if (written == typed_ || (opensBlock_ && written.starts_with(typed_))) return true;
    return (!isExact_ || typed_.starts_with("return")) && (IsCallOf(written, typed_) || IsCallOf(typed_, written));
  }

 private:
  const std::string typed_;
  const bool isExact_, opensBlock_;
};

struct PlainNode {
  std::string name, text;
  TNodeKind kind;
};

std::vector<PlainNode> PlainNodes(const std::string& statement, int language) {
  std::vector<PlainNode> forms;
  const size_t equals = scan::FindStatementMark("=", statement);
  const bool isComparison = equals != npos && (equals == 0 || equals + 1 == statement.size() ||
                                               Contains("!<>=", statement.substr(equals - 1, 1)) ||
                                               Contains("=>~", statement.substr(equals + 1, 1)));
  if (equals != npos && !isComparison) {
    const std::string value = scan::Tail(statement, equals + 1);
    const size_t mark = statement.find_last_not_of("+-*/%&|^.:?<>", equals - 1) + 1;
    const std::string target = scan::Head(statement, mark);
    if (mark < equals) {
      forms.push_back({target, statement.substr(mark, equals + 1 - mark) + " " + value, nkInOut});
    } else {
      const size_t blank = Contains(target, ",") ? npos : target.rfind(' ');
      if (blank != npos) forms.push_back({target.substr(blank + 1), target.substr(0, blank) + "  " + value, nkOut});
      forms.push_back({target, "  " + value, nkOut});
    }
  }
  const size_t open = statement.find('('), blank = statement.find(' ');
  if (const size_t name = statement.rfind(' '); equals == npos && open == npos && name != npos && !kScripts(language) &&
                                                scan::IsIdentifier(std::string_view(statement).substr(name + 1))) {
    forms.push_back({statement.substr(name + 1), statement.substr(0, name), nkOut});
  }
  if (open != npos && open > 0 && open < blank && scan::FindClosing(statement, open) + 1 == statement.size()) {
    const bool keepsThem = IsPythonLanguage(language) && statement.starts_with("print(");
    forms.push_back({statement.substr(0, open),
                     keepsThem ? statement.substr(open) : statement.substr(open + 1, statement.size() - open - 2),
                     nkFunc});
  }
  if (blank == npos) forms.push_back({statement, "", nkFunc});
  const size_t end = open == 0 ? blank : std::min(open, blank);
  if (end == npos) return forms;
  const std::string name = statement.substr(0, end), text = scan::Tail(statement, end);
  const bool isOperator = text.find(' ') == text.find_first_not_of("+-*/%<>=&|^.?!~");
  if (!isOperator && !Contains("\"'", name.substr(0, 1))) forms.push_back({name, text, nkFunc});
  forms.push_back({name, text, nkInOut});
  return forms;
}

}  // namespace

Node* ReplaceUnlessAsTyped(Node* first, Node* last, std::string_view typed, bool opensBlock) {
  const int language = GetNodeLanguage(first);
  std::string statement(Trim(typed));
  while (statement.ends_with(';')) statement = scan::Head(statement, statement.size() - 1);
  constexpr size_t kLongest = 2000;  // nobody types that much into a line, and it would take its time
  if (statement.empty() || statement.size() > kLongest || !kStatements(language) || !TableOf(language).generator)
    return nullptr;
  // Blocks of other kinds have their own forms, which depend on what they hold.
  const bool isLoop = (IsPerlLanguage(language) && statement.starts_with("for")) ||
                      (IsRubyLanguage(language) && Contains(statement, " do"));
  if (!isLoop && (opensBlock || IsHeadOfBlock(statement, language))) return nullptr;
  // "int a, b" makes nodes that say the same one by one.
  const bool isList = first != last && IsOutNode(first) && IsOutNode(last) && !kAssignsLists(language);
  if (isList) return nullptr;

  const KeptElsewhere kept;  // nothing is lost that was there before
  std::vector<Node*> converted;
  std::vector<std::string> texts;
  std::string note;
  for (Node* node = first; node; node = node == last ? nullptr : node->NextSibling()) {
    converted.push_back(node);
    texts.push_back(node->text);
    if (note.empty()) note = GetNodeBodyText(node);
    node->text = HeadOfText(node->text);  // comments are compared with nothing
  }
  const Comparison comparison(statement, language, opensBlock);
  const bool isRight = comparison.Fits(first, last);
  for (size_t i = 0; i < converted.size(); ++i) converted[i]->text = texts[i];
  if (isRight) return nullptr;

  for (const PlainNode& form : PlainNodes(statement, language)) {
    Node* node = CreateNode(Place::After, last, form.name + std::string(NodeKindSuffixes[form.kind]), form.text);
    if (node->rec.name == form.name && comparison.Fits(node, node)) {
      if (!note.empty()) node->text.append(kHeadBodySeparator).append(note);
      EraseNodes(converted);
      return node;
    }
    EraseNode(node);
  }
  return nullptr;
}
