#include "audio/window/measurewnd2.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

constexpr int kLabelSpacing = 50, kTickSpacing = 3; ///< pixels; what comes closer is left out
constexpr uintptr_t kScrollTimer = 1;
constexpr uint32_t kScrollMs = 60;

/// Cut towards zero; what is too large ends at the largest.
int64_t whole(double value) {
    constexpr double kMost = 9e18;
    return int64_t(std::clamp(value, -kMost, kMost));
}

} // namespace

using Self = XS_MEASUREWND_measurewnd2;

Self::XS_MEASUREWND_measurewnd2() : machine_(this) {
    machine_.SetStateCount(StateCount);
    machine_.AddRow(Idle, ButtonDown, Pressed, &Self::press);
    machine_.AddRow(Pressed, PointerMove, Pressed, &Self::drag);
    machine_.AddRow(Pressed, ButtonUp, Idle, &Self::release);

    AddCallback(WM_PAINT, &Self::onPaint);
    AddCallback(WM_SIZE, &Self::Repaint);
    AddCallback(WM_LBUTTONDOWN, &Self::onDown);
    AddCallback(WM_MOUSEMOVE, &Self::onMove);
    AddCallback(WM_LBUTTONUP, &Self::onUp);
    AddCallback(WM_CAPTURECHANGED, &Self::onUp); // else it would follow a pointer that is free
    AddCallback(WM_TIMER, &Self::onTimer);
}

void Self::Register(HINSTANCE instance, bool isVertical, int multiplier) {
    isVertical_ = isVertical;
    multiplier_ = multiplier;
    RegisterClass(instance, u"MeasureWnd2", 0, 0, IDC_ARROW, nullptr, 0, true);
}

bool Self::Create(uint32_t exStyle, uint32_t style, int x, int y, int width, int height,
                  const WndParent& parent, int controlId) {
    return XS_WNDCTRL_wndctrl1::Create(exStyle, style | WS_CLIPCHILDREN, x, y, width, height,
                                       parent, controlId);
}

void Self::SetOrigin(double origin, bool redraw) {
    if (origin_ == origin)
        return;
    origin_ = origin;
    if (redraw)
        Repaint();
}

void Self::SetScale(double scale, bool redraw) {
    if (scale_ == scale)
        return;
    scale_ = scale;
    if (redraw)
        Repaint();
}

int64_t Self::ValueToPixel(int64_t value) const {
    return whole((double(value) - origin_) * pixelsPerValue());
}

int64_t Self::PixelToValue(int pixel) const {
    return whole(double(whole(pixel / pixelsPerValue())) + origin_);
}

void Self::ScrollBy(int pixels) {
    const double origin = std::max(0.0, origin_ + pixels / pixelsPerValue());
    if (machine_.GetState() == Idle) {
        SetOrigin(origin, true);
        return;
    }
    origin_ = origin;
    POINT pointer;
    ScreenToClient(&pointer, GetCursorPos());
    picked_ = std::max<int64_t>(0, PixelToValue(isVertical_ ? pointer.y : pointer.x));
    Repaint();
    CallSlot(kDrag);
}

void Self::SetPickedValue(int64_t value) {
    picked_ = value;
    Repaint();
}

bool Self::IsPickedInside(int startMargin, int endMargin) const {
    const int64_t pixel = ValueToPixel(picked_);
    return pixel >= startMargin && pixel <= length() - endMargin;
}

WSTRING Self::FormatLabel(double value) const {
    char text[64];
    if (value == std::trunc(value))
        std::snprintf(text, sizeof text, "%lld", static_cast<long long>(whole(value)));
    else
        std::snprintf(text, sizeof text, "%.2lf", value);
    return WSTRING::ConstructFromAnsi(text);
}

int Self::position() const {
    return isVertical_ ? GET_Y_LPARAM(GetLParam()) : GET_X_LPARAM(GetLParam());
}

