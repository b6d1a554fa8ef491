#include "editing/program/object_members.h"

#include <algorithm>
#include <cctype>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/program/class_words.h"
#include "editing/program/derived_class.h"
#include "editing/program/namesakes.h"
#include "editing/program/taken_names.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "outline/tree_state.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/compiled/java_generator.h"

namespace {

// Also "Room () +" below the class.
std::vector<std::string> BasesOf(const Node* type) {
  std::vector<std::string> bases = {Ancestry::Of(type).MainBase(GetTreeLanguage(type))};
  for (const Node* row = type->FirstChild(); row; row = row->NextSibling()) {
    if (IsClassNode(row) && !row->HasChildren()) bases.push_back(row->rec.name);
  }
  return bases;
}

struct Classes {
  std::vector<Node*> all;
  std::unordered_map<std::string, std::vector<Node*>> named, derived;  // by their own names and those of their bases
  std::unordered_map<std::string, std::string> meant;  // by other names of types: "Box*" of "typedef Box* Ref"
};
// "Ref" of "typedef Box* Ref;", "using Ref = Box*;" and, in Python, "Ref = Box"
void AddOtherName(const Node* node, int language, Classes& classes) {
  const std::string &name = node->rec.name, head = GetNodeHeadText(node);
  if (IsPythonLanguage(language)) {
    static const Regex kType(R"(^(typing\.)?([A-Z]\w*[a-z]\w*|dict|list|set|tuple)(\[.*\])?( \| .*)?$)");
    if (IsOutNode(node) && IsOneName(name) && kType.Matches(Trim(head))) classes.meant[name] = Trim(head);
  } else if (name == "using") {
    const TextPair type = SplitAt(head, "=");
    if (type.found) classes.meant[std::string(Trim(type.before))] = Trim(type.after);
  } else if (name == "typedef") {
    for (const std::string& each : SplitAtCommas(head)) classes.meant[std::string(LastName(each))] = head;
  } else if (IsClassNode(node) && head.starts_with("typedef ")) {
    classes.meant[SplitAtDoubleSpace(head).tail] = name;
  } else if (IsLeafNode(node) && (head.starts_with("typedef ") || Contains(head, "using "))) {
    classes.meant[name] = head;
  }
}
const Classes& ClassesOf(const Tree& tree) {
  static TreeState known;
  static Classes classes;
  if (known.IsThatOf(tree)) return classes;
  known = TreeState(tree);
  classes = {};
  const int language = GetTreeLanguage(tree.Root());
  const bool hasOtherNames = (IsCOrCppLanguage | IsPythonLanguage)(language);
  for (Node* node = tree.Root()->Next(); node; node = node->Next()) {
    if (hasOtherNames && !node->text.empty()) AddOtherName(node, language, classes);
    if (IsJavaLanguage(language) && Contains(node->text, "new ") && IsObjectWithMembers(node)) {
      const std::string head = GetNodeHeadText(node);
      const std::string_view made = TextUpToBody(head);  // "new Runnable() {"
      classes.derived[std::string(LastName(TrimRight(made.substr(0, made.rfind('{')))))].push_back(node);
    }
    if (!IsClassNode(node)) continue;
    classes.all.push_back(node);
    Ancestry bases = Ancestry::Of(node);
    bases.others.push_back(bases.base);
    for (const std::string& each : bases.others)
      classes.derived[Ancestry{.base = each}.MainBase(kNone)].push_back(node);
    if (!node->HasChildren()) continue;
    classes.named[PlainName(node)].push_back(node);
    for (const Node* row = node->FirstChild(); row; row = row->NextSibling()) {
      const bool isMixin = IsFuncNode(row) && HasWord(" extend include prepend use ", row->rec.name);
      if (isMixin) classes.derived[std::string(LastName(Trim(GetNodeHeadText(row))))].push_back(node);
      if (IsClassNode(row) && !row->HasChildren()) classes.derived[row->rec.name].push_back(node);
    }
  }
  return classes;
}

// The types and all that are related to one of them.
std::vector<Node*> Relatives(std::vector<Node*> types, bool areDerived) {
  const Classes& classes = ClassesOf(types[0]->Owner());
  const auto& related = areDerived ? classes.derived : classes.named;
  std::unordered_set<const Node*> known(types.begin(), types.end());
  for (size_t i = 0; i < types.size(); ++i) {
    for (const std::string& name : areDerived ? std::vector{PlainName(types[i])} : BasesOf(types[i])) {
      const auto found = related.find(name);
      for (Node* other : found == related.end() ? std::vector<Node*>() : found->second) {
        if (known.insert(other).second) types.push_back(other);
      }
    }
  }
  return types;
}

}  // namespace

bool DeclaresObjects(const Node* row) {
  return IsCppLanguage(GetTreeLanguage(row)) && IsFuncNode(row) && !row->HasChildren() &&
         PosTopLevelSpace(row->rec.name, GetTreeLanguage(row)) != std::string::npos;
}

