#include "control/machines/sensortrans.h"

namespace SENSORTRANS1 {

SENSORTRANS::SENSORTRANS() : LinkTrans(this, STATES) {
    constexpr auto failed = &SENSORTRANS::report<kKovaSensorsFailed>;
    constexpr auto ended = &SENSORTRANS::report<kKovaSensorsOff>;
    constexpr auto awaitAnswer =
        &SENSORTRANS::awaitService<kSensorNetService, EV_GRANTED, EV_FAILED>;
    constexpr auto awaitAnyAnswer =
        &SENSORTRANS::awaitService<kSensorNetService, EV_GRANTED, EV_GRANTED>;
    machine_.AddRows(OFFLINE, {{EV_ENABLE, READY}});
    machine_.AddRows(READY, {{EV_START, REQUESTING, &SENSORTRANS::request},
                             {EV_DISABLE, OFFLINE},
                             {EV_RESET, OFFLINE}});
    machine_.AddRows(REQUESTING, {{EV_LINK, REQUESTING, awaitAnswer},
                                  {EV_DISABLE, LOST},
                                  {EV_GRANTED, GRANTED, &SENSORTRANS::startTransfer},
                                  {EV_FAILED, READY, failed},
                                  {EV_RESET, OFFLINE, failed}});
    machine_.AddRows(GRANTED, {{EV_DISABLE, OFFLINE},
                               {EV_START, RUNNING, &SENSORTRANS::beginTransfer},
                               {EV_RESET, OFFLINE}});
    machine_.AddRows(RUNNING, {{EV_DISABLE, OFFLINE, &SENSORTRANS::endTransfer},
                               {EV_FAILED, GRANTED, failed},
                               {EV_STOP, GRANTED, &SENSORTRANS::endTransfer},
                               {EV_LINK, RUNNING, &SENSORTRANS::passData},
                               {EV_RESET, OFFLINE, ended}});
    machine_.AddRows(LOST, {{EV_LINK, LOST, awaitAnyAnswer},
                            {EV_GRANTED, OFFLINE, failed},
                            {EV_RESET, OFFLINE, failed}});
}

void SENSORTRANS::request() {
    int transport = 0;
    if (!core_->GetStateSensorTP(&transport)) {
        machine_.PostEvent(EV_FAILED);
        return;
    }
    switch (transport) {
    case kSensorGranted:
    case kSensorStopped:
    case kSensorTransferring:
        machine_.PostEvent(EV_GRANTED);
        return;
    case kSensorIdle:
        if (core_->RequestNetService(kSensorNetService))
            return;
    }
    machine_.PostEvent(EV_FAILED);
}

void SENSORTRANS::startTransfer() {
    machine_.PostEvent(EV_START);
}

void SENSORTRANS::beginTransfer() {
    if (core_->SensorTransferStart())
        report(kKovaSensorsOn);
    else
        machine_.PostEvent(EV_FAILED);
}

void SENSORTRANS::endTransfer() {
    core_->SensorTransferStop();
    report(kKovaSensorsOff);
}

void SENSORTRANS::passData() {
    if (machine_.GetData().notice == LinkNotice::SensorData)
        report(kKovaSensorData);
}

} // namespace SENSORTRANS1
