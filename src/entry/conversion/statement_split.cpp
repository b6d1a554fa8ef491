#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/conversion/expressions.h"
#include "entry/conversion/line_converter.h"
#include "entry/conversion/scan.h"
#include "entry/conversion/source_line.h"
#include "entry/typed_item.h"
#include "outline/function_values.h"

namespace {

using scan::npos;

// The signs that a section's label or an access word gives to the items behind it.
struct Access {
  std::string_view word;
  uint32_t on, off;
};
constexpr Access kWords[] = {
    {"var ", 0, nsConst},
    {"const ", nsConst, 0},
    {"begin ", 0, nsConst},
    {"private ", nsPrivate, nsConst},
    {"public ", 0, nsPrivate | nsConst},
    {"published ", nsConst, nsPrivate},
};
constexpr Access kLabels[] = {{"private:", nsPrivate, nsProtected},
                              {"protected:", nsProtected, nsPrivate},
                              {"public:", 0, nsPrivate | nsProtected}};

// What a routine's directive says about the node.
struct Directive {
  std::string_view word;
  TNodeSigns sign;
};
constexpr Directive kPascalDirectives[] = {
    {"abstract", nsInterface}, {"assembler", nsTemplate}, {"dynamic", nsStatic}, {"export", nsArgument},
    {"external", nsNative},    {"override", nsSync},      {"stdcall", nsNative},
};

// How a routine is called: these stay words behind its head.
constexpr std::string_view kConventions = " cdecl far pascal register ";

constexpr std::string_view kRoutineWords[] = {"function ", "procedure ", "constructor ", "destructor ", "class "};

}  // namespace

bool LineConverter::IsDataDeclaration(std::string_view text) const {
  // At most three type words, then the name and perhaps its value.
  for (int words = 0; words < 4; ++words) {
    const TextPair parts = SplitAt(Trim(text), " ");
    const std::string_view next = TrimLeft(parts.after);
    if (words > 0 && !Contains(parts.before, "(") && (!parts.found || next.starts_with('='))) return true;
    if (!parts.found || !IsBuiltinTypeName(parts.before, language)) return false;
    text = next;
  }
  return false;
}

void LineConverter::TakeDirective(std::string_view item) {
  const std::string lowered = LowerCase(item);
  const auto* row = std::ranges::find(kPascalDirectives, lowered, &Directive::word);
  if (row != std::end(kPascalDirectives)) {
    Set(row->sign);
  } else if (lowered == "virtual") {
    has.abstract = true;
    state.trunk = TrunkKind::Virtual;
  } else if (lowered == "message" || lowered.starts_with("message ")) {
    Set(nsFinal);
    message_ = Trim(item.substr(7));
  } else if (HasWord(kConventions, lowered)) {
    conventions_.insert(lowered);
  } else {
    directives_ = "; " + std::string(item) + directives_;
  }
}

void LineConverter::RecordStatements(std::string_view list, bool onlyData, bool directives) {
  if (Trim(list).empty()) return;
  // In a class of C++ "public:" holds for all that follows it.
  const std::vector<std::string_view> items = scan::ItemsFromEnd(list, ";");
  std::vector<uint32_t> sections(items.size());
  uint32_t section = 0;
  for (size_t at = items.size(); Is(IsCppLanguage) && at-- > 0; sections[at] = section) {
    if (items[at].starts_with("public:")) section = nsPublic;
    if (items[at].starts_with("protected:")) section = nsProtected;
    if (items[at].starts_with("private:")) section = nsPrivate;
  }
  for (size_t at = 0; at < items.size(); ++at) {
    std::string_view item = items[at];
    uint32_t signs = sections[at];
    for (const Access& word : kWords) {
      if (!StartsWithNoCase(item, word.word)) continue;
      signs = (signs | word.on) & ~word.off;
      break;
    }
    for (const Access& label : kLabels) {
      if (!StartsWithNoCase(item, label.word)) continue;
      item = TrimLeft(item.substr(label.word.size()));
      if (!Is(IsCppLanguage)) signs = (signs | label.on) & ~label.off;
      if (label.word == "public:" && language == kBasic) signs |= nsPublic;
    }
    const bool isBlockWord = Is(IsPascalLanguage) && (EqualsNoCase(item, "begin") || EqualsNoCase(item, "end"));
    if (item.empty() || item == "}" || isBlockWord) continue;
    if (directives) {
      TakeDirective(item);
    } else {
      const bool isAccessor = language == kCS && HasWord(" get init set ", item);  // "{ get; set; }"
      const bool isData = onlyData || isAccessor || IsDataDeclaration(item);
      const EntryState before = state;
      const size_t first = result_.entries.size();
      const std::string text = isData ? std::string(item) : ConvertCallLine(std::string(item));
      state = before;
      for (size_t part = first; part < result_.entries.size(); ++part) result_.entries[part].isPartOfNext = true;
      if (text.empty()) continue;
      Record(text, isData ? nkOut : nkFunc, signs, true);
      result_.entries.back().source = std::string(item);
    }
  }
}

