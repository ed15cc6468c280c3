#pragma once

#include "player/panels/input_panel.h"
#include "player/play/ttstrans.h"
#include "ui/controls/basiccontrols.h"

namespace CHATPANEL1 {

using INTERFACECTRL = InputFocusListener;

/// A box whose text the robot says: by the toggle, which leaves it standing, or by Enter.
class XS_CHATPANEL : public InputPanel {
public:
    XS_CHATPANEL();
    void Init(HINSTANCE instance, PanelServices& services, const DanceHandle& dance,
              INTERFACECTRL* owner);

private:
    void onCreate();
    void onToggleOn() { Speak(box_.GetText()); }
    void onToggleOff() { speech_.Stop(); }
    void onEnter();
    void onChange();
    void OnTimer();

    void Speak(const WSTRING& text);
    void UpdatePlayButton() { toggle_.Enable(box_.GetTextLength() > 0); }

    XS_EDITWND_editwnd1 box_;
    TTSTRANS2::TTS_TRANS speech_;
};

} // namespace CHATPANEL1
