#include "speech/voicebuilder/recording.h"

#include <algorithm>
#include <cmath>

namespace voicebuilder {

namespace {

constexpr int kLongestPeriod = 215; // marks further apart stand in noise or silence
constexpr int kNoisePeriod = 110;
constexpr int kStep = 22;          // 1 ms
constexpr int kLongestBurst = 45;  // ms
constexpr double kVoicing = 0.1;   // of the hum of the vowel
constexpr double kSilence = 0.001; // of the power of the vowel

/// Mean squares of each millisecond.
std::vector<double> powers(const std::vector<double>& samples) {
    std::vector<double> result;
    for (size_t at = 0; at + kStep <= samples.size(); at += kStep) {
        double sum = 0;
        for (size_t i = at; i < at + kStep; ++i)
            sum += samples[i] * samples[i] / kStep;
        result.push_back(sum);
    }
    return result;
}

/// What lies around the fundamental.
std::vector<double> hum(const std::vector<double>& samples) {
    std::vector<double> out = samples;
    constexpr int kReach = 20; // samples to both sides
    for (int pass = 0; pass < 2; ++pass) {
        const std::vector<double> in = out;
        for (int i = 0; i < static_cast<int>(in.size()); ++i) {
            out[i] = 0;
            for (int k = std::max(0, i - kReach); k <= std::min<int>(i + kReach, in.size() - 1);
                 ++k)
                out[i] += in[k] / (2 * kReach + 1);
        }
    }
    return out;
}

double meanOfLast(const std::vector<double>& values, size_t count) {
    double sum = 0;
    for (size_t i = values.size() - count; i < values.size(); ++i)
        sum += values[i] / static_cast<double>(count);
    return sum;
}

} // namespace

Recording::Recording(const Diphone& diphone)
    : diphone_(diphone),
      boundary_(diphone.marks[diphone.boundary]),
      length_(static_cast<int>(diphone.samples.size())) {
    const auto& marks = diphone.marks;
    for (size_t i = 0; i < marks.size(); ++i) {
        const int period = i ? marks[i] - marks[i - 1] : marks[1] - marks[0];
        times_.push_back(marks[i] - boundary_);
        sounds_.push_back(
            analyse(diphone.samples, marks[i], period > kLongestPeriod ? kNoisePeriod : period));
    }
    // The window of the last marks reaches out of the recording.
    while (times_.size() > 2 && times_.back() + boundary_ > length_ - 150) {
        times_.pop_back();
        sounds_.pop_back();
    }
}

Sound Recording::at(double time) const {
    const auto next = std::upper_bound(times_.begin(), times_.end(), time);
    if (next == times_.begin())
        return sounds_.front();
    if (next == times_.end())
        return sounds_.back();
    const size_t i = next - times_.begin();
    return between(sounds_[i - 1], sounds_[i],
                   (time - times_[i - 1]) / double(times_[i] - times_[i - 1]));
}

Release Recording::release() const {
    constexpr size_t kVowel = 20; // ms at the end that are surely vowel
    const std::vector<double> power = powers(diphone_.samples);
    const std::vector<double> hums = powers(hum(diphone_.samples));
    if (power.size() <= kVowel)
        return {};
    const double vowel = meanOfLast(power, kVowel), vowelHum = meanOfLast(hums, kVowel);
    constexpr size_t kSteady = 5;
    size_t voice = 0, steady = 0;
    for (size_t i = 0; i + kVowel < power.size() && steady < kSteady; ++i) {
        steady = hums[i] > vowelHum * kVoicing ? steady + 1 : 0;
        voice = i + 1 - steady;
    }
    size_t start = voice > kLongestBurst ? voice - kLongestBurst : 0;
    while (start < voice && power[start] < vowel * kSilence)
        ++start;

    Release release;
    release.voiceTime = static_cast<int>(voice) * kStep - boundary_;
    release.burst.assign(diphone_.samples.begin() + start * kStep,
                         diphone_.samples.begin() + voice * kStep);
    auto& burst = release.burst;
    const int length = static_cast<int>(burst.size());
    const int fadeIn = std::min(kStep / 2, length), fadeOut = std::min(3 * kStep, length);
    for (int i = 0; i < fadeIn; ++i)
        burst[i] *= (i + 0.5) / fadeIn;
    for (int i = 0; i < fadeOut; ++i)
        burst[length - 1 - i] *= (i + 0.5) / fadeOut;
    return release;
}

} // namespace voicebuilder
