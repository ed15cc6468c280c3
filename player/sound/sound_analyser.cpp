#include "player/sound/sound_analyser.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr double kAttackSeconds = 0.001, kReleaseSeconds = 0.6575;
constexpr int kWindowSeconds = 4;
constexpr float kCrossingsOfFullBeat = 45;

float coefficient(double seconds, int rate) {
    return float(std::exp(-1 / (seconds * rate)));
}

} // namespace

SOUND_ANALYSER::SOUND_ANALYSER(int sampleRate)
    : attack_(coefficient(kAttackSeconds, sampleRate)),
      release_(coefficient(kReleaseSeconds, sampleRate)),
      window_(sampleRate * kWindowSeconds) {}

void SOUND_ANALYSER::Process(const float* left, const float* right, int count) {
    for (int done = 0; done < count;) {
        const int part = std::min(count - done, window_ - samplesInWindow_);
        follow(left + done, right + done, part);
        done += part;
        samplesInWindow_ += part;
        if (samplesInWindow_ == window_)
            endWindow();
    }
}

void SOUND_ANALYSER::follow(const float* left, const float* right, int count) {
    // The levels between two bounds that nothing passes: the envelope always lies above
    // kBounds[below] and at most at the next one, so only its neighbours have to be looked at.
    static constexpr auto kBounds = [] {
        std::array<float, kSteps + 3> bounds{-1};
        for (size_t level = 0; level <= kSteps; ++level)
            bounds[level + 1] = float(level) / kSteps;
        bounds.back() = std::numeric_limits<float>::infinity();
        return bounds;
    }();

    const float attack = attack_, release = release_;
    float envelope = envelope_;
    size_t below = levelsBelow_;
    for (int i = 0; i < count; ++i) {
        const float sample = std::abs((left[i] + right[i]) * 0.5f);
        if (sample > envelope)
            envelope = (1 - attack) * sample + attack * envelope;
        else
            envelope = (1 - release) * sample + release * envelope;
        while (envelope > kBounds[below + 1])
            ++crossings_[below++];
        while (envelope <= kBounds[below])
            --below;
    }
    envelope_ = envelope;
    levelsBelow_ = below;
}

void SOUND_ANALYSER::endWindow() {
    const auto busiest = std::ranges::max_element(crossings_);
    values_ = {std::min(float(*busiest) / kCrossingsOfFullBeat, 1.0f),
               float(busiest - crossings_.begin()) / kSteps};
    crossings_ = {};
    samplesInWindow_ = 0;
}
