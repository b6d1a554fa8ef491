// Python: blocks end where the indentation does.

#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "srcgen/operands.h"
#include "srcgen/script/script_generator.h"
#include "srcgen/statements.h"

namespace {

constexpr ScriptDialect kDialect = {
    .isBareCall =
        [](std::string_view name) { return HasWord(" asm assert del exec global nonlocal print raise return ", name); },
    .attachesValues = false,
    .increments = {" += 1", " -= 1"},
    .emptyArray = "()",
    .emptyHash = "{}",
    .standAlone = {kwElse, kwTry, kwFinally},
};

constexpr BlockForm kBlocks[] = {
    {{kwElse}, "", "else:", ""},          {{kwTry}, "", "try:", ""},        {{kwFinally}, "", "finally:", ""},
    {{kwElseIf}, "", "elif %c:", ""},     {{kwFor}, "", "for %c:", ""},     {{kwIf}, "", "if %c:", ""},
    {{kwExcept}, "", "except%C:", ""},    {{kwWhile}, "", "while %c:", ""}, {{}, " with ", "with %c:", ""},
    {{}, " except* ", "except* %c:", ""},
};
// Without nodes below them: who wants a block writes its colon too.
constexpr LineForm kLines[] = {
    {{kwBreak}, "", "break"},     {{kwContinue}, "", "continue"}, {{kwElseIf}, "", "elif%C"},
    {{kwExcept}, "", "except%C"}, {{kwFor}, "", "for%C"},         {{kwFrom, kwImport}, "", "%n%H"},
    {{kwIf}, "", "if%C"},         {{kwWhile}, "", "while%C"},     {{}, " with ", "with%C"},
};

bool HoldsText(const Node* value) {
  return IsOutNode(value) && !IsArrayNode(value) && !IsHashNode(value) && ClosingBrackets(SourceHead(value)).empty() &&
         !FindChild(value, IsOutNode);  // which are members of a dictionary
}

// Three quotes in a row would end the text.
std::string KeepInText(std::string_view text) {
  std::string result;
  int quotes = 0;
  for (size_t at = 0; at < text.size(); ++at) {
    quotes = text[at] == '"' ? quotes + 1 : 0;
    if (quotes == 3) result += '\\', quotes = 0;
    result += text[at];
    if (text[at] == '\\' && at + 1 < text.size()) result += text[++at];
  }
  return result;
}

// The text that a class or a function begins with tells what it is. What follows has a value of its own.
bool IsDocText(const Node* node) {
  const bool isText = IsPlainInNode(node) && Contains("\"'", node->rec.name.substr(0, 1)) && SourceHead(node).empty();
  const Node* before = isText ? GetPrevCodeSibling(node) : nullptr;
  if (!isText || IsLeafNode(node->Parent()) || (before && !IsArgumentNode(before))) return false;
  const Node* next = GetNextCodeSibling(node);
  const TypeAndName head = SplitAtDoubleSpace(next ? SourceHead(next) : "");
  const std::string& value = head.found ? head.tail : head.head;
  return !next || (value.empty() ? next->HasChildren() : !AsksForOperand(value, kPython));
}

// Nobody passes such a text to a call alone: "def f():" with nothing but what it does.
bool HoldsOnlyDocText(const Node* node) {
  const Node* text = GetFirstCodeChild(node);
  return IsFuncOrVirtualNode(node) && text && !GetNextCodeSibling(text) && IsDocText(text) &&
         (text->rec.name.starts_with("\"\"\"") || text->rec.name.starts_with("'''"));
}

// """ with the lines of a text in its note
std::string LongTextOf(const Node* node) {
  const std::string_view name = node->rec.name;
  const bool isLong = IsFuncOrVirtualNode(node) && !node->HasChildren() && name.size() < 6 &&
                      (name.ends_with("\"\"\"") || name.ends_with("'''"));
  const std::string text = isLong ? SourceBody(node) : "";
  return text.empty() ? "" : std::string(name) + text + std::string(name.substr(name.size() - 3));
}

// "@property async -> int" behind the name of what is defined: the words before that, and what follows it.
struct DefinitionHead {
  std::string before, behind;
};
DefinitionHead SplitDefinitionHead(const Node* node) {
  const std::string head = SourceHead(node);
  std::string_view rest = head;
  DefinitionHead found;
  while (rest.starts_with('@')) {
    const std::string_view decorator = rest.substr(0, PosTopLevelSpace(rest, kPython));
    found.before.append(decorator).append("\n");
    rest.remove_prefix(decorator.size());
    if (!rest.starts_with("  ")) rest = TrimLeft(rest);  // the bases of a class
  }
  if (SplitAt(rest, " ").before == "async" && !IsClassNode(node)) {
    found.before += "async ";
    rest = TrimLeft(rest.substr(5));
    if (rest == "def") rest = {};
  }
  found.behind = rest;
  return found;
}

bool IsName(std::string_view text) {
  return IsOneName(text) && !HasWord(" False None True ", text) && !IsReservedWord(text, kPython);
}

// "setup" and "box.show"
bool CanBeCalled(const std::string& name) {
  const size_t dot = name.rfind('.');
  if (dot == name.npos) return IsName(name);
  const bool isOnObject = dot > 0 && !Contains("0123456789#.", name.substr(0, 1));
  return isOnObject && IsName(std::string_view(name).substr(dot + 1)) && PosTopLevelSpace(name, kPython) == name.npos;
}

// Whether the outline says that it can be called.
bool IsCallable(GenerationRun& run, const std::string& name) {
  auto& callables = run.features.callables;
  if (!callables) {
    callables.emplace();
    for (const Node* node = run.document.tree.Root(); node; node = node->Next()) {
      if (!node->HasChildren()) continue;
      const bool isFunction = IsFuncOrVirtualNode(node) && run.KeywordOf(node) == kNoKeyword &&
                              (!HasOnlyValueChildren(node) || HoldsOnlyDocText(node));
      if (!isFunction && !IsClassNode(node)) continue;
      const Node* before = node->PrevSibling();
      const bool isProperty = SourceHead(node).starts_with("@property") ||
                              (before && (before->rec.name == "@property" || before->rec.name.ends_with(".setter")));
      if (isProperty) continue;
      callables->insert((isFunction && IsClassNode(MemberOwner(node)) ? "." : "") + node->rec.name);
    }
  }
  const size_t dot = name.rfind('.');  // "box.show" is a method of some class
  return callables->contains(dot == name.npos ? name : name.substr(dot));
}

// "if () // a" that holds nothing any more, while "if () // a: b" says what it does, and in a list it chooses the
// items.
bool IsEmptyHead(const GenerationRun& run, const Node* node, const std::string& text) {
  constexpr KeywordSet kHeads{kwElseIf, kwExcept, kwFor, kwIf, kwWhile};
  if (node->HasChildren() || !IsFuncNode(node) || HoldsElements(MemberOwner(node))) return false;
  if (!kHeads(run.KeywordOf(node)) && node->rec.name != "with") return false;
  int depth = 0;
  for (const std::string& token : TokensOf(text, kPython).code) {
    depth += HasWord(" ( [ { ", token) - HasWord(" ) ] } ", token);
    if (token == ":" && depth == 0) return false;
  }
  return depth == 0 && !text.empty();
}

// "area ()" in a class, where a name alone would be looked up.
bool IsMethodWithoutLines(const GenerationRun& run, const Node* node, const std::string& text) {
  return text == node->rec.name && IsName(text) && IsFuncNode(node) && !node->HasChildren() &&
         IsClassNode(MemberOwner(node)) && run.KeywordOf(node) == kNoKeyword;
}

// Statements once, functions today. "print >>f, x" and "exec code in names" have no other meaning.
std::string CallPrint(const std::string& text) {
  if (text == "print") return "print()";
  const TextPair parts = SplitAt(text, " ");
  const std::string_view given = TrimLeft(parts.after);
  const bool isCall = (parts.before == "print" && !given.starts_with(">>")) ||
                      (parts.before == "exec" && PosOutsideQuotes(" in ", given) == given.npos);
  if (!isCall) return text;
  const bool hasParens = IsWholeParenthesized(given);
  return std::string(parts.before) + (hasParens ? "" : "(") + std::string(given) + (hasParens ? "" : ")");
}

class PythonGenerator : public ScriptGenerator {
 public:
  PythonGenerator() : ScriptGenerator(kDialect) {}

