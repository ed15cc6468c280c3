#pragma once
// What the link client shows to the user: errors, and the camera's pictures where a program wants
// them. Without a desktop errors go to the log.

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
/// Another one in its place, for tests; null takes it back. It must outlive its use.
void setLumexDisplay(LumexDisplay* display);
