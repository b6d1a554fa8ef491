// The menus of filters, programs, books and plug-ins: each entry is one of the topmost nodes of an outline that the
// user keeps among the templates. A command gets its line: name and argument, kind, sign, comment and what the argument
// is.
#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "document/lists/list_outline.h"
#include "outline/node_text.h"
#include "outline/part_lines.h"
#include "outline/placeholders.h"
#include "outline/styles.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/own_files.h"
#include "settings/tool_paths.h"

namespace {

enum class Shown { All, Filters, Transforms, Deleting };
constexpr std::string_view kDelete = "Delete";

Shown KindOf(std::string_view name) {
  if (name.starts_with('2')) return Shown::Transforms;
  return name.starts_with(kDelete) ? Shown::Deleting : Shown::Filters;
}

struct ListFile {
  std::string_view list, file;
  Shown shown = Shown::All;
};
constexpr ListFile kFiles[] = {
    {"Filters", "Filters.pat", Shown::Filters},
    {"Transforms", "Filters.pat", Shown::Transforms},
    {"DeletingFilters", "Filters.pat", Shown::Deleting},
    {"ValueFilters", "Filters2.pat"},
    {"Programs", "Programs.pat"},
    {"Books", "Books.pat"},
};

// What runs a program of the language; compilers are taken for granted.
bool CanRun(int language) {
  constexpr std::pair<LanguageSet, std::string_view> runners[] = {
      {IsPerlLanguage, "Perl"}, {IsPythonLanguage, "Python"}, {IsRubyLanguage, "Ruby"}, {IsJavaLanguage, "Java"}};
  return std::ranges::all_of(runners, [&](const auto& each) { return !each.first(language) || HasTool(each.second); });
}

// A program is described by its comment, which may be long.
std::string ProgramCaption(const Style& entry) {
  constexpr size_t kLongest = 100;
  std::string text = entry.suffix;
  if (const TextPair comment = SplitAt(entry.line, " // "); comment.found) {
    text = ExpandWithMark(MainDocument(), TrimLeft(comment.after)).text;
    if (text.size() > entry.suffix.size() + kLongest) {
      text = std::string(CutToWidth(text, kLongest)) + "..." + entry.suffix;
    }
    text.insert(0, " ");
  }
  const std::string_view sign = Contains(entry.line, " () *") ? "* " : Contains(entry.line, " () |") ? "| " : "";
  return ReplaceAll(std::string(sign) + entry.name + text, "&", "&&") + (Contains(entry.line, " () !") ? "..." : "");
}

std::vector<MenuChoice> ListEntries(const MenuItem& item) {
  const ListFile& file = *std::ranges::find(kFiles, std::string_view(item.list), &ListFile::list);
  std::vector<MenuChoice> choices;
  for (const Style& entry : ReadStyles(file.file)) {
    if (file.shown != Shown::All && file.shown != KindOf(entry.name)) continue;
    const bool deletes = file.shown == Shown::Deleting && entry.name.size() > kDelete.size();
    const size_t letter = deletes ? kDelete.size() : file.shown == Shown::Transforms;
    if (!choices.empty() && choices.back().value == entry.line) continue;
    const std::string_view name = SplitAt(entry.name, " ").before;
    const std::optional<int> language = HasLanguageSuffix(name);
    const bool isProgram = language && *language != kText;
    if (isProgram && !CanRun(*language)) continue;
    std::string caption = isProgram ? ProgramCaption(entry) : MakeAcceleratedCaption(entry.name, entry.suffix, letter);
    // The popup of the texts has another use for this letter.
    if (item.parent->name == "Replaces2" && caption.ends_with("(&B)")) caption.resize(caption.size() - 4);
    choices.push_back({.caption = std::move(caption), .value = entry.line});
  }
  return choices;
}

// Each kind of file with the plug-ins that read or write it.
std::vector<MenuChoice> ListPlugIns(const MenuItem&) {
  Lists.plugInTable.entries.clear();
  for (const PartLine& line : ReadTopLines(TemplatePath("PlugIns.pat"))) {
    AddPlugInEntry(line.comment, "<- " + line.name);
    if (!line.text.empty()) AddPlugInEntry(line.text, "-> " + line.name);
  }
  std::vector<MenuChoice> choices;
  for (const StoredEntry& entry : Lists.plugInTable.entries) {
    const std::string suffix = std::string(kHeadBodySeparator) + entry.title;
    choices.push_back({.caption = MakeAcceleratedCaption(entry.key, suffix), .value = entry.key + " ()" + suffix});
  }
  return choices;
}

const MenuListEntry lists{kFiles, &ListFile::list, ListEntries}, plugIns{"PlugIns", ListPlugIns};

}  // namespace
