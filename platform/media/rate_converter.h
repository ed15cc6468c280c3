#pragma once
// Sound at another sample rate, with all tones taken out that the new rate cannot carry.

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace platform {

/// 16 bits, in as many pieces as the caller likes; several channels side by side.
class RateConverter {
public:
    RateConverter(int fromRate, int toRate, int channels = 1);
    ~RateConverter();
    RateConverter(RateConverter&&) noexcept;
    RateConverter& operator=(RateConverter&&) noexcept;

    /// False when the rates make no sense.
    bool isReady() const { return context_ != nullptr; }
    /// What can be given out so far; the rest comes with the next piece.
    std::vector<int16_t> add(std::span<const int16_t> samples);
    /// What is still inside. The converter is of no more use then.
    std::vector<int16_t> finish();

private:
    struct Context;

    std::vector<int16_t> convert(const int16_t* samples, int count);

    int channels_;
    std::unique_ptr<Context> context_;
};

} // namespace platform
