#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

/// A block of bytes.
class MEMBUF {
public:
    explicit MEMBUF(size_t size = 0) : bytes_(size) {}

    /// A new block of zeros; the old content is gone.
    void Allocate(size_t size) { bytes_ = std::vector<uint8_t>(size); }
    void Append(const void* source, size_t size) {
        const auto* first = static_cast<const uint8_t*>(source);
        bytes_.insert(bytes_.end(), first, first + size);
    }
    void Zero() { std::fill(bytes_.begin(), bytes_.end(), 0); }
    void Free() { Allocate(0); }

    size_t GetSize() const { return bytes_.size(); }
    uint8_t* GetData() { return bytes_.data(); }
    const uint8_t* GetData() const { return bytes_.data(); }

private:
    std::vector<uint8_t> bytes_;
};

/// Scratch block that grows in steps and never shrinks.
class GROWBUF {
public:
    explicit GROWBUF(size_t step) : step_(step), bytes_(step) {}

    /// Makes room for `size` bytes; what was in the block stays.
    void SetUsed(size_t size) {
        if (size > bytes_.size())
            bytes_.resize((size + step_ - 1) / step_ * step_);
        used_ = size;
    }
    size_t GetUsed() const { return used_; }
    uint8_t* GetData() { return bytes_.data(); }
    const uint8_t* GetData() const { return bytes_.data(); }

private:
    size_t step_, used_ = 0;
    std::vector<uint8_t> bytes_;
};
