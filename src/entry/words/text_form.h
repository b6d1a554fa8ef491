// What a text is wherever it stands: a title, names, or a line of source. Its place can tell more (typed/typed_form.h).
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/words/typed_words.h"
#include "outline/title_marks.h"

enum class TypedForm {
  Title,       // in the outline's own way: "show", "x (in) & // int", "if // a > b"
  Name,        // names alone, "show", "int x", which can be a title or source: their place tells
  Source,      // a line of source, which may be an empty one of a text
  EndOfBlock,  // "}": it has no node of its own
  RowTitle,    // typed over a row: another title for it alone
  Argument,    // typed over what a routine takes or a call is given: another one, "long n", "x + 1"
  Shown        // typed over a row: what stood there, as a title or as its line of source
};
inline bool IsTitle(TypedForm form) { return form != TypedForm::Source && form != TypedForm::EndOfBlock; }

// A text with its words.
struct TextWords {
  std::string_view text;
  int language = 0;

  // Its words. A title has its text behind "//", a line of source a remark.
  size_t mark = FindTitleMark("//", text, language);
  std::string_view head = TrimRight(text.substr(0, mark));
  std::vector<std::string> words = WordsOf(head);
  bool hasText = mark != text.npos, isOne = words.size() == 1;
  bool isLed = words.size() > 1 && LeadsStatement(words[0], language);
  bool areNames = std::ranges::all_of(words, IsNameWord);

  bool IsComment() const { return TokensOf(text, language).code.empty(); }
  bool IsList() const { return isOne && Contains(head, ","); }  // "a, b"
  bool HoldsWords() const;                                      // "area () do this"
};

TypedForm FormOf(std::string_view text, int language);

// The first rule of a table that fits says what a text is.
template <class Text>
struct FormRule {
  bool (Text::*fits)() const;
  TypedForm form;
};
template <class Text, size_t kCount>
TypedForm FirstThatFits(const FormRule<Text> (&rules)[kCount], const Text& text, TypedForm otherwise) {
  const auto* const rule = std::ranges::find_if(rules, [&](const auto& each) { return (text.*each.fits)(); });
  return rule == std::end(rules) ? otherwise : rule->form;
}
