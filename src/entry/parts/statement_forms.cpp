#include <algorithm>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/parts/line_converter.h"
#include "outline/text_scan.h"

namespace {

// What follows the head of a block on its line is a statement in it.
void SplitBehind(LineConverter& c) {
  const size_t close = FindClosing(c.line, c.line.find('('));
  if (close == npos || close + 1 == c.line.size()) return;
  c.RecordStatements(std::string_view(c.line).substr(close + 1));
  c.line.resize(close + 1);
}

// Basic and Pascal name the result of a function last, nodes and C name it first.
void PutResultFirst(LineConverter& c) {
  if (!c.has.definition) return;
  c.has.routine = true;
  c.state.SetKind(nkFunc);
  c.state.direction = nkInOut;
  if (!c.has.function) return;
  std::string& line = c.line;
  const size_t as = c.language == kBasic ? scan::FindTopLevel(" as ", LowerCase(line)) : npos;
  const size_t open = line.find('('), close = FindClosing(line, open), colon = scan::FindTypeNameSplit(line, ':');
  if (as != npos) {
    line = scan::Tail(line, as + 4) + " " + scan::Head(line, as);
  } else if (c.language == kBasic) {
    line.insert(0, "Variant ");  // only what gives a value is a function
  } else if (colon != npos && (open == npos || close < colon)) {
    line = scan::Tail(line, colon + 1) + " " + scan::Head(line, colon) + (open == npos ? "()" : "");
  }
}

void SplitAtColon(LineConverter& c) {
  const size_t end = scan::FindStatementMark(":", c.line);
  if (end == npos || !IsBlockWord(c.line.substr(0, c.line.find_first_of(" (:")), c.language)) return;
  c.RecordStatements(std::string_view(c.line).substr(end + 1));
  c.line = scan::Head(c.line, end);
}

// That of a label or a type, not one of "Color::Red", "a ? b : c" and ":=".
size_t FindColon(std::string_view line) {
  const size_t colon = scan::FindTopLevel(":", ReplaceAll(line, "::", ".."));
  if (colon == npos || colon + 1 == scan::FindTopLevel("=", line)) return npos;
  return scan::FindTopLevel("?", line) < colon ? npos : colon;
}

bool IsInSwitch(const LineConverter& c) { return c.context.parentName == "switch"; }

Step TakeLabel(LineConverter& c) {
  const size_t colon = IsInSwitch(c) && !c.has.definition ? FindColon(c.line) : npos;
  if (colon == npos) return Step::Next;
  c.RecordStatements(std::string_view(c.line).substr(colon + 1));
  const std::string label = scan::Head(c.line, colon);
  const bool isCase = label == "default" || label.starts_with("case ");
  return c.Statement(isCase ? DividedAt(label, label.find(' ')) : c.line);
}

Step TakeTypeDefinition(LineConverter& c) {
  const size_t equals = scan::FindTopLevel("=", c.line);
  if (equals == npos || c.state.leaf) return Step::Next;
  const std::string name = scan::Head(c.line, equals), type = scan::Tail(c.line, equals + 1), lowered = LowerCase(type);
  const bool isClass = lowered.starts_with("class") || lowered.starts_with("interface");
  if (!isClass && !lowered.starts_with("packed record") && !lowered.starts_with("record")) return Step::Next;
  c.has.object = true;
  const size_t open = type.find('('), close = FindClosing(type, open);
  return c.Finish(!isClass ? name + " // record" : close == npos ? name : name + " " + scan::Inside(type, open));
}

Step TakeBasicVariable(LineConverter& c, size_t as) {
  std::string& line = c.line;
  if (const size_t comma = scan::FindTopLevel(",", line); comma != npos && comma > as) {
    for (const std::string_view item : scan::ItemsFromEnd(std::string_view(line).substr(comma + 1), ",")) {
      c.Record(std::string(item) + (FindNoCase(item, " as ") == npos ? " // dim" : ""), nkOut, c.state.signs);
    }
    line = scan::Head(line, comma);
  }
  const std::string name = scan::Head(line, as),
                    type = (c.has.withEvents ? "WithEvents " : "") + scan::Tail(line, as + 4);
  const size_t open = name.find('('), equals = scan::FindTopLevel("=", type);
  if (open != npos) return c.Finish(scan::Head(name, open) + " // " + type + "  " + name.substr(open));
  if (equals == npos) return c.Finish(name + " // " + type);
  return c.Finish(name + " // " + scan::Head(type, equals) + "  " + scan::Tail(type, equals + 1));
}

Step TakeVariable(LineConverter& c) {
  const size_t as = scan::FindTopLevel(" as ", LowerCase(c.line));
  if (as != npos) return TakeBasicVariable(c, as);
  if (c.has.dim) return c.Finish(c.line + " // dim");
  const size_t colon = FindColon(c.line);
  if (colon == npos) return Step::Next;
  const std::string name = scan::Head(c.line, colon), type = scan::Tail(c.line, colon + 1);
  const size_t open = name.size() - scan::TrailingIndex(name).size(), split = scan::FindTypeNameSplit(name);
  if (open > 0 && open < name.size())
    return c.Finish(scan::Head(name, open) + " // " + name.substr(open) + "  " + type);
  if (!IsNumberLiteral(type, c.language)) return c.Finish(WithText(name, type));
  if (split == npos) return c.Finish(name + " // :" + type);  // a bit field
  return c.Finish(scan::Tail(name, split) + " // " + scan::Head(name, split) + ":" + type);
}

Step TakeTag(LineConverter& c) {
  if (FindClosing(c.line, 0) + 1 != c.line.size()) return Step::Finish;
  const std::string tag = scan::Inside(c.line, 0);
  return c.Statement(DividedAt(tag, scan::FindTopLevel(" ", tag)));
}

Step TakeCompilerDirective(LineConverter& c) {
  constexpr std::string_view kDirectives = " define endif i if ifdef ifndef ifopt include undef ";
  const std::string inside = scan::Head(std::string_view(c.line).substr(2), FindClosing(c.line, 0) - 2);
  const std::string word = LowerCase(inside.substr(0, inside.find(' '))), value = scan::Tail(inside, word.size());
  if (!HasWord(kDirectives, word)) return c.Statement(c.line);
  if (word == "endif") return c.Statement("$endif");
  return c.Statement(word == "undef" ? "$undef " + value : WithText("$" + word, value));
}

Step TakeAwaited(LineConverter& c) {
  if (!StartsWithNoCase(c.line, "await foreach (") && !StartsWithNoCase(c.line, "await using (")) return Step::Next;
  SplitBehind(c);
  return c.Statement("await // " + scan::Tail(c.line, 6));
}

Step TakeElseOfSwitch(LineConverter& c) {
  if (!IsInSwitch(c) || scan::IsIdentifier(c.line.substr(4, 1))) return Step::Next;
  c.RecordStatements(scan::Tail(c.line, 4));
  return c.Statement("default");
}

Step TakeExit(LineConverter& c) {
  return HasWord(" function sub ", LowerCase(c.line.substr(5))) ? c.Statement("exit") : Step::Next;
}

Step TakeForEachIn(LineConverter& c) {
  const size_t in = PosOutsideQuotes(" in ", LowerCase(c.line));
  if (in == npos) return Step::Next;
  const std::string item = scan::Tail(scan::Head(c.line, in), 9), group = scan::Tail(c.line, in + 4);
  if (!c.IsCall(item)) return c.Statement("foreach  // " + item + " in " + group);
  return c.Statement("foreach " + item + (c.IsCall(group) ? " " + group + " // in" : " // in " + group));
}

// Perl has two names for it.
Step CallItForEach(LineConverter& c) {
  if (!Contains(c.line, ";")) c.line.insert(3, "each");
  return Step::Next;
}

Step TakeFor(LineConverter& c) {
  const size_t open = c.line.find('(');
  const std::string before = open == npos ? "" : scan::Tail(scan::Head(c.line, open), 3);
  if (c.Is(HasConditionsInBrackets) && (before.empty() || before == "await")) SplitBehind(c);

  const std::string head = scan::UnwrapCondition(scan::Tail(c.line, 3)), lowered = LowerCase(head);
  const size_t equals = scan::FindTopLevel("=", head);
  const size_t end = std::min({scan::FindStatementMark(";", head), lowered.find(" to "), lowered.find(" downto ")});
  if (equals != npos && equals < end) {
    const bool isPascal = equals > 0 && head[equals - 1] == ':';
    const std::string declaration = scan::Head(head, equals - isPascal), rest = head.substr(equals);
    const size_t split = scan::FindTypeNameSplit(declaration);
    const std::string name = split == npos ? declaration : scan::Tail(declaration, split);
    const std::string type = split == npos ? "" : scan::Head(declaration, split) + "  ";
    if (c.IsCall(name)) return c.Statement("for " + name + " // " + type + rest);
  }
  return c.Statement(head.empty() || head == ";;" ? "for" : "for // " + head);
}

Step TakeForEach(LineConverter& c) {
  const size_t open = c.line.find('(');
  if (open == npos) return Step::Next;
  const std::string item = scan::Tail(scan::Head(c.line, open), 8), group = scan::Inside(c.line, open);
  SplitBehind(c);
  return c.Statement("foreach " + item + " // " + group);
}

Step KeepWord(LineConverter& c) { return c.Statement(DividedAt(c.line, c.line.find(' '))); }

Step TakeRepeat(LineConverter& c) { return c.line == "repeat" ? c.Statement("repeat // until") : Step::Next; }

Step TakeState(LineConverter& c) {
  return c.opensBlock ? c.Statement(scan::Tail(c.line, 6) + " // state") : Step::Next;
}

// Lines that begin with a word, in any case. Where no function takes them, the node has its name, and what follows as
// its text.
constexpr struct {
  LanguageSet languages;
  std::string_view word;
  Step (*take)(LineConverter&);
  std::string_view behind = "";  // where it has to hold this, too
} kWords[] = {
    {IsCSharpLanguage, "catch", nullptr, "when "},
    {IsCSharpLanguage, "await ", TakeAwaited},
    {kAnyLanguage, "call ", nullptr},
    {kAnyLanguage, "else", TakeElseOfSwitch},
    {kAnyLanguage, "exit ", TakeExit},
    {kAnyLanguage, "for each ", TakeForEachIn},
    {IsPerlLanguage, "for my ", CallItForEach},
    {kAnyLanguage, "for ", TakeFor},
    {kAnyLanguage, "for(", TakeFor},
    {kAnyLanguage, "foreach ", TakeForEach},
    {IsBasicLanguage, "open ", KeepWord},
    {IsBasicLanguage, "declare ", KeepWord},
    {kAnyLanguage, "on error ", nullptr},
    {kAnyLanguage, "on ", nullptr},
    {LanguageSet::Of(kBasic), "option ", nullptr},
    {kAnyLanguage, "repeat", TakeRepeat},
    {IsPascalLanguage, "type ", nullptr},
    {LanguageSet::Of(kLSL), "state ", TakeState},
    {IsPythonLanguage, "with ", nullptr},
};

Step TakeFirstWord(LineConverter& c) {
  for (const auto& row : kWords) {
    if (!c.Is(row.languages) || !StartsWithNoCase(c.line, row.word) || !Contains(c.line, row.behind)) continue;
    if (!row.take) return c.Statement(ReplaceAll(row.word, " ", "") + " // " + scan::Tail(c.line, row.word.size()));
    const Step step = row.take(c);
    if (step != Step::Next) return step;
  }
  return Step::Next;
}

// "char *name" as "char* name", but not "x *= 2"
void MovePointerMarks(LineConverter& c) {
  const std::string_view text = c.line;
  const size_t name = std::min(scan::FindTopLevel(" ", text), text.find('('));
  const size_t mark = std::min(scan::FindTopLevel(" *", text), scan::FindTopLevel(" &", text));
  const size_t end = text.find_first_not_of("*& ", mark);
  if (end == npos || name < mark || c.IsKeyword(text) || !scan::IsIdentifier(text.substr(end, 1))) return;
  c.line = scan::Head(text, mark) + ReplaceAll(text.substr(mark, end - mark), " ", "") + " " + c.line.substr(end);
}

bool TakeDelete(LineConverter& c) {
  const size_t end = c.line.starts_with("::") ? 8 : 6;
  const std::string start = LowerCase(c.line.substr(0, end + 1));
  if (!start.ends_with("delete ") && !start.ends_with("delete[")) return false;
  std::string argument = scan::Tail(c.line, end), word = c.line.substr(0, end);
  if (argument.starts_with("[]")) argument = scan::Tail(argument, 2), word += "[]";
  c.line = word + "(" + argument + ")";
  return true;
}

bool TakeCaseOf(LineConverter& c) {
  const std::string lowered = LowerCase(c.line);
  if (!lowered.starts_with("case ") || !lowered.ends_with(" of")) return false;
  c.line = "switch(" + scan::Tail(scan::Head(c.line, c.line.size() - 3), 5) + ")";
  c.state.trunk = nkFunc;
  return true;
}

Step GroupCondition(LineConverter& c) {
  constexpr std::string_view kWords =
      " catch do dountil dowhile elseif elsif for foreach if raise repeat return switch throw throws unless until "
      "while with ";
  const std::string word = LowerCase(c.line.substr(0, c.line.find_first_of(" (")));
  if (!HasWord(kWords, word) || word.size() == c.line.size()) return Step::Next;
  const std::string text = scan::Tail(c.line, word.size());
  if (text.starts_with('{')) return c.Statement(word + " // " + text);
  if (c.Is(HasConditionsInBrackets) && HasWord(" elseif if switch while ", word) && text.starts_with('('))
    SplitBehind(c);
  c.line = word + scan::ParenthesizeCondition(scan::Tail(c.line, word.size()));
  c.state.trunk = nkFunc;
  return Step::Next;
}

}  // namespace

