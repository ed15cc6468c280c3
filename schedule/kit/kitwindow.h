#pragma once

#include "platform/window/window.h"
#include "schedule/kit/kit.h"

#include <memory>
#include <optional>
#include <utility>

/// The object behind a window that is made by the name of its class. It is born with WM_NCCREATE
/// and dies after WM_NCDESTROY, or when the last message that it is handling then has returned.
class KitWindow {
public:
    virtual ~KitWindow() = default;

    /// With `control`, the class stands on that standard control.
    template <class T>
    static void registerClass(const char16_t* name, const char16_t* control = nullptr) {
        static WNDPROC below = nullptr;
        WNDCLASS description{.proc = DefWindowProc,
                             .style = CS_VREDRAW | CS_HREDRAW | CS_DBLCLKS,
                             .cursor = IDC_ARROW};
        if (control)
            GetClassInfo(control, &description);
        below = description.proc;
        description.name = name;
        description.proc = [](HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
            if (message == WM_NCCREATE)
                attach(window, std::make_shared<T>(), below);
            return dispatch(window, message, wParam, lParam);
        };
        RegisterClass(description);
    }

protected:
    /// Takes care of font and painting; a derived class passes on what it does not handle.
    virtual LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam);
    /// Draws all of `dirty`. Not for those that stand on a control, which paints itself.
    virtual void paint(platform::DeviceContext& context, const RECT& dirty) {}
    LRESULT byDefault(uint32_t message, WPARAM wParam, LPARAM lParam);

    HWND window() const { return window_; }
    const platform::Font& font() const;
    RECT clientRect() const;
    void redraw(bool isWanted = true) const;
    /// Sends WM_NOTIFY to the parent, which may do anything meanwhile.
    void notify(NMHDR& header, int32_t code) const;

    static POINT pointOf(LPARAM lParam) { return {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}; }
    template <class T>
    static T* recordOf(uintptr_t parameter) {
        return reinterpret_cast<T*>(parameter);
    }

private:
    static void attach(HWND window, std::shared_ptr<KitWindow> object, WNDPROC below);
    static LRESULT dispatch(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);

    std::shared_ptr<KitWindow> self_; ///< while the window exists
    HWND window_ = 0;
    WNDPROC below_ = nullptr;
    HFONT font_ = nullptr;
};

constexpr RECT inset(const RECT& rect, int pixels) {
    return {rect.left + pixels, rect.top + pixels, rect.right - pixels, rect.bottom - pixels};
}

constexpr bool contains(const RECT& rect, POINT point) {
    return point.x >= rect.left && point.x < rect.right && point.y >= rect.top &&
           point.y < rect.bottom;
}

/// Where the top left corner of something goes that has to lie in the middle of a rectangle.
inline POINT centered(SIZE size, const RECT& rect) {
    return {rect.left + (rect.width() - size.cx) / 2, rect.top + (rect.height() - size.cy) / 2};
}

/// `p` parts of one colour and `q` of the other.
constexpr COLORREF blend(COLORREF a, COLORREF b, unsigned p, unsigned q) {
    const auto mix = [=](unsigned x, unsigned y) { return (p * x + q * y) / (p + q); };
    return RGB(mix(GetRValue(a), GetRValue(b)), mix(GetGValue(a), GetGValue(b)),
               mix(GetBValue(a), GetBValue(b)));
}
