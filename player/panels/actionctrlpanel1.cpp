#include "player/panels/actionctrlpanel1.h"

namespace ACTIONCTRLPANEL1 {
namespace {

enum Tab : int { TAB_BEHAVE, TAB_MOTION, TAB_CHAT, TAB_COUNT };
constexpr int kFirstTabId = 100, kMotionId = 103, kChatId = 104, kBehaveId = 105;
constexpr int kTextFirstTab = 200100;
constexpr POINT kPlace{28, 4};
constexpr SIZE kSize{266, 76};

} // namespace

XS_ACTIONCTRLPANEL::XS_ACTIONCTRLPANEL() {
    AddCallback(WM_CREATE, &XS_ACTIONCTRLPANEL::onCreate);
    for (int tab = 0; tab < TAB_COUNT; ++tab)
        AddCommandCallback(kFirstTabId + tab, IBN_CHECKED, &XS_ACTIONCTRLPANEL::onTab);
}

void XS_ACTIONCTRLPANEL::Init(HINSTANCE instance, PanelServices& services, const DanceHandle& dance,
                              INTERFACECTRL* owner) {
    owner_ = owner;
    LoadSkin();
    behave_.Init(instance, services, owner);
    motion_.Init(instance, services, this);
    chat_.Init(instance, services, dance, this);
    RegisterClass(instance, u"ActionCtrlPanel1");
}

bool XS_ACTIONCTRLPANEL::LoadSkin() {
    return loadGround(u"BASE_ACTIONCTRLPANEL1") &&
           tabs_[TAB_BEHAVE].LoadSkin(u"BEHAVE_BUTTON_ACTIONCTRLPANEL1") &&
           tabs_[TAB_MOTION].LoadSkin(u"MOTION_BUTTON_ACTIONCTRLPANEL1") &&
           tabs_[TAB_CHAT].LoadSkin(u"CHAT_BUTTON_ACTIONCTRLPANEL1");
}

void XS_ACTIONCTRLPANEL::onCreate() {
    for (int tab = 0, y = 2; tab < TAB_COUNT; ++tab) {
        tabs_[tab].Create(this, ImageButtonKind::StaysDown, GetMessageText(kTextFirstTab + tab), 2,
                          y, kFirstTabId + tab);
        y += tabs_[tab].GetRect().height();
    }
    tabs_[TAB_BEHAVE].SetCheck(true);
    behave_.Create(0, kShownChild, kPlace.x, kPlace.y, this, kBehaveId);
    motion_.Create(0, WS_CHILD, kPlace.x, kPlace.y, kSize.cx, kSize.cy, this, kMotionId);
    chat_.Create(0, WS_CHILD, kPlace.x, kPlace.y, kSize.cx, kSize.cy, this, kChatId);
}

void XS_ACTIONCTRLPANEL::onTab() {
    const int chosen = commandId() - kFirstTabId;
    XS_WNDBASE_wndbase2* const panels[TAB_COUNT] = {&behave_, &motion_, &chat_};
    for (int tab = 0; tab < TAB_COUNT; ++tab) {
        tabs_[tab].SetCheck(tab == chosen);
        panels[tab]->Show(tab == chosen);
    }
}

void XS_ACTIONCTRLPANEL::OnInputFocus(bool isFocused) {
    if (std::exchange(hasInputFocus_, isFocused) != isFocused)
        owner_->OnInputFocus(isFocused);
}

} // namespace ACTIONCTRLPANEL1
