// Calls, control structures and the ends of blocks.
#include <algorithm>

#include "base/text.h"
#include "base/words.h"
#include "outline/declaration_tests.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/part_tests.h"
#include "outline/text_parts.h"
#include "outline/tree_tests.h"
#include "srcgen/compiled/c_generator.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/compiled/c_statements.h"
#include "srcgen/expressions.h"
#include "srcgen/indentation.h"
#include "srcgen/statements.h"

namespace {

// Names whose arguments need no parentheses.
struct BareWords {
  LanguageSet languages;
  std::string_view words;
};
constexpr BareWords kBareWords[] = {
    {IsCOrCppLanguage, " return throw "},
    {IsNqcLanguage, " start stop "},
    {LanguageSet::Of(kSpecC), " notify notifyone wait waitfor "},
    {IsCppFamilyLanguage, " cin cout delete delete[] "},
};
bool TakesBareArguments(std::string_view name, std::string_view arguments, int language) {
  // What begins like that goes on with an expression: cerr << "x"
  if (arguments.starts_with("<<") || arguments.starts_with(">>")) return true;
  const std::string word = " " + std::string(name) + " ";
  for (const BareWords& row : kBareWords) {
    if (row.languages(language) && Contains(row.words, word)) return true;
  }
  return false;
}

// An initializer can be an element of another one.
std::string MakeInitializerEnd(const Node* node) {
  return !IsLeafNode(node->Parent()) ? "};" : node->NextSibling() ? "}," : "}";
}

// "} Point;" for a typedef, "} p;" for a variable that follows the type, else "};"
std::string MakeTypeEnd(GenerationRun& run, Node* node) {
  const TypeHead head = TypeHeadOf(node);
  if (Node* next = node->NextSibling(); next && NamesTypeBefore(next)) {
    return IsClassNode(next) ? "} " + next->rec.name + ";" : "} " + run.generator->MakeDataStatement(run, next);
  }
  if (Contains(head.keyword, "struct") && !head.bases.empty() && !HasBaseList(head, run.language))
    return "} " + head.bases + ";";
  if (head.keyword.starts_with("typedef ") && node->rec.name != "_") return "} " + node->rec.name + ";";
  return "};";
}

// A title can hold all there is to say: "i++", "x = 0", "puts("a")".
bool IsWholeStatement(std::string_view title) {
  return title.ends_with(')') || title.ends_with("++") || title.ends_with("--") || Contains(title, " = ");
}

}  // namespace

bool NamesTypeBefore(const Node* node) {
  const Node* type = node->PrevSibling();
  if (!type || !IsClassNode(type) || !type->HasChildren() || node->HasChildren()) return false;
  const TypeHead head = TypeHeadOf(type);
  if (IsClassNode(node)) return head.keyword == "typedef struct";
  const bool isType = HasDataTypeDeclHead(type) && head.keyword != "extern";
  const std::string own = GetNodeHeadText(node);
  return IsOutNode(node) && isType && (own.empty() || own.starts_with("  {"));
}

std::string CGenerator::MakeOperandText(GenerationRun& run, Node* node) const {
  // An update may also hold its operand below it.
  if (IsInOutNode(node) && node->HasChildren()) return OperandTextOf(run, node->LastChild(), node);
  return Generator::MakeOperandText(run, node);
}