std::vector<Node*> WithDerivedClasses(const std::vector<Node*>& types) { return Relatives(types, true); }
std::vector<Node*> WithBaseClasses(Node* type) { return Relatives({type}, false); }

namespace {

// What a member is reached through, without the sign between them.
std::string_view ObjectBefore(std::string_view text, size_t at) {
  text = text.substr(0, at);
  if (text.ends_with('$')) text.remove_suffix(1);  // "self::$count"
  text.remove_suffix(text.ends_with('.') ? 1 : 2);
  if (text.ends_with('?') || text.ends_with('&')) text.remove_suffix(1);  // "stack&.size"
  return text;
}

}  // namespace

// "Stack" of "Stack<int>", but all of "a > b" and "s->"
static std::string_view WithoutTypes(std::string_view text) {
  size_t at = text.size(), depth = 0;
  while (at > 0 && text.ends_with('>') && !text.ends_with("->")) {
    const char c = text[--at];
    depth += c == '>' ? 1 : c == '<' ? -1 : 0;
    if (depth == 0) return at > 0 && IsPartOfName(text[at - 1]) ? text.substr(0, at) : text;
  }
  return text;
}

std::string_view LastName(std::string_view text) {
  std::string_view inner;
  const auto isMade = [&] {  // "(Box){1}", "Box{1}"
    const size_t open = text.ends_with('}') ? FindBracketAround(text, text.size() - 1) : text.npos;
    return open != text.npos && open > 0 && (text[open - 1] == ')' || IsPartOfName(text[open - 1]));
  };
  while (text.ends_with(')') || text.ends_with(']') || isMade()) {
    const size_t open = FindBracketAround(text, text.size() - 1);
    if (open == text.npos) return {};
    inner = text.substr(open + 1, text.size() - open - 2);
    text = text.substr(0, open);
  }
  text = WithoutTypes(text);
  const std::string_view name = NameAtEnd(text);
  if (name.empty()) return inner.empty() ? inner : LastName(inner);
  return name == "new" && text.ends_with(".new") ? LastName(text.substr(0, text.size() - 4)) : name;
}

