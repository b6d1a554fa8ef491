#include "entry/source_line_entry.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/edit.h"
#include "entry/as_typed.h"
#include "entry/block_ends.h"
#include "entry/conversion/scan.h"
#include "entry/enter_item.h"
#include "entry/line_levels.h"
#include "entry/markup_lines.h"
#include "entry/node_titles.h"
#include "entry/verbatim.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/driver.h"
#include "srcgen/language_table.h"
#include "srcgen/name_lookup.h"

namespace {

bool IsLeafName(std::string_view name, const Node* anchor) {
  for (const Node* node = anchor->Owner().Root(); node; node = node->Next()) {
    if (IsLeafNode(node) && EqualsNoCase(node->rec.name, name)) return true;
  }
  return false;
}

}  // namespace

// What a node would write, and a text document has no source.
bool HasSource(int language) { return !IsTextLanguage(language) && TableOf(language).generator; }

ConvertedLine ReadSourceLine(LinePlace at, std::string_view typed, const EntryState& state) {
  Node* const owner = OwnerOfLines(at.Parent());
  LineContext context{.language = LanguageOfLine(owner, GetNodeLanguage(at.anchor, at.IsBelow()))};
  EntryState before = state;
  if (owner) {
    context.parentName = owner->rec.name;
    context.parentHead = GetNodeHeadText(owner);
    context.parentIsClass = IsClassNode(owner);
    context.parentIsConstructor = IsConstructorNode(owner);
    context.parentIsList = IsJavaScriptLanguage(context.language) && HoldsList(owner);
    const Node* sibling = at.Before();
    context.startsMembers = context.parentIsClass && (!sibling || IsSuperClassChild(sibling));
    before.isCall = before.isCall || (!state.leaf && IsCalledAtTop(typed, owner, context.language));
  }
  // Words that a declaration of this place doesn't need to repeat; the other signs tell what is typed.
  constexpr uint32_t kOfWords = nsSync | nsPrivate | nsProtected | nsFinal | nsStatic | nsNative | nsConst | nsPublic;
  const uint32_t chosen = HoldsDeclarations(owner) ? before.signs & kOfWords : 0;
  before.signs &= ~chosen;
  const LookupPlace place{at.anchor, owner};
  context.isDeclared = [&](std::string_view name) { return !GetTypeOfName(place, name, true).empty(); };
  context.isLeafName = [&](std::string_view name) { return IsLeafName(name, at.anchor); };
  ConvertedLine line = ConvertLine(typed, before, context);
  line.chosenSigns = chosen;
  return line;
}

// As a user finds the dialog.
static ConvertedLine ReadSourceLine(LinePlace at, const std::string& typed) {
  EntryState state;
  Node* const owner = OwnerOfLines(at.Parent());
  state.isCall = !HoldsDeclarations(owner);
  const int language = LanguageOfLine(owner, GetNodeLanguage(at.anchor, at.IsBelow()));
  if (IsTextLanguage(language)) return {.typed = typed, .text = typed, .state = EntryState()};
  if (IsStyleSheetLanguage(language) && !Contains(typed, "{")) state.MakeLeaf(nkOut);  // "color: red;"
  if (EndsBlock(typed, language) || typed == "{") return {.typed = typed, .text = typed, .state = state};
  return ReadSourceLine(at, typed, state);
}

namespace {

// The statement that was entered last. The next line can show that it wasn't whole: "foo" before ".bar()".
struct LastStatement {
  NodeRef first, last;
  std::string lines, title, text;
  bool isEnd = false;  // of a block, without a node of its own
} lastStatement;

// "if (a)" without a brace: one statement stands below each of them, and what is typed behind that goes on behind them.
std::vector<NodeRef> singleHeads;
bool IsSingleHead(const Node* node) {
  return node && std::ranges::any_of(singleHeads, [&](const NodeRef& head) { return head == node; });
}

}  // namespace

// Of pages, whose start tag was typed and whose end tag was not.
static std::vector<NodeRef> openElements;

void Remember(Node* first, Node* last, std::string lines) {
  lastStatement = {};
  if (last->Parent()) lastStatement = {first, last, std::move(lines), last->title, last->text};
}

void GiveLastSigns(uint32_t signs) {
  Node *const first = lastStatement.first, *const last = lastStatement.last;
  for (Node* node = first; node; node = node == last ? nullptr : node->NextSibling()) {
    const int language = GetNodeLanguage(node);
    if (HoldsSourceLines(node)) {  // their words stand before it
      Node* const example = CreateNode(Place::After, node, "x (out)" + GetItemDlgSignSuffix(signs), "int");
      const std::string written = WrittenBy(example, example);
      EraseNode(example);
      const std::string words(TrimLeft(std::string_view(written).substr(0, written.find("int"))));
      BecomeVerbatim(node, words + DecodeLineBreaks(GetNodeBodyText(node)));
      continue;
    }
    EntryState state;  // some exclude each other, and the line knows better
    state.SetKind(node->rec.kind);
    state.signs = signs;
    for (uint32_t sign = 1; sign <= nsPublic; sign <<= 1) {
      if (node->rec.signs & sign) state.SetSign(TNodeSigns(sign), true, language);
    }
    SetNodeSigns(node, GetItemDlgSignSuffix(state.signs));
  }
  if (last) Remember(first, last, lastStatement.lines);
}

bool IsBehindLast(LinePlace at) {
  const Node* last = lastStatement.last;
  return last && lastStatement.first && (last == at.Before() || (last == at.anchor && at.IsBelow())) &&
         last->title == lastStatement.title && last->text == lastStatement.text;  // nobody has changed it since
}

