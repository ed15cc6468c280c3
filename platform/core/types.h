#pragma once
// The plain types that windows, messages and drawing share.

#include <cstdint>

/// Number of a window: unique over all programs of the user's session, 0 for none. It fits into 31
/// bits, so that it survives being carried in a signed field.
using HWND = uint32_t;
/// A loaded program, plug-in or resource module.
using HINSTANCE = void*;
using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;
using WNDPROC = LRESULT (*)(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);

struct POINT {
    int32_t x = 0, y = 0;
    bool operator==(const POINT&) const = default;
};

struct SIZE {
    int32_t cx = 0, cy = 0;
    bool operator==(const SIZE&) const = default;
};

struct RECT {
    int32_t left = 0, top = 0, right = 0, bottom = 0;
    int32_t width() const { return right - left; }
    int32_t height() const { return bottom - top; }
    bool operator==(const RECT&) const = default;
};

/// number * numerator / denominator without overflow on the way, halves rounded away from zero.
/// -1 when there is no such number.
constexpr int32_t MulDiv(int32_t number, int32_t numerator, int32_t denominator) {
    if (denominator == 0)
        return -1;
    const int64_t product = int64_t(number) * numerator;
    const int64_t half = (denominator < 0 ? -int64_t(denominator) : denominator) / 2;
    const int64_t result = (product < 0 ? product - half : product + half) / denominator;
    return result == int32_t(result) ? int32_t(result) : -1;
}
