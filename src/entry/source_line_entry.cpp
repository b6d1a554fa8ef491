#include "entry/source_line_entry.h"

#include <algorithm>
#include <utility>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/line_marks.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/block_ends.h"
#include "entry/branches.h"
#include "entry/conversion/source_line.h"
#include "entry/enter_item.h"
#include "entry/entry_state.h"
#include "entry/source_reader.h"
#include "entry/source_rows.h"
#include "entry/statement_rows.h"
#include "entry/verbatim.h"
#include "entry/written_rows.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"

namespace {

// The text that is being typed: what it was while nobody else changes its outline. The tree holds all that it says, so
// nothing is lost with it.
SourceReader& Typing() {
  static SourceReader typing;
  return typing;
}

// "puts("a");" has no block for a line that is typed below its row. "show ()" may be a part that still gets its lines.
bool IsPlainStatement(Node* node) {
  constexpr LanguageSet kKnown = IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage |
                                 IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;
  const int language = GetNodeLanguage(node, true);
  if (!node->Parent() || node->HasChildren()) return false;
  if (HoldsSourceLines(node)) return !OpensVerbatim(node, language);
  if (IsMarkupLanguage(language)) return IsLeafNode(node);  // an attribute
  if (!kKnown(language)) return false;
  if (IsArgumentNode(node) && IsFuncOrVirtualNode(node->Parent())) return !OpensFunctionValue(node->text);
  const bool isHead = !ControlHeadOf(node->rec.name + " (a)", language).word.empty();  // "using", "foreach"
  if (isHead && !HoldsDeclarations(node->Parent())) return false;
  const bool isNamed = node->text.empty() || HoldsDeclarations(node->Parent());
  if (!IsLeafNode(node) && isNamed) return false;
  const std::string written(Trim(WrittenBy(node, node)));
  std::vector<std::string> code = TokensOf(written.substr(0, written.find('\n')), language).code;
  if (!code.empty() && code.back() == ";") code.pop_back();
  if (code.empty() || code.back() == ":" || OpensBlock(code, language)) return false;
  return IsLeafNode(node) || code.back() != "}";  // "f() {}"
}

bool BeginsLabel(std::string_view line, int language) {
  const std::vector<std::string> code = TokensOf(line, language).code;
  if (code.size() < 2 || IsPythonLanguage(language)) return false;
  const bool isAccess = HasWord(" private protected public signals Q_SIGNALS ", code[0]);
  return HasWord(" case default ", code[0]) || (isAccess && (code[1] == ":" || code.back() == ":"));
}

// What a line at this place goes on with: that text, a row that was left unfinished, or nothing.
SourceReader& TypingAt(LinePlace at) {
  if (Typing().LevelAt(at)) return Typing();
  Typing() = {};
  Typing().TakeUp(at.Before());
  return Typing();
}

// A line that is typed somewhere else than behind the last one may belong to the block that it stands behind.
LinePlace PlaceOfFirst(LinePlace at, std::string_view line) {
  if (!at.Parent()) return {Place::LastChild, at.anchor};  // nothing stands beside the root
  if (at.place == Place::LastChild && at.anchor->Parent() && GoesOnWithBlock(at.anchor, line)) at.place = Place::After;
  if (at.place == Place::LastChild && IsPlainStatement(at.anchor)) at.place = Place::After;
  if (at.place == Place::After && !line.starts_with('}')) at.anchor = BlockBefore(at.anchor, line);
  if (at.place == Place::After && IsOpenLabel(at.Parent()) && BeginsLabel(line, LanguageOfLine(at)))
    at.anchor = at.Parent();
  return at;
}

// "} else {" and "} catch (E e) {" go on with it.
bool HasBranches(const Node* block) {
  constexpr KeywordSet kBranched{kwIf, kwElseIf, kwElse, kwUnless, kwTry, kwCatch, kwFinally};
  return block && block->Parent() && kBranched(ClassifyKeyword(block->rec.name, GetNodeLanguage(block)));
}

// "{" below "main () // int" or "h1 ()", which have no block yet: what comes stands there.
Node* HeadBefore(LinePlace at, std::string_view line) {
  constexpr KeywordSet kHeads{kwIf, kwElseIf, kwElse, kwFor,   kwForEach, kwWhile,
                              kwDo, kwSwitch, kwTry,  kwCatch, kwFinally};
  Node* const head = at.place == Place::After ? at.anchor : nullptr;
  if (line != "{" || !head || !head->Parent() || IsLeafNode(head) || HoldsSourceLines(head)) return nullptr;
  if (!HoldsDeclarations(head->Parent()) && !kHeads(KeywordOf(head))) return nullptr;
  return FindChild(head, [](const Node* child) { return !HasArgumentOrTemplateSign(child); }) ? nullptr : head;
}

// "</ul>" ends the element of that name, whatever is open in it. Null: there is none.
Node* ElementEndedBy(std::string_view tag, Node* inner) {
  const std::string_view name = Trim(tag.substr(2, tag.find_first_of(" >") - 2));
  return AncestorWhere(inner, [&](const Node* each) {
    const std::string line = HoldsSourceLines(each) ? GetNodeBodyText(each) : "<" + each->rec.name;
    return each->Parent() && line.starts_with('<') &&
           EqualsNoCase(line.substr(1, line.find_first_of(" />\t", 1) - 1), name);
  });
}

// The block would lose what its source doesn't show.
bool SaysItsText(Node* block) { return Contains(WrittenBy(block, block), Trim(GetNodeHeadText(block))); }

// The line ends nothing there, and stands as it was typed.
EnteredLine KeepLineIn(Node* block, const SourceLine& line) {
  const EnteredLine kept = KeepRow({Place::LastChild, block}, line);
  Typing() = SourceReader({Place::After, kept.node});
  Typing().NoteChanges();
  return kept;
}

// "}" and "} else {" of a block that wasn't typed with it.
EnteredLine EndAround(Node* block, const SourceLine& line) {
  const int language = GetNodeLanguage(block, true);
  const bool goesOn = line.opensBlock && !HoldsSourceLines(block);
  if (goesOn) {
    Typing() = SourceReader({Place::After, block});
    return Typing().Type(TrimLeft(std::string_view(line.text).substr(line.text.starts_with('}'))));  // "#else"
  }
  if (line.text.starts_with("</")) {
    Node* const element = ElementEndedBy(line.text, block);
    if (!element) return KeepLineIn(block, line);
    block = element;
  }
  Node* last = HoldsSourceLines(block) ? nullptr : EndAsTyped(block, line.text, language);
  if (!last && !HoldsSourceLines(block) && !SaysItsText(block)) return KeepLineIn(block, line);
  if (!last) {
    if (!HoldsSourceLines(block)) MakeVerbatim(block);
    if (!line.opensBlock) EndVerbatim(block, line.text);
    last = line.opensBlock ? KeepVerbatim({Place::After, block}, line.text) : block;
  }
  const LinePlace next{line.opensBlock ? Place::LastChild : Place::After, last};
  Typing() = SourceReader(next);
  Typing().NoteChanges();
  return {.node = block, .last = last, .next = next};
}

// "if a: b" has its block behind its colon, which is none of "a[1:2]" or "lambda: 1".
bool HasColonOfHead(const std::vector<std::string>& code) {
  int brackets = 0, colons = 0;
  for (const std::string& token : code) {
    brackets += Contains("([{", token) - Contains(")]}", token);
    if (brackets == 0) colons += (token == ":") - (token == "lambda");
  }
  return colons > 0;
}

// What ends the head of a block where nobody typed it: "if x > 5" of Python, "while ($n)" of Perl, "If n = 3" of Basic.
std::string_view MissingEndOfHead(const std::vector<std::string>& code, int language) {
  if (code.empty() || !OpenBrackets(code).empty()) return {};
  const std::string &first = code[0], &last = code.back();
  if (first == "default" && code.size() == 1 && (IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage)(language))
    return ":";
  if (IsPythonLanguage(language)) {
    constexpr std::string_view kHeads = " async class def elif else except finally for if try while with ";
    if (!HasWord(kHeads, first) || last == "\\" || HasColonOfHead(code)) return {};
    return first == "def" && code.size() == 2 ? "():" : ":";
  }
  if (IsPerlLanguage(language)) {
    const bool isLoop = HasWord(" elsif for foreach if unless until while ", first) && last == ")";
    return isLoop || last == "else" || (first == "sub" && code.size() == 2) ? " {" : "";
  }
  const auto isThen = [](const std::string& token) { return EqualsNoCase(token, "then"); };
  const bool isCondition = IsBasicLanguage(language) && HasWord(" elseif if ", LowerCase(first)) && code.size() > 1;
  return isCondition && last != "_" && std::ranges::none_of(code, isThen) ? " Then" : "";
}

EnteredLine Enter(LinePlace at, std::string_view line) {
  const KeptElsewhere kept;          // what the line says is kept, whichever nodes say it
  constexpr size_t kLongest = 2000;  // nobody types that much into a line, and wants rows for it
  SourceReader& typing = TypingAt(at);
  const std::optional<int> level = typing.LevelAt(at);
  if (line.size() > kLongest && !typing.IsWithinStatement()) {
    typing = {};
    return KeepRow(at, {.text = std::string(line)});
  }
  if (Node* const head = level ? nullptr : HeadBefore(at, line)) {
    typing = {};
    return {.node = head, .last = head, .opensBlock = true};
  }
  // Typing may have begun below a label.
  const bool endsLabel =
      level == 0 && !typing.IsWithinStatement() && IsOpenLabel(at.Parent()) && BeginsLabel(line, LanguageOfLine(at));
  if (!level || endsLabel) typing = SourceReader(PlaceOfFirst(at, line));
  if (const std::vector<SourceLine> lines = typing.EndsAround(line); !lines.empty()) {
    const LinePlace next = typing.Next();
    const bool isBranch = lines[0].opensBlock && line.starts_with('}');
    // One that has just ended stays as it is.
    Node* block = isBranch && !level && HasBranches(next.Before()) ? next.Before() : typing.Top();
    if (IsOpenLabel(block) || EndsWithBlockAround(block)) block = block->Parent();
    const bool isBlock = block->Parent() && !IsCommentLikeNode(block);  // a remark has no end, only its words
    if (isBlock && (!isBranch || HoldsSourceLines(block) || HasBranches(block))) {
      const EnteredLine ended = EndAround(block, lines[0]);
      if (lines.size() == 1) return ended;
      Typing().NoteChanges();
      return Enter(ended.Next(), line.substr(lines[1].begin));  // "} else { stop(); }"
    }
  }
  const LinePlace next = typing.Next();
  Node* const before = level == 0 && !typing.IsWithinStatement() ? next.Before() : nullptr;
  if (Node* const block = before ? BlockBefore(before, line) : nullptr; block != before) {  // "else" behind "f()" in it
    typing = SourceReader({Place::After, block});
  } else if (level == 0 && next.place == Place::After && typing.BranchesAround(line)) {
    Node* const around = next.Parent();
    typing = SourceReader({Place::After, GoesOnWithBlock(around, line) ? around : next.anchor});
  } else if (!typing.First() && next.place == Place::After) {
    typing = SourceReader({Place::After, LastBranchOf(next.anchor, line)});
  }
  return typing.Type(line, level.value_or(0));
}

}  // namespace

