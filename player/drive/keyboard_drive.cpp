#include "player/drive/keyboard_drive.h"

#include <utility>

namespace {

using enum KEYBOARD_DRIVE::Direction;

KEYBOARD_DRIVE::Direction directionOf(unsigned keys) {
    switch (keys) {
    case 1 << kUp:
        return kUp;
    case 1 << kDown:
        return kDown;
    case 1 << kLeft:
        return kLeft;
    case 1 << kRight:
        return kRight;
    case 1 << kUp | 1 << kLeft:
        return kUpLeft;
    case 1 << kUp | 1 << kRight:
        return kUpRight;
    default:
        return kNone;
    }
}

int change(KEYBOARD_DRIVE::Direction& current, KEYBOARD_DRIVE::Direction next) {
    return std::exchange(current, next) == next ? kUnchanged : next;
}

} // namespace

void KEYBOARD_DRIVE::SetKey(bool shift, bool ctrl, int key, bool isPressed, int* walk, int* head) {
    *walk = *head = kUnchanged;
    if (!isEnabled_ || key < kUp || key > kRight || bool(keys_ >> key & 1) == isPressed)
        return;
    keys_ ^= 1u << key;
    recompute(shift, ctrl, walk, head);
}

void KEYBOARD_DRIVE::SetEnabled(bool on, int* walk, int* head) {
    *walk = *head = kUnchanged;
    if (on == isEnabled_)
        return;
    isEnabled_ = on;
    keys_ = 0;
    recompute(false, false, walk, head);
}

void KEYBOARD_DRIVE::recompute(bool shift, bool ctrl, int* walk, int* head) {
    const Direction direction = shift ? kNone : directionOf(keys_);
    *walk = change(walk_, ctrl ? kNone : direction);
    *head = change(head_, ctrl && direction <= kRight ? direction : kNone);
}
