#pragma once
// What happens inside, for those who look for a fault. Silent unless `QUILLON_LOG` names the area
// ("link,net" or "all"). Never log a login.

namespace platform {

/// One line to standard error. `area` is the folder or module that speaks.
[[gnu::format(printf, 2, 3)]] void logLine(const char* area, const char* format, ...);
/// Also added, with date and time, to "ErrorLog.err" in the data folder: for failures that the
/// user may want to report.
[[gnu::format(printf, 2, 3)]] void logError(const char* area, const char* format, ...);

} // namespace platform
