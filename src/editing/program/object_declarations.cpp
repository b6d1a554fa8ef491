#include "editing/program/object_declarations.h"

#include <algorithm>
#include <optional>
#include <set>
#include <unordered_map>

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/program/class_words.h"
#include "editing/program/known_classes.h"
#include "editing/program/taken_names.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "outline/tree_state.h"
#include "outline/type_heads.h"
#include "srcgen/visible_names.h"

// Whoever declares a name says its type. PHP may, but need not.
bool HasTypes(int language) { return ClassWordsOf(language).hasTypes && !IsPhpLanguage(language); }

std::string_view ObjectBefore(std::string_view text, size_t at) {
  text = text.substr(0, at);
  if (text.ends_with('$')) text.remove_suffix(1);  // "self::$count"
  text.remove_suffix(text.ends_with('.') ? 1 : 2);
  if (text.ends_with('?') || text.ends_with('&')) text.remove_suffix(1);  // "stack&.size"
  return text;
}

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
  const auto isMade = [&] {  // "(Box){1}", "Box{1}", "boxes.each { |box| box.open }"
    const size_t open = text.ends_with('}') ? FindBracketAround(text, text.size() - 1) : text.npos;
    const std::string_view maker = TrimRight(text.substr(0, open == text.npos ? 0 : open));
    return !maker.empty() && (Contains(")?!", maker.substr(maker.size() - 1)) || IsPartOfName(maker.back()));
  };
  while (text.ends_with(')') || text.ends_with(']') || isMade()) {
    const size_t open = FindBracketAround(text, text.size() - 1);
    if (open == text.npos) return {};
    inner = text.substr(open + 1, text.size() - open - 2);
    text = text.ends_with('}') ? TrimRight(text.substr(0, open)) : text.substr(0, open);
  }
  text = WithoutTypes(text);
  if (text.ends_with('?') || text.ends_with('!')) text.remove_suffix(1);  // "save!"
  const std::string_view name = NameAtEnd(text);
  if (name.empty()) return inner.empty() ? inner : LastName(inner);
  return name == "new" && text.ends_with(".new") ? LastName(text.substr(0, text.size() - 4)) : name;
}

// "_ () + // union  as" declares a variable. What a type without a name holds is a member of the one around it.
static std::string DeclaredBehindType(const Node* type, std::string_view name) {
  const int language = GetTreeLanguage(type);
  if (!IsCOrCppLanguage(language)) return {};
  const TypeHead head = TypeHeadOf(type);
  const bool hasVariables = !head.keyword.starts_with("typedef ") && !HasBaseList(head, type);
  if (!hasVariables || !SaysName(head.bases, name, language)) return {};
  while (type->rec.name == "_" && IsClassNode(MemberOwner(type))) type = MemberOwner(type);
  return type->rec.name;
}

// What the row says of the name: "Stack  new Stack()". In a language with types only a type declares.
static std::string DeclaredBy(const Node* row, std::string_view name, const ClassWords& words) {
  if (IsClassNode(row) && row->HasChildren() && Contains(row->text, name)) return DeclaredBehindType(row, name);
  if (!Contains(row->rec.name, name) || IsClassNode(row) || IsInterfaceLeafNode(row)) return {};
  const int language = GetTreeLanguage(row);
  const bool isCall = !IsLeafNode(row) && !row->HasChildren() && IsFuncOrVirtualNode(MemberOwner(row));
  if (isCall && !DeclaresObjects(row) && row->Level() > 1) return {};
  const bool isRest = !HasTypes(language) && IsArgumentNode(row) && Contains(".*", row->rec.name.substr(0, 1));
  if (isRest && NameAtEnd(row->rec.name) == name) return "  []";  // "...items", "*items"
  for (const DeclaredName& each : VariablesOf(row)) {
    const bool isMember = each.type.find_first_of("[.-+*/%&|^<>=") == 0;  // "p (out) // ->next  0"
    const bool isAssigned = HasTypes(language) && IsLeafNode(row) && (each.type.empty() || isMember);
    const bool isUntyped = IsModifier(BehindModifiers(each.Head(), language), language);  // "private $list;"
    const std::string_view declared = std::string_view(each.name).substr(0, each.name.find_first_of("({"));  // "a(1)"
    if (words.NameOf(declared) == name && !isAssigned && !isUntyped) return each.Head();
  }
  return {};
}

