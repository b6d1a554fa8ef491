#include "document/revision_header.h"

#include <algorithm>
#include <vector>

#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/description.h"
#include "outline/file_names.h"
#include "outline/navigation.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/setting_nodes.h"
#include "platform/clock.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/command.h"
#include "settings/option.h"

namespace {

constexpr std::string_view kHeading = "Date            Author        number of nodes";
constexpr size_t kSameEntry = 30;  // the date and the author

// "File: demo.c (C++)" gives "demo": neither the label nor the extension makes another name.
std::string_view NameInFileLine(std::string_view line) {
  line = Trim(SplitAt(line, "File:").after);
  while (line.ends_with(')')) {
    const size_t open = line.rfind(" (");
    if (open == std::string_view::npos) break;
    line = TrimRight(line.substr(0, open));
  }
  return WithoutExtension(line);
}

// What the user wrote behind the number of nodes, and behind the share that is done.
std::string RemarkIn(std::string_view entry) {
  static const Regex counts("^[0-9]+( [0-9]+%)?");
  const std::string_view rest = entry.substr(CutToWidth(entry, kSameEntry).size());
  const RegexMatch match = counts.Find(rest);
  return match ? std::string(TrimRight(rest.substr(match.End()))) : std::string();
}

std::string SourceNameOf(const Document& document) {
  return ChangeExtension(document.fileName, GetSrcExtension(document));
}

// "File: demo.c (C++)", but "File: see below" is a note.
bool NamesFile(std::string_view line) {
  static const Regex fileLine(R"(^File: .*\.[A-Za-z0-9]+( \([^()]*\))*$)");
  return fileLine.Matches(line);
}

// The body with its header in front and complete. A note can have been typed before it, and who writes an outline by
// hand may give it no more than the file line, in front or with the document's own name.
std::string WithHeaderInFront(const Document& document, std::string_view body) {
  static const Regex oldEntry("^[0-9]+/[0-9]+/[0-9]+ ");
  const std::vector<std::string> lines = Split(body, kLineMark);
  const auto isBlank = [](const std::string& line) { return Trim(line).empty(); };
  const auto isHeading = [](const std::string& line) { return line.ends_with("number of nodes"); };
  const auto isFileLine = [](const std::string& line) { return line.starts_with("File:"); };

  auto heading = std::find_if(lines.begin() + 1, lines.end(), isHeading);
  while (heading != lines.end() && !isFileLine(heading[-1]))
    heading = std::find_if(heading + 1, lines.end(), isHeading);
  const bool isComplete = heading != lines.end();
  if (isComplete && heading == lines.begin() + 1) return std::string(body);
  auto file = isComplete ? heading - 1 : std::ranges::find_if_not(lines, isBlank);
  if (!isComplete && (file == lines.end() || !NamesFile(*file))) {
    const std::string own = MakeFileCommentTitle(document, SourceNameOf(document));
    const auto isOwn = [&](const std::string& line) {
      return NamesFile(line) && NameInFileLine(line) == NameInFileLine(own);
    };
    file = std::ranges::find_if(lines, isOwn);
  }
  if (file == lines.end()) return std::string(body);

  auto behind = file + 1;
  std::vector<std::string> all = {*file, std::string(kHeading), GetRevisionEntry(document)};
  if (isComplete) {
    behind = std::find_if_not(heading + 1, lines.end(), [](const auto& line) { return oldEntry.Matches(line); });
    all.assign(file, behind);
  }
  const auto addText = [&](auto from, auto to) {
    from = std::find_if_not(from, to, isBlank);
    while (to != from && isBlank(to[-1])) --to;
    if (from == to) return;
    all.emplace_back();
    all.insert(all.end(), from, to);
  };
  addText(lines.begin(), file);
  addText(behind, lines.end());
  return Join(all, kLineMark);
}

std::string TitleBlock(const std::string& name) {
  if (!option::OutHTMLForFileHeader) return {};
  return Join({"", "", "<center>", name, "</center>", "<hr>", "<ul>", "</ul>"}, kLineMark);
}

// The header tells of the saved document: it changes with each save, and is no change that asks for one.
void SetHeader(Document& document, std::string_view text) {
  const KeptElsewhere kept;
  const bool modified = document.Modified();
  SetNodeText(document.tree.Root(), text);
  document.SetModified(modified);
}

void PutHeaderBefore(Document& document, std::string_view body) {
  Node* root = document.tree.Root();
  ReadSetting(document.tree, "_author");
  std::string text = HeadOfText(root->text) + GetFileInfoHeader(document);
  if (!Trim(body).empty()) text.append(kLineMark).append(kLineMark).append(body);
  SetHeader(document, text);
}

}  // namespace