std::string LineConverter::TakeFirstStatement(std::string_view list) {
  const size_t end = scan::FindStatementMark(";", list);
  if (end != npos) RecordStatements(list.substr(end + 1));
  return std::string(Trim(list.substr(0, end)));
}

// "int size() {" and "return x;" are no data, wherever it is typed.
bool LineConverter::HoldsRoutine() const {
  if (state.Has(nsArgument) || state.Has(nsTemplate)) return false;
  const std::string_view text = TrimRight(line);
  const size_t equals = scan::FindTopLevel("=", text);
  if (text.ends_with('{')) return equals == npos && !Is(IsPerlLanguage);
  const std::string_view word = text.substr(0, text.find_first_of(" ;("));
  const bool isStatement = IsKeyword(word) && !HasWord(" enum struct union ", word);
  if (isStatement && word != text && !Is(IsPascalLanguage)) return true;
  const size_t open = scan::FindUnquoted("(", text), close = scan::FindClosing(text, open);
  if (open == 0 || close == npos || equals < open) return false;
  if (IsBasicLanguage(language) || Is(IsPascalLanguage) || text[open + 1] == '*') return false;
  const std::string_view behind = TrimLeft(text.substr(close + 1));
  // "Point p(1, 2)" makes an object in C++.
  if (behind.empty() || behind == ";") return !Is(IsCppFamilyLanguage);
  return scan::IsIdentifier(behind.substr(0, 1)) || behind[0] == '{';
}

// What stands in the braces of "const o = {" is no statement.
bool LineConverter::TakeElement() {
  if (!context.parentIsList || !IsElementOfList(line)) return false;
  line = std::string(Trim(line));
  state.MakeLeaf(Contains("[{", line.substr(line.size() - 1)) ? nkOut : nkIn);
  result_.statement = line;
  return true;
}

// "list.forEach(x => {": the lines that follow are the body of a function within the statement.
bool LineConverter::TakeFunctionValue() {
  constexpr LanguageSet kLanguages = IsCppFamilyLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage;
  std::string text(Trim(line));
  if (text.starts_with("})")) text = scan::Tail(text, std::min(text.find_first_not_of("})"), text.size()));
  if (!Is(kLanguages) || !OpensFunctionValue(text)) return false;
  if (Contains(text, " = function") && ClosingBrackets(text).size() == 1) return false;  // a value like any other
  result_.statement = text;
  if (text.starts_with("return ")) return Statement("return // " + scan::Tail(text, 7)), true;
  const size_t equals = text.find(" = "), open = text.find('(');
  state.MakeLeaf(equals < open ? nkOut : nkInOut);
  if (equals < open) {
    const std::string target = text.substr(0, equals);
    const size_t blank = target.rfind(' ');
    line = (blank == npos ? target + " //" : target.substr(blank + 1) + " // " + target.substr(0, blank)) + "  " +
           scan::Tail(text, equals + 3);
  } else {
    line = open == 0 ? text : text.substr(0, open) + " // " + text.substr(open);
  }
  return true;
}

