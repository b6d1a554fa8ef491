#include "srcgen/script/script_generator.h"

#include <cctype>

#include "base/modifiers.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/next_line.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "outline/tree_state.h"
#include "srcgen/block_forms.h"
#include "srcgen/indent.h"
#include "srcgen/node_comments.h"
#include "srcgen/node_rules.h"
#include "srcgen/operands.h"
#include "srcgen/script/coding_line.h"
#include "srcgen/script/list_members.h"
#include "srcgen/statements.h"

namespace {

constexpr size_t npos = std::string_view::npos;

// "= 5" behind a parameter, but "> 5" as it stands.
std::string DefaultValue(std::string_view name, std::string_view rest, int language) {
  const std::string_view value = TrimLeft(rest);
  if (value.empty()) return {};
  if (name.ends_with(':')) return " " + std::string(value);  // "size: 5"
  return std::string(value[0] == '=' || IsOperatorWord(value, language) ? " " : " = ").append(value);
}

// "x if y" behind a call: the condition is no argument. Nor is what stands behind a double blank on the first line.
TypeAndName SplitAtModifier(const std::string& arguments) {
  // "<< 5" is done with what the call gives.
  const std::string_view first = SplitAt(arguments, " ").before;
  if (HasWord(" << >> == != <= >= <=> =~ && || | ^ ? ", first)) return {{}, arguments, true};
  for (const std::string_view word : {" if ", " unless ", " while ", " until ", " for ", " foreach ", " rescue "}) {
    if (arguments.starts_with(word.substr(1))) return {{}, arguments, true};
    const size_t at = PosOutsideQuotes(word, arguments);
    if (at == npos || !ClosingBrackets(arguments.substr(0, at)).empty() || Contains(arguments.substr(at), " then ")) {
      continue;
    }
    return {arguments.substr(0, at), arguments.substr(at + 1), true};
  }
  TypeAndName parts = SplitAtDoubleSpace(arguments);
  if (Contains(parts.head + " ", kLineMark) || Contains(parts.head, "\n")) return {arguments, {}, false};
  return parts;
}

// A here-document: a data node "<<END" names it and the statement behind that node uses it. Its lines follow that
// statement, the last of them being "END". Empty for any other statement.
std::string HereDocumentBehind(const GenerationRun& run, const Node* statement) {
  if (IsPatternOrCommentNode(statement)) return {};
  const Node* marker = GetPrevCodeSibling(statement);
  while (marker && IsUsedCall(marker)) marker = GetPrevCodeSibling(marker);
  const bool isPhp = IsPhpLanguage(run.language);
  const std::string_view start = isPhp ? "<<<" : "<<";
  if (!IsInNode(marker) || !marker->rec.name.starts_with(start) || marker->rec.name.size() == start.size()) return {};

  std::string_view word = std::string_view(marker->rec.name).substr(start.size());
  const bool mayBeIndented = word.starts_with('-') || word.starts_with('~');
  if (mayBeIndented) word.remove_prefix(1);
  if (word.size() > 1 && (word[0] == '"' || word[0] == '\'')) word = word.substr(1, word.size() - 2);
  const std::string text = DecodeLineBreaks(SourceBody(marker));
  const std::string indent = mayBeIndented && !isPhp ? NodeIndent(run, statement) : "";
  return text + (text.empty() ? "" : "\n") + indent + std::string(word) + (isPhp ? ";" : "");
}

}  // namespace

bool HoldsFunction(const Node* node) {
  const std::string head = SourceHead(node);
  const std::string value = SplitAtDoubleSpace(head).tail;
  return HoldsFunctionValue(node) || HasWord(" do{ eval{ sub sub{ ", ReplaceAll(value, " ", "")) ||
         Contains(head, "function");
}

static bool IsOnlyOr(const Node* node) { return NodeNamed{"or"}(node) && !node->PrevSibling() && !node->NextSibling(); }

