#include "model3d/view.h"

#include "platform/core/clock.h"

namespace model3d {
namespace {

enum Timer : uintptr_t { kStepTimer = 1, kTrackTimer = 2, kDelayTimer = 3 };
constexpr uint32_t kStepMs = 10, kTrackMs = 5000;

} // namespace

View::View() {
    AddCallback(WM_PAINT, &View::onPaint);
    AddCallback(WM_ERASEBKGND, &View::onErase);
    AddCallback(WM_TIMER, &View::onTimer);
    for (uint32_t message = WM_MOUSEMOVE; message <= WM_MBUTTONDBLCLK; ++message)
        AddCallback(message, &View::onMouse);
}

Result View::create(const char* folder, HWND parent, const RECT& place) {
    constexpr char16_t kName[] = u"Kova3DEX";
    RegisterClass(nullptr, kName);
    if (!Create(0, kName, WS_CHILD | WS_VISIBLE, place.left, place.top, place.right - place.left,
                place.bottom - place.top, parent, 0, 0))
        return kNoWindow;
    scene.figure = Figure::load(folder ? folder : "");
    scene.bodyHeight = 0;
    if (!scene.figure)
        DestroyWindow(); // so that it can be tried again
    return scene.figure ? kOk : kUnreadable;
}

void View::redraw(bool isWanted) {
    if (isWanted && IsCreated())
        InvalidateRect(GetHwnd(), nullptr, false);
}

void View::onPaint() {
    ValidateRect(GetHwnd(), nullptr);
    SIZE size;
    GetClientSize(&size);
    if (!CanWindowBeSeen(GetHwnd()) || size.cx <= 0 || size.cy <= 0)
        return;
    const double scale = GetWindowScale(GetHwnd());
    platform::Raster picture(size.cx, size.cy, platform::Raster::Kind::Opaque, scale);
    rasteriser_.draw(scene.describe(size, scale), picture);
    ShowRaster(GetHwnd(), picture);
}

void View::onMouse() {
    const HWND parent = GetParent(GetHwnd());
    POINT point{GET_X_LPARAM(GetLParam()), GET_Y_LPARAM(GetLParam())};
    ::ClientToScreen(GetHwnd(), &point);
    ::ScreenToClient(parent, &point);
    SendMessage(parent, GetMessageId(), GetWParam(), MAKELPARAM(point.x, point.y));
}

// --- timers ------------------------------------------------------------------------------------

void View::play(int repeats, uint32_t delayMs) {
    repeats_ = repeats;
    KillTimer(GetHwnd(), kDelayTimer);
    stop();
    if (!IsCreated())
        return;
    if (delayMs > 0) {
        SetTimer(GetHwnd(), kDelayTimer, delayMs);
        return;
    }
    scene.movement.lastTick = GetTickCount();
    SetTimer(GetHwnd(), kStepTimer, kStepMs);
    SetTimer(GetHwnd(), kTrackTimer, kTrackMs);
}

void View::stop() {
    KillTimer(GetHwnd(), kStepTimer);
    KillTimer(GetHwnd(), kTrackTimer);
}

/// They draw nothing: the new place shows with the next picture.
void View::onTimer() {
    switch (GetWParam()) {
    case kDelayTimer:
        return play(repeats_, 0);
    case kTrackTimer:
        return scene.movement.addTrackPoint();
    case kStepTimer:
        scene.movement.catchUp();
        if (repeats_ == 0)
            stop();
        else if (repeats_ > 0)
            --repeats_;
    }
}

} // namespace model3d
