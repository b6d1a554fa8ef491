#include "srcgen/visible_names.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/regex.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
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

bool DeclaresObjects(const Node* row) {
  return IsCppLanguage(GetTreeLanguage(row)) && IsFuncNode(row) && !row->HasChildren() &&
         PosTopLevelSpace(row->rec.name, GetTreeLanguage(row)) != std::string::npos;
}

namespace {

// "a", "b" and "more" of "{ a, key: b = 3 }" and "(a, [b, *more])"; a variable alone as it is.
std::vector<DeclaredName> TakenApart(const DeclaredName& variable, int language) {
  const std::string& pattern = variable.name;
  if (pattern.empty() || !(Contains("{[(*&.", pattern.substr(0, 1)) || pattern.starts_with("list("))) return {variable};
  std::vector<DeclaredName> names;
  for (const NameUse& use : NamesIn(pattern, language)) {
    const size_t begin = use.begin - (use.sigil != 0);
    const std::string_view before = TrimRight(std::string_view(pattern).substr(0, begin));
    const bool isSet = before.empty() || Contains("{[(,*&:.>", before.substr(before.size() - 1));  // no value of one
    if (use.role == NameRole::Own && isSet)
      names.push_back({pattern.substr(begin, use.end - begin), variable.type, variable.value});
  }
  return names;
}
std::vector<DeclaredName> NamesOfList(std::string_view list, int language) {
  std::vector<DeclaredName> names;
  for (const std::string& each : SplitAtCommas(list)) AddNew(names, TakenApart({each, ""}, language));
  std::erase_if(names, [](const DeclaredName& each) { return !IsLocalName(each.name); });
  return names;
}

// "b" of "a = b = 3" and "if (b := next())": what a value sets, too.
std::vector<DeclaredName> SetInValue(const std::string& source, int language) {
  std::vector<DeclaredName> names;
  if (!KnowsBehindBlock(language) || !Contains(source, "=")) return names;
  for (const NameUse& use : NamesIn(source, language)) {
    static const Regex kSet("^ ?(=[^=>~]|:= )");
    const size_t begin = use.begin - (use.sigil != 0);
    if (use.role == NameRole::Own && kSet.Matches(std::string_view(source).substr(use.end)))
      AddNew(names, {{source.substr(begin, use.end - begin), ""}});
  }
  return names;
}

// "open(my $in, '<', $file)" and "(my $name = $file) =~ s/a/b/" of Perl, but not "map { my $name = $_; ... } @list"
std::vector<DeclaredName> DeclaredWithin(const std::string& source) {
  std::vector<DeclaredName> names;
  static const Regex kWord(R"(\bmy (\([^()]*)?$)");
  for (const NameUse& use : NamesIn(source, kPerl)) {
    if (use.sigil != '$' || use.isInText) continue;  // "This is my $name"
    const std::string_view before = std::string_view(source).substr(0, use.begin - 1);
    const bool isInBlock = std::ranges::count(before, '{') > std::ranges::count(before, '}');
    if (!isInBlock && kWord.Matches(before))
      AddNew(names, {{source.substr(before.size(), use.end - before.size()), "my"}});
  }
  return names;
}

// "Exception e", "ValueError as e", "Broken => e"
std::vector<DeclaredName> DeclaredByCatch(const std::string& head, int language) {
  if (head.starts_with('{') || head.starts_with('[')) return NamesOfList(head, language);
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
    const std::string_view names = SplitAt(block, "|").after;
    return NamesOfList(names.substr(0, names.find('|')), language);
  }
  if (IsBasicLanguage(language) && HasWord(" dim static ", LowerCase(node->rec.name))) return DeclaredByDim(head);
  if (HasWord(" global nonlocal ", node->rec.name)) return NamesOfList(head, language);
  if (IsPythonLanguage(language) && node->rec.name.ends_with("with")) {
    std::vector<DeclaredName> files;
    for (const std::string& each : SplitAtCommas(head))
      AddNew(files, NamesOfList(SplitAt(each, " as ").after, language));
    return files;
  }
  if (IsPerlLanguage(language) && !node->HasChildren()) return DeclaredWithin(node->rec.name + " " + head);
  static const Regex kInCondition(R"(^[\w:<>, *&]+[ *&](\w+|\[[\w, ]+\]) = )");  // "auto* coin = find(x)" of "if"
  const bool isCondition = IsCppLanguage(language) && node->HasChildren() && kInCondition.Matches(head);
  if (!IsLoop(node) && !isCondition) return SetInValue(head, language);
  const bool isClause = Contains(head, ";");  // "int i = 0, *end = list; i < n; i++"
  std::string declared(isClause ? SplitAt(head, ";").before
                                : head.substr(0, std::min(head.find(" as "), head.find(" ("))));
  if (IsPhpLanguage(language) && !isClause) {
    declared = ReplaceAll(SplitAt(head, " as ").after, " => ", ", ");
  } else if (!IsPerlLanguage(language) && !isClause) {
    size_t end = head.npos;
    for (const std::string_view word : {" = ", " : ", " in ", " of "}) end = std::min(end, head.find(word));
    declared = end == head.npos ? "" : head.substr(0, end);
  }
  if (!WritesTypes(language) && !isClause) {  // "const [key, { size }]"
    for (const std::string_view word : {"const ", "let ", "my ", "var "})
      if (declared.starts_with(word)) declared.erase(0, word.size());
    const std::vector<DeclaredName> names = NamesOfList(declared, language);
    return names.empty() ? SetInValue(head, language) : names;  // "while y = go"
  }
  std::vector<DeclaredName> variables;
  for (const DeclaredName& each : VariablesIn(declared, "", language))  // "Map.Entry<String, Integer> each"
    AddNew(variables, TakenApart(each, language));
  std::erase_if(variables, [&](const DeclaredName& each) {
    return !IsLocalName(each.name) || (each.type.empty() && WritesTypes(language));
  });
  return variables;
}

