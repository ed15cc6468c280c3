#pragma once

#include <chrono>
#include <thread>

#include "player/sound/streamctrl.h"

/// Stands for the sound device, at any pace: a cycle waits until the decoder has its block.
class Mixer {
public:
    static constexpr int kFrames = STREAMCTRL1::STREAMCTRL::kCycleFrames;

    /// `output` holds the cycle afterwards.
    void cycle(STREAMCTRL1::STREAMCTRL& stream) {
        int64_t position = 0;
        for (int tries = 0; tries < 2500 && !stream.GetSoundState(); ++tries) {
            stream.GetSoundPosition(&position);
            if (position > 0 && position != lastPosition_)
                break;
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        lastPosition_ = position;
        const float* const in[] = {microphone.data(), microphone.data()};
        float* const out[] = {output.data(), right_.data()};
        stream.Cycle(in, out, kFrames);
    }

    FLOAT_BUFFER microphone = FLOAT_BUFFER(kFrames), output = FLOAT_BUFFER(kFrames);

private:
    FLOAT_BUFFER right_ = FLOAT_BUFFER(kFrames);
    int64_t lastPosition_ = 0;
};

/// A feed callback that appends the left channel to the vector that is its context.
inline void keepFeed(const float* const* channels, int frames, void* context) {
    auto& kept = *static_cast<std::vector<float>*>(context);
    kept.insert(kept.end(), channels[0], channels[0] + frames);
}
