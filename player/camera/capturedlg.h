#pragma once

#include "base/transmachine.h"
#include "player/robot/ck_kova.h"
#include "ui/core/postmessagewnd1.h"
#include "ui/window/versionimagedlg2.h"

namespace DATACTRL2 {
class XS_DATACTRL;
}
namespace STREAMCTRL1 {
class STREAMCTRL;
}
namespace PLAYCTRLTRANS2 {
class PLAYCTRL_TRANS;
}

namespace CAPTUREDLG1 {

/// Takes one photo: silences the robot, switches its camera to the largest size, lets it strike a
/// pose, saves the picture, and puts all back as it was. The dialog has no button and closes by
/// itself, after a minute at the latest. `Setup`, then `DoModal`, once.
class XS_CAPTUREDLG : public VERSIONIMAGEDLG2::XS_VERSIONIMAGEDLG,
                      public KOVACTRLMANAGER1::CK_KOVA {
public:
    XS_CAPTUREDLG();
    ~XS_CAPTUREDLG() override;

    /// The folder of `path` is made when it is missing. `withMarks`: the overlay option.
    void Setup(const char16_t* path, HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
               HANDLE_handle2<STREAMCTRL1::STREAMCTRL>& stream, const CK_KOVA& robot,
               HANDLE_handle2<PLAYCTRLTRANS2::PLAYCTRL_TRANS>& hub, bool withMarks);
    /// True when the photo was saved; else there is no file. It shows no message.
    bool DoModal(HINSTANCE instance, const WndParent& parent);
    /// Whether a picture came, if only to a full disk.
    bool HasPicture() const { return hasPicture_; }

    void OnOpened() override;
    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

private:
    void onInit();
    void onTimer();
    void postLater(int event);
    void runPosted();

    void startCamera();
    void enlarge();
    void pose();
    void beginWaiting();
    void TryCapture();
    void goOn();
    void resume();
    void restoreSize();
    void stopCamera();
    void giveUp();
    void close() { Close(isSaved_); }

    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database_;
    HANDLE_handle2<STREAMCTRL1::STREAMCTRL> stream_;
    HANDLE_handle2<PLAYCTRLTRANS2::PLAYCTRL_TRANS> hub_;
    WSTRING path_;
    bool withMarks_ = true;

    TRANS_MACHINE<XS_CAPTUREDLG> machine_{this};
    XS_POSTMESSAGEWND_postmessagewnd1 postWindow_;
    std::deque<int> posted_;
    uint32_t openedAt_ = 0, waitingSince_ = 0;
    bool hasNewFrame_ = false, hasPicture_ = false, isSaved_ = false;

    // What has to be put back.
    bool hasStartedCamera_ = false, isSilenced_ = false, wasPlaying_ = false;
    int savedMode_ = -1;
};

} // namespace CAPTUREDLG1
