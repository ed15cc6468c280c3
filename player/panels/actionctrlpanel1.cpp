#include "player/panels/actionctrlpanel1.h"

namespace ACTIONCTRLPANEL1 {
namespace {

enum Tab : int { kTabBehave, kTabMotion, kTabChat, kTabCount };
constexpr int kFirstTabId = 100, kMotionId = 103, kChatId = 104, kBehaveId = 105;
constexpr int kTextFirstTab = 200100;
constexpr POINT kPlace{28, 4};
constexpr SIZE kSize{266, 76};

} // namespace

XS_ACTIONCTRLPANEL::XS_ACTIONCTRLPANEL() {
    AddCallback(WM_CREATE, &XS_ACTIONCTRLPANEL::onCreate);
    for (int tab = 0; tab < kTabCount; ++tab)
        AddCommandCallback(kFirstTabId + tab, kButtonChecked, &XS_ACTIONCTRLPANEL::onTab);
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
           tabs_[kTabBehave].LoadSkin(u"BEHAVE_BUTTON_ACTIONCTRLPANEL1") &&
           tabs_[kTabMotion].LoadSkin(u"MOTION_BUTTON_ACTIONCTRLPANEL1") &&
           tabs_[kTabChat].LoadSkin(u"CHAT_BUTTON_ACTIONCTRLPANEL1");
}

void XS_ACTIONCTRLPANEL::onCreate() {
    for (int tab = 0, y = 2; tab < kTabCount; ++tab) {
        tabs_[tab].Create(this, ImageButtonKind::StaysDown, GetMessageText(kTextFirstTab + tab), 2,
                          y, kFirstTabId + tab);
        y += tabs_[tab].GetRect().height();
    }
    tabs_[kTabBehave].SetCheck(true);
    behave_.Create(0, kShownChild, kPlace.x, kPlace.y, this, kBehaveId);
    motion_.Create(0, WS_CHILD, kPlace.x, kPlace.y, kSize.cx, kSize.cy, this, kMotionId);
    chat_.Create(0, WS_CHILD, kPlace.x, kPlace.y, kSize.cx, kSize.cy, this, kChatId);
}

void XS_ACTIONCTRLPANEL::onTab() {
    const int chosen = commandId() - kFirstTabId;
    XS_WNDBASE_wndbase2* const panels[kTabCount] = {&behave_, &motion_, &chat_};
    for (int tab = 0; tab < kTabCount; ++tab) {
        tabs_[tab].SetCheck(tab == chosen);
        panels[tab]->Show(tab == chosen);
    }
}

void XS_ACTIONCTRLPANEL::OnInputFocus(bool isFocused) {
    if (std::exchange(hasInputFocus_, isFocused) != isFocused)
        owner_->OnInputFocus(isFocused);
}

} // namespace ACTIONCTRLPANEL1
