#pragma once
// Bounded reading and simple writing of packets. All numbers are little-endian, as on every
// machine that we build for.

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

static_assert(std::endian::native == std::endian::little);

using Bytes = std::span<const uint8_t>;

/// Four tag characters as the number that they form on the wire.
constexpr uint32_t tagOf(const char (&text)[5]) {
    return uint32_t(uint8_t(text[0])) | uint32_t(uint8_t(text[1])) << 8 |
           uint32_t(uint8_t(text[2])) << 16 | uint32_t(uint8_t(text[3])) << 24;
}

// The platform layer has a reader of the same name; a program can hold both.
inline namespace robot_wire {

/// Past the end it gives zeros and `ok` turns false for good.
class ByteReader {
public:
    explicit ByteReader(Bytes bytes) : left_(bytes) {}

    template <class Record>
    Record read() {
        static_assert(std::is_trivially_copyable_v<Record>);
        Record record{};
        const Bytes from = bytes(sizeof record);
        if (!from.empty())
            memcpy(&record, from.data(), sizeof record);
        return record;
    }
    uint16_t u16() { return read<uint16_t>(); }
    uint32_t u32() { return read<uint32_t>(); }
    Bytes bytes(size_t count) {
        if (count > left_.size()) {
            ok_ = false;
            left_ = {};
            return {};
        }
        const Bytes part = left_.first(count);
        left_ = left_.subspan(count);
        return part;
    }
    size_t left() const { return left_.size(); }
    bool ok() const { return ok_; }

private:
    Bytes left_;
    bool ok_ = true;
};

class ByteWriter {
public:
    template <class Record>
    ByteWriter& put(const Record& record) {
        static_assert(std::is_trivially_copyable_v<Record>);
        return bytes({reinterpret_cast<const uint8_t*>(&record), sizeof record});
    }
    ByteWriter& tag(const char (&text)[5]) { return put(tagOf(text)); }
    ByteWriter& u16(uint32_t value) { return put(uint16_t(value)); }
    ByteWriter& u32(uint32_t value) { return put(value); }
    ByteWriter& bytes(Bytes more) {
        data_.insert(data_.end(), more.begin(), more.end());
        return *this;
    }
    /// The text, cut or filled up with zeros to `size` bytes.
    ByteWriter& field(std::string_view text, size_t size) {
        const size_t end = data_.size() + size;
        bytes({reinterpret_cast<const uint8_t*>(text.data()), std::min(text.size(), size)});
        data_.resize(end);
        return *this;
    }
    const std::vector<uint8_t>& data() const { return data_; }

private:
    std::vector<uint8_t> data_;
};

} // namespace robot_wire