void ScriptGenerator::GenerateFile(GenerationRun& run) const {
  Generator::GenerateFile(run);
  if ((IsPythonLanguage | IsRubyLanguage)(run.language)) MoveCodingLineUp(run);
}

bool ScriptGenerator::StandsFirst(const GenerationRun&, const Node* node) const { return IsInterpreterLine(node); }

// --- Nodes

// The source of the items below a node, as far as their brackets matter.
static void AddItems(std::string& text, const Node* node) {
  for (const Node* item = node->FirstChild(); item; item = item->NextSibling()) {
    if (IsHolderNode(item) && item->HasChildren()) AddItems(text, item);
    if (IsHolderNode(item) || IsPatternOrCommentNode(item)) continue;
    text += item->rec.name + " " + SourceHead(item);
    const std::string own = ClosingBrackets(item->rec.name + SourceHead(item));
    const Node* behind = item->NextSibling();
    const bool closesItself =
        (item->HasChildren() || LacksBlock(item)) && !(behind && !own.empty() && behind->rec.name.starts_with(own[0]));
    if (closesItself) text += own;
  }
}

// "x = [" can be typed with its bracket, and the last item with the one that closes it.
static std::optional<BlockEnd> EndOfTypedBracket(const Node* node, std::string& opening, std::string_view end) {
  if (const size_t list = TextUpToList(opening, GetTreeLanguage(node)).size(); list < opening.size()) {
    std::string behind = opening.substr(list) + ClosingBrackets(opening);
    opening.resize(list);
    return BlockEnd{behind.ends_with(',') && end == "," ? behind : behind.append(end)};
  }
  std::string text = opening;
  std::string closing = ClosingBrackets(text);
  if (closing.empty()) return std::nullopt;
  static const Regex kWords("(^|[ =(,])(qw|%[wWiI]) ?[[({<]$");
  const bool isText = kWords.Matches(text);
  // Behind the last item, or as the node after this one.
  const Node* next = GetNextCodeSibling(node);
  if (IsLeafNode(next) && !IsLeafNode(MemberOwner(node))) next = nullptr;
  if (next && next->rec.name.starts_with(closing[0])) {
    const bool isPart = closing.size() > next->rec.name.size() && closing.starts_with(next->rec.name);  // "})" of "}))"
    return BlockEnd{.text = isPart ? closing.append(end) : "", .isText = isText};
  }
  AddItems(text, node);
  return BlockEnd{.text = ClosingBrackets(text).append(end), .isText = isText};
}

// "total += price" with the price below the total.
static bool HoldsOperand(const Node* node) {
  const bool holdsList = IsJavaScriptLanguage(GetTreeLanguage(node)) && HoldsList(node);  // "list.push (inout) // ("
  return IsInOutNode(node) && node->HasChildren() && !HasCodeBlock(node) && !holdsList;
}

// Words between the two halves of an expression, which may stand on two lines.
static bool IsBetween(std::string_view word, int language) {
  constexpr std::string_view kOfPython = " and async else for if in is not or ", kOfJavaScript = " in instanceof of ";
  return HasWord(IsPythonLanguage(language) ? kOfPython : IsJavaScriptLanguage(language) ? kOfJavaScript : "", word);
}

