#include "srcgen/compiled/c_debug_prints.h"

#include <algorithm>
#include <utility>

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/defined_classes.h"
#include "outline/names.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "outline/type_heads.h"
#include "settings/own_files.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/node_rules.h"
#include "srcgen/operands.h"
#include "srcgen/own_names.h"
#include "srcgen/statements.h"
#include "srcgen/visible_names.h"

namespace {

// --- The type that the outline gives a value

// "unsigned char *" of "static const unsigned char*", and of a name that the outline gives that type.
std::string TypeNamed(const Node* user, std::string_view text, bool isResolved = false) {
  std::vector<std::string> words;
  for (const std::string& word : Split(ReplaceAll(ReplaceAll(text, "*", " *"), "&", " "), " ")) {
    if (!word.empty() && !IsTypeWord(word, kCPP) && !IsModifier(word, kCPP)) words.push_back(word);
  }
  const std::string type = Join(words, " ");
  std::string meant;
  const auto isIt = [&](const Node* each) {
    const std::string head = SourceHead(each);
    if (each->rec.name == "typedef" && head.ends_with(" " + type)) meant = head.substr(0, head.size() - type.size());
    return !meant.empty();
  };
  const bool isAlias = !isResolved && !type.empty() && FindMember(user->Owner().Root(), isIt);
  return isAlias ? TypeNamed(user, meant, true) : type;
}

bool IsText(const std::string& type) { return type == "char *" || type.starts_with("char["); }
bool IsPointer(const std::string& type) { return Contains(type, "*") || Contains(type, "["); }
bool HasElements(const std::string& type) { return type.ends_with(']') && !IsText(type); }

std::string ElementOf(const std::string& type) {
  if (!type.ends_with(']')) return type.ends_with('*') ? std::string(TrimRight(type.substr(0, type.size() - 1))) : "";
  const size_t open = type.find('['), close = std::min(type.find(']', open), type.size() - 1);
  return std::string(TrimRight(type.substr(0, open))) + type.substr(close + 1);  // "int[2][3]" has elements "int[3]"
}

std::string TypeAmong(const std::vector<DeclaredName>& variables, std::string_view name) {
  const auto found =
      std::find_if(variables.rbegin(), variables.rend(), [&](const auto& each) { return each.name == name; });
  return found == variables.rend() ? "" : found->type;
}

std::string TypeOfMember(const Node* owner, std::string_view name) {
  std::string type;
  const auto isIt = [&](Node* member) {
    if (IsFuncOrVirtualNode(member) && member->rec.name == name) type = SplitAtDoubleSpace(SourceHead(member)).head;
    if (IsOutNode(member) && Contains(member->rec.name, name)) type = TypeAmong(VariablesOf(member), name);
    return !type.empty();
  };
  if (owner) FindMember(owner, isIt);
  return type;
}

std::string TypeOfName(Node* node, std::string_view name) {
  Node* function = GetParentDeclNode(node);
  std::string type = function ? TypeAmong(VisibleAt(node, function, GetTreeLanguage(node)), name) : "";
  const auto isIt = [&](const Node* argument) { return argument->rec.name == name; };
  const bool isArgument = function && std::ranges::any_of(ArgumentChildren(function), isIt);
  if (isArgument && Contains(type, "[")) type = type.substr(0, type.find('[')) + " *";  // as it is given
  if (type.empty() && function) type = TypeOfMember(MemberOwner(function), name);
  return type.empty() ? TypeOfMember(node->Owner().Root(), name) : type;
}

// Of "count", "*p", "list[i]->next.value"; empty for what is calculated.
std::string TypeOfValue(Node* node, std::string_view value) {
  if (value.starts_with('*')) return TypeNamed(node, ElementOf(TypeOfValue(node, value.substr(1))));
  if (value.starts_with('&')) return "void *";
  size_t at = 0;
  const auto nextName = [&] {
    const size_t start = at;
    while (at < value.size() && IsPartOfName(value[at])) ++at;
    return value.substr(start, at - start);
  };
  constexpr std::string_view kGiveText =
      " asctime ctime fgets getcwd getenv strcat strchr strcpy strdup strerror strncat strncpy strrchr strstr strtok ";
  const std::string_view name = nextName();
  std::string type = TypeNamed(node, TypeOfName(node, name));
  if (type.empty() && value.substr(at).starts_with('(') && HasWord(kGiveText, name)) type = "char *";
  while (at < value.size() && !type.empty()) {
    const std::string_view rest = value.substr(at);
    if (rest[0] == '[' || rest[0] == '(') {
      at = BehindBracket(value, at);
      if (rest[0] == '[') type = TypeNamed(node, ElementOf(type));
    } else if (rest[0] == '.' || rest.starts_with("->")) {
      const std::string owner = rest[0] == '.' ? type : TypeNamed(node, ElementOf(type));
      at += rest[0] == '.' ? 1 : 2;
      type = TypeNamed(node, TypeOfMember(FindDefinedClass(node->Owner(), owner), nextName()));
    } else {
      return {};
    }
  }
  return type;
}

// --- How values are printed

// A text, as it stands between quotes, or a value, perhaps with its format.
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

// In C each value has a format, which follows from its type: printf("s = %d\n", s). In C++ a template that the program
// gets shows them all: DebugPrint("s = ", s).
class Printer {
 public:
  Printer(Node* node, std::string function) : node_(node), function_(std::move(function)) {}

