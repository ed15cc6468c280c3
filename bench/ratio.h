#pragma once
// Benchmarks compare two ways of doing the same work in the same run, because a bare time says
// more about the machine than about the code.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <vector>

namespace bench {

/// True when the run only has to show that the benchmark works.
inline bool isBrief(int argc, char** argv) {
    return std::any_of(argv, argv + argc, [](const char* a) { return !std::strcmp(a, "--brief"); });
}

template <class Work>
double seconds(Work&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Runs both in turns and prints the median time of `ours` as a multiple of `theirs`.
template <class Ours, class Theirs>
double compare(const char* what, int rounds, Ours&& ours, Theirs&& theirs) {
    std::vector<double> a, b;
    for (int i = 0; i < rounds; ++i) {
        a.push_back(seconds(ours));
        b.push_back(seconds(theirs));
    }
    const auto median = [](std::vector<double>& v) {
        std::nth_element(v.begin(), v.begin() + v.size() / 2, v.end());
        return v[v.size() / 2];
    };
    const double own = median(a), other = median(b), ratio = own / other;
    std::printf("%-56s %8.3f times (%.3f ms against %.3f ms)\n", what, ratio, own * 1e3,
                other * 1e3);
    return ratio;
}

} // namespace bench
