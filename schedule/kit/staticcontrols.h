#pragma once
// The controls that only show something.

#include "schedule/kit/controlbase.h"

/// A text over a picture. Also the ground of a form, and as such it hands the rows of a list back
/// to that list to be measured and drawn.
class CQZStatic : public CQZControlBase {
protected:
    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void paint(platform::DeviceContext& context, const RECT& dirty) override;
};

/// The first so many of its pictures, side by side.
class CQZIconBar : public CQZStatic {
    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void paint(platform::DeviceContext& context, const RECT& dirty) override;

    int count_ = 0;
};

/// A picture file (JPEG, BMP), stretched over the control's own picture.
class CQZPicture : public CQZStatic {
    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void paint(platform::DeviceContext& context, const RECT& dirty) override;
    bool load(const char16_t* path);

    platform::Raster picture_;
};
