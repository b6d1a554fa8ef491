// The toolkit's side of the controls. For the sources of this folder alone.
#pragma once

#include <QAccessible>
#include <QApplication>
#include <QImage>
#include <QPointer>
#include <QString>
#include <QWidget>
#include <vector>

#include "base/state_mark.h"
#include "platform/control.h"

class QDropEvent;
class QKeyEvent;
class QLineEdit;
class QMenuBar;
class QMimeData;
class QNetworkCookie;
class QPainter;
class QPainterPath;

inline QString ToQt(std::string_view text) { return QString::fromUtf8(text.data(), qsizetype(text.size())); }
// Words of the interface as they are drawn: half-width kana, which texts keep, are hard to read.
QString DrawnWords(std::string_view words);
QString QuestionWords(std::string_view text);  // that names and pages from elsewhere may stand in
inline std::string FromQt(const QString& text) { return text.toStdString(); }

// A program and a unit test alike may make a control first: the toolkit starts when it is needed.
void StartToolkit();

struct NativeControl {
  Control& owner;
  QPointer<QWidget> widget;            // its parent may have taken it along
  QPointer<QWidget> surface = {};      // gets the mouse; the widget itself for most
  QPointer<QWidget> body = {};         // holds the children; the widget itself for most
  bool editorOpen = false;             // a text editor of its own has the keyboard
  std::function<void()> endEdit = {};  // closes that editor and keeps what it says

  // Gives a new control its widget, which it owns from then on.
  static void Attach(Control& control, QWidget* widget, QWidget* surface = nullptr);
  static NativeControl* Of(QWidget* widget);  // the control that the widget belongs to, or null
};

template <class Kind>
Kind* WidgetOf(const Control& control) {
  return static_cast<Kind*>(control.Native().widget.data());
}

// Passes a signal on to the control's owner, if that listens.
template <class Widget, class Signal>
void TellOwner(Widget* widget, Signal signal, const std::function<void()>& listens) {
  QObject::connect(widget, signal, [&listens] {
    if (listens) listens();
  });
}

// The font of trees and text panels; without a family the usual one of even width.
QFont TextFont(std::string_view family, int points);

// Dialogs are laid out for the usual font; with a larger one they grow as a whole.
double DialogScale();
void KeepOnScreen(QObject* shown);  // those of the toolkit can open larger than a small screen

// The colour of what is written on a background.
QColor InkOn(const QColor& background);
// Black is what nobody chose: then the desktop has its own shade, and a chosen background the ink that can be read
// there.
void ColourText(QWidget& widget, Colour text, Colour background);

inline constexpr char kRowMime[] = "application/x-qz-row";  // of what is dragged out of a tree

void MoveFocus(Control* control);  // changes the value and tells both sides
QWidget* MainWidget();             // the main window, or null
std::string KeyName(int key, Qt::KeyboardModifiers modifiers);
Modifiers ModifiersOf(Qt::KeyboardModifiers keys);
// By a service of the desktop. Null when there is none, or the user refuses. With a choice he says what is to be seen.
QImage AskDesktopForScreen(bool withChoice);
QImage ReadPicture(const std::string& file);  // upright, whatever its name says of its format; null when it is none

QMenuBar* MainMenuBar();
void ArrangeMainWidget();
std::vector<std::string> DroppedFiles(const QMimeData& data);
void DropOnMainWidget(const QWidget& place, QDropEvent& event);  // files that fell on a part of it
int PagesLoading();
void KeepBrowserCookie(const QNetworkCookie& cookie);
void DropBrowserCookie(const QNetworkCookie& cookie);
QList<QNetworkCookie> BrowserCookies();  // safe from a worker
void KeepBrowserLogin(const QUrl& url);  // what stands before its server, if anything
QUrl WithBrowserLogin(QUrl url);

// Selections in one line of text, in bytes.
struct ByteRange {
  size_t start = 0, length = 0;
};
ByteRange SelectionIn(const QLineEdit& edit);
void SelectIn(QLineEdit& edit, size_t start, size_t length);
// The toolkit cuts a long text that is put into a field, without a word.
void LetHoldAll(QLineEdit& edit);
void WatchField(QLineEdit& edit);  // for WhenFieldsGrow
// Who copies a cell or a whole line gets its end, too. No field shows it, and a name, a number or a word to search for
// would hold it.
void LeaveOutLineEnds(QLineEdit& edit);

// Drawings on a grid of 14 by 14, crisp at any size.
QPainterPath ReadSign(std::string_view sign);
void DrawNodePicture(QPainter& painter, const QRectF& place, int picture);
void DrawStateMark(QPainter& painter, const QRectF& place, StateMark mark);

// What a widget draws without a widget for each, like the rows of a tree: told to screen readers by spoken.cpp.
struct DrawnItem {
  QString name, description = {};
  QRect onScreen;
  QAccessible::State state = {};
};
class DrawnItems {
 public:
  DrawnItems(QAccessible::Role listRole, QAccessible::Role itemRole) : listRole(listRole), itemRole(itemRole) {}
  virtual ~DrawnItems() = default;
  virtual int ItemCount() = 0;
  virtual void* ItemAt(int index) = 0;
  virtual int IndexOfItem(void* item) = 0;  // -1 once it is gone
  virtual void* ItemUnder(QPoint screenPoint) = 0;
  virtual void* CurrentItem() = 0;
  virtual DrawnItem Describe(void* item) = 0;
  virtual void UseItem(void* item, bool toggle) = 0;  // as a click does, on its arrow to fold it
  const QAccessible::Role listRole, itemRole;
};
QAccessibleInterface* SpeakControl(const QString&, QObject* object);
void TellOfCurrentItem(QWidget* widget);
void NameFields(const QWidget& dialog);
bool IsStrayMnemonic(const QKeyEvent& event);  // a letter with Alt that no menu or button has: it types nothing

struct EventTarget : QObject {
  using Function = std::function<bool(QObject*, QEvent*)>;
  explicit EventTarget(QObject* parent, Function function) : QObject(parent), function(std::move(function)) {}
  bool eventFilter(QObject* object, QEvent* event) override { return function(object, event); }
  Function function;
};
