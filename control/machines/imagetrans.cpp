#include "control/machines/imagetrans.h"

#include "protocol/link/robot_commands.h"

namespace IMAGETRANS1 {

namespace {
using lumex::kCameraFormat, lumex::kCameraOff, lumex::kCameraOn;
} // namespace

IMAGETRANS::IMAGETRANS() : LinkTrans(this, STATES) {
    constexpr auto failed = &IMAGETRANS::tell<kKovaImageFailed>;
    constexpr auto off = &IMAGETRANS::tell<kKovaImageOff>;
    constexpr auto done = &IMAGETRANS::done;
    constexpr auto switchOff = &IMAGETRANS::switchOff;
    constexpr auto awaitAnswer = &IMAGETRANS::awaitService<kImageNetService, EV_DONE, EV_FAILED>;
    constexpr auto awaitAnyAnswer = &IMAGETRANS::awaitService<kImageNetService, EV_DONE, EV_DONE>;
    machine_.AddRows(OFFLINE, {{EV_ENABLE, READY}});
    machine_.AddRows(
        READY,
        {{EV_DISABLE, OFFLINE}, {EV_START, REQUESTING, &IMAGETRANS::bringUp}, {EV_RESET, OFFLINE}});
    machine_.AddRows(REQUESTING, {{EV_DISABLE, REQUESTING_LOST},
                                  {EV_LINK, REQUESTING, awaitAnswer},
                                  {EV_FAILED, READY, failed},
                                  {EV_DONE, SERVICE_ON, &IMAGETRANS::switchOn},
                                  {EV_RESET, OFFLINE, failed}});
    machine_.AddRows(REQUESTING_LOST, {{EV_LINK, REQUESTING_LOST, awaitAnyAnswer},
                                       {EV_DONE, OFFLINE, failed},
                                       {EV_RESET, OFFLINE, failed}});
    machine_.AddRows(SERVICE_ON, {{EV_RESULT, SERVICE_ON, &IMAGETRANS::checkResult},
                                  {EV_FAILED, READY, failed},
                                  {EV_DISABLE, SERVICE_ON_LOST},
                                  {EV_RESET, OFFLINE, failed},
                                  {EV_DONE, SETTING_MODE, &IMAGETRANS::setFirstMode}});
    machine_.AddRows(SERVICE_ON_LOST, {{EV_RESULT, SERVICE_ON_LOST, done},
                                       {EV_DONE, OFFLINE, failed},
                                       {EV_RESET, OFFLINE, failed}});
    machine_.AddRows(ON, {{EV_PAUSE, PAUSED, &IMAGETRANS::pause},
                          {EV_STOP, STOPPING, switchOff},
                          {EV_DISABLE, STOPPING_LOST, switchOff},
                          {EV_RESET, OFFLINE, off},
                          {EV_MODE, SETTING_MODE, &IMAGETRANS::changeMode}});
    machine_.AddRows(PAUSED, {{EV_RESUME, SETTING_MODE, &IMAGETRANS::resume},
                              {EV_STOP, STOPPING, switchOff},
                              {EV_DISABLE, STOPPING_LOST, switchOff},
                              {EV_RESET, OFFLINE, off}});
    machine_.AddRows(STOPPING, {{EV_RESULT, STOPPING, done},
                                {EV_DISABLE, STOPPING_LOST, done},
                                {EV_DONE, READY, off},
                                {EV_RESET, OFFLINE, off}});
    machine_.AddRows(
        STOPPING_LOST,
        {{EV_RESULT, STOPPING_LOST, done}, {EV_DONE, OFFLINE, off}, {EV_RESET, OFFLINE, off}});
    machine_.AddRows(SETTING_MODE, {{EV_RESULT, SETTING_MODE, done},
                                    {EV_RESET, OFFLINE, &IMAGETRANS::endMode},
                                    {EV_DONE, ON, &IMAGETRANS::announceMode},
                                    {EV_DISABLE, SETTING_MODE_LOST, &IMAGETRANS::endModeOfLost}});
    machine_.AddRows(SETTING_MODE_LOST, {{EV_RESULT, SETTING_MODE_LOST, done},
                                         {EV_RESET, OFFLINE, &IMAGETRANS::endMode},
                                         {EV_DONE, STOPPING_LOST, &IMAGETRANS::finishLost}});
}

void IMAGETRANS::Init(HINSTANCE module) {
    postWindow_.Register(module, deliver, this);
    postWindow_.Create();
}

bool IMAGETRANS::Start(int mode) {
    mode_ = mode;
    return machine_.PostRequest(EV_START, {}, &IMAGETRANS::answerLateStart) || isStartUnderWay();
}

bool IMAGETRANS::isStartUnderWay() const {
    return state() == REQUESTING || state() == SERVICE_ON ||
           (state() == SETTING_MODE && announcement_ == kKovaImageOn);
}

/// One that came while the camera was being switched on for another has its answer with that.
void IMAGETRANS::answerLateStart() {
    if (!isStartUnderWay())
        tell(state() == ON || state() == SETTING_MODE ? kKovaImageOn : kKovaImageFailed);
}

bool IMAGETRANS::SetMode(int mode) {
    mode_ = mode;
    return machine_.PostEvent(EV_MODE);
}

void IMAGETRANS::OnCommandResult(bool ok) {
    commandOk_ = ok;
    machine_.PostEvent(EV_RESULT);
}

// --- the way up --------------------------------------------------------------------------------

void IMAGETRANS::bringUp() {
    int transport = 0;
    if (!openTransport() || !core_->GetStateImageTP(&transport)) {
        machine_.PostEvent(EV_FAILED);
        return;
    }
    switch (transport) {
    case kImageRunning:
    case kImagePaused:
    case kImageResumed:
        machine_.PostEvent(EV_DONE);
        return;
    case kImageOpen:
        if (core_->RequestNetService(kImageNetService))
            return; // the robot's answer follows
    }
    machine_.PostEvent(EV_FAILED);
}

bool IMAGETRANS::openTransport() {
    int transport = 0;
    if (!core_->GetStateImageTP(&transport))
        return false;
    if (transport == kImageClosed && !core_->ImageInit())
        return false;
    core_->GetStateImageTP(&transport);
    return transport != kImageInitialised || core_->ImageOpen();
}

void IMAGETRANS::switchOn() {
    int transport = 0;
    core_->GetStateImageTP(&transport);
    const bool runs = transport == kImageRunning || transport == kImageResumed;
    if (!runs || !send(kCameraOn))
        machine_.PostEvent(EV_FAILED);
}

void IMAGETRANS::checkResult() {
    machine_.PostEvent(commandOk_ ? EV_DONE : EV_FAILED);
}

void IMAGETRANS::done() {
    machine_.PostEvent(EV_DONE);
}

// --- modes -------------------------------------------------------------------------------------

void IMAGETRANS::setFirstMode() {
    announcement_ = kKovaImageOn;
    sendMode();
}

void IMAGETRANS::changeMode() {
    announcement_ = kKovaImageModeChanged;
    sendMode();
}

void IMAGETRANS::sendMode() {
    const int robotMode = mode_ == 0 ? 3 : mode_ == 1 ? 2 : 1;
    if (!send(kCameraFormat, 1, robotMode))
        done();
}

/// Whatever the robot says: the camera is on.
void IMAGETRANS::announceMode() {
    later_.push_back(announcement_);
    postWindow_.Post();
}

void IMAGETRANS::endMode() {
    if (announcement_ == kKovaImageOn)
        tell(kKovaImageFailed);
    else
        endModeOfLost();
}

void IMAGETRANS::endModeOfLost() {
    if (announcement_ == kKovaImageOn)
        return;
    tell(kKovaImageModeChanged);
    tell(kKovaImageOff);
}

void IMAGETRANS::finishLost() {
    if (announcement_ != kKovaImageOn)
        tell(kKovaImageModeChanged);
    switchOff();
}

void IMAGETRANS::deliver(void* self) {
    static_cast<IMAGETRANS*>(self)->deliverNext();
}

void IMAGETRANS::deliverNext() {
    if (later_.empty())
        return;
    const KOVA_EVENT event = later_.front();
    later_.pop_front();
    report(event);
}

/// What still waits goes first, else the host would hear "on" after "off".
void IMAGETRANS::tell(KOVA_EVENT event) {
    while (!later_.empty())
        deliverNext();
    report(event);
}

// --- the way down ------------------------------------------------------------------------------

void IMAGETRANS::switchOff() {
    if (!send(kCameraOff))
        done();
}

void IMAGETRANS::pause() {
    core_->ImagePause();
}

void IMAGETRANS::resume() {
    core_->ImageResume();
}

bool IMAGETRANS::send(int command, int p1, int p2) {
    return sink_->SendCommand(KOVACTRLUNIT1::kImageRequest, command, p1, p2, 0, 0);
}

} // namespace IMAGETRANS1
