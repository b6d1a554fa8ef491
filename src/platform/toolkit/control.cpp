#include "platform/control.h"

#include <QContextMenuEvent>
#include <QDialog>
#include <QFontDatabase>
#include <QHash>
#include <QKeyEvent>
#include <QKeySequence>
#include <QMouseEvent>
#include <QtMath>
#include <utility>

#include "base/japanese.h"
#include "base/text.h"
#include "platform/dialogs.h"
#include "platform/input.h"
#include "platform/known_controls.h"
#include "platform/toolkit/native.h"

namespace {

struct KeyNameRow {
  int key;
  const char* name;  // the first name of a key is the one that is shown
};
constexpr KeyNameRow kKeyNames[] = {
    {Qt::Key_Return, "Enter"},      {Qt::Key_Enter, "Enter"},   {Qt::Key_Return, "Return"},
    {Qt::Key_Escape, "Esc"},        {Qt::Key_Escape, "Escape"}, {Qt::Key_Tab, "Tab"},
    {Qt::Key_Backtab, "Tab"},       {Qt::Key_Space, "Space"},   {Qt::Key_Backspace, "Backspace"},
    {Qt::Key_Backspace, "BkSp"},    {Qt::Key_Delete, "Delete"}, {Qt::Key_Delete, "Del"},
    {Qt::Key_Insert, "Insert"},     {Qt::Key_Insert, "Ins"},    {Qt::Key_Home, "Home"},
    {Qt::Key_End, "End"},           {Qt::Key_PageUp, "PageUp"}, {Qt::Key_PageUp, "PgUp"},
    {Qt::Key_PageDown, "PageDown"}, {Qt::Key_PageDown, "PgDn"}, {Qt::Key_Up, "Up"},
    {Qt::Key_Down, "Down"},         {Qt::Key_Left, "Left"},     {Qt::Key_Right, "Right"},
    {Qt::Key_Menu, "Menu"},         {Qt::Key_Plus, "Plus"},
};

struct ParsedKey {
  int key = 0;
  Qt::KeyboardModifiers modifiers;
};

ParsedKey ParseKey(std::string_view text) {
  ParsedKey parsed;
  for (size_t plus; (plus = text.find('+')) != std::string_view::npos && plus + 1 < text.size();) {
    const std::string_view modifier = text.substr(0, plus);
    if (EqualsNoCase(modifier, "Ctrl")) {
      parsed.modifiers |= Qt::ControlModifier;
    } else if (EqualsNoCase(modifier, "Shift")) {
      parsed.modifiers |= Qt::ShiftModifier;
    } else if (EqualsNoCase(modifier, "Alt")) {
      parsed.modifiers |= Qt::AltModifier;
    } else {
      return {};
    }
    text.remove_prefix(plus + 1);
  }
  for (const KeyNameRow& row : kKeyNames) {
    if (EqualsNoCase(text, row.name)) {
      parsed.key = row.key;
      return parsed;
    }
  }
  const QKeySequence sequence = QKeySequence::fromString(ToQt(text), QKeySequence::PortableText);
  if (sequence.count() == 1 && sequence[0].key() != Qt::Key_unknown) parsed.key = sequence[0].key();
  return parsed;
}

bool HandleKey(Control& control, QKeyEvent& event) {
  const std::string name = KeyName(event.key(), event.modifiers());
  if (control.onKey && !name.empty() && control.onKey({name, FromQt(event.text())})) return true;
  return IsStrayMnemonic(event);
}

bool HandleMouse(Control& control, QEvent* event) {
  if (!control.onMouse) return false;
  const auto* pointer = static_cast<QSinglePointEvent*>(event);
  const QPoint place = pointer->position().toPoint(), screen = pointer->globalPosition().toPoint();
  MouseAction action{MouseAction::Move, {place.x(), place.y()}, {screen.x(), screen.y()}};
  action.right = pointer->button() == Qt::RightButton;
  if (event->type() == QEvent::MouseButtonPress) action.kind = MouseAction::Press;
  if (event->type() == QEvent::MouseButtonRelease) action.kind = MouseAction::Release;
  if (event->type() == QEvent::MouseButtonDblClick) action.kind = MouseAction::DoubleClick;
  return control.onMouse(action);
}

bool HandleEvent(Control& control, QObject* object, QEvent* event) {
  NativeControl& native = control.Native();
  const bool isSurface = object == native.surface;
  const bool isInput = event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress;
  if (isInput && beforeInput) beforeInput();
  switch (event->type()) {
    case QEvent::ShortcutOverride:
      // Keys belong to the focused control first; menu letters are the one thing that the toolkit may take.
      if (!(static_cast<QKeyEvent*>(event)->modifiers() & Qt::AltModifier)) event->accept();
      return false;
    case QEvent::KeyPress:
      if (object != native.widget) return false;
      return HandleKey(control, *static_cast<QKeyEvent*>(event));
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove:
      return isSurface && HandleMouse(control, event);
    case QEvent::MouseButtonDblClick:
      if (isSurface && HandleMouse(control, event)) return true;
      if (!isSurface || !control.onDoubleClick || static_cast<QMouseEvent*>(event)->button() != Qt::LeftButton) {
        return false;
      }
      control.onDoubleClick();
      return false;
    case QEvent::ContextMenu: {
      if (!control.onContextMenu) return false;
      const auto* menuEvent = static_cast<QContextMenuEvent*>(event);
      // With the menu key only the event knows of the others that are held.
      const HeldWithInput held(Script().on ? Controls().heldKeys : ModifiersOf(menuEvent->modifiers()));
      control.onContextMenu({menuEvent->globalX(), menuEvent->globalY()});
      event->accept();
      return true;
    }
    default:
      return false;
  }
}

double ScaleOf(const QWidget& widget) { return qobject_cast<QDialog*>(widget.window()) ? DialogScale() : 1; }

}  // namespace