Step LineConverter::SplitStatements() {
  line = std::string(TrimLeft(line));
  if (line.empty() || TakeElement() || TakeFunctionValue()) return Step::Done;
  if (state.leaf && HoldsRoutine()) state.MakeTrunk(TrunkKind::Func);
  // "struct Point" is to be followed by its members, "struct Point;" is not.
  constexpr std::string_view kTypeWords = " enum namespace struct union ";
  if (const size_t blank = line.find(' '); Is(IsCOrCppLanguage | IsJavaLanguage) && !state.leaf && blank != npos) {
    opensBlock = HasWord(kTypeWords, line.substr(0, blank)) && scan::IsIdentifier(line.substr(blank + 1));
  }

  // "outer: for (...)" is a label and a loop.
  const size_t mark = line.find(':');
  if (mark != npos && !state.leaf && Is(IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage) &&
      scan::IsIdentifier(std::string_view(line).substr(0, mark)) && !line.starts_with("default")) {
    const std::string loop = scan::Tail(line, mark + 1);
    if (HasWord(" do for while ", loop.substr(0, loop.find_first_of(" ({")))) {
      RecordAsTyped(loop);
      return Statement(line.substr(0, mark + 1)), Step::Done;
    }
  }

  // "def twice(x) = x * 2" has its value behind it.
  if (const size_t close = scan::FindClosing(line, line.find('('));
      Is(IsRubyLanguage) && line.starts_with("def ") && close != npos && line.substr(close + 1).starts_with(" = ")) {
    RecordAsTyped(scan::Tail(line, close + 4));
    opensBlock = true;
    line.resize(close + 1);
  }

  // "} else {" goes on behind the block that the line closes.
  if (line.starts_with('}') && !Trim(std::string_view(line).substr(1)).empty()) line = scan::Tail(line, 1);

  if (Is(IsPascalLanguage) || IsBasicLanguage(language)) {
    for (const std::string_view word : {"begin", "do", "then"}) {
      if (word != "then" && IsBasicLanguage(language)) continue;
      const std::string lowered = LowerCase(line);
      if (lowered.starts_with(std::string(word) + " ")) {
        line = TakeFirstStatement(scan::Tail(line, word.size()));
        if (line.empty()) return Step::Done;
      } else if (const size_t at = scan::FindUnquoted(" " + std::string(word) + " ", lowered);
                 at != npos && !state.leaf && word != "begin") {
        // "if a then b else c": two branches.
        const std::string behind = line.substr(at + word.size() + 2);
        const size_t other = word == "then" ? scan::FindUnquoted(" else ", LowerCase(behind)) : npos;
        RecordStatements(other == npos ? behind : behind.substr(0, other) + ";" + behind.substr(other));
        opensBlock = true;
        line = scan::Head(line, at);
      }
    }
  } else if (!state.leaf) {
    const size_t open = scan::FindStatementMark("{", line);
    const size_t equals = Contains(line.substr(0, line.find('(')), "operator") ? npos : scan::FindTopLevel("=", line);
    const char before = open == npos || open == 0 ? ' ' : line[open - 1];
    // A hash, an initialiser, a set or a block of Ruby, which belongs to its call.
    constexpr std::string_view kPerlBlocks =
        " BEGIN END continue do else elsif eval for foreach if package sub unless until while ";
    const std::string first = line.substr(0, line.find_first_of(" ({"));
    const bool isPerlValue = Is(IsPerlLanguage) && ((before != ' ' && before != ')') || !HasWord(kPerlBlocks, first));
    const std::string head = " " + line.substr(0, open);
    const bool declares = Contains(head, " class ") || Contains(head, " function") || Contains(head, " interface ");
    const bool isValue = isPerlValue || before == ']' || first == "return" || first == "throw" ||
                         (Contains(line.substr(0, open), "new ") &&
                          (scan::Head(line, open).ends_with(']') || (language == kCS && line.ends_with('}')))) ||
                         Is(IsRubyLanguage | IsPythonLanguage) ||
                         (Is(IsJavaScriptLanguage) && HasWord(" const export import let var ", first) && !declares) ||
                         line.starts_with("return {");
    const bool isPlainHead = !Contains(head, "(") && (line.ends_with('}') || line.ends_with("};")) &&
                             !HasWord(" class enum namespace struct typedef union ", first) && !declares;
    const bool isObject = Is(IsCppFamilyLanguage) && (state.isCall || isPlainHead) && open != npos && open > 0 &&
                          // "Point p{1, 2}"
                          scan::IsIdentifier(line.substr(open - 1, 1)) && scan::Head(line, open).find(' ') != npos;
    if (open != npos && !(equals < open) && !isValue && !isObject) {
      const std::string body = scan::Tail(line, open + 1);
      const size_t close = scan::FindClosingBrace(line, open) - open - 1;
      std::string head = scan::Head(line, open);
      const bool isEnum = Contains(" " + head + " ", " enum ");
      if (open + 1 + close < line.size()) {
        std::string_view behind = Trim(std::string_view(line).substr(open + 2 + close));
        if (head.starts_with("typedef ")) {  // "typedef struct { ... } Point;"
          if (behind.ends_with(';')) behind.remove_suffix(1);
          if (scan::IsIdentifier(behind) && !head.ends_with(behind)) head.append(" ").append(behind);
        } else if (const std::string test = PostTestOf("}" + std::string(behind), language);
                   head == "do" && !test.empty()) {
          RecordStatements(std::string_view(line).substr(open + 1, close));
          opensBlock = true;
          Statement("do // " + test);
          return Step::Done;
        } else {
          const size_t first = result_.entries.size();
          if (const std::string name = NameBehindBlock("}" + std::string(behind));
              !name.empty() && HasWord(" struct union enum ", head.substr(0, head.find(' ')))) {
            Record(name, nkOut);  // "struct { int x; } p;"
          } else {
            RecordStatements(behind);
          }
          for (size_t at = first; at < result_.entries.size(); ++at) result_.entries[at].standsBehind = true;
        }
        const std::string_view inside = Trim(std::string_view(line).substr(open + 1, close));
        if (inside.empty() && Is(IsCOrCppLanguage) && !isEnum) Record("_", nkFunc);
        if (isEnum) {
          Record(ConvertDeclarators(inside, ""), nkOut);
        } else {
          RecordStatements(inside, Contains(" " + head + " ", " struct ") || Contains(" " + head + " ", " union "));
        }
      } else {
        RecordStatements(body);
      }
      opensBlock = true;
      line = head;
    }
  }

  // "For i = 1 To 3: Print i: Next"
  if (const size_t end = scan::FindStatementMark(": ", line); IsBasicLanguage(language) && end != npos) {
    for (const std::string_view item : scan::ItemsFromEnd(std::string_view(line).substr(end + 1), ": ")) {
      if (!ClosesBlock(item, language)) RecordAsTyped(std::string(item));
    }
    const std::string word = LowerCase(line.substr(0, line.find(' ')));
    opensBlock = opensBlock || HasWord(" case do for while with ", word);
    line = line.substr(0, scan::IsIdentifier(line.substr(0, end)) ? end + 1 : end);  // "failed: x = 1" has a label
  }

  const size_t named = line.find(' ') + 1;  // "const { a, b } = c"
  if (const size_t equals = scan::FindStatementMark(" = ", line);
      Is(IsJavaScriptLanguage) && equals != npos && Contains("{[", line.substr(named, 1)) && named < equals &&
      HasWord(" const let var ", line.substr(0, named ? named - 1 : 0))) {
    state.MakeLeaf(nkOut);
    result_.statement = TakeFirstStatement(line);
    const std::string value = scan::Tail(result_.statement, equals + 3);
    line = line.substr(named, equals - named) + " // " + line.substr(0, named - 1) + "  " + value;
    return Step::Done;
  }

  const std::string lowered = LowerCase(line);
  const size_t colon = scan::FindTopLevel(":", line);
  if (Is(IsPascalLanguage) && colon != npos && !state.leaf && !std::string_view(line).substr(colon).starts_with(":=") &&
      !Contains(lowered, "function ") && !Contains(lowered, "property ") && !lowered.starts_with("var ") &&
      !lowered.starts_with("on ")) {
    const std::string rest = scan::Tail(line, colon + 1);
    RecordStatements(rest);
    opensBlock = !rest.empty();
    line = "case " + scan::Head(line, colon + 1);
  }
  if (const size_t end = scan::FindStatementMark(";", line); end != npos && !IsBasicLanguage(language)) {
    const bool isRoutine = Is(IsPascalLanguage) && std::ranges::any_of(kRoutineWords, [&](std::string_view word) {
                             return lowered.starts_with(word);
                           });
    const size_t first = result_.entries.size();
    RecordStatements(std::string_view(line).substr(end + 1), lowered.starts_with("var "), isRoutine);
    constexpr std::string_view kHeads[] = {"else", "for", "foreach", "if", "while"};
    const std::string word = lowered.substr(0, lowered.find_first_of(" ("));
    for (size_t at = first; at < result_.entries.size(); ++at) {
      result_.entries[at].standsBehind = std::ranges::count(kHeads, word) > 0;
    }
    line = scan::Head(line, end);
  }
  if (LowerCase(line).ends_with(" then")) line = scan::Head(line, line.size() - 5);
  if (Is(IsPascalLanguage) && LowerCase(line).ends_with(" do")) line = scan::Head(line, line.size() - 3);
  return Step::Next;
}

