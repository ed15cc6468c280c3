#include "player/model/kovadrawwnd1.h"

#include "base/program.h"
#include "platform/window/accessible.h"

namespace {

using Window = XS_KOVADRAWWND1_kovadrawwnd1;

constexpr int kTextName = 152004;

enum State { IDLE, DRAGGING, STATES };

// For each pixel that the pointer moves: units, degrees, units.
constexpr float kPanStep = 0.005f, kTurnStep = 0.5f, kZoomStep = 0.01f;

COLORREF colorRefOf(const PLAYER_SETTINGS::Color& color) {
    return RGB(color[0], color[1], color[2]);
}

} // namespace

Window::XS_KOVADRAWWND1_kovadrawwnd1() {
    AddCallback(WM_CREATE, &Window::onCreate);
    AddCallback(WM_DESTROY, &Window::onDestroy);
    AddCallback(WM_SHOWWINDOW, &Window::onShow);
    // The messages are the machine's events.
    for (const uint32_t message :
         {WM_MOUSEMOVE, WM_LBUTTONDOWN, WM_LBUTTONUP, WM_CANCELMODE, WM_CAPTURECHANGED})
        AddCallback(message, &Window::onMouse);
    machine_.SetStateCount(STATES);
    machine_.AddRows(IDLE, {{WM_LBUTTONDOWN, DRAGGING, &Window::beginDrag}});
    machine_.AddRows(DRAGGING, {{WM_MOUSEMOVE, DRAGGING, &Window::drag},
                                {WM_LBUTTONUP, IDLE, &Window::EndCapture},
                                {WM_CANCELMODE, IDLE, &Window::EndCapture},
                                {WM_CAPTURECHANGED, IDLE, &Window::EndCapture}});
}

void Window::Register(HINSTANCE instance, int modelFlags, const WSTRING& dataFolder) {
    modelFlags_ = modelFlags;
    dataFolder_ = dataFolder;
    RegisterClass(instance, u"KovaDrawWnd1");
}

void Window::RegisterForRobot(HINSTANCE instance, const KOVACTRLMANAGER1::CK_KOVA& robot,
                              const WSTRING& dataFolder) {
    robot_ = &robot;
    Register(instance, modelFlags_, dataFolder);
}

void Window::onCreate() {
    SetAccessible(GetHwnd(),
                  {platform::Accessible::Role::Picture, GetMessageText(kTextName).GetText()});
    EnsureCreated();
}

bool Window::EnsureCreated() {
    if (IsCreated() || !GetHwnd())
        return IsCreated();
    RECT place;
    GetClientRect(&place);
    return robot_ ? view_.CreateForRobot(GetInstance(), GetHwnd(), *robot_, dataFolder_, place,
                                         isShown_)
                  : view_.Create(GetHwnd(), modelFlags_, dataFolder_, place, isShown_);
}

void Window::SetLight(const PLAYER_SETTINGS::Color& first, const PLAYER_SETTINGS::Color& second,
                      const PLAYER_SETTINGS::Color& ambient) {
    view_.SetLight(colorRefOf(first), colorRefOf(second), colorRefOf(ambient));
}

void Window::onMouse() {
    machine_.PostEvent(int(GetMessageId()), {GET_X_LPARAM(GetLParam()), GET_Y_LPARAM(GetLParam())});
}

void Window::beginDrag() {
    last_ = machine_.GetData();
    BeginCapture();
}

void Window::drag() {
    const POINT now = machine_.GetData();
    const auto right = float(now.x - last_.x), up = float(last_.y - now.y);
    last_ = now;
    switch (mode_) {
    case kPan:
        return view_.PanCamera(right * kPanStep, up * kPanStep);
    case kTurn:
        return view_.TurnCamera(up * kTurnStep, -right * kTurnStep);
    case kZoom:
        return view_.ZoomBy(up * kZoomStep);
    }
}
