#include <benchmark/benchmark.h>

#include "base/text.h"
#include "document/higher_folders.h"
#include "entry/retyped/read_again.h"
#include "entry/typed/import_source.h"
#include "entry/typed/source_line_entry.h"
#include "goals.h"
#include "outline/node_setters.h"
#include "outlines.h"
#include "platform/dialogs.h"
#include "settings/settings_store.h"

// Ten lines of source that are imported again and again, with "#" for their number.
struct Source {
  int language;
  const char* lines;
};
constexpr const char* kBraces =
    "int count#(int limit) {\n  int sum = 0;\n  for (int i = 0; i < limit; i++) {\n    if (i % 3 == 0) {\n"
    "      sum += i * #;\n    }\n    show(i, sum);\n  }\n  return sum;\n}\n";
constexpr const char* kClass =
    "class Counter# {\n  int limit = #;\n  int count(int from) {\n    int sum = 0;\n    while (from < limit) {\n"
    "      sum += from++;\n    }\n    return sum;\n  }\n}\n";
constexpr Source kC10{kC, kBraces}, kJava10{kJava, kClass}, kCs10{kCS, kClass};
constexpr Source kCpp10{kCPP, kBraces};
constexpr Source kJavaScript10{kJavaScript2,
                               "function count#(limit) {\n  let sum = 0;\n  for (const each of limit) {\n"
                               "    if (each > #) {\n      sum += each;\n    }\n    show(each, sum);\n  }\n"
                               "  return sum;\n}\n"};
constexpr Source kPhp10{kPHP2,
                        "function count#($limit) {\n  $sum = 0;\n  foreach ($limit as $each) {\n"
                        "    if ($each > #) {\n      $sum += $each;\n    }\n    show($each, $sum);\n  }\n"
                        "  return $sum;\n}\n"};
constexpr Source kPython10{kPython,
                           "def count#(limit):\n    total = 0\n    for each in limit:\n        if each > #:\n"
                           "            total += each\n        else:\n            show(each)\n        print(total)\n"
                           "    log(total)\n    return total\n"};
constexpr Source kRuby10{kRuby,
                         "def count#(limit)\n  sum = 0\n  limit.each do |each|\n    if each > #\n      sum += each\n"
                         "    end\n    show(each)\n  end\n  sum\nend\n"};
constexpr Source kPerl10{kPerl,
                         "sub count# {\n  my ($limit) = @_;\n  my $sum = 0;\n  foreach my $each (@$limit) {\n"
                         "    if ($each > #) {\n      $sum += $each;\n    }\n  }\n  return $sum;\n}\n"};
constexpr Source kBasic10{kBasic,
                          "Function Count#(limit As Integer) As Integer\n  Dim sum As Integer\n"
                          "  For i = 1 To limit\n    If i > # Then\n      sum = sum + i\n    End If\n    Show i\n"
                          "  Next\n  Count# = sum\nEnd Function\n"};
constexpr Source kHtml10{kHTML,
                         "<div id=\"d#\">\n<h2>Title #</h2>\n<p class=\"a\">One <b>and</b> two\n"
                         "and three</p>\n<ul>\n<li>a &lt; b</li>\n<li><a href=\"p#.html\">c</a></li>\n</ul>\n"
                         "<img src=\"#.png\">\n</div>\n"};
constexpr Source kXml10{kXML,
                        "<part id=\"#\">\n<name>A</name>\n<size>\n<width>#</width>\n<height>2</height>\n</size>\n"
                        "<note/>\n<list>a b c</list>\n<end>1</end>\n</part>\n"};
constexpr Source kCss10{kStyleSheet,
                        ".a# {\n  color: red;\n  margin: 0 #px;\n}\n.b# p,\n.c# > a:hover {\n"
                        "  background: url(\"#.png\") no-repeat;\n  padding: 0;\n  border: 0;\n}\n"};
constexpr Source kSql10{kSQL,
                        "create table counts# (\n  id int,\n  mark varchar(20),\n  place int\n);\n"
                        "insert into counts# values (1, 'a', 2);\nselect id, mark\nfrom counts#\nwhere id > 1\n"
                        "order by id;\n"};

