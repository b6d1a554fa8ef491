#include "srcgen/compiled/c_debug_prints.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/defined_classes.h"
#include "outline/file_names.h"
#include "outline/names.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "outline/surroundings.h"
#include "outline/text_scan.h"
#include "outline/title.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/expressions.h"
#include "srcgen/node_rules.h"
#include "srcgen/source_text.h"
#include "srcgen/statements.h"
#include "srcgen/visible_names.h"

namespace {

// --- The type of a value

// "unsigned char *" of "static const unsigned char*", and of a name that the outline gives that type.
std::string TypeNamed(const Node* user, std::string_view text, bool isResolved = false) {
  constexpr std::string_view kLeftOut =
      " class const constexpr enum extern inline mutable register static struct typename union virtual volatile ";
  std::vector<std::string> words;
  const std::string spaced = ReplaceAll(ReplaceAll(ReplaceAll(text, "std::", ""), "*", " *"), "&", " ");
  for (const std::string& word : Split(spaced, " ")) {
    if (!word.empty() && !HasWord(kLeftOut, word)) words.push_back(word);
  }
  const std::string type = Join(words, " ");
  std::string meant;
  const auto isIt = [&](const Node* each) {
    const std::string head = SourceHead(each);
    if (each->rec.name == "using" && head.starts_with(type + " = ")) meant = head.substr(type.size() + 3);
    if (each->rec.name == "typedef" && head.ends_with(" " + type)) meant = head.substr(0, head.size() - type.size());
    return !meant.empty();
  };
  const bool isAlias = !isResolved && !type.empty() && FindMember(user->Owner().Root(), isIt);
  return isAlias ? TypeNamed(user, meant, true) : type;
}

std::vector<std::string> ArgumentsOfType(const std::string& type) {  // "K" and "V" of "map<K, V>"
  const size_t open = type.find('<');
  std::vector<std::string> types = SplitAtCommas(std::string_view(type).substr(open + 1, type.size() - open - 2));
  if (types.empty()) types.emplace_back();
  return types;
}

bool IsNamed(const std::string& type, std::string_view names) {  // "vector<int>" is a vector
  return type.ends_with('>') && HasWord(names, type.substr(0, type.find('<')));
}
bool IsSequence(const std::string& type) {
  return IsNamed(type, " array deque forward_list initializer_list list multiset set span unordered_set vector ");
}
bool IsMap(const std::string& type) { return IsNamed(type, " map multimap unordered_map "); }
bool IsText(const std::string& type) { return type == "char *" || type.starts_with("char["); }
bool IsOptional(const std::string& type) { return IsNamed(type, " optional "); }
// "iterator<int, list.end()>" is our own name: what it leads to, and where it leads nowhere.
bool IsIterator(const std::string& type) { return IsNamed(type, " iterator "); }
bool IsPointer(const std::string& type) { return type.find_first_of("*[", type.rfind('>') + 1) != type.npos; }
bool HasElements(const std::string& type) {
  const bool isArray = type.ends_with(']') && !IsText(type);
  return isArray || IsSequence(type) || IsMap(type) || IsOptional(type) || IsIterator(type);
}

std::string ElementOf(const std::string& type) {
  if (IsSequence(type) || IsNamed(type, " iterator optional shared_ptr unique_ptr ")) return ArgumentsOfType(type)[0];
  if (IsMap(type)) return ArgumentsOfType(type).back();
  if (type == "string") return "char";
  if (type.ends_with(']')) {  // "int[2][3]" has elements "int[3]"
    const size_t open = type.find('['), close = std::min(type.find(']', open), type.size() - 1);
    return std::string(TrimRight(type.substr(0, open))) + type.substr(close + 1);
  }
  return type.ends_with('*') ? std::string(TrimRight(type.substr(0, type.size() - 1))) : "";
}

std::string TypeAmong(const std::vector<DeclaredName>& variables, std::string_view name) {
  const auto found =
      std::find_if(variables.rbegin(), variables.rend(), [&](const auto& each) { return each.name == name; });
  return found == variables.rend() ? "" : found->type;
}

std::string TypeOfMember(const Node* owner, std::string_view name, int depth = 0) {
  std::string type;
  const auto isIt = [&](Node* member) {
    if (IsFuncOrVirtualNode(member) && member->rec.name == name)
      type = SplitAtDoubleSpace(GetNodeHeadText(member)).head;
    if (IsOutNode(member) && Contains(member->rec.name, name)) type = TypeAmong(VariablesOf(member), name);
    return !type.empty();
  };
  if (!owner || FindMember(owner, isIt) || !IsClassNode(owner) || depth > 9) return type;
  for (const std::string& base : Split(TypeHeadOf(owner).bases, ",")) {
    const std::string_view words = TrimRight(std::string_view(base).substr(0, base.find('<')));
    type = TypeOfMember(FindDefinedClass(owner->Owner(), std::string(words.substr(words.rfind(' ') + 1))), name,
                        depth + 1);
    if (!type.empty()) break;
  }
  return type;
}

// The class that a function belongs to, also where it says so itself: "Point::move".
const Node* ClassAround(const Node* function) {
  const Node* owner = function ? MemberOwner(function) : nullptr;
  if (!owner || owner->Parent()) return owner;
  return FindDefinedClass(function->Owner(), std::string(SplitAt(function->rec.name, "::").before));
}

std::string TypeOfValue(Node* node, std::string_view value);

std::string ItemOf(const std::string& type) {  // what a loop over it gets
  return IsMap(type) ? "pair" + type.substr(type.find('<')) : ElementOf(type);
}

// Of a variable of the type "auto", and of "key" in "const auto& [key, value] : ages".
std::string DeducedType(Node* node, std::string_view name, const Node* function) {
  for (Node* around = node; around != function; around = around->Parent()) {
    for (Node* each = around->PrevSibling(); each; each = each->PrevSibling()) {
      if (IsOutNode(each) && each->rec.name == name) {
        return TypeOfValue(each, Trim(SplitAtDoubleSpace(GetNodeHeadText(each)).tail));
      }
    }
    const std::string head = IsLoop(around->Parent()) ? GetNodeHeadText(around->Parent()) : "";
    if (const TextPair start = SplitAt(SplitAt(head, ";").before, " = "); start.found) {
      if (start.before.substr(start.before.rfind(' ') + 1) == name) return TypeOfValue(around->Parent(), start.after);
    }
    const TextPair loop = SplitAt(head, " : ");
    if (!loop.found) continue;
    const std::string item = ItemOf(TypeOfValue(around->Parent(), Trim(loop.after)));
    if (loop.before.substr(loop.before.find_last_of(" &*") + 1) == name) return item;
    const std::vector<std::string> names = Split(TrimRight(SplitAt(SplitAt(loop.before, "[").after, "]").before), ", ");
    const auto found = std::ranges::find(names, name);
    if (found == names.end()) continue;
    const std::vector<std::string> types = IsNamed(item, " pair ") ? ArgumentsOfType(item) : std::vector<std::string>{};
    const auto place = static_cast<size_t>(found - names.begin());
    return place < types.size() ? types[place] : "";
  }
  return {};
}

// Of a variable that the node knows; empty for one that nobody declares.
std::string TypeOfVariable(Node* node, std::string_view name) {
  Node* function = GetParentDeclNode(node);
  const Node* owner = ClassAround(function);
  if (name == "this" && owner) return owner->rec.name + " *";
  std::string found = function ? TypeAmong(VisibleAt(node, function, GetTreeLanguage(node)), name) : "";
  const auto isIt = [&](const Node* argument) { return argument->rec.name == name; };
  const bool isArgument = function && std::ranges::any_of(ArgumentChildren(function), isIt);
  if (isArgument && Contains(found, "[")) found = found.substr(0, found.find('[')) + " *";  // as it is given
  const std::string type = TypeNamed(node, found);
  if (function && (type.empty() || type == "auto" || type.ends_with("iterator"))) {
    if (const std::string deduced = DeducedType(node, name, function); !deduced.empty()) return deduced;
  }
  if (found.empty()) found = TypeOfMember(owner, name);
  return found.empty() ? TypeOfMember(node->Owner().Root(), name) : found;
}

std::string IteratorOf(const std::string& container, std::string_view end) {
  return "iterator<" + ItemOf(container) + ", " + std::string(end) + ">";
}

// What a member of the libraries gives, behind "list.".
std::string TypeOfLibraryMember(const std::string& type, const std::string& object, std::string_view member) {
  if (HasWord(" at back front value ", member)) return ElementOf(type);
  if (IsNamed(type, " pair ")) return member == "first" ? ArgumentsOfType(type)[0] : ArgumentsOfType(type).back();
  const bool isContainer = IsSequence(type) || IsMap(type);
  if (!isContainer && type != "string") return {};
  if (HasWord(" crbegin crend rbegin rend ", member)) return IteratorOf(type, object + "rend()");
  const bool isPlace = isContainer && HasWord(" find lower_bound upper_bound ", member);
  return isPlace || HasWord(" begin cbegin cend end ", member) ? IteratorOf(type, object + "end()") : "";
}

// Of "find(list.begin(), list.end(), 3)", "make_unique<Disc>(2)", "Disc(2)".
std::string TypeOfCall(Node* node, const std::string& name, std::string_view arguments) {
  constexpr std::string_view kPlaces =
      " adjacent_find begin cbegin cend end find find_if find_if_not lower_bound max_element min_element next "
      "partition_point prev remove remove_if search unique upper_bound ";
  if (FindDefinedClass(node->Owner(), name)) return name;
  if (name.starts_with("make_") && name.ends_with('>')) return ReplaceAll(name.substr(5), "<", "_ptr<");
  if (name.ends_with('>')) return TypeNamed(node, name);
  const std::vector<std::string> values = SplitAtCommas(arguments);
  const auto typeOf = [&](size_t place) {
    const std::string type = place < values.size() ? TypeOfValue(node, values[place]) : "";
    return type.empty() ? "auto" : type;
  };
  if (name == "make_pair") return "pair<" + typeOf(0) + ", " + typeOf(1) + ">";
  if (!HasWord(kPlaces, name)) return {};
  const std::string type = typeOf(0);
  if (IsSequence(type) || IsMap(type)) return IteratorOf(type, values[0] + ".end()");
  return IsPointer(type) && values.size() > 1 ? IteratorOf(type, values[1]) : type;
}

size_t EndOfGroup(std::string_view text, size_t at) {  // behind the bracket that closes this one
  int depth = 0;
  do {
    depth += Contains("([{<", text.substr(at, 1)) ? 1 : Contains(")]}>", text.substr(at, 1)) ? -1 : 0;
  } while (++at < text.size() && depth > 0);
  return at;
}

// Of "count", "*p", "list[i]->next.value"; empty for what is calculated.
std::string TypeOfValue(Node* node, std::string_view value) {
  if (value.starts_with('*')) return TypeNamed(node, ElementOf(TypeOfValue(node, value.substr(1))));
  if (value.starts_with('&')) return "void *";
  if (value.starts_with('[')) return "function<>";
  for (const std::string_view space : {"std::", "ranges::"}) {
    if (value.starts_with(space)) value.remove_prefix(space.size());
  }
  size_t at = 0;
  const auto nextName = [&] {
    const size_t start = at;
    while (at < value.size() && IsPartOfName(value[at])) ++at;
    return value.substr(start, at - start);
  };
  std::string type = TypeNamed(node, TypeOfVariable(node, nextName()));
  if (type.empty() && value.substr(at).starts_with('<')) at = EndOfGroup(value, at);
  if (const size_t open = at; type.empty() && open < value.size() && (value[open] == '(' || value[open] == '{')) {
    at = EndOfGroup(value, open);
    type = TypeOfCall(node, std::string(value.substr(0, open)), value.substr(open + 1, at - open - 2));
  }
  while (at < value.size() && !type.empty()) {
    const std::string_view rest = value.substr(at);
    if (rest[0] == '[' || rest[0] == '(') {
      at = EndOfGroup(value, at);
      if (rest[0] == '[') type = TypeNamed(node, ElementOf(type));
      if (rest[0] == '(' && IsNamed(type, " function ")) return {};
    } else if (rest[0] == '.' || rest.starts_with("->")) {
      const std::string owner = rest[0] == '.' ? type : TypeNamed(node, ElementOf(type));
      at += rest[0] == '.' ? 1 : 2;
      const std::string object(value.substr(0, at));
      const std::string_view member = nextName();
      type = TypeNamed(node, TypeOfMember(FindDefinedClass(node->Owner(), owner), member));
      if (type.empty()) type = TypeNamed(node, TypeOfLibraryMember(owner, object, member));
    } else {
      return {};
    }
  }
  return type;
}

// --- How values are printed

// A text, as it stands between quotes, or a value, in C with its format.
struct Item {
  std::string text, value = {};
};

std::string FormatOfNumber(const std::string& type) {
  const std::vector<std::string> words = Split(type, " ");
  const auto count = [&](std::string_view word) { return std::ranges::count(words, word); };
  if (type == "char") return "%c";
  if (type == "size_t") return "%zu";
  if (count("double") || count("float")) return count("long") ? "%Lg" : "%g";
  constexpr std::string_view kWords = " _Bool bool char int long short signed unsigned ";
  if (type.empty() || std::ranges::any_of(words, [&](const auto& word) { return !HasWord(kWords, word); })) return {};
  const bool isSmall = count("char") || count("short");  // which is given as an int
  return "%" + std::string(static_cast<size_t>(count("long")), 'l') + (count("unsigned") && !isSmall ? "u" : "d");
}

class Printer {
 public:
  Printer(GenerationRun& run, Node* node) : node_(node), isCpp_(IsCppLanguage(run.language)) {}

