#pragma once

#include <algorithm>
#include <deque>
#include <optional>

/// Records that are known by a small number. A new one takes the lowest number that is free. A
/// record stays where it is in memory until it is removed.
template <class T>
class SlotTable {
public:
    int add(T record) {
        size_t slot = count_ == slots_.size() ? slots_.size() : noneFreeBelow_;
        while (slot < slots_.size() && slots_[slot])
            ++slot;
        noneFreeBelow_ = slot + 1;
        put(int(slot), std::move(record));
        return int(slot);
    }

    /// Into a slot that is free.
    void put(int slot, T record) {
        if (size_t(slot) >= slots_.size())
            slots_.resize(size_t(slot) + 1);
        slots_[slot] = std::move(record);
        ++count_;
    }

    void remove(int slot) {
        if (!find(slot))
            return;
        slots_[slot].reset();
        --count_;
        noneFreeBelow_ = std::min(noneFreeBelow_, size_t(slot));
        while (!slots_.empty() && !slots_.back())
            slots_.pop_back();
    }

    /// Null for a number that is not in use.
    T* find(int slot) { return has(slot) ? &*slots_[slot] : nullptr; }
    const T* find(int slot) const { return has(slot) ? &*slots_[slot] : nullptr; }

    /// The highest number in use, -1 when there is none.
    int highest() const { return int(slots_.size()) - 1; }

    template <class Visit>
    void forEach(Visit visit) {
        for (std::optional<T>& slot : slots_) {
            if (slot)
                visit(*slot);
        }
    }

private:
    bool has(int slot) const { return slot >= 0 && size_t(slot) < slots_.size() && slots_[slot]; }

    std::deque<std::optional<T>> slots_; ///< the last one is in use
    size_t count_ = 0;
    size_t noneFreeBelow_ = 0; ///< so that filling many holes is one pass
};
