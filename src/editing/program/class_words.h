// How the members that a command gives a class are written in its language.
#pragma once

#include <string>
#include <string_view>

class Node;

struct ClassWords {
  std::string_view constructor;         // its name; empty: that of the class
  std::string_view baseCall = "super";  // where a constructor calls that of the base by a statement
  std::string_view base = "super.";     // before a method of the base that is called; empty: its name and "::"
  std::string_view destructor;          // its title; empty: "~" and the name of the class
  std::string_view self;                // the parameter that each method begins with
  std::string_view field;               // stands before the name of a variable of the object
  std::string_view call;                // and before that of a method
  std::string_view variable;            // before the name of any other variable
  std::string_view access;              // the sign of what others may call
  std::string_view nothing;             // the type of a function without a result, where it has to be named
  bool hasTypes = true;

  std::string_view NameOf(std::string_view variable) const {  // "count" of "self.count"
    if (variable.starts_with(field)) return variable.substr(field.size());
    return variable.substr(variable.starts_with(this->variable) ? this->variable.size() : 0);
  }
  std::string ParameterFor(std::string_view name) const {  // also for "#count" of JavaScript
    return std::string(variable).append("_").append(name.substr(name.starts_with('#')));
  }
  std::string ConstructorOf(std::string_view className) const {
    return std::string(constructor.empty() ? className.substr(0, className.find('<')) : constructor);
  }
};
const ClassWords& ClassWordsOf(int language);
std::string_view UnsaidAccess(const Node* type);  // of the constructor that it has without one

// Lines of an outline: a method that gives the variable, one that sets it. The text is that of the variable.
std::string GetterLines(int language, std::string_view variable, std::string_view text);
std::string SetterLines(int language, std::string_view variable, std::string_view text);
bool CanBeSet(const Node* variable);         // after it got its first value
bool IsArrayOfObject(const Node* variable);  // which C and C++ don't assign
bool IsTypeDefinition(const Node* node);     // no statement "Base () + *" of a constructor
std::string BaseInCalls(const Node* base);   // "super." of "super.get()", as derived classes ask for what they replace
std::string TypeOfValue(std::string_view text, int language);  // "int" of "final int  3" and "override int"
