// JavaScript and PHP: files of code, and the code inside pages.
#include <algorithm>
#include <utility>

#include "base/modifiers.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "outline/type_heads.h"
#include "settings/option.h"
#include "srcgen/block_forms.h"
#include "srcgen/class_relations.h"
#include "srcgen/operands.h"
#include "srcgen/script/list_members.h"
#include "srcgen/script/script_generator.h"
#include "srcgen/statements.h"

namespace {

constexpr ScriptDialect kDialect = {
    .end = ";",
    .isBareCall = [](std::string_view name) { return name.starts_with('#') || name == "new"; },  // "#include"
    .callsNeedParens = true,
    .attachesValues = false,
    .standAlone = {kwCatch, kwDo, kwElse, kwElseIf, kwFinally, kwFor, kwIf, kwSwitch, kwTry, kwWhile},
};

constexpr BlockForm kBlocks[] = {
    {{kwIf}, "", "if (%c) {"},
    {{kwElseIf}, "", "else if (%c) {"},
    {{kwElse}, "", "else {"},
    {{kwFor}, "", "%n (%c) {"},
    {{kwWhile}, "", "while (%c) {"},
    {{kwDo, kwRepeat}, "", "do {", "} %p;"},
    {{kwSwitch}, "", "switch (%c) {"},
    {{kwCase}, "", "%n%H:", ""},
    {{kwDefault}, "", "default:", ""},
    {{kwTry, kwFinally}, "", "%n {"},
    {{kwCatch}, "", "catch%B {"},
    {{kwSynchronized, kwUnless, kwUntil, kwUsing}, " foreach on onClipEvent tellTarget with ", "%n (%c) {"},
};
constexpr LineForm kLines[] = {
    {{kwBreak, kwContinue, kwGoto, kwImport, kwPackage}, "", "%n%H;"},
    {{kwCase, kwDefault}, "", "%n%H:"},
    {{}, " debugger ", "%n;"},
    {{}, " or ", "or%H;"},
    {{}, " global namespace static use ", "%n%H;"},
    {{}, " on onClipEvent tellTarget with ", "%n(%h) {};"},
};

// The text follows the line that names it: "echo <<<END". Behind it comes the rest of "f(<<<END);".
void PlaceHereDocument(Statement& statement) {
  static const Regex kName("<<<[\"']?[A-Za-z_0-9]+[\"']?"), kBare("^(echo|print|return)[(]<<<.*[)];?$");
  std::string& text = statement.text;
  if (kBare.Find(text)) {
    text[text.find('(')] = ' ';
    text.erase(text.rfind(')'), 1);
  }
  const RegexMatch name = kName.Find(text);
  if (!name) return;
  const std::string rest = text.substr(name.End());
  text.resize(name.End());
  if (rest.size() > 1) statement.after.replace(statement.after.size() - 1, 1, "\n" + rest);
}

// "echo" takes several values without parentheses alone.
std::string EchoSeveral(std::string text, int language) {
  constexpr std::string_view kOpen = "echo(", kClose = ");";
  if (!text.starts_with(kOpen) || !text.ends_with(kClose)) return text;
  const std::string values = text.substr(kOpen.size(), text.size() - kOpen.size() - kClose.size());
  for (TopLevelScan scan(values, language); scan.Next();) {
    if (*scan == ',') return "echo " + values + ";";
  }
  return text;
}

// "a[b[0]]>1" must not end the section around it.
std::string FitIntoPage(const Node* node, std::string text) {
  if (!Contains(text, "]]>") || !IsInScriptNode(node)) return text;
  for (size_t at = 0; (at = text.find("]]>", at)) != text.npos; at += 3) {
    const bool isQuoted = PosOutsideQuotes("]]>", text) != at;
    text.insert(at + 2, isQuoted ? "\\" : " ");
  }
  return text;
}

// "enum", "interface" or "trait"; nothing for a class.
std::string PhpKindOf(const GenerationRun& run, const Node* node) {
  if (!IsPhpLanguage(run.language) || !IsClassNode(node)) return {};
  const std::string title = Contains(node->rec.name, " ") ? node->rec.name : "";  // "interface Shape"
  const std::string head = " " + ReplaceAll(title + " " + SplitClassHead(node).head, ":", " ") + " ";
  for (const std::string_view word : {"enum", "interface", "trait"}) {
    if (HasWord(head, word)) return std::string(word);
  }
  return IsInterfaceNode(node) ? "interface" : "";
}
// "case Hearts = 'H'" of an enumeration.
bool IsPhpCase(const GenerationRun& run, const Node* node) {
  return IsOutNode(node) && !IsConstNode(node) && !IsStaticNode(node) && PhpKindOf(run, MemberOwner(node)) == "enum";
}

// "public static function f" begins with words that the signs and the head of its node can name too.
size_t SizeOfModifiers(std::string_view declaration) {
  size_t at = 0;
  for (size_t end; (end = declaration.find(' ', at)) != declaration.npos; at = end + 1) {
    const std::string_view word = declaration.substr(at, end - at);
    if (word != "function" && !IsModifier(word, kJavaScript) && !IsModifier(word, kPHP)) break;
  }
  return at;
}

// What a class of PHP declares: "private $size".
bool IsPhpMember(const GenerationRun& run, const Node* node) {
  const std::vector<std::string> type = Split(SplitAtDoubleSpace(SourceHead(node)).head, " ");
  const bool saysAccess = std::ranges::any_of(
      type, [](const auto& word) { return HasWord(" const var ", word) || IsAccessWord(word, kPHP); });
  return IsPhpLanguage(run.language) && IsOutNode(node) && IsClassNode(MemberOwner(node)) && !saysAccess &&
         !Contains(node->rec.name, " ");
}

bool HasTypedHead(const Node* node) {
  const std::string type(Trim(SplitAtDoubleSpace(SourceHead(node)).head));
  return !type.empty() && !HasWord(" async const let var ", type);
}

// Only scripts with types have words for access. Without them a class knows "static" alone, and so does a function of
// PHP. "const" stands in the head of its node, as it is typed.
std::string PlainModifiers(const GenerationRun& run, const Node* node) {
  const bool isConstant = IsConstNode(node) && IsLeafNode(node);
  const bool isStatic = IsStaticNode(node) || node->rec.name == "main";
  if (IsPhpLanguage(run.language)) return isStatic && IsLeafNode(node) ? "static " : "";
  if (IsClassNode(MemberOwner(node))) return isStatic || isConstant ? "static " : "";
  const std::string head = SourceHead(node);
  return isConstant && IsOutNode(node) && SplitAtDoubleSpace(head).head.empty() && !head.empty() ? "var " : "";
}

// "n" for the "$n" of a function that is defined, which has nothing else there.
bool IsBareParameterOfPhp(const GenerationRun& run, const Node* node) {
  const Node* function = MemberOwner(node);
  if (!IsPhpLanguage(run.language) || !IsArgumentLeafNode(node) || !IsFuncOrVirtualNode(function)) return false;
  const bool isDefined = IsClassNode(MemberOwner(function)) || !HasOnlyArgumentChildren(function);
  const std::string& name = node->rec.name;
  return isDefined && run.KeywordOf(function) == kNoKeyword && IsOneName(name) && name[0] != '$';
}

class JavaScriptGenerator : public ScriptGenerator {
 public:
  JavaScriptGenerator() : ScriptGenerator(kDialect) {}

