#include "outline/file_names.h"

#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/own_files.h"

namespace {

constexpr size_t npos = std::string_view::npos;

constexpr ExtensionSet IsBrowsableType{".aiff", ".art", ".asp",  ".au",  ".bmp", ".doc",  ".gif", ".jpeg",
                                       ".jpg",  ".mid", ".pdf",  ".pnd", ".png", ".ppt",  ".ra",  ".ram",
                                       ".rm",   ".rmi", ".smil", ".svg", ".swf", ".text", ".txt", ".wav",
                                       ".wrl",  ".wsf", ".xbm",  ".xml", ".xls"};

// What a document asks for becomes a file's extension only if it is one: it can lead to no other folder.
std::string_view SoundExtension(std::string_view wanted) {
  return wanted.starts_with('.') && wanted.find_first_of("/\\") == npos ? wanted : std::string_view();
}

std::string WithTestPrefix(const std::string& path) {
  const std::string_view name = FileNameOf(path);
  return path.substr(0, path.size() - name.size()).append("test").append(name);
}

}  // namespace

bool IsBrowsableFileName(std::string_view name) {
  return name.starts_with("http") || IsHtmlFileName(name) || IsBrowsableType(name);
}

bool IsBrowsableLanguage(int language) {
  return language == kText || IsBrowsableFileName(Languages[language].extension);
}

bool IsSourceExtension(std::string_view extension) {
  return !extension.empty() && std::any_of(std::begin(Languages), std::end(Languages),
                                           [&](const LanguageRow& row) { return row.extension == extension; });
}

bool IsScriptTemplateFileName(std::string_view name) {
  const auto holds = [&](std::string_view language) {
    const std::string ending = std::string("_").append(language).append(".pat");
    return Contains(name, ending) && !Contains(name, "Completions" + ending);
  };
  return !Contains(name, "Completions_Ruby.pat") && (holds("Perl") || holds("Python") || holds("Ruby"));
}

std::optional<size_t> FindDatedPatName(std::string_view path) {
  static const Regex pattern(R"([\/\\]20[0-9]+\.pat$)");
  const RegexMatch match = pattern.Find(path);
  return match ? std::optional(match.start) : std::nullopt;
}

bool IsMemoPatFile(std::string_view path) {
  return path == TemplatePath("Memo.pat") || path == TemplatePath("Memo2.pat");
}

bool IsWordTree(std::string_view file) { return file == TemplatePath("Word.pat") || Contains(file, "_Word.pat"); }

bool IsReadOnlyFile(const std::string& path) {
  if (!FileExists(path) || IsWritable(path)) return false;
  const std::string name(FileNameOf(path));
  ShowMessageLang(name + " は読み出し専用ファイルです", name + " is a read only file");
  return true;
}

std::string OutlineFileName(std::string_view name) {
  return IsOutlineFileName(name) ? std::string(name) : ChangeExtension(name, ".pat");
}

std::string_view ValidFileNamePart(std::string_view name) {
  return name.substr(0, name.find_first_of("\\/:*?\"<>|[]"));
}

NumberedFileName SplitNumberedFileName(std::string_view path) {
  const size_t nameStart = path.size() - FileNameOf(path).size();
  const auto start = std::find_if(path.begin() + nameStart, path.end(), IsDigit);
  const auto end = std::find_if_not(start, path.end(), IsDigit);
  NumberedFileName result{std::string(path.begin(), start), std::string(end, path.end()), -1, size_t(end - start)};
  if (start != end) result.number = ToNumber(std::string_view(start, end)).value_or(-1);
  return result;
}

ToTarget FindToNode(const Document& document) {
  Node* node = Contains(document.fileName, "Completions_") ? nullptr : FindChild(document.tree.Root(), IsToNode);
  return {node, node ? std::string(SoundExtension(GetNodeHeadText(node))) : std::string()};
}

std::string GetSrcFileName(const Document& document, bool testProgram) {
  const ToTarget target = FindToNode(document);
  if (!target.extension.empty()) return ChangeExtension(document.fileName, target.extension);
  const std::string_view wanted = SoundExtension(document.role.extension);
  const std::string file =
      ChangeExtension(document.fileName, wanted.empty() ? Languages[document.language].extension : wanted);
  return testProgram ? WithTestPrefix(file) : file;
}

std::string GetSrcExtension(const Document& document) {
  const ToTarget target = document.language == kText ? FindToNode(document) : ToTarget();
  return target.extension.empty() ? std::string(Languages[document.language].extension) : target.extension;
}

std::string ResolveBeside(const Document& document, std::string_view name) {
  return ResolveFile(std::string(FolderOf(PlaceOf(document))), name);
}

const std::string& PlaceOf(const Document& document) {
  return document.copyOf.fileName.empty() ? document.fileName : document.copyOf.fileName;
}

std::string GetDocumentBaseName(const Document& document) { return BaseNameOf(document.fileName); }

std::string GetHtmlFileName(std::string_view file) { return ChangeExtension(file, ".html"); }

bool IsDataFlowDocument() { return HasExtension(MainDocument().fileName, ".dfl"); }

bool IsUnnamed(const Document& document) {
  const std::string_view name = FileNameOf(document.fileName);
  if (name.empty() || name == kNewFileName || name == ChangeExtension(kNewFileName, ".dfl")) return true;
  // The next copy would take the place of what was saved under its name.
  return IsBackupFile(document.fileName) || IsEarlierCopy(document.fileName);
}

std::string NewFileNameFor(const Document& document) {
  return CombinePath(FolderOf(document.fileName),
                     ChangeExtension(kNewFileName, IsDataFlowDocument() ? ".dfl" : ".pat"));
}

std::string NameOfMerged(const Document& document, std::string_view folder, const std::vector<std::string>& names) {
  const std::string file = CombinePath(folder, Join(names, "_") + ".pat");
  return FileExists(file) ? CombinePath(folder, FileNameOf(NewFileNameFor(document))) : file;
}