bool IsStrayMnemonic(const QKeyEvent& event) {
  return event.modifiers() == Qt::AltModifier && !event.text().isEmpty() && event.text().front().isPrint();
}

std::string KeyName(int key, Qt::KeyboardModifiers modifiers) {
  std::string name;
  if (modifiers & Qt::ControlModifier) name += "Ctrl+";
  if (modifiers & Qt::AltModifier) name += "Alt+";
  if (modifiers & Qt::ShiftModifier) name += "Shift+";
  for (const KeyNameRow& row : kKeyNames) {
    if (row.key == key) return name + row.name;
  }
  if (key == 0 || key == Qt::Key_unknown || (key >= Qt::Key_Shift && key <= Qt::Key_ScrollLock)) return {};
  return name + FromQt(QKeySequence(key).toString(QKeySequence::PortableText));
}

Modifiers ModifiersOf(Qt::KeyboardModifiers keys) {
  return {bool(keys & Qt::ControlModifier), bool(keys & Qt::ShiftModifier), bool(keys & Qt::AltModifier)};
}

std::string NormalKey(std::string_view key) {
  const ParsedKey parsed = ParseKey(key);
  return parsed.key ? KeyName(parsed.key, parsed.modifiers) : std::string();
}

void NativeControl::Attach(Control& control, QWidget* widget, QWidget* surface) {
  auto* native = new NativeControl{control, widget};
  control.native_ = native;
  native->surface = surface ? surface : widget;
  widget->setObjectName(ToQt(control.Name()));
  widget->setProperty("qzControl", QVariant::fromValue(static_cast<void*>(native)));
  auto* filter = new EventTarget(
      widget, [&control](QObject* object, QEvent* event) { return HandleEvent(control, object, event); });
  widget->installEventFilter(filter);
  if (surface) surface->installEventFilter(filter);
}

NativeControl* NativeControl::Of(QWidget* widget) {
  for (; widget; widget = widget->parentWidget()) {
    const QVariant native = widget->property("qzControl");
    if (native.isValid()) return static_cast<NativeControl*>(native.value<void*>());
  }
  return nullptr;
}

Control::Control(std::string name) : name_(std::move(name)) {
  StartToolkit();
  if (!name_.empty()) Controls().byName[name_] = this;
}

void Control::EndNative() {
  if (native_ && native_->widget) {
    native_->widget->setProperty("qzControl", {});
    // The children belong to their own controls.
    for (QObject* child : native_->widget->findChildren<QWidget*>()) {
      if (child->property("qzControl").isValid()) static_cast<QWidget*>(child)->setParent(nullptr);
    }
    delete native_->widget;
  }
  delete native_;
}

void Control::SetVisible(bool visible) {
  visible_ = visible;
  QWidget* widget = native_->widget;
  if (widget && (widget->parentWidget() || widget == MainWidget())) widget->setVisible(visible);
}

void Control::SetEnabled(bool enabled) {
  enabled_ = enabled;
  native_->widget->setEnabled(enabled);
}

Rect Control::Bounds() const {
  const QWidget& widget = *native_->widget;
  const double scale = ScaleOf(widget);
  return {qRound(widget.x() / scale), qRound(widget.y() / scale), qRound(widget.width() / scale),
          qRound(widget.height() / scale)};
}

int Control::NaturalWidth() const { return qCeil(native_->widget->sizeHint().width() / ScaleOf(*native_->widget)); }
void Control::SetBounds(const Rect& bounds) {
  const double scale = ScaleOf(*native_->widget);
  native_->widget->move(qRound(bounds.left * scale), qRound(bounds.top * scale));
  native_->widget->resize(qRound(bounds.width * scale), qRound(bounds.height * scale));
}

void Control::SetHint(std::string_view hint) { native_->widget->setToolTip(DrawnWords(hint)); }

void Control::SetPointer(Pointer pointer) {
  constexpr Qt::CursorShape kShapes[] = {Qt::ArrowCursor, Qt::SplitHCursor, Qt::SplitVCursor};
  native_->widget->setCursor(kShapes[int(pointer)]);
}

void Control::Repaint() { native_->surface->update(); }

bool Control::HasFocus() const { return FocusedControl() == this && !native_->editorOpen; }

