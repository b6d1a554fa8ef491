#include "outline/part_lines.h"

#include <algorithm>

#include "base/encoding.h"
#include "base/languages.h"
#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/own_files.h"

namespace {

std::vector<std::string> ReadLines(const std::string& path) {
  const auto bytes = ReadFile(path);
  return bytes ? Lines(TextFromFile(*bytes)) : std::vector<std::string>();
}

const std::string& ToolOf(const PartLine& line, PlugInUse use) {
  return use == PlugInUse::OpensFile ? line.comment : line.text;
}

bool IsForExtension(const PartLine& line, std::string_view extension) {
  return line.name == extension || (line.title.starts_with(extension) && line.title[extension.size()] == '(');
}

}  // namespace

std::vector<PartLine> ReadTopLines(const std::string& path) {
  std::vector<PartLine> result;
  for (const std::string& line : ReadLines(path)) {
    const std::string_view entry = line;
    if (!entry.starts_with('\t') || Contains(entry, "\t\t") || entry == "\t_note () // commented out") continue;
    const TextPair text = SplitAt(entry.substr(1), " %% ");
    const TextPair comment = SplitAt(text.before, " // ");
    result.push_back({std::string(comment.before), std::string(TrimLeft(SplitAt(comment.before, " ()").before)),
                      std::string(TrimLeft(comment.after)), std::string(TrimLeft(text.after))});
  }
  return result;
}

std::string ReadFirstNodeTextOfFile(const std::string& path) {
  const std::vector<std::string> lines = ReadLines(path);
  for (size_t i = 1; i < lines.size(); ++i) {
    const TextPair pair = SplitAt(lines[i], " %% ");
    if (pair.found) return std::string(pair.after);
  }
  return {};
}

std::string LookupIndentStrToEditText(std::string_view name) {
  for (const PartLine& line : ReadTopLines(TemplatePath("IndentStrToEditText.pat"))) {
    if (line.name != name) continue;
    const std::string_view text = Trim(line.text);
    const bool quoted = text.size() > 1 && text.starts_with('\'') && text.ends_with('\'');
    return std::string(quoted ? text.substr(1, text.size() - 2) : text);
  }
  return {};
}

PlugIn FindPlugInForFile(std::string_view fileName, PlugInUse use) {
  const std::string extension = LowerCase(ExtensionOf(fileName));
  for (const PartLine& line : ReadTopLines(TemplatePath("PlugIns.pat"))) {
    const TextPair tool = SplitAt(ToolOf(line, use), " ");
    if (line.title.starts_with('_') || tool.before.empty()) continue;
    const auto language = HasLanguageSuffix(tool.before);
    if (extension.empty() || !IsForExtension(line, extension) || !language) continue;
    const std::string file = TemplatePath(std::string(tool.before).append(Languages[*language].extension));
    if (FileExists(file)) return {file, std::string(tool.after)};
    ShowBilingualMessage(file + " が存在しません", file + " not exist");
    return {};
  }
  return {};
}

std::string GetSourceLanguageFilter(PlugInUse use, bool withLeadingBar) {
  std::string filter;
  for (const PartLine& line : ReadTopLines(TemplatePath("PlugIns.pat"))) {
    if (!line.title.starts_with('.') || !IsLanguageSuffixedName(SplitAt(ToolOf(line, use), " ").before)) continue;
    filter.append("|*").append(line.name).append("|*").append(SplitAt(line.name, "(").before);
  }
  return withLeadingBar || filter.empty() ? filter : filter.substr(1);
}

std::string FindPathInFile(const std::string& path, std::string_view key) {
  for (const std::string& line : ReadLines(path)) {
    // Paths begin a letter before their colon. The last one of a line comes first, then the one before it.
    size_t end = line.size();
    for (int i = 0; i < 2; ++i) {
      const size_t colon = end == 0 ? std::string::npos : line.rfind(':', end - 1);
      if (colon == std::string::npos || colon == 0) break;
      const std::string_view drivePath = std::string_view(line).substr(colon - 1, end - colon + 1);
      const size_t at = LowerCase(drivePath).find(key);
      if (at != std::string::npos) return std::string(drivePath.substr(0, at + key.size()));
      end = colon;
    }
  }
  return {};
}

std::string BehindShortcut(const std::string& file) {
  const std::string path = HasExtension(file, ".lnk") ? FindPathInFile(file, ".pat") : std::string();
  return path.empty() ? file : ResolveFile(std::string(FolderOf(file)), path);
}
