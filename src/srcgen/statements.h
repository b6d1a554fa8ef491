// What statements of all languages have in common: calls with their receiver, conditions, argument children.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "srcgen/run.h"

// A call whose result the statement behind it takes.
bool IsUsedCall(const Node* node);
bool IsCalledOnOperand(const Node* node);  // ".push" behind "list"
// "Point->move" is called on the point above it, where names may say so.
bool NamesObject(const Node* call, const Node* above, int language);

// "static static int": a modifier that both a sign and the text of a node name.
std::string WithoutRepeatedModifiers(std::string declaration, int language);
// A title can hold all there is to say: "i++", "x = 0", "puts("a")", "[[fallthrough]]".
bool IsWholeStatement(std::string_view title);
// The sign "=" says that what a call is given stands without brackets: "puts () = // x if y". So it does behind words
// of the language, "return" or "echo", where two blanks stand before it as before the value of a variable.
bool TakesBareValue(const Node* node);
bool NamesType(const Node* function);  // "int size()"
bool HoldsBody(const Node* function);
std::string ParameterList(GenerationRun& run, Node* function);  // "(int x)", nothing when the title has it
// A call with code of its own below it: in Ruby it bears the sign "~", in Perl the first node of that code.
bool HasCodeBlock(const Node* node);

// The children that are arguments: leaves with the sign "&".
std::vector<Node*> ArgumentChildren(const Node* node);
std::vector<Node*> ThrownClasses(const Node* function);    // classes with the sign "~"
std::vector<Node*> Initializers(const Node* constructor);  // of C++: members and bases with the sign "*"
// Of a call: values that are all that stands below it are arguments without saying so.
std::vector<Node*> CallArguments(const Node* node);
std::vector<Node*> ConditionArguments(const Node* node);  // of "return" those of a call
bool HasOnlyValueChildren(const Node* node);
// In scripts: "add" with "x" and "5" below it is called with them. In Ruby and Perl a function can hold nothing but its
// value, unless it belongs to the language or, in Perl, is given something in its title.
bool PassesValues(const Node* node, int language);
std::vector<Node*> TemplateChildren(const Node* node);  // leaves with the sign "="

struct CallForm;
struct CallParts {
  std::string target;     // "obj.move"
  std::string arguments;  // without their parentheses
};
// A call takes the operand before it as its receiver where its name says so, else as an argument.
CallParts MakeCallParts(GenerationRun& run, Node* node, const CallForm& form);

// That of the statement, or of its value: "x = case y", "return case y".
TKeywordCode OpeningWord(const GenerationRun& run, const Node* node);
// "list.each do |x|" of Ruby, in whose block a "rescue" stands, and "run {", which can have none. One behind it belongs to
// what is around both.
bool HoldsItsClauses(const Node* block);
// Whether "rescue", "catch" or "finally" can go on with the block: not with "if", a loop or a branch, nor when its last
// clause was there.
bool TakesClause(const GenerationRun& run, const Node* block, TKeywordCode clause);
// In Ruby "rescue" without a "begin" before it is that of the method or block around it, and ends with that.
bool IsClauseOfOwner(const GenerationRun& run, const Node* node);

// Puts a condition's operator between its arguments. A double blank in these parts a left and a right side.
std::string JoinCondition(std::string_view condition, std::string_view arguments, int language);

// "while x > 0" behind a loop's block; the test may also begin with "until".
bool IsPostTestOf(const Node* test, const Node* loop);  // "while" of this "do"
Node* PostTestBehind(const Node* loop);                 // that stands as the node after it
std::string PostTestCondition(GenerationRun& run, Node* node);
