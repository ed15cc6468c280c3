#include "player/media/vprimagewnd.h"

#include "base/program.h"
#include "components/picctrl/imagefile.h"
#include "platform/window/accessible.h"

namespace VPRIMAGEWND1 {

namespace {

constexpr int kTextFace = 173000, kTextCard = 173001;
constexpr int kTimer = 1, kTickMs = 30, kBlinkTicks = 20;

} // namespace

XS_VPRIMAGEWND::XS_VPRIMAGEWND() {
    for (const uint32_t message : {uint32_t(WM_SIZE), WM_SETFOCUS, WM_KILLFOCUS})
        AddCallback(message, &XS_VPRIMAGEWND::refresh);
    AddCallback(WM_LBUTTONDOWN, &XS_VPRIMAGEWND::onClick);
    AddCallback(WM_KEYDOWN, &XS_VPRIMAGEWND::onKey);
    AddCallback(WM_TIMER, &XS_VPRIMAGEWND::onTimer);
}

void XS_VPRIMAGEWND::Init(HINSTANCE instance, INTERFACECTRL* owner) {
    owner_ = owner;
    form_.font.SetFaceName(GetMessageText(kTextFace));
    form_.SetTextColor(RGB(100, 100, 100));
    RegisterClass(instance, u"VPRImageWnd1");
}

void XS_VPRIMAGEWND::SetCaption(const char16_t* caption) {
    caption_ = caption;
    refresh();
}

void XS_VPRIMAGEWND::SetSelected(bool isSelected) {
    if (std::exchange(isSelected_, isSelected) != isSelected)
        refresh();
}

void XS_VPRIMAGEWND::LoadImageFile(const char16_t* path) {
    image_ = ui::Image::adopt(::LoadImageFile(path));
    refresh();
}

void XS_VPRIMAGEWND::ClearImage() {
    image_ = {};
    isReceiving_ = false;
    stopBlinking();
    refresh();
}

void XS_VPRIMAGEWND::SetReceiving(bool isReceiving) {
    isReceiving_ = isReceiving;
    if (isReceiving && !std::exchange(isBlinking_, true))
        SetTimer(GetHwnd(), kTimer, kTickMs);
}

void XS_VPRIMAGEWND::stopBlinking() {
    KillTimer(GetHwnd(), kTimer);
    isBlinking_ = false;
    phase_ = 0;
}

void XS_VPRIMAGEWND::onTimer() {
    phase_ = (phase_ + 1) % kBlinkTicks;
    if (phase_ == 0 && !isReceiving_)
        stopBlinking();
    refresh();
}

void XS_VPRIMAGEWND::onClick() {
    SetFocus();
    owner_->OnImageWindowClicked(GetControlId());
}

void XS_VPRIMAGEWND::onKey() {
    if (GetWParam() == VK_SPACE)
        owner_->OnImageWindowClicked(GetControlId());
}

void XS_VPRIMAGEWND::refresh() {
    if (!IsCreated())
        return;
    SIZE size;
    GetClientSize(&size);
    const auto [width, height] = size;
    XS_VIDEO_video3& surface = GetSurface();
    surface.Clear(RGB(255, 255, 255));
    if (HasImage())
        surface.StretchImage(image_.ref(), 0, 0, width, height);
    else
        surface.DrawText(width / 2, (height - form_.font.GetHeight()) / 2, caption_, form_,
                         TextAlign::Center);
    if (isSelected_)
        surface.DrawFrame({1, 1, width - 1, height - 1}, PENOBJ(RGB(255, 0, 0)));
    if (HasFocus())
        surface.DrawFocusRect({0, 0, width, height});
    if (isBlinking_)
        surface.BlendImage(receiveImage_.ref(), width / 2, height / 2,
                           std::min(phase_, kBlinkTicks - phase_) * 255 / (kBlinkTicks / 2),
                           Anchor::Center);
    Redraw();
    const WSTRING name = HasImage() ? GetMessageText(kTextCard) : caption_;
    SetAccessible(GetHwnd(),
                  {platform::Accessible::Role::ToggleButton, name.GetText(), isSelected_});
}

} // namespace VPRIMAGEWND1