void Control::Focus() {
  MoveFocus(this);
  native_->widget->setFocus();
}

// The toolkit searches all fonts each time.
static bool HasFamily(const QString& family) {
  static QHash<QString, bool> known;
  const auto found = known.constFind(family);
  return found != known.cend() ? *found : *known.insert(family, QFontDatabase::hasFamily(family));
}

QFont TextFont(std::string_view family, int points) {
  // Settings can name a font of another system, whose size says nothing here.
  const bool isHere = !family.empty() && HasFamily(ToQt(family));
  if (points <= 0 || (!family.empty() && !isHere)) points = std::max(10, QApplication::font().pointSize());
  if (isHere) return QFont(ToQt(family), points);
  // Columns of Japanese line up only when a character is exactly as wide as two Latin ones. These fonts draw Western
  // quotes and dashes as wide, too.
  if (UserIsInJapan()) {
    for (const char* name : {"VL Gothic", "Noto Sans Mono CJK JP"}) {
      if (HasFamily(name)) return QFont(name, points + 1);
    }
  }
  QFont font = QFontDatabase::systemFont(QFontDatabase::FixedFont);
  font.setPointSize(points);
  return font;
}

double DialogScale() {
  constexpr double kUsualLine = 17, kUsualLetter = 12.7;  // pixels: that much room they have
  const QFont font = QApplication::font();
  return std::max({1.0, QFontMetrics(font).height() / kUsualLine, QFontInfo(font).pixelSize() / kUsualLetter});
}

QColor InkOn(const QColor& background) { return qGray(background.rgb()) < 128 ? Qt::white : Qt::black; }

void ColourText(QWidget& widget, Colour text, Colour background) {
  QPalette palette;  // what isn't set here goes on following the desktop
  if (background != kDefaultColour) {
    palette.setColor(QPalette::Base, QColor(QRgb(background)));
    palette.setColor(QPalette::Text, InkOn(QColor(QRgb(background))));
  }
  if (text != kDefaultColour && text != 0) palette.setColor(QPalette::Text, QColor(QRgb(text)));
  widget.setPalette(palette);
}

void MoveFocus(Control* control) {
  Control*& focused = Controls().focused;
  if (control == focused) return;
  Control* before = focused;
  // A title editor left open would write over what is done elsewhere. Dialogs give the keyboard back.
  if (before && control && before->Native().editorOpen && before->Native().endEdit &&
      before->Native().widget->window() == control->Native().widget->window()) {
    before->Native().endEdit();
  }
  focused = control;
  if (before && before->onExit) before->onExit();
  if (focused == control && control && control->onEnter) control->onEnter();
}

// The toolkit itself remembers those of its last event: a key that is let go is held in that.
Modifiers KeysOnKeyboard() { return ModifiersOf(QApplication::queryKeyboardModifiers()); }

void Click(const Control& control, Point place) {
  QWidget& surface = *control.Native().surface;
  const QPoint at(place.x, place.y);
  for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
    QMouseEvent event(type, at, surface.mapToGlobal(at), Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(&surface, &event);
  }
}

void PressKey(std::string_view key) {
  const ParsedKey parsed = ParseKey(key);
  if (!parsed.key) return;
  QWidget* target = QApplication::activePopupWidget();
  if (!target && FocusedControl()) target = FocusedControl()->Native().widget;
  if (!target) target = MainWidget();
  if (!target) return;
  if (QWidget* inner = target->focusWidget(); inner && !QApplication::activePopupWidget()) target = inner;
  QString text;
  if (!(parsed.modifiers & Qt::ControlModifier) && parsed.key < 0x100) {
    text = QString(QChar(parsed.key));
    if (!(parsed.modifiers & Qt::ShiftModifier)) text = text.toLower();
  }
  if (parsed.key == Qt::Key_Tab) text = "\t";
  if (parsed.key == Qt::Key_Return) text = "\r";
  const HeldWithInput held(ModifiersOf(parsed.modifiers));
  QPointer<QWidget> kept = target;
  QKeyEvent press(QEvent::KeyPress, parsed.key, parsed.modifiers, text);
  QApplication::sendEvent(target, &press);
  if (kept) {
    QKeyEvent release(QEvent::KeyRelease, parsed.key, parsed.modifiers, text);
    QApplication::sendEvent(kept, &release);
  }
}

void TypeText(std::string_view text) {
  if (!FocusedControl()) return;
  QPointer<QWidget> target = FocusedControl()->Native().widget;
  if (QWidget* inner = target->focusWidget()) target = inner;
  if (target->testAttribute(Qt::WA_InputMethodEnabled)) {
    QInputMethodEvent event;
    event.setCommitString(ToQt(text));
    QApplication::sendEvent(target, &event);
    return;
  }
  for (const QChar character : ToQt(text)) {  // what takes no text may still know the keys
    QKeyEvent press(QEvent::KeyPress, character.toUpper().unicode(), Qt::NoModifier, character);
    if (target) QApplication::sendEvent(target, &press);
  }
}
