#include "platform/tree_view.h"

#include <QAbstractScrollArea>
#include <QDrag>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QMouseEvent>
#include <QPainter>
#include <QPainterPath>
#include <QScrollBar>
#include <QTimer>
#include <algorithm>

#include "platform/known_controls.h"
#include "platform/messages.h"
#include "platform/toolkit/native.h"

namespace {

constexpr int kIndent = 18;
constexpr int kExpanderWidth = 16;
constexpr int kMarkWidth = 8;
constexpr int kPictureSize = 14;
constexpr int kPictureWidth = kPictureSize + 6;
constexpr size_t kLongestDrawn = 4000;  // bytes of a title that are worth laying out

class TreeWidget : public QAbstractScrollArea, public DrawnItems {
 public:
  TreeWidget(TreeView& owner, TreeRows& rows);

  const std::vector<void*>& Order();
  int IndexOf(void* row);
  void* RowAtHeight(int y);
  void ForgetRows();
  void ShowSelection() {
    showSelection_ = true;
    viewport()->update();
    TellOfCurrentItem(this);
  }
  int TopIndex();
  int PageRows() const { return std::max(1, viewport()->height() / RowHeight()); }
  int RowHeight() const { return std::max(fontMetrics().height() + 5, kPictureSize + 5); }
  int PictureLeft(int level) const {
    return 4 + level * kIndent + kExpanderWidth + kMarkWidth - horizontalScrollBar()->value();
  }
  int TextLeft(int level) const { return PictureLeft(level) + (picturesShown ? kPictureWidth : 0); }

  void OpenEditor();
  void CloseEditor(bool commit);
  void PlaceEditor();

  int ItemCount() override { return int(Order().size()); }
  void* ItemAt(int index) override { return Order()[size_t(index)]; }
  int IndexOfItem(void* item) override { return IndexOf(item); }
  void* ItemUnder(QPoint point) override;
  void* CurrentItem() override { return rows.SelectedRow(); }
  DrawnItem Describe(void* item) override;
  void UseItem(void* item, bool toggle) override;

  TreeView& owner;
  TreeRows& rows;
  QLineEdit* editor = nullptr;
  bool picturesShown = true;
  bool hotTrack = true;
  bool chosenHere = false;  // the selected row, by the user: no command selected it
  int updates = 0;

