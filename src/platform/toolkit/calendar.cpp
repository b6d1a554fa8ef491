#include "platform/calendar.h"

#include <QCalendarWidget>

#include "platform/messages.h"
#include "platform/toolkit/native.h"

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
