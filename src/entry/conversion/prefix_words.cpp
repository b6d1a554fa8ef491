#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/conversion/line_converter.h"
#include "entry/conversion/scan.h"

namespace {

using scan::npos;

using Test = bool (*)(const LineConverter&);
using Change = Step (*)(LineConverter&, std::string_view rest);

// A word at the line's start and what it says about the node. A change answers Step::Next when further words may
// follow, Step::NextStage when none do, and Step::Done when the line is the node's text.
struct PrefixWord {
  std::string_view word;
  Test fits;
  Change change;
  std::string_view replacement = {};  // takes the word's place where there is no other change
};

constexpr LanguageSet kOldBasic = LanguageSet::Of(kBasic, kVBScript);

bool Always(const LineConverter&) { return true; }
bool InPascal(const LineConverter& c) { return IsPascalLanguage(c.language); }
bool InJavaScript(const LineConverter& c) { return IsJavaScriptLanguage(c.language); }
bool InJava(const LineConverter& c) { return IsJavaLanguage(c.language); }
bool ForTrunk(const LineConverter& c) { return !c.state.leaf; }
bool ForClass(const LineConverter& c) { return c.state.Kind() == nkClass; }
bool ForSharpClass(const LineConverter& c) { return c.language == kCS && Contains(c.line, " class "); }
bool ForThrown(const LineConverter& c) { return InJava(c) && c.state.trunk == TrunkKind::Class; }
bool ForThrownList(const LineConverter& c) {
  return IsCppFamilyLanguage(c.language) && c.state.trunk == TrunkKind::Class;
}

Step Strip(LineConverter& c, std::string_view rest) { return c.line = std::string(TrimLeft(rest)), Step::Next; }
template <TNodeSigns sign>
Step Sign(LineConverter& c, std::string_view rest) {
  c.Set(sign);
  return Strip(c, rest);
}
template <auto flag>
Step Note(LineConverter& c, std::string_view rest) {
  c.has.*flag = true;
  return Strip(c, rest);
}
Step ByReference(LineConverter& c, std::string_view rest) {
  if (c.state.Has(nsArgument)) c.Set(nsFinal);
  return Strip(c, rest);
}
Step OfClassHead(LineConverter& c, std::string_view rest) {
  c.state.MakeTrunk(TrunkKind::Class);
  return Strip(c, rest);
}
Step ClassWord(LineConverter& c, std::string_view rest) {
  if (c.context.parentIsClass) c.Set(nsArgument);
  c.state.MakeTrunk(TrunkKind::Class);
  c.state.isCall = false;
  c.has.aClass = c.has.object = c.templateText.empty();
  return Strip(c, rest);
}
Step ClassWordInText(LineConverter& c, std::string_view rest) {
  c.classWords.append(" ").append(c.line, 0, c.line.find(' '));
  return Strip(c, rest);
}
Step InterfaceWord(LineConverter& c, std::string_view rest) {
  if (c.context.parentIsClass) c.Set(nsArgument);
  c.Set(nsInterface);
  c.has.aClass = c.has.object = true;
  return Strip(c, rest);
}
Step DimWord(LineConverter& c, std::string_view rest) {
  c.has.dim = !Contains(LowerCase(rest), " as ");
  c.state.MakeLeaf(nkOut);
  return Strip(c, rest);
}
Step ExternWord(LineConverter& c, std::string_view rest) {
  rest = TrimLeft(rest);
  if (!rest.starts_with("\"C\"")) {
    c.Set(nsNative);
    return Strip(c, rest), Step::NextStage;
  }
  rest = TrimLeft(rest.substr(3));
  if (rest.empty()) return c.line = "extern\"C\"", Step::NextStage;
  return Note<&LineConverter::Words::externC>(c, rest);
}
// "throw(E)" at a class: the thrown class.
Step ThrownList(LineConverter& c, std::string_view) {
  const size_t open = c.line.find('('), close = scan::FindClosing(c.line, open);
  if (close == npos) return Step::NextStage;
  c.Set(nsThrows);
  c.line = std::string(Trim(std::string_view(c.line).substr(open + 1, close - open - 1)));
  if (c.line.empty()) c.line = "_";
  return Step::Done;
}
Step TemplateWord(LineConverter& c, std::string_view rest) {
  const std::string_view first = TrimLeft(rest);
  if (!first.starts_with('<') && Contains(first, "<") && !c.state.Has(nsTemplate)) {  // "template class Box<int>;"
    return c.Statement("template // " + std::string(first)), Step::Done;
  }
  const size_t open = c.line.find('<'), close = scan::FindClosing(c.line, open);
  if (close == npos) {
    c.state.MakeLeaf(nkIn);
    c.Set(nsTemplate);
    return Strip(c, rest);
  }
  c.templateText = c.ConvertParameters(Trim(std::string_view(c.line).substr(open + 1, close - open - 1)), "template",
                                       nsTemplate, true);
  if (close + 1 < c.line.size()) return Strip(c, std::string_view(c.line).substr(close + 1));
  c.state.MakeLeaf(nkIn);
  c.Set(nsTemplate);
  c.line = c.templateText;
  return Step::Done;
}
Step VirtualWord(LineConverter& c, std::string_view rest) {
  c.has.abstract = true;
  for (const std::string_view pure : {"= 0", "=0"}) {
    if (!rest.ends_with(pure)) continue;
    rest.remove_suffix(pure.size());
    c.Set(nsInterface);
    break;
  }
  return c.line = scan::Head(TrimLeft(rest), npos), Step::Next;
}
Step ElseWord(LineConverter& c, std::string_view rest) {
  c.RecordAsTyped(std::string(TrimLeft(rest)));
  c.opensBlock = true;
  return c.Statement("else"), Step::Done;
}
// "struct Point" where a class is entered.
Step DataType(LineConverter& c, std::string_view rest) {
  const std::string keyword = scan::Head(c.line, c.line.size() - rest.size());
  const std::string name(Trim(rest));
  c.line = (name.empty() || name == "{" ? "_" : name) + " // " + LowerCase(keyword);
  return Step::Done;
}
bool ForCTypes(const LineConverter& c) { return ForClass(c) && IsCOrCppLanguage(c.language); }

bool ForTypeHead(const LineConverter& c) {
  std::string lowered = LowerCase(c.line);
  std::erase(lowered, ' ');
  return lowered.ends_with("class") || lowered.ends_with("record") || Contains(lowered, "=class") ||
         Contains(lowered, "=record") || kOldBasic(c.language);
}
Step TypeWord(LineConverter& c, std::string_view rest) {
  if (!kOldBasic(c.language)) return Strip(c, rest);
  c.opensBlock = true;
  c.state.MakeTrunk(TrunkKind::Class);
  c.has.object = true;
  return c.line = std::string(Trim(rest)) + " // type", Step::Done;
}

Step EnumWord(LineConverter& c, std::string_view rest) {
  TypeWord(c, rest);
  return c.line = std::string(Trim(rest)) + " // enum", Step::Done;
}

// Functions and classes alone: "export { a, b }" is a statement.
Step Exported(LineConverter& c, std::string_view rest) {
  const std::string_view word = TrimRight(std::string_view(c.line).substr(0, c.line.size() - rest.size()));
  constexpr std::string_view kDeclared[] = {"function ", "function*", "class ", "async "};
  if (std::ranges::none_of(kDeclared, [&](std::string_view each) { return rest.starts_with(each); }))
    return Step::NextStage;
  c.exported = word;
  return Strip(c, rest);
}

using W = LineConverter::Words;

// In the order in which they are tried: longer words before those that they begin with.
constexpr PrefixWord kPrefixWords[] = {
    {"abstract ", Always,
     [](LineConverter& c, std::string_view rest) {
       // There "virtual" marks the methods that have a body.
       if (c.language == kCS && Contains(rest, "(") && !Contains(rest, "class ")) c.Set(nsInterface);
       return Note<&W::abstract>(c, rest);
     }},
    {"byval ", Always, ByReference},
    {"case else", Always, nullptr, "default"},
    {"catch", Always, [](LineConverter& c, std::string_view) { return c.state.isCall = false, Step::NextStage; }},
    {"class ", ForTrunk, ClassWord},
    {"const ", Always,
     [](LineConverter& c, std::string_view rest) { return c.has.constWord = true, Sign<nsConst>(c, rest); }},
    {"constructor ", InPascal, Note<&W::procedure>},
    {"#define ", Always,
     [](LineConverter& c, std::string_view rest) {
       return c.Statement("#define // " + std::string(TrimLeft(rest))), Step::Done;
     }},
    {"def ", [](const LineConverter& c) { return IsPythonLanguage(c.language) || IsRubyLanguage(c.language); },
     [](LineConverter& c, std::string_view rest) {
       c.has.routine = true;
       c.state.MakeTrunk(TrunkKind::Func);
       c.state.isCall = false;
       return Strip(c, rest);
     }},
    {"destructor ", InPascal, Note<&W::procedure>},
    {"dim ", Always, DimWord},
    {"else", [](const LineConverter& c) { return c.line.size() == 4; }, nullptr, "else"},
    {"else if", Always, nullptr, "elseif "},
    {"else  if", Always, nullptr, "elseif "},
    {"else ", Always, ElseWord},
    {"enum ", ForCTypes, DataType},
    {"enum ", [](const LineConverter& c) { return kOldBasic(c.language); }, EnumWord},
    {"export default ", InJavaScript, Exported},
    {"export ", InJavaScript, Exported},
    {"export ", Always, Sign<nsArgument>},
    {"extends ", Always, OfClassHead},
    {"extern ", Always, ExternWord},
    {"final ", Always, Sign<nsFinal>},
    {"friend ",
     [](const LineConverter& c) {
       const std::string rest = LowerCase(c.line.substr(7));
       return IsBasicLanguage(c.language) && HasWord(" function property sub ", rest.substr(0, rest.find(' ')));
     },
     [](LineConverter& c, std::string_view rest) { return c.isFriend = true, Strip(c, rest); }},
    {"function ", Always, Note<&W::function>},
    {"global ", Always, Sign<nsNative>},
    {"implements ", Always,
     [](LineConverter& c, std::string_view rest) { return c.Set(nsInterface), OfClassHead(c, rest); }},
    {"inline ", Always, Sign<nsArgument>},
    {"inherited ", Always,
     [](LineConverter& c, std::string_view rest) { return c.state.isCall = true, Sign<nsSync>(c, rest); }},
    {"interface ", Always, InterfaceWord},
    {"module ", [](const LineConverter& c) { return IsRubyLanguage(c.language); },
     [](LineConverter& c, std::string_view rest) {
       c.has.aClass = c.has.object = c.opensBlock = true;
       c.state.MakeTrunk(TrunkKind::Class);
       return Sign<nsConst>(c, rest);
     }},
    {"native ", Always, Sign<nsNative>},
    {"new ", [](const LineConverter& c) { return !InPascal(c); },
     [](LineConverter& c, std::string_view rest) {
       c.state.MakeTrunk(TrunkKind::Class);
       c.state.isCall = c.has.object = c.has.aNew = true;
       return Strip(c, rest);
     }},
    {"internal ", ForSharpClass, ClassWordInText},
    {"partial ", ForSharpClass, ClassWordInText},
    {"sealed ", ForSharpClass, ClassWordInText},
    {"private ", Always, Sign<nsPrivate>},
    {"private:", Always, Sign<nsPrivate>},
    {"procedure ", Always, Note<&W::procedure>},
    {"optional ", [](const LineConverter& c) { return IsBasicLanguage(c.language); }, Strip},
    {"byref ", Always, Strip},
    {"property get ", Always,
     [](LineConverter& c, std::string_view rest) {
       return c.has.function = kOldBasic(c.language), Note<&W::property>(c, rest);
     }},
    {"property let ", Always,
     [](LineConverter& c, std::string_view rest) {
       return c.has.procedure = kOldBasic(c.language), Note<&W::property>(c, rest);
     }},
    {"property set ", [](const LineConverter& c) { return IsBasicLanguage(c.language); },
     [](LineConverter& c, std::string_view rest) {
       c.has.procedure = c.has.property = c.has.setWord = true;
       return Strip(c, rest);
     }},
    {"property ", Always,
     [](LineConverter& c, std::string_view rest) {
       c.has.property = c.has.propertyWord = true;
       if (InPascal(c)) c.state.MakeLeaf(nkInOut);
       return Strip(c, rest);
     }},
    {"protected ", Always, Sign<nsProtected>},
    {"protected:", Always, Sign<nsProtected>},
    {"public ", Always,
     [](LineConverter& c, std::string_view rest) {
       c.has.publicWord = true;
       if (c.language == kBasic || c.state.leaf) c.Set(nsPublic);
       return Strip(c, rest);
     }},
    {"public:", Always,
     [](LineConverter& c, std::string_view rest) {
       if (c.state.leaf) c.Set(nsPublic);
       return Strip(c, rest);
     }},
    {"published ", Always, Sign<nsConst>},
    {"record ", ForClass, DataType},
    {"repeat until ", Always, nullptr, "repeat "},
    {"select case ", Always, nullptr, "switch "},
    {"set ", [](const LineConverter& c) { return !IsJavaScriptLanguage(c.language); },
     [](LineConverter& c, std::string_view rest) { return c.state.MakeLeaf(nkOut), Sign<nsSync>(c, rest); }},
    {"static ", Always, Sign<nsStatic>},
    {"struct ", ForClass, DataType},
    {"sub ", Always,
     [](LineConverter& c, std::string_view rest) {
       c.has.routine = true;
       c.state.MakeTrunk(TrunkKind::Func);
       c.state.isCall = false;
       return Strip(c, rest);
     }},
    {"synchronized ", [](const LineConverter& c) { return c.state.leaf || c.context.parentIsClass; }, Sign<nsSync>},
    {"template", Always, TemplateWord},
    {"transient ", Always, Note<&W::property>},
    {"throws ", ForThrown, Sign<nsThrows>},
    {"throw ", ForThrown, Sign<nsThrows>},
    {"throw(", ForThrownList, ThrownList},
    {"throws(", ForThrownList, ThrownList},
    {"type ", ForTypeHead, TypeWord},
    {"typedef struct ", ForClass, DataType},
    {"union ", ForClass, DataType},
    {"var ", InPascal,
     [](LineConverter& c, std::string_view rest) {
       if (!c.state.leaf && Contains(rest, ":")) c.state.MakeLeaf(nkOut);
       return ByReference(c, rest);
     }},
    {"virtual ", Always, VirtualWord},
    {"withevents ", [](const LineConverter& c) { return IsBasicLanguage(c.language); }, Note<&W::withEvents>},
    {"void ", [](const LineConverter& c) { return InJava(c) && c.line.starts_with("void "); }, Note<&W::isVoid>},
};

}  // namespace

Step LineConverter::TakePrefixWords() {
  // "public:" alone opens a section, and "catchAll" begins with no word.
  const auto begins = [&](const PrefixWord& prefix) {
    if (!StartsWithNoCase(line, prefix.word)) return false;
    const std::string_view rest = std::string_view(line).substr(prefix.word.size());
    return prefix.word.ends_with(':')
               ? !rest.empty()
               : Contains(" (", prefix.word.substr(prefix.word.size() - 1)) || !scan::IsIdentifier(rest.substr(0, 1));
  };
  while (true) {
    const auto* row = std::ranges::find_if(
        kPrefixWords, [&](const PrefixWord& prefix) { return begins(prefix) && prefix.fits(*this); });
    if (row == std::end(kPrefixWords)) return Step::Next;
    const std::string before = line;
    const std::string_view rest = std::string_view(before).substr(row->word.size());
    if (!row->change) {
      line = std::string(row->replacement).append(TrimLeft(rest));
      return Step::Next;
    }
    const Step step = row->change(*this, rest);
    if (step != Step::Next) return step == Step::Done ? step : Step::Next;
  }
}
