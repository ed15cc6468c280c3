#pragma once

namespace platform {

/// False on an X server without a compositor, where what is transparent shows black.
bool desktopBlendsWindows();

} // namespace platform
