#pragma once

void CloseCalendar();  // before the main window goes
