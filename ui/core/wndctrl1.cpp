#include "ui/core/wndctrl1.h"

XS_WNDCTRL_wndctrl1::~XS_WNDCTRL_wndctrl1() {
    dropHandlers(); // the derived part, whose members they are, is gone
    if (IsCreated())
        ::DestroyWindow(GetHwnd());
}

void XS_WNDCTRL_wndctrl1::RegisterClass(HINSTANCE instance, const char16_t* className,
                                        uint32_t style, uint32_t icon, uint32_t cursor,
                                        const char16_t* menuName, HBRUSH background,
                                        bool doubleClicks, bool dropShadow) {
    className_ = className;
    module_ = instance;
    control_ = nullptr;
    ::RegisterClass({.name = className_,
                     .proc = windowProc,
                     .style = style | (doubleClicks ? uint32_t(CS_DBLCLKS) : 0u) |
                              (dropShadow ? uint32_t(CS_DROPSHADOW) : 0u),
                     .instance = instance,
                     .icon = icon,
                     .cursor = cursor,
                     .background = background});
}

void XS_WNDCTRL_wndctrl1::RegisterOnControl(HINSTANCE instance, const char16_t* className,
                                            const char16_t* control) {
    WNDCLASS description;
    if (!GetClassInfo(control, &description))
        return;
    className_ = className;
    module_ = instance;
    control_ = description.proc;
    description.name = className_;
    description.proc = windowProc;
    description.instance = instance;
    ::RegisterClass(description);
}

bool XS_WNDCTRL_wndctrl1::Create(uint32_t exStyle, const char16_t* title, uint32_t style, int x,
                                 int y, int width, int height, const WndParent& parent,
                                 intptr_t menu, int controlId) {
    if (IsCreated())
        return false;
    setCreation(module_, controlId);
    return CreateWindowEx(exStyle, className_.c_str(), title, style, x, y, width, height,
                          parent.handle(), style & WS_CHILD ? controlId : menu, module_, this) != 0;
}

void XS_WNDCTRL_wndctrl1::DestroyWindow() {
    if (IsCreated() && !destroying_)
        ::DestroyWindow(GetHwnd());
}

LRESULT XS_WNDCTRL_wndctrl1::windowProc(HWND window, uint32_t message, WPARAM wParam,
                                        LPARAM lParam) {
    auto* self = static_cast<XS_WNDCTRL_wndctrl1*>(FromHandle(window));
    if (message == WM_NCCREATE && !self) {
        const auto* creation = reinterpret_cast<const CREATESTRUCT*>(lParam);
        self = static_cast<XS_WNDCTRL_wndctrl1*>(creation->createParams);
        if (self) {
            self->bind(window);
            self->destroying_ = false;
        }
    }
    if (!self)
        return DefWindowProc(window, message, wParam, lParam);

    const WNDPROC below = self->control_ ? self->control_ : DefWindowProc;
    if (message == WM_NCDESTROY) {
        self->unbind();
        return CallWindowProc(below, window, message, wParam, lParam);
    }
    if (message == WM_DESTROY)
        self->destroying_ = true;
    return self->handle(
        message, wParam, lParam,
        [=] { return CallWindowProc(below, window, message, wParam, lParam); },
        self->control_ ? Keep::None : Keep::Slot);
}