std::string CGenerator::MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const {
  const Node* next = GetNextCodeSibling(node);
  if (form.ownStatement && next) {
    if (IsUsedCall(node)) return {};
    if (IsInNode(next) && GetNodeHeadText(next) == "=") return {};
  }
  const int language = run.language;
  const bool isCpp = IsCppFamilyLanguage(language);
  auto [target, arguments] = MakeCallParts(run, node, form);
  if (isCpp && language != kSpecC && IsOperatorSymbol(target)) target.insert(0, "operator");

  std::string text;
  const bool isThrow = isCpp && node->rec.keywordCode == kwThrow;
  if (isThrow && IsThrowsNode(node) && arguments.starts_with("new ")) arguments.erase(0, 4);
  if (arguments.empty()) {
    text = IsClassNode(node) || target == "return" || target == "throw" || IsWholeStatement(target) ? target
                                                                                                    : target + "()";
  } else if (isThrow || NodeNamed{"asm"}(node->Parent()) || TakesBareArguments(target, arguments, language)) {
    text = target + " " + arguments;
  } else {
    text = target + "(" + arguments + ")";
  }
  if (const size_t name = text.find("operator_"); name != std::string::npos) text[name + 8] = ' ';
  if (isCpp && IsSyncNode(node)) text.insert(0, "super.");
  return form.terminated ? text + ";" : text;
}

std::string CGenerator::MakeConditionHead(GenerationRun& run, Node* node, std::string_view prefix,
                                          std::string_view suffix) const {
  std::string condition = TranslateExpression(run, GetNodeHeadText(node), node);
  if (suffix == " of" && condition.ends_with(" of")) condition.resize(condition.size() - 3);
  if (IsCppLanguage(run.language)) {
    std::vector<std::string> declarations;
    for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
      if (IsSyncNode(child) && IsOutNode(child))
        declarations.push_back(MakeDataStatement(run, child, DataUse::Inline, false));
    }
    const std::string list = Join(declarations, ", ");
    if (!list.empty()) condition = IsOperatorWord(condition) ? "(" + list + ") " + condition : list + condition;
  }
  std::vector<std::string> arguments;
  const bool isValue = KeywordSet{kwReturn, kwThrow}(CKeywordOf(node));
  for (Node* argument : isValue ? CallArguments(node) : ArgumentChildren(node)) {
    arguments.push_back(MakeDataStatement(run, argument, DataUse::Inline, false));
  }
  const bool isLoop = prefix.ends_with("for (") && condition.empty();  // for (i = 0; i < 3; i++)
  condition = JoinCondition(condition, Join(arguments, isLoop ? "; " : "  "));
  if (condition.empty() && prefix.ends_with("for (")) condition = ";;";
  if (condition.empty() && prefix.ends_with("while (")) condition = IsCppFamilyLanguage(run.language) ? "true" : "1";
  return std::string(prefix).append(condition).append(suffix);
}

std::string CGenerator::ClosePostTestLoop(GenerationRun& run, Node* node) const {
  if (run.language == kSpecC && StartsWithNoCase(GetNodeHeadText(node), "timing")) {
    return "} timing {" + TranslateExpression(run, TrimLeft(GetNodeHeadText(node).substr(6)), node) + "}";
  }
  if (PostTestCondition(run, node).empty()) {
    return IsCppFamilyLanguage(run.language) ? "} while (true)" : "} while (1)";
  }
  return Generator::ClosePostTestLoop(run, node);
}

