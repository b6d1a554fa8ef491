#include "editing/program/type_hints.h"

#include "base/languages.h"
#include "base/regex.h"
#include "base/source_scanner.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/text_scan.h"

// In the row "x (out) // "Box"  Box()" all before the value is a type.
static bool StandsForType(const Node* row, std::string_view text, size_t at, bool isTitle) {
  size_t open = FindBracketAround(text, at);
  for (; open != text.npos && text[open] == '['; open = FindBracketAround(text, open)) {  // "list["Box"]"
    if (text.substr(0, open).ends_with("Literal")) return false;
    at = open;
  }
  if (open != text.npos && text[open] != '(') return false;
  const std::string_view before = text.substr(0, at);
  static const Regex kHint(R"((^|[(,]) *\**[a-zA-Z_][a-zA-Z_0-9.]*: [^=,"']*$|-> [^=,"']*$)");
  const bool isVariable = !isTitle && open == text.npos && (IsOutNode(row) || IsArgumentNode(row));
  return (isVariable && before.find("  ") == before.npos) || kHint.Matches(before);
}

std::string WithoutQuotesOfTypes(const Node* row, std::string text, bool isTitle) {
  const int language = GetTreeLanguage(row);
  if (!IsPythonLanguage(language) || text.find_first_of("\"'") == text.npos) return text;
  const std::string written = text;
  for (const SourceToken& token : ScanSource(written, language)) {
    const char sign = written[token.begin];
    const bool isQuoted = (sign == '"' || sign == '\'') && token.end > token.begin + 1 && !token.isOpen;
    if (isQuoted && StandsForType(row, written, token.begin, isTitle)) text[token.begin] = text[token.end - 1] = ' ';
  }
  return text;
}
