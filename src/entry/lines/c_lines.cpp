// What C and its relatives add to the lines of a source in braces: macros without a ";", types that need one, heads
// over several lines. C# knows declarations with braces that the others don't have.

#include "base/block_words.h"
#include "base/keywords.h"
#include "base/language_facts.h"
#include "base/same_source.h"
#include "base/statement_terms.h"
#include "base/words.h"
#include "entry/lines/brace_reader.h"
#include "entry/lines/readers.h"
#include "entry/words/scan.h"

namespace {

class CReader : public BraceReader {
  using BraceReader::BraceReader;

 protected:
  // --- Heads of routines

  // "int add(a, b)" above "int a, b;" and "{", where the parameters are declared behind the head.
  std::optional<LineEnd> EndByOwnRule(size_t first) const override {
    const bool isInBlock = std::ranges::any_of(blocks_, [](const Block& block) { return block.open != npos; });
    if (!Is(IsCLanguage) || isInBlock || IsSign(Text(first)) || HasWord(" else return ", Text(first))) return {};
    size_t open = Next(first);
    while (!IsSign(Text(open)) || HasWord(" * ** ", Text(open))) open = Next(open);
    const size_t close = Text(open) == "(" ? partner_[open] : npos;
    const bool isHeadOfNames = close != npos && !HasWord(" ( * ", Text(Next(open))) && !DeclaresParameters(open);
    if (!isHeadOfNames || IsSign(Text(Next(close)))) return {};
    size_t at = Next(close), declared = 0;
    for (; at < Count() && Text(at) != "{"; at = Behind(at)) {
      const bool isCall = Text(at) == "(" && !IsSign(Text(Before(at)));
      if (isCall || HasWord(" } = # ", Text(at))) return {};
      declared += Text(at) == ";";
    }
    const bool isUnfinished = at >= Count() && isTyped_ && declared > 1 && Next(first) < open;
    const bool isHead = at < Count() && declared > 0 && Text(Before(at)) == ";";
    if (!isUnfinished && !isHead) return {};
    return LineEnd{.last = std::min(at, Count() - 1), .isKept = true};
  }

