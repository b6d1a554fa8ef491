#include <QCalendarWidget>
#include <QCheckBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPainter>
#include <QPainterPath>
#include <QPushButton>
#include <QRadioButton>
#include <QTimer>
#include <QToolButton>
#include <QVBoxLayout>
#include <algorithm>
#include <limits>
#include <memory>
#include <utility>

#include "platform/calendar.h"
#include "platform/messages.h"
#include "platform/picture.h"
#include "platform/simple_controls.h"
#include "platform/toolkit.h"
#include "platform/toolkit/native.h"
#include "platform/window.h"

namespace {

// Tells of a choice made with keys too, but never twice of a click.
class List : public QListWidget {
 public:
  explicit List(ListBox& owner) : owner_(owner) {
    connect(this, &QListWidget::itemClicked, [this] { Tell(); });
  }

 protected:
  void keyPressEvent(QKeyEvent* event) override {
    const int before = currentRow();
    QListWidget::keyPressEvent(event);
    if (currentRow() != before) Tell();
  }

 private:
  void Tell() {
    if (owner_.onClick) owner_.onClick();
  }
  ListBox& owner_;
};

}  // namespace

ByteRange SelectionIn(const QLineEdit& edit) {
  const QString text = edit.text();
  const int start = edit.hasSelectedText() ? edit.selectionStart() : edit.cursorPosition();
  return {size_t(text.left(start).toUtf8().size()), size_t(edit.selectedText().toUtf8().size())};
}

void SelectIn(QLineEdit& edit, size_t start, size_t length) {
  const QByteArray bytes = edit.text().toUtf8();
  const int from = int(QString::fromUtf8(bytes.left(qsizetype(start))).size());
  const int to = int(QString::fromUtf8(bytes.left(qsizetype(start + length))).size());
  edit.setCursorPosition(from);
  if (to > from) edit.setSelection(from, to - from);
}

void LetHoldAll(QLineEdit& edit) { edit.setMaxLength(std::numeric_limits<int>::max()); }

static std::function<void(std::string_view text)>& FieldsGrow() {
  static std::function<void(std::string_view text)> function = [](std::string_view) {};
  return function;
}
void WhenFieldsGrow(std::function<void(std::string_view text)> function) { FieldsGrow() = std::move(function); }

void WatchField(QLineEdit& edit) {
  const auto before = std::make_shared<QString>();
  QObject::connect(&edit, &QLineEdit::textEdited, &edit, [before](const QString& text) {
    const qsizetype most = std::min(before->size(), text.size());
    qsizetype start = 0, end = 0;
    while (start < most && (*before)[start] == text[start]) ++start;
    while (end < most - start && *(before->cend() - end - 1) == *(text.cend() - end - 1)) ++end;
    if (text.size() - start - end > 1) FieldsGrow()(FromQt(text));
  });
  QObject::connect(&edit, &QLineEdit::textChanged, &edit, [before, &edit] { *before = edit.text(); });
}

void LeaveOutLineEnds(QLineEdit& edit) {
  QObject::connect(&edit, &QLineEdit::textEdited, &edit, [&edit](const QString& text) {
    const int end = edit.cursorPosition();
    int start = end;
    while (start > 0 && (text[start - 1] == '\n' || text[start - 1] == '\r')) --start;
    if (start == end || ClipboardText() == "\n") return;  // who copied nothing else looks for it
    if (edit.isRedoAvailable()) return;                   // it is there again on the way back to what was before
    edit.setSelection(start, end - start);
    edit.del();
  });
}

Panel::Panel(std::string name, Colour background) : Control(std::move(name)) {
  auto* widget = new QWidget;
  NativeControl::Attach(*this, widget);
  if (background == kDefaultColour) return;
  // What stands on it is to be read on a dark desktop too.
  const QColor colour = QColor(QRgb(background));
  QPalette palette;
  for (const auto role : {QPalette::Window, QPalette::Button}) palette.setColor(role, colour);
  for (const auto role : {QPalette::WindowText, QPalette::ButtonText}) palette.setColor(role, InkOn(colour));
  widget->setPalette(palette);
  widget->setAutoFillBackground(true);
}

