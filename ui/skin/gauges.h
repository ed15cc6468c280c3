#pragma once
// Widgets that show a value or a state and take no input: lights, battery, pulse. Their timers rest
// while they cannot be seen.

#include "ui/skin/widget.h"

#include <vector>

namespace IMAGEINDICATEWND2 {

/// A column of lights, lit from the bottom.
class XS_IMAGEINDICATEWND : public ui::Widget {
public:
    void Register(HINSTANCE instance, int cellCount);
    /// Left the light that is off, right the one that is on.
    void SetImage(IMAGEREF image);
    using ui::Widget::Create;
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent,
                int controlId);
    void SetLevel(double level); ///< 0 to 1

private:
    void paint(XS_VIDEO_video3& surface) override;
    platform::Accessible describe() const override {
        return {.role = Role::Gauge, .value = litCount_, .most = double(cellCount_)};
    }

    int cellCount_ = 0, litCount_ = 0;
    ui::Image off_, on_;
};

} // namespace IMAGEINDICATEWND2

namespace BATTERYLEVELWND1 {

/// A picture for each state, shown from the left up to the value.
class XS_BATTERYLEVELWND : public ui::Widget {
public:
    enum State { NoReport = 0, Good = 1, Low = 2 };

    XS_BATTERYLEVELWND();
    void Register(HINSTANCE instance);
    /// Side by side: no report, normal, low.
    void SetImage(IMAGEREF sheet);
    using ui::Widget::Create;
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent,
                int controlId);

    void SetState(int state);
    void SetBlink(bool blink);
    void SetValue(double value); ///< 0 to 1; values beyond are cut

private:
    void paint(XS_VIDEO_video3& surface) override;
    platform::Accessible describe() const override {
        return {.role = Role::Gauge, .value = value_};
    }
    void onTimer();
    void updateTimer();

    ui::Image images_[3];
    int state_ = NoReport;
    double value_ = 0;
    bool isBlinking_ = false, isDark_ = false, hasTimer_ = false;
};

} // namespace BATTERYLEVELWND1

namespace PULSEIMAGEWND1 {

/// A picture that slides round without end, or stands still. A flat line is not drawn again.
class XS_PULSEIMAGEWND : public ui::Widget {
public:
    XS_PULSEIMAGEWND();
    void Register(HINSTANCE instance);
    void SetImage(IMAGEREF image); ///< the first one, which gives the size
    void AddImage(IMAGEREF image);
    using ui::Widget::Create;
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent,
                int controlId);

    void SetImageIndex(int index);
    void SetLoop(int mode);      ///< 0 stands still, every other mode moves
    void SetSpeed(double speed); ///< in steps of 10 pixels a second
    void GetState(int* index, double* speed, int* loopMode) const;

private:
    void paint(XS_VIDEO_video3& surface) override;
    platform::Accessible describe() const override {
        return {.role = Role::Picture, .value = index_, .most = double(images_.size() - 1)};
    }
    void onTimer();
    void updateTimer();

    std::vector<ui::Image> images_{1};
    int index_ = 0, loopMode_ = 0;
    double speed_ = 0, offset_ = 0;
    uint32_t lastTick_ = 0;
};

} // namespace PULSEIMAGEWND1