// "a", "[1, 2]" or "a => 1": nothing that the next line could go on with.
static bool IsWholeItem(const Node* node, int language) {
  if (!IsInNode(node) || node->HasChildren()) return false;
  const std::string text = node->rec.name + SpacedSourceHead(node);
  const size_t arrow = PosOutsideQuotes(" => ", text);
  const std::string_view value = arrow == npos ? text : std::string_view(text).substr(arrow + 4);
  if (value.empty() || !ClosingBrackets(value).empty() || Contains(",+-*/=&|", value.substr(value.size() - 1))) {
    return false;
  }
  if (!(IsPerlLanguage | IsRubyLanguage)(language)) return !IsBetween(value.substr(value.rfind(' ') + 1), language);
  for (TopLevelScan scan(value, language); scan.Next();) {
    if (*scan == ' ' && !value.substr(0, scan.At()).ends_with(':')) return false;  // "size: 1"
  }
  return true;
}
static bool BeginsItem(const Node* node, int language) {
  const std::string_view text = node ? std::string_view(node->rec.name) : "";
  const bool isMethod = IsJavaScriptLanguage(language) && IsFuncOrVirtualNode(node) && !text.empty() &&
                        (HoldsSourceLines(node) || !Contains(")]}_", text.substr(0, 1)));
  if (IsOutNode(node) || isMethod) return true;
  if (!IsInNode(node) || text.empty() || IsBetween(SplitAt(text, " ").before, language)) return false;
  if (IsPartOfName(text[0])) return !IsOperatorWord(text, language);
  const bool isSpread = text.starts_with("...");
  const bool isSigned =
      text.size() > 1 && Contains("-!~*&", text.substr(0, 1)) && (IsPartOfName(text[1]) || text[1] == '$');
  if (!(IsPerlLanguage | IsRubyLanguage)(language) && (isSpread || isSigned || text.starts_with('('))) return true;
  return Contains("$@\\\"':[{`", text.substr(0, 1));
}

// Also where remarks hold some of them.
static const Node* NextItem(const Node* node) {
  const Node* next = GetNextCodeSibling(node);
  for (; !next && IsHolderNode(node->Parent()); next = GetNextCodeSibling(node)) node = node->Parent();
  while (next && IsHolderNode(next) && next->HasChildren()) next = GetFirstCodeChild(next);
  return next;
}

// Each item asks for its list, which is looked through once.
static bool HasTypedComma(const Node* list) {
  static TreeState known;
  static const Node* last = nullptr;
  static bool hasComma = false;
  if (last != list || !known.IsThatOf(list->Owner())) {
    known = TreeState(list->Owner());
    last = list;
    hasComma = FindChild(list, [](const Node* each) { return each->rec.name.ends_with(','); });
  }
  return hasComma;
}

// Texts of Python stand as they are, and those in parentheses are one. In a list only typed commas tell that some are,
// and "a": 1 is an entry.
static bool MayBeOneText(const Node* next, const Node* list) {
  if (!IsPythonLanguage(GetTreeLanguage(list)) || IsArrayNode(list) || IsHashNode(list)) return false;
  const std::string head = SourceHead(list);
  if (head.empty()) return true;
  static const Regex kEntry("^(\"[^\"]*\"|'[^']*') *:");
  return next && Contains("\"'", next->rec.name.substr(0, 1)) && !kEntry.Find(next->rec.name) &&
         (!head.ends_with('[') || HasTypedComma(list));
}

// Values below a list are its items, with and without a comma between them.
static bool LacksComma(const Node* node, const Node* list) {
  const int language = GetTreeLanguage(list);
  if (!IsWholeItem(node, language)) return false;
  const std::string head = SourceHead(list);
  const std::string_view opening = TextUpToList(head.empty() ? list->rec.name : head, language);
  const bool isOfWords = opening.ends_with("qw(") || opening.ends_with("%w[") || opening.ends_with("%i[");
  const bool isList =
      head.empty() || HasWord(" const let my var ", head) || Contains("[({", opening.substr(opening.size() - 1));
  const Node* next = NextItem(node);
  const bool isOnly = IsPythonLanguage(language) && IsArrayNode(list) && !next && !GetPrevCodeSibling(node);  // "(1,)"
  return isList && !isOfWords && !MayBeOneText(next, list) && (isOnly || BeginsItem(next, language));
}

bool ScriptGenerator::IsPartOfHead(const Node* node) const { return IsSuperClassChild(node); }

