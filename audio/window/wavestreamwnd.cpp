#include "audio/window/wavestreamwnd.h"

#include <algorithm>

namespace {

constexpr int kRulerHeight = 15;
constexpr int kWaves = 100, kRuler = 101;

} // namespace

using Self = XS_WAVESTREAMWND_wavestreamwnd1;

Self::XS_WAVESTREAMWND_wavestreamwnd1() {
    AddCallback(WM_CREATE, &Self::onCreate);
    AddCallback(WM_SIZE, &Self::onSize);
}

void Self::Register(HINSTANCE instance, size_t memoryLimit,
                    INTERFACE_wavestreamctrlwnd1* listener) {
    listener_ = listener;
    waves_->Register(instance, memoryLimit, this);
    ruler_->Register(instance);
    RegisterClass(instance, u"WaveStreamWnd1", 0, 0, IDC_ARROW, nullptr, 0, true);
}

void Self::onCreate() {
    waves_->Create(0, WS_CHILD | WS_VISIBLE, 0, 0, 0, 0, this, kWaves);
    ruler_->Create(0, WS_CHILD | WS_VISIBLE, 0, 0, 0, 0, this, kRuler);
}

void Self::onSize() {
    SIZE size;
    GetClientSize(&size);
    ruler_->Move(0, 0, size.cx, kRulerHeight);
    waves_->Move(0, kRulerHeight, size.cx, std::max(0, size.cy - kRulerHeight));
}

void Self::SetOrigin(double frame) {
    waves_->SetOrigin(frame);
    ruler_->SetOrigin(frame);
}

void Self::SetScale(double pixelsPerFrame) {
    waves_->SetScale(pixelsPerFrame);
    ruler_->SetScale(pixelsPerFrame);
}

void Self::Refresh() {
    waves_->Refresh();
    ruler_->Refresh();
}

void Self::GetViewSize(int* width, int* height) const {
    RECT area;
    waves_->GetClientRect(&area);
    *width = area.width();
    *height = area.height();
}

void Self::OnScroll(double newOrigin) {
    if (listener_)
        listener_->OnScroll(newOrigin);
}

void Self::OnZoom(double newOrigin, double newScale) {
    if (listener_)
        listener_->OnZoom(newOrigin, newScale);
}
