#include "base/url.h"

#include <algorithm>
#include <filesystem>

#include "base/paths.h"
#include "base/text.h"

namespace {

size_t HostOf(std::string_view url) { return url.find("://") == url.npos ? 0 : url.find("://") + 3; }

bool HasScheme(std::string_view link) {
  const size_t colon = link.find(':');
  return colon != link.npos && colon > 1 && link.find_first_of("/?#") > colon;
}

// Up to the last "/" of the path; "http://host" counts as a folder.
std::string FolderUrl(std::string_view url) {
  url = url.substr(0, url.find_first_of("?#"));
  const size_t slash = url.rfind('/');
  return slash == url.npos || slash < HostOf(url) ? std::string(url) + "/" : std::string(url.substr(0, slash + 1));
}

std::string ResolveOnWeb(std::string_view page, std::string_view link) {
  const std::string_view plain = page.substr(0, page.find('#'));
  if (link.empty()) return std::string(plain);
  if (link.starts_with("//")) return std::string(page.substr(0, page.find(':') + 1)).append(link);
  if (link.starts_with('#')) return std::string(plain).append(link);
  if (link.starts_with('?')) return std::string(plain.substr(0, plain.find('?'))).append(link);
  std::string folder = FolderUrl(page);
  if (link.starts_with('/')) return folder.substr(0, folder.find('/', HostOf(folder))).append(link);
  for (;;) {
    if (link.starts_with("./")) {
      link.remove_prefix(2);
      continue;
    }
    const size_t above = folder.rfind('/', folder.size() - 2);
    if (!link.starts_with("../") || above < HostOf(folder)) break;
    folder.resize(above + 1);
    link.remove_prefix(3);
  }
  return folder.append(link);
}

void AppendEncoded(std::string& result, char c) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  const auto byte = static_cast<unsigned char>(c);
  result.append({'%', kDigits[byte >> 4], kDigits[byte & 15]});
}

}  // namespace

size_t PlaceInPage(std::string_view link) {
  size_t at = link.find('#');
  while (at != link.npos && !ExtensionOf(link.substr(0, at)).ends_with("htm") &&
         !ExtensionOf(link.substr(0, at)).ends_with("html")) {
    at = link.find('#', at + 1);
  }
  return std::min(at, link.size());
}

bool LeadsToFile(std::string_view link) { return !HasScheme(Trim(link)) || StartsWithNoCase(Trim(link), "file:"); }

std::string RelativePath(std::string_view from, std::string_view target) {
  if (IsUrl(target) || !IsAbsolutePath(target) || !IsAbsolutePath(from)) return std::string(target);
  const std::filesystem::path folder = std::filesystem::path(from).parent_path();
  return std::filesystem::path(target).lexically_relative(folder).generic_string();
}

std::string RelativeLink(std::string_view page, std::string_view target) {
  return EncodeLink(RelativePath(page, target));
}

std::string LinkTo(std::string_view page, std::string_view target, std::string_view caption) {
  return Anchor(RelativeLink(page, target), caption);
}

std::string Anchor(std::string_view link, std::string_view caption) {
  return "<a href=\"" + ReplaceAll(link, "\"", "%22").append("\">").append(caption) + "</a>";
}

std::string EncodeLink(std::string_view path) {
  if (IsUrl(path)) return ReplaceAll(path, "\"", "%22");
  const size_t end = PlaceInPage(path);
  std::string result;
  for (const char c : path.substr(0, end)) {
    const auto byte = static_cast<unsigned char>(c);
    const bool isScheme = c == ':' && !Contains(result, "/");  // so would "A: first.html" be read
    if (byte <= ' ' || byte == 0x7F || isScheme || Contains("\"#%&'<>?\\^`{|}", {&c, 1})) {
      AppendEncoded(result, c);
    } else {
      result += c;
    }
  }
  return result.append(ReplaceAll(ReplaceAll(path.substr(end), "\"", "%22"), " ", "%20"));
}

std::string EncodeTypedLink(std::string_view link) {
  const size_t end = IsUrl(link) || link.starts_with('#') ? 0 : PlaceInPage(link);
  std::string name(link.substr(0, end));
  if (HasExtension(name, ".html") || HasExtension(name, ".htm")) {
    name = ReplaceAll(ReplaceAll(ReplaceAll(name, "#", "%23"), "?.htm", "%3F.htm"), "? ", "%3F ");
  }
  return ReplaceAll(name.append(link.substr(end)), "\"", "%22");
}

std::string JoinUrl(std::string_view server, std::string_view place) {
  while (server.ends_with('/')) server.remove_suffix(1);
  const size_t start = place.find_first_not_of('/');
  return std::string(server).append("/").append(place.substr(std::min(start, place.size())));
}

std::string ResolveUrl(std::string_view page, std::string_view link) {
  link = Trim(link);
  if (page.empty() || HasScheme(link)) return std::string(link);
  if (page.starts_with("http")) return ResolveOnWeb(page, link);
  const std::string_view plain = page.substr(0, page.find('#'));
  if (link.empty() || link.starts_with('#')) return std::string(plain).append(link);
  return CombinePath(FolderOf(plain), ReplaceAll(link, "\\", "/"));
}

std::string LocalCopyPath(std::string_view root, std::string_view url) {
  std::string_view rest = url.substr(HostOf(url));
  rest = rest.substr(0, rest.find('#'));
  const std::string_view path = rest.substr(0, rest.find('?'));
  std::string name = DecodeUrl(path);
  if (!Contains(name, "/")) name += '/';
  if (name.ends_with('/')) name += "index.html";
  if (path.size() < rest.size()) {
    const std::string_view extension = ExtensionOf(name);
    std::string query = ReplaceAll(DecodeUrl(rest.substr(path.size() + 1)), "/", "_");
    name = std::string(WithoutExtension(name)).append("_").append(query).append(extension);
  }
  std::string result(root);
  while (result.size() > 1 && result.ends_with('/')) result.pop_back();
  for (const std::string& part : Split(ReplaceAll(name, "\\", "/"), "/")) {
    if (part == "..") return {};
    if (part.empty() || part == ".") continue;
    for (const char c : part) {
      if (static_cast<unsigned char>(c) < ' ') return {};
    }
    result.append("/").append(part);
  }
  return result;
}

std::string EncodeQuery(std::string_view text) {
  std::string result;
  for (const char c : text) {
    if (isalnum(static_cast<unsigned char>(c)) || Contains("-_.~&:", {&c, 1})) {
      result += c;
    } else {
      AppendEncoded(result, c);
    }
  }
  return result;
}

std::string WithoutPassword(std::string_view url) {
  const size_t scheme = url.find("://");
  if (scheme == url.npos) return std::string(url);
  const std::string_view server = url.substr(0, url.find_first_of("/?#", scheme + 3));
  const size_t password = server.find(':', scheme + 3), host = server.rfind('@');
  if (host == server.npos || password > host) return std::string(url);
  return std::string(url.substr(0, password)).append(url.substr(host));
}
