#pragma once
// What the stand-in hears and says.

#include <cstdint>
#include <fstream>
#include <string>
#include <vector>

#include "platform/files/byte_writer.h"

namespace standin {

struct SoundFormat {
    int rate = 8000, bits = 8, channels = 1;
    /// From the code by which commands name one of the sixteen sound modes.
    static SoundFormat fromObjectCode(uint32_t code);
    std::string text() const;
    bool operator==(const SoundFormat&) const = default;
};

/// A room with a clock that beeps each second over a soft hum. Times are seconds since the robot
/// was started.
class RoomSound {
public:
    static constexpr double kPacketSeconds = 0.032;

    /// The lamp is lit meanwhile.
    static bool isBeeping(double time);
    /// For a second; `loudness` is 0 to 1.
    void makeNoise(double time, double loudness);
    /// 0 to 1.
    double level(double time) const;
    /// What the microphone hears from then on; 8-bit samples are unsigned.
    std::vector<uint8_t> packet(double time, const SoundFormat& format) const;

private:
    double noise(double time) const;

    double noiseBegan_ = 0, loudness_ = 0;
};

/// A WAVE file that is whole after every block. It begins anew when the format changes.
class SpeakerFile {
public:
    /// With an empty path it keeps nothing.
    explicit SpeakerFile(std::string path) : path_(std::move(path)) {}
    /// Signed 8-bit samples, as the speaker gets them, become the unsigned ones of the file.
    void add(const SoundFormat& format, Bytes sound);

private:
    std::string path_;
    std::ofstream file_;
    SoundFormat format_;
    uint32_t size_ = 0;
};

} // namespace standin