// Nothing but the first line of a file names its program, and that line says nothing else. Notes stand below it.
static Statement WriteInterpreterLine(GenerationRun& run, const Node* node) {
  const std::string head = SourceHead(node), body = DecodeLineBreaks(SourceBody(node));
  if (IsTextBlockNode(node) && head.empty()) return {.text = body, .hasComment = true};
  std::vector<std::string> notes = Trim(body).empty() ? std::vector<std::string>() : Lines(body);
  for (std::string& line : notes) line = run.generator->CommentOut(run, line);
  return {.text = IsTextBlockNode(node) ? head : node->rec.name + SpacedSourceHead(node),
          .hasComment = true,
          .after = Join(notes, "\n")};
}

Statement ScriptGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  Statement statement;
  if (IsPartOfHead(node)) return {.skipsSubtree = true};
  if (IsEmptyPlaceholderNode(node)) {
    const Node* next = GetNextCodeSibling(node);  // ".map" goes on with the line before
    if (!next || !IsCalledOnOperand(next)) run.out.BlankLineOnce();
    return {};
  }
  if (IsUnnamedRow(node)) return {};
  const bool isOperand = node->HasChildren() && IsUsedCall(node) && ConsumedByFollower(node);
  if (isOperand || (HasCodeBlock(node) && IsTransFuncNode(node))) return {.skipsSubtree = true};
  if (IsInterpreterLine(node)) return WriteInterpreterLine(run, node);
  if (std::optional<Statement> own = MakeOwn(run, node)) {
    statement = std::move(*own);
  } else if (IsClassNode(node)) {
    statement = MakeClass(run, node);
  } else if (IsLeafNode(node)) {
    statement = MakeLeaf(run, node);
    if (node->HasChildren() && HoldsFunctionValue(node)) return statement;
  } else {
    static constexpr NodeRule kCode[] = {
        {[](const GenerationRun&, const Node*) { return true; },
         [](GenerationRun& r, Node* n) { return static_cast<const ScriptGenerator*>(r.generator)->MakeCode(r, n); }}};
    statement = ApplyRules(run, node, {kSharedRules, kCode});
  }
  if (!statement.text.empty()) statement.after.insert(0, HereDocumentBehind(run, node));
  CloseEmptyBlock(run, node, statement);
  return statement;
}

// A member or an item of the value around it, or a statement of its own.
Statement ScriptGenerator::MakeLeaf(GenerationRun& run, Node* node) const {
  if (IsSyncNode(node) || IsArgumentNode(node)) return {};
  const Node* owner = MemberOwner(node);
  const std::string member = MakeMember(run, node);
  const bool isMember = !member.empty();
  const bool isTyped = !isMember && IsJavaScriptLanguage(run.language) && HoldsList(owner) && SourceHead(node).empty();
  Statement statement = MakeCall(run, node,
                                 isMember  ? member
                                 : isTyped ? node->rec.name + (LacksComma(node, owner) ? "," : "")
                                           : MakeDataStatement(run, node, DataUse::Statement));
  if (node->HasChildren() && HoldsFunctionValue(node) && !statement.text.empty()) {
    return OpenFunctionValue(node, std::move(statement.text));
  }
  const bool isWhole = IsWholeAbove(node);
  if ((HoldsOperand(node) || isWhole) && !statement.skipsSubtree) PassRowsBelow(run, node, statement);
  const bool isOpenItem =
      IsInNode(node) && (IsLeafNode(owner) || PassesList(owner)) && !ClosingBrackets(statement.text).empty();
  const bool holdsValue = (IsOutNode(node) || isOpenItem || (IsInOutNode(node) && !HoldsOperand(node))) &&
                          node->HasChildren() && !HasCodeBlock(node) && !isWhole;
  if (!holdsValue || statement.text.empty()) return statement;
  const bool isElement = isMember || isTyped || isOpenItem;
  const std::string_view end = !isElement ? EndOf(node) : HasNextElement(node) ? "," : "";
  return OpenValue(run, node, std::move(statement), end, isMember);
}

