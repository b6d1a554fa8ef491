// What a word means that reads like the name which a user changes: that very thing, another one that is called alike,
// or one of which the program doesn't tell.
#pragma once

#include <set>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "editing/program/namesakes.h"
#include "editing/program/object_members.h"
#include "outline/names.h"
#include "outline/tree.h"

class MeantName {
 public:
  // Where the user names it: in the title of the row, which may have another one already, or in its source.
  struct Place {
    const Node* row;
    std::string text;
    NameUse use;
    bool isInSource = false, isLeaf = false;
  };
  explicit MeantName(const Place& place);
  // All that is the same kind of thing means it as far as these rows go; others that are called so don't.
  void ReachInto(const std::vector<Node*>& rows);

  const Namesake& Declaration() const { return meant_; }
  bool IsMemberOfIt(const Node* row) const;  // "url (in)" in an object of JavaScript
  Meaning Of(const Node* node, std::string_view text, const NameUse& use, bool isTitle) const;
  // Nobody can tell whose "getattr(box, 'count')" is.
  bool IsInQuotes(const Node* node, std::string_view text) const;

 private:
  void FindCallers(const Namesake& each);
  Meaning OfPackage(const Node* node, std::string_view text, const NameUse& use) const;
  Meaning OfArgument(const Node* node, std::string_view text, const NameUse& use) const;
  Meaning OfReached(const Node* node, std::string_view text, const NameUse& use, bool isCall) const;
  Meaning OfUndeclared(const Node* node, std::string_view text, const NameUse& use, bool isTitle) const;
  bool IsInScope(std::string_view text, const NameUse& use, bool isCall) const;
  bool MayNameMethod(const Node* node, std::string_view text, const NameUse& use) const;
  bool IsOfBase(const Node* node, std::string_view called) const;

  const int language_;
  const std::string name_;
  const Namesakes namesakes_;
  Namesake meant_;
  std::unordered_set<const Namesake*> renamed_;
  bool isCalled_ = false, isValue_ = false;  // what it is used like
  bool isExtension_ = false;                 // "static int Total(this List list)" in C#, called by "list.Total()"
  bool hasNamesake_ = false, isOtherCalled_ = false, isOtherValue_ = false;
  Member member_;
  ClassGroup types_;                           // whose member it is
  ClassGroup called_, valued_;                 // as a method, as a field: "record Pen(int cost)" has both
  std::unordered_set<const Node*> functions_;  // that know it
  std::vector<Node*> objects_;                 // of JavaScript that have no class: "const settings = {"
  std::set<std::string, std::less<>> around_;  // what it stands in: "a" of "a::Box"
  std::string package_;                        // of Perl: "Shop::Cart"
  std::vector<std::string> callers_;           // functions that have it as an argument
  std::set<const Node*> makers_;               // classes whose constructors do
};
