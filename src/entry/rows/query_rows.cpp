#include "base/query_words.h"
#include "base/text.h"
#include "entry/rows/row_rules.h"

namespace {

std::string WordAt(const StatementTerms& query, size_t at) { return LowerCase(query[at]); }
size_t EndOfName(const StatementTerms& query, size_t at) {  // "shop.books"
  while (query[at + 1] == ".") at += 2;
  return at + 1;
}

constexpr std::string_view kVerbs =
    " alter analyze attach begin call checkpoint comment commit copy create deallocate declare delete describe detach "
    "do drop else end exec execute explain fetch flush grant if insert lock merge open pragma prepare print reindex "
    "release rename replace reset return revoke rollback savepoint select set show start truncate unlock update use "
    "vacuum values while with ";
// "primary key (id)" and "unique (a, b)" among the columns of a table
constexpr std::string_view kConstraints =
    " check constraint exclude foreign fulltext index key primary spatial unique ";

// How many words say what is done; the rest says with what.
size_t EndOfVerb(const StatementTerms& query) {
  constexpr std::string_view kKinds =
      " column constraint database extension function index procedure role schema sequence table trigger type user "
      "view ";
  const std::string verb = WordAt(query, 0);
  if (verb == "insert" && WordAt(query, 1) == "into") {
    const size_t end = EndOfName(query, 2);
    return WordAt(query, end) == "values" ? end + 1 : end;
  }
  if (verb == "delete" && WordAt(query, 1) == "from") return 2;
  const bool isRoutine = HasWord(" function procedure trigger ", WordAt(query, 1)) && verb == "create";
  if (isRoutine) return EndOfName(query, 2);
  if (HasWord(" alter create drop truncate ", verb) && HasWord(kKinds, WordAt(query, 1))) return 2;
  return HasWord(kConstraints, verb) && HasWord(" index key ", WordAt(query, 1)) ? 2 : 1;
}

}  // namespace

std::vector<StatementRow> QueryRows(std::string_view statement) {
  StatementTerms query(statement, kSQL);
  // Behind "on" or "full" nothing but its sign tells that the statement is whole.
  const size_t end = statement.find_last_not_of("; ") + 1;
  const bool needsSign = query.EndsWith(" ; ") && IsOpenQuery(statement.substr(0, end));
  while (!needsSign && query.EndsWith(" ; , ")) query.DropLast();
  std::vector<StatementRow> rows;
  if (query.Count() == 0) return rows;
  if (query.EndsWith(" ( ")) {  // "CREATE TABLE t ("
    if (query.Between(0, 2) == "create table")
      rows.push_back({std::string(query.Between(2, query.Count() - 1)) + " ()", {}});
    rows.push_back({query.Until(query.Count() - 1) + " ()", {}});
  } else {
    const std::string verb = WordAt(query, 0);
    const bool isColumn = !HasWord(kVerbs, verb) && !HasWord(kConstraints, verb) && !IsClause(verb);
    rows.push_back({query.Until(EndOfVerb(query)) + (isColumn ? " (out)" : " ()"), query.From(EndOfVerb(query))});
  }
  rows.push_back({query.From(0) + " ()", {}});
  for (StatementRow& row : rows) row.rule = "QueryRows";
  return rows;
}
