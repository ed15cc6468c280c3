#include "player/model/kova3dpanel.h"

#include "base/program.h"
#include "platform/text/unicode.h"
#include "player/paths/paths.h"
#include "ui/core/button_codes.h"

namespace KOVA3DPANEL1 {
namespace {

using Panel = XS_KOVA3DPANEL;
using View = XS_KOVADRAWWND1_kovadrawwnd1;

/// The last three choose the view's modes, in their order.
enum Button : size_t { kReset, kPan, kTurn, kZoom };
constexpr int kFirstButtonId = 100, kViewId = 105;
constexpr int kTextFirstTip = 152000, kTextNoModel = 152005;
constexpr int kFailure = 1;
constexpr POINT kButtonsAt{8, 124}, kViewAt{10, 7};
constexpr SIZE kViewSize{132, 110};
constexpr int kButtonGap = 2;

} // namespace

Panel::XS_KOVA3DPANEL() {
    AddCallback(WM_CREATE, &Panel::onCreate);
    AddCommandCallback(kAnyControl, kButtonChecked, &Panel::onButton);
    database_.Register(
        [](int kind, void* self, int, int) {
            if (kind == kChangeSettings || kind == kChangeSettingsReread)
                static_cast<Panel*>(self)->applySettings();
        },
        this);
}

void Panel::Register(HINSTANCE instance, const CK_KOVA& robot, DATACTRL2::DataCtrlHandle& database,
                     INTERFACECTRL* owner) {
    owner_ = owner;
    Attach(robot);
    database_.Attach(database);
    SetImageOnly(LoadSkinImage(u"BASE_KOVA3DPANEL1").ref());
    for (size_t i = 0; i < buttons_.size(); ++i)
        buttons_[i].LoadSkin(
            platform::toWide("BUTTON_" + std::to_string(i) + "_KOVA3DPANEL1").c_str(),
            KOVACOMMONCTRLMANAGER1::BUTTON::Sheet::TwoColumns);
    view_.RegisterForRobot(instance, *this, PathModelDataFolder());
    RegisterClass(instance, u"Kova3DPanel1");
}

void Panel::onCreate() {
    int x = kButtonsAt.x;
    for (size_t i = 0; i < buttons_.size(); ++i) {
        buttons_[i].Create(this, i == kReset ? ImageButtonKind::Push : ImageButtonKind::StaysDown,
                           GetMessageText(kTextFirstTip + int(i)), x, kButtonsAt.y,
                           kFirstButtonId + int(i));
        const RECT rect = buttons_[i].GetRect();
        x += rect.right - rect.left + kButtonGap;
    }
    chooseMode(kPan);
    view_.Create(0, WS_CHILD, kViewAt.x, kViewAt.y, kViewSize.cx, kViewSize.cy, this, kViewId);
    showView(false);
    applySettings();
    DrawBackground();
    Redraw();
}

void Panel::onButton() {
    const auto button = size_t(LOWORD(GetWParam()) - kFirstButtonId);
    if (button == kReset)
        view_.ResetCamera();
    else if (button <= kZoom)
        chooseMode(button);
}

void Panel::chooseMode(size_t button) {
    for (const size_t each : {kPan, kTurn, kZoom})
        buttons_[each].SetCheck(each == button);
    view_.SetViewMode(View::ViewMode(button - kPan));
}

void Panel::applySettings() {
    const PLAYER_SETTINGS& settings = database_->GetPlayerSettings();
    view_.SetFloorTexture(settings.view3dText2);
    view_.SetBackTexture(settings.view3dText1);
    view_.SetLight(settings.view3dColor1, settings.view3dColor2, settings.view3dColor3);
}

bool Panel::start3D() {
    if (view_.IsCreated())
        return true;
    if (view_.EnsureCreated())
        applySettings();
    return view_.IsCreated();
}

void Panel::showView(bool show) {
    view_.Show(show);
    for (auto& button : buttons_)
        button.Enable(show);
}

void Panel::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    switch (event) {
    case kKovaConnectionSetUp:
        if (owner_ && !start3D())
            owner_->ReportMessage(kFailure, GetMessageText(kTextNoModel));
        return;
    case kKovaSensorsOn:
        return showView(start3D());
    case kKovaDisconnected:
    case kKovaSensorsFailed:
    case kKovaSensorsOff:
        return showView(false);
    }
}

} // namespace KOVA3DPANEL1
