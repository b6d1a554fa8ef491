// The work on one line, for the files of this folder only. It passes some stages, each with a file that ends in what
// the stage asks, one question behind the other, with an example for each. The first one that fits decides:
//
//   convert_line.cpp      comments, and which way a language goes
//   statement_split.cpp   blocks and further statements on the line
//   prefix_words.cpp      "public", "static", "class" and the like
//   statement_forms.cpp   loops, labels, declarations that a word announces
//   routine_forms.cpp     whatever has a list in parentheses
//   data_forms.cpp        heads of types, declarations, assignments, and what all lines end with
//   call_line.cpp         calls and the arguments that they name
//   lists.cpp             statements behind the first, parameters, declared names
//   document_lines.cpp    style sheets, pages, worlds and Lisp, which have rules of their own
#pragma once

#include <set>
#include <string>
#include <string_view>
#include <utility>

#include "base/languages.h"
#include "entry/parts/convert_line.h"
#include "entry/words/scan.h"

using scan::npos;

// What a question or a whole stage says about the line.
enum class Step {
  Next,       // what comes behind it looks at the line
  NextStage,  // that of the next stage does
  Finish,     // the line is a statement and only needs its last touch
  Done,       // it is the node's text as it stands
};

size_t FindEquals(std::string_view line);  // the first "=", or npos where that begins "=="

class LineConverter {
 public:
  LineConverter(const EntryState& entryState, const LineContext& lineContext)
      : context(lineContext), language(lineContext.language), state(entryState) {}
  ConvertedLine Run(std::string_view typed);

  // --- What the stages work on
  const LineContext& context;
  const int language;
  EntryState state;
  std::string line;
  ConvertedLine result;

  // Words that were taken off the line.
  struct Words {
    bool definition = false;  // "function", "procedure" and their like
    bool function = false, abstract = false, property = false, dim = false;
    bool aClass = false, object = false, aNew = false, routine = false, externC = false, isVoid = false;
    bool leadingEquals = false, publicWord = false, constWord = false;
    bool setWord = false, withEvents = false;  // "Property Set", "WithEvents"
  } has;
  bool opensBlock = false;    // the line ended with its "{"
  bool createsArray = false;  // "new int[n]"
  bool isFriend = false;      // a function with its body in the class, or one of Basic
  std::string templateText;
  std::string exported;    // "export default"
  std::string classWords;  // " sealed partial", which no sign tells

  bool Is(LanguageSet languages) const { return languages(language); }
  bool IsKeyword(std::string_view text) const;
  bool IsCall(std::string_view text) const;
  bool IsDataDeclaration(std::string_view text) const;
  void Set(TNodeSigns sign, bool on = true) { state.SetSign(sign, on, language); }
  // The line is this text now.
  Step Finish(std::string text) { return line = std::move(text), Step::Finish; }
  Step Done(std::string text) { return line = std::move(text), Step::Done; }
  Step Statement(std::string text) { return state.SetKind(nkFunc), Finish(std::move(text)); }  // a func

  // --- Further entries
  void Record(std::string text);  // with the line's state as it is now; the line's comment goes with the first one
  void Record(std::string text, TNodeKind kind, uint32_t signs = 0, bool isCall = false);
  void RecordAsTyped(std::string statement, TNodeKind kind = nkFunc);
  void RecordCallName(std::string name, std::string_view rest = {});
  void RecordStatements(std::string_view list, bool onlyData = false, bool directives = false);

  // --- Lists
  std::string ConvertParameters(std::string_view text, TNodeSigns sign, bool record);
  std::string ConvertDeclarators(std::string_view text, std::string_view type);

  // --- Calls
  std::string ConvertCallLine(std::string text);
  // A name and the expression that goes with it. An assignment's target takes a value, anything else arguments.
  enum class Role { Target, Callee };
  std::string ConvertExpression(std::string_view name, std::string_view text, Role role, bool record = true);
  void CheckMemberCall(std::string_view name);
  std::string ConvertNew(std::string text);
  Step ConvertRoutineForms();

 private:
  // --- The stages
  Step SplitStatements();
  Step Normalize();
  Step TakePrefixWords();
  Step ConvertStatementForms();
  Step ConvertTypeForms();
  Step ConvertDataForms();
  void FinishStatement();
  bool TakeRemark(std::string_view text);  // the whole line is one
  void TakeStatement(std::string_view text);
  void ConvertProgramLine();
  void ConvertStyleLine();
  void ConvertMarkupLine();
  void ConvertWorldLine();
  void ConvertLispLine();
  void ConvertQueryLine();

  // Parts of them.
  void RecordStatement(std::string_view item, uint32_t signs, bool onlyData);
  void TakeDirective(std::string_view item);
  void AddDirectives();

  std::string comment_;               // " %% " and the comment behind the line, until a text takes it
  std::string directives_, message_;  // of a Pascal routine
  std::set<std::string> conventions_;
};

Step TakeConstructorCall(LineConverter& c);  // Point p(1, 2)
bool TakeKeyword(LineConverter& c);          // goto end
