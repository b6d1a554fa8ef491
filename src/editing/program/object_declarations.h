// What a program says of the objects that it names: the type or the value with which each is declared, "Stack  new
// Stack()", "var in stacks".
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

bool HasTypes(int language);

// Of "list[0]", "new Stack(1)", "Stack.new" and "(*s)": list, Stack, Stack, s.
std::string_view LastName(std::string_view text);
// What a member is reached through, without the sign between them.
std::string_view ObjectBefore(std::string_view text, size_t at);

// Nothing where the name has no declaration, or one without a type.
std::string DeclarationOf(const Node* user, std::string_view name, int language, bool isCalled = false);
std::string DeclarationOfObject(const Node* user, std::string_view object, std::string_view name, int language);
// Nothing in the program gives the name a meaning: it is only called, and asked for members, like "console" and "open".
bool IsGiven(const Tree& tree, std::string_view name, int language);
// That of the function that is called there; of one that nobody declares, "items.front()", that of its object. Of a
// list, "new[] { ann, bob }", the first that it holds tells, and of "*max_element(all.begin(), all.end())" the range.
std::string DeclarationOfValue(const Node* user, std::string_view value, int language);
// "carts" of "carts.forEach(c -> ", for c. Who changes the elements first gives others.
std::string ListOfTaken(const Node* row, std::string_view text, size_t lambda);
// "cells()" and "sheet.cells()" are what that function gives, "list.get(0)" is one of those in the list.
bool GivesItself(const Node* user, std::string_view call, std::string_view name);

// The value in "auto  first()" and "var s in stacks", whose type the name has; nothing where it says a type.
std::string_view ValueForType(std::string_view declaration, int language);
std::string WithoutArguments(std::string type);  // "List" of "List<Item>", but all of "a < b"
// "shapes = []", "new Map()", "deque()": nothing tells what is put into them.
bool MayHoldAll(std::string_view value);
// What the types in a declaration stand for: "Value*" of "Ref value" behind "typedef Value* Ref;", "Cart" of "T last"
// where "Shop<T extends Cart>" or "where T : Cart" is around.
std::string WithMeanings(const Node* user, std::string declaration, bool isWhole, int language);
