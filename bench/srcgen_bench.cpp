#include <benchmark/benchmark.h>

#include "base/text.h"
#include "goals.h"
#include "outline/outline_text.h"
#include "outline/title.h"
#include "outlines.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "settings/settings_store.h"
#include "srcgen/driver.h"

// What is written again and again, as outline lines with "#" for its number.
struct Sample {
  const char* file;
  int language;
  const char* outline;
  int lines;  // of source
};
constexpr Sample kC10 = {"bench.c", kC,
                         "\tcount# () // int %% Counts the marks in a text. CRLF It stops at the end.\n"
                         "\t\ttext (in) & // const char *\n"
                         "\t\tsum (out) // int  0\n"
                         "\t\tfor () // ; *text; text++\n"
                         "\t\t\tsum (inout) // += *text == '*'\n"
                         "\t\treturn () // sum\n",
                         10};
// The same function as the method of a class.
#define METHOD(method, type, loop)                                        \
  "\tCounter# () +\n\t\tcount () " method                                 \
  " // int %% Counts the marks in a text. CRLF It stops at the end.\n"    \
  "\t\t\ttext (in) & // " type "\n\t\t\tsum (out) // int  0\n\t\t\t" loop \
  "\n\t\t\t\tsum (inout) // += 1\n"                                       \
  "\t\t\treturn () // sum\n"
constexpr Sample kCpp14 = {"bench.cpp", kCPP, METHOD("! $", "const char *", "for () // ; *text; text++"), 14};
constexpr Sample kJava12 = {"bench.java", kJava, METHOD("$", "String", "while () // text != null"), 12};
constexpr Sample kCs12 = {"bench.cs", kCS, METHOD("$", "string", "foreach () // char mark in text"), 12};
#undef METHOD
constexpr Sample kBasic12 = {"bench.bas", kBasic,
                             "\tCount# () // Integer %% Counts the marks in a text. CRLF It stops at the end.\n"
                             "\t\ttext (in) & % // String\n\t\tsum (out) // Integer\n\t\tforeach () // mark In text\n"
                             "\t\t\tsum (inout) //  += 1\n\t\treturn () // sum\n",
                             12};
constexpr Sample kLsl11 = {"bench.lsl", kLSL,
                           "\tcount# () // integer %% Counts the marks in a text. CRLF It stops at the end.\n"
                           "\t\ttext (in) & // string\n\t\tsum (out) // integer  0\n\t\twhile () // sum < 3\n"
                           "\t\t\tsum (inout) // ++\n\t\treturn () // sum\n",
                           11};
constexpr Sample kSql10 = {"bench.sql", kSQL,
                           "\tcounts# () //  %% The marks of a text. CRLF One row for each.\n\t\tid (out) // int\n"
                           "\t\tmark (out) // char\n\t\tplace (out) // int\n\t\tnote (out) // text\n",
                           10};
// The same function in the words of scripts.
#define SCRIPT(variable, local, loop)                \
  "\tcount# () //  %% Counts the marks in a text.\n" \
  "\t\t" variable                                    \
  "text (in) &\n"                                    \
  "\t\t" variable "sum (out) // " local              \
  "  0\n"                                            \
  "\t\t" loop                                        \
  "\n"                                               \
  "\t\t\t" variable                                  \
  "sum (inout) // += 1\n"                            \
  "\t\treturn () // " variable "sum\n"
constexpr Sample kPerl10 = {"bench.pl", kPerl, SCRIPT("$", "my", "while () // $text =~ /x/g"), 9};
constexpr Sample kRuby10 = {"bench.rb", kRuby, SCRIPT("", "", "while () // text > sum"), 8};
constexpr Sample kPython10 = {"bench.py", kPython, SCRIPT("", "", "for () // letter in text"), 6};
constexpr Sample kJavaScript10 = {"bench.js", kJavaScript2, SCRIPT("", "var", "for () // var x of text"), 10};
#undef SCRIPT
constexpr Sample kHtml10 = {
    "bench.html", kHTML,
    "\tdiv ()\n\t\tid (out) //  d#\n\t\th1 () //  %% Title #\n\t\tp () //  %% One line CRLF and one "
    "more\n\t\timg ()\n\t\t\tsrc (out) //  a#.png\n\t\tul ()\n\t\t\tli () //  %% a < b\n",
    11};
