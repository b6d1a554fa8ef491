#include "outline/label.h"

#include <algorithm>
#include <cctype>

#include "base/languages.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/source_scan.h"
#include "outline/text_scan.h"
#include "outline/title.h"
#include "platform/messages.h"

namespace {

constexpr std::string_view kCutMark = " .....";
constexpr std::string_view kMoreMark = " ...";

// The mark of what a preview leaves out. Empty: all of the body is there to edit.
std::string_view MarkOfHidden(std::string_view preview, std::string_view body) {
  const bool severalLines = Contains(body, kLineMark);
  for (std::string_view mark : {kCutMark, kMoreMark}) {
    if (preview.ends_with(mark) && (severalLines || preview.size() != body.size())) return mark;
  }
  return {};
}

// Wherever the user typed, and whether or not the mark is still there, it stands for what was not shown.
std::string WithMarkAtEnd(std::string_view edited, std::string_view mark) {
  std::string line(edited);
  if (mark.empty()) return line;
  if (const size_t at = line.rfind(mark); at != line.npos) line.erase(at, mark.size());
  return std::string(TrimRight(line)).append(mark);
}

std::string MergeBody(std::string_view typed, std::string_view preview, std::string_view body) {
  const bool severalLines = Contains(body, kLineMark);
  if (TrimLeft(typed) == TrimLeft(preview)) return std::string(body);
  const std::string_view mark = MarkOfHidden(preview, body);
  const std::string marked = WithMarkAtEnd(typed, mark);
  std::string_view edited = marked;
  if (!severalLines && mark.empty()) return marked;  // all of it was there to edit

  const std::string_view shown = preview.substr(0, preview.size() - mark.size());
  const size_t start = body.find(shown);
  if (start == body.npos) return std::string(body);
  if (edited.ends_with(kCutMark)) {
    edited.remove_suffix(kCutMark.size());
    return std::string(body.substr(0, start)).append(edited).append(body.substr(start + shown.size()));
  }
  if (!severalLines) return std::string(Contains(edited, kCutMark) ? body : edited);
  if (edited.ends_with(kMoreMark)) {
    edited.remove_suffix(kMoreMark.size());
    return std::string(body.substr(0, start))
        .append(edited)
        .append(body.substr(std::min(body.find(kLineMark, start), body.size())));
  }
  return std::string(edited);
}

// "=====" above the lines that it belongs to.
bool IsRuler(std::string_view line) {
  return std::ranges::all_of(line, [](unsigned char c) { return c < 0x80 && !std::isalnum(c); });
}

// What stands behind "%%": a line that was shown with the blanks that it begins with keeps them.
std::string_view BodyBehindMark(std::string_view behind, std::string_view preview) {
  const std::string_view typed = TrimLeft(behind);
  const bool isIndented = TrimLeft(preview).size() < preview.size();
  return isIndented && !typed.empty() && behind.starts_with(' ') ? behind.substr(1) : typed;
}

// What stays of a body when all that was shown of it is deleted. Where that was not how it begins, or no more than a
// comment or a ruler above the rest, all of it stays.
std::string HiddenBody(std::string_view preview, std::string_view body) {
  const TextPair lines = SplitAt(body, kLineMark);
  const bool beginsElse = preview.starts_with("... ") || !body.starts_with(preview.substr(0, 1));
  if (lines.found && (beginsElse || StartsWithCommentMark(body) || IsRuler(lines.before))) return std::string(body);
  if (MarkOfHidden(preview, body).empty()) return {};
  const std::string merged = MergeBody("", preview, body);
  std::string_view rest = TrimLeft(merged);
  while (rest.starts_with("CRLF ")) rest = TrimLeft(rest.substr(5));
  return std::string(rest);
}

std::string_view CommentOf(std::string_view line) {
  const size_t at = FindLineCommentPos(line);
  return at == std::string_view::npos ? std::string_view() : line.substr(at);
}

// " //  " before a comment that is one, " // " before arguments.
std::string TrimmedComment(std::string_view comment) {
  if (comment.empty()) return {};
  comment.remove_prefix(2);
  return std::string(comment.starts_with("  ") ? " //  " : " // ").append(Trim(comment));
}

// In a text all is words, but not in a row that steers the program: "_part () own.css".
bool HoldsWordsAlone(std::string_view title, int language) {
  return IsTextLanguage(language) && !title.starts_with('_');
}

// The signs behind a kind, each with its blanks: "a () * b", but not "a () *b".
size_t SizeOfSigns(std::string_view behind) {
  size_t size = 0;
  while (size + 1 < behind.size() && behind[size] == ' ' && Contains("&^%|<?*`#$/~!=", behind.substr(size + 1, 1)) &&
         (size + 2 == behind.size() || behind[size + 2] == ' '))
    size += 2;
  return size;
}

// The first place that no quotes or brackets enclose: the last " ()" in "it('waits', () => 1).timeout ()". Those that
// nothing closes enclose nothing.
size_t FindOutside(std::string_view part, std::string_view text, int language) {
  size_t at = text.find(part);
  TopLevelScan scan(text, language, TopLevelScan::kStatements);
  while (at != text.npos && scan.Next()) {
    if (scan.At() > at) at = text.find(part, scan.At());
    if (scan.At() == at) break;
  }
  return at;
}

struct FoundKind {
  std::string_view suffix;
  size_t at = std::string_view::npos;
  explicit operator bool() const { return !suffix.empty(); }
};
FoundKind FindKind(std::string_view text, int language) {
  if (HoldsWordsAlone(text, language)) {  // "Meeting (in) the garden"
    const ParsedTitle title = ParseTitle(text);
    if (title.hadKind) return {NodeKindSuffixes[title.rec.kind], title.rec.name.size()};
    const std::string_view suffix = NodeKindSuffixes[nkFunc];
    const size_t at = text.find(suffix);
    const bool hasSigns = at != text.npos && SizeOfSigns(text.substr(at + suffix.size())) > 0;  // "d () * do this"
    return hasSigns ? FoundKind{suffix, at} : FoundKind{};
  }
  for (const std::string_view suffix : NodeKindSuffixes) {
    const size_t at = FindOutside(suffix, text, language);
    if (at != text.npos && !text.substr(0, at).ends_with("// ")) return {suffix, at};
  }
  return {};
}

// What was typed in front of a preview, whose own marks are no words.
std::string_view WordsBeforePreview(std::string_view edited, std::string_view preview) {
  if (edited.starts_with("... ")) return {};
  if (edited.ends_with(preview)) return TrimRight(edited.substr(0, edited.size() - preview.size()));
  return edited.ends_with(kMoreMark) ? TrimRight(edited.substr(0, edited.find(" ... "))) : edited;
}

// The mark of further lines without that of the text: those lines were not there to edit.
bool HidesLines(std::string_view line, const Node* before) {
  return line.ends_with(kMoreMark) && Contains(GetNodeBodyText(before), kLineMark);
}

}  // namespace

