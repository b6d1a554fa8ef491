// What the head of a class or another type says: its words, its bases, or the key of a map.
#pragma once

#include <string>

#include "outline/text_scan.h"
#include "outline/tree.h"

// The word before a type's name: "enum", "typedef struct"; the base list behind the double blank; in C++ the
// "template <class T>" that the head may begin with; "static const " of the variables that its last line declares.
struct TypeHead {
  std::string keyword, bases, parameters, storage;
};
TypeHead TypeHeadOf(const Node* node);
// "struct  public Base"; otherwise a name behind "struct" is that of a variable or a typedef.
bool HasBaseList(const TypeHead& head, const Node* type);
bool IsEnumeration(const Node* node);
size_t SizeOfTemplate(std::string_view declaration);  // up to the ">" that closes "template <class T>"; 0 without one

// The words before the name of a class, and what it is made from. Two blanks divide them, but "Shape" and "implements
// Runnable" say enough.
TypeAndName SplitClassHead(const Node* node);
// What a list of bases or initializers begins with: the first ":" outside quotes and brackets that is no "::".
size_t PosOfColon(std::string_view text);
struct MapKey {
  std::string type = "String", name = "ID";
};
MapKey KeyOfMap(const Node* owner);  // "code : int" behind the double blank of its head
