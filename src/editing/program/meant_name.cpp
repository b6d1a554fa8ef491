#include "editing/program/meant_name.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/program/class_words.h"
#include "editing/program/derived_class.h"
#include "editing/program/known_classes.h"
#include "editing/program/object_declarations.h"
#include "outline/declarations.h"
#include "outline/defined_classes.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"

namespace {

// What Ruby gives the name of a method as ":count".
constexpr std::string_view kNamesMethods =
    " __send__ alias alias_method define_method enum_for instance_method method method_defined module_function private "
    "private_class_method protected public public_method public_send remove_method respond_to send to_enum "
    "undef_method ";

// What scripts give the name of a member or function as a text: "getattr(box, 'count')".
constexpr std::string_view kTakeNames =
    " __slots__ array_filter array_map array_reduce array_walk attrgetter call_user_func call_user_func_array can "
    "delattr function_exists getattr hasattr hasOwnProperty is_callable method_exists methodcaller property_exists "
    "setattr uasort uksort usort ";

Meaning ItIf(bool isIt) { return isIt ? Meaning::It : Meaning::Another; }

const Node* ClassAround(const Node* node) {
  const Node* type = node->Parent();
  while (type && !IsClassNode(type)) type = type->Parent();
  const Node* method = type ? nullptr : node;  // "int Stack::size() {"
  while (method && !(IsFuncOrVirtualNode(method) && !method->rec.Unqualified())) method = method->Parent();
  if (type) return type;
  return method ? FindDefinedClass(method->Owner(), std::string(LastName(method->rec.Qualifier()))) : nullptr;
}

// "File" of "File->count" and "Math::count" in Perl; nothing for what an object or a function gives.
std::string_view PackageAt(std::string_view text, size_t member) {
  static const Regex kPackage(R"((^|[^\w:$@%>])(\w+::)*\w+(->|::)$)");
  const std::string_view before = text.substr(0, member);
  const bool isOwn = before.ends_with("__PACKAGE__->") || before.ends_with("shift->");
  return kPackage.Matches(before) && !isOwn ? LastName(ObjectBefore(text, member)) : "";
}

// Whose arguments stand there.
std::string_view CalledAt(const Node* node, std::string_view text, size_t at) {
  const size_t open = FindBracketAround(text, at);
  if (open == text.npos ? text == node->rec.name : text[open] == '[') return {};  // "kind == :alias", "dish[:price]"
  std::string_view before = TrimRight(text.substr(0, open == text.npos ? 0 : open));
  if (before.empty()) before = IsClassNode(node) ? "__init_subclass__" : std::string_view(node->rec.name);
  if (before.ends_with('?') || before.ends_with('!')) before.remove_suffix(1);  // "respond_to?(:count)"
  return LastName(before);
}

}  // namespace

MeantName::MeantName(const Place& place)
    : language_(GetNodeLanguage(place.row)),
      name_(place.text.substr(place.use.begin, place.use.end - place.use.begin)),
      namesakes_(place.row, place.isInSource ? place.row->rec.name : place.text, name_) {
  const Namesake* declared = namesakes_.At(place.row, place.text, place.use, !place.isInSource);
  const bool isOfObject = place.use.role == NameRole::OfObject;
  const bool callsFunction = isOfObject && IsPerlLanguage(language_) &&
                             IsCalledAt(place.row, place.text, place.use, !place.isInSource);  // "$box->count"
  for (const Namesake& each : namesakes_.All()) {  // "settings.title" is one of "const settings = {"
    const bool isInObject = each.isMember && !IsClassNode(each.scopes[0]) && isOfObject;
    if (isInObject && each.scopes[0]->rec.name == ObjectAt(place.text, place.use.begin)) declared = &each;
    if (callsFunction && each.kind == Namesake::Routine) {
      const std::string_view package = PackageAt(place.text, place.use.begin);
      if (package.empty() || NamesAround(each).contains(package)) declared = &each;
    }
  }
  if (declared) meant_ = *declared;
  if (IsPerlLanguage(language_) && meant_.kind == Namesake::Type && !meant_.isInTitle)
    package_ = Trim(SourceOfRow(meant_.row).substr(0, meant_.at + name_.size()));
  if (declared && place.isLeaf == IsLeafNode(place.row)) return;
  const bool isMember = isOfObject || (place.use.role == NameRole::OfCall && IsJavaScriptLanguage(language_));
  const auto hasMember = [&](bool isRoutine) {
    return std::ranges::any_of(namesakes_.All(), [&](const Namesake& each) {
      return each.isMember && isRoutine == (each.kind == Namesake::Routine);
    });
  };
  const bool isMethod =
      isMember && !HasCallsApart(language_) && hasMember(true) && !hasMember(false);  // "on(self.show)"
  const bool isValue = place.isInSource ? !isMethod && !IsCalledAt(place.row, place.text, place.use, false)
                                        : place.isLeaf || IsProperty(place.row);
  meant_ = {.kind = isValue ? Namesake::Variable : Namesake::Routine, .isMember = isMember, .sigil = place.use.sigil};
}

