#include "entry/source_line_entry.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "base/languages.h"
#include "base/line_marks.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/as_typed.h"
#include "entry/block_ends.h"
#include "entry/conversion/scan.h"
#include "entry/element_lines.h"
#include "entry/enter_item.h"
#include "entry/last_line.h"
#include "entry/line_levels.h"
#include "entry/markup_lines.h"
#include "entry/source_lines.h"
#include "entry/statement_rows.h"
#include "entry/typed_place.h"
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

// Of pages, whose start tag was typed and whose end tag was not.
static std::vector<NodeRef> openElements;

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

// A text or comment of the line before is open.
bool IsWithinText(LinePlace at, int language) {
  return IsPhpLanguage(language) && IsBehindLast(at) && TokensOf(Last().lines, language).isOpen;
}

class LineEntry {
 public:
  LineEntry(LinePlace at, const ConvertedLine& line, bool keepsIt = false)
      : at_(BehindEnd(at, GetNodeLanguage(at.anchor, at.IsBelow()))),
        line_(line),
        language_(LanguageOfLine(at)),
        typed_(TokensOf(line.typed, language_)),
        keepsIt_(keepsIt) {}

  EnteredLine Run() {
    // What a note of a text holds is written in no language.
    if (!HasSource(language_) || IsTextLanguage(DocumentOf(at_.anchor).language)) return Convert();
    NameEnd();
    const bool isLastInBlock = IsPerlLanguage(language_) && line_.typed.starts_with('}');
    const bool isNext = IsJavaScriptLanguage(language_) && !line_.typed.starts_with('{');
    const bool endsStatement = (isLastInBlock || isNext) && IsBehindLast(at_) && Last().last == at_.Before();
    // Who writes one line of JavaScript without its ";" does so with the next.
    const bool hasNoSign = endsStatement && KeepLastValue() && isNext;
    if (Node* const block = line_.typed == "?>" && !IsWithinText(at_, language_)
                                ? AncestorWhere(at_.Parent(), IsPhpBlockNode)
                                : nullptr) {
      EndPhp(block);
      Remember(block, block, line_.typed);
      return {block, block};
    }
    // Lines of PHP stand one behind the other in a page, since no node knows the end of what they open.
    const bool isBelowLines = at_.place == Place::LastChild && HoldsSourceLines(at_.anchor);
    if (IsMarkupLanguage(language_) && isBelowLines && IsWithinPhp(at_)) at_.place = Place::After;
    const bool isUnfinished = IsWithinStatement(at_, line_.typed, language_);
    if (std::optional<EnteredLine> whole = GoOn(isUnfinished)) return *whole;
    if (IsMarkupLanguage(language_)) return EnterPageLine();
    if (language_ == kSQL && (typed_.code.empty() || EqualsNoCase(line_.typed, "go"))) KeepWithoutSemicolon();
    at_ = AmongSingleStatements(at_, line_.typed, typed_, language_);
    if (Node* const loop = LoopEndedByTest(at_, typed_)) {
      EndBlock(loop, "} " + line_.typed);
      Remember(loop, loop, line_.typed);
      return {loop, loop};
    }
    // "} else {" typed at the block that it ends stands behind it.
    const bool endsNamed = line_.typed.starts_with('}') && line_.typed.ends_with(';');  // "} first, *second;"
    const bool endsBlock = endsNamed || EndsBlock(line_.typed, language_);
    at_ = AmongBlocks(at_, line_.typed, typed_, language_, endsBlock);
    before_ = at_.Before();
    const bool isBehindOther = !endsBlock && before_ && !IsElement() &&
                               !OpensBlock(TokensOf(Last().lines, language_).code, language_) &&
                               !EndsBlock(Last().lines, language_);
    if (isBehindOther) lastWritten_ = LastWritten();
    EnteredLine entered = endsBlock ? End() : keepsIt_ ? Keep() : EnterWhole();
    if (!entered.node) entered = Keep();
    KeepLastIfOther();
    entered.opensBlock = (!endsBlock || IsRubyLanguage(language_)) && OpensBlock(typed_.code, language_);
    Remember(first_ ? first_ : entered.node, entered.last, line_.typed);
    Last().isEnd = endsBlock && !first_;
    if (hasNoSign && !endsBlock && entered.node == entered.last) KeepLastValue();
    return entered;
  }

