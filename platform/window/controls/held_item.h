#pragma once

#include "platform/window/window.h"

#include <QApplication>
#include <QPoint>

namespace platform {

/// An item that the user holds with the left button, and may be about to drag.
class HeldItem {
public:
    enum class Move {
        Free,       ///< nothing is held: the control's own business
        Held,       ///< goes no further, else the control would select on its way
        BeginsDrag, ///< once, when the pointer has gone far enough
    };

    void press(POINT at) {
        isHeld_ = true;
        isReported_ = false;
        from_ = at;
    }
    void release() { isHeld_ = false; }
    POINT from() const { return from_; }

    Move move(WPARAM wParam, LPARAM lParam) {
        if (!isHeld_ || !(wParam & MK_LBUTTON))
            return Move::Free;
        const QPoint way(GET_X_LPARAM(lParam) - from_.x, GET_Y_LPARAM(lParam) - from_.y);
        if (isReported_ || way.manhattanLength() < QApplication::startDragDistance())
            return Move::Held;
        isReported_ = true;
        return Move::BeginsDrag;
    }

private:
    bool isHeld_ = false, isReported_ = false;
    POINT from_;
};

} // namespace platform
