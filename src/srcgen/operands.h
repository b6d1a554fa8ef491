// An outline writes a computation as a row of siblings: a data node names the operand, and the head of the node behind
// it holds the operator. Here the two become one text.
#pragma once

#include <string>
#include <string_view>

#include "outline/text_scan.h"
#include "srcgen/run.h"

std::string AddSpaceAfter(std::string_view text, int language);
std::string AddSpaceAfterValue(std::string_view text,
                               int language);  // the same, where a "*" at the end multiplies: "2 *"
std::string AddSpaceBefore(std::string_view text, int language);
std::string AddSpacesAround(std::string_view text, int language);
std::string JoinWords(std::string_view left, std::string_view right);  // a blank only where two words would become one

// Does the token follow its operand without a blank? A call's parentheses count unless they start a value.
bool IsAttachedToken(std::string_view token, bool isValue, int language);
bool IsPrefixOperator(std::string_view token, int language);
bool IsInfixOperator(std::string_view token, int language);
bool JoinsOperands(std::string_view head, int language);  // of the second of two operands: "&&" and nothing else
bool IsOperatorWord(std::string_view text, int language);
bool IsCast(std::string_view text, int language);  // "(char*)", but not "(a, b)"
bool IsWholeParenthesized(std::string_view text);
bool StartsWithCompoundOperator(std::string_view text);

std::string TranslateNegation(std::string_view text, int language);

// The operand placed before, behind or inside the text, as the operator there wants it. An empty text gives the operand
// alone, an empty operand the trimmed text.
std::string PlaceOperand(std::string_view text, std::string_view operand, int language);
// "1," and "+ 2" are no whole value: the text has a place for an operand.
bool AsksForOperand(std::string_view text, int language);
bool GoesOnBehindOperand(std::string_view text, int language);  // "|| {", ".map(x => {": the rest of an expression
std::string TranslateExpression(GenerationRun& run, std::string_view text, Node* node);
std::string ComposeOperatorExpression(GenerationRun& run, Node* node);
