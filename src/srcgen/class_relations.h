// What a class inherits, and the members that its relations to other classes give it.
#pragma once

#include <string>
#include <vector>

#include "srcgen/run.h"

enum class RelationKind : uint8_t;

struct BaseClasses {
  std::vector<Node*> bases, interfaces;
  std::string fromHead;  // one more, named in the head of the class
};
BaseClasses CollectBaseClasses(const GenerationRun& run, Node* node);
std::string JoinNames(const std::vector<Node*>& nodes);
// Those that stand below the class where the user writes them there, else what its head names.
std::string BasesBelowOr(const GenerationRun& run, Node* node, std::string fromHead);

// Whether a class stands for itself among the members of another one: it is their base, or an element of a relation.
// Else the variable behind it takes an object of it.
bool NamesRelatedClass(const Node* node, const Node* variable);

// Writes a member for each class that this one is composed of, maps to, aggregates or refers to.
void WriteRelationMembers(GenerationRun& run, Node* node);

// "Item* _item": the type and the name that a relation gives its member.
struct RelationNames {
  RelationKind kind;
  std::string field;
  std::string size;    // of an array; makes the field's name a plural
  std::string number;  // "2" for the second member of a class, in names that are made from that of the class
};
RelationNames NamesOfRelation(const Node* member);
// "java.util.", which its classes need in front where the outline doesn't import them.
std::string PackageOf(const Node* user, std::string_view package);
