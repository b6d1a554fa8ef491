// Which of the things that a program calls alike a word means: "int size = size()", "struct node *node".
#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/languages.h"
#include "editing/program/taken_names.h"
#include "outline/names.h"
#include "outline/tree.h"

// A function that is used like a variable: in C# "Size () // int" with "get (out)" below it, in JavaScript "size () //
// get".
bool IsProperty(const Node* node);

// "count()", and the row "count () // 3".
bool IsCalledAt(const Node* node, std::string_view text, const NameUse& use, bool isTitle);

struct Namesake {
  enum Kind { Variable, Routine, Type, Label } kind = Variable;
  bool isMember = false;
  char sigil = 0;
  const Node* row = nullptr;    // that declares it
  size_t at = 0;                // in its title, or in its source when it was taken there
  std::vector<Node*> scopes{};  // where it needs no object: of a member its class and those derived from that
  bool isInTitle = true;
  std::optional<TakenName> taken{};  // by a lambda, a loop or a handler
  bool isConstant = false;           // of an enumeration in C, known outside of it
};

// "{sum}" says "{sum: sum}" in JavaScript, where the member keeps its name.
bool NamesMemberToo(std::string_view text, const NameUse& use);

// Its namespaces and classes, "a" of "a::Box"; nothing for a variable of a function.
std::set<std::string, std::less<>> NamesAround(const Namesake& it);

class Namesakes {
 public:
  // The selected row has a new title already; this is what it said.
  Namesakes(const Node* selected, const std::string& title, std::string_view name);
  const std::vector<Namesake>& All() const { return all_; }
  bool HasLooseMember() const { return hasLooseMember_; }     // "{count: 1}" in JavaScript, which has no class
  bool AreAlike(const Namesake& a, const Namesake& b) const;  // both fields, both functions
  // What the word means that stands there in the title or the source of the row; null for what nobody declares.
  const Namesake* At(const Node* node, std::string_view text, const NameUse& use, bool isTitle) const;

 private:
  std::optional<Namesake> DeclaredIn(const Node* row, std::string_view title, const NameUse& use) const;
  std::vector<NameUse> UsesIn(std::string_view text) const;  // of the name
  void AddTaken(Node* row, std::string_view text, const std::vector<NameUse>& uses, bool isTitle);
  bool MayMean(const Namesake& each, const Node* node, const NameUse& use, bool isCall) const;

  const std::string name_;
  const int language_;
  std::vector<Namesake> all_;
  std::unordered_map<const Node*, std::vector<const Namesake*>> at_;  // by their rows, and by their scopes
  const Namesake *type_ = nullptr, *label_ = nullptr;
  bool hasLooseMember_ = false;
  bool hasAttribute_ = false;  // "attr_reader :count": "@count" is a method, too
};
