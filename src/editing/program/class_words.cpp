#include "editing/program/class_words.h"

#include "base/languages.h"
#include "base/modifiers.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"
#include "outline/type_heads.h"

namespace {

struct Row {
  LanguageSet languages;
  ClassWords words;
};
constexpr Row kRows[] = {
    {IsCppLanguage, {.base = "", .access = " $", .nothing = "void"}},
    {LanguageSet::Of(kCS), {.base = "base."}},
    {IsCLanguage, {.nothing = "void"}},
    {IsJavaLanguage, {.destructor = "finalize () $"}},
    {IsPythonLanguage,
     {.constructor = "__init__",
      .baseCall = "super().__init__",
      .base = "super().",
      .destructor = "__del__ ()",
      .self = "self",
      .field = "self.",
      .call = "self.",
      .hasTypes = false}},
    {IsRubyLanguage, {.constructor = "initialize", .base = "super", .field = "@", .hasTypes = false}},
    {IsJavaScriptLanguage, {.constructor = "constructor", .field = "this.", .call = "this.", .hasTypes = false}},
    {IsPhpLanguage,
     {.constructor = "__construct",
      .baseCall = "parent::__construct",
      .base = "parent::",
      .destructor = "__destruct ()",
      .field = "$this->",
      .call = "$this->",
      .variable = "$"}},
};
constexpr ClassWords kOthers;

struct Variable {
  std::string name;  // "count" of "@count" and "self.count"
  std::string field, type;
};
Variable VariableOf(int language, std::string_view variable, std::string_view text) {
  const ClassWords& words = ClassWordsOf(language);
  variable = words.NameOf(variable);
  return {std::string(variable), std::string(words.field).append(variable),
          words.hasTypes ? TypeOfValue(text, language) : ""};
}

std::string Comment(std::string_view text) { return text.empty() ? "" : " // " + std::string(text); }

std::string Head(const ClassWords& words, std::string_view verb, const Variable& variable, std::string_view type) {
  return std::string(verb) + WithFirst(variable.name.substr(variable.name.starts_with('#')), UpperCase) + " ()" +
         std::string(words.access) + Comment(type) + "\n" +
         (words.self.empty() ? "" : "\t" + std::string(words.self) + " (in) &\n");
}

}  // namespace

const ClassWords& ClassWordsOf(int language) {
  for (const Row& row : kRows) {
    if (row.languages(language)) return row.words;
  }
  return kOthers;
}

std::string_view UnsaidAccess(const Node* type) {
  const int language = GetTreeLanguage(type);
  const bool isPublic = IsPublicNode(type) || HasWord(" " + GetNodeHeadText(type) + " ", "public");
  return IsJavaLanguage(language) && isPublic && !IsEnumeration(type) ? " $" : ClassWordsOf(language).access;
}

std::string GetterLines(int language, std::string_view variable, std::string_view text) {
  const ClassWords& words = ClassWordsOf(language);
  const Variable found = VariableOf(language, variable, text);
  std::string type = found.type;
  if (IsCppLanguage(language) && type.ends_with(']')) type = "const " + type.substr(0, type.find('[')) + " *";
  return Head(words, "get", found, type) + "\t" + found.field + " (in)\n\treturn ()\n";
}

bool IsTypeDefinition(const Node* node) {
  const Node* owner = MemberOwner(node);
  return IsClassNode(node) && (!IsFuncOrVirtualNode(owner) || !owner->Parent() || HoldsDeclarations(owner));
}

std::string BaseInCalls(const Node* base) {
  const std::string_view asked = ClassWordsOf(GetTreeLanguage(base)).base;
  return asked.empty() ? base->rec.name + "::" : std::string(asked);
}

std::string TypeOfValue(std::string_view text, int language) {
  std::string type(Trim(SplitAtDoubleSpace(text).head));
  while (IsCppLanguage(language) && (type.ends_with(" final") || type.ends_with(" override")))
    type = TrimRight(std::string_view(type).substr(0, type.rfind(' ')));
  return std::string(BehindModifiers(type, language));
}

bool IsArrayOfObject(const Node* variable) {
  const int language = GetTreeLanguage(variable);
  return IsCOrCppLanguage(language) && language != kCS &&
         TypeOfValue(GetNodeHeadText(variable), language).ends_with(']');
}

bool CanBeSet(const Node* variable) {
  const std::string head = GetNodeHeadText(variable);
  const std::string type = " " + std::string(Trim(SplitAtDoubleSpace(head).head)) + " ";
  const bool isPointer = type.ends_with("* ");  // "const char *"
  const bool isFixed = HasWord(type, "final") || HasWord(type, "readonly") || (HasWord(type, "const") && !isPointer);
  return !IsFinalNode(variable) && !IsConstNode(variable) && !isFixed && !IsArrayOfObject(variable);
}

std::string SetterLines(int language, std::string_view variable, std::string_view text) {
  const ClassWords& words = ClassWordsOf(language);
  const Variable found = VariableOf(language, variable, text);
  const std::string value = "\t" + words.ParameterFor(found.name) + " (in)";
  return Head(words, "set", found, words.nothing) + value + " &" + Comment(found.type) + "\n" + value + "\n\t" +
         found.field + " (out)\n";
}