void MeantName::ReachInto(const std::vector<Node*>& changed) {
  const std::unordered_set<const Node*> rows(changed.begin(), changed.end());
  std::unordered_set<const Node*> declaring;  // all that such a row declares goes with it, but for what it takes
  if (!meant_.taken) declaring.insert(meant_.row);
  std::unordered_set<const Node*> members;  // also "__construct(private $count)", which is no mere variable
  for (const Namesake& each : namesakes_.All()) {
    if (each.isMember) members.insert(each.row);
  }
  const auto isAlike = [&](const Namesake& each) {
    return namesakes_.AreAlike(each, meant_) && rows.contains(each.row) &&
           (meant_.isMember || each.row == meant_.row || !members.contains(each.row));
  };
  for (const Namesake& each : namesakes_.All()) {
    if (!each.taken && isAlike(each)) declaring.insert(each.row);
  }
  for (const Namesake& each : namesakes_.All()) {
    if (each.taken ? !isAlike(each) : !declaring.contains(each.row)) {
      hasNamesake_ = true;
      if (each.isMember) (each.kind == Namesake::Routine ? isOtherCalled_ : isOtherValue_) = true;
      continue;
    }
    renamed_.insert(&each);
    (each.kind == Namesake::Routine ? isCalled_ : isValue_) = true;
    const bool isOfObject = IsJavaScriptLanguage(language_) && !IsClassNode(each.scopes[0]);
    for (Node* scope : each.isMember ? each.scopes : std::vector<Node*>()) {
      isOfObject ? objects_.push_back(scope) : types_.Add(scope);
      (each.kind == Namesake::Routine ? called_ : valued_).Add(scope);
    }
    // "return {" makes objects of the function around it.
    const bool isMade = each.isMember && IsReturnNode(each.scopes[0]);
    if (isMade) types_.Add(GetEnclosingDeclNode(each.scopes[0]->Parent()));
    if (!each.isMember) around_.merge(NamesAround(each));
    const bool isInBlock = each.taken && !ClassWordsOf(language_).hasTypes;
    functions_.insert(each.isMember ? changed[0]->Owner().Root()
                      : isInBlock   ? each.scopes[0]
                                    : GetEnclosingDeclNode(each.scopes[0]));
    isExtension_ |= GetNodeHeadText(each.row->FirstChild()).starts_with("this ");
    FindCallers(each);
  }
  if (!meant_.row && !functions_.empty()) functions_.insert(changed[0]->Owner().Root());  // what nobody declares
  if (renamed_.empty()) (meant_.kind == Namesake::Routine ? isCalled_ : isValue_) = true;
  const bool isOfLists = isCalled_ && (IsJavaScriptLanguage | IsPythonLanguage | IsRubyLanguage)(language_) &&
                         HasWord(kMethodsOfLists, name_);
  isOtherValue_ |= namesakes_.HasLooseMember();
  isOtherCalled_ |= isOfLists;
  member_ = {.name = name_, .isField = !isCalled_, .isOfOthersToo = isOfLists || namesakes_.HasLooseMember()};
}

// Who names it: "add(price=5)", and "Point(x=1)" of a class without a constructor.
void MeantName::FindCallers(const Namesake& each) {
  if (IsJavaScriptLanguage(language_)) return;  // "f({ price: 5 })" names a member of what it gives
  const std::string_view constructor = ClassWordsOf(language_).constructor;
  const Node* const owner = MemberOwner(each.row);
  const bool isArgument = IsLeafNode(each.row) && IsArgumentNode(each.row);
  const bool isOfConstructor = isArgument && (IsConstructorNode(owner) || owner->rec.name == constructor);
  const bool isMade =
      IsClassNode(owner) && each.isMember && !constructor.empty() && !FindChild(owner, NodeNamed{constructor});
  if (isArgument || isMade) callers_.push_back(owner->rec.name.substr(0, owner->rec.name.find_first_of("<?!")));
  if ((isMade || isOfConstructor) && IsPythonLanguage(language_))
    callers_.emplace_back("cls");  // in a method that makes one
  if (!isOfConstructor) return;
  makers_.insert(MemberOwner(owner));
  if (constructor.empty()) return;
  for (const Node* type : WithDerivedClasses({MemberOwner(owner)})) callers_.push_back(type->rec.name);
  callers_.emplace_back("new");
}

