#pragma once
// Shows every camera picture in a window that a program has attached, and counts them.

#include <cstdint>
#include <span>
#include <vector>

#include "platform/core/types.h"

class CameraScreen {
public:
    void attach(HWND frame, HWND paint);
    bool isAttached() const { return paint_ != 0; }
    void onPicture(std::span<const uint8_t> jpeg);
    /// Once a second.
    void tick();
    int picturesPerSecond() const { return rate_; }

private:
    HWND frame_ = 0, paint_ = 0;
    int counted_ = 0, rate_ = 0;
    std::vector<uint8_t> pixels_;
};