bool IsUnfinished(int language) {
  const SourceTokens last = TokensOf(lastStatement.lines, language);
  constexpr LanguageSet kEndsWithSign = IsCOrCppLanguage | IsJavaLanguage | IsPerlLanguage | LanguageSet::Of(kLSL);
  const bool awaitsBlock = kEndsWithSign(language) && !last.code.empty() && !Contains(";{}:,", last.code.back()) &&
                           last.code.front() != "#" && !last.code.front().starts_with('@');
  return awaitsBlock || GoesOn(last, language) || AwaitsStatement(last.code);
}

namespace {

// The old node says what the new one does, and takes its place.
void Become(Node* old, Node* added) {
  SetNodeText(old, {});
  SetNodeTitle(old, added->title);
  SetNodeText(old, added->text);
  std::vector<Node*> children;
  for (Node* child = added->FirstChild(); child; child = child->NextSibling()) children.push_back(child);
  MoveNodes(children, Place::LastChild, old);
  old->expanded = added->expanded;
  MoveNodes({old}, Place::After, added);
  EraseNode(added);
}

// What only the program that runs the script reads: "GO", ".bail on".
bool IsBatchCommand(std::string_view line) { return EqualsNoCase(line, "go") || line == "/" || line.starts_with('.'); }

// A query goes on to its ";", unless the next line begins another one.
bool GoesOnInQuery(const std::string& first) {
  constexpr std::string_view kClauses =
      " ( and as cross from full group having inner join left limit on or order right select set union using values "
      "where ";
  constexpr std::string_view kStatements =
      " alter begin call commit create declare delete drop exec execute grant insert merge pragma replace rollback "
      "truncate update use ";
  constexpr std::string_view kWithBody[] = {"create or replace ", "create trigger ", "create procedure ",
                                            "create function "};
  const std::string_view last = lastStatement.lines;
  if (HasWord(kClauses, first) || StartsWithNoCase(last, "with ")) return true;  // which names what comes first
  const bool isWhole = last.ends_with('(') || last.ends_with(',') || IsBatchCommand(last) ||
                       TokensOf(last, kSQL).code.empty() || IsLeafNode(lastStatement.last);
  if (isWhole || first == "." || first == "/" || first == "go") return false;
  return !HasWord(kStatements, first) ||
         std::ranges::any_of(kWithBody, [&](std::string_view head) { return StartsWithNoCase(last, head); });
}

// No statement begins so.
bool BeginsWithin(const std::vector<std::string>& code, int language) {
  constexpr std::string_view kBehind =
      " ; ? : . ?. -> && || = + - / % , | ^ == != <= >= << >> extends implements throws where ";
  constexpr LanguageSet kEndsWithLine = IsPythonLanguage | IsStyleSheetLanguage | IsMarkupLanguage | IsBasicLanguage;
  if (code.empty() || kEndsWithLine(language)) return false;
  const std::vector<std::string> last = TokensOf(lastStatement.lines, language).code;
  if (!last.empty() && (last.back() == ";" || last.back() == "{")) return false;
  constexpr std::string_view kQueryWords = " from group join let orderby select ";
  if (IsCSharpLanguage(language) && HasWord(kQueryWords, code[0]) && std::ranges::find(last, "from") != last.end()) {
    return true;
  }
  if (language == kSQL) return GoesOnInQuery(LowerCase(code[0]));
  if (IsRubyLanguage(language)) return code[0] == "." || code[0] == "&.";
  // "die $text" goes on with "unless $known;", and begins no block with it
  constexpr std::string_view kModifiers = " and cmp eq for foreach if ne or unless until while x xor ";
  constexpr std::string_view kSigils = " % & * + - < << ", kLists = " grep keys map reverse sort values ";
  if (IsPerlLanguage(language)) {
    const bool endsBlock = !last.empty() && last.back() == "}";
    if (HasWord(" and or xor ", code[0])) return true;
    const bool isModifier = HasWord(" if unless until while ", code[0]) && code.size() > 1 && code[1] != "(";
    if (HasWord(kModifiers, code[0])) return code.back() != "{" && (!endsBlock || isModifier || code.back() == ";");
    const auto isList = [&](const std::string& token) { return HasWord(" grep map sort ", token); };
    if (endsBlock && last.size() > 1 && HasWord(" $ = @ my push return ", last[0]) &&
        std::ranges::any_of(last, isList)) {
      return true;  // "sort { $a <=> $b }" above "@c;"
    }
    if (Contains("\"'", code[0].substr(0, 1)) || code[0].starts_with("qw")) return !last.empty();
    if (code.size() > 1 && code[1] == "=>") return !endsBlock || last.size() > 1;
    if (HasWord(kLists, code[0])) return last.size() > 1 && HasWord(" foreach my push return ", last[0]);
    if (endsBlock && HasWord(kSigils, code[0])) return false;
  }
  return HasWord(kBehind, code[0]);
}

bool IsWithinStatement(LinePlace at, std::string_view line, int language) {
  return GoesOnWithLine(at, EndsBlock(line, language), language) ||
         (IsBehindLast(at) &&
          (TokensOf(lastStatement.lines, language).isOpen || TrimRight(lastStatement.lines).ends_with('\\')));
}

// "static" or "public final" on a line of its own.
bool IsModifier(std::string_view line, int language) {
  constexpr std::string_view kModifiers =
      " abstract const extern final inline private protected public static synchronized unsigned virtual ";
  const std::vector<std::string> words = Split(line, " ");
  return (IsCOrCppLanguage | IsJavaLanguage | IsPhpLanguage)(language) &&
         std::ranges::all_of(words, [&](const std::string& word) { return HasWord(kModifiers, word); });
}

// "gboolean" above "g_equal(int a, int b)"
bool IsTypeOfRoutine(std::string_view line, const std::vector<std::string>& routine, int language) {
  if (!IsCOrCppLanguage(language) || IsCSharpLanguage(language)) return false;
  const auto isWord = [](std::string_view token) { return scan::IsIdentifier(token); };
  const std::vector<std::string> type = TokensOf(line, language).code;
  const bool isBegin = !type.empty() && (IsModifier(type[0], language) || !IsKeyword(type[0], language));
  const bool isType = isBegin && type[0] != "main" &&
                      std::ranges::all_of(type, [&](const auto& each) { return isWord(each) || each == "*"; });
  const size_t open = std::ranges::find(routine, "(") - routine.begin();
  const bool isNamed = open == 1 || (open > 1 && HasWord(" * :: ", routine[open - 2]));  // "*f(", "A::f("
  if (!isType || !isNamed || open + 2 > routine.size() || !isWord(routine[open - 1])) return false;
  if (std::ranges::any_of(type, [&](const auto& each) { return IsBuiltinTypeName(each, language); })) return true;
  // Only a declaration names types: "f(void)", "f(int a", "f(char *s)".
  const std::string_view second = routine[std::min(open + 2, routine.size() - 1)];
  return routine[open + 1] == "void" || (isWord(routine[open + 1]) && (isWord(second) || second == "*"));
}

// "a);" typed at the block that "}," has just ended goes on behind that end.
LinePlace BehindEnd(LinePlace at, int language) {
  if (!at.Parent()) return {Place::LastChild, at.anchor};  // nothing stands beside the root
  Node* const end = at.place == Place::LastChild && HoldsSourceLines(at.anchor) ? LastEndOf(at.anchor) : at.anchor;
  const bool isOpen =
      end != at.anchor && end == lastStatement.last && GoesOnWithLine({Place::After, end}, true, language);
  return isOpen ? LinePlace{Place::After, end} : at;
}

// Behind "function f(" in a page of PHP, whose "<?php" may be missing or still to come.
bool IsWithinRoutine(const Node* node) {
  constexpr size_t kFar = 4000;
  std::string text;
  for (; (HoldsSourceLines(node) || IsTextBlockNode(node)) && text.size() < kFar; node = node->PrevSibling()) {
    text.insert(0, DecodeLineBreaks(GetNodeBodyText(node)) + "\n");
  }
  return Contains(text, "(") && !OpenBrackets(TokensOf(text, kPHP2).code).empty();
}

// Below or behind a "<?php" that stands as it was typed, up to its "?>".
bool IsWithinPhp(LinePlace at) {
  const auto opensPhp = [](const Node* node) {
    const std::string lines = HoldsSourceLines(node) || IsTextBlockNode(node) ? GetNodeBodyText(node) : "";
    const size_t start = lines.rfind("<?"), end = lines.rfind("?>");
    if (start == lines.npos && end == lines.npos) return std::optional<bool>();
    return std::optional(start != lines.npos && (end == lines.npos || end < start));
  };
  const Node* node = at.Before() ? at.Before() : at.Parent();
  while (node) {
    if (const std::optional<bool> opens = opensPhp(node)) return *opens;
    node = node->PrevSibling() ? node->PrevSibling() : node->Parent();
  }
  const Node* const before = at.Before() ? at.Before() : at.Parent();
  return IsPhpLanguage(GetNodeLanguage(before)) && IsWithinRoutine(before);
}

class LineEntry {
 public:
  LineEntry(LinePlace at, const ConvertedLine& line, bool keepsIt = false)
      : at_(BehindEnd(at, GetNodeLanguage(at.anchor, at.IsBelow()))),
        line_(line),
        language_(LanguageOfLine(OwnerOfLines(at.Parent()), GetNodeLanguage(at.anchor, at.IsBelow()))),
        typed_(TokensOf(line.typed, language_)),
        keepsIt_(keepsIt) {}

