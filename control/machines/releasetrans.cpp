#include "control/machines/releasetrans.h"

#include <utility>

namespace RELEASETRANS1 {

namespace {
constexpr int kRelax = 0x03030300; // motion code
} // namespace

RELEASETRANS::RELEASETRANS() : LinkTrans(this, STATES) {
    constexpr auto endEarly = &RELEASETRANS::endEarly;
    machine_.AddRows(DISABLED, {{EV_ENABLE, READY}});
    machine_.AddRows(
        READY,
        {{EV_BEGIN, RELEASED, &RELEASETRANS::begin}, {EV_DISABLE, DISABLED}, {EV_RESET, DISABLED}});
    machine_.AddRows(RELEASED, {{EV_DISABLE, DISABLED, endEarly},
                                {EV_REFUSED, READY, &RELEASETRANS::report<kKovaReleaseRefused>},
                                {EV_END, READY, &RELEASETRANS::end},
                                {EV_STATUS, RELEASED, &RELEASETRANS::onStatus},
                                {EV_MOTION, RELEASED, &RELEASETRANS::onMotion},
                                {EV_RESET, DISABLED, endEarly}});
}

void RELEASETRANS::OnStatus(int status) {
    status_ = status;
    machine_.PostEvent(EV_STATUS);
}

void RELEASETRANS::OnMotionDone(bool ok) {
    motionOk_ = ok;
    machine_.PostEvent(EV_MOTION);
}

void RELEASETRANS::begin() {
    if (!core_->SetLock(true)) {
        machine_.PostEvent(EV_REFUSED);
        return;
    }
    if (sink_->PlayMotion(KOVACTRLUNIT1::kReleaseRequest, kRelax, 1, 0, 0)) {
        hasBegun_ = true;
        report(kKovaReleaseBegun);
        return;
    }
    core_->SetLock(false);
    machine_.PostEvent(EV_REFUSED);
}

/// It may come before the news that the release was refused.
void RELEASETRANS::end() {
    if (!std::exchange(hasBegun_, false))
        return report(kKovaReleaseRefused);
    core_->SetLock(false);
    report(kKovaReleaseEnded, -1, endsWell_);
}

void RELEASETRANS::endEarly() {
    endsWell_ = false;
    end();
}

void RELEASETRANS::onStatus() {
    endsWell_ = status_ == 0;
    machine_.PostEvent(EV_END);
}

void RELEASETRANS::onMotion() {
    if (motionOk_)
        return;
    endsWell_ = false;
    machine_.PostEvent(EV_END);
}

} // namespace RELEASETRANS1
