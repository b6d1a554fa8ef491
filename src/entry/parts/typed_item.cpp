#include "entry/parts/typed_item.h"

#include <algorithm>

#include "base/text.h"
#include "base/vocabulary.h"
#include "base/words.h"
#include "entry/words/scan.h"
#include "entry/words/typed_words.h"
#include "outline/node_kinds.h"
#include "outline/source_scan.h"
#include "outline/text_scan.h"
#include "settings/option.h"

namespace {

using scan::Head, scan::Tail, scan::npos;

// The "=" of an assignment: not that of "==" or "+=".
size_t FindAssignment(std::string_view text, int language) {
  if (text.starts_with("operator")) return npos;
  for (TopLevelScan scan(text, language, TopLevelScan::kQuotes); scan.Next();) {
    const size_t at = scan.At();
    if (*scan != '=' || at == 0) continue;
    const bool isPart = Contains("+-*/|&!<>~=%^.:", text.substr(at - 1, 1)) ||
                        (at + 1 < text.size() && Contains("~=>", text.substr(at + 1, 1)));
    if (!isPart) return at;
  }
  return npos;
}

struct Normalizer {
  std::string text;
  EntryState& choice;
  int language;

  TypedItem Run() {
    text = WithTypeOfPascal();
    text = WithCondition();
    if (IsPerlLanguage(language) && option::GenVarRef && choice.Kind() != nkIn && choice.Kind() != nkClass &&
        text.size() > 1 && text[0] == '$') {
      text.erase(0, 1);
    }
    text = WithValue();
    const std::string operation = text.starts_with("operator") ? Tail(text, 8) : "";
    if (BeginsWithOperator(operation)) text = operation;
    text = WithDeclaration();
    if (text.starts_with(" %% ")) return {"_ // " + text.substr(4)};
    text = WithNote();
    const bool isDirective = IsDirective();
    return {WithTarget(isDirective || IsTextLanguage(language)), isDirective};  // "var one, var two"
  }

  size_t Find(std::string_view token) const { return PosOutsideQuotes(token, text, language); }

  // "x: Integer" gives "x // Integer".
  std::string WithTypeOfPascal() const {
    const TextPair parts = SplitAt(text, ":");
    const bool isDeclared = IsPascalLanguage(language) && !Contains(text, "//") && !parts.after.empty();
    return isDeclared && parts.after[0] != '=' ? Head(parts.before, npos) + " // " + Tail(parts.after, 0) : text;
  }

  std::string WithCondition() {
    if (option::DeconstructConditionExpOnEntering || IsTextLanguage(language)) return text;  // "if it rains"
    const size_t size = SizeOfControlWord(text, language), comment = text.find(" // ");
    if (size == 0) return text;
    std::string word = text.substr(0, size);
    if (word == "else if") word = IsPythonLanguage(language) ? "elif" : "elseif";
    if (comment == size) return word + text.substr(size);
    if (comment != npos) {
      if (choice.isConverted || IsPythonLanguage(language) || text.substr(comment + 4).starts_with(' ')) return text;
      text.replace(comment, 4, " %% ");  // it would take the bracket behind the condition with it
    }
    return word + " // " + Tail(text, size);
  }

  // "x = 5" gives "x //  5"; what goes to a stream keeps its operator for the generator.
  std::string WithValue() {
    const size_t comment = Find("//");
    if (comment != npos) {
      const std::string value = text.substr(comment + 2);
      const std::string_view constant = TrimLeft(value);
      const bool isPlain =
          comment > 0 && choice.Kind() == nkOut && !IsStyleSheetLanguage(language) && !Contains(value, "  ");
      if (!isPlain || !IsConstantValue(constant, language)) return text;
      return Head(text, comment) + " //  " + std::string(constant);
    }
    const bool splitsAll = !choice.closedWithModifier && !option::DeconstructRValueOnEntering;
    // "name= value", "f { a = 1 }"
    const bool mayHold = IsRubyLanguage(language) || (IsJavaScriptLanguage(language) && Contains(text, " {"));
    const bool isDefinition = mayHold && choice.isConverted && !choice.leaf;
    if (const size_t at = isDefinition ? npos : FindAssignment(text, language); at != npos) {
      const std::string value = Tail(text, at + 1);
      if (!splitsAll && !IsLiteralText(value, language)) return text;
      choice.SetKind(nkOut);
      return Head(text, at) + " //  " + value;
    }
    const size_t shift = Find(TrimLeft(text).starts_with("cin") ? ">>" : "<<");
    const bool isStream =
        shift != npos && HasWord(" cin cout ", Trim(text.substr(0, shift))) && IsCppLanguage(language);
    return isStream && choice.Kind() == nkOut ? Head(text, shift) + " //  " + Tail(text, shift + 2) : text;
  }

