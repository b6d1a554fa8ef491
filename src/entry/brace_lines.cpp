#include "entry/brace_lines.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/block_reader.h"
#include "entry/same_source.h"
#include "entry/statement_terms.h"
#include "outline/node_kinds.h"

namespace {

using SourceLines = std::vector<SourceLine>;

constexpr LanguageSet kEndsAtLineEnd = IsJavaScriptLanguage;  // where no other sign says so

class BraceReader : BlockReader {
 public:
  BraceReader(std::string_view source, int language, bool isTyped)
      : BlockReader(source, language), isTyped_(isTyped), endOfKept_(tokens_.size(), npos) {
    if (Is(IsPerlLanguage)) FindFormats();
  }

  SourceLines Run() {
    for (size_t first = 0; first < Count();) {
      const size_t remark = std::exchange(first, BehindRemarkOnBranch(first));
      const size_t code = EndOfLine(first);
      size_t last = WithComments(code);
      while (last + 1 < Count() && tokens_[last + 1].isHereText) ++last;  // that the line announces
      if (IsOpen(first, last)) last = Count() - 1;
      lines_.push_back(LineOf(first, last));
      if (remark < first) AddRemark(remark, first);
      KeepLayout(lines_.back());
      Follow(first, code);
      if (!lines_.back().opensBlock) EndLinks(code);
      first = last + 1;
    }
    return std::move(lines_);
  }

 private:
  enum class Holds { Statements, Elements, Links, OneStatement, UpToLabel, UpToDirective };
  struct Block {
    Holds holds;
    size_t open = npos;   // its bracket
    size_t first = npos;  // the first token of its head
    bool isIf = false;    // "else" can go on with it
    bool isDo = false;
  };

  // A remark above "else" would stand between two branches; it belongs to the second.
  size_t BehindRemarkOnBranch(size_t first) const {
    constexpr size_t kLong = 200;
    const size_t next = Next(first);
    const bool isRemark =
        IsComment(first) && next < Count() && HasWord(" catch else elseif elsif finally ", Text(next));
    return isRemark && tokens_[next].begin - tokens_[first].begin < kLong ? next : first;
  }
  void AddRemark(size_t from, size_t to) {
    SourceLine& line = lines_.back();
    line.begin = tokens_[from].begin;
    const std::string own = line.text;
    bool isOpen = Contains(own, "//");  // up to the line's end
    for (size_t at = from; at < to; ++at) {
      const std::string_view text = Text(at);
      const bool goesOn = isOpen && (text.starts_with("//") || text.starts_with('#'));
      line.text.append(" ").append(goesOn ? TrimLeft(text.substr(std::min(text.find_first_not_of("/#"), text.size())))
                                          : text);
      isOpen = isOpen || !text.ends_with("*/");
    }
  }

  // --- Directives

  void FindFormats() {  // "format STDOUT =" with the picture of a report, which no ";" ends
    for (size_t at = 1; at < Count(); ++at) {
      if (!tokens_[at].isHereText || Text(at - 1) != "=") continue;
      size_t first = at - 1;
      while (!BeginsItsLine(first)) --first;
      if (Text(first) == "format") endOfKept_[first] = at;
    }
  }

  // --- Where a line ends

  // "int add(a, b)" above "int a, b;" and "{"; npos for others.
  size_t EndOfOldHead(size_t first) const {
    const bool isInBlock = std::ranges::any_of(blocks_, [](const Block& block) { return block.open != npos; });
    if (!Is(IsCLanguage) || isInBlock || IsSign(Text(first)) || HasWord(" else return ", Text(first))) return npos;
    size_t open = Next(first);
    while (!IsSign(Text(open)) || HasWord(" * ** ", Text(open))) open = Next(open);
    if (Text(open) != "(" || partner_[open] == npos || Text(Next(partner_[open])) == ";") return npos;
    for (size_t at = Next(open); at < partner_[open]; at = Next(Next(at))) {
      if (IsSign(Text(at)) || IsBuiltinTypeName(Text(at), language_) || !HasWord(" , ) ", Text(Next(at)))) return npos;
    }
    size_t at = Next(partner_[open]), declared = 0;
    for (; at < Count() && Text(at) != "{"; at = Next(at)) {
      const bool isCall = Text(at) == "(" && !IsSign(Text(Before(at)));
      if (isCall || HasWord(" } = # ", Text(at))) return npos;
      if (IsOpening(Text(at)) && partner_[at] != npos) at = partner_[at];
      declared += Text(at) == ";";
    }
    if (at >= Count()) return isTyped_ && declared > 1 && Next(first) < open ? Count() - 1 : npos;  // it goes on
    return declared > 0 && Text(Before(at)) == ";" ? at : npos;
  }

