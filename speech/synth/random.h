#pragma once

#include <atomic>
#include <cstdint>

namespace synth {

/// Draws 0 to 32767. All engines of the process share the two generators below; an engine works on
/// a copy and puts it back, so that engines on two threads at worst draw the same numbers.
class Random {
public:
    explicit constexpr Random(uint32_t state = 123456789) : state_(state) {}

    int draw() {
        state_ = state_ * 1664525u + 1013904223u;
        return static_cast<int>(state_ >> 17);
    }
    uint32_t state() const { return state_; }

private:
    uint32_t state_;
};

class SharedRandom {
public:
    Random take() const { return Random(state_.load(std::memory_order_relaxed)); }
    void putBack(const Random& random) { state_.store(random.state(), std::memory_order_relaxed); }

private:
    std::atomic<uint32_t> state_ = Random().state();
};

extern SharedRandom noiseRandom;    // the hiss of the sounds; never restarted
extern SharedRandom emphasisRandom; // which phrases a mood stresses; restarted with each text

} // namespace synth
