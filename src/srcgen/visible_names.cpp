#include "srcgen/visible_names.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/regex.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/text_scan.h"
#include "srcgen/data_statements.h"

bool IsLocalName(std::string_view name) {
  return !name.empty() && name.find_first_of(".@>:[( ") == name.npos && name != "_";
}

// "list.each do |x| ()" and "list.each () // do |x|"; what both say of it.
static std::string HeadOfRubyBlock(const Node* node) {
  if (!IsRubyLanguage(GetTreeLanguage(node)) || !IsFuncNode(node)) return "";
  const std::string head = node->rec.name + " " + std::string(Trim(GetNodeHeadText(node)));
  static const Regex kOpen(R"( (do|\{)( \|[^|]*\|)? *$)");
  return kOpen.Matches(head) ? head : "";
}

bool IsLoop(const Node* node) {
  return IsLoopNode(node) || FunctionNamed{"foreach"}(node) || !HeadOfRubyBlock(node).empty();
}

namespace {

// "Exception e", "ValueError as e", "Broken => e"
std::vector<DeclaredName> DeclaredByCatch(const std::string& head, int language) {
  const size_t blank = head.rfind(' ');
  const std::string name = head.substr(blank + 1);
  const bool hasType = blank != head.npos;
  if (!IsLocalName(name) || (!hasType && !IsJavaScriptLanguage(language))) return {};
  return {{name, hasType ? head.substr(0, blank) : ""}};
}

// "Dim f As Integer, list(3) As String", "Dim i%, n%"
std::vector<DeclaredName> DeclaredByDim(const std::string& head) {
  std::vector<DeclaredName> variables;
  for (const std::string& each : SplitAtCommas(head)) {
    const std::string_view name = Trim(each);
    variables.push_back({std::string(name.substr(0, name.find_first_of(" (%&!#$@"))), ""});
  }
  return variables;
}

// "int i = 0; i < n; i++", "const auto& shape : shapes", "key, value in pairs" and "$list as $item" declare, too.
std::vector<DeclaredName> DeclaredByHead(const Node* node, int language) {
  const std::string head = GetNodeHeadText(node);
  constexpr KeywordSet kCatches{kwCatch, kwExcept, kwRescue};
  if (IsFuncNode(node) && kCatches(KeywordOf(node))) return DeclaredByCatch(head, language);
  if (const std::string block = HeadOfRubyBlock(node); !block.empty()) {
    std::vector<DeclaredName> variables;
    const std::string_view names = SplitAt(block, "|").after;
    for (const std::string& each : Split(names.substr(0, names.find('|')), ", ")) {
      if (IsLocalName(each)) variables.push_back({each, ""});
    }
    return variables;
  }
  if (IsBasicLanguage(language) && HasWord(" dim static ", LowerCase(node->rec.name))) return DeclaredByDim(head);
  if (!IsLoop(node)) return {};
  std::string declared = head.substr(0, std::min(head.find(" as "), head.find(" (")));
  if (IsPhpLanguage(language)) {
    declared = ReplaceAll(SplitAt(head, " as ").after, " => ", ", ");
  } else if (!IsPerlLanguage(language)) {
    size_t end = head.npos;
    for (const std::string_view word : {" = ", " : ", " in ", " of "}) end = std::min(end, head.find(word));
    declared = end == head.npos ? "" : head.substr(0, end);
  }
  if (declared.find_first_of(";=()") != declared.npos) return {};
  std::vector<DeclaredName> variables;
  for (const std::string& part : SplitAtCommas(declared)) {  // "Map.Entry<String, Integer> each"
    const std::string each(Trim(part));
    const size_t blank = each.rfind(' ');
    const std::string name = each.substr(blank + 1);
    if (IsLocalName(name) && (blank != each.npos || !WritesTypes(language)))
      variables.push_back({name, blank == each.npos ? "" : each.substr(0, blank)});
  }
  return variables;
}

// "first: nil", "*days" and "&block" in Ruby, "size: int" and "**more" in Python, "...rest" in JavaScript
std::string NameOfArgument(const Node* node) {
  std::string_view name = BehindHint(node->rec.name);
  if (!HasSignsOfArguments(GetTreeLanguage(node)) || name.starts_with('{')) return std::string(name);
  name.remove_prefix(std::min(name.find_first_not_of("*&."), name.size()));
  return std::string(name.substr(0, name.find_first_of(" :=")));
}

}  // namespace

std::vector<DeclaredName> DeclaredBy(Node* node, int language) {
  const std::string head = GetNodeHeadText(node);
  const std::string type(Trim(SplitAtDoubleSpace(head).head));
  if (IsLeafNode(node) && IsArgumentNode(node)) return {{NameOfArgument(node), WritesTypes(language) ? type : ""}};
  std::vector<DeclaredName> variables = VariablesOf(node);
  const bool hasType = IsDeclaringNode(node) || (variables.size() > 1 && !variables[0].type.empty());
  std::erase_if(variables, [](const DeclaredName& each) { return !IsLocalName(each.name); });
  const bool isVariable =
      IsOutNode(node) && !variables.empty() && !type.starts_with('[') && (!WritesTypes(language) || hasType);
  return isVariable ? variables : DeclaredByHead(node, language);
}

void AddNew(std::vector<DeclaredName>& variables, const std::vector<DeclaredName>& more) {
  for (const DeclaredName& each : more) {
    if (std::ranges::none_of(variables, [&](const auto& known) { return known.name == each.name; }))
      variables.push_back(each);
  }
}

std::vector<DeclaredName> VisibleAt(Node* statement, const Node* function, int language) {
  std::vector<DeclaredName> variables;
  for (Node* around = statement; around != function; around = around->Parent()) {
    std::vector<DeclaredName> level;
    for (Node* node = around->Parent()->FirstChild(); node != around; node = node->NextSibling()) {
      if (!IsLoop(node) || KnowsBehindLoop(language)) AddNew(level, DeclaredBy(node, language));
    }
    if (around->Parent() != function) AddNew(level, DeclaredByHead(around->Parent(), language));
    variables.insert(variables.begin(), level.begin(), level.end());
  }
  return variables;
}