  size_t EndOfLine(size_t first) {
    lacksEndSign_ = isChained_ = false;
    if (IsComment(first)) {
      size_t last = first;
      while (IsComment(last) && !EndsItsLine(last)) ++last;
      if (IsComment(last) || last >= Count()) return std::min(last, Count() - 1);
      first = last;  // "/* one */ int a;"
    }
    if (endOfKept_[first] != npos) return endOfKept_[first];
    const Part* const part = IsDirective(first) ? PartIn(first, first) : nullptr;
    if (IsDirective(first) && !part) return EndOfDirective(first);
    if (part && part->isOver) return part->end;
    if (const size_t brace = EndOfOldHead(first); brace != npos) return brace;
    const size_t head = EndOfHead(first), statement = FirstOfStatement(first);
    if (const size_t end = EndOfAttempt(first); end != npos && !IsAttempt(first, Next(first))) return end;
    const Holds holds = HoldsAround(first);
    const size_t link = holds == Holds::Statements ? FirstLink(first) : npos;
    if (link != npos) {
      isChained_ = true;
      return Before(link);
    }
    std::optional<size_t> block;        // where the line ends that opens one
    int depth = BracketsAround(first);  // that the line stays in: "f(a, function() {", "}, 10);"
    for (size_t at = part ? part->end : first;; at = Next(at)) {
      if (at >= Count()) return Count() - 1;
      const std::string_view text = Text(at);
      if (IsOpening(text)) {
        const size_t close = partner_[at];
        const bool isOneLine = close != npos && !BreaksBetween(tokens_[at].end, tokens_[close].begin);
        const bool isBody = text == "{" && depth == 0 && OpensBody(first, at);
        if (Is(IsJavaScriptLanguage) && !isBody && !block)
          block = BlockOfStatement(statement, holds == Holds::Elements, Count());
        const bool opensList = text == "{" && (!HoldsValues(at) || IsEnum(at));
        const bool isWhole = close != npos && !isBody &&
                             (close == head ? true  // "if (list.some(function (a) {...}))"
                              : block       ? *block == npos || *block < at || *block > close
                              : isOneLine   ? text != "{" || !IsEnum(at) || !IsLastOfLine(at)
                              : text == "{" ? !opensList && !HoldsBlock(at)
                                            : !HoldsBlock(at));
        if (isWhole) {
          at = close;
        } else if (isBody || (block ? at == *block : opensList)) {
          return at;
        } else {
          ++depth;
          continue;
        }
      } else if (IsClosing(text) && depth > 0) {
        --depth;
      }
      const size_t next = Next(at);
      if (next >= Count()) {
        lacksEndSign_ = IsWithoutSign(first, at, holds);
        return at;
      }
      if (depth > 0) {  // ";" shows that a bracket was forgotten
        if (isTyped_ && text == ";" && Text(first) != "for") return at;
        continue;
      }
      if (const Part* const inner = PartIn(next, next); inner && inner->isWithin) {
        at = inner->end;
        if (inner->isOver) return at;
        continue;
      }
      if (IsDirective(next)) {
        size_t behind = next;  // "a" above "#ifdef X" and "<< b;"
        while (IsDirective(behind)) behind = Next(EndOfDirective(behind));
        lacksEndSign_ = (!IsSign(Text(behind)) || Text(behind) == "}") && IsWithoutSign(first, at, holds);
        return at;
      }
      if ((holds == Holds::Links && Text(at) == ")" && Text(next) == ".")) return at;
      if (at == head && Text(next) != "{" && Text(next) != ";") return at;
      if (IsClosing(Text(next)) && (partner_[next] == npos || partner_[next] < statement)) {
        lacksEndSign_ = IsWithoutSign(first, at, holds, NeedsNoSignBefore(next));
        return at;
      }
      if (EndsLine(first, at, next, holds)) {
        lacksEndSign_ = IsWithoutSign(first, at, holds);
        return at;
      }
    }
  }

