#include "platform/menu.h"

#include <QMenu>
#include <QMenuBar>

#include "platform/dialogs.h"
#include "platform/native.h"
#include "platform/window.h"

namespace {

using Run = std::function<void()>;

// The chosen entry goes to take: it runs when the menu has closed, since it may open the same one again.
void Fill(QMenu& menu, const std::vector<MenuEntry>& entries, const std::function<void(const Run&)>& take) {
  menu.clear();
  for (const MenuEntry& entry : entries) {
    if (entry.IsSeparator()) {
      menu.addSeparator();
      continue;
    }
    const QString caption = ToQt(entry.key.empty() ? entry.caption : entry.caption + "\t" + entry.key);
    if (entry.open) {
      QMenu* child = menu.addMenu(caption);
      child->setEnabled(entry.enabled);
      QObject::connect(child, &QMenu::aboutToShow, [child, take, open = entry.open] { Fill(*child, open(), take); });
      continue;
    }
    QAction* action = menu.addAction(caption);
    action->setEnabled(entry.enabled);
    action->setCheckable(entry.checked);
    action->setChecked(entry.checked);
    if (!entry.hint.empty()) action->setToolTip(ToQt(entry.hint));
    QObject::connect(action, &QAction::triggered, [take, run = entry.run] { take(run); });
  }
  menu.setToolTipsVisible(true);
}

}  // namespace

void SetMenuBar(std::vector<TopMenu> menus) {
  QMenuBar* bar = MainMenuBar();
  if (!bar) return;
  bar->clear();
  for (TopMenu& top : menus) {
    QMenu* menu = bar->addMenu(ToQt(top.caption));
    QObject::connect(menu, &QMenu::aboutToShow, [menu, open = std::move(top.open)] {
      Fill(*menu, open(), [](const Run& run) {
        if (run) ui::Post(run);
      });
    });
  }
  ArrangeMainWidget();
}

void ShowPopupMenu(const std::vector<MenuEntry>& entries, Point screenPoint) {
  StartToolkit();
  if (Script().on) return;
  QMenu menu(MainWidget());
  Run chosen;
  Fill(menu, entries, [&](const Run& run) { chosen = run; });
  menu.exec(QPoint(screenPoint.x, screenPoint.y));
  if (chosen) chosen();
}
