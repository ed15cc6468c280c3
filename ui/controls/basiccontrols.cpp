#include "ui/controls/basiccontrols.h"

void XS_COLORSTATICWND_staticwnd1::RegisterClass(HINSTANCE instance) {
    ui::Widget::RegisterClass(instance, u"ColorStaticWnd1");
}

bool XS_COLORSTATICWND_staticwnd1::Create(uint32_t exStyle, uint32_t style, const char16_t* text,
                                          int x, int y, int width, int height,
                                          const WndParent& parent, int controlId) {
    text_.SetText(text);
    return Create(exStyle, u"", style, x, y, width, height, parent, 0, controlId);
}

void XS_COLORSTATICWND_staticwnd1::SetTextForm(const TEXTCOLOR_graphobj1& form) {
    form_ = form;
    refresh();
}

void XS_COLORSTATICWND_staticwnd1::SetText(const char16_t* text) {
    if (text_.Equals(text))
        return;
    text_.SetText(text);
    refresh();
}

void XS_COLORSTATICWND_staticwnd1::paint(XS_VIDEO_video3& surface) {
    SIZE size;
    GetClientSize(&size);
    const RECT all{0, 0, size.cx, size.cy};
    const auto style = GetWindowLongPtr(GetHwnd(), GWL_STYLE);
    unsigned format = platform::kDrawWrap;
    if (style & SS_CENTER)
        format |= platform::kDrawCenter;
    else if (style & SS_RIGHT)
        format |= platform::kDrawRight;
    if (style & SS_CENTERIMAGE)
        format |= platform::kDrawVCenter;
    if (!form_.transparent)
        surface.FillRect(all, BRUSHOBJ(form_.backgroundColor));
    surface.GetDC()->drawText(all, text_.view(), form_.font.font(), form_.textColor, format);
}

namespace COMBOWND2 {

void XS_COMBOWND::Register(HINSTANCE instance, int) {
    icons_.create(16, 16);
    RegisterOnControl(instance, u"ComboWnd2", WC_COMBOBOXEX);
}

void XS_COMBOWND::AddItem(const char16_t* text, int image, int selectedImage) {
    const COMBOBOXEXITEM item{.pszText = text, .iImage = image, .iSelectedImage = selectedImage};
    send(CBEM_INSERTITEM, 0, &item);
}

} // namespace COMBOWND2

XS_EDITWND_editwnd1::XS_EDITWND_editwnd1() {
    AddCallback(WM_KEYDOWN, &XS_EDITWND_editwnd1::onKeyDown);
    AddCallback(WM_SETFOCUS, &XS_EDITWND_editwnd1::onFocus);
}

bool XS_EDITWND_editwnd1::Create(uint32_t exStyle, uint32_t style, int x, int y, int width,
                                 int height, const WndParent& parent, int controlId) {
    isMultiline_ = style & ES_MULTILINE;
    return Create(exStyle, u"", style, x, y, width, height, parent, 0, controlId);
}

WSTRING XS_EDITWND_editwnd1::GetText() const {
    const WSTRING text = IsCreated() ? WSTRING(GetWindowText(GetHwnd())) : WSTRING();
    return isMultiline_ ? text.Replace(u"\r\n", u"\n") : text;
}

void XS_EDITWND_editwnd1::SetText(const char16_t* text) {
    if (IsCreated())
        SetWindowText(GetHwnd(),
                      isMultiline_ ? WSTRING(text).Replace(u"\n", u"\r\n") : WSTRING(text));
}

void XS_EDITWND_editwnd1::onKeyDown() {
    const bool isRepeated = GetLParam() & 1 << 30;
    if (GetWParam() == VK_RETURN && !isRepeated)
        NotifyParent(kEditEnter);
}