namespace {

bool NamesOneOf(const std::vector<Node*>& types, std::string_view source, int language) {
  return std::ranges::any_of(types, [&](const Node* type) {
    const std::string name = PlainName(type);
    return SaysName(source, name, language) ||
           SaysName(source, name, language, NameRole::OfObject);  // "Shop::Cart.new"
  });
}

// Whoever declares a name says its type. PHP may, but need not.
bool HasTypes(int language) { return ClassWordsOf(language).hasTypes && !IsPhpLanguage(language); }

// "_ () + // union  as" declares a variable. What a type without a name holds is a member of the one around it.
std::string DeclaredBehindType(const Node* type, std::string_view name) {
  const int language = GetTreeLanguage(type);
  if (!IsCOrCppLanguage(language)) return {};
  const TypeHead head = TypeHeadOf(type);
  const bool hasVariables = !head.keyword.starts_with("typedef ") && !HasBaseList(head, type);
  if (!hasVariables || !SaysName(head.bases, name, language)) return {};
  while (type->rec.name == "_" && IsClassNode(MemberOwner(type))) type = MemberOwner(type);
  return type->rec.name;
}

// What the row says of the name: "Stack  new Stack()". In a language with types only a type declares.
std::string DeclaredBy(const Node* row, std::string_view name, const ClassWords& words) {
  if (IsClassNode(row) && row->HasChildren() && Contains(row->text, name)) return DeclaredBehindType(row, name);
  if (!Contains(row->rec.name, name) || IsClassNode(row) || IsInterfaceLeafNode(row)) return {};
  const int language = GetTreeLanguage(row);
  const bool isCall = !IsLeafNode(row) && !row->HasChildren() && IsFuncOrVirtualNode(MemberOwner(row));
  if (isCall && !DeclaresObjects(row) && row->Level() > 1) return {};
  const bool isRest = !HasTypes(language) && IsArgumentNode(row) && Contains(".*", row->rec.name.substr(0, 1));
  if (isRest && NameAtEnd(row->rec.name) == name) return "  []";  // "...items", "*items"
  for (const DeclaredName& each : VariablesOf(row)) {
    const bool isAssigned = HasTypes(language) && IsLeafNode(row) && (each.type.empty() || each.type.starts_with('['));
    const bool isUntyped = IsModifier(BehindModifiers(each.Head(), language), language);  // "private $list;"
    const std::string_view declared = std::string_view(each.name).substr(0, each.name.find_first_of("({"));  // "a(1)"
    if (words.NameOf(declared) == name && !isAssigned && !isUntyped) return each.Head();
  }
  return {};
}

// What a name means outside of functions, or one that is called. It is looked for once behind a change of the tree.
const std::string& DeclaredOutside(const Tree& tree, std::string_view name, const ClassWords& words, bool isCalled) {
  static TreeState known;
  static std::unordered_map<std::string, std::string> declarations;
  if (!known.IsThatOf(tree)) declarations.clear();
  known = TreeState(tree);
  const auto [found, isNew] = declarations.try_emplace(std::string(name) + (isCalled ? "()" : ""));
  std::string& declaration = found->second;
  if (!isNew) return declaration;
  for (const Node* node = tree.Root()->FirstChild(); node && declaration.empty(); node = node->NextSibling()) {
    if (IsLeafNode(node) && !isCalled) declaration = DeclaredBy(node, name, words);
  }
  for (const Node* node = tree.Root()->Next(); node && declaration.empty(); node = node->Next()) {
    if (!IsLeafNode(node) || !isCalled) declaration = DeclaredBy(node, name, words);
  }
  return declaration;
}

// "open(name)" of "open(name) as s, Box() as b", for s; nothing where the name stands behind no "as".
std::string ValueNamedBy(const std::string& head, std::string_view name, int language) {
  for (const std::string& each : SplitAtCommas(head)) {
    const TextPair list = SplitAt(each, " as ");
    if (list.found && SaysName(list.after, name, language)) return std::string(list.before);
  }
  return {};
}

// "for s in stacks" as it is; "stacks.each do |s|", "foreach ($stacks as $s)" and "with open(name) as s" likewise.
std::string BoundBy(const Node* block, const std::string& head, std::string_view name) {
  const TextPair routine = SplitAt(head, "do |");
  if (routine.found) return " in " + block->rec.name + "(" + std::string(Trim(routine.before)) + ")";
  const std::string value = ValueNamedBy(head, name, GetTreeLanguage(block));
  return value.empty() ? head : " in " + value;
}

// Whether the head of a block declares the name: "Stack s : stacks" does s, but neither stacks nor "s.size() > 0" s.
bool DeclaresInHead(std::string_view head, std::string_view name, int language) {
  if (Contains(head, " as ")) return !ValueNamedBy(std::string(head), name, language).empty();
  for (const std::string_view sign : {" : ", " in ", " of ", ";"}) head = head.substr(0, head.find(sign));
  return std::ranges::any_of(PlacesOf(head, name, language), [&](size_t at) {
    const std::string_view before = head.substr(0, at), type = before.substr(0, before.find_last_not_of("*& ") + 1);
    const bool hasType = !type.empty() && (IsPartOfName(type.back()) || type.back() == '>');
    return !HasTypes(language) || (hasType && type.size() < at && !before.ends_with("&& "));
  });
}

// "auto&", "var"
bool IsUntold(std::string_view type) {
  static const Regex kWord("^(const )?(auto|var)([ &*]|$)");
  return kWord.Matches(type);
}

// "carts" of "carts.begin(), carts.end(), " and of "carts, ", which functions of C++ go through.
std::string RangeOf(std::string_view arguments) {
  const std::vector<std::string> given = SplitAtCommas(arguments);
  const std::string_view first = given.empty() ? std::string_view() : Trim(given[0]);
  const std::string_view name = LastName(first),
                         before = first.substr(0, name.empty() ? 0 : name.data() - first.data());
  const size_t open = first.find("begin(");  // "std::cbegin(carts)"
  if (open != first.npos && !first.ends_with("()")) return std::string(first.substr(open + 6, first.size() - open - 7));
  return std::string(name.ends_with("begin") ? ObjectBefore(first, before.size()) : first);
}

// "carts" of "carts.forEach(c -> ", for c. Who changes the elements first gives others.
std::string ListOfTaken(const Node* row, std::string_view text, size_t lambda) {
  const size_t open = FindBracketAround(text, lambda);
  if (IsCppLanguage(GetTreeLanguage(row))) {
    const size_t first = open == text.npos ? 0 : open + 1;
    return RangeOf(text.substr(first, lambda - first));
  }
  const std::string_view call = TrimRight(open != text.npos ? text.substr(0, open)
                                          : lambda > 0      ? text.substr(0, lambda)
                                                            : row->rec.name);
  static const Regex kOther(R"(\b([Cc]ollect|flatMap|[Gg]roup\w*|inject|map\w*|reduce|Select\w*|Aggregate|[Zz]ip)\b)");
  const std::string_view method = LastName(call);
  const std::string_view before = call.substr(0, method.empty() ? 0 : static_cast<size_t>(method.data() - call.data()));
  return before.ends_with('.') && !kOther.Matches(before) ? std::string(ObjectBefore(call, before.size())) : "";
}

// What is known of a name that a lambda in the row takes, or a loop there: "Cart c", "var in carts"; none: nobody takes
// it.
std::optional<std::string> DeclaredByTaking(const Node* row, std::string_view name, bool isAround, int language) {
  for (const bool isTitle : {true, false}) {
    const std::string text = isTitle ? row->rec.name : SourceOfRow(row);
    if (!Contains(text, name)) continue;
    for (const NameUse& use : NamesIn(text, language)) {
      if (text.substr(use.begin, use.end - use.begin) != name) continue;
      const std::optional<TakenName> taken = TakenAt(row, text, use, isTitle);
      if (!taken || taken->isOfFunction || (isAround && !taken->isBelow)) continue;
      const std::string_view before = std::string_view(text).substr(0, use.begin);
      const std::string type(Trim(before.substr(before.find_last_of("([{,;|") + 1)));
      if (type == "from" || type == "join" || type == "let") return "var" + text.substr(use.end);
      const bool isUntold = IsUntold(type);
      if (HasTypes(language) && !type.empty() && !isUntold) return type + " " + std::string(name);
      const bool isOnly = isUntold || !Contains(text.substr(taken->begin, use.end + 1 - taken->begin), ",");
      const std::string list = isOnly ? ListOfTaken(row, text, taken->begin) : "";
      return !list.empty() ? "var in " + list : isUntold ? "T " + std::string(name) : "";  // of any type
    }
  }
  return {};
}

// What the declaration of a name says; nothing where it has none, or one without a type.
std::string DeclarationOf(const Node* user, std::string_view name, int language, bool isCalled = false) {
  const ClassWords& words = ClassWordsOf(language);
  for (const Node* scope = user; scope->Parent() && !isCalled; scope = scope->Parent()) {
    for (const Node* node = scope; node && scope->Level() > 1; node = node->PrevSibling()) {
      std::string declaration = IsLeafNode(node) || DeclaresObjects(node) ? DeclaredBy(node, name, words) : "";
      if (!declaration.empty()) return declaration;
    }
    const std::string head = GetNodeHeadText(scope);  // "Stack s : stacks"
    if (scope != user && DeclaresInHead(head, name, language)) return BoundBy(scope, head, name);
    if (const auto taken = DeclaredByTaking(scope, name, scope != user, language)) return *taken;
  }
  return DeclaredOutside(user->Owner(), name, words, isCalled);
}

// "@list" is another thing than "list": the methods of its class tell what it is.
std::string DeclarationOfField(const Node* user, std::string_view name, int language) {
  const ClassWords& words = ClassWordsOf(language);
  Node* const type = GetEnclosingClassNode(user);
  const auto declares = [&](const Node* row) {
    const bool isField = row->rec.name.starts_with(words.field) || MemberOwner(row) == type;
    return isField && IsLeafNode(row) && !DeclaredBy(row, name, words).empty();
  };
  const Node* const row = type ? FindBelow(type, declares) : nullptr;
  return row ? DeclaredBy(row, name, words) : std::string();
}

// "sheet.cells" is no variable "cells".
std::string DeclarationInClass(const Tree& tree, std::string_view name, int language) {
  const ClassWords& words = ClassWordsOf(language);
  for (const Node* type : ClassesOf(tree).all) {
    const auto declares = [&](const Node* row) { return !DeclaredBy(row, name, words).empty(); };
    if (const Node* row = FindChild(type, declares)) return DeclaredBy(row, name, words);
  }
  return {};
}

// The value in "auto  first()" and "var s in stacks", whose type the name has; nothing where it says a type.
std::string_view ValueForType(std::string_view declaration, int language) {
  TextPair parts = SplitAt(declaration, "  ");
  const bool isHead = !parts.found;
  for (const std::string_view sign : {" = ", " : ", " in ", " of "}) {
    if (!parts.found) parts = SplitAt(declaration, sign);
  }
  const bool isUntyped = parts.found && (!HasTypes(language) || IsUntold(parts.before));
  if (!isUntyped) return {};
  return isHead ? parts.after.substr(0, parts.after.find(';')) : parts.after;  // "auto i = s.begin(); i < 3"
}

// That of the function that is called there; of one that nobody declares, "items.front()", that of its object. Of a
// list, "new[] { ann, bob }", the first that it holds tells, and of "*max_element(all.begin(), all.end())" the range.
std::string DeclarationOfValue(const Node* user, std::string_view value, int language) {
  value = Trim(value);
  const size_t open = value.empty() ? value.npos : FindBracketAround(value, value.size() - 1);
  const std::string_view inner = open == value.npos ? "" : value.substr(open + 1, value.size() - open - 2);
  const std::string_view holder = TrimRight(value.substr(0, open == value.npos ? 0 : open));
  if (value.ends_with('}') && (holder.empty() || holder.ends_with(']')) && !Trim(inner).empty())
    return DeclarationOfValue(user, SplitAtCommas(inner)[0], language);
  if (IsCppLanguage(language) && value.starts_with('*') && Contains(inner, "begin("))
    return DeclarationOfValue(user, RangeOf(inner), language);
  const std::string_view name = LastName(value);
  if (name.empty()) return {};
  const auto at = static_cast<size_t>(name.data() - value.data());
  const std::string_view before = value.substr(0, at);
  const bool isReached = before.ends_with('.') || before.ends_with("->");
  std::string declaration = isReached ? DeclarationInClass(user->Owner(), name, language) : "";
  if (declaration.empty()) declaration = DeclarationOf(user, name, language);
  if (!declaration.empty()) return declaration;
  return isReached ? DeclarationOfValue(user, ObjectBefore(value, at), language) : std::string();
}

// "List" of "List<Item>", but all of "a < b"
std::string WithoutArguments(std::string type) {
  for (size_t open = type.size(); open > 0 && (open = type.rfind('<', open - 1)) != type.npos;) {
    const size_t close = type.find('>', open);
    if (open > 0 && IsPartOfName(type[open - 1]) && close != type.npos) type.erase(open, close - open + 1);
  }
  return type;
}

// "list: ArrayObject", "bags: list[Bag]" and "bags = [Bag()]" are no bags themselves.
bool SaysOther(std::string_view declaration, const std::vector<Node*>& types, int language) {
  if (Contains(declaration, " in ") || Contains(declaration, " of ")) return false;
  const std::string_view value = TrimRight(ValueForType(declaration, language));
  if (Contains("[{", value.substr(0, 1)) && !value.empty()) return BehindBracket(value, 0) == value.size();
  std::string_view type = BehindModifiers(SplitAt(declaration, "  ").before, language);
  if (type.starts_with('?')) type.remove_prefix(1);
  type = type.substr(0, type.find('['));
  if (!IsOneName(type) || HasWord(" Any Optional Self Union ", type) || NamesOneOf(types, type, language)) return false;
  return std::isupper(static_cast<unsigned char>(type[0])) || HasWord(" bytes dict list set str tuple ", type);
}

// The first name of "a.b[0].c(d)".
std::string_view RootOf(std::string_view object) {
  for (;;) {
    const std::string_view name = LastName(object);
    const std::string_view before =
        object.substr(0, name.empty() ? 0 : static_cast<size_t>(name.data() - object.data()));
    if (!before.ends_with('.') && !before.ends_with("->") && !before.ends_with("::")) return name;
    object = ObjectBefore(before, before.size());
  }
}

// Nothing in the program gives the name a meaning: it is only called, and asked for members, like "console" and "open".
bool IsGiven(const Tree& tree, std::string_view name, int language) {
  static TreeState known;
  static std::unordered_map<std::string, bool> given;
  if (!known.IsThatOf(tree)) given.clear();
  known = TreeState(tree);
  const auto [found, isNew] = given.try_emplace(std::string(name), true);
  if (!isNew) return found->second;
  const auto hasMeaning = [&](const Node* node, std::string_view text, bool isTitle) {
    const auto means = [&](const NameUse& use) {
      if (use.role != NameRole::Own || text.substr(use.begin, use.end - use.begin) != name) return false;
      static const Regex kAsked(R"(^( *(\(|\??\.)|->|::))");  // but "c -> c.size()" takes it
      const std::string_view before = TrimRight(text.substr(0, use.begin - (use.sigil != 0)));
      const bool isAll = IsLeafNode(node) && !isTitle && before.empty() && use.end == text.size();
      if (isAll || before.ends_with('=')) return false;  // "out = console"
      const bool isCall = isTitle && use.end == text.size() && IsFuncOrVirtualNode(node) && !node->HasChildren();
      return !isCall && !kAsked.Matches(text.substr(use.end));
    };
    return MayHoldName(text, name, language) && std::ranges::any_of(NamesIn(text, language), means);
  };
  for (const Node* node = tree.Root()->Next(); node && found->second; node = node->Next()) {
    const bool isImport = HasWord(" from import require use ", SplitAt(node->rec.name, " ").before);
    found->second = isImport || !(hasMeaning(node, node->rec.name, true) || hasMeaning(node, SourceOfRow(node), false));
  }
  return found->second;
}

// The language or a library has made it: "console", "open(name)", "document.getElementById(id)". What gets things of
// the program can give them back: "max(boxes)".
bool IsOfLibrary(const Node* user, std::string_view object, int language) {
  constexpr std::string_view kMakers = " createElement fopen getElementById open querySelector require ";
  const std::string_view root = RootOf(object);
  const Tree& tree = user->Owner();
  if (root.empty() || root[0] == '_' ||
      HasWord(" Me MyBase None base cls it nil null parent self shift static super this undefined ", root) ||
      !IsGiven(tree, root, language))
    return false;
  const std::string_view made = object.substr(static_cast<size_t>(root.data() - object.data()));
  const auto isOurs = [&](const NameUse& use) {
    return use.role == NameRole::Own && !IsGiven(tree, made.substr(use.begin, use.end - use.begin), language);
  };
  return HasWord(kMakers, LastName(made)) || std::ranges::none_of(NamesIn(made, language), isOurs);
}

// "P" of "((P) x)", "(x as P)" and "static_cast<P*>(x)"
std::string_view TypeOfCast(std::string_view object) {
  if (!object.ends_with(')')) return {};
  const size_t open = FindBracketAround(object, object.size() - 1);
  if (open == object.npos) return {};
  const std::string_view before = object.substr(0, open), inner = object.substr(open + 1, object.size() - open - 2);
  if (before.ends_with('>')) {
    const size_t type = before.rfind("_cast<");
    return type == before.npos ? std::string_view() : before.substr(type + 6);
  }
  if (!NameAtEnd(before).empty()) return {};
  const TextPair other = SplitAt(inner, " as ");
  const size_t behind = inner.starts_with('(') ? BehindBracket(inner, 0) : inner.size();
  return other.found ? other.after : behind < inner.size() ? inner.substr(0, behind) : std::string_view();
}

// What the types in a declaration stand for: "Value*" of "Ref value" behind "typedef Value* Ref;", "Cart" of "T last"
// where "Shop<T extends Cart>" or "where T : Cart" is around.
std::string WithMeanings(const Node* user, std::string declaration, bool isWhole, int language) {
  const auto& meant = ClassesOf(user->Owner()).meant;
  std::set<std::string> known;  // "Value* Ref" names itself
  const auto isType = [&](size_t at) { return HasTypes(language) || at < declaration.find("  "); };
  for (size_t at = 0; at < declaration.size() && isType(at) && !meant.empty();) {
    const size_t end =
        std::ranges::find_if_not(declaration.begin() + at, declaration.end(), IsPartOfName) - declaration.begin();
    const auto found = meant.find(declaration.substr(at, end - at));
    const bool isOther = found != meant.end() && known.insert(found->first).second;
    if (isOther) declaration.replace(at, end - at, isWhole ? WithoutArguments(found->second) : found->second);
    if (!isOther) at = end + 1;
  }
  if (!IsClassLanguage(language)) return declaration;
  std::string bounds;
  for (const NameUse& use : NamesIn(declaration, language)) {
    const std::string name = declaration.substr(use.begin, use.end - use.begin);
    for (const Node* scope = user; scope->Parent(); scope = scope->Parent()) {
      const std::string said = scope->rec.name + " " + GetNodeHeadText(scope);
      for (const size_t at : PlacesOf(said, name, language)) {
        const std::string_view behind = std::string_view(said).substr(at + name.size());
        if (behind.starts_with(" extends ") || (behind.starts_with(" : ") && Contains(said.substr(0, at), "where ")))
          bounds.append(" ").append(behind.substr(0, behind.find_first_of(",>{", 3)));
      }
    }
  }
  return declaration + bounds;
}

// "a", "b" of "a + b" and "test ? a : b"
std::vector<std::string_view> OperandsOf(std::string_view value, int language) {
  std::vector<std::string_view> operands;
  size_t start = 0;
  for (TopLevelScan scan(value, language, TopLevelScan::kStatements); scan.Next();) {
    const size_t at = scan.At(), end = value.find(' ', at + 1);
    if (at < start || *scan != ' ' || end == value.npos) continue;
    const std::string_view word = value.substr(at + 1, end - at - 1);
    if (!HasWord(" + - * / % & | ^ ? : ?? || && and or ", word)) continue;
    if (word != "?") operands.push_back(value.substr(start, at - start));  // what is asked gives nothing
    start = end + 1;
  }
  operands.push_back(value.substr(start));
  return operands;
}

// "shapes = []", "new Map()", "deque()": nothing tells what is put into them.
bool MayHoldAll(std::string_view value) {
  static const Regex kHolder(
      R"(^((\[|array\() ?([^"'`0-9 ]|$)|\{|(new )?(\w+\.)?(Array|ArrayObject|Hash|Map|OrderedDict|Set|Spl\w+|WeakMap|)"
      R"(defaultdict|deque|dict|list|set)(\(|\.new\b)))");
  return kHolder.Matches(value);
}

// The object itself, or something that it holds or points to.
Reach ReachThrough(const Node* user, std::string_view object, bool isItself, const std::vector<Node*>& types,
                   const Member& member) {
  const int language = GetTreeLanguage(user);
  const size_t open = object.ends_with(')') ? FindBracketAround(object, object.size() - 1) : object.npos;
  const bool isCall = open != object.npos && open > 0 &&
                      (IsPartOfName(object[open - 1]) || Contains(")]>", object.substr(open - 1, 1)));
  if (open != object.npos && !isCall) {
    const std::string_view inner = object.substr(open + 1, object.size() - open - 2);
    const std::vector<std::string_view> operands = OperandsOf(inner, language);
    Reach reach = Reach::No;
    for (const std::string_view each : operands) {
      if (operands.size() > 1) reach = std::max(reach, ReachThrough(user, each, isItself, types, member));
    }
    if (operands.size() > 1) return reach;
  }
  const std::string_view name = LastName(object);
  if (name == "this" || name == "self" || name == "static")
    return Reach::No;  // that is the class itself, or another one
  if (const std::string_view type = TypeOfCast(object); !type.empty() && HasTypes(language))
    return NamesOneOf(types, type, language) ? Reach::Yes : Reach::No;
  if (name.empty() || IsDigit(name[0])) return Reach::No;  // "[1, 2].count"
  if (NamesOneOf(types, name, language)) return Reach::Yes;
  const size_t call = object.ends_with(')') ? name.data() - object.data() : 0;
  const bool isAgain = call > 0 && name == member.name && !HasTypes(language) && !member.isField;
  if (isAgain && (object[call - 1] == '.' || object.substr(0, call).ends_with("->")))  // "cart.add(1).add(2)"
    return ReachThrough(user, ObjectBefore(object, call), isItself, types, member);
  const bool hasTypes = HasTypes(language);  // elsewhere the value is a guess
  const std::string_view field = ClassWordsOf(language).field, before = object.substr(0, name.data() - object.data());
  std::string declaration;
  const bool isField =
      !field.empty() ? before.ends_with(field) : before.ends_with("this.") || before.ends_with("this->");
  if (isField) declaration = DeclarationOfField(user, name, language);
  const bool isReached = before.ends_with('.') || before.ends_with("->");
  if (!isField && isReached && hasTypes && !object.ends_with(')'))  // "line.price" is no parameter "price"
    declaration = DeclarationInClass(user->Owner(), name, language);
  if (declaration.empty() || (!hasTypes && IsOneName(Trim(declaration))))  // "self.items = items"
    declaration =
        DeclarationOf(user, name, language, object.ends_with(')') && !before.ends_with('$') && HasCallsApart(language));
  if ((!hasTypes || declaration.empty()) && IsOfLibrary(user, object, language)) return Reach::No;
  if (declaration.empty() && hasTypes) {  // "list.First()" is one of those in the list, unlike "order.ToString()"
    const std::string list = DeclarationOfValue(user, object, language);
    if (!NamesOneOf(types, WithoutArguments(list), language)) declaration = list;
  }
  if (isItself && hasTypes) declaration = WithoutArguments(declaration);
  const bool isUnknownClass = declaration.empty() && std::isupper(static_cast<unsigned char>(name[0]));
  if (isUnknownClass)  // a class can get methods of a module while the program runs
    return !hasTypes && ClassesOf(user->Owner()).named.contains(std::string(name)) ? Reach::Perhaps : Reach::No;
  declaration = WithMeanings(user, std::move(declaration), isItself && hasTypes, language);
  if (!hasTypes && isItself && SaysOther(declaration, types, language)) return Reach::No;
  std::string value;
  bool isElement = object.ends_with(']');               // of which "[]" says nothing
  const auto isTakenOut = [&](std::string_view from) {  // "shapes[0]", "shapes.pop()"
    const std::string_view taker = LastName(from),
                           path = from.substr(0, taker.empty() ? 0 : taker.data() - from.data());
    return from.ends_with(']') ||
           ((path.ends_with('.') || path.ends_with("->")) && DeclarationOf(user, taker, language).empty());
  };
  bool isWhole = isItself && hasTypes;
  for (int steps = 0; steps < 4; ++steps) {
    if (NamesOneOf(types, declaration, language)) return Reach::Yes;
    isElement |= Contains(declaration, " in ") || Contains(declaration, " of ");
    value = ValueForType(declaration, language);
    std::string next = value.empty() ? "" : DeclarationOfValue(user, value, language);
    if (next.empty()) break;
    isElement |= !hasTypes && MayHoldAll(ValueForType(next, language)) && isTakenOut(Trim(value));
    isWhole = isWhole && !isElement && !Contains(declaration, " : ") && value.find_first_of("*([{") == value.npos;
    if (isWhole) next = WithoutArguments(std::move(next));  // "auto& cells = sheet.cells"
    declaration = WithMeanings(user, std::move(next), isWhole, language);
  }
  const bool isOfHolder = isElement && MayHoldAll(value);
  if (!hasTypes && !isOfHolder && IsOfLibrary(user, value, language)) return Reach::No;
  const std::vector<Node*>& classes = ClassesOf(user->Owner()).all;
  const auto isNamesake = [&](const Node* child) {
    return child != member.node && child->rec.name == member.name &&
           (!member.isField || IsLeafNode(child) || IsProperty(child));
  };
  const auto hasNamesake = [&](const Node* type) {
    return std::ranges::find(types, type) == types.end() && FindChild(type, isNamesake);
  };
  const auto isAnother = [&](const Node* type) {
    return std::ranges::find(types, type) == types.end() && SaysName(declaration, PlainName(type), language) &&
           (hasTypes || hasNamesake(type));
  };
  static const Regex kMade(R"(^([A-Z]\w*(\.|::))*[A-Z]\w*(\.new\b|\())");  // by another class: "Bag.new", "Bag(1)"
  if (!hasTypes && !isElement && kMade.Matches(value)) return Reach::No;
  const bool isLiteral =
      !value.empty() && !isElement && (isItself || value[0] != '[') && Contains("[{\"'`0123456789", value.substr(0, 1));
  if (isLiteral || (value.starts_with("new ") && !isOfHolder) || std::ranges::any_of(classes, isAnother))
    return Reach::No;
  static const Regex kParameter("(^|[ (<,])[A-Z]([]>,) [.]|$)");  // "Map<K, V>"
  const bool isKnown = value.empty() && !kParameter.Matches(declaration);
  if (IsClassLanguage(language) && !declaration.empty()) return isKnown ? Reach::No : Reach::Perhaps;
  // A list can hold lists: "groups[key].append(1)". Those of PHP and Perl have no methods.
  constexpr std::string_view kMethodsOfHolders =
      " add append delete extend fetch get has insert items join keys pop push remove set split update values ";
  const bool mayBeHolder = isOfHolder && !member.isField && !(IsPhpLanguage | IsPerlLanguage)(language) &&
                           HasWord(kMethodsOfHolders, member.name);
  if (mayBeHolder) return Reach::Unknown;
  return member.isOfOthersToo || std::ranges::any_of(classes, hasNamesake) ? Reach::Perhaps : Reach::Yes;
}

std::vector<size_t> PlacesReached(const Node* node, std::string_view text, const std::vector<Node*>& types,
                                  const Member& member) {
  std::vector<size_t> places = PlacesOf(text, member.name, GetTreeLanguage(node), NameRole::OfObject);
  std::erase_if(places, [&](size_t at) { return ReachAt(node, text, at, types, member) != Reach::Yes; });
  return places;
}

}  // namespace

