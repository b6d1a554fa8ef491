#include "entry/rows/statement_rows.h"

#include <algorithm>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/rows/row_rules.h"
#include "entry/rows/why.h"
#include "entry/rows/written_rows.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/title.h"

namespace {

// --- What a statement can be. Each rule adds its rows.

// "return x": a word with what it is about. Two blanks before that say that it stands without brackets.
void AddPhrase(const TypedStatement& s) {
  constexpr std::string_view kWords =
      " assert break case continue default delete echo emit extern friend from goto import include "
      "include_once namespace print raise require require_once rescue return throw typedef using when yield ";
  const bool isPair = s.terms.Between(0, 2) == "delete[]" || (s.terms[0] == "yield" && s.terms[1] == "return");
  const size_t end = isPair ? 2 : 1;
  const std::string word = s.terms.Until(end);
  const bool isType = HasWord(" enum struct union ", word) && s.Is(IsCOrCppLanguage);
  const bool isAnnounced = isType && s.terms.Count() == 2 && IsName(s.terms[1]) && !s.opensBlock;
  const bool isOther = isAnnounced || (s.language == kLSL && HasWord(" jump state ", word)) ||
                       (word == "package" && s.Is(IsJavaLanguage | IsPerlLanguage)) ||
                       (word == "export" && s.Is(IsJavaScriptLanguage) && !HasWord(" const let var ", s.terms[1]));
  if (!HasWord(kWords, s.terms[0]) && !isOther) return;
  if (word == "print" && IsGroup(s.terms[end]) && s.Is(IsPythonLanguage)) return;  // a call like any other
  s.Add(word, nkFunc, s.terms.From(end));
  if (end == s.terms.Count()) return;
  if (end + 1 == s.terms.Count() && IsGroup(s.terms[end])) s.Add(word, nkFunc, Inside(s.terms[end]));
  s.Add(word, nkFunc, "  " + s.terms.From(end));
  s.AddBareCall(word, s.terms.From(end));
}

std::string Callee(const StatementTerms& terms, size_t end) {
  std::string name;
  for (size_t at = 0; at < end; ++at) {
    name += terms[at];
    if (at == 0 && end > 1 && HasWord(" await new ", name) && terms.HasGapBefore(1)) name += ' ';
  }
  return name;
}

// "list.add(x)", "new Foo(a)", and in Perl and Ruby "show(x) if y", "each(x) do |y|"
void AddCall(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  size_t groups = 0;
  for (size_t at = 0; at < terms.Count(); ++at) groups += IsGroup(terms[at]);
  if (terms[0] == "new" && terms.Count() > 1 && groups < 2) s.Add("new", nkFunc, terms.From(1));
  size_t last = terms.EndOfCallee() - 1;
  if (terms.EndsWith(" ( ") && last + 1 == terms.Count()) {  // with functions below it
    return s.Add(Callee(terms, last), nkInOut, "(");
  }
  if (last + 2 == terms.Count() && IsGroup(terms[last + 1])) ++last;  // "show (x)"
  if (last == 0 || !IsGroup(terms[last])) return;
  const bool isCast = last == 1 && IsGroup(terms[0]) && IsName(Inside(terms[0]));  // "(void)(x)"
  const std::string name = Callee(terms, last), given = Inside(terms[last]), behind = terms.From(last + 1);
  if (behind.empty() && !isCast) {
    s.Add(name, nkFunc, given);
    s.Add(name, nkFunc, std::string(terms[last]));  // "print (a, b)"
    s.AddBareCall(name, std::string(terms[last]));
  } else if (s.Is(IsPerlLanguage | IsRubyLanguage) && (IsName(behind) || behind.starts_with('{'))) {
    s.Add(name, nkFunc, Joined(given, behind));
  }
}

// "show(<<END, 3)" above the lines of its text
void AddCallWithText(const TypedStatement& s) {
  const size_t text = s.terms.EndOfCallee(), last = text - 1 - (s.terms[text - 1] == ";");
  const bool isCall = last > 0 && IsGroup(s.terms[last]) && Contains(s.terms[last], "<<");
  if (isCall && Contains(s.terms[text], "\n"))
    s.Add(Callee(s.terms, last), nkFunc, Inside(s.terms[last]) + "\n" + s.terms.From(text));
}

// "push @list, 5", "puts x if y": a name, a blank, and what it is given
void AddCommand(const TypedStatement& s) {
  constexpr std::string_view kOperators =
      " + - * / % = == != < > <= >= <=> && || and or ? . =~ !~ << >> | & ^ x eq ne ";
  const size_t end = s.terms.EndOfCallee();
  const bool isOperation = HasWord(kOperators, s.terms[end]) && s.terms.HasGapBefore(end + 1);  // unlike "show -b"
  if (!IsName(s.terms[0]) || IsDeclaringWord(s.terms[0], s.language) || isOperation) return;
  const std::string name = Callee(s.terms, end);
  s.Add(name, nkFunc, s.terms.From(end));
  s.AddBareCall(name, s.terms.From(end));
}

// The lines of a text that tells what a function does
void AddLongText(const TypedStatement& s) {
  const std::string_view text = s.terms[0];
  const size_t open = text.find_first_of("\"'"), size = open + 3;
  if (s.terms.Count() > 1 || !Contains(text, "\n") || open == npos || !text.ends_with(text.substr(open, 3))) return;
  s.Add(text.substr(0, size), nkFunc, JoinText({}, text.substr(size, text.size() - size - 3)));
}

// "state waiting {"
void AddState(const TypedStatement& s) {
  if (s.terms[0] == "state" && s.opensBlock) s.Add(s.terms.From(1), nkFunc, "state");
}

// "geometry DEF b1 Box {", "radius 5", "eventOut SFBool on": routes look for types and events among the names of rows.
void AddWorldNode(const TypedStatement& s) {
  const StatementTerms& terms = s.terms;
  const size_t last = terms.Count() - 1;
  if (s.opensBlock) return s.Add(terms.From(last), nkFunc, terms.Until(last));
  if (terms.EndsWith(" [ ")) return s.Add(terms.Until(last), nkFunc);
  if (last == 0 || !IsName(terms[0]) || HasWord(" ROUTE USE ", terms[0])) return;
  if (terms.EndsWith(" {} ")) return s.Add(terms[last - 1], nkFunc, terms.Until(last - 1));
  if (last > 1 && HasWord(kWordsOfFields, terms[0]))  // "field SFColor paint 1 0 0"
    return s.Add(terms[2], nkOut, Joined(terms[0], terms[1]) + (last > 2 ? "  " + terms.From(3) : ""));
  s.Add(terms[0], nkOut, "  " + terms.From(1));
}

// "PROTO Lamp [ field SFBool on TRUE ] {": what it has to the outside stands below it.
void AddPrototype(const TypedStatement& s) {
  if (!s.opensBlock || s.terms[0] != "PROTO" || !IsGroup(s.terms[2], '[')) return;
  const std::string inside = Inside(s.terms[2]);
  const StatementTerms fields(inside, s.language);
  StatementRow row{std::string(s.terms[1]) + " ()", "PROTO"};
  for (size_t at = 0, next; at < fields.Count(); at = next) {
    next = std::min(fields.Find(kWordsOfFields, at + 1), fields.Count());
    row.below.push_back(ArgumentRow(fields.Between(at, next), s.language, true));
  }
  s.Add(std::move(row));
}

// "if (a > b)": the word, and its condition as the row's text
void AddControl(const TypedStatement& s) {
  const ControlHead control = ControlHeadOf(s.terms.From(0), s.language);
  if (control.word.empty()) return;
  s.Add(control.word, nkFunc, control.condition);
  if (s.Is(IsRubyLanguage) && s.terms.EndsWith(" do then "))
    s.Add(control.word, nkFunc, control.condition + " " + std::string(s.terms[s.terms.Count() - 1]));
}

// What no rule knows stands in the row as it was typed: as its title, or with a part of it as its text. The head is the
// statement with its "{", or empty.
void AddAsTyped(const TypedStatement& s, const std::string& head) {
  const StatementTerms& terms = s.terms;
  // "@show.register" above "def _(x)", whose name alone would say that nothing is there
  const size_t word = s.Is(IsPythonLanguage) ? terms.Find(" class def ") : 0;
  if (word > 0 && word < terms.Count()) return AddDeclared(s, {terms.From(word), nkFunc, terms.Until(word)});
  const bool hasBrace = !head.empty();
  const size_t end = terms.EndOfCallee();
  const bool isCallee = end == terms.Count();
  const std::string title = isCallee ? Callee(terms, end) : terms.From(0);
  s.Add(title, nkFunc);
  if (terms[0] == "def") return;  // "def twice = @x * 2", which is no data
  if (!isCallee) s.Add(terms.Until(end), nkInOut, terms.From(end));
  s.Add(title, nkInOut);
  if (hasBrace && terms.EndsWith(" default ")) s.Add(head, nkOut);  // "export default {"
  if (hasBrace) s.Add(head, nkFunc);
  const bool isMember = HasWord(" . -> ?. ?-> ", terms[1]);      // which may begin a line
  if ((isMember || !terms.HasGapBefore(1)) && terms[1] != "::")  // too long for a title
    s.Add(terms.Until(1), nkInOut, terms.From(1));
}

struct Rule {
  std::string_view name;
  void (*add)(const TypedStatement&);
  LanguageSet languages = kAnyLanguage;
};

constexpr Rule kRules[] = {
    {"AddState", AddState, LanguageSet::Of(kLSL)},                 // state waiting {
    {"AddEnumerator", AddEnumerator, WritesTypes},                 // RED = 5,
    {"AddEnumeration", AddEnumeration, WritesTypes},               // enum color { RED, GREEN }
    {"AddType", AddType, WritesTypes},                             // class Shape : public Base {
    {"AddAccessors", AddAccessors, IsCSharpLanguage},              // public int Size { get; }
    {"AddFunctionPointer", AddFunctionPointer, IsCOrCppLanguage},  // int (*show)(int)
    {"AddRoutine", AddRoutine, WritesTypes},                       // static int add(int a)
    {"AddPrototype", AddPrototype, IsVrmlLanguage},
    {"AddWorldNode", AddWorldNode, IsVrmlLanguage},
    {"AddClass", AddClass, IsScriptLanguage | IsBasicLanguage},
    {"AddScriptRoutine", AddScriptRoutine, IsScriptLanguage},
    {"AddBasicRoutine", AddBasicRoutine, IsBasicLanguage},
    {"AddBasicData", AddBasicData, IsBasicLanguage},
    {"AddPhrase", AddPhrase, AssignsWithSigns},
    {"AddBehindColon", AddBehindColon, IsPythonLanguage | IsStyleSheetLanguage},
    {"AddLongText", AddLongText, IsPythonLanguage},
    {"AddArrowMember", AddArrowMember, IsCSharpLanguage},
    {"AddDeclaration", AddDeclaration, AssignsWithSigns},
    {"AddField", AddField, IsJavaScriptLanguage},
    {"AddAssignment", AddAssignment, AssignsWithSigns},
    {"AddStep", AddStep, AssignsWithSigns},
    {"AddCallWithText", AddCallWithText, IsPerlLanguage | IsRubyLanguage},
    {"AddCall", AddCall},
    {"AddCommand", AddCommand},
};
void AddByRules(const TypedStatement& statement) {
  if (statement.terms[0] == "#" && statement.Is(IsCOrCppLanguage)) {  // "#include <stdio.h>"
    return statement.Add("#" + std::string(statement.terms[1]), nkFunc, statement.terms.From(2));
  }
  for (const Rule& rule : kRules) {
    if (rule.languages(statement.language)) rule.add(statement.By(rule.name));
  }
}

// Heads of two words, and what the title of a row has for them. All others are block_words.h's.
struct HeadPhrase {
  std::string_view typed, title;
  LanguageSet languages = kAnyLanguage;
};
constexpr HeadPhrase kHeadPhrases[] = {
    {"else if", "elseif"},
    {"await foreach", "await foreach", IsCSharpLanguage},
    {"await using", "await using", IsCSharpLanguage},
    {"do while", "dowhile", IsBasicLanguage},
    {"do until", "dountil", IsBasicLanguage},
    {"select case", "switch", IsBasicLanguage},
    {"case else", "default", IsBasicLanguage},
};

}  // namespace

