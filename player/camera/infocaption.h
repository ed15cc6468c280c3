#pragma once

#include "base/random.h"
#include "base/transmachine.h"
#include "base/wstring.h"
#include "player/camera/overlay_skin.h"

/// The line at the top of the picture in which the robot says what it is doing: it slides in,
/// stays, slides out, and from then on passes by now and then. The numbers are those of
/// `control/robot_activity.h`. Its overlay guards it.
class INFOCAPTION {
public:
    INFOCAPTION();

    void SetStyle(OverlayStyle style) { style_ = style; }
    void SetSeed(uint32_t seed) { random_.setSeed(seed); }
    /// Hides it, and forgets kind and parameter.
    void Reset();
    void SetValue(int value);
    void SetKind(int kind);
    void SetParam(int param);
    void Tick();
    void Hide();
    void Draw(XS_VIDEO_video3& surface) const;

    /// Empty while it is hidden.
    WSTRING GetText() const;

private:
    static constexpr int kNoValue = 255, kNoKind = -1, kNoParam = 65535;

    WSTRING LookupText();
    void begin();
    void count();
    void nextPhase() { ticks_ = 0; }

    TRANS_MACHINE<INFOCAPTION> machine_{this};
    RandomDraw random_;
    OverlayStyle style_ = kStyleWindow;
    int ticks_ = 0;
    WSTRING text_;
    int value_ = kNoValue, kind_ = kNoKind, param_ = kNoParam;
};