void SetParent(Control& child, Control& parent) {
  NativeControl& native = parent.Native();
  child.Native().widget->setParent(native.body ? native.body : native.widget);
  child.Native().widget->setVisible(child.Visible());
}

void FillParent(Control& child) {
  QWidget* widget = child.Native().widget;
  auto* layout = new QVBoxLayout(widget->parentWidget());
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addWidget(widget);
}

namespace {

// Drawn for both pixel sizes that screens have.
QIcon IconOf(const QPainterPath& sign, const QColor& colour) {
  QIcon icon;
  for (const int scale : {1, 2}) {
    QPixmap pixmap(16 * scale, 16 * scale);
    pixmap.setDevicePixelRatio(scale);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(16 / 14.0, 16 / 14.0);
    painter.strokePath(sign, QPen(colour, 1.2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.end();
    icon.addPixmap(pixmap);
  }
  return icon;
}

// Its sign has the colour of texts, which changes with the desktop and with what the button stands on.
class SignButton : public QToolButton {
 public:
  explicit SignButton(std::string_view sign) : sign_(ReadSign(sign)) {
    setAutoRaise(true);
    setIconSize(QSize(16, 16));
    Draw();
  }

 protected:
  void changeEvent(QEvent* event) override {
    QToolButton::changeEvent(event);
    if (event->type() == QEvent::PaletteChange) Draw();
  }

 private:
  void Draw() { setIcon(IconOf(sign_, palette().color(QPalette::ButtonText))); }
  const QPainterPath sign_;
};

// What was set is given back, however it is drawn.
constexpr char kWords[] = "words";
template <class Widget>
void SetWords(Widget* widget, std::string_view words) {
  widget->setProperty(kWords, ToQt(words));
  widget->setText(DrawnWords(words));
}
std::string WordsOf(const Control& control) { return FromQt(control.Native().widget->property(kWords).toString()); }

}  // namespace

Button::Button(std::string name, std::string_view caption, std::string_view sign) : Control(std::move(name)) {
  QAbstractButton* widget;
  if (sign.empty()) {
    widget = new QPushButton;
  } else {
    widget = new SignButton(sign);
  }
  SetWords(widget, caption);
  // A click leaves the focus where it is: the command works on what the user was in.
  widget->setFocusPolicy(Qt::TabFocus);
  TellOwner(widget, &QAbstractButton::clicked, onClick);
  NativeControl::Attach(*this, widget);
}
std::string Button::Text() const { return WordsOf(*this); }
void Button::SetText(std::string_view caption) { SetWords(WidgetOf<QAbstractButton>(*this), caption); }
void Button::Click() { WidgetOf<QAbstractButton>(*this)->click(); }

Link::Link(std::string name, std::string_view caption) : Button(std::move(name), caption) {
  auto* widget = WidgetOf<QPushButton>(*this);
  widget->setStyleSheet(
      "border: none; color: #0000ee; font-weight: bold; text-decoration: underline; text-align: left");
  widget->setCursor(Qt::PointingHandCursor);
}

Label::Label(std::string name, std::string_view text, int indent) : Control(std::move(name)) {
  auto* widget = new QLabel;
  if (indent > 0) widget->setIndent(indent);
  SetWords(widget, text);
  NativeControl::Attach(*this, widget);
}
std::string Label::Text() const { return WordsOf(*this); }
void Label::SetText(std::string_view text) { SetWords(WidgetOf<QLabel>(*this), text); }

CheckBox::CheckBox(std::string name, std::string_view caption, bool radio) : Control(std::move(name)) {
  QAbstractButton* widget = radio ? static_cast<QAbstractButton*>(new QRadioButton) : new QCheckBox;
  SetWords(widget, caption);
  widget->setFocusPolicy(Qt::TabFocus);
  QObject::connect(widget, &QAbstractButton::toggled, [this, radio](bool checked) {
    if (onClick && (checked || !radio)) onClick();
  });
  NativeControl::Attach(*this, widget);
}
bool CheckBox::Checked() const { return WidgetOf<QAbstractButton>(*this)->isChecked(); }
void CheckBox::SetChecked(bool checked) { WidgetOf<QAbstractButton>(*this)->setChecked(checked); }
void CheckBox::Click() { WidgetOf<QAbstractButton>(*this)->click(); }
std::string CheckBox::Text() const { return WordsOf(*this); }
void CheckBox::SetText(std::string_view caption) { SetWords(WidgetOf<QAbstractButton>(*this), caption); }

RadioGroup::RadioGroup(std::string name, const std::vector<std::string>& captions) : Control(std::move(name)) {
  auto* widget = new QWidget;
  auto* layout = new QHBoxLayout(widget);
  layout->setContentsMargins(0, 0, 0, 0);
  for (const std::string& caption : captions) {
    auto* button = new QRadioButton(ToQt(caption));
    button->setFocusPolicy(Qt::TabFocus);
    TellOwner(button, &QRadioButton::clicked, onClick);
    layout->addWidget(button);
  }
  NativeControl::Attach(*this, widget);
}
int RadioGroup::Chosen() const {
  const auto buttons = WidgetOf<QWidget>(*this)->findChildren<QRadioButton*>();
  for (int i = 0; i < int(buttons.size()); ++i) {
    if (buttons[i]->isChecked()) return i;
  }
  return -1;
}
void RadioGroup::Choose(int choice) {
  const auto buttons = WidgetOf<QWidget>(*this)->findChildren<QRadioButton*>();
  if (choice >= 0 && choice < int(buttons.size())) buttons[choice]->setChecked(true);
}
void RadioGroup::Click(int choice) {
  const auto buttons = WidgetOf<QWidget>(*this)->findChildren<QRadioButton*>();
  if (choice >= 0 && choice < int(buttons.size())) buttons[choice]->click();
}
std::vector<std::string> RadioGroup::Items() const {
  std::vector<std::string> items;
  for (const QRadioButton* button : WidgetOf<QWidget>(*this)->findChildren<QRadioButton*>()) {
    items.push_back(FromQt(button->text()));
  }
  return items;
}

TextBox::TextBox(std::string name) : Control(std::move(name)) {
  auto* widget = new QLineEdit;
  LetHoldAll(*widget);
  WatchField(*widget);
  TellOwner(widget, &QLineEdit::textChanged, onChange);
  NativeControl::Attach(*this, widget);
}
std::string TextBox::Text() const { return FromQt(WidgetOf<QLineEdit>(*this)->text()); }
void TextBox::SetText(std::string_view text) { WidgetOf<QLineEdit>(*this)->setText(ToQt(text)); }
size_t TextBox::SelectionStart() const { return SelectionIn(*WidgetOf<QLineEdit>(*this)).start; }
size_t TextBox::SelectionLength() const { return SelectionIn(*WidgetOf<QLineEdit>(*this)).length; }
void TextBox::Select(size_t start, size_t length) { SelectIn(*WidgetOf<QLineEdit>(*this), start, length); }
void TextBox::SetStyle(std::string_view family, int points, Colour text, Colour background) {
  auto* widget = WidgetOf<QLineEdit>(*this);
  widget->setFont(TextFont(family, points));
  ColourText(*widget, text, background);
}

namespace {

// The toolkit also calls it a choice when the box is left with a text that the list has.
class Combo : public QComboBox {
 public:
  Combo() { view()->installEventFilter(this); }
  bool choosing = false, withEnter = false;
  std::function<bool(const KeyPress&)> onListKey;
  void hidePopup() override {
    choosing = true;
    QComboBox::hidePopup();
    QTimer::singleShot(0, this, [this] { choosing = withEnter = false; });
  }

 protected:
  bool eventFilter(QObject* object, QEvent* event) override {
    // The list takes Enter before it is pressed.
    if (event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress) {
      const int key = static_cast<QKeyEvent*>(event)->key();
      withEnter = key == Qt::Key_Return || key == Qt::Key_Enter;
    }
    if (event->type() == QEvent::KeyPress && !withEnter) {
      const auto& press = static_cast<QKeyEvent&>(*event);
      const std::string name = KeyName(press.key(), press.modifiers());
      if ((press.modifiers() & Qt::ControlModifier) && !name.empty() && onListKey({name, {}})) return true;
    }
    return QComboBox::eventFilter(object, event);
  }
  void wheelEvent(QWheelEvent* event) override { event->ignore(); }  // it would replace what was typed
};

}  // namespace

ComboBox::ComboBox(std::string name) : Control(std::move(name)) {
  auto* widget = new Combo;
  widget->setFocusPolicy(Qt::StrongFocus);  // a wheel that turns over it takes the keyboard from nobody
  widget->setEditable(true);
  LetHoldAll(*widget->lineEdit());
  WatchField(*widget->lineEdit());
  widget->setInsertPolicy(QComboBox::NoInsert);
  widget->setCompleter(nullptr);
  widget->setMaxVisibleItems(24);
  TellOwner(widget->lineEdit(), &QLineEdit::textEdited, onChange);
  TellOwner(widget->lineEdit(), &QLineEdit::returnPressed, onEnterKey);
  QObject::connect(widget, &QComboBox::activated, [this, widget] {
    if (!widget->choosing) return;
    const std::function<void()>& event = widget->withEnter && onChosenWithEnter ? onChosenWithEnter : onChosen;
    if (event) event();
  });
  widget->onListKey = [this](const KeyPress& press) { return onListKey && onListKey(press); };
  NativeControl::Attach(*this, widget, widget->lineEdit());
}
std::string ComboBox::Text() const { return FromQt(WidgetOf<QComboBox>(*this)->currentText()); }
void ComboBox::SetText(std::string_view text) { WidgetOf<QComboBox>(*this)->setEditText(ToQt(text)); }
size_t ComboBox::SelectionStart() const { return SelectionIn(*WidgetOf<QComboBox>(*this)->lineEdit()).start; }
size_t ComboBox::SelectionLength() const { return SelectionIn(*WidgetOf<QComboBox>(*this)->lineEdit()).length; }
void ComboBox::Select(size_t start, size_t length) { SelectIn(*WidgetOf<QComboBox>(*this)->lineEdit(), start, length); }
std::vector<std::string> ComboBox::Items() const {
  std::vector<std::string> items;
  const QComboBox& widget = *WidgetOf<QComboBox>(*this);
  for (int i = 0; i < widget.count(); ++i) items.push_back(FromQt(widget.itemText(i)));
  return items;
}
void ComboBox::SetItems(const std::vector<std::string>& items) {
  QComboBox& widget = *WidgetOf<QComboBox>(*this);
  const QString text = widget.currentText();
  widget.clear();
  for (const std::string& item : items) widget.addItem(ToQt(item));
  widget.setCurrentIndex(-1);
  widget.setEditText(text);
}
void ComboBox::SetListOpen(bool open) {
  if (!HasScreen()) return;
  QComboBox& widget = *WidgetOf<QComboBox>(*this);
  open ? widget.showPopup() : widget.hidePopup();
}
bool ComboBox::IsListOpen() const { return WidgetOf<QComboBox>(*this)->view()->isVisible(); }
bool ComboBox::Press(BoxKey key) {
  QComboBox& box = *WidgetOf<QComboBox>(*this);
  QLineEdit& line = *box.lineEdit();
  // A text that is no entry stands before the first one.
  const int entries = box.count(), index = box.findText(box.currentText(), Qt::MatchExactly | Qt::MatchCaseSensitive);
  const auto show = [&](int entry) {
    if (entries == 0) return;
    box.setCurrentIndex(entry);
    box.setEditText(box.itemText(entry));
  };
  const bool isOpen = IsListOpen();
  const auto step = [&](int entry, bool opens) {
    show(entry);
    if (opens && !isOpen && entries > 0) SetListOpen(true);
    if (IsListOpen()) box.view()->setCurrentIndex(box.model()->index(entry, box.modelColumn()));
  };
  // An open list gives its entry first, and that is all that a key to its right does.
  if (isOpen && key != BoxKey::Usual && key != BoxKey::Older && key != BoxKey::Newer) {
    const int entry = box.view()->currentIndex().row();
    box.hidePopup();
    if (entry >= 0) show(entry);
    line.end(false);
    if (key == BoxKey::Forward || key == BoxKey::Delete || key == BoxKey::DeleteToEnd) return true;
  }
  if (key == BoxKey::Start) line.home(false);
  if (key == BoxKey::End) line.end(false);
  if (key == BoxKey::Back) line.cursorBackward(false);
  if (key == BoxKey::Forward) line.cursorForward(false);
  if (key == BoxKey::DeleteToEnd) line.setSelection(line.cursorPosition(), int(line.text().size()));
  if (key == BoxKey::Delete || key == BoxKey::DeleteToEnd) line.del();
  if (key == BoxKey::Copy) line.copy();
  if (key == BoxKey::Paste) line.paste();
  if (key == BoxKey::SelectAll) line.selectAll();
  if (key == BoxKey::Older) step(index + 1 < entries ? index + 1 : 0, index + 1 < entries);
  if (key == BoxKey::Newer) step(index > 0 ? index - 1 : entries - 1, index > 0);
  return key != BoxKey::Usual;
}

ListBox::ListBox(std::string name) : Control(std::move(name)) {
  auto* widget = new List(*this);
  NativeControl::Attach(*this, widget, widget->viewport());
}
std::vector<std::string> ListBox::Items() const {
  std::vector<std::string> items;
  const QListWidget& widget = *WidgetOf<QListWidget>(*this);
  for (int i = 0; i < widget.count(); ++i) items.push_back(FromQt(widget.item(i)->data(Qt::UserRole).toString()));
  return items;
}
void ListBox::SetItems(const std::vector<std::string>& items) {
  QListWidget& widget = *WidgetOf<QListWidget>(*this);
  widget.clear();
  for (const std::string& item : items) {
    auto* line = new QListWidgetItem(DrawnWords(item), &widget);
    line->setData(Qt::UserRole, ToQt(item));
  }
}
int ListBox::Chosen() const { return WidgetOf<QListWidget>(*this)->currentRow(); }
void ListBox::Choose(int line) { WidgetOf<QListWidget>(*this)->setCurrentRow(line); }

DropList::DropList(std::string name, Control& below) : Control(std::move(name)), below_(below) {
  auto* widget = new QListWidget;
  widget->setWindowFlags(Qt::ToolTip);
  widget->setFocusPolicy(Qt::NoFocus);
  widget->setAttribute(Qt::WA_ShowWithoutActivating);
  TellOwner(widget, &QListWidget::itemClicked, onClick);
  NativeControl::Attach(*this, widget, widget->viewport());
  widget->hide();
}
std::vector<std::string> DropList::Items() const {
  std::vector<std::string> items;
  const QListWidget& widget = *WidgetOf<QListWidget>(*this);
  for (int i = 0; i < widget.count(); ++i) items.push_back(FromQt(widget.item(i)->text()));
  return items;
}
std::string DropList::Text() const {
  const QListWidgetItem* item = WidgetOf<QListWidget>(*this)->currentItem();
  return item ? FromQt(item->text()) : "";
}
void DropList::SetItems(const std::vector<std::string>& items) {
  QListWidget& widget = *WidgetOf<QListWidget>(*this);
  widget.clear();
  for (const std::string& item : items) widget.addItem(ToQt(item));
}
int DropList::Highlighted() const { return WidgetOf<QListWidget>(*this)->currentRow(); }
void DropList::Highlight(int line) { WidgetOf<QListWidget>(*this)->setCurrentRow(line); }
void DropList::Click(int line) {
  Highlight(line);
  if (onClick) onClick();
}
void DropList::SetOpen(bool open) {
  QListWidget& widget = *WidgetOf<QListWidget>(*this);
  open_ = open && widget.count() > 0;
  if (!open_ || !HasScreen()) return widget.hide();
  constexpr int kMostLines = 15;
  const QWidget& above = *WidgetOf<QWidget>(below_);
  const int lines = std::min(widget.count(), kMostLines);
  widget.setFont(above.font());
  widget.setGeometry(QRect(above.mapToGlobal(QPoint(0, above.height())),
                           QSize(above.width(), lines * widget.sizeHintForRow(0) + 2 * widget.frameWidth() + 4)));
  widget.show();
}

namespace {

// A thin line that fills up; between two panels it is what the user drags.
class ProgressLine : public QWidget {
 public:
  int percent = 0;
  bool upright = false;

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.fillRect(rect(), palette().color(QPalette::Window));
    const int done = (upright ? height() : width()) * percent / 100;
    if (done > 0)
      painter.fillRect(upright ? QRect(1, height() - done, width() - 2, done) : QRect(0, 1, done, height() - 2),
                       palette().color(QPalette::Highlight));
    painter.setPen(palette().color(QPalette::Mid));
    const QPoint middle = rect().center();
    const QPoint step = upright ? QPoint(0, 4) : QPoint(4, 0);
    for (int i = -2; i <= 2; ++i)
      painter.fillRect(QRect(middle + step * i, QSize(2, 2)), palette().color(QPalette::Mid));
  }
};

}  // namespace

ProgressBar::ProgressBar(std::string name) : Control(std::move(name)) {
  NativeControl::Attach(*this, new ProgressLine);
}
int ProgressBar::Position() const { return WidgetOf<ProgressLine>(*this)->percent; }
void ProgressBar::SetPosition(int percent) {
  WidgetOf<ProgressLine>(*this)->percent = std::clamp(percent, 0, 100);
  Repaint();
}
void ProgressBar::SetUpright(bool upright) {
  WidgetOf<ProgressLine>(*this)->upright = upright;
  Repaint();
}

namespace {

class PictureWidget : public QWidget {
 public:
  void Show(const QImage& picture) {
    picture_ = picture;
    fitted_ = {};
    update();
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::white);
    QSize shown = picture_.size();
    if (shown.width() > width() || shown.height() > height()) shown.scale(size(), Qt::KeepAspectRatio);
    const QSize pixels = (shown * devicePixelRatioF()).boundedTo(picture_.size());
    // A painter looks at few pixels of a large photo, and makes stairs of its lines.
    if (fitted_.size() != pixels) fitted_ = picture_.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(QRect(QPoint(0, 0), shown), fitted_);
  }

