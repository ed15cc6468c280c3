#pragma once
// The two large dictionary files, as cheaply as the system gives them.

#include "speech/dict/bigendian.h"

#include <cstddef>
#include <span>
#include <utility>

namespace kjx {

/// Memory of its own that begins on a large page, so that filling it costs few page faults.
class LargeBlock {
public:
    LargeBlock() = default;
    explicit LargeBlock(size_t size); // empty when there is no memory
    LargeBlock(LargeBlock&& other) noexcept { swap(other); }
    LargeBlock& operator=(LargeBlock&& other) noexcept {
        swap(other);
        return *this;
    }
    ~LargeBlock();

    char* data() const { return data_; }

protected:
    void swap(LargeBlock& other) {
        std::swap(data_, other.data_);
        std::swap(mapping_, other.mapping_);
        std::swap(mappingSize_, other.mappingSize_);
    }

    char* data_ = nullptr;
    void* mapping_ = nullptr;
    size_t mappingSize_ = 0;
};

/// The bytes of a dictionary file.
class FileImage : LargeBlock {
public:
    FileImage() = default;
    /// Read into memory, where they can be changed. Empty for a file without its header.
    static FileImage read(const char* path) { return open(path, false); }
    /// A view of the file that costs memory only where it is looked at.
    static FileImage map(const char* path) { return open(path, true); }

    explicit operator bool() const { return data_ != nullptr; }
    const char* header() const { return data_; }
    uint32_t word(size_t headerByte) const { return speech::be32(data_ + headerByte); }
    /// `count` records of `size` bytes at a file offset; null when they reach beyond the file.
    char* records(uint32_t offset, uint64_t count, uint64_t size) const {
        return offset >= speech::kDictionaryHeaderSize && offset <= size_ &&
                       count * size <= size_ - offset
                   ? data_ + offset
                   : nullptr;
    }

    /// Bytes from a file offset to the end.
    size_t bytesFrom(uint32_t offset) const { return offset < size_ ? size_ - offset : 0; }

private:
    static FileImage open(const char* path, bool mapped);

    size_t size_ = 0;
};

} // namespace kjx