  Statement MakeStatement(GenerationRun& run, Node* node) const override;
  std::string MakeCondition(GenerationRun& run, Node* node) const override;
  std::string MakePostTest(GenerationRun& run, Node* node) const override {
    return PostTestCondition(run, node).empty() ? "while (true)" : ScriptGenerator::MakePostTest(run, node);
  }
  std::string MakeArgumentList(GenerationRun& run, const std::vector<Node*>& arguments, ArgumentUse use) const override;
  std::string GetMemberModifiers(GenerationRun& run, const Node* node, bool definition) const override;
  std::string DataName(const GenerationRun& run, const Node* node) const override {
    const bool hasSigil = run.language == kPHP2 && option::GenVarRef && IsLeafNode(node);
    const bool isMember = IsPhpMember(run, node) && !IsConstNode(node) && !IsPhpCase(run, node);
    const bool isVariable = (isMember && !node->rec.name.starts_with('$')) || IsBareParameterOfPhp(run, node);
    return (hasSigil || isVariable ? "$" : "") + node->rec.name;
  }

 protected:
  std::optional<Statement> MakeOwn(GenerationRun& run, Node* node) const override;
  Statement MakeClass(GenerationRun& run, Node* node) const override;
  Statement MakeValue(GenerationRun& run, Node* node, std::string text) const override {
    if (HoldsFunction(node)) {
      if (text.ends_with("function") || text.ends_with("function*")) {
        text += "(" + MakeArgumentList(run, ArgumentChildren(node), ArgumentUse::Parameters) + ")";
      }
      return {.text = text + " {", .block = BlockEnd{IsPhpLanguage(run.language) ? "};" : "}"}};
    }
    const bool isList = BracketOf(node, run.language) == '[';
    return {.text = text + (isList ? " = [" : " = {"), .block = BlockEnd{isList ? "];" : "};"}};
  }
  Statement MakeDefinition(GenerationRun& run, Node* node) const override;
  bool IsDefinition(const Node* node) const override {
    return IsClassNode(MemberOwner(node)) && !HasWord(" case use ", node->rec.name) &&
           node->rec.name.find_first_of(" #@=([.") == std::string::npos;
  }
  std::string_view EndOf(const Node* node) const override {
    return node->rec.name.starts_with('#') && !IsClassNode(MemberOwner(node)) ? std::string_view()
                                                                              : ScriptGenerator::EndOf(node);
  }
  // "var String" is "var x:String".
  std::string JoinType(const std::string& type, const std::string& pad, const std::string& name) const override {
    if (type.starts_with("var ")) return "var " + name + ":" + type.substr(4);
    const size_t modifiers = SizeOfModifiers(name);  // "private $price", a float
    return name.substr(0, modifiers) + type + pad + name.substr(modifiers);
  }
};

// "load()", and ".then(show)" in the next line.
static bool IsCalledFurther(const Node* node) {
  const Node* next = GetNextCodeSibling(node);
  return IsFuncOrVirtualNode(next) && (IsCalledOnOperand(next) || next->rec.name.starts_with("?->"));
}

Statement JavaScriptGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  Statement statement = ScriptGenerator::MakeStatement(run, node);
  for (const std::string_view open : {"(;", "[;", "{;"}) {  // what it holds stands behind it
    if (!statement.block && statement.text.ends_with(open)) statement.text.pop_back();
  }
  if (!statement.after.empty()) PlaceHereDocument(statement);
  if (IsCalledFurther(node) && statement.text.ends_with(';')) statement.text.pop_back();
  statement.text = FitIntoPage(node, EchoSeveral(std::move(statement.text), run.language));
  return statement;
}

