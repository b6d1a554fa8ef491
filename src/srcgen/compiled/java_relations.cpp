// Relations of classes as Java members, with the constructor and the methods that the options ask for.
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/defined_classes.h"
#include "outline/node_kinds.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "outline/type_heads.h"
#include "settings/option.h"
#include "srcgen/class_relations.h"
#include "srcgen/compiled/java_generator.h"
#include "srcgen/data_statements.h"
#include "srcgen/indent.h"
#include "srcgen/statements.h"

namespace {

struct Relation {
  std::string owner, type;  // classes
  std::string field;        // "_items"
  std::string item, items;  // what one and all of them are called
  std::string size;         // of an array
  std::string keyType, keyName;
  std::string number;  // tells the methods of two members of one class apart
  std::string util;    // "java.util." unless that is imported
  std::string given;   // what an object of the type is made from
};

// The first relation that has one writes the constructor of its class.
bool HasConstructor(RelationKind kind) {
  if (kind == RelationKind::Array) return option::GenWithConstructor;
  if (kind != RelationKind::Collection) return false;
  return option::UseArrayForAggregation ? option::GenWithNew
                                        : option::UseVectorForAggregation && option::GenWithConstructor;
}

// "new Bolt[0]" for a wheel whose only constructor takes bolts.
std::string GivenToMake(const Node* member) {
  const Node* type = FindDefinedClass(member->Owner(), member->rec.name);
  const auto takesNothing = [](const Node* each) { return IsConstructorNode(each) && ArgumentChildren(each).empty(); };
  if (!type || FindMember(type, takesNothing)) return {};
  for (const Node* each : RelationMembersOf(type)) {
    if (!IsTransNode(each) && HasConstructor(NamesOfRelation(each).kind)) return "new " + each->rec.name + "[0]";
  }
  return {};
}

Relation RelationOf(const Node* member, const Node* owner) {
  const RelationNames names = NamesOfRelation(member);
  const MapKey key = KeyOfMap(owner);
  // Of "1..10" only the end counts; "1..*" begins without any.
  const size_t range = names.size.find("..");
  const std::string size = range == std::string::npos ? names.size : names.size.substr(range + 2);
  return {.owner = owner->rec.name,
          .type = member->rec.name,
          .field = names.field,
          .item = MakeInstanceName(member->rec.name, kJava),
          .items = MakeInstanceName(PluralOf(member->rec.name), kJava),
          .size = size == "*" ? "0" : size,
          .keyType = key.type,
          .keyName = key.name,
          .number = names.number,
          .util = PackageOf(member, "java.util"),
          .given = GivenToMake(member)};
}

// Lines with a place for each name: %O %T %F %f %I %P %S %K %k %N %U %G; %| aligns what follows. A tab is one
// indentation, an empty line a blank one.
class Members {
 public:
  Members(GenerationRun& run, Node* member, Node* owner) : run_(run), member_(member), level_(owner->Level()) {}

  void Write(std::string_view lines, const Relation& names) {
    for (const std::string& line : Lines(lines)) {
      if (line.empty()) {
        run_.out.BlankLineOnce();
        continue;
      }
      const size_t tabs = line.find_first_not_of('\t');
      WriteIndentedLine(run_, member_, level_ + static_cast<int>(tabs), Fill(line.substr(tabs), names));
    }
  }
  void Declare(const std::string& type, const std::string& field, const std::string& value) {
    std::string text = run_.generator->GetMemberModifiers(run_, member_) + type;
    text += Pad(text) + field;
    if (!value.empty()) text += Pad(text) + "= " + value;
    WriteIndentedLine(run_, member_, level_, text + ";");
  }

 private:
  std::string Pad(std::string_view text) const { return PadAfter(run_, member_, text); }
  std::string Fill(std::string_view line, const Relation& names) const {
    const bool isHidden = names.field == names.item || names.field == names.items;  // by a parameter of its name
    const std::pair<std::string_view, std::string> places[] = {
        {"%O", names.owner},   {"%T", names.type},   {"%F", (isHidden ? "this." : "") + names.field},
        {"%f", names.field},   {"%I", names.item},   {"%P", names.items},
        {"%S", names.size},    {"%N", names.number}, {"%K", names.keyType + " " + names.keyName},
        {"%k", names.keyName}, {"%U", names.util},   {"%G", names.given}};
    std::string text(line);
    for (const auto& [place, name] : places) text = ReplaceAll(text, place, name);
    for (size_t at; (at = text.find("%|")) != text.npos;) text.replace(at, 2, Pad(text.substr(0, at)));
    return text;
  }