  EnteredLine Run() {
    // What a note of a text holds is written in no language.
    if (!HasSource(language_) || IsTextLanguage(DocumentOf(at_.anchor).language)) return Convert();
    NameEnd();
    const bool isLastInBlock = IsPerlLanguage(language_) && line_.typed.starts_with('}');
    const bool isNext = IsJavaScriptLanguage(language_) && !line_.typed.starts_with('{');
    if ((isLastInBlock || isNext) && IsBehindLast(at_) && lastStatement.last == at_.Before()) KeepLastValue();
    if (Node* const block = line_.typed == "?>" ? AncestorWhere(at_.Parent(), IsPhpBlockNode) : nullptr) {
      Remember(block, block, line_.typed);
      return {block, block};
    }
    const bool isUnfinished = IsWithinStatement(at_, line_.typed, language_);
    if (std::optional<EnteredLine> whole = GoOn(isUnfinished)) return *whole;
    if (IsMarkupLanguage(language_)) return EnterPageLine();
    if (language_ == kSQL && EqualsNoCase(line_.typed, "go")) KeepWithoutSemicolon();
    if (Node* const head = AwaitingHead()) {
      if (!IsSingleHead(head->Parent())) singleHeads.clear();
      singleHeads.push_back(head);
      at_ = {Place::LastChild, head};
    } else {
      LeaveSingleStatements();
      if (Node* const loop = LoopEndedByTest()) {
        EndBlock(loop, "} " + line_.typed);
        Remember(loop, loop, line_.typed);
        return {loop, loop};
      }
    }
    // "} else {" typed at the block that it ends stands behind it.
    const bool endsNamed = line_.typed.starts_with('}') && line_.typed.ends_with(';');  // "} first, *second;"
    const bool endsBlock = endsNamed || EndsBlock(line_.typed, language_);
    constexpr std::string_view kAlone = " #define #endif #endregion #error #include #line #pragma #region #undef ";
    const bool isBehind = at_.place == Place::LastChild && at_.anchor->Parent() &&
                          (line_.typed.starts_with('}') || HasWord(kAlone, at_.anchor->rec.name));
    const bool hasEnded = IsRubyLanguage(language_) && IsBehindLast(at_) && EndsBlock(lastStatement.lines, language_);
    // Ruby writes "when" below its "case" as far out as that.
    const bool isBranch = IsRubyLanguage(language_) && !hasEnded && at_.place == Place::After &&
                          BeginsCase(at_.anchor) && !typed_.code.empty() && HasWord(" else when ", typed_.code[0]);
    const bool isElse =
        IsRubyLanguage(language_) && !typed_.code.empty() && HasWord(" else elsif ensure rescue ", typed_.code[0]);
    const Node* before = at_.Before();
    const bool isOfBefore = before &&
                            (HasWord(" begin elsif if rescue unless ", before->rec.name) || IsValueOfIf(before)) &&
                            !(lastStatement.lines == "end" && IsBehindLast(at_));
    // ";" has ended the statement, below which nothing can stand.
    const bool isStatement = IsLeafNode(at_.anchor) || (!typed_.code.empty() && Contains(";{}", typed_.code.back()));
    const bool isBelowEnded = (IsPerlLanguage | kHasBraces)(language_) && at_.place == Place::LastChild &&
                              at_.anchor == lastStatement.last && IsBehindLast(at_) && isStatement &&
                              lastStatement.lines.ends_with(';');
    if (isBranch) {
      at_.place = Place::LastChild;
    } else if (at_.place == Place::LastChild && at_.anchor->Parent() && GoesOnWithBlock(at_.anchor, line_.typed)) {
      at_.place = Place::After;
    } else if (isElse && IsValueOfIf(at_.Parent()) && !isOfBefore) {
      at_ = {Place::After, at_.Parent()};
    } else if (isBelowEnded) {
      at_.place = Place::After;
    } else if (isBehind && !endsBlock) {
      at_.place = Place::After;
    } else if (at_.place == Place::After && !endsBlock) {
      at_.anchor = BlockBefore(at_.anchor, line_.typed, hasEnded);
    }
    EnteredLine entered = endsBlock ? End() : keepsIt_ ? Keep() : EnterWhole();
    if (!entered.node) entered = Keep();
    entered.opensBlock = (!endsBlock || IsRubyLanguage(language_)) && OpensBlock(typed_.code, language_);
    Remember(first_ ? first_ : entered.node, entered.last, line_.typed);
    lastStatement.isEnd = endsBlock && !first_;
    return entered;
  }