  // "int a, b" gives "a, b // int", "int a //  5" gives "a // int  5".
  std::string WithDeclaration() const {
    if (text == "{") return "_";
    if (EqualsNoCase(text, "while 1") || EqualsNoCase(text, "while true"))
      return "while //" + LowerCase(text.substr(5));
    const size_t comment = text.find("//"), end = comment == npos ? text.size() : comment - 1;
    const bool isData = choice.leaf && !choice.isConverted;
    size_t blank = 0;  // behind the type, which may be "unsigned int *"
    for (size_t next = text.find(' '); next < end; next = text.find(' ', next + 1)) {
      const std::string_view word = std::string_view(text).substr(0, next).substr(blank ? blank + 1 : 0);
      const std::string_view name = word.substr(0, word.find_last_not_of('*') + 1);
      const bool isType = IsBuiltinType(name, language) || (isData && blank == 0 && LooksLikeType(name, language));
      if (name.empty() ? blank == 0 : !isType) break;
      blank = next;
    }
    if (blank == 0) return text;
    const std::string type = Head(text, blank), rest = text.substr(blank + 1);
    const size_t value = rest.find("//  ");
    if (value != npos) return Head(rest, value) + " // " + type + "  " + rest.substr(value + 4);
    return Contains(rest, "//") ? text : rest + " // " + type;
  }

  // "x %% why" gives "x // %% why", "___" three empty rows.
  std::string WithNote() const {
    if (Find("//") != npos) return text;
    const TextPair parts = SplitAt(text, "%%");
    const std::string name(TrimRight(parts.before)), note(TrimLeft(parts.after));
    if (parts.found) return note.empty() ? name : name + " // %% " + note;
    const bool isEmpty = !text.empty() && text.find_first_not_of('_') == npos;
    return isEmpty ? "_" + Repeat(",_", text.size() - 1) : text;
  }

  bool IsDirective() const {
    constexpr std::string_view kJavaWords = " case _comment import package ";
    constexpr std::string_view kWords =
        " $define $else $if $ifdef $ifndef $ifopt $undef #define #else #if #ifdef #ifndef #include #undef case "
        "_comment enum friend import inherited package record struct typedef use uses using ";
    const size_t end = std::min(text.find(' '), text.find("//"));
    return end != npos && HasWord(IsJavaLanguage(language) ? kJavaWords : kWords, LowerCase(text.substr(0, end)));
  }

  // Of "a.b = 5" the object is the node, and its member belongs into the text: "a = 5 // .b".
  std::string WithTarget(bool isLedByKeyword) const {
    if (const size_t at = text.find("= new "); at != npos) return Head(text, at) + " //  " + Tail(text, at + 2);
    if (const size_t value = text.find("//  "); value != npos)
      return choice.Kind() == nkOut ? WithMember(Head(text, value), Tail(text, value + 4)) : text;
    if (isLedByKeyword) return text;
    if (StartsWithNoCase(text, "var ")) return Head(text.substr(4), npos) + " // var";
    if ((choice.isCall || IsKeyword(text, language)) && !choice.leaf) {
      const std::string value = StartsWithNoCase(text, "return ") && Find("=") == npos ? Tail(text, 7) : "";
      return IsConstantValue(value, language) ? "return // " + value : text;
    }
    // "a.b" that nothing is assigned to, as it was typed, is the name of its node.
    const bool isName = !choice.isConverted && !IsPascalLanguage(language) && FindAssignment(text, language) == npos;
    return choice.Kind() == nkOut && Find("//") == npos && !isName ? WithMember(text, {}) : text;
  }

  std::string WithMember(const std::string& target, const std::string& value) const {
    const size_t at = FindAssignment(target, language);
    const std::string name = Head(target, at);
    size_t end = ExtractMemberAccessObject(name, false, language).object.size();
    if (end == 0 && IsPascalLanguage(language)) end = PosOutsideQuotes("^", name, language);
    if (end == 0 || end == npos) return text;
    return name.substr(0, end) + (at == npos ? "" : " = " + Tail(target, at + 1)) + " // " + name.substr(end) +
           (value.empty() ? "" : "  " + value);
  }
};

}  // namespace

TypedItem NormalizeTypedItemText(std::string_view text, EntryState& choice, int language) {
  if (text == "%%") return {std::string(text)};
  return Normalizer{std::string(text), choice, language}.Run();
}