  GenerationRun& run_;
  Node* member_;
  int level_;
};

constexpr std::string_view kCopyArray =
    "public %O(%T[] %P) {\n\t%F = new %T[%P.length];\n\tSystem.arraycopy(%P, 0, %F, 0, %P.length);\n}\n\n";
constexpr std::string_view kEnumerateArray =
    "public %UEnumeration get%P%N() {\n\treturn(new %UEnumeration() {\n\t\tpublic boolean hasMoreElements() {\n"
    "\t\t\treturn(_index < %f.length);\n\t\t}\n\n\t\tpublic Object nextElement() {\n\t\t\treturn(%f[_index++]);\n"
    "\t\t}\n\n\t\tprivate int%|_index%|= 0;\n\t});\n}\n\n";
constexpr std::string_view kFillVector =
    "public %O(%T[] %P) {\n\tfor (int i = 0;i < %P.length;i++) {\n\t\t%F.addElement(%P[i]);\n\t}\n}\n\n";
constexpr std::string_view kUseVector =
    "public void add%T%N(%T %I) {\n\t%F.addElement(%I);\n}\n\npublic %UEnumeration get%P%N() "
    "{\n\treturn(%F.elements());\n}"
    "\n\n";
constexpr std::string_view kUseMap =
    "public void add%T%N(%K, %T %I) {\n\t%F.put(%k, %I);\n}\n\npublic %T get%T%N(%K) "
    "{\n\treturn((%T)%F.get(%k));\n}\n\n"
    "public %UEnumeration get%P%N() {\n\treturn(%F.elements());\n}\n\n";

// Creates what this member and those behind it hold.
void WriteCreation(GenerationRun& run, Node* member, Node* owner, const Relation& names) {
  Members members(run, member, owner);
  members.Write("public %O(%T[] %P) {", names);
  for (Node* each : RelationMembersOf(owner)) {
    const RelationKind kind = NamesOfRelation(each).kind;
    if (IsTransNode(each) || kind == RelationKind::Collection || kind == RelationKind::Map) continue;
    const Relation held = RelationOf(each, owner);
    const bool hasArray = option::GenWithNew && kind == RelationKind::Array;  // made at the field
    if (!held.size.empty() && !hasArray) members.Write("\t%F%|= new %T[%S];", held);
    if (held.size.empty()) members.Write("\t%F%|= new %T(%G);", held);
    if (held.size.empty() || held.size == "0") continue;
    members.Write("\tfor (int i = 0; i < %S; i++) {\n\t\t%F[i]%|= new %T(%G);\n\t}", held);
  }
  members.Write("}\n\n", names);
}

}  // namespace

bool JavaGenerator::WriteRelation(GenerationRun& run, RelationKind kind, Node* member, Node* owner) const {
  if (IsTransNode(member)) return true;
  const Relation names = RelationOf(member, owner);
  Members members(run, member, owner);
  bool& constructed = run.blocks.back().constructed;
  const auto construct = [&](std::string_view lines) {
    if (!HasConstructor(kind) || constructed) return;
    lines.empty() ? WriteCreation(run, member, owner, names) : members.Write(lines, names);
    constructed = true;
  };
  bool isSpaced = option::GenWithConstructor || option::GenWithMethod;
  switch (kind) {
    case RelationKind::Collection:
      if (option::UseArrayForAggregation) {
        construct(kCopyArray);
        if (option::GenWithMethod) members.Write(kEnumerateArray, names);
        members.Declare(names.type + "[]", names.field, "");
      } else if (option::UseVectorForAggregation) {
        construct(kFillVector);
        if (option::GenWithMethod) members.Write(kUseVector, names);
        members.Declare(names.util + "Vector", names.field, option::GenWithNew ? "new " + names.util + "Vector()" : "");
      } else {
        return true;
      }
      break;
    case RelationKind::Array:
      construct("");
      members.Declare(names.type + (names.size.empty() ? "" : "[]"), names.field,
                      option::GenWithNew && !names.size.empty() ? "new " + names.type + "[" + names.size + "]" : "");
      isSpaced = option::GenWithConstructor;
      break;
    case RelationKind::Map:
      if (option::GenWithMethod) members.Write(kUseMap, names);
      members.Declare(names.util + "Dictionary", names.field,
                      option::GenWithNew ? "new " + names.util + "Hashtable()" : "");
      isSpaced = option::GenWithMethod;
      break;
    case RelationKind::Reference:
      members.Declare(names.type + (names.size.empty() ? "" : "[]"), names.field, "");
      isSpaced = false;
      break;
  }
  if (isSpaced) run.out.BlankLineOnce();
  return true;
}
