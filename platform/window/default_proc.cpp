// What a window does when its program has no rule of its own.
#include "platform/window/backend.h"
#include "platform/window/control.h"

namespace platform {

void eraseBackground(const Window& window, DeviceContext& context);

std::optional<LRESULT> Backend::defaultProc(Window& window, uint32_t message, WPARAM wParam,
                                            LPARAM lParam) {
    const HWND handle = window.handle;
    Body* body = bodyOf(&window);
    switch (message) {
    case WM_SETTEXT:
        window.text = lParam ? reinterpret_cast<const char16_t*>(lParam) : u"";
        if (body && body->widget && !window.parent)
            body->widget->setWindowTitle(toQt(window.text));
        return 1;
    case WM_PAINT:
        if (body && !body->control) {
            PAINTSTRUCT paint;
            BeginPaint(handle, &paint);
            EndPaint(handle, &paint);
        }
        return 0;
    case WM_ERASEBKGND:
        if (wParam)
            eraseBackground(window, *reinterpret_cast<HDC>(wParam));
        return 1;
    case WM_RBUTTONUP: {
        POINT at = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        ClientToScreen(handle, &at);
        SendMessage(handle, WM_CONTEXTMENU, handle, MAKELPARAM(at.x, at.y));
        return 0;
    }
    case WM_KEYDOWN:
        if (wParam == VK_APPS)
            SendMessage(handle, WM_CONTEXTMENU, handle, -1);
        return 0;
    case WM_CONTEXTMENU:
    case WM_MOUSEWHEEL:
        // Whoever above has an answer.
        return window.parent ? SendMessage(window.parent, message, wParam, lParam) : 0;
    case WM_QUERYENDSESSION:
        return 1;
    }
    return std::nullopt;
}

} // namespace platform
