#pragma once

#include "base/transmachine.h"
#include "ui/skin/wndtype1base2.h"

/// A window that its content is dragged in. A press starts a drag when the mouse then moves further
/// than the threshold; the pointer is hidden meanwhile and stays where it is.
class XS_DRAGSCROLLWND_wndtype1base2 : public XS_VIDEOWND_wndtype1base2 {
public:
    enum Gesture { Left = 0, Both = 1, Right = 2 };
    /// Slots for `AddCallback`.
    static constexpr uint32_t slotBegin(Gesture gesture) { return kSlotOwn + 3u * gesture; }
    static constexpr uint32_t slotMove(Gesture gesture) { return slotBegin(gesture) + 1; }
    static constexpr uint32_t slotEnd(Gesture gesture) { return slotBegin(gesture) + 2; }

    XS_DRAGSCROLLWND_wndtype1base2();

    /// How far the mouse went with the current move.
    void GetDragOffset(int* dx, int* dy) const;
    /// Where the drag began.
    void GetDragAnchor(int* x, int* y) const;

private:
    enum State { Idle, Pending, Dragging, StateCount };
    enum Event { Press, Release, Pull, Lost };

    void onLeftDown() { press(Left); }
    void onRightDown() { press(Right); }
    void onLeftUp() { machine_.PostEvent(Release); }
    void onRightUp() { machine_.PostEvent(Release); }
    void onMouseMove();
    void onCaptureLost() { machine_.PostEvent(Lost); }
    void press(Gesture gesture);

    void hold() { BeginCapture(); }
    void joinButtons() { gesture_ = Both; }
    void drop() { EndCapture(); }
    void begin();
    void move() { CallSlot(slotMove(gesture_)); }
    void end();

    TRANS_MACHINE<XS_DRAGSCROLLWND_wndtype1base2> machine_;
    Gesture gesture_ = Left;
    POINT anchor_, offset_;
};
