#pragma once

#include <optional>

#include "platform/window/gamepad/gamepad.h"
#include "player/robot/ck_kova.h"
#include "ui/core/timerwnd1.h"

namespace KOVAOPERATIONCTRL1 {

/// The buttons that are not for the robot. They work without remote control too.
class INTERFACECTRL {
public:
    virtual void TakePhoto() = 0;
    virtual void ToggleRecording() = 0;
    virtual void PlayOrStop() = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// Drives the robot with a game controller while it is under remote control.
class KOVA_OPERATION : public KOVACTRLMANAGER1::CK_KOVA {
public:
    /// Takes the first controller that is plugged in now; without one the object does nothing.
    void Create(HINSTANCE instance, HWND window, const CK_KOVA& robot, INTERFACECTRL* owner);

    void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override;

    /// A walking pattern of the robot, and the angle of its curve.
    struct Walk {
        int pattern = gait::kStop, angle = 0;

        bool operator==(const Walk&) const = default;
    };
    /// What the controller's axes ask for; each from -1 to 1, forward and fast are negative.
    static Walk walkFor(double x, double y, double throttle, double twist);

private:
    static constexpr int kHatCentred = -1;

    struct Reading {
        Walk walk;
        int hat = kHatCentred; ///< hundredths of degrees
    };

    void tick();
    std::optional<Reading> read() const;
    void restAfterWalking();
    void walk(const Walk& walk);
    void turnHead(int hat);
    void pressButton(int button);

    INTERFACECTRL* owner_ = nullptr;
    GAMEPAD pad_;
    std::optional<Reading> last_;
    std::optional<uint32_t> stoppedAt_; ///< tick count
    bool isEnabled_ = false, isWalking_ = false;
    XS_TIMERWND_timerwnd1 timer_;
};

} // namespace KOVAOPERATIONCTRL1
