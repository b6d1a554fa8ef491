#include "outline/file_lines.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/line_marks.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "outline/title.h"

// Some can have rows in the outline's own notation, too: "size (out) // 5", elements. Their names tell, whatever the
// user made of one line.
struct DataFile {
  std::string_view extension, signs;  // with which its lines begin
};
constexpr DataFile kDataFiles[] = {{".json", "{[/]}"}, {".xml", "<"}};

static bool BeginsFile(const DataFile& file, std::string_view text) {
  const std::string_view line = TrimLeft(text), behind = TrimLeft(line.substr(std::min<size_t>(line.size(), 1)));
  const bool isOfScript =
      line.starts_with('{') && !behind.empty() && !Contains("\"}/", behind.substr(0, 1));  // "{a: 1}"
  return !line.empty() && Contains(file.signs, line.substr(0, 1)) && !isOfScript;
}

static bool IsNamed(const Node* row) { return !row->rec.name.empty() && !row->rec.name.starts_with('_'); }

static bool HoldsLinesOf(const DataFile& file, const Node* part, std::string_view next) {
  const auto isLine = [&](const Node* row) {
    const bool isFirst = row == part->FirstChild() && !IsTextNode(row);  // which no title may be able to say
    return (IsNamed(row) || isFirst) && BeginsFile(file, FileLineOf(row).value_or(""));
  };
  const Node* const first = FindChild(part, IsNamed);
  if (FindChild(part, isLine)) return !first || FileLineOf(first);
  return !first && (BeginsFile(file, next) || (file.extension == ".json" && FindChild(part, IsTextNode)));
}

bool IsInNoLanguage(const Node* part, std::string_view next) {
  const std::string file = GetNodeHeadText(part);
  const std::string_view extension = IsExtensionAlone(file) ? std::string_view(file) : ExtensionOf(file);
  const auto* const data =
      std::ranges::find_if(kDataFiles, [&](const DataFile& each) { return EqualsNoCase(each.extension, extension); });
  if (data != std::end(kDataFiles)) {
    const bool isSpoken = data->extension == Languages[kXML].extension && IsXmlLanguage(DocumentOf(part).language);
    return !isSpoken && HoldsLinesOf(*data, part, next);
  }
  if (LacksExtension(file) || HasExtension(file, ".pat") || IsHtmlFileName(file)) return false;
  const int language = extension.empty() ? int{kNone} : GetLanguageOfExt(LowerCase(extension), kNone);
  if (language == kNone) return true;
  // "half.pas" among C: what describes a program there, "Half () // Double", was never written.
  const Node* const first = FindChild(part, IsNamed);
  return StaysOutline(language) && !StaysOutline(DocumentOf(part).language) && (!first || FileLineOf(first));
}

bool HoldsFileLines(const Node* parent, std::string_view next) {
  const Node* const part = FindPart(parent, true).part;
  return part && IsPartNode(part) && !IsTextLanguage(DocumentOf(part).language) && IsInNoLanguage(part, next);
}

std::optional<std::string> FileLineOf(const Node* row) {
  if (row->HasChildren() || !IsFuncNode(row) || row->rec.signs) return std::nullopt;
  const bool isBare = GetNodeHeadText(row).empty() && GetNodeBodyText(row).empty();  // "%% " is left of a deleted text
  if (isBare && row->rec.name == "_") return "";
  if (HoldsSourceLines(row) || IsTextNode(row) || IsPartNode(row)) {  // a part without a name was pasted as one
    if (!GetNodeHeadText(row).empty()) return std::nullopt;
    return ReplaceAll(GetNodeBodyText(row), kLineMark, "\n");
  }
  const bool isLine = isBare && !row->rec.name.empty() && !row->rec.name.starts_with('_');
  return isLine ? std::optional(row->rec.name) : std::nullopt;
}

// A line is the name of its row wherever that is read back as it was.
NodeLine RowOfFileLine(std::string_view line) {
  constexpr size_t kLongest = 250;
  if (line.empty()) return {"_ ()", {}};
  const std::string title = std::string(line).append(NodeKindSuffixes[nkFunc]);
  const NodeLine stored = SplitOutlineLine(title);
  const ParsedTitle parsed = ParseTitle(title);
  const bool isName = parsed.rec.name == line && parsed.title == title && stored.title == title && stored.text.empty();
  if (isName && !line.starts_with('_') && TrimRight(line).size() == line.size() && TextWidth(line) <= kLongest)
    return {title, {}};
  return {std::string(kVerbatimTitle), std::string(kHeadBodySeparator).append(line)};
}

std::vector<Node*> CreateFileLines(Place place, Node* anchor, std::string_view lines) {
  if (lines.ends_with('\n')) lines.remove_suffix(1);
  std::vector<Node*> rows;
  for (const std::string& line : Split(lines, "\n")) {
    const NodeLine row = RowOfFileLine(KeepLineMarkWords(line));
    rows.push_back(rows.empty() ? CreateNode(place, anchor, row.title, row.text)
                                : CreateNode(Place::After, rows.back(), row.title, row.text));
  }
  return rows;
}