bool MeantName::IsMemberOfIt(const Node* row) const { return std::ranges::count(objects_, row->Parent()) > 0; }

Meaning MeantName::Of(const Node* node, std::string_view text, const NameUse& use, bool isTitle) const {
  if (isTitle && IsMemberOfIt(node)) return Meaning::It;
  const bool isOfTrait =
      meant_.isMember && IsPhpLanguage(language_) && node->Parent() && node->Parent()->rec.name.starts_with("use ");
  if (isOfTrait) return Meaning::Unknown;  // "fire as public trigger"
  const Namesake* const found = namesakes_.At(node, text, use, isTitle);
  // "const { count } = list" and "({ count }) => count" take a member of something.
  const bool isPattern = (isTitle && text.starts_with('{') && IsLeafNode(node)) || (found && found->taken);
  const bool isPart = isPattern && (use.role == NameRole::OfCall || NamesMemberToo(text, use));
  if (isPart && meant_.isMember && IsJavaScriptLanguage(language_))
    return MeaningInPattern(node, text, use, isTitle, types_, member_);
  if (!package_.empty() && (!found || found->kind == Namesake::Type)) return OfPackage(node, text, use);
  if (found) return ItIf(renamed_.contains(found));
  switch (use.role) {
    case NameRole::OfCall:
      return OfArgument(node, text, use);
    case NameRole::OfObject:
      return OfReached(node, text, use, IsCalledAt(node, text, use, isTitle));
    default:
      return OfUndeclared(node, text, use, isTitle);
  }
}

// Perl names one in full: "Shop::Cart->new", "$Shop::Cart::count". "Shop::Cart::Item->new" is of another.
Meaning MeantName::OfPackage(const Node* node, std::string_view text, const NameUse& use) const {
  std::string_view before = text.substr(0, use.end);
  const std::string_view behind = text.substr(use.end);
  if (use.role == NameRole::OfCall || !before.ends_with(package_)) return Meaning::Another;
  before.remove_suffix(package_.size());
  static const Regex kOther(R"([\w:>]$)"), kVariable(R"([$@%]$)"), kInside(R"(^::\w+(::|->))");
  const bool isVariable = kVariable.Matches(before), isKey = before.ends_with('{') && behind.starts_with('}');
  const bool isNamed = HasWord(" package require use ", node->rec.name);
  const bool isOther = isVariable ? !behind.starts_with("::")
                       : isNamed  ? behind.starts_with("::")
                                  : isKey || kInside.Matches(behind);
  return ItIf(!isOther && !kOther.Matches(before));
}

bool MeantName::IsInQuotes(const Node* node, std::string_view text) const {
  if (!package_.empty()) return Contains(text, "'" + package_ + "'") || Contains(text, '"' + package_ + '"');
  if (!IsScriptLanguage(language_) || !(meant_.isMember || isCalled_)) return false;
  for (size_t at = text.find(name_); at != text.npos; at = text.find(name_, at + 1)) {
    const std::string_view quote = text.substr(at + name_.size(), 1);
    if (quote.empty() || !Contains("'\"", quote) || !text.substr(0, at).ends_with(quote)) continue;
    const size_t open = FindBracketAround(text, at - 1);
    const std::string_view list = text.substr(open == text.npos ? text.size() : open);
    const bool isIndex = IsJavaScriptLanguage(language_) && list.starts_with('[') && open > 0 && open + 2 == at &&
                         (IsPartOfName(text[open - 1]) || Contains(")]", text.substr(open - 1, 1)));  // "box['count']"
    const bool isPair = IsPhpLanguage(language_) && list.starts_with("[$");  // "[$box, 'count']"
    if (isIndex || isPair || HasWord(kTakeNames, CalledAt(node, text, at - 1))) return true;
  }
  return false;
}

