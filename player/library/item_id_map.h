#pragma once

#include <algorithm>
#include <vector>

/// In the place of an item's id.
constexpr int kNoItem = -1;

/// From the ids that items had when they were saved to those that they got when they were loaded.
class ItemIdMap {
public:
    struct Pair {
        int saved, loaded;
    };

    ItemIdMap() = default;
    explicit ItemIdMap(std::vector<Pair> pairs) : pairs_(std::move(pairs)) {
        std::ranges::sort(pairs_, {}, &Pair::saved);
    }

    /// Changes a saved id into the loaded one; a negative one names no item and becomes kNoItem.
    /// False for an item that was not loaded.
    bool translate(int& id) const {
        if (id < 0) {
            id = kNoItem;
            return true;
        }
        const auto found = std::ranges::lower_bound(pairs_, id, {}, &Pair::saved);
        if (found == pairs_.end() || found->saved != id)
            return false;
        id = found->loaded;
        return true;
    }

private:
    std::vector<Pair> pairs_;
};
