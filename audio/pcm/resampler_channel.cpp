#include "audio/pcm/resampler_channel.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <numeric>

void RESAMPLER_CHANNEL::Init(uint32_t inputRate, uint32_t outputRate) {
    const int64_t in = std::max(inputRate, 1u), out = std::max(outputRate, 1u);
    const int64_t common = std::lcm(in, out);
    step_ = common / out;
    phases_ = common / in;
    buildKernel();
    Reset();
}

// A cubic curve with unit distance between its knots, 1 at the middle one and 0 at the others. The
// slopes make its second derivative continuous where that is free.
void RESAMPLER_CHANNEL::buildKernel() {
    constexpr double value[] = {0, 0, 0, 1, 0, 0, 0};
    constexpr double slope[] = {0, -0.25, 1, 0, -1, 0.25, 0};
    kernel_.resize(size_t(phases_));
    for (int64_t phase = 0; phase < phases_; ++phase) {
        const double t = double(phase) / double(phases_);
        for (int k = 0; k < kPoints; ++k) {
            const double rise = value[k + 1] - value[k];
            const double b = 3 * rise - 2 * slope[k] - slope[k + 1];
            const double a = -2 * rise + slope[k] + slope[k + 1];
            kernel_[size_t(phase)][size_t(kWindow - 1 - k)] =
                float(((a * t + b) * t + slope[k]) * t + value[k]);
        }
    }
}

void RESAMPLER_CHANNEL::PushSamples(const float* samples, int count) {
    if (count > 0)
        input_.insert(input_.end(), samples, samples + count);
}

int RESAMPLER_CHANNEL::AvailableOutput() const {
    const int64_t available = (int64_t(input_.size() - kWindow) * phases_ - phase_) / step_;
    return int(std::clamp<int64_t>(available, 0, std::numeric_limits<int>::max()));
}

template <class Put>
void RESAMPLER_CHANNEL::produce(int count, Put put) {
    typedef float Four __attribute__((vector_size(16)));
    const float* window = input_.data();
    for (int i = 0; i < count; ++i) {
        for (; phase_ >= phases_; phase_ -= phases_)
            ++window;
        Four samples[2], weights[2];
        static_assert(sizeof samples == sizeof(Window));
        std::memcpy(samples, window, sizeof samples);
        std::memcpy(weights, kernel_[size_t(phase_)].data(), sizeof weights);
        const Four sums = samples[0] * weights[0] + samples[1] * weights[1];
        put(i, (sums[0] + sums[1]) + (sums[2] + sums[3]));
        phase_ += step_;
    }
    input_.erase(input_.begin(), input_.begin() + (window - input_.data()));
}

int RESAMPLER_CHANNEL::PullSamples(float* out, int max) {
    const int count = std::clamp(max, 0, AvailableOutput());
    produce(count, [out](int i, float value) { out[i] = value; });
    return count;
}

int RESAMPLER_CHANNEL::PullAdd(float* out, int max) {
    const int count = std::clamp(max, 0, AvailableOutput());
    produce(count, [out](int i, float value) { out[i] += value; });
    return count;
}

void RESAMPLER_CHANNEL::InitFixed(uint32_t inputRate, uint32_t outputRate, int block) {
    Init(inputRate, outputRate);
    block_ = std::max(block, 0);
}

bool RESAMPLER_CHANNEL::NeedsInput() const {
    return int64_t(input_.size() - kWindow) <= (block_ * step_ + phase_) / phases_;
}

bool RESAMPLER_CHANNEL::PushAndCheck(const float* samples, int count) {
    PushSamples(samples, count);
    return !NeedsInput();
}

bool RESAMPLER_CHANNEL::PullFixed(float* out, int count) {
    if (count == 0)
        return true;
    if (NeedsInput())
        return false;
    output_.resize(size_t(block_));
    produce(block_, [this](int i, float value) { output_[size_t(i)] = value; });
    std::copy_n(output_.begin(), std::clamp(count, 0, block_), out);
    return true;
}

void RESAMPLER_CHANNEL::Reset() {
    input_.assign(kWindow, 0);
    phase_ = 0;
}
