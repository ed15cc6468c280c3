#include "player/panels/imagepanel1.h"

#include "platform/core/clock.h"
#include "platform/window/controls.h"
#include "player/camera/capturedlg.h"
#include "player/play/playctrltrans.h"
#include "player/robot/posture.h"

#include <cstdio>

namespace IMAGEPANEL1 {
namespace {

constexpr int kSwitchId = 100, kLevelId = 102, kCameraId = 103;
enum SwitchState : int { CAMERA_OFF, CAMERA_WITH_MARKS, CAMERA_PLAIN };
constexpr int kLeftLine = 0, kRightLine = 1;
constexpr int kClockTimer = 1, kClockMs = 200;
constexpr int kLevelCells = 65;
constexpr int kSoundLevelSensor = 40;
constexpr double kSensorUnit = 0.000001;

enum Text : int {
    TEXT_SWITCH = 153000,
    TEXT_NO_PICTURE,
    TEXT_STARTING,
    TEXT_STOPPED,
    TEXT_RECORDING,
    TEXT_CONTINUOUS,
    TEXT_TIME_LAPSE,
    TEXT_BURST,
    TEXT_REQUESTED_TIME_LAPSE,
    TEXT_REQUESTED_BURST,
    TEXT_OPENING,
    TEXT_NEEDS_A_LOOK,
    TEXT_FACE,
    TEXT_LEVEL,
};

} // namespace

XS_IMAGEPANEL::XS_IMAGEPANEL() {
    AddCallback(WM_CREATE, &XS_IMAGEPANEL::onCreate);
    AddCallback(WM_TIMER, &XS_IMAGEPANEL::showElapsedTime);
    AddCommandCallback(kSwitchId, IBN_CHECKED, &XS_IMAGEPANEL::onClick);
}

void XS_IMAGEPANEL::Register(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner) {
    LoadSkin();
    owner_ = owner;
    services_ = &services;
    Attach(services.robot);
    camera_.Init(instance, services.robot, GetMessageText(TEXT_FACE), true);
    level_.Register(instance, kLevelCells);
    switch_.Register(instance);
    switch_.SetToolTipText(GetMessageText(TEXT_SWITCH));
    RegisterClass(instance, u"ImagePanel1");
}

bool XS_IMAGEPANEL::LoadSkin() {
    return loadGround(u"BASE_IMAGEPANEL1") &&
           WithSkinImage(u"CLOSE_BUTTON_IMAGEPANEL1",
                         [&](IMAGEREF sheet) { switch_.SetImageSheet(sheet); }) &&
           WithSkinImage(u"INDICATE_IMAGEPANEL1", [&](IMAGEREF cell) { level_.SetImage(cell); });
}

void XS_IMAGEPANEL::onCreate() {
    switch_.Create(0, kShownChild, 287, 2, this, kSwitchId);
    switch_.Enable(false);
    level_.Create(0, kShownChild, 292, 24, this, kLevelId);
    SetToolTip(level_.GetHwnd(), GetMessageText(TEXT_LEVEL));
    camera_.Create(0, WS_CHILD, 7, 7, 270, 210, this, kCameraId);
}

void XS_IMAGEPANEL::StartImageIfIdle() {
    if (IsImageChanging() || IsImageRunning())
        return;
    switch_.SetState(CAMERA_WITH_MARKS);
    StartImage();
}

void XS_IMAGEPANEL::StartImage() {
    owner_->note(TEXT_STARTING);
    owner_->ImageStateChanged(false);
    if (ImageStart(services_->database->GetPlayerSettings().imageMode))
        return;
    switch_.SetState(CAMERA_OFF);
    owner_->failure(TEXT_NO_PICTURE);
}

void XS_IMAGEPANEL::showCameraOff() {
    camera_.Show(false);
    switch_.SetState(CAMERA_OFF);
    owner_->ImageStateChanged(false);
}

void XS_IMAGEPANEL::onClick() {
    switch (switch_.GetState()) {
    case CAMERA_OFF:
        owner_->note(TEXT_STOPPED);
        showCameraOff();
        ImageStop();
        break;
    case CAMERA_WITH_MARKS:
        StartImage();
        owner_->ImageStateChanged(true);
        break;
    case CAMERA_PLAIN:
        owner_->ImageStateChanged(false);
        break;
    }
}

bool XS_IMAGEPANEL::Capture(HubHandle& hub, const char16_t* path) {
    if (std::exchange(isCapturing_, true))
        return false;
    CAPTUREDLG1::XS_CAPTUREDLG dialog;
    dialog.Setup(path, services_->database, services_->stream, *this, hub,
                 camera_.GetOverlayOption());
    const bool isSaved = dialog.DoModal(GetInstance(), this);
    isCapturing_ = false;
    return isSaved;
}

void XS_IMAGEPANEL::OnKovaEvent(int event, int, int value, intptr_t, const int32_t*,
                                const int32_t*) {
    switch (event) {
    case KOVA_CONNECTION_SET_UP:
        isConnected_ = true;
        switch_.Enable(true);
        SetImageWindow(0, 0);
        break;
    case KOVA_DISCONNECTED:
        isConnected_ = false;
        showCameraOff();
        switch_.Enable(false);
        level_.SetLevel(0);
        break;
    case KOVA_IMAGE_FAILED:
        showCameraOff();
        owner_->failure(TEXT_NO_PICTURE);
        break;
    case KOVA_IMAGE_ON:
        camera_.Show(true);
        switch_.SetState(CAMERA_WITH_MARKS);
        owner_->ImageStateChanged(true);
        break;
    case KOVA_IMAGE_OFF:
        showCameraOff();
        break;
    case KOVA_SENSOR_DATA:
        level_.SetLevel(GetJointValue(kSoundLevelSensor) * kSensorUnit);
        break;
    case KOVA_STATUS:
    case KOVA_REPORT_3608:
        if (event == KOVA_STATUS ? NeedsALook(GetPosture(*this)) : value != 1)
            camera_.SetCenterText(0, GetMessageText(TEXT_NEEDS_A_LOOK));
        break;
    }
}

void XS_IMAGEPANEL::SetRobotState(int state) {
    using namespace VIDEOPLAYCTRL1;
    const auto show = [&](int line, int text) { camera_.SetInfoText(line, GetMessageText(text)); };
    switch (state) {
    case RECORD_OPENING:
        return show(kLeftLine, TEXT_OPENING);
    case RECORD_STARTED:
        switch_.Enable(false);
        recordingStart_ = GetTickCount();
        SetTimer(GetHwnd(), kClockTimer, kClockMs);
        return showElapsedTime();
    case RECORD_STOPPED:
        switch_.Enable(isConnected_);
        KillTimer(GetHwnd(), kClockTimer);
        [[fallthrough]];
    case RECORD_FAILED:
        camera_.SetInfoText(kLeftLine, u"");
        return camera_.SetInfoText(kRightLine, u"");
    case RECORD_TIME_LAPSE:
        return show(kRightLine, TEXT_TIME_LAPSE);
    case RECORD_CONTINUOUS:
        return show(kRightLine, TEXT_CONTINUOUS);
    case RECORD_BURST:
        return show(kRightLine, TEXT_BURST);
    case RECORD_REQUESTED_TIME_LAPSE:
        return show(kRightLine, TEXT_REQUESTED_TIME_LAPSE);
    case RECORD_REQUESTED_BURST:
        return show(kRightLine, TEXT_REQUESTED_BURST);
    }
}

void XS_IMAGEPANEL::showElapsedTime() {
    const uint32_t seconds = (GetTickCount() - recordingStart_) / 1000;
    char time[16];
    snprintf(time, sizeof time, "%u:%02u:%02u", seconds / 3600, seconds / 60 % 60, seconds % 60);
    camera_.SetInfoText(kLeftLine,
                        GetMessageText(TEXT_RECORDING).Concat(WSTRING::ConstructFromAnsi(time)));
}

} // namespace IMAGEPANEL1