  Statement MakeStatement(GenerationRun& run, Node* node) const override {
    Statement statement = ScriptGenerator::MakeStatement(run, node);
    if (IsEmptyHead(run, node, statement.text)) {
      statement.text += ':';
      statement.block = BlockEnd{""};
    }
    if (IsMethodWithoutLines(run, node, statement.text)) statement = MakeDefinition(run, node);
    const bool isHead = statement.text.ends_with(':') && statement.block;
    if (isHead) statement.block->ifEmpty = "pass";
    if (run.IsInText()) {
      statement.text = KeepInText(statement.text);
      statement.atMargin = true;
    }
    return statement;
  }

  std::string MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const override {
    std::string text = CallPrint(ScriptGenerator::MakeSimpleStatement(run, node, form));
    const bool isOnOperand = node->rec.name.starts_with('.') && text.ends_with(node->rec.name);  // "b" above ".show"
    if (!(text == node->rec.name || isOnOperand) || !CanBeCalled(text)) return text;
    // A list can hold functions, a class defines its own, and a value can be that of a member.
    const Node* owner = MemberOwner(node);
    const bool isMember = Contains(text, "."), isNamed = HoldsElements(owner) || IsClassNode(owner);
    if ((form.ownStatement ? isMember || !isNamed : !isMember) || IsCallable(run, text)) text += "()";
    return text;
  }

  std::string MakeOperandText(GenerationRun& run, Node* node) const override {
    return IsDocText(GetPrevCodeSibling(node)) ? "" : ScriptGenerator::MakeOperandText(run, node);
  }

