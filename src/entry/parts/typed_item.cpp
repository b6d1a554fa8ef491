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

class Normalizer {
 public:
  Normalizer(std::string_view text, EntryState& choice, int language)
      : text_(text), choice_(choice), language_(language) {}

  TypedItem Run() {
    text_ = WithTypeOfPascal();
    text_ = WithCondition();
    if (IsPerlLanguage(language_) && option::GenVarRef && choice_.Kind() != nkIn && choice_.Kind() != nkClass &&
        text_.size() > 1 && text_[0] == '$') {
      text_.erase(0, 1);
    }
    text_ = WithValue();
    const std::string operation = text_.starts_with("operator") ? Tail(text_, 8) : "";
    if (BeginsWithOperator(operation)) text_ = operation;
    text_ = WithDeclaration();
    if (text_.starts_with(" %% ")) return {"_ // " + text_.substr(4)};
    text_ = WithNote();
    const bool isDirective = IsDirective();
    return {WithTarget(isDirective || IsTextLanguage(language_)), isDirective};  // "var one, var two"
  }

 private:
  size_t Find(std::string_view token) const { return PosOutsideQuotes(token, text_, language_); }

  // "x: Integer" gives "x // Integer".
  std::string WithTypeOfPascal() const {
    const TextPair parts = SplitAt(text_, ":");
    const bool isDeclared = IsPascalLanguage(language_) && !Contains(text_, "//") && !parts.after.empty();
    return isDeclared && parts.after[0] != '=' ? Head(parts.before, npos) + " // " + Tail(parts.after, 0) : text_;
  }

  std::string WithCondition() {
    if (option::DeconstructConditionExpOnEntering || IsTextLanguage(language_)) return text_;  // "if it rains"
    const size_t size = SizeOfControlWord(text_, language_), comment = text_.find(" // ");
    if (size == 0) return text_;
    std::string word = text_.substr(0, size);
    if (word == "else if") word = IsPythonLanguage(language_) ? "elif" : "elseif";
    if (comment == size) return word + text_.substr(size);
    if (comment != npos) {
      if (choice_.isConverted || IsPythonLanguage(language_) || text_.substr(comment + 4).starts_with(' '))
        return text_;
      text_.replace(comment, 4, " %% ");  // it would take the bracket behind the condition with it
    }
    return word + " // " + Tail(text_, size);
  }

  // "x = 5" gives "x //  5"; what goes to a stream keeps its operator for the generator.
  std::string WithValue() {
    const size_t comment = Find("//");
    if (comment != npos) {
      const std::string value = text_.substr(comment + 2);
      const std::string_view constant = TrimLeft(value);
      const bool isPlain =
          comment > 0 && choice_.Kind() == nkOut && !IsStyleSheetLanguage(language_) && !Contains(value, "  ");
      if (!isPlain || !IsConstantValue(constant, language_)) return text_;
      return Head(text_, comment) + " //  " + std::string(constant);
    }
    const bool splitsAll = !choice_.closedWithModifier && !option::DeconstructRValueOnEntering;
    // "name= value", "f { a = 1 }"
    const bool mayHold = IsRubyLanguage(language_) || (IsJavaScriptLanguage(language_) && Contains(text_, " {"));
    const bool isDefinition = mayHold && choice_.isConverted && !choice_.leaf;
    if (const size_t at = isDefinition ? npos : FindAssignment(text_, language_); at != npos) {
      const std::string value = Tail(text_, at + 1);
      if (!splitsAll && !IsLiteralText(value, language_)) return text_;
      choice_.SetKind(nkOut);
      return Head(text_, at) + " //  " + value;
    }
    for (const auto& [stream, operation] : {std::pair{"cout", "<<"}, {"cin", ">>"}}) {
      const size_t shift = Find(operation);
      const bool isData = IsCppLanguage(language_) && choice_.Kind() == nkOut && shift != npos;
      if (isData && Trim(text_.substr(0, shift)) == stream)
        return Head(text_, shift) + " //  " + Tail(text_, shift + 2);
    }
    return text_;
  }

