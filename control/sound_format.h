#pragma once
// Sound formats of the robot's speaker and microphones, by the number that the host gives.

struct RobotSoundFormat {
    int channels;
    int bits;
    int rate;
    int robotCode;

    int frameSize() const { return channels * bits / 8; }
};

/// Null for a format that does not exist.
inline const RobotSoundFormat* soundFormat(int number) {
    static constexpr RobotSoundFormat kFormats[] = {
        {2, 16, 16000, 0}, {2, 16, 8000, 4}, {2, 8, 16000, 8},  {2, 8, 8000, 12},
        {1, 8, 8000, 15},  {1, 16, 8000, 7}, {1, 8, 16000, 11}, {1, 16, 16000, 3},
    };
    return number >= 0 && number < 8 ? &kFormats[number] : nullptr;
}