  std::vector<Item> ItemsOf(const std::string& type, const std::string& value, int depth = 0) const {
    const Node* defined = FindDefinedClass(node_->Owner(), type);
    if (IsText(type)) {  // a null pointer would end all output
      return {{"%s", isCpp_ && type.ends_with('*') ? "(" + value + " ? " + value + " : \"null\")" : value}};
    }
    if (IsSequence(type) || IsMap(type)) return {{"", value + ".size()"}, {" elements"}};
    if (IsNamed(type, " shared_ptr unique_ptr ")) return {{"", "(void *)" + value + ".get()"}};
    if (IsPointer(type)) return Address(value);
    if (defined && IsEnumeration(defined)) return {{"%d", isCpp_ ? "static_cast<int>(" + value + ")" : value}};
    const std::string object = value.starts_with('*') ? "(" + value + ")" : value;
    if (defined && !HasOperator(type)) return MembersOf(defined, object, depth);
    if (IsNamed(type, " pair ")) {
      const std::vector<std::string> types = ArgumentsOfType(type);
      std::vector<Item> items = ItemsOf(TypeNamed(node_, types[0]), object + ".first", depth + 1);
      items.push_back({": "});
      for (Item& item : ItemsOf(TypeNamed(node_, types.back()), object + ".second", depth + 1))
        items.push_back(std::move(item));
      return items;
    }
    const bool isCalculated =
        ReplaceAll(value, "->", ".").find_first_of(" ?<>&|^=") != value.npos && !IsWholeParenthesized(value);
    const std::string whole = isCalculated ? "(" + value + ")" : value;
    if (isCpp_) {
      const bool isByte = HasWord(" int8_t uint8_t signed_char unsigned_char ", ReplaceAll(type, " ", "_"));
      if (isByte) return {{"", "+" + whole}};
      const bool isKnown = type.empty() || !FormatOfNumber(type).empty() || type.ends_with("_t") || defined ||
                           HasWord(" auto filesystem::path string string_view ", type) ||
                           IsNamed(type, " bitset complex ") || IsParameter(type);
      return isKnown ? std::vector<Item>{{"", whole}} : Address(value);
    }
    if (const std::string format = FormatOfNumber(type); !format.empty()) return {{format, value}};
    if (type.empty()) return {{"%.15g", "(double)" + whole}};
    if (!type.ends_with("_t")) return Address(value);
    return {type[0] == 'u' ? Item{"%llu", "(unsigned long long)" + whole} : Item{"%lld", "(long long)" + whole}};
  }