std::string WithTextMark(std::string_view line) {
  if (!JapaneseUI()) return std::string(line);
  static const Regex relation("関係( )*% "), other(" //( )*その他( )*% ");
  return other.ReplaceAll(relation.ReplaceAll(line, "関係 %% "), " // その他 %% ");
}

EditedLabel MergeEditedLabel(std::string_view label, std::string_view preview, std::string_view body) {
  if (label == "%%") return {std::string(label), {}};

  const std::string shown = std::string(kHeadBodySeparator).append(preview);
  const bool unchanged = !preview.empty() && label.ends_with(shown);
  const size_t mark = PosOfBodyMark(label);
  const bool hasBody = mark != label.npos;
  std::string_view title = hasBody ? TrimRight(label.substr(0, mark)) : label;
  const std::string_view edited = hasBody ? BodyBehindMark(label.substr(mark + 2), preview) : "";
  const bool beginsElsewhere = preview.starts_with("... ") && Contains(body, kLineMark);
  std::string newBody;
  if (unchanged) {
    title = label.substr(0, label.size() - shown.size());
    newBody = body;
  } else if (beginsElsewhere) {  // its first lines were not there to edit: new words stand above them
    const std::string_view words = WordsBeforePreview(edited, preview);
    newBody = words.empty() ? std::string(body) : std::string(words).append(kLineMark).append(body);
  } else if (!edited.empty()) {
    newBody = MergeBody(edited, preview, body);
  } else if (preview.empty()) {
    newBody = body;  // blank lines, of which nothing was shown
  } else {
    newBody = HiddenBody(preview, body);
  }

  std::string text;
  if (const size_t comment = FindLineCommentPos(title); comment != std::string_view::npos) {
    const std::string_view head = title.substr(comment + 2);
    text = head.starts_with("  ") ? "  " + std::string(TrimLeft(head)) : std::string(Trim(head));
    title = TrimRight(title.substr(0, comment));
  }
  if (!newBody.empty()) text.append(kHeadBodySeparator).append(newBody);
  return {std::string(TrimRight(title)), std::move(text)};
}

