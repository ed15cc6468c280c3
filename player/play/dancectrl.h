#pragma once

#include <optional>

#include "base/random.h"
#include "player/play/play_services.h"
#include "player/play/reports.h"
#include "player/robot/ck_kova.h"
#include "ui/core/timerwnd1.h"

namespace DANCECTRL1 {

/// Lets the robot dance to the sound: beat and loudness choose its motions from a grid, and now and
/// then it changes its posture, the longer the more often to lie down. The dance ends after half an
/// hour, and when somebody else moves the robot; while the program does so, it waits.
class DANCECTRL : private KOVACTRLMANAGER1::CK_KOVA {
public:
    void Init(HINSTANCE instance, const CK_KOVA& robot,
              const HANDLE_handle2<STREAMCTRL1::STREAMCTRL>& stream, INTERFACECTRL* owner);

    /// Others may hold the dance control for longer than its owner lives.
    void ForgetOwner() { owner_ = nullptr; }

    void SetRunning(bool on);
    /// Off, it does not end at the motion of another.
    void SetYield(bool on) { yields_ = on; }
    /// The same for the hub's owner, whose motion may overlap that of a transaction.
    void setOwnerMoves(bool on) { ownerMoves_ = on; }
    /// Held, it sends no motion and does not yield.
    void SetHold(bool on) { isHeld_ = on; }
    /// The quieter motions that go with speech.
    void SetSpeechTable(bool on) { usesSpeechTable_ = on; }
    void SetRandomSeed(uint32_t seed) { random_.setSeed(seed); }

private:
    void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override;

    bool hasToYield();
    bool takeTurn();
    void halt();
    void endByItself();
    void danceStep();
    void postureStep();

    HANDLE_handle2<STREAMCTRL1::STREAMCTRL> stream_;
    INTERFACECTRL* owner_ = nullptr;
    std::optional<uint32_t> startedAt_; ///< tick count, while it runs
    bool yields_ = true, isHeld_ = false, usesSpeechTable_ = false, isRobotBusy_ = false;
    bool ownerMoves_ = false;
    uint32_t turnAt_ = 0, patienceMs_ = 0; ///< the last turn, and how long it may take
    RandomDraw random_;
    XS_TIMERWND_timerwnd1 danceTimer_, postureTimer_;
};

} // namespace DANCECTRL1
