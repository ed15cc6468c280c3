#pragma once
// The link client's display on a desktop; a library of its own, loaded at the first need.

#include "linkclient/display.h"
#include "platform/window/drawing/raster.h"

class WindowDisplay : public LumexDisplay {
public:
    void showError(const char* text) override;
    void drawPicture(HWND frame, HWND paint, std::span<const uint8_t> pixels, int width,
                     int height) override;

private:
    platform::Raster picture_;
};

extern "C" LumexDisplay* CreateLumexDisplay();
