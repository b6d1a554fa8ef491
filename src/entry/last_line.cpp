#include "entry/last_line.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/languages.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/edit.h"
#include "entry/block_ends.h"
#include "entry/conversion/scan.h"
#include "entry/entry_state.h"
#include "entry/node_titles.h"
#include "entry/verbatim.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"

LastLine& Last() {
  static LastLine line;
  return line;
}

void Remember(Node* first, Node* last, std::string lines) {
  Last() = {};
  if (last->Parent()) Last() = {first, last, std::move(lines), last->title, last->text};
}

void GiveLastSigns(uint32_t signs) {
  Node *const first = Last().first, *const last = Last().last;
  for (Node* node = first; node; node = node == last ? nullptr : node->NextSibling()) {
    const int language = GetNodeLanguage(node);
    if (HoldsSourceLines(node)) {  // their words stand before it
      Node* const example = CreateNode(Place::After, node, "x (out)" + GetItemDlgSignSuffix(signs), "int");
      const std::string written = WrittenBy(example, example);
      EraseNode(example);
      const std::string words(TrimLeft(std::string_view(written).substr(0, written.find("int"))));
      BecomeVerbatim(node, words + DecodeLineBreaks(GetNodeBodyText(node)));
      continue;
    }
    EntryState state;  // some exclude each other, and the line knows better
    state.SetKind(node->rec.kind);
    state.signs = signs;
    for (uint32_t sign = 1; sign <= nsPublic; sign <<= 1) {
      if (node->rec.signs & sign) state.SetSign(TNodeSigns(sign), true, language);
    }
    SetNodeSigns(node, GetItemDlgSignSuffix(state.signs));
  }
  if (last) Remember(first, last, Last().lines);
}

bool IsBehindLast(LinePlace at) {
  const Node* last = Last().last;
  return last && Last().first && (last == at.Before() || (last == at.anchor && at.IsBelow())) &&
         last->title == Last().title && last->text == Last().text;  // nobody has changed it since
}

bool IsUnfinished(int language) {
  if (Last().last && OpensPhp(Last().last)) return false;
  const SourceTokens last = TokensOf(Last().lines, language);
  constexpr LanguageSet kEndsWithSign =
      IsCOrCppLanguage | IsJavaLanguage | IsPerlLanguage | LanguageSet::Of(kLSL, kPHP2);
  const bool awaitsBlock = kEndsWithSign(language) && !last.code.empty() && !Contains(";{}:,", last.code.back()) &&
                           last.code.front() != "#" && !last.code.front().starts_with('@');
  return awaitsBlock || GoesOn(last, language) || AwaitsStatement(last.code);
}

void NoteTypedLine(const EnteredLine& entered, std::string_view typed) {
  if (!Contains(typed.substr(0, typed.find(" %% ")), " // ")) Remember(entered.node, entered.last, std::string(typed));
}

bool IsBatchCommand(std::string_view line) {
  const bool endsWithOwnSign = line.ends_with("//") || (StartsWithNoCase(line, "end") && line.ends_with("$$"));
  return EqualsNoCase(line, "go") || line == "/" || line.starts_with('.') || endsWithOwnSign;
}

bool IsWithinStatement(LinePlace at, std::string_view line, int language) {
  return GoesOnWithLine(at, EndsBlock(line, language), language) ||
         (IsBehindLast(at) && (TokensOf(Last().lines, language).isOpen || TrimRight(Last().lines).ends_with('\\')));
}