 private:
  // Lines that were kept end with the next one that could end them. When they have ended before, a node says so.
  void NameEnd() {
    constexpr std::string_view kEnds = " } ) ] else elsif end ensure rescue when ";
    if (!Last().isEnd || !IsBehindLast(at_) || at_.place != Place::After || !HoldsSourceLines(at_.anchor) ||
        typed_.code.empty() || !HasWord(kEnds, typed_.code[0])) {
      return;
    }
    Node* const end = KeepVerbatim(at_, Last().lines);
    at_.anchor = end;
    Remember(end, end, Last().lines);
  }

  // Blocks that go on behind "?>" have no nodes: all of the code stays as it was typed.
  void EndPhp(Node* block) {
    const std::string typed = std::string(TrimRight(WrittenBefore(block, at_))) + "\n?>";
    if (OpensPhp(block)) {
      SetNodeText(block, {});
      SetNodeTitle(block, "?php ()");
    }
    if (TokensOf(WrittenBy(block, block), kPHP) == TokensOf(typed, kPHP)) return;
    while (block->HasChildren()) EraseNode(block->FirstChild());
    BecomeVerbatim(block, typed);
  }

  EnteredLine EnterPageLine() {
    const std::string& line = line_.typed;
    if (line == "<?php") {
      Node* const block = KeepVerbatim(at_, line);
      Remember(block, block, line);
      return {block, block, OpensPhp(block)};
    }
    const std::vector<std::string> ended = ElementsEndedBy(line);
    // What the line before has ended holds no more.
    Node* const justEnded = Last().first && Contains(Last().lines, "</") ? Last().last.Get() : nullptr;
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
    const bool isNode = line.starts_with('<') || IsInAttListNode(at_.Parent());  // no text stands among attributes
    EnteredLine entered = ended.empty() && isNode ? EnterWhole() : EnteredLine();
    if (!entered.node) entered = Keep();
    if (!line.starts_with('<') && HoldsSourceLines(entered.node)) {
      SetNodeTitle(entered.node, "_text ()");
      if (!Writes(entered.node, entered.node, entered.node, typed_, language_)) BecomeVerbatim(entered.node, line);
    }
    entered.opensBlock = BeginsElement(entered.node, line);
    Remember(first_ ? first_ : entered.node, entered.last, line);
    return entered;
  }

  bool BeginsElement(Node* element, std::string_view line) const {
    if (!IsMarkupLanguage(language_) || !IsStartTag(line) || HoldsSourceLines(element)) return false;
    std::erase(openElements, nullptr);
    openElements.push_back(element);
    return true;
  }

