#include "platform/window.h"

#include <dlfcn.h>

#include <QClipboard>
#include <QCloseEvent>
#include <QDropEvent>
#include <QFileInfo>
#include <QLibraryInfo>
#include <QMenuBar>
#include <QMimeData>
#include <QPainter>
#include <QPainterPath>
#include <QPixmap>
#include <QScreen>
#include <QTimer>
#include <QTranslator>
#include <cstdio>
#include <map>

#include "platform/clock.h"
#include "platform/native.h"

namespace {

QPointer<QWidget> mainWidget;

// Asks the display server itself: the toolkit ends the program when it can't reach it.
bool CanReachX() {
  if (qEnvironmentVariableIsEmpty("DISPLAY")) return false;
  void* library = dlopen("libxcb.so.1", RTLD_LAZY | RTLD_LOCAL);
  if (!library) return false;
  const auto connect = reinterpret_cast<void* (*)(const char*, int*)>(dlsym(library, "xcb_connect"));
  const auto hasError = reinterpret_cast<int (*)(void*)>(dlsym(library, "xcb_connection_has_error"));
  const auto disconnect = reinterpret_cast<void (*)(void*)>(dlsym(library, "xcb_disconnect"));
  if (!connect || !hasError || !disconnect) return false;
  void* connection = connect(nullptr, nullptr);
  const bool reached = connection && !hasError(connection);
  if (connection) disconnect(connection);
  return reached;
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

bool hasScreen = false;
bool quitting = false;

class MainWindowWidget : public QWidget {
 public:
  explicit MainWindowWidget(Window& owner) : owner_(owner), menuBar(this), client(this) {
    setAcceptDrops(true);
    menuBar.setNativeMenuBar(false);
  }

  void Arrange() {
    const int menuHeight = menuBar.actions().isEmpty() ? 0 : menuBar.heightForWidth(width());
    menuBar.setGeometry(0, 0, width(), std::max(0, menuHeight));
    const QRect place(0, std::max(0, menuHeight), width(), height() - std::max(0, menuHeight));
    if (client.geometry() == place) return;
    client.setGeometry(place);
    if (owner_.onResize) owner_.onResize();
  }

 protected:
  void resizeEvent(QResizeEvent*) override { Arrange(); }

  void closeEvent(QCloseEvent* event) override {
    if (owner_.onMayClose && !owner_.onMayClose()) return event->ignore();
    event->accept();
    if (owner_.onClosed) owner_.onClosed();
  }

  void changeEvent(QEvent* event) override {
    if (event->type() == QEvent::ActivationChange && !isActiveWindow() && owner_.onDeactivate) owner_.onDeactivate();
    QWidget::changeEvent(event);
  }

  void dragEnterEvent(QDragEnterEvent* event) override {
    if (owner_.onFilesDropped && event->mimeData()->hasUrls()) event->acceptProposedAction();
  }

  void dropEvent(QDropEvent* event) override {
    const std::vector<std::string> files = DroppedFiles(*event->mimeData());
    if (files.empty() || !owner_.onFilesDropped) return;
    event->acceptProposedAction();
    const QPoint point = mapToGlobal(event->position().toPoint());
    owner_.onFilesDropped(files, {point.x(), point.y()});
  }

 private:
  Window& owner_;

 public:
  QMenuBar menuBar;
  QWidget client;
};

// A small outline.
QIcon ProgramIcon() {
  QPixmap pixmap(64, 64);
  pixmap.fill(Qt::transparent);
  QPainter painter(&pixmap);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(64 / 14.0, 64 / 14.0);
  painter.setBrush(QColor(0x2F6FD0));
  painter.setPen(Qt::NoPen);
  painter.drawRoundedRect(QRectF(0.5, 0.5, 13, 13), 3, 3);
  painter.strokePath(ReadSign("M3 3.5 L8 3.5 M4 3.5 L4 10.5 L6 10.5 M4 7 L6 7 M7 7 L11 7 M7 10.5 L11 10.5"),
                     QPen(Qt::white, 1.1, Qt::SolidLine, Qt::RoundCap));
  return pixmap;
}

MainWindowWidget& Main(const Window& window) { return *WidgetOf<MainWindowWidget>(window); }

std::map<std::string, Timer*, std::less<>>& Timers() {
  static auto& timers = *new std::map<std::string, Timer*, std::less<>>;
  return timers;
}

}  // namespace

QWidget* MainWidget() { return mainWidget; }

QMenuBar* MainMenuBar() { return mainWidget ? &static_cast<MainWindowWidget*>(mainWidget.data())->menuBar : nullptr; }

void ArrangeMainWidget() {
  if (mainWidget) static_cast<MainWindowWidget*>(mainWidget.data())->Arrange();
}

std::vector<std::string> DroppedFiles(const QMimeData& data) {
  std::vector<std::string> files;
  for (const QUrl& url : data.urls()) files.push_back(FromQt(url.isLocalFile() ? url.toLocalFile() : url.toString()));
  return files;
}

Window::Window(std::string name, std::string_view caption) : Control(std::move(name)) {
  auto* widget = new MainWindowWidget(*this);
  NativeControl::Attach(*this, widget);
  native_->body = &widget->client;
  mainWidget = widget;
  widget->setWindowIcon(ProgramIcon());
  SetText(caption);
}

std::string Window::Text() const { return FromQt(Main(*this).windowTitle()); }
void Window::SetText(std::string_view caption) { Main(*this).setWindowTitle(ToQt(caption)); }

int Window::ClientWidth() const {
  Main(*this).Arrange();
  return Main(*this).client.width();
}

int Window::ClientHeight() const {
  Main(*this).Arrange();
  return Main(*this).client.height();
}

void Window::Show() {
  SetVisible(true);
  Raise();
}

void Window::Minimise() { Main(*this).showMinimized(); }
void Window::Restore() { Main(*this).showNormal(); }
bool Window::Minimised() const { return Main(*this).isMinimized(); }
bool Window::Maximised() const { return Main(*this).isMaximized(); }

void Window::SetMaximised(bool maximised) {
  Main(*this).setWindowState(Main(*this).windowState().setFlag(Qt::WindowMaximized, maximised));
}

Rect Window::NormalBounds() const {
  const QRect bounds = Main(*this).normalGeometry();
  if (!bounds.isValid() || !Maximised()) return Bounds();
  return {bounds.x(), bounds.y(), bounds.width(), bounds.height()};
}

void Window::Raise() {
  if (!hasScreen || !Main(*this).isVisible()) return;
  Main(*this).raise();
  Main(*this).activateWindow();
}

void Window::SetStayOnTop(bool stay) {
  const bool shown = Main(*this).isVisible();
  Main(*this).setWindowFlag(Qt::WindowStaysOnTopHint, stay);
  if (shown) Main(*this).show();  // changing the flag hides it
}

void Window::Close() { Main(*this).close(); }
bool Window::SavePicture(const std::string& file) { return Main(*this).grab().save(ToQt(file)); }

bool HasScreen() {
  StartToolkit();
  return hasScreen;
}

void InitToolkit(int& argc, char** argv) {
  if (qApp) return;
  hasScreen = FindScreen();
  if (!hasScreen) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
  }
  // What the toolkit remarks on its surroundings helps no user.
  qInstallMessageHandler([](QtMsgType type, const QMessageLogContext&, const QString& text) {
    if (type == QtCriticalMsg || type == QtFatalMsg) std::fprintf(stderr, "%s\n", qPrintable(text));
  });
  QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);  // the browser engine asks for it when it starts
  new QApplication(argc, argv);
  QApplication::setQuitOnLastWindowClosed(false);
  // Where this is the only Japanese font, it also gets to write the letters of menus and buttons, like a typewriter.
  if (QFont font = QApplication::font(); QFontInfo(font).family().startsWith("IPA")) {
    font.setFamilies({"DejaVu Sans", font.family()});
    QApplication::setFont(font);
  }
  if (auto* ownTexts = new QTranslator(qApp);  // of file dialogs and the like
      UserIsInJapan() && ownTexts->load("qtbase_ja", QLibraryInfo::path(QLibraryInfo::TranslationsPath))) {
    QApplication::installTranslator(ownTexts);
  }
  QObject::connect(qApp, &QApplication::focusChanged, [](QWidget*, QWidget* now) {
    if (!now) return;  // another program is in front: the focus comes back to where it was
    NativeControl* native = NativeControl::Of(now);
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
void QuitEventLoop(int status) {
  quitting = true;
  QApplication::exit(status);
}
bool IsQuitting() { return quitting; }

void ProcessEvents() {
  QApplication::processEvents();
  QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

ScreenSize GetScreenSize() {
  StartToolkit();
  const QRect screen = QApplication::primaryScreen()->availableGeometry();
  return {screen.width(), screen.height()};
}

BusyCursor::BusyCursor() { QApplication::setOverrideCursor(Qt::WaitCursor); }
BusyCursor::~BusyCursor() { QApplication::restoreOverrideCursor(); }

struct Timer::Impl {
  std::string name;
  std::function<void()> tick;
  QTimer timer = QTimer();
};

Timer::Timer(std::string name, int milliseconds, std::function<void()> tick) {
  StartToolkit();
  impl_ = new Impl{std::move(name), std::move(tick)};
  impl_->timer.setInterval(milliseconds);
  QObject::connect(&impl_->timer, &QTimer::timeout, [this] { FireNow(); });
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

std::string ClipboardText() {
  StartToolkit();
  return FromQt(QApplication::clipboard()->text().replace("\r\n", "\n"));
}

void SetClipboardText(std::string_view text) {
  StartToolkit();
  QApplication::clipboard()->setText(ToQt(text));
}

void Beep() {
  if (HasScreen()) QApplication::beep();
}
