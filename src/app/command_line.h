// What the program is started with:
//
//   qz [/G NAME | /I INDEX | /L LINE COLUMN | /R TEXT REPLACEMENT] [MODE] [DOCUMENT [OUTLINE ...]]
//
// MODE is one of /A /C /CT /F /G /NE /P /PN /PV /S /V /VP; behind /F and /VP the last argument is a text. Capitals
// count, and an empty argument ends the line. "-session ID", which desktops add at the next login, may stand anywhere.
#pragma once

#include <optional>
#include <string>
#include <vector>

struct CommandLine {
  std::string mode;                 // "/S"; empty without one
  std::string document;             // with its whole path
  std::vector<std::string> others;  // outlines that are added to it
  std::string roleName;             // what a document whose role reads "anonymous" belongs to
  std::optional<int> index;         // of the node to select
  std::optional<int> line, offset;  // of the generated source, and what its numbers begin behind
  bool replaces = false;
  std::string replaceFrom, replaceTo;
  std::string findText;  // the node to select, and what the next search looks for
  std::string viewPart;

  // Runs without its user: generates the source (/S) or shows it (/A), and ends.
  bool IsBatch() const { return mode == "/S" || mode == "/A"; }
};

// Names are taken from this folder.
CommandLine ParseCommandLine(std::vector<std::string> arguments, const std::string& folder);