namespace {

enum class Inner : uint8_t { Nothing, Condition, Head, Parameters };

// The line that opens a block. "%" is the node's name.
struct ControlForm {
  KeywordSet keywords;
  std::string_view before;
  Inner inner = Inner::Nothing;
  std::string_view behind = "";
  Close close = Close::Plain;
};
constexpr ControlForm kControlForms[] = {
    {{kwIf, kwSwitch, kwWhile, kwFor}, "% (", Inner::Condition, ") {"},
    {{kwElse}, "} else {"},
    {{kwElseIf}, "} else if (", Inner::Condition, ") {"},
    {{kwDo, kwDoWhile, kwRepeat}, "do {", Inner::Nothing, "", Close::PostTest},
    {{kwCase}, "%", Inner::Head, ":", Close::Nothing},
    {{kwDefault}, "%:", Inner::Nothing, "", Close::Nothing},
    {{kwPlaceholder, kwBegin}, "{"},
    {{kwTry}, "% {"},
    {{kwCatch}, "} % (", Inner::Parameters, ") {"},
    {{kwFinally}, "} finally {"},
    {{kwHashIf}, "#if ", Inner::Condition, "", Close::Directive},
    {{kwHashIfDef}, "#ifdef ", Inner::Condition, "", Close::Directive},
    {{kwHashIfNDef}, "#ifndef ", Inner::Condition, "", Close::Directive},
    {{kwHashElif}, "#elif ", Inner::Condition, "", Close::Directive},
    {{kwHashElse}, "#else", Inner::Nothing, "", Close::Directive},
    {{kwContinued}, "", Inner::Nothing, "", Close::Continued},
    {{kwExtern, kwNamespace}, "%", Inner::Head, " {"},
    {{kwStruct, kwUnion}, "%", Inner::Head, " {", Close::Initializer},
    {{kwAsm}, "% {"},
};

ControlForm FormOf(const GenerationRun& run, const Node* node) {
  const std::string& name = node->rec.name;
  if (run.language == kSpecC) {
    if (name == "fsm" || name == "par" || name == "pipe") return {{}, "% {"};
    if (name == "dotiming") return {{}, "do {", Inner::Nothing, "", Close::PostTest};
    if (name == "interrupt" || name == "trap") return {{}, "% (", Inner::Parameters, ") {"};
  }
  for (const ControlForm& form : kControlForms) {
    if (form.keywords(CKeywordOf(node))) return form;
  }
  return {{}, "% (", Inner::Condition, ") {"};
}

}  // namespace

TKeywordCode CKeywordOf(const Node* node) {
  const TKeywordCode code = KeywordOf(node);
  // They only hold others: a note that reached this point is one for this language.
  const std::string& name = node->rec.name;
  if (name == "_null" || name == "_cnote" || name == "_cppnote") return kwContinued;
  return code == kwElse && node->rec.name.starts_with("else if") ? TKeywordCode{kwElseIf} : code;
}

bool IsCBlock(const GenerationRun& run, const Node* node) {
  constexpr KeywordSet kOthers{kwPlaceholder, kwContinued, kwExtern, kwAsm};
  constexpr std::string_view kSpecCBlocks[] = {"fsm", "par", "pipe", "dotiming", "interrupt", "trap"};
  const TKeywordCode code = CKeywordOf(node);
  if (kBlockKeywords(code) || kOthers(code)) return true;
  const std::string& name = node->rec.name;
  if (IsNqcLanguage(run.language)) return name == "repeat" || name == "wait";
  if (run.language == kCS) return name == "foreach" || name == "lock" || (name == "using" && node->HasChildren());
  return run.language == kSpecC &&
         std::find(std::begin(kSpecCBlocks), std::end(kSpecCBlocks), name) != std::end(kSpecCBlocks);
}

bool IsCalledKeyword(const Node* node) {
  constexpr KeywordSet kFunctions{kwPrintf,    kwGets, kwExit, kwUse,   kwUses,
                                  kwInherited, kwEnd,  kwAsm,  kwBegin, kwExcept};
  return kFunctions(KeywordOf(node)) && !(node->HasChildren() && KeywordSet{kwAsm, kwBegin}(KeywordOf(node)));
}

namespace {

// A title can hold the condition as well: "#ifdef DEBUG", "while (x > 0)".
struct Phrase {
  std::string word, condition;
};
Phrase PhraseOf(const Node* node) {
  const std::string& name = node->rec.name;
  const size_t end = name.find(' ', name.starts_with("else if") ? 5 : 0);
  if (end == std::string::npos) return {name, {}};
  const std::string_view rest = Trim(std::string_view(name).substr(end));
  const bool isBracketed = name[0] != '#' && IsWholeParenthesized(rest);
  return {name.substr(0, end), std::string(isBracketed ? rest.substr(1, rest.size() - 2) : rest)};
}

}  // namespace

Close CloseOf(const GenerationRun& run, const Node* node) { return FormOf(run, node).close; }