// What stands below the node is its value, behind which comes the end.
Statement ScriptGenerator::OpenValue(GenerationRun& run, Node* node, Statement statement, std::string_view end,
                                     bool isMember) const {
  const bool isSub = statement.text.ends_with("= sub {");
  if (!isSub) statement.block = EndOfTypedBracket(node, statement.text, end);
  const Node* first = node->FirstChild();
  const bool goesOnBelow =
      GoesOnWithCall(first) ||  // "a" with . "b" below it
      (IsLeafNode(first) && IsOperatorWord(first->rec.name, run.language) && Contains(statement.text, " = "));
  static const Regex kUnfinished(" ([-+*/%.?]|&&|[|][|]|[?][?]|=>)$");  // "a" + with "b" below it
  const bool goesOn = goesOnBelow || kUnfinished.Find(statement.text);
  if (!statement.block && !dialect_.end.empty() && goesOn) statement.block = BlockEnd{std::string(end)};
  if (!statement.block && isMember && !HoldsFunction(node)) {
    const char bracket = BracketOf(node, run.language);
    statement.text += bracket;
    statement.block = BlockEnd{ClosingBrackets({&bracket, 1}).append(end)};
  }
  if (statement.block) return statement;
  statement = MakeValue(run, node, std::move(statement.text));
  if (isMember && statement.block) statement.block->text = std::string("}").append(end);
  return statement;
}

Statement ScriptGenerator::MakeClass(GenerationRun& run, Node* node) const {
  if (node->HasChildren()) return {.skipsSubtree = true};
  if (HasArgumentOrThrowsSign(node)) return {};
  return {.text = MakeTypeDeclaration(run, node, true)};
}

bool SaysHowDefined(const Node* node) {
  const std::string head = SourceHead(node);
  constexpr std::string_view kResults = " array bool callable float int iterable mixed never string void ";
  if (IsPhpLanguage(GetTreeLanguage(node)) && HasWord(kResults, head)) return true;
  const std::string_view word = SplitAt(head, " ").before;
  return head.starts_with("->") || head.starts_with(':') || head.starts_with('(') || head.starts_with('@') ||
         word == "do" || IsWordBeforeFunction(word);
}

Statement ScriptGenerator::MakeCode(GenerationRun& run, Node* node) const {
  const bool isAlone = !node->HasChildren() || HasCodeBlock(node);
  if (isAlone) {
    if (const LineForm* line = FindLineForm(run, node)) return MakeCall(run, node, ExpandForm(run, node, line->form));
  }
  const TKeywordCode code = run.KeywordOf(node);
  // "foreach" is a name elsewhere, and no call in PHP.
  const bool standsAlone =
      dialect_.standAlone(code) || IsBegun(node) || (IsPhpLanguage(run.language) && node->rec.name == "foreach");
  if (const BlockForm* form = FindBlockForm(run, node); form && (!isAlone || standsAlone)) {
    return MakeBlock(run, node, *form);
  }
  if (!isAlone && PassesList(node)) {
    const bool isBare = HasWord(" return throw yield ", node->rec.name) || dialect_.isBareCall(node->rec.name);
    const std::string head = SourceHead(node);
    std::string text = node->rec.name + (head.empty() ? "" : (isBare ? " " : "(") + head);
    const std::optional<BlockEnd> end = EndOfTypedBracket(node, text, EndOf(node));
    return {.text = text, .block = end};
  }
  if (!isAlone && HoldsFunctionValue(node)) return OpenFunctionValue(node, node->rec.name + " " + SourceHead(node));
  if (KeywordSet{kwReturn, kwThrow}(code) && !isAlone) {
    Statement statement{node->rec.name + " " + MakeCondition(run, node) + std::string(dialect_.end)};
    PassRowsBelow(run, node, statement);
    return statement;
  }
  if (PassesValues(node, run.language)) return {.text = MakeSimpleStatement(run, node, {}), .skipsSubtree = true};
  if (IsRemarkedCall(node) && !IsClassNode(MemberOwner(node)) && !SaysHowDefined(node)) {
    return WriteRemarkedCall(run, node);
  }
  const bool isCall =
      isAlone ? LacksBlock(node) || (!IsDefinition(node) && !IsBegun(node)) : IsOnlyOr(node->FirstChild());
  return isCall ? MakeCall(run, node, MakeSimpleStatement(run, node, {})) : MakeDefinition(run, node);
}

