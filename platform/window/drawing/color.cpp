#include "platform/window/drawing/color.h"

COLORREF GetSysColor(int index) {
    switch (index) {
    case COLOR_WINDOW:
    case COLOR_BTNHIGHLIGHT:
        return RGB(255, 255, 255);
    case COLOR_WINDOWTEXT:
    case COLOR_BTNTEXT:
        return RGB(32, 38, 46);
    case COLOR_WINDOWFRAME:
        return RGB(176, 186, 196);
    case COLOR_APPWORKSPACE:
        return RGB(224, 229, 234);
    case COLOR_HIGHLIGHT:
        return RGB(184, 221, 226);
    case COLOR_HIGHLIGHTTEXT:
        return RGB(12, 46, 54);
    case COLOR_HOTLIGHT:
        return RGB(20, 112, 128);
    case COLOR_BTNSHADOW:
        return RGB(196, 204, 212);
    case COLOR_GRAYTEXT:
        return RGB(118, 128, 140);
    case COLOR_INFOTEXT:
        return RGB(240, 244, 247);
    case COLOR_INFOBK:
        return RGB(44, 52, 62);
    default:
        return RGB(243, 245, 247); // COLOR_BTNFACE and whatever is painted like it
    }
}

namespace platform {

COLORREF brushColor(HBRUSH brush) {
    return brush & 0x01000000u ? brush & 0xFFFFFF : GetSysColor(static_cast<int>(brush) - 1);
}

} // namespace platform
