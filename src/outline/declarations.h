// What a node declares: types, classes, constructors, variables, scopes. Generators ask these.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "outline/node_kinds.h"
#include "outline/text_scan.h"

// By the node's head: "struct", "enum", "namespace" ...
bool HasTypeDeclHead(const Node* node);
bool HasDataTypeDeclHead(const Node* node);  // no class
bool HasRecordLikeHead(const Node* node);
bool HasScopeHead(const Node* node);
bool HasTypeScopeHead(const Node* node);
bool IsNamespaceNode(const Node* node);

// Classes. While a generator writes the heads of such nodes, one without the sign "!" says so.
bool IsInnerTypeNode(const Node* node, bool headNotTrans = false);
bool IsInnerClassNode(const Node* node);
bool StandsInClass(const Node* node);      // a class that may be empty, and not in a namespace
bool IsSuperClassChild(const Node* node);  // a leading class child that names a base class
bool IsEmptyClassNode(const Node* node);
bool DeclaresEmptyClass(const Node* node);  // "NotFound () + // Exception" adds nothing to its base, and is no object
std::vector<Node*> BaseRowsOf(const Node* type);  // "Base () +" above the members of a Python class
// The classes that the relations of a class give it members of.
std::vector<Node*> RelationMembersOf(const Node* node);
bool IsRelationOwner(const Node* node);  // which holds those classes itself
bool IsAbstractClassNode(const Node* node);
bool IsActiveClassNode(const Node* node);

// Declarations and uses.
bool IsDeclarationNode(const Node* node);
bool IsAssignmentTargetNode(const Node* node);
bool IsScopeNode(const Node* node);
bool IsTransCallNode(const Node* node);
Node* FindTransLeafBefore(const Node* node);  // one of the two siblings before it
bool IsRubyAttrDeclNode(const Node* node);
// The line that ends a here-document or format; empty for "__DATA__" and "__END__".
std::optional<std::string> PerlTextTerminatorOf(const Node* node);
inline bool IsPerlTextBlockNode(const Node* node) { return PerlTextTerminatorOf(node).has_value(); }
std::optional<std::string> IncludeFileOf(const Node* node);  // none for "<stdio.h>"
inline bool IsIncludeNode(const Node* node) { return IncludeFileOf(node).has_value(); }

// "/** Opens it. */" and "/// <summary>", but not "///< what stands before it".
bool IsDocumentation(const Node* node);
// "@Override", "[Fact]", "#[Test]" and "/** Opens it. */" stand in rows before what they belong to.
bool IsDecorator(const Node* node);
// The same row as the next one, or that itself. Above its documentation, or an import, stands that of the whole file.
bool Decorates(const Node* decorator, const Node* next);
Node* FirstDecoratorOf(Node* row);   // the row itself where none stands before it
Node* DecoratedBy(Node* decorator);  // the row itself where it is none

// Constructors and destructors.
// "Item" of "List<T>::Item<std::string>", as its own members call it.
std::string_view OwnNameOf(std::string_view className);
bool IsConstructorNode(const Node* node);
bool IsDestructorNode(const Node* node);
inline bool IsTieConstructorNode(const Node* node) {
  return NodeNamed{"TIEARRAY"}(node) || NodeNamed{"TIEHASH"}(node) || NodeNamed{"TIESCALAR"}(node);
}

// "get" and "set" of a property, which take no parameters as the property itself does.
bool IsAccessor(const Node* node, int language);
// "int { get; set; }" and "int => 5": the type of a member of C#, and what stands behind its name.
TypeAndName ShortMemberOf(const Node* node);
// "f(void)" is "f () // int  (void)". The head of a function without that.
inline constexpr std::string_view kTakesNothing = "(void)";
std::string FunctionHead(const Node* node);

// Lex and Yacc documents, and parts of them, have sections with "%%" between them: definitions, rules, functions.
bool IsBeyondDefinitionSection(const Node* node);
