// Filters turn a text into another one: a file of rules, or a program that reads the one and writes the other. The user
// keeps both among the templates, as outlines, and names them in lists.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/regex.h"
#include "settings/settings.h"

struct Document;

// An entry of such a list, "Sort_Perl -r () | // -n %% order", or what is remembered of one, "| Sort_Perl -r -n".
struct FilterEntry {
  std::string name;
  std::string argument;  // the default one; a program's comment belongs to it
  std::string argumentCaption = "ARGV";
  char sign = 0;  // '|' inserts at the caret, '*' opens the document anew, '!' asks for the argument

  std::string Label() const;
};
FilterEntry ParseFilterEntry(std::string_view line);
FilterEntry ParseFilterLabel(std::string_view label, std::string_view argumentCaption);

// For what the program is told, where the entry has an argument or the user wants to give one. False: he cancelled.
bool AskForArgument(FilterEntry& entry, bool asks);

struct Filter {
  std::string outline;  // the rules, or what the program is generated from
  std::string program;  // empty for rules
  int language = kText;

  const std::string& File() const { return program.empty() ? outline : program; }
};
// By a bare name: one that leads out of the folder finds nothing.
std::optional<Filter> FindFilter(std::string_view name, const std::string& folder);

// Each topmost node is a rule: its name is the pattern, its text what takes the place of every match, or with the sign
// "$" of the first one on each line. They apply in order.
struct FilterRule {
  Regex pattern;
  std::string replacement;
  bool firstOnEachLine;
};
std::vector<FilterRule> ReadFilterRules(const std::string& file);
std::string ApplyRules(std::span<const FilterRule> rules, std::string text);
std::string ApplyFilterFile(const std::string& file, std::string text);

// The document itself as rules: the file that has them as they stand in the tree.
bool IsRulesDocument();
std::string FileOfRules();

// The user's own scripts are among the templates. One that came with an outline could do anything to him.
bool MayRunFilter(const Document& document, const Filter& filter);
// For this document. Nothing when a program failed, or there is none that may run. The result panel then says why.
std::optional<std::string> RunFilter(const Document& document, const Filter& filter, const std::string& arguments,
                                     const std::string& text, bool showsOutput = false);

// Takes the mails in that are kept for this program, with their bodies through the filter. The mail commands set it.
using TextFilter = std::function<std::optional<std::string>(const std::string&)>;
std::function<void(const TextFilter&)>& MailImport();

// Each kind of page remembers its last filter, in one of two sets.
LastFilter& LastFilterOfPage();
