#include "editing/program/namesakes.h"

#include <algorithm>
#include <cctype>
#include <span>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/regex.h"
#include "base/text.h"
#include "editing/program/class_words.h"
#include "editing/program/known_classes.h"
#include "editing/program/object_declarations.h"
#include "editing/program/object_members.h"
#include "outline/declarations.h"
#include "outline/defined_classes.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "outline/type_heads.h"
#include "srcgen/compiled/java_generator.h"
#include "srcgen/data_statements.h"
#include "srcgen/visible_names.h"

namespace {

std::string_view LastWord(std::string_view text) {
  text = Trim(text);
  return text.substr(text.rfind(' ') + 1);
}

bool AnnouncesType(const Node* row) {  // "struct box;", "class Box;"
  const TypeAndName head = SplitAtDoubleSpace(GetNodeHeadText(row));
  return IsOutNode(row) && head.tail.empty() && IsTypeWord(LastWord(head.head), GetTreeLanguage(row));
}

bool IsTypedef(const Node* row) {  // "rule (out) // typedef int (*)(int)", "_ () + // typedef struct  table"
  return IsCOrCppLanguage(GetTreeLanguage(row)) &&
         (row->rec.name == "typedef" || TrimLeft(GetNodeHeadText(row)).starts_with("typedef "));
}

// "using () // Cell = Vec<int>"
bool IsAlias(const Node* row, std::string_view source, const NameUse& use) {
  return IsCOrCppLanguage(GetTreeLanguage(row)) && row->rec.name == "using" &&
         Trim(source.substr(0, use.begin)).empty() && TrimLeft(source.substr(use.end)).starts_with('=');
}

bool IsOfClass(const Node* owner) { return IsClassNode(owner) && !IsPackageNode(owner) && !IsNamespaceNode(owner); }

// "Blend = Struct.new(:name) do" of Ruby makes one, too, and a module there gives classes its methods.
bool MakesClass(const Node* owner) {
  if (IsClassNode(owner) && IsRubyLanguage(GetTreeLanguage(owner))) return true;
  if (IsJavaLanguage(GetTreeLanguage(owner)) && IsObjectWithMembers(owner)) return true;
  static const Regex kMaker(R"(\b(Class|Struct)\.new\b|\bData\.define\b)");
  return IsOfClass(owner) || (IsOutNode(owner) && IsRubyLanguage(GetTreeLanguage(owner)) && owner->HasChildren() &&
                              kMaker.Matches(GetNodeHeadText(owner)));
}

bool IsRoutine(const Node* row) {
  const std::string& name = row->rec.name;
  if (name.starts_with("def ") || name.starts_with("sub ")) return true;  // "def price; 3; end"
  const bool isCall = Contains(name, ".") && !name.starts_with("self.");  // "list.each () // do |x|"
  const bool isStatement = IsBlockWord(name.substr(name.rfind(' ') + 1), GetTreeLanguage(row)) ||  // "async for"
                           IsKeywordName(name, GetTreeLanguage(row));
  if (!IsFuncOrVirtualNode(row) || isCall || (isStatement && !IsNameHere(row))) return false;
  const Node* const owner = MemberOwner(row);
  static const Regex kBlock(R"(^ *(do\b|\{))");  // "each () // do |x|" in a method of Ruby
  if (IsRubyLanguage(GetTreeLanguage(row)) && kBlock.Matches(GetNodeHeadText(row))) return false;
  if (IsOfClass(owner)) return true;
  const bool holdsValue =
      HoldsFunctionValue(row) || PassesFunctionValue(row, GetTreeLanguage(row)) || HoldsList(row) || IsLoop(row);
  return row->HasChildren() ? !holdsValue : DeclaresAtTop(GetTreeLanguage(row)) && HoldsDeclarations(MemberOwner(row));
}

// The type before a value or of a routine: "box (in) & // const Box&", "make () / // Box*".
bool IsTypeInHead(const Node* node, size_t at) {
  if (HasSourceInBody(node) || !ClassWordsOf(GetTreeLanguage(node)).hasTypes) return false;
  const bool hasType = IsOutNode(node) || IsArgumentNode(node) || IsRoutine(node);
  return hasType && KeywordOf(node) == kNoKeyword && at < SplitAtDoubleSpace(GetNodeHeadText(node)).head.size();
}

// In PHP "__construct(private int $count)" declares a property, too.
bool IsPromoted(const Node* row) {
  return IsPhpLanguage(GetTreeLanguage(row)) && IsArgumentNode(row) && MemberOwner(row)->rec.name == "__construct" &&
         HasWord(" private protected public readonly ", SplitAt(TrimLeft(GetNodeHeadText(row)), " ").before);
}

// "count = 1" without a type
bool IsOnlySet(const Namesake& it) {
  Node* const row = const_cast<Node*>(it.row);
  const bool isDeclared = IsArgumentNode(row) || IsDeclaringNode(row) || !VariablesOf(row)[0].type.empty();
  return it.kind == Namesake::Variable && !it.isMember && it.isInTitle && IsOutNode(row) && !isDeclared;
}

// "const Box& (in) &" has no name, and "constexpr Box() (out)" is that of its class.
bool SaysTypeAlone(const Namesake& it) {
  return it.kind == Namesake::Variable && it.isInTitle && !it.taken && IsLeafNode(it.row) &&
         VariablesOf(it.row)[0].type.empty() && (IsArgumentNode(it.row) || Contains(it.row->rec.name, "("));
}

// "return () // * 2" with "size (in) &" below it: in a routine that stands for a call or a condition, what has no type
// is given to that.
bool IsGivenToStatement(const Node* row, const std::string& type) {
  const Node* const owner = MemberOwner(row);
  const bool isTyped = (IsCOrCppLanguage | IsJavaLanguage)(GetTreeLanguage(row));
  return isTyped && type.empty() && IsArgumentNode(row) && owner && IsFuncOrVirtualNode(MemberOwner(owner)) &&
         !HoldsFunctionValue(owner) && !PassesFunctionValue(owner, GetTreeLanguage(row));
}

// What routines and classes are around, not the blocks between them.
bool IsAroundNames(Node* each) { return MakesClass(each) || IsRoutine(each) || GetEnclosingDeclNode(each) == each; }

}  // namespace