Step LineConverter::Normalize() {
  const auto cut = [&](size_t count) { line = scan::Head(line, line.size() - count); };
  if (line.starts_with('=')) {
    line.erase(0, 1);
    has.leadingEquals = true;
  }
  if (line.ends_with(" =")) cut(2);
  if (line.starts_with('}')) line = scan::Tail(line, 1);
  if (line.ends_with(';') || line.ends_with(',')) cut(1);
  // Python ends the head of a block with a colon, which its generator writes.
  if (Is(IsPythonLanguage) && line.ends_with(':')) {
    cut(1);
    opensBlock = true;
  }
  line = std::string(Trim(line));
  if (line.empty()) {
    Statement("// ");
    state.hasComment = true;
    return Step::Done;
  }
  if (constexpr std::string_view kEvent = "public event ";
      IsBasicLanguage(language) && StartsWithNoCase(line, kEvent)) {
    return Statement("Public // Event " + scan::Tail(line, kEvent.size())), Step::Done;
  }
  for (const std::string_view word : {"attribute ", "event ", "implements "}) {
    if (!IsBasicLanguage(language) || !StartsWithNoCase(line, word)) continue;
    return Statement(line.substr(0, word.size()) + "// " + scan::Tail(line, word.size())), Step::Done;
  }
  const Step step = ConvertConstructorCall();
  if (step != Step::Next) return step;
  const std::string lowered = LowerCase(line);
  for (const std::string_view word : {"do until", "do while"}) {
    if (!lowered.starts_with(word)) continue;
    line = "do" + std::string(word.substr(3)) + "(" + scan::Tail(line, word.size()) + ")";
  }
  return Step::Next;
}

