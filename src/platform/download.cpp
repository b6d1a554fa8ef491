#include "platform/download.h"

#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>

#include "base/japanese.h"
#include "platform/native.h"

std::optional<std::string> Download(std::string_view url, const std::function<bool()>& shouldStop) {
  const QUrl address = QUrl::fromUserInput(ToQt(url));
  if (address.scheme() != "http" && address.scheme() != "https") return std::nullopt;
  StartToolkit();
  QNetworkAccessManager manager;
  QNetworkRequest request(address);
  request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
  request.setTransferTimeout(30'000);
  QNetworkReply* reply = manager.get(request);

  QEventLoop loop;
  QObject::connect(reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
  QTimer poll;
  if (shouldStop) {
    QObject::connect(&poll, &QTimer::timeout, reply, [&] {
      if (shouldStop()) reply->abort();
    });
    poll.start(100);
  }
  // The user can't start anything else meanwhile.
  if (!reply->isFinished()) loop.exec(QEventLoop::ExcludeUserInputEvents);
  if (reply->error() != QNetworkReply::NoError) return std::nullopt;
  return reply->readAll().toStdString();
}

std::optional<std::string> FetchUrlText(std::string_view url, const std::function<bool()>& shouldStop) {
  const auto bytes = Download(url, shouldStop);
  return bytes ? std::optional(TextOfAnyCode(*bytes)) : std::nullopt;
}
