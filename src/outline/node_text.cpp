#include "outline/node_text.h"

#include <algorithm>

#include "base/languages.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/source_scan.h"
#include "settings/option.h"

namespace {

constexpr size_t npos = std::string_view::npos;

struct HeadAndBody {
  std::string_view head, body;
  bool separated = false;
};

// Where a string literal ends that begins here; npos: the quote is only one.
size_t EndOfLiteral(std::string_view text, size_t start) {
  if (start > 0 && std::string_view(" (,=<[{+:?&|").find(text[start - 1]) == npos) return npos;
  for (size_t at = start + 1; at < text.size(); ++at) {
    if (text[at] == '\\')
      ++at;
    else if (text[at] == '"')
      return at;
    else if (text.substr(at).starts_with(kLineMark))
      return npos;
  }
  return npos;
}

size_t PosOutsideLiterals(std::string_view text, std::string_view mark) {
  const size_t first = text.find(mark);
  if (first == npos || text.substr(0, first).find('"') == npos) return first;
  for (size_t at = 0; at < text.size(); ++at) {
    if (text.substr(at).starts_with(mark)) return at;
    if (text[at] != '"') continue;
    if (const size_t end = EndOfLiteral(text, at); end != npos) at = end;
  }
  return npos;
}

}  // namespace

size_t PosOfBodyMark(std::string_view text) {
  const size_t mark = PosOutsideLiterals(text, "%% ");  // that of '%d%%' % n stands alone
  return mark == npos ? PosOutsideLiterals(text, "%%") : mark;
}

namespace {

HeadAndBody SplitText(std::string_view text) {
  const size_t at = PosOfBodyMark(text);
  if (at == npos) return {text, {}, false};
  if (text.substr(at).starts_with("%% ")) return {TrimRight(text.substr(0, at)), text.substr(at + 3), true};
  return {text.substr(0, at), text.substr(at + 2), true};
}

void DropFirstLine(std::string_view& text) { text = TrimLeft(SplitAt(text, kLineMark).after); }

bool DropEmptyLines(std::string_view& text) {
  const size_t before = text.size();
  while (text.starts_with("CRLF ")) text = TrimLeft(text.substr(5));
  return text.size() < before;
}

// The line of a longer body that says most: the first, but in a program the first that is no comment.
std::string LineForPreview(std::string_view body, bool program, bool withMarks) {
  std::string_view rest = TrimLeft(body);
  bool skipped = DropEmptyLines(rest);
  const std::string_view first = Trim(SplitAt(rest, kLineMark).before);
  if (program && StartsWithCommentMark(rest)) {
    while (StartsWithCommentMark(rest)) DropFirstLine(rest);
    DropEmptyLines(rest);
    if (Trim(rest).empty()) return std::string(first) + (withMarks ? " ..." : "");
    skipped = true;
  }
  const TextPair line = SplitAt(rest, kLineMark);
  std::string preview(Trim(line.before));
  if (!withMarks || preview.empty()) return preview;
  if (skipped) preview.insert(0, "... ");
  if (!Trim(line.after).empty()) preview += " ...";
  return preview;
}

}  // namespace

std::string HeadOfText(std::string_view text) { return std::string(SplitText(text).head); }
std::string BodyOfText(std::string_view text) { return std::string(SplitText(text).body); }

std::string JoinText(std::string_view head, std::string_view body) {
  std::string text(head);
  if (!body.empty()) text.append(kHeadBodySeparator).append(body);
  return text;
}

std::string GetNodeHeadText(const Node* node) { return node ? HeadOfText(node->text) : std::string(); }
std::string GetNodeBodyText(const Node* node) { return std::string(ViewNodeBody(node)); }
std::string_view ViewNodeBody(const Node* node) { return node ? SplitText(node->text).body : std::string_view(); }

// "case _" takes whatever no other case took.
static bool TakesAny(const Node* node) {
  const std::string& name = node->rec.name;
  return (name == "case" && IsPythonLanguage(GetTreeLanguage(node))) ||
         (name == "in" && IsRubyLanguage(GetTreeLanguage(node)));
}