  // "})" ends what began with the line of the "({".
  size_t FirstOfStatement(size_t first) const {
    if (!IsClosing(Text(first)) || partner_[first] == npos) return first;
    const auto block = std::ranges::find(blocks_, partner_[first], &Block::open);
    return block == blocks_.end() ? first : block->first;
  }
  int BracketsAround(size_t first) const {
    if (!Is(IsJavaScriptLanguage) || !IsClosing(Text(first)) || partner_[first] == npos) return 0;
    int brackets = 1;
    for (size_t at = FirstOfStatement(first); at < partner_[first]; at = Next(at)) {
      if (!IsOpening(Text(at))) continue;
      partner_[at] < partner_[first] ? void(at = partner_[at]) : void(++brackets);
    }
    return brackets;
  }
  // The kind of bracket that holds the line which begins there: a block, a list.
  Holds HoldsAround(size_t first) const {
    size_t at = blocks_.size();
    if (IsClosing(Text(first)) && partner_[first] != npos) {
      while (at > 0 && blocks_[at - 1].open != partner_[first]) --at;
      if (at > 0) --at;
    }
    while (at > 0 && blocks_[at - 1].holds > Holds::Links) --at;
    return at == 0 ? Holds::Statements : blocks_[at - 1].holds;
  }

  // The last statement of a block has none there; "map { $_ => 1 }" is no block.
  bool NeedsNoSignBefore(size_t brace) const {
    const size_t open = Text(brace) == "}" ? partner_[brace] : npos;
    if (open == npos || !Is(IsPerlLanguage)) return open != npos && Is(IsStyleSheetLanguage);
    const size_t before = Before(open);
    return HasWord(" ) BEGIN END continue do else eval sub ", Text(before)) || Text(Before(before)) == "sub";
  }
  bool IsWithoutSign(size_t first, size_t at, Holds holds, bool isOptional = false) const {
    constexpr std::string_view kEnds = " ; { : , ", kOpen = " ( [ { , ; ";
    if (holds == Holds::Elements)  // the comma between two of them
      return isTyped_ && !HasWord(kOpen, Text(at)) && Next(at) < Count() && !IsClosing(Text(Next(at)));
    const size_t open = first == at && Text(at) == "}" ? partner_[at] : npos;
    if (open != npos && Is(IsPerlLanguage)) {  // "eval {...}", but "catch ($error) {...}"
      const bool goesOn = HasWord(" catch finally or ", Text(Next(at)));
      const bool isCall = HasWord(" catch do eval finally sub try ", Text(Before(open)));
      return (isTyped_ || isOptional) && isCall && !goesOn && IsValue(at);
    }
    if (open != npos && isTyped_) return EndsType(open);
    const bool isValue = Is(IsPerlLanguage) && at != first && !EndsWithBody(first, at);  // "$_[0]{a}"
    if (HasWord(kEnds, Text(at)) || at == EndOfHead(first) || (Text(at) == "}" && !isValue)) return false;
    if (!isTyped_ && !isOptional && !Is(kEndsAtLineEnd)) return false;
    const bool mayBeName = Is(kEndsAtLineEnd) && Text(Next(first)) != "!";  // "#size = 1", but "#!/usr/bin/env node"
    const bool isNote = HasWord(mayBeName ? " @ " : " @ # #[ [ ", Text(first));
    return Is(IsPerlLanguage) || (!IsMacro(first, at) && !isNote);
  }

  bool EndsType(size_t open) const {  // "class A {...}" of C++
    if (!Is(IsCOrCppLanguage) || Is(IsCSharpLanguage)) return false;
    const auto block = std::ranges::find(blocks_, open, &Block::open);
    if (block == blocks_.end()) return false;
    bool isType = false;
    for (size_t at = block->first; at < open; at = Next(at)) {
      if (HasWord(" ( = ", Text(at))) return false;
      isType = isType || HasWord(kTypeWords, Text(at));
    }
    return isType;
  }

