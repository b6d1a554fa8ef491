#include "platform/window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QDialog>
#include <QDropEvent>
#include <QMenuBar>
#include <QMimeData>
#include <QPainter>
#include <QPainterPath>
#include <QPixmap>
#include <QScreen>
#include <QWindow>
#include <algorithm>

#include "platform/toolkit/native.h"

namespace {

QPointer<QWidget> mainWidget;

// Files stay where they are. Some programs would delete theirs after a move.
void TakeCopy(QDropEvent& event) {
  const bool isOffered = event.possibleActions() & Qt::CopyAction;
  event.setDropAction(isOffered ? Qt::CopyAction : event.proposedAction());
  event.accept();
}

class MainWindowWidget : public QWidget {
 public:
  explicit MainWindowWidget(Window& owner) : owner(owner), menuBar(this), client(this) {
    setAcceptDrops(true);
    menuBar.setNativeMenuBar(false);
  }

  void Arrange() {
    const int menuHeight = menuBar.actions().isEmpty() ? 0 : std::max(0, menuBar.heightForWidth(width()));
    menuBar.setGeometry(0, 0, width(), menuHeight);
    const QRect place(0, menuHeight, width(), height() - menuHeight);
    if (client.geometry() == place) return;
    client.setGeometry(place);
    if (owner.onResize) owner.onResize();
  }

 protected:
  // The first web page brings a surface of another kind, for which the toolkit makes the system's window anew. The new
  // one knows neither that it is maximised nor what it shrinks to.
  bool event(QEvent* event) override {
    if (event->type() == QEvent::WinIdChange && internalWinId() && isVisible() && isMaximized()) {
      windowHandle()->setGeometry(normalGeometry());
      if (isFramePlace) windowHandle()->setFramePosition(normalGeometry().topLeft());
      windowHandle()->setWindowState(Qt::WindowMaximized);
    }
    return QWidget::event(event);
  }

  void resizeEvent(QResizeEvent*) override { Arrange(); }

  void moveEvent(QMoveEvent*) override {
    if (owner.onMoved && HasScreen() && isVisible()) owner.onMoved();
  }

  void closeEvent(QCloseEvent* event) override {
    if (owner.onMayClose && !owner.onMayClose()) return event->ignore();
    event->accept();
    if (owner.onClosed) owner.onClosed();
  }

  void changeEvent(QEvent* event) override {
    if (event->type() == QEvent::WindowStateChange && !isMaximized()) isFramePlace = false;
    if (event->type() == QEvent::ActivationChange && !isActiveWindow() && owner.onDeactivate) owner.onDeactivate();
    QWidget::changeEvent(event);
  }

  void dragEnterEvent(QDragEnterEvent* event) override {
    if (owner.onFilesDropped && event->mimeData()->hasUrls()) TakeCopy(*event);
  }

  void dropEvent(QDropEvent* event) override { DropOnMainWidget(*this, *event); }

 public:
  Window& owner;
  QMenuBar menuBar;
  QWidget client;
  std::string caption;        // as it was given
  bool isFramePlace = false;  // the normal geometry: it was maximised before it had a frame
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

void DropOnMainWidget(const QWidget& place, QDropEvent& event) {
  const std::vector<std::string> files = DroppedFiles(*event.mimeData());
  auto* window = static_cast<MainWindowWidget*>(mainWidget.data());
  if (files.empty() || !window || !window->owner.onFilesDropped) return;
  TakeCopy(event);
  const QPoint point = window->client.mapFromGlobal(place.mapToGlobal(event.position().toPoint()));
  window->owner.onFilesDropped(files, {point.x(), point.y()});
}

Window::Window(std::string name, std::string_view caption) : Control(std::move(name)) {
  auto* widget = new MainWindowWidget(*this);
  NativeControl::Attach(*this, widget);
  native_->body = &widget->client;
  mainWidget = widget;
  widget->setWindowIcon(ProgramIcon());
  SetText(caption);
}

std::string Window::Text() const { return Main(*this).caption; }
void Window::SetText(std::string_view caption) {
  Main(*this).caption = caption;
  Main(*this).setWindowTitle(DrawnWords(caption));
}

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
bool Window::Maximised() const { return Main(*this).isMaximized(); }

void Window::Maximise() {
  if (!Main(*this).isVisible()) Main(*this).isFramePlace = true;
  Main(*this).setWindowState(Qt::WindowMaximized);
}

Rect Window::NormalBounds() const {
  const MainWindowWidget& window = Main(*this);
  const QRect bounds = window.normalGeometry();
  if (!bounds.isValid() || !Maximised()) return Bounds();
  // The place of a window is that of its frame.
  const QPoint frame = window.isFramePlace ? QPoint() : window.geometry().topLeft() - window.pos();
  return {bounds.x() - frame.x(), bounds.y() - frame.y(), bounds.width(), bounds.height()};
}

void Window::SetBoundsOnScreen(const Rect& bounds, int titleBar) {
  const QRect wanted(bounds.left, bounds.top, bounds.width, 1);
  QRect screen = QApplication::primaryScreen()->availableGeometry();
  int most = 0;  // of the title that any screen shows
  for (const QScreen* each : QApplication::screens()) {
    const QRect seen = each->availableGeometry() & wanted;
    if (seen.width() > most) most = seen.width(), screen = each->availableGeometry();
  }
  const int width = std::min(bounds.width, screen.width());
  const int height = std::min(bounds.height, screen.height() - titleBar);
  SetBounds({std::clamp(bounds.left, screen.left(), screen.right() + 1 - width),
             std::clamp(bounds.top, screen.top(), screen.bottom() + 1 - titleBar - height), width, height});
}

void Window::Raise() {
  if (!HasScreen() || !Main(*this).isVisible()) return;
  Main(*this).raise();
  Main(*this).activateWindow();
}

void Window::SetStayOnTop(bool stay) {
  const bool shown = Main(*this).isVisible();
  Main(*this).setWindowFlag(Qt::WindowStaysOnTopHint, stay);
  if (shown) Main(*this).show();  // changing the flag hides it
}

void Window::Close() { Main(*this).close(); }

bool Window::SavePicture(const std::string& file) {
  QWidget* shown = &Main(*this);
  for (QWidget* each : QApplication::topLevelWidgets()) {
    if (each->isVisible() && qobject_cast<QDialog*>(each)) shown = each;
  }
  return shown->grab().save(ToQt(file));
}