std::string_view ObjectAt(std::string_view text, size_t member) { return LastName(ObjectBefore(text, member)); }

Reach ReachAt(const Node* node, std::string_view text, size_t at, const std::vector<Node*>& types,
              const Member& member) {
  const bool isCall = text.substr(at + member.name.size()).starts_with('(');
  const std::string_view before = ObjectBefore(text, at), last = TrimRight(before);
  const bool isInitializer = last.ends_with('{') || last.ends_with(',');        // "Item  {.count = 1}"
  const size_t open = isInitializer ? FindBracketAround(text, at) : text.npos;  // "(Item){.count = 1}"
  const std::string_view made = open == text.npos ? "" : TrimRight(text.substr(0, open));
  const std::string_view object = !isInitializer        ? before
                                  : made.ends_with(')') ? made
                                  : made.ends_with('=') ? TrimRight(made.substr(0, made.size() - 1))  // "a = {.b = 1}"
                                                        : "";
  if (member.isField && isCall && HasCallsApart(GetTreeLanguage(node))) return Reach::No;
  const std::string_view sign = IsPhpLanguage(GetTreeLanguage(node)) ? "->" : ".";
  const bool isItself = text.substr(0, at).ends_with(sign) && !object.ends_with(']') && !object.ends_with(')');
  constexpr std::string_view kGiveLists =
      " collect concat entries filter flatten keys map reverse select slice sort sort_by sorted split to_a uniq "
      "values ";
  const int language = GetTreeLanguage(node);
  const std::string_view maker = LastName(object);
  if (!HasTypes(language) && maker.size() < object.size() && HasWord(kGiveLists, maker) &&
      DeclarationOf(node, maker, language).empty() && IsGiven(node->Owner(), maker, language))
    return Reach::No;  // "stacks.sort.each"
  return ReachThrough(node, object.empty() ? node->rec.name : object, isItself, types, member);
}

