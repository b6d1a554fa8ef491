#include <algorithm>

#include "base/language_facts.h"
#include "base/text.h"
#include "entry/parts/line_converter.h"
#include "entry/words/scan.h"

namespace {

using scan::npos;

Step TakeDataType(LineConverter& c) {
  constexpr std::string_view kTypes[] = {"typedef enum", "typedef struct", "typedef union", "enum class",
                                         "enum struct",  "enum",           "struct",        "union"};
  const auto* word = std::ranges::find_if(kTypes, [&](std::string_view each) {
    return c.line.starts_with(each) && Contains(" ", c.line.substr(each.size(), 1));
  });
  if (word == std::end(kTypes) || (!c.opensBlock && !(c.has.aClass && !c.Is(IsJavaLanguage)))) return Step::Next;
  const size_t colon = scan::FindTopLevel(":", c.line);
  const std::string name = scan::Tail(scan::Head(c.line, colon), word->size());
  std::string bases, type;
  if (colon != npos && word->starts_with("enum")) {
    type = " : " + scan::Tail(c.line, colon + 1);
  } else if (colon != npos) {
    bases = " " + c.ConvertMembers(std::string_view(c.line).substr(colon + 1));
  }
  c.line = (name.empty() ? "_" : name) + bases + " // " + std::string(*word) + type;
  c.has.object = true;
  return Step::Finish;
}

Step TakeClass(LineConverter& c) {
  if (!c.has.aClass || (!c.opensBlock && c.Is(IsJavaLanguage))) return Step::Next;
  const size_t colon = scan::FindTopLevel(":", c.line), blank = scan::FindTopLevel(" ", c.line);
  std::string name = scan::Head(c.line, colon);
  const bool isFinal = c.Is(IsCppLanguage) && name.ends_with(" final");
  if (isFinal) name = scan::Head(name, name.size() - 6);
  if (colon != npos) name += " " + c.ConvertMembers(std::string_view(c.line).substr(colon + 1));
  if (colon != npos || isFinal) {
    c.line = WithText(name, isFinal ? "final" : "");
  } else if (blank != npos) {
    c.line = scan::Head(c.line, blank) + " " + scan::Tail(c.line, blank);
  }
  return Step::Finish;
}

// Parts of a type and the name: "std::vector<int>", "char*", "x[5],".
bool AreDeclarationWords(const std::vector<std::string>& words) {
  const auto isName = [](char c) { return scan::IsIdentifier({&c, 1}); };
  return std::ranges::all_of(words, [&](std::string_view word) {
    word.remove_prefix(std::min(word.find_first_not_of("*&"), word.size()));
    return !word.empty() && isName(word[0]) && std::ranges::all_of(word, [&](char c) {
      return isName(c) || IsDigit(c) || Contains("<>:,*&[]", {&c, 1});
    });
  });
}

// Data is the matter of the next stage.
Step Leave(LineConverter& c, bool isData, TNodeKind kind) {
  if (!isData) return Step::Next;
  c.state.MakeLeaf(kind);
  return Step::NextStage;
}

Step LeaveVariableOfType(LineConverter& c) {
  const std::vector<std::string> words = Split(c.line, " ");
  return Leave(c, words.size() > 2 && HasWord(" enum struct union ", words[0]) && AreDeclarationWords(words), nkOut);
}

Step DropBaseMark(LineConverter& c) {
  if (c.has.aClass) c.line = ReplaceAll(c.line, " < ", " ");
  return Step::Next;
}

Step LeaveMatch(LineConverter& c) { return Leave(c, scan::FindTopLevel("=~", c.line) != npos, nkInOut); }

// A declaration ends with its name there, so two words without an operator are one.
bool HoldsTypeAndName(const LineConverter& c) {
  const std::vector<std::string> words = Split(c.line, " ");
  return c.Is(WritesTypes) && words.size() > 1 && !Contains("*&", words[0].substr(0, 1)) && AreDeclarationWords(words);
}

Step TakeProperty(LineConverter& c) {
  if (!c.opensBlock || c.has.object || !HoldsTypeAndName(c)) return Step::Next;
  const size_t name = std::min(c.line.find(" this["), scan::FindTypeNameSplit(c.line));  // "int this[int i] {"
  return c.Statement(scan::Tail(c.line, name) + " // " + scan::Head(c.line, name));
}

Step TakeHead(LineConverter& c) {
  return c.has.object || c.opensBlock || c.IsKeyword(c.line) ? Step::Finish : Step::Next;
}

Step LeaveStep(LineConverter& c) {
  const auto isStep = [&](std::string_view sign) { return c.line.starts_with(sign) || c.line.ends_with(sign); };
  return Leave(c, isStep("++") || isStep("--"), nkInOut);
}

Step LeaveMember(LineConverter& c) {
  const bool isMember = c.has.publicWord || (c.state.signs & (nsStatic | nsPrivate | nsProtected));
  return Leave(c, isMember && c.line.starts_with('$') && scan::IsIdentifier(c.line), nkOut);
}

Step LeaveDeclaration(LineConverter& c) {
  const bool isData = c.IsDataDeclaration(c.line) || HoldsTypeAndName(c);
  return isData ? Leave(c, true, nkOut) : Step::Finish;
}

constexpr LineRule kForms[] = {
    {IsCOrCppLanguage | IsJavaLanguage, TakeDataType},  // enum Color : int {
    {IsCOrCppLanguage | IsJavaLanguage, TakeClass},     // class Foo : public Bar {
    {IsCOrCppLanguage, LeaveVariableOfType},            // struct Point p
    {kAnyLanguage, TakeKeyword},                        // goto end
    {IsRubyLanguage, DropBaseMark},                     // class Foo < Bar
    {IsPerlLanguage, LeaveMatch},                       // $x =~ s/a/b/
    {IsCSharpLanguage, TakeProperty},                   // int Count {
    {kAnyLanguage, TakeHead},                           // try {
    {kAnyLanguage, LeaveStep},                          // i++
    {IsPhpLanguage, LeaveMember},                       // public static $count
    {kAnyLanguage, LeaveDeclaration},                   // unsigned int x
};

}  // namespace

Step TakeKeyword(LineConverter& c) {
  const size_t blank = scan::FindTopLevel(" ", c.line);
  const bool isKeyword = blank != npos && c.IsKeyword(c.line.substr(0, blank));
  return isKeyword ? c.Statement(DividedAt(c.line, blank)) : Step::Next;
}

Step LineConverter::ConvertTypeForms() { return state.leaf ? Step::Next : Apply(kForms); }
