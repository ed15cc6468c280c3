#include "ui/skin/dividewnd2.h"

#include <algorithm>

XS_DIVIDEWND_dividewnd2::XS_DIVIDEWND_dividewnd2() {
    AddCallback(WM_CREATE, &XS_DIVIDEWND_dividewnd2::onCreate);
    AddCallback(WM_SIZE, &XS_DIVIDEWND_dividewnd2::place);
}

void XS_DIVIDEWND_dividewnd2::Register(HINSTANCE instance, bool sideBySide, int position,
                                       COLORREF barColor, int barWidth) {
    isSideBySide_ = sideBySide;
    position_ = wanted_ = position;
    barColor_ = barColor;
    barWidth_ = barWidth;
    // Only the bar of the window is ever seen.
    RegisterClass(instance, u"DivideWnd2", 0, 0, sideBySide ? IDC_SIZEWE : IDC_SIZENS);
}

void XS_DIVIDEWND_dividewnd2::SetLimits(int first, int second) {
    firstLimit_ = first;
    secondLimit_ = second;
    place();
}

int XS_DIVIDEWND_dividewnd2::length() const {
    SIZE size;
    GetClientSize(&size);
    return isSideBySide_ ? size.cx : size.cy;
}

void XS_DIVIDEWND_dividewnd2::SetPosition(int position) {
    position_ = wanted_ = position;
    place();
}

void XS_DIVIDEWND_dividewnd2::place() {
    if (!IsCreated())
        return;
    position_ = std::max(std::min(wanted_, length() - barWidth_ - secondLimit_), firstLimit_);
    refresh();
    report();
}

void XS_DIVIDEWND_dividewnd2::GetPaneRects(RECT* first, RECT* second) const {
    SIZE size;
    GetClientSize(&size);
    const int end = std::min(position_ + barWidth_, length());
    *first = isSideBySide_ ? RECT{0, 0, position_, size.cy} : RECT{0, 0, size.cx, position_};
    *second = isSideBySide_ ? RECT{end, 0, size.cx, size.cy} : RECT{0, end, size.cx, size.cy};
}

void XS_DIVIDEWND_dividewnd2::onCreate() {
    SetWindowCursor(GetHwnd(), isSideBySide_ ? IDC_SIZEWE : IDC_SIZENS);
    reported_[0] = reported_[1] = {};
    place();
}

void XS_DIVIDEWND_dividewnd2::report() {
    RECT panes[2];
    GetPaneRects(&panes[0], &panes[1]);
    for (int i = 0; i < 2; ++i) {
        if (panes[i] == reported_[i])
            continue;
        reported_[i] = panes[i];
        NotifyParent(i == 0 ? kDividerFirstPane : kDividerSecondPane);
    }
}

void XS_DIVIDEWND_dividewnd2::paint(XS_VIDEO_video3& surface) {
    SIZE size;
    GetClientSize(&size);
    const int end = position_ + barWidth_;
    surface.FillRect(isSideBySide_ ? RECT{position_, 0, end, size.cy}
                                   : RECT{0, position_, size.cx, end},
                     BRUSHOBJ(barColor_));
}

void XS_DIVIDEWND_dividewnd2::pressed(POINT point) {
    grip_ = (isSideBySide_ ? point.x : point.y) - position_;
}

void XS_DIVIDEWND_dividewnd2::dragged(POINT point) {
    SetPosition((isSideBySide_ ? point.x : point.y) - grip_);
    wanted_ = position_; // the bar stays where the user saw it
}
