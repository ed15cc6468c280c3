#pragma once

#include "platform/window/accessible.h"
#include "ui/skin/wndtype1base2.h"

namespace ui {

/// Base of the widgets that are drawn from pictures: keeps track of the pointer, and paints anew
/// when its state changes. A widget never takes the keyboard focus.
class Widget : public XS_VIDEOWND_wndtype1base2 {
public:
    /// Also its name for a screen reader.
    void SetToolTipText(const char16_t* text) { setToolTip(text); }

protected:
    Widget();

    /// As large as its picture.
    bool createSized(const SIZE& size, uint32_t exStyle, uint32_t style, int x, int y,
                     const WndParent& parent, int controlId) {
        return Create(exStyle, style, x, y, size.cx, size.cy, parent, controlId);
    }

    /// Rows of a picture sheet: what a widget decides itself.
    enum Row { Normal = 0, Over = 1, Held = 2, Disabled = 3 };
    Row row() const;
    bool isHeld() const { return isHeld_; }

    /// Onto the surface, which is empty.
    virtual void paint(XS_VIDEO_video3& surface) = 0;
    /// What it shows, for a screen reader. Asked whenever it has been painted.
    virtual platform::Accessible describe() const { return {}; }
    using Role = platform::Accessible::Role;
    /// Paints and shows. Nothing without a window.
    void refresh();

    virtual void pressed(POINT) {}
    virtual void dragged(POINT) {}
    /// `inside`: let go over the widget.
    virtual void released(bool inside) {}

    void setToolTip(const char16_t* text);
    const std::u16string& toolTip() const { return toolTip_; }

private:
    void onCreate();
    void onDown();
    void onMove();
    void onUp();
    void onLeave();
    void onCaptureLost();
    void onEnable();
    POINT pointer() const;
    bool isInside(POINT point) const;

    bool isOver_ = false, isHeld_ = false;
    std::u16string toolTip_;
};

} // namespace ui
