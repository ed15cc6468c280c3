#pragma once

#include "audio/window/measurewnd2.h"

/// The ruler over a waveform: frames at 44100 a second, written as minutes, seconds and hundredths.
class XS_WAVESTREAMMEASUREWND_wavestreammeasurewnd1 : public XS_MEASUREWND_measurewnd2 {
public:
    void Register(HINSTANCE instance);
    /// Both are shown at the next `Refresh`.
    void SetOrigin(double origin);
    void SetScale(double scale);
    void Refresh();

private:
    WSTRING FormatLabel(double frames) const override;

    double shownOrigin_ = 0, shownScale_ = 1;
    bool isDirty_ = true;
};