  // A statement, and for what has elements a loop within it.
  std::string Print(const std::vector<Item>& parts) const {
    std::string text;
    std::vector<Item> items;
    for (const Item& part : parts) {
      const bool isFormatted = !isCpp_ && !part.text.empty();  // by its own mark
      const std::string type = part.value.empty() || isFormatted ? "" : TypeOfValue(node_, part.value);
      if (part.value.empty() || isFormatted) {
        items.push_back(part);
      } else if (!HasElements(type)) {
        for (Item& item : ItemsOf(type, part.value)) items.push_back(std::move(item));
      } else {
        if (!items.empty() && items.back().value.empty()) items.back().text = TrimRight(items.back().text);
        if (!items.empty()) text += Line(std::exchange(items, {}), false) + "\n";
        text += Loop(type, part.value, "each") + "\n";
      }
    }
    return text + Line(items, true);
  }

 private:
  std::vector<Item> Address(const std::string& value) const {
    return {{"%p", "(void *)" + std::string(IsPointer(TypeOfValue(node_, value)) ? "" : "&") + value}};
  }

  std::string Loop(const std::string& type, const std::string& value, const std::string& each) const {
    const std::string own = TypeNamed(node_, ItemOf(type));
    std::string head, element;
    if (IsIterator(type)) {
      head = "if (" + value + " != " + ArgumentsOfType(type).back() + ") ";
      element = "*" + value;
    } else if (IsOptional(type)) {
      head = "if (" + value + ") ";
      element = value + ".value()";
    } else if (isCpp_) {
      head = "for (const auto &" + each + " : " + value + ") ";
      element = each;
    } else {
      head =
          "for (size_t " + each + " = 0; " + each + " < sizeof " + value + " / sizeof *" + value + "; " + each + "++) ";
      element = value + "[" + each + "]";
    }
    if (HasElements(own)) return head + Loop(own, element, each + "2");
    std::vector<Item> items = ItemsOf(own, element, 1);
    items.insert(items.begin(), {" "});
    return head + Line(items, false);
  }

