#include "ui/skin/infownd1.h"

#include "platform/window/controls.h"

namespace INFOWND1 {
namespace {

/// The tooltip of a whole article would cover the screen, and Qt can take half a minute for it.
constexpr size_t kLongestText = 1000;

} // namespace

std::u16string firstLineOf(std::u16string_view text) {
    const size_t end = text.find_first_of(u"\r\n");
    if (end == text.npos)
        return std::u16string(text);
    std::u16string line(text.substr(0, end));
    if (line.ends_with(u'.') || line.ends_with(u'。'))
        line.pop_back();
    return line + u" …";
}

void XS_INFOWND::Register(HINSTANCE instance, COLORREF textColor, int fontHeight,
                          const char16_t* face) {
    form_.SetTextColor(textColor);
    form_.font.SetHeight(fontHeight);
    form_.font.SetFaceName(face);
    RegisterClass(instance, u"InfoWnd1");
}

void XS_INFOWND::SetText(const char16_t* text, COLORREF color) {
    std::u16string shown(text ? text : u"");
    if (shown.size() > kLongestText)
        shown.replace(kLongestText, shown.npos, u" …");
    if (text_.Equals(shown.c_str()) && form_.textColor == color)
        return;
    text_.SetText(shown.c_str());
    form_.SetTextColor(color);
    refresh();
}

void XS_INFOWND::paint(XS_VIDEO_video3& surface) {
    SIZE size;
    GetClientSize(&size);
    const std::u16string line = firstLineOf(text_.view());
    const bool isCut = line != text_.view() || form_.font.font().width(line) > size.cx;
    SetToolTip(GetHwnd(), isCut ? static_cast<const char16_t*>(text_) : toolTip().c_str());
    surface.GetDC()->drawText({0, 0, size.cx, size.cy}, line, form_.font.font(), form_.textColor,
                              platform::kDrawSingleLine | platform::kDrawVCenter |
                                  platform::kDrawEllipsis);
}

} // namespace INFOWND1