  std::string MakeTypeDeclaration(GenerationRun& run, Node* node, bool terminated) const override {
    if (terminated && IsObjectForFollower(node)) return {};
    return node->rec.name + "(" + TranslateExpression(run, SourceHead(node), node) + ")";
  }

 protected:
  std::optional<Statement> MakeOwn(GenerationRun& run, Node* node) const override {
    if (IsDocText(node)) return Statement{.text = node->rec.name};
    if (const std::string text = LongTextOf(node); !text.empty()) return Statement{.text = text, .hasComment = true};
    if (IsFuncOrVirtualNode(node) && node->HasChildren() && node->rec.name.ends_with(':')) {
      return Statement{.text = node->rec.name, .block = BlockEnd{""}};  // "match x:"
    }
    const std::string_view first = SplitAt(node->rec.name, " ").before;
    if (IsFuncOrVirtualNode(node) && node->rec.name != first &&
        HasWord(" async class def with ", first)) {  // "def f(x)", "async for" with its head
      const bool isNamed = HasWord(" def class ", first) || node->rec.name.starts_with("async def ");
      const std::string parameters = MakeArgumentList(run, ArgumentChildren(node), ArgumentUse::Parameters);
      const bool isBare = isNamed && first != "class" && !Contains(node->rec.name, "(");
      const auto [before, behind] = SplitDefinitionHead(node);
      return Statement{.text = before + node->rec.name + (isBare ? "(" + parameters + ")" : "") +
                               (behind.empty() ? "" : " " + behind) + ":",
                       .block = BlockEnd{""}};
    }
    if (HoldsOnlyDocText(node) && run.KeywordOf(node) == kNoKeyword) return MakeDefinition(run, node);
    const bool isMatch = HasWord(" case match ", node->rec.name) && node->HasChildren() && !SourceHead(node).empty();
    if (isMatch && IsFuncOrVirtualNode(node)) {
      return Statement{.text = node->rec.name + " " + SourceHead(node) + ":", .block = BlockEnd{""}};
    }
    if (!IsFuncOrVirtualNode(node) || node->HasChildren() || !IsLabelNode(node)) return std::nullopt;
    const std::string head = SourceHead(node);  // "@staticmethod", "@wraps(f)"
    return Statement{.text = node->rec.name + (head.empty() || IsWholeParenthesized(head) ? head : "(" + head + ")")};
  }

  // A tuple, a dictionary or a text.
  Statement MakeValue(GenerationRun&, Node* node, std::string text) const override {
    if (HoldsText(node)) {
      return {.text = text + " = \"\"\"\\", .block = BlockEnd{.text = "\"\"\"", .atMargin = true, .isText = true}};
    }
    const bool isTuple = IsArrayNode(node);
    return {.text = text + (isTuple ? " = (" : " = {"), .block = BlockEnd{isTuple ? ")" : "}"}};
  }

  // "count: int = 5"
  std::string JoinType(const std::string& type, const std::string& pad, const std::string& name) const override {
    const bool isStatement = HasWord(" del global import lambda nonlocal ", type) || type.ends_with('*');
    return isStatement ? type + pad + name : name + ": " + type;
  }

  bool IsPartOfHead(const Node* node) const override {
    return IsClassNode(node) && IsClassNode(node->Parent()) && std::ranges::count(BaseRowsOf(node->Parent()), node) > 0;
  }

  Statement MakeClass(GenerationRun& run, Node* node) const override {
    if (!node->HasChildren() && !DeclaresEmptyClass(node)) return ScriptGenerator::MakeClass(run, node);
    const auto [decorators, head] = SplitDefinitionHead(node);
    std::string bases;
    for (const Node* row : BaseRowsOf(node)) bases.append(bases.empty() ? "" : ", ").append(row->rec.name);
    if (bases.empty()) {
      const TypeAndName parts = SplitAtDoubleSpace(head);
      bases = Trim(parts.found ? parts.tail : parts.head);
    }
    return {.text = decorators + "class " + node->rec.name + (bases.empty() ? "" : "(" + bases + ")") + ":",
            .block = BlockEnd{""}};
  }

  bool IsDefinition(const Node* node) const override {
    return IsConstructorNode(node) || !SplitDefinitionHead(node).before.empty();
  }
  Statement MakeDefinition(GenerationRun& run, Node* node) const override {
    auto [before, head] = SplitDefinitionHead(node);
    if (head.ends_with(':')) head.pop_back();
    const std::string result = head.starts_with("->") ? " " + head : "";
    return {.text = before + "def " + node->rec.name + ParameterList(run, node) + result + ":", .block = BlockEnd{""}};
  }
};

const PythonGenerator generator;
const LanguageEntry entry{IsPythonLanguage,
                          generator,
                          {.comment = {"", "# ", ""},
                           .debugText = "\"%text = %s\" % (%value)",
                           .print = "print",
                           .traceText = "enter %name",
                           .traceItem = "%s",
                           .traceEnd = " % %value",
                           .blocks = kBlocks,
                           .lines = kLines,
                           .alignsComments = false}};

}  // namespace
