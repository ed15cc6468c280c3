#pragma once
// While a thread waits for the answer to a message that it has sent, its loop stands: no timer, no
// posted message, no descriptor. This is for the little that cannot wait.

#include <functional>

#include "platform/core/types.h"

namespace platform {

/// `hangs`: that window's thread has taken no message for 10 s. When it is in the middle of this
/// one, the wait goes on all the same.
using SlowAnswerWatch = std::function<void(HWND window, bool hangs)>;

/// From now on it is called about every 20 ms of such a wait of this thread; empty to end that.
void watchSlowAnswers(SlowAnswerWatch watch);

} // namespace platform
