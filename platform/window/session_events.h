#pragma once
// The end of the session. Top-level windows are asked with WM_QUERYENDSESSION when the desktop ends
// it, and then hear WM_ENDSESSION.

/// From now on SIGTERM, SIGINT and SIGHUP end the session too, without the question: WM_ENDSESSION
/// comes from this thread's loop, and the program goes on until it quits. A second SIGTERM or
/// SIGINT ends it at once.
void EndSessionOnSignals();

namespace platform {

/// What the desktop asks for. False when a window refuses.
bool endSession();

} // namespace platform
