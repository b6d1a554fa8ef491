#include "platform/download.h"

#include <QElapsedTimer>
#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkCookie>
#include <QNetworkCookieJar>
#include <QNetworkReply>
#include <QStandardPaths>
#include <QTimer>

#include "base/encoding.h"
#include "base/page_source.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/toolkit/native.h"

namespace {

class CookieJar : public QNetworkCookieJar {
 public:
  CookieJar() { setAllCookies(BrowserCookies()); }
};

}  // namespace

std::string DownloadsFolder() {
  const std::string folder = FromQt(QStandardPaths::writableLocation(QStandardPaths::DownloadLocation));
  return FolderExists(folder) ? folder : DocumentsFolder();
}

FetchedPage Fetch(std::string_view url, const std::function<bool()>& shouldStop, const FetchLimits& limits) {
  constexpr int kPollMilliseconds = 100, kRedirections = 5;
  FetchedPage page;
  const QUrl address = QUrl::fromUserInput(ToQt(url));
  if (address.scheme() != "http" && address.scheme() != "https") return page;
  StartToolkit();
  QNetworkAccessManager manager;
  manager.setCookieJar(new CookieJar);  // which it owns from now on
  QNetworkRequest request(WithBrowserLogin(address));
  request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
  request.setMaximumRedirectsAllowed(kRedirections);
  request.setHeader(QNetworkRequest::UserAgentHeader, "QZ");
  request.setTransferTimeout(limits.quietSeconds * 1000);
  QNetworkReply* reply = manager.get(request);

  QEventLoop loop;
  QObject::connect(reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
  QObject::connect(reply, &QNetworkReply::downloadProgress, reply, [&](qint64 received, qint64 total) {
    if (received > limits.bytes || total > limits.bytes) reply->abort();
  });
  // One that sends a byte now and then would keep us for as long as it likes.
  constexpr int kMinute = 60'000, kProgress = 16'384;
  qint64 before = 0;
  QElapsedTimer elapsed, sinceProgress;
  elapsed.start();
  sinceProgress.start();
  QTimer poll;
  QObject::connect(&poll, &QTimer::timeout, reply, [&] {
    if (const qint64 received = reply->bytesAvailable(); received >= before + kProgress) {
      before = received;
      sinceProgress.restart();
    }
    const bool isTooSlow = sinceProgress.elapsed() > kMinute || elapsed.elapsed() > limits.seconds * 1000;
    if ((shouldStop && shouldStop()) || isTooSlow) reply->abort();
  });
  poll.start(kPollMilliseconds);
  // The user can't start anything else meanwhile.
  if (!reply->isFinished()) loop.exec(QEventLoop::ExcludeUserInputEvents);

  page.status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
  page.complete = reply->error() == QNetworkReply::NoError && page.status / 100 == 2;
  const auto login = address.userInfo().isEmpty() ? QUrl::RemoveUserInfo : QUrl::None;
  page.address = FromQt(reply->url().toString(QUrl::FullyEncoded | login));
  const std::string type = FromQt(reply->header(QNetworkRequest::ContentTypeHeader).toString());
  page.type = LowerCase(Trim(SplitAt(type, ";").before));
  page.charset = NamedCharset(type);
  page.retrySeconds = reply->rawHeader("Retry-After").toInt();
  if (page.complete) page.bytes = reply->readAll().toStdString();
  return page;
}

std::optional<std::string> Download(std::string_view url, const std::function<bool()>& shouldStop) {
  FetchedPage page = Fetch(url, shouldStop, kFileLimits);
  return page.complete ? std::optional(std::move(page.bytes)) : std::nullopt;
}

std::optional<std::string> FetchUrlText(std::string_view url, const std::function<bool()>& shouldStop) {
  const FetchedPage page = Fetch(url, shouldStop);
  return page.complete ? std::optional(TextOfPage(page.bytes, page.charset)) : std::nullopt;
}
