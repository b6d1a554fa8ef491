// What languages have and how they write it, each fact once: whoever adds one finds here what there is to say of it.
// Which family a language belongs to stands in languages.h, its words in keywords.cpp, block_words.cpp and
// vocabulary.cpp.
#pragma once

#include <string_view>

#include "base/languages.h"

// --- Remarks and texts

inline constexpr LanguageSet HasHashComments =
    IsPerlLanguage | IsPythonLanguage | IsRubyLanguage | IsPhpLanguage | IsVrmlLanguage;
inline constexpr LanguageSet HasSlashComments =
    IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage | IsPascalLanguage | LanguageSet::Of(kLSL);
inline constexpr LanguageSet HasBlockComments = HasSlashComments | IsStyleSheetLanguage | LanguageSet::Of(kSQL);
inline constexpr LanguageSet HasPatterns = IsJavaScriptLanguage | IsPerlLanguage | IsRubyLanguage;  // "/a b/"
inline constexpr LanguageSet HasBackQuotes = HasPatterns | LanguageSet::Of(kSQL);
inline constexpr LanguageSet HasTripleQuotes = IsPythonLanguage | IsJavaLanguage | IsCSharpLanguage;
// A quoted text may go on with the next line.
inline constexpr LanguageSet HasLongTexts =
    IsPerlLanguage | IsRubyLanguage | IsPhpLanguage | IsVrmlLanguage | LanguageSet::Of(kLisp, kLSL, kSQL);
inline constexpr LanguageSet HasHereTexts = IsPerlLanguage | IsRubyLanguage | IsPhpLanguage;  // "<<END"
inline constexpr LanguageSet EndsBeforeHereText = IsPerlLanguage | IsRubyLanguage;            // "print <<END;"

// No source is written of an outline in these.
inline constexpr LanguageSet StaysOutline = IsPascalLanguage | IsGrammarLanguage | LanguageSet::Of(kLisp);

// Their readers expect UTF-8 unless the source says another character set.
inline constexpr LanguageSet IsReadAsUtf8 = IsPythonLanguage | IsRubyLanguage | IsVrmlLanguage | IsXmlLanguage;

// --- Names

inline constexpr LanguageSet HasNamesInSource = IsProgrammingLanguage | LanguageSet::Of(kLSL, kSQL);
// Names in any case are one, the words that open blocks, and all others.
inline constexpr LanguageSet HasBlocksInAnyCase = IsBasicLanguage | IsPascalLanguage;
inline constexpr LanguageSet HasNamesInAnyCase = HasBlocksInAnyCase | LanguageSet::Of(kSQL);
inline constexpr LanguageSet HasWordsInAnyCase = HasBlocksInAnyCase | IsWebLanguage;
inline constexpr LanguageSet HasSigils = IsPerlLanguage | IsPhpLanguage | IsRubyLanguage;  // "$x", "@list"
inline constexpr LanguageSet HasTagsApart = IsCLanguage;                                   // "struct node" and "node"
// "s.count()" is never the variable "s.count".
inline constexpr LanguageSet HasCallsApart = IsJavaLanguage | IsPerlLanguage | IsPhpLanguage | IsRubyLanguage;
// "count" alone is never the member "s.count".
inline constexpr LanguageSet HasMembersApart =
    IsCLanguage | IsJavaScriptLanguage | IsPerlLanguage | IsPhpLanguage | IsPythonLanguage;

// --- Types

inline constexpr LanguageSet HasOwnTypes = IsCOrCppLanguage | IsJavaLanguage;            // "Shape x", "List<Shape> x"
inline constexpr LanguageSet WritesTypes = HasOwnTypes | LanguageSet::Of(kLSL);          // "int x"
inline constexpr LanguageSet HasTypesLast = IsPascalLanguage | LanguageSet::Of(kBasic);  // "x As Long"
inline constexpr LanguageSet HasWordsForTypes =
    HasOwnTypes | IsBasicLanguage | IsPascalLanguage | IsJavaScriptLanguage | IsPerlLanguage;

// --- Variables

inline constexpr LanguageSet HasArrowFunctions = IsCSharpLanguage | IsJavaLanguage | IsJavaScriptLanguage;  // "x => 2"
inline constexpr LanguageSet DeclaresByWord =
    IsCOrCppLanguage | HasArrowFunctions | IsPerlLanguage;  // "int x", "my $x"
inline constexpr LanguageSet DeclaresByValue =
    IsPythonLanguage | IsRubyLanguage | IsPhpLanguage | IsBasicLanguage;  // "count = 1"
inline constexpr LanguageSet HasVariablesOfBlocks =
    IsCOrCppLanguage | IsJavaLanguage | IsPerlLanguage | IsJavaScriptLanguage;
