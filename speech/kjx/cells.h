#pragma once
// The records of one analysis live in a pool of 24-byte cells that refer to each other by 16-bit
// index: one allocation for each context, none for each word. Cells are taken in order and all
// given back together.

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
    /// Empties the pool and gives it room for `count` cells.
    void reset(size_t count) {
        if (count > kjx::kNone)
            count = kjx::kNone;
        if (count != count_) {
            cells_.reset(new Cell[count]); // left unset: take() fills each cell
            count_ = count;
        }
        used_ = peak_ = 0;
        ready_ = true;
    }

    /// Nothing can be read until the next reset; the memory stays.
    void close() {
        used_ = 0;
        ready_ = false;
    }

    /// A fresh record and its index; null when the pool is full.
    template <class T>
    T* take(uint16_t& index) {
        static_assert(sizeof(T) <= kjx::kCellSize && alignof(T) <= 8);
        if (used_ == count_)
            return nullptr;
        index = uint16_t(used_++);
        return new (&cells_[index]) T{};
    }

    /// Gives back all cells taken since `used` was the number of cells.
    void rewind(size_t used) {
        peak_ = peak();
        used_ = used;
    }

    template <class T>
    T& at(uint16_t index) {
        return *std::launder(reinterpret_cast<T*>(&cells_[index]));
    }

    const void* data() const { return cells_.get(); }
    bool ready() const { return ready_; }
    size_t used() const { return used_; }
    size_t peak() const { return used_ > peak_ ? used_ : peak_; }

private:
    struct alignas(8) Cell {
        std::byte bytes[kjx::kCellSize];
    };

    std::unique_ptr<Cell[]> cells_;
    size_t count_ = 0;
    size_t used_ = 0;
    size_t peak_ = 0;
    bool ready_ = false;
};