static void ImportLines(benchmark::State& state, const Source& source) {
  LoadSettings();
  Script().on = true;
  Document& document = MainDocument();
  std::string text;
  for (int i = 0; i < state.range(0) / 10; ++i) text += ReplaceAll(source.lines, "#", std::to_string(i));
  for (auto _ : WithGoal(state, state.range(0) == 10'000 ? 5000 : kNoGoal)) {
    document.tree.Clear();
    document.language = source.language;
    ImportSource(document, text, source.language);
  }
  state.counters["nodes"] = static_cast<double>(document.tree.Count());
  document.tree.Clear();
}
#define LINES ->Arg(1'000)->Arg(10'000)->Iterations(1)->Unit(benchmark::kMillisecond)
BENCHMARK_CAPTURE(ImportLines, C, kC10) LINES;
BENCHMARK_CAPTURE(ImportLines, Cpp, kCpp10) LINES;
BENCHMARK_CAPTURE(ImportLines, Java, kJava10) LINES;
BENCHMARK_CAPTURE(ImportLines, CSharp, kCs10) LINES;
BENCHMARK_CAPTURE(ImportLines, JavaScript, kJavaScript10) LINES;
BENCHMARK_CAPTURE(ImportLines, Php, kPhp10) LINES;
BENCHMARK_CAPTURE(ImportLines, Python, kPython10) LINES;
BENCHMARK_CAPTURE(ImportLines, Ruby, kRuby10) LINES;
BENCHMARK_CAPTURE(ImportLines, Perl, kPerl10) LINES;
BENCHMARK_CAPTURE(ImportLines, Basic, kBasic10) LINES;
BENCHMARK_CAPTURE(ImportLines, Html, kHtml10) LINES;
BENCHMARK_CAPTURE(ImportLines, Xml, kXml10) LINES;
BENCHMARK_CAPTURE(ImportLines, Css, kCss10) LINES;
BENCHMARK_CAPTURE(ImportLines, Sql, kSql10) LINES;
#undef LINES

// Everything stands deep within other elements, with a script and one that nobody closed at the bottom.
static void ImportDeepPage(benchmark::State& state) {
  constexpr int kLevels = 30;
  LoadSettings();
  Script().on = true;
  Document& document = MainDocument();
  std::string text = "<html>\n<body>\n";
  for (int i = 0; i < state.range(0) / 10; ++i) {
    if (i % (state.range(0) / 10 / kLevels) == 0) text += "<div>\n";
    text += ReplaceAll(kHtml10.lines, "#", std::to_string(i));
  }
  text += "<script>\nshow(1);\n</script>\n<div>\n<p>one</p>\n";
  for (int i = 0; i < kLevels; ++i) text += "</div>\n";
  text += "</body>\n</html>\n";
  for (auto _ : WithGoal(state, 10'000)) {
    document.tree.Clear();
    document.language = kHTML;
    ImportSource(document, text, kHTML);
  }
  document.tree.Clear();
}
BENCHMARK(ImportDeepPage)->Arg(30'000)->Iterations(1)->Unit(benchmark::kMillisecond);

// The last of 1,000 lines typed into one routine.
static void EnterLineOfLongRoutine(benchmark::State& state, int language, std::vector<std::string> lines) {
  LoadSettings();
  Document& document = MainDocument();
  document.tree.Clear();
  document.language = language;
  LinePlace at = EnterSourceLine({Place::LastChild, document.tree.Root()}, lines[0]).Next();
  const auto enter = [&] { at = EnterSourceLine(at, lines[1]).Next(); };
  for (int i = 0; i < 990; ++i) enter();
  for (auto _ : WithGoal(state, 5)) enter();
  document.tree.Clear();
}
BENCHMARK_CAPTURE(EnterLineOfLongRoutine, C, kC, {"int f(int a) {", "a = g(a, 1);"})
    ->Iterations(9)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(EnterLineOfLongRoutine, Php, kPHP2, {"function f($a) {", "$a = g($a, 1);"})
    ->Iterations(9)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(EnterLineOfLongRoutine, Python, kPython, {"def f(a):", "a = g(a, 1)"})
    ->Iterations(9)
    ->Unit(benchmark::kMillisecond);

// A copied piece of a program that leaves open what it begins.
static void PasteOpenLines(benchmark::State& state, int language, const std::string& head, const std::string& line) {
  LoadSettings();
  Document& document = MainDocument();
  const std::string text = head + Repeat(line, size_t(state.range(0)));
  for (auto _ : WithGoal(state, static_cast<double>(state.range(0)))) {  // a millisecond for each
    document.tree.Clear();
    document.language = language;
    EnterNextLines({Place::LastChild, document.tree.Root()}, text);
  }
  document.tree.Clear();
}
BENCHMARK_CAPTURE(PasteOpenLines, Table, kCPP, "int table[][3] = {\n", "  {1, 2, 3},\n")
    ->Arg(1'000)
    ->Arg(10'000)
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PasteOpenLines, Brackets, kJavaScript2, "", "[[\n")
    ->Arg(1'000)
    ->Arg(10'000)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

// A line typed into the middle of an outline of 10,000 nodes.
static void EnterTypedLine(benchmark::State& state) {
  LoadSettings();
  Document& document = MainDocument();
  FillOutline(document.tree, 10'000);
  document.language = kC;
  LinePlace at{Place::LastChild, document.tree.Root()->FirstChild()};
  int number = 0;
  for (auto _ : WithGoal(state, 5)) {
    const std::string name = std::to_string(++number);
    at = EnterSourceLine(at, "total" + name + " = f(a, " + name + ");").Next();
  }
  document.tree.Clear();
}
BENCHMARK(EnterTypedLine)->Iterations(200)->Unit(benchmark::kMillisecond);

// A line that is typed anew in the middle of 1,000 that were pasted.
static void TypeLineAnew(benchmark::State& state, const Source& source) {
  LoadSettings();
  Document& document = MainDocument();
  document.tree.Clear();
  document.language = source.language;
  std::string text;
  for (int i = 0; i < 100; ++i) text += ReplaceAll(source.lines, "#", std::to_string(i));
  Higher().enterSource(Place::LastChild, document.tree.Root(), text);
  Node* row = document.tree.Root()->FirstChild();
  for (int i = 0; i < 50; ++i) row = row->NextSibling();
  int number = 0;
  for (auto _ : WithGoal(state, 40)) ReadAgain(row->LastChild(), {"return " + std::to_string(++number) + ";"});
  document.tree.Clear();
  document.typed.clear();
}
BENCHMARK_CAPTURE(TypeLineAnew, C, kC10)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TypeLineAnew, Python, kPython10)->Iterations(5)->Unit(benchmark::kMillisecond);
