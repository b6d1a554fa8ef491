#include "app/timers.h"

#include <optional>
#include <string>

#include "app/kept_texts.h"
#include "document/backups.h"
#include "editing/events.h"
#include "platform/delay_loading.h"
#include "platform/dialogs.h"
#include "platform/toolkit.h"
#include "settings/busy.h"
#include "settings/command.h"
#include "settings/log.h"
#include "settings/option.h"

namespace {

constexpr int kMinute = 60'000;
constexpr int kBackupMinutes = 5;

void LogIdleTime() {
  static int seen = 0, ticks = 0;
  if (option::RecordLog) {
    if (SelectionStamp() == seen) {
      ++ticks;
    } else if (ticks > 0) {
      AppendLogEntry("idled over " + std::to_string(ticks * kBackupMinutes) + " minutes");
      ticks = 0;
    }
  }
  seen = SelectionStamp();
}

void BackupAndIdleTick() {
  if (Busy::With(Reason::Loading)) return;
  BackUpEdits();
  KeepTexts(false);
  LogIdleTime();
}

// The desktop doesn't tell when the user lets go of the window: it has come to rest then.
constexpr int kRest = 400;
void SnapMovedWindow() {
  FindTimer("MovedTimer")->SetEnabled(false);
  Command command;
  FindCommand("SnapWindow")(command);
}

// One at a time: the largest takes a tenth of a second.
constexpr int kPause = 1000;
void LoadModuleAhead() {
  if (!LoadNextModule()) FindTimer("ModulesTimer")->SetEnabled(false);
}

struct Timers {
  Timer backup{"Timer1", kBackupMinutes* kMinute, BackupAndIdleTick};
  Timer save{"Timer3", 60 * kMinute, AutoSaveTree};
  Timer moved{"MovedTimer", kRest, SnapMovedWindow};
  Timer modules{"ModulesTimer", kPause, LoadModuleAhead, Timer::Waits::ForRest};
};
std::optional<Timers> timers;

}  // namespace

void StartTimers() {
  timers.emplace();
  timers->backup.SetEnabled(true);
  timers->save.SetEnabled(true);
  timers->modules.SetEnabled(!Script().on);  // a scenario says when
}

void StopTimers() { timers.reset(); }
