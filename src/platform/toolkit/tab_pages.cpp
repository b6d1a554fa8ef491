#include <QBasicTimer>
#include <QDragEnterEvent>
#include <QMimeData>
#include <QMouseEvent>
#include <QPainter>
#include <QStackedWidget>
#include <algorithm>
#include <span>

#include "platform/simple_controls.h"
#include "platform/toolkit/native.h"

namespace {

// A busy program may hear late that a drag went on, so a rest is several short ones.
constexpr int kRest = 100;  // milliseconds
constexpr int kRests = 6;

struct Tab {
  Panel* page;
  QString caption;
  int needed;  // pixels
  QRect place = {};
};

class Tabs : public QWidget, public DrawnItems {
 public:
  explicit Tabs(TabPages& owner)
      : DrawnItems(QAccessible::PageTabList, QAccessible::PageTab), owner(owner), stack(this) {
    setMouseTracking(true);
    setAcceptDrops(true);
  }
  ~Tabs() override {
    for (Tab& tab : tabs) delete tab.page;
  }

  int WidthOf(const QString& caption) const { return fontMetrics().horizontalAdvance(caption) + 12; }

  template <class Test>
  Tab* First(Test fits) {
    const auto tab = std::ranges::find_if(tabs, fits);
    return tab == tabs.end() ? nullptr : &*tab;
  }
  Tab* Find(std::string_view page) {
    return First([&](const Tab& tab) { return tab.page->Name() == page; });
  }
  Tab* Active() {
    return First([&](const Tab& tab) { return tab.page->Native().widget == stack.currentWidget(); });
  }

  // Every caption gets what it needs; the rest is shared out. One row when that is enough.
  void Arrange() {
    int need = 0;
    for (const Tab& tab : tabs) need += tab.needed;
    const size_t rows = size_t(need / std::max(1, width())) + 1;
    const size_t perRow = (tabs.size() + rows - 1) / rows;
    const int rowHeight = fontMetrics().height() + 9;
    int top = height() - int(rows) * rowHeight;
    stack.setGeometry(0, 0, width(), std::max(0, top));
    for (size_t begin = 0; begin < tabs.size(); begin += perRow, top += rowHeight) {
      const std::span row(tabs.begin() + long(begin), std::min(perRow, tabs.size() - begin));
      int spare = width();
      for (const Tab& tab : row) spare -= tab.needed;
      spare = std::clamp(spare / int(row.size()), 0, 24);
      int left = 0;
      for (Tab& tab : row) {
        tab.place = QRect(left, top, tab.needed + spare, rowHeight);
        left += tab.place.width();
      }
    }
    update();
  }

  void Switch(Tab& tab) {
    if (&tab == Active()) return;
    stack.setCurrentWidget(tab.page->Native().widget);
    update();
    if (owner.onSwitch) owner.onSwitch();
  }

  // An item is the page of its tab.
  int ItemCount() override { return int(tabs.size()); }
  void* ItemAt(int index) override { return tabs[size_t(index)].page; }
  int IndexOfItem(void* item) override {
    const auto tab = std::ranges::find(tabs, item, &Tab::page);
    return tab == tabs.end() ? -1 : int(tab - tabs.begin());
  }
  void* ItemUnder(QPoint point) override {
    const Tab* tab = At(mapFromGlobal(point));
    return tab ? tab->page : nullptr;
  }
  void* CurrentItem() override { return Active() ? Active()->page : nullptr; }
  DrawnItem Describe(void* item) override {
    const Tab& tab = tabs[size_t(IndexOfItem(item))];
    return {.name = tab.caption, .onScreen = tab.place.translated(mapToGlobal(QPoint()))};
  }
  void UseItem(void* item, bool) override { Switch(tabs[size_t(IndexOfItem(item))]); }

  TabPages& owner;
  std::vector<Tab> tabs;
  QStackedWidget stack;
  bool hotTrack = true;