// "Point p(1, 2)" declares data where data is entered.
Step LineConverter::ConvertConstructorCall() {
  const size_t open = line.find('(');
  if (!Is(IsCppFamilyLanguage) || !state.leaf || open == npos || scan::FindTopLevel("=", line) != npos) {
    return Step::Next;
  }
  const std::string_view group = std::string_view(line).substr(open);
  if (group.find(')') + 1 != group.size()) return Step::Next;
  const std::string head = scan::Head(line, open), arguments(Trim(group.substr(1, group.size() - 2)));
  const size_t blank = scan::FindTypeNameSplit(head), comma = arguments.find(',');
  const std::string value = arguments.empty() ? "" : " = " + arguments;
  bool isLeftOpen = false;
  if (blank == npos) {
    line = IsLiteralText(arguments, language) ? ComposeNodeText(head, arguments, language) : head + value;
  } else {
    const std::string type = scan::Head(head, blank), name = scan::Tail(head, blank);
    const std::string first = scan::Head(arguments, comma);
    if (comma != npos && !first.empty() && !IsNumberLiteral(first, language)) {
      Record(name + " // " + type + "  " + arguments.substr(comma), nkOut, nsThrows);
      line = first;
      state.direction = nkIn;
      isLeftOpen = true;
    } else if (comma != npos || (!arguments.empty() && IsLiteralText(arguments, language))) {
      line = name + " // " + type + "  " + arguments;
    } else {
      line = name + value + " // " + type;
    }
  }
  if (context.parentIsConstructor && blank == npos) {
    Set(nsSync);
  } else if (!isLeftOpen) {
    Set(nsThrows);
  }
  return Step::Done;
}
