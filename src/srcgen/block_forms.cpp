#include "srcgen/block_forms.h"

#include <algorithm>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "srcgen/generator.h"
#include "srcgen/indent.h"
#include "srcgen/operands.h"
#include "srcgen/script/list_members.h"
#include "srcgen/statements.h"

namespace {

// A title can hold the condition as well: "#ifdef DEBUG", "while (x > 0)".
struct Phrase {
  std::string word, condition;
};
Phrase PhraseOf(const Node* node) {
  const std::string& name = node->rec.name;
  const std::string lowered = LowerCase(name), head = SourceHead(node);
  size_t first = 0;  // of the two words of some
  for (const std::string_view word : {"else if", "do while ", "do until ", "select case "}) {
    if (lowered.starts_with(word)) first = word.find(' ') + 1;
  }
  const size_t end = name.find(' ', first);
  // Of "for i" with "= 0; i < 3; i++" each holds a part.
  const bool goesOn = head.starts_with('=') && !head.starts_with("==");
  if (end == std::string::npos || (!head.empty() && !goesOn)) return {name, {}};
  const std::string joined = name.substr(end) + (head.empty() ? "" : " " + head);
  std::string_view rest = Trim(joined);
  if (rest.ends_with(") {")) rest.remove_suffix(2);
  const bool isBracketed = name[0] != '#' && IsWholeParenthesized(rest);
  return {name.substr(0, end), std::string(isBracketed ? rest.substr(1, rest.size() - 2) : rest)};
}

// "next if x" says behind its word what else stands in the head.
std::string TitleBehindWord(const Node* node) {
  const std::string_view behind = SplitAt(node->rec.name, " ").after;
  return behind.empty() ? "" : " " + std::string(behind);
}

std::string Fill(GenerationRun& run, Node* node, char place, bool hasCondition, bool hasName) {
  switch (place) {
    case 'n':
      return hasCondition ? PhraseOf(node).word : node->rec.name;
    case 'h':
      if (IsBasicLanguage(run.language) && SourceHead(node).empty()) return PhraseOf(node).condition;  // "Case 1"
      return SourceHead(node);
    case 'H':
      return (hasName ? "" : TitleBehindWord(node)) + SpacedSourceHead(node);
    case 'w': {
      const std::string word = node->rec.name.substr(node->rec.name.rfind(' ') + 1);
      return StandsBeforeCondition(word, run.language) ? " " + word : "";
    }
    case 'c':
    case 'C':
    case 'B': {
      const std::string condition = run.generator->MakeCondition(run, node);
      if (place == 'c' || condition.empty()) return condition;
      const TextPair filter = SplitAt(condition, " when ");  // "E e when x"
      if (place == 'B' && filter.found && !filter.before.ends_with(')')) {
        const std::string test(filter.after);
        return " (" + std::string(filter.before) + ") when " + (IsWholeParenthesized(test) ? test : "(" + test + ")");
      }
      const bool isFiltered = condition.starts_with("when ") || Contains(condition, ") when ");  // "(E e) when (x)"
      return place == 'C' || isFiltered || IsWholeParenthesized(condition) ? " " + condition : " (" + condition + ")";
    }
    case 'a': {
      const std::string list = run.generator->MakeArgumentList(run, ArgumentChildren(node), ArgumentUse::Parameters);
      return list.empty() ? SourceHead(node) : list;
    }
    case 'p':
      return run.generator->MakePostTest(run, node);
    default:
      return std::string(1, place);
  }
}

template <class Form>
const Form* FindForm(const GenerationRun& run, const Node* node, std::span<const Form> own,
                     std::span<const Form> family) {
  if (IsNameHere(node)) return nullptr;
  const TKeywordCode code = run.KeywordOf(node);
  std::string_view name = node->rec.name;
  if (name.starts_with("await ")) name.remove_prefix(6);                                          // "await foreach"
  if (const size_t condition = name.find(" ("); condition != name.npos && name.ends_with(')')) {  // "using (x)"
    name = name.substr(0, condition);
  }
  const auto fits = [&](const Form& form) { return form.keywords(code) || HasWord(form.names, name); };
  for (const std::span<const Form> forms : {own, family}) {
    if (const auto found = std::ranges::find_if(forms, fits); found != forms.end()) return &*found;
  }
  return nullptr;
}

}  // namespace

