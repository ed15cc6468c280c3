#include "audio/window/wavestreammeasurewnd.h"

#include <cstdio>

namespace {

constexpr int kFramesPerSecond = 44100;

} // namespace

using Self = XS_WAVESTREAMMEASUREWND_wavestreammeasurewnd1;

void Self::Register(HINSTANCE instance) {
    XS_MEASUREWND_measurewnd2::Register(instance, false, 1);
    SetTickLength(3);
    AddUnit(kFramesPerSecond / 100);
    AddUnit(kFramesPerSecond / 10);
    for (const int seconds : {1, 10, 60, 600, 6000})
        AddUnit(int64_t(kFramesPerSecond) * seconds);
}

void Self::SetOrigin(double origin) {
    isDirty_ = isDirty_ || shownOrigin_ != origin;
    shownOrigin_ = origin;
    XS_MEASUREWND_measurewnd2::SetOrigin(origin, false);
}

void Self::SetScale(double scale) {
    isDirty_ = isDirty_ || shownScale_ != scale;
    shownScale_ = scale;
    XS_MEASUREWND_measurewnd2::SetScale(scale, false);
}

void Self::Refresh() {
    if (isDirty_)
        Repaint();
    isDirty_ = false;
}

WSTRING Self::FormatLabel(double frames) const {
    const auto whole = int64_t(frames);
    char text[64];
    std::snprintf(text, sizeof text, "%d:%2d:%2d", int(whole / (kFramesPerSecond * 60)),
                  int(whole / kFramesPerSecond % 60), int(whole * 100 / kFramesPerSecond % 100));
    return WSTRING::ConstructFromAnsi(text);
}
