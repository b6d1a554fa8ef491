#include "entry/rows/list_rows.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/statement_terms.h"
#include "base/text.h"

std::vector<StatementRow> ListRows(std::string_view element, bool opensBlock, int language) {
  const StatementTerms terms(element, language);
  const std::string whole = terms.From(0);
  if (terms.Count() == 0) return {};
  if (IsJavaLanguage(language)) {  // "RED(1)" of an enumeration
    return {{std::string(terms[0]) + " (out)", std::string(terms.Between(1, terms.Count() - opensBlock))}};
  }
  if (terms[1] == ":")
    return {{std::string(terms[0]) + " (out)", "  " + terms.From(2)}, {whole + (opensBlock ? " (out)" : " (in)"), {}}};
  size_t group = 0;
  while (group < terms.Count() && !IsGroup(terms[group])) ++group;
  if (!opensBlock || terms[group + 1] != "{") return {{whole + " (in)", {}}};
  StatementRow method{terms.Until(group) + " ()", {}};  // "get size() {"
  for (const std::string& parameter : ItemsOf(Inside(terms[group]), language))
    method.below.push_back(ArgumentRow(parameter, language, true));
  return {method};
}

std::string WithoutListComma(const SourceLine& element, int language) {
  const std::string_view text = element.text;
  const size_t comment = std::min(FindFirstComment(text, language), text.size());
  const std::string_view code = TrimRight(text.substr(0, comment));
  // "BLUE;" above the members, ".map(f);" as the last of several calls
  const bool isLast = code.ends_with(';');
  const bool isShown = element.endsList && HasListRows(language);
  if (!element.isElement || isShown || !(code.ends_with(',') || isLast)) return element.text;
  return std::string(code.substr(0, code.size() - 1)).append(text.substr(code.size()));
}