std::string ConditionInTitle(const Node* node) { return PhraseOf(node).condition; }

Statement OpenFunctionValue(const Node* node, std::string text) {
  while (text.ends_with(';')) text.pop_back();
  if (LacksBraces(text)) text += " {";
  std::string end = ClosingBrackets(text);
  if (const size_t body = TextUpToBody(text).size(); body > 0 && body < text.size()) {
    end = text.substr(body);
    text.resize(body);
  }
  const Node *owner = MemberOwner(node), *next = GetNextCodeSibling(node);
  const bool isTypedEnd = next && !end.empty() && next->rec.name == end;
  if (isTypedEnd) next = GetNextCodeSibling(next);
  for (const Node* part = node->Parent(); !next && part != owner && part; part = part->Parent()) {
    next = part->NextSibling();
  }
  const bool isElement = HoldsMembersOrItems(owner);
  const std::string behind = !next ? "" : HoldsSourceLines(next) ? SourceBody(next) : next->rec.name;
  const bool goesOn = behind.starts_with('.') && !behind.starts_with("...");  // "}).catch(e => {", but not "...rest"
  if (isElement && !goesOn) end += next && !end.ends_with(',') ? "," : "";
  if (!isElement && !goesOn && !IsRubyLanguage(GetTreeLanguage(node))) end += ';';
  return {.text = std::move(text), .block = BlockEnd{std::move(end)}};
}

// A row "}", or lines of source with one.
static bool EndsBlockBefore(const Node* node, std::string_view opening) {
  if (!IsTextBlockNode(node)) return Contains(")]}", node->rec.name.substr(0, 1));
  return OpenBrackets(TokensOf(SourceBody(node), GetTreeLanguage(node)).code, std::string(opening)).empty();
}

// Its function or list is open, and neither rows below it nor one behind it end that.
bool LacksBlock(const Node* node) {
  if (!(PassesFunctions | IsCLanguage | IsPerlLanguage)(GetTreeLanguage(node))) return false;
  if (node->HasChildren() || IsClassNode(node) || HoldsSourceLines(node)) return false;
  const std::string head = SourceHead(node), &text = head.empty() ? node->rec.name : head;
  if (text.empty()) return false;
  const std::string_view opening = std::string_view(text).substr(text.size() - 1);
  if (!Contains("([{", opening) || ClosingBrackets(text).empty()) return false;
  const Node* next = node->NextSibling();
  while (next && !EndsBlockBefore(next, opening)) next = next->NextSibling();
  return !next;
}

// "show(a => {);" has nothing below it that the braces stand around.
static std::string WithClosedBrackets(const std::string& text, int language) {
  std::string closed, open;
  size_t from = 0;
  const auto closeUpTo = [&](size_t at, std::string_view bracket) {
    closed.append(text, from, at - from);
    for (from = at; !open.empty() && !bracket.starts_with(open.back()); open.pop_back()) closed += open.back();
  };
  for (const SourceToken& token : ScanSource(text, language)) {
    const std::string_view sign = std::string_view(text).substr(token.begin, token.end - token.begin);
    const size_t kind = sign.size() == 1 ? std::string_view("([{)]}").find(sign) : sign.npos;
    if (kind == sign.npos) continue;
    if (kind < 3) {
      open += ")]}"[kind];
    } else {
      closeUpTo(token.begin, sign);
      if (!open.empty()) open.pop_back();
    }
  }
  const size_t end = text.find_last_not_of(";,\n");
  closeUpTo(end == text.npos ? text.size() : end + 1, {});
  return closed.append(text, from);
}

