// Functions and classes without a name that a statement holds: "list.forEach(x => {". The nodes below it are their
// body. What follows that body stands behind empty braces: "setTimeout (inout) // (() => {}, 10)".
#pragma once

#include <string>
#include <string_view>

class Node;

bool OpensFunctionValue(std::string_view statement);  // a typed line
bool HoldsFunctionValue(const Node* node);
// "list.forEach () // x => {": the head is what the call is given.
bool PassesFunctionValue(const Node* node, int language);
// "setTimeout(() => {" of "setTimeout(() => {}, 10)"; nothing when it holds no function.
std::string_view TextUpToBody(std::string_view text);
// "x =>" and "function(x)" whose braces nobody typed: they are written around the statements below.
bool LacksBraces(std::string_view text);
// ".filter(x => x > 1)" on a line of its own goes on with the value above it; in Basic it is one of what "With" names.
bool GoesOnWithCall(const Node* node);
// "const o = {" and its elements: "a: 1,", "f(x) {".
bool HoldsList(const Node* node);
bool PassesList(const Node* node);  // "return () // {", "open () // url, [" with elements below it
bool AwaitsList(const Node* node);  // the same in JavaScript, before there are any
// Up to the bracket that they stand in; what follows them stands behind empty ones: "open () // url, {}, 10".
std::string_view TextUpToList(std::string_view text, int language);
bool HoldsElements(const Node* node);  // no statements
bool IsElementOfList(std::string_view line);

std::string ClosingBrackets(std::string_view text);  // "})" for "f(x => {"

// "}, 10);" behind "setTimeout(() => {"
void SetTextBehindFunctionValue(Node* node, std::string_view line);