 protected:
  void paintEvent(QPaintEvent*) override;
  void resizeEvent(QResizeEvent*) override;
  void scrollContentsBy(int, int) override;
  void keyPressEvent(QKeyEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dragMoveEvent(QDragMoveEvent* event) override;
  void dragLeaveEvent(QDragLeaveEvent*) override {
    scrollTimer_.stop();
    SetDropRow(nullptr);
    if (owner.onDragEnd) owner.onDragEnd();
  }
  void dropEvent(QDropEvent* event) override;
  bool viewportEvent(QEvent* event) override;
  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

 private:
  void Settle();
  void NoteTopRow();
  void ScrollToRow(int index);
  void SetRanges();
  void PaintRow(QPainter& painter, void* row, const QRect& line);
  void StartDrag(QPoint from);
  TreeDrop DropAt(const QDropEvent& event);
  void SetDropRow(void* row);
  bool MarkDrop();
  bool EditorKey(QKeyEvent& event);

  size_t count_ = 0;  // of the rows that the scroll bar knows
  size_t found_ = 0;  // where the last one was that somebody looked for
  bool isSettled_ = false;
  bool showSelection_ = false;
  void* topRow_ = nullptr;  // compared only: it may be gone
  int widest_ = 0;
  void* hotRow_ = nullptr;
  void* dropRow_ = nullptr;
  TreeDrop over_;   // where the drag is now
  QString opened_;  // what the editor began with
  QPoint pressed_;
  bool hadFocus_ = false;  // before the button went down
  bool canDrag_ = false;
  bool editOnRelease_ = false;
  QTimer editTimer_;
  QTimer scrollTimer_;
};

// A drag stays inside this program, so its source is simply remembered.
struct {
  TreeWidget* source = nullptr;
  int pressedX = 0;
} drag;

TreeWidget& Widget(const TreeView& view) { return *WidgetOf<TreeWidget>(view); }

TreeWidget::TreeWidget(TreeView& owner, TreeRows& rows)
    : DrawnItems(QAccessible::Tree, QAccessible::TreeItem), owner(owner), rows(rows) {
  setFocusPolicy(Qt::StrongFocus);
  setFont(TextFont({}, 0));
  setAcceptDrops(true);
  viewport()->setMouseTracking(true);
  viewport()->setBackgroundRole(QPalette::Base);
  viewport()->setAutoFillBackground(true);
  connect(qApp, &QApplication::focusChanged, viewport(), qOverload<>(&QWidget::update));  // the selected row shows it
  // One click on the selected title opens it, unless a second one follows.
  editTimer_.setSingleShot(true);
  connect(&editTimer_, &QTimer::timeout, [this] { OpenEditor(); });
  // Keeps scrolling while a drag rests near the edge.
  scrollTimer_.setInterval(60);
  connect(&scrollTimer_, &QTimer::timeout, [this] {
    const int y = viewport()->mapFromGlobal(QCursor::pos()).y();
    const int step = y < RowHeight() ? -1 : y > viewport()->height() - RowHeight() ? 1 : 0;
    if (step == 0) return scrollTimer_.stop();
    verticalScrollBar()->setValue(verticalScrollBar()->value() + step);
    over_.row = RowAtHeight(y);  // the pointer may rest while other rows come under it
    MarkDrop();
  });
}

const std::vector<void*>& TreeWidget::Order() {
  const std::vector<void*>& order = rows.Rows();
  if (isSettled_ && order.size() == count_) return order;
  isSettled_ = true;
  count_ = order.size();
  const auto top = std::ranges::find(order, topRow_);
  widest_ = 0;
  SetRanges();
  if (top != order.end()) verticalScrollBar()->setValue(int(top - order.begin()));
  NoteTopRow();
  return order;
}

void TreeWidget::NoteTopRow() {
  const size_t top = size_t(verticalScrollBar()->value());
  topRow_ = top < count_ ? rows.Rows()[top] : nullptr;
}

int TreeWidget::IndexOf(void* row) {
  const std::vector<void*>& order = Order();
  if (found_ < order.size() && order[found_] == row) return int(found_);
  found_ = size_t(std::ranges::find(order, row) - order.begin());
  return found_ == order.size() ? -1 : int(found_);
}

int TreeWidget::TopIndex() {
  Settle();
  return verticalScrollBar()->value();
}

void* TreeWidget::RowAtHeight(int y) {
  const size_t index = size_t(TopIndex() + y / RowHeight());
  return y >= 0 && index < Order().size() ? Order()[index] : nullptr;
}

void TreeWidget::ForgetRows() {
  isSettled_ = false;
  hotRow_ = dropRow_ = nullptr;
  if (editor && !rows.HeldRow()) CloseEditor(false);
  viewport()->update();
}

// Brings rows and scroll position up to date; everything before it only asked for that.
void TreeWidget::Settle() {
  Order();
  if (!showSelection_) return;
  showSelection_ = false;
  const int selected = IndexOf(rows.SelectedRow());
  if (selected >= 0) ScrollToRow(selected);
}

void TreeWidget::ScrollToRow(int index) {
  QScrollBar& bar = *verticalScrollBar();
  if (index < bar.value()) {
    bar.setValue(index);
  } else if (index >= bar.value() + PageRows()) {
    bar.setValue(index - PageRows() + 1);
  }
  // A deep row must show the beginning of its title.
  const int left = TextLeft(rows.Row(Order()[size_t(index)]).level);
  QScrollBar& across = *horizontalScrollBar();
  const int need = left + across.value() + 80;
  if (left < 0) {
    across.setValue(std::max(0, left + across.value() - kIndent * 2));
  } else if (left > viewport()->width() - 80) {
    widest_ = std::max(widest_, need);
    SetRanges();
    across.setValue(need - viewport()->width());
  }
}

void TreeWidget::SetRanges() {
  verticalScrollBar()->setRange(0, std::max(0, int(count_) - PageRows()));
  verticalScrollBar()->setPageStep(PageRows());
  horizontalScrollBar()->setRange(0, std::max(0, widest_ - viewport()->width()));
  horizontalScrollBar()->setPageStep(viewport()->width());
  horizontalScrollBar()->setSingleStep(kIndent);
}

void TreeWidget::resizeEvent(QResizeEvent* event) {
  if (isSettled_) {
    SetRanges();
    // The selected row stays in sight, also when a long one brings the bar that would cover it.
    const int place = IndexOf(rows.SelectedRow()) - verticalScrollBar()->value();
    if (place >= 0 && place < event->oldSize().height() / RowHeight()) showSelection_ = true;
  }
  PlaceEditor();
}

void TreeWidget::scrollContentsBy(int, int) {
  if (isSettled_) NoteTopRow();
  viewport()->update();
  PlaceEditor();
}

void TreeWidget::paintEvent(QPaintEvent* event) {
  if (updates > 0) return;
  const int top = TopIndex();
  QPainter painter(viewport());
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setFont(font());
  const int height = RowHeight();
  const std::vector<void*>& order = Order();
  const int last = std::min(int(order.size()), top + viewport()->height() / height + 1);
  const int widestBefore = widest_;
  for (int i = top; i < last; ++i) {
    const QRect line(0, (i - top) * height, viewport()->width(), height);
    if (line.intersects(event->rect())) PaintRow(painter, order[size_t(i)], line);
  }
  if (widest_ != widestBefore) SetRanges();
}

void PaintExpander(QPainter& painter, QPointF centre, bool expanded, const QColor& colour) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(centre);
  if (expanded) painter.rotate(90);
  painter.setPen(QPen(colour, 1.6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.drawPolyline(QPolygonF({{-1.8, -3.8}, {2.0, 0.0}, {-1.8, 3.8}}));
  painter.restore();
}

void TreeWidget::PaintRow(QPainter& painter, void* row, const QRect& line) {
  const TreeRow shown = rows.Row(row);
  const bool selected = row == rows.SelectedRow();
  const bool active = selected && (owner.HasFocus() || editor);
  const QPalette::ColorGroup group = active ? QPalette::Active : QPalette::Inactive;
  const int middle = line.center().y();
  const int textLeft = TextLeft(shown.level);

  const QString text = ToQt(std::string_view(shown.text).substr(0, kLongestDrawn));
  const int textWidth = fontMetrics().horizontalAdvance(text);
  widest_ = std::max(widest_, textLeft + horizontalScrollBar()->value() + textWidth + 12);

  QColor ink = palette().color(QPalette::Text);
  const bool dropsBeside = shown.mark == StateMark::DropBefore || shown.mark == StateMark::DropBehind;
  if (active) {
    painter.fillRect(line, palette().color(group, QPalette::Highlight));
    ink = palette().color(group, QPalette::HighlightedText);
  } else if (selected || (row == dropRow_ && !dropsBeside)) {
    QColor soft = palette().color(QPalette::Active, QPalette::Highlight);
    soft.setAlpha(row == dropRow_ ? 90 : 45);
    painter.fillRect(line, soft);
  } else if (shown.mark == StateMark::Marked) {
    painter.fillRect(line, QColor(0xD0, 0x30, 0x30, 40));
  } else if (hotTrack && row == hotRow_) {
    QColor faint = palette().color(QPalette::Active, QPalette::Highlight);
    faint.setAlpha(18);
    painter.fillRect(line, faint);
  }

  if (shown.hasChildren) {
    const int left = PictureLeft(shown.level) - kMarkWidth - kExpanderWidth;
    QColor colour = ink;
    colour.setAlpha(active ? 230 : 150);
    PaintExpander(painter, QPointF(left + kExpanderWidth / 2.0, middle + 0.5), shown.expanded, colour);
  }
  if (dropsBeside) {  // a line where the nodes will stand
    const int y = shown.mark == StateMark::DropBefore ? line.top() : line.bottom() - 1;
    painter.fillRect(QRect(PictureLeft(shown.level), y, line.right(), 3), palette().color(QPalette::Text));
  }
  if (shown.mark != StateMark::None) {
    DrawStateMark(painter, QRectF(PictureLeft(shown.level) - kMarkWidth, middle - 7, kMarkWidth, 14), shown.mark);
  }
  if (picturesShown && shown.picture >= 0) {
    const QRectF place(PictureLeft(shown.level), middle - kPictureSize / 2 + 1, kPictureSize, kPictureSize);
    if (active) {  // blue on blue would be lost
      QPainterPath plate;
      plate.addRoundedRect(place.adjusted(-1, -1, 1, 1), 4, 4);
      painter.fillPath(plate, palette().color(QPalette::Base));
    }
    DrawNodePicture(painter, place, shown.picture);
  }
  painter.setPen(ink);
  const QRect label(textLeft, line.top(), textWidth + 13, line.height());
  painter.drawText(label, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine, text);
}

// The keys of a list; the owner has seen them first.
void TreeWidget::keyPressEvent(QKeyEvent* event) {
  editTimer_.stop();
  const std::vector<void*>& order = Order();
  const int selected = IndexOf(rows.SelectedRow());
  if (selected < 0 || (event->modifiers() & ~Qt::KeypadModifier)) return event->ignore();
  void* row = order[size_t(selected)];
  const int last = int(order.size()) - 1;
  const TreeRow shown = rows.Row(row);
  const bool unfolds = event->key() == Qt::Key_Right && !shown.expanded;
  const bool goesOut = event->key() == Qt::Key_Left;
  if (shown.hasChildren && (unfolds || (goesOut && shown.expanded))) return rows.SetExpanded(row, unfolds);
  int parent = selected;
  while (goesOut && parent > 0 && rows.Row(order[size_t(parent)]).level >= shown.level) --parent;
  const std::pair<int, int> targets[] = {
      {Qt::Key_Up, selected - 1},
      {Qt::Key_Down, selected + 1},
      {Qt::Key_PageUp, selected - PageRows()},
      {Qt::Key_PageDown, selected + PageRows()},
      {Qt::Key_Home, 0},
      {Qt::Key_End, last},
      {Qt::Key_Right, selected + shown.hasChildren},
      {Qt::Key_Left, parent},
  };
  const auto* target = std::ranges::find(targets, event->key(), &std::pair<int, int>::first);
  if (target == std::end(targets)) return event->ignore();
  rows.Select(order[size_t(std::clamp(target->second, 0, last))]);
  chosenHere = true;
}

// A click that only brings the focus back edits nothing.
void TreeWidget::focusInEvent(QFocusEvent* event) {
  hadFocus_ = event->reason() != Qt::MouseFocusReason;
  QAbstractScrollArea::focusInEvent(event);
  TellOfCurrentItem(this);
}

// What the user does next is no wish to edit the title that was clicked before.
void TreeWidget::focusOutEvent(QFocusEvent* event) {
  editTimer_.stop();
  QAbstractScrollArea::focusOutEvent(event);
}

void TreeWidget::mousePressEvent(QMouseEvent* event) {
  editTimer_.stop();
  editOnRelease_ = false;
  canDrag_ = false;
  const QPoint place = event->position().toPoint();
  void* row = RowAtHeight(place.y());
  if (event->button() == Qt::RightButton && row) return rows.Select(row);
  if (event->button() != Qt::LeftButton || !row) return;
  const TreeRow shown = rows.Row(row);
  const int picture = PictureLeft(shown.level);
  if (shown.hasChildren && place.x() < picture - kMarkWidth && place.x() >= picture - kMarkWidth - kExpanderWidth) {
    return rows.SetExpanded(row, !shown.expanded);
  }
  pressed_ = place;
  canDrag_ = true;
  editOnRelease_ = hadFocus_ && chosenHere && row == rows.SelectedRow() && shown.level > 0 && !editor &&
                   place.x() >= TextLeft(shown.level) && event->modifiers() == Qt::NoModifier;
  if (owner.onPress) owner.onPress(row, {place.x(), place.y()});
  if (RowAtHeight(place.y()) == row) rows.Select(row);
  chosenHere = true;
  if (owner.onRowClick) owner.onRowClick(row);
}

void TreeWidget::mouseMoveEvent(QMouseEvent* event) {
  const QPoint place = event->position().toPoint();
  if ((event->buttons() & Qt::LeftButton) && canDrag_) {
    if ((place - pressed_).manhattanLength() >= QApplication::startDragDistance()) StartDrag(pressed_);
    return;
  }
  void* row = RowAtHeight(place.y());
  if (row == hotRow_) return;
  hotRow_ = row;
  if (hotTrack) viewport()->update();
}

void TreeWidget::mouseReleaseEvent(QMouseEvent*) {
  hadFocus_ = true;
  canDrag_ = false;
  if (editOnRelease_) editTimer_.start(Script().on ? 0 : QApplication::doubleClickInterval());
}

void TreeWidget::mouseDoubleClickEvent(QMouseEvent* event) {
  editTimer_.stop();
  editOnRelease_ = false;
  const QPoint place = event->position().toPoint();
  void* row = RowAtHeight(place.y());
  if (event->button() != Qt::LeftButton || !row) return;
  const TreeRow shown = rows.Row(row);
  if (owner.onPress && owner.onPress(row, {place.x(), place.y()})) return;
  const bool onExpander = place.x() < PictureLeft(shown.level) - kMarkWidth;
  if (!onExpander && owner.onRowDoubleClick && owner.onRowDoubleClick(row)) return;
  if (shown.hasChildren) rows.SetExpanded(row, !shown.expanded);
}

void TreeWidget::StartDrag(QPoint from) {
  canDrag_ = editOnRelease_ = false;
  void* row = RowAtHeight(from.y());
  if (!row || (owner.onDragStart && !owner.onDragStart(row))) return;
  auto* data = new QMimeData;
  data->setData(kRowMime, {});
  data->setText(ToQt(rows.Row(row).text));  // for the text panels and other programs
  drag = {this, from.x()};
  auto* mover = new QDrag(this);
  mover->setMimeData(data);
  mover->exec(Qt::MoveAction | Qt::CopyAction, Qt::MoveAction);
  drag.source = nullptr;
  if (owner.onDragEnd) owner.onDragEnd();
}

TreeDrop TreeWidget::DropAt(const QDropEvent& event) {
  const QPoint place = event.position().toPoint();
  TreeDrop drop;
  drop.row = RowAtHeight(place.y());
  if (event.mimeData()->hasFormat(kRowMime) && drag.source) {
    drop.fromView = drag.source->owner.Name();
    if (drag.source == this) drop.movedRight = place.x() - drag.pressedX;
  } else {
    drop.files = DroppedFiles(*event.mimeData());
  }
  drop.keys = ModifiersOf(event.modifiers());
  return drop;
}

void TreeWidget::SetDropRow(void* row) {
  if (row == dropRow_) return;
  dropRow_ = row;
  viewport()->update();
}

// Who refuses rows here hears of no move: where the drag may end is decided there. Files are for the window.
void TreeWidget::dragEnterEvent(QDragEnterEvent* event) {
  event->setAccepted(owner.onDrop && event->mimeData()->hasFormat(kRowMime));
}

// Says whether it may end there.
bool TreeWidget::MarkDrop() {
  const bool known = !over_.fromView.empty() || !over_.files.empty();
  const bool fits = known && owner.onDrop && (!owner.onDragOver || owner.onDragOver(over_));
  SetDropRow(fits ? over_.row : nullptr);
  return fits;
}

void TreeWidget::dragMoveEvent(QDragMoveEvent* event) {
  over_ = DropAt(*event);
  if (!MarkDrop()) {
    scrollTimer_.stop();
    return event->ignore();
  }
  event->acceptProposedAction();
  if (!scrollTimer_.isActive()) scrollTimer_.start();
}

void TreeWidget::dropEvent(QDropEvent* event) {
  const TreeDrop drop = DropAt(*event);
  scrollTimer_.stop();
  SetDropRow(nullptr);
  event->acceptProposedAction();
  if (owner.onDrop) owner.onDrop(drop);
}

bool TreeWidget::viewportEvent(QEvent* event) {
  if (event->type() == QEvent::Leave && hotRow_) {
    hotRow_ = nullptr;
    viewport()->update();
  }
  return QAbstractScrollArea::viewportEvent(event);
}

void* TreeWidget::ItemUnder(QPoint point) {
  const QPoint place = viewport()->mapFromGlobal(point);
  return viewport()->rect().contains(place) ? RowAtHeight(place.y()) : nullptr;
}

DrawnItem TreeWidget::Describe(void* item) {
  const TreeRow row = rows.Row(item);
  const QRect line(0, (IndexOf(item) - TopIndex()) * RowHeight(), viewport()->width(), RowHeight());
  DrawnItem shown{.name = ToQt(row.text), .onScreen = line.translated(viewport()->mapToGlobal(QPoint()))};
  shown.description = DrawnWords(Say("ﾚﾍﾞﾙ ", "Level ")) + QString::number(row.level);
  if (row.mark == StateMark::Marked) shown.description += DrawnWords(Say(", ﾏｰｸ", ", marked"));
  shown.state.expandable = row.hasChildren;
  shown.state.expanded = row.expanded;
  shown.state.collapsed = row.hasChildren && !row.expanded;
  shown.state.offscreen = !line.intersects(viewport()->rect());
  return shown;
}

void TreeWidget::UseItem(void* item, bool toggle) {
  toggle ? rows.SetExpanded(item, !rows.Row(item).expanded) : rows.Select(item);
}

// The menu key opens its menu at the selected row.
QVariant TreeWidget::inputMethodQuery(Qt::InputMethodQuery query) const {
  if (query != Qt::ImCursorRectangle) return QAbstractScrollArea::inputMethodQuery(query);
  auto& self = const_cast<TreeWidget&>(*this);
  const int index = self.IndexOf(rows.SelectedRow()) - self.TopIndex();
  return QRect(TextLeft(rows.Row(rows.SelectedRow()).level), index * RowHeight(), 40, RowHeight());
}

void TreeWidget::OpenEditor() {
  editTimer_.stop();
  CloseEditor(true);
  void* row = rows.SelectedRow();
  if (!row) return;
  rows.Hold(row);
  owner.Focus();
  editor = new QLineEdit(viewport());
  LetHoldAll(*editor);
  WatchField(*editor);
  editor->setFont(font());
  editor->setAccessibleName(DrawnWords(Say("ﾉｰﾄﾞ名", "Node name")));
  EditedRow edited{rows.Row(row).text};
  editor->setText(ToQt(edited.text));
  owner.Native().editorOpen = true;
  if (owner.onEditing) {
    edited = owner.onEditing(row);
    if (!editor) return;
    editor->setText(ToQt(edited.text));
  }
  opened_ = editor->text();
  ShowSelection();
  Settle();
  PlaceEditor();
  editor->show();
  SelectIn(*editor, 0, std::min(edited.selected, edited.text.size()));
  editor->setFocus();
  editor->installEventFilter(new EventTarget(editor, [this](QObject*, QEvent* event) {
    if (event->type() == QEvent::KeyPress) return EditorKey(*static_cast<QKeyEvent*>(event));
    if (event->type() == QEvent::DragEnter && static_cast<QDragEnterEvent*>(event)->mimeData()->hasUrls()) {
      event->ignore();  // files are for the window, here too
      return true;
    }
    if (event->type() == QEvent::FocusOut) {
      const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
      const bool comesBack =
          reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason || reason == Qt::ActiveWindowFocusReason;
      if (!comesBack) CloseEditor(true);
    }
    return false;
  }));
}

bool TreeWidget::EditorKey(QKeyEvent& event) {
  const KeyPress press{KeyName(event.key(), event.modifiers()), FromQt(event.text())};
  // A key that is held stops at the empty title: what it does there is for the node, and then for the one before it.
  if (event.isAutoRepeat() && press.key == "Delete" && editor->text().isEmpty()) return true;
  if (!press.key.empty() && owner.onKey && owner.onKey(press)) return true;
  if (press.key == "Enter" || press.key == "Esc") {
    CloseEditor(press.key == "Enter");
    return true;
  }
  return press.key == "Up" || press.key == "Down" || press.key == "Tab" || IsStrayMnemonic(event);
}

void TreeWidget::CloseEditor(bool commit) {
  if (!editor) return;
  QLineEdit* closed = std::exchange(editor, nullptr);
  const bool isEdited = closed->text() != opened_;
  const std::string text = FromQt(closed->text());
  owner.Native().editorOpen = false;
  // Before it hides, or another control would get the keyboard in between, or when the window has it again.
  if (window()->focusWidget() == closed) setFocus();
  closed->hide();
  closed->deleteLater();  // it may be handling the key that ended it
  void* row = rows.HeldRow();
  rows.Hold(nullptr);
  // The row may have changed meanwhile: an editor that nobody typed in has nothing to say against that.
  if (commit && row && owner.onEdited)
    owner.onEdited(row, isEdited || !owner.onEditing ? text : owner.onEditing(row).text);
  viewport()->update();
}

void TreeWidget::PlaceEditor() {
  if (!editor || !rows.HeldRow()) return;
  const int line = IndexOf(rows.HeldRow()) - verticalScrollBar()->value();
  const int left = std::max(0, TextLeft(rows.Row(rows.HeldRow()).level) - 4);
  editor->setGeometry(left, line * RowHeight(), std::max(60, viewport()->width() - left), RowHeight());
}

}  // namespace

TreeView::TreeView(std::string name, TreeRows& rows) : Control(std::move(name)) {
  auto* widget = new TreeWidget(*this, rows);
  NativeControl::Attach(*this, widget, widget->viewport());
  Native().endEdit = [widget] { widget->CloseEditor(true); };
}

void TreeView::RowsChanged() { Widget(*this).ForgetRows(); }

void TreeView::SelectedRowChanged() {
  Repaint();
  TellOfCurrentItem(&Widget(*this));
}

void TreeView::SelectionChanged() {
  TreeWidget& widget = Widget(*this);
  widget.chosenHere = false;
  if (widget.editor && widget.rows.HeldRow() != widget.rows.SelectedRow()) EndEdit(true);
  widget.ShowSelection();
}

void* TreeView::TopRow() const { return Widget(*this).RowAtHeight(0); }
void TreeView::SetTopRow(void* row) {
  TreeWidget& widget = Widget(*this);
  widget.TopIndex();
  if (const int index = widget.IndexOf(row); index >= 0) widget.verticalScrollBar()->setValue(index);
}
size_t TreeView::VisibleRowCount() const { return size_t(Widget(*this).PageRows()); }
void* TreeView::RowAt(Point point) const { return Widget(*this).RowAtHeight(point.y); }

bool TreeView::IsOnPicture(Point point) const {
  TreeWidget& widget = Widget(*this);
  void* row = RowAt(point);
  if (!row || !widget.picturesShown) return false;
  const int left = widget.PictureLeft(widget.rows.Row(row).level);
  return point.x >= left && point.x < left + kPictureWidth;
}

void TreeView::SetPicturesShown(bool shown) {
  Widget(*this).picturesShown = shown;
  Repaint();
}
void TreeView::SetHotTrack(bool hot) { Widget(*this).hotTrack = hot; }
void TreeView::SetFont(std::string_view family, int points) {
  Widget(*this).setFont(TextFont(family, points));
  Widget(*this).ForgetRows();
}

void TreeView::BeginUpdate() {
  if (Widget(*this).updates++ == 0) Widget(*this).viewport()->setUpdatesEnabled(false);
}
void TreeView::EndUpdate() {
  if (--Widget(*this).updates == 0) Widget(*this).viewport()->setUpdatesEnabled(true);
}

void TreeView::Drag(void* row, TreeView& target, void* targetRow, Modifiers keys, int movedRight) {
  if (onPress) onPress(row, {0, 0});
  Widget(*this).rows.Select(row);
  const HeldWithInput held(keys);
  if (onDragStart && !onDragStart(row)) return;
  const TreeDrop drop{targetRow, Name(), {}, movedRight, keys};
  if (target.onDrop && (!target.onDragOver || target.onDragOver(drop))) target.onDrop(drop);
  if (onDragEnd) onDragEnd();
}

void TreeView::BeginEdit() { Widget(*this).OpenEditor(); }
void TreeView::EndEdit(bool commit) { Widget(*this).CloseEditor(commit); }
bool TreeView::IsEditing() const { return Widget(*this).editor != nullptr; }
std::string TreeView::EditText() const { return IsEditing() ? FromQt(Widget(*this).editor->text()) : std::string(); }
void TreeView::SetEditText(std::string_view text) {
  if (IsEditing()) Widget(*this).editor->setText(ToQt(text));
}
size_t TreeView::EditSelectionStart() const { return IsEditing() ? SelectionIn(*Widget(*this).editor).start : 0; }
size_t TreeView::EditSelectionLength() const { return IsEditing() ? SelectionIn(*Widget(*this).editor).length : 0; }
void TreeView::SelectEditText(size_t start, size_t length) {
  if (IsEditing()) SelectIn(*Widget(*this).editor, start, length);
}
