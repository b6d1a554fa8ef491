#include "platform/spoken.h"

#include <QAbstractButton>
#include <QAccessibleWidget>
#include <QComboBox>
#include <QHash>
#include <QLabel>
#include <QTimer>

#include "platform/toolkit/native.h"

namespace {

// Of the program's own widgets: those of the browser engine know no types to cast to.
DrawnItems* ItemsOf(QObject* widget) {
  return widget->property("qzControl").isValid() ? dynamic_cast<DrawnItems*>(widget) : nullptr;
}

class SpokenItem : public QAccessibleInterface, public QAccessibleActionInterface {
 public:
  SpokenItem(QWidget* widget, void* item) : widget_(widget), item_(item) {}
  void* Item() const { return item_; }

  bool isValid() const override { return widget_ && Items().IndexOfItem(item_) >= 0; }
  QObject* object() const override { return nullptr; }
  QWindow* window() const override { return widget_ ? widget_->window()->windowHandle() : nullptr; }
  QAccessibleInterface* parent() const override { return QAccessible::queryAccessibleInterface(widget_); }
  int childCount() const override { return 0; }
  QAccessibleInterface* child(int) const override { return nullptr; }
  QAccessibleInterface* childAt(int, int) const override { return nullptr; }
  int indexOfChild(const QAccessibleInterface*) const override { return -1; }
  void setText(QAccessible::Text, const QString&) override {}

  QAccessible::Role role() const override { return widget_ ? Items().itemRole : QAccessible::NoRole; }
  QAccessible::State state() const override {
    QAccessible::State state = Shown().state;
    state.selectable = state.focusable = true;
    state.selected = isValid() && Items().CurrentItem() == item_;
    state.focused = state.selected && widget_->hasFocus();
    state.invalid = !isValid();
    return state;
  }
  QString text(QAccessible::Text what) const override {
    return what == QAccessible::Name          ? Shown().name
           : what == QAccessible::Description ? Shown().description
                                              : QString();
  }
  QRect rect() const override { return Shown().onScreen; }

  void* interface_cast(QAccessible::InterfaceType type) override {
    return type == QAccessible::ActionInterface ? static_cast<QAccessibleActionInterface*>(this) : nullptr;
  }
  QStringList actionNames() const override {
    return Shown().state.expandable ? QStringList{pressAction(), toggleAction()} : QStringList{pressAction()};
  }
  void doAction(const QString& name) override {
    if (isValid()) Items().UseItem(item_, name == toggleAction());
  }
  QStringList keyBindingsForAction(const QString&) const override { return {}; }

 private:
  DrawnItems& Items() const { return *ItemsOf(widget_); }
  DrawnItem Shown() const { return isValid() ? Items().Describe(item_) : DrawnItem(); }
  QPointer<QWidget> widget_;
  void* item_;  // compared only: it may be gone
};

// The items stand before the widgets that it really has.
class SpokenList : public QAccessibleWidget {
 public:
  explicit SpokenList(QWidget* widget) : QAccessibleWidget(widget, ItemsOf(widget)->listRole) {}
  ~SpokenList() override {
    for (const QAccessible::Id id : known_) QAccessible::deleteAccessibleInterface(id);
  }

  int childCount() const override { return Items().ItemCount() + QAccessibleWidget::childCount(); }
  QAccessibleInterface* child(int index) const override {
    const int items = Items().ItemCount();
    return index < 0 || index >= items ? QAccessibleWidget::child(index - items) : Speak(Items().ItemAt(index));
  }
  int indexOfChild(const QAccessibleInterface* child) const override {
    if (const auto* item = dynamic_cast<const SpokenItem*>(child)) return Items().IndexOfItem(item->Item());
    const int index = QAccessibleWidget::indexOfChild(child);
    return index < 0 ? index : index + Items().ItemCount();
  }
  QAccessibleInterface* childAt(int x, int y) const override {
    void* item = Items().ItemUnder(QPoint(x, y));
    return item ? Speak(item) : QAccessibleWidget::childAt(x, y);
  }
  QAccessibleInterface* focusChild() const override {
    void* item = widget()->hasFocus() ? Items().CurrentItem() : nullptr;
    return item ? Speak(item) : QAccessibleWidget::focusChild();
  }