bool IsProperty(const Node* node) {
  const int language = GetTreeLanguage(node);
  const auto isAccessor = [&](const Node* child) { return IsAccessor(child, language); };
  if (!IsFuncOrVirtualNode(node)) return false;
  return language == kCS ? FindChild(node, isAccessor) != nullptr
                         : IsJavaScriptLanguage(language) && IsAccessorWord(Trim(GetNodeHeadText(node)), language);
}

// "a" of "namespace () // a", "Shop () + // module", "Shop<T> () +" and "g (out) // namespace  a"
static std::string_view NameOfScope(const Node* node, std::string_view head) {
  const std::string_view name = node->rec.name;
  return LastName(HasWord(" module namespace package ", name) ? Trim(head) : name.substr(0, name.find('<')));
}

bool IsCalledAt(const Node* node, std::string_view text, const NameUse& use, bool isTitle) {
  if (use.sort == NameSort::Call) return true;
  const bool isRow = isTitle && IsFuncOrVirtualNode(node) && use.end == text.size() && !use.sigil &&
                     !Contains("+-!", text.substr(0, 1));
  const std::string head = GetNodeHeadText(node);  // "prices => {tea:}" takes it apart
  const bool isValue =
      IsRubyLanguage(GetTreeLanguage(node)) && !node->HasChildren() && (head.empty() || head.starts_with("=>"));
  return isRow && !isValue;
}

