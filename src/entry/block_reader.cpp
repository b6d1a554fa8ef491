#include "entry/block_reader.h"

#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "entry/statement_terms.h"

size_t BlockReader::EndOfHead(size_t first) const {
  if (Text(first) == "}" && Text(Next(first)) == "while") return npos;
  while (Text(first) == "}") first = Next(first);
  if (Is(IsPerlLanguage | IsStyleSheetLanguage)) return npos;
  std::string_view word = Text(first);
  if (word == "else" && Text(Next(first)) == "if") first = Next(first), word = "if";
  if (word == "else" || word == "do") return first;
  if (!HasWord(" elseif fixed for foreach if lock switch synchronized using while ", word)) return npos;
  const bool hasOther = HasWord(" await constexpr ", Text(Next(first)));
  const size_t open = hasOther ? Next(Next(first)) : Next(first);
  const bool isHead = Text(open) == "(" && partner_[open] != npos && Text(Next(partner_[open])) != ":";
  return isHead ? partner_[open] : npos;  // "foreach ($a as $b):" has an "endforeach"
}

size_t BlockReader::Before(size_t at) const {
  while (at > 0) {
    if (!IsComment(--at)) return at;
  }
  return npos;
}

bool BlockReader::HoldsValues(size_t brace) const {
  if (Text(brace) != "{") return true;
  const size_t before = Before(brace);
  if (before == npos) return false;
  constexpr std::string_view kBefore = " = ( [ , : => return ? && || \?\? ";
  const std::string_view text = Text(before);
  if (text == "&&" && Is(IsCppLanguage)) return false;  // "int take() && {"
  if (Is(IsPerlLanguage) && HasWord(" bless grep map sort ", text)) return Text(Before(before)) != "sub";
  if (HasWord(kBefore, text)) return text == "=>" ? Is(IsPerlLanguage | IsPhpLanguage) : !IsLabelColon(before);
  if (Is(IsJavaScriptLanguage) && HasWord(" const default export import let var ", text)) return true;
  if (text == "{") return HoldsValues(before);
  if (text == "switch") return true;  // "x switch {" of C#
  return IsEnum(brace) || CreatesObject(brace) || FillsValue(before);
}

bool BlockReader::FillsValue(size_t type) const {
  if (!Is(IsCppLanguage)) return false;
  for (int angles = 0; Text(type) == ">" || angles > 0; type = Before(type)) {
    angles += (Text(type) == ">") - (Text(type) == "<");
    if (type == npos || HasWord(" ; { } ", Text(type))) return false;
  }
  while (!IsSign(Text(type)) && Text(Before(type)) == "::") type = Before(Before(type));
  return !IsSign(Text(type)) && HasWord(" = ( return ", Text(Before(type)));
}

bool BlockReader::IsLabelColon(size_t at) const {
  if (Text(at) != ":") return false;
  for (size_t each = at; each-- > 0 && !HasWord(" ; { } ", Text(each));) {
    if (HasWord(" case default ", Text(each))) return true;
  }
  return false;
}

bool BlockReader::IsEnum(size_t brace) const {
  for (size_t at = brace; at-- > 0 && !HasWord(" ; { } ) ( = ", Text(at));) {
    if (Text(at) == "enum") return true;
  }
  return false;
}

bool BlockReader::CreatesObject(size_t brace) const {
  const size_t last = Before(brace);
  if (Is(IsJavaLanguage) && !Is(IsCSharpLanguage) && Text(last) != "]") return false;
  if (!Is(IsCSharpLanguage | IsJavaLanguage)) return false;
  bool isNew = false;
  for (size_t at = brace; at-- > 0 && !HasWord(" ; { } = => return ", Text(at));) {
    if (Text(at) == "where") return false;  // "class Box<T> where T : new() {"
    if (Text(at) == ")" && partner_[at] < at) at = partner_[at];
    isNew = isNew || Text(at) == "new";
  }
  return isNew;
}

bool BlockReader::HoldsBlock(size_t open) const {
  for (size_t at = open + 1; at < partner_[open]; ++at) {
    if (Text(at) != "{" || partner_[at] == npos || IsComment(at)) continue;
    if (BreaksBetween(tokens_[at].end, tokens_[partner_[at]].begin) && (Is(IsJavaScriptLanguage) || !HoldsValues(at)))
      return true;
  }
  return false;
}

