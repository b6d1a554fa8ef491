// Relations of classes as members: "List<Item*> _items;".
#include "base/text.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/text_scan.h"
#include "settings/option.h"
#include "srcgen/class_relations.h"
#include "srcgen/compiled/c_generator.h"
#include "srcgen/indentation.h"

bool CGenerator::WriteRelation(GenerationRun& run, RelationKind kind, Node* member, Node* owner) const {
  if (!IsCppFamilyLanguage(run.language)) return false;
  const bool isCS = run.language == kCS;  // has no pointers
  const std::string& type = member->rec.name;
  const std::string package = isCS ? PackageOf(member, "System.Collections.Generic") : "";
  std::string text = !isCS || !IsInterfaceLeafNode(member) ? ""
                     : IsPublicNode(member)                ? "public "
                     : IsProtectedNode(member)             ? "protected "
                                                           : "";
  const auto pointer = [&](bool wanted) { return wanted && !isCS ? "*" : ""; };
  switch (kind) {
    case RelationKind::Collection:
      text += package + "List<" + type + pointer(true) + ">";
      break;
    case RelationKind::Array:
      text += type + pointer(option::UsePointerForComposition);
      break;
    case RelationKind::Map:
      text += package + (isCS ? "Dictionary<" : "Map<");
      text += (isCS ? ReplaceAll(KeyOfMap(owner).type, "String", "string") : KeyOfMap(owner).type) + ", " + type + ">";
      break;
    case RelationKind::Reference:
      if (IsTransNode(member)) return true;
      text += type + pointer(option::UsePointerForSimpleRelation);
      break;
  }
  const std::string indent = IndentText(run, owner->Level());
  text += std::string(std::max<size_t>(1, GetPadToIndentStop(TextWidth(indent + text), IndentOf(run.language))), ' ');
  text += NamesOfRelation(member).field;
  WriteAccessSection(run, member);
  WriteIndentedLine(run, member, owner->Level(), text + ";");
  return true;
}
