#include "player/drive/keyboard_drive.h"

#include <utility>

namespace {

using enum KEYBOARD_DRIVE::Direction;

KEYBOARD_DRIVE::Direction directionOf(unsigned keys) {
    switch (keys) {
    case 1 << UP:
        return UP;
    case 1 << DOWN:
        return DOWN;
    case 1 << LEFT:
        return LEFT;
    case 1 << RIGHT:
        return RIGHT;
    case 1 << UP | 1 << LEFT:
        return UP_LEFT;
    case 1 << UP | 1 << RIGHT:
        return UP_RIGHT;
    default:
        return NONE;
    }
}

int change(KEYBOARD_DRIVE::Direction& current, KEYBOARD_DRIVE::Direction next) {
    return std::exchange(current, next) == next ? UNCHANGED : next;
}

} // namespace

void KEYBOARD_DRIVE::SetKey(bool shift, bool ctrl, int key, bool isPressed, int* walk, int* head) {
    *walk = *head = UNCHANGED;
    if (!isEnabled_ || key < UP || key > RIGHT || bool(keys_ >> key & 1) == isPressed)
        return;
    keys_ ^= 1u << key;
    recompute(shift, ctrl, walk, head);
}

void KEYBOARD_DRIVE::SetEnabled(bool on, int* walk, int* head) {
    *walk = *head = UNCHANGED;
    if (on == isEnabled_)
        return;
    isEnabled_ = on;
    keys_ = 0;
    recompute(false, false, walk, head);
}

void KEYBOARD_DRIVE::recompute(bool shift, bool ctrl, int* walk, int* head) {
    const Direction direction = shift ? NONE : directionOf(keys_);
    *walk = change(walk_, ctrl ? NONE : direction);
    *head = change(head_, ctrl && direction <= RIGHT ? direction : NONE);
}