Statement ScriptGenerator::MakeCall(GenerationRun& run, Node* node, std::string text) const {
  if (text.empty() || !HasCodeBlock(node)) return {.text = std::move(text), .skipsSubtree = HasCodeBlock(node)};
  const std::string end(dialect_.end);
  if (!end.empty() && text.ends_with(end)) text.resize(text.size() - end.size());
  text += MakeCodeBlock(run, node);
  return {.text = text + (text.ends_with(end) ? "" : end), .skipsSubtree = true};
}

// --- Data

// The items of a value end as the user ends them.
std::string_view ScriptGenerator::EndOf(const Node* node) const {
  const Node* owner = MemberOwner(node);
  const bool isItem = HoldsMembersOrItems(owner);
  if (isItem && LacksComma(node, owner)) return ",";
  return isItem || IsOnlyOr(node->FirstChild()) ? std::string_view() : dialect_.end;
}

std::string ScriptGenerator::MakeAssignment(GenerationRun& run, Node* node, const std::string& name, DataHead head,
                                            bool isInline) const {
  Node* valueOwner = ConvertArrayBrackets(run, node, head.suffix) ? node->Prev() : node;
  const TypeAndName parts = SplitAtDoubleSpace(head.text);
  const std::string type(TrimRight(parts.head)), target = name + head.suffix, modifiers = GetMemberModifiers(run, node);
  const std::string value = TranslateExpression(run, parts.tail, valueOwner);
  const bool hasSign = StartsWithCompoundOperator(value) || (value.starts_with('=') && !value.starts_with("=="));
  const std::string assignment = value.empty() || hasSign ? value : "= " + value;
  const auto padded = [&](std::string left, std::string_view right) {
    if (left.empty() || right.empty()) return left.append(right);
    return left + PadAfter(run, node, left, isInline) + std::string(right);
  };

  if (type.empty()) return padded(modifiers + target, assignment);
  if (!dialect_.localWord.empty() && (type == "my" || type == "var")) {
    return padded(std::string(dialect_.localWord) + " " + name, assignment);
  }
  const bool isHint = IsPythonLanguage(run.language);  // "list[str]"
  if (const size_t bracket = PosCharOutsideQuotes('[', type); bracket != npos && !isHint) {
    const std::string left = padded(modifiers + std::string(TrimRight(type.substr(0, bracket))), name);
    const bool takesSize = type.ends_with("[]") && !parts.found && !value.empty();
    return takesSize ? left + "[" + value + "]" + head.suffix
                     : padded(left + type.substr(bracket) + head.suffix, assignment);
  }
  if (dialect_.attachesValues && IsAttachedToken(value, true, run.language)) {
    return modifiers + type + " " + (node->rec.name == "_" ? head.suffix : target) + value;
  }
  return padded(JoinType(modifiers + type, PadAfter(run, node, modifiers + type, isInline), target), assignment);
}

// The words that declare a variable in Perl are offered for Ruby too, which knows none.
static void DropLocalWord(std::string& head) {
  const TypeAndName parts = SplitAtDoubleSpace(head);
  if (HasWord(" local my var ", TrimRight(parts.head))) head = parts.found ? "  " + parts.tail : "";
}

