// The operations of window objects that need a display.
#include "ui/core/wndbase2.h"

namespace {

[[maybe_unused]] const bool isInstalled = [] {
    ui::visibleOperations() = {
        .move = [](HWND window, int x, int y, int width,
                   int height) { MoveWindow(window, x, y, width, height); },
        .invalidate = InvalidateRect,
        .update = UpdateWindow,
    };
    return true;
}();

} // namespace

void XS_WNDBASE_wndbase2::Show(bool show) {
    if (IsCreated())
        ShowWindow(GetHwnd(), show ? SW_SHOW : SW_HIDE);
}

void XS_WNDBASE_wndbase2::Enable(bool enable) {
    if (IsCreated())
        EnableWindow(GetHwnd(), enable);
}

bool XS_WNDBASE_wndbase2::IsEnabled() const {
    return IsCreated() && IsWindowEnabled(GetHwnd());
}

void XS_WNDBASE_wndbase2::GetClientRect(RECT* out) const {
    *out = {};
    if (IsCreated())
        ::GetClientRect(GetHwnd(), out);
}

void XS_WNDBASE_wndbase2::GetWindowRect(RECT* out) const {
    *out = {};
    if (IsCreated())
        ::GetWindowRect(GetHwnd(), out);
}

void XS_WNDBASE_wndbase2::GetWindowSize(SIZE* out) const {
    RECT rect;
    GetWindowRect(&rect);
    *out = {rect.width(), rect.height()};
}

void XS_WNDBASE_wndbase2::ClientToScreen(POINT* out, POINT point) const {
    *out = point;
    if (IsCreated())
        ::ClientToScreen(GetHwnd(), out);
}

void XS_WNDBASE_wndbase2::ScreenToClient(POINT* out, POINT point) const {
    *out = point;
    if (IsCreated())
        ::ScreenToClient(GetHwnd(), out);
}

void XS_WNDBASE_wndbase2::SetWindowPos(HWND insertAfter, int x, int y, int width, int height,
                                       uint32_t flags) {
    if (IsCreated())
        ::SetWindowPos(GetHwnd(), insertAfter, x, y, width, height, flags);
}

void XS_WNDBASE_wndbase2::SetFocus() {
    if (IsCreated())
        ::SetFocus(GetHwnd());
}

bool XS_WNDBASE_wndbase2::HasFocus() const {
    return IsCreated() && GetFocus() == GetHwnd();
}

void XS_WNDBASE_wndbase2::BeginCapture() {
    if (!IsCreated())
        return;
    if (GetCapture() != GetHwnd())
        captures_ = 0; // somebody else took the mouse meanwhile
    if (captures_++ == 0)
        SetCapture(GetHwnd());
}

void XS_WNDBASE_wndbase2::EndCapture() {
    if (!IsCreated() || captures_ == 0 || --captures_ > 0)
        return;
    if (GetCapture() == GetHwnd())
        ReleaseCapture();
}

void WNDREF::Show(bool show) const {
    if (GetHwnd())
        ShowWindow(GetHwnd(), show ? SW_SHOW : SW_HIDE);
}

void WNDREF::Enable(bool enable) const {
    if (GetHwnd())
        EnableWindow(GetHwnd(), enable);
}

void WNDREF::GetWindowRect(RECT* out) const {
    *out = {};
    if (GetHwnd())
        ::GetWindowRect(GetHwnd(), out);
}