  bool EndsLine(size_t first, size_t at, size_t next, Holds holds) const {
    const std::string_view text = Text(at), behind = Text(next);
    const bool isLast = IsLastOfLine(at), isElement = holds == Holds::Elements;
    if (text == ";") return true;
    if (tokens_[next].isHereText) return false;  // the text that "<<END" announces
    if (text == "," && isElement) {              // members of an object are named
      const bool isMember = Is(IsJavaScriptLanguage) && Text(Next(next)) == ":";
      const bool isBesideBlock =
          Is(IsJavaScriptLanguage) && (IsClosing(Text(first)) || BlockOfStatement(next, true, Count()) != npos);
      return isLast || isMember || isBesideBlock || IsEnum(blocks_.empty() ? 0 : blocks_.back().open);
    }
    if (text == ":" && !isElement && !Is(IsStyleSheetLanguage)) {
      const std::string_view word = Text(first);
      if (HasWord(" case default ", word)) {  // "case 1: {", but "case 1: { f(); } break;"
        return behind != "{" || isLast || partner_[next] == npos ||
               !BreaksBetween(tokens_[next].end, tokens_[partner_[next]].begin) ||
               !HasWord(" case default } ", Text(Next(partner_[next])));
      }
      const bool isWidth = IsBuiltinTypeName(word, language_) || IsDigit(behind[0]);  // "unsigned : 3;"
      if (at == Next(first) && !IsSign(word) && !isWidth) return true;                // "again:"
      if (at == Next(Next(first)) && isLast && HasWord(" slots Q_SLOTS ", Text(Next(first)))) return true;
    }
    if (text == "}" && first == at) return EndsWithBrace(at, behind, isLast);
    if (!isLast || behind == ";") return false;
    if (text == "}" && at != first && !HasWord(" , ) ] . ", behind) && EndsWithBody(first, at)) return true;
    if (behind == "{") return isElement;
    if (Is(kEndsAtLineEnd)) return !GoesOn(text, behind);
    if (Text(first) == "@" && Is(IsJavaLanguage)) {  // "@Override", "@One @Two(a = 1)"
      size_t note = first;
      while (note < at && Text(note) == "@") {
        size_t end = EndOfName(Next(note));
        if (Text(Next(end)) == "(" && partner_[Next(end)] != npos) end = partner_[Next(end)];
        if (end == at) return true;
        note = Next(end);
      }
      return false;
    }
    if (Text(first) == "[" && language_ == kCS) return partner_[first] == at;
    if (Text(first) == "#[" || (Text(first) == "#" && Is(IsPhpLanguage))) return text == "]";
    return (IsMacro(first, at) && BeginsStatement(next)) || (isTyped_ && EndsTypedLine(first, at, next));
  }

  // "*p = 1", and not the end of "a = b * p".
  bool BeginsStatement(size_t at) const {
    if (Text(at) != "*") return !IsSign(Text(at)) || HasWord(" ++ -- ", Text(at));
    constexpr std::string_view kPlace = " * . -> ";
    constexpr std::string_view kAssigns = " = += -= *= /= %= &= |= ^= <<= >>= ";
    while (HasWord(kPlace, Text(at)) || !IsSign(Text(at)) || (IsOpening(Text(at)) && partner_[at] != npos))
      at = Next(IsOpening(Text(at)) ? partner_[at] : at);
    return HasWord(kAssigns, Text(at));
  }

  // "void f() {}", "int X { get; set; }"
  bool EndsWithBody(size_t first, size_t brace) const {
    const size_t open = partner_[brace];
    if (open == npos || open < first) return false;
    if (IsEnum(open)) return !Is(IsCOrCppLanguage) || Is(IsCSharpLanguage);
    if (!Is(IsCSharpLanguage)) return OpensBody(first, open);
    for (size_t at = first; at < open; at = Next(at)) {
      if (HasWord(" = => return new ", Text(at))) return false;
      if (IsOpening(Text(at)) && partner_[at] != npos) at = partner_[at];
    }
    return true;
  }

  // Behind "} " may stand what belongs to the block: "else", "while (x);", the names of a type.
  bool EndsWithBrace(size_t at, std::string_view behind, bool isLast) const {
    if (Is(IsStyleSheetLanguage)) return true;
    constexpr std::string_view kGoesOn = " ; , ) ] . ( -> ?. else elsif elseif catch finally while ";
    const auto block = std::ranges::find(blocks_, partner_[at], &Block::open);
    const bool isDo = block != blocks_.end() && block->isDo;
    if (HasWord(" ; , ", behind) || (isDo && behind == "while")) return false;
    const bool mayGoOn = HasWord(" . -> ?. ( ) ] ", behind) || (Is(IsJavaScriptLanguage) && GoesOn("}", behind));
    if (isLast) return !mayGoOn || !IsValue(at);
    if (HasWord(kGoesOn, behind)) return false;
    const size_t open = partner_[at];
    if (open == npos || Is(IsPerlLanguage | IsStyleSheetLanguage) || !Is(IsCOrCppLanguage)) return !IsValue(at);
    for (size_t each = open; each-- > 0 && !HasWord(" ; { } ) ", Text(each));) {
      if (HasWord(kTypeWords, Text(each))) return false;
    }
    return !IsValue(at);
  }
  bool IsValue(size_t brace) const {  // "x = function() {"
    const auto block = std::ranges::find(blocks_, partner_[brace], &Block::open);
    return block != blocks_.end() && (block->holds == Holds::Elements || !OpensBody(block->first, block->open));
  }

