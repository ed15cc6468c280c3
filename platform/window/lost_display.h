#pragma once
// When the desktop's server ends, Qt ends the program on the spot.

#include <functional>

namespace platform {

/// From now on `lastWords` runs before that, on the windows' thread, and then the process ends.
/// Messages, timers and sockets still work meanwhile; nothing shows, and no input comes.
void onLostDisplay(std::function<void()> lastWords);
/// True during those last words.
bool isDisplayLost();

} // namespace platform
