#pragma once

#include "platform/core/messages.h"
#include "platform/window/dialogs.h"

#include <functional>
#include <vector>

namespace platform {

struct DialogTemplate;

/// Makes a dialog's window with its controls, hidden. As a page it is a child of `parent`.
HWND createDialog(const DialogTemplate& form, HINSTANCE module, HWND parent, bool isPage,
                  DLGPROC proc, LPARAM initParam);

/// Shows the window and handles messages until `isDone`; its owner is disabled meanwhile. The
/// window is destroyed at the end. False when the program ends.
bool runModal(HWND window, HWND owner, const std::function<bool()>& isDone);

/// Keys that move between controls, press the default button, cancel. True when it was one.
bool handleDialogKey(HWND dialog, const MSG& message);

/// The controls from the last WS_GROUP before this one to the next behind it.
std::vector<HWND> groupOf(HWND control);

/// In the middle of its owner, or of the screen, and wholly on it.
void placeOver(HWND window, HWND owner);

} // namespace platform
