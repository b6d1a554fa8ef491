#include <QNetworkCookie>
#include <mutex>

#include "platform/toolkit/native.h"

namespace {

// For whoever fetches pages beside the browser engine: what the user has logged in to.
struct Cookies {
  std::mutex mutex;
  QList<QNetworkCookie> list;
};
Cookies& KnownCookies() {
  static auto& cookies = *new Cookies;
  return cookies;
}

}  // namespace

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