  std::vector<Item> MembersOf(const Node* type, const std::string& value, int depth) const {
    const bool isOpen = !isCpp_ || Contains(TypeHeadOf(type).keyword, "struct");
    std::vector<Item> items;
    for (Node* member = type->FirstChild(); member && depth < 3; member = member->NextSibling()) {
      const bool isShown = IsPublicNode(member) || (isOpen && !IsPrivateNode(member) && !IsProtectedNode(member));
      if (!IsOutNode(member) || IsStaticNode(member) || !isShown) continue;
      for (const DeclaredName& each : VariablesOf(member)) {
        items.push_back({(items.empty() ? "{" : ", ") + each.name + " = "});
        const std::string own = TypeNamed(node_, each.type);
        for (Item& item : ItemsOf(own, value + "." + each.name, depth + 1)) items.push_back(std::move(item));
      }
    }
    if (items.empty()) return Address(value);
    items.push_back({"}"});
    return items;
  }

  // The outline says how to print it.
  bool HasOperator(const std::string& type) const {
    if (!isCpp_) return false;
    return FindBelow(node_->Owner().Root(), [&](const Node* each) {
      return IsFuncNode(each) && each->rec.name.ends_with("<<") &&
             std::ranges::any_of(ArgumentChildren(each),
                                 [&](const Node* argument) { return TypeNamed(node_, SourceHead(argument)) == type; });
    });
  }
  bool IsParameter(const std::string& type) const {
    return FindBelow(node_->Owner().Root(),
                     [&](const Node* each) { return IsTemplateLeafNode(each) && each->rec.name == type; });
  }

