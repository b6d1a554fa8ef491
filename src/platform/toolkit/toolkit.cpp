#include "platform/toolkit.h"

#include <malloc.h>
#include <xcb/xcb.h>

#include <QEventLoop>
#include <QFileInfo>
#include <QLabel>
#include <QLibraryInfo>
#include <QLineEdit>
#include <QMenuBar>
#include <QScreen>
#include <QTimer>
#include <QTranslator>
#include <cstdio>
#include <map>

#include "base/japanese.h"
#include "platform/delay_loading.h"
#include "platform/dialogs.h"
#include "platform/known_controls.h"
#include "platform/messages.h"
#include "platform/toolkit/native.h"

namespace {

// Asks the display server itself: the toolkit ends the program when it can't reach it.
bool CanReachX() {
  if (qEnvironmentVariableIsEmpty("DISPLAY")) return false;
  xcb_connection_t* display = xcb_connect(nullptr, nullptr);
  const bool isReached = !xcb_connection_has_error(display);
  xcb_disconnect(display);
  return isReached;
}

bool CanReachWayland() {
  const QString name = qEnvironmentVariable("WAYLAND_DISPLAY");
  if (name.isEmpty()) return false;
  const QString socket = name.startsWith('/') ? name : qEnvironmentVariable("XDG_RUNTIME_DIR") + '/' + name;
  const QString plugins = QLibraryInfo::path(QLibraryInfo::PluginsPath) + "/platforms/";
  return QFileInfo::exists(socket) && QFileInfo::exists(plugins + "libqwayland-generic.so");
}

bool FindScreen() {
  const QByteArray platform = qgetenv("QT_QPA_PLATFORM");
  if (platform.startsWith("offscreen") || platform.startsWith("minimal")) return false;
  if (!platform.isEmpty() && !platform.startsWith("xcb") && !platform.startsWith("wayland")) return true;
  return CanReachX() || CanReachWayland();
}

// What the toolkit's own Japanese texts leave in English: kinds of files in its dialogs.
class MissingWords : public QTranslator {
 public:
  using QTranslator::QTranslator;
  bool isEmpty() const override { return false; }
  QString translate(const char* context, const char* source, const char*, int) const override {
    if (!QByteArrayView(context).endsWith("FileIconProvider")) return {};
    constexpr std::pair<std::string_view, const char*> words[] = {
        {"Folder", "フォルダー"}, {"File", "ファイル"}, {"%1 File", "%1 ファイル"}, {"Drive", "ドライブ"}};
    for (const auto& [english, japanese] : words) {
      if (source == english) return QString::fromUtf8(japanese);
    }
    return {};
  }
};

// A key that is let go still counts itself: the keyboard knows better.
Modifiers KeysWith(const QEvent& event) {
  if (!event.spontaneous() || !event.isInputEvent()) return Controls().heldKeys;
  if (event.type() == QEvent::KeyRelease) return {};
  return ModifiersOf(static_cast<const QInputEvent&>(event).modifiers());
}

// What each widget of a kind gets, also those that the toolkit makes for its own dialogs. Names and pages from
// elsewhere stand in hints and questions. What looks like HTML is words there, too: drawn as such it would read the
// files that it names. Each of these texts is a label, which is polished before it has its size.
void Prepare(QObject* receiver, const QEvent& event) {
  if (event.type() != QEvent::Polish) return;
  if (auto* label = qobject_cast<QLabel*>(receiver)) label->setTextFormat(Qt::PlainText);
  if (auto* field = qobject_cast<QLineEdit*>(receiver)) LeaveOutLineEnds(*field);
}

// A click or a drop that no command stands behind ends like one that misses a module.
class Application : public QApplication {
 public:
  using QApplication::QApplication;
  bool notify(QObject* receiver, QEvent* event) override {
    const HeldWithInput held(KeysWith(*event));
    Prepare(receiver, *event);
    if (event->type() == QEvent::Show) KeepOnScreen(receiver);
    try {
      return QApplication::notify(receiver, event);
    } catch (const MissingModule& missing) {
      ShowWarning(missing.what());
      return true;
    }
  }
};

bool hasScreen = false;
bool quitting = false;

std::map<std::string, Timer*, std::less<>>& Timers() {
  static auto& timers = *new std::map<std::string, Timer*, std::less<>>;
  return timers;
}

}  // namespace

QString DrawnWords(std::string_view words) { return ToQt(ToFullWidth(words)); }

bool HasScreen() {
  StartToolkit();
  return hasScreen;
}

