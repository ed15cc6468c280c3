#pragma once

#include "schedule/kit/kitwindow.h"

/// What the "qzs:" controls share: colours, picture lists and alignment (the QZSM_ messages), and
/// the Tab key.
class CQZControlBase : public KitWindow {
protected:
    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam) override;

    /// The background colour, or what lies under the control of its parent's background picture.
    void paintBackground(platform::DeviceContext& context) const;
    /// The first of its pictures, and the window's text, where the alignment says.
    void paintImage(platform::DeviceContext& context) const;
    void paintText(platform::DeviceContext& context) const;

    HIMAGELIST images_ = 0;
    COLORREF backColor_ = GetSysColor(COLOR_WINDOW);
    COLORREF textColor_ = GetSysColor(COLOR_WINDOWTEXT);

private:
    POINT aligned(SIZE size) const;

    HIMAGELIST backImages_ = 0;
    uint32_t alignment_ = kAlignLeft | kAlignTop;
};
