#include "editing/program/taken_names.h"

#include <algorithm>
#include <initializer_list>
#include <tuple>
#include <vector>

#include "base/language_facts.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/text_scan.h"

namespace {

constexpr size_t npos = std::string_view::npos;

enum class Known { UpToComma, InBrackets, InBlock, InFunction };
// What stands on both sides of a name that is taken, and how far that is known.
struct Form {
  LanguageSet languages;
  Known known;
  Regex before, behind;
};
const Form* FormOf(const std::vector<Form>& forms, std::string_view before, std::string_view behind, int language) {
  const auto fits = [&](const Form& each) {
    return each.languages(language) && each.before.Matches(before) && each.behind.Matches(behind);
  };
  const auto found = std::ranges::find_if(forms, fits);
  return found == forms.end() ? nullptr : &*found;
}
std::vector<Form> ReadForms(std::initializer_list<std::tuple<LanguageSet, Known, const char*, const char*>> rows) {
  std::vector<Form> forms;
  for (const auto& [languages, known, before, behind] : rows)
    forms.push_back({languages, known, Regex(before), Regex(behind)});
  return forms;
}

const std::vector<Form>& FormsInValues() {
  static const std::vector<Form> kForms = ReadForms({
      {HasArrowFunctions, Known::UpToComma, R"((^|  |[=-]> |[=(,:?&|] ?|\b(async|return) )$)",
       "^ ?[=-]>( |$)"},  // "x => x + 1"
      {IsPythonLanguage, Known::UpToComma, R"(\blambda ([^:]*, ?)?[*]*$)", "^ ?[=,:]"},
      {IsRubyLanguage, Known::UpToComma, R"(-> ?[^(){}]*$)", R"(^[^(){}]* ?(\{|do\b))"},  // "-> x { x + 1 }"
      {IsRubyLanguage, Known::InBrackets, R"((\{|\bdo) ?\|[^|]*$)", R"(^[^|]*\|)"},       // "{ |x| x + 1 }"
      // "[x + 1 for x in list]"
      {IsPythonLanguage, Known::InBrackets, R"([[({].*\bfor [\w, (]*$)", R"(^[\w, )]* in )"},
      {IsCSharpLanguage, Known::InBrackets, R"(\b(from|join|let) (\w+ )?$)", "^ (in|=) "},  // "from x in list"
  });
  return kForms;
}

// Those of "for", "catch", "with" and the like, whose text is all that stands behind the word.
const std::vector<Form>& FormsInHeads() {
  static const std::vector<Form> kForms = ReadForms({
      // "List<Pen> each" and "int? size", not "a > b"
      {DeclaresByWord, Known::InBlock, R"((\w|\]|[^ ][>?])( [*&]*|[*&]+ )$)",
       R"(^( ?(=[^=]|[:;)(]|&&)| in | of | when |$))"},
      // "int i = 0, n = 3;"
      {DeclaresByWord, Known::InBlock, R"((^|; ?)(const )?[\w:<>]+ [*&]*\w+ = [^;]*, ?$)", "^ = "},
      {DeclaresByWord, Known::InBlock, R"(\b(auto|const|let|var)[ *&]*[[({][^])}=]*$)", R"(^[^=]*[])}] ?(=|:|of ))"},
      {IsPhpLanguage, Known::InFunction, R"( as .*$|^[\w\\| ]+ $)", "^"},  // "$list as $x"
      {IsPhpLanguage, Known::InFunction, "^([^;]*, ?)?$", "^ ?=[^=]"},     // "$i = 0, $n = 3;"
      {IsPythonLanguage | IsRubyLanguage, Known::InFunction, R"(^[\w, (*]*$)", R"(^[\w, )]* in )"},
      {IsPythonLanguage, Known::InFunction, R"( as \(?$)", "^"},  // "open(p) as f"
      {IsRubyLanguage, Known::InFunction, "=> $", "$"},           // "Error => e"
  });
  return kForms;
}

bool IsBehindWord(std::string_view before) {  // "x in list": no type of the list
  before = TrimRight(before);
  return HasWord(" and as await case in instanceof is new not of or return throw ",
                 before.substr(before.rfind(' ') + 1));
}

// "function add", but "re.sub" and "fn" of a language without that word call one.
bool IsBehindFunctionWord(std::string_view text, int language) {
  static const Regex kWord(R"(\b([Ff]unction|fn|delegate|[Ss]ub|Property [GLS]et)\b ?[*&]? ?\w* ?$)");
  const RegexMatch found = kWord.Find(text);
  const bool isReserving =
      (IsCOrCppLanguage | IsJavaLanguage | IsScriptLanguage)(language) && !IsPerlLanguage(language);
  if (!found || !isReserving) return static_cast<bool>(found);
  const std::string_view behind = found.In(text);
  return IsReservedWord(behind.substr(0, behind.find_first_of(" *&")), language);
}

// "(a, b = 3, {c})" where a function is given them: its place, npos in any other list.
size_t FindListAround(std::string_view text, const NameUse& use, bool isOfRoutine, int language) {
  const std::string_view before = text.substr(0, use.begin - (use.sigil != 0)), behind = text.substr(use.end);
  static const Regex kStart(R"([([{,][^][=,(){}]*$)"), kEnd(R"(^ ?(=[^=>]|[]?:,)}]|(\(\) )?As ))");
  if (!kStart.Matches(before) || !kEnd.Matches(behind)) return npos;
  size_t list = FindBracketAround(text, use.begin);
  while (list != npos && text[list] != '(') list = FindBracketAround(text, list);
  const size_t close = list == npos ? npos : FindClosing(text, list);
  if (close == npos) return npos;
  static const Regex kFunction(R"(((^|  |[=(,{] ?|\breturn )\[[^][]*\]|->) ?$)"), kArrow("^( ?:[^()=]*)? ?[=-]>( |$)");
  if (text.substr(0, list).ends_with("->") && IsPerlLanguage(language)) return npos;  // "$add->($a, $b)"
  const bool isAll = isOfRoutine && Trim(text.substr(0, list)).empty();
  const std::string_view opening = text.substr(0, list);
  return isAll || IsBehindFunctionWord(opening, language) || kFunction.Matches(opening) ||
                 kArrow.Matches(text.substr(close + 1))
             ? list
             : npos;
}

// A function without a name ends at the comma or bracket behind it: "sum((a, b) => a + b, 0)".
size_t EndOfFunction(std::string_view text, size_t start, size_t body, bool mayEndAtComma) {
  const size_t around = FindBracketAround(text, start), close = around == npos ? npos : FindClosing(text, around);
  const std::string_view value = text.substr(0, close).substr(body);
  for (TopLevelScan scan(value, kNone, TopLevelScan::kStatements); mayEndAtComma && scan.Next();) {
    if (*scan == ',') return body + scan.At();
  }
  return body + value.size();
}

}  // namespace

