#include "srcgen/part_source.h"

#include <algorithm>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/encoding.h"
#include "base/html_source.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/description.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/outline_text.h"
#include "outline/setting_nodes.h"
#include "outline/title.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "srcgen/driver.h"
#include "srcgen/part_files.h"

namespace {

// Without the lines that each save writes anew: the date, who it was and how many nodes there are.
std::vector<std::string> LinesOf(std::string_view source) {
  static const Regex kStamp("[0-9]+/[0-9]+/[0-9]+ .* [0-9]+( [0-9]+%)?$|  number of nodes$");
  std::vector<std::string> lines;
  for (const std::string& line : Lines(source)) {
    if (const std::string_view said = TrimRight(line); !said.empty() && !kStamp.Matches(said)) lines.emplace_back(said);
  }
  return lines;
}

// Most of its lines are there.
bool IsMadeOf(const std::vector<std::string>& source, const std::vector<std::string>& rows) {
  const std::unordered_set<std::string> known(rows.begin(), rows.end());
  const auto same = std::ranges::count_if(source, [&](const std::string& line) { return known.contains(line); });
  return 2 * static_cast<size_t>(same) > source.size();
}

// Of a page of texts only the content is taken in. Its head tells where it was written, and so do the levels and
// numbers of its titles. The last argument: when the outline, or anything that it takes in, was changed last.
void Choose(SourceOfPart& part, const Document& whole, const std::string& source, const std::string& outline,
            bool isPage, int64_t changed) {
  static const Regex kPlace("</h[0-9]>|<h[0-9]>(<a [^>]*>)?([0-9]+\\.[0-9.]* )?");  // "<h2>1.3 "
  const auto linesOf = [&](const std::string& text) {
    return LinesOf(isPage ? kPlace.ReplaceAll(ContentOfPage(text), "") : text);
  };
  const std::vector<std::string> now = linesOf(part.rows);
  const std::vector<std::string> there = linesOf(TextOfFile(source, ReadFile(source).value_or("")));
  if (there == now) return !isPage && IsTrusted(whole) ? NoteWritten(whole, source) : void();
  // A checkout writes all its files within a short time, in any order.
  constexpr int64_t kOneMinute = 60'000'000'000;
  const bool isFromHere = WasChangedHere(source);
  const bool isNewest = TimeOfChange(source) > changed + (isFromHere ? 0 : kOneMinute);
  part.isByHand = isFromHere || isNewest || !IsMadeOf(there, now);
  if (isNewest) return;
  const std::string name(FileNameOf(source)), other(FileNameOf(outline));
  part.news = part.isByHand ? Say(name + " をそのまま取り込みました " + other + " の内容は違います",
                                  name + " is taken as it is, and " + other + " says something else")
                            : Say(name + " は取り込んでいません " + other + " の内容と違います",
                                  name + " is left out: " + other + " says something else");
}

}  // namespace

// The outline may do what the document may that takes it in.
bool ReadPart(const Document& whole, const std::string& outline, Inclusions& all,
              const std::function<void(Document&)>& use) {
  if (std::ranges::find(all.open, outline) != all.open.end()) return false;
  const auto bytes = ReadInto(whole, outline, all);
  if (!bytes) return false;
  Document own{{.fileName = outline, .origin = whole.origin, .takenIn = whole.takenIn}, whole.language};
  ParseTreeFile(own.tree, TextFromFile(*bytes));
  DetectDocumentLanguage(own);
  for (Node* node = own.tree.Root(); node; node = node->Next()) ParseNodeTitle(node);
  ReadDocumentRole(own);
  all.open.push_back(outline);
  use(own);
  all.open.pop_back();
  return true;
}

SourceOfPart ChooseSource(const Document& whole, const std::string& source, const std::string& outline, Inclusions& all,
                          const WriteRows& write) {
  SourceOfPart part;
  const int64_t changed = std::exchange(all.changed, 0);
  bool isPage = false;
  const bool isRead = ReadPart(whole, outline, all, [&](Document& own) {
    isPage = IsTextLanguage(own.language);
    part.rows = write(own);
  });
  if (isRead && !IsReplaceable(source)) Choose(part, whole, source, outline, isPage, all.changed);
  all.changed = std::max({changed, all.changed, TimeOfChange(source)});
  return part;
}

WritesPage& PageWriter() {
  static WritesPage writer;
  return writer;
}

std::optional<std::string> PageOfTexts(GenerationRun& run, const std::string& file) {
  const std::string outline = ChangeExtension(file, ".pat");
  if (!PageWriter() || !IsHtmlFileName(file) || !FileExists(outline)) return std::nullopt;
  bool isText = false;
  const bool isWritten = run.target == Target::File && !run.inclusions.isTrial;
  SourceOfPart page = ChooseSource(run.document, file, outline, run.inclusions, [&](Document& rows) {
    isText = IsTextLanguage(rows.language);
    return isText ? PageWriter()(rows, file, run.inclusions, isWritten) : std::string();
  });
  if (!isText) return std::nullopt;
  SayBesides(page.news);
  return page.isByHand ? std::nullopt : std::optional(std::move(page.rows));
}

SourceOfPart& ChooseOnce(const Document& whole, const std::string& source, const std::string& outline,
                         Inclusions& all) {
  if (all.chosen.try_emplace(source).second && !IsReplaceable(source)) {  // a part can take itself in
    const bool wasTrial = std::exchange(all.isTrial, true);
    bool isPage = false;  // of texts: see PageOfTexts
    SourceOfPart part = ChooseSource(whole, source, outline, all, [&](Document& rows) {
      isPage = IsTextLanguage(rows.language);
      return isPage ? std::string() : GenerateAside(rows, source, all);
    });
    all.isTrial = wasTrial;
    part.rows.clear();
    all.chosen[source] = isPage ? SourceOfPart{.isByHand = true} : std::move(part);
  }
  return all.chosen[source];
}