std::optional<Statement> JavaScriptGenerator::MakeOwn(GenerationRun& run, Node* node) const {
  if (!IsFuncOrVirtualNode(node)) return std::nullopt;
  if (node->rec.name == "static" && IsClassNode(MemberOwner(node)))  // what a class does when it is made
    return Statement{.text = "static {", .block = BlockEnd()};
  // A class holds nothing but members: "on" and "catch" are names there.
  if (IsClassNode(MemberOwner(node)) && node->HasChildren() && (FindBlockForm(run, node) || FindLineForm(run, node))) {
    return MakeDefinition(run, node);
  }
  if (node->rec.name == "case" && IsClassNode(MemberOwner(node)))
    return Statement{"case" + SpacedSourceHead(node) + ";"};
  if (node->rec.name == "export" && !node->HasChildren() && IsJavaScriptLanguage(run.language)) {
    return Statement{"export" + SpacedSourceHead(node) + ";"};
  }
  // Nobody defines these anew.
  const bool isCall = KeywordSet{kwAlert, kwConfirm, kwPrompt}(run.KeywordOf(node)) && HasOnlyValueChildren(node);
  if (isCall) return Statement{.text = MakeSimpleStatement(run, node, {})};
  if (const char quote = node->rec.name[0]; (quote == '"' || quote == '\'') && !node->HasChildren()) {
    return Statement{.text = node->rec.name + ";"};  // "use strict"
  }
  if (run.KeywordOf(node) == kwFor && SourceHead(node).starts_with("await ")) {
    return Statement{.text = "for await (" + SourceHead(node).substr(6) + ") {", .block = BlockEnd()};
  }
  if (IsUnderscoreNode(node) && node->HasChildren() && !IsHolderNode(node))
    return Statement{.text = "{", .block = BlockEnd()};
  if (!node->HasChildren() && IsLabelNode(node)) return Statement{.text = node->rec.name, .atMargin = true};
  return std::nullopt;
}

std::string JavaScriptGenerator::MakeCondition(GenerationRun& run, Node* node) const {
  std::string condition = ConditionInTitle(node);
  const std::vector<Node*> arguments = ArgumentChildren(node);
  if (node->rec.name == "foreach" && IsPhpLanguage(run.language) && arguments.size() == 2 && SourceHead(node).empty()) {
    return MakeDataStatement(run, arguments[0], DataUse::Inline) + " as " +
           MakeDataStatement(run, arguments[1], DataUse::Inline);
  }
  if (condition.empty()) condition = JoinWithValues(run, node, TranslateExpression(run, SourceHead(node), node));
  if (!condition.empty()) return condition;
  const TKeywordCode code = run.KeywordOf(node);
  return code == kwFor ? ";;" : code == kwWhile ? "true" : "";
}

