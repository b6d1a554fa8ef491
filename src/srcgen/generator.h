// What every output language answers. The generators are stateless, one object for each family of languages; what
// differs only in words stands in the tables of language_table.h.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "outline/tree.h"
#include "srcgen/language_table.h"
#include "srcgen/run.h"

// What one node contributes to the output.
struct Statement {
  std::string text = {};               // one line or several; empty: the node writes nothing
  std::optional<BlockEnd> block = {};  // stays open for the nodes below, until a continuation such as "else" takes over
  bool skipsSubtree = false;
  bool hasRelations = false;  // a class whose relations give it members
  bool hasComment = false;    // the node's comment is written already, or belongs to the text
  bool atMargin = false;      // the text stands as it is, without indentation
  std::string after = {};     // complete lines behind it, as they stand: a here-document
};

enum class DataUse : uint8_t {
  Statement,    // a line of its own
  Inline,       // a value or declaration within a line: no terminator, no alignment
  Declaration,  // the declaration alone
};

enum class ArgumentUse : uint8_t { Parameters, Template, Values };

struct CallForm {
  bool terminated = true;
  bool ownStatement = true;  // yields to a follower that takes it as its operand
  bool withArguments = true;
};

enum class RelationKind : uint8_t { Reference, Collection, Array, Map };  // of classes to each other

class Generator {
 public:
  virtual ~Generator() = default;

  // Before a run over the whole document: nodes that it can't do without, "?xml".
  virtual void PrepareDocument(Document&) const {}
  // When its file has been written. What goes wrong is reported.
  virtual void FinishFile(const Document&, const std::string&) const {}
  // The whole document, file comment first.
  virtual void GenerateFile(GenerationRun& run) const;
  // One of the first nodes that stays before the file comment: "#!/usr/bin/perl".
  virtual bool StandsFirst(const GenerationRun&, const Node*) const { return false; }
  // The nodes from the first to the last in tree order: one walk that asks MakeStatement for each of them.
  virtual void GenerateNodes(GenerationRun& run, Node* first, Node* last) const;
  virtual Statement MakeStatement(GenerationRun& run, Node* node) const;

  // Heads of blocks, without their indentation and their comment.
  virtual std::string MakeClassHead(GenerationRun&, Node*) const { return {}; }
  virtual std::string MakeCondition(GenerationRun& run, Node* node) const;
  // "while (x > 0)" behind the block of a loop.
  virtual std::string MakePostTest(GenerationRun& run, Node* node) const;

  // Statements and their parts.
  virtual std::string MakeDataStatement(GenerationRun&, Node*, DataUse = DataUse::Statement) const { return {}; }
  virtual std::string MakeSimpleStatement(GenerationRun&, Node*, CallForm = {}) const { return {}; }
  virtual std::string MakeTypeDeclaration(GenerationRun& run, Node* node, bool terminated) const;
  // What the sibling before the node gives it to work on; empty when that is a statement of its own.
  virtual std::string MakeOperandText(GenerationRun& run, Node* node) const;
  virtual std::string DataName(const GenerationRun&, const Node* node) const { return node->rec.name; }  // "$x"
  // Leaves with the sign "&" (in templates "=") as one list.
  virtual std::string MakeArgumentList(GenerationRun& run, const std::vector<Node*>& arguments, ArgumentUse use) const;
  // The member that a relation to another class gives this one; false: the language has no form for it.
  virtual bool WriteRelation(GenerationRun&, RelationKind, Node* /*member*/, Node* /*owner*/) const { return false; }
  // The label that a class member needs before it.
  virtual void WriteAccessSection(GenerationRun&, const Node*) const {}
  // Fills an empty "[]" with the node's operand; false when there is none.
  virtual bool ConvertArrayBrackets(GenerationRun& run, Node* node, std::string& text) const;
  // Modifier words, each with a blank behind it. A definition outside its class repeats only some of them.
  virtual std::string GetMemberModifiers(GenerationRun&, const Node*, bool /*definition*/ = false) const { return {}; }

  virtual std::string CommentOut(GenerationRun& run, std::string_view text, const Node* node = nullptr) const;
  // The blanks before a line of this level, from 0.
  virtual std::string IndentText(const GenerationRun& run, int level) const;

  // Inserts the nodes that include or import what the document uses; tells whether there were any.
  virtual bool WriteIncludes(Document&) const { return false; }
};

// Shows the user how far a walk over many nodes has come.
class WalkProgress {
 public:
  WalkProgress(const GenerationRun& run, const Node* first, const Node* last);
  bool Reaches(const Node* node);  // false behind the last node

 private:
  const GenerationRun& run_;
  const size_t start_, end_;
  size_t shown_;
};

// The text that a sibling, or another node, gives the node as its operand.
std::string OperandTextOf(GenerationRun& run, Node* operand, Node* node);

// Null for the languages that outlines can be written in but not generated from.
inline const Generator* GetSrcGenerator(int language) { return TableOf(language & 127).generator; }
inline const Generator* GetTreeGenerator(const Document& document) { return GetSrcGenerator(document.language); }
