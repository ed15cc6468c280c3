#pragma once
// Fonts, pens, brushes and text forms: descriptions that are copied freely. What they stand for is
// made at first use and shared. Heights and positions are pixels.

#include "platform/window/drawing/device_context.h"

#include <string>

/// Which of the two default faces a font begins with. Both have Latin and Japanese letters.
enum class DefaultFace { Program = 0, Dialogs = 1 };

class FONTOBJ_fontsys1 {
public:
    explicit FONTOBJ_fontsys1(int height = 12, DefaultFace face = DefaultFace::Program) {
        spec_.height = height;
    }

    void SetHeight(int height) { spec_.height = height; }
    /// The height that was set: layouts count with it.
    int GetHeight() const { return spec_.height; }
    /// -1, and no change, when the face is not installed.
    int SetFaceName(const char16_t* face);
    void SetBold(bool bold) { spec_.bold = bold; }
    HFONT GetHandle() const { return &font(); }

    const platform::Font& font() const { return platform::Font::get(spec_); }

private:
    platform::FontSpec spec_;
};

class PENOBJ {
public:
    explicit PENOBJ(COLORREF color = 0, int width = 1,
                    platform::PenStyle style = platform::PenStyle::Solid)
        : pen_{color, width, style} {}
    void SetColor(COLORREF color) { pen_.color = color; }
    const platform::Pen& pen() const { return pen_; }

private:
    platform::Pen pen_;
};

class BRUSHOBJ {
public:
    explicit BRUSHOBJ(COLORREF color = RGB(255, 255, 255)) : color_(color) {}
    void SetColor(COLORREF color) { color_ = color; }
    COLORREF GetColor() const { return color_; }
    HBRUSH GetHandle() const { return platform::solidBrush(color_); }

private:
    COLORREF color_;
};

using REGIONOBJ = platform::Region;

/// A font with its colours.
class TEXTCOLOR_graphobj1 {
public:
    TEXTCOLOR_graphobj1() = default;
    explicit TEXTCOLOR_graphobj1(int height) : font(height) {}
    void SetTextColor(COLORREF color) { textColor = color; }

    FONTOBJ_fontsys1 font;
    COLORREF textColor = RGB(0, 0, 0);
    COLORREF backgroundColor = RGB(255, 255, 255);
    bool transparent = true; ///< leaves the background as it is
};