  // "char *" and "struct point" stand above "f(int a)", too. "int x" declares something itself, and a name alone is
  // finished, unless what stands below it can only be declared.
  bool IsHeadOfRoutine(size_t first, size_t at, size_t next) const override {
    if (Text(first) == "friend" && IsDeclaringWord(Text(Next(first)), language_)) return false;  // "friend class Other"
    if (BraceReader::IsHeadOfRoutine(BehindPrefix(first), at, next) || IsOpenTemplate(first, at) ||
        DeclaresData(first, at, next))
      return true;
    if (HoldsAround(first) != Holds::Statements || HasWord(" return break continue goto ", Text(first)) ||
        HasWord(" return throw ", Text(next)) || IsBlockWord(Text(next), language_) || !IsTypeAlone(first, at))
      return false;
    const size_t open = ParametersBehind(next);
    if (open == npos) return false;
    const bool namesNothing = first != at && IsModifier(Text(first), language_);  // "static size_t"
    const bool isOfType = IsSign(Text(at)) || IsModifier(Text(at), language_) || NamesType(Text(at)) ||
                          (at > first && Text(Before(at)) == "::");  // alone "std::string" does nothing
    return isOfType || namesNothing || DeclaresParameters(open) ||
           (partner_[open] != npos && HasWord(" { const noexcept override ", Text(Next(partner_[open]))));
  }
  bool NamesType(std::string_view word) const { return IsBuiltinTypeName(word, language_) || word.ends_with("_t"); }
  // "unsigned int" above "size, count;", "const char *const" above "names[2];"
  bool DeclaresData(size_t first, size_t at, size_t next) const {
    const auto isOfType = [&](size_t each) {
      return IsModifier(Text(each), language_) || NamesType(Text(each)) || Text(each) == "*";
    };
    while (first <= at && isOfType(first)) first = Next(first);
    return first > at && !IsSign(Text(next)) && HasWord(" , ; = [ ", Text(Next(next)));
  }
  // Where the parameters of a declared name begin: "f(", "List::f(", "operator+=("; npos: it has none.
  size_t ParametersBehind(size_t name) const {
    while (!IsSign(Text(name)) && Text(Next(name)) == "::") name = Next(Next(name));
    const size_t open = IsSign(Text(name)) ? name : Next(name);
    return Text(open) == "(" && (isTyped_ || partner_[open] != npos) ? open : npos;
  }
  // "template <class T> requires Sized<T> constexpr bool": what it declares is still to come.
  bool IsOpenTemplate(size_t first, size_t at) const {
    const auto declares = [&](size_t each) { return HasWord(" ( = ", Text(each)) || IsType(each); };
    return Text(first) == "template" && !AnyOf(BehindPrefix(first), at + 1, declares);
  }
  bool IsTypeAlone(size_t first, size_t last) const {
    bool hasName = false;
    AngleDepth angles;
    for (size_t at = BehindPrefix(first); at <= last; at = Next(at)) {
      const std::string_view word = Text(at);
      if (IsMark(at)) at = partner_[Next(at)];
      if (angles.Behind(word) > 0) continue;
      if (IsSign(word) && !HasWord(" * ** & > >> >>> :: ", word)) return false;
      if (IsSign(word) || IsModifier(word, language_) || word == "typename" || word.starts_with("__") || IsType(at) ||
          scan::IsMacroName(word))
        continue;
      if (hasName && !IsBuiltinTypeName(word, language_) && Text(Before(at)) != "::") return false;
      hasName = true;
    }
    return true;
  }
  // "(int a, b *c)", "(void)": no call is given that.
  bool DeclaresParameters(size_t open) const {
    for (size_t at = Next(open); at < std::min(partner_[open], Count()); at = Behind(at)) {
      const bool isName = HasWord(" ( , ", Text(Before(at))) && !IsSign(Text(at));
      if (isName && (IsBuiltinTypeName(Text(at), language_) || !IsSign(Text(Next(at))))) return true;
    }
    return false;
  }
  // Behind "[[nodiscard]]" and "template <class T>".
  size_t BehindPrefix(size_t first) const {
    while (Text(first) == "[" && Text(first + 1) == "[" && partner_[first] != npos) first = Next(partner_[first]);
    if (Text(first) != "template" || Text(Next(first)) != "<") return first;
    for (AngleDepth angles; first < Count(); first = Next(first)) {
      if (angles.Behind(Text(first)) <= 0 && Text(first).starts_with('>')) return BehindPrefix(Next(first));
    }
    return first;
  }

  // --- Bodies

