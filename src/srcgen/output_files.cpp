#include "srcgen/output_files.h"

#include <langinfo.h>

#include <algorithm>

#include "base/encoding.h"
#include "base/japanese.h"
#include "base/language_facts.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"

namespace {
// Empty: no letter tells it, or it is UTF-8.
std::string CharsetOfFile(const std::string& file) {
  const std::string bytes = ReadFile(file).value_or("");
  if (IsValidUtf8(bytes) || !HoldsText(bytes)) return {};
  const std::string western = WesternCharset(bytes, UserIsInJapan());
  if (!western.empty()) return western;
  return DetectKanjiCode(bytes) == KanjiCode::Euc ? "EUC-JP" : "Shift_JIS";
}

// Compilers here expect UTF-8 unless their options say another character set. Those of C take any letters, but not the
// backslash within "表", which would take the next line into its remark.
bool IsMisread(const Document& document, std::string_view text, int language, const std::string& charset) {
  static const Regex kSays("-encoding|-codepage|-finput-charset");
  const auto says = [](const Node* row) { return IsOptionSettingNode(row) && kSays.Matches(GetNodeHeadText(row)); };
  if (FindChild(document.tree.Root(), says)) return false;
  if ((IsJavaLanguage | IsCSharpLanguage)(language)) return true;
  std::string bytes;
  return IsCOrCppLanguage(language) && EncodeAs(text, charset, bytes) &&
         std::ranges::count(bytes, '\\') > std::ranges::count(text, '\\');
}

// A document may give its source an ending that no language has.
int LanguageOfSource(const Document& document, const std::string& file) {
  const bool isKnown = GetLanguageOfExt(LowerCase(ExtensionOf(file)), -1) >= 0;
  return isKnown ? GetPartLanguage(file, document.language) : document.language;
}
}  // namespace

std::string CharsetOf(const Document& document, std::string_view text, const std::string& file) {
  const int language = LanguageOfSource(document, file);
  if (const Node* setting = FindChild(document.tree.Root(), IsCharsetNode)) {
    if (const std::string name = GetNodeHeadText(setting); !name.empty() && name != "default") return name;
  }
  if (const std::string name(DeclaredCharset(text, language)); !name.empty() && !IsCOrCppLanguage(language)) {
    std::string bytes;
    if (EncodeAs("a", name, bytes)) return name;
  }
  constexpr ExtensionSet kData{".json", ".toml", ".yaml", ".yml"};
  if (IsReadAsUtf8(language) || kData(file)) return "UTF-8";
  const std::string there = CharsetOfFile(file);
  if (there.empty()) return nl_langinfo(CODESET);
  return IsMisread(document, text, language, there) ? "UTF-8" : there;
}

std::string DeclaringUtf8(std::string text, int language) {
  if (const std::string_view declared = DeclaredCharset(text, language); !declared.empty()) {
    text.replace(static_cast<size_t>(declared.data() - text.data()), declared.size(), "utf-8");
  }
  return text;
}

namespace {
// Scripts are started by their first line, or read their own end: there a line ends with nothing but its break.
bool HasPlainBreaks(std::string_view text, int language) {
  return text.starts_with("#!") || ((IsPerlLanguage | IsRubyLanguage)(language) &&
                                    (Contains(text, "\n__DATA__\n") || Contains(text, "\n__END__\n")));
}

std::string EncodedFile(std::string_view text, const std::string& charset, int language) {
  std::string lines = HasPlainBreaks(text, language) ? std::string(text) : ReplaceAll(text, "\n", "\r\n");
  std::string bytes;
  if (EncodeAs(lines, charset, bytes)) return bytes;
  if (EqualsNoCase(DeclaredCharset(lines, language), charset)) lines = DeclaringUtf8(std::move(lines), language);
  return lines;
}
}  // namespace

std::string BytesOfText(const std::string& file, std::string_view text) {
  const int language = GetFileLanguage(file);
  std::string bytes = EncodedFile(text, CharsetOf(MainDocument(), text), language);
  if (TextOfFile(file, bytes) != text) bytes = EncodedFile(text, "UTF-8", language);
  return WithMark(file, text, std::move(bytes));
}

std::string BytesOfSource(const Document& document, const std::string& path, std::string_view text) {
  const int language = LanguageOfSource(document, path);
  std::string bytes = WithMark(path, text, EncodedFile(text, CharsetOf(document, text, path), language));
  // Browsers and some compilers know UTF-8 by its mark alone. PHP would print it, and no shell finds "#!" behind it.
  constexpr std::string_view kMark = "\xEF\xBB\xBF";
  const bool keepsMark = document.language != kPHP && !text.starts_with("#!") && IsValidUtf8(bytes);
  if (keepsMark && !bytes.starts_with(kMark) && ReadPiece(path, 0, kMark.size()) == kMark) bytes.insert(0, kMark);
  return bytes;
}

bool WriteSource(const Document& document, const std::string& path, std::string_view text, bool makesFolders) {
  if (!WriteGenerated(document, path, BytesOfSource(document, path, text), makesFolders)) return false;
  // Among the user's other things a click would start a stranger's script.
  const auto mayStart = [&] { return IsTrusted(document) || !HoldsAllSorts(RealPath(std::string(FolderOf(path)))); };
  if (text.starts_with("#!") && mayStart()) MakeExecutable(path);
  return true;
}