std::set<std::string, std::less<>> NamesAround(const Namesake& it) {
  std::set<std::string, std::less<>> names;
  const Node* const row = it.row;
  if (it.kind != Namesake::Type && GetEnclosingDeclNode(it.scopes[0])->Parent()) return names;
  for (const Node* outer = row->Parent(); outer && outer->Parent(); outer = outer->Parent())
    names.emplace(NameOfScope(outer, GetNodeHeadText(outer)));
  // "package shop;" holds all that follows it in its file, and "namespace g = a;" gives one another name.
  for (const Node* file = row->Parent(); file; file = file->Parent()) {
    if (file->Parent() && !OpensPart(file)) continue;
    for (const Node* node = file->FirstChild(); node; node = node->NextSibling()) {
      const std::string head = GetNodeHeadText(node);
      const bool isWhole = !node->HasChildren() && HasWord(" namespace package ", node->rec.name);
      const bool isAlias = IsLeafNode(node) && head.starts_with("namespace ") && names.contains(LastName(head));
      if (isWhole || isAlias) names.emplace(NameOfScope(node, head));
    }
  }
  return names;
}

// "attr_reader :count", "private attr_reader :count"
static bool DeclaresAttributes(const Node* row) {
  return row->rec.name.starts_with("attr_") || row->text.starts_with("attr_");
}

Namesakes::Namesakes(const Node* selected, const std::string& title, std::string_view name)
    : name_(name), language_(GetNodeLanguage(selected)) {
  for (Node* row = selected->Owner().Root()->Next(); row; row = row->Next()) {
    for (const size_t at : DeclaresAttributes(row) ? PlacesOf(GetNodeHeadText(row), name, language_, NameRole::OfCall)
                                                   : std::vector<size_t>()) {
      all_.push_back({Namesake::Routine, true, 0, row, at, WithDerivedClasses({MemberOwner(row)}), false});
      hasAttribute_ = true;
    }
    const std::string& said = row == selected ? title : row->rec.name;
    const std::vector<NameUse> uses = UsesIn(said);
    AddTaken(row, said, uses, true);
    if (MayHoldName(row->text, name, language_)) {
      const std::string source = SourceOfRow(row);
      AddTaken(row, source, UsesIn(source), false);
    }
    for (const NameUse& use : uses) {
      std::optional<Namesake> found = DeclaredIn(row, said, use);
      if (!found) continue;
      if (IsPromoted(row))
        all_.push_back({.isMember = true,
                        .row = row,
                        .at = use.begin,
                        .scopes = WithDerivedClasses({MemberOwner(MemberOwner(row))})});
      all_.push_back(std::move(*found));
    }
  }
  // "Find = 5" gives the function "Find" of Basic its value, and any function can set a property or a field.
  const auto isSetElsewhere = [](const Namesake& each) { return each.kind == Namesake::Routine || each.isMember; };
  if (IsBasicLanguage(language_) && std::ranges::any_of(all_, isSetElsewhere)) std::erase_if(all_, IsOnlySet);
  const auto isType = [](const Namesake& each) { return each.kind == Namesake::Type; };
  if (IsCppLanguage(language_) && std::ranges::any_of(all_, isType)) std::erase_if(all_, SaysTypeAlone);
  for (const Namesake& each : all_) {
    at_[each.row].push_back(&each);
    for (const Node* scope : each.scopes) at_[scope].push_back(&each);
    if (each.kind == Namesake::Type && !type_) type_ = &each;
    if (each.kind == Namesake::Label) label_ = &each;
  }
}

bool NamesMemberToo(std::string_view text, const NameUse& use) {
  const size_t open = FindBracketAround(text, use.begin);
  if (open == text.npos || text[open] != '{' || text.substr(0, open).ends_with('$')) return false;
  const std::string_view before = TrimRight(text.substr(0, use.begin)), behind = TrimLeft(text.substr(use.end));
  const bool hasDefault = behind.starts_with("= ");  // "{sum = 0}"
  return Contains("{,", before.substr(before.size() - 1)) &&
         (behind.starts_with(',') || behind.starts_with('}') || hasDefault);
}

// "record Pen(int cost)" has a field and a method of the name.
static bool IsOfRecord(const Node* row, std::string_view text, const NameUse& use) {
  static const Regex kRecord(R"(^(\w+ )*record\b[^()]*\(([^()]*[,(] ?)?[^(),]+ $)"), kEnd("^ ?[,)=]");
  return IsClassNode(row) && kRecord.Matches(text.substr(0, use.begin)) && kEnd.Matches(text.substr(use.end));
}

