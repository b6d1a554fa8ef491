#include "platform/local_pages.h"

#include <QFileInfo>
#include <QStringList>
#include <QUrl>

#include "base/paths.h"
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

}  // namespace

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