 private:
  QImage picture_, fitted_;
};

}  // namespace

Picture::Picture(std::string name) : Control(std::move(name)) { NativeControl::Attach(*this, new PictureWidget); }

bool Picture::Show(const std::string& file, bool fewColours) {
  QImage image = ReadPicture(file);
  if (image.isNull()) return false;
  if (fewColours) image.convertTo(QImage::Format_Indexed8);
  WidgetOf<PictureWidget>(*this)->Show(image);
  return true;
}

Calendar::Calendar(std::string name) : Control(std::move(name)) {
  auto* widget = new QCalendarWidget;
  widget->setLocale(JapaneseUI() ? QLocale(QLocale::Japanese) : QLocale(QLocale::English));
  widget->setNavigationBarVisible(false);
  widget->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
  widget->setFirstDayOfWeek(Qt::Sunday);
  TellOwner(widget, &QCalendarWidget::selectionChanged, onChange);
  TellOwner(widget, &QCalendarWidget::activated, onChosen);
  NativeControl::Attach(*this, widget);
}

DateTime Calendar::Date() const {
  const QDate date = WidgetOf<QCalendarWidget>(*this)->selectedDate();
  return {.year = date.year(), .month = date.month(), .day = date.day()};
}

void Calendar::SetDate(const DateTime& date) {
  WidgetOf<QCalendarWidget>(*this)->setSelectedDate(QDate(date.year, date.month, date.day));
}