// "#define SIZE 3", "#define TWICE(n) \" above other lines
static bool DefinesMacro(const Node* row, std::string_view before) {
  before = Trim(before);
  return IsCOrCppLanguage(GetNodeLanguage(row)) &&
         (row->rec.name == "#define" ? before.empty() : before == "#define" || before == "# define");
}

// "package Shape;" of Perl, "CREATE VIEW named AS"
static bool NamesWhatItMakes(const Node* row, std::string_view before, std::string_view behind) {
  static const Regex kCreate("^create ", Case::Ignore), kCondition("^if not exists$", Case::Ignore);
  if (IsPerlLanguage(GetNodeLanguage(row))) return row->rec.name == "package" && Trim(behind).empty();
  if (GetNodeLanguage(row) != kSQL) return false;
  return kCreate.Matches(row->rec.name) && (Trim(before).empty() || kCondition.Matches(Trim(before)));
}

std::vector<NameUse> Namesakes::UsesIn(std::string_view text) const {
  if (!MayHoldName(text, name_, language_)) return {};
  std::vector<NameUse> uses = NamesIn(text, language_);
  std::erase_if(uses, [&](const NameUse& use) {
    return !IsSameName(text.substr(use.begin, use.end - use.begin), name_, language_);
  });
  return uses;
}

void Namesakes::AddTaken(Node* row, std::string_view text, const std::vector<NameUse>& uses, bool isTitle) {
  for (const NameUse& use : uses) {
    if (!isTitle && IsOfRecord(row, text, use)) {
      for (const Namesake::Kind kind : {Namesake::Variable, Namesake::Routine})
        all_.push_back({kind, true, 0, row, use.begin, WithDerivedClasses({row}), false});
    }
    // "struct { int count; } rows[]" and "rows (out) // struct { int count; }"
    static const Regex kNameless(R"(\b(struct|union) ?\{[^}]*[\w*] ?$)");
    if (IsCOrCppLanguage(language_) && kNameless.Matches(text.substr(0, use.begin))) {
      hasLooseMember_ |= isTitle;
      all_.push_back({Namesake::Variable, true, 0, row, use.begin, {row}, isTitle});
      continue;
    }
    static const Regex kLastOfType("^ *(,|$)");  // "typedef struct  Box, *BoxRef"
    const bool isNew = !IsLeafNode(row) && IsTypedef(row) && kLastOfType.Matches(text.substr(use.end));
    if (!isTitle && (isNew || IsAlias(row, text, use))) {
      all_.push_back({Namesake::Type, false, 0, row, use.begin, {AncestorWhere(row->Parent(), IsAroundNames)}, false});
      continue;
    }
    if (!isTitle && DefinesMacro(row, text.substr(0, use.begin))) {
      const Namesake::Kind kind = text.substr(use.end).starts_with('(') ? Namesake::Routine : Namesake::Variable;
      all_.push_back({kind, false, 0, row, use.begin, {row->Owner().Root()}, false});
      continue;
    }
    if (!isTitle && NamesWhatItMakes(row, text.substr(0, use.begin), text.substr(use.end))) {
      const Namesake::Kind kind = language_ == kSQL ? Namesake::Variable : Namesake::Type;  // like a table's column
      Node* const scope = use.role == NameRole::Own ? row->Owner().Root() : row;  // "Cart" alone is no "Shop::Cart"
      all_.push_back({kind, false, 0, row, use.begin, {scope}, false});
      continue;
    }
    static const Regex kMethod(R"(^ *def (self\.)?$)");  // "def price = 3" in a class of Ruby
    if (!isTitle && IsRubyLanguage(language_) && kMethod.Matches(text.substr(0, use.begin))) {
      Node* const owner = AncestorWhere(row->Parent(), IsAroundNames);
      all_.push_back({Namesake::Routine, MakesClass(owner), 0, row, use.begin, WithDerivedClasses({owner}), false});
      continue;
    }
    std::optional<TakenName> taken = TakenAt(row, text, use, isTitle);
    const bool isMember = IsJavaScriptLanguage(language_) && !isTitle && !taken;
    hasLooseMember_ |= isMember && (use.role == NameRole::OfCall || NamesMemberToo(text, use));
    if (!taken) continue;
    Node* const scope = taken->isOfFunction ? AncestorWhere(row, IsAroundNames) : row;
    all_.push_back({.sigil = use.sigil, .row = row, .at = use.begin, .scopes = {scope}, .isInTitle = isTitle});
    if (!taken->isOfFunction) all_.back().taken = taken;
  }
}

