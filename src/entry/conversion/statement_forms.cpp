#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/conversion/expressions.h"
#include "entry/conversion/line_converter.h"
#include "entry/conversion/scan.h"

namespace {

using scan::npos;

// Statements whose condition follows without parentheses in some languages.
constexpr std::string_view kControlKeywords[] = {
    "catch ",  "do ",     "dountil ", "dowhile ", "elseif ", "elsif ",  "for ",   "foreach ", "if ",  "raise ",
    "repeat ", "return ", "switch ",  "throw ",   "throws ", "unless ", "until ", "while ",   "with "};
constexpr std::string_view kConditionKeywords[] = {"if ", "while ", "switch ", "elseif "};
constexpr LanguageSet kGroupsConditions =
    IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage | LanguageSet::Of(kLSL, kPerl);

constexpr std::string_view kPascalDirectives[] = {"endif ",  "define ", "i ",       "if ",   "ifdef ",
                                                  "ifndef ", "ifopt ",  "include ", "undef "};

}  // namespace

Step LineConverter::ConvertForHead() {
  const std::string head = scan::UnwrapCondition(scan::Tail(line, 3)), lowered = LowerCase(head);
  const size_t equals = scan::FindTopLevel("=", head);
  const size_t end = std::min({scan::FindStatementMark(";", head), lowered.find(" to "), lowered.find(" downto ")});
  if (equals != npos && equals < end) {
    const bool isPascal = equals > 0 && head[equals - 1] == ':';
    const std::string declaration = scan::Head(head, equals - isPascal), rest = head.substr(equals);
    const size_t split = scan::FindTypeNameSplit(declaration);
    const std::string name = split == npos ? declaration : scan::Tail(declaration, split);
    if (IsCall(name)) {
      const std::string type = split == npos ? "" : scan::Head(declaration, split) + "  ";
      return Statement("for " + name + " // " + type + rest);
    }
  }
  return Statement(head.empty() || head == ";;" ? "for" : "for // " + head);
}

Step LineConverter::ConvertLeafForms(size_t colon) {
  const std::string lowered = LowerCase(line);
  const size_t as = scan::FindTopLevel(" as ", lowered);
  if (as != npos) {
    const size_t comma = scan::FindTopLevel(",", line);
    if (comma != npos && comma > as) {  // "i As Integer, s As String"
      for (const std::string_view item : scan::ItemsFromEnd(std::string_view(line).substr(comma + 1), ",")) {
        Record(std::string(item) + (FindNoCase(item, " as ") == npos ? " // dim" : ""), nkOut, state.signs);
      }
      line = scan::Head(line, comma);
    }
    const std::string name = scan::Head(line, as),
                      type = (has.withEvents ? "WithEvents " : "") + scan::Tail(line, as + 4);
    if (const size_t open = name.find('('); open != npos) {
      line = scan::Head(name, open) + " // " + type + "  " + name.substr(open);
    } else if (const size_t equals = scan::FindTopLevel("=", type); equals != npos) {
      line = name + " // " + scan::Head(type, equals) + "  " + scan::Tail(type, equals + 1);
    } else {
      line = name + " // " + type;
    }
    return Step::Finish;
  }
  if (has.dim) {
    line += " // dim";
    return Step::Finish;
  }
  if (colon == npos) return Step::Next;
  std::string name = scan::Head(line, colon);
  const std::string type = scan::Tail(line, colon + 1);
  const size_t open = name.find('['), split = scan::FindTypeNameSplit(name);
  if (open != npos && open > 0 && scan::FindClosing(name, open) + 1 == name.size()) {
    line = scan::Head(name, open) + " // " + name.substr(open) + "  " + type;
  } else if (IsNumberLiteral(type, language)) {  // a bit field
    line =
        split == npos ? name + " // :" + type : scan::Tail(name, split) + " // " + scan::Head(name, split) + ":" + type;
  } else {
    line = type.empty() ? name : name + " // " + type;
  }
  return Step::Finish;
}

