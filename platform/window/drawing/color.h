#pragma once
// Colours, the system's own palette, and brushes as plain numbers.

#include <cstdint>

/// 0x00BBGGRR.
using COLORREF = uint32_t;

constexpr COLORREF RGB(unsigned red, unsigned green, unsigned blue) {
    return (red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16;
}
constexpr uint8_t GetRValue(COLORREF color) {
    return color & 0xFF;
}
constexpr uint8_t GetGValue(COLORREF color) {
    return color >> 8 & 0xFF;
}
constexpr uint8_t GetBValue(COLORREF color) {
    return color >> 16 & 0xFF;
}

enum : int {
    COLOR_WINDOW = 5,
    COLOR_WINDOWFRAME = 6,
    COLOR_WINDOWTEXT = 8,
    COLOR_APPWORKSPACE = 12,
    COLOR_HIGHLIGHT = 13,
    COLOR_HIGHLIGHTTEXT = 14,
    COLOR_BTNFACE = 15,
    COLOR_BTNSHADOW = 16,
    COLOR_GRAYTEXT = 17,
    COLOR_BTNTEXT = 18,
    COLOR_BTNHIGHLIGHT = 20,
    COLOR_INFOTEXT = 23,
    COLOR_INFOBK = 24,
    COLOR_HOTLIGHT = 26, ///< links, marks, the field with the focus
};

/// The one palette for controls, dialogs and whatever is painted beside them.
COLORREF GetSysColor(int index);

/// A brush as window classes and WM_CTLCOLOR answers carry it: 0 for none, a system colour + 1, or
/// what `solidBrush` made. Nothing to free.
using HBRUSH = uint32_t;

namespace platform {

constexpr HBRUSH solidBrush(COLORREF color) {
    return 0x01000000u | (color & 0xFFFFFF);
}
/// Not for 0.
COLORREF brushColor(HBRUSH brush);

} // namespace platform
