#include "control/machines/sensortrans.h"

namespace SENSORTRANS1 {

SENSORTRANS::SENSORTRANS() : LINK_TRANS(this, STATES) {
    constexpr auto failed = &SENSORTRANS::report<KOVA_SENSORS_FAILED>;
    constexpr auto ended = &SENSORTRANS::report<KOVA_SENSORS_OFF>;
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
    case SENSOR_GRANTED:
    case SENSOR_STOPPED:
    case SENSOR_TRANSFERRING:
        machine_.PostEvent(EV_GRANTED);
        return;
    case SENSOR_IDLE:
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
        report(KOVA_SENSORS_ON);
    else
        machine_.PostEvent(EV_FAILED);
}

void SENSORTRANS::endTransfer() {
    core_->SensorTransferStop();
    report(KOVA_SENSORS_OFF);
}

void SENSORTRANS::passData() {
    if (machine_.GetData().notice == LinkNotice::SensorData)
        report(KOVA_SENSOR_DATA);
}

} // namespace SENSORTRANS1
