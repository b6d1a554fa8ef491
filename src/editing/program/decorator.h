// Outlines of classes that hold an object of another one and do what it does.
#pragma once

#include "editing/program/derived_class.h"

struct Delegation {
  std::string call;  // "stack.push"
  Arguments arguments;
  bool returns = false;
};
void WriteDelegation(OutlineLines& outline, int level, const Delegation& delegation);
bool HasResult(std::string_view type);

uint32_t AccessOf(const Node* member);  // its sign; in C++ also what "public:" and "struct" say. 0: nothing does
bool IsDelegated(const Node* method);   // it can be called on another object, and defined anew
void WriteDelegatingMethod(OutlineLines& outline, int level, const Node* method, const std::string& object);

struct Decorator {
  std::string name, base;
  std::string object, type;  // that it holds
};
void WriteDecoratorConstructor(OutlineLines& outline, int level, const Decorator& decorator, const Node* base,
                               int language);
