// Outlines that hold one of the program's lists: each top entry is a line of it. Read without building a tree.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct PartLine {
  std::string title;    // "Perl () +"
  std::string name;     // before " ()"
  std::string comment;  // behind " // "
  std::string text;     // behind " %% "
};
std::vector<PartLine> ReadTopLines(const std::string& path);  // empty without the file

// The text of the first node with one.
std::string ReadFirstNodeTextOfFile(const std::string& path);

// The indentation that IndentStrToEditText.pat gives a name, "tab" or "4".
std::string LookupIndentStrToEditText(std::string_view name);

// The program that PlugIns.pat gives a type of file: a script among the templates.
struct PlugIn {
  std::string tool, arguments;
};
// By its comment, as for dropped files, or its text, as for the file dialogs. A missing script is reported to the user.
enum class PlugInUse { OpensFile, FiltersDialog };
PlugIn FindPlugInForFile(std::string_view fileName, PlugInUse use);
// "|*.htm(HTML page)|*.htm|*.csv|*.csv" for a file dialog, without the first "|" unless asked for.
std::string GetSourceLanguageFilter(PlugInUse use, bool withLeadingBar = false);

// A text file that holds paths: the first one in which the key (in lower case) occurs, cut behind it.
std::string FindPathInFile(const std::string& path, std::string_view key);
// A shortcut of another system leads to the outline that it names, which may stand here under that name; any other file
// is itself.
std::string BehindShortcut(const std::string& file);