  static bool IsMacroWord(std::string_view text) {
    return text.size() > 1 && !IsSign(text) && UpperCase(text) == text &&
           LowerCase(text) != text;  // "表示" has neither
  }
  // "Q_OBJECT" and "TEST(a)" have no ";".
  bool IsMacro(size_t first, size_t at) const {
    if (!Is(IsCOrCppLanguage) || IsSign(Text(first)) || IsKeyword(Text(first), language_)) return false;
    const size_t open = Next(first);  // "Trace((a, b))"
    if (at > open + 1 && partner_[at] == open && Text(Next(open)) == "(" && partner_[Next(open)] + 1 == at) return true;
    if (!IsMacroWord(Text(first))) return false;
    if (at != first) return Text(at) == ")" && partner_[at] == Next(first);
    const size_t next = std::min(Next(at), Count() - 1);  // "API" above "void f();" belongs to it
    const bool isBeforeMacro = IsMacroWord(Text(next)) && (Text(Next(next)) == "(" || IsLastOfLine(next));
    return isTyped_ || isBeforeMacro || HasWord(" private protected public signals ", Text(next)) ||
           Contains(source_.substr(tokens_[at].end, tokens_[next].begin - tokens_[at].end), "\n\n");
  }

  // The lines were typed one by one, and a ";" may be missing.
  bool EndsTypedLine(size_t first, size_t at, size_t next) const {
    const std::string_view text = Text(at), behind = Text(next);
    if (Is(IsStyleSheetLanguage)) {
      size_t colon = next;  // "min-height:"
      while (Text(colon) == "-" || !IsSign(Text(colon))) colon = Next(colon);
      return Text(colon) == ":" && !HasWord(" : , ", text) && Text(first) != "@";
    }
    if (behind == "*" && first != at && Is(IsCOrCppLanguage) && !GoesOn(text, "") && BeginsStatement(next)) return true;
    if (GoesOn(text, behind) || IsHeadOfRoutine(first, at, next)) return false;
    // Nothing else can follow in its block.
    if (text == "return") return behind == kNextWord || IsClosing(behind) || HasWord(" case default else ", behind);
    constexpr std::string_view kBehind =
        " << >> += -= *= /= .= %= &= |= ^= ||= &&= =~ !~ :: -> implements throws where and or ";
    if (behind.starts_with("__attribute") || behind == "__asm__") return false;
    if (HasWord(kBehind, behind) || HasWord(" else extends implements throws -> :: ", text)) return false;
    if (text == ")" && partner_[at] == Next(first) && IsLoopOfMacro(Text(first))) return false;
    if (behind.starts_with('"') && Is(IsCOrCppLanguage) && text.ends_with('"')) return false;
    if (Is(IsPerlLanguage) && Contains("\"'", behind.substr(0, 1))) return false;
    if (behind == "(") return HasWord(" ) } ", text);  // "new Callback" above "(run);"
    if (Is(IsPerlLanguage)) {
      constexpr std::string_view kOpen =
          " !~ -> .= // //= =~ ||= and cmp eq ge gt le lt map ne or grep join keys push sort unless until if for "
          "foreach while x die "
          "print "
          "return xor ";
      constexpr std::string_view kModifiers = " cmp eq for foreach if ne unless until while x xor ";
      size_t open = Next(next);  // "foreach my $x (@list) {"
      while (open < Count() && open < next + 5 && !HasWord(" ( ; ", Text(open))) open = Next(open);
      const size_t block = Text(open) == "(" && partner_[open] != npos ? Next(partner_[open]) : Count();
      const bool isHead = Text(open) == "(" && (block >= Count() || Text(block) == "{") &&
                          HasWord(" for foreach if unless until while ", behind);
      constexpr std::string_view kLists = " grep keys map reverse sort values ";
      if (HasWord(kLists, behind) && HasWord(" foreach my push return ", Text(first))) return false;
      for (size_t each = first; each < at && text == "}"; ++each) {  // "sort { $a <=> $b }" above "@c;"
        if (HasWord(kLists, Text(each))) return false;
      }
      const bool isVariable = at > first && HasWord(" $ @ % & -> :: ", Text(at - 1));  // "$x", "%map"
      return (isVariable || !HasWord(kOpen, text)) && (!HasWord(kModifiers, behind) || isHead) &&
             Text(Next(next)) != "=>";
    }
    if (Is(IsCSharpLanguage) && HasWord(" from group join let orderby select where ", behind)) {
      for (size_t each = first; each < at; ++each) {
        if (Text(each) == "from") return false;
      }
    }
    return true;
  }
  // "list_for_each_entry(item, list, head)" takes the statement below it.
  static bool IsLoopOfMacro(std::string_view name) {
    const std::string plain = ReplaceAll(LowerCase(name), "_", "");
    return Contains(plain, "foreach") && name != "foreach";
  }
  // "static", "template <class T>", "char *" and "struct point" stand above "f(int a)". "int x" declares something
  // itself, and a name alone is finished, unless what stands below it can only be declared.
  bool IsHeadOfRoutine(size_t first, size_t at, size_t next) const {
    constexpr std::string_view kModifiers =
        " abstract const extern final inline private protected public static synchronized unsigned virtual ";
    bool areModifiers = true, isType = HoldsAround(first) == Holds::Statements, hasType = false, isKnown = false;
    AngleDepth depth;
    for (size_t each = BehindPrefix(first); each <= at; each = Next(each)) {
      const std::string_view word = Text(each);
      const bool isAttribute = word == "(" && Text(Before(each)).starts_with("__") && partner_[each] != npos;
      if (isAttribute) each = partner_[each];
      const int angles = depth.Behind(word);
      const bool isModifier = HasWord(kModifiers, word), isSign = isAttribute || IsSign(word);
      areModifiers = areModifiers && isModifier;
      isType = isType && (isAttribute || angles > 0 || !isSign || HasWord(" * ** & > >> :: ", word));
      isKnown = isSign || isModifier || IsBuiltinTypeName(word, language_);
      if (angles > 0 || isSign || isModifier || word.starts_with("__") || HasWord(kTypeWords, word)) continue;
      if (first != at && IsMacroWord(word)) continue;  // "EXPORTED"
      if (!isKnown && hasType && Text(Before(each)) != "::") return false;
      hasType = true;
    }
    if (areModifiers || (Text(first) == "template" && Text(at) == ">")) return true;
    constexpr std::string_view kStatements = " do for foreach if lock return switch throw try using while ";
    if (!isType || !Is(IsCOrCppLanguage) || HasWord(" return break continue goto ", Text(first)) ||
        HasWord(kStatements, Text(next)))
      return false;
    while (Text(next) == "*") next = Next(next);
    size_t open = Next(next);
    while (Text(open) == "::") open = Next(Next(open));
    if (IsSign(Text(next)) || Text(open) != "(" || partner_[open] == npos) return false;
    return isKnown || DeclaresParameters(open) || (first != at && Text(Next(partner_[open])) == "{");
  }
  // "(int a, b *c)", "(void)": no call is given that.
  bool DeclaresParameters(size_t open) const {
    for (size_t at = Next(open); at < partner_[open]; at = Next(at)) {
      if (IsOpening(Text(at)) && partner_[at] != npos) at = partner_[at];
      const bool isFirst = HasWord(" ( , ", Text(Before(at)));
      const bool isName = !IsSign(Text(at)) && !IsDigit(Text(at)[0]) && !Contains("\"'", Text(at).substr(0, 1));
      if (isFirst && isName && (IsBuiltinTypeName(Text(at), language_) || !IsSign(Text(Next(at))))) return true;
    }
    return false;
  }