void InitToolkit(int& argc, char** argv) {
  if (qApp) return;
  // Sources and outlines are written again and again: memory for texts of their size is kept until the next one.
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  mallopt(M_TRIM_THRESHOLD, 64 << 20);
  hasScreen = FindScreen();
  if (!hasScreen) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
  }
  // What the toolkit remarks on its surroundings helps no user.
  qInstallMessageHandler([](QtMsgType type, const QMessageLogContext&, const QString& text) {
    if (type == QtCriticalMsg || type == QtFatalMsg) std::fprintf(stderr, "%s\n", qPrintable(text));
  });
  new Application(argc, argv);
  toolkitRuns = true;
  WaitForFonts();
  QAccessible::installFactory(SpeakControl);
  QApplication::setQuitOnLastWindowClosed(false);
  // Where one of these is the only Japanese font, it also gets to write menus and buttons, like a typewriter.
  const QString family = QFontInfo(QApplication::font()).family();
  if (QFont font = QApplication::font(); family.startsWith("IPA") || family.startsWith("VL ")) {
    font.setFamilies({"DejaVu Sans", "VL PGothic", font.family()});
    QApplication::setFont(font);
  }
  if (UserIsInJapan()) QApplication::installTranslator(new MissingWords(qApp));
  if (auto* ownTexts = new QTranslator(qApp);  // of file dialogs and the like
      UserIsInJapan() && ownTexts->load("qtbase_ja", QLibraryInfo::path(QLibraryInfo::TranslationsPath))) {
    QApplication::installTranslator(ownTexts);
  }
  QObject::connect(qApp, &QApplication::focusChanged, [](QWidget*, QWidget* now) {
    // Another program is in front, a menu is chosen from, or the toolkit asks in a dialog of its own: the focus comes
    // back to where it was.
    if (!now || qobject_cast<QMenuBar*>(now)) return;
    NativeControl* native = NativeControl::Of(now);
    if (native && native->widget->window() != now->window()) return;
    MoveFocus(native ? &native->owner : nullptr);
  });
}

void StartToolkit() {
  if (qApp) return;
  static int argc = 1;
  static char name[] = "qz";
  static char* argv[] = {name, nullptr};
  InitToolkit(argc, argv);
}

int RunEventLoop() { return QApplication::exec(); }
void QuitEventLoop() {
  quitting = true;
  QApplication::exit();
}
bool IsQuitting() { return quitting; }

void ProcessEvents() {
  QApplication::processEvents();
  QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

ScreenSize SizeOfScreen() {
  const QRect screen = QApplication::primaryScreen()->availableGeometry();
  return {screen.width(), screen.height()};
}

void BusyCursor::ShowHourglass(bool on) {
  if (hasScreen) on ? QApplication::setOverrideCursor(Qt::WaitCursor) : QApplication::restoreOverrideCursor();
}

struct Timer::Impl {
  std::string name;
  std::function<void()> tick;
  QTimer timer = QTimer();
};

static bool IsInput(const QEvent& event) {
  return (event.type() >= QEvent::MouseButtonPress && event.type() <= QEvent::KeyRelease) ||
         event.type() == QEvent::Wheel;
}

Timer::Timer(std::string name, int milliseconds, std::function<void()> tick, Waits waits) {
  StartToolkit();
  impl_ = new Impl{std::move(name), std::move(tick)};
  impl_->timer.setInterval(milliseconds);
  QObject::connect(&impl_->timer, &QTimer::timeout, [this] { FireNow(); });
  if (waits == Waits::ForRest) {
    qApp->installEventFilter(new EventTarget(&impl_->timer, [this](QObject*, QEvent* event) {
      if (Enabled() && IsInput(*event)) SetEnabled(true);  // from now on
      return false;
    }));
  }
  Timers()[impl_->name] = this;
}

Timer::~Timer() {
  if (FindTimer(impl_->name) == this) Timers().erase(impl_->name);
  delete impl_;
}

void Timer::SetEnabled(bool enabled) { enabled ? impl_->timer.start() : impl_->timer.stop(); }
bool Timer::Enabled() const { return impl_->timer.isActive(); }
void Timer::FireNow() { impl_->tick(); }

Timer* FindTimer(std::string_view name) {
  const auto entry = Timers().find(name);
  return entry == Timers().end() ? nullptr : entry->second;
}

void Beep() {
  if (HasScreen()) QApplication::beep();
}

bool WaitSeconds(int seconds) {
  if (!Script().on) {
    QEventLoop loop;
    QTimer::singleShot(seconds * 1000, &loop, &QEventLoop::quit);
    QObject::connect(qApp, &QCoreApplication::aboutToQuit, &loop, &QEventLoop::quit);
    loop.exec();
  }
  return !IsQuitting();
}
