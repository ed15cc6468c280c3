#pragma once
// Qt's window part, started at the first window that shows or the first text that is measured.

class QApplication;

namespace platform {

/// Starts Qt on the calling thread, which becomes the user-interface thread. Cheap when it runs.
QApplication& ensureApplication();

/// Whether Qt runs; hidden windows alone never start it.
bool applicationRuns();

} // namespace platform