// "f(count=1)", "new Box { Size = 3 }", "method(:count)"
Meaning MeantName::OfArgument(const Node* node, std::string_view text, const NameUse& use) const {
  const std::string_view called = CalledAt(node, text, use.begin), constructor = ClassWordsOf(language_).constructor;
  const bool isOfBase =
      called == "this" || called == "super" || called == "base" || (!constructor.empty() && called == constructor);
  if (isOfBase) return ItIf(IsOfBase(node, called));
  if (IsRubyLanguage(language_) && HasWord(kNamesMethods, called)) return ItIf(isCalled_);
  if (isCalled_ && MayNameMethod(node, text, use)) return Meaning::Unknown;
  const bool isSet = IsCSharpLanguage(language_) && text.substr(use.end).starts_with(" =");
  if (isSet) return ItIf(std::ranges::any_of(types_, [&](const Node* type) { return PlainName(type) == called; }));
  static const Regex kBoth("^: ?([,)}]|$)");  // "in {price:}", "add(price:)" also name the variable
  if (!meant_.isMember && isValue_ && kBoth.Matches(text.substr(use.end))) return Meaning::Unknown;
  const auto isCaller = [&](std::string_view each) { return std::ranges::find(callers_, each) != callers_.end(); };
  if (callers_.empty() || isCaller(called) || HasTypes(language_)) return ItIf(isCaller(called));
  const size_t open = FindBracketAround(text, use.begin);
  const std::string_view given = text.substr(open + 1);  // "partial(add, price=5)"
  if (isCaller(given.substr(0, given.find(',')))) return Meaning::It;
  const auto isHolder = [&](const Node* row) {
    return IsLeafNode(row) && row->rec.name == called && called != "cls";  // whose constructor is known
  };
  const bool isElement = open != text.npos && text.substr(0, open).ends_with(']');  // "steps[0](price=5)"
  return isElement || FindBelow(node->Owner().Root(), isHolder) ? Meaning::Unknown : Meaning::Another;
}

// "before_save :clean", "[:clean, :show]" and "steps << :clean" in that class of Ruby, but not "dish[:price]"
bool MeantName::MayNameMethod(const Node* node, std::string_view text, const NameUse& use) const {
  const Node* const type =
      IsRubyLanguage(language_) && use.begin > 0 && text[use.begin - 1] == ':' ? ClassAround(node) : nullptr;
  if (!type || !types_.Has(type)) return false;
  if (text.substr(0, use.begin).ends_with("<< :")) return true;
  const size_t open = FindBracketAround(text, use.begin);
  if (open == text.npos || text[open] != '[') return MemberOwner(node) == type;
  return open == 0 || !(IsPartOfName(text[open - 1]) || Contains(")]", text.substr(open - 1, 1)));
}

// Whether the constructor that "super(size=1)" or, in C#, "this(size: 1)" calls has the argument.
bool MeantName::IsOfBase(const Node* node, std::string_view called) const {
  const std::string_view constructor = ClassWordsOf(language_).constructor;
  const auto isConstructor = [&](const Node* each) { return IsConstructorNode(each) || each->rec.name == constructor; };
  Node* const type = const_cast<Node*>(ClassAround(node));
  for (const Node* each : type ? WithBaseClasses(type) : std::vector<Node*>()) {
    if ((called == "this" || each != type) && FindChild(each, isConstructor)) return makers_.contains(each);
  }
  return false;
}