  std::string Line(const std::vector<Item>& items, bool ends) const {
    std::string text, values;
    for (const Item& item : items) {
      if (item.value.empty()) {
        text += isCpp_ ? item.text : ReplaceAll(item.text, "%", "%%");
      } else if (isCpp_) {
        if (!text.empty()) values += " << \"" + std::exchange(text, {}) + "\"";
        values += " << " + item.value;
      } else {
        text += item.text;
        values += ", " + item.value;
      }
    }
    if (!isCpp_) return "printf(\"" + text + (ends ? "\\n" : "") + "\"" + values + ");";
    if (!text.empty()) values += " << \"" + text + "\"";
    return "std::cout" + values + (ends ? " << std::endl;" : ";");
  }

  Node* node_;
  bool isCpp_;
};

// "a = " and a of "\"a = \" + a".
std::vector<Item> SplitSum(std::string_view text) {
  std::vector<Item> items;
  size_t start = 0;
  const auto add = [&](size_t end) {
    const std::string part(Trim(text.substr(start, end - start)));
    start = end + 1;
    const bool isText = part.size() > 1 && part.front() == '"' && part.back() == '"';
    if (isText) {
      items.push_back({part.substr(1, part.size() - 2)});
    } else if (!items.empty() && !items.back().value.empty()) {
      items.back().value += " + " + part;
    } else {
      items.push_back({"", part});
    }
  };
  for (TopLevelScan scan(text, kCPP); scan.Next();) {
    const bool isSign = *scan == '+' && text.substr(scan.At() - (scan.At() > 0), 3) == " + ";
    if (isSign) add(scan.At());
  }
  add(text.size());
  return items;
}

// The values behind "a = %d, b = %5.2f" stand in that text; the marks are taken off the list of arguments.
std::vector<Item> FillFormat(std::vector<std::string>& arguments) {
  static const Regex kMark("%([-+ #0]*[0-9]*([.][0-9]+)?(hh|h|ll|l|j|z|t|L)?[diouxXeEfFgGaAcsp]|%)");
  if (arguments.size() < 2 || !arguments[0].starts_with('"') || !kMark.Find(arguments[0])) return {};
  const std::string format = arguments[0].substr(1, arguments[0].size() - 2);
  const std::string_view text = std::string_view(format).substr(0, format.size() - 2 * format.ends_with("\\n"));
  std::vector<Item> items;
  size_t done = 0, next = 1;
  for (RegexMatch mark = kMark.Find(text); mark; mark = kMark.Find(text, mark.End())) {
    const std::string form(mark.In(text));
    if (form != "%%" && next == arguments.size()) break;
    items.push_back({std::string(text.substr(done, mark.start - done)) + (form == "%%" ? "%" : "")});
    if (form != "%%") items.push_back({form, arguments[next++]});
    done = mark.End();
  }
  if (done < text.size()) items.push_back({std::string(text.substr(done))});
  arguments.erase(arguments.begin(), arguments.begin() + static_cast<long>(next));
  return items;
}

// What is printed for the arguments of a call: one behind the other, with a blank between them.
std::vector<Item> SplitText(std::string_view text) {
  std::vector<std::string> arguments = SplitAtCommas(text);
  std::vector<Item> items = FillFormat(arguments);
  for (const std::string& argument : arguments) {
    std::vector<Item> sum = SplitSum(argument);
    const bool isApart = items.empty() || sum[0].text.starts_with(' ') ||
                         (items.back().value.empty() && items.back().text.ends_with(' '));
    if (!isApart) items.push_back({" "});
    std::ranges::move(sum, std::back_inserter(items));
  }
  return items;
}

// --- What the outline has

bool Defines(const Node* node, const std::string& name) {
  const std::string head = GetNodeHeadText(node);
  if (node->rec.name == "#define") return head == name || head.starts_with(name + "(") || head.starts_with(name + " ");
  if (IsPartOrTextNode(node)) return Contains(GetNodeBodyText(node), name + "(");
  if (node->rec.name != name || Contains(head, "\"") || IsInNoteOrDocNode(node)) return false;
  const Node* owner = MemberOwner(node);
  return IsLeafNode(node) || !owner->Parent() || IsClassNode(owner) || kScopeWords(KeywordOf(owner));
}

using Test = std::function<bool(const Node*)>;
bool HoldsInFile(const Document& document, const std::string& file, const Test& test, int depth = 0);

// Also in the outlines that a tree takes in.
bool Holds(const Document& document, const Tree& tree, const Test& test, int depth = 0) {
  return FindBelow(tree.Root(), [&](const Node* node) {
    const bool isPart = IsPartNode(node) && !node->HasChildren() && depth < 3;
    return test(node) || (isPart && HoldsInFile(document, SourceHead(node), test, depth + 1));
  });
}
bool HoldsInFile(const Document& document, const std::string& file, const Test& test, int depth) {
  const std::string path = HasExtension(file, ".pat") ? ResolveBeside(document, file) : "";
  const auto bytes = FileExists(path) && MayRead(document, path) ? ReadFile(path) : std::nullopt;
  if (!bytes) return false;
  Tree part;
  ParseTreeFile(part, TextFromFile(*bytes));
  for (Node* node = part.Root(); node; node = node->Next()) ParseNodeTitle(node);
  return Holds(document, part, test, depth);
}

// A name that the outline gives to something of its own; a part also knows what the whole has.
bool IsDefined(GenerationRun& run, const std::string& name) {
  auto& own = run.features.callables;
  if (!own) {
    own.emplace();
    const Document& document = run.document;
    for (const char* each : {"DebugPrint", "Trace"}) {
      const Test defines = [&](const Node* node) { return Defines(node, each); };
      if (Holds(document, document.tree, defines) || HoldsInFile(document, document.role.parentFile, defines)) {
        own->insert(each);
      }
    }
  }
  return own->contains(name);
}

}  // namespace