// "first: nil", "*days" and "&block" in Ruby, "size: int" and "**more" in Python, "...rest" in JavaScript
std::string NameOfArgument(const Node* node) {
  std::string_view name = BehindHint(node->rec.name);
  if (!HasSignsOfArguments(GetTreeLanguage(node)) || name.starts_with('{') || name.starts_with('['))
    return std::string(name);
  name.remove_prefix(std::min(name.find_first_not_of("*&."), name.size()));
  return std::string(name.substr(0, name.find_first_of(" :=")));
}

}  // namespace

std::vector<DeclaredName> SetBy(const Node* leaf) {
  const int language = GetTreeLanguage(leaf);
  std::vector<DeclaredName> variables, said = VariablesOf(leaf);
  const std::string title = said[0].name;
  const bool saysWord = HasWord(" auto const let my var ", SplitAt(title, " ").before);  // "const { a, b } (out)"
  if (said.size() == 1 && (saysWord || DeclaresObjects(leaf))) said = VariablesIn(title, said[0].type, language);
  for (DeclaredName& each : said) {
    const size_t value = IsCppLanguage(language) ? each.name.find_first_of("({", 1) : each.name.npos;  // "list{1, 2}"
    each.name.resize(std::min(value, each.name.size()));
    AddNew(variables, TakenApart(each, language));
  }
  AddNew(variables, SetInValue(GetNodeHeadText(leaf), language));
  return variables;
}

std::vector<DeclaredName> DeclaredBy(Node* node, int language) {
  const std::string head = GetNodeHeadText(node);
  const std::string type(Trim(SplitAtDoubleSpace(head).head));
  if (IsLeafNode(node) && IsArgumentNode(node)) return {{NameOfArgument(node), WritesTypes(language) ? type : ""}};
  std::vector<DeclaredName> variables = SetBy(node);
  const bool hasType = IsDeclaringNode(node) || (variables.size() > 1 && !variables[0].type.empty());
  std::erase_if(variables, [](const DeclaredName& each) { return !IsLocalName(each.name); });
  const bool isVariable = DeclaresObjects(node) || (IsOutNode(node) && !variables.empty() && !type.starts_with('[') &&
                                                    (!WritesTypes(language) || hasType));
  return isVariable ? variables : DeclaredByHead(node, language);
}