  bool DeclaresBody(size_t first, size_t brace) const override {
    const bool isForeign = Text(first) == "extern" && Next(Next(first)) == brace;  // "extern "C" {"
    return isForeign || BraceReader::DeclaresBody(BehindPrefix(first), brace);
  }
  // "struct { int a; } b;" on one line declares b.
  bool OpensType(size_t first, size_t brace) const override {
    const bool isNamed = partner_[brace] != npos && !BreaksWithin(brace) && !IsSign(Text(Next(partner_[brace])));
    return !isNamed || Text(first) == "typedef" || IsLastOfLine(partner_[brace]);
  }
  bool EndsRoutineHead(size_t brace) const override {  // "Point(int a) : a_{a} {"
    return BraceReader::EndsRoutineHead(brace) || (Is(IsCppLanguage) && Text(Before(brace)) == "}");
  }
  static bool IsBeforeOperand(std::string_view sign) {
    return !sign.empty() && IsSign(sign) && !HasWord(" ; { } ) ] -> ", sign);
  }
  // "= Point{", "return std::map<int, int>{", "std::vector<int> sizes {", "(struct point) {"
  bool FillsValue(size_t brace) const override {
    size_t type = Before(brace);
    if (Text(type) == ")" && partner_[type] < type) {  // "a + (struct point){1, 2}.x", but not "f<int>(int a) {"
      const size_t sign = Before(partner_[type]);
      const std::string_view before = Text(sign);
      const bool isName = Text(Before(sign)) == "operator";  // of C++ in a header that is read as C
      return before == "return" || (IsBeforeOperand(before) && !HasWord(" > >> ^ ", before) && !isName);
    }
    if (!Is(IsCppLanguage)) return false;
    if (Text(type).starts_with('>')) {
      for (AngleDepth angles; angles.Behind(Text(type)) < 0; type = Before(type)) {  // from behind
        if (type == npos || HasWord(" ; { } ", Text(type))) return false;
      }
      type = Before(type);
    }
    while (!IsSign(Text(type)) && Text(Before(type)) == "::") type = Before(Before(type));
    if (IsSign(Text(type)) || IsBlockWord(Text(type), language_) || DeclaresName(type) || DeclaresType(type))
      return false;
    const std::string_view before = Text(Before(type));
    const bool isCalled = partner_[brace] != npos && Text(Next(partner_[brace])) == ".";  // "Point{1}.show()"
    return IsBeforeOperand(before) || isCalled || HasWord(" new return throw ", before) || IsDeclaredData(type);
  }
  bool DeclaresType(size_t name) const {  // "class Shape : A, B", but not "template <class T> T"
    return AnyBefore(name, " ; { } ", [&](size_t at) {
      return Text(at) == "requires" || (DeclaresName(at) && !HasWord(" < , ", Text(Before(at))));
    });
  }
  bool IsDeclaredData(size_t name) const {  // "static std::vector<int> sizes"
    size_t first = name;
    while (!BeginsItsLine(first) && !HasWord(" ; { } ", Text(Before(first)))) first = Before(first);
    return first < name && !HasWord(words_.beforeBody, Text(name)) && IsTypeAlone(first, Before(name));
  }
  // A body has lines of its own, and whatever else ends with a brace needs a ";".
  bool EndsWithBody(size_t, size_t) const override { return false; }
  bool IsMark(size_t at) const {  // "__attribute__((packed))"
    return Text(at).starts_with("__") && Text(Next(at)) == "(" && partner_[Next(at)] != npos;
  }
  bool EndsType(size_t open) const override {
    const Block* const block = BlockOf(open);
    for (size_t at = open; block && at-- > block->first;) {
      if (IsType(at)) return true;
      const size_t mark = Text(at) == ")" && partner_[at] < at ? Before(partner_[at]) : npos;
      if (IsType(Before(mark))) return true;  // "struct alignas(16) node {", but not "struct node find(int a) {"
      if (IsMark(mark)) at = mark;
      if (HasWord(" ; { } ( ) = ", Text(at))) return false;
    }
    return false;
  }

  // But not "typedef struct {...}" above "Point;". Where lines were typed, a ";" may be missing instead.
  bool EndsWithBrace(size_t brace, size_t next) const override {
    size_t name = next;
    while (Text(name) == "*") name = Next(name);
    const bool isName = !IsSign(Text(name)) && Text(name) != kNextWord && HasWord(" ; , [ = ", Text(Next(name)));
    const bool mayBeNamed = !isTyped_ || Text(FirstOfStatement(brace)) == "typedef";
    return !(isName && mayBeNamed && EndsType(partner_[brace])) && BraceReader::EndsWithBrace(brace, next);
  }

  // --- Lines without ";"

