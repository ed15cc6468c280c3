#include "control/machines/robotobjecttrans.h"

namespace ROBOTOBJECTTRANS1 {

ROBOTOBJECTTRANS::ROBOTOBJECTTRANS() : LinkTrans(this, STATES) {
    constexpr auto setMode = &ROBOTOBJECTTRANS::setMode;
    constexpr auto awaitMode = &ROBOTOBJECTTRANS::awaitMode;
    constexpr auto forget = &ROBOTOBJECTTRANS::forget;
    machine_.AddRows(DISABLED, {{EV_ENABLE, IDLE}});
    machine_.AddRows(IDLE,
                     {{EV_RUN, MODE_1, setMode}, {EV_DISABLE, DISABLED}, {EV_RESET, DISABLED}});
    machine_.AddRows(MODE_1, {{EV_STEP, MODE_2, setMode}});
    machine_.AddRows(MODE_2, {{EV_STEP, MODE_3, setMode}});
    machine_.AddRows(MODE_3, {{EV_STEP, MOTION_1, &ROBOTOBJECTTRANS::playFirst}});
    machine_.AddRows(MOTION_1, {{EV_MOTION, MOTION_2, &ROBOTOBJECTTRANS::playSecond}});
    machine_.AddRows(MOTION_2, {{EV_MOTION, MODE_4, setMode}});
    machine_.AddRows(MODE_4, {{EV_STEP, IDLE}});
    machine_.AddRows(LEAVING, {{EV_STEP, DISABLED}, {EV_MOTION, DISABLED}});
    for (const int waiting : {MODE_1, MODE_2, MODE_3, MODE_4, LEAVING})
        machine_.AddRow(waiting, EV_LINK, waiting, awaitMode);
    for (const int running : {MODE_1, MODE_2, MODE_3, MOTION_1, MOTION_2, MODE_4}) {
        machine_.AddRow(running, EV_DISABLE, LEAVING);
        machine_.AddRow(running, EV_RESET, DISABLED, forget);
    }
    machine_.AddRow(LEAVING, EV_RESET, DISABLED, forget);
}

void ROBOTOBJECTTRANS::setMode() {
    constexpr int kObject = 5, kMode = 0;
    if (!core_->SetRobotObjectMode(&number_, kObject, kMode))
        machine_.PostEvent(EV_STEP);
}

void ROBOTOBJECTTRANS::playFirst() {
    play(0x300000);
}

void ROBOTOBJECTTRANS::playSecond() {
    play(0x3000900);
}

void ROBOTOBJECTTRANS::play(int motion) {
    if (!sink_->PlayMotion(KOVACTRLUNIT1::kRobotObjectRequest, motion, 1, 0, 0))
        machine_.PostEvent(EV_MOTION);
}

void ROBOTOBJECTTRANS::awaitMode() {
    if (!machine_.GetData().isAnswerTo(number_))
        return;
    forget();
    machine_.PostEvent(EV_STEP);
}

void ROBOTOBJECTTRANS::forget() {
    number_ = -1;
}

} // namespace ROBOTOBJECTTRANS1