std::optional<std::string> StampHeader(std::string_view body, const HeaderStamp& stamp) {
  const TextPair file = SplitAt(body, kLineMark);
  const TextPair heading = SplitAt(file.after, kLineMark);
  if (!body.starts_with("File:") || !heading.found || !heading.before.ends_with("number of nodes")) return std::nullopt;

  const std::string_view oldEntry = heading.after.substr(0, heading.after.find(kLineMark));
  std::string_view rest = heading.after.substr(oldEntry.size());
  if (!stamp.unnamedTitleBlock.empty() && rest == stamp.unnamedTitleBlock) rest = stamp.titleBlock;

  const std::string fileLine = stamp.fileLine.empty() ? std::string(file.before) : stamp.fileLine;
  if (!stamp.fileLine.empty() && !stamp.modified && fileLine == file.before) return std::string(body);

  const std::string_view oldName = NameInFileLine(file.before), newName = NameInFileLine(fileLine);
  const bool renamed = oldName != newName && !oldName.empty();
  const bool newDay = stamp.modified && CutToWidth(oldEntry, kSameEntry) != CutToWidth(stamp.entry, kSameEntry);

  const bool isSameEntry = CutToWidth(oldEntry, kSameEntry) == CutToWidth(stamp.entry, kSameEntry);
  std::vector<std::string> lines = {fileLine, std::string(heading.before),
                                    stamp.entry + (isSameEntry ? RemarkIn(oldEntry) : "")};
  // The entry of the unnamed document gives way to the first one under a name.
  if ((newDay || (renamed && stamp.countsRenames)) && !(renamed && oldName == WithoutExtension(kNewFileName))) {
    if (renamed) {
      lines.push_back(stamp.entry + " (" + std::string(oldName) + "->" + std::string(newName) + ")");
    }
    lines.emplace_back(oldEntry);
  }
  return Join(lines, kLineMark).append(rest);
}

std::string GetRevisionEntry(const Document& document) {
  const std::string& author = document.settings.author;
  std::string entry = PadToWidth(FormatDate(Now(), "yyyy/m/d"), 16);
  entry += TextWidth(author) > 13 ? author + " " : PadToWidth(author, 14);
  entry += std::to_string(document.tree.Count() - 1);
  if (IsTextLanguage(document.language)) {
    if (const auto checked = GetCheckedPercentage(document.tree.Root())) entry += " " + std::to_string(*checked) + "%";
  }
  return entry;
}

std::string GetFileInfoHeader(const Document& document) {
  return std::string(kHeadBodySeparator) +
         Join({MakeFileCommentTitle(document, SourceNameOf(document)), std::string(kHeading),
               GetRevisionEntry(document)},
              kLineMark) +
         TitleBlock(GetDocumentBaseName(document));
}

void StampRootFileHeader(Document& document, std::string_view sourceName) {
  ReadSetting(document.tree, "_author");
  Node* root = document.tree.Root();
  const std::string body = BodyOfText(root->text);
  const std::optional<std::string> stamped =
      StampHeader(WithHeaderInFront(document, body),
                  {
                      .fileLine = sourceName.empty() ? "" : MakeFileCommentTitle(document, sourceName),
                      .entry = GetRevisionEntry(document),
                      .modified = document.Modified(),
                      .countsRenames = !IsJavaLanguage(document.language) && Contains(body, kHeading),
                      .unnamedTitleBlock = TitleBlock(Say("新規ﾌｧｲﾙ", "NewFile")),
                      .titleBlock = TitleBlock(GetDocumentBaseName(document)),
                  });
  if (!stamped) return PutHeaderBefore(document, body);
  if (stamped == body) return;
  SetHeader(document, HeadOfText(root->text) + std::string(kHeadBodySeparator) + *stamped);
}

void AddFileHeader(Document& document) {
  if (!Trim(BodyOfText(document.tree.Root()->text)).empty()) return;
  PutHeaderBefore(document, "");
  document.SetModified();
}

bool HoldsHeaderAlone(const Document& document) {
  const std::string& text = document.tree.Root()->text;
  if (document.tree.Count() > 1 || !Trim(HeadOfText(text)).empty()) return false;
  const std::vector<std::string> lines = Split(Trim(BodyOfText(text)), kLineMark);
  if (lines.size() == 1) return lines[0].empty() || NamesFile(lines[0]);
  return lines.size() == 3 && lines[0].starts_with("File:") && lines[1] == kHeading && RemarkIn(lines[2]).empty();
}

size_t HeaderLength(std::string_view body) {
  static const Regex entry("^[0-9]+/[0-9]+/[0-9]+ ");
  size_t at = 0, number = 0;
  for (const std::string& line : Split(body, kLineMark)) {
    const bool isOfHeader = number == 0 ? line.starts_with("File:") : number == 1 ? line == kHeading : entry.Matches(line);
    if (!isOfHeader) break;
    at += line.size() + kLineMark.size();
    ++number;
  }
  return number < 2 ? 0 : std::min(at, body.size());
}

std::string NotesWithoutHeader(const std::string& rootText) {
  static const Regex counted("^[0-9]+/[0-9]+/[0-9]+ .* [0-9]+( [0-9]+%)?$");  // with no remark behind it
  std::vector<std::string> lines = Split(BodyOfText(rootText), kLineMark);
  if (lines.size() > 2 && NamesFile(lines[0]) && lines[1] == kHeading) {
    const auto isWritten = [](const std::string& line) { return Trim(line).empty() || counted.Matches(line); };
    lines.erase(lines.begin(), std::find_if_not(lines.begin() + 2, lines.end(), isWritten));
  }
  return std::string(Trim(HeadOfText(rootText))) + std::string(kHeadBodySeparator) + Join(lines, kLineMark);
}

static const CommandEntry genFileComment{"GenFileComment", [](Command&) {
                                           Document& document = FocusedDocument();
                                           const std::string body = BodyOfText(document.tree.Root()->text);
                                           if (StampHeader(WithHeaderInFront(document, body), {})) return;
                                           PutHeaderBefore(document, body);
                                           document.SetModified();
                                         }};