 private:
  // Lines that were kept end with the next one that could end them. When they have ended before, a node says so.
  void NameEnd() {
    constexpr std::string_view kEnds = " } ) ] else elsif end ensure rescue when ";
    if (!lastStatement.isEnd || !IsBehindLast(at_) || at_.place != Place::After || !HoldsSourceLines(at_.anchor) ||
        typed_.code.empty() || !HasWord(kEnds, typed_.code[0])) {
      return;
    }
    Node* const end = KeepVerbatim(at_, lastStatement.lines);
    at_.anchor = end;
    Remember(end, end, lastStatement.lines);
  }

  EnteredLine EnterPageLine() {
    const std::string& line = line_.typed;
    // Lines of PHP stand one behind the other, since no node knows the end of what they open.
    if (at_.place == Place::LastChild && HoldsSourceLines(at_.anchor) && IsWithinPhp(at_)) at_.place = Place::After;
    const std::vector<std::string> ended = ElementsEndedBy(line);
    // What the line before has ended holds no more.
    Node* const justEnded =
        lastStatement.first && Contains(lastStatement.lines, "</") ? lastStatement.last.Get() : nullptr;
    const auto isEnded = [&](const Node* node) { return node == justEnded; };
    if (justEnded && !ended.empty() && AncestorWhere(at_.Parent(), isEnded)) at_ = {Place::After, justEnded};
    if (line.starts_with('<') && !IsXmlLanguage(language_) && IsBehindLast(at_)) at_ = BehindEndedBy(line, at_);
    for (const std::string& name : ended) {
      Node* const opener = OpenerOf(at_, name, justEnded, openElements);
      if (!opener) continue;
      if (IsEndTag(line) && !HoldsSourceLines(opener) && !IsTextBlockNode(opener)) {
        KeepStartTagsBetween(at_.Parent(), opener);
        TakeLinesBehind(opener, at_);
        std::erase(openElements, opener);
        Remember(opener, opener, line);
        return {opener, opener};
      }
      const LinePlace behind = BehindLinesOf(opener, at_);
      if (!HoldsSourceLines(opener) && !IsTextBlockNode(opener)) KeepStartTag(opener);
      at_ = behind;
    }
    EnteredLine entered = ended.empty() && line.starts_with('<') ? EnterWhole() : EnteredLine();
    if (!entered.node) entered = Keep();
    if (!line.starts_with('<') && HoldsSourceLines(entered.node)) {
      SetNodeTitle(entered.node, "_text ()");
      if (!Writes(entered.node, entered.node, entered.node, typed_, language_)) BecomeVerbatim(entered.node, line);
    }
    entered.opensBlock = BeginsElement(entered.node, line) || (line == "<?php" && IsPhpBlockNode(entered.node));
    Remember(first_ ? first_ : entered.node, entered.last, line);
    return entered;
  }

  // --- "if (a)" above "b();"

  static constexpr LanguageSet kHasBraces =
      IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage | LanguageSet::Of(kLSL);

  static bool HoldsStatement(const Node* head) {
    return FindChild(head, [](const Node* child) { return !IsArgumentLeafNode(child) && !IsCommentLikeNode(child); });
  }

  // The head before this place, when the line is the one statement that belongs to it.
  Node* AwaitingHead() const {
    Node* const last = lastStatement.last;
    if (!kHasBraces(language_) || !IsBehindLast(at_) || IsLeafNode(last) || HoldsSourceLines(last) ||
        HoldsStatement(last) || line_.typed.starts_with('{') || line_.typed.starts_with('}')) {
      return nullptr;
    }
    return AwaitsStatement(TokensOf(lastStatement.lines, language_).code) ? last : nullptr;
  }

