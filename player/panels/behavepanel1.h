#pragma once

#include "player/panels/panel.h"
#include "ui/core/postmessagewnd1.h"

#include <array>

namespace BEHAVEPANEL1 {

using INTERFACECTRL = StatusListener;

/// Tricks and play with ball and bone, a button for each.
class XS_BEHAVEPANEL : public SkinPanel, private KOVACTRLMANAGER1::CK_KOVA {
public:
    enum Button : int {
        kTrickButton,
        kApproachButton,
        kKickLeftButton,
        kHeaderButton,
        kKickRightButton,
        kHoldButton,
        kDanceButton,
        kButtonCount
    };

    XS_BEHAVEPANEL();
    void Init(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner);

private:
    enum class Usable { Nothing, All, HoldAlone };
    struct Sight {
        bool boneByColor, ball, bone;
    };

    bool LoadSkin();
    void onCreate();
    void onClick();
    void OnHoldOn();
    void OnHoldOff();
    void playDance();
    void RestoreAudioOutMode();
    void OnKovaEvent(int event, int code, int, intptr_t, const int32_t*, const int32_t*) override;

    Sight sight();
    void setUsable(Usable usable);
    void UpdateButtons();
    void UpdateApproachButton();

    XS_POSTMESSAGEWND_postmessagewnd1 later_;
    std::array<XS_IMAGEBUTTON_imagebutton3, kButtonCount> buttons_;
    Usable usable_ = Usable::Nothing;
    bool isBlocked_ = false; ///< by its posture
    DATACTRL2::DataCtrlHandle database_;
    INTERFACECTRL* owner_ = nullptr;
};

} // namespace BEHAVEPANEL1
