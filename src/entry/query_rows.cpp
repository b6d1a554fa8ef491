#include "entry/query_rows.h"

#include <algorithm>

#include "base/languages.h"
#include "base/source_scanner.h"
#include "base/text.h"

namespace {

class QueryWords {
 public:
  explicit QueryWords(std::string_view source) : source_(source), tokens_(ScanSource(source, kSQL)) {
    std::erase_if(tokens_, &SourceToken::isComment);
    while (!tokens_.empty() && HasWord(" ; , ", Text(Count() - 1))) tokens_.pop_back();
  }

  size_t Count() const { return tokens_.size(); }
  std::string_view Text(size_t at) const {
    return at < Count() ? source_.substr(tokens_[at].begin, tokens_[at].end - tokens_[at].begin) : std::string_view();
  }
  std::string Word(size_t at) const { return LowerCase(Text(at)); }
  std::string Between(size_t from, size_t to) const {
    to = std::min(to, Count());
    return from < to ? std::string(source_.substr(tokens_[from].begin, tokens_[to - 1].end - tokens_[from].begin)) : "";
  }
  size_t EndOfName(size_t at) const {  // "shop.books"
    while (Text(at + 1) == ".") at += 2;
    return at + 1;
  }

 private:
  std::string_view source_;
  std::vector<SourceToken> tokens_;
};

// How many words say what is done; the rest says with what.
size_t EndOfVerb(const QueryWords& query) {
  constexpr std::string_view kKinds =
      " column constraint database extension function index procedure role schema sequence table trigger type user "
      "view ";
  const std::string verb = query.Word(0);
  if (verb == "insert" && query.Word(1) == "into") {
    const size_t end = query.EndOfName(2);
    return query.Word(end) == "values" ? end + 1 : end;
  }
  if (verb == "delete" && query.Word(1) == "from") return 2;
  const bool isRoutine = HasWord(" function procedure trigger ", query.Word(1)) && verb == "create";
  if (isRoutine) return query.EndOfName(2);
  if (HasWord(" alter create drop truncate ", verb) && HasWord(kKinds, query.Word(1))) return 2;
  return 1;
}

// "primary key (id)" and "unique (a, b)" among the columns of a table
size_t EndOfConstraint(const QueryWords& query) {
  constexpr std::string_view kWords = " check constraint exclude foreign fulltext index key primary spatial unique ";
  if (!HasWord(kWords, query.Word(0))) return 0;
  return HasWord(" index key ", query.Word(1)) ? 2 : 1;
}

bool IsStatement(const std::string& word) {
  constexpr std::string_view kVerbs =
      " alter analyze attach begin call checkpoint comment commit copy create deallocate declare delete describe "
      "detach do drop end exec execute explain fetch flush grant if insert lock merge open pragma prepare print "
      "reindex release rename replace reset return revoke rollback savepoint select set show start truncate unlock "
      "update use vacuum values while with ";
  return HasWord(kVerbs, word);
}

}  // namespace

std::vector<StatementRow> QueryRows(std::string_view statement) {
  const QueryWords query(statement);
  std::vector<StatementRow> rows;
  const auto add = [&](size_t end, std::string_view kind) {
    rows.push_back({query.Between(0, end).append(kind), query.Between(end, query.Count())});
  };
  if (query.Count() == 0) return rows;
  if (query.Text(query.Count() - 1) == "(") {  // "CREATE TABLE t ("
    if (query.Between(0, 2) == "create table") rows.push_back({query.Between(2, query.Count() - 1) + " ()", {}});
    rows.push_back({query.Between(0, query.Count() - 1) + " ()", {}});
  } else if (IsStatement(query.Word(0))) {
    add(EndOfVerb(query), " ()");
  } else if (const size_t end = EndOfConstraint(query)) {
    add(end, " ()");
  } else {
    add(1, " (out)");
  }
  rows.push_back({query.Between(0, query.Count()) + " ()", {}});
  return rows;
}
