#include "outline/function_values.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "outline/title.h"

namespace {

constexpr size_t npos = std::string_view::npos;

// Only a list of parameters, or the arrow behind it, makes a body of the braces.
bool OpensBody(std::string_view text) {
  if (!text.ends_with('{')) return false;
  text = TrimRight(text.substr(0, text.size() - 1));
  const size_t result = text.rfind(") -> ");  // "[](int a) -> bool {"
  if (result != npos && text.find_first_of("{}();", result + 1) == npos) return true;
  static const Regex kTyped("\\) ?: ?[?]?[A-Za-z_\\\\|]+$");  // "function($a): int {" of PHP
  if (kTyped.Find(text)) return true;
  static const Regex kClass("(^|[ (])new class( ?\\([^{}]*\\))?[^{}()]*$");  // that of PHP has methods
  if (kClass.Find(text)) return true;
  static const Regex kMatch("(^| )match ?\\([^{}]*\\)$");  // which holds pairs
  if (kMatch.Find(text)) return false;
  const size_t captures = text.ends_with(']') ? text.rfind('[') : npos;  // "run([this] {", but "int a[3] {"
  const std::string_view before = captures == npos ? std::string_view() : TrimRight(text.substr(0, captures));
  if (!before.empty() && (Contains("(,=", before.substr(before.size() - 1)) || before.ends_with("return"))) return true;
  if (text.ends_with("sub") && (text == "sub" || Contains(" (", text.substr(text.size() - 4, 1)))) return true;
  if (text.ends_with(" mutable")) text = TrimRight(text.substr(0, text.size() - 8));
  return text.ends_with(')') || text.ends_with("=>") || text.ends_with("->");
}

// The last "{}" or "[]" that stands in no quotes.
size_t FindLastEmpty(std::string_view brackets, std::string_view text) {
  size_t last = text.rfind(brackets);
  if (last == npos || text.find_first_of("\"'`") > last) return last;
  last = npos;
  for (size_t at = PosOutsideQuotes(brackets, text); at != npos;) {
    last = at;
    const size_t next = PosOutsideQuotes(brackets, text.substr(at + 2));
    at = next == npos ? npos : at + 2 + next;
  }
  return last;
}
// "{ }" for each "{}", which is no place for what stands below the node then.
std::string WithFilledBrackets(std::string text) {
  for (const std::string_view brackets : {"{}", "[]"}) {
    for (size_t at; (at = FindLastEmpty(brackets, text)) != npos;) text.insert(at + 1, 1, ' ');
  }
  return text;
}

// An expression below the arrow needs no braces.
bool HasBodyBelow(const Node* node, std::string_view text, int language) {
  if (!node->HasChildren() || !LacksBraces(text)) return false;
  if (text.ends_with("sub")) return node->rec.name == "return" && IsPerlLanguage(language);
  if (!text.ends_with("=>")) return IsFuncOrVirtualNode(node) && IsWebScriptLanguage(language);
  return IsJavaScriptLanguage(language) && !AllChildren(node, IsInNode);
}

}  // namespace

std::string_view TextUpToBody(std::string_view text) {
  if (text.ends_with('{')) return text;
  for (size_t braces = FindLastEmpty("{}", text); braces != npos;
       braces = FindLastEmpty("{}", text.substr(0, braces))) {
    if (OpensBody(text.substr(0, braces + 1))) return text.substr(0, braces + 1);
  }
  return {};
}

bool LacksBraces(std::string_view text) {
  static const Regex kFunction("(^|[(, ])function ?[*]? ?[a-zA-Z_0-9$]*\\([^()]*\\)( use \\([^()]*\\))?$");
  return text.ends_with("=>") || text == "sub" || text == "return sub" || (text.ends_with(')') && kFunction.Find(text));
}

// "/" of "replace(/"/g, b)", but not of "a / b" and "// a".
static bool BeginsPattern(std::string_view text, size_t at) {
  const std::string_view before = TrimRight(text.substr(0, at)), behind = text.substr(at + 1);
  return !before.empty() && Contains("(,=:[!&|?", before.substr(before.size() - 1)) && Contains(behind, "/") &&
         !Contains("/*", behind.substr(0, 1));
}