void AddNew(std::vector<DeclaredName>& variables, const std::vector<DeclaredName>& more) {
  for (const DeclaredName& each : more) {
    if (std::ranges::none_of(variables, [&](const auto& known) { return known.name == each.name; }))
      variables.push_back(each);
  }
}

// A function or a class within a function and what that imports are variables of it, too: "json, os.path as way".
static std::vector<DeclaredName> NamedWithin(const Node* row, bool isDefinition) {
  if (isDefinition && !IsLeafNode(row) && IsOneName(row->rec.name)) return {{row->rec.name, ""}};
  if (!HasWord(" from import ", row->rec.name)) return {};
  std::vector<DeclaredName> names;
  const std::string head = GetNodeHeadText(row);
  const TextPair parts = SplitAt(head, " import ");  // "json import load as read"
  for (const std::string& each : SplitAtCommas(parts.found ? parts.after : head)) {
    const TextPair name = SplitAt(each, " as ");
    names.push_back({std::string(name.found ? name.after : SplitAt(each, ".").before), ""});
  }
  return names;
}

// What a row in front of a statement leaves to that; in some languages also what its block sets, in JavaScript by
// "var".
static void AddLeft(std::vector<DeclaredName>& variables, Node* row, const Node* function, bool isInBlock) {
  const int language = GetTreeLanguage(row);
  for (const DeclaredName& each : DeclaredBy(row, language)) {
    const bool hasOwn = IsLoop(row) || (IsCppLanguage(language) && IsFuncNode(row) && row->HasChildren());
    const bool isKnown = (!hasOwn || KnowsBehindLoop(language)) && (!isInBlock || KnowsBehindBlock(language));
    if (isKnown || (each.type == "var" && IsJavaScriptLanguage(language)))
      AddNew(variables, TakenApart(each, language));
  }
  const bool isDefinition = IsClassNode(row) || GetEnclosingDeclNode(row) == row;
  if (function->Parent() && (IsJavaScriptLanguage | IsPythonLanguage)(language))
    AddNew(variables, NamedWithin(row, isDefinition));
  const bool isBlock = !isDefinition && (KnowsBehindBlock | IsJavaScriptLanguage)(language);
  for (Node* child = isBlock ? row->FirstChild() : nullptr; child; child = child->NextSibling())
    AddLeft(variables, child, function, true);
}

// The parameters of "add ($self, @items)" and "public Box(int n, /* why */ String name)", which have no rows.
static std::vector<DeclaredName> DeclaredByTitle(const Node* function) {
  const int language = GetTreeLanguage(function);
  static const Regex kRemark(R"(/\*[^*]*\*/)");
  const std::string title =
      kRemark.ReplaceAll(function->rec.name + (IsPerlLanguage(language) ? GetNodeHeadText(function) : ""), "");
  const size_t open = title.find('('), close = open == title.npos ? title.npos : FindClosing(title, open);
  if (close == title.npos) return {};
  const std::string list = title.substr(open, close + 1 - open);
  if (!WritesTypes(language)) return TakenApart({list, ""}, language);
  std::vector<DeclaredName> names;
  for (const std::string& each : SplitAtCommas(list.substr(1, list.size() - 2)))
    AddNew(names, VariablesIn(each, "", language));
  return names;
}

std::vector<DeclaredName> VisibleAt(Node* statement, const Node* function, int language) {
  std::vector<DeclaredName> variables;
  for (Node* around = statement; around != function; around = around->Parent()) {
    std::vector<DeclaredName> level;
    if (around->Parent() == function) level = DeclaredByTitle(function);
    for (Node* node = around->Parent()->FirstChild(); node != around; node = node->NextSibling()) {
      AddLeft(level, node, function, false);
    }
    if (around->Parent() != function) AddNew(level, DeclaredByHead(around->Parent(), language));
    std::erase_if(level, [&](const DeclaredName& each) {
      return std::ranges::any_of(variables, [&](const DeclaredName& inner) { return inner.name == each.name; });
    });
    variables.insert(variables.begin(), level.begin(), level.end());
  }
  return variables;
}