ControlHead ControlHeadOf(std::string_view statement, int language) {
  StatementTerms terms(statement, language);
  const bool isWhole = HasWord(" async case match ", terms[0]) && terms[1] != "def";
  if (IsPythonLanguage(language) && isWhole && statement.ends_with(':'))
    return {std::string(statement), ""};  // "match x:" is a title as it stands
  const std::string pair = LowerCase(terms[0]) + " " + LowerCase(terms[1]);
  const auto* const phrase = std::ranges::find_if(
      kHeadPhrases, [&](const HeadPhrase& each) { return each.typed == pair && each.languages(language); });
  const BlockWord* const word = FindBlockWord(terms[0], language);
  const bool isPhrase = phrase != std::end(kHeadPhrases);
  if (!isPhrase && (!word || word->word == "finally")) return {};  // "Finally" of Basic stays as it is written
  size_t words = isPhrase ? 2 : 1;
  std::string title(isPhrase ? phrase->title : word->word);
  if (StandsBeforeCondition(terms[words], language)) title.append(" ").append(terms[words++]);
  if (!HasBareConditions(language))
    return IsGroup(terms[words]) ? ControlHead{title, Inside(terms[words])} : ControlHead();
  size_t end = terms.Count();
  if (end > words && HasWord(" : then do ", LowerCase(terms[end - 1]))) --end;
  return {title, std::string(terms.Between(words, end))};
}

