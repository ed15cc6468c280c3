#pragma once

#include "model3d/rasteriser.h"
#include "model3d/scene.h"
#include "ui/core/wndctrl1.h"

namespace model3d {

/// The window of a scene, and the timers that move its floor.
class View : public XS_WNDCTRL_wndctrl1 {
public:
    View();

    Result create(const char* folder, HWND parent, const RECT& place);
    /// Marks the window; the loop paints it once, however often this is called.
    void redraw(bool isWanted = true);
    void play(int repeats, uint32_t delayMs);
    void stop();

    Scene scene;
    uint32_t modelFlags = 0;

private:
    void onPaint();
    void onErase() { SetResult(1); }
    void onTimer();
    void onMouse();

    Rasteriser rasteriser_;
    int repeats_ = 0; ///< ticks after the next one; below 0 without end
};

} // namespace model3d