size_t BlockReader::BehindPrefix(size_t first) const {
  while (Text(first) == "[" && Text(first + 1) == "[" && partner_[first] != npos) first = Next(partner_[first]);
  if (Text(first) != "template" || Text(Next(first)) != "<") return first;
  for (AngleDepth angles; first < Count(); first = Next(first)) {
    if (angles.Behind(Text(first)) <= 0 && Text(first).starts_with('>')) return BehindPrefix(Next(first));
  }
  return first;
}

bool BlockReader::OpensBody(size_t first, size_t brace) const {
  if (HoldsValues(brace)) return false;
  while (Text(first) == "}") first = Next(first);
  const std::string_view word = Text(first);
  if (Is(IsStyleSheetLanguage)) return true;
  if (Is(IsPerlLanguage))
    return HasWord(" BEGIN END else elsif for foreach if sub unless until while ", word) || IsAttempt(first, brace);
  constexpr std::string_view kHeads =
      " catch do else elseif finally for foreach if lock namespace switch synchronized try while ";
  const size_t before = Before(brace);
  if (first == brace || HasWord(kHeads, word) || Text(before) == "try") return true;
  if (Is(IsJavaLanguage) && HasWord(" case default ", word)) return Text(before) == "->";
  first = BehindPrefix(first);
  if (HasWord(" delete return throw yield await new ", word)) return false;
  if (Next(first) == brace && !IsSign(word) && !HasWord(kTypeWords, word)) return true;  // "static {", "get {"
  if (Is(IsPhpLanguage) && IsRoutine(first)) return true;                                // "function f(): ?array {"
  const bool isOneLine = partner_[brace] != npos && !BreaksBetween(tokens_[brace].end, tokens_[partner_[brace]].begin);
  const bool isNamed =
      isOneLine && Is(IsCOrCppLanguage) && !Is(IsCSharpLanguage) && !IsSign(Text(Next(partner_[brace])));
  bool isMade = false, hasResult = false;  // "Foo(int a) : a_{a} {", "auto f() -> int {"
  bool hasLimits = false;                  // "T First<T>() where T : A {"
  for (size_t at = first; at < brace; at = Next(at)) {
    isMade = isMade || Text(at) == ":" || (Text(at) == "throws" && Is(IsJavaLanguage));
    if (HasWord(kTypeWords, Text(at)))  // "struct { int a; } b;"
      return !isNamed || Text(first) == "typedef" || IsLastOfLine(partner_[brace]);
    if (Text(at) == "namespace") return true;
    hasLimits = hasLimits || (Text(at) == "where" && Is(IsCSharpLanguage));
    hasResult = hasResult || (Text(at) == "->" && Is(IsCppLanguage) && !IsSign(Text(first)));
    const bool isRecord = Text(at) == "record" && Is(IsJavaLanguage | IsCSharpLanguage) && !IsSign(Text(Next(at)));
    if (isRecord) return true;
    if (HasWord(Is(IsCSharpLanguage) ? " = => " : " = => . ", Text(at)) || (Text(at) == "->" && !hasResult) ||
        (Text(at) == "[" && at == first && !Is(IsCSharpLanguage | IsJavaScriptLanguage)))
      return false;
    if (IsOpening(Text(at)) && partner_[at] != npos) at = partner_[at];
  }
  if (Is(IsCSharpLanguage) && Text(before) != ")" &&
      !hasLimits) {  // "int X { get; set; }", but "int X { get { return 1; } }"
    for (size_t at = brace + 1; at < partner_[brace] && partner_[brace] != npos; ++at) {
      if (Text(at) == "{") return true;
    }
    return false;
  }
  return Text(before) == ")" || hasResult || hasLimits || (isMade && (Text(before) == "}" || Is(IsJavaLanguage))) ||
         HasWord(Is(IsCppLanguage) ? " const noexcept override final & && " : " const ", Text(before));
}

int BlockReader::CountBlocks(size_t open, bool mayHoldValues) const {
  const size_t close = std::min(partner_[open], Count());
  int blocks = Text(open) == "{" && !HoldsValues(open);
  bool hasBlock = false;
  for (size_t at = Next(open); at < close; at = Next(at)) {
    if (Text(at) == ",") hasBlock = false;
    if (!IsOpening(Text(at))) continue;
    const size_t end = std::min(partner_[at], close);
    for (size_t inner = at; inner < end && !hasBlock; inner = Next(inner)) {
      hasBlock = Text(inner) == "{" && (mayHoldValues || !HoldsValues(inner)) &&
                 BreaksBetween(tokens_[inner].end, tokens_[std::min(partner_[inner], Count() - 1)].begin);
      blocks += hasBlock;
    }
    at = end;
  }
  return blocks;
}