  // Behind that statement goes on what stands around its head, but "else" goes on with the nearest "if".
  void LeaveSingleStatements() {
    constexpr KeywordSet kBranches{kwIf, kwElseIf};
    if (!kHasBraces(language_) || at_.place != Place::After || !IsBehindLast(at_)) return;
    const bool isElse = !typed_.code.empty() && HasWord(" else elseif ", typed_.code[0]);
    while (IsSingleHead(at_.Parent()) && HoldsStatement(at_.Parent())) {
      if (isElse && kBranches(ClassifyKeyword(at_.anchor->rec.name, language_))) return;
      at_.anchor = at_.Parent();
    }
  }

  // "do" above "a();" above "while (b);"
  Node* LoopEndedByTest() const {
    Node* const loop = at_.place == Place::After ? at_.anchor : nullptr;
    const bool isTest = typed_.code.size() > 1 && typed_.code.front() == "while" && typed_.code.back() == ";";
    const bool isOpen = isTest && loop && loop->rec.name == "do" && IsSingleHead(loop) && loop->text.empty();
    return isOpen && loop != lastStatement.last && HoldsStatement(loop) ? loop : nullptr;
  }

  bool BeginsElement(Node* element, std::string_view line) const {
    if (!IsMarkupLanguage(language_) || !IsStartTag(line) || HoldsSourceLines(element)) return false;
    std::erase(openElements, nullptr);
    openElements.push_back(element);
    return true;
  }

  // also "x = case y"
  static bool BeginsCase(const Node* node) {
    return node->rec.name == "case" || (IsLeafNode(node) && TrimLeft(GetNodeHeadText(node)).starts_with("case "));
  }

  // "x = if a", whose "else" stands beside it
  bool IsValueOfIf(const Node* node) const {
    if (!node || !(IsLeafNode(node) || HoldsSourceLines(node))) return false;
    const std::vector<std::string> code = TokensOf(GetNodeHeadText(node) + " " + GetNodeBodyText(node), language_).code;
    const auto isIn = [&](std::string_view word) { return std::ranges::find(code, word) != code.end(); };
    return (isIn("begin") || isIn("if") || isIn("unless")) && !isIn("do") && !isIn("end") && !isIn("case");
  }

  // The line belongs to the statement before it. Both become what they say together, or stand as they were typed.
  std::optional<EnteredLine> GoOn(bool isUnfinished) {
    Node *const first = lastStatement.first, *const last = lastStatement.last;
    const bool isBehind = IsBehindLast(at_) && !HasLines(last) && !lastStatement.isEnd;
    const bool isElse = isBehind && (lastStatement.lines == "else" || lastStatement.lines == "} else");
    // "using (a)" above "using (b) {", and "final" above what it is said of
    const bool isHeadAlone =
        isBehind && (IsModifier(lastStatement.lines, language_) ||
                     (HoldsDeclarations(OwnerOfLines(at_.Parent())) &&
                      IsTypeOfRoutine(lastStatement.lines, typed_.code, language_)) ||
                     (lastStatement.lines.starts_with("using (") && line_.typed.starts_with("using (")));
    const bool goesOnWithElse =
        isElse && line_.typed.starts_with("if") && !(IsPythonLanguage | IsRubyLanguage)(language_);
    const bool opensBlock =
        !typed_.code.empty() && typed_.code[0] == "{" && isBehind && !IsRubyLanguage(language_) && AwaitsBlock();
    if (!isUnfinished && !opensBlock && !goesOnWithElse && !isHeadAlone &&
        !(isBehind && BeginsWithin(typed_.code, language_)))
      return std::nullopt;
    if (!isBehind) return Keep();
    if (opensBlock && typed_.code.size() == 1 && typed_.comment.empty() && !IsLeafNode(last) &&
        !HoldsSourceLines(last)) {
      const SourceTokens head = TokensOf(lastStatement.lines + " {", language_);
      if (Writes(first, last, last, head, language_)) {
        Remember(first, last, lastStatement.lines + " {");
        return EnteredLine{last, last, true};
      }
    }
    // The node that is selected stays, whatever it says in the end.
    const std::string lines = lastStatement.lines + "\n" + line_.typed;
    std::vector<Node*> others;
    for (Node* node = first; node != last; node = node->NextSibling()) others.push_back(node);
    for (Node* child = last->FirstChild(); child; child = child->NextSibling()) others.push_back(child);
    EraseNodes(others);
    BecomeVerbatim(last, IndentLines(lines, language_));
    const SourceTokens tokens = TokensOf(lines, language_);
    if (tokens.code.empty() && !tokens.isOpen && lines.starts_with("/*") && !lines.starts_with("/**"))
      return KeepNote(last, lines);
    const std::string joined = ReplaceAll(lines, "\n", " ");
    constexpr size_t kLongest = 2000;
    // "} else if (a &&" above "b) {" ends the block before it.
    Node* const ended = last->PrevSibling();
    const bool endsBlock = lines.starts_with('}') && ended && ended->HasChildren() && !HoldsSourceLines(ended) &&
                           !GoesOn(tokens, language_);
    const bool isWhole = !GoesOn(tokens, language_) && joined.size() < kLongest &&
                         (endsBlock || !Contains("})]", lines.substr(0, 1))) && TokensOf(joined, language_) == tokens;
    if (isWhole) {
      const ConvertedLine whole = ReadSourceLine({Place::Before, last}, joined);
      LineEntry entry({Place::Before, last}, whole);
      EnteredLine entered = entry.EnterWhole();
      if (entered.node) {
        const bool isFirst = entry.first_ == entered.node, isLast = entered.last == entered.node;
        Become(last, entered.node);
        entered.node = last;
        if (isLast) entered.last = last;
        entered.opensBlock = OpensBlock(tokens.code, language_) || BeginsElement(entered.node, joined);
        Remember(isFirst ? last : entry.first_, entered.last, lines);
        return entered;
      }
    }
    if (endsBlock) MakeVerbatim(ended);
    Remember(last, last, lines);
    return EnteredLine{last, last, OpensBlock(tokens.code, language_)};
  }

