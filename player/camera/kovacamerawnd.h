#pragma once

#include "player/camera/inforender.h"
#include "player/robot/ck_kova.h"
#include "ui/skin/wndtype1base2.h"

namespace KOVACAMERAWND1 {

/// Shows what the robot sees, with the overlay and three lines of its owner's text. It neither
/// starts nor stops the camera. `Init`, then `Create`.
class XS_KOVACAMERAWND : public XS_VIDEOWND_wndtype1base2, public KOVACTRLMANAGER1::CK_KOVA {
public:
    XS_KOVACAMERAWND();

    /// In info mode the overlay option also switches the robot's recognition, under remote control.
    void Init(HINSTANCE instance, const CK_KOVA& robot, const char16_t* face, bool isInfoMode);

    /// Line 0 lies in the lower left corner, line 1 in the lower right.
    void SetInfoText(int line, const char16_t* text);
    /// There is only line 0. The next picture clears it.
    void SetCenterText(int line, const char16_t* text);

    /// False when the robot was asked and has refused.
    bool SetOverlayOption(bool on);
    bool GetOverlayOption() const { return overlay_.GetOption(); }

    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

private:
    struct INFO_TEXT {
        WSTRING text;
        OutlinedForm form;
    };

    void onCreate();
    void onSize();
    void onTimer();
    void onPaint();
    void setText(INFO_TEXT& line, const char16_t* text);
    void restoreRecognition();
    void refresh();
    void DrawContent();

    INFO_TEXT corners_[2], center_;
    INFORENDER1::INFORENDER overlay_;
    CameraFrame frame_; ///< kept for its memory
    bool isInfoMode_ = false, isRemote_ = false;
    bool isStale_ = false; ///< the surface, since the window could not be seen
};

} // namespace KOVACAMERAWND1
