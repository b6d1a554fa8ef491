#include "base/paths.h"

#include <algorithm>
#include <charconv>
#include <filesystem>

#include "base/languages.h"
#include "base/text.h"

namespace {

constexpr std::string_view kSeparators = "/\\";

// 0: not a web address.
size_t HostStart(std::string_view url) { return url.starts_with("http://") ? 7 : url.starts_with("https://") ? 8 : 0; }

}  // namespace

std::string_view FileNameOf(std::string_view path) {
  size_t at = path.size();  // asked of every node's text, so without a search in a set
  while (at > 0 && path[at - 1] != '/' && path[at - 1] != '\\') --at;
  return path.substr(at);
}

std::string_view FolderOf(std::string_view path) {
  const size_t at = path.find_last_of(kSeparators);
  if (at == std::string_view::npos) return {};
  return path.substr(0, at == 0 ? 1 : at);
}

std::string_view ExtensionOf(std::string_view path) {
  const std::string_view name = FileNameOf(path);
  const size_t dot = name.rfind('.');
  if (dot == std::string_view::npos) return {};
  // "plan 1.1" and "Dr. Who" have none.
  const std::string_view extension = name.substr(dot);
  constexpr std::string_view kNumbered[] = {".3gp", ".7z"};
  const bool begins = extension.size() == 1 || !(IsDigit(extension[1]) || extension[1] & 0x80) ||
                      std::ranges::find(kNumbered, extension) != std::end(kNumbered);
  return begins && extension.find(' ') == extension.npos ? extension : std::string_view();
}

std::string_view WithoutExtension(std::string_view path) {
  return path.substr(0, path.size() - ExtensionOf(path).size());
}

bool LacksExtension(std::string_view path) {
  constexpr std::string_view kWholeNames = " COPYING Dockerfile GNUmakefile LICENSE Makefile makefile ";
  return ExtensionOf(path).empty() && !HasWord(kWholeNames, FileNameOf(path));
}

bool HasKnownExtension(std::string_view path) {
  // Beside those of our sources: what the program writes, shows, reads or runs.
  static constexpr std::string_view kKnown =
      " .pat .dfl .qzp .qzd .bak .bk .bk2 .bk9 .sdoc .tmp .new .log"
      " .exe .class .jar .dll .so .o"
      " .sh .bash .bat .cgi .pm .pyw .rbw .mjs .jsx .ts .go .rs .inc .hpp .hxx .hh .cc .cxx"
      " .htm .shtml .shtm .xhtml .xsl .xslt .json .csv .tsv .ini .conf .cfg .yml .yaml .toml .chm .hhp .hhc .hhk"
      " .md .text .rtf .doc .docx .odt .xls .xlsx .ods .ppt .pptx .odp .pdf .eml .msg"
      " .bmp .jpeg .jpg .gif .png .ico .xbm .webp .tif .tiff .svgz .wrz"
      " .swf .smil .asf .avi .mov .m1v .mpeg .mpg .wm .wmv .ra .ram .rm"
      " .aif .aiff .au .cda .mid .midi .mp3 .mp4 .ogg .rmi .snd .wav .wma"
      " .zip .gz .tgz .tar .bz2 .xz .7z .deb .rpm ";
  const std::string extension = LowerCase(ExtensionOf(path));
  return HasWord(kKnown, extension) || GetLanguageOfExt(extension, kNone) != kNone;
}

std::string ChangeExtension(std::string_view path, std::string_view extension) {
  const std::string_view stem = HasKnownExtension(path) ? WithoutExtension(path) : path;
  return std::string(stem).append(HasExtension(stem, extension) ? "" : extension);
}

bool IsExtensionAlone(std::string_view name) {
  return name.starts_with('.') && !name.starts_with("..") && name.find_first_of(kSeparators) == std::string_view::npos;
}

std::string BaseNameOf(std::string_view path) { return std::string(WithoutExtension(FileNameOf(path))); }

bool HasExtension(std::string_view path, std::string_view extension) {
  return EqualsNoCase(ExtensionOf(path), extension);
}

bool HasDrive(std::string_view path) { return path.size() > 1 && path[1] == ':' && !path.substr(2).starts_with(' '); }

bool IsAbsolutePath(std::string_view path) {
  return HasDrive(path) || (!path.empty() && Contains(kSeparators, path.substr(0, 1)));
}

bool IsWithin(std::string_view folder, std::string_view path) {
  while (folder.ends_with('/')) folder.remove_suffix(1);
  return path.starts_with(folder) && (path.size() == folder.size() || path[folder.size()] == '/');
}

std::string CombinePath(std::string_view folder, std::string_view name) {
  if (folder.empty() || IsAbsolutePath(name)) return std::string(name);
  while (folder.size() > 1 && Contains(kSeparators, folder.substr(folder.size() - 1))) folder.remove_suffix(1);
  const auto canGoUp = [&] { return !FolderOf(folder).empty() && FileNameOf(folder) != ".."; };
  for (;;) {
    if (name.starts_with("./") || name.starts_with(".\\")) {
      name.remove_prefix(2);
    } else if ((name.starts_with("../") || name.starts_with("..\\")) && canGoUp()) {
      name.remove_prefix(3);
      folder = FolderOf(folder);
    } else {
      break;
    }
  }
  if (name == ".." && canGoUp()) return std::string(FolderOf(folder));
  std::string path(folder);
  if (!path.ends_with('/') && !path.ends_with('\\')) path += '/';
  return path.append(name);
}

std::string WithoutWaysBack(std::string_view path) {
  if (!Contains(path, "..")) return std::string(path);
  const std::string plain = std::filesystem::path(path).lexically_normal().generic_string();
  return plain == "." ? std::string() : plain;
}

bool IsUrl(std::string_view text) {
  const size_t host = HostStart(text);
  if (host == 0 || host >= text.size()) return false;
  const char c = text[host];
  return c >= ' ' && c <= '~' && !Contains("\"'<>", {&c, 1});
}

std::string_view GetSiteRootUrl(std::string_view url) {
  const size_t host = HostStart(url);
  const size_t end = host == 0 ? std::string_view::npos : url.find('/', host);
  return end == std::string_view::npos || end == host ? std::string_view() : url.substr(0, end);
}

std::string DecodeUrl(std::string_view url) {
  std::string text;
  for (size_t i = 0; i < url.size(); ++i) {
    unsigned code = 0;
    const char* const sign = url.data() + i;
    const bool encoded =
        *sign == '%' && i + 2 < url.size() && std::from_chars(sign + 1, sign + 3, code, 16).ptr == sign + 3;
    text += encoded ? static_cast<char>(code) : url[i];
    if (encoded) i += 2;
  }
  return text;
}

std::string FileUrlToPath(std::string_view url) {
  constexpr std::string_view kStart = "file:///";
  if (!StartsWithNoCase(url, kStart)) return std::string(url);
  const std::string path = DecodeUrl(url.substr(kStart.size() - 1));
  return path.size() > 2 && path[2] == ':' ? path.substr(1) : path;  // "/C:/a"
}

std::string ResolvePathRelativeTo(std::string_view baseFile, std::string_view link) {
  link = Trim(link);
  if (link.empty() || IsAbsolutePath(link) || link.starts_with("http")) return std::string(link);
  if (IsExtensionAlone(link)) return ChangeExtension(baseFile, link);
  return CombinePath(FolderOf(baseFile), ReplaceAll(link, "\\", "/"));
}
