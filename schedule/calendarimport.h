#pragma once

#include "schedule/qzsched.h"

namespace schedule {

/// Adds the appointments of the user's own calendar (`platform/calendar`) to the site, each as a
/// single event made from the template. A worker reads them while a dialog offers to cancel. Ends
/// with a beep, or with a message; nothing is added unless all could be read.
void importCalendar(HWND window, IQZScheduleSite& site, const QZS_EVENT& eventTemplate);

} // namespace schedule
