#include "outline/create_node.h"
#include "outline/node_text.h"
#include "srcgen/compiled/c_generator.h"
#include "srcgen/program_nodes.h"
#include "srcgen/source_text.h"

namespace {

// Words of heads; most functions are called there, too.
constexpr std::string_view kFileStreams[] = {"ifstream", "ofstream"}, kTextStreams[] = {"istrstream", "ostrstream"},
                           kSize[] = {"size_t"}, kString[] = {"string"}, kVector[] = {"vector"},
                           kStdStreams[] = {"std::cin", "std::cout", "std::cerr"}, kMap[] = {"map<"}, kSet[] = {"set<"},
                           kList[] = {"list<"}, kPointers[] = {"unique_ptr", "shared_ptr"}, kFunction[] = {"function<"},
                           kTextStream[] = {"stringstream"},
                           kAlgorithms[] = {"std::find(", "std::max(", "std::min(", "std::sort("},
                           kMath[] = {"cos(", "fabs(", "pow(", "sin(", "sqrt("},
                           kMemory[] = {"atoi(", "calloc(", "malloc(", "rand(", "realloc("},
                           kLetters[] = {"isalpha(", "isdigit(", "isspace(", "tolower(", "toupper("},
                           kFiles[] = {"FILE", "fopen(", "getchar("}, kStrings[] = {"strcmp(", "strlen(", "strstr("},
                           kTime[] = {"time(NULL)", "time_t"};

// In the order in which they come to stand.
constexpr LibraryRow kCppLibraries[] = {
    {"<algorithm>", " std::reverse std::sort ", kAlgorithms},
    {"<cassert>", " assert "},
    {"<cctype>", "", kLetters},
    {"<cmath>", "", kMath},
    {"<cstdio>", " fprintf printf puts ", kFiles},
    {"<cstdlib>", " exit free srand system ", kMemory},
    {"<cstring>", " memcpy memset strcat strcpy ", kStrings},
    {"<ctime>", "", kTime},
    {"<fstream>", "", kFileStreams},
    {"<functional>", "", kFunction},
    {"<iostream>", " cin cout cerr std::cin std::cout std::cerr ", kStdStreams},
    {"<list>", "", kList},
    {"<map>", "", kMap},
    {"<memory>", "", kPointers},
    {"<new>", "", kSize},
    {"<set>", "", kSet},
    {"<sstream>", "", kTextStream},
    {"<string>", "", kString},
    {"<strstream>", "", kTextStreams},
    {"<vector>", "", kVector},
};
constexpr LibraryRow kCLibraries[] = {
    {"<assert.h>", " assert "},
    {"<ctype.h>", "", kLetters},
    {"<math.h>", " cos sin sqrt ", kMath},
    {"<stdio.h>", " fgets fprintf printf puts scanf ", kFiles},
    {"<stdlib.h>", " exit free qsort srand system ", kMemory},
    {"<string.h>", " memcpy memset strcat strcpy ", kStrings},
    {"<time.h>", "", kTime},
};

bool IsNamespaceStd(const Node* node) { return node->rec.name == "using" && SourceHead(node) == "namespace std"; }

}  // namespace

bool CGenerator::WriteIncludes(Document& document) const {
  constexpr std::string_view kInclude = "#include";
  if (IsCLanguage(document.language)) return InsertLibraryNodes(document, kInclude, kCLibraries);
  if (!InsertLibraryNodes(document, kInclude, kCppLibraries)) return false;
  Node* last = nullptr;
  for (Node* node = document.tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    if (IsNamespaceStd(node)) return true;
    if (node->rec.name == kInclude) last = node;
  }
  CreateNode(Place::After, last, "using ()", "namespace std");
  return true;
}
