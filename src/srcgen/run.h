// The state of one generation run: made by the driver, handed down, gone afterwards.
#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "base/keywords.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/title_numbers.h"
#include "srcgen/line_writer.h"

class Generator;
struct LanguageTable;

// Languages that declare first and define later run twice over the outline; the others, and single ranges, once.
enum class Pass : uint8_t { Single, Declare, Define };
enum class Target : uint8_t {
  File,
  PartFile,
  Clipboard,
  Text,   // to be shown as it is
  Panel,  // to be inserted among the lines of a text panel
  Page,
};
// Documentation inside a program: as plain text, with the commands of POD, or with the headings of RD ("== Title").
enum class DocMode : uint8_t { None, Plain, Pod, Rd };
struct DocFrame {
  DocMode mode = DocMode::None;
  std::string open, close;  // the lines around it
  std::string linePrefix;
  int language = kNone;  // of the program around it
};

// How a block ends. The text is complete when the block opens.
struct BlockEnd {
  std::string text = "}";   // the closing lines, "end", "</td>", "} while (x);"; empty: none
  std::string ifEmpty;      // a line for a block in which nothing was written: "pass"
  bool joinsEmpty = false;  // such a block ends on the line that opened it: "{}", "<td></td>"
  bool indents = true;      // false: its nodes stand where it does, "#if" and "_continued"
  bool atMargin = false;    // the closing lines are not indented
  bool isText = false;      // a remark among its lines would belong to it: the notes of its nodes stand above it
};
enum class Access : int8_t { Private, Protected, Public, None = 5 };

// The section that is open among the members of a class.
struct Section {
  Access access = Access::None;
  const Node* guard = nullptr;  // the "#ifdef" that its label stands in: behind it nobody knows
};

struct OpenBlock {
  Node* node = nullptr;
  int level = 0;  // of its node, deeper when a group took it in
  BlockEnd end;
  int lines = 0;     // written before its own first one
  size_t start = 0;  // where that begins in the output
  Section section = {};
  bool constructed = false;  // a relation has given the class its constructor
};

// What belongs to one range of nodes. A range inside another one has its own: see RunScope.
struct RangeState {
  Pass pass = Pass::Single;
  std::vector<OpenBlock> blocks;                    // the deepest last
  int baseLevel = 0;                                // this level and those above it are not indented
  int levelShift = 0;                               // open blocks that indent nothing: "#if", "_continued"
  std::string baseIndent;                           // before every indentation
  std::unordered_set<const Node*> declaredClasses;  // written before the class that holds them
  Section outerSection = {};                        // of members whose class head is not part of the range

  bool IsInText() const {
    return std::ranges::any_of(blocks, [](const OpenBlock& each) { return each.end.isText; });
  }
  bool IsIn(const Node* holder) const {
    return std::ranges::any_of(blocks, [&](const OpenBlock& each) { return each.node == holder; });
  }
};

struct SourceRange {
  Node *first = nullptr, *last = nullptr;
};
// From the marked node to the selected one when they are siblings, with all that stands below them; else empty.
SourceRange MarkedSiblings(const Document& document);

// Found once, before the first line.
struct DocumentFeatures {
  bool transBodies = false;  // functions that are declared in one place and defined in another
  bool includesOwnHeader = false;
  bool scanned = false;
  std::unordered_set<const Node*> templates;                 // classes and functions with parameters of their own
  std::unordered_set<std::string> innerTypes;                // names of classes that stand in classes
  std::optional<std::unordered_set<std::string>> callables;  // functions and classes, when somebody asks for them
  std::optional<std::unordered_set<std::string>> ownPrints;  // "DebugPrint" and "Trace", where the program has them
  std::unordered_set<std::string> qualifiedFunctions;        // "Point::move(int,)" at the top defines a member
};

// A node of a scene that routes can name: of this document, or of an outline that belongs to it, which gives its type.
struct SceneNode {
  std::string type;
  const Node* node = nullptr;
};

// Characters that markup can't hold as they were written.
struct Corrections {
  bool ampersand = false, lessThan = false;
  int count = 0;
  Node* first = nullptr;
};

// Whether the source beside an outline is taken in place of its rows.
struct SourceOfPart {
  bool isByHand = false;
  std::string rows = {};  // what these say
  std::string news = {};  // what the user should know
};

// What a source takes in, with the parts of its parts.
struct Inclusions {
  std::vector<std::string> open;  // the outlines that it is in the middle of
  size_t size = 0;
  int64_t changed = 0;   // when any of it was changed last
  bool isTrial = false;  // only to see what an outline would write: nothing is said of what is missing
  std::unordered_map<std::string, SourceOfPart> chosen = {};  // by the name of the source
};

struct GenerationRun : RangeState {
  explicit GenerationRun(Document& tree, Target output = Target::File);
  GenerationRun(const GenerationRun&) = delete;

  void Speak(int newLanguage);
  // What the node's name means in the language of the run.
  TKeywordCode KeywordOf(const Node* node) const;

  Document& document;
  int language;
  const LanguageTable* table;
  const Generator* generator;  // null: the language has none
  Target target;
  SourceWriter out;
  std::string fileName;  // of the file being generated, also for texts that go elsewhere
  DocumentFeatures features;
  Corrections corrections;
  std::optional<std::unordered_map<std::string, SceneNode>> scene;  // by name, when the first route asks
  std::unordered_set<const Node*> announcedEnums;  // their definition names the type of the values, too
  const Node* printLibraryPlace = nullptr;         // of C and C++: it comes before this node
  int operandDepth = 0;                            // of operands that hold operands
  bool isInMacro = false;                          // whose lines are one: "// why" would take the next ones with it
  bool beginsFile = false;                         // "@charset": nothing may stand above it, no note either

  // Part files.
  Node* part = nullptr;  // the node whose file is being written
  std::string partFileName;
  std::vector<const Node*> openParts;  // part nodes whose content is being written in place
  Inclusions inclusions;               // files that are copied into it

  // Text documents and documentation.
  DocFrame doc;
  TitleNumbers items;
  std::string textIndent;          // of one level, as the document's "_to" node asks
  bool isNumberedOutline = false;  // of pages and lines
  bool isInPlace = false;          // a range as the whole source would hold it
  bool completes = true;           // "a.h" to have quotes, "main" to be a colour, ".pdf" to have the document's name
  bool isAsTyped = false;          // without remarks, capitals and choices of lines that only options ask for
  Node* selection = nullptr;       // the run starts here, not at the top
  SourceRange marked;              // all that it writes, when there is one
  int selectionBaseLevel = 0;
  int selectionBaseNumber = 0;
  bool testProgram = false;  // a test-program file: it holds what the main file comments out

 private:
  ScopedReading reading_;
};

// A range within the run, perhaps in another language; everything is as before when it ends.
class RunScope {
 public:
  RunScope(GenerationRun& run, int language);
  explicit RunScope(GenerationRun& run);
  ~RunScope();
  RunScope(const RunScope&) = delete;

 private:
  GenerationRun& run_;
  RangeState before_;
  int language_;
  ScopedReading reading_;
};
