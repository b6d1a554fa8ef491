// A small calendar beside the main window. A day that is chosen in it is a question for the user's AI scripts.
#include "text/calendar_window.h"

#include <algorithm>
#include <memory>

#include "base/dates.h"
#include "platform/calendar.h"
#include "platform/clock.h"
#include "platform/dialogs.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "platform/toolkit.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "text/run_program.h"

namespace {

class CalendarWindow {
 public:
  CalendarWindow();
  void Show();
  std::string Date() const { return FormatDate(calendar_.Date(), "yyyy/m/d"); }
  void Ask(bool second) const { RunAIScript(second ? "AI2" : "AI", Date() + " |"); }

 private:
  void StepMonth(int step);

  Dialog dialog_{"DateSet", Say("ｶﾚﾝﾀﾞｰ", "Calendar"), 300, 260};
  Label date_{"DateLabel", ""};
  Button previous_{"PrevMonth", "<"}, next_{"NextMonth", ">"}, today_{"ShowCurrentDate", Say("今日", "Today")};
  Calendar calendar_{"Calendar1"};
  Button ok_{"DateSet.OKButton", "&OK"};
};
std::unique_ptr<CalendarWindow> window;

CalendarWindow::CalendarWindow() {
  const std::pair<Control*, Rect> places[] = {{&previous_, {6, 4, 28, 24}},    {&next_, {38, 4, 28, 24}},
                                              {&today_, {70, 4, 60, 24}},      {&date_, {150, 4, 140, 24}},
                                              {&calendar_, {6, 32, 288, 190}}, {&ok_, {6, 228, 288, 26}}};
  for (const auto& [control, bounds] : places) {
    SetParent(*control, dialog_.Body());
    control->SetBounds(bounds);
  }
  previous_.SetHint(Say("前月", "Prev"));
  next_.SetHint(Say("次月", "Next"));
  previous_.onClick = [this] { StepMonth(-1); };
  next_.onClick = [this] { StepMonth(1); };
  today_.onClick = [this] {
    calendar_.SetDate(Now());
    calendar_.Focus();
  };
  dialog_.SetDefault(ok_);
  ok_.onClick = [this] { dialog_.Close(Answer::Ok); };
  calendar_.onChange = [this] { date_.SetText(Date()); };
  calendar_.onChosen = [this] { Ask(HeldKeys().ctrl || HeldKeys().shift); };
  calendar_.onKey = [this](const KeyPress& press) {
    if (!press.key.ends_with("Enter")) return false;
    Ask(press.key != "Enter");
    return true;
  };
  calendar_.onContextMenu = [](Point place) { OpenPopup("TDateSet", place); };
}

void CalendarWindow::Show() {
  calendar_.SetDate(Now());
  date_.SetText(Date());
  dialog_.SetPlace({GetScreenSize().width, 0});
  dialog_.Open();
  ok_.Focus();
}

// A day that the other month doesn't have becomes its last one; February counts 28.
void CalendarWindow::StepMonth(int step) {
  constexpr int days[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
  DateTime date = calendar_.Date();
  const int month = date.month - 1 + step;
  date.year += month < 0 ? -1 : month / 12;
  date.month = (month + 12) % 12 + 1;
  date.day = std::min(date.day, days[date.month - 1]);
  calendar_.SetDate(date);
  calendar_.Focus();
}

void ShowCalendar(Command&) {
  if (!window) window = std::make_unique<CalendarWindow>();
  window->Show();
}
const CommandEntry showCalendar{"ShowCalendar", ShowCalendar};

void AskAboutDay(Command& command) {
  if (window) window->Ask(command.variant == "AI2" || command.ctrl || command.shift);
}
const CommandEntry askAboutDay{"AskAboutDay", AskAboutDay};

void NameDay(const MenuItem&) {
  if (!window) return;
  CaptionItem("PopActivateAI", window->Date() + " -> AI(&1)...");
  CaptionItem("PopActivateAI2", window->Date() + " -> AI2(&2)...");
}
const MenuRuleEntry nameDay{"TDateSet", NameDay};

}  // namespace

void CloseCalendar() { window.reset(); }
