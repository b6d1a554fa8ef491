#include <algorithm>
#include <array>

#include "base/language_facts.h"
#include "base/text.h"
#include "entry/parts/line_converter.h"
#include "outline/text_scan.h"

namespace {

using W = LineConverter::Words;

// What a word at the line's start says about the node: a sign, its kind, or what later stages ask for.
void Take(LineConverter& c, TNodeSigns sign) { c.Set(sign); }
void Take(LineConverter& c, TNodeKind kind) { c.state.SetKind(kind); }
void Take(LineConverter& c, bool W::*word) { c.has.*word = true; }
void Take(LineConverter& c, bool LineConverter::*fact) { c.*fact = true; }
void Take(LineConverter& c, bool EntryState::*fact) { c.state.*fact = true; }
void Take(LineConverter& c, void (*fact)(LineConverter&)) { fact(c); }

// Where the word alone doesn't tell.
bool IsLeaf(const LineConverter& c) { return c.state.leaf; }
bool IsTrunk(const LineConverter& c) { return !c.state.leaf; }
bool IsClass(const LineConverter& c) { return c.state.Kind() == nkClass; }
bool IsArgument(const LineConverter& c) { return c.state.Has(nsArgument); }
bool IsInClass(const LineConverter& c) { return c.context.parentIsClass; }
bool IsMember(const LineConverter& c) { return IsLeaf(c) || IsInClass(c); }
bool IsSmall(const LineConverter& c) { return c.line[0] >= 'a'; }
bool IsProperty(const LineConverter& c) { return c.language != kBasic; }  // and no routine
bool IsAbstractMethod(const LineConverter& c) {  // there "virtual" marks those that have a body
  return c.language == kCS && Contains(c.line, "(") && !Contains(c.line, "class ");
}
bool HasTypeLast(const LineConverter& c) { return IsTrunk(c) && Contains(c.line, ":"); }
bool HasPublicSign(const LineConverter& c) { return c.Is(WritesPublic); }
bool HoldsClassWord(const LineConverter& c) { return Contains(c.line, " class "); }
bool HoldsRoutineWord(const LineConverter& c) {
  return HasWord(" function property sub ", Split(LowerCase(c.line), " ")[1]);
}
bool IsTypeHead(const LineConverter& c) {
  const std::string lowered = ReplaceAll(LowerCase(c.line), " ", "");
  return Contains(lowered, "=class") || Contains(lowered, "=record") || lowered.ends_with("record");
}
// "public" says something of data that it doesn't say of a routine: If<IsLeaf, nsPublic>.
template <auto test, auto fact>
void If(LineConverter& c) {
  if (test(c)) Take(c, fact);
}

void NoCall(LineConverter& c) { c.state.isCall = false; }
void ClassOrTemplate(LineConverter& c) { c.has.aClass = c.has.object = c.templateText.empty(); }
void WordOfText(LineConverter& c) { c.classWords.append(" ").append(c.line, 0, c.line.find(' ')); }

// All that a word says. Further ones may follow.
template <auto... facts>
Step Say(LineConverter& c, std::string_view rest) {
  (Take(c, facts), ...);
  return c.line = std::string(TrimLeft(rest)), Step::Next;
}

// Words that change the line. The answer is Step::NextStage when no further ones follow, and Step::Done when the line
// is the node's text.
Step CatchWord(LineConverter& c, std::string_view) { return NoCall(c), Step::NextStage; }
// "struct Point" where a class is entered, and the types of Basic.
Step DataType(LineConverter& c, std::string_view rest) {
  const std::string keyword = scan::Head(c.line, c.line.size() - rest.size());
  const std::string name(Trim(rest));
  c.state.SetKind(nkClass);
  return c.Done((name.empty() || name == "{" ? "_" : name) + " // " + LowerCase(keyword));
}
Step DefineWord(LineConverter& c, std::string_view rest) {
  return c.Statement("#define // " + std::string(TrimLeft(rest))), Step::Done;
}
Step ElseWord(LineConverter& c, std::string_view rest) {
  if (rest.empty()) c.line = "else";
  if (!rest.starts_with(' ')) return Step::NextStage;
  c.RecordAsTyped(std::string(TrimLeft(rest)));
  return c.Statement("else"), Step::Done;
}
// Functions and classes alone: "export { a, b }" is a statement.
Step ExportWord(LineConverter& c, std::string_view rest) {
  constexpr std::string_view kDeclared[] = {"function ", "function*", "class ", "async "};
  if (std::ranges::none_of(kDeclared, [&](std::string_view each) { return rest.starts_with(each); }))
    return Step::NextStage;
  c.exported = TrimRight(std::string_view(c.line).substr(0, c.line.size() - rest.size()));
  return Say<>(c, rest);
}
Step ExternWord(LineConverter& c, std::string_view rest) {
  rest = TrimLeft(rest);
  if (!rest.starts_with("\"C\"")) return Say<nsNative>(c, rest), Step::NextStage;
  rest = TrimLeft(rest.substr(3));
  if (!rest.empty()) return Say<&W::externC>(c, rest);
  if (!c.opensBlock) return c.Statement("extern // \"C\"");
  c.has.object = true;
  return c.Finish("\"C\" // extern");
}
Step TemplateWord(LineConverter& c, std::string_view rest) {
  const std::string_view first = TrimLeft(rest);
  if (!first.starts_with('<') && Contains(first, "<") && !c.state.Has(nsTemplate)) {  // "template class Box<int>;"
    return c.Statement("template // " + std::string(first)), Step::Done;
  }
  const size_t open = c.line.find('<'), close = FindClosing(c.line, open);
  if (close != npos) {
    c.templateText = c.ConvertParameters(scan::Inside(c.line, open), nsTemplate, true);
    if (close + 1 < c.line.size()) return Say<>(c, std::string_view(c.line).substr(close + 1));
    rest = c.templateText;
  }
  return Say<nkIn, nsTemplate>(c, rest), close == npos ? Step::Next : Step::Done;
}
// "throw(E)" at a class: the thrown class.
Step ThrownList(LineConverter& c, std::string_view) {
  const size_t open = c.line.find('(');
  if (FindClosing(c.line, open) == npos) return Step::NextStage;
  Say<nsThrows>(c, scan::Inside(c.line, open));
  if (c.line.empty()) c.line = "_";
  return Step::Done;
}

// In the order in which they are tried: longer words before those that they begin with.
constexpr struct PrefixWords {
  LanguageSet languages;
  std::array<std::string_view, 4> words;  // in any case; those that say the same
  Step (*apply)(LineConverter&, std::string_view rest);
  bool (*fits)(const LineConverter&) = nullptr;
} kPrefixWords[] = {
    {kAnyLanguage, {"abstract "}, Say<If<IsAbstractMethod, nsInterface>, &W::abstract>},
    {kAnyLanguage, {"byval "}, Say<If<IsArgument, nsFinal>>},
    {kAnyLanguage, {"catch"}, CatchWord},
    {kAnyLanguage, {"class "}, Say<If<IsInClass, nsArgument>, nkClass, NoCall, ClassOrTemplate>, IsTrunk},
    {kAnyLanguage, {"const "}, Say<nsConst, &W::constWord>},
    {IsPascalLanguage, {"constructor ", "destructor "}, Say<&W::definition>},
    {kAnyLanguage, {"#define "}, DefineWord},
    {IsPythonLanguage | IsRubyLanguage, {"def "}, Say<nkFunc, NoCall, &W::routine>},
    {kAnyLanguage, {"dim "}, Say<nkOut, &W::dim>},
    {kAnyLanguage, {"else"}, ElseWord},
    {IsCOrCppLanguage, {"enum "}, DataType, IsClass},
    {IsOldBasicLanguage, {"enum ", "type "}, DataType},
    {IsJavaScriptLanguage, {"export default ", "export "}, ExportWord},
    {kAnyLanguage, {"export ", "inline "}, Say<nsArgument>},
    {kAnyLanguage, {"extends "}, Say<nkClass>},
    {kAnyLanguage, {"extern "}, ExternWord},
    {kAnyLanguage, {"final "}, Say<nsFinal>},
    {IsBasicLanguage, {"friend "}, Say<&LineConverter::isFriend>, HoldsRoutineWord},
    {kAnyLanguage, {"function "}, Say<&W::definition, &W::function>},
    {kAnyLanguage, {"global ", "native "}, Say<nsNative>},
    {kAnyLanguage, {"implements "}, Say<nsInterface, nkClass>},
    {kAnyLanguage, {"inherited "}, Say<&EntryState::isCall, nsSync>},
    {kAnyLanguage, {"interface "}, Say<If<IsInClass, nsArgument>, nsInterface, &W::aClass, &W::object>},
    {IsRubyLanguage, {"module "}, Say<&W::aClass, &W::object, &LineConverter::opensBlock, nkClass, nsConst>},
    {~IsPascalLanguage, {"new "}, Say<&EntryState::isCall, &W::object, &W::aNew, nkClass>},
    {IsCSharpLanguage, {"internal ", "partial ", "sealed "}, Say<WordOfText>, HoldsClassWord},
    {kAnyLanguage, {"private ", "private:"}, Say<nsPrivate>},
    {kAnyLanguage, {"procedure "}, Say<&W::definition>},
    {IsBasicLanguage, {"optional "}, Say<>},
    {kAnyLanguage, {"byref "}, Say<>},
    {IsOldBasicLanguage, {"property get "}, Say<&W::property, &W::definition, &W::function>},
    {IsOldBasicLanguage, {"property let "}, Say<&W::property, &W::definition>},
    {IsBasicLanguage, {"property set "}, Say<&W::property, &W::definition, &W::setWord>},
    {kAnyLanguage, {"property get ", "property let ", "transient "}, Say<&W::property>},
    {kAnyLanguage, {"property "}, Say<If<IsProperty, nkOut>, &W::property>},
    {kAnyLanguage, {"protected ", "protected:"}, Say<nsProtected>},
    {kAnyLanguage, {"public "}, Say<&W::publicWord, If<HasPublicSign, nsPublic>, If<IsLeaf, nsPublic>>},
    {kAnyLanguage, {"public:"}, Say<If<IsLeaf, nsPublic>>},
    {kAnyLanguage, {"published "}, Say<nsConst>},
    {kAnyLanguage, {"record ", "struct ", "typedef struct ", "union "}, DataType, IsClass},
    {~IsJavaScriptLanguage, {"set "}, Say<nkOut, nsSync>},
    {kAnyLanguage, {"static "}, Say<nsStatic>},
    {kAnyLanguage, {"sub "}, Say<nkFunc, NoCall, &W::routine>},
    {kAnyLanguage, {"synchronized "}, Say<nsSync>, IsMember},
    {kAnyLanguage, {"template"}, TemplateWord},
    {IsJavaLanguage, {"throws ", "throw "}, Say<nsThrows>, IsClass},
    {IsCppFamilyLanguage, {"throw(", "throws("}, ThrownList, IsClass},
    {kAnyLanguage, {"type "}, Say<>, IsTypeHead},
    {IsPascalLanguage, {"var "}, Say<If<HasTypeLast, nkOut>, If<IsArgument, nsFinal>>},
    {kAnyLanguage, {"virtual "}, Say<&W::abstract>},
    {IsBasicLanguage, {"withevents "}, Say<&W::withEvents>},
    {IsJavaLanguage, {"void "}, Say<&W::isVoid>, IsSmall},
};

// Other words for what nodes have one name for.
constexpr std::pair<std::string_view, std::string_view> kOtherNames[] = {
    {"case else", "default"},     {"else if", "elseif "},      {"else  if", "elseif "},
    {"repeat until ", "repeat "}, {"select case ", "switch "},
};

// "public:" alone opens a section, and "catchAll" begins with no word.
bool BeginsWith(std::string_view line, std::string_view word) {
  if (word.empty() || !StartsWithNoCase(line, word)) return false;
  const std::string_view rest = line.substr(word.size());
  if (word.ends_with(':')) return !rest.empty();
  return word.ends_with(' ') || word.ends_with('(') || !scan::IsIdentifier(rest.substr(0, 1));
}

}  // namespace

Step LineConverter::TakePrefixWords() {
  while (true) {
    for (const auto& [word, name] : kOtherNames) {
      if (BeginsWith(line, word)) return line = std::string(name) + scan::Tail(line, word.size()), Step::Next;
    }
    std::string_view word;  // that the line begins with
    const auto begins = [&](std::string_view each) { return BeginsWith(line, word = each); };
    const auto* row = std::ranges::find_if(kPrefixWords, [&](const PrefixWords& each) {
      return Is(each.languages) && std::ranges::any_of(each.words, begins) && (!each.fits || each.fits(*this));
    });
    if (row == std::end(kPrefixWords)) return Step::Next;
    const std::string before = line;
    const Step step = row->apply(*this, std::string_view(before).substr(word.size()));
    if (step != Step::Next) return step == Step::NextStage ? Step::Next : step;
  }
}
