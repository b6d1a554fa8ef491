#include "editing/program/object_members.h"

#include <algorithm>
#include <cctype>

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/program/class_words.h"
#include "editing/program/derived_class.h"
#include "editing/program/namesakes.h"
#include "editing/program/object_declarations.h"
#include "editing/program/taken_names.h"
#include "outline/defined_classes.h"
#include "outline/document.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"

namespace {

bool NamesOneOf(const ClassGroup& types, std::string_view source, int language) {
  return std::ranges::any_of(types.WithWordsOf(source), [&](const Node* type) {
    const std::string name(LastName(PlainName(type)));  // "Item" of "class Shop::Item"
    return SaysName(source, name, language) ||
           SaysName(source, name, language, NameRole::OfObject);  // "Shop::Cart.new"
  });
}

// "list: ArrayObject", "bags: list[Bag]" and "bags = [Bag()]" are no bags themselves.
bool SaysOther(std::string_view declaration, const ClassGroup& types, int language) {
  if (Contains(declaration, " in ") || Contains(declaration, " of ")) return false;
  const std::string_view value = TrimRight(ValueForType(declaration, language));
  if (Contains("[{", value.substr(0, 1)) && !value.empty()) return BehindBracket(value, 0) == value.size();
  std::string_view type = BehindModifiers(SplitAt(declaration, "  ").before, language);
  if (type.starts_with('?')) type.remove_prefix(1);
  type = type.substr(0, type.find('['));
  if (!IsOneName(type) || HasWord(" Any Optional Self Union ", type) || NamesOneOf(types, type, language)) return false;
  return std::isupper(static_cast<unsigned char>(type[0])) || HasWord(kValueTypes, type);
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

// The language or a library has made it: "console", "open(name)", "document.getElementById(id)". What gets things of
// the program can give them back: "max(boxes)".
bool IsOfLibrary(const Node* user, std::string_view object, int language) {
  constexpr std::string_view kMakers = " createElement fopen getElementById keys open querySelector require stringify ";
  const std::string_view root = RootOf(object);
  const Tree& tree = user->Owner();
  if (root.empty() || root[0] == '_' ||
      HasWord(" Me MyBase None base cls end it nil null parent self shift static super this undefined ", root) ||
      !IsGiven(tree, root, language))
    return false;
  const std::string_view made = object.substr(static_cast<size_t>(root.data() - object.data()));
  const std::string_view field = ClassWordsOf(language).field;
  const auto isOurs = [&](const NameUse& use) {
    const std::string_view name = made.substr(use.begin, use.end - use.begin);
    if (use.role == NameRole::Own) return !IsGiven(tree, name, language);
    const bool isField = !field.empty() && made.substr(0, use.begin).ends_with(field);
    return (isField || use.sigil) &&  // "Object.values(this.shapes)", "end(self::$shapes)"
           MayHoldAll(ValueForType(DeclarationOfObject(user, made.substr(0, use.end), name, language), language));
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

// "shapes[0]" and "shapes.pop()" of "shapes = []", "board[0, 0]" of "board = Board()"
bool TakesOut(const Node* user, std::string_view value, std::string_view holder, int language) {
  static const Regex kObject("^(new )?[A-Z]");
  const std::string_view taker = LastName(value);
  if (HasTypes(language) || taker.empty()) return false;
  const auto at = static_cast<size_t>(taker.data() - value.data());
  const std::string_view path = value.substr(0, at), behind = value.substr(at + taker.size());
  if (behind.starts_with('[')) return MayHoldAll(holder) || kObject.Matches(holder);
  const bool isReached = path.ends_with('.') || path.ends_with("->");
  return MayHoldAll(holder) && isReached && DeclarationOf(user, taker, language).empty();
}

// Where a declaration leads to that says no type: from "auto bag = first()" to "Bag first()".
struct Origin {
  std::string declaration, value;
  bool isElement = false;  // of which "[]" says nothing
};
Origin OriginOf(const Node* user, std::string declaration, bool isElement, bool isWhole, const ClassGroup& types) {
  const int language = GetTreeLanguage(user);
  Origin origin{std::move(declaration), "", isElement};
  for (int steps = 0; steps < 4 && !NamesOneOf(types, origin.declaration, language); ++steps) {
    origin.isElement |= Contains(origin.declaration, " in ") || Contains(origin.declaration, " of ");
    origin.value = ValueForType(origin.declaration, language);
    std::string next = origin.value.empty() ? "" : DeclarationOfValue(user, origin.value, language);
    if (next.empty()) break;
    origin.isElement |= TakesOut(user, Trim(origin.value), ValueForType(next, language), language);
    static const Regex kPlain(R"(^[^*([{]*$|^ ?[\w:]+\([^()]*\) ?$)");  // "sheet.cells", "cells()"
    isWhole = isWhole && !origin.isElement && !Contains(origin.declaration, " : ") && kPlain.Matches(origin.value);
    if (isWhole) next = WithoutArguments(std::move(next));  // "auto& cells = sheet.cells"
    origin.declaration = WithMeanings(user, std::move(next), isWhole, language);
  }
  return origin;
}

// What the declaration says to which the object leads.
Meaning MeaningOfOrigin(const Node* user, const Origin& origin, bool isItself, const ClassGroup& types,
                        const Member& member) {
  const int language = GetTreeLanguage(user);
  const bool hasTypes = HasTypes(language);
  if (NamesOneOf(types, origin.declaration, language)) return Meaning::It;
  const std::string& value = origin.value;
  const bool isElement = origin.isElement, isOfHolder = isElement && MayHoldAll(value);
  if (!hasTypes && !isOfHolder && IsOfLibrary(user, value, language)) return Meaning::Another;
  const ClassGroup& classes = ClassesOf(user->Owner()).all;
  const auto isNamesake = [&](const Node* child) {
    return child != member.node && child->rec.name == member.name &&
           (!member.isField || IsLeafNode(child) || IsProperty(child));
  };
  const auto hasNamesake = [&](const Node* type) { return !types.Has(type) && FindChild(type, isNamesake); };
  const auto isAnother = [&](const Node* type) {
    return !types.Has(type) && SaysName(origin.declaration, PlainName(type), language) &&
           (hasTypes || hasNamesake(type));
  };
  const auto mayInherit = [&](const Node* type) {  // "for color in Color", which has its own "value" from Enum
    return SaysName(origin.declaration, PlainName(type), language) && HasBaseElsewhere(type);
  };
  static const Regex kMade(R"(^([A-Z]\w*(\.|::))*[A-Z]\w*(\.new\b|\())");  // by another class: "Bag.new", "Bag(1)"
  const std::string_view maker = LastName(value);  // a method of what was made can give anything: "Shelf().find(1)"
  const bool isMade =
      !maker.empty() && (std::isupper(static_cast<unsigned char>(maker[0])) || IsGiven(user->Owner(), maker, language));
  if (!hasTypes && !isElement && isMade && kMade.Matches(value)) return Meaning::Another;
  const bool isLiteral =
      !value.empty() && !isElement && (isItself || value[0] != '[') && Contains("[{\"'`0123456789", value.substr(0, 1));
  if (isLiteral || (value.starts_with("new ") && (hasTypes || (!isElement && isMade))) ||
      std::ranges::any_of(classes.WithWordsOf(origin.declaration), isAnother))
    return Meaning::Another;
  static const Regex kParameter("(^|[ (<,])[A-Z]([]>,) [.&*]|$)");  // it stands for any type: "Map<K, V>", "T&"
  const bool isKnown = value.empty() && !kParameter.Matches(origin.declaration);
  if (IsClassLanguage(language) && !origin.declaration.empty()) return isKnown ? Meaning::Another : Meaning::Unknown;
  // A list can hold lists: "groups[key].append(1)". Those of PHP and Perl have no methods.
  const bool mayBeHolder = isOfHolder && !member.isField && !(IsPhpLanguage | IsPerlLanguage)(language) &&
                           HasWord(kMethodsOfHolders, member.name);
  if (mayBeHolder || (!hasTypes && std::ranges::any_of(classes.WithWordsOf(origin.declaration), mayInherit)))
    return Meaning::Unknown;
  const bool mayBeOthers = member.isOfOthersToo || std::ranges::any_of(classes, hasNamesake);
  return mayBeOthers && member.hasNamesakes ? Meaning::Unknown : Meaning::It;
}

// The object itself, or something that it holds or points to.
Meaning MeaningThrough(const Node* user, std::string_view object, bool isItself, const ClassGroup& types,
                       const Member& member) {
  const int language = GetTreeLanguage(user);
  const size_t open = object.ends_with(')') ? FindBracketAround(object, object.size() - 1) : object.npos;
  const bool isCall = open != object.npos && open > 0 &&
                      (IsPartOfName(object[open - 1]) || Contains(")]>", object.substr(open - 1, 1)));
  if (open != object.npos && !isCall) {
    const auto operands = OperandsOf(object.substr(open + 1, object.size() - open - 2), language);
    Meaning reach = Meaning::Another;  // an expression can be each of its operands
    for (size_t i = 0; i < operands.size() && operands.size() > 1; ++i)
      reach = std::max(reach, MeaningThrough(user, operands[i], false, types, member));
    if (operands.size() > 1) return reach;
  }
  std::string_view name = LastName(object);
  const std::string_view sign = object.substr(name.empty() ? 0 : name.data() + name.size() - object.data(), 1);
  if (IsRubyLanguage(language) && (sign == "!" || sign == "?")) name = {name.data(), name.size() + 1};  // "save!"
  // "this" is the class itself, or another one. Casts, "new" and the name of a class tell which class it is.
  if (name == "this" || name == "self" || name == "static") return Meaning::Another;
  if (const std::string_view type = TypeOfCast(object); !type.empty() && HasTypes(language))
    return NamesOneOf(types, WithMeanings(user, std::string(type), false, language), language) ? Meaning::It
                                                                                               : Meaning::Another;
  if (name == "new" && IsRubyLanguage(language))
    return types.Has(GetEnclosingClassNode(user)) ? Meaning::It : Meaning::Another;
  if (name.empty() || IsDigit(name[0]))  // "[1, 2].count", but "{each.id: each for each in list}[3].count"
    return object.ends_with(']') && !HasTypes(language) ? Meaning::Unknown : Meaning::Another;
  if (NamesOneOf(types, name, language)) return Meaning::It;
  // Where no type says it, what a method gives that has the same method is taken for its own object: "a.add(1).add(2)".
  const size_t call = object.ends_with(')') || CallsWithoutBrackets(language) ? name.data() - object.data() : 0;
  const bool isAgain = call > 0 && name == member.name && !HasTypes(language) && !member.isField;
  if (isAgain && (object[call - 1] == '.' || object.substr(0, call).ends_with("->")))
    return MeaningThrough(user, ObjectBefore(object, call), false, types, member);
  const bool hasTypes = HasTypes(language);     // elsewhere the value is a guess
  const auto holdsIt = [&](const Node* type) {  // a constant of an enumeration is one: "Color.RED"
    const std::string_view constants = object.substr(0, name.data() - object.data());
    return (constants.ends_with(PlainName(type) + ".") && HasBaseElsewhere(type)) ||
           (constants.ends_with(PlainName(type) + "::") && GetNodeHeadText(type).starts_with("enum"));
  };
  if (!hasTypes && std::ranges::any_of(types.WithWordsOf(object), holdsIt)) return Meaning::It;
  std::string declaration = DeclarationOfObject(user, object, name, language);
  if (Contains(declaration, " Object.entries(") && Contains(declaration, "[" + std::string(name) + ","))
    return Meaning::Another;  // a key is no element: "for (const [key, shape] of Object.entries(shapes))"
  if (object.ends_with(')')) isItself &= isCall && hasTypes && GivesItself(user, object, name);
  if ((!hasTypes || declaration.empty()) && IsOfLibrary(user, object, language)) return Meaning::Another;
  if (declaration.empty() && hasTypes) {  // what a list gives is one of those in it: "list.First()"
    const std::string list = DeclarationOfValue(user, object, language);
    if (!NamesOneOf(types, WithoutArguments(list), language)) {
      declaration = list;
      isItself = false;
    }
  }
  if (isItself && hasTypes) declaration = WithoutArguments(declaration);
  const bool isUnknownClass = declaration.empty() && std::isupper(static_cast<unsigned char>(name[0]));
  if (isUnknownClass) {  // a class can get methods of a module while the program runs
    const Node* const made = hasTypes ? nullptr : FindDefinedClass(user->Owner(), std::string(name));
    return !made || HasBaseElsewhere(made) ? Meaning::Another : member.hasNamesakes ? Meaning::Unknown : Meaning::It;
  }
  declaration = WithMeanings(user, std::move(declaration), isItself && hasTypes, language);
  if (!hasTypes && isItself && SaysOther(declaration, types, language)) return Meaning::Another;
  const Origin origin = OriginOf(user, std::move(declaration), object.ends_with(']'), isItself && hasTypes, types);
  return MeaningOfOrigin(user, origin, isItself, types, member);
}

std::vector<size_t> PlacesReached(const Node* node, std::string_view text, const ClassGroup& types,
                                  const Member& member) {
  std::vector<size_t> places = PlacesOf(text, member.name, GetTreeLanguage(node), NameRole::OfObject);
  std::erase_if(places, [&](size_t at) { return MeaningOfReached(node, text, at, types, member) != Meaning::It; });
  return places;
}

}  // namespace

std::string_view ObjectAt(std::string_view text, size_t member) { return LastName(ObjectBefore(text, member)); }

Meaning MeaningOfReached(const Node* node, std::string_view text, size_t at, const ClassGroup& types,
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
  if (member.isField && isCall && HasCallsApart(GetTreeLanguage(node))) return Meaning::Another;
  const std::string_view sign = IsPhpLanguage(GetTreeLanguage(node)) ? "->" : ".";
  const bool isItself = text.substr(0, at).ends_with(sign) && !object.ends_with(']');
  const int language = GetTreeLanguage(node);
  const std::string_view maker = LastName(object);
  if (!HasTypes(language) && maker.size() < object.size() && !object.ends_with(']') && HasWord(kGiveLists, maker) &&
      DeclarationOf(node, maker, language).empty() && IsGiven(node->Owner(), maker, language))
    return Meaning::Another;                                                                       // "stacks.sort.each"
  const bool isOfTitle = object.empty() || (object.starts_with('{') && LastName(object).empty());  // a block of Ruby
  return MeaningThrough(node, isOfTitle ? node->rec.name : object, isItself, types, member);
}

Meaning MeaningInPattern(const Node* node, std::string_view text, const NameUse& use, bool isTitle,
                         const ClassGroup& types, const Member& member) {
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
  if (value.empty()) return Meaning::Unknown;
  const bool isElement = taken && !(isTitle && IsOutNode(node));
  return MeaningThrough(node, value + (isElement ? "[0]" : ""), false, types, member);
}

bool ReachesMember(const Node* node, const ClassGroup& types, const Member& member) {
  return !PlacesReached(node, node->rec.name, types, member).empty() ||
         !PlacesReached(node, SourceOfRow(node), types, member).empty();
}

bool ReplaceReached(const std::vector<Node*>& nodes, const ClassGroup& types, const Member& member,
                    const NewPath& path) {
  const auto changed = [&](const Node* node, std::string text) {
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
  };
  // They change when all is known: each tells what others mean.
  struct Row {
    Node* node;
    std::string name, newName, newSource;
  };
  std::vector<Row> rows;
  for (Node* node : nodes) {
    rows.push_back({node, node->rec.name, changed(node, node->rec.name), changed(node, SourceOfRow(node))});
  }
  bool isChanged = false;
  for (const Row& row : rows) {
    const auto change = [&](const std::string& text) { return text == row.name ? row.newName : row.newSource; };
    isChanged |= ChangeRow(row.node, change);
  }
  return isChanged;
}
