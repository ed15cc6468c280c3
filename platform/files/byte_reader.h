#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>

/// Reads little-endian values from bytes that came from outside. Reading past the end gives zeros
/// and makes `ok` false for good, so a record is read in one go and checked once.
class ByteReader {
public:
    ByteReader() = default;
    ByteReader(const void* data, size_t size)
        : data_(static_cast<const uint8_t*>(data)), size_(size) {}
    explicit ByteReader(std::span<const uint8_t> bytes) : ByteReader(bytes.data(), bytes.size()) {}
    explicit ByteReader(std::string_view bytes) : ByteReader(bytes.data(), bytes.size()) {}

    bool ok() const { return ok_; }
    size_t size() const { return size_; }
    size_t position() const { return position_; }
    /// Every count from outside is compared with it before room is made. Nothing is left after a
    /// failure, so a loop that asks for it ends.
    size_t left() const { return ok_ ? size_ - position_ : 0; }

    uint8_t u8() { return value<uint8_t>(); }
    uint16_t u16() { return value<uint16_t>(); }
    uint32_t u32() { return value<uint32_t>(); }
    uint64_t u64() { return value<uint64_t>(); }
    int16_t i16() { return value<int16_t>(); }
    int32_t i32() { return value<int32_t>(); }
    /// Four characters that name a record.
    std::string_view tag() { return text(4); }

    /// A record that has the same layout in memory.
    template <class T>
    T value() {
        static_assert(std::is_trivially_copyable_v<T>);
        T result{};
        read(&result, sizeof result);
        return result;
    }
    /// Empty when so many are not left.
    std::span<const uint8_t> bytes(size_t count) {
        if (!take(count))
            return {};
        return {data_ + position_ - count, count};
    }
    std::string_view text(size_t count) {
        const auto found = bytes(count);
        return {reinterpret_cast<const char*>(found.data()), found.size()};
    }
    bool read(void* out, size_t count) {
        if (!take(count))
            return false;
        if (count > 0)
            std::memcpy(out, data_ + position_ - count, count);
        return true;
    }
    void skip(size_t count) { take(count); }
    /// From the start; clears an earlier failure.
    bool seek(size_t position) {
        ok_ = position <= size_;
        position_ = ok_ ? position : size_;
        return ok_;
    }

private:
    bool take(size_t count) {
        if (!ok_ || count > left())
            return ok_ = false;
        position_ += count;
        return true;
    }

    const uint8_t* data_ = nullptr;
    size_t size_ = 0, position_ = 0;
    bool ok_ = true;
};
