#pragma once
// What the link client shows to the user. The library itself has no windows that can be seen: a
// program with a screen lends it one, without one errors go to the log.

#include <cstdint>
#include <span>

#include "platform/core/types.h"

class LumexDisplay {
public:
    virtual ~LumexDisplay() = default;
    virtual void showError(const char* text);
    /// Red, green, blue, top row first; stretched into the part of `paint` that `frame` covers on
    /// the screen.
    virtual void drawPicture(HWND frame, HWND paint, std::span<const uint8_t> pixels, int width,
                             int height) {}
};

LumexDisplay& lumexDisplay();
/// Null takes it back. It must outlive its use.
void setLumexDisplay(LumexDisplay* display);
