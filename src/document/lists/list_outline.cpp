#include "document/lists/list_outline.h"

#include <algorithm>

#include "base/encoding.h"
#include "base/text.h"
#include "document/load.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "platform/dictionary_order.h"
#include "platform/files.h"
#include "settings/command.h"
#include "settings/own_files.h"
#include "settings/panels.h"

namespace {

bool IsEntry(std::string_view line) { return line.starts_with('\t') && !Contains(line, "\t\t"); }

std::string InOneLine(std::string_view text) { return EncodeLineBreaks(ReplaceAll(text, "\t", " ")); }

std::string EntryLine(std::string_view title, std::string_view text) {
  std::string line = "\t" + ReplaceAll(InOneLine(title), kLineMark, " ") + " ()";
  if (!text.empty()) line += " //  %% " + InOneLine(text);
  return line;
}

// Where the entry stands among those of a list: before the first that a dictionary has behind it.
size_t PlaceAmong(const std::vector<std::string>& lines, std::string_view entry) {
  std::vector<std::string> titles = {std::string(SplitAt(entry, " ()").before)};
  for (const std::string& line : lines) titles.emplace_back(SplitAt(line, " ()").before);
  const std::vector<long> places = DictionaryPlaces(titles);
  size_t at = 0;
  while (at < lines.size() && (!IsEntry(lines[at]) || places[at + 1] <= places[0])) ++at;
  return at;
}

}  // namespace

ListEdit EditListText(std::string_view list, std::string_view title, std::string_view text, ListUse use,
                      std::string_view prefix) {
  const std::string entry = EntryLine(title, text);
  const bool inserts = use != ListUse::Delete;
  ListEdit edit;
  std::vector<std::string> lines, below;  // below: what stood under an entry that was replaced
  bool placed = false, isRemoved = false;
  const std::vector<std::string> before = Lines(list);
  const size_t place = inserts ? PlaceAmong(before, entry) : before.size();
  for (size_t at = 0; at < before.size(); ++at) {
    const std::string& line = before[at];
    if (!IsEntry(line)) {
      (isRemoved ? below : lines).push_back(line);
      continue;
    }
    isRemoved = false;
    if (!prefix.empty() && line.starts_with(prefix)) {
      if (use != ListUse::Add) {
        edit.changed = isRemoved = true;
        continue;
      }
      if (!placed && !Contains(line, kHeadBodySeparator) && line != entry) {
        edit.changed = edit.found = placed = true;
        edit.index = lines.size();
        lines.push_back(entry);
        continue;
      }
    }
    if (inserts && !placed && line.starts_with(entry)) {
      edit.found = placed = true;
      edit.index = lines.size();
    } else if (!placed && at >= place) {
      edit.changed = placed = true;
      edit.index = lines.size();
      lines.push_back(entry);
    }
    lines.push_back(line);
  }
  if (lines.empty()) lines.push_back("root ()");
  if (inserts && !placed) {
    edit.changed = true;
    edit.index = lines.size();
    lines.push_back(entry);
  }
  if (inserts) lines.insert(lines.begin() + static_cast<std::ptrdiff_t>(edit.index) + 1, below.begin(), below.end());
  edit.text = Join(lines, "\n") + "\n";
  return edit;
}

// A list with the entries of another one that it lacks.
static std::string MergeLists(std::string_view list, std::string_view other) {
  std::vector<std::string> lines = Lines(list);
  size_t place = std::string::npos;  // of what stands below an entry that was missing
  for (const std::string& line : Lines(other)) {
    if (IsEntry(line)) {
      const bool isKnown = std::ranges::find(lines, line) != lines.end();
      place = isKnown ? std::string::npos : PlaceAmong(lines, line);
    }
    if (place != std::string::npos) lines.insert(lines.begin() + static_cast<std::ptrdiff_t>(place++), line);
  }
  return Join(lines, "\n") + "\n";
}

void InsertListEntry(const std::string& file, std::string_view title, std::string_view text, ListUse use,
                     std::string_view prefix, bool activatePage) {
  const std::string bytes = ReadFile(file).value_or(""), before = TextFromFile(bytes);
  std::string list = before;
  bool isTaken = false;  // one tree may take entries away; whatever was changed beside it is added
  std::vector<Document*> showing;
  for (Document& document : Documents) {
    if (document.fileName != file) continue;
    showing.push_back(&document);
    if (&document == &MainDocument()) CommitNodeTextEdit();
    if (!document.Modified()) continue;
    const std::string tree = WriteTreeText(document.tree.Root());
    const bool isAlone = !isTaken && document.savedBytes == HashOf(bytes);
    list = isAlone || before.empty() ? tree : MergeLists(tree, list);
    isTaken = true;
  }
  const ListEdit edit = EditListText(list, title, text, use, prefix);
  const bool changed = edit.changed || isTaken;
  if (changed && !WriteStringToFile(file, edit.text)) return;
  for (Document* document : showing) {
    if (changed) {
      LoadDocument(*document, file, {.index = static_cast<int>(edit.index)});
    } else if (edit.found) {
      Node* node = document->tree.At(edit.index);
      document->tree.MakeVisible(node);
      document->tree.Select(node);
    }
    if (activatePage && PaneOf(*document).page) ActivatePage(PaneOf(*document).page->name);
  }
}

void ChangeWordList(const Command& command, std::string_view title, std::string_view text) {
  if (title.empty() && text.empty()) return;
  const bool deletes = command.variant.ends_with("delete") || (command.ctrl && command.shift);
  const ListUse use = deletes ? ListUse::Delete : command.ctrl || command.shift ? ListUse::Replace : ListUse::Add;
  const std::string prefix = "\t" + std::string(title) + " ()";
  InsertListEntry(TemplatePath("Word.pat"), title, text, use, prefix);
  const std::string shown = LinkDocument().fileName;
  if (Contains(shown, "_Word.pat")) InsertListEntry(shown, title, text, use, prefix);
}

std::string MakeAcceleratedCaption(std::string_view name, std::string_view suffix, size_t letter) {
  std::string caption = ReplaceAll(std::string(name).append(suffix), "&", "&&");
  if (name.starts_with("* ") || name.starts_with("| ")) name.remove_prefix(2);
  if (name.size() <= letter || static_cast<signed char>(name[letter]) < 0) return caption;
  return caption + "(&" + UpperCase(name.substr(letter, 1)) + ")";
}
