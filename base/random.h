#pragma once

#include <cstdint>
#include <random>

/// Draws for one object, which keeps its own; a test gives it a seed.
class RandomDraw {
public:
    explicit RandomDraw(uint32_t seed = std::random_device{}()) : engine_(seed) {}
    void setSeed(uint32_t seed) { engine_.seed(seed); }

    /// 0 to count - 1; 0 for an empty range.
    int below(int count) {
        return count <= 1 ? 0 : std::uniform_int_distribution<int>(0, count - 1)(engine_);
    }

private:
    std::mt19937 engine_;
};
