#include "platform/local_pages.h"

#include <QFileInfo>
#include <QStringList>
#include <QUrl>

#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "platform/browser.h"
#include "platform/files.h"
#include "platform/toolkit/native.h"

namespace {

std::string FileOf(const QUrl& url) { return RealPath(FromQt(url.toLocalFile())); }

// A script could read any other kind of file as data: the first word of one that is no script stands in the message
// about its error.
bool IsOfKind(const QUrl& url, PageFile kind) {
  static const std::map<PageFile, QStringList> endings = {
      {PageFile::Script, {"js", "mjs"}},
      {PageFile::Sheet, {"css", "xsl", "xslt"}},
      {PageFile::Frame, {"html", "htm", "xhtml", "shtml", "svg", "pdf", "png", "jpg", "jpeg", "gif", "webp"}}};
  const auto known = endings.find(kind);
  const QString ending = QFileInfo(url.path()).suffix().toLower();
  return kind == PageFile::Picture || (known != endings.end() && known->second.contains(ending));
}

// As the engine calls it.
QByteArray AddressBehind(std::string_view link) {
  QUrl url(ToQt(Trim(link)));
  const bool isHttps = url.scheme() == "https";
  if (isHttps || url.scheme() == "http") {
    if (url.path().isEmpty()) url.setPath("/");
    if (url.port() == (isHttps ? 443 : 80)) url.setPort(-1);
    url = url.adjusted(QUrl::NormalizePathSegments);
  }
  return url.toEncoded();
}

}  // namespace

bool IsWrittenIn(const QUrl& page, const QUrl& url) {
  static const Regex kLink(R"(href[ \t\r\n]*=[ \t\r\n]*("[^"]*"|'[^']*'|[^ \t\r\n"'>]+))", Case::Ignore);
  static const Regex kSign("&#?[A-Za-z0-9]+;");
  const std::string text = page.isLocalFile() ? ReadFile(FromQt(page.toLocalFile())).value_or("") : "";
  const QByteArray address = url.toEncoded();
  for (RegexMatch link = kLink.Find(text); link; link = kLink.Find(text, link.End())) {
    std::string_view value = link.In(text);
    value = TrimLeft(value.substr(value.find('=') + 1));
    if (value[0] == '"' || value[0] == '\'') value = value.substr(1, value.size() - 2);
    if (kSign.Matches(ReplaceAll(value, "&amp;", "&"))) continue;  // it may stand for any other one
    if (AddressBehind(ReplaceAll(value, "&amp;", "&")) == address) return true;
  }
  return false;
}

void LocalSites::Enter(const QUrl& page, const QUrl& from) {
  if (!page.isLocalFile()) return;
  const std::string file = FileOf(page);
  const auto before = folders_.find(FileOf(from));
  const bool stays = from.isLocalFile() && before != folders_.end() && IsWithin(before->second, file);
  folders_[file] = stays ? before->second : RealPath(LocalPages().siteOf(FromQt(page.toLocalFile())));
}

bool LocalSites::MayLoad(const QUrl& page, const QUrl& url, PageFile kind) const {
  if (!url.isLocalFile() || !IsOfKind(url, kind)) return false;
  const auto folder = folders_.find(FileOf(page));
  return folder != folders_.end() && IsWithin(folder->second, FileOf(url));
}