  size_t EndOfName(size_t at) const {
    while (Text(Next(at)) == ".") at = Next(Next(at));
    return at;
  }

  // --- Where it stands

  int Level() const { return int(blocks_.size()); }
  void EndSingle() {
    while (!blocks_.empty() && blocks_.back().holds == Holds::OneStatement) blocks_.pop_back();
  }
  void EndLabel() {
    EndSingle();
    if (!blocks_.empty() && blocks_.back().holds == Holds::UpToLabel) blocks_.pop_back();
  }
  // The block that the bracket ends; those that no sign ends are over with it.
  Block TakeBlock(size_t open) {
    const auto isIt = [&](const Block& block) { return open == npos ? block.open != npos : block.open == open; };
    const auto block = std::find_if(blocks_.rbegin(), blocks_.rend(), isIt);
    if (block == blocks_.rend()) return {Holds::Statements};
    const Block taken = *block;
    blocks_.erase(std::prev(block.base()), blocks_.end());
    return taken;
  }

  void FollowDirective(size_t first, SourceLine& line) {
    const std::string_view word = Text(Next(first));
    const bool isBranch = HasWord(" elif elifdef elifndef else endif ", word);
    const bool isOfOuter = isTyped_ && isBranch && blocks_.empty();  // of one around this text
    const auto isBranches = [](const Block& block) { return block.holds == Holds::UpToDirective; };
    const auto open = std::find_if(blocks_.rbegin(), blocks_.rend(), isBranches);
    if (isBranch && open != blocks_.rend()) blocks_.erase(std::prev(open.base()), blocks_.end());
    line.level = isOfOuter ? -1 : Level();
    line.endsBlock = word == "endif";
    line.opensBlock = word.starts_with("if") || (isBranch && word != "endif");
    if (line.opensBlock) blocks_.push_back({Holds::UpToDirective});
  }

