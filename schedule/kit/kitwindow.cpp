#include "schedule/kit/kitwindow.h"

namespace {
constexpr int kObjectWord = 0; ///< of the window; GWLP_USERDATA is left to whoever uses it
} // namespace

void KitWindow::attach(HWND window, std::shared_ptr<KitWindow> object, WNDPROC below) {
    object->self_ = object;
    object->window_ = window;
    object->below_ = below;
    SetWindowLongPtr(window, kObjectWord, reinterpret_cast<intptr_t>(object.get()));
}

LRESULT KitWindow::dispatch(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    const auto* attached = recordOf<KitWindow>(GetWindowLongPtr(window, kObjectWord));
    if (!attached)
        return DefWindowProc(window, message, wParam, lParam);

    const std::shared_ptr<KitWindow> object = attached->self_;
    const LRESULT result = object->handle(message, wParam, lParam);
    if (message == WM_NCDESTROY) {
        SetWindowLongPtr(window, kObjectWord, 0);
        object->window_ = 0;
        object->self_.reset();
    }
    return result;
}

LRESULT KitWindow::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    const bool paintsItself = below_ == DefWindowProc;
    if (message == WM_SETFONT) {
        font_ = reinterpret_cast<HFONT>(wParam);
        redraw(lParam);
    } else if (message == WM_GETFONT) {
        return reinterpret_cast<LRESULT>(font_);
    } else if (message == WM_ERASEBKGND && paintsItself) {
        return 1;
    } else if (message == WM_PAINT && paintsItself) {
        PAINTSTRUCT painting;
        if (const HDC context = BeginPaint(window_, &painting))
            paint(*context, painting.rcPaint);
        EndPaint(window_, &painting);
        return 0;
    }
    return byDefault(message, wParam, lParam);
}

LRESULT KitWindow::byDefault(uint32_t message, WPARAM wParam, LPARAM lParam) {
    return CallWindowProc(below_, window_, message, wParam, lParam);
}

const platform::Font& KitWindow::font() const {
    return font_ ? *font_ : platform::Font::get({});
}

RECT KitWindow::clientRect() const {
    RECT rect;
    GetClientRect(window_, &rect);
    return rect;
}

void KitWindow::redraw(bool isWanted) const {
    if (isWanted && window_)
        InvalidateRect(window_, nullptr, false);
}

void KitWindow::notify(NMHDR& header, int32_t code) const {
    header = {window_, uint32_t(GetWindowLongPtr(window_, GWLP_ID)), code};
    sendRecord(GetParent(window_), WM_NOTIFY, header.idFrom, &header);
}
