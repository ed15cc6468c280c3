#include "ui/window/popupmenu.h"

void POPUPMENU::Track(const WndParent& window, int x, int y, bool screenCoordinates) {
    POINT point{x, y};
    if (!screenCoordinates)
        ClientToScreen(window.handle(), &point);
    if (const int command = menu_.track(window.handle(), point))
        SendMessage(window.handle(), WM_COMMAND, command & 0xFFFF, 0);
}
