#pragma once

#include "player/panels/panel.h"

#include <array>

namespace CONTROLPANEL1 {

using INTERFACECTRL = StatusListener;

/// The buttons of the wheel; each is also the code of its walk.
enum Direction : int {
    kForward,
    kForwardRight,
    kForwardLeft,
    kTurnRight,
    kTurnLeft,
    kBack,
    kStop,
    kDirectionCount
};

/// The walking wheel: speeds, postures and directions. A button stays down until the robot has
/// answered its request, that of a walk only until the stop.
class XS_CONTROLPANEL : public SkinPanel, private KOVACTRLMANAGER1::CK_KOVA {
public:
    XS_CONTROLPANEL();

    void Register(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner);
    /// As a click; nothing while the button is disabled.
    void PressWalkButton(int direction);

private:
    using BUTTON = KOVACOMMONCTRLMANAGER1::BUTTON;

    bool LoadSkin();
    void onCreate();
    void onSpeed();
    void onPosture();
    void onDirection();
    void OnKovaEvent(int event, int code, int, intptr_t, const int32_t*, const int32_t*) override;
    void onDone(int code);

    void Walk(int direction);
    bool requestWalk(int direction);
    void enableAll(bool enable);

    std::array<BUTTON, 3> speeds_, postures_;
    std::array<BUTTON, kDirectionCount> directions_;
    CommandKeys keys_;
    int speed_ = 1, direction_ = kStop;
    INTERFACECTRL* owner_ = nullptr;
    DiaryHandle diary_;
};

} // namespace CONTROLPANEL1