// "list.count", "Stack::count"
Meaning MeantName::OfReached(const Node* node, std::string_view text, const NameUse& use, bool isCall) const {
  const std::string_view object = ObjectAt(text, use.begin);
  if (!meant_.isMember && types_.empty()) {
    const bool isOfModule = isCall && meant_.row && IsPackageNode(MemberOwner(meant_.row));
    if (isOfModule && IsRubyLanguage(language_) && !around_.contains(object)) return Meaning::Unknown;
    return ItIf(IsInScope(text, use, isCall));
  }
  // "name.size()" calls no "int size", "list.values()" no "self.values = {}".
  const DeclaredName variable = meant_.row && IsLeafNode(meant_.row) ? VariablesOf(meant_.row)[0] : DeclaredName();
  const bool isValue = HasTypes(language_)
                           ? IsBuiltinTypeName(variable.type, language_)
                           : !variable.value.empty() && Contains("[{\"'`0123456789", variable.value.substr(0, 1));
  if (isCall && isValue && !CallsWithoutBrackets(language_)) return Meaning::Another;
  // "item.count" is no method where another class has such a variable.
  const bool isOther = isCall ? isOtherCalled_ : isOtherValue_;
  const bool isApart = HasCallsApart(language_) || (isCall && IsCSharpLanguage(language_));
  if (!(isCall ? isCalled_ : isValue_) && (isOther || isApart)) return Meaning::Another;
  const bool isSelf = object == "this" || object == "self" || object == "static";
  const auto isObject = [&](const Node* each) { return isSelf ? node->IsInside(each) : each->rec.name == object; };
  if (std::ranges::any_of(objects_, isObject)) return Meaning::It;
  if (types_.empty() && objects_.empty() && isOther && namesakes_.HasLooseMember()) return Meaning::Unknown;
  if (types_.empty()) return ItIf(objects_.empty());
  const Node* const type = isSelf ? ClassAround(node) : nullptr;
  if (type) return ItIf(std::ranges::any_of(types_, [&](const Node* each) { return type->IsInside(each); }));
  if (isExtension_ && isCall) return ItIf(!IsBuiltinTypeName(object, language_));  // "string.Join(with, items)"
  const bool isOneOfAll = isSelf || text.substr(0, use.begin).ends_with("&:");     // "map(&:count)"
  if (isOneOfAll) return isOther || IsClassLanguage(language_) ? Meaning::Unknown : Meaning::It;
  Member member = member_;
  member.hasNamesakes = isOther;
  const ClassGroup& types = !HasCallsApart(language_) ? types_ : isCall ? called_ : valued_;
  return types.empty() ? Meaning::Another : MeaningOfReached(node, text, use.begin, types, member);
}

// Of a function or variable that belongs to no object: "shop::count", "::count", "$Counter::count".
bool MeantName::IsInScope(std::string_view text, const NameUse& use, bool isCall) const {
  const std::string_view object = ObjectAt(text, use.begin);
  std::string_view before = text.substr(0, use.begin);
  const bool isInAll = object.empty() && before.ends_with("::");
  if (before.ends_with('~')) before.remove_suffix(1);
  const bool isOfItself = before.ends_with(name_ + "::");  // "Stack::Stack", "Stack::~Stack"
  const bool isInScope = isInAll || isOfItself || around_.contains(object);
  if (!IsPerlLanguage(language_)) return isInScope;
  // "$counter->count" calls a function, "$Counter::count" is a variable, "File->count" is another's.
  size_t start = object.empty() ? use.begin : object.data() - text.data();
  while (start > 0 && (IsPartOfName(text[start - 1]) || text[start - 1] == ':')) --start;
  const char last = start > 0 ? text[start - 1] : ' ', sign = Contains("$@%", {&last, 1}) ? last : '\0';
  return isCall ? isCalled_ && (isInScope || PackageAt(text, use.begin).empty()) : isInScope && sign == meant_.sigil;
}

// Nobody declares it, or where nobody saw it: "counter.add { push(@count) }" in Ruby.
Meaning MeantName::OfUndeclared(const Node* node, std::string_view text, const NameUse& use, bool isTitle) const {
  const bool isOutside = node->Level() == 1 && !Contains(text.substr(0, use.begin), "{");
  const Node* scope = node;
  while (scope && !functions_.contains(scope)) scope = scope->Parent();
  if (!scope && !functions_.empty()) return Meaning::Another;
  const Node* const type =
      isCalled_ && meant_.isMember && IsRubyLanguage(language_) && !use.sigil ? ClassAround(node) : nullptr;
  if (type) {  // a module calls what the classes define that include it
    const std::vector<Node*> derived = WithDerivedClasses({const_cast<Node*>(type)});
    if (std::ranges::any_of(derived, [&](const Node* each) { return types_.Has(each); })) return Meaning::It;
  }
  // What no class around it declares, "size()" in "new LinkedHashMap<>() {", it has from one that stands elsewhere.
  const bool isInherited = meant_.isMember && !types_.empty() && IsClassLanguage(language_);
  if (isInherited) return Meaning::Unknown;
  const bool mayBe = use.sigil == meant_.sigil && !(meant_.isMember && (isOutside || HasMembersApart(language_)));
  if (!mayBe || !hasNamesake_) return ItIf(mayBe);
  const bool isCall = IsCalledAt(node, text, use, isTitle), isIt = isCall == (meant_.kind != Namesake::Variable);
  const bool isOther = isCall ? isOtherCalled_ : isOtherValue_;  // of another class
  return isIt && meant_.isMember && isOther ? Meaning::Unknown : ItIf(isIt);
}