constexpr Sample kXml10 = {"bench.xml", kXML, kHtml10.outline, 11};
constexpr Sample kVrml10 = {"bench.wrl", kVRML,
                            "\tTransform () // T#\n\t\ttranslation (out) //  0 # 0\n\t\tchildren ()\n\t\t\tShape ()\n"
                            "\t\t\t\tBox () // geometry\n\tT# (in)\n\tT# (out)\n",
                            9};

static void GenerateSource(benchmark::State& state, const Sample& sample) {
  LoadSettings();
  Document& document = MainDocument();
  document.language = sample.language;
  document.tree.Clear();
  std::string text = "root ()\n";
  for (int i = 0; i < state.range(0) / sample.lines; ++i) text += ReplaceAll(sample.outline, "#", std::to_string(i));
  ParseTreeFile(document.tree, text);
  for (Node* node = document.tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
  Script().on = true;
  const std::string file = TemporaryFolder() + "/" + sample.file;
  // 140,000 lines of C in 150 ms
  const double goal = sample.language == kC && state.range(0) == 200'000 ? 200 : kNoGoal;
  for (auto _ : WithGoal(state, goal)) {
    const SourceResult result = GenerateSourceFile(document, {.fileName = file});
    if (!result.done) state.SkipWithError("not generated");
  }
  state.counters["lines"] = document.tree.Root()->rec.srcLastLine;
  document.tree.Clear();
}
#define LINES ->RangeMultiplier(10)->Range(2'000, 200'000)->Unit(benchmark::kMillisecond)
BENCHMARK_CAPTURE(GenerateSource, C, kC10) LINES;
BENCHMARK_CAPTURE(GenerateSource, Cpp, kCpp14) LINES;
BENCHMARK_CAPTURE(GenerateSource, Java, kJava12) LINES;
BENCHMARK_CAPTURE(GenerateSource, CSharp, kCs12) LINES;
BENCHMARK_CAPTURE(GenerateSource, Basic, kBasic12) LINES;
BENCHMARK_CAPTURE(GenerateSource, Lsl, kLsl11) LINES;
BENCHMARK_CAPTURE(GenerateSource, Sql, kSql10) LINES;
BENCHMARK_CAPTURE(GenerateSource, Perl, kPerl10) LINES;
BENCHMARK_CAPTURE(GenerateSource, Ruby, kRuby10) LINES;
BENCHMARK_CAPTURE(GenerateSource, Python, kPython10) LINES;
BENCHMARK_CAPTURE(GenerateSource, JavaScript, kJavaScript10) LINES;
BENCHMARK_CAPTURE(GenerateSource, Html, kHtml10) LINES;
BENCHMARK_CAPTURE(GenerateSource, Xml, kXml10) LINES;
BENCHMARK_CAPTURE(GenerateSource, Vrml, kVrml10) LINES;
#undef LINES

static void GenerateText(benchmark::State& state) {
  Document& document = MainDocument();
  FillOutline(document.tree, static_cast<size_t>(state.range(0)));
  document.language = kText;
  document.fileName = "bench.pat";
  for (auto _ : WithGoal(state, state.range(0) == 100'000 ? 120 : kNoGoal)) {
    if (!GenerateSourceFile(document, {.fileName = "bench.txt", .target = Target::Text}).done)
      state.SkipWithError("not generated");
  }
  document.tree.Clear();
}
BENCHMARK(GenerateText)->Apply(OutlineSizes);
