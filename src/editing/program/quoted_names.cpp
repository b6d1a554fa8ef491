#include "editing/program/quoted_names.h"

#include "base/languages.h"
#include "base/regex.h"
#include "base/source_scanner.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/text_scan.h"

// In the row "x (out) // "Box"  Box()" all before the value is a type.
static bool StandsForType(const Node* row, std::string_view text, size_t at, bool isTitle) {
  size_t open = FindBracketAround(text, at);
  for (; open != text.npos && text[open] == '['; open = FindBracketAround(text, open)) {  // "list["Box"]"
    const std::string_view holder = NameAtEnd(text.substr(0, open));
    if (holder == "Literal") return false;
    if (HasWord(" Dict Iterable List Optional Sequence Set Tuple Type Union ", holder)) return true;
    at = open;
  }
  if (open != text.npos && text[open] != '(') return false;
  static const Regex kGiven(R"(\b(cast\(|bound ?= ?)$)");  // "cast("Box", x)", "TypeVar("T", bound="Box")"
  if (kGiven.Matches(text.substr(0, at))) return true;
  const std::string_view before = text.substr(0, at);
  static const Regex kHint(R"((^|[(,]) *\**[a-zA-Z_][a-zA-Z_0-9.]*: [^=,"']*$|-> [^=,"']*$)");
  const bool isVariable = !isTitle && open == text.npos && (IsOutNode(row) || IsArgumentNode(row));
  return (isVariable && before.find("  ") == before.npos) || kHint.Matches(before);
}

// "use Money qw(count)" where the outline holds "package Money;"
static bool UsesOwnPackage(const Node* row, std::string_view text) {
  const std::string_view name = SplitAt(Trim(text), " ").before;
  return FindBelow(row->Owner().Root(), [&](const Node* each) {
    return each->rec.name == "package" && Trim(GetNodeHeadText(each)) == name;
  });
}

// "__all__ = ["Box"]" of Python, "@EXPORT = qw(count sum)", "@ISA = ('Box')" and "use parent 'Box'" of Perl
static bool ListsNames(const Node* row, std::string_view text) {
  static const Regex kList("^[@%](EXPORT|ISA)"), kOwn("^ *(base|parent|subs|vars) ");
  if (IsPythonLanguage(GetTreeLanguage(row))) return row->rec.name == "__all__";
  if (!IsPerlLanguage(GetTreeLanguage(row))) return false;
  return row->rec.name == "use" ? kOwn.Matches(text) || UsesOwnPackage(row, text) : kList.Matches(row->rec.name);
}

std::string WithoutQuotesOfNames(const Node* row, std::string text, bool isTitle) {
  const int language = GetTreeLanguage(row);
  const bool isList = !isTitle && ListsNames(row, text);
  if (!isList && (!IsPythonLanguage(language) || text.find_first_of("\"'") == text.npos)) return text;
  const std::string written = text;
  for (const SourceToken& token : ScanSource(written, language)) {
    const char sign = written[token.begin];
    if (isList && written.compare(token.begin, 2, "qw") == 0) {
      text.replace(token.begin, 2, "  ");
      std::replace(text.begin() + token.begin + 2, text.begin() + token.end, ' ', ',');
    }
    const bool isQuoted = (sign == '"' || sign == '\'') && token.end > token.begin + 1 && !token.isOpen;
    if (isQuoted && (isList || StandsForType(row, written, token.begin, isTitle)))
      text[token.begin] = text[token.end - 1] = ' ';
  }
  return text;
}