std::vector<StatementRow> StatementRows(std::string_view typed, int language, RowPlace place) {
  if (language == kSQL) return QueryRows(typed);
  const size_t block = IsRubyLanguage(language) && typed.ends_with('|') ? typed.rfind("{|") : npos;
  if (block != npos && block > 0 && typed[block - 1] != ' ') {  // "a.each{|x|": what it takes along is none of its name
    return StatementRows(std::string(typed.substr(0, block)) + " " + std::string(typed.substr(block)), language, place);
  }
  std::vector<StatementRow> rows;
  StatementTerms terms(typed, language);
  if (place.isElement && IsJavaScriptLanguage(language) && terms.Count() > 0)
    AddItem({terms, language, place, false, rows, "AddItem"});
  if (terms[0] == "}") terms.DropFirst();  // that of the block before, which writes it
  while (terms.EndsWith(" ; ")) terms.DropLast();
  const bool hasBrace = terms.EndsWith(" { ");
  const std::string head = hasBrace ? terms.From(0) : "";
  if (hasBrace) terms.DropLast();
  const bool opensBlock = hasBrace || (IsPythonLanguage(language) && terms.EndsWith(" : "));
  const TypedStatement statement{terms, language, place, opensBlock, rows, "StatementRows"};
  if (terms.Count() == 0) {
    if (hasBrace) statement.Add("_", nkFunc);
    return rows;
  }
  if (IsJavaScriptLanguage(language) && IsGroup(terms[0]) && terms[0].ends_with('{')) {
    statement.Add(terms.From(0), nkOut);  // "(function() {", which may be called behind its end
  }
  if (hasBrace && IsStyleSheetLanguage(language)) statement.Add(terms.From(0), nkFunc);  // each blank says something
  if (HasWord(" case default ", terms[0]) && terms.EndsWith(" : ")) {
    if (hasBrace && terms[0] == "default") statement.Add(head, nkFunc);
    terms.DropLast();
  }
  AddControl(statement.By("AddControl"));
  if (IsPythonLanguage(language) && terms.Count() > 1 && terms.EndsWith(" : ")) terms.DropLast();  // "else:"
  const StatementTerms whole(head, language);
  // "const o = {", "auto f = [](int x) {": what stands below it is the value.
  const bool opensValue = hasBrace && (terms.EndsWith(" = ") || OpensFunctionValue(head));
  if (opensValue) AddByRules({whole, language, place, true, rows});
  AddByRules(statement);
  if (hasBrace && !opensValue) AddByRules({whole, language, place, true, rows});
  AddAsTyped(statement.By("AddAsTyped"), head);
  return rows;
}