 private:
  DrawnItems& Items() const { return *ItemsOf(widget()); }
  QAccessibleInterface* Speak(void* item) const {
    const auto known = known_.constFind(item);
    if (known != known_.cend()) return QAccessible::accessibleInterface(*known);
    auto* spoken = new SpokenItem(widget(), item);
    known_[item] = QAccessible::registerAccessibleInterface(spoken);
    return spoken;
  }
  mutable QHash<void*, QAccessible::Id> known_;
};

bool IsField(const QWidget& widget) {
  const bool isPartOfBox = qobject_cast<QComboBox*>(widget.parentWidget());
  return (widget.focusPolicy() & Qt::TabFocus) && !isPartOfBox && !qobject_cast<const QAbstractButton*>(&widget);
}

constexpr int kFar = 1000;

// How far a label is from its field: it stands before it in the same line, or closely above.
int Distance(const QRect& label, const QRect& field) {
  const int before = field.left() - label.right(), above = field.top() - label.bottom();
  if (before >= -4 && before < 60 && label.top() < field.bottom() && label.bottom() > field.top()) return before;
  if (above >= -4 && above < 12 && label.left() < field.right() && label.right() > field.left()) return above;
  return kFar;
}

}  // namespace

void SetSpokenName(Control& control, std::string_view name) {
  control.Native().widget->setAccessibleName(DrawnWords(name));
}

QAccessibleInterface* SpeakControl(const QString&, QObject* object) {
  // A reader listens to what it knows for a window.
  if (object == MainWidget()) return new QAccessibleWidget(MainWidget(), QAccessible::Window);
  return ItemsOf(object) ? new SpokenList(static_cast<QWidget*>(object)) : nullptr;
}

// Later, since the toolkit first tells of the widget itself, and once for all that a command does.
void TellOfCurrentItem(QWidget* widget) {
  static constexpr char kWaits[] = "waitsToTell";
  if (!QAccessible::isActive() || widget->property(kWaits).toBool()) return;
  widget->setProperty(kWaits, true);
  QTimer::singleShot(0, widget, [widget] {
    widget->setProperty(kWaits, false);
    QAccessibleInterface* list = QAccessible::queryAccessibleInterface(widget);
    QAccessibleInterface* item = widget->hasFocus() && list ? list->focusChild() : nullptr;
    if (!item) return;
    // A new item can have taken the place of one that the reader knows by another name.
    for (const QAccessible::Event each : {QAccessible::NameChanged, QAccessible::Focus}) {
      QAccessibleEvent event(item, each);
      QAccessible::updateAccessibility(&event);
    }
  });
}

void NameFields(const QWidget& dialog) {
  const auto placeOf = [&](const QWidget& widget) { return QRect(widget.mapTo(&dialog, QPoint()), widget.size()); };
  const auto labels = dialog.findChildren<QLabel*>();
  for (QWidget* field : dialog.findChildren<QWidget*>()) {
    if (!IsField(*field) || !field->accessibleName().isEmpty()) continue;
    int nearest = kFar;
    QLabel* name = nullptr;
    for (QLabel* label : labels) {
      const int distance = Distance(placeOf(*label), placeOf(*field));
      if (label->text().isEmpty() || distance >= nearest) continue;
      nearest = distance;
      name = label;
    }
    field->setAccessibleName(name ? name->text() : dialog.windowTitle());
    // A box says what it holds in place of its name. Its list stands at the same label.
    if (name && !name->buddy() && !name->text().contains('&')) name->setBuddy(field);
  }
}
