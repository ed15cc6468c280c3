#include "ui/skin/dragscrollwnd.h"

#include <cstdlib>

using Self = XS_DRAGSCROLLWND_wndtype1base2;

constexpr int kThreshold = 5; // pixels

Self::XS_DRAGSCROLLWND_wndtype1base2() : machine_(this) {
    // event    next state  handler
    constexpr TRANS_ROW<Self> kIdle[] = {
        {Press, Pending, &Self::hold},
    };
    constexpr TRANS_ROW<Self> kPending[] = {
        {Press, Pending, &Self::joinButtons},
        {Release, Idle, &Self::drop},
        {Lost, Idle},
        {Pull, Dragging, &Self::begin},
    };
    constexpr TRANS_ROW<Self> kDragging[] = {
        {Pull, Dragging, &Self::move},
        {Release, Idle, &Self::end},
        {Lost, Idle, &Self::end},
    };
    machine_.SetStateCount(StateCount);
    machine_.AddRows(Idle, kIdle);
    machine_.AddRows(Pending, kPending);
    machine_.AddRows(Dragging, kDragging);

    AddCallback(WM_LBUTTONDOWN, &Self::onLeftDown);
    AddCallback(WM_RBUTTONDOWN, &Self::onRightDown);
    AddCallback(WM_LBUTTONUP, &Self::onLeftUp);
    AddCallback(WM_RBUTTONUP, &Self::onRightUp);
    AddCallback(WM_MOUSEMOVE, &Self::onMouseMove);
    AddCallback(WM_CAPTURECHANGED, &Self::onCaptureLost);
}

void Self::GetDragOffset(int* dx, int* dy) const {
    *dx = offset_.x;
    *dy = offset_.y;
}

void Self::GetDragAnchor(int* x, int* y) const {
    *x = anchor_.x;
    *y = anchor_.y;
}

void Self::press(Gesture gesture) {
    if (machine_.GetState() == Idle) {
        gesture_ = gesture;
        anchor_ = {GET_X_LPARAM(GetLParam()), GET_Y_LPARAM(GetLParam())};
    }
    machine_.PostEvent(Press);
}

void Self::onMouseMove() {
    if (machine_.GetState() == Dragging) {
        offset_ = TakeRelativeMouse();
        if (offset_ != POINT())
            machine_.PostEvent(Pull);
        return;
    }
    const int dx = GET_X_LPARAM(GetLParam()) - anchor_.x,
              dy = GET_Y_LPARAM(GetLParam()) - anchor_.y;
    if (machine_.GetState() == Pending &&
        (std::abs(dx) > kThreshold || std::abs(dy) > kThreshold)) {
        offset_ = {dx, dy};
        machine_.PostEvent(Pull);
    }
}

void Self::begin() {
    BeginRelativeMouse(GetHwnd());
    CallSlot(slotBegin(gesture_));
    move();
}

void Self::end() {
    EndRelativeMouse();
    EndCapture();
    CallSlot(slotEnd(gesture_));
}
