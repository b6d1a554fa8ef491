// The heads of functions, classes and types in the C family, and the sections of a class.
#pragma once

#include <string>

#include "srcgen/compiled/compiled_generator.h"

// A function that is written outside the class that it belongs to.
bool IsOutOfClass(const GenerationRun& run, const Node* node);

// In C# a virtual function of an abstract class that has to give something and says nothing of it is left to derived
// classes, too.
bool IsAbstractFunction(const Node* node);
// In C# and Java a function that gives a value is an error without a body that does. What is written to be compared
// with typed source holds nothing else.
bool LacksResult(const GenerationRun& run, const Node* emptyFunction);
std::string MakePrototype(GenerationRun& run, Node* node);  // "int move(int dx);"
// "int Point::move(int dx) const", with its template line above it; ends open, for " {" or ";".
std::string MakeDefinitionHead(GenerationRun& run, Node* node);
// The statement of a function with its body: C of the old kind declares the parameters below the head, and a macro
// takes its body into its own line.
Statement MakeDefinition(GenerationRun& run, Node* node);
// A static variable of a class is declared there and defined behind all declarations; one of a namespace is not.
bool IsStaticMember(const Node* node);
// Its source is taken in between the members of that class, so all of it is defined there.
bool StandsInPartOfClass(const GenerationRun& run, const Node* member);
// In a header, which several sources take in: it has to say "inline".
bool IsSharedDefinition(const GenerationRun& run);
// "Point::", through every class around the node, but not for what stands in its class.
std::string QualificationOf(const GenerationRun& run, const Node* node);
// Outside its class a member has to say whose type it gives: "Light::Color Light::next()".
std::string QualifyTypes(const GenerationRun& run, std::string_view type, const Node* member);
std::string OuterTemplateLines(GenerationRun& run, const Node* member);  // of the classes around it
bool IsPublicByDefault(const Node* node);                                // in C#
bool SaysNoAccess(const Node* node);  // nothing is private and public: that says that neither word is to stand there
bool IsConstructorCall(const Node* node);  // C#'s "base(x)", which its head says
std::string MakeInitializerList(GenerationRun& run, Node* constructor);
std::string SpacedWord(std::string_view word);                           // with a blank behind it, unless it is empty
std::string TypeParameters(const GenerationRun& run, const Node* node);  // "<T, U>", of a template
std::string MakeTemplateLine(GenerationRun& run, Node* node);  // with what parts it from the head; empty without any
// A template says its defaults only where it stands first.
std::string WithoutDefaults(std::string_view declaration);

std::string MakeTypeKeyword(GenerationRun& run, Node* node);  // "struct Point : Shape"
bool ImplementsBySign(const Node* node);                      // "IReceive () + |" within a behavior
// The class with members behind the node, in the same scope and of the same name, and how it is announced there.
Node* FindAnnouncedClass(const Node* node);
std::string MakeAnnouncement(GenerationRun& run, Node* type);
