#include "ui/graphics/graphtext1.h"

#include <string_view>

void XS_GRAPHTEXT_graphtext1::DrawText(int x, int y, const char16_t* text,
                                       const TEXTCOLOR_graphobj1& form, TextAlign alignment,
                                       const RECT* clip) {
    const platform::Font& font = form.font.font();
    if (alignment != TextAlign::Left)
        x -= font.width(text) / (alignment == TextAlign::Center ? 2 : 1);
    platform::Region region;
    if (clip) {
        region = platform::Region(*clip);
        context().setClip(&region);
    }
    context().drawText(x, y, text, font, form.textColor,
                       form.transparent ? nullptr : &form.backgroundColor);
    if (clip)
        context().setClip(nullptr);
}

void XS_GRAPHTEXT_graphtext1::DrawOutlinedText(const POINT& point, const char16_t* text,
                                               const TEXTCOLOR_graphobj1& outline,
                                               const TEXTCOLOR_graphobj1& fill,
                                               TextAlign alignment) {
    constexpr POINT kAround[] = {{-1, -1}, {0, -1}, {1, -1}, {1, 0},
                                 {1, 1},   {0, 1},  {-1, 1}, {-1, 0}};
    for (const POINT& step : kAround)
        DrawText(point.x + step.x, point.y + step.y, text, outline, alignment);
    DrawText(point.x, point.y, text, fill, alignment);
}

void XS_GRAPHTEXT_graphtext1::DrawTextLines(const RECT& box, int x, int y, const char16_t* text,
                                            const TEXTCOLOR_graphobj1& form, bool centered) {
    const RECT inside{x, centered ? box.top : y, box.right, box.bottom};
    const platform::Region region(box);
    context().setClip(&region);
    unsigned format = platform::kDrawWrap;
    if (centered)
        format |= platform::kDrawVCenter;
    context().drawText(inside, text, form.font.font(), form.textColor, format);
    context().setClip(nullptr);
}

void XS_GRAPHTEXT_graphtext1::MeasureText(SIZE* out, const char16_t* text,
                                          const TEXTCOLOR_graphobj1& form, int tabWidth) {
    const platform::Font& font = form.font.font();
    std::u16string_view rest = text;
    int width = 0;
    while (!rest.empty()) {
        const size_t tab = tabWidth > 0 ? rest.find(u'\t') : rest.npos;
        width += font.width(rest.substr(0, tab));
        if (tab == rest.npos)
            break;
        width = (width / tabWidth + 1) * tabWidth;
        rest.remove_prefix(tab + 1);
    }
    *out = {width, font.height()};
}
