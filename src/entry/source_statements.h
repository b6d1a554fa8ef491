// A whole source text as the lines that the node input dialog takes, each with the blocks around it counted.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct SourceStatement {
  std::string text;         // "if (x) {"
  int level = 0;            // as a node's
  bool isPostTest = false;  // belongs to the "do" before it
  bool isVerbatim = false;  // no node can say this: functions among the arguments of a call
};

// Nothing for a language whose blocks nobody here knows.
std::vector<SourceStatement> SplitIntoStatements(std::string_view source, int language);
