#pragma once

#include <cstdint>

namespace synth {

/// What the synthesizer's operations return; everything but Ok is negative.
enum Result : int16_t {
    Ok = 0,
    NullArgument = -1,
    BadProsodyText = -2,
    NoMemory = -1001,
    PhraseTooLong = -1002,
    TagNotClosed = -1003,
    SyntaxError = -1004,
    BadVoiceData = -1005,
    PeriodTooShort = -1007,
    FileNotReadable = -1008,
    Stopped = -1009,
    RoomTooSmall = -1902,
    NothingPrepared = -1903,
};

constexpr int kSampleRate = 22050;

inline int16_t clampSample(int64_t value) {
    return static_cast<int16_t>(value < -32768 ? -32768 : value > 32767 ? 32767 : value);
}

} // namespace synth
