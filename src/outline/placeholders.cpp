#include "outline/placeholders.h"

#include <cstdlib>
#include <functional>

#include "base/command_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/panes.h"
#include "outline/setting_nodes.h"
#include "outline/trust.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "settings/lists.h"
#include "settings/panels.h"

namespace {

std::string Environment(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

std::string PageOf(int pane) {
  const std::string url = GetBrowserUrl(WebPages[pane].get());
  return url == "about:blank" ? "|" : url;
}

// The Julian day numbers of the last days.
std::string LastDays(int days) {
  constexpr long kJulianDayOf1970 = 2440588;
  const long today = DayNumber(Now()) + kJulianDayOf1970;
  return std::to_string(today - days) + "-" + std::to_string(today);
}

std::string SourceFile(const Document& document) {
  return ChangeExtension(document.fileName,
                         IsTextLanguage(document.language) ? ".html" : Languages[document.language].extension);
}

std::string CurrentUrl() {
  const std::string& url = LastPage().url;
  return url == "about:blank" || (url.size() > 1 && url[1] == ':') || url.starts_with('/') ? "|" : url;
}
std::string WithoutScheme(const std::string& url) {
  const size_t at = url.find("//");
  return at == std::string::npos ? url : url.substr(at + 2);
}

std::string CurrentKeyword() {
  const auto& entries = Lists.prevKeywords.entries;
  const size_t index = static_cast<size_t>(Lists.prevKeywordIndex) - 1;
  return index < entries.size() ? entries[index].key : std::string();
}

std::string Folder(const std::string& file) { return std::string(FolderOf(file)); }
std::string Name(const std::string& file) { return std::string(FileNameOf(file)); }

using Context = const Document&;
struct Placeholder {
  std::string_view name;
  std::string (*value)(Context);
  bool web = false, tells = false;  // what the user looks at, or looked for
};
const Placeholder kPlaceholders[] = {
    {"Web1", [](Context) { return PageOf(0); }, true, true},
    {"Web2", [](Context) { return PageOf(1); }, true, true},
    {"Web3", [](Context) { return PageOf(2); }, true, true},
    {"Year", [](Context) { return std::to_string(Now().year); }, true},
    {"Month", [](Context) { return std::to_string(Now().month); }, true},
    {"Day", [](Context) { return std::to_string(Now().day); }, true},
    {"CurrentWeek", [](Context) { return LastDays(7); }, true},
    {"CurrentMonth", [](Context) { return LastDays(30); }, true},
    {"CurrentYear", [](Context) { return LastDays(365); }, true},
    {"Author",
     [](Context document) {
       ReadSetting(document.tree, "_author");
       return document.settings.author;
     }},
    {"CurrentDir", [](Context document) { return Folder(document.fileName); }},
    {"CurrentBaseFile", [](Context document) { return Name(document.fileName); }},
    {"CurrentClassName", [](Context document) { return BaseNameOf(document.fileName); }},
    {"CurrentExeName", [](Context document) { return BaseNameOf(document.fileName) + ".exe"; }},
    {"CurrentFile", [](Context document) { return document.fileName; }},
    {"CurrentFilterName", [](Context document) { return BaseNameOf(document.fileName); }},
    {"CurrentFolder", [](Context document) { return Folder(document.fileName); }},
    {"CurrentSrcFile", SourceFile},
    {"CurrentSrcBaseFile", [](Context document) { return Name(SourceFile(document)); }},
    {"CurrentBaseSrcFile", [](Context document) { return Name(SourceFile(document)); }},
    {"CurrentBaseFileBody", [](Context document) { return BaseNameOf(SourceFile(document)); }},
    {"CurrentKeyword", [](Context) { return CurrentKeyword(); }, false, true},
    {"CurrentTextFile", [](Context) { return GetActiveDocumentFileName(); }, false, true},
    {"CurrentTextFolder", [](Context) { return Folder(GetActiveDocumentFileName()); }, false, true},
    {"CurrentTitle", [](Context) { return LastPage().title; }, false, true},
    {"CurrentTreeFile", [](Context) { return GetActiveDocumentFileName(); }, false, true},
    {"CurrentTreeFolder",
     [](Context) {
       const std::string file = GetActiveDocumentFileName();
       return file.substr(0, file.size() - Name(file).size());
     },
     false, true},
    {"CurrentURL", [](Context) { return CurrentUrl(); }, false, true},
    {"CurrentURL2", [](Context) { return WithoutScheme(CurrentUrl()); }, false, true},
    {"CurrentBaseURL",
     [](Context) {
       const std::string url = WithoutScheme(CurrentUrl());
       return url.substr(0, url.rfind('/') + 1);
     },
     false, true},
    {"CurrentDomain", [](Context) { return std::string(SplitAt(WithoutScheme(CurrentUrl()), "/").before); }, false,
     true},
    {"PERLLIB", [](Context) { return Environment("PERLLIB"); }},
    {"TemplatesFolder", [](Context) { return TemplatesFolder(); }},
    {"WeblogFolder", [](Context) { return Environment("WEBLOGFOLDER"); }},
};

using TakePiece = std::function<void(std::string_view piece, bool isValue)>;

// One pass from the left: a value that looks like a placeholder stays as it is. What a stranger wrote could tell him
// where the user is.
void Expand(const Document& document, std::string_view text, bool withWebMacros, TextBy by, const TakePiece& take) {
  size_t done = 0;
  const auto literal = [&](size_t end) { take(text.substr(done, end - done), false); };
  for (size_t at = 0; at < text.size();) {
    const std::string_view rest = text.substr(at);
    if (rest.starts_with("\\[\\[") || rest.starts_with("\\]\\]")) {
      literal(at);
      take(rest[1] == '[' ? "[[" : "]]", false);
      done = at += 4;
      continue;
    }
    const size_t end = rest.starts_with("[[") ? rest.find("]]") : std::string_view::npos;
    const Placeholder* found = nullptr;
    for (const Placeholder& each : kPlaceholders) {
      if (end != std::string_view::npos && each.name == rest.substr(2, end - 2)) found = &each;
    }
    const bool isHeld = found && found->tells && by == TextBy::Outline && !IsTrusted(document);
    if (found && !isHeld && (withWebMacros || !found->web)) {
      literal(at);
      take(found->value(document), true);
      done = at += end + 2;
    } else {
      ++at;
    }
  }
  literal(text.size());
}

// A bar within a value is none, but a value that is only a bar has no page to name.
void NoteMark(ProposedText& result, std::string_view piece, bool isValue) {
  const size_t mark = isValue && piece != kInsertionMark ? piece.npos : piece.find(kInsertionMark);
  if (mark != piece.npos && !result.mark) result.mark = result.text.size() + mark;
}

}  // namespace

std::string ExpandMacros(const Document& document, std::string_view text, bool withWebMacros) {
  std::string result;
  Expand(document, text, withWebMacros, TextBy::Outline, [&](std::string_view piece, bool) { result += piece; });
  return result;
}

ProposedText ExpandWithMark(const Document& document, std::string_view text) {
  ProposedText result;
  Expand(document, text, true, TextBy::User, [&](std::string_view piece, bool isValue) {
    NoteMark(result, piece, isValue);
    result.text += piece;
  });
  return result;
}

ProposedText ExpandInCommand(const Document& document, std::string_view text, TextBy by) {
  ProposedText result;
  bool quoted = false;
  Expand(document, text, true, by, [&](std::string_view piece, bool isValue) {
    NoteMark(result, piece, isValue);
    if (isValue && piece != kInsertionMark) {
      result.text += quoted ? EscapeInQuotes(piece) : QuoteWhenNeeded(piece);
      return;
    }
    result.text += piece;
    for (size_t i = 0; i < piece.size(); ++i) quoted ^= piece[i] == '"' && (i == 0 || piece[i - 1] != '\\');
  });
  return result;
}

bool NamesCurrentFile(std::string_view text) { return Contains(text, "[[CurrentFile]]"); }
