#include "player/panels/kovactrlwnd1.h"

#include "base/days.h"
#include "base/folders.h"
#include "player/album/albumwnd.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"
#include "player/play/playctrltrans.h"

namespace KOVACTRLWND1 {
namespace {
constexpr int kImageId = 100, kActionsId = 101, kHeadId = 102, kWheelId = 103;
}

void XS_KOVACTRLWND::Register(HINSTANCE instance, PanelServices& services, HubHandle hub,
                              KOVACTRLWND1::INTERFACECTRL* owner) {
    owner_ = owner;
    services_ = &services;
    hub_ = hub;
    image_.Register(instance, services, this);
    actions_.Init(instance, services, hub->GetDanceControl(), this);
    head_.Register(instance, services, this);
    wheel_.Register(instance, services, this);
    RegisterClass(instance, u"KovaCtrlWnd1");
}

void XS_KOVACTRLWND::onCreate() {
    SIZE image, head;
    image_.Create(0, kShownChild, 0, 0, this, kImageId);
    image_.GetWindowSize(&image);
    actions_.Create(0, kShownChild, 0, image.cy, this, kActionsId);
    head_.Create(0, kShownChild, image.cx, 0, this, kHeadId);
    head_.GetWindowSize(&head);
    wheel_.Create(0, kShownChild, image.cx, head.cy, this, kWheelId);
}

PhotoResult XS_KOVACTRLWND::TakePhoto() {
    if (image_.IsCapturing())
        return PhotoResult::UnderWay;
    if (services_->album.CountPhotos(days::today()) >= GetNeckPanelLimit())
        return PhotoResult::DayIsFull;
    const WSTRING path = MakeDatedFileName(PathAlbumFolder(), u"photo", u"jpg");
    return image_.Capture(hub_, path);
}

void XS_KOVACTRLWND::SetRobotState(int state) {
    image_.SetRobotState(state);
    head_.SetRecordingState(state);
}

void XS_KOVACTRLWND::ImageStateChanged(bool hasMarks) {
    image_.SetCameraImageActive(hasMarks);
    services_->recorder->SetOverlayOption(hasMarks);
}

} // namespace KOVACTRLWND1