size_t BlockReader::BlockOfStatement(size_t first, bool isItem, size_t end) const {
  size_t open = npos, size = 0;
  for (size_t at = first; at < end; at = Next(at)) {
    if (IsOpening(Text(at))) {
      const size_t close = std::min(partner_[at], Count());
      const bool hasLines = close == Count() || BreaksBetween(tokens_[at].end, tokens_[close].begin);
      const bool isBlock =
          Text(at) == "{" || (Text(at) == "[" && IsLastOfLine(at)) || close == Count() || HoldsBlock(at);
      // Statements rather than values.
      const size_t weight = close - at + (CountBlocks(at, false) > 0 ? Count() : 0);
      if (hasLines && isBlock && weight > size && !NamesParts(at)) open = at, size = weight;
      if (close == Count()) break;
      at = close;
    }
    const std::string_view text = Text(at), behind = Text(Next(at));
    if (end < Count()) continue;
    if (text == ";" || IsClosing(behind) || (isItem && text == ",")) break;
    if (IsLastOfLine(at) && behind != "{" && !GoesOn(text, behind)) break;
  }
  if (open == npos || Text(open) == "{" || CountBlocks(open, Text(open) == "[") > 1 ||
      (Text(open) == "[" && IsLastOfLine(open)))
    return open;
  return BlockOfStatement(Next(open), false, std::min(partner_[open], Count()));
}

bool BlockReader::NamesParts(size_t open) const {
  const std::string_view behind = Text(Next(std::min(partner_[open], Count())));
  if (Text(open) == "(") return HasWord(" { => ", behind);
  return behind == "=" || (behind == "from" && Text(open) == "{");
}

bool BlockReader::IsRoutine(size_t first) const {
  while (HasWord(" abstract final private protected public static ", Text(first))) first = Next(first);
  return Text(first) == "function" && Text(Next(first)) != "(";
}

size_t BlockReader::FirstLink(size_t first) const {
  if (!Is(IsJavaScriptLanguage) || IsSign(Text(first)) || EndOfHead(first) != npos) return npos;
  size_t link = npos, dot = npos;
  int functions = 0;
  for (size_t at = first; at < Count() && Text(at) != ";" && !IsClosing(Text(at)); at = Next(at)) {
    if (Text(at) == ".") dot = at;
    if (Text(at) == "." && link == npos && BeginsItsLine(at)) link = at;
    if (IsOpening(Text(at))) {
      if (partner_[at] == npos || (Text(at) == "{" && !HoldsValues(at))) return npos;
      const bool isFunction = Text(at) == "(" && dot != npos && HoldsBlock(at);
      if (isFunction && link == npos) link = dot;
      functions += isFunction;
      at = partner_[at];
    }
    if (Next(at) < Count() && IsLastOfLine(at) && !GoesOn(Text(at), Text(Next(at)))) break;
  }
  return functions > 1 ? link : npos;
}

bool BlockReader::IsAttempt(size_t first, size_t brace) const {
  if (Next(first) != brace || EndOfAttempt(first) == npos || Text(Next(partner_[brace])) != "or") return false;
  return BreaksBetween(tokens_[brace].end, tokens_[EndOfAttempt(first)].begin);
}

size_t BlockReader::EndOfAttempt(size_t first) const {
  const size_t open = Next(first);
  if (!Is(IsPerlLanguage) || !HasWord(" do eval ", Text(first)) || Text(open) != "{" || partner_[open] == npos ||
      !HasWord(" || // and or ", Text(Next(partner_[open]))))
    return npos;
  size_t at = partner_[open];
  while (at < Count() && Text(at) != ";" && !IsClosing(Text(Next(at)))) {
    at = Next(at);
    if (IsOpening(Text(at)) && partner_[at] != npos) at = partner_[at];
  }
  return std::min(at, Count() - 1);
}

bool BlockReader::GoesOn(std::string_view text, std::string_view behind) {
  constexpr std::string_view kBehind =
      " ? : . ?. && || \?\? + - * / % , = == === != !== < > <= >= | & ^ ) ] instanceof in extends => ";
  constexpr std::string_view kOpen =
      " ? : . && || + - * / % , = == === != !== < > <= >= | & ^ => ( [ += -= new typeof in instanceof extends ! ";
  return HasWord(kBehind, behind) || HasWord(kOpen, text);
}
