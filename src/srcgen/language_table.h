// What the generators know of a language beyond its keywords and its vocabulary: one table of words and forms each.
#pragma once

#include <span>
#include <string_view>

#include "base/keywords.h"
#include "base/languages.h"
#include "srcgen/block_forms.h"

class Generator;

// The first line, the beginning of each line and the last line of a block comment. An empty start makes it a run of
// line comments.
struct CommentForm {
  std::string_view start, middle, end;
};

// An operator at the start of an expression that the language spells in another way.
struct OperatorSpelling {
  std::string_view prefix;
  std::string_view replacement;
  bool trimsRest = true;
};

struct LanguageTable {
  CommentForm comment = {};             // of top nodes and whatever stands directly below them
  CommentForm innerComment = {};        // of "_bcomment2" and of deeper nodes, where they look otherwise
  std::string_view commentOut = "// ";  // before a text that becomes a comment of one line
  std::string_view commentOutEnd = {};
  std::string_view linePrefix =
      " ";                        // before each line of commented text; a blank where lines can't be commented alone
  KeywordSet continuations = {};  // "else": they take over the block before them
  std::string_view mainSkeleton = "main ()";  // as outline lines
  std::span<const OperatorSpelling> operators = {};
  std::string_view negation = {};  // for "!"; empty: as it is
  std::string_view debugPrint = "DebugPrint";
  std::string_view debugText = "\"%label = \" + %value";
  std::string_view trace = "Trace";
  // What prints a line where the program has nothing under these names, and behind a blank what comes before the text.
  std::string_view print = {};
  // What a trace says of a function, of each argument, and behind the text with all their names.
  std::string_view traceText = "entered %name", traceItem = "%value", traceEnd = {};

  std::span<const BlockForm> blocks = {}, familyBlocks = {};  // its own come first
  std::span<const LineForm> lines = {}, familyLines = {};
  std::string_view whileTest = "while (%c)", untilTest = "until (%c)";  // behind the block of a loop
  bool describesAlways = false;  // the file comment comes whatever the options say
  bool alignsComments = true;  // behind a statement; false: one blank before them, unless IndentAtAssign asks for more

  bool followsMark = false;  // of marked siblings only these are written

  const Generator* generator = nullptr;  // null: outlines can be written in it, but nothing is generated
};
const LanguageTable& TableOf(int language);

// Registers what writes a language, beside the table of each. One for a single language goes before that of its family.
struct LanguageEntry {
  LanguageEntry(LanguageSet languages, const Generator& generator, LanguageTable table);
};
