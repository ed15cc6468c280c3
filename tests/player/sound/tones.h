#pragma once
// Sounds that can be told apart by their pitch, wherever in a stream they turn up.

#include <cmath>
#include <span>

#include "base/wstring.h"
#include "tests/audio/playback/sound_files.h"
#include "tests/support/programs.h"

inline WSTRING wide(const std::string& text) {
    return WSTRING::ConstructFromAnsi(text.c_str());
}

/// In the format that the name says.
inline WSTRING makeTone(const SoundFolder& folder, const std::string& name, int hertz,
                        double seconds) {
    runProgram({"ffmpeg", "-nostdin", "-loglevel", "error", "-y", "-f", "lavfi", "-i",
                "aevalsrc=0.4*sin(2*PI*" + std::to_string(hertz) +
                    "*t):c=stereo:s=44100:d=" + std::to_string(seconds),
                folder.path(name)});
    return wide(folder.path(name));
}

struct Tone {
    int hertz; ///< to the nearest hundred
    int milliseconds;
};

/// The steady tones of 160 ms or more. Silence within one does not end it, and does not count.
inline std::vector<Tone> tonesIn(std::span<const float> sound, int rate) {
    constexpr int kWindowMs = 20;
    const size_t window = size_t(rate * kWindowMs / 1000);
    std::vector<Tone> runs, tones;
    for (size_t at = 0; at + window <= sound.size(); at += window) {
        // Of a pure tone, each sample is a fixed multiple of the mean of its neighbours.
        double power = 0, product = 0, neighbours = 0;
        for (size_t i = at + 1; i + 1 < at + window; ++i) {
            const double sum = sound[i - 1] + sound[i + 1];
            power += sound[i] * sound[i];
            product += sound[i] * sum;
            neighbours += sum * sum;
        }
        if (power < 1e-3 * double(window))
            continue;
        const double turn = std::acos(std::min(product / power / 2, 1.0));
        const bool isPure = neighbours - product * product / power < 2e-3 * power;
        const int hertz = isPure ? int(std::lround(turn * rate / (2 * M_PI) / 100)) * 100 : 0;
        if (runs.empty() || runs.back().hertz != hertz)
            runs.push_back({hertz, 0});
        runs.back().milliseconds += kWindowMs;
    }
    for (const Tone& run : runs) {
        if (run.hertz == 0 || run.milliseconds < 160)
            continue;
        if (tones.empty() || tones.back().hertz != run.hertz)
            tones.push_back({run.hertz, 0});
        tones.back().milliseconds += run.milliseconds;
    }
    return tones;
}

/// Speech has no tones this high.
inline std::vector<int> pitchesIn(std::span<const float> sound, int rate) {
    std::vector<int> pitches;
    for (const Tone& tone : tonesIn(sound, rate))
        if (tone.hertz >= 1000)
            pitches.push_back(tone.hertz);
    return pitches;
}

inline int audibleMs(std::span<const float> sound, int rate) {
    return int(std::ranges::count_if(sound, [](float x) { return std::abs(x) > 0.01f; }) * 1000 /
               rate);
}
