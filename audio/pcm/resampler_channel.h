#pragma once

#include <array>
#include <cstdint>
#include <vector>

/// Converts one channel from one sample rate to another, by a curve through six samples around
/// each point. There is no low-pass in it: going down in rate, high tones fold back.
class RESAMPLER_CHANNEL {
public:
    RESAMPLER_CHANNEL() { Init(44100, 44100); }

    /// Forgets all samples. A rate of 0 counts as 1.
    void Init(uint32_t inputRate, uint32_t outputRate);

    /// Room for so many samples to wait, so that pushing them allocates nothing.
    void Reserve(int count) { input_.reserve(std::size_t(count + kWindow)); }
    void PushSamples(const float* samples, int count);
    /// How many samples the input so far gives.
    int AvailableOutput() const;
    /// Up to `max` samples; returns their number.
    int PullSamples(float* out, int max);
    /// The same, but adds to what `out` holds.
    int PullAdd(float* out, int max);

    // Output in blocks of a fixed length.
    void InitFixed(uint32_t inputRate, uint32_t outputRate, int block);
    bool NeedsInput() const;
    /// False when more input is needed.
    bool PushAndCheck(const float* samples, int count);
    /// `count` samples of the next block; false while input is missing.
    bool PullFixed(float* out, int count);
    void Reset();

private:
    static constexpr int kPoints = 6;
    static constexpr int kWindow = 8; ///< two more, with no weight, make two quick steps of four
    using Window = std::array<float, kWindow>;

    void buildKernel();
    template <class Put>
    void produce(int count, Put put);

    int64_t step_ = 1; ///< output steps, in parts of `phases_` to an input sample
    int64_t phases_ = 1;
    int64_t phase_ = 0;
    std::vector<float> input_; ///< the last used samples, a window of them, and then the new ones
    std::vector<float> output_;
    int block_ = 0;
    std::vector<Window> kernel_; ///< for each phase, in the order of the samples
};
