// What C, Java and their relatives write alike: conditions, calls, data statements. Where they differ in a word, that
// is a field of the dialect.
#pragma once

#include "srcgen/generator.h"

struct CompiledDialect {
  std::string_view endless = "true";      // the condition of a "while" without one
  std::string_view inherited = {};        // before a call with the sign "*": "super."
  std::string_view bareCalls = {};        // names whose arguments need no parentheses: " return throw "
  std::string_view creates = {};          // "Point p = new Point(1)"; empty: "Point p(1)"
  std::string_view reference = {};        // before the type of data with the sign "%": "ref "
  bool hasDeclarators = true;             // "int a[10]", "int (*f)(int)"; false: a type stands as it was written
  bool namesValueWithItsBrackets = true;  // "int a[10]" for the value "[10]"; false: it is assigned
};

class CompiledGenerator : public Generator {
 public:
  explicit constexpr CompiledGenerator(const CompiledDialect& words) : dialect(words) {}

  std::string MakeCondition(GenerationRun& run, Node* node) const override;
  std::string MakePostTest(GenerationRun& run, Node* node) const override;
  std::string MakeDataStatement(GenerationRun& run, Node* node, DataUse use) const override;
  std::string MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const override;
  std::string MakeOperandText(GenerationRun& run, Node* node) const override;

  const CompiledDialect dialect;
};
inline const CompiledDialect& DialectOf(const GenerationRun& run) {
  return static_cast<const CompiledGenerator*>(run.generator)->dialect;
}

// Behind the node among the members of its owner, also those that a part holds in its place. Remarks are none.
const Node* NextMember(const Node* node);
bool IsEnumerator(const Node* node);  // "RED" and "RED (0xff)", but not "int value"

// "int a[10]" with a name in the right place: where the token stands in a type, outside its template arguments. In
// std::function<int(int)> there is no function pointer.
size_t PosInType(char token, std::string_view type);
size_t PosOfArrayPointer(std::string_view type);  // where the name belongs in "int (*)[3]"

// An out node with nodes below it is a list: "int a[] = {".
Statement OpenInitializer(GenerationRun& run, Node* node, std::string declaration);
// Whatever stands in such a list is an element of it.
void EndAsElement(const GenerationRun& run, const Node* node, Statement& statement);
bool IsElement(const Node* node);      // in the list of a variable, not in the body of a function that it holds
bool IsLastElement(const Node* node);  // of a list or an enumeration: no comma behind it