// What is remarked behind a statement becomes the note of its row. "f(true /* now */)" keeps its own; false: the row
// lost it.
static bool TakeNote(StatementRow& row, std::string_view comment, std::string_view inside, int language) {
  if (comment.empty()) return true;
  std::string said = row.title + " " + row.text;
  for (const StatementRow& each : row.below) said.append(" ").append(each.title).append(" ").append(each.text);
  const bool hasLost = TokensOf(said, language).comment != inside;
  row.text = JoinText(row.text, TrimLeft(comment.substr(hasLost ? 0 : inside.size())));
  return !hasLost || IsStyleSheetLanguage(language);
}

Node* TryRow(LinePlace at, const StatementRow& row, const std::function<bool(Node*)>& isRight) {
  if (ParseTitle(row.title).title != row.title) {  // it has a separator in it
    why::Note(row.rule, row.title, "can't be a title");
    return nullptr;
  }
  Node* const node = CreateNode(at.place, at.anchor, row.title, row.text);
  for (const StatementRow& each : row.below) CreateNode(Place::LastChild, node, each.title, each.text);
  const bool isTaken = isRight(node);
  why::NoteWritten(row.rule, node, isTaken ? "taken, writes" : "writes");
  if (isTaken) return node;
  EraseNode(node);
  return nullptr;
}

Node* CreateFirstRow(LinePlace at, std::vector<StatementRow> rows, std::string_view statement, int language) {
  SourceTokens typed = TokensOf(statement, language);
  if (typed.code.size() > 1 && typed.code[0] == "}") {
    if (!IsBranchWord(typed.code[1], language)) return nullptr;  // "} while (x);" and "});" are no statements
    typed.code.erase(typed.code.begin());
  }
  const std::string inside =
      typed.comment.empty() ? "" : TokensOf(StatementTerms(statement, language).From(0), language).comment;
  const bool endsBlock = !typed.code.empty() && typed.code.back() == "}" && !IsJavaScriptLanguage(language);
  const auto isRight = [&](Node* node) {
    // "if (a) { b(); }" would get a ";" behind it.
    const bool getsSign = endsBlock && !IsClassNode(node) && TrimRight(WrittenBy(node, node)).ends_with("};");
    return !getsSign && Writes(node, node, node, typed, language);
  };
  for (StatementRow& row : rows) {
    if (!TakeNote(row, typed.comment, inside, language))
      why::Note(row.rule, row.title, "has no place for the remark");
    else if (Node* const node = TryRow(at, row, isRight))
      return node;
  }
  return nullptr;
}