std::string ScriptGenerator::MakeDataStatement(GenerationRun& run, Node* node, DataUse use) const {
  if (IsInterfaceNode(node) || IsTemplateNode(node)) return {};
  const bool isInline = use == DataUse::Inline;
  const std::string name = DataName(run, node);
  DataHead head = SplitDataHead(node);
  if (IsRubyLanguage(run.language)) DropLocalWord(head.text);
  std::string text;
  if (IsOutNode(node) || use == DataUse::Declaration) {
    text = MakeAssignment(run, node, name, std::move(head), isInline);
    const std::string_view value = IsHashNode(node)    ? dialect_.emptyHash
                                   : IsArrayNode(node) ? dialect_.emptyArray
                                                       : std::string_view();
    if (IsOutNode(node) && !node->HasChildren() && text == name && !value.empty()) text.append(" = ").append(value);
  } else if (IsInNode(node)) {
    const bool isPart = HasArgumentOrTemplateSign(node);
    // No member takes the element before it.
    const bool isItem = HoldsMembersOrItems(MemberOwner(node)) && IsOutNode(GetNextCodeSibling(node));
    if (!isPart && !isItem && ConsumedByFollower(node)) return {};
    if (const std::string own = SourceHead(node); IsOperationOn(own, run.language)) {
      text = PlaceOperand(own, name, run.language);
      return isInline || isPart ? text : text.append(EndOf(node));
    }
    TypeAndName parts = SplitTypeAndName(head.text, run.language, false, isInline);
    if (isPart || !GetNextCodeSibling(node)) ConvertArrayBrackets(run, node, parts.tail);
    // "my $i", but "*p".
    const std::string type(TrimRight(parts.head));
    const bool isHint =
        IsPythonLanguage(run.language) && !type.empty() && Contains("]\"'", type.substr(type.size() - 1));
    const bool isWord = isHint || (!type.empty() && IsPartOfName(type.back()));
    text = (isWord ? JoinType(type, " ", name) : parts.head + name) + head.suffix +
           DefaultValue(name, parts.tail, run.language);
    return isInline || isPart || text.empty() ? text : text.append(EndOf(node));
  } else {
    if (IsTransNode(node) && ConsumedByFollower(node)) return {};
    text = MakeUpdate(run, node, name, std::move(head), isInline, dialect_.increments);
  }
  if (isInline || text.ends_with(';')) return text;
  if (const auto formula = FormulaTextOf(GetNextCodeSibling(node))) text.append(" ").append(*formula);
  return node->HasChildren() && !HoldsOperand(node) && !IsWholeAbove(node) ? text : text.append(EndOf(node));
}

// --- Calls

// "push @list, 5" and "$text =~ s/a/b/" say it all, "new Point" could be called.
static bool IsWholeTitle(std::string_view title, int language) {
  if (IsWholeStatement(title) || title.find_first_not_of(")]};, ") == npos) return true;
  if (std::isdigit(static_cast<unsigned char>(title[0]))) return true;
  const bool isVariable = IsPerlLanguage(language) && Contains("$@%", title.substr(0, 1)) && !Contains(title, "->");
  if (isVariable) return true;
  if (title.starts_with("new ")) title.remove_prefix(4);
  for (TopLevelScan scan(title, language); scan.Next();) {
    if (*scan == ' ') return true;
  }
  return title.ends_with('"');
}

