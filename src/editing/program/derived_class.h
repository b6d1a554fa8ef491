// Outlines of classes that are derived from others: where a class names its base, and the constructors that serve it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/languages.h"
#include "outline/tree.h"

// Lines below "root ()".
class OutlineLines {
 public:
  void Add(int level, std::string_view title, std::string_view text = {});
  void Add(int level, const Node* node);
  void AddLines(int level, std::string_view lines);
  void Open(const Node* space);  // what follows stands a level deeper, in that
  const std::string& Text() const { return text_; }

 private:
  std::string text_ = "root ()\n";
  int depth_ = 0;
};

// A call gets its first argument from the node before it and the others from its text: ", b, c".
struct Arguments {
  std::vector<std::string> names;
  std::string First() const { return names.empty() ? "" : names[0]; }
  std::string Others() const;
};
// With the exceptions that the function may throw.
Arguments WriteArguments(OutlineLines& outline, int level, const Node* function);
// What a constructor takes: of a base, or of a class that names none.
Arguments WriteConstructorArguments(OutlineLines& outline, int level, int language, const Node* constructor);

std::vector<Node*> MembersOf(const Node* owner);  // also those that directives, sections and parts hold
// Those that others may call, if there are any; one null when the class has none.
std::vector<const Node*> ConstructorsOf(const Node* type);

void WriteBaseCall(OutlineLines& outline, int level, int language, const std::string& base, const Arguments& arguments);
// Those of a class with the name, which take what the constructors of its base take.
void WriteDerivedConstructors(OutlineLines& outline, int level, int language, const std::string& name,
                              const std::string& base, const std::vector<const Node*>& constructors);

bool IsLeftOpen(const Node* method);  // for a derived class to define

std::string PlainName(const Node* type);         // "Stack"
std::string WithParameters(const Node* type);    // "Stack<T>"
std::string ParametersInText(const Node* type);  // "<T extends Shape>" behind its name
void WriteParameters(OutlineLines& outline, int level, const Node* type);
void CopyParameters(const Node* from, Node* to);

// Whether a class names its base in its text; else its first child does.
bool NamesBaseInText(int language);

// "abstract  extends Shape implements Named": what a class is derived from, in the words of its language.
struct Ancestry {
  std::string words;                // "abstract"
  std::string base;                 // empty too where a class can have several: they are all among the others
  std::vector<std::string> others;  // interfaces; in C++ with their access
  std::string constraints;          // "where T : new()"

  static Ancestry Of(const Node* type);
  void GiveTo(Node* type) const;  // whose text names them all then
  // Gives the base that it takes the place of, where a class has only one.
  std::string DeriveFrom(int language, const std::string& type, bool isInterface = false);
  std::string Text(int language, bool isInterface) const;
  std::string MainBase(int language, bool withArguments = false) const;  // the first class
};