// What a block sets is known behind it, and what a loop does.
inline constexpr LanguageSet KnowsBehindBlock = IsPythonLanguage | IsRubyLanguage | IsPhpLanguage;
inline constexpr LanguageSet KnowsBehindLoop = IsBasicLanguage | IsPhpLanguage | IsPythonLanguage;
inline constexpr LanguageSet NeedsValueBeforeUse = IsJavaLanguage | IsCSharpLanguage;
inline constexpr LanguageSet CopiesRecords = IsCLanguage | LanguageSet::Of(kLSL);
inline constexpr LanguageSet AssignsLists = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;  // "a, b = b, a"
inline constexpr LanguageSet DeclaresLists = IsJavaScriptLanguage | IsPerlLanguage;              // "const {a, b} = c"
inline constexpr LanguageSet HasListsBelowNames =
    IsJavaScriptLanguage | IsPhpLanguage | IsPythonLanguage | IsRubyLanguage;
inline constexpr LanguageSet HasListRows = IsJavaScriptLanguage | LanguageSet::Of(kJava);  // "a (out) //   1"

// --- Lists and other holders, by which scripts tell what no type says

inline constexpr std::string_view kHolderTypes =  // as in "new Map()", for a pattern
    R"(Array|ArrayObject|Hash|Map|OrderedDict|Set|Spl\w+|WeakMap|defaultdict|deque|dict|list|set)";
inline constexpr std::string_view kValueTypes = " bytes dict list set str tuple ";  // of Python
inline constexpr std::string_view kMethodsOfHolders =
    " add append delete extend fetch get has insert items join keys pop push remove set split update values ";
// Whoever asks a thing of unknown type for one of these more often means a list.
inline constexpr std::string_view kMethodsOfLists =
    " all? any? collect delete_if each each_with_index every filter find forEach inject map reduce reject select some "
    "sort ";
inline constexpr std::string_view kGiveLists =
    " collect concat entries filter flatten keys map reverse select slice sort sort_by sorted split to_a uniq values ";
// What is behind these gets other things than the list holds, for a pattern.
inline constexpr std::string_view kPassOthers =
    R"([Cc]ollect|flatMap|[Gg]roup\w*|inject|map\w*|reduce|Select\w*|Aggregate|[Zz]ip)";

// --- Calls and signs

inline constexpr LanguageSet CallsWithoutBrackets = IsPerlLanguage | IsRubyLanguage;              // "list.count"
inline constexpr LanguageSet CallsWithBlanks = CallsWithoutBrackets | IsBasicLanguage;            // "puts x"
inline constexpr LanguageSet CallsKeywords = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;  // "print x"
inline constexpr LanguageSet JoinsWithDot = IsPerlLanguage | IsPhpLanguage;                       // "$a.$b"
inline constexpr LanguageSet HasPairsWithArrows = IsPerlLanguage | IsPhpLanguage;                 // "a => 1"
inline constexpr LanguageSet NamesWithColon =
    IsJavaScriptLanguage | IsPhpLanguage | IsRubyLanguage | IsCSharpLanguage;  // "size: 3"
inline constexpr LanguageSet HasSignsOfArguments = IsRubyLanguage | IsPythonLanguage | IsJavaScriptLanguage;  // "*more"
inline constexpr LanguageSet PassesFunctions =
    IsCppLanguage | IsCSharpLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage;  // "f(x => {"

// --- Statements and blocks

// In a text, a page or a sheet there are none: "for Anna", "if it rains".
inline constexpr LanguageSet HasStatements =
    ~(IsTextLanguage | IsXmlLanguage | LanguageSet::Of(kHTML, kDTD, kStyleSheet, kVRML));
inline constexpr LanguageSet AssignsWithSigns =
    IsCOrCppLanguage | IsJavaLanguage | IsScriptLanguage | LanguageSet::Of(kLSL, kNone);  // "x = 3", "x += 3"

// Blocks stand in braces, and calls have brackets.
inline constexpr LanguageSet HasBraces = IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage;
// "if (a)" can stand above its one statement without braces.
inline constexpr LanguageSet AllowsSingleStatement = HasBraces | LanguageSet::Of(kLSL);
inline constexpr LanguageSet HasConditionsInBrackets = AllowsSingleStatement | LanguageSet::Of(kPerl);
// Conditions stand without brackets, and "then", "do" or ":" behind them.
inline constexpr LanguageSet HasBareConditions = IsBasicLanguage | IsPascalLanguage | IsPythonLanguage | IsRubyLanguage;
inline constexpr LanguageSet HasBlocksWithoutBraces = IsPythonLanguage | IsRubyLanguage;  // "def show"
inline constexpr LanguageSet HasNoEndSign = IsBasicLanguage | IsPythonLanguage | IsRubyLanguage;
inline constexpr LanguageSet NeedsNoEndSign = IsPythonLanguage | IsRubyLanguage | IsMarkupLanguage;  // but may have ";"
inline constexpr LanguageSet GoesOnBehindBackslash = IsCOrCppLanguage | IsPythonLanguage | IsRubyLanguage;
// Blocks end with the place of a line, elements with their texts, queries with any line.
inline constexpr LanguageSet HasNoEndsOfBlocks = IsPythonLanguage | IsMarkupLanguage | LanguageSet::Of(kSQL, kDTD);
// "..." is no statement.
inline constexpr LanguageSet LacksEllipsis = IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage | IsPerlLanguage;

