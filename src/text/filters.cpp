#include "text/filters.h"

#include <algorithm>

#include "base/command_text.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "document/save.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/placeholders.h"
#include "outline/styles.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/busy.h"
#include "settings/lists.h"
#include "settings/panels.h"
#include "settings/prompts.h"
#include "text/run_program.h"

namespace {

bool IsProgramName(std::string_view name) {
  const std::optional<int> language = HasLanguageSuffix(name);
  return language && *language != kText;
}

std::string_view Unquoted(std::string_view text) {
  const bool quoted = text.size() > 1 && text.front() == text.back() && (text.front() == '"' || text.front() == '\'');
  return quoted ? text.substr(1, text.size() - 2) : text;
}

std::string ReplaceFirstOnEachLine(const Regex& pattern, std::string_view rest, std::string_view replacement) {
  std::string result;
  while (const RegexMatch match = pattern.Find(rest)) {
    const size_t end = std::min(rest.find('\n', match.End()), rest.size());
    result += pattern.ReplaceFirst(rest.substr(0, end), replacement);
    if (end == rest.size()) return result;
    result += '\n';
    rest.remove_prefix(end + 1);
  }
  return result.append(rest);
}

}  // namespace

std::string FilterEntry::Label() const {
  const std::string mark = sign == '|' || sign == '*' ? std::string{sign, ' '} : std::string();
  return mark + JoinCommand(name, argument);
}

FilterEntry ParseFilterEntry(std::string_view line) {
  FilterEntry entry;
  const TextPair text = SplitAt(line, kHeadBodySeparator);
  const TextPair comment = SplitAt(text.before, " // ");
  const TextPair title = SplitAt(comment.before, " ()");
  const TextPair name = SplitAt(TrimLeft(title.before), " ");
  entry.name = name.before;
  entry.argument = Trim(name.after);
  if (IsProgramName(entry.name)) entry.argument = JoinCommand(entry.argument, comment.after);
  if (text.found && !Trim(text.after).empty()) entry.argumentCaption = Trim(text.after);
  const std::string_view signs = Trim(title.after);
  if (!signs.empty()) entry.sign = signs.front();
  return entry;
}

FilterEntry ParseFilterLabel(std::string_view label, std::string_view argumentCaption) {
  FilterEntry entry;
  if (label.starts_with("* ") || label.starts_with("| ")) {
    entry.sign = label.front();
    label.remove_prefix(2);
  }
  const TextPair name = SplitAt(label, " ");
  entry.name = name.before;
  entry.argument = name.after;
  if (!argumentCaption.empty()) entry.argumentCaption = argumentCaption;
  return entry;
}

bool AskForArgument(FilterEntry& entry, bool asks) {
  if (entry.argument.empty() && !asks) return true;
  const std::string caption = entry.argumentCaption + " of " + entry.name;
  const auto argument =
      PromptForArgument(caption, caption, ExpandInCommand(MainDocument(), entry.argument), !asks, Lists.argToExecutes);
  if (argument) entry.argument = *argument;
  return argument.has_value();
}

std::optional<Filter> FindFilter(std::string_view name, const std::string& folder) {
  if (name.empty() || name.find_first_of("/\\:") != name.npos || name.starts_with('.')) return std::nullopt;
  Filter filter{.outline = CombinePath(folder, std::string(name) + ".pat"), .program = {}};
  if (IsProgramName(name)) {
    filter.language = *HasLanguageSuffix(name);
    const std::string_view extension =
        IsCompiledToProgram(filter.language) ? ".exe" : Languages[filter.language].extension;
    filter.program = ChangeExtension(filter.outline, extension);
  } else if (!name.ends_with("_Filter")) {
    filter.outline = CombinePath(folder, std::string(name) + "_Filter.pat");
  }
  return filter;
}

std::vector<FilterRule> ReadFilterRules(const std::string& file) {
  std::vector<FilterRule> rules;
  for (const Style& rule : ReadStylesOfFile(file)) {
    const TextPair title = SplitAt(rule.line, " ()");
    if (!title.found || title.before.starts_with('_')) continue;
    const TextPair by = SplitAt(title.after, "%% ");
    // Blanks at the end count.
    rules.push_back({Regex(Unquoted(TrimLeft(title.before))), ReplaceAll(Unquoted(by.after), kLineMark, "\n"),
                     Contains(by.before, "$")});
  }
  return rules;
}

std::string ApplyRules(std::span<const FilterRule> rules, std::string text) {
  if (text.empty()) return text;
  for (const FilterRule& rule : rules) {
    if (!rule.pattern.Matches(text)) continue;  // a dictionary has many that don't, and none of them copies the text
    text = rule.firstOnEachLine ? ReplaceFirstOnEachLine(rule.pattern, text, rule.replacement)
                                : rule.pattern.ReplaceAll(text, rule.replacement);
  }
  return text;
}

std::string ApplyFilterFile(const std::string& file, std::string text) {
  return ApplyRules(ReadFilterRules(file), std::move(text));
}

bool IsRulesDocument() { return Contains(MainDocument().fileName, "_Filter.pat"); }

std::string FileOfRules() {
  const Document& main = MainDocument();
  if (!main.Modified()) return main.fileName;
  static const std::string temporary = TemporaryFile("FLT", ".pat");
  return SaveTreeToFile(main, temporary) ? temporary : std::string();
}

bool MayRunFilter(const Document& document, const Filter& filter) {
  return filter.program.empty() || IsWithin(RealPath(TemplatesFolder()), RealPath(filter.program)) ||
         MayRun(document, FileNameOf(filter.program));
}

std::optional<std::string> RunFilter(const Document& document, const Filter& filter, const std::string& arguments,
                                     const std::string& text, bool showsOutput) {
  if (filter.program.empty()) return ApplyFilterFile(filter.outline, text);
  const std::string command = InterpreterCommand(filter.program, filter.language);
  if (command.empty() || !MayRunFilter(document, filter)) return std::nullopt;
  const RunResult result = RunProgram({.command = JoinCommand(command, arguments),
                                       .folder = std::string(FolderOf(filter.program)),
                                       .input = text,
                                       .script = IsCompiledToProgram(filter.language) ? "" : filter.program,
                                       .showsOutput = showsOutput});
  // What is being generated is written all the same.
  if (!result.IsUsable() && Busy::With(Reason::Generating) && !Busy::With(Reason::Batch)) {
    const std::string name(FileNameOf(filter.program));
    SayBesides(Say(name + " の出力がありません", "The text of " + name + " is missing"));
  }
  return result.IsUsable() ? std::optional(result.output) : std::nullopt;
}

std::function<void(const TextFilter&)>& MailImport() {
  static std::function<void(const TextFilter&)> import;
  return import;
}

LastFilter& LastFilterOfPage() {
  struct Kind {
    std::string_view page;
    size_t set;
  };
  constexpr Kind kinds[] = {{"ResultPanel", 0}, {"TextPanel", 1}, {"SrcPanel", 3}, {"Src2Panel", 3}};
  const auto kind = std::ranges::find(kinds, ActivePage(), &Kind::page);
  return Settings.lastFilters[kind == std::end(kinds) ? 2 : kind->set];
}
