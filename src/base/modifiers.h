// The words that a declaration begins with: "public static final class". The one table of them for whoever reads,
// writes or changes declarations.
#pragma once

#include <string_view>

#include "base/languages.h"

bool IsAccessWord(std::string_view word, int language);    // "public"
bool IsModifier(std::string_view word, int language);      // "static", and the access words
bool IsTypeWord(std::string_view word, int language);      // "struct", before the name of a type
bool IsAccessorWord(std::string_view word, int language);  // "get" of a property, "add" of an event
bool IsWordBeforeFunction(std::string_view word);          // "async" and "get" of JavaScript
// "sub" and "namespace" as well: before the name of whatever has a block of its own.
bool IsDeclaringWord(std::string_view word, int language);
// "Public Sub Show()" of Basic, which no other routine can hold. "Function(x)" is a value.
bool DeclaresApart(std::string_view line, int language);
// "size" of "public static size". A "const" stays, since it may belong to the type.
std::string_view BehindModifiers(std::string_view declaration, int language);

bool IsAccessLabel(std::string_view title);  // "public:", which begins a section of a C++ class
bool IsSectionWord(std::string_view word);   // that of any such label, also "signals" of a class that sends them
// "public" and "virtual" of "class A : public virtual B".
bool IsWordBeforeBase(std::string_view word);