std::string JavaScriptGenerator::GetMemberModifiers(GenerationRun& run, const Node* node, bool) const {
  const bool isFunction = IsFuncOrVirtualNode(node);
  const bool isPhpMember = IsPhpMember(run, node);
  if (IsPhpCase(run, node)) return "case ";
  if (isPhpMember || (isFunction && IsPhpLanguage(run.language) && IsClassNode(MemberOwner(node)))) {
    const std::string access = IsProtectedNode(node)                ? "protected "
                               : IsPrivateNode(node)                ? "private "
                               : HasPublicSign(node) || isPhpMember ? "public "
                                                                    : "";
    const std::string_view kind = isPhpMember && IsConstNode(node) ? "const " : IsStaticNode(node) ? "static " : "";
    return (isFunction && IsFinalNode(node) ? "final " : "") + access + std::string(kind);
  }
  if (!node->Parent() || !node->rec.signs) return {};
  if (IsPhpLanguage(run.language) || !HasTypedHead(node)) return PlainModifiers(run, node);
  const std::pair<bool, std::string_view> words[] = {
      {HasPublicSign(node), "public "},
      {IsPrivateNode(node) && !HasPublicSign(node), "private "},
      {IsNativeNode(node) && isFunction, "native "},
      {IsConstNode(node) && IsLeafNode(node), "final static "},
      {IsStaticNode(node) || node->rec.name == "main", "static "},
      {IsSyncNode(node) && isFunction, "synchronized "},
      {IsFinalNode(node) && !IsClassNode(node), "final "},
  };
  std::string text;
  for (const auto& [isWanted, word] : words) text.append(isWanted ? word : "");
  return text;
}

// "name:String = value" where parameters have types.
std::string JavaScriptGenerator::MakeArgumentList(GenerationRun& run, const std::vector<Node*>& arguments,
                                                  ArgumentUse use) const {
  if (run.language != kJavaScript2 || use != ArgumentUse::Parameters) {
    return Generator::MakeArgumentList(run, arguments, use);
  }
  std::vector<std::string> parameters;
  for (const Node* argument : arguments) {
    const TypeAndName head = SplitAtDoubleSpace(SourceHead(argument));
    std::string_view type = Trim(head.head), value = Trim(head.tail);
    if (type == "var") type = {};
    if (type.starts_with("var ")) type.remove_prefix(4);
    parameters.push_back(argument->rec.name);
    if (!type.empty()) parameters.back().append(":").append(type);
    if (!value.empty()) parameters.back().append(" = ").append(value);
  }
  return Join(parameters, ", ");
}

// --- Classes and functions

Statement JavaScriptGenerator::MakeClass(GenerationRun& run, Node* node) const {
  const bool hasClasses = IsPhpLanguage(run.language) || run.language == kJavaScript2;
  const bool isDeclared = node->HasChildren() || DeclaresEmptyClass(node);
  if (!isDeclared && IsClassNode(MemberOwner(node))) return {};  // names a class that this one is related to
  if (!isDeclared || !hasClasses) return ScriptGenerator::MakeClass(run, node);
  const TypeAndName head = SplitClassHead(node);  // "export  Base"
  std::string words(Trim(head.head)), base(Trim(head.tail)), type;
  std::string kind = PhpKindOf(run, node);
  if (const size_t at = words.find(kind); !kind.empty() && at != words.npos) {
    type = Trim(words.substr(at + kind.size()));  // "enum: string"
    if (!type.empty() && type[0] != ':') type.insert(0, ": ");
    words = TrimRight(words.substr(0, at));
  }
  if (!words.empty() && !IsModifier(SplitAt(words, " ").before, run.language)) base = std::exchange(words, {});
  base = BasesBelowOr(run, node, base);
  const std::string title = " " + node->rec.name;
  const bool saysKind = Contains(title, " " + (kind.empty() ? "class" : kind) + " ");  // "final class Book"
  const bool saysHow = base.empty() || base.starts_with("extends ") || base.starts_with("implements ");
  return {.text = words + (words.empty() ? "" : " ") +
                  (saysKind       ? ""
                   : kind.empty() ? "class "
                                  : kind + " ") +
                  node->rec.name + type +
                  (base.empty() ? ""
                   : saysHow    ? " "
                                : " extends ") +
                  base + " {",
          .block = BlockEnd(),
          .hasRelations = true};
}

