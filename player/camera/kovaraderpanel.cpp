#include "player/camera/kovaraderpanel.h"

#include "components/commonctrl/kovacommonctrlmanager1.h"

namespace KOVARADERPANEL1 {

namespace {

constexpr int kRadarId = 100, kRadarSide = 132;
constexpr POINT kRadarAt = {10, 11};

} // namespace

XS_KOVARADERPANEL::XS_KOVARADERPANEL() {
    AddCallback(WM_CREATE, &XS_KOVARADERPANEL::onCreate);
}

void XS_KOVARADERPANEL::Register(HINSTANCE instance, const KOVACTRLMANAGER1::CK_KOVA& robot) {
    SetImageOnly(LoadSkinImage(u"BASE_KOVARADERPANEL1").ref());
    radar_.Register(instance, robot);
    RegisterClass(instance, u"KovaRaderPanel1");
}

void XS_KOVARADERPANEL::onCreate() {
    radar_.Create(0, WS_CHILD | WS_VISIBLE, kRadarAt.x, kRadarAt.y, kRadarSide, kRadarSide, this,
                  kRadarId);
    DrawBackground();
    Redraw();
}

} // namespace KOVARADERPANEL1
