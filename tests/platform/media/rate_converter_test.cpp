#include "platform/media/rate_converter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace {

std::vector<int16_t> tone(double frequency, int rate, int count) {
    std::vector<int16_t> samples(count);
    for (int i = 0; i < count; ++i)
        samples[i] =
            static_cast<int16_t>(10000 * std::sin(2 * std::numbers::pi * frequency * i / rate));
    return samples;
}

double meanOf(const std::vector<int16_t>& samples) {
    double squares = 0;
    for (size_t i = samples.size() / 4; i < samples.size() * 3 / 4; ++i)
        squares += double(samples[i]) * samples[i];
    return std::sqrt(squares / (static_cast<double>(samples.size()) / 2));
}

std::vector<int16_t> convert(const std::vector<int16_t>& samples, int from, int to) {
    platform::RateConverter converter(from, to);
    std::vector<int16_t> all;
    for (size_t at = 0; at < samples.size(); at += 700) {
        const auto piece = converter.add(
            std::span(samples).subspan(at, std::min<size_t>(700, samples.size() - at)));
        all.insert(all.end(), piece.begin(), piece.end());
    }
    const auto rest = converter.finish();
    all.insert(all.end(), rest.begin(), rest.end());
    return all;
}

} // namespace

TEST(RateConverter, KeepsWhatTheNewRateCanCarryAndNothingElse) {
    const auto low = convert(tone(1000, 22050, 22050), 22050, 8000);
    EXPECT_NEAR(static_cast<double>(low.size()), 8000, 2);
    EXPECT_NEAR(meanOf(low), 7071, 100);
    EXPECT_LT(meanOf(convert(tone(6000, 22050, 22050), 22050, 8000)), 20)
        << "no whistle at 2000 Hz";
    EXPECT_FALSE(platform::RateConverter(0, 8000).isReady());
}
