// Settings that are typed into a prompt.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/control.h"
#include "settings/stored_list.h"

// Shows the first text of the list with the others as its history. True when the user confirmed; the text is the first
// one then. The keys are those that were held when the dialog was closed.
bool AskForList(std::string_view caption, StoredList& list, int width = 400, Modifiers* keysAtClose = nullptr);
bool AskForLists(std::string_view caption, const std::vector<StoredList*>& lists, int width = 400,
                 Modifiers* keysAtClose = nullptr);  // a field each

// What narrows a search in a tree: the keys that closed the prompt, and its box.
struct SearchLimits {
  Modifiers keys = {};
  bool withoutCommentedOut = true;
};
bool AskForSearch(std::string_view caption, StoredList& find, SearchLimits& limits);
// What to search for, and what takes its place; that is kept also when the user cancels. Where both are proposed he
// begins with the second text, or between its quotes.
enum class Begins { InFirst, InSecond, InQuotes };
bool AskForFindAndReplace(std::string_view caption, StoredList& find, StoredList& replace,
                          SearchLimits* limits = nullptr, Begins begins = Begins::InFirst);

// Asks for a single text, which belongs to no list, though one can be its history. Nothing when the user cancelled.
std::optional<std::string> AskForText(std::string_view caption, std::string_view proposed = {},
                                      const StoredList* history = nullptr, int width = 400,
                                      Modifiers* keysAtClose = nullptr);

// With Ctrl or Shift an item with an address shows its page instead of asking; the browser panes say how.
void ShowSettingPagesWith(std::function<void(const std::string& url)> function);

// A text with a place where something is to be filled in, which the first "|" marks.
inline constexpr std::string_view kInsertionMark = "|";
struct ProposedText {
  std::string text;
  std::optional<size_t> mark;
  ProposedText() = default;
  ProposedText(std::string_view text);
  ProposedText(const std::string& text) : ProposedText(std::string_view(text)) {}
  ProposedText(const char* text) : ProposedText(std::string_view(text)) {}
  std::string WithoutMark() const;
};

// The arguments of a program to be run: nothing when the user cancelled. A proposed text that is quiet and has no mark
// is taken as it is; the mark alone proposes what was typed last.
std::optional<std::string> PromptForArgument(std::string_view japanese, std::string_view english,
                                             const ProposedText& proposed, bool quiet, StoredList& history);