std::string CGenerator::MakeControlHead(GenerationRun& run, Node* node) const {
  const ControlForm form = FormOf(run, node);
  const std::string before = ReplaceAll(form.before, "%", node->rec.name), behind(form.behind);
  const std::string head = GetNodeHeadText(node);
  switch (form.inner) {
    case Inner::Nothing:
      return before;
    case Inner::Condition: {
      const Phrase phrase = PhraseOf(node);
      if (phrase.condition.empty() || !head.empty()) return MakeConditionHead(run, node, before, behind);
      return ReplaceAll(form.before, "%", phrase.word) + phrase.condition + behind;
    }
    case Inner::Head:
      return before + (head.empty() ? behind == ":" ? " " : "" : " ") + head + behind;
    case Inner::Parameters: {
      const std::string list = MakeArgumentList(run, ArgumentChildren(node), ArgumentUse::Parameters);
      return before + (list.empty() ? head : list) + behind;
    }
  }
  return {};
}

// A statement that begins with a keyword and has no nodes below it.
Statement CGenerator::MakeKeywordStatement(GenerationRun& run, Node* node) const {
  constexpr KeywordSet kWords{kwBreak, kwContinue}, kLabels{kwCase, kwDefault}, kValues{kwReturn, kwThrow};
  constexpr KeywordSet kDirectives{kwHashDefine, kwHashElse, kwHashEndif, kwHashIf,   kwHashIfDef,  kwHashIfNDef,
                                   kwHashUndef,  kwHashElif, kwHashError, kwHashLine, kwHashPragma, kwInclude};
  constexpr KeywordSet kPhrases{kwClass,  kwEnum,   kwExtern,  kwFriend, kwGoto, kwRecord,
                                kwStatic, kwStruct, kwTypeDef, kwUnion,  kwUsing};
  constexpr KeywordSet kBlocks{kwCatch, kwDo, kwDoWhile, kwElse,  kwElseIf, kwFinally,
                               kwFor,   kwIf, kwSwitch,  kwWhile, kwTry};
  const TKeywordCode code = CKeywordOf(node);
  const std::string& name = node->rec.name;
  const std::string phrase = name + GetSpacedNodeHead(node);
  if (code == kwInclude) return {MakeIncludeLine(node)};
  if (kDirectives(code)) return {ReplaceAll(phrase, kLineMark, " \\" + std::string(kLineMark))};
  if (kWords(code)) return {name + ";"};
  if (kLabels(code)) return {phrase + ":"};
  if (kPhrases(code) || name == "packed record") return {phrase + ";"};
  if (kValues(code)) {
    const std::string text = MakeConditionHead(run, node, name + " ", ";");
    return {text == name + " ;" ? name + ";" : text};
  }
  if (kBlocks(code) || (run.language == kSpecC && (name == "interrupt" || name == "trap"))) {
    return {MakeControlHead(run, node), true, CloseOf(run, node)};
  }
  return {};
}

std::string MakeIncludeLine(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  const bool isMarked = head.empty() || head[0] == '"' || head[0] == '<';
  return node->rec.name + (head.empty() ? "" : " ") + (isMarked ? head : "\"" + head + "\"");
}

void CGenerator::CloseBlock(GenerationRun& run, const OpenBlock& block) const {
  Node* node = block.node;
  if (block.close == Close::Continued) {
    --run.levelShift;
  } else if (block.close == Close::Directive) {
    const Node* follower = GetNextCodeSibling(node);
    const TKeywordCode next = follower ? KeywordOf(follower) : TKeywordCode{kNoKeyword};
    if (next == kwHashElse || next == kwHashElif) return;
    --run.levelShift;
    if (next != kwHashEndif) run.out.Line(node, "#endif");
  } else if (block.close != Close::Nothing) {
    const std::string end = block.close == Close::PostTest      ? ClosePostTestLoop(run, node) + ";"
                            : block.close == Close::Initializer ? MakeInitializerEnd(node)
                            : block.close == Close::Type        ? MakeTypeEnd(run, node)
                                                                : "}";
    WriteIndentedLine(run, node, node->Level() - 1, end);
  }
}
