#include "platform/simple_controls.h"

#include <QCheckBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>
#include <QTabWidget>

#include "platform/native.h"
#include "platform/status_bar.h"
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

Panel::Panel(std::string name, Colour background) : Control(std::move(name)) {
  auto* widget = new QWidget;
  NativeControl::Attach(*this, widget);
  if (background == kDefaultColour) return;
  QPalette palette = widget->palette();
  palette.setColor(QPalette::Window, QColor(QRgb(background)));
  widget->setPalette(palette);
  widget->setAutoFillBackground(true);
}

void SetParent(Control& child, Control& parent) {
  NativeControl& native = parent.Native();
  child.Native().widget->setParent(native.body ? native.body : native.widget);
  child.Native().widget->setVisible(child.Visible());
}

Button::Button(std::string name, std::string_view caption) : Control(std::move(name)) {
  auto* widget = new QPushButton(ToQt(caption));
  // A click leaves the focus where it is: the command works on what the user was in.
  widget->setFocusPolicy(Qt::TabFocus);
  widget->setAutoDefault(false);
  QObject::connect(widget, &QPushButton::clicked, [this] {
    if (onClick) onClick();
  });
  NativeControl::Attach(*this, widget);
}
std::string Button::Text() const { return FromQt(WidgetOf<QPushButton>(*this)->text()); }
void Button::SetText(std::string_view caption) { WidgetOf<QPushButton>(*this)->setText(ToQt(caption)); }
void Button::Click() { WidgetOf<QPushButton>(*this)->click(); }

Label::Label(std::string name, std::string_view text) : Control(std::move(name)) {
  auto* widget = new QLabel(ToQt(text));
  widget->setTextFormat(Qt::PlainText);
  NativeControl::Attach(*this, widget);
}
std::string Label::Text() const { return FromQt(WidgetOf<QLabel>(*this)->text()); }
void Label::SetText(std::string_view text) { WidgetOf<QLabel>(*this)->setText(ToQt(text)); }

CheckBox::CheckBox(std::string name, std::string_view caption, bool radio) : Control(std::move(name)) {
  QAbstractButton* widget = radio ? static_cast<QAbstractButton*>(new QRadioButton) : new QCheckBox;
  widget->setText(ToQt(caption));
  widget->setFocusPolicy(Qt::TabFocus);
  QObject::connect(widget, &QAbstractButton::toggled, [this, radio](bool checked) {
    if (onClick && (checked || !radio)) onClick();
  });
  NativeControl::Attach(*this, widget);
}
bool CheckBox::Checked() const { return WidgetOf<QAbstractButton>(*this)->isChecked(); }
void CheckBox::SetChecked(bool checked) { WidgetOf<QAbstractButton>(*this)->setChecked(checked); }
void CheckBox::Click() { WidgetOf<QAbstractButton>(*this)->click(); }
std::string CheckBox::Text() const { return FromQt(WidgetOf<QAbstractButton>(*this)->text()); }
void CheckBox::SetText(std::string_view caption) { WidgetOf<QAbstractButton>(*this)->setText(ToQt(caption)); }

TextBox::TextBox(std::string name) : Control(std::move(name)) {
  auto* widget = new QLineEdit;
  QObject::connect(widget, &QLineEdit::textChanged, [this] {
    if (onChange) onChange();
  });
  NativeControl::Attach(*this, widget);
}
std::string TextBox::Text() const { return FromQt(WidgetOf<QLineEdit>(*this)->text()); }
void TextBox::SetText(std::string_view text) { WidgetOf<QLineEdit>(*this)->setText(ToQt(text)); }
size_t TextBox::SelectionStart() const { return SelectionIn(*WidgetOf<QLineEdit>(*this)).start; }
size_t TextBox::SelectionLength() const { return SelectionIn(*WidgetOf<QLineEdit>(*this)).length; }
void TextBox::Select(size_t start, size_t length) { SelectIn(*WidgetOf<QLineEdit>(*this), start, length); }

