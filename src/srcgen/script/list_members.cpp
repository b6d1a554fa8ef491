#include "srcgen/script/list_members.h"

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/regex.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "srcgen/script/script_generator.h"

namespace {

bool IsQuoted(std::string_view text) {
  return text.size() > 1 && Contains("\"'", text.substr(0, 1)) && text.back() == text[0];
}

// "max(" with what it is called with below it: there Python has names too, but no texts for them.
bool IsCallOfPython(const Node* owner) {
  const std::string head = SourceHead(owner);
  return IsPythonLanguage(GetTreeLanguage(owner)) && head.size() > 1 && head.ends_with('(') &&
         IsPartOfName(head[head.size() - 2]);
}

// "Hash.new do |h, n|" and "if x" have statements below them.
bool HoldsCodeOfRuby(const Node* owner) {
  const int language = GetTreeLanguage(owner);
  if (!IsRubyLanguage(language) || !IsLeafNode(owner)) return false;
  const std::string typed = SplitAtDoubleSpace(SourceHead(owner)).tail;
  const std::string_view value = Trim(std::string_view(typed).substr(0, FindEndOfSteps(typed)));
  if (value.ends_with('|')) return true;
  const bool isFunction = value == "lambda" || value == "proc" || value.ends_with("Proc.new");
  return isFunction || EndOfBlock(TokensOf(value, language).code, language) == "end";
}

}  // namespace

size_t FindEndOfSteps(std::string_view head) {
  static const Regex kEnd("(^|do |[|] )end([.) ]|$)|[{|] [}]|^[}]");
  const RegexMatch match = kEnd.Find(head);
  if (!match) return head.npos;
  return match.In(head).ends_with('}') ? match.End() - 1 : head.find("end", match.start);
}

bool HoldsClass(const Node* owner) {
  static const Regex kClass("(^|[ (,])class( [^(){}=]*)?[{] ?[}]?[^{}]*$");
  return owner && owner->HasChildren() && !IsClassNode(owner) && IsJavaScriptLanguage(GetTreeLanguage(owner)) &&
         kClass.Find(SourceHead(owner));
}

bool HoldsMembersOrItems(const Node* owner) {
  if (HoldsCodeOfRuby(owner)) return false;
  // "n++", which what stands below it follows
  const bool isWhole = (IsInOutNode(owner) && !HoldsList(owner)) || IsWholeAbove(owner);
  return (IsLeafNode(owner) && !isWhole && !HoldsFunction(owner)) || PassesList(owner);
}

bool HasNextElement(const Node* element) {
  const Node* next = GetNextCodeSibling(element);
  return next && !Contains(")]}", next->rec.name.substr(0, 1));
}

std::string MakeMember(const GenerationRun& run, const Node* node) {
  const bool isMember = IsOutNode(node) && HoldsMembersOrItems(MemberOwner(node));
  const std::string& name = node->rec.name;
  if (!isMember || name.empty()) return {};
  const bool isNumber = name.find_first_not_of("0123456789") == name.npos;
  const bool isValue = isNumber || IsQuoted(name) || Contains("$@:[(", name.substr(0, 1));  // "[key]"
  if (!isValue && name.find_first_of(" =:,(){}") != name.npos) return {};                   // "a: 1" as it was typed
  const TypeAndName head = SplitAtDoubleSpace(SourceHead(node));
  std::string_view value = Trim(head.found ? head.tail : head.head);
  const bool isOpen = node->HasChildren() &&
                      (HoldsFunctionValue(node) || TextUpToList(value, run.language).size() < value.size());  // "{},"
  if (value.ends_with(',') && !isOpen) value = TrimRight(value.substr(0, value.size() - 1));
  if (value.empty() && !node->HasChildren()) return {};
  const std::string_view end = !node->HasChildren() && HasNextElement(node) ? "," : "";
  if (IsCallOfPython(MemberOwner(node)) && IsOneName(name)) return name + "=" + std::string(value).append(end);
  const bool isWord = IsOneName(name) && (IsAscii(name) || !IsPerlLanguage(run.language));
  const bool needsQuotes = !isValue && (!isWord || (IsPhpLanguage | IsPythonLanguage)(run.language));
  const std::string key = needsQuotes ? "\"" + name + "\"" : name;
  const bool hasArrow = HasPairsWithArrows(run.language) || (IsRubyLanguage(run.language) && !isWord);
  std::string text = key + (hasArrow ? " => " : ": ") + std::string(value);
  return text.append(end);
}

char BracketOf(const Node* value, int language) {
  if (IsPhpLanguage(language)) return '[';
  if (IsPythonLanguage(language) && IsArrayNode(value)) return '(';
  constexpr std::string_view kName = "([-\\w$]+|\\[[^]]*\\]|\"[^\"]*\"|'[^']*')";
  static const Regex kNamed("^[.][.][.]|^" + std::string(kName) + " ?:( |$)|^(async )?[*]?" + std::string(kName) +
                            "[(].*[{]$");
  const Node* nameless = nullptr;
  for (const Node* child = GetFirstCodeChild(value); child; child = GetNextCodeSibling(child)) {
    std::string_view text = child->rec.name;
    const TextPair words = SplitAt(text, " ");
    const bool isAccessor = words.found && IsAccessorWord(words.before, kJavaScript);
    if (!IsInNode(child) || isAccessor || kNamed.Find(text)) return '{';
    if (text.ends_with(',')) text.remove_suffix(1);
    if (!IsOneName(text)) nameless = child;  // "{a, b}" names what it holds
  }
  return nameless ? '[' : '{';
}
