#pragma once

#include "player/camera/kovacamerawnd.h"
#include "player/panels/panel.h"
#include "ui/skin/gauges.h"

namespace IMAGEPANEL1 {

class INTERFACECTRL : public virtual StatusListener {
public:
    /// Whether the picture shows what the robot recognises.
    virtual void ImageStateChanged(bool hasMarks) = 0;
};

/// The camera's picture with its switch, and the level of what the robot hears.
class XS_IMAGEPANEL : public SkinPanel, private KOVACTRLMANAGER1::CK_KOVA {
public:
    XS_IMAGEPANEL();

    void Register(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner);
    void StartImageIfIdle();
    /// Runs the photo dialog, unless it runs already.
    PhotoResult Capture(HubHandle& hub, const char16_t* path);
    bool IsCapturing() const { return isCapturing_; }
    /// Writes a `VIDEOPLAYCTRL1::RecordState` into the picture.
    void SetRobotState(int state);
    bool SetCameraImageActive(bool hasMarks) { return camera_.SetOverlayOption(hasMarks); }

private:
    bool LoadSkin();
    void onCreate();
    void onClick();
    void OnKovaEvent(int event, int, int value, intptr_t, const int32_t*, const int32_t*) override;

    void StartImage();
    void showCameraOff();
    void showElapsedTime();

    INTERFACECTRL* owner_ = nullptr;
    PanelServices* services_ = nullptr;
    IMAGE3STATE_BUTTON1::XS_IMAGEBUTTON switch_;
    IMAGEINDICATEWND2::XS_IMAGEINDICATEWND level_;
    KOVACAMERAWND1::XS_KOVACAMERAWND camera_;
    bool isCapturing_ = false, isConnected_ = false;
    uint32_t recordingStart_ = 0;
};

} // namespace IMAGEPANEL1
