#include "outline/label.h"

#include "base/text.h"
#include "outline/node_text.h"
#include "outline/source_scan.h"

namespace {

constexpr std::string_view kCutMark = " .....";
constexpr std::string_view kMoreMark = " ...";

std::string MergeBody(std::string_view edited, std::string_view preview, std::string_view body) {
  const bool severalLines = Contains(body, kLineMark);
  if (edited == TrimLeft(preview)) return std::string(body);

  std::string_view shown = preview;
  for (std::string_view mark : {kCutMark, kMoreMark}) {
    if (shown.size() < preview.size() || !shown.ends_with(mark)) continue;
    if (severalLines || preview.size() != body.size()) shown.remove_suffix(mark.size());
  }
  if (!severalLines && shown.size() == preview.size()) return std::string(edited);  // all of it was there to edit

  const size_t start = std::min(body.find(shown), body.size());
  if (edited.ends_with(kCutMark)) {
    edited.remove_suffix(kCutMark.size());
    return std::string(body.substr(0, start)).append(edited).append(body.substr(start + shown.size()));
  }
  if (!severalLines) return std::string(Contains(edited, kCutMark) ? body : edited);
  if (edited.ends_with(kMoreMark)) {
    edited.remove_suffix(kMoreMark.size());
    return std::string(body.substr(0, start)).append(edited).append(body.substr(body.find(kLineMark, start)));
  }
  return std::string(edited);
}

}  // namespace

EditedLabel MergeEditedLabel(std::string_view label, std::string_view preview, std::string_view body) {
  if (label == "%%") return {std::string(label), {}};

  const std::string shown = std::string(kHeadBodySeparator).append(preview);
  const bool unchanged = !preview.empty() && label.ends_with(shown);
  const TextPair parts = SplitAt(label, "%%");
  std::string_view title = parts.found ? TrimRight(parts.before) : label;
  std::string newBody;
  if (unchanged) {
    title = label.substr(0, label.size() - shown.size());
    newBody = body;
  } else if (preview.starts_with("... ") && Contains(body, kLineMark)) {
    newBody = body;  // its first lines were not there to edit
  } else if (const std::string_view edited = TrimLeft(parts.after); !edited.empty()) {
    newBody = MergeBody(edited, preview, body);
  } else if (preview.empty()) {
    newBody = body;  // blank lines, of which nothing was shown
  }

  std::string text;
  if (const size_t comment = FindLineCommentPos(title); comment != std::string_view::npos) {
    const std::string_view head = title.substr(comment + 2);
    text = head.starts_with("  ") ? "  " + std::string(TrimLeft(head)) : std::string(Trim(head));
    title = TrimRight(title.substr(0, comment));
  }
  if (!newBody.empty()) text.append(kHeadBodySeparator).append(newBody);
  return {std::string(title), std::move(text)};
}

EditedLabel MergeEditedLabel(std::string_view label, const Node* node) {
  return MergeEditedLabel(label, GetNodeTextPreview(node), GetNodeBodyText(node));
}

std::string GetNodeBodyFirstLine(const Node* node) {
  return std::string(SplitAt(GetNodeBodyText(node), kLineMark).before);
}
