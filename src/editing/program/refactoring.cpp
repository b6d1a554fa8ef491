// Changing the classes of a program: members into classes and interfaces of their own, relations, accessors.
#include "editing/program/refactoring.h"

#include <algorithm>
#include <iterator>

#include "base/language_facts.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/class_words.h"
#include "editing/program/derived_class.h"
#include "editing/program/derived_types.h"
#include "editing/program/known_classes.h"
#include "editing/program/object_members.h"
#include "editing/program/related_class.h"
#include "outline/declarations.h"
#include "outline/markup.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/text_scan.h"
#include "outline/type_heads.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "srcgen/compiled/compiled_generator.h"
#include "srcgen/data_statements.h"

void MakeRelation(Document& document, Node* node, std::string_view mark, bool fromParent) {
  const std::string name = node->rec.name;
  if (fromParent) {
    const Node* owner = node->Parent();
    mark = IsCompositionNode(owner) ? " =" : IsMapNode(owner) ? " ?" : IsAggregationNode(owner) ? " %" : mark;
  }
  CreateNode(Place::Before, node, name + " (out) |" + std::string(mark), MakeInstanceName(name, document.language));
  CreateNode(Place::FirstChild, node, name + " (in) |");
  // In a program it stays where its members still know what stands beside the class that it leaves.
  const bool isProgram = IsProgrammingLanguage(document.language), isNeededFirst = IsCppLanguage(document.language);
  for (bool leaves = fromParent; leaves && node->Level() > 1;) {
    Node* const owner = node->Parent();
    if (isProgram && HoldsDeclarations(owner) && !IsClassNode(owner)) break;  // a namespace
    document.tree.Move(node, isNeededFirst ? Place::Before : Place::After,
                       isNeededFirst ? FirstDecoratorOf(owner) : owner);
    leaves = !isProgram || !IsClassNode(owner);
    if (!leaves) BeLike(owner, node);
  }
}

