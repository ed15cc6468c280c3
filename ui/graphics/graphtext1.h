#pragma once

#include "ui/graphics/graphimage1.h"

/// Which part of a text lies at x.
enum class TextAlign { Left = 0, Center = 1, Right = 2 };

/// Text on a surface. y is the top of the text.
class XS_GRAPHTEXT_graphtext1 : public XS_GRAPHIMAGE_graphimage1 {
public:
    void DrawText(int x, int y, const char16_t* text, const TEXTCOLOR_graphobj1& form,
                  TextAlign alignment = TextAlign::Left, const RECT* clip = nullptr);
    /// The outline lies one pixel round the letters.
    void DrawOutlinedText(const POINT& point, const char16_t* text,
                          const TEXTCOLOR_graphobj1& outline, const TEXTCOLOR_graphobj1& fill,
                          TextAlign alignment = TextAlign::Left);
    /// Line by line inside the box; lines that are too long wrap. Begins at (x, y), or lies in the
    /// middle of the box's height.
    void DrawTextLines(const RECT& box, int x, int y, const char16_t* text,
                       const TEXTCOLOR_graphobj1& form, bool centered = true);
    /// A tab goes to the next multiple of `tabWidth`, when that is not 0.
    static void MeasureText(SIZE* out, const char16_t* text, const TEXTCOLOR_graphobj1& form,
                            int tabWidth = 0);
};

/// An off-screen surface with everything that draws on it.
class XS_VIDEO_video3 : public XS_GRAPHTEXT_graphtext1 {};