// What a name means outside of functions, or one that is called. It is looked for once behind a change of the tree.
static const std::string& DeclaredOutside(const Tree& tree, std::string_view name, const ClassWords& words,
                                          bool isCalled) {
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
static std::string ValueNamedBy(const std::string& head, std::string_view name, int language) {
  for (const std::string& each : SplitAtCommas(head)) {
    const TextPair list = SplitAt(each, " as ");
    if (list.found && SaysName(list.after, name, language)) return std::string(list.before);
  }
  return {};
}

// "for s in stacks" as it is; "stacks.each do |s|", "foreach ($stacks as $s)" and "with open(name) as s" likewise.
static std::string BoundBy(const Node* block, const std::string& head, std::string_view name) {
  const TextPair routine = SplitAt(head, "do |");
  if (routine.found) return " in " + block->rec.name + "(" + std::string(Trim(routine.before)) + ")";
  const std::string value = ValueNamedBy(head, name, GetTreeLanguage(block));
  return value.empty() ? head : " in " + value;
}

// Whether the head of a block declares the name: "Stack s : stacks" does s, but neither stacks nor "s.size() > 0" s.
static bool DeclaresInHead(std::string_view head, std::string_view name, int language) {
  if (Contains(head, " as ")) return !ValueNamedBy(std::string(head), name, language).empty();
  for (const std::string_view sign : {" : ", " in ", " of ", ";"}) head = head.substr(0, head.find(sign));
  return std::ranges::any_of(PlacesOf(head, name, language), [&](size_t at) {
    const std::string_view before = head.substr(0, at), type = before.substr(0, before.find_last_not_of("*& ") + 1);
    const bool hasType = !type.empty() && (IsPartOfName(type.back()) || type.back() == '>');
    return !HasTypes(language) || (hasType && type.size() < at && !before.ends_with(" && "));
  });
}

// "auto&", "var"
static bool IsUntold(std::string_view type) {
  static const Regex kWord("^(const )?(auto|var)([ &*]|$)");
  return kWord.Matches(type);
}

// "carts" of "carts.begin(), carts.end(), " and of "carts, ", which functions of C++ go through.
static std::string RangeOf(std::string_view arguments) {
  const std::vector<std::string> given = SplitAtCommas(arguments);
  const std::string_view first = given.empty() ? std::string_view() : Trim(given[0]);
  const std::string_view name = LastName(first),
                         before = first.substr(0, name.empty() ? 0 : name.data() - first.data());
  const size_t open = first.find("begin(");  // "std::cbegin(carts)"
  if (open != first.npos && !first.ends_with("()")) return std::string(first.substr(open + 6, first.size() - open - 7));
  return std::string(name.ends_with("begin") ? ObjectBefore(first, before.size()) : first);
}

std::string ListOfTaken(const Node* row, std::string_view text, size_t lambda) {
  const size_t open = FindBracketAround(text, lambda);
  if (IsCppLanguage(GetTreeLanguage(row))) {
    const size_t first = open == text.npos ? 0 : open + 1;
    return RangeOf(text.substr(first, lambda - first));
  }
  const std::string_view call = TrimRight(open != text.npos ? text.substr(0, open)
                                          : lambda > 0      ? text.substr(0, lambda)
                                                            : row->rec.name);
  static const Regex kOther("\\b(" + std::string(kPassOthers) + ")\\b");
  const std::string_view method = LastName(call);
  const std::string_view before = call.substr(0, method.empty() ? 0 : static_cast<size_t>(method.data() - call.data()));
  return before.ends_with('.') && !kOther.Matches(before) ? std::string(ObjectBefore(call, before.size())) : "";
}

// What is known of a name that a lambda in the row takes, or a loop there: "Cart c", "var in carts"; none: nobody takes
// it.
static std::optional<std::string> DeclaredByTaking(const Node* row, std::string_view name, bool isAround,
                                                   int language) {
  for (const bool isTitle : {true, false}) {
    const std::string text = isTitle ? row->rec.name : SourceOfRow(row);
    if (!Contains(text, name)) continue;
    for (const NameUse& use : NamesIn(text, language)) {
      if (text.substr(use.begin, use.end - use.begin) != name) continue;
      const std::optional<TakenName> taken = TakenAt(row, text, use, isTitle);
      if (!taken || taken->isOfFunction || (isAround && !taken->isBelow)) continue;
      const size_t mark = text.find("  "), value = mark < use.begin ? mark + 2 : 0;
      const std::string_view before = std::string_view(text).substr(value, use.begin - value);
      const std::string type(Trim(before.substr(before.find_last_of("([{,;|") + 1)));
      static const Regex kValue("^ (in|=) ");  // "[x.size for x in list if x]", "let x = list[0]"
      if (const auto sign = kValue.Find(text.substr(use.end)); sign && taken->begin > 0) {
        const size_t value = use.end + sign.End();
        const std::string rest = text.substr(value, taken->end - value);
        return "var" + text.substr(use.end, sign.End()) + rest.substr(0, PosTopLevelSpace(rest, language));
      }
      const bool isOfDeclared = HasTypes(language) && type.empty() && value > 0 && taken->begin == value;
      if (isOfDeclared) {  // "Func<Stack, int>  s => s.size"
        const size_t open = std::min(text.find('<'), mark);
        return (open < mark ? text.substr(open + 1, mark - open - 2) : "T") + " " + std::string(name);
      }
      const bool isUntold = IsUntold(type);
      if (HasTypes(language) && !type.empty() && !isUntold) return type + " " + std::string(name);
      const bool isOnly = isUntold || !Contains(text.substr(taken->begin, use.end + 1 - taken->begin), ",");
      const std::string list = isOnly ? ListOfTaken(row, text, taken->begin) : "";
      return !list.empty() ? "var in " + list : isUntold ? "T " + std::string(name) : "";  // of any type
    }
  }
  return {};
}

std::string DeclarationOf(const Node* user, std::string_view name, int language, bool isCalled) {
  const ClassWords& words = ClassWordsOf(language);
  for (const Node* scope = user; scope->Parent() && !isCalled; scope = scope->Parent()) {
    for (const Node* node = scope; node && scope->Level() > 1; node = node->PrevSibling()) {
      std::string declaration = IsLeafNode(node) || DeclaresObjects(node) ? DeclaredBy(node, name, words) : "";
      if (!declaration.empty()) return declaration;
    }
    const std::string head = GetNodeHeadText(scope);  // "Stack s : stacks"
    const bool mayDeclare = scope != user && !PassesFunctionValue(scope, language);
    if (mayDeclare && DeclaresInHead(head, name, language)) return BoundBy(scope, head, name);
    if (const auto taken = DeclaredByTaking(scope, name, scope != user, language)) return *taken;
  }
  return DeclaredOutside(user->Owner(), name, words, isCalled);
}

// "@list" is another thing than "list": the methods of its class tell what it is.
static std::string DeclarationOfField(const Node* user, std::string_view name, int language) {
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
static std::string DeclarationInClass(const Tree& tree, std::string_view name, int language) {
  const ClassWords& words = ClassWordsOf(language);
  for (const Node* type : ClassesOf(tree).all) {
    const auto declares = [&](const Node* row) { return !DeclaredBy(row, name, words).empty(); };
    if (const Node* row = FindChild(type, declares)) return DeclaredBy(row, name, words);
  }
  return {};
}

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

// "datetime" of "day: datetime", "all: list[datetime]" and "-> datetime", where it only says a type.
static bool IsInHint(const Node* node, std::string_view text, size_t at, bool isTitle) {
  if (isTitle) return IsPythonLanguage(GetTreeLanguage(node)) && Contains(text.substr(0, at), ": ");
  if (IsOutNode(node) || IsArgumentNode(node)) return at < SplitAtDoubleSpace(text).head.size();
  static const Regex kTypes(R"(^\??[\w\\|]+$)");  // "?DateTime" of a function in PHP
  return IsFuncOrVirtualNode(node) &&
         (text.starts_with("->") || (IsPhpLanguage(GetTreeLanguage(node)) && kTypes.Matches(text)));
}

bool IsGiven(const Tree& tree, std::string_view name, int language) {
  static TreeState known;
  static std::unordered_map<std::string, bool> given;
  if (!known.IsThatOf(tree)) given.clear();
  known = TreeState(tree);
  const auto [found, isNew] = given.try_emplace(std::string(name), true);
  if (!isNew) return found->second;
  const auto isImport = [](const Node* node) {
    return HasWord(" from import require use ", SplitAt(node->rec.name, " ").before);
  };
  const bool isImported = FindBelow(tree.Root(), [&](const Node* node) {
    return isImport(node) && MayHoldName(node->text, name, language) && SaysName(SourceOfRow(node), name, language);
  });
  const auto hasMeaning = [&](const Node* node, std::string_view text, bool isTitle) {
    const auto means = [&](const NameUse& use) {
      if (use.role != NameRole::Own || text.substr(use.begin, use.end - use.begin) != name) return false;
      if (IsInHint(node, text, use.begin, isTitle)) return false;
      if (isImported && !isTitle) return TakenAt(node, text, use, isTitle).has_value();  // "isinstance(a, datetime)"
      static const Regex kAsked(R"(^( *(\(|\??\.)|->|::))");                             // but "c -> c.size()" takes it
      const std::string_view before = TrimRight(text.substr(0, use.begin - (use.sigil != 0)));
      const bool isAll = IsLeafNode(node) && !isTitle && before.empty() && use.end == text.size();
      if (isAll || before.ends_with('=')) return false;  // "out = console"
      const bool isInRoutine = node->Level() > 1 && IsFuncOrVirtualNode(MemberOwner(node));
      const bool isCall = isTitle && use.end == text.size() && IsFuncOrVirtualNode(node) && !node->HasChildren() &&
                          (isInRoutine || !HasTypes(language));  // "Bag first();" declares it
      return !isCall && !kAsked.Matches(text.substr(use.end));
    };
    return MayHoldName(text, name, language) && std::ranges::any_of(NamesIn(text, language), means);
  };
  for (const Node* node = tree.Root()->Next(); node && found->second; node = node->Next()) {
    found->second =
        isImport(node) || !(hasMeaning(node, node->rec.name, true) || hasMeaning(node, SourceOfRow(node), false));
  }
  return found->second;
}

bool MayHoldAll(std::string_view value) {
  static const Regex kHolder(R"(^((\[|array\() ?([^"'`0-9 ]|$)|\{|(new )?(\w+\.)?()" + std::string(kHolderTypes) +
                             R"()(\(|\.new\b)))");
  return kHolder.Matches(value);
}

std::string DeclarationOfValue(const Node* user, std::string_view value, int language) {
  value = Trim(value);
  const size_t open = value.empty() ? value.npos : FindBracketAround(value, value.size() - 1);
  const std::string_view inner = open == value.npos ? "" : value.substr(open + 1, value.size() - open - 2);
  const std::string_view holder = TrimRight(value.substr(0, open == value.npos ? 0 : open));
  if (value.ends_with('}') && (holder.empty() || holder.ends_with(']')) && !Trim(inner).empty())
    return DeclarationOfValue(user, SplitAtCommas(inner)[0], language);
  const std::string_view name = LastName(value);
  if (name.empty()) return {};
  const auto at = static_cast<size_t>(name.data() - value.data());
  const std::string_view before = value.substr(0, at);
  const bool isReached = before.ends_with('.') || before.ends_with("->");
  std::string declaration = isReached ? DeclarationInClass(user->Owner(), name, language) : "";
  if (declaration.empty()) declaration = DeclarationOf(user, name, language);
  if (!declaration.empty()) return declaration;
  if (IsCppLanguage(language) && Contains(inner, "begin(")) return DeclarationOfValue(user, RangeOf(inner), language);
  std::string object = isReached ? DeclarationOfValue(user, ObjectBefore(value, at), language) : "";
  const bool isItsOwn = HasTypes(language) || IsGiven(user->Owner(), name, language);
  return isItsOwn || MayHoldAll(ValueForType(object, language)) ? object : std::string();
}

std::string WithoutArguments(std::string type) {
  for (size_t open = type.size(); open > 0 && (open = type.rfind('<', open - 1)) != type.npos;) {
    const size_t close = type.find('>', open);
    if (open > 0 && IsPartOfName(type[open - 1]) && close != type.npos) type.erase(open, close - open + 1);
  }
  return type;
}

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

std::string DeclarationOfObject(const Node* user, std::string_view object, std::string_view name, int language) {
  const bool hasTypes = HasTypes(language), isCall = object.ends_with(')');
  const std::string_view field = ClassWordsOf(language).field, before = object.substr(0, name.data() - object.data());
  const bool isField =
      !field.empty() ? before.ends_with(field) : before.ends_with("this.") || before.ends_with("this->");
  const bool isReached = before.ends_with('.') || before.ends_with("->");
  std::string declaration;
  if (isField) declaration = DeclarationOfField(user, name, language);
  if (!isField && isReached && hasTypes && !isCall)  // "line.price" is no parameter "price"
    declaration = DeclarationInClass(user->Owner(), name, language);
  if (!declaration.empty() && (hasTypes || !IsOneName(Trim(declaration)))) return declaration;  // "self.items = items"
  return DeclarationOf(user, name, language, isCall && !before.ends_with('$') && HasCallsApart(language));
}

bool GivesItself(const Node* user, std::string_view call, std::string_view name) {
  const int language = GetTreeLanguage(user);
  const std::string_view before = call.substr(0, name.data() - call.data());
  const bool isReached = before.ends_with('.') || before.ends_with("->");
  return !(isReached ? DeclarationInClass(user->Owner(), name, language) : DeclarationOf(user, name, language)).empty();
}
