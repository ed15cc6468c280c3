#pragma once

/// The arrow keys as a direction to walk in or, with Ctrl, to look in. With Shift they do neither.
class KEYBOARD_DRIVE {
public:
    /// The first four are also the keys.
    enum Direction : int { kUp, kDown, kLeft, kRight, kUpLeft, kUpRight, kNone, kUnchanged };

    // Both report a Direction in each out.
    void SetKey(bool shift, bool ctrl, int key, bool isPressed, int* walk, int* head);
    /// Any change lets go of all keys.
    void SetEnabled(bool on, int* walk, int* head);

private:
    void recompute(bool shift, bool ctrl, int* walk, int* head);

    bool isEnabled_ = true;
    unsigned keys_ = 0; ///< a bit for each
    Direction walk_ = kNone, head_ = kNone;
};
