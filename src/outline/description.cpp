#include "outline/description.h"

#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "settings/busy.h"

namespace {

std::string_view TrimLeftWide(std::string_view text) {
  for (;;) {
    text = TrimLeft(text);
    if (!text.starts_with(kWideBlank)) return text;
    text.remove_prefix(kWideBlank.size());
  }
}

std::string InOneLine(std::string_view text) {
  std::string line;
  for (std::string_view rest = TrimLeftWide(text); !rest.empty();) {
    const size_t end = std::min({rest.find_first_of(" \t\n"), rest.find(kWideBlank), rest.size()});
    if (!line.empty()) line += ' ';
    line += rest.substr(0, end);
    rest = TrimLeftWide(rest.substr(end));
  }
  return line;
}

std::string_view LanguageLabel(int language, std::string_view fileName) {
  const bool extensionSaysIt =
      (language == kVBScript && HasExtension(fileName, ".asp")) ||
      (IsJavaScriptLanguage(language) && (HasExtension(fileName, ".js") || HasExtension(fileName, ".jsp")));
  return extensionSaysIt ? std::string_view() : Languages[language].titleLabel;
}

std::string InParentheses(const std::string& name) { return name.empty() ? "" : " (" + name + ")"; }

}  // namespace

Description GetDocumentDescription(const Tree& tree, bool paragraph) {
  const std::string body = DecodeLineBreaks(BodyOfText(tree.Root()->text));
  std::string_view text = body;
  if (text.starts_with("File:")) text = SplitAt(text, "\n\n").after;
  // A line that only decorates is no title, but stays in what is generated.
  for (const std::string_view separator : {"----------", "////////", "/*******", "########", "<center>"}) {
    if (text.starts_with(separator) && !Busy::With(Reason::Generating)) text = SplitAt(text, "\n").after;
  }
  text = TrimLeftWide(text);

  Description description;
  std::string& title = description.title;
  TextPair parts = SplitAt(text, "\n\n");
  if (paragraph && parts.found) {
    title = InOneLine(parts.before);
  } else {
    parts = SplitAt(text, "\n");
    title = paragraph ? Trim(parts.before) : parts.before;
  }
  description.rest = TrimBlankLines(parts.after);
  const size_t mark = title.rfind('!');
  if (title.starts_with("[[") && title.ends_with("]]") && mark != std::string::npos) title = title.substr(2, mark - 2);
  return description;
}

std::string GetTextDocStyleLabel(const Document& document) {
  return std::string(NameOf(document.pageStyle)) + InParentheses(document.settings.itemNumberStyle) +
         InParentheses(document.settings.colourScheme);
}

std::string MakeFileCommentTitle(const Document& document, std::string_view fileName) {
  const std::string_view name = FileNameOf(fileName);
  if (IsTextLanguage(document.language))
    return "File: " + ChangeExtension(name, ".txt") + GetTextDocStyleLabel(document);
  return std::string("File: ").append(name).append(LanguageLabel(document.language, name));
}

// Empty when it names no source.
static std::string FileLineOf(const Document& document) {
  const std::string body = BodyOfText(document.tree.Root()->text);
  std::string_view fileLine = SplitAt(body, kLineMark).before;
  // A note can stand above the header, which the dates behind its first line tell from others.
  const size_t dates = body.find(" CRLF Date            Author");
  if (dates != body.npos) fileLine = std::string_view(body).substr(0, dates);
  if (const size_t above = fileLine.rfind(kLineMark); above != fileLine.npos)
    fileLine.remove_prefix(above + kLineMark.size());
  // Who writes an outline by hand may leave out the dates.
  const std::string own = "File: " + BaseNameOf(document.fileName) + ".";
  const size_t below = body.find(std::string(kLineMark) + own);
  if (dates == body.npos && !fileLine.starts_with("File: ") && below != body.npos)
    fileLine = SplitAt(std::string_view(body).substr(below + kLineMark.size()), kLineMark).before;
  const bool namesOutline = HasExtension(TrimRight(SplitAt(fileLine, " (").before), ".pat");
  return std::string(fileLine.starts_with("File: ") && !namesOutline ? fileLine : "");
}

void DetectDocumentLanguage(Document& document) {
  const std::string fileLine = FileLineOf(document);
  if (fileLine.empty()) return;
  const TitleKind kind = KindFromTitle(fileLine);
  if (kind.language != kNone) document.language = kind.language;
  if (kind.pageStyle) document.pageStyle = *kind.pageStyle;
  if (!kind.itemNumberStyle.empty()) document.settings.itemNumberStyle = kind.itemNumberStyle;
  if (!kind.colourScheme.empty()) document.settings.colourScheme = kind.colourScheme;
  document.generatesSource = kind.generatesSource;
}

bool IsList(const Document& document) {
  const auto isOfProgram = [](const Node* row) { return !IsFuncNode(row) || row->awaits != Awaits::Nothing; };
  return IsProgrammingLanguage(document.language) && FileLineOf(document).empty() &&
         !FindBelow(document.tree.Root(), isOfProgram);
}