EnteredLine EnterSourceLine(LinePlace at, std::string_view typed, uint32_t chosenSigns) {
  const std::string kept = KeepLineMarkWords(typed);
  std::string_view line = kept;
  const bool isBlank = Trim(line).empty();
  if (!TypingAt(at).IsWithinStatement()) {
    line = Trim(line);
    if (isBlank) return {at.anchor, at.anchor, at.IsBelow()};
  }
  const int language = LanguageOfLine(at);
  const bool isAttribute = IsMarkupLanguage(language) && IsInAttListNode(at.Parent());
  if (!isBlank && (!HasSource(language) || isAttribute)) return EnterPlainLine(at, line);
  const uint32_t signs = HoldsDeclarations(at.Parent()) ? chosenSigns & kSignsOfWords : 0;
  const bool isBefore = at.place == Place::Before;
  const std::string_view end =
      !isBefore && TypingAt(at).IsWithinStatement() ? "" : MissingEndOfHead(TokensOf(line, language).code, language);
  if (isBefore) {  // one node takes the place of another
    const KeptElsewhere alsoThere;
    SourceReader alone(at);
    const EnteredLine entered = alone.Type(WithEndSign(line, language, end));
    alone.GiveChosenSigns(signs);
    Typing() = {};
    return entered;
  }
  const EnteredLine entered = Enter(at, WithEndSign(line, language, end));
  Typing().GiveChosenSigns(signs);
  if (end == " {") Typing().MayGetBrace();
  return entered;
}