int Self::length() const {
    SIZE size;
    GetClientSize(&size);
    return isVertical_ ? size.cy : size.cx;
}

void Self::press() {
    BeginCapture();
    picked_ = PixelToValue(position());
    CallSlot(kPress);
}

void Self::drag() {
    const int at = position();
    picked_ = PixelToValue(at);
    scrollTowards(at < 0 ? 0 : at > length() ? 1 : -1);
    CallSlot(kDrag);
}

void Self::release() {
    if (GetMessageId() == WM_LBUTTONUP)
        picked_ = PixelToValue(position());
    EndCapture();
    scrollTowards(-1);
    CallSlot(kRelease);
}

void Self::scrollTowards(int direction) {
    if (direction_ == direction)
        return;
    direction_ = direction;
    if (direction < 0)
        KillTimer(GetHwnd(), kScrollTimer);
    else
        SetTimer(GetHwnd(), kScrollTimer, kScrollMs);
}

void Self::onPaint() {
    PAINTSTRUCT paint;
    draw(BeginPaint(GetHwnd(), &paint));
    EndPaint(GetHwnd(), &paint);
}

void Self::Repaint() {
    if (!IsCreated())
        return;
    const HDC context = GetDC(GetHwnd());
    draw(context);
    ReleaseDC(GetHwnd(), context);
}

void Self::draw(HDC context) {
    RECT area;
    GetClientRect(&area);
    if (!context || area.width() < 1 || area.height() < 1)
        return;
    context->fillRect(area, GetSysColor(COLOR_BTNFACE));
    const platform::Pen light{GetSysColor(COLOR_BTNHIGHLIGHT)}, dark{GetSysColor(COLOR_BTNSHADOW)};
    context->drawLine(0, 0, area.right - 1, 0, light);
    context->drawLine(0, 0, 0, area.bottom - 1, light);
    context->drawLine(0, area.bottom - 1, area.right, area.bottom - 1, dark);
    context->drawLine(area.right - 1, 0, area.right - 1, area.bottom, dark);

    const auto spacing = [&](int64_t unit) { return std::abs(double(unit) * pixelsPerValue()); };
    const auto major = std::ranges::find_if(
        units_, [&](int64_t unit) { return std::trunc(spacing(unit)) > kLabelSpacing; });
    if (major == units_.end())
        return;
    const auto [first, last] = std::minmax({PixelToValue(0), PixelToValue(length())});
    const int thickness = isVertical_ ? area.width() : area.height();
    drawTicks(context, first, last, *major, thickness - tickLength_, true);
    if (major != units_.begin() && std::trunc(spacing(major[-1])) > kTickSpacing)
        drawTicks(context, first, last, major[-1], tickLength_, false);
}

/// A dark line with a light one beside it, from the far edge.
void Self::drawTicks(HDC context, int64_t first, int64_t last, int64_t unit, int extent,
                     bool withLabels) {
    constexpr platform::Pen kDark{RGB(0, 0, 0)}, kLight{RGB(255, 255, 255)};
    SIZE size;
    GetClientSize(&size);
    for (int64_t value = first - first % unit; value <= last + unit - last % unit; value += unit) {
        const int at = int(ValueToPixel(value));
        const WSTRING label =
            withLabels ? FormatLabel(ConvertLabelValue(double(value))) : WSTRING();
        if (isVertical_) {
            const int end = size.cx - 1;
            context->drawLine(end, at, end - extent, at, kDark);
            context->drawLine(end, at + 1, end - extent, at + 1, kLight);
            context->drawText(size.cx - 4 - font_.font().width(label.view()),
                              at - 2 - font_.GetHeight(), label.view(), font_.font(), 0);
        } else {
            const int end = size.cy - 1;
            context->drawLine(at, end, at, end - extent, kDark);
            context->drawLine(at + 1, end, at + 1, end - extent, kLight);
            context->drawText(at + 4, 2, label.view(), font_.font(), 0);
        }
    }
}