ComboBox::ComboBox(std::string name) : Control(std::move(name)) {
  auto* widget = new QComboBox;
  widget->setEditable(true);
  widget->setInsertPolicy(QComboBox::NoInsert);
  widget->setCompleter(nullptr);
  widget->setMaxVisibleItems(24);
  QObject::connect(widget->lineEdit(), &QLineEdit::textEdited, [this] {
    if (onChange) onChange();
  });
  QObject::connect(widget->lineEdit(), &QLineEdit::returnPressed, [this] {
    if (onEnterKey) onEnterKey();
  });
  QObject::connect(widget, &QComboBox::activated, [this] {
    if (onChosen) onChosen();
  });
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

ListBox::ListBox(std::string name) : Control(std::move(name)) {
  auto* widget = new List(*this);
  NativeControl::Attach(*this, widget, widget->viewport());
}
std::vector<std::string> ListBox::Items() const {
  std::vector<std::string> items;
  const QListWidget& widget = *WidgetOf<QListWidget>(*this);
  for (int i = 0; i < widget.count(); ++i) items.push_back(FromQt(widget.item(i)->text()));
  return items;
}
void ListBox::SetItems(const std::vector<std::string>& items) {
  QListWidget& widget = *WidgetOf<QListWidget>(*this);
  widget.clear();
  for (const std::string& item : items) widget.addItem(ToQt(item));
}
int ListBox::Chosen() const { return WidgetOf<QListWidget>(*this)->currentRow(); }
void ListBox::Choose(int line) { WidgetOf<QListWidget>(*this)->setCurrentRow(line); }

TabPages::TabPages(std::string name) : Control(std::move(name)) {
  auto* widget = new QTabWidget;
  widget->setTabPosition(QTabWidget::South);
  widget->setFocusPolicy(Qt::TabFocus);
  widget->tabBar()->setFocusPolicy(Qt::TabFocus);
  QObject::connect(widget, &QTabWidget::currentChanged, [this] {
    if (onSwitch) onSwitch();
  });
  NativeControl::Attach(*this, widget);
}

namespace {

int PageIndex(const QTabWidget& tabs, std::string_view page) {
  const QString name = ToQt(page);
  for (int i = 0; i < tabs.count(); ++i) {
    if (tabs.widget(i)->objectName() == name) return i;
  }
  return -1;
}

}  // namespace

void TabPages::AddPage(std::string_view page, std::string_view caption) {
  QTabWidget& tabs = *WidgetOf<QTabWidget>(*this);
  auto* panel = new Panel(std::string(page));
  QObject::connect(&tabs, &QObject::destroyed, [panel] { delete panel; });
  const QSignalBlocker silent(tabs);
  tabs.addTab(panel->Native().widget, ToQt(caption));
}
void TabPages::SetCaption(std::string_view page, std::string_view caption) {
  QTabWidget& tabs = *WidgetOf<QTabWidget>(*this);
  tabs.setTabText(PageIndex(tabs, page), ToQt(caption));
}
void TabPages::SetPageVisible(std::string_view page, bool visible) {
  QTabWidget& tabs = *WidgetOf<QTabWidget>(*this);
  const QSignalBlocker silent(tabs);
  tabs.setTabVisible(PageIndex(tabs, page), visible);
}
std::string TabPages::ActivePage() const {
  const QWidget* page = WidgetOf<QTabWidget>(*this)->currentWidget();
  return page ? FromQt(page->objectName()) : std::string();
}
void TabPages::Activate(std::string_view page) {
  QTabWidget& tabs = *WidgetOf<QTabWidget>(*this);
  const int index = PageIndex(tabs, page);
  const QSignalBlocker silent(tabs);
  if (index >= 0) tabs.setCurrentIndex(index);
}
std::vector<std::string> TabPages::Pages() const {
  std::vector<std::string> pages;
  const QTabWidget& tabs = *WidgetOf<QTabWidget>(*this);
  for (int i = 0; i < tabs.count(); ++i) pages.push_back(FromQt(tabs.widget(i)->objectName()));
  return pages;
}

ProgressBar::ProgressBar(std::string name) : Control(std::move(name)) {
  auto* widget = new QProgressBar;
  widget->setRange(0, 100);
  widget->setValue(0);
  widget->setTextVisible(false);
  NativeControl::Attach(*this, widget);
}
int ProgressBar::Position() const { return WidgetOf<QProgressBar>(*this)->value(); }
void ProgressBar::SetPosition(int percent) { WidgetOf<QProgressBar>(*this)->setValue(percent); }

StatusBar::StatusBar(std::string name) : Control(std::move(name)) {
  auto* widget = new QLabel;
  widget->setTextFormat(Qt::PlainText);
  NativeControl::Attach(*this, widget);
}
std::string StatusBar::Text() const { return FromQt(WidgetOf<QLabel>(*this)->text()); }
void StatusBar::SetText(std::string_view text) { WidgetOf<QLabel>(*this)->setText(ToQt(text)); }
