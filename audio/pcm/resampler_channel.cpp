#include "audio/pcm/resampler_channel.h"

#include <algorithm>
#include <functional>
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
            kernel_[size_t(phase)][size_t(kPoints - 1 - k)] =
                float(((a * t + b) * t + slope[k]) * t + value[k]);
        }
    }
}

void RESAMPLER_CHANNEL::PushSamples(const float* samples, int count) {
    if (count > 0)
        input_.insert(input_.end(), samples, samples + count);
}

int RESAMPLER_CHANNEL::AvailableOutput() const {
    const int64_t available = (int64_t(input_.size()) * phases_ - phase_) / step_;
    return int(std::clamp<int64_t>(available, 0, std::numeric_limits<int>::max()));
}

void RESAMPLER_CHANNEL::produce(int count) {
    output_.resize(size_t(count));
    size_t used = 0;
    for (float& out : output_) {
        while (phase_ >= phases_) {
            std::copy(history_.begin() + 1, history_.end(), history_.begin());
            history_.back() = input_[used++];
            phase_ -= phases_;
        }
        const Points& weights = kernel_[size_t(phase_)];
        float sum = 0;
        for (int i = 0; i < kPoints; ++i)
            sum += history_[size_t(i)] * weights[size_t(i)];
        out = sum;
        phase_ += step_;
    }
    input_.erase(input_.begin(), input_.begin() + std::ptrdiff_t(used));
}

int RESAMPLER_CHANNEL::PullSamples(float* out, int max) {
    produce(std::clamp(max, 0, AvailableOutput()));
    std::copy(output_.begin(), output_.end(), out);
    return int(output_.size());
}

int RESAMPLER_CHANNEL::PullAdd(float* out, int max) {
    produce(std::clamp(max, 0, AvailableOutput()));
    std::transform(output_.begin(), output_.end(), out, out, std::plus<>());
    return int(output_.size());
}

void RESAMPLER_CHANNEL::InitFixed(uint32_t inputRate, uint32_t outputRate, int block) {
    Init(inputRate, outputRate);
    block_ = std::max(block, 0);
}

bool RESAMPLER_CHANNEL::NeedsInput() const {
    return int64_t(input_.size()) <= (block_ * step_ + phase_) / phases_;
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
    produce(block_);
    std::copy_n(output_.begin(), std::clamp(count, 0, block_), out);
    return true;
}

void RESAMPLER_CHANNEL::Reset() {
    input_.clear();
    phase_ = 0;
    history_ = {};
}