bool IsDebugCall(const GenerationRun& run, const Node* node) {
  if (!IsDebugPrintNode(node) && !IsTraceNode(node)) return false;
  const Node* owner = MemberOwner(node);
  const std::string text = SourceHead(node);
  // At the top of a part only a text tells it from a declaration.
  const bool isCall = !IsClassNode(owner) && (!node->HasChildren() || HasOnlyValueChildren(node)) &&
                      (owner->Parent() || Contains(text, "\""));
  return isCall && (IsCLanguage | IsCppLanguage)(run.language);
}

Statement MakeDebugPrint(GenerationRun& run, Node* node) {
  if (IsDefined(run, node->rec.name)) return WriteCall(run, node);
  return {.text = Printer(run, node).Print(SplitText(MakeCallParts(run, node, {}).arguments)), .skipsSubtree = true};
}

void PlacePrintLibrary(GenerationRun& run) {
  const Document& document = run.document;
  Node* root = document.tree.Root();
  if (document.role.isPart || !(IsCLanguage | IsCppLanguage)(run.language)) return;
  const std::string_view library = IsCppLanguage(run.language) ? "<iostream>" : "<stdio.h>";
  const auto isIt = [&](const Node* node) { return node->rec.name == "#include" && SourceHead(node) == library; };
  const auto prints = [&](const Node* node) { return IsDebugCall(run, node) && !IsDefined(run, node->rec.name); };
  if (FindBelow(root, isIt) || !Holds(document, document.tree, prints)) return;
  const auto isRemark = [](const Node* node) { return IsPatternOrCommentNode(node) || IsNoteNode(node); };
  const auto isDirective = [](const Node* node) {
    return HasWord(" #define #include #pragma #undef ", node->rec.name);
  };
  // Behind what the document includes and defines itself, within "#ifndef LIST_H".
  Node* first = NextSiblingWhere(root->FirstChild(), [&](const Node* node) { return !isRemark(node); });
  if (FunctionNamed{"#ifndef"}(first) && NodeNamed{"#define"}(first->FirstChild())) first = first->FirstChild();
  run.printLibraryPlace = first;
  for (Node* node = first; node && (isRemark(node) || isDirective(node)); node = node->NextSibling()) {
    if (isDirective(node)) run.printLibraryPlace = node->NextSibling();
  }
}

void WritePrintLibrary(GenerationRun& run, const Node* next) {
  if (!run.printLibraryPlace || next->Owner().IsBefore(next, run.printLibraryPlace)) return;
  run.printLibraryPlace = nullptr;
  run.out.Line(nullptr, IsCppLanguage(run.language) ? "#include <iostream>" : "#include <stdio.h>");
}
