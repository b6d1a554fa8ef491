#include "srcgen/debug_prints.h"

#include "base/keywords.h"
#include "base/language_facts.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "settings/caption.h"
#include "srcgen/generator.h"
#include "srcgen/language_table.h"
#include "srcgen/statements.h"
#include "srcgen/whole_statement.h"

namespace {

const LanguageTable& WordsOf(const Node* node) {
  const int language = GetTreeLanguage(node);
  return TableOf(IsPhpLanguage(language) ? int{kPHP2} : language);  // in a page it is the code that prints
}

std::string PrintTitle(const Node* node) { return std::string(WordsOf(node).debugPrint) + " ()"; }

// The words of the language with a name in them. "$x" is called x, and neither h["a"] nor @{$x} means more in a text.
std::string Fill(std::string_view form, std::string_view value) {
  const std::string quoted = ReplaceAll(value, "\"", "'"), label = ReplaceAll(ReplaceAll(quoted, "$", ""), "@{", "{");
  const std::string named = ReplaceAll(ReplaceAll(form, "%label", label), "%text", quoted);
  return ReplaceAll(named, "%value", value);
}

// A "%" of Python takes a tuple apart, so that one has to stand in another. Where the source shows a number, it
// needn't.
bool MayBeTuple(const Node* variable) {
  if (!IsPythonLanguage(GetTreeLanguage(variable))) return false;
  const TextPair hint = SplitAt(variable->rec.name, ":");  // "n: int"
  const std::string value(Trim(SplitAtDoubleSpace(GetNodeHeadText(variable)).tail));
  const bool isNumber = !value.empty() && value.find_first_not_of("0123456789") == value.npos;
  return hint.found ? !HasWord(" bool float int str ", Trim(SplitAt(hint.after, "=").before)) : !isNumber;
}

// "x = " + x
std::string PrintText(const Node* node, std::string_view variable) {
  const std::string form(WordsOf(node).debugText);
  return Fill(MayBeTuple(node) ? ReplaceAll(form, "(%value)", "(%value,)") : form, variable);
}

// As the source calls it: "$x" where the outline says x, and without the words that declare it.
std::string VariableName(Node* node) {
  const GenerationRun run(DocumentOf(node));
  const std::string name = run.generator ? run.generator->DataName(run, node) : node->rec.name;
  static const Regex kDeclared("^([A-Za-z_]+ +)+");
  const RegexMatch words = kDeclared.Find(name);
  std::string variable = words ? name.substr(words.length) : name;
  if (IsScriptLanguage(run.language)) {  // "*rest", "&block", "size:", "size: int"
    variable.erase(0, variable.find_first_not_of("*&."));
    for (TopLevelScan sign(variable, run.language); sign.Next();)
      if (*sign == ':') return variable.substr(0, sign.At());
  }
  const size_t last = variable.rfind(", ");
  if (last == variable.npos || Contains("({[", variable.substr(0, 1))) return variable;
  if ((IsPythonLanguage | IsRubyLanguage)(run.language)) return "[" + variable + "]";
  variable.erase(0, variable.find_first_not_of(" *&", last + 1));  // "int i, sum = 0" gives that one a value
  return variable.substr(0, variable.find('['));
}

struct PrintPlace {
  Place place = Place::After;
  Node* anchor = nullptr;
};

// "when 1", which only another branch can follow.
bool IsBranchOfSwitch(const Node* node) {
  constexpr KeywordSet kBranches{kwCase, kwDefault, kwElse, kwWhen};
  const Node* const owner = MemberOwner(node);
  if (IsPythonLanguage(GetTreeLanguage(node)) && node->rec.name == "case")  // of "match n:"
    return owner && owner->rec.name.starts_with("match ");
  return IsFuncNode(node) && (kBranches(KeywordOf(node)) || node->rec.name == "in") &&
         KeywordSet{kwCase, kwSwitch}(KeywordOf(owner));
}

// In Ruby and Perl a function gives what its last statement does, also from within a condition.
bool GivesResult(Node* node) {
  constexpr KeywordSet kWithoutValue{kwEnsure, kwFinally, kwFor, kwForEach, kwUntil, kwWhile};
  constexpr KeywordSet kBlocks{kwBegin,  kwCase,   kwElse,   kwElseIf, kwIf,
                               kwRescue, kwSwitch, kwUnless, kwWhen,   kwDefault};
  if (!(IsPerlLanguage | IsRubyLanguage)(GetTreeLanguage(node))) return false;
  for (;;) {
    const Node* next = GetNextCodeSibling(node);
    Node* owner = MemberOwner(node);
    const Node* head = kContinuations(KeywordOf(node)) ? FirstOfStatement(node) : nullptr;
    if (head && (IsOutNode(head) || KeywordOf(head) == kNoKeyword)) return true;  // of "x = begin" or a method
    if (next && !kContinuations(KeywordOf(next)) && !IsBranchOfSwitch(node)) return false;
    if (!owner->Parent()) return false;
    const TKeywordCode code = KeywordOf(owner);
    if (IsClassNode(owner) || kWithoutValue(code)) return false;
    if (!kBlocks(code)) return true;
    node = owner;
  }
}

// Behind a jump nothing is reached, and behind the last value of a function the print would be what it gives.
PrintPlace PlaceBehind(Node* node) {
  if (IsBranchOfSwitch(node) && node->HasChildren()) return {Place::FirstChild, node};
  constexpr KeywordSet kJumps{kwBreak, kwContinue, kwExit, kwGoto, kwLast, kwNext, kwRaise, kwRedo, kwReturn, kwThrow};
  Node* last = LastOfStatement(node);
  const bool isJump = IsFuncNode(last) && kJumps(KeywordOf(last));
  if (isJump || (!IsDataNode(node) && GivesResult(last))) return {Place::Before, FirstOfStatement(node)};
  return {Place::After, last};
}

PrintPlace PlaceFor(Node* variable) {
  if (!IsArgumentNode(variable))
    return IsInNode(variable) ? PrintPlace{Place::Before, FirstOfStatement(variable)} : PlaceBehind(variable);
  while (IsArgumentNode(variable->NextSibling())) variable = variable->NextSibling();
  return {Place::After, variable};
}

// Members and what stands outside of functions are only declared there, and items of a list are no statements.
bool CanPrintAt(const Node* node) {
  const int language = GetTreeLanguage(node);
  const Node* owner = MemberOwner(node);
  if (HoldsElements(owner) || (IsScriptLanguage(language) && IsFuncNode(owner) && PassesValues(owner, language)))
    return false;
  if (IsClassNode(owner)) return IsPythonLanguage(language) || IsRubyLanguage(language);
  return owner->Parent() || !(IsCOrCppLanguage | IsClassLanguage)(language);
}

struct CallPrint {
  Place place = Place::After;
  std::string text;  // empty: there is nothing to print
};
// In Perl a call names the variable that it changes or asks for.
CallPrint PrintOfPerlCall(const Node* node) {
  const std::string& name = node->rec.name;
  const std::string head = GetNodeHeadText(node);
  if (head.empty() || IsPlainInNode(GetPrevCodeSibling(node)))
    return {};  // nothing may come between it and its operand
  // The first word that is a variable, without what would end the string.
  const auto print = [&](Place place, std::string_view text) {
    for (const std::string& word : Split(text, " ")) {
      const size_t start = word.find_first_of("$@%");
      if (start == word.npos || start + 1 == word.size()) continue;
      const std::string_view variable = std::string_view(word).substr(start);
      const std::string_view whole = variable.substr(0, variable.find_first_of(",;)"));
      return ClosingBrackets(whole).empty() ? CallPrint{place, PrintText(node, whole)} : CallPrint();
    }
    return CallPrint();
  };
  if (name == "return" && ClosingBrackets(head).empty()) {
    size_t end = head.size();  // "1 if $x" returns only then
    for (const std::string_view word : {" if ", " unless "}) end = std::min(end, PosOutsideQuotes(word, head));
    return {Place::Before, "\"returned \" . (" + head.substr(0, end) + ")" + head.substr(end)};
  }
  if (name == "push") return print(Place::After, SplitAt(head, ",").before);
  if (name == "print") return print(Place::After, Contains(head, " ") ? SplitAt(head, " ").before : "");
  const bool isCondition = name == "if" || name == "unless";
  if (isCondition || HasWord(" elsif for foreach while ", name)) {
    const bool hasList = name == "foreach" && head.starts_with('(');
    return print(isCondition ? Place::Before : Place::FirstChild, hasList ? "$_" : std::string_view(head));
  }
  return print(Place::After, head.starts_with('$') && !Contains(head, ",") && !Contains(head, " ") ? head : "");
}

bool IsPerlCall(const Node* node) { return IsFuncOrVirtualNode(node) && IsPerlLanguage(GetTreeLanguage(node)); }

// A member of a class or of the program, whatever directives and parts stand around it, and no call.
bool IsDefinedFunction(const Node* node) {
  const int language = GetTreeLanguage(node);
  if (!IsFuncOrVirtualNode(node) || !node->Parent() || IsPhpBlockNode(node) || IsKeyword(node->rec.name, language))
    return false;
  const Node* owner = MemberOwner(node);
  if (IsClassNode(owner)) return true;
  const bool isScript = IsScriptLanguage(language);
  return (!owner->Parent() || IsPhpBlockNode(owner)) &&
         (!isScript || node->HasChildren() || GetNodeHeadText(node).empty());
}

}  // namespace

