#pragma once

#include "platform/window/controls.h"
#include "ui/core/wndctrl1.h"
#include "ui/graphics/graphobj1.h"

namespace platform {
class ResourceModule;
}

namespace ui {

/// Base of the wrappers of standard controls. The control handles a message first, then the
/// handlers run; its own notifications reach the parent too.
class Control : public XS_WNDCTRL_wndctrl1 {
public:
    using XS_WNDCTRL_wndctrl1::Create;
    bool Create(uint32_t exStyle, uint32_t style, const char16_t* title, int x, int y, int width,
                int height, const WndParent& parent, int controlId) {
        return Create(exStyle, title, style, x, y, width, height, parent, 0, controlId);
    }
    /// Also before the control exists.
    void SetFont(const FONTOBJ_fontsys1& font);

protected:
    Control();

    LRESULT send(uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return IsCreated() ? SendMessage(GetHwnd(), message, wParam, lParam) : 0;
    }
    template <class T>
    LRESULT send(uint32_t message, WPARAM wParam, T* record) const {
        return send(message, wParam, reinterpret_cast<LPARAM>(record));
    }
    LRESULT sendText(uint32_t message, WPARAM wParam, const char16_t* text) const {
        return send(message, wParam, reinterpret_cast<LPARAM>(text));
    }

private:
    void applyFont();

    FONTOBJ_fontsys1 font_;
};

/// Pictures of a list: 16 or 32 pixels square, or as asked for.
class IconList {
public:
    IconList() = default;
    IconList(const IconList&) = delete;
    IconList& operator=(const IconList&) = delete;
    ~IconList();

    void create(int width, int height);
    /// A picture of the module; its index, -1 when it is missing.
    int add(const platform::ResourceModule* module, const char16_t* name);
    HIMAGELIST handle() const { return list_; }

private:
    HIMAGELIST list_ = 0;
};

} // namespace ui