Node* EnterHeadOfBlock(LinePlace at, std::string_view typed, uint32_t chosenSigns) {
  constexpr LanguageSet kHasBraces =
      IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage | IsPerlLanguage;
  std::string line(TrimRight(typed));
  if (kHasBraces(LanguageOfLine(at)) && !line.ends_with('{')) line += " {";
  return EnterSourceLine(at, line, chosenSigns).node;
}

void TypeInBlock(std::string_view line) {
  const bool isText = line.ends_with(';') || line.ends_with('{') || line.starts_with('}');
  if (!isText && Typing().AwaitsOneStatement()) Typing() = {};
}

void GoOnTyping(const EnteredLine& line) {
  Typing().NoteChanges();
  GoOnTypingAt(line.Next(), line.awaitsBody);
}

// "<pre>" and "<a href=", but not "<a/>", "<?xml?>" and "<b>one</b>".
static bool IsOpenElement(std::string_view source) {
  if (!source.starts_with('<')) return false;
  const std::string_view last = source.substr(source.rfind('<'));
  return !source.ends_with('>') || !(last.starts_with("</") || Contains("/?-]", source.substr(source.size() - 2, 1)));
}

bool GoesOnWithTyped(LinePlace at, std::string_view line) {
  const SourceReader& typed = TypingAt(at);
  if (!typed.IsWithinStatement()) return false;
  if (Trim(line).empty()) return typed.IsWithinText();
  const int language = LanguageOfLine(at);
  if (!IsMarkupLanguage(language)) {  // "a, b" may go on with "f 1,", but not a title that says it is one
    const bool isTitle = Contains(line, " // ") || ParseTitle(SplitNodeLine(line).title).hadKind;
    return typed.IsWithinBrackets() || !isTitle || FormOf(line, language) != TypedForm::Title;
  }
  const Node* const before = at.Before();
  if (before && HoldsSourceLines(before) && IsOpenElement(GetNodeBodyText(before))) return true;
  // The text of a page can end with any line, but not its tags and remarks. Only pages know all of their elements.
  const auto isElement = [&](std::string_view item) {
    item = Trim(item);
    return IsHtmlTagName(item) || (IsXmlLanguage(language) && FormOf(item, language) == TypedForm::Title);
  };
  const bool isNote = line.starts_with("%%") || Contains(line, kHeadBodySeparator);
  return !isNote && !std::ranges::all_of(Split(SplitAt(line, " // ").before, ","), isElement);
}
