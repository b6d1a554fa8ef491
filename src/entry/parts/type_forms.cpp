#include <algorithm>

#include "base/language_facts.h"
#include "base/text.h"
#include "entry/parts/line_converter.h"
#include "entry/words/scan.h"

namespace {

using scan::npos;

// "enum Color : int {"
bool TakeDataType(LineConverter& c) {
  constexpr std::string_view kTypes[] = {"typedef enum", "typedef struct", "typedef union", "enum class",
                                         "enum struct",  "enum",           "struct",        "union"};
  const auto* word = std::ranges::find_if(kTypes, [&](std::string_view each) {
    return c.line.starts_with(each) && Contains(" ", c.line.substr(each.size(), 1));
  });
  if (word == std::end(kTypes) || !c.opensBlock) return false;
  const size_t colon = scan::FindTopLevel(":", c.line);
  const std::string name = scan::Tail(scan::Head(c.line, colon), word->size());
  std::string bases, type;
  if (colon != npos && word->starts_with("enum")) {
    type = " : " + scan::Tail(c.line, colon + 1);
  } else if (colon != npos) {
    bases = " " + c.ConvertMembers(std::string_view(c.line).substr(colon + 1));
  }
  c.line = (name.empty() ? "_" : name) + bases + " // " + std::string(*word) + type;
  return c.has.object = true;
}

// "class Foo : public Bar {"
bool TakeClass(LineConverter& c) {
  if (!c.has.aClass || (!c.opensBlock && c.Is(IsJavaLanguage))) return false;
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
  return true;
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

}  // namespace

bool TakeKeyword(LineConverter& c) {
  const size_t blank = scan::FindTopLevel(" ", c.line);
  const bool isKeyword = blank != npos && c.IsKeyword(c.line.substr(0, blank));
  if (isKeyword) c.Statement(DividedAt(c.line, blank));
  return isKeyword;
}

Step LineConverter::ConvertTypeForms() {
  const auto leave = [&](TNodeKind kind) { return state.MakeLeaf(kind), Step::Next; };  // data is for the next stage
  if (state.leaf) return Step::Next;
  if (Is(IsCOrCppLanguage | IsJavaLanguage) && (TakeDataType(*this) || TakeClass(*this))) return Step::Finish;
  const std::vector<std::string> words = Split(line, " ");
  const bool isOfType = words.size() > 2 && HasWord(" enum struct union ", words[0]);  // struct Point p
  if (Is(IsCOrCppLanguage) && isOfType && AreDeclarationWords(words)) return leave(nkOut);
  if (TakeKeyword(*this)) return Step::Finish;
  if (Is(IsRubyLanguage) && has.aClass) line = ReplaceAll(line, " < ", " ");
  if (Is(IsPerlLanguage) && scan::FindTopLevel("=~", line) != npos) return leave(nkInOut);
  // A declaration ends with its name there, so two words without an operator are one.
  const bool hasTypeAndName =
      Is(WritesTypes) && words.size() > 1 && !Contains("*&", words[0].substr(0, 1)) && AreDeclarationWords(words);
  if (Is(IsCSharpLanguage) && opensBlock && !has.object && hasTypeAndName) {
    const size_t name = std::min(line.find(" this["), scan::FindTypeNameSplit(line));  // "int this[int i] {"
    return Statement(scan::Tail(line, name) + " // " + scan::Head(line, name));
  }
  if (has.object || opensBlock || IsKeyword(line)) return Step::Finish;
  const auto isStep = [&](std::string_view sign) { return line.starts_with(sign) || line.ends_with(sign); };
  if (isStep("++") || isStep("--")) return leave(nkInOut);
  const bool isMember = has.publicWord || (state.signs & (nsStatic | nsPrivate | nsProtected));
  if (Is(IsPhpLanguage) && isMember && line.starts_with('$') && scan::IsIdentifier(line)) return leave(nkOut);
  return IsDataDeclaration(line) || hasTypeAndName ? leave(nkOut) : Step::Finish;
}