// What stands at the top is declared, not done.
inline constexpr LanguageSet DeclaresAtTop = IsCLanguage | IsCppFamilyLanguage | LanguageSet::Of(kJava, kLSL);
inline constexpr LanguageSet RunsFromTop = IsScriptLanguage | IsVbScriptLanguage;
// A class comes before the one that holds it. What C++ defines outside of its class follows in a second pass.
inline constexpr LanguageSet DeclaresFirst = IsCppLanguage | LanguageSet::Of(kSpecC);
// Elsewhere a procedure alone begins at the margin.
inline constexpr LanguageSet KeepsLevelOfProcedure =
    IsCOrCppLanguage | IsNqcLanguage | IsJavaLanguage | LanguageSet::Of(kLSL, kNone, kSQL, kWSH2);

// Its interpreter gets arguments when the source is compiled, and when it is run.
inline constexpr LanguageSet CompilesWithArguments =
    IsPerlLanguage | IsPhpLanguage | IsPythonLanguage | LanguageSet::Of(kRuby);
inline constexpr LanguageSet RunsWithArguments = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;

// --- Classes

inline constexpr LanguageSet IsClassLanguage = LanguageSet::Of(kCPP, kCPPH, kCS, kDelphi, kJava);
// Their constructors and destructors are recognised.
inline constexpr LanguageSet IsObjectLanguage = IsBasicLanguage | IsCOrCppLanguage | IsJavaLanguage |
                                                IsJavaScriptLanguage | IsPerlLanguage | IsPhpLanguage |
                                                IsPythonLanguage | IsRubyLanguage | LanguageSet::Of(kDelphi);
inline constexpr LanguageSet HasInterfaces = IsClassLanguage | IsPhpLanguage;  // others have classes alone
inline constexpr LanguageSet HasSeveralBases = IsCppLanguage | IsPythonLanguage;
inline constexpr LanguageSet HasBaseAlone = IsRubyLanguage | IsPhpLanguage | IsJavaScriptLanguage;
inline constexpr LanguageSet HasBasesBehindName = HasBaseAlone | IsCSharpLanguage | IsJavaLanguage;  // "  Base"
// "draw(int x)" in a class is written with a word before it: "void draw(int x)", "function draw($x)".
inline constexpr LanguageSet HasMethodWord = IsJavaLanguage | IsCSharpLanguage | IsPhpLanguage;
inline constexpr LanguageSet HasMarks = IsPythonLanguage | IsJavaLanguage | IsJavaScriptLanguage;  // "@cached"
inline constexpr LanguageSet WritesPublic =
    IsJavaLanguage | IsPhpLanguage | LanguageSet::Of(kBasic);  // also of routines
// Without any row a class would be something else.
inline constexpr LanguageSet NeedsRowsInClass =
    IsCLanguage | IsJavaScriptLanguage | IsPhpLanguage | IsPythonLanguage | IsRubyLanguage;

// --- Pages and sheets

inline constexpr LanguageSet HasElements = IsMarkupLanguage | LanguageSet::Of(kDTD);
inline constexpr LanguageSet HasRules = IsStyleSheetLanguage | IsVrmlLanguage | LanguageSet::Of(kSQL);
// With which a query goes on behind "from day in days".
inline constexpr std::string_view kClausesOfCSharp = " group join let orderby select where ";
// Before the type of what a scene has to the outside.
inline constexpr std::string_view kWordsOfFields = " eventIn eventOut exposedField field ";
inline constexpr LanguageSet MayHaveXmlHeader = IsXmlLanguage | LanguageSet::Of(kHTML);
// Elsewhere "style" and "script" are names.
inline constexpr LanguageSet HasStylesAndScripts =
    IsMarkupLanguage | IsTextLanguage | LanguageSet::Of(kPHP3, kVBScript, kVRML);

inline constexpr LanguageSet HasScripts = LanguageSet::Of(kHTML, kJavaScript, kPHP, kPHP3, kVBScript, kXSL);
inline constexpr LanguageSet HasParagraphs = IsTextLanguage | LanguageSet::Of(kAsp, kHTML);  // "p", "td"
inline constexpr LanguageSet HasScriptBlocks = LanguageSet::Of(kAsp, kHTML, kJavaScript, kVBScript);
inline constexpr LanguageSet HasScriptsOnlyInBlocks = HasScriptBlocks | LanguageSet::Of(kVRML, kXSL);