  // The line belongs to the statement before it. Both become what they say together, or stand as they were typed.
  std::optional<EnteredLine> GoOn(bool isUnfinished) {
    Node *const first = Last().first, *const last = Last().last;
    const bool isBehind = IsBehindLast(at_) && !HasLines(last) && !Last().isEnd;
    const bool opensBlock = !typed_.code.empty() && typed_.code[0] == "{" && isBehind && AwaitsBlock();
    const bool goesOn = isBehind && GoesOnWithLast(at_, line_.typed, typed_, language_);
    if (!isUnfinished && !opensBlock && !goesOn) return std::nullopt;
    if (!isBehind) return Keep();
    if (opensBlock && typed_.code.size() == 1 && typed_.comment.empty() && !IsLeafNode(last) &&
        !HoldsSourceLines(last)) {
      const SourceTokens head = TokensOf(Last().lines + " {", language_);
      if (Writes(first, last, last, head, language_)) {
        Remember(first, last, Last().lines + " {");
        return EnteredLine{last, last, true};
      }
    }
    // The node that is selected stays, whatever it says in the end.
    const std::string lines = Last().lines + "\n" + line_.typed;
    std::vector<Node*> others;
    for (Node* node = first; node != last; node = node->NextSibling()) others.push_back(node);
    for (Node* child = last->FirstChild(); child; child = child->NextSibling()) others.push_back(child);
    EraseNodes(others);
    BecomeVerbatim(last, IndentLines(lines, language_));
    const SourceTokens tokens = TokensOf(lines, language_);
    const bool isNote = lines.starts_with("/*") && !IsRemarkForTools(lines);
    const bool isOfScript = isNote && IsMarkupLanguage(language_);  // whose remarks a page writes in its own way
    if (tokens.code.empty() && !tokens.isOpen && isNote && !isOfScript) return KeepNote(last, lines);
    const std::string joined = ReplaceAll(lines, "\n", " ");
    constexpr size_t kLongest = 2000;
    // "} else if (a &&" above "b) {" ends the block before it.
    Node* const ended = last->PrevSibling();
    const bool endsBlock = lines.starts_with('}') && ended && ended->HasChildren() && !HoldsSourceLines(ended) &&
                           !GoesOn(tokens, language_);
    const bool isWhole = !isOfScript && !GoesOn(tokens, language_) && joined.size() < kLongest &&
                         (endsBlock || !Contains("})]", lines.substr(0, 1))) && TokensOf(joined, language_) == tokens;
    if (isWhole) {
      const ConvertedLine whole = *ReadPlainLine({Place::Before, last}, joined);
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

  // "GO" ends the statement before it, which needs no ";" then, and a remark may stand within one: "BEGIN -- first".
  void KeepWithoutSemicolon() const {
    Node* const last = Last().last;
    const std::string lines = Last().lines;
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
      line = WithoutCommentStar(Trim(line));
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
    if ((IsRubyLanguage | IsMarkupLanguage)(language_)) return false;  // "{{ title }}" of a template
    const std::vector<std::string> code = TokensOf(Last().lines, language_).code;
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
    if (code.empty() && IsRemarkForTools(line_.typed)) return {};
    if (IsPerlLanguage(language_) && code.size() > 2 && code[1] == ":" && code.back() == "{") return {};  // "LINE: for"
    if (IsMacro() || EndsWithLineMark()) return {};
    if (IsPhpLanguage(language_) && code.size() > 1 && code.back() == ":" && !HasWord(" case default ", code[0])) {
      return {};  // "if ($a):"
    }
    const std::string open = OpenBrackets(code);
    if (std::ranges::count(open, '{') > 1) return {};  // a function in an object: two ends are to come
    const EnteredLine entered = Convert();
    const bool isAsTyped = IsAsTyped(entered);
    if (KeepLastIfOther() ? IsAsTyped(entered) : isAsTyped) return entered;
    Erase(entered);
    Node* const plain = EnterPlainly();
    return {plain, plain, entered.opensBlock};
  }

  // "// ends with CRLF": at the end of a node's text the word would be a line break.
  bool EndsWithLineMark() const {
    std::string_view text = line_.typed;
    if (text.ends_with("*/")) text.remove_suffix(2);
    return TrimRight(text) != text && KeepLineMarkWords(TrimRight(text)) == text;
  }

  // "Q_OBJECT", "UNUSED(a)" and "Trace((a, b))" have their ";" in the macro.
  bool IsMacro() const {
    const std::vector<std::string>& code = typed_.code;
    if (!IsCOrCppLanguage(language_) || code.empty() || !scan::IsIdentifier(code[0])) return false;
    const bool isNamedSo = code[0].size() > 1 && scan::IsMacroName(code[0]);
    if (code.size() == 1) return isNamedSo && !IsElement();
    if (code.size() < 3 || code.back() != ")" || code[1] != "(" || IsKeyword(code[0], language_)) return false;
    return isNamedSo || (code[2] == "(" && code.end()[-2] == ")");
  }

  // A node can be what the next one takes: "Foo.new(a)" stands alone, and is a value before "x = y". What was entered
  // before this line has to say the same behind it.
  std::string LastWritten() const {
    Node *const first = Last().first, *const last = Last().last;
    if (!first || last != before_ || first->Parent() != last->Parent() || last->HasChildren() ||
        HoldsSourceLines(last)) {
      return {};
    }
    return GenerateInPlace(DocumentOf(first), first, last);
  }
  bool KeepLastIfOther() const {
    if (lastWritten_.empty() || HoldsSourceLines(Last().last) || LastWritten() == lastWritten_) return false;
    KeepLast();
    return true;
  }
  static void KeepLast() {
    std::vector<Node*> others;
    for (Node* node = Last().first; node != Last().last; node = node->NextSibling()) others.push_back(node);
    for (Node* child = Last().last->FirstChild(); child; child = child->NextSibling()) others.push_back(child);
    EraseNodes(others);
    BecomeVerbatim(Last().last, Last().lines);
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
    return first_ = CreateStatementRow(at_, statement, typed_, language_);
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
    const std::string_view ends = IsJavaLanguage(language_) ? " , ; " : " , ";  // "HIGH;" is followed by members
    if (IsElement() && !typed.code.empty() && HasWord(ends, typed.code.back())) typed.code.pop_back();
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
    const bool mayEnd = lines.starts_with('}') && !IsMarkupLanguage(language_);
    if (Node* block = at_.Before(); mayEnd && at_.place == Place::After && block->HasChildren() &&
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

  // It stands in a node of its own.
  std::string WithoutComment() const {
    const bool isSplit = HoldsFunctionValue(at_.Parent()) && !typed_.comment.empty();
    return isSplit ? std::string(TrimRight(line_.typed.substr(0, FindFirstComment(line_.typed, language_))))
                   : line_.typed;
  }

  // "} // while": the remark has a node of its own.
  EnteredLine NoteBehind(Node* block) { return NoteBehind(block, block); }
  EnteredLine NoteBehind(Node* block, Node* end) {
    // "{" and "}" make a body, also without a line between them.
    if (!HoldsSourceLines(block) && !IsLeafNode(block) && !HasLines(block) && HasWord(" end } ", typed_.code.front()) &&
        WritesNoBody(block, language_)) {
      CreateNode(Place::LastChild, block, "_ ()");
    }
    if (typed_.comment.empty()) return {end, end};
    first_ = CreateNode(Place::After, end, "_ ()", std::string(kHeadBodySeparator) + typed_.comment);
    return {first_, first_};
  }

  // "$a <=> $b" before "}" does without its ";", and so do the lines of many a script.
  bool KeepLastValue() const {
    Node *const first = Last().first, *const last = Last().last;
    const std::vector<std::string> code = TokensOf(Last().lines, language_).code;
    constexpr std::string_view kHeads = " } catch do else finally for foreach if switch try while with ";
    if (code.empty() || Contains(";{,:", code.back()) || HasWord(kHeads, code[0]) || Last().isEnd ||
        HoldsSourceLines(last) || HasLines(last) || (IsJavaScriptLanguage(language_) && HoldsList(last->Parent()))) {
      return false;
    }
    // "class A {}" has none, "$h{a}" gets one.
    const auto written = [&] { return TokensOf(GenerateInPlace(DocumentOf(first), first, last), language_).code; };
    const bool isValue = code.back() != "}" || (IsPerlLanguage(language_) && code[0] != "sub");
    if (!isValue && written().back() != ";") return false;
    KeepLast();
    return true;
  }

  // Nothing is open around this place. Whoever selects a block may end it there; what ends nothing stays.
  EnteredLine EndSelected() {
    Node* const before = at_.Before();
    const bool hasEnded = IsBehindLast(at_) && EndsBlock(Last().lines, language_);
    const bool isBlock = before && !hasEnded && !HoldsSourceLines(before) && !IsLeafNode(before);
    return isBlock && EndsAsTyped(before, typed_, language_) ? NoteBehind(before) : KeepAlone();
  }

  EnteredLine End() {
    Node* block = at_.Parent();
    // "end" typed below "g(1)" is none of the call's.
    const bool isCall = IsRubyLanguage(language_) && block == Last().last && !Last().isEnd && !HasLines(block) &&
                        !OpensBlock(TokensOf(Last().lines, language_).code, language_);
    if (isCall && block->Parent()) block = block->Parent();
    while (block->Parent() && (HasEnded(block, language_) || HasEndedFunction(block))) block = block->Parent();
    // "when" ends with its "case", and "rescue" with its method.
    while (IsRubyLanguage(language_) && block->Parent() && EndOf(block, language_).empty()) block = block->Parent();
    Node* ended = block;
    if (line_.typed.starts_with("</")) {
      ended = EndBlock(block, WithoutComment());
      return {ended, ended};
    }
    if (HoldsFunctionValue(block) && GoesOnBehind(block, typed_, language_)) {
      ended = MakeVerbatim(block);  // "f(x => {", "}, a);" and whatever else stands between them
    } else if (!HoldsSourceLines(block)) {
      const bool isBracket = block->Parent() && HasWord(" ) ] ", typed_.code[0]);
      if (isBracket && !Contains(Join(EndOf(block, language_), " "), typed_.code[0])) return KeepAlone();
      const std::string title = block->title, text = block->text;
      ended = EndBlock(block, WithoutComment());
      if (!ended) return EndSelected();
      // "} q;" has a node of its own behind that of the type.
      Node* const type =
          ended != block && !ended->HasChildren() && IsClassNode(ended->PrevSibling()) ? ended->PrevSibling() : nullptr;
      if (EndsAsTyped(type ? type : ended, typed_, language_)) return NoteBehind(type ? type : ended, ended);
      if (ended == block) {  // "}, a, b);": no node ends so
        SetNodeTitle(block, title);
        SetNodeText(block, text);
      } else if (type) {
        EraseNode(ended);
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
  std::string lastWritten_;  // by what was entered before this line
};

}  // namespace

bool GoesOnWithStatement(LinePlace at, std::string_view line, int language) {
  if (TrimLeft(line).starts_with("%%")) return false;  // a note
  if (IsMarkupLanguage(language) && (HoldsSourceLines(at.Parent()) || IsWithinPhp(at))) return true;
  const auto holdsText = [](const Node* node) { return node && HasWord(" pre textarea ", LowerCase(node->rec.name)); };
  const auto isOpenText = [&](const NodeRef& element) {
    return holdsText(element) && element->Parent() == at.Parent();
  };
  if (IsMarkupLanguage(language) && IsBehindLast(at) &&
      (holdsText(at.Parent()) || std::ranges::any_of(openElements, isOpenText))) {
    return true;  // a line of its text
  }
  // A word behind a tag or in a text that is typed over several lines, where it names no element.
  const bool isBehindTag = (IsPhpLanguage(language) || language == kHTML) && Last().lines.starts_with('<');
  const bool isInText = language == kHTML && (IsTextBlockNode(Last().last) || HoldsSourceLines(Last().last));
  if ((isBehindTag || isInText) && IsBehindLast(at) && line.find_first_of(" -") == line.npos && !IsHtmlTagName(line)) {
    return true;
  }
  at = BehindEnd(at, language);
  return IsWithinStatement(at, line, language) ||
         (IsBehindLast(at) && GoesOnWithLast(at, line, TokensOf(line, language), language));
}

using TwoLines = std::pair<std::string_view, std::string_view>;

// "sub f { my $x = shift;" is the head of a block and its first statement, as in an imported source.
static std::optional<TwoLines> SplitBehindHead(LinePlace at, std::string_view line, int language) {
  constexpr LanguageSet kHasBraces = IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPerlLanguage;
  const bool isEdited = at.place == Place::Before;  // one node takes the place of another
  if (isEdited || !kHasBraces(language) || !Contains(line, "{") || Contains(line, "\n")) return std::nullopt;
  const std::vector<std::string> code = TokensOf(line, language).code;
  if (code.empty() || code.back() != ";" || OpenBrackets(code) != "{" || GoesOnWithStatement(at, line, language)) {
    return std::nullopt;
  }
  const std::vector<SourceLine> lines = SplitIntoLines(line, language);
  if (lines.size() < 2 || !lines[0].text.ends_with('{')) return std::nullopt;
  return TwoLines(line.substr(0, lines[0].end), line.substr(lines[1].begin));
}

// "color: red; }" is two lines, and so is "</style><script>".
static std::optional<TwoLines> SplitAtEnd(LinePlace at, std::string_view line) {
  const int language = LanguageOfLine(at);
  const size_t tag = line.starts_with("</") ? line.find('>') + 1 : 0;
  if (tag > 0 && tag < line.size() && (IsJavaScriptLanguage | IsStyleSheetLanguage)(language)) {
    return std::pair(line.substr(0, tag), TrimLeft(line.substr(tag)));
  }
  if (!IsStyleSheetLanguage(language)) return SplitBehindHead(at, line, language);
  if (!line.ends_with('}') || line.size() < 2) return std::nullopt;
  const std::vector<std::string> code = TokensOf(line, language).code;
  if (std::ranges::count(code, "}") <= std::ranges::count(code, "{")) return std::nullopt;
  return std::pair(TrimRight(line.substr(0, line.size() - 1)), line.substr(line.size() - 1));
}

// "<?php namespace A;" and "} ?>" are two lines as well: where the code begins or ends within this one.
static size_t FindPhpBorder(LinePlace at, std::string_view line) {
  constexpr std::string_view kStart = "<?php", kEnd = "?>";
  const int language = LanguageOfLine(at);
  if (IsWithinText(at, language)) return 0;
  if (IsPhpLanguage(language) && !IsMarkupLanguage(language) && AncestorWhere(at.Parent(), IsPhpBlockNode)) {
    const size_t end = FindEndOfPhp(line, 0);
    return end == 0 && line.size() > kEnd.size() ? kEnd.size() : end == line.npos ? 0 : end;
  }
  const size_t start = line.rfind(kStart);
  if (!IsPhpLanguage(language) || start == line.npos || Contains(line.substr(start), kEnd)) return 0;
  const bool isWithinTag = start > 0 && TrimRight(line.substr(0, start)).back() != '>';
  if (isWithinTag || line == kStart) return 0;
  return start == 0 ? kStart.size() : start;
}

EnteredLine EnterLineAlone(LinePlace at, const ConvertedLine& line, bool keepsIt) {
  if (const size_t border = FindPhpBorder(at, line.typed); border > 0) {
    const std::string_view typed = line.typed;
    return EnterLineAlone(EnterLineAlone(at, TrimRight(typed.substr(0, border))).Next(), typed.substr(border));
  }
  const bool isOne = keepsIt || line.chosenSigns;  // which are those of the head
  if (const auto lines = isOne ? std::nullopt : SplitAtEnd(at, line.typed)) {
    return EnterLineAlone(EnterLineAlone(at, lines->first).Next(), lines->second);
  }
  const KeptElsewhere kept;  // what the line says is kept, whichever nodes say it
  return LineEntry(at, line, keepsIt).Run();
}
