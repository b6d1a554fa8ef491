#include "settings/busy.h"

#include <array>
#include <cstddef>
#include <optional>

#include "platform/toolkit.h"
#include "settings/caption.h"

namespace {

std::array<int, static_cast<size_t>(Reason::Count)> depth;
int commands = 0;
std::optional<BusyCursor> cursor;

bool IsLasting(Reason reason) {
  return reason == Reason::StartingUp || reason == Reason::ReplacingUnasked || reason == Reason::Batch;
}

}  // namespace

Busy::Busy(Reason reason) : reason_(reason) {
  ++depth[static_cast<size_t>(reason)];
  if (!IsLasting(reason) && commands++ == 0) cursor.emplace();
}

Busy::~Busy() {
  --depth[static_cast<size_t>(reason_)];
  if (IsLasting(reason_) || --commands > 0) return;
  cursor.reset();
  EndProgress();
}

bool Busy::With(Reason reason) { return depth[static_cast<size_t>(reason)] > 0; }
bool Busy::WithAny() { return commands > 0; }