std::string ClosingBrackets(std::string_view text) {
  constexpr std::string_view kOpen = "([{", kClose = ")]}";
  std::string closing;
  char quote = 0;
  for (size_t at = 0; at < text.size(); ++at) {
    const char c = text[at];
    if (quote) {
      if (c == '\\') ++at;
      if (c == quote) quote = 0;
    } else if (c == '"' || c == '\'' || c == '`' || (c == '/' && BeginsPattern(text, at))) {
      quote = c;
    } else if (const size_t open = kOpen.find(c); open != npos) {
      closing += kClose[open];
    } else if (!closing.empty() && c == closing.back()) {
      closing.pop_back();
    }
  }
  std::reverse(closing.begin(), closing.end());
  return closing;
}

bool OpensFunctionValue(std::string_view statement) {
  statement = Trim(statement);
  if (!OpensBody(statement)) return false;
  if (ClosingBrackets(statement).size() > 1 || statement.starts_with("return ")) return true;
  for (TopLevelScan scan(statement, kNone); scan.Next();) {
    if (statement.substr(scan.At()).starts_with(" = ")) return true;  // unlike that of "f(a = 5) {"
  }
  return false;
}

bool HoldsFunctionValue(const Node* node) {
  if (!node || !(IsLeafNode(node) || node->rec.name == "return")) return false;
  const std::string typed = GetNodeHeadText(node);
  const std::string& head = typed.empty() ? node->rec.name : typed;
  if (HasBodyBelow(node, head, GetTreeLanguage(node))) return true;
  const std::string_view text = TextUpToBody(head);
  if (!OpensBody(text)) return false;
  const bool isPair = text.ends_with("=> {") || text.ends_with("=>{");  // "a => {" of a hash
  return !(isPair && (IsPerlLanguage | IsRubyLanguage)(GetTreeLanguage(node)));
}

bool PassesFunctionValue(const Node* node, int language) {
  if (IsPerlLanguage(language)) {
    return IsFuncOrVirtualNode(node) && node->HasChildren() && OpensBody(TextUpToBody(GetNodeHeadText(node)));
  }
  if (!PassesFunctions(language) || !IsFuncOrVirtualNode(node) || !node->HasChildren() || node->rec.name == "return") {
    return false;
  }
  const Node* owner = MemberOwner(node);
  const bool isAtTop = !owner || !owner->Parent();
  if (IsClassNode(owner) || (isAtTop && !IsWebScriptLanguage(language))) return false;
  const std::string head = GetNodeHeadText(node);
  if (!head.empty()) return OpensBody(TextUpToBody(head)) || HasBodyBelow(node, head, language);
  const std::string& name = node->rec.name;  // "(function() {", "var f = x -> {"
  return OpensFunctionValue(name) || (name.ends_with("=>") && HasBodyBelow(node, name, language));
}

bool GoesOnWithCall(const Node* node) {
  const std::string_view name = node ? std::string_view(node->rec.name) : "";
  return IsLeafNode(node) && (name.starts_with('.') || name.starts_with("->")) &&
         (name.ends_with(')') || HoldsFunctionValue(node)) && !IsBasicLanguage(GetNodeLanguage(node));
}

std::string_view TextUpToList(std::string_view text, int language) {
  if (!IsJavaScriptLanguage(language) || text.empty() || Contains("([{", text.substr(text.size() - 1))) return text;
  size_t open = text.ends_with("[],") ? text.size() - 3 : FindLastEmpty("{}", text);
  if (open == npos) open = FindLastEmpty("[]", text);
  return open == npos || !TextUpToBody(text).empty() ? text : text.substr(0, open + 1);
}