Step LineConverter::ConvertStatementForms() {
  if (Is(HasTypesLast)) PutResultFirst(*this);  // Add(a As Long) As Long
  const std::string lowered = LowerCase(line);
  const bool isStatement = lowered.starts_with("open ") || lowered.starts_with("declare ");  // Open x For Input As #1
  const bool isVariable = Is(IsBasicLanguage) && !isStatement && scan::FindTopLevel(" as ", lowered) != npos;
  if (isVariable && !state.leaf) state.SetKind(nkOut);  // Public x As Integer
  if (Is(IsPythonLanguage)) SplitAtColon(*this);        // if x: return
  const size_t block = std::min(PosOutsideQuotes(" do |", line), PosOutsideQuotes(" { |", line));
  if (Is(IsRubyLanguage) && block != npos) return Statement(DividedAt(line, block));  // list.each do |x|
  const bool isDirective = Is(IsCOrCppLanguage) && line.starts_with('#');             // #include <stdio.h>
  if (isDirective) return Statement(DividedAt(line, line.find_first_of(" \t<\"(")));
  if (TakeLabel(*this) == Step::Finish) return Step::Finish;                                   // case 1: f()
  if (Is(IsPascalLanguage) && TakeTypeDefinition(*this) == Step::Finish) return Step::Finish;  // TFoo = class(TBar)
  if (state.leaf && TakeVariable(*this) == Step::Finish) return Step::Finish;                  // x: Integer
  if (!Is(IsJavaLanguage) && line.starts_with('<') && !line.starts_with("<>")) return TakeTag(*this);  // <a href="x">
  if (Is(IsPascalLanguage) && line.starts_with("{$")) return TakeCompilerDirective(*this);             // {$ifdef DEBUG}
  if (TakeFirstWord(*this) == Step::Finish) return Step::Finish;  // for each x in y
  if (state.leaf) return Step::Next;
  if (Is(IsCOrCppLanguage)) MovePointerMarks(*this);              // char *name()
  if (TakeDelete(*this) || TakeCaseOf(*this)) return Step::Next;  // delete[] p
  return GroupCondition(*this);                                   // while x
}
