// The program's own files: outlines and logs in the templates folder, where they are and what the user calls them, and
// the texts that ship with it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct TabPage;

std::string TemplatePath(std::string_view fileName);  // TemplatePath("Log.pat")

// Each running copy backs up to files of its own. 0 is this copy's, from 1 on are those of the others.
std::string AutoBackupPath(int other = 0);
inline constexpr int kMostBackups = 9;  // of other copies, beside that of this one
std::string AutoSavePath(int other = 0);
bool IsBackupFile(std::string_view file);  // one of these, of whatever copy
// A backup, or what another window was given to show: files that lie where nobody but this program writes.
bool IsOwnCopy(const std::string& file);
inline constexpr const char* kStartersFolder = "QZ_STARTERS_FOLDER";  // tells another window where that is
std::string MemoBackupPath(const TabPage& slot, int copy = 0);        // of the text in a panel; 0: of this copy
// Earlier states of a copy, the last one first: ".bak", ".bk2" to ".bk9".
std::vector<std::string> EarlierCopies(const std::string& copy);
void PutAside(const std::string& copy);  // among them, before it is written anew

// The file of a template in a variant, "Loop_Java.pat"; the language's name without a suffix.
std::string TemplateVariantPath(std::string_view name, int language, std::string_view suffix = {});
bool TemplateVariantExists(std::string_view name, int language, std::string_view suffix = {});

struct OwnFileName {
  std::string name;  // empty for a file that is none of the program's own
  bool namesLanguage = false;
};
// Beside the fixed files these have a name: completions, filters, skins, and files of the expected language.
OwnFileName GetOwnFileDisplayName(std::string_view path, int expectedLanguage, std::string_view documentFolder = {});

// What stands below "= HEADING" in a file of the data folder, up to an empty line.
std::vector<std::string> ShippedLines(std::string_view file, std::string_view heading);

// The operation log, an outline that grows by a line for each event: only with the option RecordLog, and only in the
// first running copy. One that can't be written stops nothing.
void AppendLogEntry(std::string_view message);
