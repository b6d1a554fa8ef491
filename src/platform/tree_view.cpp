#include "platform/tree_view.h"

#include <QAbstractScrollArea>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPainter>
#include <QScrollBar>

#include "platform/native.h"

namespace {

class TreeWidget : public QAbstractScrollArea {
 public:
  TreeWidget(TreeView& owner, TreeRows& rows) : owner(owner), rows(rows) { setFocusPolicy(Qt::StrongFocus); }

  void Read() {
    order.clear();
    for (void* row = rows.FirstRow(); row; row = rows.NextVisibleRow(row)) order.push_back(row);
    verticalScrollBar()->setRange(0, std::max(0, int(order.size()) - int(PageRows())));
    current = true;
  }
  const std::vector<void*>& Order() {
    if (!current) Read();
    return order;
  }
  int RowHeight() const { return fontMetrics().height() + 4; }
  size_t PageRows() const { return size_t(std::max(1, viewport()->height() / RowHeight())); }

  TreeView& owner;
  TreeRows& rows;
  std::vector<void*> order;
  bool current = false;
  QLineEdit* editor = nullptr;
  void* editedRow = nullptr;
};

TreeWidget& Widget(const TreeView& view) { return *WidgetOf<TreeWidget>(view); }

}  // namespace

struct TreeView::Impl {};

TreeView::TreeView(std::string name, TreeRows& rows) : Control(std::move(name)), impl_(nullptr) {
  auto* widget = new TreeWidget(*this, rows);
  NativeControl::Attach(*this, widget, widget->viewport());
}
TreeView::~TreeView() { delete impl_; }

void TreeView::RowsChanged() {
  Widget(*this).current = false;
  Repaint();
}
void TreeView::RowChanged(void*) { Repaint(); }
void TreeView::SelectionChanged() { Repaint(); }
void* TreeView::TopRow() const {
  const auto& order = Widget(*this).Order();
  const size_t top = size_t(Widget(*this).verticalScrollBar()->value());
  return top < order.size() ? order[top] : nullptr;
}
void TreeView::SetTopRow(void* row) {
  const auto& order = Widget(*this).Order();
  for (size_t i = 0; i < order.size(); ++i) {
    if (order[i] == row) Widget(*this).verticalScrollBar()->setValue(int(i));
  }
}
size_t TreeView::VisibleRowCount() const { return Widget(*this).PageRows(); }
void* TreeView::RowAt(Point) const { return nullptr; }
void TreeView::SetPicturesShown(bool) {}
void TreeView::SetHotTrack(bool) {}
void TreeView::SetFont(std::string_view family, int points) { Widget(*this).setFont(QFont(ToQt(family), points)); }
void TreeView::BeginUpdate() {}
void TreeView::EndUpdate() {}

void TreeView::BeginEdit() {
  TreeWidget& widget = Widget(*this);
  EndEdit(true);
  widget.editedRow = widget.rows.SelectedRow();
  if (!widget.editedRow) return;
  widget.editor = new QLineEdit(widget.viewport());
  SetEditText(onEditing ? onEditing(widget.editedRow) : widget.rows.Row(widget.editedRow).text);
  widget.editor->selectAll();
}
void TreeView::EndEdit(bool commit) {
  TreeWidget& widget = Widget(*this);
  if (!widget.editor) return;
  const std::string text = EditText();
  delete std::exchange(widget.editor, nullptr);
  if (commit && onEdited) onEdited(widget.editedRow, text);
}
bool TreeView::IsEditing() const { return Widget(*this).editor != nullptr; }
std::string TreeView::EditText() const { return IsEditing() ? FromQt(Widget(*this).editor->text()) : std::string(); }
void TreeView::SetEditText(std::string_view text) { Widget(*this).editor->setText(ToQt(text)); }
size_t TreeView::EditSelectionStart() const { return 0; }
size_t TreeView::EditSelectionLength() const { return 0; }
void TreeView::SelectEditText(size_t, size_t) {}