bool SaysWhatToPrint(const Node* node) {
  return IsDataNode(node) || (IsPerlCall(node) && !PrintOfPerlCall(node).text.empty());
}

EmptyPrint InsertDebugPrintNode(Node* node) {
  const std::string title = PrintTitle(node);
  const PrintPlace place = PlaceBehind(node);
  return {CreateNode(place.place, place.anchor, title, "\"\""), title.size() + std::string_view(" // \"").size()};
}

Node* InsertDebugPrintFor(Node* node, std::string_view selectedText) {
  const std::string shown = DisplayedTitle(node);
  const size_t comment = shown.find(" // ");
  const bool isBefore = IsFuncOrVirtualNode(node) || comment == std::string::npos || comment < shown.find(selectedText);
  return CreateNode(isBefore ? Place::Before : Place::After, node, PrintTitle(node), PrintText(node, selectedText));
}

Node* InsertDebugPrints(const std::vector<Node*>& siblings) {
  if (siblings.empty() || !IsProgrammingLanguage(GetNodeLanguage(siblings.front()))) return nullptr;
  Node* last = nullptr;
  for (size_t i = siblings.size(); i-- > 0;) {
    Node* node = siblings[i];
    ShowProgress({siblings.size() - i, siblings.size(), "DebugPrint 生成中... ", "Generating DebugPrint... "});
    if (!CanPrintAt(node)) continue;
    if (IsDataNode(node)) {
      const PrintPlace place = PlaceFor(node);
      const std::string name = VariableName(node);
      const bool hidesResult = place.place == Place::After && !IsArgumentNode(node) && GivesResult(place.anchor);
      last = CreateNode(place.place, place.anchor, PrintTitle(node), PrintText(node, name));
      if (hidesResult) CreateNode(Place::After, last, name + " (in)");
    } else if (IsPerlCall(node)) {
      const CallPrint print = PrintOfPerlCall(node);
      if (!print.text.empty()) last = CreateNode(print.place, node, PrintTitle(node), print.text);
    } else if (IsFuncOrVirtualNode(node)) {
      last = InsertDebugPrintNode(node).node;
    }
  }
  return last;
}