std::string ScriptGenerator::MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const {
  if (form.ownStatement && IsWrittenByFollower(node)) return {};
  const auto [target, arguments] = MakeCallParts(run, node, form);
  const bool isEnded = arguments.empty() && target.ends_with(';');
  const std::string end(form.terminated && !isEnded ? EndOf(node) : "");
  const bool isYield = target == "yield" && (arguments.starts_with("from ") || Contains(arguments, " => "));
  const bool isBare = isYield || (dialect_.isBareCall(target) && !IsNameHere(node));
  const bool isWord = isBare || isEnded || target == "return" || target == "throw";
  const bool hasParens =
      dialect_.callsNeedParens && !isWord && !IsClassNode(node) && !IsWholeTitle(target, run.language);
  const std::string bare = target + (hasParens ? "()" : "");
  if (arguments.empty()) return bare + end;
  if (TakesBareValue(node) && (form.ownStatement || !dialect_.splitsArguments)) {
    const bool isList = dialect_.splitsArguments && IsWholeParenthesized(arguments);  // "printf("%d", 5)"
    return target + (isList ? "" : " ") + arguments + end;
  }
  if (!dialect_.splitsArguments) {
    return isBare ? target + " " + arguments + end : target + "(" + arguments + ")" + end;
  }
  const TypeAndName parts = SplitAtModifier(arguments);
  if (isBare && !parts.found && form.ownStatement) return target + " " + arguments + end;
  if (parts.found && parts.head.empty()) return bare + " " + std::string(TrimLeft(parts.tail)) + end;  // "redo if $x"
  return target + "(" + std::string(TrimRight(parts.head)) + ")" + (parts.found ? " " : "") +
         std::string(TrimLeft(parts.tail)) + end;
}

std::string ScriptGenerator::MakeOperandText(GenerationRun& run, Node* node) const {
  Node* operand = HoldsOperand(node) ? node->LastChild() : GetPrevCodeSibling(node);
  if (!operand || IsPartOfHead(operand) || !TakesOperand(node)) return {};
  const std::string text = OperandTextOf(run, operand, node);
  return text.empty() || !HasCodeBlock(operand) ? text : text + MakeCodeBlock(run, operand);
}

// --- Conditions

std::string ScriptGenerator::JoinLoop(std::string_view variable, std::string_view values) const {
  if (variable.empty() || values.empty()) return std::string(variable).append(values);
  return std::string(variable).append(values.starts_with("in ") ? " " : " in ").append(values);
}

// "==" has both sides below it, "max(  )" what it is called with.
std::string ScriptGenerator::JoinWithValues(GenerationRun& run, Node* node, const std::string& condition) const {
  std::vector<std::string> values;
  for (Node* argument : ConditionArguments(node)) {
    values.push_back(MakeDataStatement(run, argument, DataUse::Inline));
  }
  if (Contains(condition, "<  >")) return PlaceOperand(condition, Join(values, ", "), run.language);  // a file's line
  const TKeywordCode code = run.KeywordOf(node);
  const bool isLoop = code == kwFor && values.size() > 2 && !values.front().ends_with(';');
  const bool isList = Contains(condition, "(") || (condition.empty() && (dialect_.end.empty() || code == kwReturn));
  return JoinCondition(condition, Join(values, isLoop ? "; " : isList ? ", " : "  "), run.language);
}

std::string ScriptGenerator::MakeCondition(GenerationRun& run, Node* node) const {
  // The title can hold it, or begin it: "for i" with "in 0..3".
  const std::string head = SourceHead(node);
  std::string_view behind = SplitAt(node->rec.name, " ").after;
  if (node->rec.name.starts_with("else if")) behind.remove_prefix(2);
  const std::string titled = head.empty() ? ConditionInTitle(node) : std::string(TrimLeft(behind));
  const std::string condition = Joined(titled, TranslateExpression(run, head, node));
  std::vector<Node*> arguments = ArgumentChildren(node);
  const bool isLoop = KeywordSet{kwFor, kwForEach}(run.KeywordOf(node));
  // "i = 0", "i < 3" and "i++" below the loop
  const bool isCounted = isLoop && arguments.size() == 3 && Contains(arguments.front()->rec.name, " = ");
  if (!isLoop || isCounted || Contains(condition, ";")) {
    const std::string whole = JoinWithValues(run, node, condition);
    return isLoop ? JoinLoop({}, whole) : whole;
  }
  std::string variable;
  if (!arguments.empty()) {
    variable = MakeDataStatement(run, arguments.front(), DataUse::Inline);
    arguments.erase(arguments.begin());
  }
  return JoinLoop(variable, Joined(condition, MakeArgumentList(run, arguments, ArgumentUse::Values)));
}
