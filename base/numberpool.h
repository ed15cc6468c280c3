#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

/// Hands out the lowest number that nobody holds, for things that run side by side.
class NumberPool {
public:
    int take() {
        const auto free = std::find(taken_.begin(), taken_.end(), false);
        const auto number = free - taken_.begin();
        if (free == taken_.end())
            taken_.push_back(true);
        else
            *free = true;
        return int(number);
    }
    void giveBack(int number) {
        if (number >= 0 && size_t(number) < taken_.size())
            taken_[size_t(number)] = false;
    }

private:
    std::vector<bool> taken_;
};
