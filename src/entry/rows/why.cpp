#include "entry/rows/why.h"

#include <utility>

#include "base/languages.h"
#include "base/text.h"
#include "srcgen/written_source.h"

static std::string* notes = nullptr;  // of who asks now

std::string TellWhy(const std::function<void()>& step) {
  std::string told;
  std::string* const before = std::exchange(notes, &told);
  step();
  notes = before;
  return told;
}

namespace why {

static std::string InOneLine(std::string_view text) { return ReplaceAll(Trim(text), "\n", "¶"); }

bool IsAsked() { return notes; }

void NoteLine(const SourceLine& line, int language) {
  if (!notes) return;
  notes->append(Languages[size_t(language)].name).append(" ").append(std::to_string(line.level)).append(": ");
  notes->append(InOneLine(line.text));
  for (const auto& [is, what] : {std::pair(line.opensBlock, "opens a block"), std::pair(line.endsBlock, "ends one"),
                                 std::pair(line.isElement, "is an element"), std::pair(line.isKept, "is kept")}) {
    if (is) notes->append("  <").append(what).append(">");
  }
  notes->append("\n");
}

void Note(std::string_view rule, std::string_view row, std::string_view verdict) {
  if (!notes) return;
  *notes += "  " + std::string(rule) + ": " + InOneLine(row) + " -- " + InOneLine(verdict) + "\n";
}

void NoteWritten(std::string_view rule, Node* row, std::string_view verdict) {
  if (!notes) return;
  std::string shown = row->title + (row->text.empty() ? "" : " // " + row->text);
  for (const Node* each = row->FirstChild(); each; each = each->NextSibling())
    shown += " | " + each->title + (each->text.empty() ? "" : " // " + each->text);
  Note(rule, shown, std::string(verdict) + " " + InOneLine(WrittenBy(row, row)));
}

}  // namespace why
