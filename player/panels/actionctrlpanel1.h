#pragma once

#include "player/panels/behavepanel1.h"
#include "player/panels/chatpanel1.h"
#include "player/panels/motionpanel1.h"

namespace ACTIONCTRLPANEL1 {

/// `OnInputFocus` comes only for a change.
class INTERFACECTRL : public virtual StatusListener, public InputFocusListener {};

/// Three panels on one spot, and a tab for each.
class XS_ACTIONCTRLPANEL : public SkinPanel, private InputFocusListener {
public:
    XS_ACTIONCTRLPANEL();

    void Init(HINSTANCE instance, PanelServices& services, const DanceHandle& dance,
              INTERFACECTRL* owner);
    bool HasInputFocus() const { return hasInputFocus_; }

private:
    bool LoadSkin();
    void onCreate();
    void onTab();
    void OnInputFocus(bool isFocused) override;

    INTERFACECTRL* owner_ = nullptr;
    bool hasInputFocus_ = false;
    std::array<KOVACOMMONCTRLMANAGER1::BUTTON, 3> tabs_;
    BEHAVEPANEL1::XS_BEHAVEPANEL behave_;
    MOTIONPANEL1::XS_MOTIONPANEL motion_;
    CHATPANEL1::XS_CHATPANEL chat_;
};

} // namespace ACTIONCTRLPANEL1
