#pragma once
// Colours between the program and Qt; private to platform/window.

#include "platform/window/drawing/color.h"

#include <QColor>

namespace platform {

inline QColor toQColor(COLORREF color) {
    return QColor(GetRValue(color), GetGValue(color), GetBValue(color));
}

inline COLORREF fromQColor(const QColor& color) {
    return RGB(unsigned(color.red()), unsigned(color.green()), unsigned(color.blue()));
}

inline QColor systemColor(int index) {
    return toQColor(GetSysColor(index));
}

} // namespace platform