  void FollowPart(size_t first, const Part& part, SourceLine& line) {
    const size_t close = IsClosing(Text(first)) ? first : part.closes;
    if (close != npos) {
      TakeBlock(partner_[close]);
      line.endsBlock = true;
      line.level = Level();
    }
    line.opensBlock = part.opens != npos;
    if (line.opensBlock) blocks_.push_back({Holds::Statements, part.opens, first});
  }

  void Follow(size_t first, size_t last) {
    SourceLine& line = lines_.back();
    line.lacksEndSign = lacksEndSign_;
    line.level = Level();
    while (first < last && IsComment(first)) first = Next(first);
    if (IsComment(first)) return;
    if (endOfKept_[first] != npos) {
      line.isKept = true;
      return;
    }
    const Part* const part = PartIn(first, last);
    const bool isDivided = part && part->IsDivided();
    if (IsDirective(first) && !part) return FollowDirective(first, line);
    if (IsDirective(first) || isDivided) {
      line.text = TextOfLines(source_, line.begin, line.end, language_);
      line.isKept = true;
    }
    if (isDivided) return FollowPart(first, *part, line);
    const Holds around = HoldsAround(first);
    line.isElement = around == Holds::Elements || around == Holds::Links;
    line.isChained = isChained_ || (around == Holds::Links && IsClosing(Text(first)));
    if (isChained_) {
      line.opensBlock = true;
      blocks_.push_back({Holds::Links, npos, first});
      return;
    }
    line.endsList = line.isElement && Text(last) == "," && IsClosing(Text(Next(last)));
    if (line.isElement && Text(last) == ";" && !blocks_.empty()) {  // members follow the constants of Java
      const auto list = std::find_if(blocks_.rbegin(), blocks_.rend(), [&](const Block& block) {
        return block.holds == Holds::Elements && block.open != partner_[first];
      });
      if (list != blocks_.rend()) list->holds = Holds::Statements;
    }
    Block ended{Holds::Statements};
    size_t word = first;
    if (IsClosing(Text(first)) && (partner_[first] == npos || partner_[first] < first)) {
      line.endsBlock = true;
      const bool isOutside = std::ranges::none_of(blocks_, [](const Block& block) { return block.open != npos; });
      ended = TakeBlock(partner_[first]);
      line.level = isOutside ? -1 : Level();
      while (IsClosing(Text(word))) word = Next(word);
    } else if (!blocks_.empty() && blocks_.back().isDo && Text(first) == "while" &&
               blocks_.back().holds == Holds::OneStatement) {
      ended = blocks_.back();
      blocks_.pop_back();
      line.level = Level();
      line.endsBlock = true;
    }
    if (!line.endsBlock && EndOfAttempt(first) != npos && !IsAttempt(first, Next(first))) {
      line.text = TextOfLines(source_, line.begin, line.end, language_);
      line.isKept = Contains(line.text, "\n");
      return;
    }
    line.isKept = line.isKept || (IsMacro(first, last) && Text(Next(last)) != "{" && !line.isElement);
    if (EndOfOldHead(first) == last) {
      line.text = TextOfLines(source_, line.begin, line.end, language_);
      line.isKept = true;
    }
    const bool isLabel = Text(last) == ":" && !line.isElement && !Is(IsStyleSheetLanguage);
    const bool isAccess = isLabel && HasWord(" private protected public signals Q_SIGNALS ", Text(first));
    if (isLabel && (isAccess || HasWord(" case default ", Text(first)))) {
      EndLabel();
      line.level = Level();
      if (isAccess) return;  // its members stand behind it
      line.opensBlock = true;
      blocks_.push_back({Holds::UpToLabel});
      return;
    }
    if (Text(last) == "{" && HasWord(" case default ", Text(first))) {  // "case 1: {"
      EndLabel();
      line.level = Level();
    }
    const size_t head = EndOfHead(first);
    const bool isIf =
        head != npos && HasWord(" else elseif if ", Text(word)) && !(Text(word) == "else" && head == word);
    if (IsOpening(Text(last)) && (partner_[last] == npos || partner_[last] > last)) {
      const bool isList = HoldsValues(last);
      line.opensBlock = true;
      const size_t start = ended.first == npos ? first : ended.first;  // "}).sort((a, b) => {" goes on with it
      blocks_.push_back({isList ? Holds::Elements : Holds::Statements, last, start, isIf, Text(word) == "do"});
    } else if (head == last && !line.endsBlock) {
      OpenSingle(line, isIf, Text(word) == "do");
    } else if (head == last && HasWord(" else elseif if ", Text(word))) {  // "} else" above "b();"
      OpenSingle(line, isIf, false);
    } else if (!isLabel) {
      EndStatement(last, line.endsBlock ? ended.isIf : isIf);
    }
  }
  // The statement is over behind the last call of its chain.
  void EndLinks(size_t last) {
    if (blocks_.empty() || blocks_.back().holds != Holds::Links || Text(Next(last)) == ".") return;
    blocks_.pop_back();
    EndStatement(last, false);
  }
  void OpenSingle(SourceLine& line, bool isIf, bool isDo) {
    line.opensBlock = true;
    blocks_.push_back({.holds = Holds::OneStatement, .isIf = isIf, .isDo = isDo});
  }