  // "GO" ends the statement before it, which needs no ";" then.
  void KeepWithoutSemicolon() const {
    Node* const last = lastStatement.last;
    const std::string lines = lastStatement.lines;
    if (!IsBehindLast(at_) || lines.ends_with(';') || HoldsSourceLines(last) || last->HasChildren()) return;
    if (!TokensOf(lines, language_).code.empty()) BecomeVerbatim(last, lines);
  }

  // A comment over several lines is a node as any other.
  EnteredLine KeepNote(Node* node, const std::string& lines) const {
    std::vector<std::string> text;
    for (const std::string& each : Lines(lines)) {
      std::string_view line = Trim(each);
      for (const std::string_view begin : {"/*", "<!--"}) {
        if (line.starts_with(begin)) line.remove_prefix(begin.size());
      }
      for (const std::string_view end : {"*/", "-->"}) {
        if (line.ends_with(end)) line.remove_suffix(end.size());
      }
      line = Trim(line);
      if (line.starts_with('*')) line = Trim(line.substr(1));
      if (!line.empty() || !text.empty()) text.emplace_back(line);
    }
    while (!text.empty() && text.back().empty()) text.pop_back();
    SetNodeText(node, {});
    SetNodeTitle(node, "_ ()");
    SetNodeText(node, std::string(kHeadBodySeparator) + EncodeLineBreaks(Join(text, "\n")));
    if (!Writes(node, node, node, TokensOf(lines, language_), language_)) BecomeVerbatim(node, lines);
    Remember(node, node, lines);
    return {node, node};
  }

  // A brace on a line of its own opens the block of the head before it.
  bool AwaitsBlock() const {
    const std::vector<std::string> code = TokensOf(lastStatement.lines, language_).code;
    return !code.empty() && !Contains(";{}:,", code.back());
  }
  static bool HasLines(const Node* node) {
    return FindChild(node, [](const Node* child) { return !IsLeafNode(child) && !IsClassNode(child); });
  }

  // Nothing when its nodes would write something else.
  EnteredLine EnterWhole() {
    if (GoesOn(typed_, language_) && !IsElement() && !OpensList()) return {};
    if (line_.typed.starts_with('}') && HoldsSourceLines(at_.Before())) return {};  // it ends that
    // "if (a) { b }" stands as it is, and ends without the brace that a branch would write
    constexpr std::string_view kBranches = " catch else elseif elsif finally ";
    constexpr LanguageSet kHasEnds = IsPythonLanguage | IsRubyLanguage | IsBasicLanguage;
    if (HoldsSourceLines(at_.Before()) && !typed_.code.empty() && HasWord(kBranches, typed_.code[0]) &&
        !kHasEnds(language_)) {
      return {};
    }
    if (EndsOtherDirective()) return {};
    if (language_ == kSQL && IsBatchCommand(line_.typed)) return {};
    const std::vector<std::string>& code = typed_.code;
    if (code.empty() && line_.typed.starts_with("/**")) return {};  // tools look for it
    if (IsPerlLanguage(language_) && code.size() > 2 && code[1] == ":" && code.back() == "{") return {};  // "LINE: for"
    if (IsCOrCppLanguage(language_) && code.size() > 2 && code.back() == ")" && scan::IsIdentifier(code[0]) &&
        code[0].size() > 1 && UpperCase(code[0]) == code[0] && code[1] == "(") {
      return {};  // "UNUSED(a)" has its ";" in the macro
    }
    if (IsPhpLanguage(language_) && code.size() > 1 && code.back() == ":" && !HasWord(" case default ", code[0])) {
      return {};  // "if ($a):"
    }
    const std::string open = OpenBrackets(code);
    if (std::ranges::count(open, '{') > 1) return {};  // a function in an object: two ends are to come
    before_ = at_.Before();
    const bool isOther = before_ && !OpensBlock(TokensOf(lastStatement.lines, language_).code, language_) &&
                         !EndsBlock(lastStatement.lines, language_);
    const std::string written = isOther ? LastWritten() : "";
    const EnteredLine entered = Convert();
    if (IsAsTyped(entered)) {
      if (!written.empty() && LastWritten() != written) KeepLast();
      return entered;
    }
    Erase(entered);
    Node* const plain = EnterPlainly();
    return {plain, plain, entered.opensBlock};
  }

  // A node can be what the next one takes: "Foo.new(a)" stands alone, and is a value before "x = y". What was entered
  // before this line has to say the same behind it.
  std::string LastWritten() const {
    Node *const first = lastStatement.first, *const last = lastStatement.last;
    if (!first || last != before_ || first->Parent() != last->Parent() || last->HasChildren() ||
        HoldsSourceLines(last)) {
      return {};
    }
    return GenerateInPlace(DocumentOf(first), first, last);
  }
  static void KeepLast() {
    std::vector<Node*> others;
    for (Node* node = lastStatement.first; node != lastStatement.last; node = node->NextSibling())
      others.push_back(node);
    for (Node* child = lastStatement.last->FirstChild(); child; child = child->NextSibling()) others.push_back(child);
    EraseNodes(others);
    BecomeVerbatim(lastStatement.last, lastStatement.lines);
  }

