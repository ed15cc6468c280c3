#pragma once

#include "player/media/mediapanel.h"
#include "player/panels/soundpanel1.h"

namespace MEDIACTRLWND1 {

/// The panel's reports pass through unchanged.
using INTERFACECTRL = MEDIAPANEL1::INTERFACECTRL;

/// The library's view: a frame round the media panel.
class XS_MEDIACTRLWND : public XS_WNDCTRL_wndctrl1 {
public:
    XS_MEDIACTRLWND() { AddCallback(WM_CREATE, &XS_MEDIACTRLWND::onCreate); }

    void Register(HINSTANCE instance, PanelServices& services, INTERFACECTRL* owner);
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent, int id) {
        return XS_WNDCTRL_wndctrl1::Create(exStyle, style, x, y, 496, 311, parent, id);
    }

    /// Its section of the state file.
    bool SaveState(FILEWRITER& writer) const;
    bool LoadState(FILEREADER& reader);

    PlaySelection GetPlaySelection();
    MEDIAPANEL1::XS_MEDIAPANEL& panel() { return panel_; }

private:
    void onCreate();

    MEDIAPANEL1::XS_MEDIAPANEL panel_;
};

} // namespace MEDIACTRLWND1
