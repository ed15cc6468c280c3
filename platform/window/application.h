#pragma once
// Qt's window part, started at the first window that shows or the first text that is measured.

class QApplication;

namespace platform {

/// Starts Qt. Windows can show only on the thread that did it; a program that shows any starts it
/// there with its first window, before other threads draw. Cheap when it runs.
QApplication& ensureApplication();

/// Whether Qt runs on this thread; hidden windows alone never start it.
bool applicationRuns();

} // namespace platform
