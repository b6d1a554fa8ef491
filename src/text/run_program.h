// Outside programs whose output the user sees: filters, compilers, interpreters and what they run.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/languages.h"
#include "outline/tool_messages.h"

struct ProgramRun {
  std::string command;      // as base/command_text.h reads it
  bool inShell = false;     // or as a shell does, for which each line is a command
  std::string folder = {};  // where it runs
  std::string input = {};
  std::string script = {};      // the file that it interprets: its texts are in that one's character set
  bool showsOutput = true;      // in the result panel, beside the command and its errors
  bool activatesResult = true;  // brings that panel to the front
  bool quiet = false;           // leaves the caption alone
  std::string page = {};        // that its messages are about; the one shown when it begins
  std::string (*reading)(std::string output) = nullptr;  // for people, where the program writes for others
};

struct RunResult {
  bool started = false, stopped = false;
  int status = -1;
  std::string output, errors;

  bool HasFailed() const { return !started || stopped || status != 0; }
  // Only such an output may take the place of a text. Many a script that did its work ends with the status of a last
  // test; one that says nothing at all has failed.
  bool IsUsable() const {
    return !HasFailed() || (started && !stopped && status < 128 && errors.empty() && !output.empty());
  }
};

// Waits for the end of the program, which the user can ask for after a second. The result panel shows the command with
// what it wrote, "Compile.log" among the templates all of it.
RunResult RunProgram(const ProgramRun& run);

// What a panel shows is the user's to run, unless it belongs to an outline that he doesn't trust.
bool MayRunText(const std::string& file);
bool OpenOutside(const std::string& file);  // by the desktop; asks before a program that lies nowhere trusted
void SayMissing(const std::string& file);   // of a program or filter

// Messages in the result panel are those of the last run.
struct LastRun {
  std::string page;      // where the user was when it began
  std::string folder;    // where it ran
  int language = kNone;  // of what was compiled or interpreted; kNone: as the document
};
LastRun& TheLastRun();
// Of the source, that the message there names.
std::optional<MessagePlace> PlaceInMessage(std::string_view messages, size_t caret);
// False: the message is about what was compiled or checked, not about another file, which a panel shows now. Whoever
// wants the row finds that of a part or a class, too.
bool GoToOtherFile(const MessagePlace& place, bool toRow = false);

// javac would run processors and plugins that lie among the sources, unless it is told another place for them. Empty
// where these options name one.
std::string JavacPath(std::string_view options);
// What runs the file that a program in this language was written to; empty without a tool for it.
std::string InterpreterCommand(const std::string& file, int language);
// A script of the user's: "AI_Perl.pl" for "AI", in the first language that has one and can run it.
struct UserScript {
  std::string label;  // "AI_Perl"
  std::string file;
  std::string command;  // that runs it
};
std::optional<UserScript> FindUserScript(std::string_view name);

bool IsCompiledToProgram(int language);  // the file with ".exe" is run itself

// Asks and runs the script "AI" or "AI2" in the first language that has one. A question with a "|" waits there for
// more.
void RunAIScript(const std::string& name, std::string_view question);
