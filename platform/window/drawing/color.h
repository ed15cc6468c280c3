#pragma once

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