Reach ReachByPattern(const Node* node, std::string_view text, const NameUse& use, bool isTitle,
                     const std::vector<Node*>& types, const Member& member) {
  const TextPair list = SplitAt(text, " of ");
  const std::optional<TakenName> taken = TakenAt(node, text, use, isTitle);
  std::string value;
  if (isTitle && IsOutNode(node)) {
    value = VariablesOf(node).back().value;
  } else if (taken && taken->begin > 0) {
    value = ListOfTaken(node, text, taken->begin);
  } else if (taken) {
    value = list.found ? std::string(list.after) : ListOfTaken(node, text, 0);
  }
  return value.empty() ? Reach::Perhaps : ReachThrough(node, value, false, types, member);
}

bool ReachesMember(const Node* node, const std::vector<Node*>& types, const Member& member) {
  return !PlacesReached(node, node->rec.name, types, member).empty() ||
         !PlacesReached(node, SourceOfRow(node), types, member).empty();
}

bool ReplaceReached(Node* node, const std::vector<Node*>& types, const Member& member, const NewPath& path) {
  return ChangeRow(node, [&](std::string text) {
    const std::vector<size_t> places = PlacesReached(node, text, types, member);
    for (size_t i = places.size(); i-- > 0;) {
      const std::string_view object = ObjectBefore(text, places[i]), name = LastName(object);
      const auto isNamed = [&](const Node* type) { return object.ends_with(name) && type->rec.name == name; };
      const bool isClass = member.isStatic || std::ranges::any_of(types, isNamed);
      size_t start = isClass ? static_cast<size_t>(name.data() - text.data()) : places[i];
      if (isClass && text.substr(0, start).ends_with("new ")) start -= 4;
      text.replace(start, places[i] + member.name.size() - start, isClass ? path.byClass : path.byObject);
    }
    return text;
  });
}
