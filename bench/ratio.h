#pragma once
// Benchmarks compare two ways of doing the same work in the same run, because a bare time says
// more about the machine than about the code.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <functional>
#include <vector>

namespace bench {

inline bool brief = false;

/// True when the run only has to show that the benchmark works. It then prints no figure: one cold
/// round says nothing.
inline bool isBrief(int argc, char** argv) {
    return brief = std::any_of(argv, argv + argc,
                               [](const char* a) { return !std::strcmp(a, "--brief"); });
}

/// For a result that is no comparison; as printf.
template <class... Values>
void report(const char* format, Values... values) {
    if (!brief)
        std::printf(format, values...);
}

template <class Work>
double seconds(Work&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Runs both in turns and prints the median time of `ours` as a multiple of `theirs`. Where that is
/// another program, `start` runs it with nothing to do: starting is no work, and is taken away.
template <class Ours, class Theirs>
double compare(const char* what, int rounds, Ours&& ours, Theirs&& theirs,
               const std::function<void()>& start = nullptr) {
    std::vector<double> a, b;
    for (int i = 0; i < rounds; ++i) {
        a.push_back(seconds(ours));
        b.push_back(seconds(theirs));
        if (start)
            b.back() -= seconds(start);
    }
    const auto median = [](std::vector<double>& v) {
        std::nth_element(v.begin(), v.begin() + v.size() / 2, v.end());
        return v[v.size() / 2];
    };
    const double own = median(a), other = median(b), ratio = own / other;
    report("%-56s %8.3f times (%.3f ms against %.3f ms)\n", what, ratio, own * 1e3, other * 1e3);
    return ratio;
}

} // namespace bench
