#pragma once

#include "player/camera/kovaraderpanel.h"
#include "player/model/kova3dpanel.h"
#include "player/panels/infopanel1.h"
#include "player/panels/soundpanel1.h"

namespace SOUNDCTRLWND1 {

/// The player's reports pass through unchanged.
using INTERFACECTRL = SOUNDPANEL1::INTERFACECTRL;

/// The left column: the information line, which it also tells the robot's posture, the 3D model or
/// the radar, and the player.
class XS_SOUNDCTRLWND : public XS_WNDCTRL_wndctrl1,
                        private KOVACTRLMANAGER1::CK_KOVA,
                        private KOVA3DPANEL1::INTERFACECTRL {
public:
    XS_SOUNDCTRLWND();

    void Register(HINSTANCE instance, PanelServices& services, SOUNDCTRLWND1::INTERFACECTRL* owner);
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent, int id) {
        return XS_WNDCTRL_wndctrl1::Create(exStyle, style, x, y, 156, 308, parent, id);
    }

    void ReportMessage(const char16_t* text, COLORREF color) { info_.SetText(text, color); }
    SOUNDPANEL1::XS_SOUNDPANEL& player() { return player_; }

private:
    void ReportMessage(int kind, const char16_t* text) override {
        owner_->ReportMessage(kind, text);
    }
    void onCreate();
    void onTab();
    void OnKovaEvent(int event, int, int value, intptr_t, const int32_t*, const int32_t*) override;
    void showPosture();
    void showTrouble(bool isOver);

    SOUNDCTRLWND1::INTERFACECTRL* owner_ = nullptr;
    INFOPANEL1::XS_INFOPANEL info_;
    KOVACOMMONCTRLMANAGER1::BUTTON modelTab_, radarTab_;
    KOVA3DPANEL1::XS_KOVA3DPANEL model_;
    KOVARADERPANEL1::XS_KOVARADERPANEL radar_;
    SOUNDPANEL1::XS_SOUNDPANEL player_;
    bool isRemote_ = false;
};

} // namespace SOUNDCTRLWND1
