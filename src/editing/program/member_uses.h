// What the members of a class say of each other, and of those that leave it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "editing/program/object_members.h"
#include "outline/names.h"
#include "outline/tree.h"

std::string OwnName(const Member& member, int language);  // as the methods write it: "self.count", "@count", "grow"
std::vector<Member> DeclaredMembers(Node* node);          // "int x, y" are two
std::vector<Member> MembersAmong(const std::vector<Node*>& nodes);  // "@property" is none, but tells of the next
std::vector<Node*> LinesUsing(Node* member, Node* type, const WordIndex& words);  // of the type

// The members with all others of their class that they use, or that use them, also through others.
enum class Tie { Used, Users };
std::vector<Node*> MembersWith(std::vector<Node*> members, Tie tie);

std::vector<Node*> LinesNeeding(const std::vector<Node*>& members);    // of others, which reach them in this class
std::vector<Node*> LinesUsingBase(const std::vector<Node*>& members);  // of these, which name what they inherit
// Those of methods that C++ defines outside of the class, "int Stack::size() {", which lose the members. What is still
// inherited is lost only to the heads.
std::vector<Node*> LinesOutside(const std::vector<Node*>& members, bool isInherited);

// "count" to "counter->count", and "this->count" with it. A parameter or variable of the name is another thing.
// Whether there was anything to replace.
bool ReplaceMember(Node* type, std::string_view name, std::string_view by, const WordIndex& words);

// Out of the head of a constructor, "explicit  Base(x), size(1)": what "Base" or "size" gets there.
std::string TakeInitializer(Node* constructor, const std::string& name);
// In C++ a constructor can initialize only members of its own: the others get their values in its body.
void InitializeInBody(Node* type, std::string_view name);

// The node comes behind what stands in the head of a constructor and what that gives the base.
Node* CreateInConstructor(Node* constructor, std::string_view title, std::string_view text);

// In C++ "public:" and "struct" tell the access of what follows. A member that may leave says its own.
void SignAccess(Node* type);