  // A statement ends the heads without braces that it belongs to, up to the one that goes on.
  void EndStatement(size_t last, bool isIf) {
    const std::string_view next = Text(Next(last));
    const bool hasElse = HasWord(" else elseif ", next);
    while (!blocks_.empty() && blocks_.back().holds == Holds::OneStatement && !(hasElse && isIf)) {
      if (blocks_.back().isDo && next == "while") return;
      isIf = blocks_.back().isIf;
      blocks_.pop_back();
    }
  }

  // A table is one statement, and more than a row can show.
  void KeepLayout(SourceLine& line) const {
    constexpr size_t kLong = 200;
    const std::string_view whole = source_.substr(line.begin, line.end - line.begin);
    const size_t brace = whole.find('{');
    const bool isTable = brace != npos && whole.find('\n', brace) != npos;
    if (line.text.size() <= kLong || Contains(line.text, "\n") || !(isTable || HoldsSteps(whole))) return;
    line.text = TextOfLines(source_, line.begin, line.end, language_);
  }

  // "$this" above "->setName('a')" and more calls
  bool HoldsSteps(std::string_view whole) const {
    const auto isStep = [](std::string_view line) { return TrimLeft(line).starts_with("->"); };
    return Is(IsPerlLanguage | IsPhpLanguage) && std::ranges::any_of(Lines(whole), isStep);
  }

  const bool isTyped_;
  std::vector<size_t> endOfKept_;                  // of a format: its last token
  std::vector<Block> blocks_;                      // around the line
  bool lacksEndSign_ = false, isChained_ = false;  // of the line
  SourceLines lines_;
};

}  // namespace

std::vector<SourceLine> SplitAtBraces(std::string_view source, int language, bool isTyped) {
  return BraceReader(source, language, isTyped).Run();
}