Step LineConverter::ConvertStatementForms() {
  std::string lowered = LowerCase(line);
  const auto rest = [&](std::string_view word) { return scan::Tail(line, word.size()); };
  const auto begins = [&](std::string_view word) { return lowered.starts_with(word); };

  // "Add(a As Long) As Long" and "Add(a: Integer): Integer" name their result last, "int add(int a)" first.
  if ((language == kBasic || Is(IsPascalLanguage)) && (has.function || has.procedure)) {
    has.routine = true;
    state.MakeTrunk(TrunkKind::Func);
    state.direction = nkInOut;
    const size_t as = language == kBasic ? scan::FindTopLevel(" as ", lowered) : npos;
    const size_t open = line.find('('), close = scan::FindClosing(line, open), colon = scan::FindColonSplit(line);
    if (has.function && as != npos) {
      line = scan::Tail(line, as + 4) + " " + scan::Head(line, as);
    } else if (has.function && Is(IsPascalLanguage) && colon != npos && (open == npos || close < colon)) {
      line = scan::Tail(line, colon + 1) + " " + scan::Head(line, colon) + (open == npos ? "()" : "");
    } else if (has.function && language == kBasic) {
      line.insert(0, "Variant ");  // only what gives a value is a function
    }
    lowered = LowerCase(line);
  }
  if (has.propertyWord && language != kBasic) state.MakeLeaf(nkOut);
  const bool isRoutine = has.function || has.procedure || has.routine;
  // "Public x As Integer", but not "Open name For Input As #1".
  const size_t typed = scan::FindTopLevel(" as ", lowered);
  if (IsBasicLanguage(language) && !isRoutine && !state.leaf && typed != npos && !begins("open ") &&
      !begins("declare ")) {
    state.MakeLeaf(nkOut);
  }
  if (Is(IsPythonLanguage)) {  // "if x: return"
    constexpr std::string_view kHeads = " elif else except finally for if try while with ";
    const size_t end = scan::FindStatementMark(":", line);
    if (end != npos && HasWord(kHeads, lowered.substr(0, lowered.find_first_of(" (:")))) {
      RecordStatements(std::string_view(line).substr(end + 1));
      opensBlock = true;
      line = scan::Head(line, end);
      lowered = LowerCase(line);
    }
  }
  if (Is(IsPythonLanguage) && begins("with ")) return Statement("with // " + rest("with "));
  if (const size_t block = std::min(scan::FindUnquoted(" do |", line), scan::FindUnquoted(" { |", line));
      Is(IsRubyLanguage) && block != npos) {
    opensBlock = line[block + 1] != '{' || scan::FindClosing(line, block + 1) == npos;
    return Statement(scan::Head(line, block) + " // " + scan::Tail(line, block));
  }

  // Preprocessor lines are a word and whatever follows it.
  if (line.starts_with('#') && Is(IsCOrCppLanguage)) {
    const size_t end = std::min(line.find_first_of(" \t<\"("), line.size());
    const std::string value = scan::Tail(line, end);
    return Statement(value.empty() ? line : line.substr(0, end) + " // " + value);
  }

  size_t colon = scan::FindTopLevel(":", line);
  while (colon != npos && std::string_view(line).substr(colon).starts_with("::")) {  // "case Color::Red:"
    const size_t next = scan::FindTopLevel(":", std::string_view(line).substr(colon + 2));
    colon = next == npos ? npos : colon + 2 + next;
  }
  const size_t question = scan::FindTopLevel("?", line), equals = scan::FindTopLevel("=", line);
  if (colon != npos && question < colon) colon = npos;
  if (colon != npos && colon + 1 == equals) colon = npos;
  const std::string right = equals == npos ? "" : LowerCase(scan::Tail(line, equals + 1));

  const bool inSwitch = context.parentName == "switch";
  if (inSwitch && colon != npos && !has.function && !has.procedure) {
    RecordStatements(std::string_view(line).substr(colon + 1));
    const std::string label = scan::Head(line, colon);
    opensBlock = true;
    if (label == "default") return Statement("default");
    if (label.starts_with("case ") && label.size() > 5) return Statement("case // " + scan::Tail(label, 5));
    return Statement(line);
  }
  if (Is(IsPascalLanguage) && equals != npos && !state.leaf) {
    const std::string name = scan::Head(line, equals);
    if (right.starts_with("class") || right.starts_with("interface")) {
      const std::string value = scan::Tail(line, equals + 1);
      const size_t open = value.find('('), close = scan::FindClosing(value, open);
      state.MakeTrunk(TrunkKind::Class);
      has.object = true;
      opensBlock = true;
      line = name;
      if (close != npos) line += " " + std::string(Trim(std::string_view(value).substr(open + 1, close - open - 1)));
      return Step::Finish;
    }
    if (right.starts_with("packed record") || right.starts_with("record")) {
      state.MakeTrunk(TrunkKind::Class);
      has.object = true;
      opensBlock = true;
      line = name + " // record";
      return Step::Finish;
    }
  }
  if (state.leaf && (colon != npos || has.dim || scan::FindTopLevel(" as ", lowered) != npos)) {
    const Step step = ConvertLeafForms(colon);
    if (step != Step::Next) return step;
  }
  if (line.starts_with('<') && !line.starts_with("<>") && !Is(IsJavaLanguage)) {
    if (scan::FindClosingMarkup(line) + 1 != line.size()) return Step::Finish;
    const std::string tag(Trim(std::string_view(line).substr(1, line.size() - 2)));
    const size_t blank = scan::FindTopLevel(" ", tag);
    return Statement(blank == npos ? tag : scan::Head(tag, blank) + " // " + scan::Tail(tag, blank));
  }
  if (Is(IsPascalLanguage) && begins("{$")) {
    const std::string inside = scan::Head(std::string_view(line).substr(2), scan::FindClosingBrace(line, 0) - 2);
    const auto* word = std::ranges::find_if(
        kPascalDirectives, [&](std::string_view directive) { return StartsWithNoCase(inside + " ", directive); });
    if (word == std::end(kPascalDirectives)) return Statement(line);
    const std::string name = "$" + scan::Head(*word, npos), value = scan::Tail(inside, word->size());
    if (name == "$endif" || value.empty()) return Statement(name);
    return Statement(name + (name == "$undef" ? " " : " // ") + value);
  }
  if (language == kCS && begins("catch") && Contains(line, "when ")) return Statement("catch // " + rest("catch"));
  if (language == kCS && (begins("await foreach (") || begins("await using ("))) {  // a statement may follow the head
    const size_t close = scan::FindClosing(line, line.find('('));
    if (close != npos && close + 1 < line.size()) {
      RecordStatements(std::string_view(line).substr(close + 1));
      opensBlock = true;
      line.resize(close + 1);
    }
    return Statement("await // " + rest("await "));
  }
  if (begins("call ")) return Statement("call // " + rest("call "));
  if (inSwitch && begins("else") && !scan::IsIdentifier(lowered.substr(4, 1))) {
    RecordStatements(rest("else"));
    return Statement("default");
  }
  if (lowered == "exit function" || lowered == "exit sub") return Statement("exit");
  if (const size_t in = scan::FindUnquoted(" in ", lowered); begins("for each ") && in != npos) {
    const std::string item(Trim(std::string_view(line).substr(9, in - 9))), group = scan::Tail(line, in + 4);
    if (IsCall(item))
      return Statement("foreach " + item + (IsCall(group) ? " " + group + " // in" : " // in " + group));
    return Statement("foreach  // " + item + " in " + group);
  }
  if (Is(IsPerlLanguage) && begins("for my ") && !Contains(line, ";")) {  // another name for it
    line.insert(3, "each");
    lowered = LowerCase(line);
  }
  if (begins("for ") || begins("for(")) {
    // In C and its kin a statement may follow the head.
    const size_t open = line.find('('), close = scan::FindClosing(line, open);
    const std::string_view between = open == npos ? "" : Trim(std::string_view(line).substr(3, open - 3));
    if (kGroupsConditions(language) && close != npos && (between.empty() || between == "await")) {
      RecordStatements(std::string_view(line).substr(close + 1));
      opensBlock = opensBlock || close + 1 < line.size();
      line = scan::Head(line, close + 1);
    }
    return ConvertForHead();
  }
  if (const size_t open = line.find('('); begins("foreach ") && open != npos) {
    const size_t close = std::min(scan::FindClosing(line, open), line.size());
    if (close < line.size()) RecordStatements(std::string_view(line).substr(close + 1));
    opensBlock = opensBlock || close + 1 < line.size();
    return Statement("foreach " + std::string(Trim(std::string_view(line).substr(8, open - 8))) + " // " +
                     std::string(Trim(std::string_view(line).substr(open + 1, close - open - 1))));
  }
  for (const std::string_view word : {"open ", "declare "}) {
    if (IsBasicLanguage(language) && begins(word)) return Statement(line.substr(0, word.size()) + "// " + rest(word));
  }
  if (begins("on error ")) return Statement("onerror // " + rest("on error "));
  if (begins("on ")) return Statement("on // " + rest("on "));
  if (begins("option ") && language == kBasic) return Statement("option // " + rest("option "));
  if (line == "repeat") return Statement("repeat // until");
  if (begins("type ") && Is(IsPascalLanguage)) return Statement("type // " + rest("type "));
  if (begins("state ") && language == kLSL && opensBlock) return Statement(rest("state ") + " // state");
  if (state.leaf) return Step::Next;

  if (Is(IsCOrCppLanguage) && !IsKeyword(line)) line = scan::MovePointerMarksToType(line);
  lowered = LowerCase(line);
  const size_t scoped = lowered.find("::delete ");
  const size_t deleted = begins("delete ") || begins("delete[") ? 0 : scoped == npos ? npos : scoped + 2;
  if (deleted != npos) {
    std::string argument = scan::Tail(line, deleted + 6), word = line.substr(0, deleted + 6);
    if (argument.starts_with("[]")) argument = scan::Tail(argument, 2), word += "[]";
    line = word + "(" + argument + ")";
    return Step::Next;
  }
  if (const size_t of = lowered.rfind(" of"); begins("case ") && of != npos && of + 3 == lowered.size()) {
    line = "switch(" + std::string(Trim(std::string_view(line).substr(5, of - 5))) + ")";
    opensBlock = true;
    state.trunk = TrunkKind::Func;
    return Step::Next;
  }
  const auto* word = std::ranges::find_if(kControlKeywords, [&](std::string_view keyword) {
    return begins(keyword) || begins(std::string(keyword.substr(0, keyword.size() - 1)) + "(");
  });
  if (word == std::end(kControlKeywords)) return Step::Next;
  std::string condition = scan::Tail(line, word->size() - 1);
  if (condition.starts_with('{')) return Statement(scan::Head(*word, npos) + " // " + condition);
  if (kGroupsConditions(language) && condition.starts_with('(') && std::ranges::count(kConditionKeywords, *word)) {
    const size_t close = scan::FindClosing(condition, 0);
    if (close != npos && close + 1 < condition.size()) {
      RecordStatements(std::string_view(condition).substr(close + 1));
      opensBlock = true;
      condition.resize(close + 1);
    }
  }
  line = std::string(word->substr(0, word->size() - 1)) + scan::ParenthesizeCondition(condition);
  state.trunk = TrunkKind::Func;
  return Step::Next;
}