  // "#else" within an "if" that began behind the "#ifdef": blocks and directives overlap.
  bool EndsOtherDirective() {
    const auto isDirective = [](const Node* node) {
      return node && !HoldsSourceLines(node) && node->rec.name.starts_with("#if");
    };
    constexpr std::string_view kBranches[] = {"#else", "#elif", "#endif"};
    const bool isBranch = std::ranges::any_of(kBranches, [&](auto word) { return line_.typed.starts_with(word); });
    const auto isBranchNode = [&](const Node* node) {
      return isDirective(node) || (node && node->rec.name.starts_with("#el"));
    };
    if (!isBranch || isBranchNode(at_.Parent()) || isBranchNode(at_.Before())) return false;
    Node* const opener = AncestorWhere(at_.Parent(), isDirective);
    if (opener) MakeVerbatim(opener);
    return opener;
  }

  // "RED," in an enumeration, "a: 1," in an object: the comma is that of the list.
  bool IsElement() const {
    const Node* owner = at_.Parent();
    return HoldsList(owner) || owner->text.starts_with("enum") || owner->text.starts_with("typedef enum");
  }

  // "const o = {" has its elements below it.
  bool OpensList() const {
    const std::vector<std::string>& code = typed_.code;
    return IsJavaScriptLanguage(language_) && code.size() > 2 && OpenBrackets(code).size() == 1 &&
           Contains("{[", code.back()) && code[code.size() - 2] == "=";
  }

  // One node that holds the statement word by word.
  Node* EnterPlainly() {
    if (IsMarkupLanguage(language_)) return nullptr;
    std::string statement = line_.statement;
    if (TokensOf(statement, language_).code != typed_.code) {  // there was more on the line: "when 1 then"
      if (!IsRubyLanguage(language_)) return nullptr;
      statement = line_.typed.substr(0, FindFirstComment(line_.typed, language_));
    }
    return first_ = CreatePlainNode(at_, PlainNodes(statement, language_), typed_, language_);
  }

  EnteredLine Convert() {
    before_ = at_.Before();
    const EnteredLine entered = EnterLine(at_, line_);
    first_ = First();
    // What helps to write a constructor or a method is not for one that is there.
    constexpr int kStatic = 4;
    if (IsPerlLanguage(language_) && !typed_.code.empty() && typed_.code[0] == "sub" && IsFuncNode(entered.node) &&
        (IsConstructorNode(entered.node) || IsClassNode(entered.node->Parent()))) {
      AddNodeSign(entered.node, kStatic);
    }
    return entered;
  }

  Node* First() const { return before_ ? before_->NextSibling() : at_.Parent()->FirstChild(); }

  bool IsAsTyped(const EnteredLine& entered) {
    SourceTokens typed = typed_;
    if (IsElement() && !typed.code.empty() && typed.code.back() == ",") typed.code.pop_back();
    if (HoldsFunctionValue(before_) && line_.typed.starts_with('}')) {  // "}).catch(e => {" ends it first
      const auto isEnd = [](const std::string& token) { return token == "}" || token == ")"; };
      const auto begin = std::ranges::find_if_not(typed.code, isEnd);
      if (begin != typed.code.end() && *begin == ".") {
        const SourceTokens end{.code = {typed.code.begin(), begin}, .comment = {}};
        if (!EndsAsTyped(before_, end, language_)) return false;
        typed.code.erase(typed.code.begin(), begin);
      }
    }
    if (entered.last == before_) return false;
    if (Writes(First(), entered.last, entered.node, typed, language_)) return true;
    if (!IsMarkupLanguage(language_) || !line_.typed.ends_with("/>") || !IsFuncNode(entered.node)) return false;
    SetNodeName(entered.node, entered.node->rec.name + "/");  // "<note/>"
    return Writes(First(), entered.last, entered.node, typed, language_);
  }

  void Erase(const EnteredLine& entered) {
    std::vector<Node*> nodes;
    for (Node* node = First(); node; node = node == entered.last ? nullptr : node->NextSibling()) nodes.push_back(node);
    if (entered.last != before_) EraseNodes(nodes);
    first_ = nullptr;
  }

  EnteredLine Keep() {
    const std::string& lines = line_.typed;
    // "} else {" ends a block that stands before it, and has no other end then.
    if (Node* block = at_.Before(); lines.starts_with('}') && at_.place == Place::After && block->HasChildren() &&
                                    !HoldsSourceLines(block) && !GoesOn(TokensOf(lines, language_), language_)) {
      at_.anchor = MakeVerbatim(block);
    }
    return KeepAlone();
  }
  EnteredLine KeepAlone() {
    Node* const node = KeepVerbatim(at_, line_.typed);
    first_ = node;
    return {node, node, OpensVerbatim(node, language_)};
  }

  // "setTimeout(() => {}, 10)": the end was typed before.
  static bool HasEndedFunction(const Node* node) {
    const std::string head = GetNodeHeadText(node);
    return HoldsFunctionValue(node) && !(head.empty() ? node->rec.name : head).ends_with('{');
  }

  // "} // while": the remark has a node of its own.
  EnteredLine NoteBehind(Node* block) {
    // "{" and "}" make a body, also without a line between them.
    if (!HoldsSourceLines(block) && !IsLeafNode(block) && !HasLines(block) && HasWord(" end } ", typed_.code.front()) &&
        WritesNoBody(block, language_)) {
      CreateNode(Place::LastChild, block, "_ ()");
    }
    if (typed_.comment.empty()) return {block, block};
    first_ = CreateNode(Place::After, block, "_ ()", std::string(kHeadBodySeparator) + typed_.comment);
    return {first_, first_};
  }

  // "$a <=> $b" before "}" does without its ";", and so do the lines of many a script.
  void KeepLastValue() const {
    Node *const first = lastStatement.first, *const last = lastStatement.last;
    const std::vector<std::string> code = TokensOf(lastStatement.lines, language_).code;
    constexpr std::string_view kHeads = " } catch do else finally for foreach if switch try while with ";
    if (code.empty() || Contains(";{,:", code.back()) || HasWord(kHeads, code[0]) || lastStatement.isEnd ||
        HoldsSourceLines(last) || HasLines(last) || (IsJavaScriptLanguage(language_) && HoldsList(last->Parent()))) {
      return;
    }
    // "class A {}" has none, "$h{a}" gets one.
    const auto written = [&] { return TokensOf(GenerateInPlace(DocumentOf(first), first, last), language_).code; };
    const bool isValue = code.back() != "}" || (IsPerlLanguage(language_) && code[0] != "sub");
    if (isValue || written().back() == ";") KeepLast();
  }