Statement JavaScriptGenerator::MakeDefinition(GenerationRun& run, Node* node) const {
  const Node* holder = MemberOwner(node);
  const bool isOfClass = IsClassNode(holder) || HoldsClass(holder);
  const bool isOfObject = !isOfClass && HoldsMembersOrItems(holder);
  const bool isMethod = (isOfClass || isOfObject) && !IsPhpLanguage(run.language);
  // "async", "get" and the like stand before the function, other words are its type.
  std::string type = SourceHead(node), word;
  const std::vector<std::string> words = Split(type, " ");
  if (!type.empty() && std::ranges::all_of(words, IsWordBeforeFunction)) {
    word = std::string(TrimRight(ReplaceAll(type + " ", "function ", ""))) + " ";
    type.clear();
  }
  // "Point.prototype.area = function() {"
  if (!isMethod && !IsPhpLanguage(run.language) && Contains(node->rec.name, ".")) {
    return {.text = node->rec.name + " = " + (word == "async " ? word : "") + "function(" +
                    MakeArgumentList(run, ArgumentChildren(node), ArgumentUse::Parameters) + ") {",
            .block = BlockEnd{"};"}};
  }
  const bool hasComma = isOfObject && (type == "," || HasNextElement(node));  // one behind the last method is its own
  if (type == ",") type.clear();
  const size_t typed = SizeOfModifiers(type + " "), titled = SizeOfModifiers(node->rec.name);
  std::string modifiers =
      GetMemberModifiers(run, node, false) + word + (type + " ").substr(0, typed) + node->rec.name.substr(0, titled);
  type.erase(0, typed);
  const std::string name = node->rec.name.substr(titled);
  const bool isFunction = !isMethod || Contains(modifiers, "function ");
  if (!word.ends_with("function* ") && !name.starts_with("function* "))
    modifiers = ReplaceAll(modifiers, "function ", "") + (isFunction ? "function " : "");
  // The parameters stand below the node, in its title or in its head.
  const std::string parameters =
      Contains(name, "(")     ? ""
      : type.starts_with('(') ? std::exchange(type, {})
                              : "(" + MakeArgumentList(run, ArgumentChildren(node), ArgumentUse::Parameters) + ")";
  const std::string text = WithoutRepeatedModifiers(
      modifiers + name + parameters + (type.empty() || type[0] == ':' ? type : ":" + type), run.language);
  const Node* owner = MemberOwner(node);
  const bool isInInterface = PhpKindOf(run, owner) == "interface";
  const bool isDeclared = IsPhpLanguage(run.language) && IsClassNode(owner) &&
                          !FindChild(node, [](const Node* child) { return !IsArgumentNode(child); }) &&
                          (IsVirtualNode(node) || isInInterface);
  if (isDeclared)
    return {.text = WithoutRepeatedModifiers((isInInterface ? "" : "abstract ") + text, run.language) + ";",
            .skipsSubtree = true};
  return {.text = text + " {", .block = BlockEnd{hasComma ? "}," : "}"}};
}

constexpr CommentForm kSlashes = {"//", "// ", "//"}, kMarkupComment = {"<!--", "  ", "-->"};
constexpr LanguageTable kTable = {
    .comment = kSlashes,
    .linePrefix = "// ",
    .continuations = {kwElse, kwElseIf},
    .debugPrint = "trace",
    .trace = "trace",
    .blocks = kBlocks,
    .lines = kLines,
    .untilTest = "while (!(%c))",
    .followsMark = true,
};
constexpr LanguageTable ForServerPages() {
  LanguageTable table = kTable;
  table.comment = table.innerComment = kMarkupComment;
  return table;
}
constexpr LanguageTable ForPhp() {
  LanguageTable table = kTable;
  table.debugPrint = LanguageTable().debugPrint;
  table.trace = LanguageTable().trace;
  table.debugText = "\"%label = {%value}\"";
  table.print = "printf \"%s\\n\", ";
  return table;
}

const JavaScriptGenerator generator;
const LanguageEntry files{LanguageSet::Of(kJavaScript2, kJavaScript3), generator, kTable};
const LanguageEntry php{LanguageSet::Of(kPHP2), generator, ForPhp()};
const LanguageEntry serverPages{LanguageSet::Of(kJavaScript4), generator, ForServerPages()};

}  // namespace
