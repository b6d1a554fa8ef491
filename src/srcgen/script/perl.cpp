// Perl: names bear the sign of their kind, statements can have code and conditions behind them.
#include <cctype>

#include "base/block_words.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/next_line.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "settings/option.h"
#include "srcgen/node_rules.h"
#include "srcgen/operands.h"
#include "srcgen/script/list_members.h"
#include "srcgen/script/script_generator.h"
#include "srcgen/statements.h"
#include "srcgen/text_generator.h"

namespace {

constexpr ScriptDialect kDialect = {
    .end = ";",
    .isBareCall = IsPerlBuiltinName,
    .callsNeedParens = true,
    .splitsArguments = true,
    .localWord = "my",
    .standAlone = {kwElse, kwElseIf, kwFor, kwForEach, kwIf, kwUnless, kwUntil, kwWhile},
};

constexpr BlockForm kBlocks[] = {
    {{kwIf}, "", "if (%c) {"},         {{kwElseIf}, "", "elsif (%c) {"},  {{kwElse}, "", "else {"},
    {{kwUnless}, "", "unless (%c) {"}, {{kwUntil}, "", "until (%c) {"},   {{kwWhile}, "", "while (%c) {"},
    {{kwFor}, "", "for %c {"},         {{kwForEach}, "", "foreach %c {"}, {{kwContinue}, "", "continue {"},
    {{kwDo}, "", "do {", "} %p;"},     {{kwPackage}, "", "%n%H {"},       {{}, " BEGIN END ", "%n {"},
};
constexpr LineForm kLines[] = {
    {{kwBreak}, "", "last%H;"},
    {{kwContinue}, "", "next%H;"},
    {{kwOr}, "", "or%H;"},
};
constexpr OperatorSpelling kOperators[] = {{"& ", ". ", false}};

constexpr std::string_view kNewLines =
    "\n## my $param = shift;\n## my $class = ref($param) || $param;\n# my $self = {};";
constexpr std::string_view kBlessLines = "\n# bless $self;\n## bless($self, $class);\n# return $self;";

bool IsFormat(const Node* node) { return IsLeafNode(node) && node->rec.name.starts_with("format "); }
// What stands behind these words is no code any more.
bool IsEndOfCode(const Node* node) {
  return IsLeafNode(node) && !node->Next() && (node->rec.name == "__DATA__" || node->rec.name == "__END__");
}
// A module ends with a true value, which its last row or lines that were kept as they stood can say, too.
bool NeedsTrueValue(const Node* last) {
  static const Regex kEnd("^__(DATA|END)__$");
  return !IsEndOfCode(last) && last->rec.name != "1" && !kEnd.Matches(DecodeLineBreaks(SourceBody(last)));
}

// Functions can have these names as well, but they don't stand together or in another one.
bool IsPartOfTry(const Node* node) {
  const auto isOne = [](std::string_view names, const Node* each) { return each && HasWord(names, each->rec.name); };
  if (!isOne(" catch finally try ", node)) return false;
  const Node* owner = MemberOwner(node);
  if (owner->Parent() && IsFuncOrVirtualNode(owner)) return true;
  return node->rec.name == "try" ? isOne(" catch finally ", GetNextCodeSibling(node))
                                 : isOne(" catch try ", GetPrevCodeSibling(node));
}
// "try {...} catch {...};" calls a function of a module, while the words of the language name the error.
bool EndsCallOfTry(const Node* node) {
  const Node* next = GetNextCodeSibling(node);
  if (next && HasWord(" catch finally ", next->rec.name)) return false;
  for (; node && node->rec.name != "try"; node = GetPrevCodeSibling(node)) {
    if (!SourceHead(node).empty()) return false;
  }
  return true;
}
// "_" is a block that stands for itself. With words of its own it only says what the rows below it are, and so it does
// around items, arguments and branches.
bool IsOwnBlock(const Node* node) {
  const Node* first = GetFirstCodeChild(node);
  return IsUnderscoreNode(node) && SourceHead(node).empty() && !HoldsMembersOrItems(MemberOwner(node)) &&
         !IsArgumentNode(first) && !(first && IsBranchWord(first->rec.name, kPerl));
}
// "my $x = eval {", "return 1 if do {"
bool OpensValue(std::string_view name) {
  return name.ends_with(" eval {") || name.ends_with(" do {") || name.ends_with(" sub {");
}

bool IsModule(const GenerationRun& run) { return HasExtension(run.fileName, ".pm"); }

class PerlGenerator : public ScriptGenerator {
 public:
  PerlGenerator() : ScriptGenerator(kDialect) {}