Node* InsertEntryTrace(Node* node) {
  while (node && !IsDefinedFunction(node)) node = node->Parent();
  if (!node || !IsProgrammingLanguage(GetNodeLanguage(node))) return nullptr;
  const LanguageTable& table = WordsOf(node);
  std::vector<std::string> names, items;
  bool mayBeTuple = false;
  Node* lastArgument = nullptr;
  for (Node* child = node->FirstChild(); child && IsArgumentNode(child); child = child->NextSibling()) {
    lastArgument = child;
    const std::string name = VariableName(child);
    if (name.empty() || name == "/") continue;  // "def f(a, /, *, b)"
    mayBeTuple = MayBeTuple(child);
    names.push_back(name);
    items.push_back(Fill(table.traceItem, name));
  }
  // Nothing may come before what a constructor gives its base.
  Node* baseCall = IsConstructorNode(node) ? FindChild(node, IsSuperNode) : nullptr;
  std::string text = "\"" + ReplaceAll(table.traceText, "%name", node->rec.name);
  if (lastArgument) text += "(" + Join(items, ", ") + ")";
  text += '"';
  const std::string list = Join(names, ", ");
  const std::string_view end = names.size() > 1 ? ")" : ",)";
  if (!names.empty())
    text += Fill(table.traceEnd, names.size() > 1 || mayBeTuple ? "(" + list + std::string(end) : list);
  const std::string title = std::string(table.trace) + " ()";
  Node* before = baseCall ? baseCall : lastArgument;
  return before ? CreateNode(Place::After, before, title, text) : CreateNode(Place::FirstChild, node, title, text);
}
