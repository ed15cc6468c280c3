#pragma once
// Saves the next camera picture as a bitmap file.

#include <cstdint>
#include <span>
#include <string>

class CameraSaver {
public:
    void arm(const std::string& path);
    void disarm() { armed_ = false; }
    bool isArmed() const { return armed_; }
    /// A picture that cannot be decoded leaves it armed for the next one.
    void onPicture(std::span<const uint8_t> jpeg);

private:
    std::string path_;
    bool armed_ = false;
};

/// 24 bits a pixel, bottom row first. Empty when it is no picture.
std::string bitmapOf(std::span<const uint8_t> jpeg);