 protected:
  void resizeEvent(QResizeEvent*) override { Arrange(); }
  void changeEvent(QEvent* event) override {
    if (event->type() != QEvent::FontChange) return;
    for (Tab& tab : tabs) tab.needed = WidthOf(tab.caption);
    Arrange();
  }

  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    const QColor accent = palette().color(QPalette::Highlight);
    const int top = stack.height();
    painter.fillRect(0, top, width(), height() - top, palette().color(QPalette::Window));
    for (const Tab& tab : tabs) {
      const bool active = &tab == Active();
      if (active) {
        painter.fillRect(tab.place, palette().color(QPalette::Base));
        painter.fillRect(QRect(tab.place.left(), tab.place.top(), tab.place.width(), 2), accent);
      } else if (hotTrack && &tab == hot_) {
        QColor faint = accent;
        faint.setAlpha(30);
        painter.fillRect(tab.place, faint);
      }
      painter.setPen(palette().color(active ? QPalette::Text : QPalette::WindowText));
      painter.drawText(tab.place, Qt::AlignCenter, tab.caption);
    }
  }

  void mousePressEvent(QMouseEvent* event) override {
    if (Tab* tab = At(event->position().toPoint()); tab && event->button() == Qt::LeftButton) Switch(*tab);
  }
  void mouseMoveEvent(QMouseEvent* event) override { SetHot(At(event->position().toPoint())); }
  void leaveEvent(QEvent*) override { SetHot(nullptr); }

  // A drag that rests on a tab opens its page, to be dropped there or on the tab itself. Most only cross the tabs.
  void dragEnterEvent(QDragEnterEvent* event) override { event->accept(); }
  void dragMoveEvent(QDragMoveEvent* event) override {
    Tab* tab = At(event->position().toPoint());
    RestOn(tab);
    const bool isRow = tab && event->mimeData()->hasFormat(kRowMime);
    const bool isFile = event->mimeData()->hasUrls();
    event->setAccepted(isFile || (isRow && owner.onRowsOver && owner.onRowsOver(tab->page->Name())));
  }
  void dragLeaveEvent(QDragLeaveEvent*) override { RestOn(nullptr); }
  void timerEvent(QTimerEvent*) override {
    if (++rests_ < kRests) return;
    rest_.stop();
    Switch(*rested_);
  }
  void dropEvent(QDropEvent* event) override {
    RestOn(nullptr);
    if (event->mimeData()->hasUrls()) return DropOnMainWidget(*this, *event);
    const Tab* tab = At(event->position().toPoint());
    if (!tab || !owner.onRowsDropped) return;
    event->acceptProposedAction();
    owner.onRowsDropped(tab->page->Name());
  }

 private:
  Tab* At(QPoint place) {
    return First([&](const Tab& tab) { return tab.place.contains(place); });
  }
  void RestOn(Tab* tab) {
    if (tab == rested_) return;
    rested_ = tab;
    rests_ = 0;
    tab ? rest_.start(kRest, this) : rest_.stop();
  }
  void SetHot(Tab* tab) {
    if (tab == hot_) return;
    hot_ = tab;
    update();
  }
  Tab* hot_ = nullptr;
  Tab* rested_ = nullptr;  // where a drag stays
  QBasicTimer rest_;
  int rests_ = 0;
};

Tabs& Widget(const TabPages& pages) { return *WidgetOf<Tabs>(pages); }

}  // namespace

TabPages::TabPages(std::string name) : Control(std::move(name)) { NativeControl::Attach(*this, new Tabs(*this)); }

void TabPages::AddPage(std::string_view page, std::string_view caption) {
  Tabs& tabs = Widget(*this);
  auto* panel = new Panel(std::string(page));
  const QString words = DrawnWords(caption);
  tabs.tabs.push_back({panel, words, tabs.WidthOf(words)});
  tabs.stack.addWidget(panel->Native().widget);
  tabs.Arrange();
}

std::string TabPages::ActivePage() const {
  const Tab* tab = Widget(*this).Active();
  return tab ? tab->page->Name() : std::string();
}

void TabPages::Activate(std::string_view page) {
  Tabs& tabs = Widget(*this);
  if (Tab* tab = tabs.Find(page)) tabs.stack.setCurrentWidget(tab->page->Native().widget);
  tabs.update();
}

void TabPages::Turn(int step) {
  Tabs& tabs = Widget(*this);
  const int count = tabs.ItemCount(), now = tabs.IndexOfItem(tabs.CurrentItem());
  if (count > 0) tabs.UseItem(tabs.ItemAt((now + step + count) % count), false);
}

void TabPages::SetHotTrack(bool hot) { Widget(*this).hotTrack = hot; }