  // A statement, and in C for what has elements a loop within it.
  std::string Print(const std::vector<Item>& parts) const {
    std::string text;
    std::vector<Item> items;
    for (const Item& part : parts) {
      const bool isKnown = part.value.empty() || !part.text.empty();  // a text, or it has its own format
      const std::string type = isKnown ? "" : TypeOfValue(node_, part.value);
      if (isKnown) {
        items.push_back(part);
      } else if (isTemplate_ || !HasElements(type)) {
        for (Item& item : ItemsOf(type, part.value)) items.push_back(std::move(item));
      } else {
        if (!items.empty() && items.back().value.empty()) items.back().text = TrimRight(items.back().text);
        if (!items.empty()) text += Line(std::exchange(items, {}), false) + "\n";
        text += Loop(type, part.value, "each") + "\n";
      }
    }
    return text + (isTemplate_ ? Call(items) : Line(items, true));
  }

 private:
  std::vector<Item> ItemsOf(const std::string& type, const std::string& value, int depth = 0) const {
    const Node* defined = FindDefinedClass(node_->Owner(), type);
    const bool hasMembers = defined && !IsEnumeration(defined);
    if (isTemplate_) {
      return hasMembers && !HasOperator(type) ? MembersOf(defined, value, depth) : std::vector<Item>{{"", value}};
    }
    const bool isTextChosen = Contains(value, " ? ") && value.ends_with('"');
    if (IsText(type) || isTextChosen) return {{"%s", value}};
    if (IsPointer(type)) return Address(value);
    if (defined) return hasMembers ? MembersOf(defined, value, depth) : std::vector<Item>{{"%d", value}};
    if (const std::string format = FormatOfNumber(type); !format.empty()) return {{format, value}};
    const bool isCalculated =
        ReplaceAll(value, "->", ".").find_first_of(" ?<>&|^=") != value.npos && !IsWholeParenthesized(value);
    const std::string whole = isCalculated ? "(" + value + ")" : value;
    if (type.empty()) return {{"%.15g", "(double)" + whole}};
    if (!type.ends_with("_t")) return Address(value);
    return {type[0] == 'u' ? Item{"%llu", "(unsigned long long)" + whole} : Item{"%lld", "(long long)" + whole}};
  }

  std::vector<Item> Address(const std::string& value) const {
    if (isTemplate_) return {{"", value}};
    return {{"%p", "(void *)" + std::string(IsPointer(TypeOfValue(node_, value)) ? "" : "&") + value}};
  }

  std::string Loop(const std::string& type, const std::string& value, const std::string& each) const {
    const std::string own = TypeNamed(node_, ElementOf(type)), element = value + "[" + each + "]";
    const std::string head =
        "for (size_t " + each + " = 0; " + each + " < sizeof " + value + " / sizeof *" + value + "; " + each + "++) ";
    if (HasElements(own)) return head + Loop(own, element, each + "2");
    std::vector<Item> items = ItemsOf(own, element, 1);
    items.insert(items.begin(), {" "});
    return head + Line(items, false);
  }