namespace {

// --- Members that a class gets

bool HasMethod(const Node* type, const std::string& name) {
  return FindChild(type, [&](const Node* child) { return IsFuncOrVirtualNode(child) && child->rec.name == name; });
}

// A constant of an enumeration is no variable of it, nor is what C# has accessors of its own for.
bool IsVariableOfClass(const Node* leaf) {
  const bool isConstant = IsEnumeration(MemberOwner(leaf)) && IsEnumerator(leaf);
  const std::string head = " " + GetNodeHeadText(leaf);
  const std::string_view behind = SplitAt(leaf->rec.name, " ").after;  // "=> items.Sum()", "{ get; set; }"
  return !isConstant && !(IsCSharpLanguage(GetTreeLanguage(leaf)) &&
                          (Contains(head, " event ") || ShortMemberOf(leaf).tail.starts_with('{') ||
                           behind.starts_with("=>") || behind.starts_with('{')));
}

// A variable that others can reach through methods, and where these go.
struct Field {
  Node* declared = nullptr;
  Node* owner = nullptr;
};

// As structures of C. A header may be for C++.
bool HasNoMethods(int language) { return IsCLanguage(language) && !IsCHeaderLanguage(language); }

// A line of a method may name it, too: "self.count (out)".
Field FieldOf(Node* leaf) {
  const int language = GetTreeLanguage(leaf);
  const ClassWords& words = ClassWordsOf(language);
  const Node* owner = MemberOwner(leaf);
  if (IsClassNode(owner)) {
    if (!IsVariableOfClass(leaf) || HasNoMethods(language)) return {};
    const bool isInSection = IsCppLanguage(language) && leaf->Parent()->rec.name.ends_with(':');
    return {leaf, isInSection ? leaf->Parent()->Parent() : leaf->Parent()};
  }
  if (!owner->Parent()) return {leaf, IsCOrCppLanguage(language) ? leaf->Parent() : nullptr};
  Node* type = AncestorWhere(leaf->Parent(), [](const Node* each) { return IsClassNode(each); });
  const std::string& name = leaf->rec.name;
  if (!type || IsArgumentNode(leaf) || (words.hasTypes && IsDeclaringNode(leaf)) || !name.starts_with(words.field))
    return {};
  const auto isSame = [&](const Node* each) { return IsLeafNode(each) && each->rec.name == words.NameOf(name); };
  Node* declared = FindChild(type, isSame);
  return {declared || words.field.empty() ? declared : leaf, type};
}

void AddAccessor(const Field& field, bool isGetter) {
  const int language = GetTreeLanguage(field.owner);
  for (const DeclaredName& each : VariablesOf(field.declared)) {
    const std::string lines = (isGetter ? GetterLines : SetterLines)(language, each.name, each.type);
    if (HasMethod(field.owner, lines.substr(0, lines.find(" (")))) continue;  // it is there already
    for (Node* accessor : InsertTabbedText(Place::LastChild, field.owner, lines)) FoldSubtree(accessor, true);
  }
}

void GenerateAccessors(Command& command) {
  Document& document = FocusedDocument();
  const TreeEdit edit(document, Reason::Inserting);
  for (Node* node : TakeOperand(document).nodes) {
    const Field field = IsLeafNode(node) ? FieldOf(node) : Field();
    if (!field.declared || !field.owner) continue;
    if (command.variant != "setter") AddAccessor(field, true);
    if (command.variant != "getter" && CanBeSet(field.declared)) AddAccessor(field, false);
  }
}
const CommandEntry generateAccessors{"GenerateAccessors", GenerateAccessors};

// The same one, or any where a class has only one.
bool HasConstructorFor(const Node* owner, const std::string& name, const std::vector<DeclaredName>& members,
                       const ClassWords& words) {
  return FindChild(owner, [&](const Node* child) {
    if (!IsFuncNode(child) || child->rec.name != name) return false;
    if (!words.constructor.empty()) return true;
    const int language = GetTreeLanguage(owner);
    const Node* parameter = child->FirstChild();
    for (const DeclaredName& member : members) {  // "private int" is taken as "int"
      if (!parameter || !IsArgumentNode(parameter) ||
          TypeOfValue(VariablesOf(parameter)[0].type, language) != TypeOfValue(member.type, language))
        return false;
      parameter = parameter->NextSibling();
    }
    return !parameter || !IsArgumentNode(parameter);
  });
}

// With what the constructor of the base takes, and a parameter for each of that.
void AddBaseCall(const Node* type, Node* constructor) {
  const int language = GetTreeLanguage(type);
  const std::string name = Ancestry::Of(type).MainBase(language);
  const auto isBase = [&](const Node* each) { return IsClassNode(each) && each->rec.name == name; };
  const Node* const base = FindChild(type->Parent(), isBase);
  const Node* called = ConstructorsOf(base).front();
  OutlineLines lines;
  Arguments arguments = WriteArguments(lines, 1, called);
  const bool isElsewhere = IsPythonLanguage(language) && !name.empty() && !base;  // "Exception" takes what it gets
  if (isElsewhere) {
    lines.Add(1, "*args (in) &");
    arguments.names = {"*args"};
  }
  const bool isNeeded = IsClassLanguage(language)        ? !arguments.names.empty()
                        : IsJavaScriptLanguage(language) ? !name.empty()
                                                         : called || isElsewhere;
  if (!isNeeded) return;
  WriteBaseCall(lines, 1, language, name, arguments);
  const std::vector<Node*> added = InsertTabbedText(Place::LastChild, constructor, lines.Text());
  if (added.front()->rec.name == ClassWordsOf(language).self) EraseNode(added.front());  // it has one
}

// Not what belongs to the class, nor what has its value for good.
bool IsSetByObject(const Node* member) {
  const TypeAndName parts = SplitAtDoubleSpace(GetNodeHeadText(member));
  const std::string type = " " + std::string(parts.head) + " ";
  return !IsStaticNode(member) && !HasWord(type, "static") && !IsArrayOfObject(member) &&
         (CanBeSet(member) || Trim(parts.tail).empty());
}

bool MayHaveConstructor(const Node* type) {
  const int language = GetTreeLanguage(type);
  if (HasNoMethods(language) || (language == kCS && IsStaticNode(type))) return false;
  return IsTypeDefinition(type) && (IsCppLanguage(language) || !IsInterfaceNode(type)) &&
         (IsJavaLanguage(language) || !IsEnumeration(type));
}

// Where that needs a constructor of its own once there is another one.
bool IsMadeWithoutValues(Node* type) {
  const int language = GetTreeLanguage(type);
  const bool isCpp = IsCppLanguage(language);
  if (!IsJavaLanguage(language) && language != kCS && !isCpp) return false;
  if (language == kCS && HasWord(" " + GetNodeHeadText(type) + " ", "struct")) return false;  // which always has it
  const std::string name = PlainName(type), made = "new " + name + "()", filled = "new " + name + " {";
  const auto makes = [&](const Node* node) {
    const std::string head = GetNodeHeadText(node);
    const bool declares = isCpp && IsOutNode(node) && Trim(SplitAtDoubleSpace(head).tail).empty() &&
                          SaysName(TypeOfValue(head, language), type->rec.name, language) && !head.ends_with('*') &&
                          !Contains(head, type->rec.name + "(");
    return declares || Contains(node->rec.name, made) || Contains(head, made) || Contains(head, filled);
  };
  return WithDerivedClasses({type}).size() > 1 || FindBelow(type->Owner().Root(), makes);
}

// With a parameter for each variable of the class, which takes it.
void GenerateConstructor(Command&) {
  Document& document = FocusedDocument();
  Node* owner = document.tree.Selected();
  if (!MayHaveConstructor(owner)) return;
  std::vector<DeclaredName> members;
  for (Node* node = owner->FirstChild(); node && node != owner->NextOutside(); node = node->Next()) {
    const bool declares = IsDeclaringNode(node, false) || Contains(node->rec.name, ", ");
    if (IsLeafNode(node) && MemberOwner(node) == owner && declares && IsVariableOfClass(node) && IsSetByObject(node))
      std::ranges::copy(VariablesOf(node), std::back_inserter(members));
  }
  const ClassWords& words = ClassWordsOf(document.language);
  const std::string name = words.ConstructorOf(owner->rec.name);
  if (HasConstructorFor(owner, name, members, words)) return;
  const bool hasOthers = FindChild(owner, FunctionNamed{name});
  const TreeEdit edit(document, Reason::Inserting);
  Node* constructor = CreateNode(Place::LastChild, owner, name + " ()" + std::string(words.access));
  if (!words.self.empty()) CreateNode(Place::LastChild, constructor, std::string(words.self) + " (in) &");
  const auto nameOf = [&](const DeclaredName& member) { return std::string(words.NameOf(member.name)); };
  // A parameter may be left out when all behind it may, and no other constructor is meant then.
  std::vector<std::string> types(members.size());
  bool hasValues = IsCppLanguage(document.language) && !hasOthers;
  for (size_t i = members.size(); i-- > 0 && words.hasTypes;) {
    hasValues = hasValues && !members[i].value.empty();
    types[i] = hasValues ? members[i].Head() : TypeOfValue(members[i].type, document.language);
  }
  // The one that was there unsaid. What refers to something has never been made without.
  const bool needsValue = std::ranges::any_of(types, [](const std::string& each) { return each.ends_with('&'); });
  if (!hasOthers && !hasValues && !needsValue && !members.empty() && IsMadeWithoutValues(owner)) {
    Node* plain = CreateNode(Place::Before, constructor, name + " ()" + std::string(UnsaidAccess(owner)));
    if (IsCppLanguage(document.language)) CreateNode(Place::LastChild, plain, "_ ()");
  }
  for (size_t i = 0; i < members.size(); ++i) {
    CreateNode(Place::LastChild, constructor, words.ParameterFor(nameOf(members[i])) + " (in) &", types[i]);
  }
  AddBaseCall(owner, constructor);
  if (IsCppLanguage(document.language) && !constructor->HasChildren())
    CreateNode(Place::LastChild, constructor, "_ ()");
  const std::string_view kind = IsCppLanguage(document.language) ? " (out) *" : " (out)";
  for (const DeclaredName& member : members) {
    CreateNode(Place::LastChild, constructor, words.ParameterFor(nameOf(member)) + " (in)");
    CreateNode(Place::LastChild, constructor, std::string(words.field) + nameOf(member) + std::string(kind));
  }
  ApplyExpandState(owner);
}
const CommandEntry generateConstructor{"GenerateConstructor", GenerateConstructor};

void GenerateDestructor(Command&) {
  Document& document = FocusedDocument();
  Node* owner = document.tree.Selected();
  if (!MayHaveConstructor(owner)) return;
  const ClassWords& words = ClassWordsOf(document.language);
  const std::string name =
      words.destructor.empty() ? "~" + words.ConstructorOf(owner->rec.name) + " ()" : std::string(words.destructor);
  const bool hasNone = IsRubyLanguage(document.language) || IsJavaScriptLanguage(document.language);
  if (hasNone || HasMethod(owner, name.substr(0, name.find(" (")))) return;
  const TreeEdit edit(document, Reason::Inserting);
  Node* destructor = CreateNode(Place::LastChild, owner, name + std::string(words.access));
  if (!words.self.empty()) CreateNode(Place::LastChild, destructor, std::string(words.self) + " (in) &");
  if (IsCppLanguage(document.language)) CreateNode(Place::LastChild, destructor, "_ ()");  // else it is only declared
  ApplyExpandState(owner);
}
const CommandEntry generateDestructor{"GenerateDestructor", GenerateDestructor};

// --- Relations

void TurnIntoRelation(Command&) {
  Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  if (!node->Parent()) return;
  if (IsProgrammingLanguage(document.language) && !IsTypeDefinition(node)) return;
  Node* const base = BaseBeside(node);
  if (base && !MayBeMade(base)) {
    const std::string& name = base->rec.name;
    return ShowMessageLang("抽象ｸﾗｽ " + name + " のｵﾌﾞｼﾞｪｸﾄは作れません",
                           "There can be no object of the abstract class " + name);
  }
  const TreeEdit edit(document, Reason::Moving);
  base ? ReferToBase(node, base) : MakeRelation(document, node, "", true);
}
const CommandEntry turnIntoRelation{"TurnIntoRelation", TurnIntoRelation};

// --- Interfaces

void ExtractInterface(Command&) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  if (!selected->Parent()) return;
  Node* owner = IsClassNode(selected) ? selected : selected->Parent();
  if (IsProgrammingLanguage(document.language) && !IsTypeDefinition(owner)) return;
  const std::vector<Node*> chosen = owner == selected ? std::vector<Node*>() : TakeOperand(document).nodes;
  const std::string members = owner == selected ? "" : TextOfNodes(chosen);
  const std::string name = "I" + owner->rec.name;
  const TreeEdit edit(document, Reason::Inserting);
  if (NamesBaseInText(document.language)) {
    const auto isInterface = [&](const Node* each) { return each->rec.name == name && IsClassNode(each); };
    Node* interface = FindChild(owner->Parent(), isInterface);
    if (!interface)
      interface = CreateNode(Place::Before, FirstDecoratorOf(owner), name + " () +",
                             HasInterfaces(document.language) ? "interface" : "");
    return DeclareInInterface(chosen, owner, interface);
  }
  Node* interface = CreateNode(Place::FirstChild, owner, name + " () +", "interface");
  if (!members.empty()) InsertTabbedText(Place::LastChild, interface, members);
}
const CommandEntry extractInterface{"ExtractInterface", ExtractInterface};

}  // namespace
