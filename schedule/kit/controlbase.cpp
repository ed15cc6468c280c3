#include "schedule/kit/controlbase.h"

#include "platform/window/dialogs.h"

#include <algorithm>

LRESULT CQZControlBase::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_KEYDOWN && wParam == VK_TAB) { // the host's loop knows no dialog keys
        FocusNextControl(GetParent(window()), GetKeyState(VK_SHIFT) < 0);
        return 0;
    }
    if (message < QZSM_GETBKIMAGELIST || message > QZSM_SETALIGN)
        return KitWindow::handle(message, wParam, lParam);

    // A getter and its setter for each, in the order of the messages.
    uint32_t* const values[] = {&backImages_, &images_, &backColor_, &textColor_, &alignment_};
    const uint32_t number = message - QZSM_GETBKIMAGELIST;
    uint32_t& value = *values[number / 2];
    if (number % 2 == 0)
        return value;
    value = uint32_t(wParam);
    redraw(lParam);
    return 0;
}

void CQZControlBase::paintBackground(platform::DeviceContext& context) const {
    context.fillRect(clientRect(), backColor_);
    if (!backImages_)
        return;
    POINT corner;
    ClientToScreen(window(), &corner);
    ScreenToClient(GetParent(window()), &corner);
    ImageList_Draw(backImages_, 0, &context, -corner.x, -corner.y);
}

void CQZControlBase::paintImage(platform::DeviceContext& context) const {
    const POINT at = aligned(ImageList_GetIconSize(images_));
    ImageList_Draw(images_, 0, &context, at.x, at.y);
}

void CQZControlBase::paintText(platform::DeviceContext& context) const {
    const std::u16string text = GetWindowText(window());
    if (text.empty())
        return;
    SIZE size = platform::DeviceContext::measureText(text, font(), 0, platform::kDrawLeft);
    const bool isTooWide = size.cx > clientRect().width();
    size.cx = std::min(size.cx, clientRect().width());
    const POINT at = aligned(size);
    context.drawText({at.x, at.y, at.x + size.cx + 1, at.y + size.cy}, text, font(), textColor_,
                     isTooWide ? platform::kDrawEllipsis : platform::kDrawLeft);
}

POINT CQZControlBase::aligned(SIZE size) const {
    const RECT client = clientRect();
    const POINT middle = centered(size, client);
    const uint32_t across = alignment_ & kAlignHorizontal, down = alignment_ & kAlignVertical;
    return {across == kAlignHCenter ? middle.x
            : across == kAlignRight ? client.right - size.cx
                                    : 0,
            down == kAlignVCenter  ? middle.y
            : down == kAlignBottom ? client.bottom - size.cy
                                   : 0};
}