EditedLabel MergeEditedLabel(std::string_view label, const Node* node) {
  return MergeEditedLabel(label, GetNodeTextPreview(node), GetNodeBodyText(node));
}

std::string TitleParts::Name() const { return hasKind ? ParseTitle(title).rec.name : title; }

TitleParts SplitTypedTitle(std::string_view title, int language) {
  const FoundKind kind = FindKind(title, language);
  if (!kind) return {std::string(TrimRight(title)), {}, false};
  const std::string_view behind = title.substr(kind.at + kind.suffix.size());
  const size_t signs = SizeOfSigns(behind);
  return {std::string(TrimRight(title.substr(0, kind.at))).append(kind.suffix).append(behind.substr(0, signs)),
          std::string(Trim(behind.substr(signs))), true};
}

size_t LengthOfTypedName(std::string_view line, const Node* before) {
  const std::string name = before->rec.name;
  const size_t length = LengthOfName(line);
  const bool endsWithMark = line.substr(0, length).ends_with(" //") && !name.ends_with(" //");  // "fill // ()"
  if (length > 0 && !endsWithMark) return length;
  if (name.empty() || !line.starts_with(name)) return 0;
  const std::string_view behind = line.substr(name.size()), rest = TrimLeft(behind);
  const bool isText = behind.starts_with(' ') && (rest.starts_with("//") || rest.starts_with("%%"));
  return rest.empty() || isText ? name.size() : 0;
}

static EditedLabel ParseLabel(std::string_view typed, const Node* before, bool keepsName = false) {
  const std::string line = WithTextMark(typed);
  const size_t body = std::min(PosOfBodyMark(line), line.size());
  const std::string_view rest = std::string_view(line).substr(body);
  const std::string_view comment = CommentOf(std::string_view(line).substr(0, body));
  const std::string_view title = std::string_view(line).substr(0, body - comment.size());

  const int language = GetTreeLanguage(before);
  if (const TitleParts parts = SplitTypedTitle(title, language); parts.hasKind) {
    if (comment.empty() && rest.empty() && HidesLines(" " + parts.words, before)) return {parts.title, before->text};
    std::string full = parts.title + (parts.words.empty() ? "" : " // " + parts.words);
    if (!comment.empty() || !rest.empty()) full.append(" ").append(comment).append(rest);
    return MergeEditedLabel(full, before);
  }
  if (const FoundKind kind = FindKind(comment, language)) {
    return MergeEditedLabel(std::string(TrimRight(title))
                                .append(kind.suffix)
                                .append(TrimmedComment(comment.substr(0, kind.at)))
                                .append(comment.substr(kind.at + kind.suffix.size()))
                                .append(rest),
                            before);
  }
  std::string name(TrimRight(title));
  if (comment.empty() && rest.empty()) {
    if (name == "()") name.clear();
    const bool hidesLines = HidesLines(name, before);
    if (hidesLines) name.resize(name.size() - kMoreMark.size());
    if (hidesLines && !SaysFirstLine(name, before)) return {TitleTypedOver(before->rec, name, keepsName), before->text};
    const std::string hidden = HiddenBody(GetNodeTextPreview(before), GetNodeBodyText(before));
    return {TitleTypedOver(before->rec, name, keepsName),
            hidden.empty() ? "" : std::string(kHeadBodySeparator) + hidden};
  }
  if (name == "()") name = "_text";
  return MergeEditedLabel(TitleTypedOver(before->rec, name, keepsName)
                              .append(TrimmedComment(comment))
                              .append(rest.empty() ? "" : " ")
                              .append(rest),
                          before);
}