bool Namesakes::AreAlike(const Namesake& a, const Namesake& b) const {
  const auto objectOf = [&](const Namesake& each) {
    return each.isMember && IsJavaScriptLanguage(language_) && !each.scopes.empty() && !IsClassNode(each.scopes[0])
               ? each.scopes[0]->rec.name
               : "";
  };
  return a.isMember == b.isMember && a.isConstant == b.isConstant && objectOf(a) == objectOf(b) &&
         (a.isMember ? a.kind == b.kind || hasAttribute_ : a.kind == b.kind && a.sigil == b.sigil);
}

std::optional<Namesake> Namesakes::DeclaredIn(const Node* row, std::string_view title, const NameUse& use) const {
  if (IsInterfaceLeafNode(row)) return {};
  Node* owner = MemberOwner(row);
  const std::string_view before = title.substr(0, use.begin), behind = title.substr(use.end);
  const bool isShortMethod = behind.starts_with('(') && IsOutNode(row) && owner && HoldsList(owner);  // "size() {},"
  if (isShortMethod || MemberTitleOf(row) != MemberTitle::None) {  // "const settings = {" above it
    if (use.role != NameRole::Own) return {};
    return Namesake{.kind = IsLeafNode(row) && !isShortMethod ? Namesake::Variable : Namesake::Routine,
                    .isMember = true,
                    .row = row,
                    .at = use.begin,
                    .scopes = {row->Parent()}};
  }
  const std::string_view field = ClassWordsOf(language_).field;
  const bool isOfObject = IsLeafNode(row) ? !field.empty() && before.ends_with(field) : before == "self.";
  if (isOfObject) owner = GetEnclosingClassNode(row);
  const bool isNamed = use.role == NameRole::OfCall && IsArgumentNode(row) &&
                       !IsJavaScriptLanguage(language_);  // "width: 4 (in) &" in Ruby, but "{ size: { width } }"
  if (!owner || (use.role != NameRole::Own && !isOfObject && !isNamed)) return {};
  if (behind.starts_with('.') || behind.starts_with("::") || behind.starts_with("->")) return {};
  // What a type without a name holds is reached through the one around it: "_ () + // union".
  while (IsClassNode(owner) && owner->rec.name == "_" && !IsTypedef(owner) && IsClassNode(MemberOwner(owner)))
    owner = MemberOwner(owner);
  Namesake found{.isMember = MakesClass(owner), .sigil = use.sigil, .row = row, .at = use.begin};
  bool isInBlock = false;
  if (DeclaresObjects(row)) {  // "Box a(1), b(2)"
    static const Regex kBeforeName("[^,(] [*&]*$|, ?[*&]*$");
    if (FindBracketAround(title, use.begin) != title.npos || !kBeforeName.Matches(before)) return {};
  } else if (before.empty() && behind == ":" && IsLabelNode(row)) {
    found.kind = Namesake::Label;
  } else if (IsClassNode(row) ? row->HasChildren() || !IsRoutine(owner)
                              : IsLeafNode(row) && (AnnouncesType(row) || IsTypedef(row))) {
    if (!row->HasChildren() && FindBracketAround(title, use.begin) != title.npos) return {};  // a base, "Generic[T]"
    found.kind = Namesake::Type;
    found.isMember &= IsPythonLanguage(language_) && row->HasChildren();  // "self.Error", but no base
  } else if (IsLeafNode(row)) {
    // A value, an index and a hint use the name: "int i = size, list[size]", "c: Count". A list that is taken apart
    // declares it: "[i, size]".
    const std::string_view part = before.substr(before.rfind(',') + 1);
    const bool isHint = (IsPythonLanguage | IsRubyLanguage)(language_) && Contains(before, ":");
    static const Regex kValue(R"(=|\w\[)");
    if (isHint || kValue.Matches(part)) return {};
    const std::string type = VariablesOf(row)[0].type;
    if (IsPerlLanguage(language_) && type == "local") return {};  // the one that all know gets another value
    static const Regex kPattern(R"(^(const )?auto ?&* ?\[)");     // "const auto& [a, b]"
    const bool hasType = (!type.empty() && !type.starts_with('[')) || IsDeclaringNode(const_cast<Node*>(row)) ||
                         kPattern.Matches(before);
    const bool isNew = IsOutNode(row) && (hasType || DeclaresByValue(language_));
    if (!isOfObject && !found.isMember && !isNew && (!IsArgumentNode(row) || IsGivenToStatement(row, type))) return {};
    isInBlock = HasVariablesOfBlocks(language_) || IsArgumentNode(row);
  } else {
    // A title can be the head as it was typed, "Function Find(ByRef list As Object)". Constructors, destructors and
    // conversions have the name of their class.
    const bool isInHead = IsBasicLanguage(language_)
                              ? HasWord(" function get let property set sub ", LowerCase(LastWord(before)))
                              : before == "def " || before == "sub ";  // "def price; 3; end"
    const bool isGenerator = IsJavaScriptLanguage(language_) && before == "*";
    const bool isConversion = LastWord(GetNodeHeadText(row)) == "operator";  // "Dog () // explicit operator" in C#
    if (isConversion || !IsRoutine(row) || !(before.empty() || isOfObject || isInHead || isGenerator) ||
        (found.isMember && IsSameName(SplitAt(owner->rec.name, "<").before, name_, language_)))
      return {};
    found.kind = IsProperty(row) ? Namesake::Variable : Namesake::Routine;
  }
  static const Regex kScoped(R"(\benum (class|struct)\b)");  // whose constants are named "Kind::flat" alone
  const bool isScoped = language_ == kCS || kScoped.Matches(GetNodeHeadText(owner));
  if (found.isMember && IsEnumeration(owner) && IsCOrCppLanguage(language_) && !isScoped) {
    found.isMember = false;
    found.isConstant = true;
    owner = MemberOwner(owner);
  }
  if (!isInBlock) owner = AncestorWhere(owner, IsAroundNames);
  if (language_ == kSQL) owner = row->Owner().Root();  // all statements know the columns of a table
  found.scopes = found.isMember ? WithDerivedClasses({owner}) : std::vector<Node*>{owner};
  return found;
}