  void GenerateFile(GenerationRun& run) const override;
  void GenerateNodes(GenerationRun& run, Node* first, Node* last) const override;
  bool StandsFirst(const GenerationRun& run, const Node* node) const override;
  Statement MakeStatement(GenerationRun& run, Node* node) const override {
    Statement statement = ScriptGenerator::MakeStatement(run, node);
    if (IsLeafNode(node) && statement.text.ends_with("sub {")) statement.text += ParameterLine(run, node);
    return statement;
  }
  std::string DataName(const GenerationRun& run, const Node* node) const override;
  std::string MakeOperandText(GenerationRun& run, Node* node) const override {
    return IsFormat(GetPrevCodeSibling(node)) ? "" : ScriptGenerator::MakeOperandText(run, node);
  }
  std::string CommentOut(GenerationRun& run, std::string_view text, const Node* node) const override;
  std::string MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const override;

 protected:
  std::optional<Statement> MakeOwn(GenerationRun& run, Node* node) const override;
  Statement MakeValue(GenerationRun& run, Node* node, std::string text) const override;
  Statement MakeDefinition(GenerationRun& run, Node* node) const override;
  bool IsDefinition(const Node* node) const override { return IsConstructorNode(node) && !IsTransNode(node); }
  std::string MakeCodeBlock(GenerationRun& run, Node* node) const override;
  std::string JoinLoop(std::string_view variable, std::string_view values) const override;
  std::string_view EndOf(const Node* node) const override;