bool PassesList(const Node* node) {
  if (!IsFuncOrVirtualNode(node)) return false;
  const int language = GetTreeLanguage(node);
  constexpr KeywordSet kCalls{kNoKeyword, kwPrint, kwRaise, kwReturn, kwThrow};
  const Node* first = node->FirstChild();
  while (first && IsPatternOrCommentNode(first)) first = first->NextSibling();
  if (!IsScriptLanguage(language) || !kCalls(KeywordOf(node)) || !first) return false;
  const std::string typed = GetNodeHeadText(node);
  const std::string& whole = typed.empty() ? node->rec.name : typed;  // "return [ ()"
  const std::string head(TextUpToList(whole, language));
  const bool isMethod = IsJavaScriptLanguage(language) && !typed.empty() &&
                        Contains("{[", head.substr(head.size() - 1)) && IsFuncOrVirtualNode(first);
  if (!IsPlainInNode(first) && (typed.empty() || !IsOutNode(first)) && !isMethod) return false;
  const bool returnsIt = node->rec.name == "return" || node->rec.name.starts_with("return ");
  const bool mayBeCode = typed.empty() ? head.ends_with(" {") : head == "{";
  static const Regex kPair("^[^ ]+( =>|:) ");
  const bool isCode = mayBeCode && (typed.empty() || (IsPerlLanguage | IsRubyLanguage)(language)) &&
                      !(head == "{" && kPair.Find(first->rec.name));  // "name => 'x'"
  if (isCode && !returnsIt) return false;
  if (head.ends_with("=>") && IsJavaScriptLanguage(language)) return AllChildren(node, IsInNode);
  const bool isBehind = head.ends_with('[') && head.size() < whole.size() && !whole.ends_with("[],") && !returnsIt;
  return !head.empty() && Contains("([{,", head.substr(head.size() - 1)) && !ClosingBrackets(head).empty() &&
         !OpensBody(head) && !head.ends_with("sub {") && !isBehind;  // "f () // []" is given one more value
}

// "], {" and "show({", but not "x => {" and "} else {"
static bool OpensList(std::string_view line) {
  if (line.empty() || !Contains("[{", line.substr(line.size() - 1))) return false;
  const std::string_view before = TrimRight(line.substr(0, line.size() - 1));
  return line.ends_with('[') || before.ends_with("return") ||
         (!before.empty() && Contains("(,[=:?", before.substr(before.size() - 1)));
}

bool AwaitsList(const Node* node) {
  if (HoldsSourceLines(node)) return IsJavaScriptLanguage(GetNodeLanguage(node)) && OpensList(GetNodeBodyText(node));
  const std::string head = GetNodeHeadText(node);
  const bool isLabel = node->rec.name == "case" || node->rec.name == "default";  // "case 1: {"
  return IsJavaScriptLanguage(GetNodeLanguage(node)) && !node->HasChildren() && !head.empty() && !isLabel &&
         Contains("[{", head.substr(head.size() - 1)) && !OpensFunctionValue("f(" + head);
}

bool HoldsElements(const Node* node) { return (IsLeafNode(node) && !HoldsFunctionValue(node)) || PassesList(node); }

bool HoldsList(const Node* node) {
  if (PassesList(node)) return true;
  if (!IsLeafNode(node) || HoldsFunctionValue(node)) return false;
  const std::string head = GetNodeHeadText(node);
  const std::string_view text = TextUpToList(head.empty() ? node->rec.name : head, GetTreeLanguage(node));
  return text.ends_with('{') || text.ends_with('[') || (IsInOutNode(node) && text.ends_with('('));
}

bool IsElementOfList(std::string_view line) {
  line = Trim(line);
  return !line.empty() && !line.starts_with('_') && !line.starts_with("//") && !Contains(line, " // ");
}

void SetTextBehindFunctionValue(Node* node, std::string_view line) {
  const std::string head = GetNodeHeadText(node);
  line = Trim(line);
  while (line.ends_with(';')) line.remove_suffix(1);
  const std::string& typed = head.empty() ? node->rec.name : head;
  const bool isList = Contains("([", typed.substr(typed.size() - 1));
  std::string before = LacksBraces(typed) ? typed + " {" : isList ? typed : std::string(TextUpToBody(typed));
  const bool isGiven = IsFuncOrVirtualNode(node) && !head.empty() && node->rec.name != "return" &&
                       node->rec.name != "throw";  // the brackets of a call stand around it
  if (isGiven && line.ends_with(')')) line.remove_suffix(1);
  // As they are written without being named, also "} )".
  if (ReplaceAll(line, " ", "") == ClosingBrackets(before)) line = {};
  if (!line.empty() && isList) before = WithFilledBrackets(before);
  const std::string behind = WithFilledBrackets(std::string(line));
  if (!head.empty()) return SetNodeHead(node, before + behind);
  SetNodeTitle(node, before + behind + std::string(NodeKindSuffixes[node->rec.kind]));
}
