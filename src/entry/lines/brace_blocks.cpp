// What the brackets of a source hold: the statements of a block, the elements of a list, a value. What stands around
// them answers that, so that any bracket can be asked at any time.
#include "base/block_words.h"
#include "base/language_facts.h"
#include "entry/lines/brace_reader.h"

size_t BraceReader::WordOf(size_t first) const {
  while (Text(first) == "}") first = Next(first);
  const bool isAwaited = Text(first) == "await" && IsBlockWord(Text(Next(first)), language_);
  return isAwaited ? Next(first) : first;
}

size_t BraceReader::EndOfHead(size_t first) const {
  if (!Is(AllowsSingleStatement) || (Text(first) == "}" && Text(Next(first)) == "while")) return npos;
  first = WordOf(first);
  if (Text(first) == "else" && Text(Next(first)) == "if") first = Next(first);
  const BlockWord* const word = FindBlockWord(Text(first), language_);
  if (!word || !word->end.empty()) return npos;
  if (word->head == BlockWord::Alone) return Text(Next(first)) == ":" ? npos : first;  // "else:" has an "endif"
  size_t open = Next(first);
  if (StandsBeforeCondition(Text(open), language_)) open = Next(open);
  const bool isHead = Text(open) == "(" && partner_[open] != npos && Text(Next(partner_[open])) != ":";
  return isHead ? partner_[open] : npos;  // "foreach ($a as $b):" has an "endforeach"
}

bool BraceReader::HoldsValues(size_t bracket) const {
  if (Text(bracket) != "{") return true;
  const size_t before = Before(bracket);
  if (Text(before) == "{") return HoldsValues(before);
  if (HasWord(words_.beforeValues, Text(before))) return !IsLabelColon(before);
  return IsEnum(bracket) || FillsValue(bracket);
}

bool BraceReader::IsLabelColon(size_t at) const {
  const size_t name = Before(at);
  if (Text(at) != ":" || name == npos) return false;
  if (AnyBefore(at, " ; { } ", [&](size_t each) { return HasWord(" case default ", Text(each)); })) return true;
  const size_t before = Before(name), around = BracketAround(0, at);
  const bool isFirst =
      before == npos || HasWord(" ; { } ", Text(before)) || (BeginsItsLine(name) && !GoesOn(Text(before), Text(name)));
  return isFirst && !IsSign(Text(name)) &&
         !(IsOpening(Text(around)) && HoldsValues(around));  // "again: {", but not "a = {b: {"
}

bool BraceReader::IsEnum(size_t brace) const {
  if (Is(IsPhpLanguage)) return false;  // whose constants are statements, "case Big = 'b';"
  return AnyBefore(brace, " ; { } ) ( = ", [&](size_t at) { return Text(at) == "enum"; });
}

bool BraceReader::OpensBody(size_t first, size_t brace) const {
  if (HoldsValues(brace)) return false;
  first = WordOf(first);
  return first == brace || IsBlockWord(Text(first), language_) || Text(Before(brace)) == "try" ||
         IsLabelColon(Before(brace)) || DeclaresBody(first, brace);
}

// "int add(int a) {", "class A : B {", "static {", and not "list = map(a) {".
bool BraceReader::DeclaresBody(size_t first, size_t brace) const {
  bool hasTail = false;
  for (size_t at = first; at < brace; at = Behind(at)) {
    const std::string_view text = Text(at);
    if (DeclaresName(at)) return !IsType(at) || OpensType(first, brace);
    hasTail = hasTail || HasWord(words_.behindParameters, text);
    if (!hasTail && HasWord(words_.inValue, text)) return false;
  }
  while (Next(first) < brace && IsModifier(Text(first), language_)) first = Next(first);
  const bool isName = Next(first) == brace && !IsSign(Text(first));  // "public Point {" of a record in Java
  return isName || hasTail || EndsRoutineHead(brace);
}

bool BraceReader::GoesOn(std::string_view text, std::string_view behind) {
  constexpr std::string_view kBetween =  // two values
      " ? : . -> :: && || \?\? + - * / % , = == === != !== =~ !~ < > <= >= << >> >>> | & ^ => in extends instanceof "
      "+= -= *= /= .= %= &= |= ^= <<= >>= >>>= **= ||= &&= \?\?= ";
  return HasWord(kBetween, text) || HasWord(kBetween, behind) || HasWord(" ( [ ! ~ new typeof else ", text) ||
         HasWord(" ?. ) ] ", behind);
}