bool Namesakes::MayMean(const Namesake& each, const Node* node, const NameUse& use, bool isCall) const {
  const bool isLeftOut = !each.sigil && use.sigil == '$' && !IsRubyLanguage(language_);  // outlines can leave out "$"
  if (each.sigil != use.sigil && !(isLeftOut && each.kind == Namesake::Variable)) return false;
  const bool isBare =
      !HasMembersApart(language_) || (IsPythonLanguage(language_) && MemberOwner(node) == each.scopes[0]);
  if (each.isMember && !isBare) return false;
  switch (each.kind) {
    case Namesake::Label:
      return false;
    case Namesake::Type:
      return !HasTagsApart(language_) || use.sort == NameSort::Type;
    case Namesake::Routine:
      return isCall || !HasCallsApart(language_) || CallsWithoutBrackets(language_);
    default:
      return !isCall || !HasCallsApart(language_);
  }
}

const Namesake* Namesakes::At(const Node* node, std::string_view text, const NameUse& use, bool isTitle) const {
  const auto at = [&](const Node* place) {
    const auto found = at_.find(place);
    return found == at_.end() ? std::span<const Namesake* const>() : found->second;
  };
  for (const Namesake* each : at(node)) {  // a declaration means itself
    const bool isOwn = isTitle == each->isInTitle && each->row == node && each->at == use.begin;
    if (isOwn && MemberTitleOf(node) != MemberTitle::NameAndValue) return each;
  }
  const bool isAttribute = use.role == NameRole::OfCall && DeclaresAttributes(node);  // "attr_reader :count"
  if (use.role != NameRole::Own && !isAttribute) return nullptr;                      // its object tells
  const bool isJump = !isTitle && (IsBreakNode(node) || IsContinueNode(node)) && Trim(text).size() == name_.size();
  if (isJump && label_) return label_;

  const Namesake* taken = nullptr;  // by the innermost lambda or loop, which hides all others
  for (const Namesake* each : use.sort == NameSort::Type ? std::span<const Namesake* const>() : at(node)) {
    const bool isKnown = each->taken && each->isInTitle == isTitle && each->row == node && each->sigil == use.sigil &&
                         each->taken->begin <= use.begin && use.begin < each->taken->end;
    if (isKnown && (!taken || each->taken->begin >= taken->taken->begin)) taken = each;
  }
  if (taken) return taken;

  const bool isCall = IsCalledAt(node, text, use, isTitle);
  const bool isType = type_ && (use.sort == NameSort::Type || (!isTitle && IsTypeInHead(node, use.begin)));
  // Behind the head of a constructor members get their values: ": balance(balance)". In brackets the function is asked.
  const std::string_view before = text.substr(0, use.begin), behind = text.substr(use.end);
  const bool isSet = (isCall || behind.starts_with('{')) && !isTitle && IsCppFamilyLanguage(language_) &&
                     language_ != kCS && IsRoutine(node) &&
                     std::ranges::count(before, '(') == std::ranges::count(before, ')');
  const bool isDecorator = IsPythonLanguage(language_) && !isTitle && text.starts_with('@');  // "@size.setter"
  const bool isOutside = isSet || isDecorator || (isTitle && IsRoutine(node));
  bool isInMethod = false;  // of Ruby, which doesn't know the variables around it
  for (const Node* scope = node; scope; scope = scope->Parent()) {
    static const Namesake kGiven;
    if (language_ == kCS && name_ == "value" && scope->rec.name != "get" && IsAccessorWord(scope->rec.name, kCS))
      return &kGiven;
    // A function that is defined outside of its class knows what that knows: "int Stack::size() {".
    const bool isOfClass = !scope->rec.Unqualified() && IsRoutine(scope);
    const Node* const type =
        isOfClass ? FindDefinedClass(scope->Owner(), std::string(LastName(scope->rec.Qualifier()))) : nullptr;
    const Namesake* found = nullptr;
    for (const Node* place : {isOutside && scope == node ? nullptr : scope, type}) {
      for (const Namesake* each : at(place)) {
        const bool isOwn = each->row == node && (IsPerlLanguage(language_) || IsArgumentNode(node));
        const bool isElsewhere = each->taken && (!each->taken->isBelow || each->row == node);
        const bool isAround = each->kind == Namesake::Type && each->row == place && place != node;  // also a copy
        if (isOwn || isElsewhere || !(isAround || std::ranges::count(each->scopes, place))) continue;
        if (isType ? each->kind != Namesake::Type : !MayMean(*each, node, use, isCall)) continue;
        if (!found || (each->kind == Namesake::Routine) == isCall) found = each;
      }
      if (found) break;
    }
    if (!found) {
      isInMethod |= IsRubyLanguage(language_) && IsRoutine(scope);
      continue;
    }
    const bool isLocal = found->kind == Namesake::Variable && !found->isMember && !found->sigil;
    if (isInMethod && isLocal && !std::isupper(static_cast<unsigned char>(name_[0]))) return &kGiven;
    // Where a variable and a type share the name, what is reached tells which one it is: "Color.Red", "Color.Name".
    if (found->kind != Namesake::Variable || !type_ || !behind.starts_with('.')) return found;
    const std::string_view member = behind.substr(1, behind.find_first_of(" .()[]{},;=<>+-*/?:!&|", 1) - 1);
    const Node* const said = FindChild(type_->row, [&](const Node* child) { return child->rec.name == member; });
    return said && (IsStaticNode(said) || IsClassNode(said) || IsEnumeration(type_->row)) ? type_ : found;
  }
  return isType ? type_ : nullptr;
}
