#include <algorithm>

#include "base/language_facts.h"
#include "base/text.h"
#include "entry/parts/line_converter.h"
#include "entry/words/scan.h"
#include "outline/text_scan.h"

namespace {

using scan::npos;
using W = LineConverter::Words;

// What a word at the line's start says about the node. The answer is Step::Next when further words may follow,
// Step::NextStage when none do, and Step::Done when the line is the node's text.
Step Strip(LineConverter& c, std::string_view rest) { return c.line = std::string(TrimLeft(rest)), Step::Next; }
template <auto... flags>
Step Note(LineConverter& c, std::string_view rest) {
  ((c.has.*flags = true), ...);
  return Strip(c, rest);
}
template <TNodeSigns sign, auto... flags>
Step Sign(LineConverter& c, std::string_view rest) {
  c.Set(sign);
  return Note<flags...>(c, rest);
}

Step AbstractWord(LineConverter& c, std::string_view rest) {
  // There "virtual" marks the methods that have a body.
  if (c.language == kCS && Contains(rest, "(") && !Contains(rest, "class ")) c.Set(nsInterface);
  return Note<&W::abstract>(c, rest);
}
Step ByReference(LineConverter& c, std::string_view rest) {
  if (c.state.Has(nsArgument)) c.Set(nsFinal);
  return Strip(c, rest);
}
Step CatchWord(LineConverter& c, std::string_view) { return c.state.isCall = false, Step::NextStage; }
Step ClassWord(LineConverter& c, std::string_view rest) {
  if (c.context.parentIsClass) c.Set(nsArgument);
  c.state.MakeTrunk(TrunkKind::Class);
  c.state.isCall = false;
  c.has.aClass = c.has.object = c.templateText.empty();
  return Strip(c, rest);
}
Step ClassHead(LineConverter& c, std::string_view rest) {
  c.state.MakeTrunk(TrunkKind::Class);
  return Strip(c, rest);
}
Step ClassWordInText(LineConverter& c, std::string_view rest) {
  c.classWords.append(" ").append(c.line, 0, c.line.find(' '));
  return Strip(c, rest);
}
// "struct Point" where a class is entered, and the types of Basic.
Step DataType(LineConverter& c, std::string_view rest) {
  const std::string keyword = scan::Head(c.line, c.line.size() - rest.size());
  const std::string name(Trim(rest));
  c.state.MakeTrunk(TrunkKind::Class);
  return c.Done((name.empty() || name == "{" ? "_" : name) + " // " + LowerCase(keyword));
}
Step DefineWord(LineConverter& c, std::string_view rest) {
  return c.Statement("#define // " + std::string(TrimLeft(rest))), Step::Done;
}
Step DimWord(LineConverter& c, std::string_view rest) { return c.state.MakeLeaf(nkOut), Note<&W::dim>(c, rest); }
Step ElseWord(LineConverter& c, std::string_view rest) {
  if (rest.empty()) c.line = "else";
  if (!rest.starts_with(' ')) return Step::NextStage;
  c.RecordAsTyped(std::string(TrimLeft(rest)));
  return c.Statement("else"), Step::Done;
}
// Functions and classes alone: "export { a, b }" is a statement.
Step ExportWord(LineConverter& c, std::string_view rest) {
  const std::string_view word = TrimRight(std::string_view(c.line).substr(0, c.line.size() - rest.size()));
  constexpr std::string_view kDeclared[] = {"function ", "function*", "class ", "async "};
  if (std::ranges::none_of(kDeclared, [&](std::string_view each) { return rest.starts_with(each); }))
    return Step::NextStage;
  c.exported = word;
  return Strip(c, rest);
}
Step ExternWord(LineConverter& c, std::string_view rest) {
  rest = TrimLeft(rest);
  if (!rest.starts_with("\"C\"")) {
    c.Set(nsNative);
    return Strip(c, rest), Step::NextStage;
  }
  rest = TrimLeft(rest.substr(3));
  if (!rest.empty()) return Note<&W::externC>(c, rest);
  if (!c.opensBlock) return c.Statement("extern // \"C\"");
  c.has.object = true;
  return c.Finish("\"C\" // extern");
}
Step FriendWord(LineConverter& c, std::string_view rest) { return c.isFriend = true, Strip(c, rest); }
Step ImplementsWord(LineConverter& c, std::string_view rest) { return c.Set(nsInterface), ClassHead(c, rest); }
Step InheritedWord(LineConverter& c, std::string_view rest) { return c.state.isCall = true, Sign<nsSync>(c, rest); }
Step InterfaceWord(LineConverter& c, std::string_view rest) {
  if (c.context.parentIsClass) c.Set(nsArgument);
  c.Set(nsInterface);
  return Note<&W::aClass, &W::object>(c, rest);
}
Step ModuleWord(LineConverter& c, std::string_view rest) {
  c.has.aClass = c.has.object = c.opensBlock = true;
  c.state.MakeTrunk(TrunkKind::Class);
  return Sign<nsConst>(c, rest);
}
Step NewWord(LineConverter& c, std::string_view rest) {
  c.state.isCall = c.has.object = c.has.aNew = true;
  return ClassHead(c, rest);
}
Step PropertyWord(LineConverter& c, std::string_view rest) {
  if (c.language != kBasic) c.state.MakeLeaf(nkOut);
  return Note<&W::property>(c, rest);
}
Step PublicSection(LineConverter& c, std::string_view rest) {
  if (c.state.leaf) c.Set(nsPublic);
  return Strip(c, rest);
}
Step PublicWord(LineConverter& c, std::string_view rest) {
  c.has.publicWord = true;
  if (c.Is(WritesPublic)) c.Set(nsPublic);
  return PublicSection(c, rest);
}
Step RoutineWord(LineConverter& c, std::string_view rest) {
  c.state.MakeTrunk(TrunkKind::Func);
  c.state.isCall = false;
  return Note<&W::routine>(c, rest);
}
Step SetWord(LineConverter& c, std::string_view rest) { return c.state.MakeLeaf(nkOut), Sign<nsSync>(c, rest); }
Step TemplateWord(LineConverter& c, std::string_view rest) {
  const std::string_view first = TrimLeft(rest);
  if (!first.starts_with('<') && Contains(first, "<") && !c.state.Has(nsTemplate)) {  // "template class Box<int>;"
    return c.Statement("template // " + std::string(first)), Step::Done;
  }
  const size_t open = c.line.find('<'), close = FindClosing(c.line, open);
  if (close != npos) {
    c.templateText = c.ConvertParameters(scan::Inside(c.line, open), nsTemplate, true);
    if (close + 1 < c.line.size()) return Strip(c, std::string_view(c.line).substr(close + 1));
    rest = c.templateText;
  }
  c.state.MakeLeaf(nkIn);
  c.Set(nsTemplate);
  return Strip(c, rest), close == npos ? Step::Next : Step::Done;
}
// "throw(E)" at a class: the thrown class.
Step ThrownList(LineConverter& c, std::string_view) {
  const size_t open = c.line.find('(');
  if (FindClosing(c.line, open) == npos) return Step::NextStage;
  c.Set(nsThrows);
  c.line = scan::Inside(c.line, open);
  if (c.line.empty()) c.line = "_";
  return Step::Done;
}
Step VarWord(LineConverter& c, std::string_view rest) {
  if (!c.state.leaf && Contains(rest, ":")) c.state.MakeLeaf(nkOut);
  return ByReference(c, rest);
}

// Where the word alone doesn't tell.
bool IsTrunk(const LineConverter& c) { return !c.state.leaf; }
bool IsClass(const LineConverter& c) { return c.state.Kind() == nkClass; }
bool IsMember(const LineConverter& c) { return c.state.leaf || c.context.parentIsClass; }
bool HoldsClassWord(const LineConverter& c) { return Contains(c.line, " class "); }
bool HoldsRoutineWord(const LineConverter& c) {
  const std::vector<std::string> words = Split(LowerCase(c.line), " ");
  return HasWord(" function property sub ", words[1]);
}
bool IsTypeHead(const LineConverter& c) {
  std::string lowered = LowerCase(c.line);
  std::erase(lowered, ' ');
  return Contains(lowered, "=class") || Contains(lowered, "=record") || lowered.ends_with("record");
}
bool IsSmall(const LineConverter& c) { return c.line[0] >= 'a'; }

// In the order in which they are tried: longer words before those that they begin with.
constexpr struct PrefixWord {
  LanguageSet languages;
  std::string_view word;  // in any case
  Step (*apply)(LineConverter&, std::string_view rest);
  bool (*fits)(const LineConverter&) = nullptr;
} kPrefixWords[] = {
    {kAnyLanguage, "abstract ", AbstractWord},
    {kAnyLanguage, "byval ", ByReference},
    {kAnyLanguage, "catch", CatchWord},
    {kAnyLanguage, "class ", ClassWord, IsTrunk},
    {kAnyLanguage, "const ", Sign<nsConst, &W::constWord>},
    {IsPascalLanguage, "constructor ", Note<&W::procedure>},
    {kAnyLanguage, "#define ", DefineWord},
    {IsPythonLanguage | IsRubyLanguage, "def ", RoutineWord},
    {IsPascalLanguage, "destructor ", Note<&W::procedure>},
    {kAnyLanguage, "dim ", DimWord},
    {kAnyLanguage, "else", ElseWord},
    {IsCOrCppLanguage, "enum ", DataType, IsClass},
    {IsOldBasicLanguage, "enum ", DataType},
    {IsJavaScriptLanguage, "export default ", ExportWord},
    {IsJavaScriptLanguage, "export ", ExportWord},
    {kAnyLanguage, "export ", Sign<nsArgument>},
    {kAnyLanguage, "extends ", ClassHead},
    {kAnyLanguage, "extern ", ExternWord},
    {kAnyLanguage, "final ", Sign<nsFinal>},
    {IsBasicLanguage, "friend ", FriendWord, HoldsRoutineWord},
    {kAnyLanguage, "function ", Note<&W::function>},
    {kAnyLanguage, "global ", Sign<nsNative>},
    {kAnyLanguage, "implements ", ImplementsWord},
    {kAnyLanguage, "inline ", Sign<nsArgument>},
    {kAnyLanguage, "inherited ", InheritedWord},
    {kAnyLanguage, "interface ", InterfaceWord},
    {IsRubyLanguage, "module ", ModuleWord},
    {kAnyLanguage, "native ", Sign<nsNative>},
    {~IsPascalLanguage, "new ", NewWord},
    {IsCSharpLanguage, "internal ", ClassWordInText, HoldsClassWord},
    {IsCSharpLanguage, "partial ", ClassWordInText, HoldsClassWord},
    {IsCSharpLanguage, "sealed ", ClassWordInText, HoldsClassWord},
    {kAnyLanguage, "private ", Sign<nsPrivate>},
    {kAnyLanguage, "private:", Sign<nsPrivate>},
    {kAnyLanguage, "procedure ", Note<&W::procedure>},
    {IsBasicLanguage, "optional ", Strip},
    {kAnyLanguage, "byref ", Strip},
    {IsOldBasicLanguage, "property get ", Note<&W::property, &W::function>},
    {IsOldBasicLanguage, "property let ", Note<&W::property, &W::procedure>},
    {IsBasicLanguage, "property set ", Note<&W::property, &W::procedure, &W::setWord>},
    {kAnyLanguage, "property get ", Note<&W::property>},
    {kAnyLanguage, "property let ", Note<&W::property>},
    {kAnyLanguage, "property ", PropertyWord},
    {kAnyLanguage, "protected ", Sign<nsProtected>},
    {kAnyLanguage, "protected:", Sign<nsProtected>},
    {kAnyLanguage, "public ", PublicWord},
    {kAnyLanguage, "public:", PublicSection},
    {kAnyLanguage, "published ", Sign<nsConst>},
    {kAnyLanguage, "record ", DataType, IsClass},
    {~IsJavaScriptLanguage, "set ", SetWord},
    {kAnyLanguage, "static ", Sign<nsStatic>},
    {kAnyLanguage, "struct ", DataType, IsClass},
    {kAnyLanguage, "sub ", RoutineWord},
    {kAnyLanguage, "synchronized ", Sign<nsSync>, IsMember},
    {kAnyLanguage, "template", TemplateWord},
    {kAnyLanguage, "transient ", Note<&W::property>},
    {IsJavaLanguage, "throws ", Sign<nsThrows>, IsClass},
    {IsJavaLanguage, "throw ", Sign<nsThrows>, IsClass},
    {IsCppFamilyLanguage, "throw(", ThrownList, IsClass},
    {IsCppFamilyLanguage, "throws(", ThrownList, IsClass},
    {IsOldBasicLanguage, "type ", DataType},
    {kAnyLanguage, "type ", Strip, IsTypeHead},
    {kAnyLanguage, "typedef struct ", DataType, IsClass},
    {kAnyLanguage, "union ", DataType, IsClass},
    {IsPascalLanguage, "var ", VarWord},
    {kAnyLanguage, "virtual ", Note<&W::abstract>},
    {IsBasicLanguage, "withevents ", Note<&W::withEvents>},
    {IsJavaLanguage, "void ", Note<&W::isVoid>, IsSmall},
};

// Other words for what nodes have one name for.
constexpr std::pair<std::string_view, std::string_view> kOtherNames[] = {
    {"case else", "default"},     {"else if", "elseif "},      {"else  if", "elseif "},
    {"repeat until ", "repeat "}, {"select case ", "switch "},
};

// "public:" alone opens a section, and "catchAll" begins with no word.
bool BeginsWith(std::string_view line, std::string_view word) {
  if (!StartsWithNoCase(line, word)) return false;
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
    const auto* row = std::ranges::find_if(kPrefixWords, [&](const PrefixWord& each) {
      return Is(each.languages) && BeginsWith(line, each.word) && (!each.fits || each.fits(*this));
    });
    if (row == std::end(kPrefixWords)) return Step::Next;
    const std::string before = line;
    const Step step = row->apply(*this, std::string_view(before).substr(row->word.size()));
    if (step != Step::Next) return step == Step::NextStage ? Step::Next : step;
  }
}
