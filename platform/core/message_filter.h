#pragma once
// A wait runs a loop that knows nothing of the thread's dialogs, and their keys would be lost.

#include <functional>

#include "platform/core/messages.h"

namespace platform {

/// From now on asked by `pumpUntil` and `pumpWaiting` of this thread: true when it has dealt with
/// the message. Empty to end that.
void filterMessages(std::function<bool(const MSG& message)> filter);

} // namespace platform
