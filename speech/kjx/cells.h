#pragma once
// The records of one analysis live in a pool of 24-byte cells that refer to each other by 16-bit
// index: one allocation for each context, none for each word.

#include <cstddef>
#include <cstdint>
#include <memory>
#include <new>

namespace kjx {

inline constexpr uint16_t kNone = 0xFFFF; // "no cell"
inline constexpr size_t kCellSize = 24;

} // namespace kjx

class KJX_CELL_BLOCK {
public:
    /// Empties the pool and gives it room for `count` cells. No cell stays valid.
    void reset(size_t count) {
        if (count > kjx::kNone)
            count = kjx::kNone;
        if (count != count_) {
            cells_.reset(new Cell[count]); // left unset: take() fills each cell
            count_ = count;
        }
        next_ = 0;
        free_ = kjx::kNone;
        used_ = peak_ = 0;
        ready_ = true;
    }

    /// Without cells, but with its memory for the next analysis.
    void clear() {
        next_ = 0;
        ready_ = false;
    }

    /// A fresh record and its index; null when the pool is full.
    template <class T>
    T* take(uint16_t& index) {
        static_assert(sizeof(T) <= kjx::kCellSize && alignof(T) <= 8);
        if (free_ != kjx::kNone) {
            index = free_;
            free_ = cells_[index].nextFree;
        } else if (next_ < count_) {
            index = uint16_t(next_++);
        } else {
            return nullptr;
        }
        if (++used_ > peak_)
            peak_ = used_;
        return new (&cells_[index]) T{};
    }

    void give(uint16_t index) {
        cells_[index].nextFree = free_;
        free_ = index;
        --used_;
    }

    template <class T>
    T& at(uint16_t index) {
        return *std::launder(reinterpret_cast<T*>(&cells_[index]));
    }

    const void* data() const { return cells_.get(); }
    bool ready() const { return ready_; }
    int used() const { return used_; }
    int peak() const { return peak_; }
    bool holds(int index) const { return index >= 0 && size_t(index) < next_; }

private:
    union Cell {
        uint16_t nextFree;
        alignas(8) std::byte bytes[kjx::kCellSize];
    };

    std::unique_ptr<Cell[]> cells_;
    size_t count_ = 0;
    size_t next_ = 0; // cells from here on were never taken
    uint16_t free_ = kjx::kNone;
    int used_ = 0;
    int peak_ = 0;
    bool ready_ = false;
};
