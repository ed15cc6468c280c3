#include "player/camera/capturedlg.h"

#include "base/filepath.h"
#include "base/folders.h"
#include "base/program.h"
#include "components/commonctrl/kovacommonctrlmanager1.h"
#include "components/picctrl/imagefile.h"
#include "platform/core/clock.h"
#include "player/camera/inforender.h"
#include "player/camera/videoplayctrl.h"
#include "player/library/datactrl.h"
#include "player/motions/motion_table.h"
#include "player/paths/limits.h"
#include "player/play/playctrltrans.h"
#include "player/sound/streamctrl.h"

namespace CAPTUREDLG1 {

namespace {

enum State {
    OPENING,
    STARTING,
    ENLARGING,
    POSING,
    WAITING,
    SAVED,
    RESTORING,
    STOPPING,
    CLOSED,
    STATE_COUNT
};
enum Event {
    EV_BEGIN,
    EV_CAMERA_ON,
    EV_SIZE_SET,
    EV_POSED,
    EV_TICK,
    EV_DONE,
    EV_CAMERA_OFF,
    EV_FAILED,
    EV_GIVE_UP,
};

constexpr int kTimer = 101, kTickMs = 500, kFadeSteps = 10;
constexpr int kPoseRequest = 101;
constexpr uint32_t kLongestWaitMs = 8000, kLongestRunMs = 60'000;
constexpr int kQuality = 100;

bool savePhoto(const CameraFrame& frame, bool withMarks, const char16_t* path) {
    INFORENDER1::INFORENDER overlay;
    overlay.SetSize(frame.size.cx, frame.size.cy);
    overlay.SetStyle(kStyleLarge);
    overlay.SetOption(withMarks);
    overlay.SetCaptureMode();
    overlay.SetFrame(frame);

    XS_VIDEO_video3 surface;
    surface.Create(nullptr, 0, frame.size.cx, frame.size.cy);
    if (!overlay.Draw(surface))
        return false;
    const ui::Image photo = ui::Image::adopt(surface.CaptureImage(nullptr));
    const IMAGEREF image = photo.ref();
    CreateFolderTree(FILEPATH(path).GetFolderText());
    return SaveImageAsJpeg(path, &image, kQuality);
}

} // namespace

XS_CAPTUREDLG::XS_CAPTUREDLG() {
    using Self = XS_CAPTUREDLG;
    AddCallback(WM_INITDIALOG, &Self::onInit);
    AddCallback(WM_TIMER, &Self::onTimer);

    machine_.SetStateCount(STATE_COUNT);
    machine_.AddRows(OPENING, {{EV_BEGIN, STARTING, &Self::startCamera}});
    machine_.AddRows(
        STARTING, {{EV_FAILED, CLOSED, &Self::close}, {EV_CAMERA_ON, ENLARGING, &Self::enlarge}});
    machine_.AddRows(ENLARGING, {{EV_FAILED, STOPPING, &Self::resume},
                                 {EV_FAILED, STOPPING, &Self::stopCamera},
                                 {EV_SIZE_SET, POSING, &Self::pose}});
    machine_.AddRows(POSING, {{EV_FAILED, RESTORING, &Self::resume},
                              {EV_FAILED, RESTORING, &Self::restoreSize},
                              {EV_POSED, WAITING, &Self::beginWaiting}});
    machine_.AddRows(WAITING, {{EV_TICK, WAITING, &Self::TryCapture},
                               {EV_FAILED, RESTORING, &Self::restoreSize},
                               {EV_DONE, SAVED}});
    machine_.AddRows(SAVED,
                     {{EV_TICK, SAVED, &Self::goOn}, {EV_DONE, RESTORING, &Self::restoreSize}});
    machine_.AddRows(RESTORING, {{EV_FAILED, STOPPING, &Self::stopCamera},
                                 {EV_SIZE_SET, STOPPING, &Self::stopCamera}});
    machine_.AddRows(STOPPING,
                     {{EV_FAILED, CLOSED, &Self::close}, {EV_CAMERA_OFF, CLOSED, &Self::close}});
    for (int state = OPENING; state < CLOSED; ++state)
        machine_.AddRow(state, EV_GIVE_UP, CLOSED, &Self::giveUp);
}

XS_CAPTUREDLG::~XS_CAPTUREDLG() = default;

void XS_CAPTUREDLG::Setup(const char16_t* path, HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
                          StreamHandle& stream, const CK_KOVA& robot,
                          HANDLE_handle2<PLAYCTRLTRANS2::PLAYCTRL_TRANS>& hub, bool withMarks) {
    path_ = path;
    withMarks_ = withMarks;
    database.EnsureCreated();
    stream.EnsureCreated();
    hub.EnsureCreated();
    database_ = database;
    stream_ = stream;
    hub_ = hub;
    postWindow_.Register(
        GetInstanceHandle(), [](void* self) { static_cast<XS_CAPTUREDLG*>(self)->runPosted(); },
        this);
    postWindow_.Create();
    Attach(robot);
    MarkAsAutomatic(kPoseRequest);
}

bool XS_CAPTUREDLG::DoModal(HINSTANCE instance, const WndParent& parent) {
    SetBackImage(LoadSkinImage(u"BASE_CAPTUREDLG1").ref());
    SetFadeSteps(kFadeSteps);
    ShowCloseButton(false);
    XS_VERSIONIMAGEDLG::DoModal(instance, parent);
    machine_.PostEvent(EV_GIVE_UP); // in case the loop was ended from outside
    return isSaved_;
}

// --- what drives the machine -------------------------------------------------------------------

void XS_CAPTUREDLG::onInit() {
    openedAt_ = GetTickCount();
    SetTimer(GetHwnd(), kTimer, kTickMs);
}

void XS_CAPTUREDLG::OnOpened() {
    machine_.PostEvent(EV_BEGIN);
}

void XS_CAPTUREDLG::onTimer() {
    if (GetWParam() != kTimer)
        return;
    const bool isHopeless = IsDisconnected() || GetTickCount() - openedAt_ >= kLongestRunMs;
    machine_.PostEvent(isHopeless ? EV_GIVE_UP : EV_TICK);
}

void XS_CAPTUREDLG::OnKovaEvent(int event, int code, int, intptr_t, const int32_t*,
                                const int32_t*) {
    switch (event) {
    case kKovaImageFrame:
        hasNewFrame_ = true;
        machine_.PostEvent(EV_TICK);
        return;
    case kKovaImageOn:
        return postLater(EV_CAMERA_ON);
    case kKovaImageModeChanged:
        return postLater(EV_SIZE_SET);
    case kKovaImageOff:
        return postLater(EV_CAMERA_OFF);
    case kKovaImageFailed:
        return postLater(EV_FAILED);
    case kKovaMotionDone:
        if (code == kPoseRequest)
            postLater(EV_POSED);
        return;
    }
}

/// Within its own report the camera would refuse the next request.
void XS_CAPTUREDLG::postLater(int event) {
    posted_.push_back(event);
    postWindow_.Post();
}

void XS_CAPTUREDLG::runPosted() {
    const int event = posted_.front();
    posted_.pop_front();
    machine_.PostEvent(event);
}

// --- the steps ---------------------------------------------------------------------------------

void XS_CAPTUREDLG::startCamera() {
    if (IsImageRunning()) {
        machine_.PostEvent(EV_CAMERA_ON);
        return;
    }
    hasStartedCamera_ = ImageStart(database_->GetPlayerSettings().imageMode);
    if (!hasStartedCamera_)
        machine_.PostEvent(EV_FAILED);
}

void XS_CAPTUREDLG::enlarge() {
    isSilenced_ = true;
    wasPlaying_ = IsAudioOutPlaying();
    hub_->EnableDance(false);
    AudioOutStop();
    savedMode_ = GetImageMode();
    if (!ImageChangeMode(kLargestCameraMode))
        machine_.PostEvent(EV_FAILED);
}

void XS_CAPTUREDLG::pose() {
    const MOTION_TABLE& motions = GetMotionTable(kMotionTableSystem);
    uint32_t id = 0;
    uint8_t mw = 0, inf = 0;
    if (!motions.GetEntryKeys(motions.FindEntryByTitle(u"Capture"), &id, &mw, &inf))
        machine_.PostEvent(EV_FAILED);
    else if (!PlayMotion(kPoseRequest, int(id), mw, inf, 0)) // as without remote control
        machine_.PostEvent(EV_POSED);
}

void XS_CAPTUREDLG::beginWaiting() {
    resume();
    waitingSince_ = GetTickCount();
}

void XS_CAPTUREDLG::TryCapture() {
    // Until a frame has come, the robot handle still holds the last one of an earlier day.
    CameraFrame frame;
    if (hasNewFrame_ && frame.ReadFrom(*this) && frame.size == GetPhotoSize()) {
        hasPicture_ = true;
        isSaved_ = savePhoto(frame, withMarks_, path_);
        machine_.PostEvent(isSaved_ ? EV_DONE : EV_FAILED);
    } else if (GetTickCount() - waitingSince_ > kLongestWaitMs) {
        machine_.PostEvent(EV_FAILED);
    }
}

void XS_CAPTUREDLG::goOn() {
    machine_.PostEvent(EV_DONE);
}

/// Dance and sound.
void XS_CAPTUREDLG::resume() {
    if (!std::exchange(isSilenced_, false))
        return;
    hub_->EnableDance(true);
    const PLAYER_SETTINGS& settings = database_->GetPlayerSettings();
    if (wasPlaying_)
        AudioOutStart(settings.soundOutMode, stream_->GetSampleRate(), settings.soundOutFlag);
}

void XS_CAPTUREDLG::restoreSize() {
    if (!ImageChangeMode(std::exchange(savedMode_, -1)))
        machine_.PostEvent(EV_FAILED);
}

void XS_CAPTUREDLG::stopCamera() {
    // The robot may have asked for a recording meanwhile.
    if (!std::exchange(hasStartedCamera_, false) ||
        VIDEOPLAYCTRL1::VIDEOPLAYCTRL::IsAnyRecording() || !ImageStop())
        machine_.PostEvent(EV_CAMERA_OFF);
}

/// Asks for what is still to be put back, and waits for no answer.
void XS_CAPTUREDLG::giveUp() {
    resume();
    if (hasStartedCamera_ && !VIDEOPLAYCTRL1::VIDEOPLAYCTRL::IsAnyRecording())
        ImageStop();
    else if (savedMode_ >= 0)
        ImageChangeMode(savedMode_);
    close();
}

} // namespace CAPTUREDLG1
