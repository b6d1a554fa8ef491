#include "outline/file_comment_title.h"

#include "base/paths.h"
#include "base/text.h"
#include "outline/node_language.h"
#include "outline/node_text.h"

namespace {

std::string_view LanguageLabel(int language, std::string_view fileName) {
  const bool extensionSaysIt =
      (language == kVBScript && HasExtension(fileName, ".asp")) ||
      (IsJavaScriptLanguage(language) && (HasExtension(fileName, ".js") || HasExtension(fileName, ".jsp")));
  return extensionSaysIt ? std::string_view() : Languages[language].titleLabel;
}

std::string InParentheses(const std::string& name) { return name.empty() ? "" : " (" + name + ")"; }

}  // namespace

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

void DetectDocumentLanguage(Document& document) {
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
  if (!fileLine.starts_with("File: ") || namesOutline) return;
  const TitleKind kind = KindFromTitle(fileLine);
  if (kind.language != kNone) document.language = kind.language;
  if (kind.pageStyle) document.pageStyle = *kind.pageStyle;
  if (!kind.itemNumberStyle.empty()) document.settings.itemNumberStyle = kind.itemNumberStyle;
  if (!kind.colourScheme.empty()) document.settings.colourScheme = kind.colourScheme;
  document.generatesSource = kind.generatesSource;
}
