#pragma once

#include "base/wstring.h"
#include "ui/skin/widget.h"

namespace IMAGEWND2 {

/// A picture with a caption in its middle. The setters redraw when asked to.
class XS_IMAGEWND : public ui::Widget {
public:
    enum Mode { Stretch = 1, Fit = 2 }; ///< every other mode: centred, not scaled

    void RegisterClass(HINSTANCE instance);

    void SetImage(IMAGEREF image, bool redraw = true);
    void ClearImage(bool redraw = true) { SetImage(kNoImage, redraw); }
    void SetImageMode(int mode, bool redraw = true);
    void SetCaption(const char16_t* text, bool redraw = true);
    void SetTextColor(COLORREF color, bool redraw = true);
    void SetOutlineColor(COLORREF color, bool redraw = true);
    void SetOutlined(bool outlined, bool redraw = true);
    /// Paints what was set without redrawing.
    void Redraw() override { refresh(); }

private:
    void paint(XS_VIDEO_video3& surface) override;
    platform::Accessible describe() const override {
        return {.role = Role::Picture, .text = std::u16string(caption_.view())};
    }
    template <class T>
    void change(T& field, const T& value, bool redraw) {
        field = value;
        if (redraw)
            refresh();
    }

    ui::Image image_;
    int mode_ = Fit;
    WSTRING caption_;
    TEXTCOLOR_graphobj1 text_, outline_;
    bool isOutlined_ = false;
};

} // namespace IMAGEWND2