 private:
  std::string ParameterLine(GenerationRun& run, const Node* node) const;
};

// --- The file

void PerlGenerator::GenerateFile(GenerationRun& run) const {
  const Tree& tree = run.document.tree;
  if (tree.Count() < 2) return;
  Generator::GenerateFile(run);
  if (IsModule(run) && NeedsTrueValue(tree.Root()->LastChild())) run.out.Line(nullptr, "1;");
}

// A part can be a module of its own.
void PerlGenerator::GenerateNodes(GenerationRun& run, Node* first, Node* last) const {
  Generator::GenerateNodes(run, first, last);
  const bool isWholePart = run.target == Target::PartFile && run.part && first == run.part->FirstChild();
  if (isWholePart && IsModule(run) && NeedsTrueValue(run.part->LastChild())) run.out.Line(nullptr, "1;");
}

bool PerlGenerator::StandsFirst(const GenerationRun& run, const Node* node) const {
  return ScriptGenerator::StandsFirst(run, node) ||
         (!node->PrevSibling() && !node->HasChildren() && Contains(node->text, "perl"));
}

std::string PerlGenerator::CommentOut(GenerationRun& run, std::string_view text, const Node* node) const {
  // "!/usr/bin/perl" as a comment of the first node becomes the line that starts the interpreter.
  const bool isFirst = node && node == node->Owner().Root()->FirstChild() && Contains(node->text, "perl");
  return isFirst ? "#" + std::string(text) : Generator::CommentOut(run, text, node);
}

// --- Nodes

std::optional<Statement> PerlGenerator::MakeOwn(GenerationRun& run, Node* node) const {
  const std::string& name = node->rec.name;
  if (IsFormat(node) || IsEndOfCode(node)) {
    const std::string body = DecodeLineBreaks(SourceBody(node));
    if (body.empty()) return Statement();
    const std::string start = IsEndOfCode(node) && IsModule(run) ? "1;\n" : "";
    return Statement{
        .text = start + name + "\n" + body + (IsFormat(node) ? "\n." : ""), .hasComment = true, .atMargin = true};
  }
  if (IsLeafNode(node)) {
    // The picture of a report.
    if (const Node* owner = MemberOwner(node); !IsOutNode(owner) || SourceHead(owner) != "format") return std::nullopt;
    return Statement{.text = MakeDataStatement(run, node, DataUse::Statement), .hasComment = true, .atMargin = true};
  }
  if (name.starts_with('=')) {
    WriteDocCommand(run, node);
    return Statement();
  }
  const bool hasBlock = node->HasChildren() || IsBegun(node);
  if (hasBlock && IsOwnBlock(node)) return Statement{.text = "{", .block = BlockEnd()};
  const std::string end = FunctionNamed{"or"}(GetNextCodeSibling(node)) ? "" : ";";
  if (hasBlock && name == "do" && SourceHead(node).empty() && !HasCodeBlock(node) && !PostTestBehind(node)) {
    return Statement{.text = "do {", .block = BlockEnd{"}" + end}};  // no loop
  }
  if (const std::string head = SourceHead(node);
      hasBlock && !HasCodeBlock(node) && HasWord(" do eval ", name) && head.starts_with('{') && head.ends_with('}'))
    return OpenBlockInLine(name, head, ";", run.language);
  if (hasBlock && name == "eval") return Statement{.text = "eval {", .block = BlockEnd{"}" + end}};
  if (hasBlock && IsPartOfTry(node)) {
    const std::string error = SourceHead(node);
    const std::string caught =
        error.empty() || IsWholeParenthesized(error) ? SpacedSourceHead(node) : " (" + error + ")";
    return Statement{.text = name + caught + " {", .block = BlockEnd{EndsCallOfTry(node) ? "};" : "}"}};
  }
  if (hasBlock && OpensValue(name)) return Statement{.text = name, .block = BlockEnd{"};"}};
  if (hasBlock && name == "or" && (SourceHead(node).empty() || SourceHead(node).starts_with("do"))) {
    return Statement{.text = "or do {", .block = BlockEnd{"}" + end}};
  }
  if (IsLabelNode(node) && name[0] != '@') {
    const BlockEnd content = {.text = "", .indents = false};
    return Statement{
        .text = name, .block = node->HasChildren() ? std::optional(content) : std::nullopt, .atMargin = true};
  }
  if (IsClassNode(node) || (node->HasChildren() && !HasCodeBlock(node))) return std::nullopt;
  if (name.starts_with("s/") || name.starts_with("tr/") || name.starts_with("y/") || name.starts_with('/'))
    return MakeCall(run, node, name + ";");
  if (name.starts_with("->")) {
    return MakeCall(run, node, IndentOf(run.language) + MakeSimpleStatement(run, node, {}));
  }
  return std::nullopt;
}

std::string_view PerlGenerator::EndOf(const Node* node) const {
  const Node* next = node->HasChildren() ? nullptr : GetNextCodeSibling(node);
  const bool goesOn = next && (next->rec.name == "or" || next->rec.name.starts_with("->"));
  return goesOn ? std::string_view() : ScriptGenerator::EndOf(node);
}

// --- Data

std::string PerlGenerator::DataName(const GenerationRun&, const Node* node) const {
  const std::string& name = node->rec.name;
  const bool isVariable = !name.empty() && !IsConstNode(node) && !name.starts_with("my(") &&
                          (std::isalpha(static_cast<unsigned char>(name[0])) || Contains("{#$", name.substr(0, 1)));
  if (isVariable && IsStaticNode(node)) return "$self->{" + name + "}";
  if (!option::GenVarRef) return name;
  const std::string_view sigil = IsHashNode(node)                    ? "%"
                                 : IsArrayNode(node)                 ? "@"
                                 : isVariable && !IsNativeNode(node) ? "$"
                                                                     : "";
  const bool isReference = IsFinalNode(node) && !(isVariable && IsArgumentNode(node));
  return std::string(isReference ? "\\" : "").append(sigil).append(name);
}

// "my($n, $m) = @_;"
std::string PerlGenerator::ParameterLine(GenerationRun& run, const Node* node) const {
  std::vector<std::string> names;
  for (const Node* argument : ArgumentChildren(node)) names.push_back(DataName(run, argument));
  if (names.empty()) return {};
  const std::string list = "my(" + Join(names, ", ") + ")";
  return "\n" + IndentOf(run.language) + list + PadAfter(run, node, list) + "= @_;";
}

// A list, a record, a function or the picture of a report.
Statement PerlGenerator::MakeValue(GenerationRun& run, Node* node, std::string text) const {
  if (SourceHead(node) == "format") {
    return {.text = text + " =", .block = BlockEnd{.text = ".", .atMargin = true}};
  }
  if (text.ends_with(" {")) text.resize(text.size() - 2);
  if (HoldsFunction(node)) return {.text = text + " {" + ParameterLine(run, node), .block = BlockEnd{"};"}};
  const std::string& name = node->rec.name;  // perhaps with "my"
  const std::string_view sign = std::string_view(name).substr(std::min(name.find_first_of("$@%"), name.size()), 1);
  const bool isList = sign == "@" || sign == "%";
  return {.text = text + (isList ? " = (" : " = {"), .block = BlockEnd{isList ? ");" : "};"}};
}

// --- Code

namespace {
// "print $x if $y"
bool IsModifier(const Node* node) {
  return node && !node->HasChildren() && (node->rec.name == "if" || node->rec.name == "unless");
}
}  // namespace

std::string PerlGenerator::MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const {
  // Without its parentheses the call would take what follows "||" as well.
  const bool isFollowed = HasCodeBlock(node) && !IsModifier(GetFirstCodeChild(node));
  if (isFollowed && form.ownStatement && !(IsUsedCall(node) && GetNextCodeSibling(node))) form.ownStatement = false;
  return ScriptGenerator::MakeSimpleStatement(run, node, form);
}

std::string PerlGenerator::MakeCodeBlock(GenerationRun& run, Node* node) const {
  Node* block = GetFirstCodeChild(node);
  if (!block) block = node->FirstChild();  // a remark that holds the code
  if (IsModifier(block)) {
    return " " + block->rec.name + " " + SourceHead(block);
  }
  RunScope scope(run);
  ScopedCapture capture(run.out);
  run.generator->GenerateNodes(run, block, node->LastDescendant());
  const std::string code(TrimRight(capture.Take()));
  const std::string indent = "\n" + IndentOf(run.language), lines = ReplaceAll(code, "\n", indent);
  return GetNextCodeSibling(block) || block->HasChildren() ? " || do {" + indent + lines + "\n}" : " || " + lines;
}

std::string PerlGenerator::JoinLoop(std::string_view variable, std::string_view values) const {
  if (variable.empty() && values.empty()) return "(;;)";
  // The variable can be typed along: "my $i (1 .. 3)".
  static const Regex kWhole("^((my|our|local) )?[ ]*([$][A-Za-z_0-9]+)?[ ]*\\(.*\\)$");
  if (variable.empty() && kWhole.Find(values)) return std::string(values);
  static const Regex kTyped("^(my|our|local) [$][A-Za-z_0-9]+ ");  // "my $i sort keys %h"
  if (const RegexMatch typed = kTyped.Find(values); typed && variable.empty() && !Contains(values, ";")) {
    const size_t end = typed.In(values).size();
    return JoinLoop(values.substr(0, end - 1), values.substr(end));
  }
  if (values.empty()) return "(" + std::string(variable) + ")";
  const std::string list = IsWholeParenthesized(values) ? std::string(values) : "(" + std::string(values) + ")";
  return std::string(variable) + (variable.empty() ? "" : " ") + list;
}

Statement PerlGenerator::MakeDefinition(GenerationRun& run, Node* node) const {
  std::string marks;
  for (const Node* argument : ArgumentChildren(node)) marks += IsFinalNode(argument) ? "\\@" : "$";
  // A prototype, so that arrays come as references.
  const std::string typed = SourceHead(node), prototype = Contains(marks, "@") ? "(" + marks + ")" : "";
  std::string head = (node->rec.name.starts_with("sub ") ? "" : "sub ") + node->rec.name +
                     (IsWholeParenthesized(typed) ? typed : prototype) + " {";
  const std::string indent = "\n" + IndentOf(run.language);
  const bool isConstructor = IsConstructorNode(node) && !IsStaticNode(node);
  if (!isConstructor && IsClassNode(MemberOwner(node)) && !IsStaticNode(node)) head += indent + "# my $self = shift;";
  head += ParameterLine(run, node);
  if (isConstructor) head += ReplaceAll(kNewLines, "\n", indent);
  std::string end = isConstructor ? ReplaceAll(kBlessLines, "\n", indent).substr(1) + "\n}" : "}";
  if (!node->HasChildren()) end += '\n';
  return {.text = head, .block = BlockEnd{end}};
}

const PerlGenerator generator;
const LanguageEntry entry{IsPerlLanguage,
                          generator,
                          {.comment = {"", "# ", ""},
                           .continuations = {kwElse, kwElseIf, kwContinue},
                           .operators = kOperators,
                           .debugText = "\"%label = %text\"",
                           .print = "printf \"%s\\n\", ",
                           .traceText = "enter %name",
                           .traceItem = "%label = \" . %value . \"",
                           .blocks = kBlocks,
                           .lines = kLines,
                           .alignsComments = false}};

}  // namespace
