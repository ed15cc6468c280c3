#pragma once

#include "ui/skin/widget.h"

#include <optional>

namespace IMAGEVALUESIMPLEWND2 {

/// Pixels at the left and the right end that the knob's centre never enters.
struct ValueRange {
    int left = 0, right = 0;
};

/// Codes to the parent. What the program sets is not reported.
enum : int { kSliderDragged = 100, kSliderReleased = 102 };

/// A slider or seek bar with a value from 0 to 1.
class XS_IMAGEVALUEWND : public ui::Widget {
public:
    enum Part { Base = 0, Cursor = 1, ActiveCursor = 2 };

    /// Without a range, the knob stays within the picture.
    void Register(HINSTANCE instance, std::optional<ValueRange> range = {});
    void SetPartImage(int part, IMAGEREF image);
    /// As large as its base picture.
    bool CreateWnd(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent,
                   int controlId);

    double GetValue() const { return value_; }
    /// False, and no change, while the user holds the knob.
    bool SetValue(double value, bool redraw = true);

private:
    void paint(XS_VIDEO_video3& surface) override;
    platform::Accessible describe() const override {
        return {.role = Role::Slider, .value = value_};
    }
    void pressed(POINT point) override { dragged(point); }
    void dragged(POINT point) override;
    void released(bool) override { NotifyParent(kSliderReleased); }
    ValueRange range() const;

    std::optional<ValueRange> range_;
    ui::Image parts_[3];
    double value_ = 0, shown_ = 0;
};

} // namespace IMAGEVALUESIMPLEWND2