void CloseEmptyBlock(const GenerationRun& run, const Node* node, Statement& statement) {
  if (statement.block || !LacksBlock(node)) return;
  const std::string& name = node->rec.name;  // "run([&] {", which is called with no more
  if (SourceHead(node).empty()) statement.text = ReplaceAll(statement.text, name + "()", name);
  statement.text = WithClosedBrackets(statement.text, run.language);
}

const BlockForm* FindBlockForm(const GenerationRun& run, const Node* node) {
  return FindForm(run, node, run.table->blocks, run.table->familyBlocks);
}

const LineForm* FindLineForm(const GenerationRun& run, const Node* node) {
  return FindForm(run, node, run.table->lines, run.table->familyLines);
}

bool IsWholeCondition(const GenerationRun& run, const Node* node) {
  constexpr KeywordSet kConditions{kwFor, kwForEach, kwIf, kwWhile};
  if (node->HasChildren() || !HasBraces(run.language) || !kConditions(run.KeywordOf(node))) return false;
  const std::string& name = node->rec.name;
  const size_t open = name.find('(');
  int depth = 0;
  for (TopLevelScan scan(name, run.language, TopLevelScan::kQuotes); scan.Next();) {
    depth += (*scan == '(') - (*scan == ')');
    if (*scan != ')' || depth != 0) continue;
    const std::string_view behind = TrimLeft(std::string_view(name).substr(scan.At() + 1));
    const bool isWord = !behind.empty() && (IsPartOfName(behind[0]) || behind[0] == '$');
    const bool isStep = behind.starts_with("++") || behind.starts_with("--");
    return open != name.npos && (isStep || (isWord && !HasWord(" and or xor ", SplitAt(behind, " ").before)));
  }
  return false;
}

// "else draw();" as a title: the step that its block begins with.
static std::string StepBehindElse(const GenerationRun& run, const Node* node) {
  const std::string title = run.KeywordOf(node) == kwElse ? TitleBehindWord(node) : "";
  std::string_view step = Trim(title);
  if (step.starts_with('{')) step = Trim(step.substr(1, step.size() - 1 - step.ends_with('}')));
  if (step.empty()) return {};
  const bool isEnded = HasNoEndSign(run.language) || Contains(";}", step.substr(step.size() - 1));
  return NodeIndent(run, node) + IndentOf(run.language) + std::string(step) + (isEnded ? "" : ";");
}

Statement MakeBlock(GenerationRun& run, Node* node, const BlockForm& form) {
  return {
      .text = ExpandForm(run, node, form.head),
      .block = BlockEnd{.text = ExpandForm(run, node, form.end), .indents = form.indents, .atMargin = form.atMargin},
      .after = StepBehindElse(run, node)};
}

// "x > 0 {" and "1:" hold the opening of the block that the form writes as well.
static std::string WithoutOpening(std::string text, std::string_view behind) {
  const bool isTyped = (text.ends_with('{') && behind.ends_with('{') && ClosingBrackets(text) == "}") ||
                       (text.ends_with(':') && behind == ":");
  if (isTyped) text = TrimRight(text.substr(0, text.size() - 1));
  return text;
}

std::string ExpandForm(GenerationRun& run, Node* node, std::string_view form) {
  const bool hasCondition = Contains(form, "%c") || Contains(form, "%C") || Contains(form, "%B");
  const bool hasName = Contains(form, "%n");
  std::string text;
  for (size_t at = 0; at < form.size(); ++at) {
    if (form[at] == '%' && at + 1 < form.size()) {
      const std::string part = Fill(run, node, form[++at], hasCondition, hasName);
      text += WithoutOpening(part, form.substr(at + 1));
    } else {
      text += form[at];
    }
  }
  if (text.ends_with(";;") || text.ends_with("{:")) text.pop_back();  // "break;", "case 1: {"
  return text;
}