  // "Q_OBJECT", "TEST(a)", "Trace((a, b))", "__declspec(dllexport)"
  bool IsMacro(size_t first, size_t at) const override {
    if (IsSign(Text(first)) || ClassifyKeyword(Text(first), language_) != kNoKeyword) return false;
    const size_t open = Next(first);
    if (partner_[at] == open && Text(Next(open)) == "(" && partner_[Next(open)] + 1 == at) return true;
    if (!scan::IsMacroName(Text(first)) && Text(first) != "__declspec") return false;
    return at == first ? IsMacroAlone(at) : Text(at) == ")" && partner_[at] == open;
  }
  bool IsMacroAlone(size_t at) const {  // "API" above "void f();" belongs to it
    const size_t next = std::min(Next(at), Count() - 1);
    const bool isAboveMacro = scan::IsMacroName(Text(next)) && (Text(Next(next)) == "(" || IsLastOfLine(next));
    return isTyped_ || isAboveMacro || IsSectionWord(Text(next)) || Contains(Between(at, next), "\n\n");
  }
  bool EndsWithLine(const Line& line, size_t at, size_t next) const override {
    return (IsMacro(line.first, at) && BeginsStatement(next)) || BraceReader::EndsWithLine(line, at, next);
  }
  // "*p++ = 1", and not the end of "a = b * p".
  bool BeginsStatement(size_t at) const {
    if (Text(at) != "*") return !IsSign(Text(at)) || HasWord(" ++ -- ", Text(at));
    while (HasWord(" * . -> ++ -- ", Text(at)) || !IsSign(Text(at)) || EndOf(at) > at) at = Behind(at);
    return HasWord(" = += -= *= /= %= &= |= ^= <<= >>= ", Text(at));
  }
  bool EndsTypedLine(const Line& line, size_t at, size_t next) const override {
    const std::string_view text = Text(at), behind = Text(next);
    if (behind == "*" && line.first != at && !GoesOn(text, "") && BeginsStatement(next)) return true;
    // "list_for_each_entry(item, list, head)" takes the statement below it.
    const bool isLoop = text == ")" && partner_[at] == Next(line.first) &&
                        Contains(ReplaceAll(LowerCase(Text(line.first)), "_", ""), "foreach");
    const bool isOneText = text.ends_with('"') && behind.starts_with('"');
    return !isLoop && !isOneText && !behind.starts_with("__attribute") && behind != "__asm__" &&
           BraceReader::EndsTypedLine(line, at, next);
  }
};

class CSharpReader : public CReader {
  using CReader::CReader;

  bool OpensType(size_t, size_t) const override { return true; }
  // "new void Hide() {" and "new class Inner {" have a name behind their type, and "new Point() {" has none.
  bool HidesInherited(size_t word) const {
    if (Text(word) != "new") return false;
    for (size_t at = Next(word); at < Count() && !IsClosing(Text(at)) && !HasWord(" ; { = => ", Text(at));
         at = Next(at)) {
      at = EndOf(at);
      const bool endsType = !IsSign(Text(at)) || HasWord(" > >> ] ? ) ", Text(at));
      if (endsType && !IsSign(Text(Next(at)))) return true;
    }
    return false;
  }
  bool FillsValue(size_t brace) const override {  // "new Point() { X = 1 }", "new int[] { 1 }"
    bool isNew = false;
    for (size_t at = brace; at-- > 0 && !HasWord(" ; { } = => return ", Text(at));) {
      if (Text(at) == "where" && Text(Next(Next(at))) == ":") return false;  // "class Box<T> where T : new() {"
      if (Text(at) == ")" && partner_[at] < at) at = partner_[at];
      isNew = isNew || (Text(at) == "new" && !HidesInherited(at));
    }
    return isNew;
  }
  bool EndsType(size_t) const override { return false; }
  // "int X { get { return 1; } }", but "int X { get; set; }"
  bool EndsRoutineHead(size_t brace) const override {
    return Text(Before(brace)) == ")" || AnyOf(brace + 1, EndOf(brace), [&](size_t at) { return Text(at) == "{"; });
  }
  bool EndsWithBody(size_t first, size_t brace) const override {
    const size_t open = partner_[brace];
    if (open == npos || open < first) return false;
    while (first < open && (!HasWord(" = => return new ", Text(first)) || HidesInherited(first))) first = Behind(first);
    return first >= open;
  }
  bool EndsWithLine(const Line& line, size_t at, size_t next) const override {
    return Text(line.first) == "[" ? partner_[line.first] == at : CReader::EndsWithLine(line, at, next);
  }
  bool EndsTypedLine(const Line& line, size_t at, size_t next) const override {
    const bool mayBeClause = Text(next) == "from" || HasWord(kClausesOfCSharp, Text(next));
    const bool isClause = mayBeClause && AnyOf(line.first, at, [&](size_t each) { return Text(each) == "from"; });
    return !isClause && CReader::EndsTypedLine(line, at, next);
  }
};

}  // namespace

const LineSplitter SplitC = SplitBy<CReader>;
const LineSplitter SplitCSharp = SplitBy<CSharpReader>;