static bool IsCellName(std::string_view word) { return EqualsNoCase(word, "td") || EqualsNoCase(word, "th"); }

bool IsTextOfCell(std::string_view typed, const Node* parent) {
  if (!parent || !EqualsNoCase(parent->rec.name, "tr")) return false;
  const int language = GetTreeLanguage(parent);
  return !Trim(typed).empty() && HoldsWordsAlone(typed, language) && !IsCellName(typed.substr(0, typed.find(' '))) &&
         PosOfBodyMark(typed) == typed.npos && !SplitTypedTitle(typed, language).hasKind;
}

std::string WithKindAtEnd(std::string_view typed, const Node* before) {
  const std::string &name = before->rec.name, kind(NodeKindSuffixes[before->rec.kind]);
  if ((name.empty() || IsCellName(name)) && IsTextOfCell(typed, before->Parent())) {
    const std::string head = HeadOfText(before->text);
    const std::string title = name.empty() ? "td ()" : before->title;
    return (title + (head.empty() ? "" : " // " + head)).append(kHeadBodySeparator).append(typed);
  }
  if (!typed.starts_with(name + kind) || ParseTitle(typed).hadKind) return std::string(typed);
  const std::string_view behind = typed.substr(name.size() + kind.size());
  const size_t end = std::min({FindLineCommentPos(behind), PosOfBodyMark(behind), behind.size()});
  const std::string_view signs = std::string_view(before->title).substr(name.size() + kind.size());
  std::string_view words = TrimRight(behind.substr(0, end));
  if (words.ends_with(signs)) words.remove_suffix(signs.size());
  if (words.empty() || SizeOfSigns(words) > 0) return std::string(typed);
  if (!HoldsWordsAlone(name, GetTreeLanguage(before)) && !IsPartOfName(words[0])) return std::string(typed);
  return (name + std::string(words) + kind)
      .append(signs)
      .append(end < behind.size() ? " " : "")
      .append(behind.substr(end));
}

EditedLabel ParseEditedTitle(std::string_view line, const Node* before) {
  const std::string typed = WithKindAtEnd(line, before);
  const size_t name = LengthOfTypedName(typed, before);
  if (name == 0) return ParseLabel(typed, before);
  const EditedLabel label = ParseLabel("x" + typed.substr(name), before, typed.substr(0, name) == before->rec.name);
  return {typed.substr(0, name) + label.title.substr(1), label.text};
}

std::string GetNodeBodyFirstLine(const Node* node) {
  return std::string(SplitAt(GetNodeBodyText(node), kLineMark).before);
}

bool SaysFirstLine(std::string_view typed, const Node* before) {
  const std::string line = GetNodeBodyFirstLine(before);
  if (!HoldsWordsAlone(typed, GetTreeLanguage(before))) return false;
  const auto words = [](std::string_view text) { return text.substr(0, text.find_last_not_of(" .,;:!?") + 1); };
  return typed == line || (IsTextBlockNode(before) && !words(line).empty() && words(typed) == words(line));
}
