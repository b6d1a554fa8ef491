// What Perl, Ruby, Python, JavaScript and PHP have in common: data without declared types, calls that can do without
// parentheses, values and code that belong to one statement and go over several lines.
#pragma once

#include "srcgen/data_statements.h"
#include "srcgen/generator.h"

struct ScriptDialect {
  std::string_view end = {};                  // of a statement
  bool (*isBareCall)(std::string_view name);  // written "print x", not "print(x)"
  bool callsNeedParens = false;               // "f()"; else a call without arguments is its name alone
  bool splitsArguments = false;               // what stands behind a double blank goes behind the ")"
  std::string_view localWord = {};            // for the types "my" and "var"
  bool attachesValues = true;                 // "Type  [3]" gives "Type x[3]"
  Increments increments = {};
  std::string_view emptyArray = {}, emptyHash = {};  // of a variable that is one and holds nothing yet
  KeywordSet standAlone = {};                        // they open their block without nodes below them too
};

class ScriptGenerator : public Generator {
 public:
  explicit ScriptGenerator(const ScriptDialect& dialect) : dialect_(dialect) {}

  void GenerateFile(GenerationRun& run) const override;
  Statement MakeStatement(GenerationRun& run, Node* node) const override;
  std::string MakeDataStatement(GenerationRun& run, Node* node, DataUse use) const override;
  std::string MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const override;
  std::string MakeOperandText(GenerationRun& run, Node* node) const override;
  std::string MakeCondition(GenerationRun& run, Node* node) const override;
  bool StandsFirst(const GenerationRun& run, const Node* node) const override;

  Statement MakeCode(GenerationRun& run, Node* node) const;  // of a trunk that is no comment and no part

 protected:
  // What a language has of its own; nothing: the node is like those of the others.
  virtual std::optional<Statement> MakeOwn(GenerationRun&, Node*) const { return std::nullopt; }
  virtual Statement MakeClass(GenerationRun& run, Node* node) const;
  virtual Statement MakeValue(GenerationRun& run, Node* node, std::string text) const = 0;  // with nodes below it
  virtual Statement MakeDefinition(GenerationRun& run, Node* node) const = 0;
  // Without nodes below it a node is a call, but not everywhere.
  virtual bool IsDefinition(const Node*) const { return false; }

  // The code below a call, as it follows the call.
  virtual std::string MakeCodeBlock(GenerationRun&, Node*) const { return {}; }
  Statement MakeCall(GenerationRun& run, Node* node, std::string text) const;

  // The head of a loop over values, from its variable and what it runs over; either may be missing.
  virtual std::string JoinLoop(std::string_view variable, std::string_view values) const;
  virtual std::string JoinType(const std::string& type, const std::string& pad, const std::string& name) const {
    return type + pad + name;
  }
  // A condition with the values below its node.
  std::string JoinWithValues(GenerationRun& run, Node* node, const std::string& condition) const;
  // A node that its parent's line holds, so that no statement takes it as an operand.
  virtual bool IsPartOfHead(const Node* node) const;
  // What ends the node's statement.
  virtual std::string_view EndOf(const Node* node) const;

 private:
  Statement MakeLeaf(GenerationRun& run, Node* node) const;
  Statement OpenValue(GenerationRun& run, Node* node, Statement statement, std::string_view end, bool isMember) const;
  std::string MakeAssignment(GenerationRun& run, Node* node, const std::string& name, DataHead head,
                             bool isInline) const;

  const ScriptDialect& dialect_;
};

// What stands behind the name of a function that is defined: "-> int", ": void", "async", "@property", "(x, y)", "do
// |x|".
bool SaysHowDefined(const Node* node);

// A data node can hold its value below it: the nodes there are the items of a list, or the body of a function.
bool HoldsFunction(const Node* node);
