#pragma once
// What the robot recognised in a picture: a head and a list of entries, as it sent them.

#include <cstdint>
#include <optional>
#include <span>

constexpr int kRecognitionList = 412;

struct Recognition {
    int32_t stamp = 0;
    int value = 0;
    int count = 0; ///< of the entries that lie within the list
    int size = 0;  ///< of these, in bytes
    std::span<const uint8_t> list;
};

/// Any bytes; nothing when they hold no recognition data.
std::optional<Recognition> readRecognition(std::span<const uint8_t> block);
