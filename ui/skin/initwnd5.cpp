#include "ui/skin/initwnd5.h"

bool XS_INITWND_initwnd5::Show(IMAGEREF picture, const SplashLine& first,
                               const SplashLine& second) {
    lines_ = {first, second};
    const SIZE size = ui::Image(picture).size();
    if (size.cx == 0)
        return false;
    SetImageWithRegion(picture, true);
    RegisterClass(nullptr, u"InitWnd5");
    const RECT area = GetWorkArea(GetCursorPos());
    if (!Create(WS_EX_TOPMOST | WS_EX_TOOLWINDOW, WS_POPUP | WS_VISIBLE,
                area.left + (area.width() - size.cx) / 2, area.top + (area.height() - size.cy) / 2,
                {}, 0))
        return false;
    drawNow();
    return true;
}

void XS_INITWND_initwnd5::SetText(const char16_t* text) {
    lines_[1].text.SetText(text);
    drawNow();
}

void XS_INITWND_initwnd5::drawNow() {
    DrawBackground();
    for (const SplashLine& line : lines_)
        GetSurface().DrawText(line.position.x, line.position.y, line.text, line.form);
    Redraw();
    Update();
}

bool SPLASH_HOLDER::Show(IMAGEREF picture, const SplashLine& first, const SplashLine& second) {
    window_ = std::make_unique<XS_INITWND_initwnd5>();
    if (!window_->Show(picture, first, second))
        window_.reset();
    return window_ != nullptr;
}

void SPLASH_HOLDER::SetText(const char16_t* text) {
    if (window_)
        window_->SetText(text);
}