  std::vector<Item> MembersOf(const Node* type, const std::string& value, int depth) const {
    const bool isOpen = !isTemplate_ || Contains(TypeHeadOf(type).keyword, "struct");
    const std::string object = value.starts_with('*') ? "(" + value + ")" : value;
    std::vector<Item> items;
    for (Node* member = type->FirstChild(); member && depth < 3; member = member->NextSibling()) {
      const bool isShown = IsPublicNode(member) || (isOpen && !IsPrivateNode(member) && !IsProtectedNode(member));
      if (!IsOutNode(member) || IsStaticNode(member) || !isShown) continue;
      for (const DeclaredName& each : VariablesOf(member)) {
        items.push_back({(items.empty() ? "{" : ", ") + each.name + " = "});
        const std::string own = TypeNamed(node_, each.type);
        for (Item& item : ItemsOf(own, object + "." + each.name, depth + 1)) items.push_back(std::move(item));
      }
    }
    if (items.empty()) return Address(value);
    items.push_back({"}"});
    return items;
  }

  bool HasOperator(const std::string& type) const {  // the outline says how to print it
    return FindBelow(node_->Owner().Root(), [&](const Node* each) {
      return IsFuncNode(each) && each->rec.name.ends_with("<<") &&
             std::ranges::any_of(ArgumentChildren(each),
                                 [&](const Node* argument) { return TypeNamed(node_, SourceHead(argument)) == type; });
    });
  }

  std::string Line(const std::vector<Item>& items, bool ends) const {
    std::string text, values;
    for (const Item& item : items) {
      text += item.value.empty() ? ReplaceAll(item.text, "%", "%%") : item.text;
      if (!item.value.empty()) values += ", " + item.value;
    }
    return "printf(\"" + text + (ends ? "\\n" : "") + "\"" + values + ");";
  }
  std::string Call(const std::vector<Item>& items) const {
    std::vector<std::string> given;
    std::string text;
    for (const Item& item : items) {
      text += item.text;
      if (item.value.empty()) continue;
      if (!text.empty()) given.push_back("\"" + std::exchange(text, {}) + "\"");
      given.push_back(item.value);
    }
    if (!text.empty()) given.push_back("\"" + text + "\"");
    return function_ + "(" + Join(given, ", ") + ");";
  }

  Node* node_;
  std::string function_;  // the template; empty: "printf" does it
  const bool isTemplate_ = !function_.empty();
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

// "a = %d"
bool HasFormats(const std::vector<Item>& items) {
  return std::ranges::any_of(items, [](const Item& item) { return !item.text.empty() && !item.value.empty(); });
}

std::string PrintFunction(GenerationRun& run) { return HasOwnName(run, "DebugPrint") ? "Trace" : "DebugPrint"; }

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
  if (HasOwnName(run, node->rec.name)) return WriteCall(run, node);
  const std::vector<Item> items = SplitText(MakeCallParts(run, node, {}).arguments);
  const bool isCpp = IsCppLanguage(run.language), hasFormats = HasFormats(items);
  const std::string print = Printer(node, isCpp && !hasFormats ? PrintFunction(run) : "").Print(items);
  return {.text = (isCpp && hasFormats ? "std::" : "") + print, .skipsSubtree = true};
}

void PlacePrintLibrary(GenerationRun& run) {
  const Document& document = run.document;
  Node* root = document.tree.Root();
  if (document.role.isPart || !(IsCLanguage | IsCppLanguage)(run.language)) return;
  const auto prints = [&](const Node* node) { return IsDebugCall(run, node) && !HasOwnName(run, node->rec.name); };
  if (!HoldsWithParts(document, document.tree, prints)) return;
  const auto isRemark = [](const Node* node) { return IsPatternOrCommentNode(node) || IsForReaders(node); };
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
  const auto include = [&](std::string_view library) {
    const auto isIt = [&](const Node* node) { return node->rec.name == "#include" && SourceHead(node) == library; };
    if (!FindBelow(next->Owner().Root(), isIt)) run.out.Line(nullptr, "#include " + std::string(library));
  };
  if (!IsCppLanguage(run.language)) return include("<stdio.h>");
  const bool hasFormats = HoldsWithParts(run.document, run.document.tree, [&](const Node* node) {
    return IsDebugCall(run, node) && HasFormats(SplitText(SourceHead(node)));
  });
  if (hasFormats) include("<cstdio>");
  include("<iostream>");
  run.out.Line(nullptr, std::string(kPrintGuard));
  for (const std::string& line : ShippedLines("debug_print.txt", "c++")) {
    const std::string indented = ReplaceAll(line, "    ", IndentOf(run.language));
    run.out.Line(nullptr, ReplaceAll(indented, "DebugPrint", PrintFunction(run)));
  }
}