  // "int a, b" gives "a, b // int", "int a //  5" gives "a // int  5".
  std::string WithDeclaration() const {
    if (text_ == "{") return "_";
    if (EqualsNoCase(text_, "while 1") || EqualsNoCase(text_, "while true"))
      return "while //" + LowerCase(text_.substr(5));
    const size_t comment = text_.find("//"), end = comment == npos ? text_.size() : comment - 1;
    const bool isData = choice_.leaf && !choice_.isConverted;
    size_t blank = 0;  // behind the type, which may be "unsigned int *"
    for (size_t next = text_.find(' '); next < end; next = text_.find(' ', next + 1)) {
      const std::string_view word = std::string_view(text_).substr(0, next).substr(blank ? blank + 1 : 0);
      const std::string_view name = word.substr(0, word.find_last_not_of('*') + 1);
      const bool isType = IsBuiltinType(name, language_) || (isData && blank == 0 && LooksLikeType(name, language_));
      if (name.empty() ? blank == 0 : !isType) break;
      blank = next;
    }
    if (blank == 0) return text_;
    const std::string type = Head(text_, blank), rest = text_.substr(blank + 1);
    const size_t value = rest.find("//  ");
    if (value != npos) return Head(rest, value) + " // " + type + "  " + rest.substr(value + 4);
    return Contains(rest, "//") ? text_ : rest + " // " + type;
  }

  // "x %% why" gives "x // %% why", "___" three empty rows.
  std::string WithNote() const {
    if (Find("//") != npos) return text_;
    const TextPair parts = SplitAt(text_, "%%");
    const std::string name(TrimRight(parts.before)), note(TrimLeft(parts.after));
    if (parts.found) return note.empty() ? name : name + " // %% " + note;
    const bool isEmpty = !text_.empty() && text_.find_first_not_of('_') == npos;
    return isEmpty ? "_" + Repeat(",_", text_.size() - 1) : text_;
  }

  bool IsDirective() const {
    constexpr std::string_view kJavaWords = " case _comment import package ";
    constexpr std::string_view kWords =
        " $define $else $if $ifdef $ifndef $ifopt $undef #define #else #if #ifdef #ifndef #include #undef case "
        "_comment enum friend import inherited package record struct typedef use uses using ";
    const size_t end = std::min(text_.find(' '), text_.find("//"));
    return end != npos && HasWord(IsJavaLanguage(language_) ? kJavaWords : kWords, LowerCase(text_.substr(0, end)));
  }

  // Of "a.b = 5" the object is the node, and its member belongs into the text: "a = 5 // .b".
  std::string WithTarget(bool isLedByKeyword) const {
    if (const size_t at = text_.find("= new "); at != npos) return Head(text_, at) + " //  " + Tail(text_, at + 2);
    if (const size_t value = text_.find("//  "); value != npos)
      return choice_.Kind() == nkOut ? WithMember(Head(text_, value), Tail(text_, value + 4)) : text_;
    if (isLedByKeyword) return text_;
    if (StartsWithNoCase(text_, "var ")) return Head(text_.substr(4), npos) + " // var";
    if ((choice_.isCall || IsKeyword(text_, language_)) && !choice_.leaf) {
      const std::string value = StartsWithNoCase(text_, "return ") && Find("=") == npos ? Tail(text_, 7) : "";
      return IsConstantValue(value, language_) ? "return // " + value : text_;
    }
    // "a.b" that nothing is assigned to, as it was typed, is the name of its node.
    const bool isName =
        !choice_.isConverted && !IsPascalLanguage(language_) && FindAssignment(text_, language_) == npos;
    return choice_.Kind() == nkOut && Find("//") == npos && !isName ? WithMember(text_, {}) : text_;
  }

  std::string WithMember(const std::string& target, const std::string& value) const {
    const size_t at = FindAssignment(target, language_);
    const std::string name = Head(target, at);
    size_t end = ExtractMemberAccessObject(name, false, language_).object.size();
    if (end == 0 && IsPascalLanguage(language_)) end = PosOutsideQuotes("^", name, language_);
    if (end == 0 || end == npos) return text_;
    return name.substr(0, end) + (at == npos ? "" : " = " + Tail(target, at + 1)) + " // " + name.substr(end) +
           (value.empty() ? "" : "  " + value);
  }

  std::string text_;
  EntryState& choice_;
  int language_;
};

}  // namespace

TypedItem NormalizeTypedItemText(std::string_view text, EntryState& choice, int language) {
  if (text == "%%") return {std::string(text)};
  return Normalizer(text, choice, language).Run();
}