std::string SourceHead(const Node* node) {
  std::string head = GetNodeHeadText(node);
  if (head == "_" && !TakesAny(node) && PosOfBodyMark(node->text) != std::string::npos) return GetNodeBodyText(node);
  if (head == "  _" && PosOfBodyMark(node->text) != std::string::npos) return "  " + GetNodeBodyText(node);
  return head;
}

std::string SourceBody(const Node* node) {
  std::string body = GetNodeBodyText(node);
  return body.empty() || Trim(GetNodeHeadText(node)) != "_" || TakesAny(node) ? body : std::string();
}

std::string SpacedSourceHead(const Node* node) {
  const std::string head = SourceHead(node);
  return head.empty() ? head : " " + std::string(TrimLeft(head));
}

std::string EncodeLineBreaks(std::string_view text) {
  if (!Contains(text, "\n")) return ReplaceAll(text, "\r", kLineMark);
  return ReplaceAll(ReplaceAll(text, "\r", ""), "\n", kLineMark);
}

std::string DecodeLineBreaks(std::string_view text) {
  if (text.find("CRLF") == npos) return std::string(TrimRight(text));
  return std::string(TrimRight(ReplaceAll(std::string(text) + " ", kLineMark, "\n")));
}

std::string DisplayedTitle(const Node* node) {
  std::string shown = node->title;
  if (const std::string head = GetNodeHeadText(node); !TrimRight(head).empty()) {
    shown.append(" // ").append(TrimRight(head));
  }
  if (const std::string preview = GetNodeTextPreview(node); !preview.empty()) {
    shown.append(kHeadBodySeparator).append(preview);
  }
  return shown;
}

std::string GetNodeTextPreview(const Node* node, bool withMarks) {
  const std::string_view body = ViewNodeBody(node);
  std::string preview = Contains(body, kLineMark)
                            ? LineForPreview(body, IsProgrammingLanguage(GetTreeLanguage(node)), withMarks)
                            : std::string(body);
  const size_t limit = option::DivideUpAndDown ? 100 : 50;
  if (preview.size() > limit + 4 && CutToWidth(preview, limit + 4).size() < preview.size()) {
    preview.resize(CutToWidth(preview, limit).size());
    preview += " .....";
  }
  return preview;
}

NodeLine SplitNodeLine(std::string_view line, std::string_view keptBody) {
  if (line.ends_with(" CRLF")) line.remove_suffix(5);
  while (line.ends_with(kLineMark)) line.remove_suffix(kLineMark.size());

  std::string_view title = line;
  std::string text;
  const size_t body = line.find(kHeadBodySeparator);
  if (const size_t comment = FindLineCommentPos(line); comment < body) {
    title = TrimRight(line.substr(0, comment));
    text = line.substr(comment).starts_with("//  ") ? "  " : "";
    text += TrimLeft(line.substr(comment + 2));
  } else if (body != npos) {
    title = TrimRight(line.substr(0, body));
    text = line.substr(body);
  }
  if (const size_t at = PosOfBodyMark(text); at != npos) {
    text = std::string(TrimRight(text.substr(0, at))).append(" ").append(text.substr(at));
  } else if (!keptBody.empty()) {
    text.append(kHeadBodySeparator).append(keptBody);
  }
  return {std::string(title), std::move(text)};
}

bool StartsWithCommentMark(std::string_view line) {
  return (!line.empty() && Contains("*#;'-", line.substr(0, 1))) || line.starts_with("/*") || line.starts_with("//");
}

std::string GetNodeTextLead(const Node* node) {
  const std::string_view text = node->text;
  const size_t end = std::min(text.find("  "), text.find("%% "));
  return std::string(end == text.npos ? text : TrimRight(text.substr(0, end)));
}

std::string GetNodeTextMiddle(const Node* node) {
  const std::string_view behind = std::string_view(node->text).substr(GetNodeTextLead(node).size());
  return std::string(SplitAt(TrimLeft(behind), "%%").before);
}
