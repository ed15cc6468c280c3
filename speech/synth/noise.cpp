#include "speech/synth/noise.h"

#include "speech/synth/random.h"
#include "speech/synth/result.h"

#include <algorithm>

namespace synth {

SharedRandom noiseRandom;
SharedRandom emphasisRandom;

namespace {

// Keeps a filter that a file made unstable from overflowing.
constexpr int64_t kLargestOutput = 1 << 24;

} // namespace

void FilteredNoise::add(int16_t* samples, long count) {
    Random random = noiseRandom.take();
    while (count > 0) {
        const int block = static_cast<int>(std::min<long>(count, kBlock));
        for (int n = 0; n < block; ++n) {
            // output_[n] is the oldest of the 18 outputs before this one.
            int64_t sum = int64_t{gain_} * (random.draw() - 16383);
            for (int k = 1; k <= kFilterOrder; ++k)
                sum -= int64_t{filter_->coefficients[k - 1]} * output_[n + kFilterOrder - k];
            const int64_t y = std::clamp(sum / 8192, -kLargestOutput, kLargestOutput);
            output_[n + kFilterOrder] = static_cast<int32_t>(y);
            samples[n] = clampSample(samples[n] + filter_->outputGain * y / 1260);
        }
        std::copy_n(output_.begin() + block, kFilterOrder, output_.begin());
        samples += block;
        count -= block;
    }
    noiseRandom.putBack(random);
}

} // namespace synth