std::optional<TakenName> TakenAt(const Node* row, std::string_view text, const NameUse& use, bool isTitle) {
  const int language = GetNodeLanguage(row);
  const std::string_view before = text.substr(0, use.begin - (use.sigil != 0)), behind = text.substr(use.end);
  if (isTitle && use.begin == 0) return {};  // "Size => items.Count" of C#
  const auto knownUpTo = [&](size_t begin, size_t end) {
    const size_t body = TextUpToBody(text).size();
    return TakenName{.begin = begin, .end = end, .isBelow = end == text.size() || (begin < body && body <= end)};
  };
  const bool isOfRoutine = IsPerlLanguage(language) && !isTitle && IsFuncNode(row) && row->HasChildren();
  if (const size_t list = FindListAround(text, use, isOfRoutine, language); list != npos)
    return knownUpTo(list, EndOfFunction(text, list, FindClosing(text, list) + 1, true));
  if (const Form* form = FormOf(FormsInValues(), before, behind, language)) {
    const bool isInBrackets = form->known == Known::InBrackets;
    const size_t around = FindBracketAround(text, use.begin);
    size_t body = use.end;
    if (IsPythonLanguage(language) && !isInBrackets) body = std::min(text.find(':', body), text.size());
    return knownUpTo(isInBrackets && around != npos ? around : use.begin,
                     EndOfFunction(text, use.begin, body, !isInBrackets));
  }
  const std::string_view word = std::string_view(row->rec.name).substr(row->rec.name.rfind(' ') + 1);  // "else if"
  const bool isTyped = DeclaresByWord(language);
  const bool mayTake =
      HasWord(" await case catch except for foreach rescue with ", word) ||
      (isTyped && HasWord(" elseif elsif if switch try using while ", word));  // "if (auto it = find())"
  if (isTitle || !IsFuncNode(row) || !mayTake || (isTyped && IsBehindWord(before))) return {};
  const bool isAll = word == "catch" && Trim(text).size() == use.end - use.begin;  // "catch (e)"
  const Form* const form = FormOf(FormsInHeads(), before, behind, language);
  if (!form && !isAll) return {};
  return TakenName{.end = text.size(), .isBelow = true, .isOfFunction = form && form->known == Known::InFunction};
}
