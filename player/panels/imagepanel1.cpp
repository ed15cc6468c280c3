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
enum SwitchState : int { kCameraOff, kCameraWithMarks, kCameraPlain };
constexpr int kLeftLine = 0, kRightLine = 1;
constexpr int kClockTimer = 1, kClockMs = 200;
constexpr int kLevelCells = 65;
constexpr int kSoundLevelSensor = 40;
constexpr double kSensorUnit = 0.000001;

enum Text : int {
    kTextSwitch = 153000,
    kTextNoPicture,
    kTextStarting,
    kTextStopped,
    kTextRecording,
    kTextContinuous,
    kTextTimeLapse,
    kTextBurst,
    kTextRequestedTimeLapse,
    kTextRequestedBurst,
    kTextOpening,
    kTextNeedsALook,
    kTextFace,
    kTextLevel,
};

} // namespace

XS_IMAGEPANEL::XS_IMAGEPANEL() {
    AddCallback(WM_CREATE, &XS_IMAGEPANEL::onCreate);
    AddCallback(WM_TIMER, &XS_IMAGEPANEL::showElapsedTime);
    AddCommandCallback(kSwitchId, kButtonChecked, &XS_IMAGEPANEL::onClick);
}

void XS_IMAGEPANEL::Register(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner) {
    LoadSkin();
    owner_ = owner;
    services_ = &services;
    Attach(services.robot);
    camera_.Init(instance, services.robot, GetMessageText(kTextFace), true);
    level_.Register(instance, kLevelCells);
    switch_.Register(instance);
    switch_.SetToolTipText(GetMessageText(kTextSwitch));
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
    SetToolTip(level_.GetHwnd(), GetMessageText(kTextLevel));
    camera_.Create(0, WS_CHILD, 7, 7, 270, 210, this, kCameraId);
}

void XS_IMAGEPANEL::StartImageIfIdle() {
    if (IsImageChanging() || IsImageRunning())
        return;
    switch_.SetState(kCameraWithMarks);
    StartImage();
}

void XS_IMAGEPANEL::StartImage() {
    owner_->note(kTextStarting);
    owner_->ImageStateChanged(false);
    if (ImageStart(services_->database->GetPlayerSettings().imageMode))
        return;
    switch_.SetState(kCameraOff);
    owner_->failure(kTextNoPicture);
}

void XS_IMAGEPANEL::showCameraOff() {
    camera_.Show(false);
    switch_.SetState(kCameraOff);
    owner_->ImageStateChanged(false);
}

void XS_IMAGEPANEL::onClick() {
    switch (switch_.GetState()) {
    case kCameraOff:
        owner_->note(kTextStopped);
        showCameraOff();
        ImageStop();
        break;
    case kCameraWithMarks:
        StartImage();
        owner_->ImageStateChanged(true);
        break;
    case kCameraPlain:
        owner_->ImageStateChanged(false);
        break;
    }
}

PhotoResult XS_IMAGEPANEL::Capture(HubHandle& hub, const char16_t* path) {
    if (std::exchange(isCapturing_, true))
        return PhotoResult::UnderWay;
    CAPTUREDLG1::XS_CAPTUREDLG dialog;
    dialog.Setup(path, services_->database, services_->stream, *this, hub,
                 camera_.GetOverlayOption());
    const bool isSaved = dialog.DoModal(GetInstance(), this);
    isCapturing_ = false;
    return isSaved               ? PhotoResult::Taken
           : dialog.HasPicture() ? PhotoResult::NotSaved
                                 : PhotoResult::Failed;
}

void XS_IMAGEPANEL::OnKovaEvent(int event, int, int value, intptr_t, const int32_t*,
                                const int32_t*) {
    switch (event) {
    case kKovaConnectionSetUp:
        isConnected_ = true;
        switch_.Enable(true);
        SetImageWindow(0, 0);
        break;
    case kKovaDisconnected:
        isConnected_ = false;
        showCameraOff();
        switch_.Enable(false);
        level_.SetLevel(0);
        break;
    case kKovaImageFailed:
        showCameraOff();
        owner_->failure(kTextNoPicture);
        break;
    case kKovaImageOn:
        camera_.Show(true);
        switch_.SetState(kCameraWithMarks);
        owner_->ImageStateChanged(true);
        break;
    case kKovaImageOff:
        showCameraOff();
        break;
    case kKovaSensorData:
        level_.SetLevel(GetJointValue(kSoundLevelSensor) * kSensorUnit);
        break;
    case kKovaStatus:
    case kKovaReport3608:
        if (event == kKovaStatus ? NeedsALook(GetPosture(*this)) : value != 1)
            camera_.SetCenterText(0, GetMessageText(kTextNeedsALook));
        break;
    }
}

void XS_IMAGEPANEL::SetRobotState(int state) {
    using namespace VIDEOPLAYCTRL1;
    const auto show = [&](int line, int text) { camera_.SetInfoText(line, GetMessageText(text)); };
    switch (state) {
    case kRecordOpening:
        return show(kLeftLine, kTextOpening);
    case kRecordStarted:
        switch_.Enable(false);
        recordingStart_ = GetTickCount();
        SetTimer(GetHwnd(), kClockTimer, kClockMs);
        return showElapsedTime();
    case kRecordStopped:
        switch_.Enable(isConnected_);
        KillTimer(GetHwnd(), kClockTimer);
        [[fallthrough]];
    case kRecordFailed:
        camera_.SetInfoText(kLeftLine, u"");
        return camera_.SetInfoText(kRightLine, u"");
    case kRecordTimeLapse:
        return show(kRightLine, kTextTimeLapse);
    case kRecordContinuous:
        return show(kRightLine, kTextContinuous);
    case kRecordBurst:
        return show(kRightLine, kTextBurst);
    case kRecordRequestedTimeLapse:
        return show(kRightLine, kTextRequestedTimeLapse);
    case kRecordRequestedBurst:
        return show(kRightLine, kTextRequestedBurst);
    }
}

void XS_IMAGEPANEL::showElapsedTime() {
    const uint32_t seconds = (GetTickCount() - recordingStart_) / 1000;
    char time[16];
    snprintf(time, sizeof time, "%u:%02u:%02u", seconds / 3600, seconds / 60 % 60, seconds % 60);
    camera_.SetInfoText(kLeftLine,
                        GetMessageText(kTextRecording).Concat(WSTRING::ConstructFromAnsi(time)));
}

} // namespace IMAGEPANEL1
