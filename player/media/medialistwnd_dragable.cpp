#include "player/media/medialistwnd_dragable.h"

#include "player/media/media_drag.h"

#include <unistd.h>

namespace MEDIALISTWND1 {

XS_MEDIALISTWND_DRAGABLE_OLE::XS_MEDIALISTWND_DRAGABLE_OLE() {
    AddCallback(WM_NOTIFY, &XS_MEDIALISTWND_DRAGABLE_OLE::onBeginDrag);
}

void XS_MEDIALISTWND_DRAGABLE_OLE::onBeginDrag() {
    const int row = rowToDrag();
    RECT place;
    if (row == kNoRow || !list_.GetItemRect(row, &place))
        return;
    POINT pointer;
    list_.ScreenToClient(&pointer, GetCursorPos());
    const platform::Raster picture = list_.CreateRowBitmap(row);
    platform::dragDrop(GetHwnd(), dragDataOf(GetSelectedItem()), DROPEFFECT_COPY | DROPEFFECT_MOVE,
                       &picture, {pointer.x - place.left, place.height() / 2});
}

using Self = XS_MEDIALISTWND_DRAGABLE;

Self::XS_MEDIALISTWND_DRAGABLE() {
    AddCallback(WM_NOTIFY, &Self::onBeginDrag);
    for (const uint32_t message : {WM_MOUSEMOVE, WM_LBUTTONUP, WM_RBUTTONDOWN, WM_CANCELMODE})
        AddCallback(message, &Self::onPointer);
    machine_.SetStateCount(STATE_COUNT);
    machine_.AddRow(IDLE, EV_BEGIN, DRAGGING, &Self::begin);
    machine_.AddRow(DRAGGING, EV_MOVE, DRAGGING, &Self::move);
    machine_.AddRow(DRAGGING, EV_DROP, IDLE, &Self::drop);
    machine_.AddRow(DRAGGING, EV_CANCEL, IDLE, &Self::cancel);
}

void Self::onBeginDrag() {
    if (rowToDrag() != kNoRow)
        machine_.PostEvent(EV_BEGIN);
}

void Self::onPointer() {
    POINT at;
    ClientToScreen(&at, {GET_X_LPARAM(GetLParam()), GET_Y_LPARAM(GetLParam())});
    const uint32_t message = GetMessageId();
    machine_.PostEvent(message == WM_MOUSEMOVE   ? EV_MOVE
                       : message == WM_LBUTTONUP ? EV_DROP
                                                 : EV_CANCEL,
                       at);
}

void Self::begin() {
    BeginCapture();
    SetWindowCursor(GetHwnd(), IDC_HAND);
}

void Self::move() {
    HWND below = WindowFromPoint(machine_.GetData());
    // The record is of no use to another program.
    if (uint32_t process = 0;
        !GetWindowThreadProcessId(below, &process) || process != uint32_t(getpid()))
        below = 0;
    if (below != target_)
        tellTarget(kMessageMediaDragLeave);
    target_ = below;
    SetWindowCursor(GetHwnd(), tellTarget(kMessageMediaDragOver) ? IDC_HAND : IDC_NO);
}

void Self::drop() {
    end(kMessageMediaDrop);
}

void Self::cancel() {
    end(kMessageMediaDragLeave);
}

void Self::end(uint32_t message) {
    EndCapture();
    SetWindowCursor(GetHwnd(), 0);
    tellTarget(message);
    target_ = 0;
}

bool Self::tellTarget(uint32_t message) {
    const MEDIA_DROP_DATA payload{.item = GetSelectedItem()};
    const MEDIA_DRAG_RECORD record{.at = machine_.GetData(), .payload = &payload};
    return target_ && SendMessage(target_, message, 0, reinterpret_cast<LPARAM>(&record)) != 0;
}

} // namespace MEDIALISTWND1
