// Which names a source uses: tests in one table, the names in brackets, "^" before those of an object, ":" before those
// that a call names.
#include "outline/names.h"

#include <gtest/gtest.h>

#include "base/languages.h"

namespace {

std::string Marked(std::string source, int language) {
  const std::vector<NameUse> names = NamesIn(source, language);
  for (size_t i = names.size(); i-- > 0;) {
    const NameUse& use = names[i];
    source.insert(use.end, "]");
    source.insert(use.begin, use.role == NameRole::Own ? "[" : use.role == NameRole::OfObject ? "^[" : ":[");
  }
  return source;
}

TEST(Names, StandWhereSourceUsesThem) {
  const struct {
    int language;
    const char *source, *marked;
  } kCases[] = {
      {kC, "marks[i] += p->sum", "[marks][[i]] += [p]->^[sum]"},
      {kC, "\"sum %d // \\\" x\", sum /* sum */ + 1e5 // x CRLF + 'x'",
       "\"sum %d // \\\" x\", [sum] /* sum */ + 1e5 // x CRLF + 'x'"},
      {kC, "a /* x */ CRLF  + b // c CRLF  + d", "[a] /* x */ CRLF  + [b] // c CRLF  + [d]"},
      {kCPP, "std::max(a, R\"(b)\")", "[std]::^[max]([a], [R]\"(b)\")"},
      {kCS, "$\"{{x}} {sum:F2} {list[i]}\" + \"{x}\" + f(by: sum)",
       "$\"{{x}} {[sum]:F2} {[list][[i]]}\" + \"{x}\" + [f](:[by]: [sum])"},
      {kJava, "a ? this.b : c.d()", "[a] ? [this].^[b] : [c].^[d]()"},
      {kPython, "f(n=n, *rest) == f\"{n!r} n {d['n']:>{w}}\"",
       "[f](:[n]=[n], *[rest]) == f\"{[n]!r} n {[d]['n']:>{[w]}}\""},
      {kJavaScript2, "{sum: $el, ...rest, text: `sum ${sum + `${x}`}`}.sum",
       "{:[sum]: [$el], ...[rest], :[text]: `sum ${[sum] + `${[x]}`}`}.^[sum]"},
      {kJavaScript2, "s.replace(/sum/g, sum) / 2", "[s].^[replace](/sum/g, [sum]) / 2"},
      {kRuby, "puts \"x #{@sum + y} \", 'z #{z}', x.empty?", "[puts] \"x #{@[sum] + [y]} \", 'z #{z}', [x].^[empty?]"},
      {kPerl, "$a.$b . \"$c->{d} @e $f[$i] g\" . 'h $h' . qw(i j)",
       "$[a].$[b] . \"$[c]->{^[d]} @[e] $[f][$[i]] g\" . 'h $h' . qw(i j)"},
      {kPerl, "$ages{$who} @{$e} $$e[0] $ages{who}", "$[ages]{$[who]} @{$[e]} $$[e][0] $[ages]{^[who]}"},
      {kPHP2, "\"a $b {$this->c} d\" . 'e $e' . F::$g", "\"a $[b] {$[this]->^[c]} d\" . 'e $e' . [F]::$^[g]"},
      {kSQL, "b.title = 'title' -- title", "[b].[title] = 'title' -- title"},
      {kText, "The count of \"it\" (1)", "[The] [count] [of] \"[it]\" ([1])"},
  };
  for (const auto& each : kCases) EXPECT_EQ(Marked(each.source, each.language), each.marked);
}

}  // namespace
