#pragma once
// Whether there is a screen. A display that is named but does not answer counts as none.

namespace platform {

enum class DisplayKind { None, X11, Wayland };

/// X11 before Wayland, where no program can place its windows; QT_QPA_PLATFORM may ask for Wayland,
/// or for none ("offscreen"). Looked for once.
DisplayKind findDisplay();

/// For a program that is of no use without a screen: says so in one line and ends with 1. Who sets
/// QT_QPA_PLATFORM to "offscreen" wants it all the same.
void exitWithoutDisplay(const char* program);

} // namespace platform