namespace {

std::string LastWordOf(std::string_view text) {
  return LowerCase(text.substr(std::min(text.find_last_of(" \t\n") + 1, text.size())));
}

// A query goes on to its ";", unless the next line begins another one.
bool GoesOnInQuery(const std::string& first, const std::string& second) {
  constexpr std::string_view kClauses =
      " ( and as cross from full group having inner join left limit on or order right select set union using values "
      "where ";
  constexpr std::string_view kStatements =
      " alter begin call commit create declare delete drop exec execute grant insert merge pragma replace rollback "
      "truncate update use ";
  constexpr std::string_view kWithBody[] = {"create or replace ", "create trigger ", "create procedure ",
                                            "create function "};
  const std::string_view last = Last().lines;
  if (HasWord(kClauses, first) || StartsWithNoCase(last, "with ")) return true;  // which names what comes first
  if (first == "begin" && HasWord(" as is ", LastWordOf(last))) return true;
  const bool isWhole = last.ends_with('(') || last.ends_with(',') || IsBatchCommand(last) ||
                       TokensOf(last, kSQL).code.empty() || IsLeafNode(Last().last);
  if (isWhole || first == "." || first == "/" || first == "go") return false;
  // "alter table a" goes on with "drop column b".
  constexpr std::string_view kPartsOfTable = " check column constraint default foreign index key partition primary ";
  const bool changesPart = HasWord(" alter drop ", first) && HasWord(kPartsOfTable, second);
  if (changesPart && StartsWithNoCase(last, "alter table ")) return true;
  return !HasWord(kStatements, first) ||
         std::ranges::any_of(kWithBody, [&](std::string_view head) { return StartsWithNoCase(last, head); });
}

// "* 2;" and "* (a + b)" multiply, while "*p = 2;" and "*p++;" write; "two" follows "one".
bool BeginsWithValue(const std::vector<std::string>& code, const std::vector<std::string>& last, int language) {
  constexpr LanguageSet kOfC = IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage;
  if (!kOfC(language) || last.empty() || HasWord(" ) } ", last.back()) || last.front() == "#") return false;
  if (IsCOrCppLanguage(language) && code[0].starts_with('"')) return last.back().starts_with('"');
  constexpr std::string_view kWrites = " { = ++ -- += -= *= /= %= &= |= ^= <<= >>= ";
  return code[0] == "*" && std::ranges::none_of(code, [&](const auto& each) { return HasWord(kWrites, each); });
}

// "new Callback" above "(run);"
bool BeginsWithArguments(const std::vector<std::string>& code, const std::vector<std::string>& last, int language) {
  if (!(IsCOrCppLanguage | IsJavaLanguage)(language) || code[0] != "(" || last.size() < 2) return false;
  const bool takesValue = std::ranges::any_of(last, [](const auto& each) { return HasWord(" = new return ", each); });
  return takesValue && scan::IsIdentifier(last.back()) && last.front() != "#";
}

// No statement begins so.
bool BeginsWithin(const std::vector<std::string>& code, int language) {
  constexpr std::string_view kBehind =
      " ; ? : . ?. -> && || = + - / % , | ^ == != <= >= << >> ||= &&= += -= .= /= extends implements throws where ";
  constexpr LanguageSet kEndsWithLine = IsPythonLanguage | IsStyleSheetLanguage | IsMarkupLanguage | IsBasicLanguage;
  if (code.empty() || kEndsWithLine(language)) return false;
  const std::vector<std::string> last = TokensOf(Last().lines, language).code;
  if (!last.empty() && (last.back() == ";" || last.back() == "{")) return false;
  constexpr std::string_view kQueryWords = " from group join let orderby select ";
  if (IsCSharpLanguage(language) && HasWord(kQueryWords, code[0]) && std::ranges::find(last, "from") != last.end()) {
    return true;
  }
  if (language == kSQL) return GoesOnInQuery(LowerCase(code[0]), code.size() > 1 ? LowerCase(code[1]) : "");
  if (IsRubyLanguage(language)) return code[0] == "." || code[0] == "&.";
  // "die $text" goes on with "unless $known;", and begins no block with it
  constexpr std::string_view kModifiers = " and cmp eq for foreach if ne or unless until while x xor ";
  constexpr std::string_view kSigils = " % & * + - < << ", kLists = " grep keys map reverse sort values ";
  if (IsPerlLanguage(language)) {
    const bool endsBlock = !last.empty() && last.back() == "}";
    if (HasWord(" and or xor ", code[0])) return true;
    const bool isModifier = HasWord(" if unless until while ", code[0]) && code.size() > 1 && code[1] != "(";
    if (HasWord(kModifiers, code[0])) return code.back() != "{" && (!endsBlock || isModifier || code.back() == ";");
    const auto isList = [&](const std::string& token) { return HasWord(" grep map sort ", token); };
    if (endsBlock && last.size() > 1 && HasWord(" $ = @ my push return ", last[0]) &&
        std::ranges::any_of(last, isList)) {
      return true;  // "sort { $a <=> $b }" above "@c;"
    }
    if (Contains("\"'", code[0].substr(0, 1)) || code[0].starts_with("qw")) return !last.empty();
    if (code.size() > 1 && code[1] == "=>") return !endsBlock || last.size() > 1;
    if (HasWord(kLists, code[0])) return last.size() > 1 && HasWord(" foreach my push return ", last[0]);
    if (endsBlock && HasWord(kSigils, code[0])) return false;
  }
  return HasWord(kBehind, code[0]) || BeginsWithValue(code, last, language) ||
         BeginsWithArguments(code, last, language);
}

// "grid-template-areas:" above ""a b"", whose ";" is still to come, and "@media print" above "and (color) {".
bool GoesOnInStyle(std::string_view line, bool isInRule) {
  static const Regex kDeclaration("^[-a-zA-Z_0-9]+ *:");
  const std::vector<std::string> last = TokensOf(Last().lines, kStyleSheet).code;
  if (line.empty() || last.empty() || HasWord(" ; { } , ", last.back()) || Contains("{}@/", line.substr(0, 1))) {
    return false;
  }
  if (Last().lines.starts_with('@')) return true;
  return isInRule && kDeclaration.Matches(Last().lines) && !Contains(line, "{") && !kDeclaration.Matches(line);
}

// "static" or "public final" on a line of its own.
bool IsModifier(std::string_view line, int language) {
  constexpr std::string_view kModifiers =
      " abstract const extern final inline private protected public static synchronized unsigned virtual ";
  const std::vector<std::string> words = Split(line, " ");
  return (IsCOrCppLanguage | IsJavaLanguage | IsPhpLanguage)(language) &&
         std::ranges::all_of(words, [&](const std::string& word) { return HasWord(kModifiers, word); });
}

// "gboolean" above "g_equal(int a, int b)"
bool IsTypeOfRoutine(std::string_view line, const std::vector<std::string>& routine, int language) {
  if (!IsCOrCppLanguage(language) || IsCSharpLanguage(language)) return false;
  const auto isWord = [](std::string_view token) { return scan::IsIdentifier(token); };
  const std::vector<std::string> type = TokensOf(line, language).code;
  const bool isBegin = !type.empty() && (IsModifier(type[0], language) || !IsKeyword(type[0], language) ||
                                         IsBuiltinTypeName(type[0], language));
  const bool isType = isBegin && type[0] != "main" &&
                      std::ranges::all_of(type, [&](const auto& each) { return isWord(each) || each == "*"; });
  const size_t open = std::ranges::find(routine, "(") - routine.begin();
  const bool isNamed = open == 1 || (open > 1 && HasWord(" * :: ", routine[open - 2]));  // "*f(", "A::f("
  if (!isType || !isNamed || open + 2 > routine.size() || !isWord(routine[open - 1])) return false;
  if (std::ranges::any_of(type, [&](const auto& each) { return IsBuiltinTypeName(each, language); })) return true;
  // Only a declaration names types: "f(void)", "f(int a", "f(char *s)".
  const std::string_view second = routine[std::min(open + 2, routine.size() - 1)];
  return routine[open + 1] == "void" || (isWord(routine[open + 1]) && (isWord(second) || second == "*"));
}

}  // namespace

bool GoesOnWithLast(LinePlace at, std::string_view line, const SourceTokens& typed, int language) {
  const std::string& last = Last().lines;
  const bool isOther = last == "else" || last == "} else";
  if (isOther && line.starts_with("if") && !(IsPythonLanguage | IsRubyLanguage)(language)) return true;
  if (last.starts_with("using (") && line.starts_with("using (")) return true;
  const bool isInRule = at.Parent() && at.Parent()->Parent();
  if (IsStyleSheetLanguage(language) && GoesOnInStyle(line, isInRule)) return true;
  return IsModifier(last, language) ||  // "final" above what it is said of
         (HoldsDeclarations(OwnerOfLines(at.Parent())) && IsTypeOfRoutine(last, typed.code, language)) ||
         BeginsWithin(typed.code, language);
}