  // Nothing is open around this place. Whoever selects a block may end it there; what ends nothing stays.
  EnteredLine EndSelected() {
    Node* const before = at_.Before();
    const bool hasEnded = IsBehindLast(at_) && EndsBlock(lastStatement.lines, language_);
    const bool isBlock = before && !hasEnded && !HoldsSourceLines(before) && !IsLeafNode(before);
    return isBlock && EndsAsTyped(before, typed_, language_) ? NoteBehind(before) : KeepAlone();
  }

  EnteredLine End() {
    Node* block = at_.Parent();
    while (block->Parent() && (HasEnded(block, language_) || HasEndedFunction(block))) block = block->Parent();
    // "when" ends with its "case", and "rescue" with its method.
    while (IsRubyLanguage(language_) && block->Parent() && EndOf(block, language_).empty()) block = block->Parent();
    Node* ended = block;
    if (line_.typed.starts_with("</")) {
      ended = EndBlock(block, line_.typed);
      return {ended, ended};
    }
    if (HoldsFunctionValue(block) && GoesOnBehind(block, typed_, language_)) {
      ended = MakeVerbatim(block);  // "f(x => {", "}, a);" and whatever else stands between them
    } else if (!HoldsSourceLines(block)) {
      const bool isBracket = block->Parent() && HasWord(" ) ] ", typed_.code[0]);
      if (isBracket && !Contains(Join(EndOf(block, language_), " "), typed_.code[0])) return KeepAlone();
      const std::string title = block->title, text = block->text;
      ended = EndBlock(block, line_.typed);
      if (!ended) return EndSelected();
      if (EndsAsTyped(ended, typed_, language_)) return NoteBehind(ended);
      if (ended == block) {  // "}, a, b);": no node ends so
        SetNodeTitle(block, title);
        SetNodeText(block, text);
      } else if (Node* const type = ended->PrevSibling(); !ended->HasChildren() && IsClassNode(type)) {
        EraseNode(ended);  // "} q;" names what no node declares together with its type
        ended = type;
      }
      ended = MakeVerbatim(ended);
    } else if (EndsAsTyped(block, typed_, language_)) {
      return NoteBehind(block);
    }
    at_ = {Place::After, LastEndOf(ended)};
    return Keep();
  }

  LinePlace at_;
  const ConvertedLine& line_;
  const int language_;
  const SourceTokens typed_;
  const bool keepsIt_;
  Node *before_ = nullptr, *first_ = nullptr;
};

}  // namespace

void NoteTypedLine(const EnteredLine& entered, std::string_view typed) {
  if (!Contains(typed, " // ")) Remember(entered.node, entered.last, std::string(typed));
}

bool GoesOnWithStatement(LinePlace at, std::string_view line, int language) {
  if (TrimLeft(line).starts_with("%%")) return false;  // a note
  if (IsMarkupLanguage(language) && (HoldsSourceLines(at.Parent()) || IsWithinPhp(at))) return true;
  const Node* const parent = at.Parent();
  if (IsMarkupLanguage(language) && IsBehindLast(at) && parent &&
      HasWord(" pre textarea ", LowerCase(parent->rec.name)))
    return true;  // a line of its text
  // A word of a text that is typed over several lines, where it names no element.
  const bool isText = IsBehindLast(at) && (IsTextBlockNode(lastStatement.last) || HoldsSourceLines(lastStatement.last));
  if (language == kHTML && isText && !Contains(line, " ") && !IsHtmlTagName(line)) return true;
  at = BehindEnd(at, language);
  return IsWithinStatement(at, line, language) ||
         (IsBehindLast(at) && BeginsWithin(TokensOf(line, language).code, language));
}

// "color: red; }" is two lines.
static std::string_view BeforeEnd(LinePlace at, std::string_view line) {
  const int language = LanguageOfLine(OwnerOfLines(at.Parent()), GetNodeLanguage(at.anchor, at.IsBelow()));
  if (!IsStyleSheetLanguage(language) || !line.ends_with('}') || line.size() < 2) return {};
  const std::vector<std::string> code = TokensOf(line, language).code;
  const bool isMore = std::ranges::count(code, "}") > std::ranges::count(code, "{");
  return isMore ? TrimRight(line.substr(0, line.size() - 1)) : std::string_view();
}

EnteredLine EnterLineAlone(LinePlace at, const ConvertedLine& line, bool keepsIt) {
  if (const std::string_view first = BeforeEnd(at, line.typed); !first.empty()) {
    return EnterLineAlone(EnterLineAlone(at, first).Next(), "}");
  }
  const KeptElsewhere kept;  // what the line says is kept, whichever nodes say it
  return LineEntry(at, line, keepsIt).Run();
}

std::optional<ConvertedLine> ReadPlainLine(LinePlace at, std::string_view line) {
  // In a text that goes on from the line before, each blank says something, and so does an empty line.
  const int language = GetNodeLanguage(at.anchor, at.IsBelow());
  if (IsBehindLast(at) && HasSource(language) && TokensOf(lastStatement.lines, language).isOpen) {
    return ConvertedLine{.typed = std::string(line), .text = std::string(line), .state = {}};
  }
  const std::string typed(Trim(line));
  return typed.empty() ? std::nullopt : std::optional(ReadSourceLine(at, typed));
}

LinePlace BehindSingleStatements(LinePlace at) {
  while (at.place == Place::After && IsSingleHead(at.Parent())) at.anchor = at.Parent();
  return at;
}
