#include "outline/create_node.h"
#include "srcgen/compiled/c_generator.h"
#include "srcgen/program_nodes.h"
#include "srcgen/source_text.h"

namespace {

constexpr std::string_view
    kLetters = " isalnum( isalpha( isdigit( islower( ispunct( isspace( isupper( tolower( toupper( ",
    kMath = " ceil( cos( exp( fabs( floor( log( pow( sin( sqrt( ",
    kFiles = " FILE feof( fgets( fopen( fprintf( fputs( getchar( printf( putchar( puts( scanf( sprintf( stderr stdin ",
    kMemory = " atof( atoi( calloc( exit( free( malloc( qsort( rand( realloc( srand( system( ",
    kStrings = " memcpy( memset( strcat( strchr( strcmp( strcpy( strlen( strncmp( strncpy( strstr( ",
    kTime = " time( time_t ";

// In the order in which they come to stand.
constexpr LibraryRow kCppLibraries[] = {
    {"<algorithm>", " std::find( std::max( std::min( std::reverse( std::sort( "},
    {"<cassert>", " assert( "},
    {"<cctype>", kLetters},
    {"<cmath>", kMath},
    {"<cstdio>", kFiles},
    {"<cstdlib>", kMemory},
    {"<cstring>", kStrings},
    {"<ctime>", kTime},
    {"<fstream>", " ifstream ofstream "},
    {"<functional>", " function< "},
    {"<iostream>", " cerr cin cout "},
    {"<list>", " list< "},
    {"<map>", " map< "},
    {"<memory>", " shared_ptr unique_ptr "},
    {"<new>", " size_t "},
    {"<set>", " set< "},
    {"<sstream>", " istringstream ostringstream stringstream "},
    {"<string>", " string "},
    {"<strstream>", " istrstream ostrstream "},
    {"<vector>", " vector "},
};
constexpr LibraryRow kCLibraries[] = {
    {"<assert.h>", " assert( "}, {"<ctype.h>", kLetters},  {"<math.h>", kMath}, {"<stdio.h>", kFiles},
    {"<stdlib.h>", kMemory},     {"<string.h>", kStrings}, {"<time.h>", kTime},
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
