#include "platform/screen.h"

#include <xcb/xcb.h>

#include <QDialog>
#include <QMouseEvent>
#include <QPainter>
#include <QScreen>
#include <QTimer>
#include <cstdlib>
#include <memory>

#include "base/text.h"
#include "platform/dialogs.h"
#include "platform/messages.h"
#include "platform/toolkit/native.h"

namespace {

struct Frozen {
  QImage picture;  // in pixels, which a scaled screen has more of than units
  QRect place;     // of one screen, or of all of them

  double Scale() const { return place.width() > 0 ? double(picture.width()) / place.width() : 1; }
  QRect Pixels(const QRect& area) const {
    const double scale = Scale();
    const QPoint corner = area.topLeft() - place.topLeft();
    return {qRound(corner.x() * scale), qRound(corner.y() * scale), std::max(1, qRound(area.width() * scale)),
            std::max(1, qRound(area.height() * scale))};
  }
};

// The menu that asked for the picture is closed already, but still to be seen until it has faded and all windows below
// it, also those of others, are painted again.
void LetMenusVanish() {
  constexpr int kLongEnough = 300;
  QEventLoop loop;
  QTimer::singleShot(kLongEnough, &loop, &QEventLoop::quit);
  loop.exec(QEventLoop::ExcludeUserInputEvents);
}

// Only the X server lets a program see what others draw; elsewhere the desktop is asked.
Frozen FreezeScreen(bool withChoice) {
  if (Script().on) {
    const QImage picture = ReadPicture(PretendedScreen());
    return {picture, picture.rect()};
  }
  LetMenusVanish();
  QScreen* screen = MainWidget() ? MainWidget()->screen() : QApplication::primaryScreen();
  if (QGuiApplication::platformName() == "xcb") return {screen->grabWindow(0).toImage(), screen->geometry()};
  return {AskDesktopForScreen(withChoice), screen->virtualGeometry()};
}

// Both corners are inside.
bool SavePart(const Frozen& screen, QPoint corner, QPoint other, const std::string& file) {
  const QRect area(QPoint(std::min(corner.x(), other.x()), std::min(corner.y(), other.y())),
                   QPoint(std::max(corner.x(), other.x()), std::max(corner.y(), other.y())) - QPoint(1, 1));
  const QRect part = screen.Pixels(area) & screen.picture.rect();
  return !part.isEmpty() && screen.picture.copy(part).save(ToQt(file), "PNG");
}

class DragDialog : public QDialog {
 public:
  DragDialog(const Frozen& frozen, const QRect& place) : QDialog(nullptr, Qt::FramelessWindowHint), frozen_(frozen) {
    setGeometry(place);
    setWindowState(Qt::WindowFullScreen);
    setCursor(Qt::CrossCursor);
  }
  // In the coordinates of all screens: the desktop decides which one it covers.
  QPoint Start() const { return start_ + screen()->geometry().topLeft(); }
  QPoint End() const { return end_ + screen()->geometry().topLeft(); }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.drawImage(rect(), frozen_.picture, frozen_.Pixels(screen()->geometry()));
    if (!dragging_) return;
    painter.setPen(QPen(Qt::white, 3));
    painter.drawRect(QRect(start_, end_));
    painter.setPen(QPen(Qt::black, 1));
    painter.drawRect(QRect(start_, end_));
  }
  void mousePressEvent(QMouseEvent* event) override {
    if (event->button() != Qt::LeftButton) return reject();
    start_ = end_ = event->position().toPoint();
    dragging_ = true;
  }
  void mouseMoveEvent(QMouseEvent* event) override {
    end_ = event->position().toPoint();
    update();
  }
  void mouseReleaseEvent(QMouseEvent* event) override {
    end_ = event->position().toPoint();
    if (dragging_) accept();
  }

 private:
  const Frozen& frozen_;
  QPoint start_, end_;
  bool dragging_ = false;
};

template <class Reply>
using Owned = std::unique_ptr<Reply, decltype(&std::free)>;

// With the frame that the window manager has put around it.
QRect FrontWindow() {
  const auto* x11 = qApp->nativeInterface<QNativeInterface::QX11Application>();
  if (!x11 || !x11->connection()) return {};
  xcb_connection_t* display = x11->connection();
  const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(display)).data->root;
  constexpr std::string_view kName = "_NET_ACTIVE_WINDOW";
  const Owned<xcb_intern_atom_reply_t> atom(
      xcb_intern_atom_reply(display, xcb_intern_atom(display, 1, kName.size(), kName.data()), nullptr), std::free);
  if (!atom) return {};
  const Owned<xcb_get_property_reply_t> active(
      xcb_get_property_reply(display, xcb_get_property(display, 0, root, atom->atom, XCB_ATOM_WINDOW, 0, 1), nullptr),
      std::free);
  if (!active || xcb_get_property_value_length(active.get()) < int(sizeof(xcb_window_t))) return {};
  xcb_window_t window = *static_cast<xcb_window_t*>(xcb_get_property_value(active.get()));
  for (;;) {
    const Owned<xcb_query_tree_reply_t> tree(xcb_query_tree_reply(display, xcb_query_tree(display, window), nullptr),
                                             std::free);
    if (!tree) return {};
    if (tree->parent == root || tree->parent == 0) break;
    window = tree->parent;
  }
  const Owned<xcb_get_geometry_reply_t> place(
      xcb_get_geometry_reply(display, xcb_get_geometry(display, window), nullptr), std::free);
  return place ? QRect(place->x, place->y, place->width, place->height) : QRect();
}

}  // namespace

std::string& PretendedScreen() {
  static std::string picture;
  return picture;
}

ScreenCapture CaptureDraggedArea(const std::string& pngFile) {
  StartToolkit();
  const Frozen screen = FreezeScreen(false);
  if (screen.picture.isNull()) return {ScreenCapture::Refused};
  QPoint start, end;
  if (Script().on) {
    const std::vector<std::string> numbers =
        Split(AnswerOfScript(Say("画面の範囲", "Area of the screen")).value_or(""), ",");
    if (numbers.size() != 4) return {ScreenCapture::Cancelled};
    const auto at = [&](size_t index) { return ToNumber(Trim(numbers[index])).value_or(0); };
    start = {at(0), at(1)};
    end = {at(2), at(3)};
  } else {
    DragDialog dialog(screen, (MainWidget() ? MainWidget()->screen() : QApplication::primaryScreen())->geometry());
    if (dialog.exec() != QDialog::Accepted) return {ScreenCapture::Cancelled};
    start = dialog.Start();
    end = dialog.End();
  }
  const QPoint size = end - start;
  if (!SavePart(screen, start, end, pngFile)) return {ScreenCapture::Cancelled};
  return {ScreenCapture::Taken, std::abs(size.x()), std::abs(size.y())};
}

ScreenCapture CaptureFrontWindow(const std::string& pngFile) {
  StartToolkit();
  const Frozen screen = FreezeScreen(true);
  if (screen.picture.isNull()) return {ScreenCapture::Refused};
  const QRect window = Script().on
                           ? QRect()
                           : FrontWindow().translated(-screen.place.topLeft() * screen.Scale()) & screen.picture.rect();
  const QImage part = screen.picture.copy(window.isEmpty() ? screen.picture.rect() : window);
  if (!part.save(ToQt(pngFile), "PNG")) return {ScreenCapture::Refused};
  return {ScreenCapture::Taken, part.width(), part.height()};
}
