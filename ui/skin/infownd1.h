#pragma once

#include "base/wstring.h"
#include "ui/skin/widget.h"

namespace INFOWND1 {

/// With "…" in the place of its full stop when more lines follow.
std::u16string firstLineOf(std::u16string_view text);

/// One line of text on whatever lies below. A text that is too long, or has more lines, ends in
/// "…", and its tooltip shows all of it, or the beginning of a whole article.
class XS_INFOWND : public ui::Widget {
public:
    /// Null for the default face.
    void Register(HINSTANCE instance, COLORREF textColor, int fontHeight, const char16_t* face);
    bool CreateWnd(uint32_t exStyle, uint32_t style, int x, int y, int width, int height,
                   const WndParent& parent, int controlId) {
        return Create(exStyle, style, x, y, width, height, parent, controlId);
    }
    /// Null clears it.
    void SetText(const char16_t* text, COLORREF color);
    const WSTRING& GetText() const { return text_; }

private:
    void paint(XS_VIDEO_video3& surface) override;
    platform::Accessible describe() const override {
        return {.role = Role::Text, .text = std::u16string(text_.view())};
    }

    WSTRING text_;
    TEXTCOLOR_graphobj1 form_;
};

} // namespace INFOWND1
