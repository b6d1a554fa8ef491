#include "platform/menu.h"

#include <QMenu>
#include <QMenuBar>
#include <QProxyStyle>
#include <QScreen>

#include "platform/dialogs.h"
#include "platform/known_controls.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "platform/toolkit/native.h"

namespace {

using Run = std::function<void()>;

QString CaptionOf(const MenuEntry& entry, std::string& taken) {
  const std::string caption = JapaneseUI() ? JapaneseCaption(entry, taken) : EnglishCaption(entry);
  return entry.verbatim ? ToQt(caption) : DrawnWords(caption);
}

struct ScrollingMenus : QProxyStyle {
  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* data) const override {
    return hint == SH_Menu_Scrollable ? 1 : QProxyStyle::styleHint(hint, option, widget, data);
  }
};

// Its columns can be wider than a small screen together.
void KeepOnScreen(QMenu& menu) {
  if (menu.sizeHint().width() <= menu.screen()->availableGeometry().width()) return;
  static auto& scrolling = *new ScrollingMenus;
  menu.setStyle(&scrolling);
}

// The chosen entry goes to take: it runs when the menu has closed, since it may open the same one again.
void Fill(QMenu& menu, const std::vector<MenuEntry>& entries, const std::function<void(const Run&)>& take) {
  menu.clear();
  std::string taken;
  for (const MenuEntry& entry : entries) {
    if (entry.IsSeparator()) {
      menu.addSeparator();
      continue;
    }
    QString caption = CaptionOf(entry, taken);
    if (!entry.key.empty()) caption += '\t' + ToQt(entry.key);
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
  KeepOnScreen(menu);
}

// The menu bar keeps the keyboard when the field that had it before has gone: an editor that the command closed.
void RunFromMenuBar(const Run& run, Modifiers keys) {
  const HeldWithInput held(keys);
  if (run) run();
  if (QMenuBar* bar = MainMenuBar(); bar && bar->hasFocus() && FocusedControl()) FocusedControl()->Focus();
}

}  // namespace

void SetMenuBar(std::vector<TopMenu> menus) {
  QMenuBar* bar = MainMenuBar();
  if (!bar) return;
  bar->clear();
  std::vector<MenuEntry> entries;
  for (const TopMenu& top : menus) entries.push_back({.caption = top.caption});
  DealLetters(entries);
  std::string taken;
  for (size_t i = 0; i < menus.size(); ++i) {
    QMenu* menu = bar->addMenu(CaptionOf(entries[i], taken));
    QObject::connect(menu, &QMenu::aboutToShow, [menu, open = std::move(menus[i].open)] {
      Fill(*menu, open(), [](const Run& run) { ui::Post([run, keys = HeldKeys()] { RunFromMenuBar(run, keys); }); });
    });
  }
  ArrangeMainWidget();
}

void ShowPopupMenu(const std::vector<MenuEntry>& entries, Point screenPoint) {
  StartToolkit();
  if (Script().on) return;
  QMenu menu(MainWidget());
  Run chosen;
  Modifiers keys;
  Fill(menu, entries, [&](const Run& run) {
    chosen = run;
    keys = HeldKeys();
  });
  menu.exec(QPoint(screenPoint.x, screenPoint.y));
  const HeldWithInput held(keys);
  if (chosen) chosen();
}
