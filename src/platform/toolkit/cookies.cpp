#include <QHash>
#include <QNetworkCookie>
#include <QUrl>
#include <mutex>

#include "platform/toolkit/native.h"

namespace {

// For whoever fetches pages beside the browser engine: what the user has logged in to.
struct Cookies {
  std::mutex mutex;
  QList<QNetworkCookie> list;
  QHash<QString, QString> logins;  // that stood in addresses, by their servers
};
Cookies& KnownCookies() {
  static auto& cookies = *new Cookies;
  return cookies;
}

QString ServerOf(const QUrl& url) {
  return url.toString(QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
}

}  // namespace

void KeepBrowserLogin(const QUrl& url) {
  if (url.userInfo().isEmpty()) return;
  const std::lock_guard lock(KnownCookies().mutex);
  KnownCookies().logins[ServerOf(url)] = url.userInfo(QUrl::FullyEncoded);
}

QUrl WithBrowserLogin(QUrl url) {
  const std::lock_guard lock(KnownCookies().mutex);
  if (url.userInfo().isEmpty()) url.setUserInfo(KnownCookies().logins.value(ServerOf(url)));
  return url;
}

void KeepBrowserCookie(const QNetworkCookie& cookie) {
  DropBrowserCookie(cookie);
  const std::lock_guard lock(KnownCookies().mutex);
  KnownCookies().list.push_back(cookie);
}

void DropBrowserCookie(const QNetworkCookie& cookie) {
  const std::lock_guard lock(KnownCookies().mutex);
  KnownCookies().list.removeIf([&](const QNetworkCookie& each) { return each.hasSameIdentifier(cookie); });
}

QList<QNetworkCookie> BrowserCookies() {
  const std::lock_guard lock(KnownCookies().mutex);
  return KnownCookies().list;
}
