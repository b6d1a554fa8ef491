// The desktop's own service for what a program may not do by itself.
#include <QDBusConnection>
#include <QDBusMessage>
#include <QEventLoop>
#include <QFile>
#include <QTimer>
#include <QUrl>

#include "platform/toolkit/native.h"

namespace {

// Waits for the answer to a request.
class PortalReply : public QObject {
  Q_OBJECT
 public:
  QEventLoop loop;
  QVariantMap results;  // empty: refused

 public slots:
  void Take(uint response, const QVariantMap& answer) {
    if (response == 0) results = answer;
    loop.quit();
  }
};

}  // namespace

QImage AskDesktopForScreen(bool withChoice) {
  QDBusConnection bus = QDBusConnection::sessionBus();
  if (!bus.isConnected()) return {};
  static int number = 0;  // a desktop answers each token once
  const QString service = "org.freedesktop.portal.Desktop", token = "qz_screen" + QString::number(++number);
  const QString caller = bus.baseService().mid(1).replace('.', '_');
  // The answer can be quicker than the reply to the call, so its place is listened to before.
  PortalReply reply;
  bus.connect(service, "/org/freedesktop/portal/desktop/request/" + caller + "/" + token,
              "org.freedesktop.portal.Request", "Response", &reply, SLOT(Take(uint, QVariantMap)));
  QDBusMessage call = QDBusMessage::createMethodCall(service, "/org/freedesktop/portal/desktop",
                                                     "org.freedesktop.portal.Screenshot", "Screenshot");
  call << QString() << QVariantMap{{"handle_token", token}, {"interactive", withChoice}};
  if (bus.call(call).type() != QDBusMessage::ReplyMessage) return {};
  constexpr int kPatience = 5 * 60 * 1000;  // the user may be asked first
  QTimer::singleShot(kPatience, &reply.loop, &QEventLoop::quit);
  reply.loop.exec();
  const QString file = QUrl(reply.results.value("uri").toString()).toLocalFile();
  if (file.isEmpty()) return {};
  const QImage picture = ReadPicture(FromQt(file));
  QFile::remove(file);  // made for us alone
  return picture;
}

#include "portal_moc.inc"
