#include "player/panels/chatpanel1.h"

#include "player/paths/limits.h"

namespace CHATPANEL1 {
namespace {
constexpr int kTextFace = 200400, kTextSay = 200401;
constexpr int kStepMs = 200;
} // namespace

XS_CHATPANEL::XS_CHATPANEL() : InputPanel(box_, EN_SETFOCUS, EN_KILLFOCUS) {
    using Self = XS_CHATPANEL;
    AddCallback(WM_CREATE, &Self::onCreate);
    AddCallback(WM_TIMER, &Self::OnTimer);
    AddCommandCallback(kBoxId, kEditEnter, &Self::onEnter);
    AddCommandCallback(kBoxId, EN_CHANGE, &Self::onChange);
    AddCommandCallback(kToggleId, kButtonChecked, &Self::onToggleOn);
    AddCommandCallback(kToggleId, kButtonUnchecked, &Self::onToggleOff);
}

void XS_CHATPANEL::Init(HINSTANCE instance, PanelServices& services, const DanceHandle& dance,
                        INTERFACECTRL* owner) {
    init(u"PLAY_BUTTON_CHATPANEL1", kTextFace, owner);
    speech_.Init({services.database, &services.robot, services.stream, dance},
                 TTSTRANS2::SpeechRoute::WavePlayer);
    box_.Register(instance);
    RegisterClass(instance, u"ChatPanel1");
}

void XS_CHATPANEL::onCreate() {
    const RECT place = boxPlace();
    box_.Create(WS_EX_CLIENTEDGE,
                kShownChild | WS_VSCROLL | ES_WANTRETURN | ES_AUTOVSCROLL | ES_MULTILINE,
                place.left, place.top, place.width(), place.height(), this, kBoxId);
    box_.SetLimitText(GetMaxSpeechTextLength());
    createToggle(kTextSay);
    UpdatePlayButton();
}

void XS_CHATPANEL::Speak(const WSTRING& text) {
    if (text.IsEmpty())
        return;
    speech_.Stop();
    speech_.Speak(text);
    SetTimer(GetHwnd(), kTimer, kStepMs);
}

void XS_CHATPANEL::onEnter() {
    const WSTRING text = box_.GetText();
    box_.SetText(u"");
    box_.Update(); // making the speech takes a moment
    UpdatePlayButton();
    Speak(text);
}

void XS_CHATPANEL::onChange() {
    if (box_.GetText() == u"\n") // typed by the Enter key after the box was emptied
        box_.SetText(u"");
    UpdatePlayButton();
}

void XS_CHATPANEL::OnTimer() {
    speech_.Step();
    if (!speech_.IsIdle())
        return;
    toggle_.SetCheck(false);
    KillTimer(GetHwnd(), kTimer);
}

} // namespace CHATPANEL1
